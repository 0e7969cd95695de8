namespace Orvane.Game;

// Playing one stage again and again: the countdown before each run.
public partial class KQ_StageUI
{
    /// <summary>The start button that the countdown presses.</summary>
    public KQ_ExploreButtonCtrl? m_vExploreButtonCtrl;

    /// <summary>The countdown's panel.</summary>
    public SceneObject? m_vConsecutively;

    /// <summary>Its seconds. Hidden once they have run out, so that they start only one run.</summary>
    [Needed]
    public Label m_vConsecutivelyTimeLabel = null!;

    private float m_fConsecutivelyTime;
    private int m_iShownSeconds = -1;

    public void ResetConsecutivelyExplore()
    {
        m_vConsecutively.OrNull()?.SetActive(true);
        m_vConsecutivelyTimeLabel.Owner.SetActive(true);
        KQ_GameMGR.a_bConsecutivelyFlag = true;
        m_fConsecutivelyTime = KQ_FormulaData.GetConsecutivelyExplorationWaittingTime();
    }

    public void CancelConsecutivelyExplore()
    {
        m_vConsecutively.OrNull()?.SetActive(false);
        KQ_GameMGR.a_bConsecutivelyFlag = false;
    }

    /// <summary>Ends the run and shows what it has brought.</summary>
    public void StopConsecutivelyExplore()
    {
        CancelConsecutivelyExplore();
        CheckContinuityExploreRsult();
    }

    public void ConsecutivelyExploreTime(long lPrice)
    {
        if (Account.a_lAdventurePoint < lPrice)
        {
            CancelConsecutivelyExplore();
            OfferAdventurePoints(CreateEventDelegate(this, nameof(CheckContinuityExploreRsult)))
                .OrNull()
                ?.Add<MisclickGuard>();
            return;
        }

        m_fConsecutivelyTime -= Time.Delta;
        m_vConsecutively.OrNull()?.SetActive(true);
        if ((int)m_fConsecutivelyTime != m_iShownSeconds)
            ResetFormatKEY(m_vConsecutivelyTimeLabel, "text_key_seconds", m_iShownSeconds = (int)m_fConsecutivelyTime);

        if (m_fConsecutivelyTime >= 0 || m_vStageDB?.a_vStageData is not { } vStage)
            return;

        m_vConsecutivelyTimeLabel.Owner.SetActive(false);
        var vReward = KQ_AccountMGR.a_inst.a_vContinuityReward ??= new();
        (vReward.m_iMinGrade, vReward.m_iMaxGrade) = (vStage.a_iDropGradeMIN, vStage.a_iDropGradeMAX);
        m_vExploreButtonCtrl.OrNull()?.StartExplore();
    }

    /// <summary>Says that the points are too few, and leads to the shop.</summary>
    public SceneObject? OfferAdventurePoints(Callback? onDecline) =>
        AskToConfirm(
            Localization.Get("text_key_error_advpoint_shortage"),
            CreateEventDelegate(this, nameof(OpenShopLife)),
            "text_key_ui_yes",
            "text_key_ui_no",
            onNo: onDecline
        );

    private void UpdateRepeat()
    {
        if (!KQ_GameMGR.a_bConsecutivelyFlag)
        {
            m_vConsecutively.OrNull()?.SetActive(false);
        }
        else if (
            m_bDonotInitPOPUPs
            && m_vUICamera.OrNull() is { Enabled: true }
            && m_vStageDB?.a_vStageData is { } vStage
        )
        {
            // Input is back and the stage has not begun: its start was refused. And a stage that is new to him the hero
            // can't play alone.
            if (m_vConsecutivelyTimeLabel.Owner.Active && m_vCHAR?.HasCleared(vStage) == true)
                ConsecutivelyExploreTime(StageMode.Get(vStage).PriceOf(vStage));
            else
                StopConsecutivelyExplore();
        }
    }
}
