using Line = Orvane.Game.KQ_StagePrepareCtrl.E_PrepareWIndowFormatLabels;

namespace Orvane.Game;

// What the window says about the stage: conditions, demands and rewards.
public partial class KQ_StagePrepareCtrl
{
    private const int LastChapterToClearByHand = 3;

    public LocalizedLabel? m_vStageName;
    public Label? m_vStageNumber;
    public Sprite? m_vStageImage;

    /// <summary>By <see cref="E_PrepareWIndowFormatLabels"/>.</summary>
    public Label?[]? m_vPrepareWindowLabels;

    /// <summary>The stars, the one for the best grade first.</summary>
    public SceneObject?[]? m_vClearRankingMark;

    /// <summary>By <see cref="E_RatingCompareColor"/>.</summary>
    public Colour[] m_vRatingCompareColors = [];

    /// <summary>The marks of what the hero lacks, by <see cref="E_RecommendedTYPE"/>.</summary>
    public SceneObject?[]? m_vWarnings;

    /// <summary>The hero's own attack, defence and health.</summary>
    public Label?[]? m_vOwnStats;

    /// <summary>The kind of gear that the stage drops.</summary>
    public Sprite? m_vRewardSprite;

    public Label? m_vRewardGrade;

    /// <summary>What the guide says.</summary>
    public LocalizedLabel? m_vExplainLabel;

    public Sprite? m_vNPCSprite;
    public SceneObject? m_vAutoHuntLockIMG;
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

    /// <summary>Of a demand that the hero meets, and of one that is too hard.</summary>
    public enum E_RatingCompareColor
    {
        Fit,
        Hard,
    }

    /// <summary>By the first item of the stage's drop group.</summary>
    public static string? PictureOfDrops(KQ_StageData vStage) =>
        vStage.a_vDropGroup?.a_vItemExtData?.FirstOrDefault()?.a_vItemData?.a_eEquipPartID switch
        {
            KQ_EquipPart.weapon => "achieve_weapon",
            KQ_EquipPart.shoulder or KQ_EquipPart.gauntlet => "achieve_sub_armor",
            KQ_EquipPart.amulet or KQ_EquipPart.earring or KQ_EquipPart.ring => "achieve_accessory",
            < KQ_EquipPart.count => "achieve_armor",
            _ => null,
        };

    public Label? GetPrepareWindowFormatLabel(Line eLabel) => m_vPrepareWindowLabels.At((int)eLabel);

    public void ResetLabels()
    {
        if (m_vCHAR == null || Stage is not { } vStage)
            return;

        ResetMaximumInfo();
        ResetLocalizeKEY(m_vStageName, vStage.a_strNameKey);
        ResetFormatKEY(m_vStageNumber, "text_key_ui_format_stage_number", vStage.a_iChapter, vStage.a_iMission);
        ShowLimit(Line.PerfectClearCondition, vStage.a_vTimeLimit[(int)KQ_StageResult.Perfect]);
        ShowLimit(Line.GoodClearCondition, vStage.a_vTimeLimit[(int)KQ_StageResult.Good]);
        ResetWealth(GetPrepareWindowFormatLabel(Line.Suppression_count), Account.a_iBoostSUPPRESSIONPoint);
        WarningTweensSTOP();
        ShowRating(Line.My_Rating, m_vCHAR.a_vAverageRating);
        if (KQ_CoreLevelData.GetCoreLevelData(vStage.a_iCoreLevel) is not { } vWanted)
            return;

        ShowRating(Line.Recommend_Rating, vWanted);
        if (m_vCHAR.a_vAverageRating?.a_iRatingCodeAndLevel < vWanted.a_iRatingCodeAndLevel)
            WarningTweenPLAY(E_RecommendedTYPE.Rating);

        Compare(E_RecommendedTYPE.AP, Line.Recommend_AP, m_vCHAR.GetSTAT(KQ_StatType.AP), vWanted.a_lSearchAP);
        Compare(E_RecommendedTYPE.DP, Line.Recommend_DP, m_vCHAR.GetSTAT(KQ_StatType.DP), vWanted.a_lSearchDP);
        Compare(E_RecommendedTYPE.HP, Line.Recommend_HP, m_vCHAR.GetSTAT(KQ_StatType.HP), vWanted.a_lSearchHP);
    }

    /// <summary>The gold and experience of a run, plain and with the chosen boosts and the running events.</summary>
    public void ResetMaximumInfo()
    {
        // First, since a boost that has been used up lets go of its selection.
        ResetBoostItem();
        if (Stage is not { } vStage)
            return;

        ShowMaximum(
            Line.Maximum_Gold,
            vStage.a_lGoldinfo / 2,
            E_BoostItem.Gold,
            KQ_EventType.hottime_goldboost,
            KQ_BuffOptionType.gold
        );
        ShowMaximum(
            Line.Maximum_Exp,
            vStage.a_lEXPinfo / 2,
            E_BoostItem.Exp,
            KQ_EventType.hottime_expboost,
            KQ_BuffOptionType.exp
        );
    }

    public void WarningTweensSTOP() => m_vWarnings.ShowOnly(-1);

    public void WarningTweenPLAY(E_RecommendedTYPE eTYPE) => m_vWarnings.At((int)eTYPE).OrNull()?.SetActive(true);

    private void ShowMaximum(Line eLine, long lBase, E_BoostItem eBoost, KQ_EventType eEvent, KQ_BuffOptionType eOption)
    {
        var fBoost = GetBoostItem(eBoost).a_isUse ? KQ_BoostData.RateOf((KQ_BoostType)eBoost) : 0;
        var lTotal = lBase + (long)(lBase * fBoost) + (long)(lBase * (m_vCHAR?.BonusRate(eEvent, eOption) ?? 0) / 100);

        // The shared format for a sum puts a plus before its second value, and this one is the total.
        var strKEY = lTotal > lBase ? "text_key_ui_format_wealth_raised" : "text_key_ui_format_wealth";
        ResetFormatKEY(GetPrepareWindowFormatLabel(eLine), strKEY, lBase, lTotal);
    }

    private void ShowLimit(Line eLine, float fSeconds)
    {
        var vLimit = TimeSpan.FromSeconds(fSeconds);
        ResetFormatKEY(
            GetPrepareWindowFormatLabel(eLine),
            "text_key_ui_format_clear_condition",
            vLimit.Minutes,
            vLimit.Seconds
        );
    }

    private void ShowRating(Line eLine, KQ_CoreLevelData? vRow)
    {
        if (vRow != null)
        {
            ResetFormatKEY(
                GetPrepareWindowFormatLabel(eLine),
                "text_key_format_rating_level_incolor",
                KQ_ResMGR.GetRatingColorHex((KQ_ItemGradeType)vRow.a_iRatingCode),
                new LocalizedText(vRow.a_strRatingKEY),
                vRow.a_iRatingLevel
            );
        }
    }

    private void Compare(E_RecommendedTYPE eTYPE, Line eLine, long lOwn, long lWanted)
    {
        ResetWealth(m_vOwnStats.At(eTYPE - E_RecommendedTYPE.AP), lOwn);
        ResetWealth(GetPrepareWindowFormatLabel(eLine), lWanted);
        var eFit = lOwn < lWanted ? E_RatingCompareColor.Hard : E_RatingCompareColor.Fit;
        GetPrepareWindowFormatLabel(eLine).OrNull()?.Colour = m_vRatingCompareColors[(int)eFit];
        if (eFit == E_RatingCompareColor.Hard)
            WarningTweenPLAY(eTYPE);
    }

    private void ResetObtainList(KQ_StageData vStage)
    {
        m_vStageImage.OrNull()?.SpriteName = vStage.a_strStageImageNameKey;
        m_vRewardSprite.OrNull()?.SpriteName = PictureOfDrops(vStage);
        m_vRewardGrade
            .OrNull()
            ?.Text = string.Join(
                " ~ ",
                new[] { vStage.a_iDropGradeMIN, vStage.a_iDropGradeMAX }
                    .Distinct()
                    .Select(iGrade => KQ_StageUI.GradeText(iGrade))
            );
        ResetLocalizeKEY(m_vExplainLabel, vStage.a_strNPCTalkKey);
        m_vNPCSprite.OrNull()?.SpriteName = vStage.a_strNPCSprite;
    }

    private void ResetAutoHunt(KQ_StageData vStage)
    {
        var bOpen = vStage.a_iChapter > LastChapterToClearByHand || m_vStageDB!.IsCleared;
        m_vAttackIconByClass
            .OrNull()
            ?.SpriteName = (KQ_ClassType)m_vCHAR!.a_iID switch
            {
                KQ_ClassType.saber => "btn_attack_Assasin",
                KQ_ClassType.blade => "btn_attack_Wizard",
                _ => "btn_attack_warrior",
            };
        m_vAutoHuntLockIMG.OrNull()?.SetActive(!bOpen);
        ResetLocalizeKEY(
            m_vAutoHuntExplainLabel,
            bOpen ? "text_key_ui_unlock_auto_hunt" : "text_key_ui_lock_auto_hunt"
        );
    }
}
