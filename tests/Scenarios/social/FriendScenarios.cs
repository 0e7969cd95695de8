using Orvane.Service;
using static Orvane.Game.KQ_FriendItemEventAction;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the window for friends. One tab ("friendsTab") lists the friends, who can get a gift of friendship points once
/// a day. In the other ("findTab"), players search for others, and answer their friend requests.
/// </summary>
public sealed class FriendScenarios : IDisposable
{
    /// <summary>The place of the first monthly mission in the list of missions.</summary>
    private const int FirstMonthlyPlace = 301;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_player_can_search_for_another_one_who_then_accepts_the_friend_request()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");
        ada.TapSideButton("friends");
        ada.WaitForText("No friends yet.");
        ada.Picture("nobody");

        SearchForBoAndSendRequest(ada);

        // A message and a mark on the button for friends tell Bo about it.
        bo.WaitForText("Ada sent you a friend request.");
        Assert.True(bo.InGame(() => KQ_ResMGR.a_eRightTopNotify.HasFlag(KQ_RightTopNotify.friend)));

        bo.TapSideButton("friends");
        bo.WaitAndTap("findTab");
        bo.WaitAndTap("accept");
        ada.WaitForText("Bo is now your friend.");
        ada.Tap("friendsTab");
        ada.WaitFor(() => ada.CanTap("profile"));

        // The other two tabs say that the player has no account of a social network.
        ada.Tap("networkTab");
        ada.WaitFor(() => ada.Find("networkPage") != null);
        ada.Tap("inviteTab");
        ada.WaitFor(() => ada.Find("invitePage") != null);
    }

    [Fact]
    public void The_profile_of_a_friend_shows_their_current_stats()
    {
        var ada = scenario.StartInTown("Ada");

        // Bo's hero is in the second slot, so that the test notices if the game looks in the first one.
        var bo = scenario.StartInTown("Bo", level: 30, slot: 1);
        scenario.MakeFriends(ada, bo);
        ada.TapSideButton("friends");
        ada.WaitForText("Lv. 30");
        Assert.True(ada.Shows("Online"));

        ada.TapInRow("Bo", "profile");
        ada.WaitFor(() => ada.Town.ShowsProfile);
        ada.Picture("profile", afterSeconds: 1);

        var shownHero = ada.Town.a_vTopMenu!.a_vUserCtrl!.a_vCharacterDB!;
        Assert.Equal(DescribeStats(bo.Account.GetCharacterDB()!), ada.InGame(() => DescribeStats(shownHero)));

        static string DescribeStats(KQ_CharacterDB hero) =>
            $"level {hero.a_iLevel}, attack {hero.GetSTAT(KQ_StatType.AP)}, defence {hero.GetSTAT(KQ_StatType.DP)}, "
            + $"health {hero.GetSTAT(KQ_StatType.HP)}";
    }

    [Fact]
    public void A_player_can_end_a_friendship_but_not_on_its_first_day()
    {
        var ada = scenario.StartInTown("Ada", prepare: (hero, _) => hero.AddFriend("Bo", level: 10));
        ada.TapSideButton("friends");

        // Ada confirms that she wants to end the new friendship. A message says that it is too early.
        ada.WaitAndTap("delete");
        ada.AnswerMessageBox("text_key_delete_ask_ok", "text_key_ui_ok");
        ada.AnswerMessageBox("text_key_impossible_delete_friend_date", "text_key_ui_ok");

        // A day later, it is possible.
        scenario.AdvanceClock(TimeSpan.FromDays(1));
        ada.WaitAndTap("delete");
        ada.AnswerMessageBox("text_key_delete_ask_ok", "text_key_ui_ok");
        ada.WaitForText("No friends yet.");
    }

    [Fact]
    public void The_result_of_a_friend_request_is_shown_even_right_after_a_reward_message()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");

        // A message about a reward is still visible when Ada sends the request.
        ada.InGame(() => ada.Town).ShowGainMessage("10 gold");

        // Ada sends Bo a request. Usually, the game shows no message about it while another one is open.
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
        ada.AnswerMessageBox("text_key_complete_invite_friend", "text_key_ui_ok");
        bo.WaitForText("Ada sent you a friend request.");

        // She cancels it in the list of sent requests. The list is empty then. It can have up to 30 entries.
        ada.PressEscape();
        ada.TapSideButton("friends");
        ada.WaitAndTap("findTab");
        ada.WaitAndTap("sent");
        ada.WaitAndTap("withdraw");
        ada.AnswerMessageBox("text_key_ui_req_cancel_mssage", "text_key_ui_ok").WaitForText("0 / 30");
        Assert.Equal(0, CountRequestsInService());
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
        ada.AnswerMessageBox("text_key_complete_invite_friend", "text_key_ui_ok");

        bo.WaitForText("Ada sent you a friend request.");
    }

    [Fact]
    public void The_profile_of_a_friend_also_offers_a_friend_request_which_is_refused()
    {
        var ada = scenario.StartInTown("Ada", prepare: (hero, _) => hero.AddFriend("Bo", level: 10));

        ada.ShowProfileFromList("Bo", KQ_MenuStyle.PersonalRank);
        ada.WaitAndTap("addFriend");

        ada.WaitForText("You're already friends.");
    }

    [Fact]
    public void Friend_requests_appear_in_the_open_window_and_disappear_from_it_when_they_are_withdrawn()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");
        bo.TapSideButton("friends");
        bo.WaitAndTap("findTab");
        bo.WaitForText("No pending requests.");

        // Ada sends a request to Bo. He can accept it, but can't send one to her any more.
        ada.ChangeFriendRequest(bo, Req);
        bo.WaitFor(() => bo.CanTap("accept"));
        bo.Picture("arrived");
        Assert.False(bo.CanTap("add"));

        // The town's button for friends gets no mark, because Bo sees the request already.
        Assert.False(bo.InGame(() => KQ_ResMGR.a_eRightTopNotify.HasFlag(KQ_RightTopNotify.friend)));

        // Ada withdraws the request. For the service, this is the same as refusing it.
        ada.WaitUntilIdle().ChangeFriendRequest(bo, Refuse);
        bo.WaitFor(() => !bo.CanTap("accept"));
    }

    [Fact]
    public void A_friend_request_that_no_longer_exists_disappears_when_the_player_accepts_it()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");
        scenario.AddFriendRequest(from: ada, to: bo);
        bo.TapSideButton("friends");
        bo.WaitAndTap("findTab");
        bo.WaitFor(() => bo.CanTap("accept"));

        // The request is deleted in the service. Bo's game isn't told, so he still sees it.
        scenario.InService(service => service.Db.Execute($"DELETE FROM friend_request"));

        // He accepts it. A message says that it is gone.
        bo.WaitUntilIdle().Tap("accept");
        bo.AnswerMessageBox("text_key_friend_request_gone", "text_key_ui_ok");
        bo.WaitFor(() => !bo.CanTap("accept"));
    }

    [Fact]
    public void The_tab_for_friend_requests_is_marked_until_the_player_has_seen_the_new_request()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");
        var cy = scenario.StartInTown("Cy");
        scenario.AddFriendRequest(from: bo, to: cy);
        bo.TapSideButton("friends");
        bo.WaitForText("No friends yet.");
        Assert.False(IsRequestTabMarked(bo));

        ada.ChangeFriendRequest(bo, Req);
        bo.WaitFor(() => IsRequestTabMarked(bo));

        // Cy refuses Bo's own request. This is no new request, so it does not change the mark.
        RefuseRequest(of: bo, by: cy);
        Assert.True(IsRequestTabMarked(bo));

        // Bo looks at Ada's request.
        bo.Tap("findTab");
        bo.WaitFor(() => bo.CanTap("accept"));
        Assert.False(IsRequestTabMarked(bo));

        // After a reload, the town's button for friends is marked only for new requests. Bo has seen this one.
        bo.Run(bo.Account.Load(onFinish: null));
        Assert.Null(bo.WaitUntilIdle().Find("friends/friendsNew"));
    }

    [Fact]
    public void A_former_friend_disappears_from_the_open_list_when_the_player_sends_them_a_gift()
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");
        scenario.MakeFriends(ada, bo);
        ada.TapSideButton("friends");
        ada.WaitFor(() => ada.CanTap("gift"));

        // The friendship ends, as if Bo had deleted his account. Ada's game isn't told, so she still sees him.
        scenario.InService(service => service.Db.Execute($"DELETE FROM friend"));

        // She sends him a gift. A message says that he is no friend of hers.
        ada.Tap("gift");
        ada.AnswerMessageBox("text_key_not_found_friend", "text_key_ui_ok");
        ada.WaitForText("No friends yet.");
    }

    [Fact]
    public void Friends_that_failed_to_load_appear_when_the_tab_is_clicked_again()
    {
        var ada = scenario.StartInTown("Ada", prepare: (hero, _) => hero.AddFriend("Bo", level: 42));

        // The service refuses the request for the friends, and its automatic retry.
        scenario.Faults.Fail(KQ_API.kq_load_friend_game, Fault.Refused, times: 2);
        ada.TapSideButton("friends");
        ada.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore");

        // A click on the open tab loads them again. But now the service refuses the next request, which is for their
        // heroes.
        scenario.Faults.Fail(KQ_API.kq_friendcharlist, Fault.Refused, times: 2);
        ada.WaitUntilIdle().Tap("friendsTab");
        ada.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore");

        // The third time, both requests succeed.
        ada.WaitUntilIdle().Tap("friendsTab");
        ada.WaitForText("Lv. 42");
        Assert.True(ada.CanTap("delete"));
    }

    /// <param name="tabToClick">The tab for all requests, or the smaller one inside it for received requests.</param>
    [Theory]
    [InlineData("findTab")]
    [InlineData("received")]
    public void Friend_requests_that_failed_to_load_appear_when_their_tab_is_clicked_again(string tabToClick)
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");
        scenario.AddFriendRequest(from: bo, to: ada);

        // The service refuses to send the list, and refuses the automatic retry too.
        scenario.Faults.Fail(KQ_API.kq_load_friend_invite, Fault.Refused, times: 2);
        ada.TapSideButton("friends");
        ada.WaitUntilIdle().Tap("findTab");
        ada.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore");

        ada.WaitUntilIdle().Tap(tabToClick);

        ada.WaitFor(() => ada.CanTap("accept"));
    }

    /// <summary>The window lists players to whom a friend request can be sent. A search shortens this list.</summary>
    [Fact]
    public void The_result_of_a_search_for_players_stays_when_the_tabs_are_switched_quickly()
    {
        var ada = scenario.StartInTown("Ada");
        scenario.StartInTown("Bo");
        scenario.StartInTown("Cy");
        ada.TapSideButton("friends");
        ada.WaitAndTap("findTab");
        ada.WaitFor(() => CountListedPlayers() == 2);

        // Ada searches for Bo.
        ada.Tap("wanted");
        ada.Type("bo");
        ada.Press(Key.Enter);
        ada.WaitFor(() => CountListedPlayers() == 1);

        // She clicks the tabs for sent and received requests, faster than the game can load these lists. With each of
        // them, the game also loads all players again. They must not replace the result.
        ada.Town.a_vFriendScreen!.OnClickReqWaitButton();
        ada.Town.a_vFriendScreen!.OnClickAcceptWaitButton();
        ada.Wait(1);

        Assert.Equal(1, CountListedPlayers());

        int CountListedPlayers() => ada.InGame(() => ada.Town.a_vFriendScreen!.m_vMakeGameFriendRightGrid.Count);
    }

    /// <summary>Each friend can get one gift a day. A monthly mission counts the gifts that the player sends.</summary>
    [Fact]
    public void A_gift_counts_for_the_mission_even_if_its_reply_is_lost_and_the_service_refuses_a_second_one()
    {
        var ada = scenario.StartInTown("Ada", level: 20, prepare: (hero, _) =>
        {
            hero.AddFriend("Bo", level: 20);
            AddMissionForGifts(hero);
        });

        // Bo gets the gift, but Ada's game doesn't know it.
        SendGiftAndLoseReply(ada);

        // Ada tries again. Usually, the service would repeat its lost reply. Let it forget that reply, so that it
        // refuses a second gift.
        scenario.InService(service => service.Db.Execute($"DELETE FROM last_answer"));
        ada.AnswerMessageBox("text_key_error_connect", "text_key_ui_popup_retry");
        ada.AnswerMessageBox("text_key_ui_already_send_friend", "text_key_ui_ok");

        // The game concludes that the first gift has arrived.
        ada.WaitFor(() => ada.Missions.GetMission(FirstMonthlyPlace)!.a_iProgressValue == 1);
        ada.AssertSameDataAsService();
    }

    [Fact]
    public void The_time_until_the_next_gift_counts_down_in_the_open_list()
    {
        var ada = scenario.StartInTown("Ada", prepare: (hero, _) => hero.AddFriend("Bo", level: 10));

        // Each friend can get one gift a day, so the next one is possible in 24 hours. The time is rounded down.
        ada.TapSideButton("friends");
        ada.WaitAndTap("gift");
        ada.WaitForText("23h");

        scenario.AdvanceClock(TimeSpan.FromHours(23.5));
        ada.WaitForText("29m");
        Assert.False(ada.CanTap("gift"));

        scenario.AdvanceClock(TimeSpan.FromHours(0.5));
        ada.WaitFor(() => ada.CanTap("gift"));
    }

    private static bool IsRequestTabMarked(Player player) => player.Find("findTab/news") != null;

    /// <summary>Searches in the open window for friends, and sends a request, which can still be withdrawn.</summary>
    private static void SearchForBoAndSendRequest(Player player)
    {
        player.WaitAndTap("findTab");
        player.WaitAndTap("sent");
        player.Tap("wanted");
        player.Type("bo");
        player.Press(Key.Enter);
        player.WaitForText("Bo");
        player.TapInRow("Bo", "add");
        player.WaitFor(() => player.CanTap("withdraw"));
    }

    /// <summary>Refuses a friend request. For its sender, this must be the second news.</summary>
    private static void RefuseRequest(Player of, Player by)
    {
        by.ChangeFriendRequest(of, Refuse);
        of.WaitFor(() => of.Account.a_iFriendNews == 2);
        of.Wait(0.5f);
    }

    /// <summary>Opens and closes a profile. Returns whether it offers to send a friend request.</summary>
    /// <summary>Gives the player the monthly mission that counts gifts to friends.</summary>
    private static void AddMissionForGifts(Hero hero)
    {
        const int SendGiftsInAMonth = 310;
        var beginOfMonth = new DateTime(KQ_MissionMGR.ResetTicks(KQ_MissionType.monthly, hero.Service.Now));
        hero.StoreMission(FirstMonthlyPlace, SendGiftsInAMonth, isComplete: false, beginOfMonth);
    }

    /// <summary>
    /// Sends a gift to the only friend. The reply is lost. The game repeats the request by itself, and this reply is
    /// lost too.
    /// </summary>
    private void SendGiftAndLoseReply(Player player)
    {
        player.TapSideButton("friends");
        player.WaitFor(() => player.CanTap("gift"));
        scenario.Faults.Fail(KQ_API.kq_friend, Fault.Lost, times: 2);
        player.Tap("gift");
        player.WaitForMessageBox("text_key_error_connect");
    }

    /// <summary>Returns how often games have asked the service for a list of friends.</summary>
    private int CountRequestsInService() =>
        scenario.InService(service => service.Db.QueryScalar<int>($"SELECT count(*) FROM friend_request"));
}
