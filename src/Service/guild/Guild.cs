using static Orvane.Game.KQ_GuildChartDataMgr;
using Position = Orvane.Game.KQ_GuildMemberPositionType;

namespace Orvane.Service;

/// <summary>
/// Which new members a guild wants. Each value is an index into the list that the client shows for it.
/// </summary>
/// <param name="Region">Region of the players.</param>
/// <param name="Type">How players get in: at once, by request or by invitation.</param>
/// <param name="Level">Level that new members need.</param>
public readonly record struct Recruiting(int Region, KQ_GuildRecruitType Type, int Level)
{
    /// <summary>True if all values are in the lists.</summary>
    public bool IsValid
    {
        get
        {
            int typeCount = m_dicRecruitConditionDATA[KQ_GuildRecruitCondition.Recruit_Type].Count;
            int levelCount = m_dicRecruitConditionDATA[KQ_GuildRecruitCondition.Recruit_Level].Count;
            return IsIndex(Region, Guilds.RegionCount) && IsIndex((int)Type, typeCount) && IsIndex(Level, levelCount);

            static bool IsIndex(int value, int count) => value >= 0 && value < count;
        }
    }
}

/// <summary>
/// A guild with the values that it had when it was read from the database. Its methods do not check whether the player
/// may do this. The web calls check that first.
/// </summary>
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
    private const int SkillPointsPerGrade = 3;

    /// <summary>Number of members.</summary>
    public int Size => Db.QueryScalar<int>($"SELECT count(*) FROM guild_member WHERE guild = {Id}");

    public bool HasFreePlace => Size < Basic(KQ_GuildBasicType.MaxinumMember);

    /// <summary>Account of the guild's owner.</summary>
    public long Owner =>
        Db.QueryScalar<long>($"SELECT account FROM guild_member WHERE guild = {Id} AND position = {Position.owner}");

    private Database Db => Service.Db;

    /// <summary>Returns a guild of a certain world, or null if there is none with this id.</summary>
    public static Guild? Find(LocalService service, int world, int id) =>
        Read(service, $"SELECT * FROM guild WHERE id = {id} AND world = {world}");

    /// <summary>Returns a guild of any world, or null if there is none with this id.</summary>
    public static Guild? Find(LocalService service, int id) => Read(service, $"SELECT * FROM guild WHERE id = {id}");

    /// <summary>
    /// Returns the guild with a certain name, or null if there is none. The same letters can be encoded in two ways. A
    /// name that is stored exactly as written comes first.
    /// </summary>
    public static Guild? FindByName(LocalService service, int world, string name) =>
        Read(
            service,
            $"""
            SELECT * FROM guild
            WHERE world = {world} AND name IN ({name}, {UnicodeNormalization.Compose(name)})
            ORDER BY name = {name} DESC
            """
        );

    /// <summary>Returns the guild in which the account is a member, or null if it is in none.</summary>
    public static Guild? FindByMember(LocalService service, long account) =>
        Read(service, $"SELECT guild.* FROM guild JOIN guild_member ON guild = id WHERE account = {account}");

    /// <summary>Creates a guild with its owner as the only member, and puts it into a team of the league.</summary>
    public static Guild Create(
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
        guild.AddMember(owner.Serial, Position.owner);
        return guild;
    }

    /// <summary>Returns the position of a member, or null if the account is not in this guild.</summary>
    public Position? PositionOf(long account) =>
        (Position?)
            Db.QueryScalar<int?>($"SELECT position FROM guild_member WHERE account = {account} AND guild = {Id}");

    /// <summary>True if the account is a member whose position has a certain right.</summary>
    public bool Allows(long account, KQ_GuildAuthorityType right)
    {
        var position = PositionOf(account);
        return position != null && HasRight(position.Value, right);
    }

    /// <summary>
    /// Makes an account a member, and deletes its requests to other guilds. The client can enter the guild's chat at
    /// once, because it does so before it loads the guild.
    /// </summary>
    public void AddMember(long account, Position position = Position.member)
    {
        Db.Execute(
            $"INSERT INTO guild_member (account, guild, position, joined) VALUES ({account}, {Id}, {position}, {Service.Now})"
        );
        GuildEntry.DeleteApplications(Service, account, World);
        Db.Execute($"DELETE FROM guild_departure WHERE account = {account}");
        RoomPass.SetGuild(Db, account, Id);
    }

    /// <summary>
    /// Removes a member, who then has to wait before they can join another guild. A guild without members is deleted.
    /// Before that, its members are paid for their runs of a plunder, because these are deleted with the guild.
    /// </summary>
    public void RemoveMember(long account)
    {
        Db.Execute($"DELETE FROM guild_member WHERE account = {account}");
        Db.Execute($"INSERT OR REPLACE INTO guild_departure (account, at) VALUES ({account}, {Service.Now})");
        RoomPass.SetGuild(Db, account, 0);
        if (Size > 0)
            return;

        PlunderFighters.PayRunsFor(this);
        Db.Execute($"DELETE FROM guild WHERE id = {Id}");
    }

    /// <summary>
    /// Changes the position of a member. If that makes them the owner, the former owner becomes a normal member.
    /// </summary>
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

    /// <summary>
    /// Returns the level of a guild skill. Some skills rise with the guild's grade, and members buy all others with
    /// points.
    /// </summary>
    public int SkillLevelOf(KQ_GuildSkillKind kind)
    {
        bool risesWithGrade = m_dicGuildSkillDATA.GetValueOrDefault(kind)?.a_eSkillType == KQ_GuildSkillType.Automatic;
        return risesWithGrade
            ? GetGrade(Honour)
            : Db.QueryScalar<int>($"SELECT level FROM guild_skill WHERE guild = {Id} AND kind = {kind}");
    }

    /// <summary>
    /// Adds honour to a member and to the guild. If the account has left the guild since, only the guild gets it.
    /// </summary>
    public void AddHonour(long account, int amount)
    {
        int? memberHonour = Db.QueryScalar<int?>(
            $"UPDATE guild_member SET honour = honour + {amount} WHERE (account, guild) = ({account}, {Id}) RETURNING honour"
        );
        if (memberHonour == null)
            AddGuildHonour(amount);
        else
            AddGuildHonour(amount, account, memberHonour.Value);
    }

    /// <summary>
    /// Adds honour to the guild, but not to its members. With a new grade, the guild also gets points for its skills.
    /// </summary>
    /// <param name="member">Member who has earned the honour, or 0 if it was not a single one.</param>
    /// <param name="memberHonour">Honour that this member has now.</param>
    internal void AddGuildHonour(int amount, long member = 0, int memberHonour = 0)
    {
        int newHonour = Db.QueryScalar<int>(
            $"UPDATE guild SET honour = honour + {amount} WHERE id = {Id} RETURNING honour"
        );
        GuildNotices.SendHonour(this, newHonour, member, memberHonour);

        int newGrade = GetGrade(newHonour);
        int gainedGrades = newGrade - GetGrade(newHonour - amount);
        if (gainedGrades == 0)
            return;

        Db.Execute($"UPDATE guild SET points = points + {gainedGrades * SkillPointsPerGrade} WHERE id = {Id}");
        GuildNotices.Send(this, KQ_GuildCSAction.level, target: 0, value: newGrade);
    }

    /// <summary>Returns the guild of the first row of a query, or null if there is none.</summary>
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
