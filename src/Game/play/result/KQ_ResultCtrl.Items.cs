namespace Orvane.Game;

// Items and materials that the player has got in the stage.
public partial class KQ_ResultCtrl
{
    /// <summary>Parent of the item slots.</summary>
    public Grid? m_vItemGrid;

    public ScrollView? m_vGetItemView;

    /// <summary>Says that there are no items.</summary>
    public SceneObject? m_vNoItems;

    /// <summary>Area of the items. The question whether to revive the hero has the same place.</summary>
    internal SceneObject? RewardPlace => m_vGetItemView.OrNull()?.Owner.Parent;

    /// <summary>Removes all item slots.</summary>
    public virtual void ClearITEMs(bool bReposition)
    {
        CurrentScreen?.DestroyGridChild(m_vItemGrid);
        Hide(m_vNoItems);
        if (bReposition)
            m_vItemGrid.OrNull()?.RepositionNow();
    }

    /// <summary>
    /// Shows the items of a stage, the best ones first. In a territory, each item belongs to a wave, so they keep their
    /// order.
    /// </summary>
    public virtual void ResetITEMs(List<KQ_ItemBase>? vITEMs)
    {
        if (!m_vItemGrid.Exists() || m_vStageData == null)
            return;

        ClearITEMs(bReposition: false);
        var vShown = (vITEMs ?? []).Index();
        if (Mode is not TerritoryMode)
            vShown = vShown.OrderByDescending(vEntry => vEntry.Item.a_eGrade);

        foreach (var (iIndex, vItem) in vShown)
            AddITEM(vItem, bReposition: false, iIndex);

        ShowRewardCard(vITEMs);

        m_vItemGrid.RepositionNow();
        var bCouldDropItems = Mode.HasMonsterDrops && Mode.ShowsItems(m_eResult);
        SetPartsActive(bCouldDropItems && m_vItemGrid.Items.Count == 0, m_vNoItems);
        FlashSlots(m_vItemGrid.Items);
    }

    /// <summary>Adds a slot with an item of the stage.</summary>
    /// <param name="vITEM">The item.</param>
    /// <param name="bReposition">True to arrange the slots at once.</param>
    /// <param name="iIndex">Not used, because each item gets the next free slot.</param>
    public virtual void AddITEM(KQ_ItemBase? vITEM, bool bReposition, int iIndex)
    {
        if (vITEM == null || !Mode.ShowsItems(m_eResult) || AddSlot().OrNull() is not { } vSlot)
            return;

        vSlot.a_eUIType = KQ_EventUIType.itemlist;
        vSlot.ResetITEM(vITEM, KQ_InventoryIconType.small, bEnableDIFF: true);
        Hide(vSlot.a_vItemUpgradeBase, vSlot.a_vItemLock);

        // While the game repeats an adventure, it sells some items automatically.
        var isRepeating = IsGraded && Mode is AdventureMode && KQ_GameMGR.a_bConsecutivelyFlag;
        vSlot.a_vAutoSell = isRepeating && KQ_ResMGR.a_inst.IsAutoSellItem(vITEM);

        vSlot.Owner.Get<Tooltip>().OrNull()?.Text = vITEM.a_vItemData?.a_strNameKey ?? "";

        ShowGradeFrame(vSlot, vITEM.a_eGrade);
        if (bReposition)
            m_vItemGrid.OrNull()?.RepositionNow();
    }

    /// <summary>Shows a frame in the colour of the grade if the item is valuable in this stage.</summary>
    private void ShowGradeFrame(KQ_ItemCtrl vSlot, KQ_ItemGradeType eGrade)
    {
        var isValuable = m_vStageData == null || eGrade >= Mode.MinHighlightedGrade(m_vStageData);
        vSlot.ResetOnTween(isValuable);
        vSlot.m_vFillamount.OrNull()?.Get<Widget>().OrNull()?.Colour = KQ_ResMGR.GetRatingColor(eGrade);
    }

    /// <summary>Adds slots with materials of the stage, such as those from the bosses of a field.</summary>
    /// <param name="vDic">Number of each material.</param>
    /// <param name="eStage">Kind of the stage, which decides about the bonus of buffs.</param>
    public void AddResourceItem(IEnumerable<KeyValuePair<KQ_ResourceType, int>> vDic, KQ_StageType eStage)
    {
        // After a death, the same place shows the question about the revival, and later the advice.
        if (a_bDieUI)
            return;

        foreach (var (eType, iTotal) in vDic)
        {
            // The total already contains the bonus of the buff, which is shown separately.
            var iBonus = StageMode.Get(eStage).GetBuffBonus(iTotal);
            AddSlot().OrNull()?.ResetRecourceItem(eType, iTotal - iBonus, bRotate: false, iBonus);
            Hide(m_vNoItems);
        }
    }

    /// <summary>Shows the upgrade stones of the run, in modes that give some.</summary>
    public virtual void AddMeterialITEM() => Mode.ShowStones(this);

    /// <summary>Adds an entry for upgrade stones to a part of the window, and returns it.</summary>
    internal KQ_MaterialBoxItemCtrl? AddStones(Stones vStones, string strTemplate, SceneObject? vPlace)
    {
        var vEntry = CurrentScreen?.AddItem<KQ_MaterialBoxItemCtrl>(strTemplate, vPlace).OrNull();
        vEntry?.ResetITEM(vStones.Type, KQ_ResourceKind.mineral, vStones.Count, vStones.HotTime);
        return vEntry;
    }

    /// <summary>Adds an empty slot.</summary>
    private KQ_ItemCtrl? AddSlot() =>
        m_vItemGrid.Exists()
            ? CurrentScreen?.AddItem<KQ_ItemCtrl>(KQ_Constant.m_strItemDungeonSmall, m_vItemGrid.Owner)
            : null;
}
