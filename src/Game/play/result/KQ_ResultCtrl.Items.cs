using static Orvane.Game.KQ_StageType;

namespace Orvane.Game;

// The items and materials that a run has brought.
public partial class KQ_ResultCtrl
{
    /// <summary>Lays out the slots, which are its children.</summary>
    public Grid? m_vItemGrid;

    public ScrollView? m_vGetItemView;

    /// <summary>Says that the run has brought no item.</summary>
    public SceneObject? m_vNoItems;

    private const KQ_ItemGradeType m_eNotableInWar = KQ_ItemGradeType.ancient;

    private Grid? Slots => StageType == raid && IsGraded ? m_vLoot : m_vItemGrid.OrNone();

    public virtual void ClearITEMs(bool bReposition)
    {
        Screen?.DestroyGridChild(m_vItemGrid);
        Hide(m_vNoItems);
        if (bReposition)
            m_vItemGrid.OrNone()?.RepositionNow();
    }

    public virtual void ResetITEMs(List<KQ_ItemBase>? vITEMs)
    {
        if (!m_vItemGrid.Exists() || m_vStageData == null)
            return;

        ClearITEMs(false);
        var vListed = (vITEMs ?? []).Index();
        foreach (var (iIndex, vItem) in StageType == territory ? vListed : vListed.OrderByDescending(vEntry => vEntry.Item.a_eGrade))
            AddITEM(vItem, false, iIndex);

        ShowRewardCard(vITEMs);
        Slots!.RepositionNow();
        if (Slots == m_vLoot)
            Hide(eLabelGroups.reward_label);
        var bListsItems = StageType is subjugate or battlefield ? !a_bDieUI : StageType == mission && m_eResult != KQ_StageResult.Failed;
        Switch(m_vItemGrid.Items.Count == 0 && bListsItems, m_vNoItems);
        RevealSlots(Slots.Items);
    }

    public virtual void AddITEM(KQ_ItemBase? vITEM, bool bReposition, int iIndex)
    {
        if (vITEM == null || (StageType is daily or kaya or raid && !IsGraded)
            || (StageType != territory && m_eResult == KQ_StageResult.Failed) || AddSlot().OrNone() is not { } vSlot)
            return;

        vSlot.a_eUIType = KQ_EventUIType.itemlist;
        vSlot.ResetITEM(vITEM, Slots == m_vLoot ? KQ_InventoryIconType.big : KQ_InventoryIconType.small, true);
        Hide(vSlot.a_vItemUpgradeBase, vSlot.a_vItemLock);
        vSlot.Owner.Get<Tooltip>().OrNone()?.Text = vITEM.a_vItemData?.a_strNameKey ?? "";
        var eNotable = StageType is territory or raid ? m_eNotableInWar : (KQ_ItemGradeType)(m_vStageData?.a_iDropGradeMAX ?? 0);
        vSlot.ResetOnTween(vITEM.a_eGrade >= eNotable);
        vSlot.m_vFillamount.OrNone()?.Get<Widget>().OrNone()?.Colour = KQ_ResMGR.GetRatingColor(vITEM.a_eGrade);
        if (StageType == territory && Stage.OrNone() is { } vStage)
            MarkTerritoryReward(vSlot, vITEM, vStage.a_iTerritoryStage, iIndex);

        if (StageType == mission && IsGraded && KQ_GameMGR.a_bConsecutivelyFlag && KQ_AccountMGR.a_inst.a_vContinuityReward is { } vTotals)
            vTotals.m_iGradeCount[(int)vITEM.a_eGrade]++;

        if (bReposition)
            Slots!.RepositionNow();
    }

    public void ShowRewardCard(List<KQ_ItemBase>? vITEMs)
    {
        if (StageType is daily or kaya or raid && IsGraded && vITEMs?.Count > 0)
        {
            var eAction = StageType == raid ? SHOW_ACTION_TYPE.Raid : StageType == kaya ? SHOW_ACTION_TYPE.Kaya : SHOW_ACTION_TYPE.Pick;
            KQ_ShopResultItemCtrl.Open(KQ_RewardType.Raid, eAction, vITEMs.Count, vCards => vCards.a_vResultItem = vITEMs);
        }
    }

    public void AddResourceItem(IEnumerable<KeyValuePair<KQ_ResourceType, int>> vDic, KQ_StageType eStage)
    {
        // The question whether to rise again stands where the slots would.
        if (a_bDieUI)
            return;

        var vBuffs = eStage == subjugate ? Account.GetCharacterDB()?.a_vBuffCMD : null;
        var fRate = vBuffs?.GetBuffOptionRate(KQ_BuffOptionType.subjugate_reward, KQ_StatType.AP) ?? 0;
        foreach (var (eType, iTotal) in vDic)
        {
            var iBonus = fRate == 0 ? 0 : (int)KQ_Util.GetIncreasedValue(iTotal, fRate);
            AddSlot().OrNone()?.ResetRecourceItem(eType, iTotal - iBonus, false, iBonus);
            Hide(m_vNoItems);
        }
    }

    /// <summary>Only the first kind of goods that the start has promised is shown.</summary>
    public virtual void AddMeterialITEM()
    {
        var bWar = StageType is territory or plunder;
        if (Account.GetCharacterDB() is not { a_vStageAddRewards.Count: > 0 } vRecord
            || (StageType == plunder ? PlunderBattlePoints <= 0
                : bWar ? vRecord.a_lTerritoryPoint <= 0
                : m_eResult is KQ_StageResult.Failed or KQ_StageResult.Pause))
            return;

        var (eGoods, vCounts) = vRecord.a_vStageAddRewards.GetAt(0);
        var (iCount, iHotTime) = (vCounts.Sum(), 0);
        if (StageType == territory && (long)TerritoryValue(KQ_GuildTerritoryBasicType.OneWaveClearPoint) is > 0 and var lWave)
            iCount *= (int)(vRecord.a_lTerritoryPoint / lWave);

        foreach (var vEvent in KQ_EventMGR.a_inst.GetEventData(KQ_EventType.hottime_advancestone))
        {
            if ((bWar || StageType == daily) && vEvent.IsEvent(StageType))
                (iCount, iHotTime) = (iCount * 100 / (vEvent.a_iValue + 100), iCount - iCount * 100 / (vEvent.a_iValue + 100));
        }

        var bHalcon = eGoods is >= KQ_ShopGoodsType.UpgradeStone_fire and <= KQ_ShopGoodsType.UpgradeStone_dark;
        var eType = bHalcon ? KQ_ResourceData.GetResourceType(eGoods) : KQ_ResourceType.fire_halcon;

        if (StageType == daily)
        {
            Hide(eLabelGroups.reward_label);
            Screen?.AddItem<KQ_MaterialBoxItemCtrl>(KQ_Constant.m_strItemMaterialKaya, m_vPrizes.Owner).OrNone()
                ?.ResetITEM(eType, KQ_ResourceKind.mineral, iCount, iHotTime);
            m_vPrizes.RepositionNow();
            SetGaugeHalcon(eType, bHalcon ? KQ_ResourceData.GetIconKeyData(eType) : "", iCount, iHotTime);
            return;
        }

        // It stands beside the items, or takes their place where there are none.
        var bAlone = StageType == plunder && m_vItemGrid.OrNone()?.Items.Count == 0;
        var vPlace = bAlone ? m_vItemGrid.OrNone()?.Owner : m_vGetItemView.OrNone()?.Owner.Parent;
        var vRow = Screen?.AddItem<KQ_MaterialBoxItemCtrl>(KQ_Constant.m_strMaterialItemSmall, vPlace);
        vRow.OrNone()?.ResetITEM(eType, KQ_ResourceKind.mineral, iCount, iHotTime);
        if (!bAlone)
            return;

        m_vItemGrid.OrNone()?.Cell = m_vKayaCell;
        m_vItemGrid.OrNone()?.RepositionNow();
    }

    private static void MarkTerritoryReward(KQ_ItemCtrl vSlot, KQ_ItemBase vItem, int iStep, int iIndex)
    {
        vSlot.OnSubHideObject(iStep == 0 || iIndex >= iStep + 2 ? KQ_SubHideType.sub : KQ_SubHideType.main);
        if (iStep == (int)KQ_TerritoryStepType.clear)
            KQ_ChatCtrl.CheckShowoff(SHOW_TYPE.Item, SHOW_KIND.Grade, SHOW_ACTION_TYPE.Territory, (int)vItem.a_eGrade, vItem);
    }

    private KQ_ItemCtrl? AddSlot() => Slots is { } vGrid
        ? Screen?.AddItem<KQ_ItemCtrl>(vGrid == m_vLoot ? KQ_ItemCtrl.NamedTemplate : KQ_Constant.m_strItemDungeonSmall, vGrid.Owner)
        : null;
}
