namespace Orvane.Game;

/// <summary>What one grade of a free fight takes and pays.</summary>
public class KQ_MeleeRewardCtrl : KQ_SimpleComp
{
    /// <summary>Of the melee points, the arena points and the resource.</summary>
    public KQ_IconCtrl?[]? vIconCtrl;

    /// <summary>By <see cref="LabelKind"/>.</summary>
    public Label?[]? m_vLabels;

    public enum LabelKind
    {
        melee_grade,
        melee_grade_cut,
        melee_point_value,
        arena_point_value,
        resource_reward_value,
    }

    public static void ShowIcons(
        KQ_MeleeGradeData vGrade,
        KQ_IconCtrl? vMeleePoint,
        KQ_IconCtrl? vArenaPoint,
        KQ_IconCtrl? vResource
    )
    {
        string? strExplain = null;
        vMeleePoint.OrNull()?.SetMeleeRewardPointImage();
        vArenaPoint.OrNull()?.SetArenaPointImage();
        vResource.OrNull()?.SetResourceImage(vGrade.a_eRewardType01, 0, KQ_IconCtrl.m_iPlainPicture, ref strExplain);
    }

    public void ResetCTRL(KQ_MeleeGradeData vGrade)
    {
        ResetFormatKEY(GetLabel(LabelKind.melee_grade), m_strValueKEY, vGrade.a_eGradeType.ToString());
        ResetFormatKEY(GetLabel(LabelKind.melee_grade_cut), "text_key_iu_melee_cut_point", vGrade.a_iCutValue);
        ShowIcons(vGrade, vIconCtrl.At(0), vIconCtrl.At(1), vIconCtrl.At(2));
        ResetWealth(GetLabel(LabelKind.melee_point_value), vGrade.a_iRewardMellePoint);
        ResetWealth(GetLabel(LabelKind.arena_point_value), vGrade.a_iRewardArenaPoint);
        ResetWealth(GetLabel(LabelKind.resource_reward_value), vGrade.a_iRewardValue01);
    }

    private Label? GetLabel(LabelKind eKind) => m_vLabels.At((int)eKind);
}

/// <summary>One button for each band of leagues. A button's index is its band's highest league.</summary>
public class KQ_MeleeLeagueButtonCtrl : KQ_SimpleComp
{
    [Needed]
    public Grid m_vGrid = null!;

    private readonly List<KQ_StatusButtonCtrl> vStatusButtonCtrl = [];

    public void ResetCTRL(List<KQ_MeleeLeague> vBands)
    {
        foreach (var vBand in vBands)
        {
            if (
                CurrentScreen?.AddItem<KQ_StatusButtonCtrl>(KQ_Constant.m_strMeleeLeagueButton, m_vGrid.Owner).OrNull()
                is not { } vButton
            )
            {
                return;
            }

            KQ_MeleeLeague.Show(
                vButton.m_vLabel,
                "text_key_ui_melee_league_button",
                vBand.a_eMinLeague,
                vBand.a_eMaxLeague
            );
            vButton.a_iIndex = (int)vBand.a_eMaxLeague;
            vStatusButtonCtrl.Add(vButton);
        }
    }

    /// <summary>False when that band is chosen already.</summary>
    public bool SelectMeleeLeague(KQ_ArenaLeagueType eLeague)
    {
        if (
            vStatusButtonCtrl.Count == 0
            || vStatusButtonCtrl
                .Find(vButton => vButton.a_iIndex == (int)eLeague)
                .OrNull()
                ?.a_vSprite.OrNull()
                ?.Owner.Active == true
        )
        {
            return false;
        }

        vStatusButtonCtrl.ForEach(vButton =>
            vButton.a_vSprite.OrNull()?.Owner.SetActive(vButton.a_iIndex == (int)eLeague)
        );
        return true;
    }
}
