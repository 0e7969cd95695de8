using Fail = Orvane.Game.KQ_ResultCtrl.eFailGroups;
using Success = Orvane.Game.KQ_ResultCtrl.eSuccessGroups;

namespace Orvane.Game;

// What the result window shows. All of its groups are hidden when a mode is asked.
internal abstract partial class StageMode
{
    /// <summary>A victory offers the same stage again at once.</summary>
    public virtual bool RetriesVictory => true;

    /// <summary>So does a defeat.</summary>
    public virtual bool RetriesDefeat => false;

    /// <summary>What has been won so far stays in sight after a defeat.</summary>
    public virtual bool KeepsSpoils => false;

    /// <summary>The window opens with the stars, or with the places for them.</summary>
    public virtual bool PlaysStars => true;

    /// <summary>Whoever may not rise again is told so in a box. It would cover a window that itself counts down to the town.</summary>
    public virtual bool TellsOfLastFall => true;

    /// <summary>The grade as which a victory counts here.</summary>
    public virtual KQ_StageResult GradeOf(KQ_StageResult eGrade) => eGrade;

    public virtual void ShowVictory(KQ_ResultCtrl vWindow, KQ_StageResult eGrade)
    {
        vWindow.Show(Success.perfect + (int)eGrade);
        vWindow.Switch(eGrade < KQ_StageResult.NotBad, Success.magnification);
        vWindow.ResetHeadline(KQ_ResultCtrl.m_strGradeKEYs[(int)eGrade]);
    }

    /// <summary>The buttons that lead on from a victory, but for the one to the lobby.</summary>
    public virtual void OfferWaysOn(KQ_ResultCtrl vWindow, KQ_PlayUI vStage, bool bHasNext)
    {
        vWindow.Switch(RetriesVictory, Success.btt_retry_stage);
        vWindow.Switch(bHasNext, Success.btt_next_stage_enable);
    }

    public virtual void ShowFall(KQ_ResultCtrl vWindow) => vWindow.Show(KQ_ResultCtrl.eDeathGroups.death_label);

    public virtual void ShowDefeat(KQ_ResultCtrl vWindow, KQ_StageData vRow) => vWindow.Show(Fail.fail);

    public virtual void ShowPause(KQ_ResultCtrl vWindow) { }
}
