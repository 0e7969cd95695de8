using static Orvane.Game.Tests.AccountClient;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the web calls about friends, other players and mail. The accounts of players are in several databases.
/// </summary>
public sealed class SocialCallTests : IDisposable
{
    private const string OwnDatabase = "07";
    private const string NameWithSpecialLetters = "가&b";
    private const string EscapedName = "%EA%B0%80%26b";

    private readonly AccountClient client = new();

    public void Dispose() => client.Dispose();

    [Fact]
    public void Friends_load_details_from_their_own_databases_and_failed_parts_can_be_retried()
    {
        // The friends 1 and 3 are in database 2, and friend 2 is in database 1.
        client.Plan(
            KQ_API.kq_load_friend_game,
            Reply("Friend ID=1, Game DB=2; Friend ID=2, Game DB=1; Friend ID=3, Game DB=2")
        );
        client.Plan(KQ_API.kq_friendcharlist, Lost);
        client.Plan(KQ_API.kq_friendcharlist, Reply("Friend No=2, Exp=20, Class ID=2"));
        client.Plan(KQ_API.kq_friendcharlist, Reply("Friend No=3, Exp=30, Class ID=3"));
        var (onLoaded, lists) = CollectResults<KQ_FriendInfo>();

        // The first database does not reply. The list appears anyway, and the account can be used.
        client.Begin(client.Account.DoAPI_LOAD_FRIEND_GAME(onFinish: null, onLoaded));
        client.WaitFor(() => lists.Count == 1);
        Assert.True(client.Account.IsSyncAPI());
        Assert.NotEqual(KQ_AccountCtrl.STEP.Wait, client.Account.m_eSTEP);

        client.Answer("text_key_error_connect", "text_key_ui_popup_retry");
        var friends = Assert.Single(lists);
        client.WaitFor(() => friends[2].a_lExp == 30);

        // This database has no details about the first friend.
        Assert.Equal([0, 20, 30], friends.Select(friend => friend.a_lExp));

        // A lost call is repeated once by itself. The last call is the retry of the player.
        var databases = client.Requests.Skip(1).Select(request => request[request.IndexOf("TOKEN=") + "TOKEN=".Length]);
        Assert.Equal(['2', '2', '1', '2'], databases);
    }

    [Fact]
    public void A_player_search_is_repeated_in_the_database_to_which_the_player_has_moved()
    {
        const string movedToDatabase3 = "Account No=9, Game DB=3";

        // The first reply comes from the own database, and the second one from database 3.
        client.Plan(KQ_API.kq_friendfind, Reply(movedToDatabase3));
        client.Plan(KQ_API.kq_friendfind, Reply(movedToDatabase3));
        KQ_GameMGR.a_strFindTargetName = NameWithSpecialLetters;

        client.Run(client.Account.DoAPI_FRIENDFIND(OwnDatabase, NameWithSpecialLetters, onFinish: null));
        client.WaitFor(() => client.Requests.Count == 2);

        Assert.EndsWith($"?TOKEN={OwnDatabase}&strName={EscapedName}", client.Requests[0]);
        Assert.EndsWith($"?TOKEN=03&strName={EscapedName}", client.Requests[1]);
    }

    [Fact]
    public void A_search_for_somebody_to_send_gold_to_also_follows_them_and_returns_their_database()
    {
        const string movedToDatabase3 = "Account No=9, Game DB=3";

        // The first reply comes from the own database, and the second one from database 3.
        client.Plan(KQ_API.kq_load_sendgold_target_search, Reply(movedToDatabase3));
        client.Plan(KQ_API.kq_load_sendgold_target_search, Reply(movedToDatabase3));
        KQ_GameMGR.a_strFindTargetName = NameWithSpecialLetters;
        var (onFound, results) = CollectResults<KQ_FriendRequestResponse>();

        client.Run(client.Account.DoAPI_LOAD_SENDGOLD_TARGET_SEARCH(OwnDatabase, NameWithSpecialLetters, onFound));
        client.WaitFor(() => results.Count == 1);

        Assert.EndsWith($"?TOKEN={OwnDatabase}&strName={EscapedName}", client.Requests[0]);
        Assert.EndsWith($"?TOKEN=3&strName={EscapedName}", client.Requests[1]);
        var player = results[0][0];
        Assert.Equal(NameWithSpecialLetters, player.a_strUserName);
        Assert.Equal(3, player.a_iGameDB);
    }

    [Fact]
    public void A_friend_is_named_by_account_number_in_the_database_of_the_player()
    {
        const long Friend = 9;

        // This call reports a raid with the friend.
        client.Run(client.Account.DoAPI_FRIEND_RAID(Friend, onFinish: null));

        Assert.EndsWith($"?TOKEN={OwnDatabase}&lAccountNo={Serial}&lFriendNo={Friend}", client.Requests[0]);
    }

    [Theory]
    [InlineData(-4, "text_key_mail_no_room", true)]
    [InlineData(-6, "text_key_mail_other_hero", true)]
    [InlineData(-18, "text_key_error_odin_shortage", true)]
    [InlineData(-3, "text_key_mail_gone", false)]
    [InlineData(-2, "text_key_error_connect", true)]
    public void A_mail_whose_reward_is_refused_stays_unless_it_no_longer_exists(
        int resultCode,
        string expectedTextKey,
        bool staysInList
    )
    {
        KQ_MailMGR.a_inst.LoadMailData(Table("GUID=4, Resource ID=1, Count=5"));

        // The player wants to claim the only mail, which contains gold.
        KQ_MailMGR.a_inst.Select(KQ_MailMGR.a_inst.a_vMail);
        client.Plan(KQ_API.kq_mail_getreward, ListReply(resultCode));

        client.Begin(client.Account.DoAPI_MAIL_GETREWARD(vLetterBox: null, client.Completion));

        client.WaitForBox(expectedTextKey).Step(10);
        Assert.Equal(staysInList, KQ_MailMGR.a_inst.ContainsMail(4));
        Assert.Equal(0, client.Completions);
    }

    [Fact]
    public void Sending_gold_without_a_result_code_does_not_count_as_sent()
    {
        // The game treats such a reply like a failed call, which the player ignores.
        client.Plan(KQ_API.kq_send_gold, Reply("Other=0"));

        client.Begin(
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
                client.Completion
            )
        );

        client.Answer("text_key_error_connect", "text_key_ui_ignore").Step(10);
        Assert.Equal(0, client.Completions);
    }

    [Theory]
    [InlineData(0, "Online", "Online")]
    [InlineData(59, "Just now", "<1m")]
    [InlineData(7_199, "119m ago", "1h ago")]
    [InlineData(172_799, "47h ago", "1d ago")]
    [InlineData(172_800, "2d ago", "2d ago")]
    public void Player_lists_show_the_last_sign_in_in_smaller_units_than_the_profile(
        int secondsAgo,
        string expectedInList,
        string expectedInProfile
    )
    {
        var row = KQ_UIBase.a_vCurrentUI!.AddItem<KQ_FriendItemCtrl>("Prefabs/UI/Common/ui_friend_item", null)!;

        // This is a row of the list of players to whom gold can be sent.
        row.ButtonSetting(KQ_FriendMenuType.MENU_SENDGOLD);
        row.UpdateInfo(new() { a_iLoginDate = secondsAgo }, vAction: null);
        Assert.Equal(expectedInList, row.m_vLogOutTime.PlainText);

        // Outside of lists, it shows the same time as the profile of the player.
        const KQ_FriendMenuType profile = KQ_FriendMenuType.MENU_COUNT;
        row.ButtonSetting(profile);
        row.UpdateInfo(new() { a_iLoginDate = secondsAgo }, vAction: null);
        Assert.Equal(expectedInProfile, row.m_vLogOutTime.PlainText);
    }

    /// <summary>Returns a callback, and the list to which it adds each result that it gets.</summary>
    private static (Callback Callback, List<T[]> Results) CollectResults<T>()
    {
        var results = new List<T[]>();
        return (new Callback(results, nameof(results.Add), [null]), results);
    }
}
