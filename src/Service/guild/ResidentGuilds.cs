using Position = Orvane.Game.KQ_GuildMemberPositionType;

namespace Orvane.Service;

/// <param name="Honour">Of each member, on average.</param>
/// <param name="DaysAway">Of its owner; 0 for one who comes and goes like all residents.</param>
/// <param name="Greets">1 for the guild that invites every player.</param>
[ServiceTable("resident_guild")]
public sealed record ResidentGuildRow(
    int Id,
    string Name,
    int Size,
    int Honour,
    int Symbol,
    byte Region,
    byte Type,
    byte Level,
    int DaysAway,
    byte Greets
);

/// <param name="Writer">His place among the members, from 0 for the owner.</param>
[ServiceTable("resident_post")]
public sealed record ResidentPostRow(int Id, int Guild, int Writer, byte Pinned, int HoursAgo);

/// <summary>The residents' own guilds, and how residents treat players and their guilds.</summary>
internal static class ResidentGuilds
{
    // Every so many'th resident stays without a guild, so that there are some of every level.
    private const int LonerEvery = 6;
    private const int HonourADay = 2;
    private const int SmallGuild = 5;

    private static readonly TimeSpan Hesitation = TimeSpan.FromSeconds(30);
    private static readonly TimeSpan Minute = TimeSpan.FromMinutes(1);
    private static readonly Position[] Offices = [Position.owner, Position.subowner, Position.elder];

    /// <summary>Invites a player once, as soon as he may join.</summary>
    public static void Greet(LocalService service, Account player)
    {
        int host = service.Db.QueryScalar<int>(
            $"""
            SELECT id FROM guild
            WHERE world = {player.World} AND greets AND NOT EXISTS (SELECT 1 FROM guild_greeted WHERE account = {player.Serial})
            """
        );
        if (
            Guild.Find(service, player.World, host) is not { } guild
            || !IsTheirs(guild)
            || GuildEntry.ObstacleTo(guild, player.Serial) != 0
        )
        {
            return;
        }

        service.Db.Execute($"INSERT INTO guild_greeted (account) VALUES ({player.Serial})");
        GuildEntry.File(guild, player.Serial, invited: true);
    }

    public static void AnswerSoon(LocalService service) => service.Clock.After(Hesitation, () => Answer(service));

    public static void CourtSoon(Guild guild) =>
        guild.Service.Clock.After(Minute, () => Court(guild.Service, guild.World, guild.Id));

    private static bool IsTheirs(Guild guild) => Residents.IsResident(guild.Service.Db, guild.Owner);

    private static void TakeIn(Guild guild, long account)
    {
        guild.Add(account);
        Residents.LookIn(guild.Service, account);
        GuildNotices.Send(guild, KQ_GuildCSAction.join, account, guild.Id, account);
    }

    private static void Answer(LocalService service)
    {
        var due = service.Db.Query(
            $"""
            SELECT application.account, application.guild, world FROM guild_application AS application
            JOIN guild ON id = application.guild
            JOIN guild_member AS owner ON owner.guild = id AND position = {Position.owner}
            JOIN resident ON resident.account = iif(invited, application.account, owner.account)
            WHERE at <= {service.Now - Hesitation} ORDER BY at
            """,
            row => (Account: row.Long("account"), Guild: Guild.Find(service, row.Int("world"), row.Int("guild"))!)
        );
        foreach (var (account, guild) in due.Where(one => GuildEntry.ObstacleTo(one.Guild, one.Account) == 0))
            TakeIn(guild, account);
    }

    /// <summary>Goes on by the minute. Of two such rounds for one guild, the later one ends.</summary>
    private static void Court(LocalService service, int world, int id)
    {
        if (Guild.Find(service, world, id) is not { Size: < SmallGuild } guild || IsTheirs(guild))
            return;

        var loners = service.Db.QueryColumn<long>(
            $"""
            SELECT serial FROM account JOIN resident ON account = serial
            WHERE world = {world} AND serial NOT IN (SELECT account FROM guild_member)
            """
        );
        if (
            loners.Count == 0
            || service.Db.Execute(
                $"UPDATE guild SET courted = {service.Now} WHERE id = {id} AND (courted IS NULL OR courted <= {service.Now - Minute})"
            ) == 0
        )
        {
            return;
        }

        CourtSoon(guild);
        var asking = service.Db.QueryColumn<long>(
            $"SELECT account FROM guild_application WHERE guild = {id} AND NOT invited"
        );
        if (guild.Recruiting.Type == KQ_GuildRecruitType.invite || guild.Size + asking.Count >= SmallGuild)
            return;

        long comer = loners
            .Except(asking)
            .OrderBy(_ => LocalRandom.Range(0, int.MaxValue))
            .FirstOrDefault(one => GuildEntry.HasLevelFor(guild, one) && GuildEntry.ObstacleTo(guild, one) == 0);
        if (comer != 0 && guild.Recruiting.Type == KQ_GuildRecruitType.freedom)
        {
            TakeIn(guild, comer);
        }
        else if (comer != 0)
        {
            Residents.LookIn(service, comer);
            GuildEntry.File(guild, comer, invited: false);
        }
    }

    // A timer does not outlive the service.
    [EventListener]
    private static void CatchUp(AccountLoggedIn login)
    {
        Answer(login.Service);
        AnswerSoon(login.Service);
        if (Guild.FindByMember(login.Service, login.Account.Serial) is { } guild)
            CourtSoon(guild);
    }

    [EventListener]
    private static void Earn(DailyReset reset)
    {
        Answer(reset.Service);
        var earners = reset.Service.Db.Query(
            $"UPDATE guild_member SET honour = honour + {HonourADay} WHERE account IN (SELECT account FROM resident) RETURNING *",
            row => (Guild: row.Int("guild"), Account: row.Long("account"))
        );
        foreach (var members in earners.GroupBy(one => one.Guild, one => one.Account))
            Guild.FindByMember(reset.Service, members.First())!.AddOwnHonour(HonourADay * members.Count());
    }

    [ResidentMigration("guilds")]
    private static void Settle(LocalService service, int world)
    {
        var free = new Queue<long>(
            Residents
                .Of(service, world)
                .Select(hero => hero.Account)
                .Where(
                    (account, place) => (place + 1) % LonerEvery != 0 && Guild.FindByMember(service, account) == null
                )
        );
        foreach (var row in service.Tables.Rows<ResidentGuildRow>().TakeWhile(row => row.Size <= free.Count))
        {
            long[] members = [.. Enumerable.Range(0, row.Size).Select(_ => free.Dequeue())];
            string name = Residents.FreeName(row.Name, one => Guild.FindByName(service, world, one) != null);
            var guild = Guild.Found(
                service,
                Account.FindById(service.Db, members[0])!,
                name,
                row.Symbol,
                new(row.Region, (KQ_GuildRecruitType)row.Type, row.Level)
            );
            foreach (var (place, member) in members.Index())
            {
                if (place > 0)
                    guild.Add(member, Offices.ElementAtOrDefault(place));
                guild.AddHonour(member, row.Honour * 2 * (row.Size - place) / (row.Size + 1));
            }

            Furnish(Guild.Find(service, world, guild.Id)!, row, members);
        }
    }

    private static void Furnish(Guild guild, ResidentGuildRow row, long[] members)
    {
        var (service, points) = (guild.Service, guild.Points);
        var skills = KQ_GuildChartDataMgr
            .m_dicGuildSkillDATA.Values.Where(skill => skill.a_eSkillType == KQ_GuildSkillType.Manual)
            .ToList();
        foreach (var (place, skill) in skills.Index())
        {
            int level = Math.Clamp(guild.Points / skills.Count / skill.a_iNeedSkillPoint - place, 0, skill.a_iMaxlevel);
            points -= level * skill.a_iNeedSkillPoint;
            service.Db.Execute(
                $"INSERT INTO guild_skill (guild, kind, level) VALUES ({guild.Id}, {skill.a_iID}, {level})"
            );
        }

        // What residents write is a text's key, so that each reads it in his own language.
        string motto = $"text_key_resident_guild_{row.Id}";
        service.Db.Execute(
            $"""
            UPDATE guild SET points = {points}, description = {motto}, greets = {row.Greets} WHERE id = {guild.Id}
            """
        );
        if (row.DaysAway > 0)
            Residents.KeepAway(service, members[0], TimeSpan.FromDays(row.DaysAway));
        foreach (
            var post in service
                .Tables.Rows<ResidentPostRow>()
                .Where(post => post.Guild == row.Id)
                .OrderBy(post => -post.HoursAgo)
        )
        {
            string key = $"text_key_resident_post_{post.Id}";
            GuildBoard.Post(
                guild,
                members[post.Writer],
                post.Pinned != 0,
                key,
                $"{key}_body",
                service.Now.AddHours(-post.HoursAgo)
            );
        }
    }
}
