using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class InvitationScenarios : IDisposable
{
    private const int Trial = StageIds.Trial;
    private const int EasyBattlefield = StageIds.Battlefield;
    private const int HardBattlefield = 10060300;

    private readonly Scenario scenario = new();
    private readonly Player guest;
    private long strangers = 900;

    public InvitationScenarios()
    {
        guest = scenario.StartInTown("Brenna", 30);
        KQ_AccountCtrl.a_eSubjugateStatus = KQ_BattleStatusType.start;
    }

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Invitations_appear_one_at_a_time_and_a_failed_move_discards_the_rest()
    {
        foreach (string name in (string[])["[b]One", "Two", "Three", "Four"])
            Pretend(name, Trial);
        Pretend("Nobody", 77);
        Pretend("Too early", 1);
        Assert.Equal(["[b]One"], Asking());
        guest.Picture("invitation");
        guest.Back();
        Assert.Equal(["Two"], Asking());
        guest.TapButton("text_key_friend_refuse");
        Assert.Equal(["Three"], Asking());

        guest.TapButton("text_key_friend_accept");
        guest.WaitForBox("text_key_ui_fail_changeroom");
        guest.SettleInTown();
        Assert.Empty(guest.Town.a_vPopupUIs!.Children);

        KQ_AccountCtrl.a_eSubjugateStatus = KQ_BattleStatusType.normal;
        Pretend("Five", Trial);
        Pretend("Six", Trial);
        Assert.Equal(["Five"], Asking());
        guest.TapButton("text_key_friend_accept");
        guest.WaitForText("is closed right now");
        Assert.Empty(Asking());
    }

    [Fact]
    public void Battlefield_invitations_appear_only_for_a_suitable_difficulty_and_if_they_are_allowed()
    {
        KQ_ResMGR.a_inst.a_eMercenaryType = KQ_MercenaryType.Public;
        KQ_ResMGR.a_inst.a_BattleFieldInviteOption = false;
        Pretend("Muted", EasyBattlefield);
        KQ_ResMGR.a_inst.a_BattleFieldInviteOption = true;
        Pretend("Beyond him", HardBattlefield);
        Pretend("Fitting", EasyBattlefield);
        Assert.Equal(["Fitting"], Asking());

        KQ_AccountCtrl.a_eBattleStatus = KQ_BattleStatusType.normal;
        guest.TapButton("text_key_friend_accept");
        guest.WaitForText("is closed right now");
        Assert.Empty(Asking());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Guests_join_the_hosts_room_after_accepting_and_mercenaries_without_being_asked(bool mercenary)
    {
        KQ_ResMGR.a_inst.a_eMercenaryType = mercenary ? KQ_MercenaryType.Public : KQ_MercenaryType.None;
        long host = Invite().Account.a_lSerialNO;
        if (mercenary)
            guest.WaitForText("Aldric hired you: Trial of Valour");
        else
            guest.TapButton("text_key_friend_accept");

        guest.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI stage && stage.FindCHAR(host) != null,
            Player.FramesToAScene
        );
        Assert.Equal(mercenary ? host : 0, KQ_ResMGR.a_inst.a_lMercenaryHost);
    }

    [Fact]
    public void A_guest_stays_in_the_town_channel_if_the_stage_fails_to_start()
    {
        Invite();
        scenario.Faults.Fail(KQ_API.kq_stage_start, Fault.Refused, times: 2);
        guest.TapButton("text_key_friend_accept");
        guest.TapButton("text_key_ui_ignore");
        guest.WaitFor(() => guest.Room is { a_iMapID: 0, a_bReady: true } && guest.CanTap("adventure"));
    }

    [Fact]
    public void An_invitation_disappears_when_it_expires()
    {
        Invite();
        Assert.Equal(["Aldric"], Asking());
        scenario.Advance(TimeSpan.FromMinutes(1));
        Pretend("Later", Trial);
        Assert.Equal(["Aldric"], Asking());
        scenario.Advance(TimeSpan.FromMinutes(1));
        Assert.Equal(["Later"], Asking());
        scenario.Advance(TimeSpan.FromMinutes(1));
        Assert.Empty(Asking());
        Pretend("Last", Trial);
        Assert.Equal(["Last"], Asking());
    }

    [Fact]
    public void Repeated_invitations_show_one_question_which_closes_when_the_host_returns_to_town()
    {
        var host = Invite();
        Assert.Equal(["Aldric"], Asking());
        scenario.Advance(TimeSpan.FromSeconds(6));
        CallFrom(host);
        Assert.Equal(["Aldric"], Asking());
        guest.Back();
        Assert.Empty(Asking());

        scenario.Advance(TimeSpan.FromSeconds(6));
        CallFrom(host);
        Assert.Equal(["Aldric"], Asking());
        host.Back();
        host.WaitAndTap("exit");
        host.SettleInTown();
        Assert.Empty(Asking());
    }

    [Fact]
    public void An_answer_lost_with_the_connection_does_not_hide_later_invitations()
    {
        Pretend("One", Trial);
        guest.Wait(0.5f);
        scenario.InService(service => service.RoomServer.Disconnect(type: GROUP_TYPE.GAME_ROOM));
        var box = guest.Town.a_vInviteMessage[0].Get<KQ_MessageBoxCtrl>()!;
        box.OnExcute(box.m_vTwoButtonTriggers![0]!.Owner);
        guest.WaitFor(() => !guest.Room.a_bReady, seconds: 0);
        guest.WaitFor(() => guest.Room.a_bReady);

        Pretend("Two", Trial);
        Assert.Equal(["Two"], Asking());
    }

    private Player Invite() => CallFrom(scenario.StartInTown("Aldric", 30).EnterStage(Trial));

    private Player CallFrom(Player host)
    {
        long target = guest.Account.a_lSerialNO;
        host.Room.SendCS_FRIENDINVITE_REQ(target);
        return host;
    }

    /// <summary>Makes the guest's game receive an invitation that the service has not sent.</summary>
    private void Pretend(string name, int map) =>
        KQ_ResMGR.a_inst.a_vNetworkCtrl.OnCS_INVITE_FRIEND_ACK(
            guest.Room,
            new()
            {
                strName = name,
                nGroupID = 1,
                nMapID = map,
                lFriendID = ++strangers,
            }
        );

    private List<string> Asking()
    {
        guest.Wait(0.5f);
        return [.. guest.Texts.Where(text => text.Contains(" invites you")).Select(text => text.Split(" invites")[0])];
    }
}
