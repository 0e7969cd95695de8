using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests how a player in town ("the guest") is asked whether to join another player's fight. A guest who works as a
/// mercenary follows invitations to a trial without being asked.
/// </summary>
public sealed class InvitationScenarios : IDisposable
{
    private const int Trial = StageIds.Trial;

    private readonly Scenario scenario = new();
    private readonly Player guest;
    private long lastInventedHost = 900;

    public InvitationScenarios()
    {
        guest = scenario.StartInTown("Brenna", level: 30);

        // The trials are open.
        KQ_AccountCtrl.a_eSubjugateStatus = KQ_BattleStatusType.start;
    }

    public void Dispose() => scenario.Dispose();

    /// <summary>Players in town can be invited to the fights of others.</summary>
    [Fact]
    public void Invitations_appear_one_at_a_time_and_a_failed_move_discards_the_rest()
    {
        const string NameWithMarkup = "[b]One";
        ReceiveInvitation(NameWithMarkup, Trial);
        ReceiveInvitation("Two", Trial);
        ReceiveInvitation("Three", Trial);
        ReceiveInvitation("Four", Trial);
        Assert.Equal([NameWithMarkup], GetShownHosts());
        guest.Picture("invitation");

        // Escape refuses an invitation, as the button does.
        guest.Back();
        Assert.Equal(["Two"], GetShownHosts());
        guest.TapButton("text_key_friend_refuse");
        Assert.Equal(["Three"], GetShownHosts());

        // These hosts don't exist, so the guest can't follow them.
        guest.TapButton("text_key_friend_accept");
        guest.WaitForBox("text_key_ui_fail_changeroom");
        guest.SettleInTown();

        // So the fourth invitation does not appear.
        Assert.Empty(guest.Town.a_vPopupUIs!.Children);
    }

    [Fact]
    public void An_invitation_to_an_unknown_stage_is_ignored()
    {
        const int UnknownStage = 77;

        // The tables of the game have no stage with this ID.
        ReceiveInvitation("Nobody", UnknownStage);

        Assert.Empty(GetShownHosts());
    }

    /// <summary>Players in town are asked whether they want to join the fight of a host who invites them.</summary>
    [Fact]
    public void Accepting_an_invitation_to_a_trial_that_has_closed_discards_the_rest()
    {
        ReceiveInvitation("One", Trial);
        ReceiveInvitation("Two", Trial);
        Assert.Equal(["One"], GetShownHosts());

        // The trial closes before the guest accepts.
        KQ_AccountCtrl.a_eSubjugateStatus = KQ_BattleStatusType.normal;
        guest.TapButton("text_key_friend_accept");

        guest.WaitForText("is closed right now");

        // The second invitation leads to the same trial, so it does not appear.
        Assert.Empty(GetShownHosts());
    }

    [Fact]
    public void Battlefield_invitations_appear_only_for_a_suitable_difficulty_and_if_they_are_allowed()
    {
        const int EasyBattlefield = StageIds.Battlefield;
        const int HardBattlefield = 10060300;

        // Mercenaries follow other invitations without a question. But they are not hired for the battlefield, so the
        // game asks them too.
        KQ_ResMGR.a_inst.a_eMercenaryType = KQ_MercenaryType.Public;

        // The player has switched invitations to the battlefield off.
        KQ_ResMGR.a_inst.a_BattleFieldInviteOption = false;
        ReceiveInvitation("Unwanted", EasyBattlefield);
        Assert.Empty(GetShownHosts());

        // Now they are on, but this battlefield is too hard for a hero of level 30.
        KQ_ResMGR.a_inst.a_BattleFieldInviteOption = true;
        ReceiveInvitation("Too hard", HardBattlefield);
        Assert.Empty(GetShownHosts());

        // The easy one is suitable.
        ReceiveInvitation("Suitable", EasyBattlefield);
        Assert.Equal(["Suitable"], GetShownHosts());

        // The battlefield closes before the guest accepts.
        KQ_AccountCtrl.a_eBattleStatus = KQ_BattleStatusType.normal;
        guest.TapButton("text_key_friend_accept");
        guest.WaitForText("is closed right now");
        Assert.Empty(GetShownHosts());
    }

    [Fact]
    public void Guests_join_the_hosts_fight_after_accepting()
    {
        var host = StartHostInTrial();
        host.InviteToFight(guest);

        guest.TapButton("text_key_friend_accept");

        WaitUntilGuestIsWith(host);

        // The guest fights beside the host, but not as a mercenary.
        const long NoHost = 0;
        Assert.Equal(NoHost, KQ_ResMGR.a_inst.a_lMercenaryHost);
    }

    [Fact]
    public void Mercenaries_join_the_hosts_fight_without_being_asked()
    {
        // The guest works as a mercenary, whom everybody can hire.
        KQ_ResMGR.a_inst.a_eMercenaryType = KQ_MercenaryType.Public;
        var host = StartHostInTrial();

        host.InviteToFight(guest);

        guest.WaitForText("Aldric hired you: Trial of Valour");
        WaitUntilGuestIsWith(host);
        Assert.Equal(host.Account.a_lSerialNO, guest.Ask(() => KQ_ResMGR.a_inst.a_lMercenaryHost));
    }

    [Fact]
    public void A_guest_stays_in_the_town_channel_if_the_stage_fails_to_start()
    {
        StartHostInTrial().InviteToFight(guest);

        // The guest accepts, but the service refuses to start the stage, and refuses the automatic retry too.
        scenario.Faults.Fail(KQ_API.kq_stage_start, Fault.Refused, times: 2);

        guest.TapButton("text_key_friend_accept");
        guest.TapButton("text_key_ui_ignore");

        // So the guest is still in town, and connected to its room, which has the ID 0.
        guest.WaitFor(() => guest.Room is { a_iMapID: 0, a_bReady: true } && guest.CanTap("adventure"));
    }

    [Fact]
    public void An_invitation_disappears_when_it_expires()
    {
        StartHostInTrial().InviteToFight(guest);
        Assert.Equal(["Aldric"], GetShownHosts());

        // Each invitation lasts two minutes, also while another one is in front of it.
        scenario.Advance(TimeSpan.FromMinutes(1));
        ReceiveInvitation("Later", Trial);
        Assert.Equal(["Aldric"], GetShownHosts());
        scenario.Advance(TimeSpan.FromMinutes(1));
        Assert.Equal(["Later"], GetShownHosts());
        scenario.Advance(TimeSpan.FromMinutes(1));
        Assert.Empty(GetShownHosts());

        // After that, new invitations still appear.
        ReceiveInvitation("Last", Trial);
        Assert.Equal(["Last"], GetShownHosts());
    }

    /// <summary>Players in town are asked whether they want to join the fight of a host who invites them.</summary>
    [Fact]
    public void Repeated_invitations_show_one_question_which_closes_when_the_host_returns_to_town()
    {
        // After a few seconds, a host can invite the same player again.
        var secondsBetweenInvitations = TimeSpan.FromSeconds(6);
        var host = StartHostInTrial();
        host.InviteToFight(guest);
        Assert.Equal(["Aldric"], GetShownHosts());
        scenario.Advance(secondsBetweenInvitations);
        host.InviteToFight(guest);
        Assert.Equal(["Aldric"], GetShownHosts());

        // There is no second question behind the first one.
        guest.Back();
        Assert.Empty(GetShownHosts());

        scenario.Advance(secondsBetweenInvitations);
        host.InviteToFight(guest);
        Assert.Equal(["Aldric"], GetShownHosts());

        // The host leaves the fight while the question is open.
        host.Back();
        host.WaitAndTap("exit");
        host.SettleInTown();
        Assert.Empty(GetShownHosts());
    }

    /// <summary>Players in town are asked whether they want to join the fight of a host who invites them.</summary>
    [Fact]
    public void An_answer_lost_with_the_connection_does_not_hide_later_invitations()
    {
        ReceiveInvitation("One", Trial);
        guest.Wait(0.5f);

        // Accept it at the moment when the connection breaks.
        scenario.InService(service => service.RoomServer.Disconnect(type: GROUP_TYPE.GAME_ROOM));
        var question = guest.Town.a_vInviteMessage[0].Get<KQ_MessageBoxCtrl>()!;
        question.OnExcute(question.m_vTwoButtonTriggers![0]!.Owner);
        guest.WaitFor(() => !guest.Room.a_bReady, seconds: 0);
        guest.WaitFor(() => guest.Room.a_bReady);

        // With the new connection, other invitations appear again.
        ReceiveInvitation("Two", Trial);
        Assert.Equal(["Two"], GetShownHosts());
    }

    private Player StartHostInTrial() => scenario.StartInTown("Aldric", level: 30).EnterStage(Trial);

    private void WaitUntilGuestIsWith(Player host)
    {
        long account = host.Account.a_lSerialNO;
        guest.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI stage && stage.FindCHAR(account) != null,
            Player.FramesToAScene
        );
    }

    /// <summary>Makes the guest's game receive an invitation of an invented host.</summary>
    private void ReceiveInvitation(string host, int stage)
    {
        lastInventedHost++;
        guest
            .Ask(() => KQ_ResMGR.a_inst)
            .a_vNetworkCtrl.OnCS_INVITE_FRIEND_ACK(
                guest.Room,
                new()
                {
                    strName = host,
                    nGroupID = 1,
                    nMapID = stage,
                    lFriendID = lastInventedHost,
                }
            );
    }

    /// <summary>Returns the names of all players whose invitations are visible now.</summary>
    private List<string> GetShownHosts()
    {
        const string Question = " invites you";
        guest.Wait(0.5f);
        return [.. guest.Texts.Where(text => text.Contains(Question)).Select(text => text.Split(Question)[0])];
    }
}
