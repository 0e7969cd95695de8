using static Orvane.Game.KQ_MissionType;

namespace Orvane.Service;

// The client sends the missions that it has drawn and counted. The service stores only what is possible.
public static partial class Missions
{
    private const int HeroSlots = 3;

    /// <summary>Keeps the missions that the client sends, until it commits them.</summary>
    [Answers(KQ_API.kq_mission_update)]
    public static Reply Update(WebCall call)
    {
        // This call names the account only in its rows, whose columns have numbers instead of names. Without rows, it
        // is refused.
        var rows = call.Rows();
        long accountInRows = WebCall.ParseNumber(rows.FirstOrDefault(), "v3");
        long account = Account.GetForUpdate(call, accountInRows).Serial;
        DeleteUncommitted(call.Db, account);
        foreach (var row in rows)
        {
            var mission = ReadMission(row);
            Refusal.ThrowUnless(HasValidGuid(mission));
            Store(call.Db, account, mission, committed: false);
        }

        // The reply to a list of rows always has a part for each row.
        return Reply.CreateList(rows.Select(_ => new Reply()));
    }

    /// <summary>
    /// Stores the missions that the client has sent with its last <see cref="Update"/>. Also mails the rewards of
    /// missions that end unclaimed. The reply has each mission as it is stored now, which can differ from what the
    /// client has counted.
    /// </summary>
    [Answers(KQ_API.kq_commit_update_mission)]
    public static Reply Commit(WebCall call)
    {
        long account = Account.GetForUpdate(call).Serial;
        var now = call.Service.Now;
        var sentMissions = Load(call.Db, account, committed: false);
        var storedMissions = LoadKnown(call.Db, account).ToDictionary(mission => mission.Guid);
        DeleteUncommitted(call.Db, account);

        // The attendance calendar begins again with the same missions, so the old ones must not count as claimed.
        if (BeginsNewCalendar(sentMissions, storedMissions, now))
            storedMissions = DeleteCalendar(call.Db, account, storedMissions);
        MailUnclaimedRewards(call.LedgerOf(account), sentMissions, storedMissions, now);

        List<StoredMission> mergedMissions = [];
        foreach (var sentMission in sentMissions)
        {
            // The client cannot claim more runs for the exploration of a stage than the service has counted.
            var possibleMission = LimitExploration(call.Db, account, sentMission);
            mergedMissions.Add(Merge(possibleMission, storedMissions.GetValueOrDefault(sentMission.Guid), now));
        }

        foreach (var mission in mergedMissions)
        {
            storedMissions[mission.Guid] = mission;
            Store(call.Db, account, mission);
        }

        Refusal.ThrowUnless(!IsMissionInTwoPlaces(storedMissions.Values));
        return new Reply().AddTable(mergedMissions.ConvertAll(mission => mission.ToRow()));
    }

    /// <summary>
    /// Mails the rewards of completed missions that are replaced now, because their day, week or month has ended.
    /// </summary>
    private static void MailUnclaimedRewards(
        Ledger ledger,
        List<StoredMission> sentMissions,
        Dictionary<long, StoredMission> storedMissions,
        DateTime now
    )
    {
        foreach (var sentMission in sentMissions)
        {
            var replacedMission = storedMissions.GetValueOrDefault(sentMission.Guid);
            bool isUnclaimed = replacedMission is { Complete: true, Rewarded: false };
            if (isUnclaimed && IsOfNextPeriod(sentMission, replacedMission!, now))
                MissionRewards.SendByMail(ledger, replacedMission!.Data!);
        }
    }

    /// <summary>Reads a mission from a row of the client, whose columns have numbers instead of names.</summary>
    private static StoredMission ReadMission(JsonNode row)
    {
        return new StoredMission(
            Guid: WebCall.ParseNumber(row, "v4"),
            Id: ReadCount("v5"),
            Complete: WebCall.ParseNumber(row, "v6") == 1,
            Rewarded: WebCall.ParseNumber(row, "v7") == 1,
            Created: WebCall.ParseNumber(row, "v8"),
            Progress: ReadCount("v9")
        );

        int ReadCount(string key) => (int)Math.Clamp(WebCall.ParseNumber(row, key), 0, int.MaxValue);
    }

    private static void DeleteUncommitted(Database db, long account) =>
        db.Execute($"DELETE FROM mission WHERE account = {account} AND NOT committed");

    /// <summary>
    /// True if the client begins the attendance calendar again, and the player has claimed the last day of the old one
    /// on an earlier day.
    /// </summary>
    private static bool BeginsNewCalendar(
        List<StoredMission> sentMissions,
        Dictionary<long, StoredMission> storedMissions,
        DateTime now
    )
    {
        bool hasFirstDay = sentMissions.Exists(mission =>
            mission is { Id: KQ_MissionMGR.m_iATTEND_START_ID, Rewarded: false }
        );
        var lastDay = storedMissions.GetValueOrDefault(KQ_MissionMGR.m_iATTEND_END_ID);
        return hasFirstDay && lastDay is { Rewarded: true } && HasPeriodEnded(lastDay, now);
    }

    /// <summary>Deletes the missions of the attendance calendar, and returns the others.</summary>
    private static Dictionary<long, StoredMission> DeleteCalendar(
        Database db,
        long account,
        Dictionary<long, StoredMission> storedMissions
    )
    {
        var days = storedMissions.Values.Where(mission => mission.Data!.a_eMissionType == attend).ToList();
        foreach (var day in days)
            db.Execute($"DELETE FROM mission WHERE account = {account} AND guid = {day.Guid}");
        return storedMissions.Values.Except(days).ToDictionary(mission => mission.Guid);
    }

    /// <summary>
    /// Lowers the progress of an exploration to the number of runs that the service has seen. Other missions stay
    /// unchanged.
    /// </summary>
    private static StoredMission LimitExploration(Database db, long account, StoredMission mission)
    {
        if (mission.Data!.a_eMissionType != advloop)
            return mission;

        int runs = db.QueryScalar<int>(
            $"SELECT runs FROM explored WHERE account = {account} AND guid = {mission.Guid}"
        );
        return mission with { Progress = Math.Min(mission.Progress, runs) };
    }

    /// <summary>
    /// Checks the GUID that the client has given a mission. It is the mission's place in the client's lists, so it
    /// depends on the type of the mission.
    /// </summary>
    private static bool HasValidGuid(StoredMission mission)
    {
        if (mission.Data == null)
            return false;

        // There are a few daily, weekly and monthly missions at a time, each in a numbered place.
        var type = mission.Data.a_eMissionType;
        if (HasPeriod(type))
        {
            long place = mission.Guid - KQ_MissionMGR.FirstGUIDOf(type);
            return place is >= 0 and < KQ_MissionMGR.m_iMAX_MISSION;
        }

        // Each hero has an exploration for each stage of the adventure.
        if (type == advloop)
            return HeroSlotOf(mission) < HeroSlots && StageOf(mission)?.a_eType == KQ_StageType.mission;

        // All other missions exist once.
        return mission.Guid == mission.Id;
    }

    /// <summary>
    /// Returns the slot of the hero to whom an exploration belongs. It is the last digit of the GUID, after the id of
    /// the stage.
    /// </summary>
    private static long HeroSlotOf(StoredMission exploration) =>
        exploration.Guid % KQ_MissionBase.m_iDIV_ADVLOOP_GUID_ID;

    /// <summary>True for missions that are drawn again every day, week or month.</summary>
    private static bool HasPeriod(KQ_MissionType type) => type is daily or weekly or monthly;

    private static bool HasPeriodEnded(StoredMission mission, DateTime now) =>
        now >= KQ_MissionMGR.EndOf(mission.Data!.a_eMissionType, mission.Created);

    /// <summary>
    /// True if a daily, weekly or monthly mission takes the place of one whose day, week or month has ended.
    /// </summary>
    private static bool IsOfNextPeriod(StoredMission sentMission, StoredMission storedMission, DateTime now) =>
        HasPeriod(sentMission.Data!.a_eMissionType)
        && sentMission.Created > storedMission.Created
        && HasPeriodEnded(storedMission, now);

    private static bool IsSameMission(StoredMission sentMission, StoredMission storedMission)
    {
        bool hasPeriod = HasPeriod(sentMission.Data!.a_eMissionType);
        bool isOfSamePeriod = !hasPeriod || storedMission.Created == sentMission.Created;
        return storedMission.Id == sentMission.Id && isOfSamePeriod;
    }

    /// <summary>
    /// True if the same daily, weekly or monthly mission has two places in one period. A modified client could
    /// otherwise fill all places with the mission that pays best.
    /// </summary>
    private static bool IsMissionInTwoPlaces(IEnumerable<StoredMission> missions) =>
        missions
            .Where(mission => HasPeriod(mission.Data!.a_eMissionType))
            .CountBy(mission => (mission.Id, mission.Created))
            .Any(group => group.Value > 1);

    /// <summary>
    /// Returns what to store for a mission that the client has sent. What is stored already never gets lost: progress
    /// only rises, and a reward that has been claimed stays claimed.
    /// </summary>
    private static StoredMission Merge(StoredMission sentMission, StoredMission? storedMission, DateTime now)
    {
        // The mission is new, or a new day, week or month has begun.
        if (storedMission == null || IsOfNextPeriod(sentMission, storedMission, now))
            return Begin(sentMission, now);

        // An exploration, the mission to win a stage several times, begins again after its reward.
        bool isExploration = sentMission.Data!.a_eMissionType == advloop;
        bool beginsAgain = isExploration && storedMission.Rewarded && !sentMission.Rewarded;
        if (beginsAgain)
            return BeginNextGoal(sentMission, storedMission, now);

        // Another mission cannot take the place of a stored one in the same period.
        return IsSameMission(sentMission, storedMission) ? Continue(sentMission, storedMission, now) : storedMission;
    }

    private static StoredMission Begin(StoredMission sentMission, DateTime now) =>
        WithProgressAndStatus(CreateNew(sentMission, now), sentMission, progress: sentMission.Progress, now);

    /// <summary>
    /// Begins an exploration again, with a goal that the client has drawn. The stored progress has the runs beyond the
    /// last goal, which count towards the new one.
    /// </summary>
    private static StoredMission BeginNextGoal(StoredMission sentMission, StoredMission storedMission, DateTime now)
    {
        var nextGoal = storedMission with { Id = sentMission.Id, Complete = false, Rewarded = false };
        return WithProgressAndStatus(nextGoal, sentMission, progress: storedMission.Progress, now);
    }

    private static StoredMission Continue(StoredMission sentMission, StoredMission storedMission, DateTime now) =>
        WithProgressAndStatus(storedMission, sentMission, progress: sentMission.Progress, now);

    /// <summary>
    /// Creates a mission without progress, for one that the client has sent. It begins now, except for later days of
    /// the attendance calendar.
    /// </summary>
    private static StoredMission CreateNew(StoredMission sentMission, DateTime now)
    {
        // Days of the attendance calendar begin one after the other, when the player has claimed the day before.
        const long notBegun = 0;
        var type = sentMission.Data!.a_eMissionType;
        bool isLaterDay = IsCalendar(type) && !IsFirstDay(sentMission);
        return new(
            sentMission.Guid,
            sentMission.Id,
            Complete: false,
            Rewarded: false,
            Created: isLaterDay ? notBegun : KQ_MissionMGR.ResetTicks(type, now),
            Progress: 0
        );
    }

    /// <summary>
    /// Raises a mission's progress, and marks the mission as complete or rewarded if the client has sent it so. It can
    /// only be complete with enough progress, or for a day of the attendance calendar, when the day before has ended.
    /// </summary>
    /// <param name="sentMission">Only its status counts here, not its progress.</param>
    private static StoredMission WithProgressAndStatus(
        StoredMission mission,
        StoredMission sentMission,
        int progress,
        DateTime now
    )
    {
        var countedMission = mission.RaiseProgressTo(progress);
        bool canBeComplete = IsCalendar(sentMission.Data!.a_eMissionType)
            ? IsFirstDay(sentMission) || HasPeriodEnded(mission, now)
            : countedMission.Complete;
        return countedMission with
        {
            Complete = mission.Complete || sentMission.Rewarded || (sentMission.Complete && canBeComplete),
            Rewarded = mission.Rewarded || sentMission.Rewarded,
        };
    }

    private static bool IsCalendar(KQ_MissionType type) => type is attend or newbie_attend;

    private static bool IsFirstDay(StoredMission mission) =>
        mission.Id is KQ_MissionMGR.m_iATTEND_START_ID or KQ_MissionMGR.m_iNEWBIE_ATTEND_START_ID;
}
