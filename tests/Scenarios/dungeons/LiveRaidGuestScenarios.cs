namespace Orvane.Scenarios;

/// <summary>
/// Players gather for a live raid in a hall, to which the host can invite guests from the town. This tests a guest who
/// has accepted an invitation, and is still loading when the host starts the raid. It begins without the guest, but
/// stays open for them.
/// </summary>
public sealed class LiveRaidGuestScenarios : IDisposable
{
    private readonly Scenario scenario = new();
    private Player host = null!;
    private Player guest = null!;

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData(0.9f)]
    [InlineData(0.3f)]
    [InlineData(0f)]
    public void A_guest_who_accepts_just_before_the_host_starts_alone_still_joins_the_raid(float secondsBefore)
    {
        // The guest has not arrived yet, so the game asks the host whether to start alone.
        InviteGuest();
        AskToStartAlone();

        // The guest accepts, and leaves the town. While the hall loads, the guest's game runs no frames.
        AcceptInvitation();
        scenario.Freeze(guest);

        // At once or a moment later, the host agrees to start alone.
        host.Wait(secondsBefore);
        host.Press(Key.Enter);
        host.Wait(2.5f);

        scenario.Unfreeze(guest);
        WaitUntilBothFight();
    }

    [Theory]
    [InlineData(0.3f)]
    [InlineData(0.9f)]
    public void A_guest_who_accepts_just_after_the_host_has_started_alone_still_joins_the_raid(float secondsAfter)
    {
        InviteGuest();
        AskToStartAlone();

        // The host agrees to start alone. A moment later, the guest accepts, and leaves the town.
        host.Press(Key.Enter);
        host.Wait(secondsAfter);
        AcceptInvitation();

        // While the hall loads, the guest's game runs no frames.
        scenario.Freeze(guest);
        host.Wait(2.5f);

        scenario.Unfreeze(guest);
        WaitUntilBothFight();
    }

    [Fact]
    public void A_guest_whose_computer_sleeps_on_the_way_to_the_hall_joins_the_raid_later()
    {
        InviteGuest();
        AcceptInvitation();

        // The guest's computer goes to sleep, so the fight begins with the host alone.
        guest.SuspendComputer();
        StartAlone();

        guest.ResumeComputer();

        WaitUntilBothFight();
    }

    [Fact]
    public void A_guest_whose_game_crashes_on_the_way_can_join_the_raid_from_the_town()
    {
        InviteGuest();
        AcceptInvitation();

        // The guest's game crashes, so the host begins the fight alone.
        scenario.CrashGame(guest);
        StartAlone();

        // The guest starts the game again. The hall for live raids leads to the fight of the host.
        guest = scenario.StartGame("Bo").ReturnToTown().EnterRaidHall();

        WaitUntilBothFight();
    }

    private void InviteGuest()
    {
        host = scenario.StartInTown("Ada", level: 45);
        guest = scenario.StartInTown("Bo", level: 45);
        scenario.MakeFriends(host, guest);
        host.EnterRaidHall(inviteOnly: true).Tap("invitePlayers");
        host.WaitForText("Bo");
        host.TapInRow("Bo", "invite");
        host.WaitForText("Invited");
        host.PressEscape();
        guest.WaitForText("invites you to a Live Raid");
        guest.Wait(0.4f);
    }

    private void AcceptInvitation()
    {
        guest.Press(Key.Enter);
        guest.WaitFor(() => Scenes.Current != KQ_Constant.m_strSceneTown);
    }

    /// <summary>Opens the question whether to start alone. Enter confirms it.</summary>
    private void AskToStartAlone()
    {
        host.WaitAndTap("startRaid");
        host.WaitForText("alone");
        host.Wait(0.4f);
    }

    private void StartAlone()
    {
        host.WaitAndTap("startRaid");
        host.ConfirmMessageBox("alone");
        WaitUntilHostFights(playerCount: 1);
    }

    private void WaitUntilBothFight()
    {
        WaitUntilHostFights(playerCount: 2);
        guest.WaitFor(() => guest.IsInLiveRaid(playerCount: 2), Player.FramesToAScene);
    }

    /// <summary>
    /// Waits until the raid has started with this number of players. The limit covers the countdown of five seconds,
    /// six more seconds for late players, and the loading time.
    /// </summary>
    private void WaitUntilHostFights(int playerCount) =>
        host.WaitFor(() => host.IsInLiveRaid(playerCount), 20 * 60, what: $"a raid with {playerCount}");
}
