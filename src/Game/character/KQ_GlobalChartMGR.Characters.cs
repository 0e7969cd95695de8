namespace Orvane.Game;

// Outfits a character from the tables alone: a new one, or a placeholder on the select screen.
public partial class KQ_GlobalChartMGR
{
    private const int AncientSetVariants = 2;

    /// <summary>Gives the character one of its class's start sets, worn in the first gear set.</summary>
    public void EquipStartPartsItem(KQ_CharacterDB? vCharacter)
    {
        if (vCharacter?.a_vClassData?.PickStartItemGroupData()?.a_vItemExtData is not { } entries)
            return;

        for (int i = 0; i < entries.Length; i++)
            GiveStartGear(vCharacter, entries[i].a_vItemData, i);
    }

    /// <summary>Dresses a character without ancient force in the visible parts of one of an ancient set's two variants.</summary>
    public void EquipItemForAncientforce(KQ_CharacterDB? vCharacter, int iGroupID)
    {
        if (vCharacter is not { a_vClassData: not null, a_vAncientForce: null } || KQ_ItemGroupData.GetItemGroupData(iGroupID) == null)
            return;

        int variant = Chance.Range(0, AncientSetVariants);
        vCharacter.a_vITEMs.Clear();
        foreach (var row in KQ_ItemData.a_vBookItemData)
        {
            if (row.a_iSetGroup == iGroupID && row.a_btSetID == variant && row.a_eEquipPartID < KQ_EquipPart.amulet)
                GiveStartGear(vCharacter, row, (int)row.a_eEquipPartID);
        }
        vCharacter.UpdateSTATs();
    }

    /// <summary>Gives the character every skill of its class and equips those that are known from the start.</summary>
    public void AddAllSkill(KQ_CharacterDB? vCharacter)
    {
        if (vCharacter?.a_vClassData == null)
            return;

        foreach (var row in GetRows<KQ_CharSkillData>(KQ_ChartType.CharSkill))
        {
            if (!vCharacter.CheckClassCode(row.a_iClassCode) || KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(row) is not { } skill)
                continue;
            if (vCharacter.AddSKILL(skill, false) && skill.a_IsLearning && row.a_eGroup != KQ_SkillGroup.Active_Ancient)
                vCharacter.EquipSkill(skill);
        }

        foreach (var skill in vCharacter.a_dicSKILLs.Values)
            skill.UpdateSTATs();
    }

    private static void GiveStartGear(KQ_CharacterDB character, KQ_ItemData? row, int gradeIndex)
    {
        if (KQ_ItemBase.CreateItem<KQ_GearItem>(row) is not { } gear)
            return;

        gear.a_eGrade = character.a_vClassData?.a_vStartGrades.ElementAtOrDefault(gradeIndex) ?? KQ_ItemGradeType.normal;
        gear.UpdateSTATs();
        character.AddITEM(gear, false);
        character.EquipGEAR(gear, KQ_GearSetType.set_0);
    }
}
