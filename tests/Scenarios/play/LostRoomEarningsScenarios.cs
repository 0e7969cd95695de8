using Orvane.Service;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

public sealed class LostRoomEarningsScenarios : SharedStage
{
    [Fact]
    public void Earnings_are_paid_once_if_the_room_is_lost_while_the_player_leaves()
    {
        var ada = Enter(Hero("Ada"));
        ada.WaitFor(() => Monsters(ada).Count == 5 && ada.CanTap("pause"));
        var (id, gold) = (IdOf(ada), ada.Account.a_lGold);
        ada.Account.GetCharacterDB()!.AddGold(300);
        ada.Back();
        ada.WaitFor(() => ada.CanTap("exit"));
        Scenario.Faults.Fail(kq_mission_update, Fault.Refused, 2);
        ada.Tap("exit");
        ada.WaitFor(() => ada.CanTap("Ignore"), 3000);

        // A network failure that interrupts the call also disconnects the room.
        Scenario.Service.RoomServer.Disconnect(type: GROUP_TYPE.GAME_ROOM);
        ada.WaitFor(() => !ada.IsOnline(GROUP_TYPE.GAME_ROOM));
        ada.WaitFor(() => ada.IsOnline(GROUP_TYPE.GAME_ROOM), 3000);
        ada.Wait(62);
        ada.Tap("Ignore");
        ada.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_SquareUI, Player.FramesToAScene);

        Assert.Equal(
            gold + 300,
            Scenario.InService(service => new Ledger(service, id, "").AmountOf(KQ_ResourceType.gold))
        );
    }
}
