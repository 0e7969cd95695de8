namespace Orvane.Game;

// Outfits a character from the tables alone: a new one, or a placeholder on the select screen.
public partial class KQ_GlobalChartMGR
{
    private const int AncientSetVariants = 2;

    /// <summary>Gives the character one of its class's start sets, worn in the first gear set.</summary>
    public void EquipStartPartsItem(KQ_CharacterDB? vCharacter)
    {
        if (vCharacter?.a_vClassData?.PickStartItemGroupData()?.a_vItemExtData is not { } vEntries)
            return;

        for (int i = 0; i < vEntries.Length; i++)
            GiveStartGear(vCharacter, vEntries[i].a_vItemData, i);
    }

    /// <summary>
    /// Dresses a character without ancient force in the visible parts of one of an ancient set's two variants.
    /// </summary>
    public void EquipItemForAncientforce(KQ_CharacterDB? vCharacter, int iGroupID)
    {
        if (
            vCharacter is not { a_vClassData: not null, a_vAncientForce: null }
            || KQ_ItemGroupData.GetItemGroupData(iGroupID) == null
        )
        {
            return;
        }

        int iVariant = LocalRandom.Range(0, AncientSetVariants);
        vCharacter.a_vITEMs.Clear();
        foreach (var vRow in KQ_ItemData.a_vBookItemData)
        {
            if (vRow.a_iSetGroup == iGroupID && vRow.a_btSetID == iVariant && vRow.a_eEquipPartID < KQ_EquipPart.amulet)
                GiveStartGear(vCharacter, vRow, (int)vRow.a_eEquipPartID);
        }
        vCharacter.UpdateSTATs();
    }

    /// <summary>Gives the character every skill of its class and equips those that are known from the start.</summary>
    public void AddAllSkill(KQ_CharacterDB? vCharacter)
    {
        if (vCharacter?.a_vClassData == null)
            return;

        foreach (var vRow in GetRows<KQ_CharSkillData>(KQ_ChartType.CharSkill))
        {
            if (
                !vCharacter.CheckClassCode(vRow.a_iClassCode)
                || KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(vRow) is not { } vSkill
            )
            {
                continue;
            }
            if (
                vCharacter.AddSKILL(vSkill, false)
                && vSkill.a_IsLearning
                && vRow.a_eGroup != KQ_SkillGroup.Active_Ancient
            )
            {
                vCharacter.EquipSkill(vSkill);
            }
        }

        foreach (var vSkill in vCharacter.a_dicSKILLs.Values)
            vSkill.UpdateSTATs();
    }

    private static void GiveStartGear(KQ_CharacterDB vCharacter, KQ_ItemData? vRow, int iGradeIndex)
    {
        if (KQ_ItemBase.CreateItem<KQ_GearItem>(vRow) is not { } vGear)
            return;

        vGear.a_eGrade = vCharacter.a_vClassData?.a_vStartGrades.ElementAtOrDefault(iGradeIndex)
            ?? KQ_ItemGradeType.normal;
        vGear.UpdateSTATs();
        vCharacter.AddITEM(vGear, false);
        vCharacter.EquipGEAR(vGear, KQ_GearSetType.set_0);
    }
}
