/*
 * Builds the stonework of a territory: the bridge's rails and the gate, the courtyard walls, and
 * the great tower behind them. Z grows from the bridge past FrontZ and BackZ to the tower, and the
 * parts meet because they are placed from the same constants. BothSides supplies the sign that
 * mirrors a part across the middle. Rails and wall bays are props that are placed repeatedly,
 * while the style supplies lights, supplies and roofs.
 */
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

internal static partial class Territory
{
    private static void AddGate(Site site, TerritoryStyle style)
    {
        var rail = site.CreateProp("balustrade", () => site.AddBalustrade(3.2f));
        foreach (int side in BothSides)
        {
            // The rails run outward from the gate in steps of 3.2, their own length, so they join
            // end to end. A new length must be changed in the prop as well.
            foreach (float z in EvenlySpaced(first: FrontZ - 3.2f, last: FrontZ - 3.2f * 6, count: 6))
            {
                site.PlaceProp(
                    rail,
                    new(side * (BridgeHalfWidth - 0.3f), 0, z),
                    scale: 1,
                    Turns.Euler(pitch: 0, yaw: 90)
                );
            }
            foreach (float z in (float[])[-20, -27])
            {
                // The stone is 3 high around -1.5, so its top is level with the bridge at 0. It
                // carries a banner at -20 and a light at -27.
                site.AddStone(new(side * (BridgeHalfWidth + 0.7f), -1.5f, z), new(1.6f, 3, 1.6f), askew: 0);
                site.BuildAt(
                    new(side * (BridgeHalfWidth + 0.7f), 0, z),
                    bearing: 0,
                    z < -25 ? () => style.AddLight(site) : () => site.AddBanner()
                );
            }

            // This wall rises from -3 to 0 and so closes the side below the low wall that stands
            // on top of it.
            site.BuildAt(new(side * 10.4f, -3, FrontZ - 0.6f), bearing: 0, () =>
                site.AddPaintedWall(length: 6.4f, height: 3)
            );

            // The wall beside the gate is low, so that it does not hide players who have just come in.
            site.BuildAt(new(side * 10.6f, 0, FrontZ), bearing: 0, () =>
                site.AddWall(length: 6, height: 1.4f, ruin: 0.4f)
            );
            site.BuildAt(new(side * (BridgeHalfWidth + 0.5f), 0, FrontZ), bearing: 0, () =>
            {
                site.AddStone(Up(-1.5f), new(2.2f, 3, 2.2f), askew: 0);
                site.AddWall(length: 1.9f, height: 2.7f, thickness: 1.8f);
                site.AddStone(Up(2.8f), new(2.3f, 0.35f, 2.2f), askew: 0);
                // The cap stone ends at 2.8 + 0.175 = 2.975, so the light is set slightly into it
                // and does not float.
                site.BuildAt(Up(2.95f), bearing: 0, () => style.AddLight(site), scale: 0.8f);
                // The pillar's wall is 1.8 thick, with its outer face at -0.9. The cloth hangs
                // just in front of that, on the side of the bridge.
                site.BuildAt(new(0, 2.5f, -1.02f), bearing: 0, () => site.AddBannerCloth(), scale: 0.7f);
            });
            site.BuildAt(new(side * (BridgeHalfWidth - 0.5f), 0, FrontZ + 0.9f), bearing: side * 24, () =>
                AddGateDoor(site)
            );
            site.AddTurret(new(side * (HalfWidth + 2.4f), -3, FrontZ), radius: 2.3f, height: 8.5f, style.Roof);
        }
    }

    private static void AddGateDoor(Site site)
    {
        // The door extends along z from its hinge at zero, so the bearing that AddGate passes
        // swings it open. Planks 0.38 wide at steps of 0.4 leave narrow gaps.
        foreach (float z in EvenlySpaced(first: 0.2f, last: 1.8f, count: 5))
        {
            site.Shape.With(Timber * site.RandomFloat(1, 1.4f))
                .BevelledBox(new(0, 1.1f, z), new(0.16f, site.RandomFloat(1.9f, 2.3f), 0.38f), bevel: 0.02f);
        }
        // The bands are 0.22 thick against 0.16 for the planks, so they show on both faces.
        foreach (float y in (float[])[0.5f, 1.6f])
            site.Shape.With(Iron).Box(new(0, y, 1), new(0.22f, 0.14f, 2));
    }

    private static void AddWalls(Site site, TerritoryStyle style)
    {
        // Four bays fill a side wall exactly. If FrontZ and BackZ were 28 apart, a bay would be 7
        // long, with centres 3.5, 10.5, 17.5 and 24.5 beyond FrontZ.
        const float Bay = (BackZ - FrontZ) / 4;
        var bay = site.CreateProp("wall", () =>
        {
            site.AddPaintedWall(Bay, WallHeight);
            site.AddBattlements(Bay, WallHeight);
            // The buttress stands at one end of the bay, because the next bay brings the one for
            // the other end. It rises from 0 to 0.6 below the top of the wall.
            site.AddStone(new(Bay / 2, WallHeight / 2 - 0.3f, -0.1f), new(1, WallHeight - 0.6f, 0.8f), askew: 0);
            site.BuildAt(new(0, WallHeight - 0.4f, -0.2f), bearing: 0, () => site.AddBannerCloth(), scale: 0.9f);
        });
        foreach (int side in BothSides)
        {
            // The yaw has the sign of the side, so the face with the banner looks into the
            // courtyard from left and right.
            foreach (float z in EvenlySpaced(first: FrontZ + Bay / 2, last: BackZ - Bay / 2, count: 4))
                site.PlaceProp(bay, new(side * HalfWidth, 0, z), scale: 1, Turns.Euler(pitch: 0, yaw: side * 90));
            // One bay at either corner is enough for the back wall, because the middle stays open
            // towards the great tower.
            site.PlaceProp(bay, new(side * (HalfWidth - Bay / 2), 0, BackZ), scale: 1, Quaternion.Identity);
            site.AddTurret(new(side * (HalfWidth + 1), -0.2f, BackZ + 1), radius: 2.3f, height: 7.5f, style.Roof);
            // These positions are plain numbers, so they do not follow a change of FrontZ or
            // BackZ.
            foreach (float z in (float[])[-5.8f, 9.8f])
                site.BuildAt(new(side * (HalfWidth - 0.8f), 0, z), bearing: 0, () => style.AddLight(site));
            foreach (float z in (float[])[-9.6f, -1.8f, 5.6f])
                site.BuildAt(new(side * (HalfWidth - 0.65f), 0, z), bearing: side * 90, () => style.AddSupplies(site));
        }
    }

    /// <summary>
    /// Zero is the front of the tower here, and negative z leads back to the courtyard.
    /// </summary>
    private static void AddGreatTower(Site site, Paint roof) =>
        site.BuildAt(new(0, 0, BackZ + WallToTowerDistance), bearing: 0, () =>
        {
            const float Width = 11.6f;
            const float High = 9.1f;
            site.AddPaintedWall(Width, High);
            site.AddBattlements(Width, High);
            site.Shape.With(site.Palette.OtherStone).Box(new(0, High / 2, 5), new(Width, High, 8));
            site.Shape.With(0x18141C).ArchedOpening(new(0, 0, -0.1f), radius: 1.8f, straightHeight: 2.4f);
            site.AddArch(new(0, 2.45f, -0.2f), radius: 1.75f, thickness: 0.6f, depth: 0.7f);
            foreach (float x in EvenlySpaced(first: -1.4f, last: 1.4f, count: 6))
                site.Shape.With(Iron).Box(new(x, 2, -0.16f), new(0.12f, 4.2f, 0.08f));
            // The crossbars set no paint and keep the iron of the upright bars, so they must come
            // after them.
            foreach (float y in EvenlySpaced(first: 1.1f, last: 3.2f, count: 4))
                site.Shape.Box(new(0, y, -0.18f), new(3.5f, 0.1f, 0.08f));
            // The turret starts 1 below the top of the block, so no gap shows between them.
            site.AddTurret(new(0, High - 1, 5), radius: 3.2f, height: 6, roof);
            foreach (int side in BothSides)
            {
                site.AddStone(new(side * 2.05f, 1.25f, -0.2f), new(0.62f, 2.5f, 0.7f), askew: 0);
                // These walls span the whole way from the tower to the back wall of the courtyard,
                // so their centre is halfway.
                site.BuildAt(new(side * Width / 2, 0, -WallToTowerDistance / 2), bearing: side * 90, () =>
                    site.AddPaintedWall(WallToTowerDistance, WallHeight)
                );
                // In the territory's coordinates these turrets stand at BackZ + 0.3, where they
                // cover the corners between the back wall and the side walls.
                site.AddTurret(
                    new(side * (Width / 2 + 0.2f), 0, 0.3f - WallToTowerDistance),
                    radius: 1.2f,
                    height: High + 0.8f,
                    roof
                );
            }
        });
}
