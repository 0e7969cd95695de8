using Orvane.Art.Places;

namespace Orvane.Art.Ways;

internal enum CentrePaving
{
    Rings,
    Cobbles,
    Planks,
    Slabs,
}

internal sealed record FieldsColours(Shades Turf, Shades Leaves);

/// <summary>Colours and tall props of a route in the snow.</summary>
/// <param name="Glow">Colour of things that glow, such as crystals.</param>
/// <param name="Plants">
/// Names of tall props, such as "pine" or "crystals". Repeat a name to get more of these props.
/// </param>
internal sealed record IceStyle(Shades Snow, Shades Leaves, Paint Glow, string[] Plants);

/// <param name="Turf">Colours of the land.</param>
/// <param name="Liquid">Colours of the water, lava or clouds.</param>
/// <param name="LiquidDepth">How far the liquid is below the route, in metres.</param>
internal sealed record RouteStyle(Palette Palette, Shades Turf, Shades Liquid, float LiquidDepth)
{
    private static readonly Shades PondWater = new(0x24587C, 0x4C8C9C);
    private static readonly Shades BluePines = new(0x173E44, 0x2F6A62);

    /// <summary>True if the clearings are on islands, with lava or clouds between them.</summary>
    public bool HasIslands { get; init; }

    /// <summary>
    /// True if clearings have walls around them. The whole clearing is then paved, and <see cref="PavedShare"/> has no
    /// effect.
    /// </summary>
    public bool IsWalled { get; init; }

    /// <summary>Colour of the bare ground where people often walk.</summary>
    public Paint TrackPaint { get; init; }

    /// <summary>Second colour of the paving. Null if the paving has only one colour.</summary>
    public Paint? InlayPaint { get; init; }

    public CentrePaving CentrePaving { get; init; }

    /// <summary>Share of a clearing that is covered with flagstones, from 0 to 1.</summary>
    public float PavedShare { get; init; } = 0.6f;

    /// <summary>Name of the breakable objects beside the clearings, such as "urns". Empty for none.</summary>
    public string Breakables { get; init; } = "crates";

    /// <summary>Builds objects that other styles do not have, such as a mill.</summary>
    public Action<RouteScenery>? AddLandmarks { get; init; }

    /// <summary>Creates the props along the edge of the route. Null to use <see cref="LowProps"/>.</summary>
    public Func<Site, Prop[]>? EdgeProps { get; init; }

    /// <summary>Creates props that are up to 1.3 m high, such as rocks. Some are obstacles in the clearings.</summary>
    public required Func<Site, Prop[]> LowProps { get; init; }

    /// <summary>Creates props that are about 6 m high, such as trees.</summary>
    public required Func<Site, Prop[]> TallProps { get; init; }

    /// <summary>Creates small props on the ground that do not stop players, such as flowers.</summary>
    public required Func<Site, Prop[]> GroundProps { get; init; }

    public static RouteStyle For(Route route) =>
        route.Name switch
        {
            "fields_a" => Fields(new(0x4C6C3A, 0x788446), Plants.Orange, Plants.Golden, scrub: Plants.Green),
            "fields_b" => Fields(new(0x40603E, 0x647E4E), Plants.Blossom, Plants.Green, scrub: Plants.Green),
            "ice_a" => For(
                new IceStyle(
                    Snow: new(0x84A4D8, 0xB0C8F0),
                    BluePines,
                    Palette.Ice.Glow,
                    ["pine", "pine", "pine", "crystals"]
                )
            ),
            "ice_b" => For(
                new IceStyle(
                    Snow: new(0x7CA8C4, 0xB4CCE0),
                    BluePines,
                    Paint.Glowing(0x9C7CE8, glow: 0.25f),
                    ["pine", "pine", "crystals"]
                )
            ),
            "ember_a" => Ember(Palette.Ember, ash: new(0x383544, 0x5A5666)),
            "ember_b" => Ember(Palette.Ember with { Stone = 0x6C5450, Rock = 0x50383A }, ash: new(0x4C3434, 0x70544A)),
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
            "tower_b" => Tower(
                Palette.Tower with
                {
                    Stone = 0x9C9488,
                    OtherStone = 0x807C80,
                    Cloth = 0x1C6C74,
                    Glow = Paint.Glowing(0x38B0D8, glow: 0.36f),
                }
            ),
            _ => FirstChapterStyles.For(route.Name),
        };

    public static RouteStyle For(FieldsColours colours) =>
        Fields(colours.Turf, colours.Leaves, colours.Leaves, scrub: colours.Turf) with
        {
            Palette = Palette.Fields with { Cover = colours.Turf.Light },
        };

    public static RouteStyle For(IceStyle style)
    {
        var ice = Palette.Ice;
        var shadow = style.Snow.Dark;
        var palette = new Palette(
            Stone: ice.Stone.MixedWith(shadow, 0.3f),
            OtherStone: ice.OtherStone.MixedWith(shadow * 0.7f, 0.4f),
            Rock: ice.Rock.MixedWith(shadow * 0.6f, 0.4f),
            Cover: style.Snow.Light,
            Cloth: style.Leaves.Light,
            Glow: style.Glow
        );
        return Ice(palette, style);
    }

    private static RouteStyle Fields(Shades turf, Shades trees, Shades rareTrees, Shades scrub) =>
        new(Palette.Fields, turf, PondWater, LiquidDepth: 2.2f)
        {
            TrackPaint = 0x806C52,
            LowProps = site =>
                [
                    .. site.CreateProps("rock", count: 2, () => site.AddRock()),
                    site.CreateProp("bush", () => site.AddBush(scrub, berries: 0xD8443A)),
                    site.CreateProp("shrub", () => site.AddBush(rareTrees with { Dark = scrub.Dark })),
                ],
            TallProps = site =>
                [
                    .. site.CreateProps("tree", count: 2, () => site.AddTree(trees)),
                    site.CreateProp("other_tree", () => site.AddTree(rareTrees)),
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

    private static RouteStyle Ice(Palette palette, IceStyle style)
    {
        var snow = style.Snow;
        var water = new Shades(snow.Dark * 0.3f, snow.Dark * 0.62f);
        bool hasRuins = style.Plants.Contains("dead") || style.Plants.Contains("pillar");
        return new(palette, snow, water, LiquidDepth: 3)
        {
            TrackPaint = snow.Dark * 0.72f,
            Breakables = hasRuins ? "urns" : "snowman",
            LowProps = site =>
                [
                    .. site.CreateProps("rock", count: 2, () => site.AddRock()),
                    site.CreateProp("shards", () => AddCrystals(site, scale: 0.65f)),
                ],
            TallProps = site => [.. style.Plants.Select((plant, number) => CreatePlant(site, plant, number))],
            GroundProps = site =>
                [
                    site.CreateProp(
                        "stalks",
                        () => site.AddGrass(root: 0x6A6458, tip: 0xB8A47C, radius: 0.45f, tufts: 4, height: 0.3f),
                        isDetail: true
                    ),
                ],
        };

        void AddCrystals(Site site, float scale) =>
            site.BuildScaled(scale, () => site.AddCrystals(style.Leaves.Dark, style.Glow));

        Prop CreatePlant(Site site, string plant, int number) =>
            site.CreateProp(
                $"{plant}_{number}",
                plant switch
                {
                    "pine" => () => site.AddPine(style.Leaves.Dark, style.Leaves.Light, snow.Light),
                    "tree" => () => site.AddTree(style.Leaves),
                    "dead" => () => site.AddDeadTree(style.Leaves.Dark, style.Leaves.Light),
                    "menhir" => () => site.AddStandingStone(4.6f),
                    "pillar" => () => site.AddPillar(height: 4.6f, isWhole: number % 2 == 0),
                    "ruin" => () => site.AddWall(length: 3.6f, height: 4, ruin: 0.55f, course: 0.6f),
                    "banner" => () => site.BuildScaled(1.3f, () => site.AddBanner()),
                    "crystals" => () => AddCrystals(site, scale: 2),
                    _ => throw new InvalidDataException($"A route in the snow cannot have the plant \"{plant}\""),
                }
            );
    }

    private static RouteStyle Ember(Palette palette, Shades ash)
    {
        var lava = new Shades(Paint.Glowing(0x701004, glow: 0.3f), Paint.Glowing(0xF03C0E, glow: 0.6f));
        return new(palette, ash, lava, LiquidDepth: 1.2f)
        {
            HasIslands = true,
            Breakables = "urns",
            TrackPaint = palette.Rock * 0.8f,
            LowProps = site =>
                [
                    .. site.CreateProps("rock", count: 2, () => site.AddRock()),
                    site.CreateProp("shards", () =>
                        site.BuildScaled(0.6f, () => site.AddCrystals(0x241A34, Paint.Glowing(0xC82C18, glow: 0.3f)))
                    ),
                ],
            TallProps = site =>
                [
                    .. site.CreateProps("dead_tree", count: 2, () => site.AddDeadTree(bark: 0x2C2830, tips: 0x583430)),
                    .. site.CreateProps("crag", count: 2, () => site.BuildScaled(1.4f, () => site.AddRock(2.2f))),
                ],
            GroundProps = site => [site.CreateProp("pebbles", site.AddPebbles, isDetail: true)],
        };
    }

    private static RouteStyle Dungeon(Palette palette, Paint glow) =>
        new(palette, Turf: new(0x34384C, 0x4C5464), Liquid: new(0x101828, glow), LiquidDepth: 4)
        {
            InlayPaint = palette.OtherStone.MixedWith(palette.Cloth, 0.45f),
            IsWalled = true,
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
                    site.CreateProp("crag", () => site.BuildScaled(1.5f, () => site.AddRock(2.4f))),
                ],
            GroundProps = site =>
                [
                    site.CreateProp("bones", site.AddBones, isDetail: true),
                    .. site.CreateProps("chips", count: 3, site.AddPebbles, isDetail: true),
                ],
        };

    private static RouteStyle Tower(Palette palette)
    {
        return new(palette, Turf: default, Liquid: new(0x585C94, 0xC0B4CC), LiquidDepth: 11)
        {
            InlayPaint = palette.OtherStone.MixedWith(palette.Cloth, 0.45f),
            IsWalled = true,
            HasIslands = true,
            Breakables = "",
            LowProps = site => [site.CreateProp("plinth", () => AddCrystalOnBase(site))],
            TallProps = site =>
                [
                    site.CreateProp("spire", () =>
                        site.AddTurret(Up(-8), radius: 1.5f, height: 16, roof: palette.Cloth)
                    ),
                    site.CreateProp("needle", () => AddColumnWithObelisk(site)),
                ],
            GroundProps = _ => [],
        };

        void AddCrystalOnBase(Site site)
        {
            site.AddStone(Up(0.2f), new(1.6f, 0.5f, 1.6f), askew: 0);
            site.BuildAt(Up(0.4f), bearing: 0, () => site.AddCrystals(0x6A4A2C, palette.Glow), scale: 0.5f);
        }

        void AddColumnWithObelisk(Site site)
        {
            site.Shape.With(palette.OtherStone)
                .Lathe(Vector3.Zero, sides: 8, (0.9f, -8), (0.9f, 8.5f), (1.4f, 9.5f), (1.4f, 10), (0, 10));
            site.BuildAt(Up(10), bearing: 0, () => site.AddObelisk(palette.Glow));
        }
    }
}
