using Line = Orvane.Game.KQ_StagePrepareCtrl.E_PrepareWIndowFormatLabels;

namespace Orvane.Game;

// What the window shows about the stage: time limits, recommended stats and rewards.
public partial class KQ_StagePrepareCtrl
{
    public LocalizedLabel? m_vStageName;
    public Label? m_vStageNumber;
    public Sprite? m_vStageImage;

    /// <summary>Labels of the window. The index is an <see cref="E_PrepareWIndowFormatLabels"/>.</summary>
    public Label?[]? m_vPrepareWindowLabels;

    /// <summary>The stars. The first one is shown only for the best grade.</summary>
    public SceneObject?[]? m_vClearRankingMark;

    /// <summary>Colours of the recommended stats. The index is an <see cref="E_RatingCompareColor"/>.</summary>
    public Colour[] m_vRatingCompareColors = [];

    /// <summary>Warnings beside stats that are too low. The index is an <see cref="E_RecommendedTYPE"/>.</summary>
    public SceneObject?[]? m_vWarnings;

    /// <summary>The hero's attack, defence and health.</summary>
    public Label?[]? m_vOwnStats;

    /// <summary>Kind of items that the stage drops.</summary>
    public Sprite? m_vRewardSprite;

    /// <summary>Lowest and highest grade of these items.</summary>
    public Label? m_vRewardGrade;

    /// <summary>What the NPC says about the stage.</summary>
    public LocalizedLabel? m_vExplainLabel;

    /// <summary>Picture of the NPC.</summary>
    public Sprite? m_vNPCSprite;

    /// <summary>Shown while the AI may not play this stage.</summary>
    public SceneObject? m_vAutoHuntLockIMG;

    /// <summary>Attack of the hero's class, as a picture for automatic play.</summary>
    public Sprite? m_vAttackIconByClass;
    public LocalizedLabel? m_vAutoHuntExplainLabel;

    public enum E_PrepareWIndowFormatLabels
    {
        ClearCondition,
        Maximum_Gold,
        Maximum_Exp,
        Recommend_AP,
        Recommend_DP,
        Recommend_HP,
        Revival_limit,
        PerfectClearCondition,
        GoodClearCondition,
        Mission_contents,
        Mission_reward_gold,
        Continuing,
        Explore,
        Suppression_count,
        ConsumMessage,
        Recommend_Rating,
        Recommend_Rating_Title,
        My_Rating,
    }

    public enum E_RecommendedTYPE
    {
        Rating,
        AP,
        DP,
        HP,
    }

    /// <summary>Whether the hero reaches a recommended value.</summary>
    public enum E_RatingCompareColor
    {
        Fit,
        Hard,
    }

    /// <summary>
    /// Picture for the kind of items that a stage drops, or null. The first item of its drop group decides.
    /// </summary>
    public static string? PictureOfDrops(KQ_StageData vStage)
    {
        var vFirstItem = vStage.a_vDropGroup?.a_vItemExtData?.FirstOrDefault()?.a_vItemData;
        return vFirstItem?.a_eEquipPartID switch
        {
            KQ_EquipPart.weapon => "achieve_weapon",
            KQ_EquipPart.shoulder or KQ_EquipPart.gauntlet => "achieve_sub_armor",
            KQ_EquipPart.amulet or KQ_EquipPart.earring or KQ_EquipPart.ring => "achieve_accessory",
            < KQ_EquipPart.count => "achieve_armor",
            _ => null,
        };
    }

    public Label? GetPrepareWindowFormatLabel(Line eLabel) => m_vPrepareWindowLabels.At((int)eLabel);

    /// <summary>
    /// Shows name, time limits and rewards of the stage, and compares the hero's stats with the recommended ones.
    /// </summary>
    public void ResetLabels()
    {
        if (m_vCHAR == null || Stage is not { } vStage)
            return;

        // Shows gold and experience of a run.
        ResetMaximumInfo();
        ResetLocalizeKEY(m_vStageName, vStage.a_strNameKey);
        ResetFormatKEY(m_vStageNumber, "text_key_ui_format_stage_number", vStage.a_iChapter, vStage.a_iMission);
        ShowTimeLimit(Line.PerfectClearCondition, vStage.a_vTimeLimit[(int)KQ_StageResult.Perfect]);
        ShowTimeLimit(Line.GoodClearCondition, vStage.a_vTimeLimit[(int)KQ_StageResult.Good]);
        var iSweepTickets = Account.a_iBoostSUPPRESSIONPoint;
        ResetWealth(GetPrepareWindowFormatLabel(Line.Suppression_count), iSweepTickets);
        CompareWithRecommended(m_vCHAR, vStage);
    }

    /// <summary>
    /// Shows the hero's stats beside the recommended ones, with a warning beside each that is too low.
    /// </summary>
    private void CompareWithRecommended(KQ_CharacterDB vHero, KQ_StageData vStage)
    {
        WarningTweensSTOP();
        var vOwnRating = vHero.a_vAverageRating;
        ShowRating(Line.My_Rating, vOwnRating);
        if (KQ_CoreLevelData.GetCoreLevelData(vStage.a_iCoreLevel) is not { } vRecommended)
            return;

        ShowRating(Line.Recommend_Rating, vRecommended);
        if (vOwnRating?.a_iRatingCodeAndLevel < vRecommended.a_iRatingCodeAndLevel)
            WarningTweenPLAY(E_RecommendedTYPE.Rating);

        ShowStat(E_RecommendedTYPE.AP, Line.Recommend_AP, vHero.GetSTAT(KQ_StatType.AP), vRecommended.a_lSearchAP);
        ShowStat(E_RecommendedTYPE.DP, Line.Recommend_DP, vHero.GetSTAT(KQ_StatType.DP), vRecommended.a_lSearchDP);
        ShowStat(E_RecommendedTYPE.HP, Line.Recommend_HP, vHero.GetSTAT(KQ_StatType.HP), vRecommended.a_lSearchHP);
    }

    /// <summary>
    /// Shows the gold and experience of a run, without and with the selected boosts and running events.
    /// </summary>
    public void ResetMaximumInfo()
    {
        // This comes first, because it removes the selection of boosts that have been used up.
        ResetBoostItem();
        if (Stage is not { } vStage)
            return;

        // The table has the earnings with the best grade, which doubles them. The labels show what any victory pays,
        // although they are called Maximum.
        const int iFactorOfBestGrade = 2;
        ShowEarnings(
            Line.Maximum_Gold,
            vStage.a_lGoldinfo / iFactorOfBestGrade,
            E_BoostItem.Gold,
            KQ_EventType.hottime_goldboost,
            KQ_BuffOptionType.gold
        );
        ShowEarnings(
            Line.Maximum_Exp,
            vStage.a_lEXPinfo / iFactorOfBestGrade,
            E_BoostItem.Exp,
            KQ_EventType.hottime_expboost,
            KQ_BuffOptionType.exp
        );
    }

    /// <summary>Hides all warnings.</summary>
    public void WarningTweensSTOP() => m_vWarnings.HideAll();

    /// <summary>Shows the warning beside a stat.</summary>
    public void WarningTweenPLAY(E_RecommendedTYPE eTYPE) => m_vWarnings.At((int)eTYPE).OrNull()?.SetActive(true);

    /// <summary>Shows the gold or the experience of a run.</summary>
    /// <param name="eLine">Label for the amount.</param>
    /// <param name="lBase">Amount without bonuses.</param>
    /// <param name="eBoost">Boost that raises it.</param>
    /// <param name="eEvent">Kind of the events that raise it.</param>
    /// <param name="eOption">Option of the buffs that raise it.</param>
    private void ShowEarnings(
        Line eLine,
        long lBase,
        E_BoostItem eBoost,
        KQ_EventType eEvent,
        KQ_BuffOptionType eOption
    )
    {
        var fBoostRate = GetBoostItem(eBoost).a_isUse ? KQ_BoostData.RateOf((KQ_BoostType)eBoost) : 0;
        var fBonusPercent = m_vCHAR?.BonusRate(eEvent, eOption) ?? 0;
        var lTotal = lBase + (long)(lBase * fBoostRate) + (long)(lBase * fBonusPercent / 100);

        // The text for bonuses would show the second number with a plus sign, but this is the total.
        var strKEY = lTotal > lBase ? "text_key_ui_format_wealth_raised" : "text_key_ui_format_wealth_unchanged";
        ResetFormatKEY(GetPrepareWindowFormatLabel(eLine), strKEY, lBase, lTotal);
    }

    /// <summary>Shows the time in which a grade can be reached.</summary>
    private void ShowTimeLimit(Line eLine, float fSeconds)
    {
        var vLabel = GetPrepareWindowFormatLabel(eLine);
        var vLimit = TimeSpan.FromSeconds(fSeconds);
        ResetFormatKEY(vLabel, "text_key_ui_format_clear_condition", vLimit.Minutes, vLimit.Seconds);
    }

    /// <summary>Shows an item rating in its colour.</summary>
    private void ShowRating(Line eLine, KQ_CoreLevelData? vRow)
    {
        if (vRow == null)
            return;

        ResetFormatKEY(
            GetPrepareWindowFormatLabel(eLine),
            "text_key_format_rating_level_incolor",
            KQ_ResMGR.GetRatingColorHex((KQ_ItemGradeType)vRow.a_iRatingCode),
            new LocalizedText(vRow.a_strRatingKEY),
            vRow.a_iRatingLevel
        );
    }

    /// <summary>Shows a stat of the hero beside the recommended value, with a warning if it is too low.</summary>
    private void ShowStat(E_RecommendedTYPE eStat, Line eRecommendedLine, long lOwn, long lRecommended)
    {
        var isTooLow = lOwn < lRecommended;
        var eColour = isTooLow ? E_RatingCompareColor.Hard : E_RatingCompareColor.Fit;
        ResetWealth(m_vOwnStats.At(eStat - E_RecommendedTYPE.AP), lOwn);
        ResetWealth(GetPrepareWindowFormatLabel(eRecommendedLine), lRecommended);
        GetPrepareWindowFormatLabel(eRecommendedLine).OrNull()?.Colour = m_vRatingCompareColors[(int)eColour];
        if (isTooLow)
            WarningTweenPLAY(eStat);
    }

    /// <summary>Shows the items that the stage drops, and what an NPC says about it.</summary>
    private void ResetObtainList(KQ_StageData vStage)
    {
        m_vStageImage.OrNull()?.SpriteName = vStage.a_strStageImageNameKey;
        m_vRewardSprite.OrNull()?.SpriteName = PictureOfDrops(vStage);

        var strLowest = KQ_StageUI.GradeText(vStage.a_iDropGradeMIN);
        var strHighest = KQ_StageUI.GradeText(vStage.a_iDropGradeMAX);
        m_vRewardGrade.OrNull()?.Text = $"{strLowest} ~ {strHighest}";
        ShowNpc(vStage);
    }

    private void ShowNpc(KQ_StageData vStage)
    {
        ResetLocalizeKEY(m_vExplainLabel, vStage.a_strNPCTalkKey);
        m_vNPCSprite.OrNull()?.SpriteName = vStage.a_strNPCSprite;
    }

    /// <summary>
    /// Returns the picture of how the hero attacks. The names of the pictures are not those of the classes.
    /// </summary>
    private static string PictureOfAttack(KQ_ClassType eClass) =>
        eClass switch
        {
            KQ_ClassType.saber => "btn_attack_Assasin",
            KQ_ClassType.blade => "btn_attack_Wizard",
            _ => "btn_attack_warrior",
        };

    /// <summary>
    /// Shows whether the AI may play this stage: a picture of the hero's attack, with a lock if not, and a text.
    /// </summary>
    private void ResetAutoHunt()
    {
        // The ID of a hero's record is their class.
        m_vAttackIconByClass.OrNull()?.SpriteName = PictureOfAttack((KQ_ClassType)m_vCHAR!.a_iID);

        var isAllowed = AdventureMode.CanAutoPlay(m_vStageDB);
        m_vAutoHuntLockIMG.OrNull()?.SetActive(!isAllowed);
        ResetLocalizeKEY(
            m_vAutoHuntExplainLabel,
            isAllowed ? "text_key_ui_unlock_auto_hunt" : "text_key_ui_lock_auto_hunt"
        );
    }
}
