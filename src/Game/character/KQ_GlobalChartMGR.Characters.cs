namespace Orvane.Game;

// Gives gear and skills to heroes that the service does not know yet, such as those that the player can create.
public partial class KQ_GlobalChartMGR
{
    /// <summary>Each ancient set exists in two variants, which look different.</summary>
    private const int AncientSetVariants = 2;

    /// <summary>Equips one of the sets with which heroes of this class start.</summary>
    public void EquipStartPartsItem(KQ_CharacterDB? vCharacter)
    {
        if (vCharacter?.a_vClassData?.PickStartItemGroupData()?.a_vItemExtData is not { } vEntries)
            return;

        for (var i = 0; i < vEntries.Length; i++)
            EquipStartGear(vCharacter, vEntries[i].a_vItemData, iGradeIndex: i);
    }

    /// <summary>
    /// Dresses a hero who is not created yet in an ancient set, as a preview. Does nothing if the hero has selected an
    /// ancient set.
    /// </summary>
    /// <param name="iGroupID">Id of the ancient set. One of its two variants is chosen at random.</param>
    public void EquipItemForAncientforce(KQ_CharacterDB? vCharacter, int iGroupID)
    {
        if (vCharacter is not { a_vClassData: not null, a_vAncientForce: null })
            return;

        if (KQ_ItemGroupData.GetItemGroupData(iGroupID) == null)
            return;

        var iVariant = LocalRandom.Range(0, AncientSetVariants);
        vCharacter.a_vITEMs.Clear();

        // The items of all ancient sets are in the item book.
        foreach (var vRow in KQ_ItemData.a_vBookItemData)
        {
            var bIsInSet = vRow.a_iSetGroup == iGroupID && vRow.a_btSetID == iVariant;
            var bIsJewellery = vRow.a_eEquipPartID >= KQ_EquipPart.amulet;
            if (!bIsInSet || bIsJewellery)
                continue;

            // A class has a start grade for each part, which the item gets.
            EquipStartGear(vCharacter, vRow, iGradeIndex: (int)vRow.a_eEquipPartID);
        }

        vCharacter.UpdateSTATs();
    }

    /// <summary>Gives a hero all skills of the class, and equips those that are learned from the start.</summary>
    public void AddAllSkill(KQ_CharacterDB? vCharacter)
    {
        if (vCharacter?.a_vClassData == null)
            return;

        foreach (var vRow in GetRows<KQ_CharSkillData>(KQ_ChartType.CharSkill))
        {
            if (!vCharacter.CheckClassCode(vRow.a_iClassCode))
                continue;

            if (KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(vRow) is not { } vSkill)
                continue;

            var bIsAdded = vCharacter.AddSKILL(vSkill, bOverwrite: false);
            var bIsLearnedFromStart = vSkill.a_IsLearning;

            // An ancient skill is only equipped together with its items.
            var bIsAncient = vRow.a_eGroup == KQ_SkillGroup.Active_Ancient;
            if (bIsAdded && bIsLearnedFromStart && !bIsAncient)
                vCharacter.EquipSkill(vSkill);
        }

        foreach (var vSkill in vCharacter.a_dicSKILLs.Values)
            vSkill.UpdateSTATs();
    }

    /// <summary>Creates an item, and equips it in the first gear set.</summary>
    /// <param name="iGradeIndex">Index in the list of grades with which heroes of this class start.</param>
    private static void EquipStartGear(KQ_CharacterDB vCharacter, KQ_ItemData? vRow, int iGradeIndex)
    {
        if (KQ_ItemBase.CreateItem<KQ_GearItem>(vRow) is not { } vGear)
            return;

        var vGrades = vCharacter.a_vClassData?.a_vStartGrades;
        vGear.a_eGrade = vGrades?.ElementAtOrDefault(iGradeIndex) ?? KQ_ItemGradeType.normal;
        vGear.UpdateSTATs();
        vCharacter.AddITEM(vGear, bNew: false);
        vCharacter.EquipGEAR(vGear, KQ_GearSetType.set_0);
    }
}
