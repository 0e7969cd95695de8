namespace Orvane.Service;

/// <summary>
/// Raised when a run has been paid and its result has been counted. The hero is saved after all listeners have run.
/// </summary>
public sealed record RunEnded(StageRun Run, KQ_StageResult Result, Ledger Ledger);

/// <summary>
/// How many runs of a start have each boost. If a sweep has fewer boosts than runs, its first runs have them.
/// </summary>
public readonly record struct Boosts(int Gold, int Experience, int Items);

/// <summary>
/// The run that an account plays now: what it has cost, what it can bring, and how much of that has been paid. An
/// account has at most one run. It is stored, so it goes on after a restart of the service. Modes begin a run with
/// <see cref="Start"/> and finish it with <see cref="End"/>. These make sure that nothing is charged or paid twice.
/// </summary>
public sealed partial class StageRun
{
    private int potionsTaken;

    /// <summary>Creates a run from its row in the database.</summary>
    private StageRun(Hero hero, KQ_StageData stage, DatabaseRow row)
    {
        Hero = hero;
        Stage = stage;
        Started = row.Date("started");
        Sweeps = row.Int("sweeps");
        Boosts = new(row.Int("gold_boosts"), row.Int("exp_boosts"), row.Int("item_boosts"));
        Terms = row.Text("terms");
        PaidGold = row.Long("paid_gold");
        PaidExperience = row.Long("paid_exp");
        potionsTaken = row.Int("potions_taken");

        // After the player has left, the run pays nothing more. So its column is called "settled".
        HasPlayerLeft = row.Flag("settled");

        // The drops are stored as a text with one digit for each, its grade. If a sweep repeats the stage, those of the
        // first time come first.
        int dropsPerRun = Math.Max(1, stage.a_iDropMAX);
        PlannedDrops =
        [
            .. row.Text("drop_plan")
                .Select((digit, index) => (Run: index / dropsPerRun, Grade: (KQ_ItemGradeType)(digit - '0'))),
        ];
    }

    public Hero Hero { get; }

    public KQ_StageData Stage { get; }

    public DateTime Started { get; }

    /// <summary>How many times a sweep clears the stage, or 0 if the player fights.</summary>
    public int Sweeps { get; }

    /// <summary>Number of runs that the player has paid for: 1, or the number of sweeps.</summary>
    public int Runs => Math.Max(1, Sweeps);

    public Boosts Boosts { get; }

    /// <summary>JSON of what the mode has promised for this run. <see cref="ReadTerms"/> reads it.</summary>
    public string Terms { get; private set; }

    /// <summary>
    /// The items that can drop: in which run of a sweep, counted from 0, and the highest grade of each.
    /// </summary>
    public IReadOnlyList<(int Run, KQ_ItemGradeType Grade)> PlannedDrops { get; }

    /// <summary>Gold that has been paid for this run.</summary>
    public long PaidGold { get; private set; }

    /// <summary>Experience that has been paid for this run.</summary>
    public long PaidExperience { get; private set; }

    /// <summary>
    /// True if the player has left a field with all that it brought. Nothing more is paid until they enter it again.
    /// </summary>
    public bool HasPlayerLeft { get; }

    private Database Db => Hero.Service.Db;

    /// <summary>Returns the account's run, whichever hero plays it, or null if there is none.</summary>
    public static StageRun? Find(LocalService service, long account)
    {
        long serial = service.Db.QueryScalar<long>($"SELECT character FROM stage_run WHERE account = {account}");
        var hero = Hero.FindById(service, serial);
        return hero == null ? null : Load(hero);
    }

    /// <summary>Returns the run of a hero, or null if there is none or the player has left it.</summary>
    public static StageRun? Find(Hero hero)
    {
        var run = Load(hero);
        return run is { HasPlayerLeft: false } ? run : null;
    }

    /// <summary>
    /// Returns the run of a hero in a certain stage, or null if there is none or the player has left it.
    /// </summary>
    public static StageRun? Find(Hero hero, int stageId)
    {
        var run = Find(hero);
        return run != null && run.Stage.a_iID == stageId ? run : null;
    }

    public static KQ_StageData? FindStageData(int stageId) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, stageId);

    /// <summary>
    /// Starts the count of earnings, drops and potions again when a player enters a field, because the client does so
    /// too. Players who have only lost the connection go on with their counts.
    /// </summary>
    [EventListener]
    internal static void ResetOnEntry(RoomMemberJoined joined)
    {
        var member = joined.Member;
        var (service, account) = (member.Service, member.Account);
        if (member.Room.Key.Type != GROUP_TYPE.GAME_ROOM || member.JoinRequest.IsReconnect)
            return;

        var run = Find(service, account);
        if (run == null || run.Stage.a_iID != member.Room.Rules.Stage?.a_iID)
            return;

        // A mission can have a room too. But it is one run from the start to the result, so its counts go on.
        if (run.Stage.a_eType == KQ_StageType.mission)
            return;

        // An account has one run at a time, so the run has the number of its account.
        service.Db.Execute($"DELETE FROM stage_drop WHERE run = {account}");
        service.Db.Execute(
            $"""
            UPDATE stage_run SET started = {service.Now}, potions_taken = 0, settled = 0, paid_gold = 0, paid_exp = 0
            WHERE account = {account}
            """
        );
    }

    /// <summary>Deletes the account's run, and the buffs that were bought for it.</summary>
    internal static void Delete(Database db, long account)
    {
        db.Execute($"DELETE FROM stage_run WHERE account = {account}");
        Buffs.EndConsumables(db, account);
    }

    /// <summary>Returns the run of a hero, also if the player has left it, or null if there is none.</summary>
    private static StageRun? Load(Hero hero) =>
        hero
            .Service.Db.Query(
                $"SELECT * FROM stage_run WHERE account = {hero.Account} AND character = {hero.Serial}",
                row =>
                {
                    var stage = FindStageData(row.Int("stage_id"));
                    return stage == null ? null : new StageRun(hero, stage, row);
                }
            )
            .FirstOrDefault();
}
