using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the hall in which players gather for a live raid. The first player is the host, who can start the raid for one
/// or two players. A third player starts it at once. The raid begins after a countdown of five seconds. From the hall,
/// players can invite others who are in town.
/// </summary>
public sealed class LiveRaidHallScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Only_the_host_can_start_a_raid_for_two_but_it_starts_by_itself_with_three_players()
    {
        var ada = StartInHall("Ada");
        var bo = StartInHall("Bo");
        bo.WaitForText("Ada");
        Assert.True(ada.CanTap("startRaid"));
        Assert.False(bo.CanTap("startRaid"));
        ada.Picture("room");

        // The third player completes the party. Nobody presses a button, but the countdown begins, and then the raid.
        var cy = StartInHall("Cy");
        cy.WaitFor(() => cy.Find("countdown") != null);
        cy.Picture("countdown");
        ada.WaitFor(() => ada.Find("popup_realtimeraid_ready") != null, Player.FramesToAScene);
        ada.Picture("ready");
    }

    [Fact]
    public void Below_the_raid_level_the_button_to_the_hall_looks_disabled_and_names_that_level()
    {
        var ada = scenario.StartInTown("Ada", level: 44).OpenRaids();
        Assert.Equal("barred", ada.Widget("liveRaid").Get<Button>()!.Style);

        ada.Tap("liveRaid");

        ada.WaitForText("Live Raids unlock at level 45.");
    }

    [Fact]
    public void A_friend_who_is_invited_from_the_hall_can_join_the_host_there()
    {
        var ada = scenario.StartInTown("Ada", level: 45);
        var bo = scenario.StartInTown("Bo", level: 45);
        scenario.MakeFriends(ada, bo);
        ada.EnterRaidHall(inviteOnly: true).Picture("room_alone");
        ada.Tap("invitePlayers");
        ada.WaitForText("Bo");
        ada.Picture("invite_list");

        LookAtProfile(ada, "Bo");

        // Ada invites Bo. The list still says so after it has been filled again.
        ada.TapInRow("Bo", "invite");
        ada.WaitForText("Invited");
        ada.Widget("players").Get<ListView>()!.Refresh();
        Assert.True(ada.Shows("Invited"));
        ada.PressEscape();

        // Bo accepts.
        bo.ConfirmMessageBox("Ada");
        WaitForTwoPlayersInHall(ada);
    }

    /// <summary>A live raid continues as long as one of the players lives.</summary>
    [Fact]
    public void A_player_can_win_a_live_raid_alone_after_the_ally_has_died()
    {
        var ada = scenario.StartInTown("Ada", level: 80).EnterRaidHall();
        var bo = StartInHall("Bo");
        ada.WaitAndTap("startRaid");
        ada.EnterStageBy(KQ_Constant.m_iREALTIMERAIDSTAGE, () => ada.ConfirmMessageBox("with 2 players"));
        bo.WaitFor(() => bo.IsInLiveRaid(playerCount: 2), Player.FramesToAScene);

        // Bo's hero dies. He could revive for some seconds, but does not.
        bo.DieInRoom();
        bo.WaitForText("Revive within");
        bo.Picture("live_death", afterSeconds: 1.5f);

        // Ada wins without him. The game has already sent him to town.
        ada.FightAndWin();
        bo.ArriveInTown().AssertSameDataAsService();
    }

    [Fact]
    public void The_invitation_list_has_one_tab_for_friends_and_one_for_guild_members()
    {
        var ada = scenario.StartInTown("Ada", level: 45, prepare: (hero, _) => hero.JoinGuild("Dawn"));
        scenario.StartInTown("Bo", level: 45, prepare: (hero, _) => hero.JoinGuild("Dawn"));

        // The first tab is for friends, and Ada has none.
        ada.EnterRaidHall().WaitAndTap("invitePlayers");
        ada.WaitForText("No one to invite right now.");

        ada.WaitAndTap("guild");

        ada.WaitForText("Bo");
        ada.Picture("live_guild");
    }

    [Fact]
    public void New_friends_appear_in_the_open_invitation_list()
    {
        var ada = scenario.StartInTown("Ada", level: 45);
        var bo = scenario.StartInTown("Bo", level: 45);
        scenario.AddFriendRequest(from: ada, to: bo);
        ada.EnterRaidHall(inviteOnly: true).Tap("invitePlayers");
        ada.WaitForText("No one to invite right now.");

        // Bo accepts Ada's friend request.
        bo.TapSideButton("friends");
        bo.WaitAndTap("findTab");
        bo.WaitForText("Ada");
        bo.TapInRow("Ada", "accept");

        ada.WaitFor(() => ada.CanTap("invite"));
    }

    [Fact]
    public void The_invitation_list_says_if_all_friends_in_town_are_below_the_raid_level()
    {
        var ada = scenario.StartInTown("Ada", level: 45);
        var bo = scenario.StartInTown("Bo", level: 44);
        scenario.MakeFriends(ada, bo);

        // Live raids require level 45, but Ada's only friend has level 44.
        ada.EnterRaidHall(inviteOnly: true).Tap("invitePlayers");

        ada.WaitForText("Everyone in town is below level 45.");
        ada.Picture("too_young");
    }

    [Fact]
    public void The_question_to_start_with_two_players_closes_when_one_leaves()
    {
        const string Question = "Start the raid with 2 players?";
        var ada = StartInHall("Ada");
        var bo = StartInHall("Bo");
        ada.WaitForText("Bo");
        ada.Tap("startRaid");
        ada.WaitForText(Question);

        // Bo returns to town, so Ada is alone now.
        bo.PressEscape();
        bo.ArriveInTown();

        Assert.False(ada.Shows(Question));
    }

    [Fact]
    public void Players_in_the_raid_hall_can_read_the_chats_of_the_hall_their_guild_and_the_town()
    {
        var ada = StartGuildMember("Ada").EnterRaidHall();
        var bo = StartGuildMember("Bo").EnterRaidHall();
        bo.WaitForText("Ada");
        var cyInTown = StartGuildMember("Cy");

        AssertAdaAndBoCanRead(ada, GROUP_TYPE.GAME_ROOM, "to the hall");
        AssertAdaAndBoCanRead(ada, GROUP_TYPE.CHAT_GUILD, "to the guild");
        AssertAdaAndBoCanRead(cyInTown, GROUP_TYPE.CHAT_CHANNEL, "to the town");

        Player StartGuildMember(string name) =>
            scenario.StartInTown(name, level: 45, prepare: (hero, _) => hero.JoinGuild("Dawnwatch"));

        void AssertAdaAndBoCanRead(Player speaker, GROUP_TYPE chat, string text)
        {
            speaker.InGame(() => KQ_ChatCtrl.SendChat(chat, text, SHOW_TYPE.None, btGuild: 0, SHOW_KIND.Count));
            ada.WaitFor(() => ada.ChatContains(text));
            bo.WaitFor(() => bo.ChatContains(text));
        }
    }

    [Fact]
    public void In_the_hall_a_host_stays_the_host_and_a_guest_keeps_the_seat_while_their_computers_sleep()
    {
        // Ada is the host. Her computer sleeps while Bo arrives.
        var ada = StartInHall("Ada");
        ada.SuspendComputer();
        var bo = StartInHall("Bo");
        ada.ResumeComputer();

        // Ada is still the host, so only she can start the raid.
        WaitForTwoPlayersInHall(ada);
        ada.Wait(1);
        Assert.True(ada.CanTap("startRaid"));
        Assert.False(bo.CanTap("startRaid"));

        // Now Bo's computer sleeps. He disappears from the hall, so the game asks Ada whether to start alone.
        bo.SuspendComputer();
        ada.Wait(1);
        ada.WaitAndTap("startRaid");
        ada.ConfirmMessageBox("alone");
        ada.Wait(1);

        // The service has kept Bo's seat, so he joins Ada in the raid.
        bo.ResumeComputer();
        bo.WaitFor(() => bo.IsInLiveRaid(playerCount: 2), Player.FramesToAScene);
    }

    [Theory]
    [InlineData(0.5f, 0.5f)]
    [InlineData(1.5f, 2f)]
    public void A_player_whose_computer_sleeps_during_the_countdown_still_joins_the_fight(
        float secondsBeforeSleep,
        float secondsOfSleep
    )
    {
        var ada = StartInHall("Ada");
        var bo = StartInHall("Bo");
        ada.WaitAndTap("startRaid");
        ada.ConfirmMessageBox("with 2 players");

        // Bo's computer sleeps for a shorter or longer part of the countdown.
        WaitForCountdown(bo);
        bo.Wait(secondsBeforeSleep);
        bo.SuspendComputer();
        ada.Wait(secondsOfSleep);
        bo.ResumeComputer();

        bo.WaitFor(() => bo.IsInLiveRaid(playerCount: 2), Player.FramesToAScene);
    }

    /// <summary>
    /// If the service has changed something, but its reply is lost, the game still shows the old state.
    /// </summary>
    [Fact]
    public void The_raid_hall_loads_the_account_again_if_the_reply_to_a_skill_change_was_lost()
    {
        var ada = scenario.StartInTown("Ada", level: 45);
        var equippedSkills = ada.Account.GetCharacterDB()!.a_vSkillSLOTs;
        var skill = equippedSkills.First(one => one?.GetSkillGROUP() == KQ_SkillGroup.Stun)!;

        // Take off a skill. The game repeats the request once, but both replies are lost.
        scenario.Faults.Fail(KQ_API.kq_skill_equip, Fault.Lost, times: 2);
        ada.Account.Start(ada.Account.DoAPI_SKILL_EQUIP(skill, isEquip: false));
        ada.WaitForMessageBox("text_key_error_connect_instability").PressEscape();

        // In the hall, the game has the same data as the service again.
        ada.EnterRaidHall().WaitUntilIdle().AssertSameDataAsService();
    }

    private Player StartInHall(string name) => scenario.StartInTown(name, level: 45).EnterRaidHall();

    /// <summary>Opens the profile of a player in the invitation list, and closes it again.</summary>
    private static void LookAtProfile(Player player, string name)
    {
        player.TapInRow(name, "look");
        player.WaitFor(() => player.Find("detailLayer") != null);
        player.Picture("room_profile");
        player.PressEscape();
        player.Wait(0.5f);
    }

    private static void WaitForTwoPlayersInHall(Player player) =>
        player.WaitFor(
            () => ((KQ_RealTimeRaidUI)KQ_UIBase.a_vCurrentUI!).a_vDicCHARs.Count == 2,
            Player.FramesToAScene
        );

    private static void WaitForCountdown(Player player) =>
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_RealTimeRaidUI hall && hall.m_vStartCounterCtrl.Owner.Active);
}
