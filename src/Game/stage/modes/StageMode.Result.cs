using Fail = Orvane.Game.KQ_ResultCtrl.eFailGroups;
using Success = Orvane.Game.KQ_ResultCtrl.eSuccessGroups;

namespace Orvane.Game;

// Contents of the result window. Everything that belongs to a certain outcome is hidden before these methods are
// called.
internal abstract partial class StageMode
{
    /// <summary>True if the window offers the same stage again after a victory.</summary>
    public virtual bool OffersRetryAfterVictory => false;

    /// <summary>True if the window offers the same stage again after a defeat.</summary>
    public virtual bool OffersRetryAfterDefeat => false;

    /// <summary>True if the mode has grades, which the window shows as stars.</summary>
    public virtual bool ShowsStars => true;

    /// <summary>True if the player has only some seconds to revive a dead hero.</summary>
    public virtual bool HasRevivalCountdown => true;

    /// <summary>Shows a victory with its grade.</summary>
    public virtual void ShowVictory(KQ_ResultCtrl vWindow, KQ_StageResult eGrade)
    {
        if (!ShowsStars)
            return;

        // The parts for the three grades follow each other.
        vWindow.Show(Success.perfect + (int)eGrade);
        var hasBonus = eGrade < KQ_StageResult.NotBad;
        vWindow.SetPartsActive(hasBonus, Success.magnification);
        vWindow.ResetHeadline(KQ_ResultCtrl.m_strGradeKEYs[(int)eGrade]);
    }

    /// <summary>Shows the buttons that lead on after a victory, except the one that leads to the lobby.</summary>
    public virtual void ShowNextButtons(KQ_ResultCtrl vWindow, KQ_PlayUI vStage, bool bHasNext)
    {
        vWindow.SetPartsActive(OffersRetryAfterVictory, Success.btt_retry_stage);
        vWindow.SetPartsActive(bHasNext, Success.btt_next_stage_enable);
    }

    /// <summary>Shows the question whether to revive the hero.</summary>
    public virtual void ShowDeath(KQ_ResultCtrl vWindow) => vWindow.Show(KQ_ResultCtrl.eDeathGroups.death_label);

    /// <summary>Shows a defeat.</summary>
    public virtual void ShowDefeat(KQ_ResultCtrl vWindow, KQ_StageData vRow) => vWindow.Show(Fail.fail);

    /// <summary>Shows a pause.</summary>
    public virtual void ShowPause(KQ_ResultCtrl vWindow) { }

    /// <summary>True if the window lists the items of the stage for this result.</summary>
    public virtual bool ShowsItems(KQ_StageResult eResult) => eResult != KQ_StageResult.Failed;

    /// <summary>Lowest grade of the items that are highlighted.</summary>
    public virtual KQ_ItemGradeType MinHighlightedGrade(KQ_StageData vRow) => (KQ_ItemGradeType)vRow.a_iDropGradeMAX;

    /// <summary>Shows the upgrade stones that the run has brought.</summary>
    public virtual void ShowStones(KQ_ResultCtrl vWindow) { }

    /// <summary>True if a dead hero is revived without a payment when the countdown ends.</summary>
    public virtual bool RevivesAutomatically => false;

    /// <summary>
    /// Counts down the time for a revival in a stage with other players. Call it once a frame. Returns the seconds that
    /// are left.
    /// </summary>
    public virtual float UpdateRevivalCountdown(KQ_ResultCtrl vWindow, KQ_CharacterCtrl vHero)
    {
        // If players fight each other, leaving has a countdown of its own. This one stops meanwhile.
        var isLeaving = IsPvp && Stage.OrNull()?.a_vChannelWaitingCTRL != null;
        if (isLeaving)
            return vHero.m_fRemainRevivalTime;

        var hasJustRunOut = CountDown(ref vHero.m_fRemainRevivalTime);
        if (hasJustRunOut)
            OnRevivalTimeout(vWindow, vHero);

        return vHero.m_fRemainRevivalTime;
    }

    /// <summary>Called when the time for a revival has run out.</summary>
    protected virtual void OnRevivalTimeout(KQ_ResultCtrl vWindow, KQ_CharacterCtrl vHero) => vWindow.MMORevival();

    /// <summary>Subtracts the time of this frame. Returns true only in the frame in which the countdown ends.</summary>
    protected static bool CountDown(ref float fSeconds)
    {
        if (fSeconds <= 0)
            return false;

        fSeconds -= KQ_TimeMGR.a_inst.a_fDelta;
        return fSeconds <= 0;
    }
}
