using Orvane.Art.Places;

namespace Orvane.Art.Ways;

internal static partial class FirstChapterStyles
{
    private static readonly Shades BrookWater = new(Dark: 0x24587C, Light: 0x4C8C9C);

    public static RouteStyle For(string name) =>
        name switch
        {
            "march_wheat" => WheatFields(),
            "march_hollow" => WolfHollow(),
            "march_camp" => GoblinCamp(),
            "march_mill" => BurntMill(),
            "march_wood" => SpiderWood(),
            "march_stones" => StoneCircle(),
            _ => throw new ArgumentException($"The route \"{name}\" has no style"),
        };

    private static RouteStyle WheatFields()
    {
        var palette = Palette.Fields with { Cover = 0x8C8440, Cloth = 0xB02A2C };
        return new(palette, new(Dark: 0x5C5C38, Light: 0x7C744C), BrookWater, LiquidDepth: 1.6f)
        {
            TrackPaint = 0x80684C,
            CentrePaving = CentrePaving.Planks,
            PavedShare = 0.3f,
            LowProps = site =>
                [
                    site.CreateProp("sheaf", site.AddSheaf),
                    site.CreateProp("wares", site.AddCratesAndBarrel),
                    site.CreateProp("haystack", () => site.BuildScaled(0.62f, site.AddHaystack)),
                ],
            EdgeProps = site =>
                [
                    .. site.CreateProps("edge_rock", count: 2, () => site.BuildScaled(0.6f, () => site.AddRock())),
                    site.CreateProp("edge_bush", () => site.AddBush(Plants.Green, 0xD8443A)),
                    site.CreateProp("edge_sheaf", site.AddSheaf),
                ],
            TallProps = site =>
                [
                    .. site.CreateProps("tree", count: 2, () => site.AddTree(Plants.Golden)),
                    site.CreateProp("green_tree", () => site.AddTree(Plants.Green)),
                ],
            GroundProps = site => MeadowProps(site, 0xE8607C, new(Dark: 0x50582C, Light: 0x8C8848)),
            AddLandmarks = AddWheatFieldsLandmarks,
        };
    }

    private static void AddWheatFieldsLandmarks(RouteScenery scenery)
    {
        var site = scenery.Site;
        scenery.AddBesideClearing(clearing: 0, bearing: -8, distance: 4.2f, () => site.AddFence(5), room: 2.5f);
        scenery.AddBesideClearing(clearing: 0, bearing: -48, distance: 2.2f, site.AddScarecrow);
        scenery.AddBesideClearing(clearing: 0, bearing: -80, distance: 2.4f, site.AddHaystack);
        scenery.AddBesideClearing(clearing: 1, bearing: 8, distance: 4.4f, site.AddWindmill, room: 4.4f, turn: -12);
        scenery.AddBesideClearing(clearing: 1, bearing: 52, distance: 2.4f, site.AddCart, turn: 30);
        scenery.AddBesideClearing(clearing: 2, bearing: -18, distance: 2.8f, site.AddScarecrow, scale: 1.15f);
        scenery.AddBesideClearing(clearing: 2, bearing: -52, distance: 3, site.AddHaystack, scale: 1.2f);
        scenery.AddBesideClearing(clearing: 2, bearing: 48, distance: 3.2f, site.AddCart, turn: -40);

        // Keep the house north of the clearing. In the south, it would stand between the camera and the players.
        scenery.AddBesideClearing(
            clearing: 2,
            bearing: 14,
            distance: 4.6f,
            () => site.AddHouse(width: 5.5f, storeys: 1, plaster: 0xD6C8A8, roof: 0xA8482C, showsGable: false),
            room: 5
        );
        scenery.AddBesideClearing(clearing: 1, bearing: -86, distance: 1.6f, site.AddScarecrow);
        scenery.AddBesideClearing(clearing: 2, bearing: 84, distance: 1.6f, site.AddSheaf, scale: 1.5f);
        scenery.AddCropField(
            site.CreateProp("corn", () => site.AddCorn(stands: true)),
            site.CreateProp("trampled_corn", () => site.AddCorn(stands: false), isDetail: true),
            columnSpacing: 1.25f,
            rowSpacing: 1.8f
        );
    }

    private static RouteStyle WolfHollow()
    {
        var palette = Palette.Fields with
        {
            Stone = 0x7C8490,
            OtherStone = 0x606874,
            Rock = 0x5C6474,
            Cover = 0x4C6C4C,
        };
        return new(palette, new(Dark: 0x2C4838, Light: 0x4C6C48), BrookWater, LiquidDepth: 3)
        {
            TrackPaint = 0x544C40,
            CentrePaving = CentrePaving.Slabs,
            Breakables = "skulls",
            PavedShare = 0.45f,
            LowProps = site =>
                [.. site.CreateProps("rock", count: 2, () => site.AddRock()), site.CreateProp("ribs", site.AddRibcage)],
            EdgeProps = site =>
                [
                    .. site.CreateProps("edge_rock", count: 3, () => site.AddRock(site.RandomFloat(0.8f, 1.3f))),
                    site.CreateProp("fern", () => site.AddBush(new(Dark: 0x1C4434, Light: 0x5C8C50))),
                ],
            TallProps = site =>
                [
                    .. site.CreateProps("pine", count: 3, () => site.AddPine(dark: 0x16403C, light: 0x3C7458)),
                    site.CreateProp("crag", () => site.BuildScaled(1.6f, () => site.AddRock(2))),
                    site.CreateProp("dead_tree", () => site.AddDeadTree(bark: 0x4C4444, tips: 0x6C6058)),
                ],
            GroundProps = site =>
                [
                    site.CreateProp("bones", site.AddBones),
                    site.CreateProp("stones", site.AddPebbles),
                    .. MeadowProps(site, 0xB8C4E8, new(Dark: 0x24443C, Light: 0x64905C)),
                ],
            AddLandmarks = AddWolfHollowLandmarks,
        };
    }

    private static void AddWolfHollowLandmarks(RouteScenery scenery)
    {
        var site = scenery.Site;
        scenery.AddBesideClearing(clearing: 0, bearing: -4, distance: 4, site.AddCave, room: 4);
        scenery.AddBesideClearing(
            clearing: 0,
            bearing: -55,
            distance: 3,
            () => site.AddRock(2.2f),
            scale: 1.7f,
            room: 3
        );
        scenery.AddBesideClearing(clearing: 1, bearing: -45, distance: 3.5f, site.AddCave, room: 4, scale: 0.85f);
        scenery.AddBesideClearing(clearing: 2, bearing: 0, distance: 3.8f, site.AddCave, room: 5, scale: 1.35f);
        scenery.AddBesideClearing(clearing: 2, bearing: -50, distance: 2.2f, site.AddRibcage, scale: 1.6f, turn: 60);
        scenery.AddBesideClearing(
            clearing: 2,
            bearing: 48,
            distance: 3,
            () => site.AddRock(2.6f),
            scale: 1.8f,
            room: 3.5f
        );
        scenery.AddBesideClearing(clearing: 2, bearing: 82, distance: 2, site.AddTotem);
    }

    private static RouteStyle GoblinCamp()
    {
        var palette = Palette.Fields with
        {
            Cloth = 0xA8281C,
            Glow = Paint.Glowing(0xF0701C, glow: 0.6f),
            Cover = 0x6C6C3C,
        };
        return new(palette, new(Dark: 0x444830, Light: 0x605C40), BrookWater, LiquidDepth: 2.2f)
        {
            TrackPaint = 0x604C3C,
            CentrePaving = CentrePaving.Planks,
            PavedShare = 0.25f,
            LowProps = site =>
                [
                    site.CreateProp("wares", site.AddCratesAndBarrel),
                    site.CreateProp("logs", () => AddLogs(site)),
                    site.CreateProp("ribs", site.AddRibcage),
                ],
            EdgeProps = site =>
                [
                    .. site.CreateProps("edge_rock", count: 2, () => site.AddRock()),
                    site.CreateProp("stakes", () => AddStakes(site)),
                    site.CreateProp("edge_bush", () => site.AddBush(new(Dark: 0x3C4830, Light: 0x707448))),
                ],
            TallProps = site =>
                [
                    site.CreateProp("tree", () => site.AddTree(Plants.Orange)),
                    site.CreateProp("dead_tree", () => site.AddDeadTree(bark: 0x5C4838, tips: 0x7C6450)),
                    site.CreateProp("pine", () => site.AddPine(dark: 0x1F4A3A, light: 0x4F8A50)),
                ],
            GroundProps = site =>
                [
                    site.CreateProp("bones", site.AddBones),
                    .. MeadowProps(site, 0xC86030, new(Dark: 0x3C4028, Light: 0x686840)),
                ],
            AddLandmarks = AddGoblinCampLandmarks,
        };
    }

    private static void AddGoblinCampLandmarks(RouteScenery scenery)
    {
        var site = scenery.Site;
        foreach (int side in BothSides)
        {
            scenery.AddBesideClearing(
                clearing: 0,
                bearing: side * 38,
                distance: 2.6f,
                () => site.AddPalisade(5.4f),
                room: 2.6f
            );
            scenery.AddBesideClearing(clearing: 0, bearing: side * 62, distance: 2, site.AddTotem);
        }

        scenery.AddBesideClearing(clearing: 0, bearing: -90, distance: 2.6f, () => site.AddPalisade(4), room: 2.2f);
        scenery.AddBesideClearing(clearing: 1, bearing: -20, distance: 4, site.AddWatchtower, room: 3);
        scenery.AddBesideClearing(clearing: 1, bearing: 8, distance: 3.2f, () => site.AddHideTent(), room: 2.4f);
        scenery.AddBesideClearing(
            clearing: 1,
            bearing: 92,
            distance: 2.8f,
            () => site.AddHideTent(0x486C8C),
            room: 2.4f
        );
        scenery.AddBesideClearing(clearing: 1, bearing: -52, distance: 2.4f, site.AddCampfire);
        scenery.AddBesideClearing(
            clearing: 2,
            bearing: 0,
            distance: 3.4f,
            () => site.AddHideTent(),
            room: 4,
            scale: 1.75f
        );
        foreach (int side in BothSides)
        {
            scenery.AddBesideClearing(clearing: 2, bearing: side * 25, distance: 3.4f, site.AddTotem, scale: 1.25f);
            scenery.AddBesideClearing(
                clearing: 2,
                bearing: side * 46,
                distance: 3.2f,
                () => site.AddPalisade(5.6f),
                room: 2.8f
            );
            scenery.AddBesideClearing(
                clearing: 2,
                bearing: side * 85,
                distance: 3,
                () => site.AddPalisade(5.6f),
                room: 2.8f
            );
        }

        scenery.AddBesideClearing(
            clearing: 2,
            bearing: 66,
            distance: 2.8f,
            () => site.AddHideTent(0x486C8C),
            room: 2.4f
        );
    }

    private static RouteStyle BurntMill()
    {
        var palette = Palette.Fields with
        {
            Stone = 0x8C8278,
            OtherStone = 0x68605C,
            Rock = 0x645C58,
            Cover = 0x4C463C,
            Glow = Paint.Glowing(0xF0600C, glow: 0.6f),
            Cloth = 0x7C3C28,
        };
        return new(palette, new(Dark: 0x34302C, Light: 0x58503C), new(Dark: 0x20485C, Light: 0x4C7C88), LiquidDepth: 2)
        {
            TrackPaint = 0x4C4038,
            CentrePaving = CentrePaving.Cobbles,
            PavedShare = 0.7f,
            LowProps = site =>
                [
                    site.CreateProp("millstone", site.AddMillstone),
                    site.CreateProp("beams", site.AddCharredBeams),
                    site.CreateProp("sacks", site.AddSacks),
                ],
            EdgeProps = site =>
                [
                    .. site.CreateProps("edge_rock", count: 2, () => site.AddRock()),
                    site.CreateProp("beams_2", site.AddCharredBeams),
                    site.CreateProp("dry_bush", () => site.AddBush(new(Dark: 0x3C342C, Light: 0x6C5C40))),
                ],
            TallProps = site =>
                [
                    .. site.CreateProps("dead_tree", count: 2, () => site.AddDeadTree(bark: 0x2C2826, tips: 0x58443C)),
                    site.CreateProp("tree", () => site.AddTree(Plants.Golden)),
                ],
            GroundProps = site => MeadowProps(site, 0xC89048, new(Dark: 0x38342C, Light: 0x6C6048))[1..],
            AddLandmarks = AddBurntMillLandmarks,
        };
    }

    private static void AddBurntMillLandmarks(RouteScenery scenery)
    {
        var site = scenery.Site;
        scenery.AddBesideClearing(clearing: 0, bearing: 10, distance: 4.6f, () => AddBurntHouse(site), room: 4);
        scenery.AddBesideClearing(clearing: 0, bearing: 62, distance: 2.4f, site.AddCart, turn: 50);
        scenery.AddBesideClearing(clearing: 1, bearing: -50, distance: 4, () => AddBurntHouse(site), room: 4);
        scenery.AddBesideClearing(clearing: 1, bearing: 38, distance: 2.6f, site.AddSacks, scale: 1.4f);
        scenery.AddBesideClearing(clearing: 2, bearing: -4, distance: 4, site.AddBurntMill, room: 5, turn: 8);
        scenery.AddBesideClearing(
            clearing: 2,
            bearing: 42,
            distance: 3.6f,
            () => site.BuildAt(Up(2.1f), bearing: 0, site.AddWaterWheel),
            room: 3.5f
        );
        scenery.AddBesideClearing(clearing: 2, bearing: -48, distance: 3, site.AddCart, turn: -30);
        scenery.AddBesideClearing(clearing: 2, bearing: -82, distance: 2.2f, site.AddMillstone, scale: 1.6f);
    }

    private static Prop[] MeadowProps(Site site, Paint petals, Shades grass) =>
        [
            site.CreateProp("flowers", () => site.AddFlowers(petals)),
            site.CreateProp("tufts", () =>
                site.AddGrass(grass.Dark, grass.Light * 0.9f, radius: 0.6f, tufts: 12, height: 0.28f)
            ),
            .. site.CreateProps(
                "grass",
                count: 4,
                () => site.AddGrass(grass.Dark, grass.Light * 1.15f, radius: 1.15f, tufts: 36, height: 0.32f),
                isDetail: true
            ),
        ];

    private static void AddBurntHouse(Site site)
    {
        site.AddWall(length: 5, height: 2.6f, ruin: 0.55f);
        foreach (int side in BothSides)
        {
            site.BuildAt(new(side * 2.3f, 0, 1.6f), bearing: 90, () =>
                site.AddWall(length: 3.2f, height: 2.2f, ruin: 0.5f)
            );
        }
        foreach (float x in EvenlySpaced(first: -1.8f, last: 1.8f, count: 4))
            site.Shape.With(0x2C2624).Beam(new(x, 0.4f, -0.9f), new(x * 0.6f, 3.1f + x * 0.2f, 1.8f), width: 0.2f);
        site.BuildAt(new(0.5f, 0, -1.2f), bearing: 20, site.AddCharredBeams);
    }

    private static void AddLogs(Site site)
    {
        (float X, float Height)[] parts = [(-0.45f, 0.22f), (0f, 0.22f), (0.45f, 0.22f), (-0.22f, 0.6f), (0.22f, 0.6f)];
        foreach (var (x, height) in parts)
        {
            site.Shape.With(Palette.Wood * site.RandomFloat(0.7f, 0.9f))
                .Rod(new(x, height, -0.95f), new(x, height, 0.95f), radius: 0.22f);
            site.Shape.With(Palette.Wood * 1.4f).Rod(new(x, height, -0.97f), new(x, height, -0.95f), radius: 0.17f);
        }
    }

    private static void AddStakes(Site site)
    {
        foreach (float x in EvenlySpaced(first: -0.6f, last: 0.6f, count: 4))
        {
            site.Shape.With(Palette.Wood * site.RandomFloat(0.7f, 1))
                .Rod(new(x, -0.1f, 0.35f), new(x * 1.1f, 0.95f, -0.35f), radius: 0.09f, endRadius: 0.01f, sides: 5);
        }
    }
}
