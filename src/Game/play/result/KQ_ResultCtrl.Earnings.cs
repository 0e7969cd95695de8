using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

// Gold, experience and level of the hero, the price of another run, and the next level reward.
public partial class KQ_ResultCtrl
{
    /// <summary>Progress to the next level.</summary>
    public ProgressBar? m_vCurrentExp;

    /// <summary>
    /// Shown if the reward of a victory has brought a new level. Levels that were reached during the fight have been
    /// announced there.
    /// </summary>
    public SceneObject? m_vNewLevel;

    /// <summary>Next reward for reaching a level.</summary>
    public KQ_MissionCtrl? m_vLevelReward;

    /// <summary>Bonus events that raise the earnings.</summary>
    public KQ_HottimeCtrl? m_vHottimeCtrl;

    /// <summary>Picture of what another run costs, such as a dungeon key.</summary>
    public Sprite? m_vRetryItemSprite;

    /// <summary>Shows how many of the stones for an item's next grade the player has.</summary>
    public KQ_GaugeCtrl? m_vHalconGaugeCtrl;

    // Gold and experience without their bonus, and the bonus.
    private (long Basic, long Bonus) m_vExp;
    private (long Basic, long Bonus) m_vGold;

    /// <summary>Shows the experience of the stage.</summary>
    public virtual void ResetExp(long lBASIC, long lBONUS)
    {
        m_vExp = (lBASIC, lBONUS);
        ShowGain(Line.exp, m_vExp);
    }

    /// <summary>Shows the gold of the stage.</summary>
    public virtual void ResetGold(long lBASIC, long lBONUS)
    {
        m_vGold = (lBASIC, lBONUS);
        ShowGain(Line.gold, m_vGold);
    }

    /// <summary>Shows the experience of a field, also for each minute, and the hero's level.</summary>
    public virtual void ResetTimeExp(long lExp)
    {
        ResetExp(lExp, 0);
        Write(Line.exp_title, "text_key_ui_format_get_exp", PerMinute(lExp));
        if (m_vMainChar.OrNull()?.a_vCharacterDB is { } vHero)
        {
            ResetExpRate(vHero.a_lLevelEXP, vHero.a_lMaxEXP);
            ResetLevel(vHero.a_iLevel);
        }
    }

    /// <summary>Shows the gold of a field, also for each minute.</summary>
    public virtual void ResetTimeGold(long lGold)
    {
        ResetGold(lGold, 0);
        if (PlayedSeconds >= 1)
            Write(Line.gold_title, "text_key_ui_format_get_gold", PerMinute(lGold));
    }

    /// <summary>Shows the merit points of the stage.</summary>
    public virtual void ResetMerit(long lMERIT, bool bSHOW)
    {
        ResetWealth(GetLabels(Line.merit), lMERIT);
        SetPartsActive(bSHOW && lMERIT > 0, Line.merit_title);
    }

    public virtual void ResetLevel(int iLevel) => Write(Line.level, "text_key_ui_format_level", iLevel);

    /// <summary>Shows how far the hero is on the way to the next level.</summary>
    /// <param name="lExp">Experience since the last level.</param>
    /// <param name="lTotal">Experience from the last level to the next one.</param>
    public virtual void ResetExpRate(long lExp, long lTotal)
    {
        var lPercent = lTotal > 0 ? lExp * 100 / lTotal : 0;
        m_vCurrentExp.OrNull()?.Value = lPercent / 100f;
        Write(Line.currentexp, "text_key_ui_format_val_rate", lPercent);
        if (m_vCurrentExp.OrNull()?.Enabled == true)
            InitLevelReward();
    }

    /// <summary>Shows the next reward for reaching a level, and how far the hero is from this level.</summary>
    public void InitLevelReward()
    {
        var vMissions = KQ_MissionMGR.a_inst;
        var vMission = vMissions.Missions.FirstOrDefault(vMissions.IsNextLevelReward);
        if (vMission?.a_vProgressCondition is not { } vCondition)
            return;

        // The mission also knows the level that the hero has reached.
        var vHero = Account.GetCharacterDB();
        var iLevel = vHero?.a_iLevel ?? vMission.a_iProgressValue;
        var iLevelsLeft = vCondition.a_vConditionData.a_iGoalCount - iLevel;
        if (iLevelsLeft > 1)
        {
            Write(Line.remain_level_reward, "text_key_format_remain_level", iLevelsLeft);
        }
        else if (iLevelsLeft == 1)
        {
            var lPercentDone = vHero?.a_lMaxEXP > 0 ? vHero.a_lLevelEXP * 100 / vHero.a_lMaxEXP : 0;
            Write(Line.remain_level_reward, "text_key_format_remain_percent", 100 - lPercentDone);
        }
        else
        {
            // This says that the reward has been earned.
            Write(Line.remain_level_reward, "text_key_loop_mission_complete");
        }

        m_vLevelReward.OrNull()?.a_vMission = vMission;
    }

    /// <summary>Shows either gold and experience, or another label in their place.</summary>
    public void ResetDefaultGainLabel(bool bActive, eLabelGroups eShowLabel)
    {
        if (bActive)
            Show(Gains);
        else
            Show(eShowLabel);
    }

    /// <summary>Shows gold and experience if <paramref name="bActive"/> is true. Otherwise hides them.</summary>
    public void DisableResourceLabel(bool bActive) => SetPartsActive(bActive, Gains);

    public void ResetEvent(KQ_StageType eType) => m_vHottimeCtrl.OrNull()?.ResetEvent(eType, bStageUI: false);

    /// <summary>Shows what another run costs, if the window offers one.</summary>
    public void ShowRetryNeedItem(bool bOffersRun)
    {
        var hasPrice = Mode.Price != KQ_ResourceType.count;
        if (!bOffersRun || !hasPrice || !m_vRetryItemSprite.Exists() || m_vStageData == null)
            return;

        Write(Line.retry_item, PlainValueKey, Mode.PriceOf(m_vStageData));
    }

    /// <summary>
    /// Shows how many halcons the player has, and how many are missing. Halcons are stones that raise the grade of an
    /// item.
    /// </summary>
    /// <param name="eType">Kind of the stones.</param>
    /// <param name="strIcon">Picture of the stones.</param>
    /// <param name="iCount">Stones that the run has brought.</param>
    /// <param name="iHotTimeBonus">Stones that a bonus event has added.</param>
    public void SetGaugeHalcon(KQ_ResourceType eType, string strIcon, int iCount, int iHotTimeBonus)
    {
        Show(Line.gauge_halcon);
        GetSprite(KQ_Sprite.gauge_reward_icon).OrNull()?.SpriteName = strIcon;

        var lOwned = Account.GetResources(eType) + iCount + iHotTimeBonus;

        // The player saves stones for the next upgrade. GetNextGoalGradeType returns the grade before this upgrade.
        var eGradeToUpgrade = KQ_ItemGradeData.GetNextGoalGradeType((int)lOwned);
        var iRequired = KQ_ItemGradeData.GetItemGradeData(eGradeToUpgrade)?.a_iGradeupItem ?? 0;
        if (iRequired <= 0)
            return;

        Write(Line.gauge_halcon, "text_key_ui_format_val_per_val", lOwned, iRequired);
        m_vHalconGaugeCtrl.OrNull()?.InitValue(Math.Min(1, lOwned / (float)iRequired));
        ShowGrade(Line.gauge_current_grade, eGradeToUpgrade);
        ShowGrade(Line.gauge_up_grade, eGradeToUpgrade + 1);

        // The text also says that 0 stones are missing. It is only hidden if the player has more than enough.
        var lMissing = iRequired - lOwned;
        SetPartsActive(lMissing >= 0, Line.gauge_need);
        Write(Line.gauge_need, "text_key_format_need", lMissing);

        void ShowGrade(eLabelGroups eLabel, KQ_ItemGradeType eGrade)
        {
            Write(eLabel, KQ_ItemCtrl.GetGradeName(eGrade));
            GetLabels(eLabel).OrNull()?.Colour = ColourTags.MakeReadable(KQ_ItemCtrl.GetGradeColor(eGrade));
        }
    }

    /// <summary>
    /// Calculates gains for each minute. Rounds in the same way as the in-game display, so that both show the same
    /// number.
    /// </summary>
    private static long PerMinute(long lGain)
    {
        var lSeconds = (long)PlayedSeconds;
        return lSeconds > 0 ? lGain / lSeconds * 60 : 0;
    }
}
