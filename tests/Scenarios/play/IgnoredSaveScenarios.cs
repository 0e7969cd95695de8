using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class IgnoredSaveScenarios : SharedStage
{
    /// <summary>
    /// A shared stage has several copies, called channels. Before a player changes to another one, the game saves all
    /// earnings. After that, it must go on saving new ones.
    /// </summary>
    [Fact]
    public void Drops_before_and_after_a_channel_change_are_saved()
    {
        var player = Enter(Hero("Ada"));
        long account = IdOf(player);
        int oldItemCount = CountSavedItems(account);
        DropAndSaveItem(player);

        ChangeChannel(player);
        DropAndSaveItem(player);

        Assert.Equal(oldItemCount + 2, CountSavedItems(account));
    }

    [Fact]
    public void After_a_failed_save_that_the_player_ignored_new_drops_are_still_saved()
    {
        var player = Enter(Hero("Ada"));
        long account = IdOf(player);
        int oldItemCount = CountSavedItems(account);
        DropAndSaveItem(player);

        // Before the game goes to another channel of the stage, it also saves all other earnings. This fails, also when
        // the game repeats the request by itself. The player then presses Ignore.
        Scenario.Faults.Fail(KQ_API.kq_begin_update, Fault.Refused, times: 2);
        ChangeChannel(player, meanwhile: () => player.WaitAndTap("Ignore", Player.FramesToAScene));
        DropAndSaveItem(player);

        Assert.Equal(oldItemCount + 2, CountSavedItems(account));
    }

    private static void ChangeChannel(Player player, Action? meanwhile = null)
    {
        var oldStage = player.Stage;

        // Change to the second channel of the same stage.
        player.Room.SendCS_CHANGEGROUP_REQ(nGroupID: 2, Trial, lTargetID: 0);
        meanwhile?.Invoke();
        player.WaitFor(() => !oldStage.Exists(), Player.FramesToAScene);
        player.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bOBJReady: true, a_bGameStarted: true },
            Player.FramesToAScene
        );
    }

    /// <summary>Lets the hero find an item, and waits until the game has sent it to the service.</summary>
    private static void DropAndSaveItem(Player player)
    {
        player.HeroInStage.AddDropITEM(player.Stage.a_vStageDB!.a_vStageData!.a_vDropGroup!);
        player.Step();
        player.WaitFor(() => player.Stage.a_vGamePanel!.a_dicSavePacket.Count == 0);
    }

    private int CountSavedItems(long account) =>
        Scenario.InService(service => Service.Hero.FindCurrent(service, account)!.Record.a_vITEMs.Count);
}
