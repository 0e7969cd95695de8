using static Orvane.Game.KQ_GuildBasicType;
using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Service;

/// <summary>The ways into a guild: founding it, walking in, asking and being invited.</summary>
internal static class GuildEntry
{
    private const int MostRequests = 5;
    private const int NoGuild = -1102,
        InAGuild = -1103,
        NothingPending = -1104,
        NoRight = -110;
    private const int Full = -103,
        Unfit = -105,
        AskedBefore = -106,
        Waiting = -107;

    [Answers(KQ_API.kq_guild_create)]
    public static Reply Found(WebCall call)
    {
        const int noGold = -2,
            waiting = -3,
            nameTaken = -102,
            badName = -103,
            tooEarly = -104;
        var (founder, name, symbol) = (
            Account.GetForUpdate(call),
            UnicodeNormalization.Compose(call.Text("strName").Trim()),
            call.Int("iSymbol")
        );
        var recruiting = new Recruiting(
            call.Int("iRegion"),
            (KQ_GuildRecruitType)call.Byte("btRecruitType"),
            call.Byte("btRecruitLevel")
        );
        Refusal.ThrowUnless(Guild.FindByMember(call.Service, founder.Serial) == null, InAGuild);
        Refusal.ThrowUnless(Guilds.SecondsWaited(call.Service, founder.Serial) == 0, waiting);
        Refusal.ThrowUnless(StageRecords.HasCleared(call.Db, founder.Serial, Basic(TryCreateRequireStage)), tooEarly);
        Refusal.ThrowUnless(
            name.Length >= Basic(GuildNameMinLen) && name.Length <= Basic(GuildNameMaxlen) && !Names.HasUnseen(name),
            badName
        );
        Refusal.ThrowUnless(Guild.FindByName(call.Service, call.World, name) == null, nameTaken);
        Refusal.ThrowUnless(
            recruiting.IsListed && m_dicSymbolDATA.All(part => PlaceInSymbol(symbol, part.Key) < part.Value.Count)
        );

        var ledger = call.LedgerOf(founder.Serial);
        ledger.Charge(KQ_ResourceType.gold, Basic(CreatePrice), noGold);
        ResidentGuilds.CourtSoon(Guild.Found(call.Service, founder, name, symbol, recruiting));
        return new Reply().AddTable(ledger.ChangedResources);
    }

    [Answers(KQ_API.kq_guild_save_invite)]
    public static Reply Apply(WebCall call)
    {
        long own = Account.GetCallerForUpdate(call).Serial,
            player = call.Long("lAccNo");
        var guild = Guild.Find(call.Service, call.World, call.Int("iGuildNo")) ?? throw new Refusal(NoGuild);
        bool? invited = call.Db.QueryScalar<bool?>(
            $"SELECT invited FROM guild_application WHERE (account, guild) = ({player}, {guild.Id})"
        );
        bool joins = (GuildInviteAction)call.Byte("btAction") switch
        {
            GuildInviteAction.Refuse => Withdraw(guild, own, player, invited),
            GuildInviteAction.Ask when player == own => Ask(guild, own, invited),
            GuildInviteAction.Invite => Invite(guild, own, player, invited),
            GuildInviteAction.Accept => Accept(guild, own, player, invited),
            _ => throw new Refusal(NoRight),
        };
        if (joins)
        {
            guild.Add(player);
            GuildNotices.Hold(own, guild, KQ_GuildCSAction.join, player, guild.Id, player);
        }

        return new Reply().AddTable(new ReplyRow { ["Status"] = joins });
    }

    /// <summary>Why the player can't be taken in now, whatever his level; 0 if he can.</summary>
    public static int ObstacleTo(Guild guild, long player) =>
        Guild.FindByMember(guild.Service, player) != null ? InAGuild
        : Guilds.SecondsWaited(guild.Service, player) > 0 ? Waiting
        : !guild.HasRoom ? Full
        : StageRecords.HasCleared(guild.Service.Db, player, Basic(TryJoinRequireStage)) ? 0
        : Unfit;

    public static bool HasLevelFor(Guild guild, long player) =>
        Hero.FindCurrent(guild.Service, player)?.Level >= LevelAt(guild.Recruiting.Level);

    public static void File(Guild guild, long player, bool invited)
    {
        guild.Service.Db.Execute(
            $"""
            INSERT OR IGNORE INTO guild_application (account, guild, invited, at)
            VALUES ({player}, {guild.Id}, {invited}, {guild.Service.Now})
            """
        );
        if (!invited)
            GuildNotices.TellOfRequests(guild);
    }

    /// <summary>Ends a player's requests and invitations: that of one guild, or all.</summary>
    public static void Strike(LocalService service, long player, int world, int? only = null)
    {
        var ended = service.Db.Query(
            $"DELETE FROM guild_application WHERE account = {player} AND guild = coalesce({only}, guild) RETURNING guild, invited",
            row => (Guild: row.Int("guild"), IsRequest: !row.Flag("invited"))
        );
        foreach (var (guild, _) in ended.Where(one => one.IsRequest))
            GuildNotices.TellOfRequests(Guild.Find(service, world, guild)!);
    }

    private static void RequireOpenDoor(Guild guild, long player)
    {
        int obstacle = ObstacleTo(guild, player);
        Refusal.ThrowUnless(obstacle == 0, obstacle);
    }

    private static bool Withdraw(Guild guild, long own, long player, bool? invited)
    {
        Refusal.ThrowUnless(player == own || guild.Allows(own, KQ_GuildAuthorityType.AccpetOrRefuse), NoRight);
        Refusal.ThrowUnless(player == own ? invited != null : invited == false, NothingPending);
        Strike(guild.Service, player, guild.World, guild.Id);
        return false;
    }

    private static bool Ask(Guild guild, long own, bool? invited)
    {
        RequireOpenDoor(guild, own);
        if (invited == true)
            return true;

        Refusal.ThrowUnless(guild.Recruiting.Type != KQ_GuildRecruitType.invite && HasLevelFor(guild, own), Unfit);
        if (guild.Recruiting.Type == KQ_GuildRecruitType.freedom)
            return true;

        int pending = guild.Service.Db.QueryScalar<int>(
            $"SELECT count(*) FROM guild_application WHERE account = {own} AND NOT invited"
        );
        Refusal.ThrowUnless(invited == null && pending < MostRequests, AskedBefore);
        File(guild, own, invited: false);
        ResidentGuilds.AnswerSoon(guild.Service);
        return false;
    }

    // A friend who still has to wait may be invited: the refusal would be worded as the inviter's own wait.
    private static bool Invite(Guild guild, long own, long friend, bool? invited)
    {
        Refusal.ThrowUnless(
            guild.PositionOf(own) != null && Friends.AreFriends(guild.Service.Db, own, friend),
            NoRight
        );
        int obstacle = ObstacleTo(guild, friend);
        Refusal.ThrowUnless(obstacle is 0 or Waiting, obstacle);
        if (invited == false)
            return true;

        Refusal.ThrowUnless(HasLevelFor(guild, friend), Unfit);
        Refusal.ThrowUnless(invited == null, AskedBefore);
        File(guild, friend, invited: true);
        GuildNotices.TellOfInvitation(guild, friend);
        ResidentGuilds.AnswerSoon(guild.Service);
        return false;
    }

    private static bool Accept(Guild guild, long own, long player, bool? invited)
    {
        Refusal.ThrowUnless(player == own || guild.Allows(own, KQ_GuildAuthorityType.AccpetOrRefuse), NoRight);
        Refusal.ThrowUnless(invited == (player == own), NothingPending);
        RequireOpenDoor(guild, player);
        return true;
    }
}
