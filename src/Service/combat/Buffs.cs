namespace Orvane.Service;

/// <summary>
/// A hero asks for a buff that it does not hold. Nobody has a right to one unless the feature that gives it says so.
/// </summary>
public sealed record BuffRequested(Hero Hero, int BuffId)
{
    public bool IsAllowed { get; set; }

    /// <summary>It is refused as one that he holds, which the client takes in silence.</summary>
    public bool IsSpent { get; set; }
}

/// <summary>The buffs that outlast a scene, with the times at which they and their cooldowns end.</summary>
public static class Buffs
{
    // The holder is a character, or 0 for a buff of the whole account.
    [Migration("buff")]
    internal const string Tables = """
        CREATE TABLE buff (
            account INTEGER NOT NULL REFERENCES account,
            holder INTEGER NOT NULL,
            buff_id INTEGER NOT NULL,
            ends TEXT NOT NULL,
            cool TEXT NOT NULL,
            PRIMARY KEY (account, holder, buff_id))
        """;

    private const int AlreadyHeld = -10;

    /// <summary>Starts a buff for as long as its row says, in place of a running one.</summary>
    public static void Grant(Hero hero, int buffId)
    {
        var (row, now) = (RowOf(buffId) ?? throw new Refusal(), hero.Service.Now);
        long holder = row.a_eSaveType == KQ_BuffData.Save.Account ? 0 : hero.Serial;
        var (ends, cool) = (now.AddSeconds(row.a_iDuration), now.AddSeconds(row.a_fCoolTime));
        hero.Service.Db.Execute(
            $"""
            INSERT OR REPLACE INTO buff (account, holder, buff_id, ends, cool)
            VALUES ({hero.Account}, {holder}, {buffId}, {ends}, {cool})
            """
        );
    }

    /// <summary>The buffs that have run at any moment since then.</summary>
    public static List<KQ_BuffData> HeldSince(Hero hero, DateTime since) =>
        [.. Stored(hero).Where(buff => buff.Ends > since).Select(buff => RowOf(buff.Id)).OfType<KQ_BuffData>()];

    /// <summary>In per cent, over the buffs that are running.</summary>
    public static float RateOf(Hero hero, KQ_BuffOptionType option) =>
        HeldSince(hero, hero.Service.Now).Sum(buff => buff.GetOptionData(option)?.a_fRate ?? 0);

    /// <summary>Every stage asks for them as it opens.</summary>
    [Answers(KQ_API.kq_load_buffs)]
    internal static Reply Load(WebCall call)
    {
        var hero = Hero.GetForRead(call);
        StageRun.OpenedOn(hero);
        return Reply.CreateWithoutResult().AddTable(RowsOf(hero));
    }

    /// <summary>It runs again, or who asks for the same buff once it has ended would be told of the old one.</summary>
    [Answers(KQ_API.kq_save_buffs, IsIdempotent = true)]
    internal static Reply Save(WebCall call)
    {
        var asked = new BuffRequested(Hero.GetForUpdate(call), call.Int("iBuffID"));
        asked.IsSpent = Current(asked.Hero).Any(buff => buff.Id == asked.BuffId);
        if (!asked.IsSpent)
            Events.Raise(asked);
        if (asked.IsSpent)
            throw new Refusal(AlreadyHeld, reply => reply.AddTable(RowsOf(asked.Hero)));
        Refusal.ThrowUnless(asked.IsAllowed);
        Grant(asked.Hero, asked.BuffId);
        return new Reply().AddTable(RowsOf(asked.Hero));
    }

    /// <summary>A liberated soul needs no calling.</summary>
    [EventListener]
    internal static void AllowAncientSoul(BuffRequested asked) =>
        asked.IsAllowed |=
            asked.BuffId == (int)KQ_BuffID.AncientSoul && asked.Hero.Record.a_vAncientForce is { a_bLiberate: false };

    /// <summary>The run that they were bought for was broken off with the game.</summary>
    [EventListener]
    internal static void EndConsumables(AccountLoggedIn login) =>
        EndConsumables(login.Service.Db, login.Account.Serial);

    internal static void EndConsumables(Database db, long account) =>
        db.Execute(
            $"""
            DELETE FROM buff WHERE account = {account} AND buff_id IN
                ({KQ_StageConsumables.m_iEvasionBuff}, {KQ_StageConsumables.m_iAttackBuff}, {KQ_StageConsumables.m_iDefenceBuff})
            """
        );

    /// <summary>
    /// What a leap of the date would end keeps the time that it had left: the date may be a wrong one.
    /// </summary>
    [EventListener]
    private static void Keep(DateJumped leap) =>
        leap.Service.Db.Execute(
            $"""
            UPDATE buff SET ends = datetime(ends, {(long)leap.By.TotalSeconds} || ' seconds')
            WHERE ends < {leap.Service.Now} AND ends > {leap.Service.Now - leap.By}
            """
        );

    private static KQ_BuffData? RowOf(int buffId) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, buffId);

    private static List<Held> Stored(Hero hero) =>
        hero.Service.Db.Query(
            $"SELECT * FROM buff WHERE account = {hero.Account} AND holder IN (0, {hero.Serial}) ORDER BY buff_id",
            row => new Held(row.Int("buff_id"), row.Date("ends"), row.Date("cool"))
        );

    private static IEnumerable<Held> Current(Hero hero) =>
        Stored(hero).Where(buff => buff.Ends > hero.Service.Now || buff.Cool > hero.Service.Now);

    private static IEnumerable<ReplyRow> RowsOf(Hero hero) =>
        Current(hero)
            .Select(buff => new ReplyRow
            {
                ["BuffID"] = buff.Id,
                ["Duration"] = buff.Ends,
                ["Cool"] = buff.Cool,
            });

    private sealed record Held(int Id, DateTime Ends, DateTime Cool);
}
