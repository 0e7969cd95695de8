namespace Orvane.Service;

/// <summary>What a plunder run has been granted and promised.</summary>
internal sealed record PlunderTerms(int Guild, int Side, bool Attacks, DateTime Day, KQ_ResourceType Halcon, int Count)
{
    public byte Team => (byte)(Attacks ? KQ_TeamType.Red : KQ_TeamType.Blue);

    /// <summary>
    /// Of the account's open run, if that is a plunder of today. Whoever is expelled meanwhile has paid for it, and fights on for the same
    /// guild.
    /// </summary>
    public static PlunderTerms? Of(LocalService service, long account) =>
        StageRun.Of(service, account) is { Stage.a_eType: KQ_StageType.plunder } run
        && run.Promised<PlunderTerms>() is var terms
        && terms.Day == PlunderDays.Running(service)?.Start && Service.Guild.Find(service, terms.Guild) != null
            ? terms
            : null;
}

/// <summary>Who has fought today and what he has earned, and everybody's plunder points.</summary>
public static class PlunderFighters
{
    // A run's halcons are owed from its first point on, and so outlast a run that never reports its result.
    [SchemaStep("plunder.fighters", After = "guild.worlds")]
    internal const string Tables = """
        CREATE TABLE plunder_fighter (
            account INTEGER PRIMARY KEY REFERENCES account,
            guild INTEGER NOT NULL REFERENCES guild ON DELETE CASCADE,
            battle_points INTEGER NOT NULL DEFAULT 0,
            owed_type INTEGER NOT NULL DEFAULT 0,
            owed INTEGER NOT NULL DEFAULT 0,
            has_fallen INTEGER NOT NULL DEFAULT 0);
        CREATE TABLE plunder_purse (account INTEGER PRIMARY KEY REFERENCES account, points INTEGER NOT NULL CHECK (points >= 0))
        """;

    // Stored, since the service ends with the only game.
    [SchemaStep("plunder.kept", After = "plunder.fighters")]
    internal const string KeptPlace = "ALTER TABLE plunder_fighter ADD COLUMN place_kept_until TEXT NOT NULL DEFAULT ''";

    private const string Reason = "plunder";

    public static int PurseOf(Database db, long account) => db.Scalar<int>($"SELECT points FROM plunder_purse WHERE account = {account}");

    public static void AddToPurse(Database db, long account, int points) =>
        db.Execute($"INSERT OR REPLACE INTO plunder_purse (account, points) VALUES ({account}, {PurseOf(db, account) + points})");

    /// <summary>Those who are still in the guild that they have fought for.</summary>
    public static List<(long Account, int Guild, int BattlePoints)> Of(Database db, int world) => db.Query(
        $"""
        SELECT plunder_fighter.* FROM plunder_fighter JOIN guild_member USING (account, guild) JOIN guild ON id = guild
        WHERE world = {world}
        """,
        row => (row.Long("account"), row.Int("guild"), row.Int("battle_points")));

    /// <param name="plunders">None for one that has been counted before.</param>
    public static void Enlist(LocalService service, long account, int guild, int plunders = 1)
    {
        PayOwed(service, account, ledger: null);
        service.Db.Execute($"""
            INSERT INTO plunder_fighter (account, guild) VALUES ({account}, {guild})
            ON CONFLICT DO UPDATE SET guild = excluded.guild, has_fallen = 0, place_kept_until = ''
            """);
        WarStandings.CountPlunder(service, guild, account, battlePoints: 0, plunders);
    }

    internal static void Earn(LocalService service, long account, PlunderTerms terms, int points)
    {
        service.Db.Execute($"""
            UPDATE plunder_fighter SET battle_points = battle_points + {points}, owed_type = {terms.Halcon}, owed = {terms.Count}
            WHERE account = {account}
            """);
        WarStandings.CountPlunder(service, terms.Guild, account, points, plunders: 0);
    }

    /// <summary>An attacker's key is spent with his life.</summary>
    public static void Fall(Database db, long account) =>
        db.Execute($"UPDATE plunder_fighter SET has_fallen = 1 WHERE account = {account}");

    public static bool HasFallen(Database db, long account) =>
        db.Scalar<bool>($"SELECT has_fallen FROM plunder_fighter WHERE account = {account}");

    /// <summary>He has been cut off or has started his game again, and may go on with what he has paid for.</summary>
    public static bool IsAwaited(LocalService service, long account) => service.Db.Scalar<bool>(
        $"SELECT place_kept_until > {service.Now} AND NOT has_fallen FROM plunder_fighter WHERE account = {account}");

    /// <summary>The merit and the halcons of his last run, once. Without a ledger that a reply will tell of, they come by mail.</summary>
    public static void PayOwed(LocalService service, long account, Ledger? ledger)
    {
        var (guild, type, count) = service.Db.Query(
                $"SELECT * FROM plunder_fighter WHERE account = {account}",
                row => (row.Int("guild"), row.Get<KQ_ResourceType>("owed_type"), row.Int("owed")))
            .FirstOrDefault();
        if (count == 0)
            return;

        service.Db.Execute($"UPDATE plunder_fighter SET owed = 0 WHERE account = {account}");
        Guild.Find(service, guild)?.AddHonour(account, KQ_GuildChartDataMgr.m_dicExpMethodDATA[KQ_GuildMethodType.plunder]);
        if (ledger != null)
            ledger.Pay(type, count);
        else
            new Ledger(service, account, Reason).Surprise(new Mail("text_key_mail_plunder_spoils", type, count));
    }

    /// <summary>The guild ends, and with it all that it knows of its fighters.</summary>
    public static void PayOwed(Guild guild) => guild.Service.Db
        .Column<long>($"SELECT account FROM plunder_fighter WHERE guild = {guild.Id}")
        .ForEach(account => PayOwed(guild.Service, account, ledger: null));

    public static void Reward(LocalService service, long account, KQ_GuildPlunderRewardData reward)
    {
        AddToPurse(service.Db, account, reward.a_iKeyPoint);
        if (reward.a_iStoneCount > 0)
            new Ledger(service, account, Reason).Surprise(new Mail("text_key_mail_plunder_rank", Prize.DrawHalcon(), reward.a_iStoneCount));
    }

    /// <summary>The day is over, also for the runs that are still going on.</summary>
    public static void Dismiss(LocalService service)
    {
        service.Db.Column<long>($"SELECT account FROM plunder_fighter").ForEach(account => PayOwed(service, account, ledger: null));
        service.Db.Execute($"DELETE FROM plunder_fighter");
    }

    /// <summary>He is on his way back.</summary>
    internal static void KeepPlace(LocalService service, long account) => KeepPlace(service, account, service.Now + Group.Absence);

    private static void KeepPlace(LocalService service, long account, DateTime until) =>
        service.Db.Execute($"UPDATE plunder_fighter SET place_kept_until = {until} WHERE account = {account}");

    [On]
    private static void KeepPlace(MemberLeft left)
    {
        var (service, account, room) = (left.Member.Service, left.Member.Account, left.Member.Group);
        if (room.Rules is PlunderRules)
            KeepPlace(service, account, room.TakesPart(account) ? service.Now + Group.Absence : DateTime.MinValue);
    }
}
