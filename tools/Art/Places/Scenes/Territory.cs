/*
 * Builds the scene of one territory from a TerritoryStyle. Build fixes the layout, while the style
 * supplies the colours and the callbacks that draw what differs. HeightAt cuts a trench into the
 * terrain, and AddMoat lays the water into it. Both use FrontZ, as does the walkable ground, so a
 * change to it moves them all. In 2D points, Y stands for the world's Z.
 */
using static Orvane.Art.Places.Palette;

namespace Orvane.Art.Places;

/// <summary>
/// The six territories for which guilds fight. All have the same walkable ground, so that no guild has an advantage.
/// </summary>
internal static partial class Territory
{
    private const float HalfWidth = 13.5f;
    private const float FrontZ = -13.5f;
    private const float BackZ = 17.5f;
    private const float BridgeHalfWidth = 6.4f;
    private const float BridgeEndZ = -31;
    private const float MoatLevel = -1.7f;
    private const float WallHeight = 4.2f;
    private const float WallToTowerDistance = 4.6f;

    private static readonly Polygon Courtyard = Polygon.Rectangle(
        new(-HalfWidth, FrontZ),
        new(HalfWidth, BackZ + WallToTowerDistance)
    );
    private static readonly Polygon Bridge = Polygon.Rectangle(
        new(-BridgeHalfWidth, BridgeEndZ - 6),
        new(BridgeHalfWidth, FrontZ)
    );

    private sealed record TerritoryStyle(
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

        public required Action<Site> AddLandmark { get; init; }

        public required Action<Site> AddMoatDecoration { get; init; }

        public required Action<Site> AddSupplies { get; init; }

        public required Action<Site> AddTree { get; init; }

        public Action<Site> AddLight { get; init; } = site => site.AddBrazier();
    }

    private static Site Build(TerritoryStyle style)
    {
        var site = new Site(
            style.Name,
            style.Palette,
            Polygon.Rectangle(new(1.2f - HalfWidth, FrontZ + 1.5f), new(HalfWidth - 1.2f, BackZ - 2)),
            seed: 61
        )
        {
            TerrainHeight = HeightAt,
        };
        // The bridge strip ends at z = -12, exactly where the courtyard's area begins, so that the
        // two join. Keep both edges at FrontZ + 1.5.
        site.AddWalkableArea(
            Polygon.Rectangle(new(1 - BridgeHalfWidth, BridgeEndZ), new(BridgeHalfWidth - 1, FrontZ + 1.5f))
        );

        // Build the crates first, so that their random angles are the same in every territory. Otherwise, the walkable
        // ground would differ.
        foreach (int side in BothSides)
            site.BuildObstacle(new(side * (HalfWidth - 1.4f), 13.4f), bearing: side * 90, site.AddCratesAndBarrel);

        site.AddTerrain(
            spot => style.Ground.Dark.MixedWith(style.Ground.Light, Noise(spot, size: 4, seed: 7)),
            cell: 1.5f
        );
        AddMoat(site, style);
        AddPaving(site, style);
        AddGate(site, style);
        AddWalls(site, style);
        AddGreatTower(site, style.Roof);
        site.BuildAt(new(0, 0, BackZ + 0.9f), bearing: 0, () => style.AddLandmark(site));
        var trees = site.CreateProps("tree", count: 2, () => style.AddTree(site));
        // With the present sizes, a tree needs z above -8.5 and either |x| above 19.5 or z above
        // 33.5. This keeps trees out of the moat and off the courtyard.
        bool IsOutside(Vector2 spot) =>
            spot.Y > FrontZ + 5 && (MathF.Abs(spot.X) > HalfWidth + 6 || spot.Y > BackZ + 16);
        foreach (var spot in site.RandomSpots(count: 50, nearest: 22, furthest: 60, room: 2, IsOutside))
            site.PlaceObstacle(site.PickRandom(trees), spot, scale: site.RandomFloat(1, 1.6f));
        site.AddMountains(distance: 120, height: 44, style.Ground.Dark, style.Peaks);
        return site;
    }

    /// <summary>
    /// The trench doesn't depend on X, so it also runs beneath the bridge. It begins at z = -13,
    /// has its full depth of 3.2 from -14.5 to -32 and ends at -36. The hills start 24 from the
    /// centre and fade to nothing at FrontZ, so that they don't fill the moat.
    /// </summary>
    private static float HeightAt(Vector2 spot) =>
        Land.GroundHeight
        - Land.PavingDepth
        - 3.2f * SmoothStep(FrontZ + 0.5f, FrontZ - 1, spot.Y) * SmoothStep(BridgeEndZ - 5, BridgeEndZ - 1, spot.Y)
        + Noise(spot, size: 16, seed: 3)
            * 6
            * SmoothStep(24, 55, spot.Length())
            * SmoothStep(FrontZ, FrontZ + 12, spot.Y);

    private static void AddMoat(Site site, TerritoryStyle style)
    {
        site.Liquid.Sheet(columns: 48, rows: 16, (column, row) =>
        {
            // The columns spread out with their distance from the middle: column 25 lies at x =
            // 1.1, column 34 at x = 20. The rows are 1.4 apart, and row 16 lies at z = -12.5,
            // which is 1 inside FrontZ.
            var spot = new Vector2((column - 24) * (1 + MathF.Abs(column - 24) / 10), FrontZ + 1 - (16 - row) * 1.4f);
            var paint = style.Moat.Dark.MixedWith(
                style.Moat.Light,
                SmoothStep(0.3f, 0.7f, Noise(spot, size: 3, seed: 5))
            ) with
            {
                Gloss = 0.6f,
            };
            return site.Liquid.VertexAt(spot.AtHeight(MoatLevel), paint: paint);
        });
        foreach (int side in BothSides)
            site.BuildAt(new(side * 9.8f, MoatLevel, -19.5f), bearing: side * 90, () => style.AddMoatDecoration(site));
    }
}
