namespace Orvane.Game;

/// <summary>Row with the points that a grade of a free fight requires, and its rewards.</summary>
public class KQ_MeleeRewardCtrl : KQ_SimpleComp
{
    /// <summary>Icons of the rewards: [0] melee points, [1] arena points, [2] resource.</summary>
    public KQ_IconCtrl?[]? vIconCtrl;

    /// <summary>Labels, by <see cref="LabelKind"/>.</summary>
    public Label?[]? m_vLabels;

    public enum LabelKind
    {
        melee_grade,
        melee_grade_cut,
        melee_point_value,
        arena_point_value,
        resource_reward_value,
    }

    /// <summary>Shows the icons of the three rewards that a grade can have.</summary>
    public static void ShowIcons(
        KQ_MeleeGradeData vGrade,
        KQ_IconCtrl? vMeleePoint,
        KQ_IconCtrl? vArenaPoint,
        KQ_IconCtrl? vResource
    )
    {
        vMeleePoint.OrNull()?.SetMeleeRewardPointImage();
        vArenaPoint.OrNull()?.SetArenaPointImage();
        vResource.OrNull()?.ShowResource(vGrade.a_eRewardType01, iShopID: 0);
    }

    /// <summary>Shows a grade.</summary>
    public void ResetCTRL(KQ_MeleeGradeData vGrade)
    {
        ResetFormatKEY(GetLabel(LabelKind.melee_grade), PlainValueKey, vGrade.a_eGradeType.ToString());
        ResetFormatKEY(GetLabel(LabelKind.melee_grade_cut), "text_key_iu_melee_cut_point", vGrade.a_iCutValue);
        ShowIcons(vGrade, vIconCtrl.At(0), vIconCtrl.At(1), vIconCtrl.At(2));
        ResetWealth(GetLabel(LabelKind.melee_point_value), vGrade.a_iRewardMellePoint);
        ResetWealth(GetLabel(LabelKind.arena_point_value), vGrade.a_iRewardArenaPoint);
        ResetWealth(GetLabel(LabelKind.resource_reward_value), vGrade.a_iRewardValue01);
    }

    private Label? GetLabel(LabelKind eKind) => m_vLabels.At((int)eKind);
}

/// <summary>
/// Buttons for the groups of leagues that fight together. The index of a button is the highest league of its group.
/// </summary>
public class KQ_MeleeLeagueButtonCtrl : KQ_SimpleComp
{
    [Needed]
    public Grid m_vGrid = null!;

    private readonly List<KQ_StatusButtonCtrl> vStatusButtonCtrl = [];

    /// <summary>Adds a button for each group of leagues that fight together.</summary>
    public void ResetCTRL(List<KQ_MeleeLeague> vGroups)
    {
        foreach (var vGroup in vGroups)
        {
            var vButton = CurrentScreen
                ?.AddItem<KQ_StatusButtonCtrl>(KQ_Constant.m_strMeleeLeagueButton, m_vGrid.Owner)
                .OrNull();
            if (vButton == null)
                return;

            KQ_MeleeLeague.Show(
                vButton.m_vLabel,
                "text_key_ui_melee_league_button",
                vGroup.a_eMinLeague,
                vGroup.a_eMaxLeague
            );

            // A tap finds the group by its highest league.
            vButton.a_iIndex = (int)vGroup.a_eMaxLeague;
            vStatusButtonCtrl.Add(vButton);
        }
    }

    /// <summary>Highlights the button of a group. Returns false if it is already highlighted.</summary>
    /// <param name="eLeague">Highest league of the group.</param>
    public bool SelectMeleeLeague(KQ_ArenaLeagueType eLeague)
    {
        var vSelected = vStatusButtonCtrl.Find(vButton => vButton.a_iIndex == (int)eLeague).OrNull();
        bool bIsHighlighted = vSelected?.a_vSprite.OrNull()?.Owner.Active == true;
        if (bIsHighlighted || vStatusButtonCtrl.Count == 0)
            return false;

        vStatusButtonCtrl.ForEach(vButton =>
            vButton.a_vSprite.OrNull()?.Owner.SetActive(vButton.a_iIndex == (int)eLeague)
        );
        return true;
    }
}
