/*
 * Raises the masonry round the court: the bridge and gate in front, walls along the sides and
 * back, and a tower behind. Parts are placed from shared measures such as Front, Back, Side and
 * BridgeSide, so a change to one of these moves several at once. Gate and Walls take roofs, lights
 * and stores from the look, while GreatTower needs only the roof paint. Pieces that repeat are
 * made once as props and hung in rows.
 */
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

// What all six are built of.
internal static partial class Keep
{
    private static void Gate(Site site, Look look)
    {
        var rail = site.Prop("balustrade", () => site.Balustrade(3.2f));
        foreach (int side in BothSides)
        {
            // Six positions 3.2 apart match the length of the rail, so the pieces join end to end.
            // The quarter turn sets them along the bridge.
            foreach (float z in Steps(Front - 3.2f, Front - 3.2f * 6, 6))
                site.Hang(rail, new(side * (BridgeSide - 0.3f), 0, z), 1, Turns.Euler(0, 90));
            foreach (float z in (float[])[-20, -27])
            {
                // Centred at -1.5 and 3 high, the block ends level with the floor, where a banner
                // or, at -27, a light stands on it.
                site.Stone(new(side * (BridgeSide + 0.7f), -1.5f, z), new(1.6f, 3, 1.6f), 0);
                site.At(
                    new(side * (BridgeSide + 0.7f), 0, z),
                    0,
                    z < -25 ? () => look.Light(site) : () => site.Banner()
                );
            }

            site.At(new(side * 10.4f, -3, Front - 0.6f), 0, () => site.Rampart(6.4f, 3));
            site.At(new(side * 10.6f, 0, Front), 0, () => site.Wall(6, 1.4f, ruin: 0.4f));
            site.At(new(side * (BridgeSide + 0.5f), 0, Front), 0, () =>
            {
                site.Stone(Up(-1.5f), new(2.2f, 3, 2.2f), 0);
                site.Wall(1.9f, 2.7f, thickness: 1.8f);
                // The capstone spans 2.625 to 2.975, so it bites into the wall, 2.7 high, and the
                // light at 2.95 sits slightly sunk in it.
                site.Stone(Up(2.8f), new(2.3f, 0.35f, 2.2f), 0);
                site.At(Up(2.95f), 0, () => look.Light(site), 0.8f);
                site.At(new(0, 2.5f, -1.02f), 0, () => site.Hanging(), 0.7f);
            });
            site.At(new(side * (BridgeSide - 0.5f), 0, Front + 0.9f), side * 24, () => Door(site));
            site.Turret(new(side * (Side + 2.4f), -3, Front), 2.3f, 8.5f, look.Roof);
        }
    }

    /// <summary>One leaf, swung inwards on its hinge at the origin.</summary>
    private static void Door(Site site)
    {
        // Planks 0.38 wide stand 0.4 apart, which leaves a crack of 0.02. Their heights are
        // rolled, so the top is ragged.
        foreach (float z in Steps(0.2f, 1.8f, 5))
        {
            site.Brush.With(Timber * site.Roll(1, 1.4f))
                .Block(new(0, 1.1f, z), new(0.16f, site.Roll(1.9f, 2.3f), 0.38f), bevel: 0.02f);
        }
        // At 0.22 the bands are thicker than the planks, 0.16, and so stand out on both faces.
        foreach (float y in (float[])[0.5f, 1.6f])
            site.Brush.With(Iron).Box(new(0, y, 1), new(0.22f, 0.14f, 2));
    }

    private static void Walls(Site site, Look look)
    {
        // A quarter of the depth of the court, so four bays fill each side exactly.
        const float Bay = (Back - Front) / 4;
        var bay = site.Prop("wall", () =>
        {
            site.Rampart(Bay, WallHeight);
            site.Battlements(Bay, WallHeight);
            // The buttress stands on the end of the bay and hides the joint with the next.
            site.Stone(new(Bay / 2, WallHeight / 2 - 0.3f, -0.1f), new(1, WallHeight - 0.6f, 0.8f), 0);
            site.At(new(0, WallHeight - 0.4f, -0.2f), 0, () => site.Hanging(), 0.9f);
        });
        foreach (int side in BothSides)
        {
            foreach (float z in Steps(Front + Bay / 2, Back - Bay / 2, 4))
                site.Hang(bay, new(side * Side, 0, z), 1, Turns.Euler(0, side * 90));
            // Only one bay at each corner; the middle of the back stays open for the tower.
            site.Hang(bay, new(side * (Side - Bay / 2), 0, Back), 1, Quaternion.Identity);
            site.Turret(new(side * (Side + 1), -0.2f, Back + 1), 2.3f, 7.5f, look.Roof);
            foreach (float z in (float[])[-5.8f, 9.8f])
                site.At(new(side * (Side - 0.8f), 0, z), 0, () => look.Light(site));
            foreach (float z in (float[])[-9.6f, -1.8f, 5.6f])
                site.At(new(side * (Side - 0.65f), 0, z), side * 90, () => look.Stores(site));
        }
    }

    /// <summary>It stands back between two turrets, and what is before it is to be seen.</summary>
    private static void GreatTower(Site site, Paint roof) => site.At(new(0, 0, Back + Porch), 0, () =>
        {
            const float Width = 11.6f,
                High = 9.1f;
            site.Rampart(Width, High);
            site.Battlements(Width, High);
            // Gives the tower its body behind the front wall, from 1 to 9 back.
            site.Brush.With(site.Palette.OtherStone).Box(new(0, High / 2, 5), new(Width, High, 8));
            site.Brush.With(0x18141C).Opening(new(0, 0, -0.1f), 1.8f, 2.4f);
            site.Arch(new(0, 2.45f, -0.2f), 1.75f, 0.6f, 0.7f);
            foreach (float x in Steps(-1.4f, 1.4f, 6))
                site.Brush.With(Iron).Box(new(x, 2, -0.16f), new(0.12f, 4.2f, 0.08f));
            // The crossbars keep the iron paint of the uprights and lie 0.02 further forward.
            foreach (float y in Steps(1.1f, 3.2f, 4))
                site.Brush.Box(new(0, y, -0.18f), new(3.5f, 0.1f, 0.08f));
            site.Turret(new(0, High - 1, 5), 3.2f, 6, roof);
            foreach (int side in BothSides)
            {
                site.Stone(new(side * 2.05f, 1.25f, -0.2f), new(0.62f, 2.5f, 0.7f), 0);
                // The tower stands back by Porch, so these two walls reach from its front to the
                // line of the back wall and close the gap on either side.
                site.At(new(side * Width / 2, 0, -Porch / 2), side * 90, () => site.Rampart(Porch, WallHeight));
                site.Turret(new(side * (Width / 2 + 0.2f), 0, 0.3f - Porch), 1.2f, High + 0.8f, roof);
            }
        });
}
