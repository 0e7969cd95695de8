namespace Orvane.Game;

/// <summary>
/// A companion for the party raid: one of the player's other heroes, a friend's hero or a helper. Its gear and skills
/// may still be used by the real hero. Create bots from a <see cref="Copy"/>, so that the hero does not change.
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
    /// <summary>Text key of the name, or null if the name is the same in all languages.</summary>
    private string? NameKey { get; init; }

    /// <summary>The name as a value for a text. The name of a helper changes with the language.</summary>
    public object ShownName => NameKey == null ? ColourTags.Escape(a_strNickName) : new LocalizedText(NameKey);

    /// <summary>Returns the game's own helper of a class, or null if the class has none.</summary>
    public static KQ_RaidAlong? Helper(KQ_ClassType eClass)
    {
        var vRow = KQ_GlobalChartMGR.a_inst.GetData<KQ_RaidHelperData>(KQ_ChartType.RaidHelper, (int)eClass);
        if (vRow == null)
            return null;

        return new(
            vRow.a_vITEMs,
            vRow.a_vSKILLs,
            a_vCOSTUMEs: null,
            a_vANCIENTs: null,
            vRow.a_lExp,
            KQ_GearSetType.set_0,
            eClass,
            a_strNickName: Localization.Get(vRow.a_strNickNameKEY),
            a_strGuildName: "",
            KQ_GuildListBase.NoSymbol
        )
        {
            // With the key, menus can translate the name again when the player changes the language.
            NameKey = vRow.a_strNickNameKEY,
        };
    }

    /// <summary>Returns one of the player's heroes with the gear, skills and costumes that it has equipped.</summary>
    public static KQ_RaidAlong Own(KQ_CharacterDB vRecord)
    {
        var eGearSet = vRecord.a_eGearSetID;
        var vGear = Enumerable
            .Range(0, (int)KQ_EquipPart.count)
            .Select(iPart => vRecord.GetGearItem((KQ_EquipPart)iPart));
        var vSkills = vRecord.a_dicSKILLs.Values.Where(vSkill => IsInUse(vSkill, vRecord));
        var vCostumes = vRecord.a_vCOSTUMEITEMs.Where(vCostume => IsInUse(vCostume, vRecord));

        var vAccount = Account;
        return new(
            [.. vGear.OfType<KQ_GearItem>()],
            [.. vSkills],
            [.. vCostumes],
            [.. vRecord.a_dicAncientForce.Values],
            vRecord.a_lEXP,
            eGearSet,
            (KQ_ClassType)vRecord.a_iID,
            vAccount.a_strNickName,
            vAccount.a_vGuild?.a_strGuildName ?? "",
            vAccount.a_vGuild?.a_iSymbolID ?? KQ_GuildListBase.NoSymbol
        );
    }

    /// <summary>
    /// Returns whether the hero uses a skill in fights. Basic skills are always in use, passive skills once they are
    /// learned, and all others while they are equipped.
    /// </summary>
    private static bool IsInUse(KQ_CharSkillBase vSkill, KQ_CharacterDB vRecord)
    {
        var eGroup = vSkill.GetSkillGROUP();
        if (eGroup == KQ_SkillGroup.Basic)
            return true;

        bool bIsPassive = eGroup is >= KQ_SkillGroup.Passive_Attack and <= KQ_SkillGroup.Passive_Assistant;
        return bIsPassive ? vSkill.a_IsLearning : vRecord.IsEquippedSkills(vSkill);
    }

    /// <summary>
    /// Returns whether the hero uses a costume. The gear set can get its stats, its element and its looks from
    /// different costumes.
    /// </summary>
    private static bool IsInUse(KQ_CostumeItem vCostume, KQ_CharacterDB vRecord)
    {
        bool bGivesStats = vCostume.GetSelect(vRecord.a_eGearSetID);
        bool bGivesElement = vCostume.GetElementEquipState(vRecord.a_eGearSetID);
        bool bGivesLooks = vCostume.IsEquip(vRecord) == KQ_EquipType.currentslot;
        return bGivesStats || bGivesElement || bGivesLooks;
    }

    /// <summary>Returns a copy with its own gear, skills and costumes.</summary>
    public KQ_RaidAlong Copy() =>
        this with
        {
            a_vITEMs = [.. a_vITEMs?.OfType<KQ_GearItem>().Select(CopyOf) ?? []],
            a_vSKILLs = [.. a_vSKILLs?.OfType<KQ_CharSkillBase>().Select(KQ_SquareUI.CopyOf) ?? []],
            a_vCOSTUMEs = [.. a_vCOSTUMEs?.OfType<KQ_CostumeItem>().Select(CopyOf) ?? []],
        };

    /// <summary>Creates a hero's record from a copy of this companion. Returns null if the class is unknown.</summary>
    public KQ_CharacterDB? CreateDB()
    {
        if (KQ_ClassData.GetClassData(a_eClassType) == null)
            return null;

        // The record gets its own gear, skills and costumes, so that it can change without this companion.
        var vCopy = Copy();
        return KQ_CharacterDB.CreateDB(
            vCopy.a_vITEMs,
            vCopy.a_vSKILLs,
            vCopy.a_vCOSTUMEs,
            vCopy.a_vANCIENTs,
            vCopy.a_lExp,
            (byte)vCopy.a_eClassType,
            vCopy.a_eGearSet
        );
    }

    private static KQ_GearItem? CopyOf(KQ_GearItem vGear)
    {
        var vCopy = KQ_ItemBase.CreateItem<KQ_GearItem>(vGear.a_vItemData);
        vCopy?.Parse(vGear.ToJSON()!);
        vCopy?.CreateItemSkill();
        vCopy?.UpdateSTATs();
        return vCopy;
    }

    /// <summary>Returns a copy of a costume, which is equipped in the same way as the original.</summary>
    private static KQ_CostumeItem? CopyOf(KQ_CostumeItem vCostume)
    {
        var vCopy = KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(vCostume.a_vCostumeItemData);
        if (vCopy == null)
            return null;

        vCopy.CopyBase(vCostume);
        vCopy.a_lGUID = vCostume.a_lGUID;
        vCopy.a_iUseSTATs = vCostume.a_iUseSTATs;
        vCostume.m_vUseSTATs.CopyTo(vCopy.m_vUseSTATs, 0);
        vCostume.m_bGearSet.CopyTo(vCopy.m_bGearSet, 0);
        vCostume.m_bEquipElement.CopyTo(vCopy.m_bEquipElement, 0);
        vCostume.m_bSelected.CopyTo(vCopy.m_bSelected, 0);
        vCopy.UpdateSTATs();
        return vCopy;
    }
}
