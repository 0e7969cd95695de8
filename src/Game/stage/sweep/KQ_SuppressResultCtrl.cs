using static Orvane.Game.KQ_MissionConditionType;
using Report = System.Collections.Generic.Dictionary<Orvane.Game.KQ_MissionConditionType, int>;

namespace Orvane.Game;

/// <summary>
/// Result window of a sweep. Calculates what each run brings, reports that to the service, and then shows the runs one
/// after the other.
/// </summary>
public partial class KQ_SuppressResultCtrl : KQ_SimpleComp
{
    public KQ_StagePrepareCtrl? m_vPrepareWindow;

    /// <summary>Buttons that start another sweep.</summary>
    [Needed]
    public KQ_SuppressionCtrl[] m_vSuppressionButtons = [];

    /// <summary>Buttons that lead out of the window. Disabled until all runs have been shown.</summary>
    [Needed]
    public Button[] m_vExits = [];

    /// <summary>Covers the window while the runs are shown. A click on it shows all of them at once.</summary>
    public SceneObject? m_vBusy;

    public Label? m_vHeadline;

    /// <summary>Number of tickets that the player has left.</summary>
    public Label? m_vTicketLabel;

    private KQ_CharacterDB m_vCHAR = null!;
    private KQ_StageData m_vStage = null!;
    private int m_iRepeatCount;
    private long m_lTotalGold;
    private long m_lTotalExp;
    private long m_lAutoSellTotal;

    /// <summary>Experience of the run that was shown last.</summary>
    private long m_lOneChanceGainExp;

    /// <summary>Opens the window after the service has accepted a sweep.</summary>
    /// <param name="iRepeatCount">Number of runs.</param>
    public virtual void Enable(int iRepeatCount)
    {
        var vHero = Account.GetCharacterDB();
        var vStage = vHero?.GetStageDB(KQ_ResMGR.a_inst.a_iCurrentStageID)?.a_vStageData;
        if (iRepeatCount < 1 || vStage == null)
            return;

        m_iRepeatCount = iRepeatCount;
        m_vCHAR = vHero!;
        m_vStage = vStage;
        Owner.SetActive(true);
        ResetSuppressResultWindow();
    }

    /// <summary>
    /// Prepares the window, and calculates and reports the runs. They are shown after the reply of the service.
    /// </summary>
    public virtual void ResetSuppressResultWindow()
    {
        ClearTotals();
        ResetFormatKEY(m_vHeadline, "text_key_ui_sweep_result", new LocalizedText(m_vStage.a_strNameKey));

        // The hero gets all experience at once, but this copy shows how the level rises from run to run.
        CopyHero();
        Array.ForEach(m_vSuppressionButtons, vButton => vButton.ResetSuppression(m_vPrepareWindow, this));
        ResetWealth(m_vTicketLabel, Account.a_iBoostSUPPRESSIONPoint);
        SuppressButtonsLock(true);
        ResetMissionCTRL();

        // Calculates what all runs bring, and reports it to the service.
        RewardResultToAPI();
        ResetCharEXP(bHighlightsChange: false);
    }

    /// <summary>Called when the service has paid the items that were sold automatically.</summary>
    public void OnSuppressionAutoSell(long lGold) => m_lAutoSellTotal = lGold;

    /// <summary>Called when the service has received the report: shows the runs.</summary>
    public void OnRewardResultAPIComplete()
    {
        m_vPrepareWindow.OrNull()?.ResetExploreMission();
        m_vPrepareWindow.OrNull()?.ResetLabels();
        Start(ResetAcquisitionITEM());
        KQ_FeedbackMGR.NoteStageCleared(m_vStage.a_iID);
    }

    /// <summary>Empties the window, and opens mail that has arrived meanwhile.</summary>
    public void ResetResultLabel()
    {
        ClearTotals();
        CurrentScreen?.OpenMailPreviewCTRL();
    }

    /// <summary>Closes the window, and pays a reward for a new level.</summary>
    public void Close()
    {
        ResetResultLabel();
        Owner.SetActive(false);
        (CurrentScreen as KQ_StageUI).OrNull()?.DoCloseSuppressionLevelUpReward();
    }

    private void CopyHero()
    {
        m_vTempCHAR = KQ_CharacterDB.CreateDB((KQ_ClassType)m_vCHAR.a_iID, m_vCHAR.a_lEXP, m_vCHAR.a_eGearSetID);
        m_vTempCHAR.UpdateSTATs();
    }

    /// <summary>Calculates all runs, counts them for the missions, and reports them to the service.</summary>
    private void RewardResultToAPI()
    {
        for (var i = 0; i < m_iRepeatCount; i++)
            EarnRun((byte)i);

        CountRunsForMissions();

        // bSubjugateType stands for trials, which can't be swept. A sweep takes no time.
        Start(
            Account.DoAPI_STAGE_RESULT_ITEM(
                bSubjugateType: false,
                bSuccess: true,
                m_vStage.a_iID,
                m_iRepeatCount,
                iSecond: 0,
                m_lTotalGold,
                m_lTotalExp,
                bTutorial: false,
                CreateEventDelegate(this, nameof(OnRewardResultAPIComplete))
            )
        );
    }

    private static bool IsLastOfChapter(KQ_StageData vStage)
    {
        var isLastOfGame =
            vStage is { a_iChapter: KQ_Constant.m_iLASTSTAGECHAPTER, a_iMission: KQ_Constant.m_iMaxChapterStageCount };
        return isLastOfGame || vStage.a_vNext?.a_iChapter > vStage.a_iChapter;
    }

    private void CountRunsForMissions()
    {
        var vMissions = KQ_MissionMGR.a_inst;
        if (IsLastOfChapter(m_vStage))
            vMissions.AddMissionValue(new Report { [chapter_complete] = 1, [condition_chapter] = m_vStage.a_iChapter });

        // For the missions, the hero has both tried and won each run.
        vMissions.AddMissionValue(new Report { [adv_complete] = m_iRepeatCount });
        vMissions.AddMissionValue(adv_try, m_iRepeatCount);
        vMissions.ProgressMission();
    }

    /// <summary>Gives the hero what one run of the sweep brings, and adds it to the totals.</summary>
    /// <param name="btRun">Index of the run.</param>
    private void EarnRun(byte btRun)
    {
        for (var i = 0; i < m_vStage.a_iDropMAX; i++)
            m_vCHAR.AddDropITEM(m_vStage.a_vDropGroup, btRun);

        // The table has the earnings with the bonus for the best grade. This bonus is taken off here and added again
        // below, because all bonuses are shares of the earnings without it.
        var lGold = WithoutGrade(m_vStage.a_lGoldinfo);
        var lEXP = WithoutGrade(m_vStage.a_lEXPinfo);
        m_vCHAR.AddEXP(lEXP, fEventEXP: 0);
        m_vCHAR.AddGold(lGold);
        AddGradeBonus(lGold, lEXP);
        AddBoostBonus(btRun, lGold, lEXP);

        // Adds the bonus of running events.
        m_vCHAR.EventGold(lGold);
        m_vCHAR.EventEXP(lEXP);
        StoreRun(btRun, lGold, lEXP);

        // Sets the earnings of the hero back to 0 for the next run.
        m_vCHAR.ResetSuppressTime(m_vStage.a_iID);
    }

    /// <summary>Factor by which the best grade raises what a run pays.</summary>
    private static float RateOfBestGrade =>
        KQ_FormulaData.GetRewardRATE(KQ_StageResult.Perfect) is > 0 and var fRate ? fRate : 1;

    /// <summary>Returns the amount for a run without the best grade. The tables have the amount with it.</summary>
    private static long WithoutGrade(long lWithBestGrade) => Math.Max(0, (long)(lWithBestGrade / RateOfBestGrade));

    private void AddGradeBonus(long lGold, long lEXP)
    {
        var fBonus = Math.Max(0, RateOfBestGrade - KQ_FormulaData.GetRewardRATE(KQ_StageResult.NotBad));
        m_vCHAR.RewardGold((long)(fBonus * lGold));
        m_vCHAR.RewardEXP((long)(fBonus * lEXP));
    }

    /// <summary>
    /// Adds the bonus of boosts, if any are left for this run. The player may have fewer boosts than runs.
    /// </summary>
    private void AddBoostBonus(byte btRun, long lGold, long lEXP)
    {
        var fGoldBoost = btRun < Account.a_iUsedBoostGold ? KQ_BoostData.RateOf(KQ_BoostType.Gold) : 0;
        var fEXPBoost = btRun < Account.a_iUsedBoostEXP ? KQ_BoostData.RateOf(KQ_BoostType.Exp) : 0;
        m_vCHAR.BoostGold((long)(fGoldBoost * lGold));
        m_vCHAR.BoostEXP((long)(fEXPBoost * lEXP));
    }

    /// <summary>Keeps the earnings of a run for its row in the list, and adds them to the totals.</summary>
    private void StoreRun(byte btRun, long lGold, long lEXP)
    {
        m_vCHAR.m_vStageGOLDs[btRun] = lGold;
        m_vCHAR.m_vStageEXPs[btRun] = lEXP;
        m_vCHAR.m_vStageEventGOLDs[btRun] = m_vCHAR.m_lEventGold;
        m_vCHAR.m_vStageEventEXPs[btRun] = m_vCHAR.m_lEventEXP;
        m_vCHAR.m_vStageBoostGOLDs[btRun] = m_vCHAR.m_lRewardGold + m_vCHAR.m_lBoostGold;
        m_vCHAR.m_vStageBoostEXPs[btRun] = m_vCHAR.m_lRewardEXP + m_vCHAR.m_lBoostEXP;
        m_lTotalExp += m_vCHAR.GetTotalStageExp() + m_vCHAR.m_vStageBoostEXPs[btRun];
        m_lTotalGold += m_vCHAR.GetTotalStageGold() + m_vCHAR.m_vStageBoostGOLDs[btRun];
    }

    /// <summary>Disables or enables all buttons of the window.</summary>
    private void SuppressButtonsLock(bool bLock)
    {
        m_vBusy.OrNull()?.SetActive(bLock);
        Array.ForEach(m_vExits, vExit => vExit.Usable = !bLock);
        foreach (var vButton in m_vSuppressionButtons)
        {
            if (bLock)
                vButton.Lock();
            else
                vButton.UnLock();
        }
    }
}
