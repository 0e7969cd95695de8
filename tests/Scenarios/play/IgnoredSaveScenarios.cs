using Orvane.Service;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

public sealed class IgnoredSaveScenarios : SharedStage
{
    [Theory]
    [InlineData(0)]
    [InlineData(2)]
    public void Drops_after_a_channel_change_are_saved_even_if_the_previous_save_was_ignored(int iFaults)
    {
        var ada = Enter(Hero("Ada"));
        long id = IdOf(ada);
        int had = Stored();
        DropOne(ada);

        Scenario.Faults.Fail(kq_begin_update, Fault.Refused, iFaults);
        var left = ada.Stage;
        ada.Room.SendCS_CHANGEGROUP_REQ(2, Trial, 0);
        ada.WaitFor(
            () =>
            {
                if (ada.CanTap("Ignore"))
                    ada.Tap("Ignore");
                return !left.Exists();
            },
            3000
        );
        ada.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bOBJReady: true, a_bGameStarted: true },
            Player.FramesToAScene
        );
        DropOne(ada);

        Assert.Equal(had + 2, Stored());

        int Stored() => Scenario.InService(service => Service.Hero.FindCurrent(service, id)!.Record.a_vITEMs.Count);
    }

    private static void DropOne(Player player)
    {
        player.Stage.a_vMainChar!.AddDropITEM(player.Stage.a_vStageDB!.a_vStageData!.a_vDropGroup!);
        player.Step();
        player.WaitFor(() => player.Stage.a_vGamePanel!.a_dicSavePacket.Count == 0);
    }
}
