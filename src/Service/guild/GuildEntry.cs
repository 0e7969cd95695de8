using static Orvane.Game.KQ_GuildBasicType;
using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Service;

/// <summary>Web calls with which players get into a guild: creating one, requests to join, and invitations.</summary>
internal static class GuildEntry
{
    private const int MaxRequests = 5;
    private const int NoError = 0;

    /// <summary>What a guild has stored about a player who is not a member.</summary>
    private enum Application
    {
        None,

        /// <summary>The player has asked to join.</summary>
        Request,

        /// <summary>A member has invited the player.</summary>
        Invitation,
    }

    /// <summary>
    /// Creates a guild for gold. The player must have cleared a certain stage, and must not have left another guild a
    /// short time ago.
    /// </summary>
    [Answers(KQ_API.kq_guild_create)]
    public static Reply CreateGuild(WebCall call)
    {
        var founder = Account.GetForUpdate(call);
        string name = UnicodeNormalization.Compose(call.Text("strName").Trim());
        int symbol = call.Int("iSymbol");
        var recruiting = new Recruiting(
            call.Int("iRegion"),
            (KQ_GuildRecruitType)call.Byte("btRecruitType"),
            call.Byte("btRecruitLevel")
        );

        RefuseUnlessCanCreate(founder, call.Service);
        RefuseUnlessValidName(name, call);
        Refusal.ThrowUnless(recruiting.IsValid && IsValidSymbol(symbol));

        // "Basic" reads a number from the table with the basic rules of guilds.
        int price = Basic(CreatePrice);
        var ledger = call.LedgerOf(founder.Serial);
        ledger.Charge(KQ_ResourceType.gold, price, GuildErrorCode.NotEnoughGold);
        var guild = Guild.Create(call.Service, founder, name, symbol, recruiting);

        // A simulated player joins soon, so that the founder is not alone.
        ResidentGuilds.ScheduleNewMember(guild);
        return new Reply().AddTable(ledger.ChangedResources);
    }

    private static void RefuseUnlessCanCreate(Account founder, LocalService service)
    {
        bool isInGuild = Guild.FindByMember(service, founder.Serial) != null;
        Refusal.ThrowUnless(!isInGuild, GuildErrorCode.AlreadyInGuild);
        Refusal.ThrowUnless(!Guilds.MustWaitToJoin(service, founder.Serial), GuildErrorCode.MustWaitToCreate);
        bool hasClearedStage = StageRecords.HasCleared(service.Db, founder.Serial, Basic(TryCreateRequireStage));
        Refusal.ThrowUnless(hasClearedStage, GuildErrorCode.StageNotCleared);
    }

    private static void RefuseUnlessValidName(string name, WebCall call)
    {
        bool hasValidLength = name.Length >= Basic(GuildNameMinLen) && name.Length <= Basic(GuildNameMaxlen);
        Refusal.ThrowUnless(hasValidLength && !Names.HasInvisibleLetters(name), GuildErrorCode.InvalidName);
        Refusal.ThrowUnless(Guild.FindByName(call.Service, call.World, name) == null, GuildErrorCode.NameIsTaken);
    }

    /// <summary>
    /// Handles all that can be done with an application, which is a player's request to join a guild or the guild's
    /// invitation: making, accepting and declining it. The reply says whether the player is a member now.
    /// </summary>
    [Answers(KQ_API.kq_guild_save_invite)]
    public static Reply ChangeApplication(WebCall call)
    {
        long caller = Account.GetCallerForUpdate(call).Serial;
        long player = call.Long("lAccNo");
        var guild = Guild.Find(call.Service, call.World, call.Int("iGuildNo"))
            ?? throw new Refusal(GuildErrorCode.NoSuchGuild);
        var application = FindApplication(guild, player);

        // A player becomes a member as soon as both sides agree. A guild that is open to everybody agrees to a request
        // at once.
        bool becomesMember = (GuildInviteAction)call.Byte("btAction") switch
        {
            GuildInviteAction.Refuse => Decline(guild, caller, player, application),
            GuildInviteAction.Ask when player == caller => RequestToJoin(guild, caller, application),
            GuildInviteAction.Invite => Invite(guild, caller, player, application),
            GuildInviteAction.Accept => Accept(guild, caller, player, application),
            _ => throw new Refusal(GuildErrorCode.NotAllowed),
        };
        if (becomesMember)
            Admit(guild, caller, player);
        return new Reply().AddTable(new ReplyRow { ["Status"] = becomesMember });
    }

    /// <summary>Makes a player a member of the guild, and tells all members.</summary>
    private static void Admit(Guild guild, long caller, long player)
    {
        guild.AddMember(player);
        GuildNotices.SendAfterReply(
            caller,
            guild,
            KQ_GuildCSAction.join,
            target: player,
            value: guild.Id,
            namedAccount: player
        );
    }

    /// <summary>
    /// Returns the error code of the reason why a player cannot join the guild now, or 0 if they can. The level that
    /// the guild asks for is not checked.
    /// </summary>
    public static int GetJoinError(Guild guild, long player)
    {
        if (Guild.FindByMember(guild.Service, player) != null)
            return GuildErrorCode.AlreadyInGuild;
        if (Guilds.MustWaitToJoin(guild.Service, player))
            return GuildErrorCode.MustWaitToJoin;
        if (!guild.HasFreePlace)
            return GuildErrorCode.GuildIsFull;

        bool hasClearedStage = StageRecords.HasCleared(guild.Service.Db, player, Basic(TryJoinRequireStage));
        return hasClearedStage ? NoError : GuildErrorCode.RequirementsNotMet;
    }

    public static bool CanJoin(Guild guild, long player) => GetJoinError(guild, player) == NoError;

    /// <summary>True if the player's current hero has the level that the guild asks for.</summary>
    public static bool HasRequiredLevel(Guild guild, long player) =>
        Hero.FindCurrent(guild.Service, player)?.Level >= RequiredLevelAt(guild.Recruiting.Level);

    /// <summary>Stores that a player has asked to join the guild.</summary>
    public static void AddRequest(Guild guild, long player)
    {
        AddApplication(guild, player, isInvitation: false);
        GuildNotices.SendRequestCount(guild);
    }

    /// <summary>Stores that a player is invited to the guild.</summary>
    public static void AddInvitation(Guild guild, long player) => AddApplication(guild, player, isInvitation: true);

    /// <summary>
    /// Deletes a player's requests and invitations, and tells the guilds how many requests they have now.
    /// </summary>
    /// <param name="onlyGuild">Deletes only those of one guild. If this is null, all are deleted.</param>
    public static void DeleteApplications(LocalService service, long player, int world, int? onlyGuild = null)
    {
        var deletedApplications = service.Db.Query(
            $"DELETE FROM guild_application WHERE account = {player} AND guild = coalesce({onlyGuild}, guild) RETURNING guild, invited",
            row => (GuildId: row.Int("guild"), IsInvitation: row.Flag("invited"))
        );
        foreach (var (guildId, isInvitation) in deletedApplications)
        {
            if (!isInvitation)
                GuildNotices.SendRequestCount(Guild.Find(service, world, guildId)!);
        }
    }

    private static void AddApplication(Guild guild, long player, bool isInvitation) =>
        guild.Service.Db.Execute(
            $"""
            INSERT OR IGNORE INTO guild_application (account, guild, invited, at)
            VALUES ({player}, {guild.Id}, {isInvitation}, {guild.Service.Now})
            """
        );

    private static Application FindApplication(Guild guild, long player)
    {
        bool? isInvitation = guild.Service.Db.QueryScalar<bool?>(
            $"SELECT invited FROM guild_application WHERE (account, guild) = ({player}, {guild.Id})"
        );
        if (isInvitation == null)
            return Application.None;
        return isInvitation.Value ? Application.Invitation : Application.Request;
    }

    private static void RefuseUnlessCanJoin(Guild guild, long player)
    {
        int error = GetJoinError(guild, player);
        Refusal.ThrowUnless(error == NoError, error);
    }

    /// <summary>
    /// Refuses an invitation that the player could not accept. A player who has just left another guild must wait to
    /// join, but can already be invited.
    /// </summary>
    private static void RefuseUnlessInvitable(Guild guild, long player)
    {
        int error = GetJoinError(guild, player);
        Refusal.ThrowUnless(error is NoError or GuildErrorCode.MustWaitToJoin, error);
    }

    /// <summary>
    /// Deletes a request or invitation. Players can withdraw their own request and decline an invitation. Members with
    /// the right to do so can decline the request of another player. Always returns false, because nobody joins.
    /// </summary>
    private static bool Decline(Guild guild, long caller, long player, Application application)
    {
        bool isOwnApplication = player == caller;
        bool isAllowed = isOwnApplication || guild.Allows(caller, KQ_GuildAuthorityType.AccpetOrRefuse);
        Refusal.ThrowUnless(isAllowed, GuildErrorCode.NotAllowed);
        bool exists = isOwnApplication ? application != Application.None : application == Application.Request;
        Refusal.ThrowUnless(exists, GuildErrorCode.NoLongerExists);

        DeleteApplications(guild.Service, player, guild.World, onlyGuild: guild.Id);
        return false;
    }

    /// <summary>
    /// Handles a player's request to join a guild. Returns true if the player can join at once, because the guild is
    /// open to everybody or has invited them. Otherwise stores the request, which the guild can accept later.
    /// </summary>
    /// <param name="application">What the guild has already stored about the player.</param>
    private static bool RequestToJoin(Guild guild, long player, Application application)
    {
        RefuseUnlessCanJoin(guild, player);
        if (application == Application.Invitation)
            return true;

        bool acceptsRequests = guild.Recruiting.Type != KQ_GuildRecruitType.invite;
        Refusal.ThrowUnless(acceptsRequests && HasRequiredLevel(guild, player), GuildErrorCode.RequirementsNotMet);
        bool isOpenToEverybody = guild.Recruiting.Type == KQ_GuildRecruitType.freedom;
        if (isOpenToEverybody)
            return true;

        int requestCount = guild.Service.Db.QueryScalar<int>(
            $"SELECT count(*) FROM guild_application WHERE account = {player} AND NOT invited"
        );
        bool isNew = application == Application.None;
        Refusal.ThrowUnless(isNew && requestCount < MaxRequests, GuildErrorCode.AlreadyApplied);
        AddRequest(guild, player);

        // If a simulated player owns the guild, they answer soon.
        ResidentGuilds.ScheduleAnswers(guild.Service);
        return false;
    }

    /// <summary>True if the tables have all parts of a guild's symbol, such as its mark and its colour.</summary>
    private static bool IsValidSymbol(int symbol) =>
        m_dicSymbolDATA.All(part => SymbolPartIndex(symbol, part.Key) < part.Value.Count);

    /// <summary>
    /// Invites a friend of a member. Returns true if the friend can join at once, because they have asked for it
    /// before.
    /// </summary>
    /// <param name="application">What the guild has already stored about the friend.</param>
    private static bool Invite(Guild guild, long member, long friend, Application application)
    {
        bool isAllowed = guild.PositionOf(member) != null && Friends.AreFriends(guild.Service.Db, member, friend);
        Refusal.ThrowUnless(isAllowed, GuildErrorCode.NotAllowed);
        RefuseUnlessInvitable(guild, friend);

        // A friend who has asked to join can do so at once, and never has to wait after leaving another guild: during
        // that wait, nobody can ask, and joining that guild would have deleted an earlier request.
        bool hasAskedToJoin = application == Application.Request;
        if (hasAskedToJoin)
            return true;

        Refusal.ThrowUnless(HasRequiredLevel(guild, friend), GuildErrorCode.RequirementsNotMet);
        Refusal.ThrowUnless(application == Application.None, GuildErrorCode.AlreadyApplied);
        AddInvitation(guild, friend);
        GuildNotices.SendInvitation(guild, friend);

        // If the friend is a simulated player, they answer soon.
        ResidentGuilds.ScheduleAnswers(guild.Service);
        return false;
    }

    /// <summary>
    /// Accepts the own invitation, or the request of another player. Always returns true, because the player joins.
    /// </summary>
    private static bool Accept(Guild guild, long caller, long player, Application application)
    {
        bool isOwnInvitation = player == caller;
        bool isAllowed = isOwnInvitation || guild.Allows(caller, KQ_GuildAuthorityType.AccpetOrRefuse);
        Refusal.ThrowUnless(isAllowed, GuildErrorCode.NotAllowed);
        var expectedApplication = isOwnInvitation ? Application.Invitation : Application.Request;
        Refusal.ThrowUnless(application == expectedApplication, GuildErrorCode.NoLongerExists);
        RefuseUnlessCanJoin(guild, player);
        return true;
    }
}
