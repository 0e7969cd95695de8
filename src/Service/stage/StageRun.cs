using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

/// <summary>A run has been paid and closed, and its record counts it. The hero is saved after the listeners.</summary>
public sealed record RunEnded(StageRun Run, KQ_StageResult Result, Ledger Ledger);

/// <summary>How many of a start's runs have each boost; they go to the first runs.</summary>
public readonly record struct Boosts(int Gold, int Experience, int Items);

/// <summary>
/// The running start of an account: what was paid for and promised, and how much of it has been paid out. An account
/// has one at most, and it outlives a restart. Every mode begins one with <see cref="Start"/> and ends it with
/// <see cref="End"/>, which make a run cost and pay once.
/// </summary>
public sealed partial class StageRun
{
    // The plan has one digit a drop, its grade, and the runs of a sweep one after another.
    [Migration("stage_run")]
    internal const string Tables = """
        CREATE TABLE stage_run (
            account INTEGER PRIMARY KEY REFERENCES account,
            character INTEGER NOT NULL REFERENCES character ON DELETE CASCADE,
            stage_id INTEGER NOT NULL,
            started TEXT NOT NULL,
            sweeps INTEGER NOT NULL,
            gold_boosts INTEGER NOT NULL,
            exp_boosts INTEGER NOT NULL,
            item_boosts INTEGER NOT NULL,
            drop_plan TEXT NOT NULL,
            terms TEXT NOT NULL,
            paid_gold INTEGER NOT NULL DEFAULT 0,
            paid_exp INTEGER NOT NULL DEFAULT 0,
            potions_taken INTEGER NOT NULL DEFAULT 0,
            settled INTEGER NOT NULL DEFAULT 0)
        """;

    // What a hero has earned by the runs of a stage that cost him nothing.
    [Migration("free_run", After = "stage_run")]
    internal const string FreeRunTable = """
        ALTER TABLE stage_run ADD COLUMN free INTEGER NOT NULL DEFAULT 0;
        CREATE TABLE free_run (
            character INTEGER NOT NULL REFERENCES character ON DELETE CASCADE,
            stage_id INTEGER NOT NULL,
            gold INTEGER NOT NULL,
            exp INTEGER NOT NULL,
            PRIMARY KEY (character, stage_id))
        """;

    // A later step drops it again.
    [Migration("stage_run.asked", After = "free_run")]
    internal const string Asked = "ALTER TABLE stage_run ADD COLUMN asked TEXT NOT NULL DEFAULT ''";

    // Each grade of a stage's range is this much rarer than the one below.
    private const int GradeRarity = 3;

    private int potionsTaken;

    private StageRun(Hero hero, KQ_StageData stage, DatabaseRow row)
    {
        (Hero, Stage, Started, Sweeps, Terms) = (
            hero,
            stage,
            row.Date("started"),
            row.Int("sweeps"),
            row.Text("terms")
        );
        Boosts = new(row.Int("gold_boosts"), row.Int("exp_boosts"), row.Int("item_boosts"));
        (PaidGold, PaidExperience, potionsTaken) = (
            row.Long("paid_gold"),
            row.Long("paid_exp"),
            row.Int("potions_taken")
        );
        (IsSettled, IsFree) = (row.Flag("settled"), row.Flag("free"));
        Plan =
        [
            .. row.Text("drop_plan")
                .Index()
                .Select(drop => (drop.Index / Math.Max(1, stage.a_iDropMAX), GradeOf(drop.Item))),
        ];

        static KQ_ItemGradeType GradeOf(char digit) => (KQ_ItemGradeType)(digit - '0');
    }

    public Hero Hero { get; }

    public KQ_StageData Stage { get; }

    public DateTime Started { get; }

    /// <summary>The repetitions of a sweep; 0 for a run that is played.</summary>
    public int Sweeps { get; }

    public int Runs => Math.Max(1, Sweeps);

    public Boosts Boosts { get; private set; }

    /// <summary>Whatever the mode that opened the run needs to close it, in a form of its own.</summary>
    public string Terms { get; private set; }

    public IReadOnlyList<(int Run, KQ_ItemGradeType Grade)> Plan { get; }

    public long PaidGold { get; private set; }

    public long PaidExperience { get; private set; }

    /// <summary>Without what the free runs before it have been paid.</summary>
    public (long Gold, long Experience) PaidHere =>
        Db.Query(
                $"SELECT gold, exp FROM free_run WHERE {IsFree} AND character = {Hero.Serial} AND stage_id = {Stage.a_iID}",
                row => (PaidGold - row.Long("gold"), PaidExperience - row.Long("exp"))
            )
            .Append((PaidGold, PaidExperience))
            .First();

    /// <summary>
    /// The player has left the scene with all that it brought. Nothing more is paid until the stage is entered again.
    /// </summary>
    public bool IsSettled { get; }

    /// <summary>
    /// The intro or a lesson. Those that a hero loses pay him once together, however often he breaks off.
    /// </summary>
    public bool IsFree { get; }

    private Database Db => Hero.Service.Db;

    /// <summary>
    /// Takes the place of the account's earlier run, which then pays nothing more. The caller charges the price.
    /// </summary>
    /// <param name="grade">The grade of every drop; drawn from the stage's range unless given.</param>
    public static StageRun StartWithoutCharging(
        Hero hero,
        KQ_StageData stage,
        int sweeps = 0,
        string terms = "",
        KQ_ItemGradeType? grade = null,
        bool free = false
    )
    {
        var (service, drops) = (hero.Service, stage.a_iDropMAX * Math.Max(1, sweeps));
        string plan = string.Concat(Enumerable.Range(0, drops).Select(_ => (int)(grade ?? DrawGrade(service, stage))));
        Forget(service.Db, hero.Account);
        service.Db.Execute(
            $"""
            INSERT INTO stage_run (account, character, stage_id, started, sweeps, gold_boosts, exp_boosts, item_boosts, drop_plan, terms,
                free, paid_gold, paid_exp)
            SELECT {hero.Account}, {hero.Serial}, {stage.a_iID}, {service.Now}, {sweeps}, 0, 0, 0, {plan}, {terms},
                {free}, coalesce(max(gold), 0), coalesce(max(exp), 0)
            FROM free_run WHERE {free} AND character = {hero.Serial} AND stage_id = {stage.a_iID}
            """
        );
        return Read(hero)!;
    }

    /// <summary>
    /// The account's run, whichever hero and stage it is of; null when it has none. Whoever asks for it knows of it.
    /// </summary>
    public static StageRun? Find(LocalService service, long account) => Heard(Read(service, account));

    /// <summary>Null unless that hero has an unsettled run.</summary>
    public static StageRun? Find(Hero hero) => Heard(Read(hero)) is { IsSettled: false } run ? run : null;

    /// <summary>Null unless that hero has an unsettled run of that stage.</summary>
    public static StageRun? Find(Hero hero, int stageId) =>
        Find(hero) is { } run && run.Stage.a_iID == stageId ? run : null;

    public static KQ_StageData? FindStageData(int stageId) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, stageId);

    /// <summary>Pays what the run's totals exceed those paid so far by, as far as the run can have earned it.</summary>
    /// <param name="soldGold">What automatically sold drops can have added to the gold.</param>
    public void PayUpTo(Ledger ledger, long totalGold, long totalExperience, long soldGold = 0)
    {
        long goldDue = Math.Max(0, Math.Clamp(totalGold, 0, RunLimits.MostGold(this) + soldGold) - PaidGold);
        long experienceDue = Math.Max(
            0,
            Math.Clamp(totalExperience, 0, RunLimits.MostExperience(this)) - PaidExperience
        );
        ledger.Pay(gold, goldDue);
        ledger.AddExperience(Hero, experienceDue);
        RunLimits.Count(this, goldDue, experienceDue);
        (PaidGold, PaidExperience) = (PaidGold + goldDue, PaidExperience + experienceDue);
        Db.Execute(
            $"UPDATE stage_run SET paid_gold = {PaidGold}, paid_exp = {PaidExperience} WHERE account = {Hero.Account}"
        );
    }

    /// <summary>The first victory pays all that its window shows, also after free runs that were lost.</summary>
    public void ForgetLosses() => (PaidGold, PaidExperience) = PaidHere;

    public void LowerPotionsTo(Ledger ledger, long stock)
    {
        long held = ledger.Amount(hp_potion);
        long taken = held - Math.Clamp(stock, 0, held);
        ledger.Charge(hp_potion, taken);
        potionsTaken += (int)taken;
        Db.Execute($"UPDATE stage_run SET potions_taken = {potionsTaken} WHERE account = {Hero.Account}");
    }

    /// <summary>
    /// The one end of a run: takes what was drunk, pays, counts the outcome for each repetition, and closes the start.
    /// </summary>
    /// <param name="result">A grade; anything else is a failure. None for a mode that keeps no record of it.</param>
    /// <param name="potions">Drunk in the whole run. Some may have been taken on the way.</param>
    /// <returns>The row of the stage's record, for the reply.</returns>
    public ReplyRow End(Ledger ledger, KQ_StageResult? result, int potions = 0, Action? pay = null)
    {
        LowerPotionsTo(ledger, ledger.Amount(hp_potion) - Math.Max(0, (long)potions - potionsTaken));
        pay?.Invoke();
        Forget(Db, Hero.Account);
        var record = Hero.Record.GetStageDB(Stage.a_iID)!;
        if (result is { } outcome)
        {
            Count(record, outcome);
            Events.Raise(new RunEnded(this, outcome, ledger));
        }

        Hero.Save();
        return StageRecords.RowOf(record);
    }

    /// <summary>For a field, which is left without an outcome and may be entered again in another channel.</summary>
    internal static void Settle(Hero hero)
    {
        hero.Service.Db.Execute($"UPDATE stage_run SET settled = 1 WHERE character = {hero.Serial}");
        Buffs.EndConsumables(hero.Service.Db, hero.Account);
    }

    /// <summary>
    /// In a new scene the client counts its totals, its drops and its saves from nothing. Who only comes back goes on.
    /// </summary>
    [EventListener]
    internal static void Enter(RoomMemberJoined joined)
    {
        var (service, account, room) = (joined.Member.Service, joined.Member.Account, joined.Member.Room.Key);
        if (
            room.Type != GROUP_TYPE.GAME_ROOM
            || joined.Member.JoinRequest.IsReconnect
            || Read(service, account) is not { } run
        )
        {
            return;
        }
        if (run.Stage.a_iID == room.Map)
            Heard(run);
        if (run.Stage.a_iID != room.Map || run.Stage.a_eType == KQ_StageType.mission)
        {
            if (run.IsSettled)
                Forget(service.Db, account);
            return;
        }

        service.Db.Execute($"DELETE FROM stage_drop WHERE run = {account}");
        service.Db.Execute(
            $"""
            UPDATE stage_run SET started = {service.Now}, potions_taken = 0, settled = 0, paid_gold = 0, paid_exp = 0
            WHERE account = {account}
            """
        );
    }

    private void Count(KQ_StageDB record, KQ_StageResult result)
    {
        if (result < KQ_StageResult.Count)
        {
            record.a_iSucceeded[(int)result] += Runs;
            record.a_timeLastClear = Hero.Service.Now;
            if (Stage.a_vExtraRewardDATA != null && record.a_eExtraRewardSTATE == KQ_ExtraRewardSTATE.none)
                record.a_eExtraRewardSTATE = KQ_ExtraRewardSTATE.waiting;
        }
        else
        {
            record.a_iFailed++;
        }

        record.a_eResult = record.GetBestRank();
    }

    private static void Forget(Database db, long account)
    {
        NoteLosses(db, account);
        db.Execute($"DELETE FROM stage_run WHERE account = {account}");
        Buffs.EndConsumables(db, account);
    }

    /// <summary>Keeps what a free run has been paid, since the next try there is not paid that again.</summary>
    private static void NoteLosses(Database db, long account) =>
        db.Execute(
            $"""
            INSERT OR REPLACE INTO free_run (character, stage_id, gold, exp)
            SELECT character, stage_id, paid_gold, paid_exp FROM stage_run WHERE free AND account = {account}
            """
        );

    private static StageRun? Read(LocalService service, long account) =>
        Hero.FindById(
            service,
            service.Db.QueryScalar<long>($"SELECT character FROM stage_run WHERE account = {account}")
        )
            is { } hero
            ? Read(hero)
            : null;

    private static StageRun? Read(Hero hero) =>
        hero
            .Service.Db.Query(
                $"SELECT * FROM stage_run WHERE account = {hero.Account} AND character = {hero.Serial}",
                row => FindStageData(row.Int("stage_id")) is { } stage ? new StageRun(hero, stage, row) : null
            )
            .FirstOrDefault();

    /// <summary>From the stage's range. A hot time makes the best grade likelier by its per cent.</summary>
    internal static KQ_ItemGradeType DrawGrade(LocalService service, KQ_StageData stage)
    {
        int above = Math.Max(0, stage.a_iDropGradeMAX - stage.a_iDropGradeMIN);
        int[] weights =
        [
            .. Enumerable.Range(0, above + 1).Select(step => 100 * (int)Math.Pow(GradeRarity, above - step)),
        ];
        weights[^1] += RunLimits.EventBonus(service, KQ_EventType.hottime_itemgraderate, service.Now);
        return (KQ_ItemGradeType)(stage.a_iDropGradeMIN + KQ_Util.Pick(weights, 1)![0]);
    }
}
