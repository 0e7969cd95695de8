/*
 * Builds a shop scene around a low round platform at zero, with a folded curtain as its back wall.
 * Build creates the site, lets the helpers add to it and returns it. AddDressDummy and AddShelves
 * work around their own zero and are placed by BuildAt, while AddFloorAndRug and AddCurtain use
 * the coordinates of the scene. The curtain, the bunting and the shelves are placed from
 * WallDistance, so they move together.
 */
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>The background of the costume shop.</summary>
internal static class TailorsCorner
{
    private const float WallDistance = 3.6f;
    private const int Folds = 72;

    /// <summary>
    /// Build takes the dummies' gowns and sashes by index, 0 to 3, while AddShelves picks at
    /// random. A new order therefore recolours the dummies, and fewer than four entries would fail.
    /// </summary>
    private static readonly Paint[] Cloths = [0x9A2C58, 0x1C6C7C, 0xB08838, 0x48248C, 0xA8A090, 0x2C4C8C];

    public static Site Build()
    {
        var site = new Site("tailor", Palette.Town, Polygon.Regular(sides: 12, radius: 3), seed: 78)
        {
            Start = Vector2.Zero,
        };
        AddFloorAndRug(site);
        site.Shape.With(Gold)
            .Lathe(Vector3.Zero, sides: 32, (0.92f, 0), (0.92f, 0.05f), (0.84f, 0.07f), (0.84f, 0.14f), (0, 0.14f));
        site.Shape.With(0x38204C).Lathe(Up(0.14f), sides: 32, (0.78f, 0), (0.76f, 0.02f), (0, 0.02f));

        AddCurtain(site);
        site.AddBunting(new(-3.2f, 3.5f, WallDistance - 0.4f), new(1.4f, 3.5f, WallDistance - 0.4f));
        site.BuildAt(new(-1.75f, 0, 2.2f), bearing: 20, () => AddDressDummy(site, Cloths[0], Cloths[1]));
        site.BuildAt(new(4.4f, 0, 2.4f), bearing: -10, () => AddDressDummy(site, Cloths[3], Cloths[2]));
        site.BuildAt(new(0.55f, 0, WallDistance - 0.6f), bearing: 0, () => AddShelves(site));
        site.BuildAt(new(-2.6f, 0, WallDistance - 0.6f), bearing: 0, () => AddShelves(site));
        site.AddLamp(new(-0.6f, 2.6f, 2.2f), colour: 0xFFC48A, range: 5, intensity: 0.9f, halo: 0);
        return site;
    }

    private static void AddFloorAndRug(Site site)
    {
        site.BuildInto(site.Floor, () =>
        {
            for (float x = -6; x < 10; x += 0.4f)
            {
                // Planks 0.39 wide at steps of 0.4 leave a narrow gap. Their top is at -0.06 +
                // 0.05 = -0.01, just under the rug, and the rug's gold ring lies higher still at
                // 0.02.
                site.Floor.With(Timber * site.RandomFloat(0.6f, 0.8f))
                    .BevelledBox(new(x, -0.06f, 0), new(0.39f, 0.1f, 9), bevel: 0.01f);
            }
            site.Floor.With(0x4C1830).Lathe(Vector3.Zero, sides: 32, (1.7f, 0), (1.7f, 0.01f), (0, 0.01f));
            site.Floor.With(Gold).FlatRing(Up(0.02f), radius: 1.55f, width: 0.04f);
        });
    }

    private static void AddCurtain(Site site)
    {
        // Odd folds lie 0.16 further back and keep 65% of the brightness, which makes the pleats.
        // The 72 folds of 0.2 reach from x -5 to 9.4, so a change to Folds also changes the width.
        site.Shape.Sheet(
            Folds,
            rows: 3,
            (fold, row) =>
                site.Shape.VertexAt(
                    new(-5 + fold * 0.2f, row * 1.6f, WallDistance + fold % 2 * 0.16f),
                    paint: (Paint)0x40204C * (1 - fold % 2 * 0.35f)
                ),
            bothSides: true
        );
    }

    private static void AddDressDummy(Site site, Paint gown, Paint sash)
    {
        site.Shape.With(Wood)
            .Lathe(Vector3.Zero, sides: 10, (0.28f, 0), (0.04f, 0.08f), (0.035f, 1.62f), (0.08f, 1.68f), (0, 1.76f));
        site.Shape.With(gown)
            .Lathe(
                Up(0.35f),
                sides: 12,
                (0.46f, 0),
                (0.3f, 0.45f),
                (0.15f, 0.72f),
                (0.24f, 1),
                (0.22f, 1.14f),
                (0, 1.22f)
            );
        // The gown is narrowest at 0.35 + 0.72 = 1.07. The sash spans 1.02 to 1.12 and is slightly
        // wider than the gown there, or it would be hidden inside.
        site.Shape.With(sash).Lathe(Up(1.02f), sides: 12, (0.2f, 0), (0.18f, 0.1f));
        site.Shape.With(Gold).Lathe(Up(0.33f), sides: 12, (0.48f, 0), (0.45f, 0.07f));
    }

    private static void AddShelves(Site site)
    {
        foreach (int side in BothSides)
            site.Shape.With(Timber).BevelledBox(new(side * 0.58f, 1.3f, 0), new(0.07f, 2.6f, 0.5f), bevel: 0.01f);
        for (float height = 0.2f; height < 2.7f; height += 0.58f)
        {
            site.Shape.With(Wood).BevelledBox(Up(height), new(1.2f, 0.05f, 0.5f), bevel: 0.01f);
            // The first three rolls lie on the board: their underside is at 0.17 - 0.14 = 0.03,
            // its top at 0.025. The fourth rests in the dip between the first two, and its top at
            // 0.54 stays below the next board, 0.58 up.
            foreach (var (x, y) in ((float, float)[])[(-0.36f, 0.17f), (-0.06f, 0.17f), (0.26f, 0.17f), (-0.21f, 0.4f)])
            {
                site.Shape.With(site.PickRandom(Cloths))
                    .Rod(new(x, height + y, -0.3f), new(x, height + y, 0.2f), radius: 0.14f, sides: 10);
            }
        }
    }
}
