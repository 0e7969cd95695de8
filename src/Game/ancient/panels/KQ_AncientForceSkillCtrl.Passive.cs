namespace Orvane.Game;

// The passive of a category, or the final one.
public partial class KQ_AncientForceSkillCtrl
{
    /// <summary>The five sets of a category, or the four category passives.</summary>
    public AncientLine[] m_vPassiveConditions = [];

    /// <summary>The look of a condition that is not met.</summary>
    public Material? m_vElementMat;

    /// <summary>Met, and not met.</summary>
    public Colour[] m_vPassiveOpenTextColor = [];

    [Needed]
    public Label m_vPassiveExplain = null!;

    [Needed]
    public Sprite m_vEmblem = null!;

    public static string NotReadyText(KQ_InfluenceType ePassive)
    {
        string strName = Localization.Get(GetSkillNameKey((int)ePassive));
        return ePassive == KQ_InfluenceType.Final
            ? Localization.Format("text_key_ui_ancient_final_skill_not_ready", strName)
            : Localization.Format(
                "text_key_ui_ancient_category_skill_not_ready",
                strName,
                Localization.Get(AncientSets.CategoryKey(ePassive))
            );
    }

    public void ResetPassive(int iPassiveID)
    {
        var ePassive = (KQ_InfluenceType)iPassiveID;
        InitInfo(iPassiveID, 0);
        ResetSkillExplain();
        m_vLiberated.SetActive(false);
        m_vSkillOpenCondition.ShowOnly(1);
        CheckButton(null);
        m_vEmblem.SpriteName = AncientSets.SignOf(ePassive);
        ResetPassiveCondition(ePassive);
        CheckPassiveButton(ePassive);
    }

    /// <summary>Offers to open the passive, or to strengthen it once it is open.</summary>
    private void CheckPassiveButton(KQ_InfluenceType ePassive)
    {
        bool bFinal = ePassive == KQ_InfluenceType.Final;
        if (!Character.IsAncientPassive(ePassive) || LearnedSkill is not { } vSkill)
        {
            float fCap = bFinal
                ? KQ_FormulaData.GetAncientActiveLevelMAX(0)
                : KQ_FormulaData.GetAncientCategoryPassiveLevelMAX();
            ResetFormatKEY(m_vSkillSubExplain[0], "text_key_ancient_level_of", 0, (int)fCap);
            m_vPassiveExplain.Text = NotReadyText(ePassive);
            OfferOpening(true, Character.CanOpenAncientPassive(ePassive));
            return;
        }

        ResetFormatKEY(
            m_vSkillSubExplain[0],
            "text_key_ancient_level_of",
            vSkill.GetSkillLevel(0),
            Character.GetAncientLevelCap(vSkill)
        );
        ResetFormatKEY(
            m_vPassiveExplain,
            "text_key_ui_ancient_already_open_skill",
            new LocalizedText(GetSkillNameKey((int)ePassive))
        );
        OfferStrengthening(vSkill, KQ_InfluenceType.Final, iLevel =>
            bFinal
                ? iLevel * KQ_FormulaData.GetAncientFinalPassiveCoolTimeCOUNT()
                : (object)KQ_CharacterDB.AncientCapAt(iLevel)
        );
    }

    private void ResetPassiveCondition(KQ_InfluenceType ePassive)
    {
        bool bFinal = ePassive == KQ_InfluenceType.Final;
        int[] iNeeded = bFinal
            ? [.. Enumerable.Range(1, AncientSets.Categories)]
            : AncientSets.IDsOf(Character, ePassive);
        m_vPassiveConditions[^1].Owner.SetActive(!bFinal);
        foreach (var (i, iPanelID) in iNeeded.Index())
        {
            bool bMet = bFinal
                ? Character.IsAncientPassive((KQ_InfluenceType)iPanelID)
                : Character.AncientOrEmpty(iPanelID).a_bLiberate;
            string strIcon = bFinal ? GetSkillICONName(iPanelID) : KQ_ResMGR.GetElementIconName((KQ_ElementType)i);
            m_vPassiveConditions[i].Show(strIcon, GetSkillNameKey(iPanelID), bMet);
            PassiveConditionCheck(m_vPassiveConditions[i], bMet);
        }
    }

    private void PassiveConditionCheck(AncientLine vLine, bool bMet) =>
        (vLine.m_vIcon.Material, vLine.m_vName.Colour) = (
            bMet ? null : m_vElementMat,
            m_vPassiveOpenTextColor[bMet ? 0 : 1]
        );
}
