using Fail = Orvane.Game.KQ_ResultCtrl.eFailGroups;
using Success = Orvane.Game.KQ_ResultCtrl.eSuccessGroups;

namespace Orvane.Game;

// What the result window shows. All of its groups are hidden when a mode is asked.
internal abstract partial class StageMode
{
    /// <summary>A victory leads back to where the same stage can be chosen again.</summary>
    public virtual bool OffersRetryAfterVictory => false;

    /// <summary>So does a defeat.</summary>
    public virtual bool OffersRetryAfterDefeat => false;

    /// <summary>The window opens with the stars, or with the places for them.</summary>
    public virtual bool ShowsStars => true;

    /// <summary>A fallen hero has only so much time to rise.</summary>
    public virtual bool HasRevivalCountdown => true;

    public virtual void ShowVictory(KQ_ResultCtrl vWindow, KQ_StageResult eGrade)
    {
        if (!ShowsStars)
            return;

        vWindow.Show(Success.perfect + (int)eGrade);
        vWindow.SetPartsActive(eGrade < KQ_StageResult.NotBad, Success.magnification);
        vWindow.ResetHeadline(KQ_ResultCtrl.m_strGradeKEYs[(int)eGrade]);
    }

    /// <summary>The buttons that lead on from a victory, but for the one to the lobby.</summary>
    public virtual void ShowNextButtons(KQ_ResultCtrl vWindow, KQ_PlayUI vStage, bool bHasNext)
    {
        vWindow.SetPartsActive(OffersRetryAfterVictory, Success.btt_retry_stage);
        vWindow.SetPartsActive(bHasNext, Success.btt_next_stage_enable);
    }

    public virtual void ShowDeath(KQ_ResultCtrl vWindow) => vWindow.Show(KQ_ResultCtrl.eDeathGroups.death_label);

    public virtual void ShowDefeat(KQ_ResultCtrl vWindow, KQ_StageData vRow) => vWindow.Show(Fail.fail);

    public virtual void ShowPause(KQ_ResultCtrl vWindow) { }

    public virtual bool ShowsItems(KQ_StageResult eResult) => eResult != KQ_StageResult.Failed;

    /// <summary>From which on an item shines.</summary>
    public virtual KQ_ItemGradeType MinHighlightedGrade(KQ_StageData vRow) => (KQ_ItemGradeType)vRow.a_iDropGradeMAX;

    /// <summary>Of those that its start has promised, what the stay has earned.</summary>
    public virtual void ShowStones(KQ_ResultCtrl vWindow) { }

    /// <summary>A fallen hero stands up by himself, for nothing, when his time is over.</summary>
    public virtual bool RevivesAutomatically => false;

    /// <summary>
    /// In a shared stage: lets the time pass that a fallen hero has left, and answers how much that is.
    /// </summary>
    public virtual float UpdateRevivalCountdown(KQ_ResultCtrl vWindow, KQ_CharacterCtrl vHero)
    {
        // Where players fight each other one leaves by a countdown, and nothing else must lead away meanwhile.
        var bLeaving = IsPvp && Stage.OrNull()?.a_vChannelWaitingCTRL != null;
        if (!bLeaving && CountDown(ref vHero.m_fRemainRevivalTime))
            OnRevivalTimeout(vWindow, vHero);

        return vHero.m_fRemainRevivalTime;
    }

    protected virtual void OnRevivalTimeout(KQ_ResultCtrl vWindow, KQ_CharacterCtrl vHero) => vWindow.MMORevival();

    /// <summary>True in the one frame in which the time runs out.</summary>
    protected static bool CountDown(ref float fSeconds) =>
        fSeconds > 0 && (fSeconds -= KQ_TimeMGR.a_inst.a_fDelta) <= 0;
}
