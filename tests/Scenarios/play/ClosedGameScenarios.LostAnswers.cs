using Orvane.Service;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

// Who gives up a start or a result that went unheard has paid and earned as much as anybody.
public sealed partial class ClosedGameScenarios
{
    [Theory]
    [InlineData(Adventure, kq_stage_result)]
    [InlineData(Daily, kq_pve_stage_result)]
    [InlineData(Tower, kq_pve_stage_result)]
    [InlineData(Raid, kq_pve_stage_result)]
    [InlineData(Trial, kq_save_stageresource_result)]
    public void A_result_whose_answer_is_lost_and_given_up_keeps_what_the_door_keeps(int stage, KQ_API call)
    {
        var (ada, bo) = (Enter("Ada", stage), Enter("Bo", stage));
        var (heard, unheard) = (ada.Account.a_lSerialNO, bo.Account.a_lSerialNO);
        string before = Kept(unheard);
        var moment = stage == Trial ? Moment.Pause : Moment.LastBlow;
        LeaveByTheDoor(ada, moment);

        Reach(bo, moment).WaitFor(() => bo.Stage.a_vResultUI.Exists());
        scenario.Switches.Fail(call, Fault.Lost, 2);
        var left = bo.Stage;
        string[] buttons = [.. new[] { "text_key_ui_ignore", "text_key_ui_continue" }.Select(key => bo.Ask(() => Localization.Get(key)))];
        bo.WaitFor(() => !left.Exists() || Leaves(), Player.FramesToAScene);
        bo.WaitFor(() => bo.Account.IsIdle && !KQ_ResMGR.a_inst.a_bIsSwitching);
        if (!bo.Account.a_bDBSync)
            bo.LoadAgain();

        Assert.Equal(Kept(heard), Kept(unheard));
        Assert.NotEqual(before, Kept(unheard));
        bo.AssertInSync();

        bool Leaves()
        {
            if (Array.Find(buttons, bo.CanTap) is { } button)
                bo.Tap(button);
            else if (!KQ_ResMGR.a_inst.a_bIsSwitching && bo.Account.IsIdle && left.a_vResultUI is { IsClosing: false } window)
                window.OnFinishStage(left.Owner.Add(new KQ_SceneLoader { a_strTargetScene = KQ_ResMGR.CharacterScene }));
            return false;
        }
    }
}
