/*
 * Lays out twelve stages from left to right and threads a smooth road through them. The
 * constructor picks an arrangement of four stages for each of three regions, jitters it, then
 * samples a curve between neighbouring stops into Points. Every stage is itself one of the points,
 * which is what lets BorderIndex find a boss stage by exact equality.
 */
namespace Orvane.Art.Maps;

/// <summary>
/// The road on the map of a chapter, and the positions of the twelve stages along it. The origin is the centre of the
/// map, and y points down.
/// </summary>
public sealed class MapRoad
{
    private const int PointsPerSection = 14;

    /// <summary>
    /// Offsets from the centre of a region, in the order the road visits them; the fourth spot
    /// becomes the boss stage.
    /// </summary>
    private static readonly Vector2[][] SideArrangements =
    [
        [new(-150, 195), new(-10, 215), new(-70, 95), new(70, 30)],
        [new(-150, 70), new(-95, 200), new(50, 175), new(60, 30)],
        [new(-150, 215), new(-120, 85), new(15, 165), new(70, 30)],
    ];

    private static readonly Vector2[][] MiddleArrangements =
    [
        [new(-140, -20), new(-55, 65), new(-115, 190), new(70, 205)],
        [new(-135, 110), new(-65, 205), new(65, 160), new(55, 30)],
    ];

    public MapRoad(Random random)
    {
        Stages =
        [
            .. ArrangeStages(random, SideArrangements, regionCentre: -375),
            .. ArrangeStages(random, MiddleArrangements, regionCentre: 0),
            .. ArrangeStages(random, SideArrangements, regionCentre: 400),
        ];

        // This point and pointAfterRoad only steer the curve at its ends; the road itself runs
        // from (-900, 210) to the last stage.
        var pointBeforeRoad = new Vector2(-1100, 260);
        var pointAfterRoad = Stages[^1] + new Vector2(20, -90);
        Vector2[] stops =
        [
            pointBeforeRoad,
            new(-900, 210),
            Stages[0] + new Vector2(-130, 40),
            .. Stages,
            pointAfterRoad,
        ];
        // The 16 stops give 13 sections of 14 points, and the closing Add makes 183. Stage i lies
        // at index 28 + 14 * i.
        for (int section = 1; section < stops.Length - 2; section++)
        {
            Points.Add(stops[section]);
            for (int step = 1; step < PointsPerSection; step++)
            {
                float share = step / (float)PointsPerSection;
                Points.Add(
                    PointOnCurve(stops[section - 1], stops[section], stops[section + 1], stops[section + 2], share)
                );
            }
        }

        Points.Add(Stages[^1]);
    }

    public Vector2[] Stages { get; }

    public List<Vector2> Points { get; } = [];

    public Vector2 BossStageOf(int region) => Stages[region * 4 + 3];

    /// <summary>Returns the index in <see cref="Points"/> at which the road leaves a region.</summary>
    public int BorderIndex(int region) => Points.IndexOf(BossStageOf(region)) + PointsPerSection / 2;

    private static Vector2[] ArrangeStages(Random random, Vector2[][] arrangements, float regionCentre)
    {
        var arrangement = arrangements[random.Next(arrangements.Length)];
        // The upper bounds are exclusive, so the jitter is -8 to 8 across and -10 to 10 down.
        return Array.ConvertAll(arrangement, spot =>
            spot + new Vector2(regionCentre + random.Next(-8, 9), random.Next(-10, 11))
        );
    }

    private static Vector2 PointOnCurve(Vector2 before, Vector2 from, Vector2 to, Vector2 after, float share)
    {
        // The tangent at each stop is 0.55 times the vector between its two neighbours. Adjoining
        // sections compute the same tangent, so they meet without a kink.
        var leaving = Vector2.Lerp(from, from + (to - before) * 0.55f, share);
        var arriving = Vector2.Lerp(to - (after - from) * 0.55f, to, share);
        float smoothShare = share * share * (3 - 2 * share);
        return Vector2.Lerp(leaving, arriving, smoothShare);
    }
}
