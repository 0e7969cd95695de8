using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>
/// What the guilds fight over: a bridge across the moat, a gate that has been broken, and a courtyard before the great
/// tower. All six share one ground, and each has a floor, a light and a wonder of its own. The gate's wall is low,
/// since the camera looks over it at whoever has just come through.
/// </summary>
internal static partial class Keep
{
    private const float Side = 13.5f,
        Front = -13.5f,
        Back = 17.5f;
    private const float BridgeSide = 6.4f,
        BridgeEnd = -31,
        MoatLevel = -1.7f;
    private const float WallHeight = 4.2f;

    /// <summary>How far the great tower stands back, to make room for the wonder.</summary>
    private const float Porch = 4.6f;

    private static readonly Polygon Court = Polygon.Between(new(-Side, Front), new(Side, Back + Porch));
    private static readonly Polygon Bridge = Polygon.Between(new(-BridgeSide, BridgeEnd - 6), new(BridgeSide, Front));

    /// <summary>What tells one from the others.</summary>
    private sealed record Look(
        string Name,
        string Emblem,
        Palette Palette,
        Paint Roof,
        Shades Ground,
        Shades Moat,
        Paint Peaks
    )
    {
        public required Flooring Floor { get; init; }

        /// <summary>
        /// Before the great tower, nine metres wide and four deep. Players see its lower three metres.
        /// </summary>
        public required Action<Site> Wonder { get; init; }

        /// <summary>In the moat on either side of the bridge, which it faces.</summary>
        public required Action<Site> Guardian { get; init; }

        /// <summary>Under the walls of the court, two metres wide and one deep.</summary>
        public required Action<Site> Stores { get; init; }

        public required Action<Site> Growth { get; init; }

        public Action<Site> Light { get; init; } = site => site.Brazier();
    }

    private static Site Compose(Look look)
    {
        var site = new Site(
            look.Name,
            look.Palette,
            Polygon.Between(new(1.2f - Side, Front + 1.5f), new(Side - 1.2f, Back - 2)),
            seed: 61
        )
        {
            Height = Height,
        };
        site.AddGround(Polygon.Between(new(1 - BridgeSide, BridgeEnd), new(BridgeSide - 1, Front + 1.5f)));

        // They alone take ground from the fighters, and come first, so that the dice fall alike for all six.
        foreach (int side in BothSides)
            site.Put(new(side * (Side - 1.4f), 13.4f), side * 90, site.Wares);

        site.Terrain(spot => look.Ground.Dark.Towards(look.Ground.Light, Noise(spot, 4, 7)), cell: 1.5f);
        Moat(site, look);
        Paving(site, look);
        Gate(site, look);
        Walls(site, look);
        GreatTower(site, look.Roof);
        site.At(new(0, 0, Back + 0.9f), 0, () => look.Wonder(site));
        var trees = site.Props("tree", 2, () => look.Growth(site));
        bool IsOutside(Vector2 spot) => spot.Y > Front + 5 && (MathF.Abs(spot.X) > Side + 6 || spot.Y > Back + 16);
        foreach (var spot in site.Scatter(50, 22, 60, 2, IsOutside))
            site.Plant(site.Pick(trees), spot, site.Roll(1, 1.6f));
        site.Mountains(120, 44, look.Ground.Dark, look.Peaks);
        return site;
    }

    private static float Height(Vector2 spot) =>
        Land.Level
        - Land.Bed
        - 3.2f * Ramp(Front + 0.5f, Front - 1, spot.Y) * Ramp(BridgeEnd - 5, BridgeEnd - 1, spot.Y)
        + Noise(spot, 16, 3) * 6 * Ramp(24, 55, spot.Length()) * Ramp(Front, Front + 12, spot.Y);

    private static void Moat(Site site, Look look)
    {
        site.Liquid.Sheet(48, 16, (column, row) =>
        {
            var spot = new Vector2((column - 24) * (1 + MathF.Abs(column - 24) / 10), Front + 1 - (16 - row) * 1.4f);
            var paint = look.Moat.Dark.Towards(look.Moat.Light, Ramp(0.3f, 0.7f, Noise(spot, 3, 5))) with
            {
                Gloss = 0.6f,
            };
            return site.Liquid.At(spot.Lifted(MoatLevel), paint: paint);
        });
        foreach (int side in BothSides)
            site.At(new(side * 9.8f, MoatLevel, -19.5f), side * 90, () => look.Guardian(site));
    }
}
