using Success = Orvane.Game.KQ_ResultCtrl.eSuccessGroups;

namespace Orvane.Game;

[ModeOf(KQ_StageType.daily)]
internal sealed class DailyMode : DungeonMode
{
    protected override string Emblem => "content_daily";

    protected override Success Again => Success.btt_retry_daily;

    public override void ShowVictory(KQ_ResultCtrl vWindow, KQ_StageResult eGrade)
    {
        base.ShowVictory(vWindow, eGrade);
        vWindow.Show(Success.btt_halcon_buy);
    }
}
