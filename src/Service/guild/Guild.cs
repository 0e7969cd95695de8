using static Orvane.Game.KQ_GuildChartDataMgr;
using Position = Orvane.Game.KQ_GuildMemberPositionType;

namespace Orvane.Service;

/// <summary>Whom a guild looks for. Each value is a place in its list, from 0.</summary>
public readonly record struct Recruiting(int Region, KQ_GuildRecruitType Type, int Level)
{
    public bool IsListed =>
        (uint)Region < Guilds.RegionCount
        && (uint)Type < m_dicRecruitConditionDATA[KQ_GuildRecruitCondition.Recruit_Type].Count
        && (uint)Level < m_dicRecruitConditionDATA[KQ_GuildRecruitCondition.Recruit_Level].Count;
}

/// <summary>A stored guild, as it was when it was read. Its operations check nothing; the calls do.</summary>
public sealed record Guild(
    LocalService Service,
    int Id,
    int World,
    string Name,
    int Honour,
    int Points,
    int Symbol,
    Recruiting Recruiting
)
{
    private const int PointsAGrade = 3;

    public int Size => Db.QueryScalar<int>($"SELECT count(*) FROM guild_member WHERE guild = {Id}");

    public bool HasRoom => Size < Basic(KQ_GuildBasicType.MaxinumMember);

    public long Owner =>
        Db.QueryScalar<long>($"SELECT account FROM guild_member WHERE guild = {Id} AND position = {Position.owner}");

    private Database Db => Service.Db;

    public static Guild? Find(LocalService service, int world, int id) =>
        Read(service, $"SELECT * FROM guild WHERE id = {id} AND world = {world}");

    /// <summary>On whichever server.</summary>
    public static Guild? Find(LocalService service, int id) => Read(service, $"SELECT * FROM guild WHERE id = {id}");

    public static Guild? FindByName(LocalService service, int world, string name) =>
        Read(
            service,
            $"""
            SELECT * FROM guild
            WHERE world = {world} AND name IN ({name}, {UnicodeNormalization.Compose(name)})
            ORDER BY name = {name} DESC
            """
        );

    public static Guild? FindByMember(LocalService service, long account) =>
        Read(service, $"SELECT guild.* FROM guild JOIN guild_member ON guild = id WHERE account = {account}");

    public static Guild Found(
        LocalService service,
        Account owner,
        string name,
        int symbol = 0,
        Recruiting recruiting = default
    )
    {
        long id = service.Db.Insert(
            $"""
            INSERT INTO guild (world, name, symbol, region, recruit_type, recruit_level, points, created, changed)
            VALUES ({owner.World}, {name}, {symbol}, {recruiting.Region}, {recruiting.Type}, {recruiting.Level},
                {Basic(KQ_GuildBasicType.GuildBasicSkillPoint)}, {service.Now}, {service.Now})
            """
        );
        Leagues.AssignTeam(service.Db, owner.World, id);
        var guild = Find(service, owner.World, (int)id)!;
        guild.Add(owner.Serial, Position.owner);
        return guild;
    }

    /// <summary>Null for one who is no member.</summary>
    public Position? PositionOf(long account) =>
        (Position?)
            Db.QueryScalar<int?>($"SELECT position FROM guild_member WHERE account = {account} AND guild = {Id}");

    public bool Allows(long account, KQ_GuildAuthorityType right) =>
        PositionOf(account) is { } position && HasRight(position, right);

    /// <summary>A game connects to the guild's chat before it loads the guild, so the pass is set here.</summary>
    public void Add(long account, Position position = Position.member)
    {
        Db.Execute(
            $"INSERT INTO guild_member (account, guild, position, joined) VALUES ({account}, {Id}, {position}, {Service.Now})"
        );
        GuildEntry.Strike(Service, account, World);
        Db.Execute($"DELETE FROM guild_departure WHERE account = {account}");
        RoomPass.SetGuild(Db, account, Id);
    }

    /// <summary>
    /// Starts his wait. The guild ends with its last member, and with it all that it knew of a plunder.
    /// </summary>
    public void Remove(long account)
    {
        Db.Execute($"DELETE FROM guild_member WHERE account = {account}");
        Db.Execute($"INSERT OR REPLACE INTO guild_departure (account, at) VALUES ({account}, {Service.Now})");
        RoomPass.SetGuild(Db, account, 0);
        if (Size > 0)
            return;

        PlunderFighters.PayRunsFor(this);
        Db.Execute($"DELETE FROM guild WHERE id = {Id}");
    }

    /// <summary>A new owner makes the former one a plain member.</summary>
    public void Appoint(long account, Position position)
    {
        if (position == Position.owner)
        {
            Db.Execute(
                $"UPDATE guild_member SET position = {Position.member} WHERE guild = {Id} AND position = {Position.owner}"
            );
        }
        Db.Execute($"UPDATE guild_member SET position = {position} WHERE account = {account} AND guild = {Id}");
    }

    public int LevelOf(KQ_GuildSkillKind kind) =>
        m_dicGuildSkillDATA.GetValueOrDefault(kind)?.a_eSkillType == KQ_GuildSkillType.Automatic
            ? GetGrade(Honour)
            : Db.QueryScalar<int>($"SELECT level FROM guild_skill WHERE guild = {Id} AND kind = {kind}");

    /// <summary>
    /// To the member and to his guild alike. One who has left meanwhile has earned it for the guild alone.
    /// </summary>
    public void AddHonour(long account, int amount)
    {
        int? own = Db.QueryScalar<int?>(
            $"UPDATE guild_member SET honour = honour + {amount} WHERE (account, guild) = ({account}, {Id}) RETURNING honour"
        );
        AddOwnHonour(amount, own == null ? 0 : account, own ?? 0);
    }

    /// <summary>The guild's share alone, of what its members have been given.</summary>
    /// <param name="member">The one who has earned it, if it was one, and what he has now.</param>
    internal void AddOwnHonour(int amount, long member = 0, int memberHonour = 0)
    {
        int reached = Db.QueryScalar<int>(
            $"UPDATE guild SET honour = honour + {amount} WHERE id = {Id} RETURNING honour"
        );
        GuildNotices.TellOfHonour(this, reached, member, memberHonour);
        int grade = GetGrade(reached),
            gained = grade - GetGrade(reached - amount);
        if (gained == 0)
            return;

        Db.Execute($"UPDATE guild SET points = points + {gained * PointsAGrade} WHERE id = {Id}");
        GuildNotices.Send(this, KQ_GuildCSAction.level, 0, grade);
    }

    private static Guild? Read(LocalService service, FormattableString statement) =>
        service
            .Db.Query(statement, row => new Guild(
                service,
                row.Int("id"),
                row.Int("world"),
                row.Text("name"),
                row.Int("honour"),
                row.Int("points"),
                row.Int("symbol"),
                new(row.Int("region"), (KQ_GuildRecruitType)row.Int("recruit_type"), row.Int("recruit_level"))
            ))
            .FirstOrDefault();
}
