using Orvane.Art.Places;

namespace Orvane.Art.Ways;

/// <summary>A chapter's own paints for the fields, whose green no light would change.</summary>
internal sealed record FieldsColours(Shades Turf, Shades Leaves);

/// <summary>What lies in the middle of a clearing, under its emblem.</summary>
internal enum CentrePaving
{
    Rings,
    Cobbles,
    Planks,
    Slabs,
}

/// <summary>
/// A chapter's own winter: what its snow, its trees and whatever glows are painted with, and what stands there.
/// </summary>
internal sealed record IceStyle(Shades Snow, Shades Leaves, Paint Glow, string[] Plants);

/// <summary>What a route is made of. Each of a place's routes has paints of its own.</summary>
/// <param name="LiquidDepth">How far below the way the liquid lies.</param>
internal sealed record RouteStyle(Palette Palette, Shades Turf, Shades Liquid, float LiquidDepth)
{
    private static readonly Shades Pond = new(Dark: 0x24587C, Light: 0x4C8C9C);
    private static readonly Shades Pines = new(Dark: 0x173E44, Light: 0x2F6A62);

    /// <summary>The way is a chain of islands, and not a track through land.</summary>
    public bool IsIslands { get; init; }

    /// <summary>Paved to its edges and walled.</summary>
    public bool IsBuilt { get; init; }

    public Paint TrackPaint { get; init; }

    /// <summary>Of every other ring of paving, where it is not plain stone.</summary>
    public Paint? InlayPaint { get; init; }

    public CentrePaving CentrePaving { get; init; }

    /// <summary>The share of the clearings' ground that old flagstones cover.</summary>
    public float PavedShare { get; init; } = 0.6f;

    /// <summary>Which of the breakables stand at its clearings.</summary>
    public string Breakables { get; init; } = "crates";

    /// <summary>Builds what the place is named after, beside the way.</summary>
    public Action<RouteScenery>? AddLandmarks { get; init; }

    /// <summary>What grows where the way ends, if it is not what stands in the clearings.</summary>
    public Func<Site, Prop[]>? EdgePlants { get; init; }

    /// <summary>Up to about 1.3 m: along the edges, and to be walked round in the clearings.</summary>
    public required Func<Site, Prop[]> LowProps { get; init; }

    /// <summary>About 6 m high.</summary>
    public required Func<Site, Prop[]> TallProps { get; init; }

    /// <summary>Walked through.</summary>
    public required Func<Site, Prop[]> GroundProps { get; init; }

    public static RouteStyle For(Route way) =>
        way.Name switch
        {
            "fields_a" => Fields(new(Dark: 0x4C6C3A, Light: 0x788446), Plants.Orange, Plants.Golden, Plants.Green),
            "fields_b" => Fields(new(Dark: 0x40603E, Light: 0x647E4E), Plants.Blossom, Plants.Green, Plants.Green),
            "ice_a" => For(
                new IceStyle(
                    new(Dark: 0x84A4D8, Light: 0xB0C8F0),
                    Pines,
                    Palette.Ice.Glow,
                    ["pine", "pine", "pine", "crystals"]
                )
            ),
            "ice_b" => For(
                new IceStyle(
                    new(Dark: 0x7CA8C4, Light: 0xB4CCE0),
                    Pines,
                    Paint.Glowing(0x9C7CE8, glow: 0.25f),
                    ["pine", "pine", "crystals"]
                )
            ),
            "ember_a" => Ember(Palette.Ember, new(Dark: 0x383544, Light: 0x5A5666)),
            "ember_b" => Ember(
                Palette.Ember with
                {
                    Stone = 0x6C5450,
                    Rock = 0x50383A,
                },
                new(Dark: 0x4C3434, Light: 0x70544A)
            ),
            "dungeon_a" => Dungeon(Palette.Dungeon, Paint.Glowing(0x1C6860, glow: 0.3f)),
            "dungeon_b" => Dungeon(
                Palette.Dungeon with
                {
                    Stone = 0x857868,
                    OtherStone = 0x686058,
                    Cloth = 0x28486C,
                },
                Paint.Glowing(0x48287C, glow: 0.3f)
            ),
            "tower_a" => Tower(Palette.Tower),
            _ when way.Name.StartsWith("march_", StringComparison.Ordinal) => FirstChapterStyles.For(way.Name),
            _ => Tower(
                Palette.Tower with
                {
                    Stone = 0x9C9488,
                    OtherStone = 0x807C80,
                    Cloth = 0x1C6C74,
                    Glow = Paint.Glowing(0x38B0D8, glow: 0.36f),
                }
            ),
        };

    public static RouteStyle For(FieldsColours season) =>
        Fields(season.Turf, season.Leaves, season.Leaves, season.Turf) with
        {
            Palette = Palette.Fields with { Cover = season.Turf.Light },
        };

    private static RouteStyle Fields(Shades turf, Shades trees, Shades others, Shades scrub) =>
        new(Palette.Fields, turf, Pond, LiquidDepth: 2.2f)
        {
            TrackPaint = 0x806C52,
            LowProps = site =>
                [
                    .. site.CreateProps("rock", count: 2, () => site.AddRock()),
                    site.CreateProp("bush", () => site.AddBush(scrub, 0xD8443A)),
                    site.CreateProp("shrub", () => site.AddBush(others with { Dark = scrub.Dark })),
                ],
            TallProps = site =>
                [
                    .. site.CreateProps("tree", count: 2, () => site.AddTree(trees)),
                    site.CreateProp("other_tree", () => site.AddTree(others)),
                    site.CreateProp("pine", () => site.AddPine(dark: 0x1F4A3A, light: 0x4F8A50)),
                ],
            GroundProps = site =>
                [
                    site.CreateProp("flowers", () => site.AddFlowers(trees.Light)),
                    site.CreateProp("daisies", () => site.AddFlowers(0xF0E8D0)),
                    site.CreateProp("tufts", () =>
                        site.AddGrass(scrub.Dark, scrub.Light * 0.9f, radius: 0.6f, tufts: 12, height: 0.28f)
                    ),
                    .. site.CreateProps(
                        "grass",
                        count: 5,
                        () => site.AddGrass(turf.Dark, turf.Light * 1.25f, radius: 1.15f, tufts: 36, height: 0.32f),
                        isDetail: true
                    ),
                ],
        };

    /// <summary>The stone takes on some of the snow's colour, as everything does under such a sky.</summary>
    public static RouteStyle For(IceStyle frost)
    {
        var palette = Palette.Ice with { Glow = frost.Glow, Cover = frost.Snow.Light };
        palette = palette with
        {
            Stone = palette.Stone.MixedWith(frost.Snow.Dark, 0.3f),
            OtherStone = palette.OtherStone.MixedWith(frost.Snow.Dark * 0.7f, 0.4f),
            Rock = palette.Rock.MixedWith(frost.Snow.Dark * 0.6f, 0.4f),
            Cloth = frost.Leaves.Light,
        };
        return Ice(palette, frost);
    }

    private static Prop CreateIceProp(Site site, string kind, int number, IceStyle frost) =>
        site.CreateProp(
            $"{kind}_{number}",
            kind switch
            {
                "pine" => () => site.AddPine(frost.Leaves.Dark, frost.Leaves.Light, frost.Snow.Light),
                "tree" => () => site.AddTree(frost.Leaves),
                "dead" => () => site.AddDeadTree(frost.Leaves.Dark, frost.Leaves.Light),
                "menhir" => () => site.AddStandingStone(4.6f),
                "pillar" => () => site.AddPillar(height: 4.6f, isWhole: number % 2 == 0),
                "ruin" => () => site.AddWall(length: 3.6f, height: 4, ruin: 0.55f, course: 0.6f),
                "banner" => () => site.BuildAt(Vector3.Zero, bearing: 0, () => site.AddBanner(), scale: 1.3f),
                "crystals" => () =>
                    site.BuildAt(
                        Vector3.Zero,
                        bearing: 0,
                        () => site.AddCrystals(frost.Leaves.Dark, frost.Glow),
                        scale: 2
                    ),
                _ => throw new InvalidDataException($"Nothing called \"{kind}\" grows in the snow"),
            }
        );

    private static RouteStyle Ice(Palette palette, IceStyle frost) =>
        new(palette, frost.Snow, new(frost.Snow.Dark * 0.3f, frost.Snow.Dark * 0.62f), LiquidDepth: 3)
        {
            TrackPaint = frost.Snow.Dark * 0.72f,
            Breakables = frost.Plants.Contains("dead") || frost.Plants.Contains("pillar") ? "urns" : "snowman",
            LowProps = site =>
                [
                    .. site.CreateProps("rock", count: 2, () => site.AddRock()),
                    site.CreateProp("shards", () =>
                        site.BuildAt(
                            Vector3.Zero,
                            bearing: 0,
                            () => site.AddCrystals(frost.Leaves.Dark, frost.Glow),
                            scale: 0.65f
                        )
                    ),
                ],
            TallProps = site => [.. frost.Plants.Select((kind, number) => CreateIceProp(site, kind, number, frost))],
            GroundProps = site =>
                [
                    site.CreateProp(
                        "stalks",
                        () => site.AddGrass(root: 0x6A6458, tip: 0xB8A47C, radius: 0.45f, tufts: 4, height: 0.3f),
                        isDetail: true
                    ),
                ],
        };

    private static RouteStyle Ember(Palette palette, Shades ash) =>
        new(
            palette,
            ash,
            new(Paint.Glowing(0x701004, glow: 0.3f), Paint.Glowing(0xF03C0E, glow: 0.6f)),
            LiquidDepth: 1.2f
        )
        {
            IsIslands = true,
            Breakables = "urns",
            TrackPaint = palette.Rock * 0.8f,
            LowProps = site =>
                [
                    .. site.CreateProps("rock", count: 2, () => site.AddRock()),
                    site.CreateProp("shards", () =>
                        site.BuildAt(
                            Vector3.Zero,
                            bearing: 0,
                            () => site.AddCrystals(0x241A34, Paint.Glowing(0xC82C18, glow: 0.3f)),
                            scale: 0.6f
                        )
                    ),
                ],
            TallProps = site =>
                [
                    .. site.CreateProps("dead_tree", count: 2, () => site.AddDeadTree(bark: 0x2C2830, tips: 0x583430)),
                    .. site.CreateProps("crag", count: 2, () =>
                        site.BuildAt(Vector3.Zero, bearing: 0, () => site.AddRock(2.2f), scale: 1.4f)
                    ),
                ],
            GroundProps = site => [site.CreateProp("pebbles", site.AddPebbles, isDetail: true)],
        };

    private static RouteStyle Dungeon(Palette palette, Paint glow) =>
        new(palette, new(Dark: 0x34384C, Light: 0x4C5464), new(0x101828, glow), LiquidDepth: 4)
        {
            InlayPaint = palette.OtherStone.MixedWith(palette.Cloth, 0.45f),
            IsBuilt = true,
            Breakables = "urns",
            TrackPaint = 0x30344A,
            LowProps = site =>
                [
                    site.CreateProp("tomb", site.AddTomb),
                    site.CreateProp("stump", () => site.AddPillar(height: 1.2f, isWhole: false)),
                    site.CreateProp("rock", () => site.AddRock()),
                ],
            TallProps = site =>
                [
                    site.CreateProp("pillar", () => site.AddPillar(height: 5.4f, radius: 0.62f)),
                    site.CreateProp("broken", () => site.AddPillar(height: 3.4f, isWhole: false)),
                    site.CreateProp("ruin", () => site.AddWall(length: 3.6f, height: 4.2f, ruin: 0.6f, course: 0.6f)),
                    site.CreateProp("crag", () =>
                        site.BuildAt(Vector3.Zero, bearing: 0, () => site.AddRock(2.4f), scale: 1.5f)
                    ),
                ],
            GroundProps = site =>
                [
                    site.CreateProp("bones", site.AddBones, isDetail: true),
                    .. site.CreateProps("chips", count: 3, site.AddPebbles, isDetail: true),
                ],
        };

    private static RouteStyle Tower(Palette palette) =>
        new(palette, default, new(Dark: 0x585C94, Light: 0xC0B4CC), LiquidDepth: 11)
        {
            InlayPaint = palette.OtherStone.MixedWith(palette.Cloth, 0.45f),
            IsBuilt = true,
            IsIslands = true,
            Breakables = "",
            LowProps = site => [site.CreateProp("plinth", () =>
                    {
                        site.AddStone(Up(0.2f), new(1.6f, 0.5f, 1.6f), askew: 0);
                        site.BuildAt(Up(0.4f), bearing: 0, () => site.AddCrystals(0x6A4A2C, palette.Glow), scale: 0.5f);
                    })],
            TallProps = site =>
                [
                    site.CreateProp("spire", () => site.AddTurret(Up(-8), radius: 1.5f, height: 16, palette.Cloth)),
                    site.CreateProp("needle", () =>
                    {
                        site.Shape.With(palette.OtherStone)
                            .Lathe(Vector3.Zero, sides: 8, (0.9f, -8), (0.9f, 8.5f), (1.4f, 9.5f), (1.4f, 10), (0, 10));
                        site.BuildAt(Up(10), bearing: 0, () => site.AddObelisk(palette.Glow));
                    }),
                ],
            GroundProps = _ => [],
        };
}
