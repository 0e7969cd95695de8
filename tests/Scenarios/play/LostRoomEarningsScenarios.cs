using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class LostRoomEarningsScenarios : SharedStage
{
    [Fact]
    public void Earnings_are_paid_once_if_the_room_is_lost_while_the_player_leaves()
    {
        const int EarnedGold = 300;
        var player = Enter(Hero("Ada"));
        WaitForFirstWave(player);
        player.WaitForFight();
        long account = IdOf(player);
        long oldGold = player.Account.a_lGold;

        // The game can save this gold in two ways: when the player leaves, and once a minute through the room.
        player.HeroRecord.AddGold(EarnedGold);

        // On leaving, the game fails to save the missions, and asks what to do.
        Scenario.Faults.Fail(KQ_API.kq_mission_update, Fault.Refused, times: 2);
        player.Back();
        player.WaitAndTap("exit");
        player.WaitFor(() => player.CanTap("Ignore"), frames: 3000);

        // The same network failure has also disconnected the room. The game connects again, and saves the gold through
        // the room a minute later.
        Scenario.Disconnect(player);
        player.WaitFor(() => !player.IsOnline(GROUP_TYPE.GAME_ROOM));
        player.WaitFor(() => player.IsOnline(GROUP_TYPE.GAME_ROOM), frames: 3000);
        player.Wait(62);

        // Only now the player goes on, and leaves the stage. The gold must not be paid again.
        player.Tap("Ignore");
        player.WaitFor(() => player.IsInTown, Player.FramesToAScene);

        long newGold = Scenario.InService(service =>
            new Ledger(service, account, reason: "").AmountOf(KQ_ResourceType.gold)
        );
        Assert.Equal(oldGold + EarnedGold, newGold);
    }
}
