namespace Orvane.Game;

/// <summary>
/// One fighter on the board of a free fight. The player's own row at its top also has the parts of
/// <see cref="MyData"/>.
/// </summary>
public class KQ_FreeFightResuitItemCtrl : KQ_SimpleComp
{
    /// <summary>Of the arena points, the melee points and the resource.</summary>
    public KQ_IconCtrl?[]? m_vRewardIcons;

    /// <summary>All that the grade pays.</summary>
    public SceneObject? m_vRewards;

    /// <summary>Stands in for that where it pays nothing.</summary>
    public SceneObject? m_vNoReward;

    [Needed]
    public Sprite m_vBoard = null!;

    /// <summary>By class, from the first.</summary>
    public SceneObject?[]? m_vCharIcons;

    /// <summary>By <see cref="LabelKind"/>.</summary>
    public Label?[]? m_vLabels;

    /// <summary>The way to the next grade, and to the box.</summary>
    public Label?[]? m_vMyLabels;

    public ProgressBar? m_vMyMeleePointProgress;

    /// <summary>The caption of the streak.</summary>
    public LocalizedLabel? m_vBastContinuityLocalize;

    /// <summary>Keeps the player waiting for his final grade, and then calls <see cref="RevealReward"/>.</summary>
    public SceneObject? m_vEffectTiemr;

    private bool m_bFinish;
    private bool m_bPays;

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

    public void ResetCTRL(KQ_CharacterCtrl vChar, bool bFinish)
    {
        if (vChar.a_vCharacterDB is not { a_vClassData: { } vClass } vDB || vChar.GetMeleeGrade() is not { } vGrade)
            return;

        (m_bFinish, m_bPays) = (
            bFinish,
            vGrade.a_iRewardMellePoint + vGrade.a_iRewardArenaPoint + vGrade.a_iRewardValue01 > 0
        );
        SetCharIcon(vClass.a_iID);
        SetCharData(vChar, vGrade);
        SetRewardIcon(vGrade);
        RevealReward();
        bool bOwn = vChar.m_lUnitID == Account.a_lSerialNO;
        m_vBoard.SpriteName = bOwn ? "row_on" : "row";
        if (!bOwn)
            return;

        MyData(vChar.a_iFreeFightPoint, vDB.a_vMercenaryData.a_iMeleePoint + vGrade.a_iRewardMellePoint, vGrade);
        if (bFinish)
            RewardEffect();
    }

    public void SetPlace(int iPlace) => ResetFormatKEY(GetLabel(LabelKind.place), m_strValueKEY, iPlace);

    public void SetCharIcon(int iClassID) => m_vCharIcons.ShowOnly(iClassID - 1);

    public void SetCharData(KQ_CharacterCtrl vChar, KQ_MeleeGradeData vGrade)
    {
        ResetFormatKEY(GetLabel(LabelKind.level), "text_key_ui_format_level", vChar.a_vCharacterDB?.a_iLevel);
        ResetFormatKEY(GetLabel(LabelKind.name), m_strValueKEY, vChar.m_strNickName);
        ResetWealth(GetLabel(LabelKind.accumulate_kill_value), vChar.a_iKILL);
        ResetLocalizeKEY(
            m_vBastContinuityLocalize,
            m_bFinish ? "text_key_ui_melee_muti_kill_result_format" : "text_key_ui_melee_multi_kill"
        );
        var vStreak = GetLabel(LabelKind.continuity_kill_value);
        if (m_bFinish)
        {
            ResetWealth(vStreak, vChar.a_iBestContinuityKILL);
        }
        else
        {
            ResetFormatKEY(
                vStreak,
                "text_key_format_num_per_num",
                vChar.a_iContinuityKILL,
                vChar.a_iBestContinuityKILL
            );
        }

        ResetFormatKEY(GetLabel(LabelKind.grade), m_strValueKEY, vGrade.a_eGradeType.ToString());
        ResetWealth(GetLabel(LabelKind.arena_point_value), vGrade.a_iRewardArenaPoint);
        ResetWealth(GetLabel(LabelKind.freefight_point_value), vGrade.a_iRewardMellePoint);
        ResetWealth(GetLabel(LabelKind.resource_value), vGrade.a_iRewardValue01);
        ResetWealth(GetLabel(LabelKind.get_point_value), vChar.a_iFreeFightPoint);
    }

    public void SetRewardIcon(KQ_MeleeGradeData vGrade) =>
        KQ_MeleeRewardCtrl.ShowIcons(vGrade, m_vRewardIcons.At(1), m_vRewardIcons.At(0), m_vRewardIcons.At(2));

    /// <param name="iMeleePoints">With those of this grade.</param>
    public void MyData(int iPoints, int iMeleePoints, KQ_MeleeGradeData vGrade)
    {
        MeleePointProgress(iMeleePoints);
        var vNext = KQ_MeleeGradeData.GetNextMeleeGradeData(vGrade.a_eLeagueType, vGrade.a_eGradeType) ?? vGrade;
        m_vMyLabels.At(0).OrNull()?.Owner.SetActive(vNext != vGrade);
        ResetFormatKEY(
            m_vMyLabels.At(0),
            "text_key_melee_popup_grade_experience",
            iPoints - vGrade.a_iCutValue,
            vNext.a_iCutValue - vGrade.a_iCutValue
        );
    }

    public void MeleePointProgress(int iMeleePoints)
    {
        m_vMyMeleePointProgress.OrNull()?.Value = iMeleePoints / KQ_FormulaData.GetRewardMeleeBoxPoint();
        ResetFormatKEY(
            m_vMyLabels.At(1),
            "text_key_ui_format_val_per_val",
            iMeleePoints,
            KQ_FormulaData.GetRewardMeleeBoxPoint()
        );
    }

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
        m_vRewards.OrNull()?.SetActive(bShow && m_bPays);
        m_vNoReward.OrNull()?.SetActive(bShow && !m_bPays);
    }
}
