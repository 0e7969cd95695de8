namespace Orvane.Game;

// List of the runs. They appear one after the other, while the totals beside them count up.
public partial class KQ_SuppressResultCtrl
{
    [AssetName(typeof(SceneObject))]
    public const string m_strAcquisitionITEM = "Prefabs/UI/Common/ui_item_suppress";

    // Seconds between two runs.
    private const float RowSeconds = 0.4f;

    // How fast the list follows new rows: the part of the remaining distance that it scrolls in a second.
    private const float ScrollSpeed = 14;

    [Needed]
    public ScrollView m_vScrollView = null!;

    [Needed]
    public Grid m_vGrid = null!;

    public Label? m_vResultGold;
    public Label? m_vResultExp;
    public Label? m_vResultMerit;
    public Label? m_vResultAutoSell;

    /// <summary>Number of items of each grade. The index is the grade.</summary>
    [Needed]
    public Label[] m_vResultGradeLabel = [];

    /// <summary>Level of the hero after the runs that are shown so far.</summary>
    public Label? m_vLevelLabel;

    public Label? m_vEXPLabel;
    public ProgressBar? m_vLevelBar;

    /// <summary>Next reward for reaching a level.</summary>
    public KQ_MissionCtrl? m_vMissionCtrl;

    /// <summary>Levels or experience that the hero still needs for this reward.</summary>
    public Label? m_vRemainLevelLabel;

    // Number of items of each grade in the runs that are shown so far.
    private readonly int[] m_iGradeCount = new int[KQ_ContinuityExploreResultCtrl.m_strGradeFormat.Count];

    // Copy of the hero, whose experience rises with each run that is shown.
    private KQ_CharacterDB m_vTempCHAR = null!;
    private KQ_MissionBase? m_vLevelMission;
    private int m_iCurrentMeritPoint;

    private long m_lCurrentPercent = -1;

    // True if the player wants to see all runs at once.
    private bool m_bSkipsAnimation;

    /// <summary>Merit that the hero's guild gets for a cleared adventure stage.</summary>
    public static int MeritOfARun =>
        Account.a_vGuild == null
            ? 0
            : KQ_GuildChartDataMgr.m_dicExpMethodDATA.GetValueOrDefault(KQ_GuildMethodType.mission);

    /// <summary>Shows the remaining runs at once.</summary>
    public void Hurry() => m_bSkipsAnimation = true;

    /// <summary>Shows the runs of the sweep one after the other, and enables the buttons at the end.</summary>
    private IEnumerator ResetAcquisitionITEM()
    {
        // A refused sweep leaves its runs without items. Such runs are not shown, and the totals stay 0.
        var vRuns = m_vCHAR.m_vStageITEMs.Where(vRun => vRun.Value.Count > 0).OrderBy(vRun => vRun.Key).ToList();
        for (var i = 0; i < vRuns.Count; i++)
        {
            var (btRun, vItems) = vRuns[i];
            AddAcquisitionITEM(btRun, vItems);
            yield return CountUpTotals(i, vRuns.Count);
        }

        // After a skip, the totals have not counted up to their end.
        var isRefused = vRuns.Count == 0;
        ShowTotals(dShare: isRefused ? 0 : 1);
        ScrollTowardsEnd(fShare: 1);
        EndSweep();
    }

    private void EndSweep()
    {
        KQ_MissionMGR.a_inst.AddLevelReached(m_vCHAR);
        SuppressButtonsLock(false);
        OfferItemsAndSkills();
    }

    /// <summary>Adds a run to the totals bit by bit, until the next one is shown.</summary>
    private IEnumerator CountUpTotals(int iRun, int iRuns)
    {
        for (var fWaited = 0f; fWaited < RowSeconds && !m_bSkipsAnimation; fWaited += Time.Delta)
        {
            ShowTotals((iRun + fWaited / RowSeconds) / iRuns);
            ScrollTowardsEnd(fShare: Math.Min(1, Time.Delta * ScrollSpeed));
            yield return null;
        }
    }

    /// <summary>Offers items that are better than the equipped ones, and points out new skills.</summary>
    private static void OfferItemsAndSkills()
    {
        KQ_ShiftItemMGR.a_inst.DoOpenShiftCtrl(null);
        CurrentScreen?.SkillNewCheck();
        if (KQ_UIBase.a_bNewSkillCheckAtOnce)
            CurrentScreen?.a_vTopMenu.OrNull()?.SetNewSkillMARK(bHasNEW: true, bNewAtOnce: true);
    }

    /// <summary>Adds a run of the sweep to the list, with its earnings and items.</summary>
    private void AddAcquisitionITEM(byte btRun, List<KQ_ItemBase> vItems)
    {
        var lEXP = m_vCHAR.m_vStageEXPs[btRun];
        var lBonusEXP = m_vCHAR.m_vStageBoostEXPs[btRun] + m_vCHAR.m_vStageEventEXPs[btRun];
        var lBonusGold = m_vCHAR.m_vStageBoostGOLDs[btRun] + m_vCHAR.m_vStageEventGOLDs[btRun];
        var vRow = CurrentScreen?.AddItem<KQ_AcquisitionITEM>(m_strAcquisitionITEM, m_vGrid.Owner);
        vRow.OrNull()
            ?.ResetITEM(
                btRun,
                iEXP: (int)lEXP,
                iGold: (int)m_vCHAR.m_vStageGOLDs[btRun],
                iBonusEXP: (int)lBonusEXP,
                iBonusGold: (int)lBonusGold,
                vItems,
                bMarkSold: true
            );
        m_vGrid.RepositionNow();
        if (!m_bSkipsAnimation)
            Sounds.Play("ui_reward");

        UpdateResultInfo(vItems);
        RaiseShownLevel(lEXP + lBonusEXP);
    }

    /// <summary>Gives the copy of the hero the experience of a run, and shows its level.</summary>
    private void RaiseShownLevel(long lEXP)
    {
        m_lOneChanceGainExp = lEXP;
        m_vTempCHAR.a_lEXP += m_lOneChanceGainExp;
        m_vTempCHAR.UpdateSTATs();
        ResetCharEXP(bHighlightsChange: true);
    }

    /// <summary>Scrolls the list towards its last row.</summary>
    /// <param name="fShare">Share of the remaining way, from 0 to 1.</param>
    private void ScrollTowardsEnd(float fShare)
    {
        var fListHeight = m_vGrid.Items.Count * m_vGrid.Cell.Y;
        var fVisibleHeight = m_vScrollView.Owner.Get<Widget>()!.Height;
        var fEnd = Math.Max(0, fListHeight - fVisibleHeight);
        m_vScrollView.ScrollTo(float.Lerp(m_vScrollView.Offset, fEnd, fShare));
    }

    /// <summary>Shows gold and experience of all runs, as far as they have counted up.</summary>
    /// <param name="dShare">How far the totals have counted up, from 0 to 1.</param>
    private void ShowTotals(double dShare)
    {
        ResetFormatKEY(m_vResultGold, "text_key_format_result_gold", (long)(m_lTotalGold * dShare));
        ResetFormatKEY(m_vResultExp, "text_key_format_result_exp", (long)(m_lTotalExp * dShare));
        ResetFormatKEY(m_vResultAutoSell, "text_key_ui_format_supp_auto_sell", (long)(m_lAutoSellTotal * dShare));
    }

    /// <summary>
    /// Adds the items of a run to the totals, and the merit that the hero's guild gets for every run. Highlights a new
    /// item of the best grade that the stage drops.
    /// </summary>
    private void UpdateResultInfo(List<KQ_ItemBase> vItems)
    {
        foreach (var vItem in vItems)
            m_iGradeCount[(int)vItem.a_eGrade]++;

        foreach (var (iGrade, vLabel) in m_vResultGradeLabel.Index())
        {
            var bCanDrop = iGrade >= m_vStage.a_iDropGradeMIN && iGrade <= m_vStage.a_iDropGradeMAX;
            vLabel.Owner.SetActive(bCanDrop);
            ResetFormatKEY(vLabel, KQ_ContinuityExploreResultCtrl.m_strGradeFormat[iGrade], m_iGradeCount[iGrade]);
        }

        var hasBestGrade = vItems.Exists(vItem => (int)vItem.a_eGrade == m_vStage.a_iDropGradeMAX);
        if (hasBestGrade)
            m_vResultGradeLabel[m_vStage.a_iDropGradeMAX].Owner.Get<ScaleTween>().OrNull()?.Restart();

        m_iCurrentMeritPoint += MeritOfARun;
        ResetFormatKEY(m_vResultMerit, "text_key_format_result_merit", m_iCurrentMeritPoint);
        m_vResultMerit.OrNull()?.Owner.SetActive(m_iCurrentMeritPoint > 0);
    }

    /// <summary>
    /// Shows level and experience of m_vTempCHAR. This copy of the hero gets the experience of each run only when that
    /// run is shown.
    /// </summary>
    /// <param name="bHighlightsChange">True to highlight a change of the experience.</param>
    private void ResetCharEXP(bool bHighlightsChange)
    {
        var lPercent = m_vTempCHAR.a_lMaxEXP > 0 ? m_vTempCHAR.a_lLevelEXP * 100 / m_vTempCHAR.a_lMaxEXP : 0;
        ResetFormatKEY(m_vLevelLabel, "text_key_ui_format_level", m_vTempCHAR.a_iLevel);
        ResetFormatKEY(m_vEXPLabel, "text_key_ui_format_val_rate", lPercent);
        m_vLevelBar.OrNull()?.Value = lPercent / 100f;
        if (bHighlightsChange && lPercent != m_lCurrentPercent)
            m_vEXPLabel.OrNull()?.Owner.Get<ScaleTween>().OrNull()?.Restart();

        m_lCurrentPercent = lPercent;
        ResetRemainLevel();
    }

    /// <summary>Shows the next reward for reaching a level.</summary>
    private void ResetMissionCTRL()
    {
        m_vLevelMission = KQ_MissionMGR.a_inst.Missions.LastOrDefault(KQ_MissionMGR.a_inst.IsNextLevelReward);
        m_vMissionCtrl.OrNull()?.Owner.SetActive(m_vLevelMission != null);
        m_vRemainLevelLabel.OrNull()?.Owner.SetActive(m_vLevelMission != null);
        if (m_vLevelMission != null)
            m_vMissionCtrl.OrNull()?.a_vMission = m_vLevelMission;
    }

    /// <summary>
    /// Shows how far the hero is from the next level that brings a reward: in percent if it is the next one, and
    /// otherwise in levels. After this level, says that the hero has earned the reward.
    /// </summary>
    private void ResetRemainLevel()
    {
        if (m_vLevelMission?.a_vProgressCondition is not { } vCondition)
            return;

        var iLevelWithReward = vCondition.a_vConditionData.a_iGoalCount;
        var iLevelsLeft = iLevelWithReward - m_vTempCHAR.a_iLevel;
        if (iLevelsLeft == 1)
        {
            ResetFormatKEY(m_vRemainLevelLabel, "text_key_format_remain_percent", 100 - m_lCurrentPercent);
            return;
        }

        var strKey = iLevelsLeft > 1 ? "text_key_format_remain_level" : "text_key_loop_mission_complete";
        ResetFormatKEY(m_vRemainLevelLabel, strKey, iLevelsLeft);
    }

    /// <summary>Empties the window for a new sweep.</summary>
    private void ClearTotals()
    {
        m_lTotalGold = 0;
        m_lTotalExp = 0;
        m_lAutoSellTotal = 0;
        m_iCurrentMeritPoint = 0;
        m_bSkipsAnimation = false;
        Array.Clear(m_iGradeCount);
        Array.ForEach(m_vResultGradeLabel, vLabel => vLabel.Owner.SetActive(false));
        m_vResultMerit.OrNull()?.Owner.SetActive(false);
        ShowTotals(0);
        CurrentScreen?.DestroyGridChild(m_vGrid);
        m_vScrollView.ResetToStart();
    }
}

/// <summary>Row of a run in the list of a sweep.</summary>
public class KQ_AcquisitionITEM : KQ_Component
{
    [AssetName(typeof(SceneObject))]
    private const string ItemSlot = "Prefabs/UI/Common/ui_item_suppression";

    /// <summary>Values of the run. The index is an <see cref="E_ValueLabels"/>.</summary>
    public Label?[]? m_vValues;

    /// <summary>Parent of the items.</summary>
    [Needed]
    public Grid m_vListGrid = null!;

    public enum E_ValueLabels
    {
        RepeatCount,
        Exp,
        Gold,
        Merit,
    }

    public Label? GetValueLabel(E_ValueLabels eLabel) => m_vValues.At((int)eLabel);

    /// <summary>Fills the row.</summary>
    /// <param name="iIndex">Index of the run.</param>
    /// <param name="iEXP">Experience without bonuses.</param>
    /// <param name="iGold">Gold without bonuses.</param>
    /// <param name="iBonusEXP">Bonuses on experience.</param>
    /// <param name="iBonusGold">Bonuses on gold.</param>
    /// <param name="vItems">Items of the run.</param>
    /// <param name="bMarkSold">True to mark the items that are sold automatically.</param>
    public virtual void ResetITEM(
        int iIndex,
        int iEXP,
        int iGold,
        int iBonusEXP,
        int iBonusGold,
        List<KQ_ItemBase> vItems,
        bool bMarkSold
    )
    {
        ShowGain(E_ValueLabels.Exp, iEXP, iBonusEXP);
        ShowGain(E_ValueLabels.Gold, iGold, iBonusGold);
        ResetWealth(GetValueLabel(E_ValueLabels.Merit), KQ_SuppressResultCtrl.MeritOfARun);
        GetValueLabel(E_ValueLabels.Merit).OrNull()?.Owner.SetActive(KQ_SuppressResultCtrl.MeritOfARun > 0);
        ResetFormatKEY(GetValueLabel(E_ValueLabels.RepeatCount), "text_key_ui_battlecount", iIndex + 1);
        foreach (var vItem in vItems)
        {
            var vSlot = CurrentScreen?.AddItem<KQ_ItemCtrl>(ItemSlot, m_vListGrid.Owner);
            if (vSlot.Exists())
                ShowDrop(vSlot, vItem, bMarkSold);
        }
    }

    /// <summary>Shows an item in a slot.</summary>
    internal static void ShowDrop(KQ_ItemCtrl vSlot, KQ_ItemBase vItem, bool bMarkSold)
    {
        vSlot.ResetITEM(vItem, KQ_InventoryIconType.small, bEnableDIFF: true);
        vSlot.a_vAutoSell = bMarkSold && KQ_ResMGR.a_inst.IsAutoSellItem(vItem);
    }

    private void ShowGain(E_ValueLabels eLabel, int iBase, int iBonus)
    {
        if (iBonus > 0)
            ResetWealthAdded(GetValueLabel(eLabel), iBase, iBonus);
        else
            ResetWealth(GetValueLabel(eLabel), iBase);
    }
}
