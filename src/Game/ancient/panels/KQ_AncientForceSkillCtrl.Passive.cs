namespace Orvane.Game;

// Passive skills: one for each lineage of ancient sets, and the final one.
public partial class KQ_AncientForceSkillCtrl
{
    /// <summary>
    /// Conditions to unlock the skill: the skills of the lineage's five sets, or the passive skills of all four
    /// lineages.
    /// </summary>
    public AncientLine[] m_vPassiveConditions = [];

    /// <summary>Material for the pictures of conditions that are not met.</summary>
    public Material? m_vElementMat;

    /// <summary>Colours of conditions: [0] met, [1] not met.</summary>
    public Colour[] m_vPassiveOpenTextColor = [];

    /// <summary>The sign of the lineage.</summary>
    [Needed]
    public Sprite m_vEmblem = null!;

    private static string GetPassiveNameKey(KQ_InfluenceType ePassive) => GetSkillNameKey((int)ePassive);

    /// <summary>Returns a text that tells what the player needs to unlock a passive skill.</summary>
    public static string GetUnlockConditionText(KQ_InfluenceType ePassive)
    {
        var strSkill = Localization.Get(GetPassiveNameKey(ePassive));
        if (ePassive == KQ_InfluenceType.Final)
            return Localization.Format("text_key_ui_ancient_final_skill_not_ready", strSkill);

        var strLineage = Localization.Get(AncientSets.GetLineageNameKey(ePassive));
        return Localization.Format("text_key_ui_ancient_category_skill_not_ready", strSkill, strLineage);
    }

    /// <summary>Shows a passive skill.</summary>
    /// <param name="iPassiveID">The <see cref="KQ_InfluenceType"/>.</param>
    public void ResetPassive(int iPassiveID)
    {
        var ePassive = (KQ_InfluenceType)iPassiveID;
        InitInfo(iPassiveID, iStat: 0);
        ResetSkillExplain();
        m_vLiberated.SetActive(false);
        CheckButton(vSet: null);
        m_vEmblem.SpriteName = AncientSets.GetLineageSign(ePassive);
        CheckPassiveButton(ePassive);
    }

    /// <summary>Shows the button that unlocks the skill or levels it up.</summary>
    private void CheckPassiveButton(KQ_InfluenceType ePassive)
    {
        if (Hero.IsAncientPassive(ePassive) && LearnedSkill is { } vSkill)
            ShowUnlockedPassive(ePassive, vSkill);
        else
            ShowLockedPassive(ePassive);
    }

    /// <summary>Shows what the player needs to unlock the skill, instead of what the skill does.</summary>
    private void ShowLockedPassive(KQ_InfluenceType ePassive)
    {
        var fMaxLevel =
            ePassive == KQ_InfluenceType.Final
                ? KQ_FormulaData.GetAncientActiveLevelMAX(iIndex: 0)
                : KQ_FormulaData.GetAncientCategoryPassiveLevelMAX();
        ResetFormatKEY(m_vSkillSubExplain[0], "text_key_ui_format_val_per_val", 0, (int)fMaxLevel);
        m_vSkillExplain.Text = GetUnlockConditionText(ePassive);
        m_vSkillOpenCondition.ShowOnly(PassiveConditions);
        ResetPassiveCondition(ePassive);
        ShowUnlockButton(isReady: Hero.CanOpenAncientPassive(ePassive));
    }

    /// <summary>Shows the level of an unlocked passive skill, and what the next level gives.</summary>
    private void ShowUnlockedPassive(KQ_InfluenceType ePassive, KQ_CharSkillBase vSkill)
    {
        // A passive skill has only one stat, so the level of this stat is the level of the skill.
        var iLevel = vSkill.GetSkillLevel(iIndex: 0);
        var vLevelLabel = m_vSkillSubExplain[0];
        ResetFormatKEY(vLevelLabel, "text_key_ui_format_val_per_val", iLevel, Hero.GetAncientLevelCap(vSkill));
        m_vSkillOpenCondition.HideAll();

        // The other passive skills can only reach their last levels with the final one.
        ShowNextLevel(vSkill, eNeeded: KQ_InfluenceType.Final, iNextLevel => GetPassiveEffect(ePassive, iNextLevel));
    }

    /// <summary>
    /// Returns what a passive skill gives at a level. The final one shortens cooldowns by this percentage. Those of the
    /// lineages raise the highest level of their sets' skills to this value.
    /// </summary>
    private static object GetPassiveEffect(KQ_InfluenceType ePassive, int iLevel)
    {
        if (ePassive == KQ_InfluenceType.Final)
            return iLevel * KQ_FormulaData.GetAncientFinalPassiveCoolTimeCOUNT();

        return KQ_CharacterDB.GetCapForPassiveLevel(iLevel);
    }

    /// <summary>Shows which skills the player must unlock before this one.</summary>
    private void ResetPassiveCondition(KQ_InfluenceType ePassive)
    {
        // There are five sets, but only four lineages. So the final skill does not need the last line.
        var isFinal = ePassive == KQ_InfluenceType.Final;
        m_vPassiveConditions[^1].Owner.SetActive(!isFinal);
        if (isFinal)
            ShowNeededPassives();
        else
            ShowNeededSets(ePassive);
    }

    /// <summary>The final passive skill needs those of all lineages.</summary>
    private void ShowNeededPassives()
    {
        for (var i = 0; i < AncientSets.LineageCount; i++)
        {
            var eLineage = KQ_InfluenceType.Andarasa + (byte)i;
            ShowCondition(i, GetSkillICONName((int)eLineage), (int)eLineage, Hero.IsAncientPassive(eLineage));
        }
    }

    /// <summary>The passive skill of a lineage needs the skills of its five sets, one for each element.</summary>
    private void ShowNeededSets(KQ_InfluenceType eLineage)
    {
        var iSetIDs = AncientSets.GetSetIDs(Hero, eLineage);
        for (var i = 0; i < iSetIDs.Length; i++)
        {
            var strIcon = KQ_ResMGR.GetElementIconName((KQ_ElementType)i);
            ShowCondition(i, strIcon, iSetIDs[i], Hero.GetAncientProgress(iSetIDs[i]).a_bLiberate);
        }
    }

    /// <param name="iPanelID">The id of a set, or a <see cref="KQ_InfluenceType"/> for a passive skill.</param>
    private void ShowCondition(int iLine, string strIcon, int iPanelID, bool bMet)
    {
        m_vPassiveConditions[iLine].Show(strIcon, GetSkillNameKey(iPanelID), bMet);
        PassiveConditionCheck(m_vPassiveConditions[iLine], bMet);
    }

    /// <summary>Shows a condition in grey if it is not met.</summary>
    private void PassiveConditionCheck(AncientLine vLine, bool bMet)
    {
        vLine.m_vIcon.Material = bMet ? null : m_vElementMat;
        vLine.m_vName.Colour = m_vPassiveOpenTextColor[bMet ? 0 : 1];
    }
}
