using Position = Orvane.Game.KQ_GuildMemberPositionType;

namespace Orvane.Service;

/// <summary>A guild of residents, with which each world begins.</summary>
/// <param name="Honour">Average honour of its members.</param>
/// <param name="DaysAway">How many days ago its owner has last played. 0 if the owner plays like all residents.</param>
/// <param name="Greets">1 for the guild that invites each new player.</param>
[ServiceTable("resident_guild")]
public sealed record ResidentGuildRow(
    int Id,
    string Name,
    int Size,
    int Honour,
    int Symbol,
    byte Region,
    KQ_GuildRecruitType Type,
    byte Level,
    int DaysAway,
    byte Greets
);

/// <summary>A post on the notice board of a residents' guild.</summary>
/// <param name="Writer">Index of the writer among the members. 0 is the owner.</param>
[ServiceTable("resident_post")]
public sealed record ResidentPostRow(int Id, int Guild, int Writer, byte Pinned, int HoursAgo);

/// <summary>
/// The guilds of residents. Their owners answer requests of players, and residents without a guild join the small
/// guilds of players.
/// </summary>
internal static class ResidentGuilds
{
    /// <summary>
    /// Every sixth resident stays without a guild, so that players find residents of all levels for their own.
    /// </summary>
    private const int ResidentsPerLoner = 6;
    private const int HonourPerDay = 2;

    /// <summary>Residents join the guilds of players until they have this many members.</summary>
    private const int SmallGuildSize = 5;

    private static readonly TimeSpan TimeToAnswer = TimeSpan.FromSeconds(30);
    private static readonly TimeSpan TimeBetweenNewMembers = TimeSpan.FromMinutes(1);

    // The positions of the first members. All others are normal members.
    private static readonly Position[] HighPositions = [Position.owner, Position.subowner, Position.elder];

    /// <summary>
    /// Invites a player to a guild of residents (simulated players), once for each account, as soon as the player can
    /// join. One guild in each world does this, and is marked in the column "greets".
    /// </summary>
    public static void InviteNewPlayer(LocalService service, Account player)
    {
        int guildId = service.Db.QueryScalar<int>(
            $"""
            SELECT id FROM guild
            WHERE world = {player.World} AND greets AND NOT EXISTS (SELECT 1 FROM guild_greeted WHERE account = {player.Serial})
            """
        );
        var guild = Guild.Find(service, player.World, guildId);
        if (guild == null || !IsOwnedByResident(guild) || !GuildEntry.CanJoin(guild, player.Serial))
            return;

        service.Db.Execute($"INSERT INTO guild_greeted (account) VALUES ({player.Serial})");
        GuildEntry.AddInvitation(guild, player.Serial);
    }

    /// <summary>Lets residents answer new requests and invitations after half a minute.</summary>
    public static void ScheduleAnswers(LocalService service) =>
        service.Clock.After(TimeToAnswer, () => AnswerApplications(service));

    /// <summary>Lets a resident ask to join a player's guild after a minute, if the guild is small.</summary>
    public static void ScheduleNewMember(Guild guild) =>
        guild.Service.Clock.After(TimeBetweenNewMembers, () => FindNewMember(guild.Service, guild.World, guild.Id));

    private static bool IsOwnedByResident(Guild guild) => Residents.IsResident(guild.Service.Db, guild.Owner);

    private static void AddMember(Guild guild, long account)
    {
        guild.AddMember(account);
        Residents.MarkAsSeenNow(guild.Service, account);
        GuildNotices.Send(guild, KQ_GuildCSAction.join, target: account, value: guild.Id, namedAccount: account);
    }

    /// <summary>
    /// Accepts everything that residents (simulated players) are asked, if it is half a minute old: requests to join
    /// their guilds, and invitations to the guilds of players.
    /// </summary>
    private static void AnswerApplications(LocalService service)
    {
        // An invitation is answered by the invited player, and a request by the guild's owner.
        var applications = service.Db.Query(
            $"""
            SELECT application.account, application.guild, guild.world,
                iif(application.invited, application.account, owner.account) AS answering_account
            FROM guild_application AS application
            JOIN guild ON guild.id = application.guild
            JOIN guild_member AS owner ON owner.guild = guild.id AND owner.position = {Position.owner}
            WHERE application.at <= {service.Now - TimeToAnswer} AND answering_account IN (SELECT account FROM resident)
            ORDER BY application.at
            """,
            row => (Account: row.Long("account"), Guild: Guild.Find(service, row.Int("world"), row.Int("guild"))!)
        );
        foreach (var (account, guild) in applications)
        {
            if (GuildEntry.CanJoin(guild, account))
                AddMember(guild, account);
        }
    }

    /// <summary>
    /// Lets a random resident (simulated player) join a small guild of players, or ask to join it. This repeats every
    /// minute until the guild has five members and requests.
    /// </summary>
    private static void FindNewMember(LocalService service, int world, int id)
    {
        var guild = Guild.Find(service, world, id);
        if (guild == null || guild.Size >= SmallGuildSize || IsOwnedByResident(guild))
            return;

        var loners = service.Db.QueryColumn<long>(
            $"""
            SELECT serial FROM account JOIN resident ON account = serial
            WHERE world = {world} AND serial NOT IN (SELECT account FROM guild_member)
            """
        );
        if (loners.Count == 0)
            return;

        // Each login of a member starts a timer for this method too. Only one of them may search in the same minute.
        if (!TryBeginSearch(guild))
            return;

        // Start the timer for the next search, even if nobody is found now.
        ScheduleNewMember(guild);
        long? newMember = DrawNewMember(guild, loners);
        if (newMember == null)
            return;

        bool isOpenToEverybody = guild.Recruiting.Type == KQ_GuildRecruitType.freedom;
        if (isOpenToEverybody)
            AddMember(guild, newMember.Value);
        else
            RequestToJoin(guild, newMember.Value);
    }

    /// <summary>
    /// Draws a resident who can join a guild of players. Returns null if there is none, or if the guild has enough
    /// members and requests.
    /// </summary>
    private static long? DrawNewMember(Guild guild, List<long> loners)
    {
        var requesters = guild.Service.Db.QueryColumn<long>(
            $"SELECT account FROM guild_application WHERE guild = {guild.Id} AND NOT invited"
        );
        bool acceptsRequests = guild.Recruiting.Type != KQ_GuildRecruitType.invite;
        if (!acceptsRequests || guild.Size + requesters.Count >= SmallGuildSize)
            return null;

        long newMember = loners
            .Except(requesters)
            .OrderBy(_ => LocalRandom.Range(0, int.MaxValue))
            .FirstOrDefault(account =>
                GuildEntry.HasRequiredLevel(guild, account) && GuildEntry.CanJoin(guild, account)
            );
        return newMember == default ? null : newMember;
    }

    private static void RequestToJoin(Guild guild, long resident)
    {
        Residents.MarkAsSeenNow(guild.Service, resident);
        GuildEntry.AddRequest(guild, resident);
    }

    /// <summary>
    /// Stores that a guild looks for a member now. Returns false if it has already done so less than a minute ago: if
    /// two timers run for the same guild, this ends the later one.
    /// </summary>
    private static bool TryBeginSearch(Guild guild)
    {
        var now = guild.Service.Now;
        int changedRows = guild.Service.Db.Execute(
            $"""
            UPDATE guild SET courted = {now}
            WHERE id = {guild.Id} AND (courted IS NULL OR courted <= {now - TimeBetweenNewMembers})
            """
        );
        return changedRows > 0;
    }

    /// <summary>Starts the timers again when a player logs in, because they are lost when the service ends.</summary>
    [EventListener]
    private static void RestartTimers(AccountLoggedIn login)
    {
        AnswerApplications(login.Service);
        ScheduleAnswers(login.Service);
        var guild = Guild.FindByMember(login.Service, login.Account.Serial);
        if (guild != null)
            ScheduleNewMember(guild);
    }

    /// <summary>Gives all residents (simulated players) and their guilds the honour that they earn each day.</summary>
    [EventListener]
    private static void AddDailyHonour(DailyReset reset)
    {
        // First let residents join the guilds that they have been asked to join, so that these get the honour too.
        AnswerApplications(reset.Service);
        int honour = HonourPerDay * reset.Days;
        var guildsOfMembers = reset.Service.Db.QueryColumn<int>(
            $"UPDATE guild_member SET honour = honour + {honour} WHERE account IN (SELECT account FROM resident) RETURNING guild"
        );
        foreach (var (guild, memberCount) in guildsOfMembers.CountBy(guild => guild))
            Guild.Find(reset.Service, guild)!.AddGuildHonour(honour * memberCount);
    }

    /// <summary>
    /// Creates the guilds of a new world, whose members are residents (simulated players). Some residents stay without
    /// a guild, so that players can find members for their own guilds.
    /// </summary>
    [ResidentMigration("guilds")]
    private static void CreateGuilds(LocalService service, int world)
    {
        var candidates = new Queue<long>(
            Residents
                .GetHeroes(service, world)
                .Select(hero => hero.Account)
                .Where((account, index) => !IsLoner(index) && Guild.FindByMember(service, account) == null)
        );
        foreach (var row in service.Tables.Rows<ResidentGuildRow>())
        {
            if (row.Size > candidates.Count)
                return;

            long[] members = [.. Enumerable.Range(0, row.Size).Select(_ => candidates.Dequeue())];
            CreateGuild(service, world, row, members);
        }

        static bool IsLoner(int residentIndex) => (residentIndex + 1) % ResidentsPerLoner == 0;
    }

    /// <summary>
    /// Gives the members of a new guild their positions and their honour. The owner is a member already.
    /// </summary>
    private static void AddMembers(Guild guild, ResidentGuildRow row, long[] members)
    {
        foreach (var (index, member) in members.Index())
        {
            // After the first few high positions, all others are normal members.
            bool isOwner = index == 0;
            if (!isOwner)
                guild.AddMember(member, HighPositions.ElementAtOrDefault(index));

            guild.AddHonour(member, HonourOf(index, row.Size, averageHonour: row.Honour));
        }
    }

    /// <summary>
    /// Returns the honour of a member of a new guild. It falls evenly, from almost twice the average for the owner to
    /// almost nothing for the last member.
    /// </summary>
    private static int HonourOf(int index, int guildSize, int averageHonour) =>
        averageHonour * 2 * (guildSize - index) / (guildSize + 1);

    /// <summary>
    /// Creates a guild of residents (simulated players) from its table row, with positions, honour, skills and posts.
    /// </summary>
    /// <param name="members">The accounts of the members. The first one is the owner.</param>
    private static void CreateGuild(LocalService service, int world, ResidentGuildRow row, long[] members)
    {
        var guild = Guild.Create(
            service,
            owner: Account.FindById(service.Db, members[0])!,
            name: Residents.ChooseFreeName(row.Name, name => Guild.FindByName(service, world, name) != null),
            row.Symbol,
            new Recruiting(row.Region, row.Type, row.Level)
        );
        AddMembers(guild, row, members);

        // The members have brought honour, and with it points. Read the guild again to spend them.
        guild = Guild.Find(service, world, guild.Id)!;
        int remainingPoints = BuySkills(guild);

        // Clients translate text keys, so that all players read the description in their own language.
        string description = $"text_key_resident_guild_{row.Id}";
        service.Db.Execute(
            $"""
            UPDATE guild SET points = {remainingPoints}, description = {description}, greets = {row.Greets}
            WHERE id = {guild.Id}
            """
        );

        // Some guilds have an owner who no longer plays. A player who joins can take them over.
        if (row.DaysAway > 0)
            Residents.SetTimeAway(service, members[0], TimeSpan.FromDays(row.DaysAway));
        AddPosts(guild, row, members);
    }

    /// <summary>
    /// Spends the points of a new guild about evenly on all skills that it can buy, and returns the remaining points.
    /// The first skills get higher levels, so that not all are equal.
    /// </summary>
    private static int BuySkills(Guild guild)
    {
        int remainingPoints = guild.Points;
        var skills = KQ_GuildChartDataMgr
            .m_dicGuildSkillDATA.Values.Where(skill => skill.a_eSkillType == KQ_GuildSkillType.Manual)
            .ToList();
        int pointsPerSkill = guild.Points / skills.Count;
        foreach (var (index, skill) in skills.Index())
        {
            int affordableLevel = pointsPerSkill / skill.a_iNeedSkillPoint;
            int level = Math.Clamp(affordableLevel - index, 0, skill.a_iMaxlevel);
            remainingPoints -= level * skill.a_iNeedSkillPoint;
            guild.Service.Db.Execute(
                $"INSERT INTO guild_skill (guild, kind, level) VALUES ({guild.Id}, {skill.a_iID}, {level})"
            );
        }

        return remainingPoints;
    }

    /// <summary>
    /// Adds the posts of residents (simulated players) to the notice board of their guild, the oldest first. The posts
    /// consist of text keys, which clients translate.
    /// </summary>
    private static void AddPosts(Guild guild, ResidentGuildRow row, long[] members)
    {
        var service = guild.Service;
        var posts = service
            .Tables.Rows<ResidentPostRow>()
            .Where(post => post.Guild == row.Id)
            .OrderByDescending(post => post.HoursAgo);
        foreach (var post in posts)
        {
            string titleKey = $"text_key_resident_post_{post.Id}";
            GuildBoard.AddPost(
                guild,
                writer: members[post.Writer],
                isPinned: post.Pinned != 0,
                title: titleKey,
                body: $"{titleKey}_body",
                at: service.Now.AddHours(-post.HoursAgo)
            );
        }
    }
}
