using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Service;

/// <summary>The guilds' tables, and what the other features ask of them and tell them.</summary>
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

    // A guild of the first form goes to the world of its oldest account, who becomes its owner.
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

    /// <summary>Where guilds may look for members.</summary>
    public static IEnumerable<ReplyRow> Regions =>
        Enumerable
            .Range(1, RegionCount)
            .Select(id => new ReplyRow { ["ID"] = id, ["RegionNameKey"] = $"text_key_guild_region_{id}" });

    /// <summary>What the account's name plate shows of its guild.</summary>
    public static (string Name, int Symbol, int League) BadgeOf(Database db, long account) =>
        db.Query(
                $"SELECT name, symbol, team FROM guild JOIN guild_member ON guild = id WHERE account = {account}",
                row => (row.Text("name"), row.Int("symbol"), (int)KQ_Guild.GetLeague(row.Int("team")))
            )
            .FirstOrDefault(("", -1, 0));

    /// <summary>
    /// Makes the account a member, leaving any other guild. If there is none of that name, he founds it.
    /// </summary>
    public static Guild Admit(LocalService service, long account, string name)
    {
        var player = Account.FindById(service.Db, account)!;
        var (former, wanted) = (Guild.FindByMember(service, account), Guild.FindByName(service, player.World, name));
        if (former != null && former == wanted)
            return former;

        former?.Remove(account);
        if (former is { Size: > 0, Owner: 0 })
        {
            long heir = service.Db.QueryScalar<long>(
                $"SELECT account FROM guild_member WHERE guild = {former.Id} ORDER BY position DESC"
            );
            former.Appoint(heir, KQ_GuildMemberPositionType.owner);
        }

        wanted?.Add(account);
        return wanted ?? Guild.Found(service, player, name);
    }

    /// <summary>The seconds since he left a guild, at least 1; 0 once he may join another.</summary>
    internal static int SecondsWaited(LocalService service, long account) =>
        service.Db.QueryScalar<int>(
            $"""
            SELECT max(1, unixepoch({service.Now}) - unixepoch(at)) AS waited FROM guild_departure
            WHERE account = {account} AND waited < {Basic(KQ_GuildBasicType.AfterSecedeCoolTime)}
            """
        );

    /// <summary>
    /// A player's lines as they are kept; null when too long, or with a control character other than the line feed.
    /// </summary>
    internal static string? Lines(string sent, int longest) =>
        sent.Replace("\\n", "\n").Trim() is var text
        && text.Length <= longest
        && !text.Any(one => char.IsControl(one) && one != '\n')
            ? text
            : null;

    [EventListener]
    private static void Reward(RunEnded end)
    {
        if (end is { Result: < KQ_StageResult.Count, Run: { Stage.a_eType: KQ_StageType.mission, Hero: var hero } })
        {
            Guild
                .FindByMember(hero.Service, hero.Account)
                ?.AddHonour(hero.Account, end.Run.Runs * m_dicExpMethodDATA[KQ_GuildMethodType.mission]);
        }
    }

    [EventListener]
    private static void HelpGrowth(GrowthBonusRequested asked)
    {
        if (Guild.FindByMember(asked.Hero.Service, asked.Hero.Account) is { } guild)
        {
            asked.Bonus = asked.Bonus with
            {
                Skill = guild.LevelOf(GrowthBonus.SkillFor(asked.Tab)) * GrowthBonus.PerLevel(asked.Tab),
            };
        }
    }

    [EventListener]
    private static void Mourn(AccountDeleting deletion)
    {
        GuildEntry.Strike(deletion.Service, deletion.Account.Serial, deletion.Account.World);
        if (Guild.FindByMember(deletion.Service, deletion.Account.Serial) is { } guild)
        {
            GuildNotices.Send(
                guild,
                KQ_GuildCSAction.secede,
                deletion.Account.Serial,
                guild.Id,
                deletion.Account.Serial
            );
        }
    }
}

internal static class GuildOrders
{
    [ServiceCommand("puts a player into a guild, which the game learns when it next loads the account")]
    public static string Guild(LocalService service, Account nickname, string guild)
    {
        Guilds.Admit(service, nickname.Serial, guild);
        return ServiceCommands.Done;
    }

    [ServiceCommand("gives a guild member and his guild honour")]
    public static string? Honour(LocalService service, Account nickname, int amount)
    {
        if (amount is < 1 or > 100_000 || Service.Guild.FindByMember(service, nickname.Serial) is not { } guild)
            return null;

        guild.AddHonour(nickname.Serial, amount);
        return ServiceCommands.Done;
    }
}
