namespace Orvane.Game;

// The list of items: which items each mode lists, their order, and how the slots are filled over several frames.
public partial class KQ_InventoryUI
{
    [AssetName(typeof(Drawing))]
    public const string m_strBigIconSpriteName = "btn_array_2";

    [AssetName(typeof(Drawing))]
    public const string m_strSmallIconSpriteName = "btn_array_3";

    private const int m_iInitYield = 20;

    /// <summary>Filling the list pauses until the next frame after this many slots.</summary>
    private const int SlotsPerFrame = m_iInitYield + 2;

    private const float SlotGap = 7;
    private const float TabHeight = 50;
    private const float ButtonHeight = 46;

    /// <summary>Texts for an empty tab. The index is a <see cref="KQ_ItemTabType"/>.</summary>
    [TextKey]
    private static readonly IReadOnlyList<string> EmptyTabKeys =
    [
        "text_key_ui_inven_empty_weapon",
        "text_key_ui_inven_empty_sub_weapon",
        "text_key_ui_inven_empty_armor",
        "text_key_ui_inven_empty_accessory",
    ];

    /// <summary>The buttons below the list. They are shown only in the equip mode.</summary>
    public SceneObject? m_vEquipTabButtonSet;

    /// <summary>The area below the tabs. Without tabs, it becomes higher.</summary>
    public Widget? m_vAreaBelowTabs;

    /// <summary>The list inside this area. Without the buttons below, it becomes higher.</summary>
    public Widget? m_vListAboveButtons;

    [Needed]
    public Label m_vItemCount = null!;

    [Needed]
    public SceneObject m_vItemScrollview = null!;

    /// <summary>Grids for large and small slots. The index is a <see cref="KQ_InventoryIconType"/>.</summary>
    public Grid?[]? m_vItemListGrid;

    /// <summary>Explains why the list is empty, and what the player can do about it.</summary>
    [Needed]
    public Label m_vEmptyList = null!;

    /// <summary>Everything that is hidden while the costume list is shown.</summary>
    public SceneObject? m_vItemPage;

    private readonly List<KQ_ItemCtrl> m_vTabItemList = [];
    private bool m_bUpDownSortFlag = true;
    private SceneObject? m_vFillWaitUI;
    private Coroutine? m_vFill;

    /// <summary>
    /// The number of items that was last shown. A larger number means that the hero has got new items.
    /// </summary>
    private int m_iCountedItems;

    /// <summary>The slots of the list, in the order in which they are shown.</summary>
    public List<KQ_ItemCtrl> a_vTabItemList => m_vTabItemList;

    /// <summary>True if items with a high grade and level come first, false if they come last.</summary>
    [NotContent]
    public bool a_bUpDownSortFlag
    {
        get => m_bUpDownSortFlag;
        set => m_bUpDownSortFlag = value;
    }

    private IEnumerable<KQ_GearItem> ItemsOfTab =>
        a_vCharacterDB?.a_vITEMs.OfType<KQ_GearItem>().Where(vItem => vItem.a_vItemData?.a_eTabType == m_eTabType)
        ?? [];

    /// <summary>Large slots are rows with the item's name, grade and options.</summary>
    private static string SlotTemplate =>
        Account.a_eInventoryIconType == KQ_InventoryIconType.big
            ? KQ_Constant.m_strItemUI
            : KQ_Constant.m_strItemSmallUI;

    /// <summary>What a click on a slot does in the current mode.</summary>
    private KQ_EventUIType SlotUsage =>
        m_eInvenType switch
        {
            KQ_InventoryType.equip => KQ_EventUIType.itemlist,
            KQ_InventoryType.grow => KQ_EventUIType.growlist,
            KQ_InventoryType.mix => KQ_EventUIType.itemmix,
            KQ_InventoryType.transcend => KQ_EventUIType.transcend,
            KQ_InventoryType.sell_all => KQ_EventUIType.sell_all,
            KQ_InventoryType.option_change => KQ_EventUIType.option_change,
            _ => KQ_EventUIType.none,
        };

    /// <summary>Returns true if a mode lists the item. Locked items cannot be sold or used as material.</summary>
    /// <param name="vTarget">The item that the smithy improves, or null.</param>
    public static bool IsListed(KQ_InventoryType eMode, KQ_GearItem vItem, KQ_GearItem? vTarget)
    {
        bool isLockRespected = eMode is not (KQ_InventoryType.equip or KQ_InventoryType.option_change);
        if (vItem.a_bLock && isLockRespected)
            return false;

        return IsSuitable(eMode, vItem, vTarget);
    }

    /// <summary>Returns true if a mode can use the item. Does not check whether the item is locked.</summary>
    /// <param name="vTarget">The item that the smithy improves, or null.</param>
    private static bool IsSuitable(KQ_InventoryType eMode, KQ_GearItem vItem, KQ_GearItem? vTarget)
    {
        bool isSpare = vItem.a_bEquip == KQ_EquipType.none && vItem != vTarget;
        switch (eMode)
        {
            case KQ_InventoryType.equip:
                return true;
            case KQ_InventoryType.grow or KQ_InventoryType.sell_all:
                return isSpare;
            case KQ_InventoryType.mix:
                return isSpare && vTarget != null && Smithing.CanMix(vTarget, vItem);
            case KQ_InventoryType.transcend:
                bool isTopGrade = vItem.a_eGrade == KQ_ItemGradeType.imperishability;
                bool isSameSet = vItem.a_vItemData?.a_iSetGroup == vTarget?.a_vItemData?.a_iSetGroup;
                return isSpare && isTopGrade && isSameSet;
            case KQ_InventoryType.option_change:
                return vItem.a_eGrade >= KQ_ItemGradeType.ancient;
            default:
                return false;
        }
    }

    public virtual Grid? GetGrid(KQ_InventoryIconType eType) => m_vItemListGrid.At((int)eType).OrNull();

    /// <summary>
    /// Fills the list again. Stops an earlier fill that is still running, whose callback then never runs.
    /// </summary>
    /// <param name="onFinish">Runs when the list is complete.</param>
    public IEnumerator InitScrollView(Callback? onFinish)
    {
        m_vFill?.Stop();
        m_vFill = Start(Fill(onFinish));
        yield return m_vFill;
    }

    /// <summary>Sorts the list and scrolls to its start.</summary>
    public void ResetGridOffset()
    {
        SortList();
        m_vItemScrollview.Get<ScrollView>()?.ResetToStart();
    }

    public virtual void SortingItemFinished()
    {
        // Order keeps equal items in their order. The grid does the same, so the list and the grid stay in the same
        // order.
        KQ_ItemCtrl[] vSorted = [.. m_vTabItemList.Order(Comparer<KQ_ItemCtrl>.Create(Compare))];
        m_vTabItemList.Clear();
        m_vTabItemList.AddRange(vSorted);
        ResetInvenCount();
        if (IsEquipMode)
            InitEquipSlot();
    }

    /// <summary>Called by the button that reverses the order of the list.</summary>
    /// <param name="vArrow">The button's arrow. It points down while the best items come first.</param>
    public void OnClickUpDownSortBtn(SceneObject? vArrow)
    {
        m_bUpDownSortFlag = !m_bUpDownSortFlag;
        vArrow.OrNull()?.LocalEuler = new Vector3(0, 0, m_bUpDownSortFlag ? 0 : 180);
        ResetGridOffset();
    }

    /// <summary>
    /// Shows how many items the hero has, and how many fit. The number is red if the inventory is full.
    /// </summary>
    public void ResetInvenCount()
    {
        m_iCountedItems = a_vCharacterDB?.a_vITEMs.Count ?? 0;
        int iMax = a_vCharacterDB?.GetInventoryMaxCount() ?? 0;
        bool isFull = m_iCountedItems >= iMax;
        m_vItemCount.Text = isFull ? $"[FF0000]{m_iCountedItems}[-]/{iMax}" : $"{m_iCountedItems}/{iMax}";
    }

    public void ClearItemList()
    {
        foreach (var vSlot in GetGrid(Account.a_eInventoryIconType)?.Owner.Children.ToArray() ?? [])
            DestroyUI(vSlot);
        m_vTabItemList.Clear();
    }

    /// <summary>Shows the listed items and the equipment again after they have changed.</summary>
    public void UpdateListItem()
    {
        RedrawSlots();
        ResetGridOffset();
        InitEquipSlot();
    }

    /// <summary>
    /// Compares two items for the order of the list: equipped items first, then by grade, level and part. Negative if
    /// the first item comes first.
    /// </summary>
    public int CompareITEM(KQ_ItemBase? vItem1, KQ_ItemBase? vItem2)
    {
        if (vItem1 is not KQ_GearItem vGear1 || vItem2 is not KQ_GearItem vGear2)
            return 0;

        int iOrder = GetSortKey(vGear1).CompareTo(GetSortKey(vGear2));
        return iOrder != 0 ? iOrder : KQ_ShiftItemMGR.a_inst.CompareITEM(vGear2, vGear1);
    }

    /// <summary>Returns the values by which the list is sorted. Smaller ones come first.</summary>
    private (int Equipped, int Grade, int Level, int Part) GetSortKey(KQ_GearItem vItem)
    {
        int iDirection = m_bUpDownSortFlag ? -1 : 1;
        return (
            -(int)vItem.a_bEquip,
            iDirection * (int)vItem.a_eGrade,
            iDirection * vItem.a_iUpgrade,
            (int)(vItem.a_vItemData?.a_eEquipPartID ?? 0)
        );
    }

    public int Compare(SceneObject vSlot1, SceneObject vSlot2) => CompareITEM(FindItemIn(vSlot1), FindItemIn(vSlot2));

    public int Compare(KQ_ItemCtrl vSlot1, KQ_ItemCtrl vSlot2) => CompareITEM(vSlot1.a_vItem, vSlot2.a_vItem);

    /// <summary>Called by the button that switches between large and small slots.</summary>
    public void OnItemSize()
    {
        ClearItemList();
        bool isBig = Account.a_eInventoryIconType == KQ_InventoryIconType.big;
        Account.a_eInventoryIconType = isBig ? KQ_InventoryIconType.small : KQ_InventoryIconType.big;
        ShowIconSize();
        Start(InitScrollView(CreateEventDelegate(this, nameof(OnFinishItemSize))));
    }

    private void OnFinishItemSize() => KQ_ResMGR.a_inst.SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);

    /// <summary>
    /// Shows the grid for the selected slot size, and the matching icon on the button that changes it.
    /// </summary>
    private void ShowIconSize()
    {
        bool isSmall = Account.a_eInventoryIconType == KQ_InventoryIconType.small;
        GetGrid(KQ_InventoryIconType.big)?.Owner.SetActive(!isSmall);
        GetGrid(KQ_InventoryIconType.small)?.Owner.SetActive(isSmall);

        var vButtonIcon = GetInventoryObject(KQ_InventoryObjectType.btn_item_size)?.Get<Sprite>().OrNull();
        vButtonIcon?.SpriteName = isSmall ? m_strSmallIconSpriteName : m_strBigIconSpriteName;
    }

    private bool OwnsItem(KQ_ItemBase vItem) => a_vCharacterDB?.a_vITEMs.Contains(vItem) == true;

    private void RedrawSlots()
    {
        foreach (var vSlot in m_vTabItemList)
        {
            if (vSlot.a_vItem is { } vItem && OwnsItem(vItem))
                vSlot.ResetITEM(vItem, Account.a_eInventoryIconType, bEnableDIFF: true);
        }
    }

    private void SortList()
    {
        if (GetGrid(Account.a_eInventoryIconType) is { } vGrid)
        {
            vGrid.Compare = Compare;
            vGrid.RepositionNow();
        }

        SortingItemFinished();
    }

    /// <summary>Updates the list, the number of items and the marks for new items after items have changed.</summary>
    private void UpdateListedItems()
    {
        if (GetGrid(Account.a_eInventoryIconType) is { } vGrid && m_eTabType != KQ_ItemTabType.costume)
            AddAndRemoveSlots(vGrid);

        ResetInvenCount();

        // Now the tabs have the marks for new items. The button that opens the inventory no longer needs its own.
        OnEquipTabNew();
        a_vCharacterDB?.a_bNewItem = false;
    }

    /// <summary>
    /// Adds new items to the list, and removes items that no longer belong there. All other slots keep their item,
    /// because a popup about one of them may be open.
    /// </summary>
    private void AddAndRemoveSlots(Grid vGrid)
    {
        foreach (var vSlot in m_vTabItemList.FindAll(vSlot => !BelongsInList((KQ_GearItem)vSlot.a_vItem!)))
            RemoveSlot(vSlot);

        int iOldCount = m_vTabItemList.Count;
        foreach (var vItem in ItemsOfTab.Where(BelongsInList).ToArray())
        {
            if (!m_vTabItemList.Exists(vSlot => vSlot.a_vItem == vItem))
                ShowInSlot(AddSlot(vGrid), vItem, vGrid);
        }

        // If the player sells all items of a grade, new ones of this grade are selected too.
        var vNewSlots = m_vTabItemList.Skip(iOldCount);
        if (m_eInvenType == KQ_InventoryType.sell_all)
            SellPanel?.SelectTickedGrades(vNewSlots);

        SortList();
        UpdateEmptyListText();
    }

    private bool BelongsInList(KQ_GearItem vItem) => OwnsItem(vItem) && IsListed(m_eInvenType, vItem, m_vTargetItem);

    private void RemoveSlot(KQ_ItemCtrl vSlot)
    {
        // If the item is selected as material or for sale, another click deselects it.
        if (vSlot.GetMaterialSetEnabled())
            vSlot.OnItemClick();
        m_vTabItemList.Remove(vSlot);
        vSlot.Owner.SetActive(false);
    }

    /// <summary>Fills the list of items or costumes over several frames, and shows a wait popup meanwhile.</summary>
    private IEnumerator Fill(Callback? onFinish)
    {
        // An earlier fill that was stopped may have left its wait popup open.
        bool isWaitPopupOpen = m_vFillWaitUI.OrNull() is { IsPendingDestroy: false };
        if (!isWaitPopupOpen)
            m_vFillWaitUI = BeginWaitUI(KQ_AccountCtrl.m_strWaitUI);

        bool isCostumeTab = m_eTabType == KQ_ItemTabType.costume;
        ArrangeListPage(isCostumeTab);

        // Hide the items. FillItemList shows them again when the list is complete.
        var vGrid = GetGrid(Account.a_eInventoryIconType);
        vGrid?.Owner.SetActive(false);
        try
        {
            // The wait popup appears before the work begins.
            yield return null;
            DeselectAllItems();
            m_vTabItemList.Clear();
            ResetInvenCount();
            yield return isCostumeTab ? FillCostumeList() : FillItemList(vGrid);
        }
        finally
        {
            DestroyUI(m_vFillWaitUI);
        }

        // The player has now seen all new items, including those that the smithy has just made.
        a_vCharacterDB?.a_bNewItem = false;
        ExecDelegate(onFinish);
    }

    /// <summary>
    /// Shows the parts of the page that belong to the selected tab and mode. The list uses the space of hidden tabs and
    /// buttons.
    /// </summary>
    private void ArrangeListPage(bool isCostumeTab)
    {
        CloseCostumePopups();
        m_vItemPage.OrNull()?.SetActive(!isCostumeTab);
        GetInventoryTabList(KQ_InventoryTabType.costume)?.SetActive(isCostumeTab);
        m_vChooseHint.Key = isCostumeTab ? "text_key_ui_costume_choose" : "text_key_ui_inven_choose";

        m_vEquipTabButtonSet.OrNull()?.SetActive(IsEquipMode);
        bool hasTabs = GetItemTabList(KQ_ItemTabType.weapon)?.Active == true;

        // Extra is added to the size that a widget gets from its parent. So a negative height leaves room for the
        // buttons or the tabs.
        m_vListAboveButtons.OrNull()?.Extra = new Vector2(0, IsEquipMode ? -ButtonHeight : 0);
        m_vAreaBelowTabs.OrNull()?.Extra = new Vector2(0, hasTabs ? -TabHeight : 0);
        m_vEmptyList.Owner.SetActive(false);
    }

    /// <summary>Shows the items of the selected tab that the current mode lists, some in each frame.</summary>
    private IEnumerator FillItemList(Grid? vGrid)
    {
        if (vGrid == null)
            yield break;

        // Existing slots are used again in their order. So each slot keeps its place, and the keyboard focus stays
        // there.
        var vUnusedSlots = new Queue<SceneObject>(vGrid.Owner.Children);
        int iPlacedInThisFrame = 0;
        foreach (var vItem in ItemsOfTab.Order(Comparer<KQ_GearItem>.Create(CompareITEM)).ToArray())
        {
            if (!IsListed(m_eInvenType, vItem, m_vTargetItem))
            {
                // While options are changed, the tabs stay in view. An item that is not listed must not keep the mark
                // for new items on its tab.
                if (m_eInvenType == KQ_InventoryType.option_change)
                    vItem.a_bNew = false;
                continue;
            }

            var vSlot = vUnusedSlots.TryDequeue(out var vUnused) ? vUnused.Get<KQ_ItemCtrl>()! : AddSlot(vGrid);
            ShowInSlot(vSlot, vItem, vGrid);
            iPlacedInThisFrame++;
            if (iPlacedInThisFrame == SlotsPerFrame)
            {
                iPlacedInThisFrame = 0;
                yield return null;
            }
        }

        foreach (var vSlot in vUnusedSlots)
            vSlot.SetActive(false);

        ShowFilledList(vGrid);
    }

    /// <summary>Sorts and shows the list after all items were placed, and updates what depends on it.</summary>
    private void ShowFilledList(Grid vGrid)
    {
        OnGrowthCollider(bActive: true);
        vGrid.Owner.SetActive(true);
        ResetGridOffset();
        OnEquipTabNew();
        MarkChosenItem();
        UpdateEmptyListText();
        m_vEmptyList.Text = GetEmptyListText();
        if (m_eInvenType == KQ_InventoryType.sell_all)
            SellPanel?.OnTabChanged();
    }

    private string GetEmptyListText() =>
        m_eInvenType switch
        {
            KQ_InventoryType.equip => Localization.Get(EmptyTabKeys[(int)m_eTabType]),
            KQ_InventoryType.sell_all => Localization.Get("text_key_ui_inven_empty_sale"),
            _ => GetNoMaterialText(),
        };

    /// <summary>
    /// Shows the text for an empty list if nothing is listed. During the tutorial of the smithy, borrowed materials are
    /// shown instead of the list. Then the text stays hidden.
    /// </summary>
    private void UpdateEmptyListText() =>
        m_vEmptyList.Owner.SetActive(m_vTabItemList.Count == 0 && m_vItemScrollview.Active);

    private KQ_ItemCtrl AddSlot(Grid vGrid) => AddItem<KQ_ItemCtrl>(SlotTemplate, vGrid.Owner)!;

    /// <summary>Shows an item in a slot of the list, and adds the slot to the list.</summary>
    private void ShowInSlot(KQ_ItemCtrl vSlot, KQ_GearItem vItem, Grid vGrid)
    {
        vSlot.ResetToEmpty();
        vSlot.Owner.SetActive(true);
        vSlot.a_eUIType = SlotUsage;

        // Mark the items that the player has already selected for the change.
        bool isSelected = m_eInvenType == KQ_InventoryType.option_change && IsPickedForOptionChange(vItem);
        vSlot.SetMaterialSetEnabled(isSelected);

        // In the equip mode, bEnableDIFF shows whether the item is better than the equipped one. Other modes ignore it.
        vSlot.ResetITEM(vItem, Account.a_eInventoryIconType, bEnableDIFF: true);
        vItem.a_bNew = false;
        vSlot.Owner.Get<Widget>()!.Size = vGrid.Cell - new Vector2(SlotGap);
        m_vTabItemList.Add(vSlot);
    }
}
