using Orvane.Art.Places;

namespace Orvane.Art.Ways;

internal static partial class FirstChapterStyles
{
    private static RouteStyle SpiderWood()
    {
        var palette = Palette.Fields with
        {
            Stone = 0x707C84,
            OtherStone = 0x58646C,
            Rock = 0x485860,
            Cover = 0x4C7454,
            Glow = Paint.Glowing(0x9CD87C, glow: 0.4f),
            Cloth = 0x4C3C6C,
        };
        return new(
            palette,
            new(Dark: 0x243C3C, Light: 0x405C50),
            new(Dark: 0x183C48, Light: 0x3C6C6C),
            LiquidDepth: 2.4f
        )
        {
            TrackPaint = 0x4C4A40,
            Breakables = "eggs",
            PavedShare = 0.5f,
            LowProps = site =>
                [
                    site.CreateProp("eggs", site.AddSpiderEggs),
                    site.CreateProp("rock", () => site.AddRock()),
                    site.CreateProp("toadstools", () => site.BuildScaled(1.3f, () => site.AddToadstools(0xA04C8C))),
                ],
            EdgeProps = site =>
                [
                    .. site.CreateProps("edge_rock", count: 2, () => site.AddRock()),
                    site.CreateProp("fern", () => site.AddBush(new(Dark: 0x183C3C, Light: 0x4C8068))),
                    site.CreateProp("caps", () => site.AddToadstools(Paint.Glowing(0x58A0B0, glow: 0.35f))),
                ],
            TallProps = site =>
                [
                    site.CreateProp("tree", () => site.AddTree(new(Dark: 0x1C4448, Light: 0x4C8470))),
                    site.CreateProp("violet_tree", () => site.AddTree(new(Dark: 0x3C2C5C, Light: 0x7C64A0))),
                    site.CreateProp("dead_tree", () => site.AddDeadTree(bark: 0x3C3840, tips: 0x605868)),
                    site.CreateProp("webbed_tree", () =>
                    {
                        site.AddDeadTree(bark: 0x3C3840, tips: 0x605868);
                        site.BuildAt(new(0.3f, 2.2f, -0.9f), bearing: 0, () => site.AddSpiderWeb(width: 3, height: 3));
                    }),
                ],
            GroundProps = site => MeadowProps(site, 0xA08CE0, new(Dark: 0x1C3834, Light: 0x4C7460)),
            AddLandmarks = AddSpiderWoodLandmarks,
        };
    }

    private static void AddSpiderWoodLandmarks(RouteScenery scenery)
    {
        var site = scenery.Site;
        (int Clearing, float Bearing, float Distance, float Size)[] besideClearings =
        [
            (0, 0f, 3.2f, 5.4f),
            (0, 42, 3, 4),
            (1, 55, 3.2f, 4.6f),
            (2, 0, 4, 6.4f),
            (2, -42, 3.4f, 4.6f),
            (2, 44, 3.4f, 4.6f),
        ];
        foreach (var (clearing, bearing, distance, size) in besideClearings)
        {
            scenery.AddBesideClearing(
                clearing,
                bearing,
                distance,
                () => AddWebBetweenTrees(site, size),
                room: size * 0.5f
            );
        }
        scenery.AddBesideClearing(clearing: 0, bearing: -38, distance: 2.2f, site.AddSpiderEggs, scale: 1.5f);
        scenery.AddBesideClearing(clearing: 1, bearing: -90, distance: 2, site.AddSpiderEggs, scale: 1.3f);
        scenery.AddBesideClearing(clearing: 2, bearing: 70, distance: 2, site.AddSpiderEggs, scale: 1.7f);
        scenery.AddBesideClearing(
            clearing: 2,
            bearing: -68,
            distance: 2,
            () => site.AddToadstools(0xA04C8C),
            scale: 2.4f
        );
    }

    private static RouteStyle StoneCircle()
    {
        var palette = Palette.Fields with
        {
            Stone = 0x98948C,
            OtherStone = 0x787C84,
            Rock = 0x74767E,
            Cover = 0x70804C,
            Glow = Paint.Glowing(0x40C8C0, glow: 0.5f),
            Cloth = 0x3C5C8C,
        };
        return new(palette, new(Dark: 0x50603C, Light: 0x8C7C80), BrookWater, LiquidDepth: 4)
        {
            TrackPaint = 0x7C7058,
            Breakables = "urns",
            PavedShare = 0.5f,
            LowProps = site =>
                [
                    site.CreateProp("stump", () => site.AddStandingStone(1.3f)),
                    site.CreateProp("heather", () => site.AddBush(new(Dark: 0x4C4458, Light: 0xB478A8))),
                    site.CreateProp("rock", () => site.AddRock()),
                ],
            EdgeProps = site =>
                [
                    .. site.CreateProps("edge_rock", count: 2, () => site.AddRock()),
                    .. site.CreateProps("edge_heather", count: 2, () =>
                        site.AddBush(new(Dark: 0x4C4458, Light: 0xB478A8))
                    ),
                    site.CreateProp("edge_bush", () => site.AddBush(Plants.Green)),
                ],
            TallProps = site =>
                [
                    .. site.CreateProps("menhir", count: 2, () => site.AddStandingStone(4.2f)),
                    site.CreateProp("tree", () => site.AddTree(Plants.Blossom)),
                    site.CreateProp("pine", () => site.AddPine(dark: 0x2C5040, light: 0x6C9058)),
                ],
            GroundProps = site =>
                [
                    site.CreateProp("heath", () => site.AddFlowers(0xC084B8, blooms: 8)),
                    .. MeadowProps(site, 0xF0E8D0, new(Dark: 0x48583C, Light: 0x9C9060)),
                ],
            AddLandmarks = AddStoneCircleLandmarks,
        };
    }

    private static void AddStoneCircleLandmarks(RouteScenery scenery)
    {
        var site = scenery.Site;
        scenery.AddBesideClearing(clearing: 0, bearing: 20, distance: 3.2f, () => site.AddStoneGateway(3.4f), room: 3);
        scenery.AddBesideClearing(clearing: 0, bearing: 64, distance: 2, () => site.AddStandingStone(3.2f));
        scenery.AddBesideClearing(clearing: 0, bearing: -82, distance: 2, () => site.AddStandingStone(2.6f));
        scenery.AddBesideClearing(clearing: 1, bearing: -48, distance: 2.6f, () => site.AddStandingStone(4));
        scenery.AddBesideClearing(clearing: 1, bearing: 45, distance: 3.2f, () => site.AddStoneGateway(3), room: 3);
        scenery.AddBesideClearing(
            clearing: 2,
            bearing: 0,
            distance: 3.4f,
            () => site.AddStoneGateway(4.6f),
            room: 3.4f
        );
        foreach (float bearing in (float[])[-92, -70, -48, -26, 26, 48, 70, 92])
        {
            scenery.AddBesideClearing(
                clearing: 2,
                bearing,
                distance: 2,
                () => site.AddStandingStone(4.4f - MathF.Abs(bearing) * 0.014f),
                room: 1.4f
            );
        }
    }

    private static void AddWebBetweenTrees(Site site, float size)
    {
        foreach (int side in BothSides)
        {
            site.BuildAt(
                new(side * size * 0.56f, 0, 0.4f),
                bearing: site.RandomFloat(0, 90),
                () => site.AddDeadTree(bark: 0x3C3840, tips: 0x605868),
                scale: size / 4.2f
            );
        }
        site.BuildAt(Up(size * 0.52f), bearing: 0, () => site.AddSpiderWeb(width: size * 1.05f, height: size * 0.95f));
        site.BuildAt(new(size * 0.2f, size * 0.28f, -0.25f), bearing: 0, () => site.AddCocoon());
        site.BuildAt(new(-size * 0.34f, 0.1f, -0.9f), bearing: 0, () => site.AddCocoon(1.2f));
    }
}
