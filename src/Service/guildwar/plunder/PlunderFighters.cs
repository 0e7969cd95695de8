using System.Text.Json.Serialization;

namespace Orvane.Service;

/// <summary>
/// What a player was granted when they paid for a plunder. It is stored with the run as JSON, which keeps the old names
/// of its members.
/// </summary>
/// <param name="GuildId">The guild that the player fights for.</param>
/// <param name="Side">The side whose core the player attacks or defends.</param>
/// <param name="PlunderStart">When the plunder of that day began.</param>
/// <param name="Halcon">The kind of halcon that the player earns with the first battle point.</param>
internal sealed record PlunderTerms(
    [property: JsonPropertyName("Guild")] int GuildId,
    int Side,
    [property: JsonPropertyName("Attacks")] bool IsAttacker,
    [property: JsonPropertyName("Day")] DateTime PlunderStart,
    KQ_ResourceType Halcon,
    [property: JsonPropertyName("Count")] int HalconCount
)
{
    public byte Team => PlunderRules.TeamFor(IsAttacker);

    /// <summary>
    /// Returns the terms of the account's current run, or null if it is no plunder of today. A player who was expelled
    /// from the guild keeps the terms, because they have been paid for, and fights on for that guild.
    /// </summary>
    public static PlunderTerms? Of(LocalService service, long account)
    {
        var run = StageRun.Find(service, account);
        if (run == null || run.Stage.a_eType != KQ_StageType.plunder)
            return null;

        var terms = run.ReadTerms<PlunderTerms>();
        bool isOfToday = terms.PlunderStart == PlunderDays.Running(service)?.Start;
        return isOfToday && Guild.Find(service, terms.GuildId) != null ? terms : null;
    }
}

/// <summary>A player who has fought in today's plunder.</summary>
public sealed record PlunderFighter(long Account, int Guild, int BattlePoints);

/// <summary>
/// Stores who has fought in today's plunder and what they have earned. Also stores the plunder points that players
/// exchange for keys, which last longer than a day.
/// </summary>
public static class PlunderFighters
{
    // "owed_type" and "owed" are the halcons that a run has earned but not yet been paid. They are stored from the
    // first battle point on, so that a player gets them even if the client never reports the end of the run.
    [Migration("plunder.fighters", After = "guild.worlds")]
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

    // This is in the database, because the service ends together with the last client, for example if that has crashed.
    [Migration("plunder.kept", After = "plunder.fighters")]
    internal const string KeptPlace =
        "ALTER TABLE plunder_fighter ADD COLUMN place_kept_until TEXT NOT NULL DEFAULT ''";

    internal const string LedgerReason = "plunder";

    public static int PlunderPointsOf(Database db, long account) =>
        db.QueryScalar<int>($"SELECT points FROM plunder_purse WHERE account = {account}");

    /// <param name="points">Negative to take points away.</param>
    public static void AddPlunderPoints(Database db, long account, int points)
    {
        int newPoints = PlunderPointsOf(db, account) + points;
        db.Execute($"INSERT OR REPLACE INTO plunder_purse (account, points) VALUES ({account}, {newPoints})");
    }

    /// <summary>
    /// Returns today's fighters of a world, without those who have left the guild that they fought for.
    /// </summary>
    public static List<PlunderFighter> Of(Database db, int world) =>
        db.Query(
            $"""
            SELECT plunder_fighter.* FROM plunder_fighter JOIN guild_member USING (account, guild) JOIN guild ON id = guild
            WHERE world = {world}
            """,
            row => new PlunderFighter(row.Long("account"), row.Int("guild"), row.Int("battle_points"))
        );

    /// <summary>Registers the start of a player's run, and pays what the player's last run has earned.</summary>
    public static void Register(LocalService service, long account, int guild)
    {
        PayRunByMail(service, account);
        service.Db.Execute(
            $"""
            INSERT INTO plunder_fighter (account, guild) VALUES ({account}, {guild})
            ON CONFLICT DO UPDATE SET guild = excluded.guild, has_fallen = 0, place_kept_until = ''
            """
        );
        WarStandings.AddPlunder(service, guild, account, battlePoints: 0, plunders: 1);
    }

    /// <summary>Adds battle points for a player. The first one of a run also earns its halcons.</summary>
    internal static void AddBattlePoints(LocalService service, long account, PlunderTerms terms, int points)
    {
        service.Db.Execute(
            $"""
            UPDATE plunder_fighter
            SET battle_points = battle_points + {points}, owed_type = {terms.Halcon}, owed = {terms.HalconCount}
            WHERE account = {account}
            """
        );
        WarStandings.AddPlunder(service, terms.GuildId, account, points, plunders: 0);
    }

    /// <summary>Notes that an attacker has been killed, and needs a new key to come back.</summary>
    public static void SetFallen(Database db, long account) =>
        db.Execute($"UPDATE plunder_fighter SET has_fallen = 1 WHERE account = {account}");

    public static bool HasFallen(Database db, long account) =>
        db.QueryScalar<bool>($"SELECT has_fallen FROM plunder_fighter WHERE account = {account}");

    /// <summary>
    /// True if a player who has lost the connection or restarted the game can go on with the run that they have paid
    /// for.
    /// </summary>
    public static bool CanResume(LocalService service, long account) =>
        service.Db.QueryScalar<bool>(
            $"SELECT place_kept_until > {service.Now} AND NOT has_fallen FROM plunder_fighter WHERE account = {account}"
        );

    /// <summary>
    /// Pays what the player's last run in a plunder, a battle between guilds, has earned. Does nothing if it has been
    /// paid.
    /// </summary>
    public static void PayRun(Ledger ledger)
    {
        var (halconType, count) = SettleRun(ledger.Service, ledger.Account);
        if (count > 0)
            ledger.Grant(halconType, count);
    }

    /// <summary>Does the same as <see cref="PayRun"/>, for players who get no reply that tells them of it.</summary>
    private static void PayRunByMail(LocalService service, long account)
    {
        var (halconType, count) = SettleRun(service, account);
        if (count == 0)
            return;

        var mail = new Mail("text_key_mail_plunder_spoils", halconType, count);
        new Ledger(service, account, LedgerReason).SendMailAndNotify(mail);
    }

    /// <summary>
    /// Settles the player's last run: gives the guild its honour for it, marks the halcons (stones that upgrade gear)
    /// that the player has earned as paid, and returns them for the caller to pay. Their number is 0 if the run was
    /// settled before, or has earned neither halcons nor honour.
    /// </summary>
    private static (KQ_ResourceType HalconType, int Count) SettleRun(LocalService service, long account)
    {
        var (guildId, halconType, unpaidHalcons) = service
            .Db.Query($"SELECT * FROM plunder_fighter WHERE account = {account}", row =>
                (row.Int("guild"), row.Get<KQ_ResourceType>("owed_type"), row.Int("owed"))
            )
            .FirstOrDefault();
        if (unpaidHalcons == 0)
            return default;

        service.Db.Execute($"UPDATE plunder_fighter SET owed = 0 WHERE account = {account}");
        int honour = KQ_GuildChartDataMgr.m_dicExpMethodDATA[KQ_GuildMethodType.plunder];
        Guild.Find(service, guildId)?.AddHonour(account, honour);
        return (halconType, unpaidHalcons);
    }

    /// <summary>
    /// Pays all who have fought for a guild. Must be called before the guild is deleted, because that deletes its
    /// fighters too.
    /// </summary>
    public static void PayRunsFor(Guild guild)
    {
        var accounts = guild.Service.Db.QueryColumn<long>(
            $"SELECT account FROM plunder_fighter WHERE guild = {guild.Id}"
        );
        foreach (long account in accounts)
            PayRunByMail(guild.Service, account);
    }

    /// <summary>Gives a player the reward for the guild's rank at the end of the day.</summary>
    public static void Reward(LocalService service, long account, KQ_GuildPlunderRewardData reward)
    {
        AddPlunderPoints(service.Db, account, reward.a_iKeyPoint);
        if (reward.a_iStoneCount <= 0)
            return;

        var mail = new Mail("text_key_mail_plunder_rank", Prize.DrawHalcon(), reward.a_iStoneCount);
        new Ledger(service, account, LedgerReason).SendMailAndNotify(mail);
    }

    /// <summary>Ends the day: pays all fighters, even those whose run is still going on, and forgets them.</summary>
    public static void PayAndRemoveAll(LocalService service)
    {
        foreach (long account in service.Db.QueryColumn<long>($"SELECT account FROM plunder_fighter"))
            PayRunByMail(service, account);
        service.Db.Execute($"DELETE FROM plunder_fighter");
    }

    /// <summary>
    /// Keeps the place of a player who has lost the connection during a plunder, so that they can resume their run
    /// without another key.
    /// </summary>
    [EventListener]
    private static void KeepPlaceOfLostPlayer(RoomMemberLeft left)
    {
        var member = left.Member;
        if (member.Room.Rules is not PlunderRules)
            return;

        // A player who has left on purpose no longer takes part.
        bool mayReturn = member.Room.IsInParty(member.Account);
        var keptUntil = mayReturn ? member.Service.Now + Room.ReconnectTime : DateTime.MinValue;
        member.Service.Db.Execute(
            $"UPDATE plunder_fighter SET place_kept_until = {keptUntil} WHERE account = {member.Account}"
        );
    }
}
