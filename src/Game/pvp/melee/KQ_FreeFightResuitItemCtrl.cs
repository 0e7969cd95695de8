namespace Orvane.Game;

/// <summary>
/// Row of a player in the result of a free fight. The player's own row at the top also has the parts that
/// <see cref="MyData"/> fills.
/// </summary>
public class KQ_FreeFightResuitItemCtrl : KQ_SimpleComp
{
    /// <summary>Icons of the rewards: [0] arena points, [1] melee points, [2] resource.</summary>
    public KQ_IconCtrl?[]? m_vRewardIcons;

    /// <summary>Contains the rewards for the player's grade.</summary>
    public SceneObject? m_vRewards;

    /// <summary>Shown in place of the rewards if the grade brings nothing.</summary>
    public SceneObject? m_vNoReward;

    [Needed]
    public Sprite m_vBoard = null!;

    /// <summary>Pictures, by class.</summary>
    public SceneObject?[]? m_vCharIcons;

    /// <summary>Labels, by <see cref="LabelKind"/>.</summary>
    public Label?[]? m_vLabels;

    /// <summary>[0] points to the next grade, [1] melee points to the next reward box.</summary>
    public Label?[]? m_vMyLabels;

    public ProgressBar? m_vMyMeleePointProgress;

    /// <summary>Caption of the killing streak.</summary>
    public LocalizedLabel? m_vBastContinuityLocalize;

    /// <summary>
    /// Animation that builds up tension before the player's final grade appears. Its timer calls
    /// <see cref="RevealReward"/>.
    /// </summary>
    public SceneObject? m_vEffectTiemr;

    /// <summary>Whether the round is over.</summary>
    private bool m_bFinish;

    /// <summary>Whether the player's grade brings a reward.</summary>
    private bool m_bHasReward;

    public enum LabelKind
    {
        level,
        name,
        accumulate_kill_value,
        continuity_kill_value,
        grade,
        arena_point_value,
        freefight_point_value,
        resource_value,
        get_point_value,
        place,
    }

    /// <summary>Shows a player with kills, points, grade and rewards.</summary>
    /// <param name="bFinish">Whether the round is over.</param>
    public void ResetCTRL(KQ_CharacterCtrl vChar, bool bFinish)
    {
        var vHero = vChar.a_vCharacterDB;
        var vClass = vHero?.a_vClassData;
        var vGrade = vChar.GetMeleeGrade();
        if (vHero == null || vClass == null || vGrade == null)
            return;

        m_bFinish = bFinish;

        // A grade can bring melee points, arena points and one other resource.
        m_bHasReward = vGrade.a_iRewardMellePoint + vGrade.a_iRewardArenaPoint + vGrade.a_iRewardValue01 > 0;
        SetCharIcon(vClass.a_iID);
        SetCharData(vChar, vGrade);
        SetRewardIcon(vGrade);
        RevealReward();
        bool bIsOwnRow = vChar.m_lUnitID == Account.a_lSerialNO;
        m_vBoard.SpriteName = bIsOwnRow ? "row_on" : "row";
        if (bIsOwnRow)
            ShowOwnProgress(vChar.a_iFreeFightPoint, vHero, vGrade);
    }

    /// <summary>
    /// Shows how close the player is to the next grade and to the next reward box. At the end of the round, an
    /// animation hides their grade and reward for a moment.
    /// </summary>
    private void ShowOwnProgress(int iPoints, KQ_CharacterDB vHero, KQ_MeleeGradeData vGrade)
    {
        int iMeleePoints = vHero.a_vMercenaryData.a_iMeleePoint + vGrade.a_iRewardMellePoint;
        MyData(iPoints, iMeleePoints, vGrade);
        if (m_bFinish)
            RewardEffect();
    }

    public void SetPlace(int iPlace) => ResetFormatKEY(GetLabel(LabelKind.place), PlainValueKey, iPlace);

    public void SetCharIcon(int iClassID) => m_vCharIcons.ShowOnly(iClassID - 1);

    /// <summary>Shows level, name, kills and points of a player, and the grade with its rewards.</summary>
    public void SetCharData(KQ_CharacterCtrl vChar, KQ_MeleeGradeData vGrade)
    {
        ResetFormatKEY(GetLabel(LabelKind.level), "text_key_ui_format_level", vChar.a_vCharacterDB?.a_iLevel);
        ResetFormatKEY(GetLabel(LabelKind.name), PlainValueKey, vChar.m_strNickName);
        ResetWealth(GetLabel(LabelKind.accumulate_kill_value), vChar.a_iKILL);
        ResetWealth(GetLabel(LabelKind.get_point_value), vChar.a_iFreeFightPoint);
        ShowStreak(vChar);

        ResetFormatKEY(GetLabel(LabelKind.grade), PlainValueKey, vGrade.a_eGradeType.ToString());
        ResetWealth(GetLabel(LabelKind.arena_point_value), vGrade.a_iRewardArenaPoint);
        ResetWealth(GetLabel(LabelKind.freefight_point_value), vGrade.a_iRewardMellePoint);

        // The icon beside it says which resource this is, for example odin.
        ResetWealth(GetLabel(LabelKind.resource_value), vGrade.a_iRewardValue01);
    }

    /// <summary>Shows the player's best killing streak, and during the round also the current one.</summary>
    private void ShowStreak(KQ_CharacterCtrl vChar)
    {
        ResetLocalizeKEY(
            m_vBastContinuityLocalize,
            m_bFinish ? "text_key_ui_melee_muti_kill_result_format" : "text_key_ui_melee_multi_kill"
        );

        var vStreakLabel = GetLabel(LabelKind.continuity_kill_value);
        int iBestStreak = vChar.a_iBestContinuityKILL;
        if (m_bFinish)
            ResetWealth(vStreakLabel, iBestStreak);
        else
            ResetFormatKEY(vStreakLabel, "text_key_format_num_per_num", vChar.a_iContinuityKILL, iBestStreak);
    }

    public void SetRewardIcon(KQ_MeleeGradeData vGrade) =>
        KQ_MeleeRewardCtrl.ShowIcons(vGrade, m_vRewardIcons.At(1), m_vRewardIcons.At(0), m_vRewardIcons.At(2));

    /// <summary>Shows how close the player is to the next grade and to the next reward box.</summary>
    /// <param name="iPoints">Points in this free fight.</param>
    /// <param name="iMeleePoints">The player's melee points, including those that this grade brings.</param>
    public void MyData(int iPoints, int iMeleePoints, KQ_MeleeGradeData vGrade)
    {
        const int LabelOfNextGrade = 0;

        // The progress towards the next reward box.
        MeleePointProgress(iMeleePoints);

        // The progress towards the next grade. After the best one, the table returns the same grade again.
        var vLabel = m_vMyLabels.At(LabelOfNextGrade);
        var vNextGrade = KQ_MeleeGradeData.GetNextMeleeGradeData(vGrade.a_eLeagueType, vGrade.a_eGradeType);
        if (vNextGrade == null || vNextGrade == vGrade)
        {
            vLabel.OrNull()?.Owner.SetActive(false);
            return;
        }

        int iStartOfGrade = vGrade.a_iCutValue;
        int iPointsInGrade = iPoints - iStartOfGrade;
        int iRequiredPoints = vNextGrade.a_iCutValue - iStartOfGrade;
        vLabel.OrNull()?.Owner.SetActive(true);
        ResetFormatKEY(vLabel, "text_key_melee_popup_grade_experience", iPointsInGrade, iRequiredPoints);
    }

    public void MeleePointProgress(int iMeleePoints)
    {
        var fRequired = KQ_FormulaData.GetRewardMeleeBoxPoint();
        m_vMyMeleePointProgress.OrNull()?.Value = iMeleePoints / fRequired;
        ResetFormatKEY(m_vMyLabels.At(1), "text_key_ui_format_val_per_val", iMeleePoints, fRequired);
    }

    /// <summary>Hides the player's grade and rewards until the animation has ended.</summary>
    public void RewardEffect()
    {
        if (!m_vEffectTiemr.Exists())
            return;

        ShowReward(false);
        m_vEffectTiemr.SetActive(true);
    }

    public void RevealReward() => ShowReward(true);

    public Label? GetLabel(LabelKind eKind) => m_vLabels.At((int)eKind);

    private void ShowReward(bool bShow)
    {
        GetLabel(LabelKind.grade).OrNull()?.Owner.SetActive(bShow);
        m_vRewards.OrNull()?.SetActive(bShow && m_bHasReward);
        m_vNoReward.OrNull()?.SetActive(bShow && !m_bHasReward);
    }
}
