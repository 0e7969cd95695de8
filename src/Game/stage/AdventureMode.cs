using Fail = Orvane.Game.KQ_ResultCtrl.eFailGroups;

namespace Orvane.Game;

[ModeOf(KQ_StageType.mission)]
internal sealed class AdventureMode : StageMode
{
    private const int LastGuidedChapter = 3;

    public override bool RetriesDefeat => true;

    public override bool Repeats => true;

    public override bool BuffsRaiseGains => true;

    /// <summary>The first chapters have to be won by hand once.</summary>
    public override bool MayPlayItself(KQ_StageDB? vRecord) =>
        vRecord?.a_vStageData?.a_iChapter > LastGuidedChapter || vRecord?.GetBestRank() < KQ_StageResult.Count;

    public override void ShowDefeat(KQ_ResultCtrl vWindow, KQ_StageData vRow)
    {
        base.ShowDefeat(vWindow, vRow);
        var bCanGoBack = vRow.a_vPrev != null && Account.a_lAdventurePoint >= vRow.a_lUseAdventurePoint;
        vWindow.Show(bCanGoBack ? Fail.btt_prev_stage_enable : Fail.btt_prev_stage_disable);
    }
}
