using static Orvane.Game.KQ_MissionType;

namespace Orvane.Service;

/// <summary>
/// The missions of each account. The client draws them and counts their progress, and the service counts what it sees
/// itself. It also makes sure that each mission pays only once in its period.
/// </summary>
public static partial class Missions
{
    // The client sends changed missions in several calls, and then commits all of them at once. Until then, they are
    // stored beside the others with "committed" 0.
    [Migration("mission")]
    internal const string Tables = """
        CREATE TABLE mission (
            account INTEGER NOT NULL REFERENCES account,
            guid INTEGER NOT NULL,
            committed INTEGER NOT NULL,
            id INTEGER NOT NULL,
            complete INTEGER NOT NULL,
            rewarded INTEGER NOT NULL,
            created INTEGER NOT NULL,
            progress INTEGER NOT NULL,
            PRIMARY KEY (account, committed, guid))
        """;

    // Explorations are missions that count the runs of one stage. This table has the runs that the service has seen,
    // without those that an exploration has already paid for.
    [Migration("explored", After = "mission")]
    internal const string ExploredTable = """
        CREATE TABLE explored (
            account INTEGER NOT NULL REFERENCES account,
            guid INTEGER NOT NULL,
            runs INTEGER NOT NULL,
            PRIMARY KEY (account, guid));
        INSERT INTO explored SELECT account, guid, progress FROM mission WHERE committed AND guid >= 100000
        """;

    public static List<ReplyRow> RowsOf(Database db, long account) =>
        Load(db, account).ConvertAll(mission => mission.ToRow());

    /// <summary>
    /// Returns the missions of an account, or the ones that the client has sent but not yet committed.
    /// </summary>
    public static List<StoredMission> Load(Database db, long account, bool committed = true) =>
        db.Query(
            $"SELECT * FROM mission WHERE account = {account} AND committed = {committed} ORDER BY guid",
            row => new StoredMission(
                row.Long("guid"),
                row.Int("id"),
                row.Flag("complete"),
                row.Flag("rewarded"),
                row.Long("created"),
                row.Int("progress")
            )
        );

    public static void Store(Database db, long account, StoredMission mission, bool committed = true) =>
        db.Execute(
            $"""
            INSERT OR REPLACE INTO mission (account, guid, committed, id, complete, rewarded, created, progress)
            VALUES ({account}, {mission.Guid}, {committed}, {mission.Id}, {mission.Complete}, {mission.Rewarded},
                {mission.Created}, {mission.Progress})
            """
        );

    /// <summary>
    /// Adds progress to all missions with a certain condition. Call this together with the change that they count, so
    /// that no progress is lost with a reply. The client counts the same for itself, but that adds nothing: the higher
    /// of the two numbers is stored.
    /// </summary>
    public static void AddProgress(Database db, long account, KQ_MissionConditionType condition, int amount = 1)
    {
        var missions = LoadKnown(db, account);
        foreach (var mission in GetChangedByProgress(missions, condition, amount))
            Store(db, account, mission);
    }

    /// <summary>
    /// Returns the missions with a certain condition, with the progress added. Missions that must wait for an earlier
    /// one are left out.
    /// </summary>
    internal static List<StoredMission> GetChangedByProgress(
        List<StoredMission> missions,
        KQ_MissionConditionType condition,
        int amount = 1
    )
    {
        List<StoredMission> changedMissions = [];
        foreach (var mission in missions)
        {
            var data = mission.Data!;
            bool hasCondition = data.a_vCondition is [var onlyCondition] && onlyCondition.a_eConditionType == condition;
            if (!hasCondition || data.a_eMissionType == advloop || KQ_MissionMGR.WaitsForPrevious(data, IsUnfinished))
                continue;

            // The floors of the tower are not added up. The highest one counts.
            bool isHighestValue = condition == KQ_MissionConditionType.kaya_floor;
            changedMissions.Add(mission.RaiseProgressTo(isHighestValue ? amount : mission.Progress + amount));
        }

        return changedMissions;

        bool IsUnfinished(KQ_MissionType type, int id) =>
            missions.Exists(mission =>
                mission.Id == id
                && mission.Data!.a_eMissionType == type
                && mission is not { Complete: true, Rewarded: true }
            );
    }

    /// <summary>
    /// Counts a won adventure for two missions: the exploration of its stage, which is to win there several times, and
    /// the one to win with boosts.
    /// </summary>
    [EventListener]
    internal static void CountRun(RunEnded ended)
    {
        var run = ended.Run;
        bool isWonAdventure = run.Stage.a_eType == KQ_StageType.mission && ended.Result.IsVictory();
        if (!isWonAdventure)
            return;

        // A sweep counts as several runs.
        var hero = run.Hero;
        long exploration = KQ_MissionMGR.ExplorationGUID(hero.Slot, run.Stage.a_iID);
        AddExplorationRuns(hero.Service.Db, hero.Account, exploration, run.Runs);
        if (run.Boosts != default)
            AddProgress(hero.Service.Db, hero.Account, KQ_MissionConditionType.boost_use);
    }

    /// <summary>Changes how many runs of a stage can still count for its exploration.</summary>
    /// <param name="runs">Number of new runs. It is negative when an exploration has paid for them.</param>
    internal static void AddExplorationRuns(Database db, long account, long exploration, int runs) =>
        db.Execute(
            $"""
            INSERT INTO explored (account, guid, runs)
            VALUES ({account}, {exploration}, {runs})
            ON CONFLICT DO UPDATE SET runs = max(0, runs + {runs})
            """
        );

    /// <summary>Returns the stage that an exploration belongs to, or null if there is no such stage.</summary>
    internal static KQ_StageData? StageOf(StoredMission exploration)
    {
        bool isPossible = exploration.Guid is > 0 and <= int.MaxValue;
        return isPossible
            ? StageRun.FindStageData((int)exploration.Guid / KQ_MissionBase.m_iDIV_ADVLOOP_GUID_ID)
            : null;
    }

    /// <summary>Returns the missions of an account whose rows the mission table still has.</summary>
    internal static List<StoredMission> LoadKnown(Database db, long account) =>
        Load(db, account).FindAll(mission => mission.Data != null);
}
