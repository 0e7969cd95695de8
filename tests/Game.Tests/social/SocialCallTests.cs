using static Orvane.Game.Tests.AccountClient;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the web calls about friends, other players and mail. The accounts of players are in several databases.
/// </summary>
public sealed class SocialCallTests : IDisposable
{
    private const string OwnDatabase = "07";
    private const string PlayerName = "가&b";
    private const string EscapedPlayerName = "%EA%B0%80%26b";

    // In seconds.
    private const int Minute = 60;
    private const int Hour = 60 * Minute;
    private const int Day = 24 * Hour;

    private readonly AccountClient client = new();

    /// <summary>The databases of all requests for the heroes of friends, in their order.</summary>
    private IEnumerable<string> DatabasesAskedForHeroes =>
        client
            .Requests.Where(request => request.StartsWith(nameof(KQ_API.kq_friendcharlist)))
            .Select(request => request.Split("TOKEN=")[1].Split('&')[0]);

    public void Dispose() => client.Dispose();

    /// <summary>Each database knows only the heroes of its own players.</summary>
    [Fact]
    public void The_heroes_of_friends_are_loaded_from_the_database_of_each_friend()
    {
        client.PlanReply(
            KQ_API.kq_load_friend_game,
            Reply("Friend ID=1, Game DB=2; Friend ID=2, Game DB=1; Friend ID=3, Game DB=2")
        );

        // Database 2 replies first. It has no hero for friend 1.
        client.PlanReply(KQ_API.kq_friendcharlist, Reply("Friend No=3, Exp=30, Class ID=3"));
        client.PlanReply(KQ_API.kq_friendcharlist, Reply("Friend No=2, Exp=20, Class ID=2"));

        var (onLoaded, lists) = CollectResults<KQ_FriendInfo>();
        client.StartCoroutine(client.Account.DoAPI_LOAD_FRIEND_GAME(onFinish: null, onLoaded));
        client.WaitFor(() => lists.Count == 1);

        // Each database is asked once. Without a hero, friend 1 has no experience.
        Assert.Equal(["2", "1"], DatabasesAskedForHeroes);
        Assert.Equal([0, 20, 30], lists[0].Select(friend => friend.a_lExp));
    }

    [Fact]
    public void If_a_database_does_not_reply_friends_appear_without_heroes_until_the_player_tries_again()
    {
        client.PlanReply(KQ_API.kq_load_friend_game, Reply("Friend ID=1, Game DB=2; Friend ID=2, Game DB=1"));

        // Database 2, which has the hero of friend 1, does not reply. The game then asks it once more by itself, and
        // NoReply counts for both attempts. The database replies only when the player tries again.
        client.PlanReply(KQ_API.kq_friendcharlist, NoReply);
        client.PlanReply(KQ_API.kq_friendcharlist, Reply("Friend No=2, Exp=20, Class ID=2"));
        client.PlanReply(KQ_API.kq_friendcharlist, Reply("Friend No=1, Exp=10, Class ID=1"));

        // The list appears without the hero of friend 1, and so without their experience.
        var (onLoaded, lists) = CollectResults<KQ_FriendInfo>();
        client.StartCoroutine(client.Account.DoAPI_LOAD_FRIEND_GAME(onFinish: null, onLoaded));
        client.WaitFor(() => lists.Count == 1);
        var friends = lists[0];
        Assert.Equal([0, 20], friends.Select(friend => friend.a_lExp));

        // The player can do other things meanwhile.
        Assert.True(client.Account.IsSyncAPI());
        Assert.NotEqual(KQ_AccountCtrl.STEP.Wait, client.Account.m_eSTEP);

        client.AnswerMessageBox(ConnectionError, Retry);
        client.WaitFor(() => friends[0].a_lExp == 10);

        // The game has asked database 2 twice without a reply, and again for the player.
        Assert.Equal(["2", "2", "1", "2"], DatabasesAskedForHeroes);
    }

    /// <summary>A search begins in the player's own database.</summary>
    [Fact]
    public void A_search_for_a_player_continues_in_the_database_to_which_they_have_moved()
    {
        // Each database that is asked replies that the account is in database 3.
        string reply = Reply("Account No=9, Game DB=3");
        client.PlanReply(KQ_API.kq_friendfind, reply);
        client.PlanReply(KQ_API.kq_friendfind, reply);

        KQ_GameMGR.a_strFindTargetName = PlayerName;
        client.Run(client.Account.DoAPI_FRIENDFIND(OwnDatabase, PlayerName, onFinish: null));
        client.WaitFor(() => client.Requests.Count == 2);

        // TOKEN is the database that is asked. This call always writes it with two digits.
        Assert.EndsWith($"?TOKEN={OwnDatabase}&strName={EscapedPlayerName}", client.Requests[0]);
        Assert.EndsWith($"?TOKEN=03&strName={EscapedPlayerName}", client.Requests[1]);
    }

    [Fact]
    public void A_search_for_a_receiver_of_gold_returns_the_database_to_which_they_have_moved()
    {
        string reply = Reply("Account No=9, Game DB=3");
        client.PlanReply(KQ_API.kq_load_sendgold_target_search, reply);
        client.PlanReply(KQ_API.kq_load_sendgold_target_search, reply);

        KQ_GameMGR.a_strFindTargetName = PlayerName;
        var (onFound, results) = CollectResults<KQ_FriendRequestResponse>();
        client.Run(client.Account.DoAPI_LOAD_SENDGOLD_TARGET_SEARCH(OwnDatabase, PlayerName, onFound));
        client.WaitFor(() => results.Count == 1);

        // TOKEN is the database that is asked. Only the player's own one is written with two digits.
        Assert.EndsWith($"?TOKEN={OwnDatabase}&strName={EscapedPlayerName}", client.Requests[0]);
        Assert.EndsWith($"?TOKEN=3&strName={EscapedPlayerName}", client.Requests[1]);
        var receiver = results[0][0];
        Assert.Equal(PlayerName, receiver.a_strUserName);
        Assert.Equal(3, receiver.a_iGameDB);
    }

    [Fact]
    public void A_raid_with_a_friend_is_reported_with_the_account_numbers_of_both_players()
    {
        const long friend = 9;

        client.Run(client.Account.DoAPI_FRIEND_RAID(friend, onFinish: null));

        Assert.EndsWith($"?TOKEN={OwnDatabase}&lAccountNo={AccountNumber}&lFriendNo={friend}", client.Requests[0]);
    }

    [Theory]
    [InlineData(-4, "text_key_mail_no_room")] // The player has too much of this already.
    [InlineData(-7, "text_key_mail_no_room_in_bag")]
    [InlineData(-6, "text_key_mail_other_hero")] // The reward is for another hero of the player.
    [InlineData(-18, "text_key_error_odin_shortage")] // The player cannot pay the fee of this mail.
    [InlineData(-2, "text_key_error_connect")] // The service itself has failed.
    public void A_mail_stays_if_the_service_refuses_its_reward(int resultCode, string expectedTextKey)
    {
        const long mail = 4;

        ClaimReward(mail, resultCode);

        client.WaitForMessageBox(expectedTextKey).Step(10);
        Assert.True(KQ_MailMGR.a_inst.ContainsMail(mail));

        // The callback would show the reward.
        Assert.Equal(0, client.CallbackRuns);
    }

    [Fact]
    public void A_mail_that_the_service_does_not_have_any_more_disappears()
    {
        const long mail = 4;
        const int mailIsGone = -3;

        ClaimReward(mail, mailIsGone);

        client.WaitForMessageBox("text_key_mail_gone").Step(10);
        Assert.False(KQ_MailMGR.a_inst.ContainsMail(mail));
        Assert.Equal(0, client.CallbackRuns);
    }

    [Fact]
    public void Gold_does_not_count_as_sent_if_the_reply_contains_no_result()
    {
        client.PlanReply(KQ_API.kq_send_gold, Reply("Other=0"));

        SendGold();

        // The game shows the same error as for a lost connection, and the player does not try again.
        client.AnswerMessageBox(ConnectionError, Ignore).Step(10);
        Assert.Equal(0, client.CallbackRuns);
    }

    /// <summary>
    /// A list shows up to two hours in minutes, and up to two days in hours. When a player of the list has been
    /// selected, the window shows only the largest unit.
    /// </summary>
    [Theory]
    [InlineData(0, "Online", "Online")]
    [InlineData(Minute - 1, "Just now", "<1m")]
    [InlineData(2 * Hour - 1, "119m ago", "1h ago")]
    [InlineData(2 * Day - 1, "47h ago", "1d ago")]
    [InlineData(2 * Day, "2d ago", "2d ago")]
    public void The_time_since_a_player_was_online_has_smaller_units_in_a_list_than_for_a_selected_player(
        int secondsAgo,
        string expectedInList,
        string expectedIfSelected
    )
    {
        const KQ_FriendMenuType list = KQ_FriendMenuType.MENU_SENDGOLD;
        const KQ_FriendMenuType selected = KQ_FriendMenuType.MENU_COUNT;
        var player = KQ_UIBase.a_vCurrentUI!.AddItem<KQ_FriendItemCtrl>("Prefabs/UI/Common/ui_friend_item", null)!;

        Assert.Equal(expectedInList, ShownTime(player, list, secondsAgo));
        Assert.Equal(expectedIfSelected, ShownTime(player, selected, secondsAgo));
    }

    private static string ShownTime(KQ_FriendItemCtrl player, KQ_FriendMenuType kindOfRow, int secondsAgo)
    {
        player.ButtonSetting(kindOfRow);
        player.UpdateInfo(new() { a_iLoginDate = secondsAgo }, vAction: null);
        return player.m_vLogOutTime.PlainText;
    }

    /// <summary>Claims the gold of a mail. The service replies with this code.</summary>
    private void ClaimReward(long mail, int resultCode)
    {
        KQ_MailMGR.a_inst.LoadMailData(Table($"GUID={mail}, Resource ID=1, Count=5"));
        KQ_MailMGR.a_inst.Select(KQ_MailMGR.a_inst.a_vMail);
        client.PlanReply(KQ_API.kq_mail_getreward, ListReply(resultCode));
        client.StartCoroutine(client.Account.DoAPI_MAIL_GETREWARD(vLetterBox: null, client.CountedCallback));
    }

    private void SendGold() =>
        client.StartCoroutine(
            client.Account.DoAPI_SEND_GOLD(
                KQ_MailType.Exchange_FeeCollect,
                strMailType: "",
                lReceiveAccNo: 9,
                strTitle: "",
                strMessage: "",
                iResourceID: (int)KQ_ResourceType.gold,
                iShopID: 0,
                iCount: 10_000,
                lMailNo: 0,
                client.CountedCallback
            )
        );

    /// <summary>Returns a callback, and the list to which it adds each result that it gets.</summary>
    private static (Callback Callback, List<T[]> Results) CollectResults<T>()
    {
        var results = new List<T[]>();
        return (new Callback(results, nameof(results.Add), [null]), results);
    }
}
