namespace Orvane.Game;

/// <summary>
/// A companion of a party raid. It may hold the live objects of a character, so whatever wears them works on a copy.
/// </summary>
public sealed record KQ_RaidAlong(
    KQ_GearItem?[]? a_vITEMs,
    KQ_CharSkillBase?[]? a_vSKILLs,
    KQ_CostumeItem?[]? a_vCOSTUMEs,
    KQ_AncientForce?[]? a_vANCIENTs,
    long a_lExp,
    KQ_GearSetType a_eGearSet,
    KQ_ClassType a_eClassType,
    string a_strNickName,
    string a_strGuildName,
    int a_iGuildSymbolID
)
{
    /// <summary>None for a class without a helper.</summary>
    public static KQ_RaidAlong? Helper(KQ_ClassType eClass) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_RaidHelperData>(KQ_ChartType.RaidHelper, (int)eClass) is { } vRow
            ? new(
                vRow.a_vITEMs,
                vRow.a_vSKILLs,
                null,
                null,
                vRow.a_lExp,
                KQ_GearSetType.set_0,
                eClass,
                Localization.Get(vRow.a_strNickNameKEY),
                "",
                -1
            )
            : null;

    /// <summary>One of the player's other characters, with what it wears and has equipped.</summary>
    public static KQ_RaidAlong Own(KQ_CharacterDB vRecord)
    {
        var (vAccount, eSet) = (Account, vRecord.a_eGearSetID);
        var vGear = Enumerable
            .Range(0, (int)KQ_EquipPart.count)
            .Select(iPart => vRecord.GetGearItem((KQ_EquipPart)iPart));
        var vSkills = vRecord.a_dicSKILLs.Values.Where(vSkill =>
            vSkill.GetSkillGROUP() switch
            {
                KQ_SkillGroup.Basic => true,
                >= KQ_SkillGroup.Passive_Attack and <= KQ_SkillGroup.Passive_Assistant => vSkill.a_IsLearning,
                _ => vRecord.IsEquippedSkills(vSkill),
            }
        );
        var vCostumes = vRecord.a_vCOSTUMEITEMs.Where(vCostume =>
            vCostume.GetSelect(eSet)
            || vCostume.GetElementEquipState(eSet)
            || vCostume.IsEquip(vRecord) == KQ_EquipType.currentslot
        );
        return new(
            [.. vGear.OfType<KQ_GearItem>()],
            [.. vSkills],
            [.. vCostumes],
            [.. vRecord.a_dicAncientForce.Values],
            vRecord.a_lEXP,
            eSet,
            (KQ_ClassType)vRecord.a_iID,
            vAccount.a_strNickName,
            vAccount.a_vGuild?.a_strGuildName ?? "",
            vAccount.a_vGuild?.a_iSymbolID ?? -1
        );
    }

    public KQ_RaidAlong Copy() =>
        this with
        {
            a_vITEMs = [.. a_vITEMs?.OfType<KQ_GearItem>().Select(CopyOf) ?? []],
            a_vSKILLs = [.. a_vSKILLs?.OfType<KQ_CharSkillBase>().Select(KQ_SquareUI.CopyOf) ?? []],
            a_vCOSTUMEs = [.. a_vCOSTUMEs?.OfType<KQ_CostumeItem>().Select(CopyOf) ?? []],
        };

    /// <summary>None for an unknown class.</summary>
    public KQ_CharacterDB? CreateDB() =>
        KQ_ClassData.GetClassData(a_eClassType) != null && Copy() is var vCopy
            ? KQ_CharacterDB.CreateDB(
                vCopy.a_vITEMs,
                vCopy.a_vSKILLs,
                vCopy.a_vCOSTUMEs,
                a_vANCIENTs,
                a_lExp,
                (byte)a_eClassType,
                a_eGearSet
            )
            : null;

    private static KQ_GearItem? CopyOf(KQ_GearItem vGear)
    {
        var vCopy = KQ_ItemBase.CreateItem<KQ_GearItem>(vGear.a_vItemData);
        vCopy?.Parse(vGear.ToJSON()!);
        vCopy?.CreateItemSkill();
        vCopy?.UpdateSTATs();
        return vCopy;
    }

    private static KQ_CostumeItem? CopyOf(KQ_CostumeItem vCostume)
    {
        if (KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(vCostume.a_vCostumeItemData) is not { } vCopy)
            return null;
        vCopy.CopyBase(vCostume);
        (vCopy.a_lGUID, vCopy.a_iUseSTATs) = (vCostume.a_lGUID, vCostume.a_iUseSTATs);
        vCostume.m_vUseSTATs.CopyTo(vCopy.m_vUseSTATs, 0);
        vCostume.m_bGearSet.CopyTo(vCopy.m_bGearSet, 0);
        vCostume.m_bEquipElement.CopyTo(vCopy.m_bEquipElement, 0);
        vCostume.m_bSelected.CopyTo(vCopy.m_bSelected, 0);
        vCopy.UpdateSTATs();
        return vCopy;
    }
}
