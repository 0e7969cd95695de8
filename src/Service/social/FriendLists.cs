namespace Orvane.Service;

/// <summary>Answers the calls that list friends and other players, and those that show a player's profile.</summary>
internal static class FriendLists
{
    private const int MaxRecommendations = 5;

    /// <summary>Loads the player's friends, and marks all new friendships as seen.</summary>
    [Answers(KQ_API.kq_load_friend_game)]
    public static Reply LoadFriends(WebCall call)
    {
        call.Db.Execute($"UPDATE friend SET is_news = 0 WHERE account = {Account.GetForRead(call).Serial} AND is_news");
        return LoadGoldReceivers(call);
    }

    [Answers(KQ_API.kq_load_sendgold_targets)]
    public static Reply LoadGoldReceivers(WebCall call)
    {
        long own = Account.GetForRead(call).Serial;
        return Reply.CreateWithoutResult().AddTable(FriendRows(call, own, Friends.GetFriends(call.Db, own)));
    }

    [Answers(KQ_API.kq_friendcharlist)]
    [Answers(KQ_API.kq_load_sendgold_target_info)]
    public static Reply LoadHeroes(WebCall call)
    {
        long own = Account.GetForRead(call).Serial;
        var players = (KQ_FriendListRequestType)call.Byte("btType") switch
        {
            KQ_FriendListRequestType.basic => Friends.GetFriends(call.Db, own),
            KQ_FriendListRequestType.req => ReceivedRequests(call.Db, own),
            KQ_FriendListRequestType.ack => SentRequests(call.Db, own),
            _ => [],
        };
        return HeroesOf(call, "Friend No", players);
    }

    /// <summary>Loads received requests, recommended players and sent requests, in this order.</summary>
    [Answers(KQ_API.kq_load_friend_invite)]
    public static Reply LoadRequests(WebCall call)
    {
        long own = Account.GetForRead(call).Serial;
        var received = ReceivedRequests(call.Db, own);
        var sent = SentRequests(call.Db, own);
        var recommended = PlayersByLevelDifference(call, own)
            .Except([own, .. received, .. sent, .. Friends.GetFriends(call.Db, own)])
            .Take(MaxRecommendations);
        return Reply
            .CreateWithoutResult()
            .AddTable(FriendRows(call, own, received))
            .AddTable(recommended.Select(account => SearchResultRow(call, Account.FindById(call.Db, account))))
            .AddTable(FriendRows(call, own, sent));
    }

    /// <summary>Loads what the friend button announces: received requests and new friendships.</summary>
    [Answers(KQ_API.kq_beforehand_load_firend)]
    public static Reply LoadNews(WebCall call)
    {
        long own = Account.GetForRead(call).Serial;
        var newFriends = call.Db.QueryColumn<long>($"SELECT other FROM friend WHERE account = {own} AND is_news");
        return Reply
            .CreateWithoutResult()
            .AddTable(FriendRows(call, own, ReceivedRequests(call.Db, own)))
            .AddTable()
            .AddTable(FriendRows(call, own, newFriends));
    }

    [Answers(KQ_API.kq_friendfind)]
    [Answers(KQ_API.kq_load_sendgold_target_search)]
    public static Reply FindByName(WebCall call)
    {
        Account.GetCaller(call);
        return Reply
            .CreateWithoutResult()
            .AddTable(SearchResultRow(call, Account.FindByNickname(call.Db, call.Text("strName"), call.World)));
    }

    /// <summary>Does nothing: the client can make this call, but none of its screens does.</summary>
    [Answers(KQ_API.kq_friend_raid)]
    public static Reply ReportRaidWithFriend(WebCall call)
    {
        Account.GetForRead(call);
        return new Reply();
    }

    [Answers(KQ_API.kq_frienddetailinfo)]
    public static Reply LoadProfile(WebCall call) => ProfileOf(call, call.Long("lFriendNo"));

    /// <summary>
    /// Lists class and experience of the players' heroes. Players without a hero get a row too, because the client
    /// shows no guild list for which it receives an empty table.
    /// </summary>
    /// <param name="accountColumn">Name of the column for the account number.</param>
    public static Reply HeroesOf(WebCall call, string accountColumn, List<long> players) =>
        Reply
            .CreateWithoutResult()
            .AddTable(
                players.Select(player =>
                {
                    var hero = Hero.FindCurrent(call.Service, player)
                        ?? Hero.GetAll(call.Service, player).FirstOrDefault();
                    return new ReplyRow
                    {
                        [accountColumn] = player,
                        ["Exp"] = hero?.Experience ?? 0,
                        ["Class ID"] = ClassOf(hero),
                    };
                })
            );

    /// <summary>Returns the profile of another player's current hero. Both players must be in the same world.</summary>
    public static Reply ProfileOf(WebCall call, long account)
    {
        int ownWorld = Account.GetCaller(call).World;
        var player = Account.FindById(call.Db, account);
        Refusal.ThrowUnless(player != null && player.World == ownWorld);
        var hero = Hero.FindCurrent(call.Service, account) ?? throw new Refusal();
        return AddProfile(Reply.CreateWithoutResult(), hero);
    }

    /// <summary>
    /// Adds to a reply all that a client needs to show the hero of another player, in five tables: the hero, equipped
    /// gear, equipped and passive skills, costumes, and ancient sets (collections that raise stats).
    /// </summary>
    public static Reply AddProfile(Reply reply, Hero hero)
    {
        var record = hero.Record;
        var guild = Guilds.BadgeOf(hero.Service.Db, hero.Account);
        var summary = new ReplyRow
        {
            ["Result"] = 0,
            ["EXP"] = hero.Experience,
            ["CLASS ID"] = ClassOf(hero),
            ["Guild Name"] = guild.Name,
            ["Guild Symbol"] = guild.Symbol,
            ["Gear Set"] = record.a_eGearSetID,
        };
        var gear = record.a_vITEMs.OfType<KQ_GearItem>().Where(item => record.IsEquipped(item, record.a_eGearSetID));

        // Passive skills are never equipped, but the stats in the profile depend on them.
        var skills = record.a_dicSKILLs.Values.Where(skill => record.IsEquippedSkills(skill) || WorksUnequipped(skill));
        var ancientSets = record.a_dicAncientForce.Values.Select(force => new ReplyRow
        {
            ["SetGroupID"] = force.a_iSetGroupID,
            ["Applying"] = force.a_bApplying,
            ["Liberate"] = force.a_bLiberate,
        });
        return reply
            .AddTable(summary)
            .AddTable(gear.Select(RowOf))
            .AddTable(skills.Select(RowOf))
            .AddTable(Costumes.RowsForOthers(hero))
            .AddTable(ancientSets);
    }

    /// <summary>
    /// Creates the row that describes an equipped item of another player. It always has the same columns for options,
    /// the random bonuses of an item, with zeros where the item has no more of them.
    /// </summary>
    internal static ReplyRow RowOf(KQ_GearItem item)
    {
        var row = new ReplyRow
        {
            ["ITEM ID"] = item.a_vItemData!.a_iID,
            ["ITEM GRADE"] = item.a_eGrade,
            ["ITEM LEVEL"] = item.a_iUpgrade,
            ["Reinforce"] = item.a_iReinforce,
            ["Transcendence"] = item.a_iTranscendence,
        };
        for (int index = 0; index < KQ_AccountCtrl.OptionColumns; index++)
        {
            var option = item.a_dicItemOptions.Values.ElementAtOrDefault(index);
            row[$"OPTION {index + 1}"] = option?.a_vItemOptionData?.a_iID ?? 0;
            row[$"OPTION RATE {index + 1}"] = option?.a_fOptionRating ?? 0;
        }

        return row;
    }

    private static ReplyRow RowOf(KQ_CharSkillBase skill)
    {
        var row = new ReplyRow { ["SKILL ID"] = skill.a_vCharSkillData!.a_iID };
        for (int index = 0; index < KQ_AccountCtrl.LevelColumns; index++)
            row[$"SKILL LEVEL {index}"] = skill.a_iSkillLevel?.ElementAtOrDefault(index) ?? 0;
        return row;
    }

    private static bool WorksUnequipped(KQ_CharSkillBase skill)
    {
        bool isLearnedPassive = skill is { a_IsLearning: true, a_vCharSkillData.a_eType: KQ_SkillType.passive };
        return isLearnedPassive || skill.GetSkillGROUP() == KQ_SkillGroup.Basic;
    }

    private static KQ_ClassType ClassOf(Hero? hero) => hero == null ? KQ_ClassType.none : (KQ_ClassType)hero.ClassId;

    private static List<long> ReceivedRequests(Database db, long account) =>
        db.QueryColumn<long>($"SELECT account FROM friend_request WHERE other = {account} ORDER BY at DESC");

    private static List<long> SentRequests(Database db, long account) =>
        db.QueryColumn<long>($"SELECT other FROM friend_request WHERE account = {account} ORDER BY at DESC");

    /// <summary>
    /// Returns all players of the world, those closest to the player's level first, then those who logged in last.
    /// </summary>
    private static IEnumerable<long> PlayersByLevelDifference(WebCall call, long account)
    {
        int ownLevel = Hero.FindCurrent(call.Service, account)?.Level ?? 1;
        var players = call.Db.Query(
            $"""
            SELECT account, exp FROM character JOIN account ON account.serial = account AND account.slot = character.slot
            WHERE world = {call.World} AND nickname IS NOT NULL ORDER BY last_login DESC
            """,
            row => (Account: row.Long("account"), Level: KQ_LevelData.LevelOf(row.Long("exp")))
        );
        return players.OrderBy(player => Math.Abs(player.Level - ownLevel)).Select(player => player.Account);
    }

    private static List<ReplyRow> FriendRows(WebCall call, long own, List<long> players) =>
        players.ConvertAll(player => new ReplyRow
        {
            ["Friend ID"] = player,
            ["Friend Name"] = Account.FindById(call.Db, player)?.Nickname,
            ["Game DB"] = call.World,
            ["Login Date"] = Presence.SecondsSinceOnline(call.Service, player),
            ["Heart Date"] = SecondsSincePointsSent(call, own, player),
        });

    /// <summary>
    /// Returns the time since friendship points were last sent. If that never happened, they can be sent at once.
    /// </summary>
    private static int SecondsSincePointsSent(WebCall call, long sender, long receiver) =>
        call.Db.QueryScalar<int?>(
            $"""
            SELECT max(0, unixepoch({call.Now}) - unixepoch(point_sent)) FROM friend WHERE (account, other) = ({sender}, {receiver})
            """
        ) ?? KQ_FriendRequestResponse.SecondsBetweenPoints;

    /// <summary>
    /// Creates the row that describes a player whom the client has searched for or recommends. Despite its name, "Login
    /// Date" has the seconds since the player was last online.
    /// </summary>
    private static ReplyRow SearchResultRow(WebCall call, Account? account)
    {
        // The client reads account number 0 as "no such player".
        if (account == null)
            return new ReplyRow { ["Account No"] = 0 };

        var hero = Hero.FindCurrent(call.Service, account.Serial);
        return new ReplyRow
        {
            ["Account No"] = account.Serial,
            ["Nick Name"] = account.Nickname,
            ["Game DB"] = account.World,
            ["EXP"] = hero?.Experience ?? 0,
            ["Class ID"] = ClassOf(hero),
            ["Login Date"] = Presence.SecondsSinceOnline(call.Service, account.Serial),
        };
    }
}
