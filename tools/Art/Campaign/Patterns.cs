using Orvane.Art.Ways;

namespace Orvane.Art.Campaign;

/// <summary>A foe of a wave, which comes in one rush or in several.</summary>
internal readonly record struct Entry(Foe Foe, Vector2 Spot, int Rush = 0);

/// <summary>
/// Who comes where and when in one wave. Bearings count from the way in, so 180 is where the hero has come from.
/// </summary>
internal sealed class Patterns(Kind[] cast, Clearing clearing, int turn)
{
    private Foe Fighter => new(cast[turn % 2]);

    private Foe Other => new(cast[(turn + 1) % 2]);

    private Foe Shooter => new(cast[2]);

    private Foe Armoured => new(cast[3]);

    public List<Entry> Wave(string pattern) =>
        pattern switch
        {
            "pack" =>
            [
                .. Arc(Fighter, 3, -40, 40, 0.35f),
                .. Arc(Other, 2, -25, 25, 0.7f),
                .. Arc(Shooter, 1, 0, 0, 0.8f),
            ],
            "ambush" =>
            [
                .. Arc(Armoured, 2, -20, 20, 0.55f),
                .. Arc(Fighter, 4, 135, 225, 0.8f, 1),
                .. Arc(Shooter, 1, 90, 90, 0.8f, 1),
            ],
            "line" => [.. Arc(Armoured, 3, -55, 55, 0.4f), .. Arc(Shooter, 3, -28, 28, 0.78f)],
            "timed" =>
            [
                .. Arc(Fighter, 3, -30, 30, 0.6f),
                .. Arc(Other, 3, 50, 100, 0.8f, 1),
                .. Arc(Fighter, 3, -130, -90, 0.8f, 2),
            ],
            "swarm" =>
            [
                .. Arc(Small(Fighter), 5, -80, 80, 0.75f),
                .. Arc(Small(Other), 5, 30, 330, 0.8f, 1),
                .. Arc(Small(Fighter), 4, 120, 240, 0.75f, 2),
            ],
            "guard" => [.. Arc(Fighter with { Rank = Rank.Elder }, 1, 0, 0, 0.45f), .. Arc(Other, 4, -65, 65, 0.3f)],
            "siege" =>
            [
                .. Arc(Fighter, 3, -120, 120, 0.75f),
                .. Arc(Shooter, 2, -60, 60, 0.85f, 1),
                .. Arc(Other, 3, 60, 300, 0.75f, 2),
            ],
            "minions" => [.. Arc(Fighter, 2, -90, 90, 0.75f), .. Arc(Shooter, 1, 0, 0, 0.8f)],
            "small minions" => [.. Arc(Small(Fighter), 2, -90, 90, 0.75f), .. Arc(Shooter, 1, 0, 0, 0.8f)],
            _ => throw new InvalidDataException($"{Plan.File}: there is no pattern \"{pattern}\""),
        };

    private static Foe Small(Foe foe) => foe with { Rank = Rank.Small };

    private IEnumerable<Entry> Arc(Foe foe, int count, float from, float to, float share, int rush = 0) =>
        Steps(from, to, count).Select(bearing => new Entry(foe, Free(bearing, share * clearing.Radius), rush));

    private Vector2 Free(float bearing, float distance) => Free(clearing, bearing, distance);

    /// <summary>The next spot round the clearing on which nothing stands.</summary>
    public static Vector2 Free(Clearing clearing, float bearing, float distance) =>
        Enumerable
            .Range(0, 36)
            .Select(step => clearing.At(bearing + step * 10, distance))
            .First(spot =>
                clearing.Obstacles.All(obstacle => Vector2.Distance(obstacle, spot) > Clearing.ObstacleRadius + 0.9f)
            );
}
