namespace Orvane.Service;

/// <summary>What one player may read of the others in his world.</summary>
internal static class FriendLists
{
    private const int Recommended = 5;
    private const int Never = KQ_FriendRequestResponse.SecondsBetweenPoints;
    private const int Places = 3;

    /// <summary>Who has looked at his list has seen who accepted him.</summary>
    [Answers(KQ_API.kq_load_friend_game)]
    public static Reply LoadFriends(WebCall call)
    {
        call.Db.Execute($"UPDATE friend SET is_news = 0 WHERE account = {Account.Of(call).Serial} AND is_news");
        return LoadReceivers(call);
    }

    [Answers(KQ_API.kq_load_sendgold_targets)]
    public static Reply LoadReceivers(WebCall call) =>
        Reply.Bare().Table(Heads(call, Account.Of(call).Serial, List(call, Account.Of(call).Serial)));

    [Answers(KQ_API.kq_friendcharlist)]
    [Answers(KQ_API.kq_load_sendgold_target_info)]
    public static Reply LoadHeroes(WebCall call) =>
        HeroesOf(call, "Friend No", List(call, Account.Of(call).Serial, (KQ_FriendListRequestType)call.Byte("btType")));

    [Answers(KQ_API.kq_load_friend_invite)]
    public static Reply LoadRequests(WebCall call)
    {
        long own = Account.Of(call).Serial;
        var (received, sent) = (List(call, own, KQ_FriendListRequestType.req), List(call, own, KQ_FriendListRequestType.ack));
        int level = Hero.Current(call.Service, own)?.Level ?? 1;
        var strangers = call.Db.Query(
                $"""
                SELECT account, exp FROM character JOIN account ON account.serial = account AND account.slot = character.slot
                WHERE world = {call.World} AND nickname IS NOT NULL ORDER BY last_login DESC
                """,
                row => (Account: row.Long("account"), Level: KQ_LevelData.LevelOf(row.Long("exp"))))
            .OrderBy(one => Math.Abs(one.Level - level)).Select(one => one.Account)
            .Except([own, .. received, .. sent, .. List(call, own)]);
        return Reply.Bare().Table(Heads(call, own, received))
            .Table(strangers.Take(Recommended).Select(account => Hit(call, Account.Any(call.Db, account))))
            .Table(Heads(call, own, sent));
    }

    [Answers(KQ_API.kq_beforehand_load_firend)]
    public static Reply LoadNews(WebCall call)
    {
        long own = Account.Of(call).Serial;
        return Reply.Bare().Table(Heads(call, own, List(call, own, KQ_FriendListRequestType.req))).Table()
            .Table(Heads(call, own, call.Db.Column<long>($"SELECT other FROM friend WHERE account = {own} AND is_news")));
    }

    [Answers(KQ_API.kq_friendfind)]
    [Answers(KQ_API.kq_load_sendgold_target_search)]
    public static Reply Find(WebCall call)
    {
        Account.OfCaller(call);
        return Reply.Bare().Table(Hit(call, Account.Named(call.Db, call.Text("strName"), call.World)));
    }

    /// <summary>Nothing is kept of it.</summary>
    [Answers(KQ_API.kq_friend_raid)]
    public static Reply TakeAlong(WebCall call)
    {
        Account.Of(call);
        return new Reply();
    }

    [Answers(KQ_API.kq_frienddetailinfo)]
    public static Reply LoadDetail(WebCall call) => Detail(call, call.Long("lFriendNo"));

    /// <summary>A row for everybody, even without a hero: a guild's list that gets none is not shown.</summary>
    /// <param name="key">The column with the player's number.</param>
    public static Reply HeroesOf(WebCall call, string key, List<long> players) => Reply.Bare().Table(players.Select(player =>
    {
        var hero = Hero.Current(call.Service, player) ?? Hero.AllOf(call.Service, player).FirstOrDefault();
        return new Row { [key] = player, ["Exp"] = hero?.Experience ?? 0, ["Class ID"] = ClassOf(hero) };
    }));

    /// <summary>All that a profile shows of the hero of a player in the caller's world.</summary>
    public static Reply Detail(WebCall call, long other)
    {
        Refusal.Unless(Account.Any(call.Db, other)?.World == Account.OfCaller(call).World);
        return Describe(Reply.Bare(), Hero.Current(call.Service, other) ?? throw new Refusal());
    }

    /// <summary>Adds five tables: the hero, his worn gear, the skills at work, his costumes and his ancient sets.</summary>
    public static Reply Describe(Reply reply, Hero hero)
    {
        var (record, guild) = (hero.Record, Guilds.BadgeOf(hero.Service.Db, hero.Account));
        var head = new Row
        {
            ["Result"] = 0,
            ["EXP"] = hero.Experience,
            ["CLASS ID"] = ClassOf(hero),
            ["Guild Name"] = guild.Name,
            ["Guild Symbol"] = guild.Symbol,
            ["Gear Set"] = record.a_eGearSetID,
        };
        return reply.Table(head)
            .Table(record.a_vITEMs.OfType<KQ_GearItem>().Where(item => record.IsEquipped(item, record.a_eGearSetID)).Select(RowOf))
            .Table(record.a_dicSKILLs.Values.Where(skill => record.IsEquippedSkills(skill) || NeedsNoSlot(skill)).Select(RowOf))
            .Table(Costumes.RowsForOthers(hero))
            .Table(record.a_dicAncientForce.Values.Select(force =>
                new Row { ["SetGroupID"] = force.a_iSetGroupID, ["Applying"] = force.a_bApplying, ["Liberate"] = force.a_bLiberate }));
    }

    // Without the passive skills a profile would show other stats than its hero has.
    private static bool NeedsNoSlot(KQ_CharSkillBase skill) =>
        skill.GetSkillGROUP() == KQ_SkillGroup.Basic
        || skill is { a_IsLearning: true, a_vCharSkillData.a_eType: KQ_SkillType.passive };

    private static KQ_ClassType ClassOf(Hero? hero) => hero == null ? KQ_ClassType.none : (KQ_ClassType)hero.ClassId;

    private static List<long> List(WebCall call, long own, KQ_FriendListRequestType type = KQ_FriendListRequestType.basic) => type switch
    {
        KQ_FriendListRequestType.basic => Friends.Of(call.Db, own),
        KQ_FriendListRequestType.req => call.Db.Column<long>($"SELECT account FROM friend_request WHERE other = {own} ORDER BY at DESC"),
        KQ_FriendListRequestType.ack => call.Db.Column<long>($"SELECT other FROM friend_request WHERE account = {own} ORDER BY at DESC"),
        _ => [],
    };

    private static List<Row> Heads(WebCall call, long own, List<long> others) => others.ConvertAll(other => new Row
    {
        ["Friend ID"] = other,
        ["Friend Name"] = Account.Any(call.Db, other)?.Nickname,
        ["Game DB"] = call.World,
        ["Login Date"] = Presence.SecondsAway(call.Service, other),
        ["Heart Date"] = call.Db.Scalar<int?>(
            $"SELECT max(0, unixepoch({call.Now}) - unixepoch(point_sent)) FROM friend WHERE (account, other) = ({own}, {other})") ?? Never,
    });

    private static Row Hit(WebCall call, Account? account)
    {
        if (account == null)
            return new Row { ["Account No"] = 0 };

        var hero = Hero.Current(call.Service, account.Serial);
        return new Row
        {
            ["Account No"] = account.Serial,
            ["Nick Name"] = account.Nickname,
            ["Game DB"] = account.World,
            ["EXP"] = hero?.Experience ?? 0,
            ["Class ID"] = ClassOf(hero),
            ["Login Date"] = Presence.SecondsAway(call.Service, account.Serial),
        };
    }

    internal static Row RowOf(KQ_GearItem item)
    {
        var row = new Row
        {
            ["ITEM ID"] = item.a_vItemData!.a_iID,
            ["ITEM GRADE"] = item.a_eGrade,
            ["ITEM LEVEL"] = item.a_iUpgrade,
            ["Reinforce"] = item.a_iReinforce,
            ["Transcendence"] = item.a_iTranscendence,
        };
        for (int place = 0; place < Places; place++)
        {
            var option = item.a_dicItemOptions.Values.ElementAtOrDefault(place);
            row[$"OPTION {place + 1}"] = option?.a_vItemOptionData?.a_iID ?? 0;
            row[$"OPTION RATE {place + 1}"] = option?.a_fOptionRating ?? 0;
        }

        return row;
    }

    private static Row RowOf(KQ_CharSkillBase skill)
    {
        var row = new Row { ["SKILL ID"] = skill.a_vCharSkillData!.a_iID };
        for (int place = 0; place < Places; place++)
            row[$"SKILL LEVEL {place}"] = skill.a_iSkillLevel?.ElementAtOrDefault(place) ?? 0;
        return row;
    }
}
