using Fail = Orvane.Game.KQ_ResultCtrl.eFailGroups;
using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

[ModeOf(KQ_StageType.plunder)]
internal sealed partial class PlunderMode : WarMode
{
    public override bool TellsOfLastFall => false;

    public override void ShowVictory(KQ_ResultCtrl vWindow, KQ_StageResult eGrade)
    {
        vWindow.Hide(vWindow.LevelRow, vWindow.m_vRankDecoBack);
        vWindow.Show(vWindow.m_vSuccessFailTitle.At(0), Line.plunder_score_title, Line.personal_terri_point_title);
    }

    public override void ShowFall(KQ_ResultCtrl vWindow)
    {
        base.ShowFall(vWindow);
        vWindow.Hide(Line.death_caution, Line.gold, Line.gold_title, vWindow.LevelRow, vWindow.m_vRankDecoBack);
    }

    public override void ShowDefeat(KQ_ResultCtrl vWindow, KQ_StageData vRow)
    {
        vWindow.Hide(vWindow.LevelRow, Fail.btt_go_skill, Fail.btt_go_shop, Fail.btt_go_inven, vWindow.m_vRankDecoBack);
        vWindow.Show(Fail.rtr_cant_revival, Fail.rtr_cant_revival_label);
    }

    public override void ShowPause(KQ_ResultCtrl vWindow)
    {
        base.ShowPause(vWindow);
        vWindow.Show(Line.plunder_notice);
    }
}
