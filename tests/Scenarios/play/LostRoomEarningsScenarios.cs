using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class LostRoomEarningsScenarios : SharedStage
{
    /// <summary>
    /// The game can save the gold of a fight in two ways: when the player leaves the stage, and once a minute through
    /// the connection to the room. If it tries both, the player must not get the gold twice.
    /// </summary>
    [Fact]
    public void Earnings_are_paid_once_if_the_room_is_lost_while_the_player_leaves()
    {
        const int EarnedGold = 300;
        var player = EnterAndWaitForFight();
        long oldGold = player.Account.a_lGold;
        player.HeroRecord.AddGold(EarnedGold);

        // The player leaves, but the network fails. The game can't save the missions, and asks what to do.
        LeaveWhileNetworkFails(player);

        // The room is lost as well. The game connects again, and saves the gold through the room a minute later.
        LoseRoomAndReconnect(player);
        player.Wait(62);

        // Only now, the player presses Ignore, and the game leaves the stage. It must not save the same gold again.
        player.Tap("Ignore");
        player.WaitFor(() => player.IsInTown, Player.FramesToAScene);

        Assert.Equal(oldGold + EarnedGold, GetSavedGold(player));
    }

    /// <summary>Tries to leave the stage, and waits for the message that asks what to do.</summary>
    private void LeaveWhileNetworkFails(Player player)
    {
        Scenario.Faults.Fail(KQ_API.kq_mission_update, Fault.Refused, times: 2);
        player.PressEscape();
        player.WaitAndTap("exit");
        player.WaitFor(() => player.CanTap("Ignore"), frames: 3000);
    }

    private void LoseRoomAndReconnect(Player player)
    {
        Scenario.Disconnect(player);
        player.WaitFor(() => !player.IsConnectedTo(GROUP_TYPE.GAME_ROOM));
        player.WaitFor(() => player.IsConnectedTo(GROUP_TYPE.GAME_ROOM), frames: 3000);
    }

    private Player EnterAndWaitForFight()
    {
        var player = Enter(Hero("Ada"));
        WaitForFirstWave(player);
        return player.WaitForFight();
    }

    private long GetSavedGold(Player player)
    {
        long account = IdOf(player);
        return Scenario.InService(service => new Ledger(service, account, reason: "").AmountOf(KQ_ResourceType.gold));
    }
}
