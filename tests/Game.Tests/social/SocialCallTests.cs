using static Orvane.Game.Tests.AccountClient;

namespace Orvane.Game.Tests;

public sealed class SocialCallTests : IDisposable
{
    private readonly AccountClient client = new();

    public void Dispose() => client.Dispose();

    [Fact]
    public void Friends_load_details_from_their_own_databases_and_failed_parts_can_be_retried()
    {
        client.Plan(
            KQ_API.kq_load_friend_game,
            Reply("Friend ID=1, Game DB=2; Friend ID=2, Game DB=1; Friend ID=3, Game DB=2")
        );
        client.Plan(KQ_API.kq_friendcharlist, Lost);
        client.Plan(KQ_API.kq_friendcharlist, Reply("Friend No=2, Exp=20, Class ID=2"));
        client.Plan(KQ_API.kq_friendcharlist, Reply("Friend No=3, Exp=30, Class ID=3"));
        var (receiver, friends) = Receiving<KQ_FriendInfo>();
        client.Begin(client.Account.DoAPI_LOAD_FRIEND_GAME(null, receiver));
        client.WaitFor(() => friends.Count == 1);
        Assert.True(client.Account.IsSyncAPI());
        Assert.NotEqual(KQ_AccountCtrl.STEP.Wait, client.Account.m_eSTEP);

        client.Answer("text_key_error_connect", "text_key_ui_popup_retry").WaitFor(() => friends[0][2].a_lExp == 30);
        Assert.Equal([0, 20, 30], Assert.Single(friends).Select(friend => friend.a_lExp));
        Assert.Equal(
            "2212",
            string.Concat(client.Requests.Skip(1).Select(request => request[request.IndexOf("TOKEN=") + 6]))
        );
    }

    [Fact]
    public void A_player_search_follows_the_player_to_another_database()
    {
        var (receiver, hits) = Receiving<KQ_FriendRequestResponse>();
        foreach (
            var call in new[] { KQ_API.kq_friendfind, KQ_API.kq_load_sendgold_target_search }.SelectMany(call =>
                new[] { call, call }
            )
        )
        {
            client.Plan(call, Reply("Account No=9, Game DB=3"));
        }
        KQ_GameMGR.a_strFindTargetName = "가&b";
        client.Run(client.Account.DoAPI_FRIENDFIND("07", "가&b", null));
        client.WaitFor(() => client.Requests.Count == 2);
        client.Run(client.Account.DoAPI_LOAD_SENDGOLD_TARGET_SEARCH("07", "가&b", receiver));
        client.WaitFor(() => hits.Count == 1);
        client.Run(client.Account.DoAPI_FRIEND_RAID(9, null));

        Assert.Equal(
            [
                .. new[] { "07", "03", "07", "3" }.Select(token => $"TOKEN={token}&strName=%EA%B0%80%26b"),
                "TOKEN=07&lAccountNo=5&lFriendNo=9",
            ],
            client.Requests.Select(request => request.Split('?')[1])
        );
        Assert.Equal(("가&b", 3), (hits[0][0].a_strUserName, hits[0][0].a_iGameDB));
    }

    [Theory]
    [InlineData(-4, "text_key_mail_no_room", true)]
    [InlineData(-6, "text_key_mail_other_hero", true)]
    [InlineData(-18, "text_key_error_odin_shortage", true)]
    [InlineData(-3, "text_key_mail_gone", false)]
    [InlineData(-2, "text_key_error_connect", true)]
    public void A_mail_whose_reward_is_refused_does_not_count_as_claimed(int result, string told, bool stays)
    {
        KQ_MailMGR.a_inst.LoadMailData(Table("GUID=4, Resource ID=1, Count=5"));
        KQ_MailMGR.a_inst.Select(KQ_MailMGR.a_inst.a_vMail);
        client.Plan(KQ_API.kq_mail_getreward, ListReply(result));
        client.Begin(client.Account.DoAPI_MAIL_GETREWARD(null, client.Completion));
        client.WaitForBox(told).Step(10);
        Assert.Equal((0, stays), (client.Completions, KQ_MailMGR.a_inst.ContainsMail(4)));
    }

    [Fact]
    public void Sending_gold_without_a_result_code_does_not_count_as_sent()
    {
        client.Plan(KQ_API.kq_send_gold, Reply("Other=0"));
        client.Begin(
            client.Account.DoAPI_SEND_GOLD(
                KQ_MailType.Exchange_FeeCollect,
                "",
                9,
                "",
                "",
                1,
                0,
                10_000,
                0,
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
        int seconds,
        string listed,
        string chosen
    )
    {
        var row = KQ_UIBase.a_vCurrentUI!.AddItem<KQ_FriendItemCtrl>("Prefabs/UI/Common/ui_friend_item", null)!;
        Assert.Equal((listed, chosen), (Seen(KQ_FriendMenuType.MENU_SENDGOLD), Seen(KQ_FriendMenuType.MENU_COUNT)));

        string Seen(KQ_FriendMenuType menu)
        {
            row.ButtonSetting(menu);
            row.UpdateInfo(new() { a_iLoginDate = seconds }, null);
            return row.m_vLogOutTime.PlainText;
        }
    }

    private static (Callback, List<T[]>) Receiving<T>()
    {
        var received = new List<T[]>();
        return (new Callback(received, nameof(received.Add), [null]), received);
    }
}
