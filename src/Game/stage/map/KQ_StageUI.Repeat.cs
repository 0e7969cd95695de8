namespace Orvane.Game;

// Repeating an adventure automatically: the countdown before each run.
public partial class KQ_StageUI
{
    /// <summary>Start button, which the countdown presses at its end.</summary>
    public KQ_ExploreButtonCtrl? m_vExploreButtonCtrl;

    /// <summary>Panel with the countdown.</summary>
    public SceneObject? m_vConsecutively;

    /// <summary>Seconds of the countdown. Visible only while it runs.</summary>
    [Needed]
    public Label m_vConsecutivelyTimeLabel = null!;

    private float m_fConsecutivelyTime;
    private int m_iShownSeconds = -1;

    /// <summary>True from the opening of the map until the countdown has started a run.</summary>
    private bool IsCountingDown
    {
        get => m_vConsecutivelyTimeLabel.Owner.Active;
        set => m_vConsecutivelyTimeLabel.Owner.SetActive(value);
    }

    /// <summary>Begins to repeat the current stage.</summary>
    public void ResetConsecutivelyExplore()
    {
        m_vConsecutively.OrNull()?.SetActive(true);
        IsCountingDown = true;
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

            // If the player declines, this shows what all runs have brought.
            var onDecline = CreateEventDelegate(this, nameof(CheckContinuityExploreRsult));
            OfferAdventurePoints(onDecline);
            return;
        }

        m_fConsecutivelyTime -= Time.Delta;
        ShowSecondsLeft();
        var isTimeUp = m_fConsecutivelyTime < 0;
        if (isTimeUp && m_vStageDB?.a_vStageData is { } vStage)
            StartNextRun(vStage);
    }

    private void ShowSecondsLeft()
    {
        m_vConsecutively.OrNull()?.SetActive(true);
        var iSeconds = (int)m_fConsecutivelyTime;
        if (iSeconds == m_iShownSeconds)
            return;

        m_iShownSeconds = iSeconds;
        ResetFormatKEY(m_vConsecutivelyTimeLabel, "text_key_seconds", iSeconds);
    }

    private void StartNextRun(KQ_StageData vStage)
    {
        IsCountingDown = false;

        // This adds up what all runs bring.
        var vTotal = KQ_AccountMGR.a_inst.a_vContinuityReward ??= new();
        vTotal.m_iMinGrade = vStage.a_iDropGradeMIN;
        vTotal.m_iMaxGrade = vStage.a_iDropGradeMAX;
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

        // The end of the countdown requests a run, and switches the input off until the service has replied. Here, the
        // input is on. So if the countdown is over, the service has refused the run.
        var isRunRefused = !IsCountingDown;
        var hasClearedStage = m_vCHAR?.HasCleared(vStage) == true;
        if (hasClearedStage && !isRunRefused)
            ConsecutivelyExploreTime(StageMode.Get(vStage).PriceOf(vStage));
        else
            StopConsecutivelyExplore();
    }
}
