namespace Orvane.Game;

// Messages about a hero for the other players in a room. Other clients may send anything, so lists can be too short or
// too long, and numbers can be out of range.
public partial class KQ_CharacterDB
{
    private const int MaxReceivedEntries = 256;

    /// <summary>Highest upgrade, reinforcement or level that is accepted from another client.</summary>
    private const int MaxReceivedLevel = 1000;

    /// <summary>Writes the ids of the buffs and the seconds that are left of each.</summary>
    public static void WriteBuffs(KQ_BuffCMD vBuffs, CC_BUFF vInto)
    {
        vInto.m_vBuffIDs = vBuffs.GetBuffIDList();
        vInto.m_iDurations = vInto.m_vBuffIDs.ConvertAll(iID => (int)(vBuffs.GetBuff(iID)?.a_fDuration ?? 0));
    }

    /// <summary>
    /// Writes all that other players need to show this hero and to fight with it: class, equipped gear, learned skills,
    /// costumes in use, ancient sets and buffs.
    /// </summary>
    public void WriteToRecord(CC_ENTER vMSG)
    {
        vMSG.m_iClassID = a_vClassData?.a_iID ?? 0;

        vMSG.m_vITEMs = [];
        foreach (var vGear in GetEquippedGear(m_eGearSetID))
        {
            if (vGear != null)
                vMSG.m_vITEMs.Add(ToRecord(vGear));
        }

        var vLearned = a_dicSKILLs.Values.Where(vSkill => vSkill.a_IsLearning);
        vMSG.m_vSKILLs = [.. vLearned.Select(ToRecord)];

        var vCostumes = a_vCOSTUMEITEMs.Select(ToRecord);
        vMSG.m_vCOSTUMEs = [.. vCostumes.Where(vCostume => vCostume.useSTAT || vCostume.usePART || vCostume.isEquip)];

        vMSG.m_vANCIENTs = [.. m_dicAncientForce.Values.Select(ToRecord)];
        WriteBuffs(a_vBuffCMD, vMSG.m_vBuffDB);
    }

    /// <summary>
    /// Fills this hero from the message with which another player has entered. <see cref="WriteToRecord"/> has written
    /// it, except for the data that all units have. The caller has created this hero with the class of the message.
    /// Items, skills and costumes that are not in the tables are left out.
    /// </summary>
    public void ReadFromRecord(CC_ENTER vMSG)
    {
        ClearInventory();
        ClearCharSkill();
        ClearAncient();
        ClearCostume();

        // Half of the range, so that experience can be added to it without an overflow.
        m_lEXP = Math.Clamp(vMSG.m_vDATA.m_lEXP, 0, long.MaxValue / 2);

        // This message does not contain the GUIDs of the items.
        foreach (var vRecord in vMSG.m_vITEMs.Take(MaxReceivedEntries))
            EquipReceivedGear(vRecord, lGUID: 0);

        foreach (var vRecord in vMSG.m_vSKILLs.Take(MaxReceivedEntries))
            AddReceivedSkill(vRecord);

        foreach (var vRecord in vMSG.m_vCOSTUMEs.Take(MaxReceivedEntries))
            AddReceivedCostume(vRecord);

        foreach (var vRecord in vMSG.m_vANCIENTs.Take(MaxReceivedEntries))
        {
            var vAncientSet = new KQ_AncientForce(vRecord.m_iGroupID, vRecord.m_bApplying, vRecord.m_bLiberate);
            m_dicAncientForce.TryAdd(vRecord.m_iGroupID, vAncientSet);
        }

        foreach (var (iBuffID, iDuration) in vMSG.m_vBuffDB.m_vBuffIDs.Zip(vMSG.m_vBuffDB.m_iDurations))
            a_vBuffCMD.AddBuff(iBuffID, iDuration, iCool: 0);

        UpdateSTATs();
    }

    /// <summary>
    /// Equips the gear that another player in the town has changed. The message has one list for each property, and the
    /// entries with the same index describe one item.
    /// </summary>
    public void ReadGear(CC_EQUIPITEMINFO vMSG)
    {
        int[] vLengths =
        [
            vMSG.m_iItemID.Count,
            vMSG.m_iTranscendence.Count,
            vMSG.m_iReinforce.Count,
            vMSG.m_iUpgrade.Count,
            vMSG.m_btGrade.Count,
            vMSG.m_lGUID.Count,
            vMSG.m_iOption.Count,
            vMSG.m_fOptionRate.Count,
        ];
        var iCount = Math.Min(vLengths.Min(), MaxReceivedEntries);
        for (var i = 0; i < iCount; i++)
        {
            var vRecord = new CC_ITEM
            {
                m_iItemID = vMSG.m_iItemID[i],
                m_iTranscendence = vMSG.m_iTranscendence[i],
                m_iReinforce = vMSG.m_iReinforce[i],
                m_iUpgrade = vMSG.m_iUpgrade[i],
                m_btGrade = vMSG.m_btGrade[i],
                m_iOption = vMSG.m_iOption[i],
                m_fOptionRate = vMSG.m_fOptionRate[i],
            };
            EquipReceivedGear(vRecord, vMSG.m_lGUID[i]);
        }

        UpdateSTATs();
    }

    private static int ClampLevel(int iValue) => Math.Clamp(iValue, 0, MaxReceivedLevel);

    private static KQ_ItemGradeType ClampGrade(byte btGrade) =>
        (KQ_ItemGradeType)Math.Min((int)btGrade, (int)KQ_ItemGradeType.count - 1);

    private static CC_ITEM ToRecord(KQ_GearItem vItem) =>
        new()
        {
            m_iItemID = vItem.a_vItemData?.a_iID ?? 0,
            m_btGrade = (byte)vItem.a_eGrade,
            m_iTranscendence = vItem.a_iTranscendence,
            m_iReinforce = vItem.a_iReinforce,
            m_iUpgrade = vItem.a_iUpgrade,
            m_iOption = [.. vItem.a_dicItemOptions.Values.Select(vOption => vOption.a_vItemOptionData?.a_iID ?? 0)],
            m_fOptionRate = [.. vItem.a_dicItemOptions.Values.Select(vOption => vOption.a_fOptionRating)],
        };

    private CC_SKILL ToRecord(KQ_CharSkillBase vSkill) =>
        new()
        {
            m_iSkillID = vSkill.a_iID,
            m_bEquip = IsEquippedSkills(vSkill),
            m_vLevels = [.. vSkill.a_iSkillLevel ?? []],
        };

    private static CC_ANCIENT ToRecord(KQ_AncientForce vSet) =>
        new()
        {
            m_iGroupID = vSet.a_iSetGroupID,
            m_bApplying = vSet.a_bApplying,
            m_bLiberate = vSet.a_bLiberate,
        };

    private CC_COSTUME ToRecord(KQ_CostumeItem vCostume) =>
        new()
        {
            m_lGUID = vCostume.a_lGUID,
            m_iCosutmeID = vCostume.a_vCostumeItemData?.a_iID ?? 0,
            m_iUpgrade = vCostume.a_iUpgrade,
            m_btGrade = (byte)vCostume.a_eGrade,
            m_btElementType = (byte)vCostume.a_eElementType,
            m_iSTATs = [.. vCostume.a_vUseSTATs.Select(eStat => (int)eStat)],
            m_iPARTs = [.. vCostume.a_eApplyParts.Select(ePart => (int)ePart)],
            useSTAT = vCostume.GetSelect(m_eGearSetID),
            usePART = vCostume.GetElementEquipState(m_eGearSetID),
            isEquip = vCostume.IsEquip(this) == KQ_EquipType.currentslot,
        };

    /// <summary>
    /// Creates an item as another client describes it, and equips it in place of the old one. Does nothing if there is
    /// no such gear.
    /// </summary>
    private void EquipReceivedGear(CC_ITEM vRecord, long lGUID)
    {
        var vRow = KQ_GlobalChartMGR.a_inst.GetData<KQ_ItemData>(KQ_ChartType.Item, vRecord.m_iItemID);
        if (vRow is not { a_eType: KQ_ItemType.gear } || KQ_ItemBase.CreateItem<KQ_GearItem>(vRow) is not { } vItem)
            return;

        vItem.a_lGUID = lGUID;
        vItem.a_eGrade = ClampGrade(vRecord.m_btGrade);
        vItem.a_iUpgrade = ClampLevel(vRecord.m_iUpgrade);
        vItem.a_iTranscendence = ClampLevel(vRecord.m_iTranscendence);
        vItem.a_iReinforce = ClampLevel(vRecord.m_iReinforce);
        AddReceivedOptions(vItem, vRow, vRecord);
        vItem.CreateItemSkill();
        vItem.UpdateSTATs();

        // The old item is removed, so that the inventory of another player does not grow with each change.
        RemoveITEM(GetGearItem(vRow.a_eEquipPartID));
        AddITEM(vItem, bNew: false);
        EquipGEAR(vItem);
    }

    /// <summary>Adds the options that a message lists for an item. Unknown options are left out.</summary>
    private static void AddReceivedOptions(KQ_GearItem vItem, KQ_ItemData vRow, CC_ITEM vRecord)
    {
        foreach (var (iOptionID, fRating) in vRecord.m_iOption.Zip(vRecord.m_fOptionRate))
        {
            var vOptionRow = KQ_GlobalChartMGR.a_inst.GetOption(iOptionID);
            if (vOptionRow == null || !float.IsFinite(fRating))
                continue;

            var vOption = KQ_ItemOptionBase.CopyOption<KQ_ItemOptionBase>(vOptionRow, vRow, fRating);
            vItem.a_dicItemOptions.TryAdd(vOptionRow.a_eStatType, vOption);
        }
    }

    private void AddReceivedCostume(CC_COSTUME vRecord)
    {
        var vRow = KQ_GlobalChartMGR.a_inst.GetData<KQ_CostumeItemData>(KQ_ChartType.CostumeItem, vRecord.m_iCosutmeID);
        vRecord.m_iUpgrade = ClampLevel(vRecord.m_iUpgrade);
        vRecord.m_btGrade = (byte)ClampGrade(vRecord.m_btGrade);
        KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(vRow)?.CreateCostume(vRecord, this);
    }

    /// <summary>Adds a learned skill as a message describes it, and equips it if it is equipped there.</summary>
    private void AddReceivedSkill(CC_SKILL vRecord)
    {
        var vRow = KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, vRecord.m_iSkillID);
        if (KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(vRow) is not { } vSkill)
            return;

        var vLevels = vSkill.a_iSkillLevel ?? [];
        var iCount = Math.Min(vLevels.Length, vRecord.m_vLevels.Count);
        for (var i = 0; i < iCount; i++)
            vLevels[i] = ClampLevel(vRecord.m_vLevels[i]);

        vSkill.a_IsEquip = vRecord.m_bEquip;
        vSkill.a_IsLearning = true;
        vSkill.UpdateSTATs();
        AddSKILL(vSkill, bOverwrite: true);
        if (vRecord.m_bEquip)
            EquipSkill(vSkill);
    }
}
