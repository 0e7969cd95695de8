namespace Orvane.Art.Maps;

/// <summary>
/// Where a chapter's twelve stages lie, and the road through them. The origin is the middle of the screen, y downwards.
/// </summary>
public sealed class Route
{
    private const int StepsOfALeg = 14;

    // Four stages about the middle of their third. Each leaves the ground behind its boss free for the landmark.
    private static readonly Vector2[][] Climbs =
    [
        [new(-150, 195), new(-10, 215), new(-70, 95), new(70, 30)],
        [new(-150, 70), new(-95, 200), new(50, 175), new(60, 30)],
        [new(-150, 215), new(-120, 85), new(15, 165), new(70, 30)],
    ];

    private static readonly Vector2[][] Middles =
    [
        [new(-140, -20), new(-55, 65), new(-115, 190), new(70, 205)],
        [new(-135, 110), new(-65, 205), new(65, 160), new(55, 30)],
    ];

    public Route(Random dice)
    {
        Vector2[] Place(Vector2[][] shapes, float middle) =>
            Array.ConvertAll(shapes[dice.Next(shapes.Length)], spot =>
                spot + new Vector2(middle + dice.Next(-8, 9), dice.Next(-10, 11))
            );

        Stages = [.. Place(Climbs, -375), .. Place(Middles, 0), .. Place(Climbs, 400)];
        Vector2[] stops =
        [
            new(-1100, 260),
            new(-900, 210),
            Stages[0] + new Vector2(-130, 40),
            .. Stages,
            Stages[^1] + new Vector2(20, -90),
        ];
        for (int leg = 1; leg < stops.Length - 2; leg++)
        {
            for (int step = 0; step < StepsOfALeg; step++)
                Road.Add(Bend(stops[leg - 1], stops[leg], stops[leg + 1], stops[leg + 2], step / (float)StepsOfALeg));
        }

        Road.Add(Stages[^1]);
    }

    public Vector2[] Stages { get; }

    public List<Vector2> Road { get; } = [];

    public Vector2 Boss(int third) => Stages[third * 4 + 3];

    /// <summary>
    /// The place on the road halfway from a boss to the next third, as an index of <see cref="Road"/>.
    /// </summary>
    public int Border(int third) => Road.IndexOf(Boss(third)) + StepsOfALeg / 2;

    private static Vector2 Bend(Vector2 before, Vector2 from, Vector2 to, Vector2 after, float share) =>
        share == 0
            ? from
            : Vector2.Lerp(
                Vector2.Lerp(from, from + (to - before) * 0.55f, share),
                Vector2.Lerp(to - (after - from) * 0.55f, to, share),
                share * share * (3 - 2 * share)
            );
}
