using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests a guest who has accepted an invitation to a live raid, and is still loading when the host starts it.
/// </summary>
public sealed class LiveRaidGuestScenarios : IDisposable
{
    private readonly Scenario scenario = new();
    private Player ada = null!;
    private Player bo = null!;

    public void Dispose() => scenario.Dispose();

    /// <param name="lead">
    /// Seconds between the guest's acceptance and the host's confirmation. Negative if the host confirms first.
    /// </param>
    [Theory]
    [InlineData(0.9f)]
    [InlineData(0.3f)]
    [InlineData(0f)]
    [InlineData(-0.3f)]
    [InlineData(-0.9f)]
    public void An_invitation_accepted_as_the_host_starts_alone_still_leads_into_the_raid(float lead)
    {
        Invite();
        ada.WaitAndTap("startRaid");
        ada.WaitForText("alone");
        ada.Wait(0.4f);
        if (lead < 0)
        {
            ada.Press(Key.Enter);
            ada.Wait(-lead);
        }

        bo.Press(Key.Enter);
        bo.WaitFor(() => Scenes.Current != KQ_Constant.m_strSceneTown);

        // The guest's game runs no frames while it loads.
        ada.Companions.Remove(bo);
        ada.Wait(Math.Max(0, lead));
        if (lead >= 0)
            ada.Press(Key.Enter);
        ada.Wait(0.5f);
        if (ada.Shows("with 2 players"))
            ada.Press(Key.Enter);
        ada.Wait(2);
        ada.Companions.Add(bo);
        AwaitBoth();
    }

    public enum Trouble
    {
        Asleep,
        Crashed,
    }

    /// <summary>
    /// The raid stays open for the guest, who can continue to load, or enter again from the town after a crash.
    /// </summary>
    [Theory]
    [InlineData(Trouble.Asleep)]
    [InlineData(Trouble.Crashed)]
    public void A_guest_disconnected_on_the_way_still_joins_the_raid_later(Trouble trouble)
    {
        StartWithGuestOnTheWay(() =>
        {
            if (trouble == Trouble.Asleep)
                bo.Client.SetPaused(true);
            else
                scenario.Kill(bo);
        });
        AwaitFight(members: 1);
        if (trouble == Trouble.Asleep)
            bo.Client.SetPaused(false);
        else
            bo = scenario.Start(Path.GetFileName(bo.DataFolder)).ReturnToTown().GatherForRaid();
        AwaitBoth();
    }

    [Fact]
    public void A_guest_who_never_arrives_loses_the_seat_and_the_host_can_start_alone()
    {
        Invite();
        bo.Press(Key.Enter);
        ada.WaitForText("Bo is on the way.");
        scenario.Kill(bo);
        ada.WaitAndTap("startRaid");
        ada.WaitForText("with 2 players");
        scenario.Advance(TimeSpan.FromMinutes(2));
        ada.WaitFor(() => !ada.Shows("with 2 players"));
        ada.WaitAndTap("startRaid");
        ada.Agree("alone");
        AwaitFight(members: 1);
    }

    private void StartWithGuestOnTheWay(Action trouble)
    {
        Invite();
        bo.Press(Key.Enter);
        ada.WaitForText("Bo is on the way.");
        trouble();
        ada.Picture("guest_coming");
        ada.WaitAndTap("startRaid");
        ada.Agree("with 2 players");
    }

    private void Invite()
    {
        ada = scenario.StartInTown("Ada", 45);
        long host = ada.Account.a_lSerialNO;
        bo = scenario.StartInTown("Bo", 45, slot: 1, prepare: (hero, _) =>
            Friends.AddFriendship(hero.Service, host, hero.Account)
        );
        ada.GatherForRaid(inviteOnly: true).Tap("invitePlayers");
        ada.WaitForText("Bo");
        ada.TapInRow("Bo", "invite");
        ada.WaitForText("Invited");
        ada.Back();
        bo.WaitForText("invites you to a Live Raid");
        bo.Wait(0.4f);
    }

    private void AwaitBoth()
    {
        AwaitFight(members: 2);
        bo.WaitFor(() => Fights(members: 2), Player.FramesToAScene);
    }

    /// <summary>
    /// Waits until the raid has started with this number of players. The limit covers the countdown of five seconds,
    /// six more seconds for late players, and the loading time.
    /// </summary>
    private void AwaitFight(int members) =>
        ada.WaitFor(() => Fights(members), 20 * 60, what: $"Ada's raid with {members}");

    private static bool Fights(int members) =>
        KQ_GameMGR.a_fRealTimeRaidStartOldTime == 0
        && KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true } stage
        && stage.a_vDicCHARs.Count == members;
}
