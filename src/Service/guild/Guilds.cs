namespace Orvane.Service;

/// <summary>Guilds and who belongs to them.</summary>
public static class Guilds
{
    [SchemaStep("guild")]
    internal const string Tables = """
        CREATE TABLE guild (id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT NOT NULL UNIQUE COLLATE NOCASE);
        CREATE TABLE guild_member (
            account INTEGER PRIMARY KEY REFERENCES account,
            guild INTEGER NOT NULL REFERENCES guild ON DELETE CASCADE,
            position INTEGER NOT NULL DEFAULT 0)
        """;

    private const int RegionCount = 4;

    /// <summary>Where guilds may look for members.</summary>
    public static IEnumerable<Row> Regions =>
        Enumerable.Range(1, RegionCount).Select(id => new Row { ["ID"] = id, ["RegionNameKey"] = $"text_key_guild_region_{id}" });

    public static bool IsMaster(Database db, long account) =>
        db.Scalar<bool>($"SELECT 1 FROM guild_member WHERE account = {account} AND position = {KQ_GuildMemberPositionType.owner}");

    /// <summary>What the account's name plate shows of its guild. All guilds have the first symbol and league.</summary>
    public static (string Name, int Symbol, int League) BadgeOf(Database db, long account) =>
        db.Scalar<string?>($"SELECT name FROM guild JOIN guild_member ON guild = id WHERE account = {account}") is { } name
            ? (name, 0, 0)
            : ("", -1, 0);

    /// <summary>Makes the account a member, leaving any other guild. A guild of that name is founded if there is none.</summary>
    public static void Admit(Database db, long account, string guild)
    {
        db.Execute($"INSERT OR IGNORE INTO guild (name) VALUES ({guild})");
        db.Execute($"INSERT OR REPLACE INTO guild_member (account, guild) SELECT {account}, id FROM guild WHERE name = {guild}");
    }

    [Order("puts a player into a guild, which the game learns when it next loads the account")]
    public static string Guild(LocalService service, Account nickname, string guild)
    {
        Admit(service.Db, nickname.Serial, guild);
        return Orders.Done;
    }

    /// <summary>The membership row comes also without a guild: the client would otherwise keep the one it had.</summary>
    [Answers(KQ_API.kq_guild_load)]
    public static Reply Load(WebCall call)
    {
        long account = Account.Of(call).Serial;
        RoomPass.SetGuild(call.Db, account, call.Db.Scalar<int>($"SELECT guild FROM guild_member WHERE account = {account}"));
        var membership = call.Db.Rows($"""SELECT guild AS GuildNo, position AS "My Grade" FROM guild_member WHERE account = {account}""");
        return Reply.Bare()
            .Table(membership.DefaultIfEmpty(new Row { ["GuildNo"] = 0 }))
            .Table(call.Db.Rows($"SELECT name AS Name FROM guild JOIN guild_member ON guild = id WHERE account = {account}"));
    }
}
