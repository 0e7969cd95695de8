namespace Orvane.Game;

// Repeating an adventure automatically: the countdown before each run.
public partial class KQ_StageUI
{
    /// <summary>Start button, which the countdown presses at its end.</summary>
    public KQ_ExploreButtonCtrl? m_vExploreButtonCtrl;

    /// <summary>Panel with the countdown.</summary>
    public SceneObject? m_vConsecutively;

    /// <summary>
    /// Seconds of the countdown. Hidden when the countdown has ended, so that it starts only one run.
    /// </summary>
    [Needed]
    public Label m_vConsecutivelyTimeLabel = null!;

    private float m_fConsecutivelyTime;
    private int m_iShownSeconds = -1;

    /// <summary>Begins to repeat the current stage.</summary>
    public void ResetConsecutivelyExplore()
    {
        m_vConsecutively.OrNull()?.SetActive(true);
        m_vConsecutivelyTimeLabel.Owner.SetActive(true);
        KQ_GameMGR.a_bConsecutivelyFlag = true;
        m_fConsecutivelyTime = KQ_FormulaData.GetConsecutivelyExplorationWaittingTime();
    }

    /// <summary>Stops repeating the stage.</summary>
    public void CancelConsecutivelyExplore()
    {
        m_vConsecutively.OrNull()?.SetActive(false);
        KQ_GameMGR.a_bConsecutivelyFlag = false;
    }

    /// <summary>Stops repeating the stage, and shows what all runs have brought.</summary>
    public void StopConsecutivelyExplore()
    {
        CancelConsecutivelyExplore();
        CheckContinuityExploreRsult();
    }

    /// <summary>
    /// Counts down to the next run and then starts it. Call it once a frame. Stops repeating if the player can't pay
    /// the run.
    /// </summary>
    /// <param name="lPrice">Price of the run in adventure points.</param>
    public void ConsecutivelyExploreTime(long lPrice)
    {
        if (Account.a_lAdventurePoint < lPrice)
        {
            CancelConsecutivelyExplore();
            OfferAdventurePoints(CreateEventDelegate(this, nameof(CheckContinuityExploreRsult)));
            return;
        }

        m_fConsecutivelyTime -= Time.Delta;
        m_vConsecutively.OrNull()?.SetActive(true);
        var iSeconds = (int)m_fConsecutivelyTime;
        if (iSeconds != m_iShownSeconds)
        {
            m_iShownSeconds = iSeconds;
            ResetFormatKEY(m_vConsecutivelyTimeLabel, "text_key_seconds", iSeconds);
        }

        var isTimeUp = m_fConsecutivelyTime < 0;
        if (!isTimeUp || m_vStageDB?.a_vStageData is not { } vStage)
            return;

        // While this label is hidden, UpdateRepeat does not count down, so only one run starts.
        // ResetConsecutivelyExplore shows it again.
        m_vConsecutivelyTimeLabel.Owner.SetActive(false);

        // What all runs have brought is added up here. This also contains the grades of items that the stage can drop.
        KQ_AccountMGR.a_inst.a_vContinuityReward ??= new();
        KQ_AccountMGR.a_inst.a_vContinuityReward.m_iMinGrade = vStage.a_iDropGradeMIN;
        KQ_AccountMGR.a_inst.a_vContinuityReward.m_iMaxGrade = vStage.a_iDropGradeMAX;
        m_vExploreButtonCtrl.OrNull()?.StartExplore();
    }

    /// <summary>Says that the player has too few adventure points, and offers the shop.</summary>
    public void OfferAdventurePoints(Callback? onDecline) =>
        AskToConfirm(
            Localization.Get("text_key_error_advpoint_shortage"),
            CreateEventDelegate(this, nameof(OpenShopLife)),
            "text_key_ui_yes",
            "text_key_ui_no",
            onNo: onDecline
        );

    /// <summary>
    /// Runs the repetition while the window of the stage is open and the player could start the stage, too.
    /// </summary>
    private void UpdateRepeat()
    {
        if (!KQ_GameMGR.a_bConsecutivelyFlag)
        {
            m_vConsecutively.OrNull()?.SetActive(false);
            return;
        }

        var hasShownPopups = m_bDonotInitPOPUPs;
        var isInputEnabled = m_vUICamera.OrNull() is { Enabled: true };
        if (!hasShownPopups || !isInputEnabled || m_vStageDB?.a_vStageData is not { } vStage)
            return;

        // The label is visible only during the countdown. If that has ended and input is enabled again, the service has
        // refused the run. A stage that the hero has never cleared can't be repeated, because the AI may not play it.
        var isCountingDown = m_vConsecutivelyTimeLabel.Owner.Active;
        if (isCountingDown && m_vCHAR?.HasCleared(vStage) == true)
            ConsecutivelyExploreTime(StageMode.Get(vStage).PriceOf(vStage));
        else
            StopConsecutivelyExplore();
    }
}
