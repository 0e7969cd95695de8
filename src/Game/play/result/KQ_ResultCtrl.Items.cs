namespace Orvane.Game;

// The items and materials that a run has brought.
public partial class KQ_ResultCtrl
{
    /// <summary>Lays out the slots, which are its children.</summary>
    public Grid? m_vItemGrid;

    public ScrollView? m_vGetItemView;

    /// <summary>Says that the run has brought no item.</summary>
    public SceneObject? m_vNoItems;

    private Grid? m_vSlots;

    /// <summary>The question whether to rise again takes its place.</summary>
    internal SceneObject? RewardPlace => m_vGetItemView.OrNull()?.Owner.Parent;

    private Grid? Slots => m_vSlots.OrNull() ?? m_vItemGrid.OrNull();

    public virtual void ClearITEMs(bool bReposition)
    {
        CurrentScreen?.DestroyGridChild(m_vItemGrid);
        Hide(m_vNoItems);
        if (bReposition)
            m_vItemGrid.OrNull()?.RepositionNow();
    }

    public virtual void ResetITEMs(List<KQ_ItemBase>? vITEMs)
    {
        if (!m_vItemGrid.Exists() || m_vStageData == null)
            return;

        // The best come first, but in a territory each stands for its wave.
        ClearITEMs(false);
        foreach (
            var (iIndex, vItem) in (vITEMs ?? [])
                .Index()
                .OrderByDescending(vOne => Mode is TerritoryMode ? 0 : vOne.Item.a_eGrade)
        )
        {
            AddITEM(vItem, false, iIndex);
        }

        ShowRewardCard(vITEMs);
        Slots!.RepositionNow();
        if (Slots == m_vRaidItemGrid)
            Hide(eLabelGroups.reward_label);
        SetPartsActive(Mode.HasMonsterDrops && Mode.ShowsItems(m_eResult) && m_vItemGrid.Items.Count == 0, m_vNoItems);
        RevealSlots(Slots.Items);
    }

    public virtual void AddITEM(KQ_ItemBase? vITEM, bool bReposition, int iIndex)
    {
        if (vITEM == null || !Mode.ShowsItems(m_eResult) || AddSlot().OrNull() is not { } vSlot)
            return;

        vSlot.a_eUIType = KQ_EventUIType.itemlist;
        vSlot.ResetITEM(vITEM, Slots == m_vRaidItemGrid ? KQ_InventoryIconType.big : KQ_InventoryIconType.small, true);
        Hide(vSlot.a_vItemUpgradeBase, vSlot.a_vItemLock);
        vSlot.a_vAutoSell =
            IsGraded
            && Mode is AdventureMode
            && KQ_GameMGR.a_bConsecutivelyFlag
            && KQ_ResMGR.a_inst.IsAutoSellItem(vITEM);
        vSlot.Owner.Get<Tooltip>().OrNull()?.Text = vITEM.a_vItemData?.a_strNameKey ?? "";
        vSlot.ResetOnTween(m_vStageData == null || vITEM.a_eGrade >= Mode.MinHighlightedGrade(m_vStageData));
        vSlot.m_vFillamount.OrNull()?.Get<Widget>().OrNull()?.Colour = KQ_ResMGR.GetRatingColor(vITEM.a_eGrade);

        if (bReposition)
            Slots!.RepositionNow();
    }

    public void AddResourceItem(IEnumerable<KeyValuePair<KQ_ResourceType, int>> vDic, KQ_StageType eStage)
    {
        // A defeat that follows the fall says there what would have helped.
        if (a_bDieUI)
            return;

        foreach (var (eType, iTotal) in vDic)
        {
            var iBonus = StageMode.Get(eStage).GetBuffBonus(iTotal);
            AddSlot().OrNull()?.ResetRecourceItem(eType, iTotal - iBonus, false, iBonus);
            Hide(m_vNoItems);
        }
    }

    public virtual void AddMeterialITEM() => Mode.ShowStones(this);

    internal void AddStones(Stones vStones, string strTemplate, SceneObject? vPlace) =>
        CurrentScreen
            ?.AddItem<KQ_MaterialBoxItemCtrl>(strTemplate, vPlace)
            .OrNull()
            ?.ResetITEM(vStones.Type, KQ_ResourceKind.mineral, vStones.Count, vStones.HotTime);

    /// <summary>Lists the items at large, with their names.</summary>
    internal void ListLoot() => m_vSlots = m_vRaidItemGrid;

    private KQ_ItemCtrl? AddSlot()
    {
        if (Slots is not { } vGrid)
            return null;

        string strTemplate = vGrid == m_vRaidItemGrid ? KQ_ItemCtrl.NamedTemplate : KQ_Constant.m_strItemDungeonSmall;
        return CurrentScreen?.AddItem<KQ_ItemCtrl>(strTemplate, vGrid.Owner);
    }
}
