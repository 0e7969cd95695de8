namespace Orvane.Testing;

/// <summary>IDs of stages that many tests use, each with the kind of stage that it stands for.</summary>
public static class StageIds
{
    /// <summary>The first stage of the adventure, in which new players begin.</summary>
    public const int Intro = 10100;

    /// <summary>A short stage of the adventure, without a boss.</summary>
    public const int Adventure = 10200;

    /// <summary>A stage of the adventure with a boss.</summary>
    public const int AdventureWithBoss = 10400;

    /// <summary>A shared fight of several players against a boss.</summary>
    public const int Trial = 1010100;

    public const int DailyDungeon = 3010100;

    public const int TowerFloor = 4000001;

    public const int Raid = 5000001;

    public const int Territory = 7000001;

    public const int Melee = 10040100;

    public const int FreeFight = 10050100;

    public const int Battlefield = 10060100;
    public const int NormalBattlefield = 10060200;
}
