using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Service;

/// <summary>
/// The database tables of all guilds, and what guilds have to do with other features: honour for adventures, help with
/// leveling up items, and members whose accounts are deleted.
/// </summary>
public static class Guilds
{
    public const int RegionCount = 4;

    [Migration("guild")]
    internal const string FirstTables = """
        CREATE TABLE guild (id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT NOT NULL UNIQUE COLLATE NOCASE);
        CREATE TABLE guild_member (
            account INTEGER PRIMARY KEY REFERENCES account,
            guild INTEGER NOT NULL REFERENCES guild ON DELETE CASCADE,
            position INTEGER NOT NULL DEFAULT 0)
        """;

    // Guilds had no world and no owner before. Each one goes to the world of its oldest account, which becomes the
    // owner.
    [Migration("guild.worlds", After = "guild")]
    internal const string Tables = """
        ALTER TABLE guild_member RENAME TO first_member;
        ALTER TABLE guild RENAME TO first_guild;
        CREATE TABLE guild (
            id INTEGER PRIMARY KEY AUTOINCREMENT,
            world INTEGER NOT NULL,
            name TEXT NOT NULL COLLATE NOCASE,
            symbol INTEGER NOT NULL DEFAULT 0,
            region INTEGER NOT NULL DEFAULT 0,
            recruit_type INTEGER NOT NULL DEFAULT 0,
            recruit_level INTEGER NOT NULL DEFAULT 0,
            description TEXT NOT NULL DEFAULT '',
            honour INTEGER NOT NULL DEFAULT 0,
            points INTEGER NOT NULL DEFAULT 3,
            created TEXT NOT NULL,
            changed TEXT NOT NULL,
            changes_that_day INTEGER NOT NULL DEFAULT 0,
            courted TEXT,
            greets INTEGER NOT NULL DEFAULT 0,
            UNIQUE (world, name));
        CREATE INDEX guild_by_rank ON guild (world, honour DESC, id);
        CREATE TABLE guild_member (
            account INTEGER PRIMARY KEY REFERENCES account,
            guild INTEGER NOT NULL REFERENCES guild ON DELETE CASCADE,
            position INTEGER NOT NULL DEFAULT 0,
            honour INTEGER NOT NULL DEFAULT 0,
            joined TEXT NOT NULL);
        CREATE INDEX guild_member_of_guild ON guild_member (guild);
        CREATE UNIQUE INDEX guild_owner ON guild_member (guild) WHERE position = 255;
        INSERT INTO guild (id, world, name, created, changed)
            SELECT id, world, name, created, created FROM first_guild
            JOIN account ON serial = (SELECT min(account) FROM first_member WHERE guild = id);
        INSERT INTO guild_member (account, guild, joined)
            SELECT account, guild, guild.created FROM first_member JOIN guild ON id = guild
            JOIN account ON serial = account AND account.world = guild.world;
        UPDATE guild_member SET position = 255 WHERE account IN (SELECT min(account) FROM guild_member GROUP BY guild);
        DROP TABLE first_member;
        DROP TABLE first_guild;
        CREATE TABLE guild_skill (
            guild INTEGER NOT NULL REFERENCES guild ON DELETE CASCADE,
            kind INTEGER NOT NULL,
            level INTEGER NOT NULL,
            PRIMARY KEY (guild, kind));
        CREATE TABLE guild_application (
            account INTEGER NOT NULL REFERENCES account,
            guild INTEGER NOT NULL REFERENCES guild ON DELETE CASCADE,
            invited INTEGER NOT NULL,
            at TEXT NOT NULL,
            PRIMARY KEY (account, guild));
        CREATE INDEX guild_application_of_guild ON guild_application (guild);
        CREATE TABLE guild_departure (account INTEGER PRIMARY KEY REFERENCES account, at TEXT NOT NULL);
        CREATE TABLE guild_greeted (account INTEGER PRIMARY KEY REFERENCES account);
        CREATE TABLE guild_post (
            id INTEGER PRIMARY KEY AUTOINCREMENT,
            guild INTEGER NOT NULL REFERENCES guild ON DELETE CASCADE,
            writer INTEGER NOT NULL REFERENCES account,
            pinned INTEGER NOT NULL,
            title TEXT NOT NULL,
            body TEXT NOT NULL,
            at TEXT NOT NULL);
        CREATE INDEX guild_post_of_guild ON guild_post (guild, id);
        CREATE VIEW guild_listing AS SELECT *, (SELECT count(*) FROM guild_member WHERE guild = id) AS size FROM guild
        """;

    [Migration("guild.whole_names", After = "guild.worlds")]
    internal const string WholeNames = "UPDATE OR IGNORE guild SET name = whole(name)";

    /// <summary>Reply rows of the regions in which guilds can look for members.</summary>
    public static IEnumerable<ReplyRow> Regions =>
        Enumerable
            .Range(1, RegionCount)
            .Select(id => new ReplyRow { ["ID"] = id, ["RegionNameKey"] = $"text_key_guild_region_{id}" });

    /// <summary>
    /// Returns what is shown of a player's guild beside their name. Without a guild, the name is empty and the symbol
    /// -1.
    /// </summary>
    public static (string Name, int Symbol, int League) BadgeOf(Database db, long account) =>
        db.Query(
                $"SELECT name, symbol, team FROM guild JOIN guild_member ON guild = id WHERE account = {account}",
                row => (row.Text("name"), row.Int("symbol"), (int)KQ_Guild.GetLeague(row.Int("team")))
            )
            .FirstOrDefault(("", KQ_GuildListBase.NoSymbol, 0));

    /// <summary>
    /// Makes an account leave its guild and join the one with a certain name. If there is no such guild, the account
    /// founds it.
    /// </summary>
    public static Guild JoinOrCreate(LocalService service, long account, string name)
    {
        var player = Account.FindById(service.Db, account)!;
        var formerGuild = Guild.FindByMember(service, account);
        var newGuild = Guild.FindByName(service, player.World, name);
        if (formerGuild != null && formerGuild.Id == newGuild?.Id)
            return formerGuild;

        if (formerGuild != null)
            RemoveAndReplaceOwner(formerGuild, account);
        if (newGuild == null)
            return Guild.Create(service, player, name);

        newGuild.AddMember(account);
        return newGuild;
    }

    /// <summary>
    /// Returns how many seconds ago a player has left a guild, but at least 1. Returns 0 if they can join another one.
    /// </summary>
    internal static int SecondsSinceLeaving(LocalService service, long account) =>
        service.Db.QueryScalar<int>(
            $"""
            SELECT max(1, unixepoch({service.Now}) - unixepoch(at)) AS waited FROM guild_departure
            WHERE account = {account} AND waited < {Basic(KQ_GuildBasicType.AfterSecedeCoolTime)}
            """
        );

    internal static bool MustWaitToJoin(LocalService service, long account) =>
        SecondsSinceLeaving(service, account) > 0;

    /// <summary>
    /// Returns a text of several lines as it is stored. Returns null if it is too long, or has control characters other
    /// than line breaks.
    /// </summary>
    internal static string? CleanText(string sentText, int maxLength)
    {
        string text = sentText.Replace("\\n", "\n").Trim();
        bool hasControlCharacters = text.Any(character => char.IsControl(character) && character != '\n');
        return text.Length <= maxLength && !hasControlCharacters ? text : null;
    }

    /// <summary>Removes a member. If that was the owner, the member with the highest position takes over.</summary>
    private static void RemoveAndReplaceOwner(Guild guild, long account)
    {
        guild.RemoveMember(account);
        bool hasLostOwner = guild.Size > 0 && guild.Owner == 0;
        if (!hasLostOwner)
            return;

        long newOwner = guild.Service.Db.QueryScalar<long>(
            $"SELECT account FROM guild_member WHERE guild = {guild.Id} ORDER BY position DESC"
        );
        guild.Appoint(newOwner, KQ_GuildMemberPositionType.owner);
    }

    /// <summary>Adds honour to a hero and their guild for each adventure that the hero has won.</summary>
    [EventListener]
    private static void AddHonourForAdventure(RunEnded ended)
    {
        var run = ended.Run;
        bool isWonAdventure = run.Stage.a_eType == KQ_StageType.mission && ended.Result.IsVictory();
        if (!isWonAdventure)
            return;

        var guild = Guild.FindByMember(run.Hero.Service, run.Hero.Account);
        guild?.AddHonour(run.Hero.Account, run.Runs * m_dicExpMethodDATA[KQ_GuildMethodType.mission]);
    }

    /// <summary>Adds the bonus of the guild's skill when a member levels up an item.</summary>
    [EventListener]
    private static void AddGrowthBonus(GrowthBonusRequested request)
    {
        var guild = Guild.FindByMember(request.Hero.Service, request.Hero.Account);
        if (guild == null)
            return;

        int skillLevel = guild.SkillLevelOf(GrowthBonus.GetGuildSkill(request.Tab));
        request.Bonus = request.Bonus with { Skill = skillLevel * GrowthBonus.GetBonusPerLevel(request.Tab) };
    }

    /// <summary>
    /// Deletes the requests of an account that is being deleted, and tells its guild that the member leaves.
    /// </summary>
    [EventListener]
    private static void OnAccountDeleting(AccountDeleting deletion)
    {
        long account = deletion.Account.Serial;
        GuildEntry.DeleteApplications(deletion.Service, account, deletion.Account.World);
        var guild = Guild.FindByMember(deletion.Service, account);
        if (guild != null)
        {
            GuildNotices.Send(guild, KQ_GuildCSAction.secede, target: account, value: guild.Id, namedAccount: account);
        }
    }
}

/// <summary>Commands for a running service that change guilds.</summary>
internal static class GuildCommands
{
    [ServiceCommand("puts a player into a guild, which the game learns when it next loads the account")]
    public static string Guild(LocalService service, Account nickname, string guild)
    {
        Guilds.JoinOrCreate(service, nickname.Serial, guild);
        return ServiceCommands.Done;
    }

    [ServiceCommand("gives a guild member and his guild honour")]
    public static string? Honour(LocalService service, Account nickname, int amount)
    {
        var guild = Service.Guild.FindByMember(service, nickname.Serial);
        if (amount is < 1 or > 100_000 || guild == null)
            return null;

        guild.AddHonour(nickname.Serial, amount);
        return ServiceCommands.Done;
    }
}
