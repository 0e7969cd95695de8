namespace Orvane.Service;

/// <summary>
/// Raised when a client asks for a buff that the hero does not have now. The buff is refused unless a listener sets
/// <see cref="IsAllowed"/>.
/// </summary>
public sealed record BuffRequested(Hero Hero, int BuffId)
{
    public bool IsAllowed { get; set; }

    /// <summary>
    /// True if the hero cannot have the buff, but the player should see no error. The client gets the same reply as for
    /// a buff that is still active.
    /// </summary>
    public bool IsSilentlyRefused { get; set; }
}

/// <summary>
/// Stores the buffs that stay active when the player changes the scene, and when their effects and cooldowns end.
/// </summary>
public static class Buffs
{
    // The holder is a hero, or 0 for a buff of the whole account.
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

    private const int WholeAccount = 0;

    /// <summary>
    /// Starts a buff of a hero, or of the whole account, for the duration that its table row gives. If the same buff is
    /// active, it starts again.
    /// </summary>
    public static void Start(Hero hero, int buffId)
    {
        var row = FindRow(buffId) ?? throw new Refusal();
        long holder = row.a_eSaveType == KQ_BuffData.Save.Account ? WholeAccount : hero.Serial;
        var now = hero.Service.Now;
        var effectEnd = now.AddSeconds(row.a_iDuration);
        var cooldownEnd = now.AddSeconds(row.a_fCoolTime);
        hero.Service.Db.Execute(
            $"""
            INSERT OR REPLACE INTO buff (account, holder, buff_id, ends, cool)
            VALUES ({hero.Account}, {holder}, {buffId}, {effectEnd}, {cooldownEnd})
            """
        );
    }

    /// <summary>Returns the buffs that have been active at any moment since the given time.</summary>
    public static List<KQ_BuffData> GetActiveSince(Hero hero, DateTime since) =>
        LoadStored(hero)
            .Where(buff => buff.EffectEnd > since)
            .Select(buff => FindRow(buff.Id))
            .OfType<KQ_BuffData>()
            .ToList();

    /// <summary>Returns by how many per cent all active buffs together raise a value.</summary>
    public static float GetBonusPercent(Hero hero, KQ_BuffOptionType option) =>
        GetActiveSince(hero, hero.Service.Now).Sum(buff => buff.GetOptionData(option)?.a_fRate ?? 0);

    /// <summary>Returns the hero's buffs. Every stage calls this when it has opened.</summary>
    [Answers(KQ_API.kq_load_buffs)]
    internal static Reply Load(WebCall call)
    {
        var hero = Hero.GetForRead(call);
        StageRun.MarkSeen(hero);
        return Reply.CreateWithoutResult().AddTable(CreateRows(hero));
    }

    /// <summary>
    /// Starts the buff that a client asks for, if a feature of the game allows it. The features listen to the event,
    /// and answer by setting its properties.
    /// </summary>
    /// <remarks>
    /// A repeated request runs again, and gets a silent refusal with the hero's current buffs. A stored reply could
    /// name the end of an earlier buff.
    /// </remarks>
    [Answers(KQ_API.kq_save_buffs, RunsWhenRepeated = true)]
    internal static Reply StartRequested(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        int buffId = call.Int("iBuffID");
        bool isActiveOrCooling = LoadActiveOrCooling(hero).Any(buff => buff.Id == buffId);
        if (isActiveOrCooling)
            throw CreateSilentRefusal();

        var buffRequest = new BuffRequested(hero, buffId);
        Events.Raise(buffRequest);

        if (buffRequest.IsSilentlyRefused)
            throw CreateSilentRefusal();
        Refusal.ThrowUnless(buffRequest.IsAllowed);

        Start(hero, buffId);
        return new Reply().AddTable(CreateRows(hero));

        // The client shows no error for this code. It only reads which buffs the hero has.
        Refusal CreateSilentRefusal() => new(KQ_AccountCtrl.BuffAlreadyHeld, reply => reply.AddTable(CreateRows(hero)));
    }

    /// <summary>
    /// Allows the buff of the ancient soul while the applied ancient set is not liberated. After the liberation, its
    /// bonus is permanent and needs no buff.
    /// </summary>
    [EventListener]
    internal static void AllowAncientSoul(BuffRequested buffRequest)
    {
        bool isAncientSoul = buffRequest.BuffId == (int)KQ_BuffID.AncientSoul;
        if (isAncientSoul && buffRequest.Hero.Record.a_vAncientForce is { a_bLiberate: false })
            buffRequest.IsAllowed = true;
    }

    /// <summary>
    /// Ends the buffs that were bought for one run, because the run has ended with the game that was closed.
    /// </summary>
    [EventListener]
    internal static void EndConsumables(AccountLoggedIn login) =>
        EndConsumables(login.Service.Db, login.Account.Serial);

    /// <summary>Ends the three buffs that a player can buy for one run of a stage.</summary>
    internal static void EndConsumables(Database db, long account) =>
        db.Execute(
            $"""
            DELETE FROM buff WHERE account = {account} AND buff_id IN
                ({KQ_StageConsumables.m_iHealthBuff}, {KQ_StageConsumables.m_iAttackBuff}, {KQ_StageConsumables.m_iDefenceBuff})
            """
        );

    private static KQ_BuffData? FindRow(int buffId) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, buffId);

    /// <summary>Returns all stored buffs of a hero and of the account, also those that have ended.</summary>
    private static List<StoredBuff> LoadStored(Hero hero) =>
        hero.Service.Db.Query(
            $"SELECT * FROM buff WHERE account = {hero.Account} AND holder IN ({WholeAccount}, {hero.Serial}) ORDER BY buff_id",
            row => new StoredBuff(row.Int("buff_id"), row.Date("ends"), row.Date("cool"))
        );

    private static IEnumerable<StoredBuff> LoadActiveOrCooling(Hero hero)
    {
        var now = hero.Service.Now;
        return LoadStored(hero).Where(buff => buff.EffectEnd > now || buff.CooldownEnd > now);
    }

    /// <summary>
    /// Creates a reply row for each buff that is active or cools down, with the times when that ends.
    /// </summary>
    private static IEnumerable<ReplyRow> CreateRows(Hero hero) =>
        LoadActiveOrCooling(hero)
            .Select(buff => new ReplyRow
            {
                ["BuffID"] = buff.Id,
                ["Duration"] = buff.EffectEnd,
                ["Cool"] = buff.CooldownEnd,
            });

    private sealed record StoredBuff(int Id, DateTime EffectEnd, DateTime CooldownEnd);
}
