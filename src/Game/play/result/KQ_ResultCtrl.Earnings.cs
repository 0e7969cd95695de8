using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

// Gold, experience and level, and what a run costs and leads towards.
public partial class KQ_ResultCtrl
{
    /// <summary>The way through the current level.</summary>
    public ProgressBar? m_vCurrentExp;

    /// <summary>Celebrates a level that the reward has brought. Those of the fight have had their moment.</summary>
    public SceneObject? m_vNewLevel;

    /// <summary>The next reward for reaching a level.</summary>
    public KQ_MissionCtrl? m_vLevelReward;

    public KQ_HottimeCtrl? m_vHottimeCtrl;

    /// <summary>What another run is paid with.</summary>
    public Sprite? m_vRetryItemSprite;

    /// <summary>The halcons on the way to an item's next grade.</summary>
    public KQ_GaugeCtrl? m_vHalconGaugeCtrl;

    private (long Basic, long Bonus) m_vExp;
    private (long Basic, long Bonus) m_vGold;

    public virtual void ResetExp(long lBASIC, long lBONUS) => ShowGain(Line.exp, m_vExp = (lBASIC, lBONUS));

    public virtual void ResetGold(long lBASIC, long lBONUS) => ShowGain(Line.gold, m_vGold = (lBASIC, lBONUS));

    public virtual void ResetTimeExp(long lExp)
    {
        ResetExp(lExp, 0);
        Write(Line.exp_title, "text_key_ui_format_get_exp", PerMinute(lExp));
        if (m_vMainChar.OrNull()?.a_vCharacterDB is { } vRecord)
        {
            ResetExpRate(vRecord.a_lLevelEXP, vRecord.a_lMaxEXP);
            ResetLevel(vRecord.a_iLevel);
        }
    }

    public virtual void ResetTimeGold(long lGold)
    {
        ResetGold(lGold, 0);
        if (PlayedSeconds >= 1)
            Write(Line.gold_title, "text_key_ui_format_get_gold", PerMinute(lGold));
    }

    public virtual void ResetMerit(long lMERIT, bool bSHOW)
    {
        ResetWealth(GetLabels(Line.merit), lMERIT);
        SetPartsActive(bSHOW && lMERIT > 0, Line.merit_title);
    }

    public virtual void ResetLevel(int iLevel) => Write(Line.level, "text_key_ui_format_level", iLevel);

    public virtual void ResetExpRate(long lExp, long lTotal)
    {
        var lRate = lTotal > 0 ? lExp * 100 / lTotal : 0;
        m_vCurrentExp.OrNull()?.Value = lRate / 100f;
        Write(Line.currentexp, "text_key_ui_format_val_rate", lRate);
        if (m_vCurrentExp.OrNull()?.Enabled == true)
            InitLevelReward();
    }

    public void InitLevelReward()
    {
        if (
            KQ_MissionMGR.a_inst.Missions.FirstOrDefault(KQ_MissionMGR.a_inst.IsNextLevelReward)
            is not { a_vProgressCondition: { } vCondition } vMission
        )
        {
            return;
        }

        var vRecord = Account.GetCharacterDB();
        var iLeft = vCondition.a_vConditionData.a_iGoalCount - (vRecord?.a_iLevel ?? vMission.a_iProgressValue);
        var lDone = vRecord?.a_lMaxEXP > 0 ? vRecord.a_lLevelEXP * 100 / vRecord.a_lMaxEXP : 0;
        if (iLeft == 1)
        {
            Write(Line.remain_level_reward, "text_key_format_remain_percent", 100 - lDone);
        }
        else
        {
            Write(
                Line.remain_level_reward,
                iLeft > 1 ? "text_key_format_remain_level" : "text_key_loop_mission_complete",
                iLeft
            );
        }

        m_vLevelReward.OrNull()?.a_vMission = vMission;
    }

    public void ResetDefaultGainLabel(bool bActive, eLabelGroups eShowLabel)
    {
        if (bActive)
            Show(Gains);
        else
            Show(eShowLabel);
    }

    public void DisableResourceLabel(bool bActive) => SetPartsActive(bActive, Gains);

    public void ResetEvent(KQ_StageType eType) => m_vHottimeCtrl.OrNull()?.ResetEvent(eType, false);

    public void ShowRetryNeedItem(bool bClear)
    {
        if (bClear && m_vRetryItemSprite.Exists() && m_vStageData != null && Mode.Price != KQ_ResourceType.count)
        {
            Write(
                Line.retry_item,
                m_strValueKEY,
                Mode.Price == KQ_ResourceType.adv_point ? m_vStageData.a_lUseAdventurePoint : 1
            );
        }
    }

    public void SetGaugeHalcon(KQ_ResourceType eType, string strIcon, int iCount, int iHotTimeBonus)
    {
        Show(Line.gauge_halcon);
        GetSprite(KQ_Sprite.gauge_reward_icon).OrNull()?.SpriteName = strIcon;
        var lHave = Account.GetResources(eType) + iCount + iHotTimeBonus;
        var eGoal = KQ_ItemGradeData.GetNextGoalGradeType((int)lHave);
        if (KQ_ItemGradeData.GetItemGradeData(eGoal)?.a_iGradeupItem is not (> 0 and var iNeeded))
            return;

        Write(Line.gauge_halcon, "text_key_ui_format_val_per_val", lHave, iNeeded);
        m_vHalconGaugeCtrl.OrNull()?.InitValue(Math.Min(1, lHave / (float)iNeeded));
        ShowGrade(Line.gauge_current_grade, eGoal);
        ShowGrade(Line.gauge_up_grade, eGoal + 1);
        SetPartsActive(iNeeded >= lHave, Line.gauge_need);
        Write(Line.gauge_need, "text_key_format_need", iNeeded - lHave);

        void ShowGrade(eLabelGroups eLabel, KQ_ItemGradeType eGrade)
        {
            Write(eLabel, KQ_ItemCtrl.GetGradeName(eGrade));
            GetLabels(eLabel).OrNull()?.Colour = ColourTags.MakeReadable(KQ_ItemCtrl.GetGradeColor(eGrade));
        }
    }

    // The division comes first, as it does on the panel.
    private static long PerMinute(long lGain) =>
        (long)PlayedSeconds is > 0 and var lSeconds ? lGain / lSeconds * 60 : 0;
}
