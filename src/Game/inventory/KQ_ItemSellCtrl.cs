namespace Orvane.Game;

/// <summary>
/// Panel for selling several items. The player selects them one by one in the list, or all items of a grade with a
/// checkbox.
/// </summary>
public class KQ_ItemSellCtrl : KQ_SimpleComp, ILiveView
{
    [TextKey]
    private const string SelectFirstKey = "text_key_ui_inven_sell_marked";

    /// <summary>Checkboxes that select all items of a grade. The index is the grade.</summary>
    [Needed]
    public Button[] m_vCheckBoxs = [];

    [Needed]
    public Label m_vTotalPrice = null!;

    [Needed]
    public Label m_vSellItemCount = null!;

    [Needed]
    public Button m_vSellButton = null!;

    private readonly List<KQ_ItemCtrl> m_vSellItemList = [];

    /// <summary>
    /// Items that the player has deselected although the checkbox of their grade is ticked. They stay deselected when
    /// the list is filled again, until the player clicks the checkbox.
    /// </summary>
    private readonly HashSet<KQ_ItemBase> m_vExcluded = [];

    private long m_lTotalPrice;

    /// <summary>Slots of the selected items, in the order in which the player has selected them.</summary>
    public List<KQ_ItemCtrl> a_vSellItemList => m_vSellItemList;

    private static List<KQ_ItemCtrl> ListedSlots => KQ_InventoryUI.Current?.a_vTabItemList ?? [];

    public void AddShownValues(ref StateHash hash) => hash.Add(Account.GetCharacterDB()?.a_vITEMs.Count ?? 0);

    public void Redraw()
    {
        bool isChanged = RemoveSellItemList();
        if (isChanged)
            ResetCtrl();
    }

    public void SetInitialFocus() => GradeCheckboxes.FocusLowestGrade(m_vCheckBoxs);

    /// <summary>Shows the number of selected items and their total price.</summary>
    public void ResetCtrl()
    {
        m_lTotalPrice = m_vSellItemList.Sum(vSlot => (long)(vSlot.a_vItem?.SalePrice ?? 0));
        ResetWealth(m_vTotalPrice, m_lTotalPrice);
        ResetWealth(m_vSellItemCount, m_vSellItemList.Count);
        m_vSellButton.Usable = m_vSellItemList.Count > 0;
        m_vSellButton.Owner.Get<Tooltip>()?.Text = m_vSellButton.Usable ? "" : SelectFirstKey;
    }

    /// <summary>Selects the slot's item for the sale, or deselects it.</summary>
    public void ToggleItem(KQ_ItemCtrl vSlot)
    {
        bool isSelected = !vSlot.GetMaterialSetEnabled();
        SetSelected(vSlot, isSelected);
        if (isSelected)
            m_vExcluded.Remove(vSlot.a_vItem!);
        else
            m_vExcluded.Add(vSlot.a_vItem!);
        ResetCtrl();
    }

    /// <summary>Called by the checkboxes. Selects or deselects all items of a grade.</summary>
    public void OnCheckBoxClick(SceneObject? vOBJ)
    {
        if (GradeCheckboxes.ToggleGrade(m_vCheckBoxs, vOBJ) is not { } iGrade)
            return;

        m_vExcluded.RemoveWhere(vItem => vItem.a_eGrade == (KQ_ItemGradeType)iGrade);
        bool isTicked = m_vCheckBoxs[iGrade].Chosen;
        foreach (var vSlot in GradeCheckboxes.FindSlotsOfGrade(iGrade))
            SetSelected(vSlot, isTicked && FindObstacle(vSlot) == null);
        ResetCtrl();
    }

    /// <summary>
    /// Called when the list has been filled again, for example with the items of another tab. Selects the items whose
    /// grades are ticked.
    /// </summary>
    public void OnTabChanged()
    {
        m_vSellItemList.Clear();
        SelectTickedGrades(ListedSlots);
    }

    /// <summary>
    /// Selects the slots whose grades are ticked, except those of items that the player has deselected.
    /// </summary>
    public void SelectTickedGrades(IEnumerable<KQ_ItemCtrl> vSlots)
    {
        foreach (var vSlot in vSlots)
        {
            if (vSlot.a_vItem is not { } vItem)
                continue;

            bool isGradeTicked = m_vCheckBoxs.ElementAtOrDefault((int)vItem.a_eGrade)?.Chosen == true;
            if (isGradeTicked)
                SetSelected(vSlot, FindObstacle(vSlot) == null && !m_vExcluded.Contains(vItem));
        }

        ResetCtrl();
    }

    /// <summary>Called by the "Sell" button. Asks whether to sell the selected items.</summary>
    public void OnSellAllItem()
    {
        if (m_vSellItemList.Count == 0)
            return;

        string? strObstacleKey = m_vSellItemList.Select(FindObstacle).FirstOrDefault(strKey => strKey != null);
        bool hasRareItem = m_vSellItemList.Exists(vSlot =>
            vSlot.a_vItem != null && KQ_InventoryUI.IsItemRare(vSlot.a_vItem)
        );
        KQ_InventoryUI.Current?.OnItemAllSell(
            strObstacleKey == null ? "" : Localization.Get(strObstacleKey),
            hasRareItem,
            m_lTotalPrice
        );
    }

    /// <summary>Called by the "Cancel" button. Deselects everything and leaves the selling mode.</summary>
    public void OnSellItemCancel()
    {
        foreach (var vBox in m_vCheckBoxs)
            vBox.Chosen = false;
        m_vSellItemList.Clear();
        m_vExcluded.Clear();
        ResetCtrl();
        KQ_InventoryUI.Current?.OnItemAllSellCancel();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        foreach (var (iGrade, vBox) in m_vCheckBoxs.Index())
        {
            var vGradeColour = KQ_ItemCtrl.GetGradeColor((KQ_ItemGradeType)iGrade);
            vBox.Owner.Find<Label>()?.Colour = ColourTags.MakeReadable(vGradeColour);
        }
    }

    /// <summary>Returns the text key of the reason why the slot's item cannot be sold, or null if it can.</summary>
    private static string? FindObstacle(KQ_ItemCtrl vSlot) =>
        vSlot.a_vItem switch
        {
            KQ_GearItem { a_bEquip: not KQ_EquipType.none } => "text_key_sell_error_equip",
            { a_bLock: true } => "text_key_sell_error_lock",
            _ => null,
        };

    /// <summary>Deselects items that the hero no longer has. The list may still show them for a moment.</summary>
    /// <returns>True if there were such items.</returns>
    private bool RemoveSellItemList() =>
        m_vSellItemList.RemoveAll(vSlot => Account.GetItem(vSlot.a_vItem?.a_lGUID ?? 0) == null) > 0;

    private void SetSelected(KQ_ItemCtrl vSlot, bool bSelected)
    {
        vSlot.SetMaterialSetEnabled(bSelected);
        m_vSellItemList.Remove(vSlot);
        if (!bSelected)
            return;

        vSlot.SetMaterialSellPrice(vSlot.a_vItem?.SalePrice ?? 0);
        m_vSellItemList.Add(vSlot);
    }
}
