using Orvane.Art.Places;

namespace Orvane.Art.Ways;

/// <summary>A chapter's own paints for the fields, whose green no light would change.</summary>
internal sealed record Season(Shades Turf, Shades Leaves);

/// <summary>What lies in the middle of a clearing, under its emblem.</summary>
internal enum Heart
{
    Rings,
    Cobbles,
    Planks,
    Slabs,
}

/// <summary>
/// A chapter's own winter: what its snow, its trees and whatever glows are painted with, and what stands there.
/// </summary>
internal sealed record Frost(Shades Snow, Shades Leaves, Paint Glow, string[] Plants);

/// <summary>What a route is made of. Each of a place's routes has paints of its own.</summary>
/// <param name="Depth">How far below the way the liquid lies.</param>
internal sealed record Country(Palette Palette, Shades Turf, Shades Liquid, float Depth)
{
    private static readonly Shades Pond = new(0x24587C, 0x4C8C9C);
    private static readonly Shades Pines = new(0x173E44, 0x2F6A62);

    /// <summary>The way is a chain of islands, and not a track through land.</summary>
    public bool IsIslands { get; init; }

    /// <summary>Paved to its edges and walled.</summary>
    public bool IsBuilt { get; init; }

    public Paint Track { get; init; }

    /// <summary>Of every other ring of paving, where it is not plain stone.</summary>
    public Paint? Inlay { get; init; }

    public Heart Heart { get; init; }

    /// <summary>The share of the clearings' ground that old flagstones cover.</summary>
    public float Paving { get; init; } = 0.6f;

    /// <summary>Which of the breakables stand at its clearings.</summary>
    public string Breaks { get; init; } = "crates";

    /// <summary>Builds what the place is named after, beside the way.</summary>
    public Action<Trail>? Landmarks { get; init; }

    /// <summary>What grows where the way ends, if it is not what stands in the clearings.</summary>
    public Func<Site, Prop[]>? Edge { get; init; }

    /// <summary>Up to about 1.3 m: along the edges, and to be walked round in the clearings.</summary>
    public required Func<Site, Prop[]> Low { get; init; }

    /// <summary>About 6 m high.</summary>
    public required Func<Site, Prop[]> Tall { get; init; }

    /// <summary>Walked through.</summary>
    public required Func<Site, Prop[]> Litter { get; init; }

    public static Country Of(Way way) =>
        way.Name switch
        {
            "fields_a" => Fields(new(0x4C6C3A, 0x788446), Nature.Orange, Nature.Golden, Nature.Green),
            "fields_b" => Fields(new(0x40603E, 0x647E4E), Nature.Blossom, Nature.Green, Nature.Green),
            "ice_a" => Of(
                new Frost(new(0x84A4D8, 0xB0C8F0), Pines, Palette.Ice.Accent, ["pine", "pine", "pine", "crystals"])
            ),
            "ice_b" => Of(
                new Frost(new(0x7CA8C4, 0xB4CCE0), Pines, Paint.Glowing(0x9C7CE8, 0.25f), ["pine", "pine", "crystals"])
            ),
            "ember_a" => Ember(Palette.Ember, new(0x383544, 0x5A5666)),
            "ember_b" => Ember(Palette.Ember with { Stone = 0x6C5450, Rock = 0x50383A }, new(0x4C3434, 0x70544A)),
            "dungeon_a" => Dungeon(Palette.Dungeon, Paint.Glowing(0x1C6860, 0.3f)),
            "dungeon_b" => Dungeon(
                Palette.Dungeon with
                {
                    Stone = 0x857868,
                    OtherStone = 0x686058,
                    Cloth = 0x28486C,
                },
                Paint.Glowing(0x48287C, 0.3f)
            ),
            "tower_a" => Tower(Palette.Tower),
            _ when way.Name.StartsWith("march_", StringComparison.Ordinal) => FirstWalks.Of(way.Name),
            _ => Tower(
                Palette.Tower with
                {
                    Stone = 0x9C9488,
                    OtherStone = 0x807C80,
                    Cloth = 0x1C6C74,
                    Accent = Paint.Glowing(0x38B0D8, 0.36f),
                }
            ),
        };

    public static Country Of(Season season) =>
        Fields(season.Turf, season.Leaves, season.Leaves, season.Turf) with
        {
            Palette = Palette.Fields with { Cover = season.Turf.Light },
        };

    private static Country Fields(Shades turf, Shades trees, Shades others, Shades scrub) =>
        new(Palette.Fields, turf, Pond, 2.2f)
        {
            Track = 0x806C52,
            Low = site =>
                [
                    .. site.Props("rock", 2, () => site.Rock()),
                    site.Prop("bush", () => site.Bush(scrub, 0xD8443A)),
                    site.Prop("shrub", () => site.Bush(others with { Dark = scrub.Dark })),
                ],
            Tall = site =>
                [
                    .. site.Props("tree", 2, () => site.Tree(trees)),
                    site.Prop("other_tree", () => site.Tree(others)),
                    site.Prop("pine", () => site.Pine(0x1F4A3A, 0x4F8A50)),
                ],
            Litter = site =>
                [
                    site.Prop("flowers", () => site.Flowers(trees.Light)),
                    site.Prop("daisies", () => site.Flowers(0xF0E8D0)),
                    site.Prop("tufts", () =>
                        site.Grass(scrub.Dark, scrub.Light * 0.9f, radius: 0.6f, tufts: 12, height: 0.28f)
                    ),
                    .. site.Props(
                        "grass",
                        5,
                        () => site.Grass(turf.Dark, turf.Light * 1.25f, radius: 1.15f, tufts: 36, height: 0.32f),
                        isDetail: true
                    ),
                ],
        };

    /// <summary>The stone takes on some of the snow's colour, as everything does under such a sky.</summary>
    public static Country Of(Frost frost)
    {
        var palette = Palette.Ice with { Accent = frost.Glow, Cover = frost.Snow.Light };
        palette = palette with
        {
            Stone = palette.Stone.Towards(frost.Snow.Dark, 0.3f),
            OtherStone = palette.OtherStone.Towards(frost.Snow.Dark * 0.7f, 0.4f),
            Rock = palette.Rock.Towards(frost.Snow.Dark * 0.6f, 0.4f),
            Cloth = frost.Leaves.Light,
        };
        return Ice(palette, frost);
    }

    private static Prop Grown(Site site, string kind, int number, Frost frost) =>
        site.Prop(
            $"{kind}_{number}",
            kind switch
            {
                "pine" => () => site.Pine(frost.Leaves.Dark, frost.Leaves.Light, frost.Snow.Light),
                "tree" => () => site.Tree(frost.Leaves),
                "dead" => () => site.DeadTree(frost.Leaves.Dark, frost.Leaves.Light),
                "menhir" => () => site.Menhir(4.6f),
                "pillar" => () => site.Pillar(4.6f, isWhole: number % 2 == 0),
                "ruin" => () => site.Wall(3.6f, 4, ruin: 0.55f, course: 0.6f),
                "banner" => () => site.At(default, 0, () => site.Banner(), 1.3f),
                "crystals" => () => site.At(default, 0, () => site.Crystals(frost.Leaves.Dark, frost.Glow), 2),
                _ => throw new InvalidDataException($"Nothing called \"{kind}\" grows in the snow"),
            }
        );

    private static Country Ice(Palette palette, Frost frost) =>
        new(palette, frost.Snow, new(frost.Snow.Dark * 0.3f, frost.Snow.Dark * 0.62f), 3)
        {
            Track = frost.Snow.Dark * 0.72f,
            Breaks = frost.Plants.Contains("dead") || frost.Plants.Contains("pillar") ? "urns" : "snowman",
            Low = site =>
                [
                    .. site.Props("rock", 2, () => site.Rock()),
                    site.Prop("shards", () =>
                        site.At(default, 0, () => site.Crystals(frost.Leaves.Dark, frost.Glow), 0.65f)
                    ),
                ],
            Tall = site => [.. frost.Plants.Select((kind, number) => Grown(site, kind, number, frost))],
            Litter = site =>
                [
                    site.Prop(
                        "stalks",
                        () => site.Grass(0x6A6458, 0xB8A47C, radius: 0.45f, tufts: 4, height: 0.3f),
                        isDetail: true
                    ),
                ],
        };

    private static Country Ember(Palette palette, Shades ash) =>
        new(palette, ash, new(Paint.Glowing(0x701004, 0.3f), Paint.Glowing(0xF03C0E, 0.6f)), 1.2f)
        {
            IsIslands = true,
            Breaks = "urns",
            Track = palette.Rock * 0.8f,
            Low = site =>
                [
                    .. site.Props("rock", 2, () => site.Rock()),
                    site.Prop("shards", () =>
                        site.At(default, 0, () => site.Crystals(0x241A34, Paint.Glowing(0xC82C18, 0.3f)), 0.6f)
                    ),
                ],
            Tall = site =>
                [
                    .. site.Props("dead_tree", 2, () => site.DeadTree(0x2C2830, 0x583430)),
                    .. site.Props("crag", 2, () => site.At(default, 0, () => site.Rock(2.2f), 1.4f)),
                ],
            Litter = site => [site.Prop("pebbles", site.Pebbles, isDetail: true)],
        };

    private static Country Dungeon(Palette palette, Paint glow) =>
        new(palette, new(0x34384C, 0x4C5464), new(0x101828, glow), 4)
        {
            Inlay = palette.OtherStone.Towards(palette.Cloth, 0.45f),
            IsBuilt = true,
            Breaks = "urns",
            Track = 0x30344A,
            Low = site =>
                [
                    site.Prop("tomb", site.Tomb),
                    site.Prop("stump", () => site.Pillar(1.2f, isWhole: false)),
                    site.Prop("rock", () => site.Rock()),
                ],
            Tall = site =>
                [
                    site.Prop("pillar", () => site.Pillar(5.4f, radius: 0.62f)),
                    site.Prop("broken", () => site.Pillar(3.4f, isWhole: false)),
                    site.Prop("ruin", () => site.Wall(3.6f, 4.2f, ruin: 0.6f, course: 0.6f)),
                    site.Prop("crag", () => site.At(default, 0, () => site.Rock(2.4f), 1.5f)),
                ],
            Litter = site =>
                [
                    site.Prop("bones", site.Bones, isDetail: true),
                    .. site.Props("chips", 3, site.Pebbles, isDetail: true),
                ],
        };

    private static Country Tower(Palette palette) =>
        new(palette, default, new(0x585C94, 0xC0B4CC), 11)
        {
            Inlay = palette.OtherStone.Towards(palette.Cloth, 0.45f),
            IsBuilt = true,
            IsIslands = true,
            Breaks = "",
            Low = site => [site.Prop("plinth", () =>
                    {
                        site.Stone(Up(0.2f), new(1.6f, 0.5f, 1.6f), 0);
                        site.At(Up(0.4f), 0, () => site.Crystals(0x6A4A2C, palette.Accent), 0.5f);
                    })],
            Tall = site =>
                [site.Prop("spire", () => site.Turret(Up(-8), 1.5f, 16, palette.Cloth)), site.Prop("needle", () =>
                    {
                        site.Brush.With(palette.OtherStone)
                            .Lathe(default, 8, (0.9f, -8), (0.9f, 8.5f), (1.4f, 9.5f), (1.4f, 10), (0, 10));
                        site.At(Up(10), 0, () => site.Obelisk(palette.Accent));
                    })],
            Litter = _ => [],
        };
}
