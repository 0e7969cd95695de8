using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the hall in which players gather for a live raid. The first player is the host, who can start the raid for one
/// or two players. A third player starts it at once. The raid begins after a countdown of five seconds.
/// </summary>
public sealed class LiveRaidHallScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    /// <summary>Players gather for a live raid in a hall. The first one there is the host.</summary>
    [Fact]
    public void Only_the_host_can_start_a_raid_for_two_and_a_third_player_starts_it_at_once()
    {
        var ada = StartInHall("Ada");
        var bo = StartInHall("Bo");
        bo.WaitForText("Ada");
        Assert.True(ada.CanTap("startRaid"));
        Assert.False(bo.CanTap("startRaid"));
        ada.Picture("room");

        var cy = StartInHall("Cy");

        // Nobody has pressed a button, but the countdown begins.
        cy.WaitFor(() => cy.Find("countdown") != null);
        cy.Picture("countdown");
        ada.WaitFor(() => ada.Find("popup_realtimeraid_ready") != null, Player.FramesToAScene);
        ada.Picture("ready");
    }

    /// <summary>Players gather for a live raid in a hall, and can invite friends there.</summary>
    [Fact]
    public void A_host_can_invite_a_friend_and_win_alone_after_the_friend_dies()
    {
        var ada = scenario.StartInTown("Ada", level: 45);
        var bo = scenario.StartInTown("Bo", level: 20);
        scenario.MakeFriends(ada, bo);
        ada.GatherForRaid(inviteOnly: true).Picture("room_alone");

        // Look at the friend's profile before inviting them.
        ada.Tap("invitePlayers");
        ada.WaitForText("Bo");
        ada.Picture("invite_list");
        ada.TapInRow("Bo", "look");
        ada.WaitFor(() => ada.Find("detailLayer") != null);
        ada.Picture("room_profile");
        ada.Back();
        ada.Wait(0.5f);
        ada.TapInRow("Bo", "invite");
        ada.WaitForText("Invited");

        // The row still says so after the list has been filled again.
        ada.Widget("players").Get<ListView>()!.Refresh();
        Assert.True(ada.Shows("Invited"));
        ada.Back();

        // Bo accepts the invitation, and Ada starts the raid.
        bo.Agree("Ada");
        ada.WaitFor(() => ((KQ_RealTimeRaidUI)KQ_UIBase.a_vCurrentUI!).a_vDicCHARs.Count == 2, Player.FramesToAScene);
        ada.WaitAndTap("startRaid");
        ada.Enters(KQ_Constant.m_iREALTIMERAIDSTAGE, () => ada.Agree("with 2 players"));
        bo.WaitFor(() => bo.IsInLiveRaid(playerCount: 2), Player.FramesToAScene);

        // Bo dies, and does not revive. Ada wins without him, and he is sent to town.
        bo.DieInRoom();
        bo.WaitForText("Revive within");
        bo.Picture("live_death", afterSeconds: 1.5f);
        ada.Win();
        bo.SettleInTown().AssertInSync();
    }

    /// <summary>From the hall for live raids, players can invite others who are in town.</summary>
    [Fact]
    public void The_invitation_list_has_one_tab_for_friends_and_one_for_guild_members()
    {
        var ada = scenario.StartInTown("Ada", level: 25, prepare: (hero, _) => hero.JoinGuild("Dawn"));
        scenario.StartInTown("Bo", level: 25, prepare: (hero, _) => hero.JoinGuild("Dawn"));

        // The first tab is for friends, and Ada has none.
        ada.GatherForRaid().WaitAndTap("invitePlayers");
        ada.WaitForText("No one to invite right now.");

        ada.WaitAndTap("guild");

        ada.WaitForText("Bo");
        ada.Picture("live_guild");
    }

    /// <summary>From the hall for live raids, players can invite others who are in town.</summary>
    [Fact]
    public void New_friends_appear_in_the_open_invitation_list()
    {
        var ada = scenario.StartInTown("Ada", level: 20);
        var bo = scenario.StartInTown("Bo", level: 20);
        scenario.AddFriendRequest(from: ada, to: bo);
        ada.GatherForRaid(inviteOnly: true).Tap("invitePlayers");
        ada.WaitForText("No one to invite right now.");

        // Bo accepts Ada's friend request.
        bo.TapSideButton("friends");
        bo.WaitAndTap("findTab");
        bo.WaitForText("Ada");
        bo.TapInRow("Ada", "accept");

        ada.WaitFor(() => ada.CanTap("invite"));
    }

    /// <summary>From the hall for live raids, players can invite others who are in town.</summary>
    [Fact]
    public void The_invitation_list_says_if_all_friends_in_town_are_below_the_raid_level()
    {
        var ada = scenario.StartInTown("Ada", level: 20);
        var bo = scenario.StartInTown("Bo", level: 19);
        scenario.MakeFriends(ada, bo);

        // Live raids require level 20, but Ada's only friend has level 19.
        ada.GatherForRaid(inviteOnly: true).Tap("invitePlayers");

        ada.WaitForText("Everyone in town is below level 20.");
        ada.Picture("too_young");
    }

    /// <summary>Players gather for a live raid in a hall. The first one there is the host, who can start it.</summary>
    [Fact]
    public void The_question_to_start_with_two_players_closes_when_one_leaves()
    {
        var ada = StartInHall("Ada");
        var bo = StartInHall("Bo");
        ada.WaitForText("Bo");
        ada.Tap("startRaid");
        ada.WaitForText("Start the raid with 2 players?");

        // Bo returns to town, so the question is no longer right.
        bo.Back();
        bo.SettleInTown();

        Assert.True(ada.Hides("text_key_ui_rtraid_start_ask_02"));
    }

    [Fact]
    public void Players_in_the_hall_receive_the_chat_of_the_room_the_guild_and_the_town_channel()
    {
        var ada = Start("Ada").GatherForRaid();
        var bo = Start("Bo").GatherForRaid();
        var cyInTown = Start("Cy");
        bo.WaitForText("Ada");

        // Ada and Bo, who are in the hall, can read each of these lines.
        SayAndWait(ada, GROUP_TYPE.GAME_ROOM, "to the room");
        SayAndWait(ada, GROUP_TYPE.CHAT_GUILD, "to the guild");
        SayAndWait(cyInTown, GROUP_TYPE.CHAT_CHANNEL, "from the town");

        Player Start(string name) =>
            scenario.StartInTown(name, level: 35, prepare: (hero, _) => hero.JoinGuild("Dawnwatch"));

        void SayAndWait(Player speaker, GROUP_TYPE chat, string text)
        {
            speaker.Ask(() => KQ_ChatCtrl.SendChat(chat, text, SHOW_TYPE.None, btGuild: 0, SHOW_KIND.Count));
            ada.WaitFor(() => ada.HasRead(text));
            bo.WaitFor(() => bo.HasRead(text));
        }
    }

    /// <summary>Players gather for a live raid in a hall. The first one there is the host, who can start it.</summary>
    [Fact]
    public void A_host_whose_computer_sleeps_stays_the_host()
    {
        var ada = StartInHall("Ada");

        // Ada is the host. Her computer sleeps while Bo arrives.
        ada.Client.SetPaused(true);
        var bo = StartInHall("Bo");
        ada.Client.SetPaused(false);

        ada.WaitFor(() => ((KQ_RealTimeRaidUI)KQ_UIBase.a_vCurrentUI!).a_vDicCHARs.Count == 2, Player.FramesToAScene);
        ada.Wait(1);

        // Only the host can start the raid, and that is still Ada.
        Assert.True(ada.CanTap("startRaid"));
        Assert.False(bo.CanTap("startRaid"));

        // Now Bo's computer sleeps, so Ada starts alone. He joins her in the raid later.
        bo.Client.SetPaused(true);
        ada.Wait(1);
        ada.WaitAndTap("startRaid");
        ada.Agree("alone");
        ada.Wait(1);
        bo.Client.SetPaused(false);
        bo.WaitFor(() => bo.IsInLiveRaid(playerCount: 2), Player.FramesToAScene);
    }

    /// <summary>
    /// When the host has started a raid, the players wait for five seconds in a hall. Then they fight.
    /// </summary>
    [Theory]
    [InlineData(0.5f, 0.5f)]
    [InlineData(1.5f, 2f)]
    public void A_player_asleep_during_the_countdown_still_joins_the_fight(
        float secondsBeforeSleep,
        float secondsOfSleep
    )
    {
        var ada = StartInHall("Ada");
        var bo = StartInHall("Bo");
        ada.WaitAndTap("startRaid");
        ada.Agree("with 2 players");
        bo.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_RealTimeRaidUI hall && hall.m_vStartCounterCtrl.Owner.Active);

        // The countdown takes five seconds. Bo sleeps during a part of it.
        bo.Wait(secondsBeforeSleep);
        bo.Client.SetPaused(true);
        ada.Wait(secondsOfSleep);
        bo.Client.SetPaused(false);

        bo.WaitFor(() => bo.IsInLiveRaid(playerCount: 2), Player.FramesToAScene);
    }

    /// <summary>The service has changed the skills, but the game doesn't know that yet.</summary>
    [Fact]
    public void A_skill_change_with_a_lost_reply_is_in_sync_before_a_raid_begins()
    {
        var ada = scenario.StartInTown("Ada", level: 45);
        var equippedSkills = ada.Account.GetCharacterDB()!.a_vSkillSLOTs;
        var skill = equippedSkills.First(one => one?.GetSkillGROUP() == KQ_SkillGroup.Stun)!;

        // Take off a skill. Neither the reply to that nor the one to the automatic retry arrives.
        scenario.Faults.Fail(KQ_API.kq_skill_equip, Fault.Lost, times: 2);
        ada.Account.Start(ada.Account.DoAPI_SKILL_EQUIP(skill, isEquip: false));
        ada.WaitForBox("text_key_error_connect_instability").Back();

        // On the way to the raid, the game loads the account again.
        ada.GatherForRaid().Idle().AssertInSync();
    }

    private Player StartInHall(string name) => scenario.StartInTown(name, level: 45).GatherForRaid();
}
