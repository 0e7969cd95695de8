using Orvane.Service;
using static Orvane.Game.KQ_FriendItemEventAction;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the window for friends. One tab ("friendsTab") lists the friends, who can get a gift of friendship points once
/// a day. In the other ("findTab"), players search for others, and answer their friend requests.
/// </summary>
public sealed class FriendScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Two_players_can_become_friends_view_each_others_profile_and_end_the_friendship()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo", level: 30, slot: 1);
        ada.TapSideButton("friends");
        ada.WaitForText("No friends yet.");
        ada.Picture("nobody");

        // These tabs of the window are not used.
        Assert.False(ada.CanTap("networkTab"));
        Assert.False(ada.CanTap("inviteTab"));

        // Ada searches for Bo, and sends him a request. It appears in the list of sent requests.
        ada.WaitAndTap("findTab");
        ada.WaitAndTap("sent");
        ada.Tap("wanted");
        ada.Type("bo");
        ada.Press(Key.Enter);
        ada.WaitForText("Bo");
        ada.TapInRow("Bo", "add");
        ada.WaitFor(() => ada.CanTap("withdraw"));

        // Bo is told of the request by a message and by a mark on the button for friends. He accepts it.
        bo.WaitForText("Ada sent you a friend request.");
        Assert.True(KQ_ResMGR.a_eRightTopNotify.HasFlag(KQ_RightTopNotify.friend));
        bo.TapSideButton("friends");
        bo.WaitAndTap("findTab");
        bo.WaitAndTap("accept");
        ada.WaitForText("Bo is now your friend.");

        // Ada looks at Bo's profile.
        ada.Tap("friendsTab");
        ada.WaitForText("Lv. 30");
        Assert.True(ada.Shows("Online"));
        ada.TapInRow("Bo", "profile");
        ada.WaitFor(() => ada.Town.ShowsProfile);
        ada.Picture("profile", afterSeconds: 1);
        var shownHero = ada.Town.a_vTopMenu!.a_vUserCtrl!.a_vCharacterDB!;
        Assert.Equal(DescribeStats(bo.Account.GetCharacterDB()!), ada.Ask(() => DescribeStats(shownHero)));
        ada.Back();

        // A friendship can only be ended after a day.
        ada.WaitAndTap("delete");
        ada.Answer("text_key_delete_ask_ok", "text_key_ui_ok");
        ada.Answer("text_key_impossible_delete_friend_date", "text_key_ui_ok");
        scenario.Advance(TimeSpan.FromDays(1));
        ada.WaitAndTap("delete");
        ada.Answer("text_key_delete_ask_ok", "text_key_ui_ok").WaitForText("No friends yet.");

        static string DescribeStats(KQ_CharacterDB hero) =>
            $"level {hero.a_iLevel}, attack {hero.GetSTAT(KQ_StatType.AP)}, defence {hero.GetSTAT(KQ_StatType.DP)}, "
            + $"health {hero.GetSTAT(KQ_StatType.HP)}";
    }

    [Fact]
    public void The_result_of_a_friend_request_is_shown_even_right_after_a_reward_message()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");

        // A message about a reward is still visible when Ada sends the request.
        ada.Ask(() => ada.Town).ShowGainMessage("10 gold");

        // Ada sends Bo a request. The message about it must not be lost.
        ada.ChangeFriendRequest(bo, Req);

        ada.WaitForText("Friend request sent.");
    }

    [Fact]
    public void A_friend_request_can_be_sent_from_a_profile_and_cancelled()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");
        long accountOfBo = bo.Account.a_lSerialNO;
        ada.WaitFor(() => ada.Town.FindCHAR(accountOfBo).Exists());

        // Ada opens Bo's profile, and sends him a request.
        ada.Town.UserInfoBEGIN(ada.Town.FindCHAR(accountOfBo));
        ada.WaitAndTap("addFriend");
        ada.Answer("text_key_complete_invite_friend", "text_key_ui_ok");
        bo.WaitForText("Ada sent you a friend request.");

        // She cancels it in the list of sent requests, which can have up to 30 entries.
        ada.Back();
        ada.TapSideButton("friends");
        ada.WaitAndTap("findTab");
        ada.WaitAndTap("sent");
        ada.WaitAndTap("withdraw");
        ada.Answer("text_key_ui_req_cancel_mssage", "text_key_ui_ok").WaitForText("0 / 30");
        Assert.Equal(0, CountRequests());
    }

    [Theory]
    [InlineData(KQ_MenuStyle.ArenaUserDetialInfo)]
    [InlineData(KQ_MenuStyle.HallOfHonor)]
    [InlineData(KQ_MenuStyle.PersonalRank)]
    public void Friend_requests_can_be_sent_to_players_in_rankings(KQ_MenuStyle ranking)
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");

        // Ada opens Bo's profile as this ranking does, and sends him a request.
        ada.ShowProfileFromList("Bo", ranking);
        ada.WaitAndTap("addFriend");
        ada.Answer("text_key_complete_invite_friend", "text_key_ui_ok");

        bo.WaitForText("Ada sent you a friend request.");
    }

    [Fact]
    public void Profiles_of_friends_have_no_add_button_and_reload_the_friends_list_only_after_changes()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");
        scenario.StartInTown("Cy");
        int oldLoads = CountLoads();

        // The first profile loads the list of friends, and the others use it.
        Assert.True(CanAddFriendInProfileOf("Bo"));
        Assert.True(CanAddFriendInProfileOf("Cy"));
        Assert.True(CanAddFriendInProfileOf("Bo"));
        Assert.Equal(oldLoads + 1, CountLoads());

        // Ada and Bo become friends.
        scenario.AddFriendRequest(from: ada, to: bo);
        bo.ChangeFriendRequest(ada, Accept);
        ada.WaitForText("Bo is now your friend.");

        // The list has changed, so it is loaded once more.
        Assert.False(CanAddFriendInProfileOf("Bo"));
        Assert.True(CanAddFriendInProfileOf("Cy"));
        Assert.False(CanAddFriendInProfileOf("Bo"));
        Assert.Equal(oldLoads + 2, CountLoads());

        int CountLoads() => scenario.Faults.CountOf(KQ_API.kq_load_friend_game);

        bool CanAddFriendInProfileOf(string nickname)
        {
            ada.ShowProfileFromList(nickname, KQ_MenuStyle.PersonalRank);
            bool canAddFriend = ada.Idle().CanTap("addFriend");
            ada.Back();
            return canAddFriend;
        }
    }

    [Fact]
    public void The_open_friends_window_updates_when_requests_arrive_or_are_cancelled()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");
        bo.TapSideButton("friends");
        bo.WaitAndTap("findTab");
        bo.WaitForText("No pending requests.");

        // Ada sends a request. Bo sees it at once, so the town's button isn't marked.
        ada.ChangeFriendRequest(bo, Req);
        bo.WaitFor(() => bo.CanTap("accept"));
        bo.Picture("arrived");

        // Bo can answer the request, but no longer send one to Ada.
        Assert.False(bo.CanTap("add"));
        Assert.False(bo.Ask(() => KQ_ResMGR.a_eRightTopNotify.HasFlag(KQ_RightTopNotify.friend)));

        // Ada withdraws it, and it disappears from Bo's window.
        ada.Idle().ChangeFriendRequest(bo, Refuse);
        bo.WaitFor(() => !bo.CanTap("accept"));
    }

    /// <summary>The game gets no notice of this deletion.</summary>
    [Fact]
    public void A_deleted_friend_request_disappears_when_the_player_accepts_it()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");
        scenario.AddFriendRequest(from: ada, to: bo);
        bo.TapSideButton("friends");
        bo.WaitAndTap("findTab");
        bo.WaitFor(() => bo.CanTap("accept"));

        // The request is deleted, but Bo still sees it.
        scenario.InService(service => service.Db.Execute($"DELETE FROM friend_request"));

        bo.Idle().Tap("accept");

        bo.Answer("text_key_friend_request_gone", "text_key_ui_ok").WaitFor(() => !bo.CanTap("accept"));
    }

    [Fact]
    public void The_mark_of_a_new_friend_request_stays_until_the_request_has_been_seen()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");
        var cy = scenario.StartInTown("Cy");
        scenario.AddFriendRequest(from: bo, to: cy);
        bo.TapSideButton("friends");
        bo.WaitForText("No friends yet.");
        Assert.False(IsFindTabMarked());

        // Bo gets a new request while he looks at the tab with his friends. The other tab is marked.
        ada.ChangeFriendRequest(bo, Req);
        bo.WaitFor(IsFindTabMarked);

        // Bo's own request is refused. This other news doesn't remove the mark.
        cy.ChangeFriendRequest(bo, Refuse);
        bo.WaitFor(() => bo.Account.a_iFriendNews == 2);
        bo.Wait(0.5f);
        Assert.True(IsFindTabMarked());

        // When he has seen the request, the mark disappears.
        bo.Tap("findTab");
        bo.WaitFor(() => bo.CanTap("accept"));
        Assert.False(IsFindTabMarked());

        // A reload of the account must not mark requests that are already visible as new.
        bo.Run(bo.Account.Load(onFinish: null));
        Assert.Null(bo.Idle().Find("friends/friendsNew"));

        bool IsFindTabMarked() => bo.Find("findTab/news") != null;
    }

    /// <summary>The game gets no notice of this deletion, as when a friend deletes their account.</summary>
    [Fact]
    public void A_former_friend_disappears_from_the_open_list_when_the_player_sends_a_gift()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");
        scenario.MakeFriends(ada, bo);
        ada.TapSideButton("friends");
        ada.WaitFor(() => ada.CanTap("gift"));

        // The friendship is deleted, but Ada still sees Bo in the list.
        scenario.InService(service => service.Db.Execute($"DELETE FROM friend"));

        ada.Tap("gift");

        ada.Answer("text_key_not_found_friend", "text_key_ui_ok").WaitForText("No friends yet.");
    }

    [Fact]
    public void Friends_whose_heroes_failed_to_load_appear_when_the_tab_is_clicked_again()
    {
        var ada = scenario.StartInTown("Ada", prepare: (hero, _) => hero.AddFriend("Bo", level: 42));

        // The game loads first the friends, and then their heroes. The second request fails, and so does its automatic
        // retry.
        scenario.Faults.Fail(KQ_API.kq_friendcharlist, Fault.Refused, times: 2);
        ada.TapSideButton("friends");
        ada.Answer("text_key_error_connect", "text_key_ui_ignore");

        // A click on the open tab loads them again.
        ada.Idle().Tap("friendsTab");

        ada.WaitForText("Lv. 42");
    }

    [Fact]
    public void Friends_that_failed_to_load_appear_when_the_tab_is_clicked_again()
    {
        var ada = scenario.StartInTown("Ada", prepare: (hero, _) => hero.AddFriend("Bo", level: 42));

        // The service refuses the request for the friends, and its automatic retry.
        scenario.Faults.Fail(KQ_API.kq_load_friend_game, Fault.Refused, times: 2);
        ada.TapSideButton("friends");
        ada.Answer("text_key_error_connect", "text_key_ui_ignore");

        // A click on the open tab loads them again.
        ada.Idle().Tap("friendsTab");

        ada.WaitFor(() => ada.CanTap("delete"));
    }

    /// <param name="tab">Either the tab for requests, or the smaller one inside it for received requests.</param>
    [Theory]
    [InlineData("findTab")]
    [InlineData("received")]
    public void Friend_requests_that_failed_to_load_appear_when_a_tab_is_clicked_again(string tab)
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");
        scenario.AddFriendRequest(from: bo, to: ada);

        // The service refuses to send the list, and refuses the automatic retry too.
        scenario.Faults.Fail(KQ_API.kq_load_friend_invite, Fault.Refused, times: 2);
        ada.TapSideButton("friends");
        ada.Idle().Tap("findTab");
        ada.Answer("text_key_error_connect", "text_key_ui_ignore");

        // A click on either tab loads the requests again.
        ada.Idle().Tap(tab);

        ada.WaitFor(() => ada.CanTap("accept"));
    }

    [Fact]
    public void A_player_found_by_name_stays_listed_however_fast_the_request_tabs_are_switched()
    {
        var ada = scenario.StartInTown("Ada");
        scenario.StartInTown("Bo");
        scenario.StartInTown("Cy");
        ada.TapSideButton("friends");
        ada.WaitAndTap("findTab");
        ada.WaitFor(() => CountFoundPlayers() == 2);

        // Ada searches for Bo, so the list only shows him.
        ada.Tap("wanted");
        ada.Type("bo");
        ada.Press(Key.Enter);
        ada.WaitFor(() => CountFoundPlayers() == 1);

        // Switch to the sent requests and back, before the first answer arrives. Clicks would be too slow, because the
        // frames of a scenario wait for answers.
        ada.Town.a_vFriendScreen!.OnClickReqWaitButton();
        ada.Town.a_vFriendScreen!.OnClickAcceptWaitButton();
        ada.Wait(1);

        Assert.Equal(1, CountFoundPlayers());

        int CountFoundPlayers() => ada.Ask(() => ada.Town.a_vFriendScreen!.m_vMakeGameFriendRightGrid.Count);
    }

    [Fact]
    public void A_gift_with_a_lost_reply_counts_for_missions_even_though_its_retry_is_refused()
    {
        const int FirstMonthlyMission = 301;
        const int SendGiftsInAMonth = 310;
        var ada = scenario.StartInTown("Ada", level: 20, prepare: (hero, _) =>
        {
            hero.AddFriend("Bo", level: 20);
            var beginOfMonth = new DateTime(KQ_MissionMGR.ResetTicks(KQ_MissionType.monthly, hero.Service.Now));
            hero.StoreMission(FirstMonthlyMission, SendGiftsInAMonth, isComplete: false, beginOfMonth);
        });
        ada.TapSideButton("friends");
        ada.WaitFor(() => ada.CanTap("gift"));

        // Bo gets the gift, but neither the reply nor that to the automatic retry arrives.
        scenario.Faults.Fail(KQ_API.kq_friend, Fault.Lost, times: 2);
        ada.Tap("gift");
        ada.WaitForBox("text_key_error_connect");

        // Normally, the service would repeat its answer to the retry. But it has handled other requests meanwhile, and
        // no longer remembers it.
        scenario.InService(service => service.Db.Execute($"DELETE FROM last_answer"));
        ada.Answer("text_key_error_connect", "text_key_ui_popup_retry");
        ada.Answer("text_key_ui_already_send_friend", "text_key_ui_ok");

        ada.WaitFor(() => ada.Missions.GetMission(FirstMonthlyMission)!.a_iProgressValue == 1);
        ada.AssertInSync();
    }

    [Fact]
    public void The_time_until_the_next_gift_counts_down_in_the_open_list()
    {
        var ada = scenario.StartInTown("Ada", prepare: (hero, _) => hero.AddFriend("Bo", level: 10));

        // Each friend can get one gift a day.
        ada.TapSideButton("friends");
        ada.WaitAndTap("gift");
        ada.WaitForText("23h");

        scenario.Advance(TimeSpan.FromHours(23.5));
        ada.WaitForText("29m");
        Assert.False(ada.CanTap("gift"));

        scenario.Advance(TimeSpan.FromHours(0.5));
        ada.WaitFor(() => ada.CanTap("gift"));
    }

    private int CountRequests() =>
        scenario.InService(service => service.Db.QueryScalar<int>($"SELECT count(*) FROM friend_request"));
}
