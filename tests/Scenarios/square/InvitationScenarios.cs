using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests how a player in town ("the guest") is asked whether to join another player's fight. A guest who works as a
/// mercenary follows invitations to a trial without being asked.
/// </summary>
public sealed class InvitationScenarios : IDisposable
{
    private const int Trial = StageIds.Trial;
    private const int EasyBattlefield = StageIds.Battlefield;

    /// <summary>A battlefield that is too hard for the guest.</summary>
    private const int HardBattlefield = 10060300;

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

    [Fact]
    public void Invitations_appear_one_after_the_other_until_the_guest_accepts_one()
    {
        // The name of the first host looks like a formatting tag. It must appear as it is.
        ReceiveInvitation("[b]One", Trial);
        ReceiveInvitation("Two", Trial);
        ReceiveInvitation("Three", Trial);
        ReceiveInvitation("Four", Trial);
        Assert.Equal(["[b]One"], GetShownHosts());
        guest.Picture("invitation");

        // Refuse the first invitation with Escape, and the second one with its button.
        guest.PressEscape();
        Assert.Equal(["Two"], GetShownHosts());
        guest.TapButton("text_key_ui_cancel");
        Assert.Equal(["Three"], GetShownHosts());

        // Accept the third one. A message says that the guest can't follow this host, who doesn't exist.
        guest.TapButton("text_key_ui_ok");
        guest.WaitForMessageBox("text_key_ui_fail_changeroom");
        guest.ArriveInTown();

        // Accepting one invitation discards the others, even if it fails. So the fourth one doesn't appear.
        Assert.Empty(guest.Town.a_vPopupUIs!.Children);
    }

    [Fact]
    public void Accepting_an_invitation_to_a_mode_that_has_closed_discards_all_other_invitations()
    {
        const KQ_BattleStatusType Closed = KQ_BattleStatusType.normal;
        const string ClosedMessage = "is closed right now";
        ReceiveInvitation("One", Trial);
        ReceiveInvitation("Two", Trial);
        Assert.Equal(["One"], GetShownHosts());

        // The trials close before the guest accepts. The second invitation doesn't appear any more.
        KQ_AccountCtrl.a_eSubjugateStatus = Closed;
        guest.TapButton("text_key_ui_ok");
        guest.WaitForText(ClosedMessage);
        Assert.Empty(GetShownHosts());
        guest.PressEscape();

        // It is the same with a battlefield.
        ReceiveInvitation("Three", EasyBattlefield);
        ReceiveInvitation("Four", EasyBattlefield);
        Assert.Equal(["Three"], GetShownHosts());
        Assert.False(guest.Shows(ClosedMessage));
        KQ_AccountCtrl.a_eBattleStatus = Closed;
        guest.TapButton("text_key_ui_ok");
        guest.WaitForText(ClosedMessage);
        Assert.Empty(GetShownHosts());
    }

    /// <summary>Players can switch off invitations to the battlefield, which has several difficulties.</summary>
    [Fact]
    public void Invitations_appear_only_if_the_guest_allows_them_and_can_enter_the_stage()
    {
        const int UnknownStage = 77;
        ReceiveInvitation("Unknown stage", UnknownStage);
        Assert.Empty(GetShownHosts());

        KQ_ResMGR.a_inst.a_BattleFieldInviteOption = false;
        ReceiveInvitation("Not allowed", EasyBattlefield);
        Assert.Empty(GetShownHosts());

        KQ_ResMGR.a_inst.a_BattleFieldInviteOption = true;
        ReceiveInvitation("Too hard", HardBattlefield);
        Assert.Empty(GetShownHosts());

        ReceiveInvitation("Suitable", EasyBattlefield);
        Assert.Equal(["Suitable"], GetShownHosts());
    }

    /// <summary>Players can also hire each other as mercenaries. An invited guest was not hired.</summary>
    [Fact]
    public void A_guest_who_accepts_joins_the_hosts_fight_but_not_as_a_mercenary()
    {
        var host = StartHostInTrial();
        host.InviteToFight(guest);

        guest.TapButton("text_key_ui_ok");

        WaitUntilGuestIsWith(host);
        Assert.Null(FindEmployerOfGuest());
    }

    /// <summary>Other players can hire a mercenary for a trial, but not for the battlefield.</summary>
    [Fact]
    public void A_mercenary_joins_a_trial_without_being_asked_but_not_a_battlefield()
    {
        KQ_ResMGR.a_inst.a_eMercenaryType = KQ_MercenaryType.Public;

        // The guest is asked whether to join a battlefield, and refuses.
        ReceiveInvitation("Host of a battlefield", EasyBattlefield);
        Assert.Equal(["Host of a battlefield"], GetShownHosts());
        guest.PressEscape();

        // The guest joins Aldric's trial without pressing anything.
        var host = StartHostInTrial();
        host.InviteToFight(guest);
        guest.WaitForText("Moving to your next fight");
        WaitUntilGuestIsWith(host);
        Assert.Equal(host.Account.a_lSerialNO, FindEmployerOfGuest());
    }

    [Fact]
    public void A_guest_stays_in_town_if_the_stage_of_the_host_fails_to_start()
    {
        const int MapOfTown = 0;
        StartHostInTrial().InviteToFight(guest);

        // The service refuses to start the stage, also when the game tries it again by itself. The guest ignores the
        // error message.
        scenario.Faults.Fail(KQ_API.kq_stage_start, Fault.Refused, times: 2);
        guest.TapButton("text_key_ui_ok");
        guest.TapButton("text_key_ui_ignore");

        // The guest can use the town, and is connected to it again.
        guest.WaitFor(() => guest.CanTap("adventure") && guest.Room.a_bReady && guest.Room.a_iMapID == MapOfTown);
    }

    [Fact]
    public void An_invitation_stays_open_until_the_guest_answers_even_if_the_host_has_left_the_stage()
    {
        var host = StartHostInTrial();
        host.InviteToFight(guest);
        Assert.Equal(["Aldric"], GetShownHosts());

        host.PressEscape();
        host.WaitAndTap("exit");
        host.ArriveInTown();
        Assert.Equal(["Aldric"], GetShownHosts());

        // Now the guest can no longer follow the host, and a message says so.
        guest.TapButton("text_key_ui_ok");
        guest.WaitForMessageBox("text_key_ui_fail_changeroom");
    }

    /// <summary>
    /// While the game waits for the reply to an accepted invitation, it shows no others. If the connection breaks, the
    /// reply will never come, so the game must stop waiting.
    /// </summary>
    [Fact]
    public void Later_invitations_appear_even_if_the_connection_breaks_while_the_guest_accepts_one()
    {
        ReceiveInvitation("One", Trial);
        guest.Wait(0.5f);

        // The guest accepts before the game has noticed that the connection is broken.
        scenario.InService(service => service.RoomServer.Disconnect(type: GROUP_TYPE.GAME_ROOM));
        AcceptAtOnce();

        // Wait until the game notices it. No game time passes meanwhile, so the game can't connect again yet.
        guest.WaitFor(() => !guest.Room.a_bReady, secondsPerFrame: 0);

        // The game connects again.
        guest.WaitFor(() => guest.Room.a_bReady);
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

    /// <summary>Returns the account of the player who has hired the guest as a mercenary, or null.</summary>
    private long? FindEmployerOfGuest()
    {
        const long Nobody = 0;
        long employer = guest.InGame(() => KQ_ResMGR.a_inst.a_lMercenaryHost);
        return employer == Nobody ? null : employer;
    }

    /// <summary>Clicks the accept button of the open question. Unlike a tap, this takes no frame.</summary>
    private void AcceptAtOnce()
    {
        var question = guest.Town.a_vInviteMessage[0].Get<KQ_MessageBoxCtrl>()!;
        question.OnExcute(question.m_vTwoButtonTriggers![0]!.Owner);
    }

    /// <summary>Makes the guest's game receive an invitation of an invented host.</summary>
    private void ReceiveInvitation(string host, int stage)
    {
        lastInventedHost++;
        guest
            .InGame(() => KQ_ResMGR.a_inst)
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
