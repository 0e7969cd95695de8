namespace Orvane.Game.Tests;

/// <summary>The monsters of the adventure. The bosses begin with the ogre.</summary>
public enum MonsterKind
{
    Goblin,
    Archer,
    Imp,
    Wolf,
    Skeleton,
    Spider,
    Wisp,
    Golem,
    Ogre,
    Lich,
    Drake,
    Chief,
    Colossus,
}

public static class MonsterKinds
{
    /// <summary>
    /// Returns where the tables describe the monster. Bosses have all their skills, such as the ogre's grab.
    /// </summary>
    public static Pack ToPack(this MonsterKind kind) =>
        kind switch
        {
            MonsterKind.Goblin => Describe("stage_10100", unit: 1),
            MonsterKind.Archer => Describe("tower_1", unit: 2),
            MonsterKind.Imp => Describe("stage_10500", unit: 3),
            MonsterKind.Wolf => Describe("stage_10300", unit: 4),
            MonsterKind.Skeleton => Describe("stage_10900", unit: 5),
            MonsterKind.Spider => Describe("stage_10600", unit: 6),
            MonsterKind.Wisp => Describe("stage_11000", unit: 7),
            MonsterKind.Golem => Describe("stage_10700", unit: 8),
            MonsterKind.Ogre => Describe("stage_10800", unit: 11, set: 1),
            MonsterKind.Lich => Describe("stage_11200", unit: 12, set: 1),
            MonsterKind.Drake => Describe("trial_1010300", unit: 13, set: 1),
            MonsterKind.Chief => Describe("stage_10400", unit: 14, set: 1),
            MonsterKind.Colossus => Describe("stage_1010100", unit: 15, set: 1),
            _ => throw new ArgumentOutOfRangeException(nameof(kind)),
        };

    private static Pack Describe(string level, int unit, int set = 0) =>
        new()
        {
            Level = level,
            Unit = unit,
            Set = set,
        };
}
