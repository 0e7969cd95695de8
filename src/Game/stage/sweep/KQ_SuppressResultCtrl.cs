using static Orvane.Game.KQ_MissionConditionType;
using Report = System.Collections.Generic.Dictionary<Orvane.Game.KQ_MissionConditionType, int>;

namespace Orvane.Game;

/// <summary>
/// The window of a sweep. It works out what each run brings, reports that, and then shows the runs one by one.
/// </summary>
public partial class KQ_SuppressResultCtrl : KQ_SimpleComp
{
    public KQ_StagePrepareCtrl? m_vPrepareWindow;

    /// <summary>To sweep again.</summary>
    [Needed]
    public KQ_SuppressionCtrl[] m_vSuppressionButtons = [];

    /// <summary>The ways out, which are shut until all runs have been shown.</summary>
    [Needed]
    public Button[] m_vExits = [];

    /// <summary>Lies over the window while the runs are shown, and takes the touch that hurries them.</summary>
    public SceneObject? m_vBusy;

    public Label? m_vHeadline;
    public Label? m_vTicketLabel;

    private KQ_CharacterDB m_vCHAR = null!;
    private KQ_StageData m_vStage = null!;
    private int m_iRepeatCount;
    private long m_lTotalGold;
    private long m_lTotalExp;
    private long m_lAutoSellTotal;
    private long m_lOneChanceGainExp;

    /// <summary>For a sweep of so many runs, whose start the service has accepted.</summary>
    public virtual void Enable(int iRepeatCount)
    {
        if (
            iRepeatCount < 1
            || Account.GetCharacterDB()?.GetStageDB(KQ_ResMGR.a_inst.a_iCurrentStageID)?.a_vStageData is not { } vStage
        )
        {
            return;
        }

        (m_iRepeatCount, m_vCHAR, m_vStage) = (iRepeatCount, Account.GetCharacterDB()!, vStage);
        Owner.SetActive(true);
        ResetSuppressResultWindow();
    }

    public virtual void ResetSuppressResultWindow()
    {
        ClearTotals();
        ResetFormatKEY(m_vHeadline, "text_key_ui_sweep_result", new LocalizedText(m_vStage.a_strNameKey));
        m_vTempCHAR = KQ_CharacterDB.CreateDB(
            null,
            null,
            null,
            null,
            m_vCHAR.a_lEXP,
            (byte)m_vCHAR.a_iID,
            m_vCHAR.a_eGearSetID
        );
        m_vTempCHAR.UpdateSTATs();
        m_vLevels.First = m_vLevels.Told = m_vTempCHAR.a_iLevel;
        Array.ForEach(m_vSuppressionButtons, vButton => vButton.ResetSuppression(m_vPrepareWindow, this));
        ResetWealth(m_vTicketLabel, Account.a_iBoostSUPPRESSIONPoint);
        SuppressButtonsLock(true);
        ResetMissionCTRL();
        RewardResultToAPI();
        ResetCharEXP(false);
    }

    public void OnSuppressionAutoSell(long lGold) => m_lAutoSellTotal = lGold;

    public void OnRewardResultAPIComplete()
    {
        m_vPrepareWindow.OrNull()?.ResetExploreMission();
        m_vPrepareWindow.OrNull()?.ResetLabels();
        Start(ResetAcquisitionITEM());
        KQ_FeedbackMGR.NoteClear(m_vStage.a_iID);
    }

    public void ResetResultLabel()
    {
        ClearTotals();
        CurrentScreen?.OpenMailPreviewCTRL();
    }

    public void Close()
    {
        ResetResultLabel();
        Owner.SetActive(false);
        (CurrentScreen as KQ_StageUI).OrNull()?.DoCloseSuppressionLevelUpReward();
    }

    private void RewardResultToAPI()
    {
        for (var i = 0; i < m_iRepeatCount; i++)
            EarnRun((byte)i);

        var vMissions = KQ_MissionMGR.a_inst;
        if (
            m_vStage.a_vNext?.a_iChapter > m_vStage.a_iChapter
            || m_vStage
                is { a_iChapter: KQ_Constant.m_iLASTSTAGECHAPTER, a_iMission: KQ_Constant.m_iMaxChapterStageCount }
        )
        {
            vMissions.AddMissionValue(new Report { [chapter_complete] = 1, [condition_chapter] = m_vStage.a_iChapter });
        }

        vMissions.AddMissionValue(new Report { [adv_complete] = m_iRepeatCount });
        vMissions.AddMissionValue(adv_try, m_iRepeatCount);
        vMissions.ProgressMission();
        Start(
            Account.DoAPI_STAGE_RESULT_ITEM(
                false,
                true,
                m_vStage.a_iID,
                m_iRepeatCount,
                0,
                m_lTotalGold,
                m_lTotalExp,
                false,
                CreateEventDelegate(this, nameof(OnRewardResultAPIComplete))
            )
        );
    }

    /// <summary>The row's figures are those of a perfect run, so they hold its bonus already.</summary>
    private void EarnRun(byte btRun)
    {
        for (var i = 0; i < m_vStage.a_iDropMAX; i++)
            m_vCHAR.AddDropITEM(m_vStage.a_vDropGroup, btRun);

        var fPerfect = KQ_FormulaData.GetRewardRATE(KQ_StageResult.Perfect) is > 0 and var fRate ? fRate : 1;
        var fBonus = Math.Max(0, fPerfect - KQ_FormulaData.GetRewardRATE(KQ_StageResult.NotBad));
        var lGold = Math.Max(0, (long)(m_vStage.a_lGoldinfo / fPerfect));
        var lEXP = Math.Max(0, (long)(m_vStage.a_lEXPinfo / fPerfect));
        m_vCHAR.AddEXP(lEXP, 0);
        m_vCHAR.AddGold(lGold);
        m_vCHAR.RewardGold((long)(fBonus * lGold));
        m_vCHAR.RewardEXP((long)(fBonus * lEXP));
        m_vCHAR.BoostGold(
            btRun < Account.a_iUsedBoostGold ? (long)(KQ_BoostData.RateOf(KQ_BoostType.Gold) * lGold) : 0
        );
        m_vCHAR.BoostEXP(btRun < Account.a_iUsedBoostEXP ? (long)(KQ_BoostData.RateOf(KQ_BoostType.Exp) * lEXP) : 0);
        m_vCHAR.EventGold(lGold);
        m_vCHAR.EventEXP(lEXP);

        (m_vCHAR.m_vStageGOLDs[btRun], m_vCHAR.m_vStageEXPs[btRun]) = (lGold, lEXP);
        (m_vCHAR.m_vStageEventGOLDs[btRun], m_vCHAR.m_vStageEventEXPs[btRun]) = (
            m_vCHAR.m_lEventGold,
            m_vCHAR.m_lEventEXP
        );
        m_vCHAR.m_vStageBoostGOLDs[btRun] = m_vCHAR.m_lRewardGold + m_vCHAR.m_lBoostGold;
        m_vCHAR.m_vStageBoostEXPs[btRun] = m_vCHAR.m_lRewardEXP + m_vCHAR.m_lBoostEXP;
        m_lOneChanceGainExp = m_vCHAR.GetTotalStageExp() + m_vCHAR.m_vStageBoostEXPs[btRun];
        m_lTotalExp += m_lOneChanceGainExp;
        m_lTotalGold += m_vCHAR.GetTotalStageGold() + m_vCHAR.m_vStageBoostGOLDs[btRun];
        m_vCHAR.ResetSuppressTime(m_vStage.a_iID);
    }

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
