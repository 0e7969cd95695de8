namespace Orvane.Game;

// A character as it travels to the other players of a room. What arrives is a peer's word: lists may be short and
// numbers wild.
public partial class KQ_CharacterDB
{
    private const int MostEntriesOfPeer = 256;
    private const int HighestStepOfPeer = 1000;

    public static void WriteBuffs(KQ_BuffCMD vBuffs, CC_BUFF vInto)
    {
        vInto.m_vBuffIDs = vBuffs.GetBuffIDList();
        vInto.m_iDurations = vInto.m_vBuffIDs.ConvertAll(iID => (int)(vBuffs.GetBuff(iID)?.a_fDuration ?? 0));
    }

    /// <summary>Class, worn gear, learned skills, costumes in use, ancient forces and buffs.</summary>
    public void WriteToRecord(CC_ENTER vMSG)
    {
        vMSG.m_iClassID = a_vClassData?.a_iID ?? 0;
        vMSG.m_vITEMs = [.. GearOf(m_eGearSetID).ToArray().OfType<KQ_GearItem>().Select(ToEntry)];
        vMSG.m_vSKILLs =
        [
            .. a_dicSKILLs
                .Values.Where(vSkill => vSkill.a_IsLearning)
                .Select(vSkill => new CC_SKILL
                {
                    m_iSkillID = vSkill.a_iID,
                    m_bEquip = IsEquippedSkills(vSkill),
                    m_vLevels = [.. vSkill.a_iSkillLevel ?? []],
                }),
        ];
        vMSG.m_vCOSTUMEs =
        [
            .. a_vCOSTUMEITEMs.Select(ToEntry).Where(vEntry => vEntry.useSTAT || vEntry.usePART || vEntry.isEquip),
        ];
        vMSG.m_vANCIENTs =
        [
            .. m_dicAncientForce.Values.Select(vForce => new CC_ANCIENT
            {
                m_iGroupID = vForce.a_iSetGroupID,
                m_bApplying = vForce.a_bApplying,
                m_bLiberate = vForce.a_bLiberate,
            }),
        ];
        WriteBuffs(a_vBuffCMD, vMSG.m_vBuffDB);
    }

    /// <summary>Whatever the tables do not know is left out.</summary>
    public void ReadFromRecord(CC_ENTER vMSG)
    {
        ClearInventory();
        ClearCharSkill();
        ClearAncient();
        ClearCostume();
        m_lEXP = Math.Clamp(vMSG.m_vDATA.m_lEXP, 0, long.MaxValue / 2);
        foreach (var vEntry in vMSG.m_vITEMs.Take(MostEntriesOfPeer))
            WearFromPeer(vEntry, 0);

        foreach (var vEntry in vMSG.m_vSKILLs.Take(MostEntriesOfPeer))
            LearnFromPeer(vEntry);

        foreach (var vEntry in vMSG.m_vCOSTUMEs.Take(MostEntriesOfPeer))
        {
            var vRow = KQ_GlobalChartMGR.a_inst.GetData<KQ_CostumeItemData>(
                KQ_ChartType.CostumeItem,
                vEntry.m_iCosutmeID
            );
            (vEntry.m_iUpgrade, vEntry.m_btGrade) = (Step(vEntry.m_iUpgrade), (byte)Grade(vEntry.m_btGrade));
            KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(vRow)?.CreateCostume(vEntry, this);
        }

        foreach (var vEntry in vMSG.m_vANCIENTs.Take(MostEntriesOfPeer))
        {
            m_dicAncientForce.TryAdd(
                vEntry.m_iGroupID,
                new KQ_AncientForce(vEntry.m_iGroupID, vEntry.m_bApplying, vEntry.m_bLiberate)
            );
        }

        foreach (var (iBuffID, iDuration) in vMSG.m_vBuffDB.m_vBuffIDs.Zip(vMSG.m_vBuffDB.m_iDurations))
            a_vBuffCMD.AddBuff(iBuffID, iDuration, 0);

        UpdateSTATs();
    }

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
            MostEntriesOfPeer,
        ];
        for (var i = 0; i < vLengths.Min(); i++)
        {
            var vEntry = new CC_ITEM
            {
                m_iItemID = vMSG.m_iItemID[i],
                m_iTranscendence = vMSG.m_iTranscendence[i],
                m_iReinforce = vMSG.m_iReinforce[i],
                m_iUpgrade = vMSG.m_iUpgrade[i],
                m_btGrade = vMSG.m_btGrade[i],
                m_iOption = vMSG.m_iOption[i],
                m_fOptionRate = vMSG.m_fOptionRate[i],
            };
            WearFromPeer(vEntry, vMSG.m_lGUID[i]);
        }

        UpdateSTATs();
    }

    private static int Step(int iValue) => Math.Clamp(iValue, 0, HighestStepOfPeer);

    private static KQ_ItemGradeType Grade(byte btGrade) =>
        (KQ_ItemGradeType)Math.Min((int)btGrade, (int)KQ_ItemGradeType.count - 1);

    private static CC_ITEM ToEntry(KQ_GearItem vItem) =>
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

    private CC_COSTUME ToEntry(KQ_CostumeItem vCostume) =>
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

    private void WearFromPeer(CC_ITEM vEntry, long lGUID)
    {
        var vTables = KQ_GlobalChartMGR.a_inst;
        if (
            vTables.GetData<KQ_ItemData>(KQ_ChartType.Item, vEntry.m_iItemID) is not { a_eType: KQ_ItemType.gear } vRow
            || KQ_ItemBase.CreateItem<KQ_GearItem>(vRow) is not { } vItem
        )
        {
            return;
        }

        (vItem.a_lGUID, vItem.a_eGrade, vItem.a_iUpgrade) = (lGUID, Grade(vEntry.m_btGrade), Step(vEntry.m_iUpgrade));
        (vItem.a_iTranscendence, vItem.a_iReinforce) = (Step(vEntry.m_iTranscendence), Step(vEntry.m_iReinforce));
        foreach (var (iOptionID, fRating) in vEntry.m_iOption.Zip(vEntry.m_fOptionRate))
        {
            if (vTables.GetOption(iOptionID) is { } vOption && float.IsFinite(fRating))
            {
                vItem.a_dicItemOptions.TryAdd(
                    vOption.a_eStatType,
                    KQ_ItemOptionBase.CopyOption<KQ_ItemOptionBase>(vOption, vRow, fRating)
                );
            }
        }

        vItem.CreateItemSkill();
        vItem.UpdateSTATs();

        // Another player's bag holds only what he wears, however often he changes.
        RemoveITEM(GetGearItem(vRow.a_eEquipPartID));
        AddITEM(vItem, false);
        EquipGEAR(vItem);
    }

    private void LearnFromPeer(CC_SKILL vEntry)
    {
        var vRow = KQ_GlobalChartMGR.a_inst.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, vEntry.m_iSkillID);
        if (KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(vRow) is not { } vSkill)
            return;

        for (var i = 0; i < vSkill.a_iSkillLevel?.Length && i < vEntry.m_vLevels.Count; i++)
            vSkill.a_iSkillLevel[i] = Step(vEntry.m_vLevels[i]);

        (vSkill.a_IsEquip, vSkill.a_IsLearning) = (vEntry.m_bEquip, true);
        vSkill.UpdateSTATs();
        AddSKILL(vSkill, true);
        if (vEntry.m_bEquip)
            EquipSkill(vSkill);
    }
}
