using Success = Orvane.Game.KQ_ResultCtrl.eSuccessGroups;

namespace Orvane.Game;

[ModeOf(KQ_StageType.kaya)]
internal sealed class TowerMode : DungeonMode
{
    protected override string Emblem => "content_kaya";

    protected override Success Again => Success.btt_retry_kaya;

    public override void OfferWaysOn(KQ_ResultCtrl vWindow, KQ_PlayUI vStage, bool bHasNext)
    {
        base.OfferWaysOn(vWindow, vStage, bHasNext: false);
        vWindow.Switch(bHasNext, Success.btt_next_stage);
    }

    public override void ShowDefeat(KQ_ResultCtrl vWindow, KQ_StageData vRow)
    {
        base.ShowDefeat(vWindow, vRow);
        vWindow.Show(KQ_ResultCtrl.eFailGroups.btt_retry_kaya);
    }
}
