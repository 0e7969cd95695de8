namespace Orvane.Game;

// The runs row by row, with totals that count up beside them.
public partial class KQ_SuppressResultCtrl
{
    [AssetName(typeof(SceneObject))]
    public const string m_strAcquisitionITEM = "Prefabs/UI/Common/ui_item_suppress";

    private const float RowSeconds = 0.4f;

    [Needed]
    public ScrollView m_vScrollView = null!;

    [Needed]
    public Grid m_vGrid = null!;

    public Label? m_vResultGold;
    public Label? m_vResultExp;
    public Label? m_vResultMerit;
    public Label? m_vResultAutoSell;

    /// <summary>The number of items of each grade. They stand in a layout that closes the gaps.</summary>
    [Needed]
    public Label[] m_vResultGradeLabel = [];

    public Label? m_vLevelLabel;
    public SceneObject? m_vNewLevel;
    public Label? m_vEXPLabel;
    public ProgressBar? m_vLevelBar;

    /// <summary>The row of the next reward for a level.</summary>
    public KQ_MissionCtrl? m_vMissionCtrl;

    public Label? m_vRemainLevelLabel;

    private readonly int[] m_iGradeCount = new int[KQ_ContinuityExploreResultCtrl.m_strGradeFormat.Count];

    // The character as the runs shown so far have left it.
    private KQ_CharacterDB m_vTempCHAR = null!;
    private KQ_MissionBase? m_vLevelMission;
    private int m_iCurrentMeritPoint;
    private (int First, int Told, int Shown) m_vLevels;
    private long m_lCurrentPercent = -1;
    private bool m_bHurried;

    /// <summary>What a clear earns the hero's guild.</summary>
    public static int MeritOfARun =>
        Account.a_vGuild == null
            ? 0
            : KQ_GuildChartDataMgr.m_dicExpMethodDATA.GetValueOrDefault(KQ_GuildMethodType.mission);

    /// <summary>Shows the remaining runs at once.</summary>
    public void Hurry() => m_bHurried = true;

    private IEnumerator ResetAcquisitionITEM()
    {
        // A sweep that was refused has lost its drops, and its totals with them.
        var vRuns = m_vCHAR.m_vStageITEMs.Where(vRun => vRun.Value.Count > 0).OrderBy(vRun => vRun.Key).ToList();
        foreach (var (iRow, (btRun, vItems)) in vRuns.Index())
        {
            AddAcquisitionITEM(btRun, vItems);
            if (!m_bHurried || iRow == vRuns.Count - 1)
                CelebrateLevel();

            for (var fWaited = 0f; fWaited < RowSeconds && !m_bHurried; fWaited += Time.Delta)
            {
                ShowTotals((iRow + fWaited / RowSeconds) / vRuns.Count);
                ScrollTowardsEnd(Math.Min(1, Time.Delta * 14));
                yield return null;
            }
        }

        ShowTotals(vRuns.Count > 0 ? 1 : 0);
        ScrollTowardsEnd(1);
        KQ_MissionMGR.a_inst.AddLevelReached(m_vCHAR);
        SuppressButtonsLock(false);
        KQ_ShiftItemMGR.a_inst.DoOpenShiftCtrl(null);
        CurrentScreen?.SkillNewCheck();
        if (KQ_UIBase.a_bNewSkillCheckAtOnce)
            CurrentScreen?.a_vTopMenu.OrNull()?.SetNewSkillMARK(true, true);
    }

    private void AddAcquisitionITEM(byte btRun, List<KQ_ItemBase> vItems)
    {
        CurrentScreen
            ?.AddItem<KQ_AcquisitionITEM>(m_strAcquisitionITEM, m_vGrid.Owner)
            .OrNull()
            ?.ResetITEM(
                btRun,
                (int)m_vCHAR.m_vStageEXPs[btRun],
                (int)m_vCHAR.m_vStageGOLDs[btRun],
                (int)(m_vCHAR.m_vStageBoostEXPs[btRun] + m_vCHAR.m_vStageEventEXPs[btRun]),
                (int)(m_vCHAR.m_vStageBoostGOLDs[btRun] + m_vCHAR.m_vStageEventGOLDs[btRun]),
                vItems,
                true
            );
        m_vGrid.RepositionNow();
        if (!m_bHurried)
            Sounds.Play("ui_reward");

        UpdateResultInfo(vItems);
        ResetCharEXP(true);
    }

    private void ScrollTowardsEnd(float fShare)
    {
        var fEnd = m_vGrid.Items.Count * m_vGrid.Cell.Y - m_vScrollView.Owner.Get<Widget>()!.Height;
        m_vScrollView.ScrollTo(float.Lerp(m_vScrollView.Offset, Math.Max(0, fEnd), fShare));
    }

    private void ShowTotals(double dShare)
    {
        ResetFormatKEY(m_vResultGold, "text_key_format_result_gold", (long)(m_lTotalGold * dShare));
        ResetFormatKEY(m_vResultExp, "text_key_format_result_exp", (long)(m_lTotalExp * dShare));
        ResetFormatKEY(m_vResultAutoSell, "text_key_ui_format_supp_auto_sell", (long)(m_lAutoSellTotal * dShare));
        m_vResultAutoSell.OrNull()?.Owner.SetActive(m_lAutoSellTotal > 0);
    }

    private void UpdateResultInfo(List<KQ_ItemBase> vItems)
    {
        vItems.ForEach(vItem => m_iGradeCount[(int)vItem.a_eGrade]++);
        foreach (var (iGrade, vLabel) in m_vResultGradeLabel.Index())
        {
            vLabel.Owner.SetActive(iGrade >= m_vStage.a_iDropGradeMIN && iGrade <= m_vStage.a_iDropGradeMAX);
            ResetFormatKEY(vLabel, KQ_ContinuityExploreResultCtrl.m_strGradeFormat[iGrade], m_iGradeCount[iGrade]);
        }

        if (vItems.Exists(vItem => (int)vItem.a_eGrade == m_vStage.a_iDropGradeMAX))
            m_vResultGradeLabel[m_vStage.a_iDropGradeMAX].Owner.Get<ScaleTween>().OrNull()?.Restart();

        m_iCurrentMeritPoint += MeritOfARun;
        ResetFormatKEY(m_vResultMerit, "text_key_format_result_merit", m_iCurrentMeritPoint);
        m_vResultMerit.OrNull()?.Owner.SetActive(m_iCurrentMeritPoint > 0);
    }

    /// <summary>Shows level and experience, and then moves them on by one run for the next time.</summary>
    private void ResetCharEXP(bool bScale)
    {
        var lPercent = m_vTempCHAR.a_lMaxEXP > 0 ? m_vTempCHAR.a_lLevelEXP * 100 / m_vTempCHAR.a_lMaxEXP : 0;
        ResetFormatKEY(m_vLevelLabel, "text_key_ui_format_level", m_vTempCHAR.a_iLevel);
        ResetFormatKEY(m_vEXPLabel, "text_key_ui_format_val_rate", lPercent);
        m_vLevelBar.OrNull()?.Value = lPercent / 100f;
        if (bScale && lPercent != m_lCurrentPercent)
            m_vEXPLabel.OrNull()?.Owner.Get<ScaleTween>().OrNull()?.Restart();

        m_lCurrentPercent = lPercent;
        m_vLevels.Shown = m_vTempCHAR.a_iLevel;
        ResetRemainLevel();
        m_vTempCHAR.a_lEXP += m_lOneChanceGainExp;
        m_vTempCHAR.UpdateSTATs();
    }

    /// <summary>Ten runs may bring several, which are told together.</summary>
    private void CelebrateLevel()
    {
        if (m_vLevels.Shown <= m_vLevels.Told)
            return;

        m_vLevels.Told = m_vLevels.Shown;
        var iLevels = m_vLevels.Shown - m_vLevels.First;
        ResetFormatKEY(
            m_vNewLevel.OrNull()?.Find<Label>(alsoInactive: true),
            iLevels > 1 ? "text_key_fight_levels_up" : "text_key_fight_level_up",
            iLevels
        );
        m_vNewLevel.OrNull()?.SetActive(true);
        Sounds.Play("ui_levelup");
    }

    private void ResetMissionCTRL()
    {
        m_vLevelMission = KQ_MissionMGR.a_inst.Missions.LastOrDefault(KQ_MissionMGR.a_inst.IsNextLevelReward);
        m_vMissionCtrl.OrNull()?.Owner.SetActive(m_vLevelMission != null);
        m_vRemainLevelLabel.OrNull()?.Owner.SetActive(m_vLevelMission != null);
        if (m_vLevelMission != null)
            m_vMissionCtrl.OrNull()?.a_vMission = m_vLevelMission;
    }

    private void ResetRemainLevel()
    {
        if (
            m_vLevelMission?.a_vProgressCondition?.a_vConditionData.a_iGoalCount - m_vTempCHAR.a_iLevel is not { } iLeft
        )
        {
            return;
        }

        if (iLeft == 1)
        {
            ResetFormatKEY(m_vRemainLevelLabel, "text_key_format_remain_percent", 100 - m_lCurrentPercent);
        }
        else
        {
            ResetFormatKEY(
                m_vRemainLevelLabel,
                iLeft > 1 ? "text_key_format_remain_level" : "text_key_loop_mission_complete",
                iLeft
            );
        }
    }

    private void ClearTotals()
    {
        (m_lTotalGold, m_lTotalExp, m_lAutoSellTotal, m_iCurrentMeritPoint, m_bHurried) = (0, 0, 0, 0, false);
        m_vNewLevel.OrNull()?.SetActive(false);
        Array.Clear(m_iGradeCount);
        Array.ForEach(m_vResultGradeLabel, vLabel => vLabel.Owner.SetActive(false));
        m_vResultMerit.OrNull()?.Owner.SetActive(false);
        ShowTotals(0);
        CurrentScreen?.DestroyGridChild(m_vGrid);
        m_vScrollView.ResetToStart();
    }
}

/// <summary>One run of a sweep.</summary>
public class KQ_AcquisitionITEM : KQ_Component
{
    [AssetName(typeof(SceneObject))]
    private const string ItemSlot = "Prefabs/UI/Common/ui_item_suppression";

    /// <summary>By <see cref="E_ValueLabels"/>.</summary>
    public Label?[]? m_vValues;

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
            if (CurrentScreen?.AddItem<KQ_ItemCtrl>(ItemSlot, m_vListGrid.Owner).OrNull() is not { } vSlot)
                continue;

            ShowDrop(vSlot, vItem, bMarkSold);
        }
    }

    internal static void ShowDrop(KQ_ItemCtrl vSlot, KQ_ItemBase vItem, bool bMarkSold)
    {
        vSlot.ResetITEM(vItem, KQ_InventoryIconType.small, true);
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
