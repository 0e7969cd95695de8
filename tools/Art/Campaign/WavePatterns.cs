using Orvane.Art.Ways;

namespace Orvane.Art.Campaign;

/// <param name="Group">Monsters of group 0 appear first in a wave, then those of group 1, and so on.</param>
internal readonly record struct Spawn(StageMonster Monster, Vector2 Position, int Group = 0);

/// <summary>
/// Creates the monsters of a wave and places them in a clearing. Bearings are directions from the centre of the
/// clearing, in degrees: heroes enter at 180, and 0 is the opposite side.
/// </summary>
/// <param name="cast">Kinds of monsters: [0] and [1] fight at close range, [2] shoots, and [3] has armour.</param>
/// <param name="turn">Number of the wave. In every second wave, cast[0] and cast[1] swap their places.</param>
internal sealed class WavePatterns(MonsterKind[] cast, Clearing clearing, int turn)
{
    private StageMonster Fighter => new(cast[turn % 2]);

    private StageMonster OtherFighter => new(cast[(turn + 1) % 2]);

    private StageMonster Shooter => new(cast[2]);

    private StageMonster Armoured => new(cast[3]);

    public List<Spawn> CreateWave(string pattern) =>
        pattern switch
        {
            "pack" =>
            [
                .. Arc(Fighter, count: 3, from: -40, to: 40, shareOfRadius: 0.35f),
                .. Arc(OtherFighter, count: 2, from: -25, to: 25, shareOfRadius: 0.7f),
                .. Single(Shooter, bearing: 0, shareOfRadius: 0.8f),
            ],
            "ambush" =>
            [
                .. Arc(Armoured, count: 2, from: -20, to: 20, shareOfRadius: 0.55f),
                .. Arc(Fighter, count: 4, from: 135, to: 225, shareOfRadius: 0.8f, group: 1),
                .. Single(Shooter, bearing: 90, shareOfRadius: 0.8f, group: 1),
            ],
            "line" =>
            [
                .. Arc(Armoured, count: 3, from: -55, to: 55, shareOfRadius: 0.4f),
                .. Arc(Shooter, count: 3, from: -28, to: 28, shareOfRadius: 0.78f),
            ],
            "timed" =>
            [
                .. Arc(Fighter, count: 3, from: -30, to: 30, shareOfRadius: 0.6f),
                .. Arc(OtherFighter, count: 3, from: 50, to: 100, shareOfRadius: 0.8f, group: 1),
                .. Arc(Fighter, count: 3, from: -130, to: -90, shareOfRadius: 0.8f, group: 2),
            ],
            "swarm" =>
            [
                .. Arc(Small(Fighter), count: 5, from: -80, to: 80, shareOfRadius: 0.75f),
                .. Arc(Small(OtherFighter), count: 5, from: 30, to: 330, shareOfRadius: 0.8f, group: 1),
                .. Arc(Small(Fighter), count: 4, from: 120, to: 240, shareOfRadius: 0.75f, group: 2),
            ],
            "guard" =>
            [
                .. Single(Fighter with { Rank = MonsterRank.Elder }, bearing: 0, shareOfRadius: 0.45f),
                .. Arc(OtherFighter, count: 4, from: -65, to: 65, shareOfRadius: 0.3f),
            ],
            "siege" =>
            [
                .. Arc(Fighter, count: 3, from: -120, to: 120, shareOfRadius: 0.75f),
                .. Arc(Shooter, count: 2, from: -60, to: 60, shareOfRadius: 0.85f, group: 1),
                .. Arc(OtherFighter, count: 3, from: 60, to: 300, shareOfRadius: 0.75f, group: 2),
            ],
            "minions" =>
            [
                .. Arc(Fighter, count: 2, from: -90, to: 90, shareOfRadius: 0.75f),
                .. Single(Shooter, bearing: 0, shareOfRadius: 0.8f),
            ],
            "small minions" =>
            [
                .. Arc(Small(Fighter), count: 2, from: -90, to: 90, shareOfRadius: 0.75f),
                .. Single(Shooter, bearing: 0, shareOfRadius: 0.8f),
            ],
            _ => throw new InvalidDataException($"{CampaignPlan.File}: there is no pattern \"{pattern}\""),
        };

    /// <summary>
    /// Returns the position at the given bearing and distance. If an obstacle is there, returns the next free position
    /// clockwise.
    /// </summary>
    /// <param name="distance">Distance from the centre of the clearing, in metres.</param>
    public static Vector2 FindFreePosition(Clearing clearing, float bearing, float distance)
    {
        const float distanceFromObstacle = Clearing.MaxObstacleRadius + 0.9f;
        var candidates = Enumerable.Range(0, 36).Select(step => clearing.PointAt(bearing + step * 10, distance));
        return candidates.First(spot =>
            clearing.Obstacles.All(obstacle => Vector2.Distance(obstacle, spot) > distanceFromObstacle)
        );
    }

    private static StageMonster Small(StageMonster monster) => monster with { Rank = MonsterRank.Small };

    private IEnumerable<Spawn> Single(StageMonster monster, float bearing, float shareOfRadius, int group = 0) =>
        Arc(monster, count: 1, from: bearing, to: bearing, shareOfRadius, group);

    private IEnumerable<Spawn> Arc(
        StageMonster monster,
        int count,
        float from,
        float to,
        float shareOfRadius,
        int group = 0
    ) =>
        EvenlySpaced(from, to, count)
            .Select(bearing => FindFreePosition(clearing, bearing, shareOfRadius * clearing.Radius))
            .Select(position => new Spawn(monster, position, group));
}
