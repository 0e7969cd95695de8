using Orvane.Art.Ways;

namespace Orvane.Art.Campaign;

/// <summary>A foe of a wave, which comes in one rush or in several.</summary>
internal readonly record struct Spawn(StageMonster Foe, Vector2 Spot, int Rush = 0);

/// <summary>
/// Who comes where and when in one wave. Bearings count from the way in, so 180 is where the hero has come from.
/// </summary>
internal sealed class WavePatterns(MonsterKind[] cast, Clearing clearing, int turn)
{
    private StageMonster Fighter => new(cast[turn % 2]);

    private StageMonster Other => new(cast[(turn + 1) % 2]);

    private StageMonster Shooter => new(cast[2]);

    private StageMonster Armoured => new(cast[3]);

    public List<Spawn> CreateWave(string pattern) =>
        pattern switch
        {
            "pack" =>
            [
                .. Arc(Fighter, count: 3, from: -40, to: 40, share: 0.35f),
                .. Arc(Other, count: 2, from: -25, to: 25, share: 0.7f),
                .. Arc(Shooter, count: 1, from: 0, to: 0, share: 0.8f),
            ],
            "ambush" =>
            [
                .. Arc(Armoured, count: 2, from: -20, to: 20, share: 0.55f),
                .. Arc(Fighter, count: 4, from: 135, to: 225, share: 0.8f, rush: 1),
                .. Arc(Shooter, count: 1, from: 90, to: 90, share: 0.8f, rush: 1),
            ],
            "line" =>
            [
                .. Arc(Armoured, count: 3, from: -55, to: 55, share: 0.4f),
                .. Arc(Shooter, count: 3, from: -28, to: 28, share: 0.78f),
            ],
            "timed" =>
            [
                .. Arc(Fighter, count: 3, from: -30, to: 30, share: 0.6f),
                .. Arc(Other, count: 3, from: 50, to: 100, share: 0.8f, rush: 1),
                .. Arc(Fighter, count: 3, from: -130, to: -90, share: 0.8f, rush: 2),
            ],
            "swarm" =>
            [
                .. Arc(Small(Fighter), count: 5, from: -80, to: 80, share: 0.75f),
                .. Arc(Small(Other), count: 5, from: 30, to: 330, share: 0.8f, rush: 1),
                .. Arc(Small(Fighter), count: 4, from: 120, to: 240, share: 0.75f, rush: 2),
            ],
            "guard" =>
            [
                .. Arc(Fighter with { Rank = MonsterRank.Elder }, count: 1, from: 0, to: 0, share: 0.45f),
                .. Arc(Other, count: 4, from: -65, to: 65, share: 0.3f),
            ],
            "siege" =>
            [
                .. Arc(Fighter, count: 3, from: -120, to: 120, share: 0.75f),
                .. Arc(Shooter, count: 2, from: -60, to: 60, share: 0.85f, rush: 1),
                .. Arc(Other, count: 3, from: 60, to: 300, share: 0.75f, rush: 2),
            ],
            "minions" =>
            [
                .. Arc(Fighter, count: 2, from: -90, to: 90, share: 0.75f),
                .. Arc(Shooter, count: 1, from: 0, to: 0, share: 0.8f),
            ],
            "small minions" =>
            [
                .. Arc(Small(Fighter), count: 2, from: -90, to: 90, share: 0.75f),
                .. Arc(Shooter, count: 1, from: 0, to: 0, share: 0.8f),
            ],
            _ => throw new InvalidDataException($"{Plan.File}: there is no pattern \"{pattern}\""),
        };

    private static StageMonster Small(StageMonster foe) => foe with { Rank = MonsterRank.Small };

    private IEnumerable<Spawn> Arc(StageMonster foe, int count, float from, float to, float share, int rush = 0) =>
        EvenlySpaced(from, to, count)
            .Select(bearing => new Spawn(foe, Free(bearing, distance: share * clearing.Radius), rush));

    private Vector2 Free(float bearing, float distance) => Free(clearing, bearing, distance);

    /// <summary>The next spot round the clearing on which nothing stands.</summary>
    public static Vector2 Free(Clearing clearing, float bearing, float distance) =>
        Enumerable
            .Range(0, 36)
            .Select(step => clearing.PointAt(bearing: bearing + step * 10, distance))
            .First(spot =>
                clearing.Obstacles.All(obstacle => Vector2.Distance(obstacle, spot) > Clearing.ObstacleRadius + 0.9f)
            );
}
