using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>Rows of the mission table, named by what the player has to do.</summary>
internal static class MissionIds
{
    public const int CompleteOtherDailyMissions = 101;
    public const int KillMonstersToday = 102;
    public const int ClearStagesToday = 103;
    public const int EarnGoldToday = 104;
    public const int DrawGearToday = 106;
    public const int FindWeaponsToday = 107;
    public const int FindGauntletToday = 108;
    public const int FindArmorToday = 109;
    public const int FindAccessoryToday = 110;
    public const int FightInArenaToday = 116;

    public const int KillMonsters = 2001;
    public const int KillMoreMonsters = 2003;
    public const int ClearStages = 2011;
    public const int FindGear = 2031;
}

/// <summary>
/// Stores missions before the player signs in. Use these methods in the parameter "prepare" of
/// <see cref="Scenario.StartHero"/>.
/// </summary>
internal static class MissionSetup
{
    private const int FirstDailyPlace = 101;

    /// <summary>Gives the player these daily missions, instead of those that the game would draw.</summary>
    public static void SetDailyMissions(this Hero hero, params int[] ids)
    {
        foreach (var (index, id) in ids.Index())
            hero.StoreMission(FirstDailyPlace + index, id, isComplete: false, hero.Service.Now.Date);
    }

    /// <summary>Adds an achievement or a challenge.</summary>
    public static void AddMission(this Hero hero, int id, bool isComplete, bool isRewarded = false) =>
        hero.StoreMission(place: id, id, isComplete, begin: null, isRewarded);

    /// <param name="place">Number of the mission in the account, such as 101 for the first daily mission.</param>
    /// <param name="begin">The day on which the period of the mission began, or null if it has no end.</param>
    public static void StoreMission(
        this Hero hero,
        int place,
        int id,
        bool isComplete,
        DateTime? begin,
        bool isRewarded = false
    ) =>
        Missions.Store(
            hero.Service.Db,
            hero.Account,
            new StoredMission(place, id, isComplete, isRewarded, begin?.Ticks ?? 0, Progress: 0)
        );
}
