using static Orvane.Game.KQ_MissionType;

namespace Orvane.Service;

/// <summary>A mission as the account holds it.</summary>
public sealed record StoredMission(long Guid, int Id, bool Complete, bool Rewarded, long Created, int Progress)
{
    public KQ_MissionData? Data => KQ_GlobalChartMGR.a_inst.GetData<KQ_MissionData>(KQ_ChartType.Mission, Id);

    public ReplyRow ToRow() =>
        new()
        {
            ["Mission ID"] = Id,
            ["GUID"] = Guid,
            ["Complete"] = Complete,
            ["Rewarded"] = Rewarded,
            ["CreateTick"] = Created,
            ["Progress"] = Progress,
        };

    /// <summary>Has come at least that far.</summary>
    public StoredMission Reach(int progress)
    {
        progress = Math.Max(Progress, Data!.a_bCountsOn ? progress : Math.Min(progress, Data.a_iGoal));
        return this with { Progress = progress, Complete = Complete || progress >= Data.a_iGoal };
    }
}

/// <summary>
/// The missions of an account. The client draws and counts them; the service sees to it that each can pay only once in
/// its period. What is sent holds once it is committed.
/// </summary>
public static class Missions
{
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

    // The runs of a stage that the service has seen, less those that have been paid for. Explorations are numbered by
    // stage and slot.
    [Migration("explored", After = "mission")]
    internal const string ExploredTable = """
        CREATE TABLE explored (
            account INTEGER NOT NULL REFERENCES account,
            guid INTEGER NOT NULL,
            runs INTEGER NOT NULL,
            PRIMARY KEY (account, guid));
        INSERT INTO explored SELECT account, guid, progress FROM mission WHERE committed AND guid >= 100000
        """;

    private const int Slots = 3;

    public static List<ReplyRow> Of(Database db, long account) =>
        Read(db, account).ConvertAll(mission => mission.ToRow());

    public static List<StoredMission> Read(Database db, long account, bool committed = true) =>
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

    public static void Store(Database db, long account, StoredMission one, bool committed = true) =>
        db.Execute(
            $"""
            INSERT OR REPLACE INTO mission (account, guid, committed, id, complete, rewarded, created, progress)
            VALUES ({account}, {one.Guid}, {committed}, {one.Id}, {one.Complete}, {one.Rewarded}, {one.Created}, {one.Progress})
            """
        );

    /// <summary>
    /// Counts deeds along with the change that they are, so that none is lost with an answer. The game counts them too,
    /// at once, which adds nothing to this: of two counts the higher one holds.
    /// </summary>
    public static void Count(Database db, long account, KQ_MissionConditionType deed, int times = 1)
    {
        foreach (var one in Counting(Read(db, account).FindAll(one => one.Data != null), deed, times))
            Store(db, account, one);
    }

    /// <summary>The missions that such deeds bring forward, as they are after them.</summary>
    internal static List<StoredMission> Counting(List<StoredMission> held, KQ_MissionConditionType deed, int times = 1)
    {
        return held.FindAll(one =>
                one.Data is { a_eMissionType: not advloop, a_vCondition: [var only] } data
                && only.a_eConditionType == deed
                && !KQ_MissionMGR.IsHeldBack(data, IsOpen)
            )
            // A floor of the tower is a height that has been reached, and no sum.
            .ConvertAll(one => one.Reach(deed == KQ_MissionConditionType.kaya_floor ? times : one.Progress + times));

        bool IsOpen(KQ_MissionType type, int id) =>
            held.Exists(one =>
                one.Id == id && one.Data!.a_eMissionType == type && one is not { Complete: true, Rewarded: true }
            );
    }

    [Answers(KQ_API.kq_mission_update)]
    public static Reply Update(WebCall call)
    {
        var rows = call.Rows();
        long account = Account.GetForUpdate(call, WebCall.Number(rows.FirstOrDefault(), "v3")).Serial;
        call.Db.Execute($"DELETE FROM mission WHERE account = {account} AND NOT committed");
        foreach (var row in rows)
        {
            long Value(string key) => WebCall.Number(row, key);
            int Count(string key) => (int)Math.Clamp(Value(key), 0, int.MaxValue);
            var sent = new StoredMission(
                Value("v4"),
                Count("v5"),
                Value("v6") == 1,
                Value("v7") == 1,
                Value("v8"),
                Count("v9")
            );
            Refusal.ThrowUnless(Fits(sent));
            Store(call.Db, account, sent, committed: false);
        }

        return Reply.List(rows.Select(_ => new Reply()));
    }

    /// <summary>Answers with what holds of every row that was sent.</summary>
    [Answers(KQ_API.kq_commit_update_mission)]
    public static Reply Commit(WebCall call)
    {
        var (account, now) = (Account.GetForUpdate(call).Serial, call.Service.Now);
        var sent = Read(call.Db, account, committed: false);
        var held = Read(call.Db, account).Where(one => one.Data != null).ToDictionary(one => one.Guid);
        call.Db.Execute($"DELETE FROM mission WHERE account = {account} AND NOT committed");
        if (
            sent.Exists(one => one is { Id: KQ_MissionMGR.m_iATTEND_START_ID, Rewarded: false })
            && held.GetValueOrDefault(KQ_MissionMGR.m_iATTEND_END_ID) is { Rewarded: true } lastDay
            && HasRunOut(lastDay, now)
        )
        {
            foreach (var day in held.Values.Where(one => one.Data!.a_eMissionType == attend).ToList())
            {
                held.Remove(day.Guid);
                call.Db.Execute($"DELETE FROM mission WHERE account = {account} AND guid = {day.Guid}");
            }
        }

        foreach (var one in sent)
        {
            if (held.GetValueOrDefault(one.Guid) is { Complete: true, Rewarded: false } left && Follows(one, left, now))
                MissionRewards.Post(call.LedgerOf(account), left.Data!);
        }

        var kept = sent.ConvertAll(one =>
            held[one.Guid] = Settle(Seen(call.Db, account, one), held.GetValueOrDefault(one.Guid), now)
        );

        // Or a set could hold its best mission five times.
        Refusal.ThrowUnless(
            held.Values.Where(one => one.Data!.a_eMissionType <= monthly)
                .CountBy(one => (one.Id, one.Created))
                .All(same => same.Value == 1)
        );
        kept.ForEach(one => Store(call.Db, account, one));
        return new Reply().AddTable(kept.ConvertAll(one => one.ToRow()));
    }

    [EventListener]
    internal static void CountRun(RunEnded ended)
    {
        var (run, hero) = (ended.Run, ended.Run.Hero);
        long guid = (long)run.Stage.a_iID * KQ_MissionBase.m_iDIV_ADVLOOP_GUID_ID + hero.Slot;
        if (run.Stage.a_eType != KQ_StageType.mission || ended.Result >= KQ_StageResult.Count)
            return;
        CountExplored(hero.Service.Db, hero.Account, guid, run.Runs);
        if (run.Boosts != default)
            Count(hero.Service.Db, hero.Account, KQ_MissionConditionType.boost_use);
    }

    /// <param name="runs">Below 0 when they have been paid for.</param>
    internal static void CountExplored(Database db, long account, long guid, int runs) =>
        db.Execute(
            $"""
            INSERT INTO explored (account, guid, runs)
            VALUES ({account}, {guid}, {runs})
            ON CONFLICT DO UPDATE SET runs = max(0, runs + {runs})
            """
        );

    private static StoredMission Seen(Database db, long account, StoredMission sent) =>
        sent.Data!.a_eMissionType == advloop
            ? sent with
            {
                Progress = Math.Min(
                    sent.Progress,
                    db.QueryScalar<int>($"SELECT runs FROM explored WHERE account = {account} AND guid = {sent.Guid}")
                ),
            }
            : sent;

    private static bool Fits(StoredMission sent) =>
        sent.Data?.a_eMissionType switch
        {
            null => false,
            <= monthly and var type => sent.Guid - KQ_MissionMGR.FirstGUIDOf(type)
                is >= 0
                    and < KQ_MissionMGR.m_iMAX_MISSION,
            advloop => sent.Guid % KQ_MissionBase.m_iDIV_ADVLOOP_GUID_ID < Slots
                && StageOf(sent)?.a_eType == KQ_StageType.mission,
            _ => sent.Guid == sent.Id,
        };

    internal static KQ_StageData? StageOf(StoredMission exploration) =>
        exploration.Guid is > 0 and <= int.MaxValue
            ? StageRun.FindStageData((int)exploration.Guid / KQ_MissionBase.m_iDIV_ADVLOOP_GUID_ID)
            : null;

    private static bool HasRunOut(StoredMission held, DateTime now) =>
        now >= KQ_MissionMGR.EndOf(held.Data!.a_eMissionType, held.Created);

    /// <summary>It is of the set that takes the place of one whose time is up.</summary>
    private static bool Follows(StoredMission sent, StoredMission held, DateTime now) =>
        sent.Data!.a_eMissionType <= monthly && sent.Created > held.Created && HasRunOut(held, now);

    private static StoredMission Settle(StoredMission sent, StoredMission? held, DateTime now)
    {
        var type = sent.Data!.a_eMissionType;
        bool isCalendar = type is attend or newbie_attend;
        bool isFirstDay = sent.Id is KQ_MissionMGR.m_iATTEND_START_ID or KQ_MissionMGR.m_iNEWBIE_ATTEND_START_ID;
        if (held == null || Follows(sent, held, now))
        {
            held = new(
                sent.Guid,
                sent.Id,
                false,
                false,
                isCalendar && !isFirstDay ? 0 : KQ_MissionMGR.ResetTicks(type, now),
                0
            );
        }
        else if (type == advloop && held.Rewarded && !sent.Rewarded)
        {
            (held, sent) = (
                held with
                {
                    Id = sent.Id,
                    Complete = false,
                    Rewarded = false,
                },
                sent with
                {
                    Progress = held.Progress,
                }
            );
        }
        else if (held.Id != sent.Id || (type <= monthly && held.Created != sent.Created))
        {
            return held;
        }

        var counted = held.Reach(sent.Progress);
        bool reached = isCalendar ? isFirstDay || HasRunOut(held, now) : counted.Complete;
        return counted with
        {
            Complete = held.Complete || sent.Rewarded || (sent.Complete && reached),
            Rewarded = held.Rewarded || sent.Rewarded,
        };
    }
}
