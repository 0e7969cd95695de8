using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class FriendScenarios
{
    [Fact]
    public void Two_players_can_become_friends_view_each_others_profile_and_end_the_friendship()
    {
        using var scenario = new Scenario();
        var (ada, bo) = (scenario.StartInTown("Ada"), scenario.StartInTown("Bo", 30, slot: 1));
        ada.TapSideButton("friends");
        ada.WaitForText("No friends yet.");
        ada.Picture("nobody");
        Assert.False(ada.CanTap("networkTab") || ada.CanTap("inviteTab"));
        ada.WaitAndTap("findTab");
        ada.WaitAndTap("sent");
        ada.Tap("wanted");
        ada.Type("bo");
        ada.Press(Key.Enter);
        ada.WaitForText("Bo");
        ada.TapInRow("Bo", "add");
        ada.WaitFor(() => ada.CanTap("withdraw"));

        bo.WaitForText("Ada sent you a friend request.");
        Assert.True(KQ_ResMGR.a_eRightTopNotify.HasFlag(KQ_RightTopNotify.friend));
        bo.TapSideButton("friends");
        bo.WaitAndTap("findTab");
        bo.WaitAndTap("accept");
        ada.WaitForText("Bo is now your friend.");

        ada.Tap("friendsTab");
        ada.WaitForText("Lv. 30");
        Assert.True(ada.Shows("Online"));
        ada.TapInRow("Bo", "profile");
        ada.WaitFor(() => ada.Town.ShowsProfile);
        ada.Picture("profile", 1);
        var seen = ada.Town.a_vTopMenu!.a_vUserCtrl!.a_vCharacterDB!;
        Assert.Equal(Stats(bo.Account.GetCharacterDB()!), ada.Ask(() => Stats(seen)));
        ada.Back();

        ada.WaitAndTap("delete");
        ada.Answer("text_key_delete_ask_ok", "text_key_ui_ok")
            .Answer("text_key_impossible_delete_friend_date", "text_key_ui_ok");
        scenario.Advance(TimeSpan.FromDays(1));
        ada.WaitAndTap("delete");
        ada.Answer("text_key_delete_ask_ok", "text_key_ui_ok").WaitForText("No friends yet.");

        static int[] Stats(KQ_CharacterDB hero) =>
            [hero.a_iLevel, .. new[] { KQ_StatType.AP, KQ_StatType.DP, KQ_StatType.HP }.Select(hero.GetSTAT)];
    }

    [Fact]
    public void The_result_of_a_friend_request_is_shown_even_right_after_a_reward_message()
    {
        using var scenario = new Scenario();
        var (ada, bo) = (scenario.StartInTown("Ada"), scenario.StartInTown("Bo"));
        long asked = bo.Account.a_lSerialNO;
        ada.Ask(() => ada.Town).ShowGainMessage("10 gold");
        ada.Ask(() =>
            ada.Account.Start(ada.Account.DoAPI_FRIENDINVITE_GAME((byte)KQ_FriendItemEventAction.Req, asked, null))
        );
        ada.WaitForText("Friend request sent.");
    }

    [Fact]
    public void A_friend_request_can_be_sent_from_a_profile_and_cancelled()
    {
        using var scenario = new Scenario();
        var (ada, bo) = (scenario.StartInTown("Ada"), scenario.StartInTown("Bo"));
        long other = bo.Account.a_lSerialNO;
        ada.WaitFor(() => ada.Town.FindCHAR(other).Exists());
        ada.Town.UserInfoBEGIN(ada.Town.FindCHAR(other));
        ada.WaitAndTap("addFriend");
        ada.Answer("text_key_complete_invite_friend", "text_key_ui_ok");
        bo.WaitForText("Ada sent you a friend request.");

        ada.Back();
        ada.TapSideButton("friends");
        ada.WaitAndTap("findTab");
        ada.WaitAndTap("sent");
        ada.WaitAndTap("withdraw");
        ada.Answer("text_key_ui_req_cancel_mssage", "text_key_ui_ok").WaitForText("0 / 30");
        Assert.Equal(
            0,
            scenario.InService(service => service.Db.QueryScalar<int>($"SELECT count(*) FROM friend_request"))
        );
    }

    [Theory]
    [InlineData(KQ_MenuStyle.ArenaUserDetialInfo)]
    [InlineData(KQ_MenuStyle.HallOfHonor)]
    [InlineData(KQ_MenuStyle.PersonalRank)]
    public void Friend_requests_can_be_sent_to_players_in_rankings(KQ_MenuStyle openedFrom)
    {
        using var scenario = new Scenario();
        var (ada, bo) = (scenario.StartInTown("Ada"), scenario.StartInTown("Bo"));
        ada.Ask(() => ada.Town)
            .ShowUserInfo(null, null, null, null, 0, "Bo", "", -1, 0, KQ_ClassType.blade, openedFrom, true, null);
        ada.WaitAndTap("addFriend");
        ada.Answer("text_key_complete_invite_friend", "text_key_ui_ok");
        bo.WaitForText("Ada sent you a friend request.");
    }

    [Fact]
    public void Profiles_of_friends_have_no_add_button_and_reload_the_friends_list_only_after_changes()
    {
        using var scenario = new Scenario();
        var (ada, bo) = (scenario.StartInTown("Ada"), scenario.StartInTown("Bo"));
        scenario.StartInTown("Cy");
        int before = scenario.Faults.CountOf(KQ_API.kq_load_friend_game);
        bool[] Offers(params string[] names) => Array.ConvertAll(names, name =>
            {
                ada.Ask(() => ada.Town)
                    .ShowUserInfo(
                        null,
                        null,
                        null,
                        null,
                        0,
                        name,
                        "",
                        -1,
                        0,
                        KQ_ClassType.blade,
                        KQ_MenuStyle.PersonalRank,
                        true,
                        null
                    );
                ada.Idle();
                bool offers = ada.CanTap("addFriend");
                ada.Back();
                return offers;
            });

        Assert.Equal([true, true, true], Offers("Bo", "Cy", "Bo"));
        Assert.Equal(before + 1, scenario.Faults.CountOf(KQ_API.kq_load_friend_game));

        var (own, other) = (ada.Account.a_lSerialNO, bo.Account.a_lSerialNO);
        scenario.InService(service =>
            service.Db.Execute($"INSERT INTO friend_request VALUES ({own}, {other}, {service.Now})")
        );
        bo.Ask(() =>
            bo.Account.Start(bo.Account.DoAPI_FRIENDINVITE_GAME((byte)KQ_FriendItemEventAction.Accept, own, null))
        );
        ada.WaitForText("Bo is now your friend.");
        Assert.Equal([false, true, false], Offers("Bo", "Cy", "Bo"));
        Assert.Equal(before + 2, scenario.Faults.CountOf(KQ_API.kq_load_friend_game));
    }

    [Fact]
    public void The_open_friends_window_updates_when_requests_arrive_or_are_cancelled()
    {
        using var scenario = new Scenario();
        var (ada, bo) = (scenario.StartInTown("Ada"), scenario.StartInTown("Bo"));
        long asked = bo.Account.a_lSerialNO;
        bo.TapSideButton("friends");
        bo.WaitAndTap("findTab");
        bo.WaitForText("No pending requests.");
        Tell(KQ_FriendItemEventAction.Req);
        bo.WaitFor(() => bo.CanTap("accept"));
        bo.Picture("arrived");
        Assert.False(bo.CanTap("add"));
        Assert.False(bo.Ask(() => KQ_ResMGR.a_eRightTopNotify.HasFlag(KQ_RightTopNotify.friend)));
        Tell(KQ_FriendItemEventAction.Refuse);
        bo.WaitFor(() => !bo.CanTap("accept"));

        // The game gets no notice of this deletion.
        Tell(KQ_FriendItemEventAction.Req);
        bo.WaitFor(() => bo.CanTap("accept"));
        scenario.InService(service => service.Db.Execute($"DELETE FROM friend_request"));
        bo.Idle().Tap("accept");
        bo.Answer("text_key_friend_request_gone", "text_key_ui_ok").WaitFor(() => !bo.CanTap("accept"));

        void Tell(KQ_FriendItemEventAction action) =>
            ada.Idle().Ask(() => ada.Account.Start(ada.Account.DoAPI_FRIENDINVITE_GAME((byte)action, asked, null)));
    }

    [Fact]
    public void The_mark_of_a_new_friend_request_stays_until_the_request_has_been_seen()
    {
        using var scenario = new Scenario();
        var (ada, bo, cy) = (scenario.StartInTown("Ada"), scenario.StartInTown("Bo"), scenario.StartInTown("Cy"));
        var (own, asked) = (bo.Account.a_lSerialNO, cy.Account.a_lSerialNO);
        scenario.InService(service =>
            service.Db.Execute($"INSERT INTO friend_request VALUES ({own}, {asked}, {service.Now})")
        );
        bo.TapSideButton("friends");
        bo.WaitForText("No friends yet.");
        Answer(ada, KQ_FriendItemEventAction.Req);
        bo.WaitFor(() => bo.Find("findTab/news") != null);

        Answer(cy, KQ_FriendItemEventAction.Refuse);
        bo.WaitFor(() => bo.Account.a_iFriendNews == 2);
        bo.Wait(0.5f);
        Assert.NotNull(bo.Find("findTab/news"));
        bo.Tap("findTab");
        bo.WaitFor(() => bo.CanTap("accept"));
        Assert.Null(bo.Find("findTab/news"));

        // A reload of the account must not mark requests that are already visible as new.
        bo.Run(bo.Account.Load(null));
        Assert.Null(bo.Idle().Find("friends/friendsNew"));

        void Answer(Player player, KQ_FriendItemEventAction action) =>
            player.Ask(() => player.Account.Start(player.Account.DoAPI_FRIENDINVITE_GAME((byte)action, own, null)));
    }

    [Fact]
    public void A_former_friend_disappears_from_the_open_list_when_the_player_sends_a_gift()
    {
        using var scenario = new Scenario();
        var (ada, bo) = (scenario.StartInTown("Ada"), scenario.StartInTown("Bo"));
        var (one, other) = (ada.Account.a_lSerialNO, bo.Account.a_lSerialNO);
        scenario.InService(service => Friends.AddFriendship(service, one, other));
        ada.TapSideButton("friends");
        ada.WaitFor(() => ada.CanTap("gift"));

        // The game gets no notice of this deletion, as when a friend deletes their account.
        scenario.InService(service => service.Db.Execute($"DELETE FROM friend"));
        ada.Tap("gift");
        ada.Answer("text_key_not_found_friend", "text_key_ui_ok").WaitForText("No friends yet.");
    }

    [Fact]
    public void Friends_whose_heroes_failed_to_load_appear_when_the_tab_is_clicked_again()
    {
        using var scenario = new Scenario();
        var ada = scenario.StartInTown("Ada");
        long own = ada.Account.a_lSerialNO;
        scenario.InService(service =>
            Friends.AddFriendship(service, own, Veterans.CreatePlayer(service, "Bo", 42, "bo").Account)
        );
        scenario.Faults.Fail(KQ_API.kq_friendcharlist, Fault.Refused, 2);
        ada.TapSideButton("friends");
        ada.Answer("text_key_error_connect", "text_key_ui_ignore");
        ada.Idle().Tap("friendsTab");
        ada.WaitForText("Lv. 42");
    }

    [Fact]
    public void A_player_found_by_name_stays_listed_however_fast_the_request_tabs_are_switched()
    {
        using var scenario = new Scenario();
        var (ada, _, _) = (scenario.StartInTown("Ada"), scenario.StartInTown("Bo"), scenario.StartInTown("Cy"));
        ada.TapSideButton("friends");
        ada.WaitAndTap("findTab");
        ada.WaitFor(() => Offered() == 2);
        ada.Tap("wanted");
        ada.Type("bo");
        ada.Press(Key.Enter);
        ada.WaitFor(() => Offered() == 1);

        // Make both calls before the first answer arrives, because the frames of a scenario wait for answers.
        ada.Town.a_vFriendScreen!.OnClickReqWaitButton();
        ada.Town.a_vFriendScreen!.OnClickAcceptWaitButton();
        ada.Wait(1);
        Assert.Equal(1, Offered());

        int Offered() => ada.Ask(() => ada.Town.a_vFriendScreen!.m_vMakeGameFriendRightGrid.Count);
    }

    /// <summary>
    /// Simulates a service that has handled another request meanwhile, and no longer remembers its answer to the gift.
    /// </summary>
    [Fact]
    public void A_gift_with_a_lost_reply_counts_for_missions_even_though_its_retry_is_refused()
    {
        const int Mission = 301,
            GiftsInAMonth = 310;
        using var scenario = new Scenario();
        var ada = scenario.StartInTown("Ada", 20, prepare: (hero, _) =>
        {
            Friends.AddFriendship(
                hero.Service,
                hero.Account,
                Veterans.CreatePlayer(hero.Service, "Bo", 20, "bo").Account
            );
            long month = KQ_MissionMGR.ResetTicks(KQ_MissionType.monthly, hero.Service.Now);
            Missions.Store(hero.Service.Db, hero.Account, new(Mission, GiftsInAMonth, false, false, month, 0));
        });
        ada.TapSideButton("friends");
        ada.WaitFor(() => ada.CanTap("gift"));
        scenario.Faults.Fail(KQ_API.kq_friend, Fault.Lost, 2);
        ada.Tap("gift");
        ada.WaitForBox("text_key_error_connect");
        scenario.InService(service => service.Db.Execute($"DELETE FROM last_answer"));
        ada.Answer("text_key_error_connect", "text_key_ui_popup_retry");
        ada.Answer("text_key_ui_already_send_friend", "text_key_ui_ok");
        ada.WaitFor(() => ada.Missions.GetMission(Mission)!.a_iProgressValue == 1);
        ada.AssertInSync();
    }

    [Fact]
    public void The_time_until_the_next_gift_counts_down_in_the_open_list()
    {
        using var scenario = new Scenario();
        var (ada, bo) = (scenario.StartInTown("Ada"), scenario.StartInTown("Bo"));
        var (one, other) = (ada.Account.a_lSerialNO, bo.Account.a_lSerialNO);
        scenario.InService(service => Friends.AddFriendship(service, one, other));
        ada.TapSideButton("friends");
        ada.WaitAndTap("gift");
        ada.WaitForText("23h");
        scenario.Advance(TimeSpan.FromHours(23.5));
        ada.WaitForText("29m");
        Assert.False(ada.CanTap("gift"));
        scenario.Advance(TimeSpan.FromHours(0.5));
        ada.WaitFor(() => ada.CanTap("gift"));
    }

    [Theory]
    [InlineData("friendsTab", KQ_API.kq_load_friend_game, "friendsTab", "delete")]
    [InlineData("findTab", KQ_API.kq_load_friend_invite, "findTab", "accept")]
    [InlineData("findTab", KQ_API.kq_load_friend_invite, "received", "accept")]
    public void A_list_that_failed_to_load_appears_when_its_tab_is_clicked_again(
        string tab,
        KQ_API call,
        string again,
        string button
    )
    {
        using var scenario = new Scenario();
        var (ada, bo) = (scenario.StartInTown("Ada"), scenario.StartInTown("Bo"));
        var (own, other) = (ada.Account.a_lSerialNO, bo.Account.a_lSerialNO);
        scenario.InService(service =>
        {
            if (tab == "friendsTab")
                Friends.AddFriendship(service, own, other);
            else
                service.Db.Execute($"INSERT INTO friend_request VALUES ({other}, {own}, {service.Now})");
        });
        scenario.Faults.Fail(call, Fault.Refused, 2);
        ada.TapSideButton("friends");
        if (tab == "findTab")
            ada.Idle().Tap(tab);
        ada.Answer("text_key_error_connect", "text_key_ui_ignore");
        ada.Idle().Tap(again);
        ada.WaitFor(() => ada.CanTap(button), 600);
    }

    [Fact]
    public void The_friends_button_is_marked_for_new_players_who_have_requests()
    {
        using var scenario = new Scenario(setup: new ServiceSetup { Residents = true });
        scenario.Start("Ada").SignIn("Ada").GoTo(KQ_Constant.m_strSceneTown).SettleInTown();
        Assert.True(KQ_ResMGR.a_eRightTopNotify.HasFlag(KQ_RightTopNotify.friend));
    }

    [Fact]
    public void Residents_become_friends_with_the_player_and_exchange_friendship_points_daily()
    {
        using var scenario = new Scenario(setup: new ServiceSetup { Residents = true });
        var ada = scenario.StartInTown("Ada", 20);
        Assert.True(KQ_ResMGR.a_eRightTopNotify.HasFlag(KQ_RightTopNotify.friend));
        ada.TapSideButton("friends");
        ada.WaitAndTap("findTab");
        ada.WaitForText("3 / 30");
        ada.Picture("requests");
        foreach (string button in new[] { "accept", "accept", "accept", "add", "add" })
        {
            ada.WaitFor(() => Row(button) != null && ada.CanTap("search"));
            string first = NameBeside(button)!;
            ada.Tap(Row(button)!);
            ada.WaitFor(() => NameBeside(button) != first);
        }

        scenario.Advance(TimeSpan.FromMinutes(1));
        ada.WaitForText("is now your friend.");
        ada.WaitAndTap("friendsTab");
        ada.WaitForText("5 / 30");
        ada.WaitForText("Lv. 20");
        ada.Tap("byLevel");
        ada.Step();
        var levels = ada.Texts.Where(text => text.StartsWith("Lv. ")).Select(text => int.Parse(text[4..])).ToList();
        Assert.Equal(levels.OrderDescending(), levels);

        ada.Tap(Row("profile")!);
        ada.WaitFor(() => ada.CanTap("compare"));
        Assert.All(ada.Town.a_vUserInformationCTRL!.m_vUserItemEquipStateCtrl.m_vEquipSLOTs, slot =>
            Assert.True(slot.Owner.Active)
        );
        ada.Back();
        ada.WaitFor(() => ada.CanTap("byLevel"));

        var counted = ada.Count(KQ_MissionConditionType.friendshippoint_gift);
        int points = ada.Account.a_iFriendshipPoint;
        ada.Tap(Row("gift")!);
        ada.WaitForText("23h");
        ada.Picture("friends");
        Assert.Equal([1], counted());
        Assert.Equal($"{points + 10:N0}", ada.TextOf("popup_friendscreen/friendship/value"));

        // Closing the window must not cancel the running calls.
        ada.WaitAndTap("giftAll");
        ada.Back();
        ada.WaitFor(() => ada.Account.a_iFriendshipPoint == points + 50);

        scenario.Advance(TimeSpan.FromDays(1));
        ada.SettleInTown().TapSideButton("friends");
        ada.WaitFor(() => Row("gift") != null);
        ada.WaitAndTap("giftAll");
        ada.WaitFor(() => ada.Account.a_iFriendshipPoint == points + 100);

        // Nobody can get another gift today, so the button looks disabled.
        ada.Wait(0.5f);
        ada.Picture("all gifts sent");
        Assert.Equal("barred", ada.Widget("giftAll").Get<Button>()!.Style);

        long account = ada.Account.a_lSerialNO;
        Assert.Equal(
            5,
            scenario.InService(service =>
                Mailbox.GetMails(service, account).Count(mail => mail.Resource == KQ_ResourceType.friendship)
            )
        );
        ada.AssertInSync();

        string? NameBeside(string button) =>
            Row(button)?.FindAbove<KQ_FriendItemCtrl>()?.Owner.FindDescendant("nickname")?.Get<Label>()?.Text;

        SceneObject? Row(string button) =>
            ada
                .Town.a_vFriendScreen?.Owner.FindAll<Button>()
                .Select(one => one.Owner)
                .FirstOrDefault(one => one.Name == button);
    }
}
