using Fail = Orvane.Game.KQ_ResultCtrl.eFailGroups;

namespace Orvane.Game;

[ModeOf(KQ_StageType.mission)]
internal sealed class AdventureMode : StageMode
{
    public override bool RetriesDefeat => true;

    public override void ShowDefeat(KQ_ResultCtrl vWindow, KQ_StageData vRow)
    {
        base.ShowDefeat(vWindow, vRow);
        var bCanGoBack = vRow.a_vPrev != null && Account.a_lAdventurePoint >= vRow.a_lUseAdventurePoint;
        vWindow.Show(bCanGoBack ? Fail.btt_prev_stage_enable : Fail.btt_prev_stage_disable);
    }
}
