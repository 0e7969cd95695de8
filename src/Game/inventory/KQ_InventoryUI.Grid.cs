namespace Orvane.Game;

// The list of items: what each mode lists, in which order, and how the slots are filled over a few frames.
public partial class KQ_InventoryUI
{
    [AssetName(typeof(Drawing))]
    public const string m_strBigIconSpriteName = "btn_array_2";

    [AssetName(typeof(Drawing))]
    public const string m_strSmallIconSpriteName = "btn_array_3";

    [AssetName(typeof(SceneObject))]
    private const string SlotTemplate = "Prefabs/UI/Common/ui_item_small";

    /// <summary>A fill pauses for a frame once it has placed more slots than this.</summary>
    private const int m_iInitYield = 20;

    private const float SlotGap = 7;
    private const float TabHeight = 50;
    private const float ButtonHeight = 46;

    [TextKey]
    private static readonly IReadOnlyList<string> EmptyTabKeys =
    [
        "text_key_ui_inven_empty_weapon",
        "text_key_ui_inven_empty_sub_weapon",
        "text_key_ui_inven_empty_armor",
        "text_key_ui_inven_empty_accessory",
    ];

    /// <summary>The buttons under the list that belong to the equip mode.</summary>
    public SceneObject? m_vEquipTabButtonSet;

    /// <summary>
    /// The list's window below the tabs, and in it all that lies above those buttons. Both grow into what is hidden.
    /// </summary>
    public Widget? m_vListWindow,
        m_vShelf;

    [Needed]
    public Label m_vItemCount = null!;

    [Needed]
    public SceneObject m_vItemScrollview = null!;

    /// <summary>By <see cref="KQ_InventoryIconType"/>. A slot is as large as its grid's cell allows.</summary>
    public Grid?[]? m_vItemListGrid;

    /// <summary>Says what to do while nothing is listed.</summary>
    [Needed]
    public Label m_vEmptyList = null!;

    /// <summary>All that the costume list takes the place of.</summary>
    public SceneObject? m_vItemPage;

    private readonly List<KQ_ItemCtrl> m_vTabItemList = [];
    private bool m_bUpDownSortFlag = true;
    private SceneObject? m_vFillWaitUI;
    private Coroutine? m_vFill;
    private int m_iCountedItems;

    /// <summary>The slots of the list, in the order in which they are shown.</summary>
    public List<KQ_ItemCtrl> a_vTabItemList => m_vTabItemList;

    /// <summary>The highest grade and level come first.</summary>
    [NotContent]
    public bool a_bUpDownSortFlag
    {
        get => m_bUpDownSortFlag;
        set => m_bUpDownSortFlag = value;
    }

    private IEnumerable<KQ_GearItem> ItemsOfTab =>
        a_vCharacterDB?.a_vITEMs.OfType<KQ_GearItem>().Where(vItem => vItem.a_vItemData?.a_eTabType == m_eTabType)
        ?? [];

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

    /// <summary>Whether a mode lists this item of its tab.</summary>
    public static bool IsListed(KQ_InventoryType eMode, KQ_GearItem vItem, KQ_GearItem? vTarget) =>
        (!vItem.a_bLock || eMode is KQ_InventoryType.equip or KQ_InventoryType.option_change)
        && IsFit(eMode, vItem, vTarget);

    /// <summary>Whether a mode would list it if it is not locked.</summary>
    private static bool IsFit(KQ_InventoryType eMode, KQ_GearItem vItem, KQ_GearItem? vTarget)
    {
        bool bSpare = vItem.a_bEquip == KQ_EquipType.none && vItem != vTarget;
        bool bTopGrade = vItem.a_eGrade == KQ_ItemGradeType.imperishability;
        return eMode switch
        {
            KQ_InventoryType.equip => true,
            KQ_InventoryType.grow or KQ_InventoryType.sell_all => bSpare,
            KQ_InventoryType.mix => bSpare && vTarget != null && Smithing.CanMix(vTarget, vItem),
            KQ_InventoryType.transcend => bSpare
                && bTopGrade
                && vItem.a_vItemData?.a_iSetGroup == vTarget?.a_vItemData?.a_iSetGroup,
            KQ_InventoryType.option_change => vItem.a_eGrade >= KQ_ItemGradeType.ancient,
            _ => false,
        };
    }

    public virtual Grid? GetGrid(KQ_InventoryIconType eType) => m_vItemListGrid.At((int)eType).OrNull();

    /// <summary>Fills the list anew. A fill that is still running ends without its callback.</summary>
    public IEnumerator InitScrollView(Callback? onFinish)
    {
        m_vFill?.Stop();
        m_vFillWaitUI = m_vFillWaitUI.OrNull() is { IsPendingDestroy: false } vOpen
            ? vOpen
            : BeginWaitUI(KQ_AccountCtrl.m_strWaitUI);
        yield return m_vFill = Start(Fill(onFinish));
    }

    public void ResetGridOffset()
    {
        SortList();
        m_vItemScrollview.Get<ScrollView>()?.ResetToStart();
    }

    public virtual void SortingItemFinished()
    {
        // Stable like the grid's own sort, so that equal items stand in the same order in both.
        KQ_ItemCtrl[] vSorted = [.. m_vTabItemList.Order(Comparer<KQ_ItemCtrl>.Create(Compare))];
        m_vTabItemList.Clear();
        m_vTabItemList.AddRange(vSorted);
        ResetInvenCount();
        if (IsEquipMode)
            InitEquipSlot();
    }

    public void OnClickUpDownSortBtn(SceneObject? vArrow)
    {
        m_bUpDownSortFlag = !m_bUpDownSortFlag;
        vArrow.OrNull()?.LocalEuler = new Vector3(0, 0, m_bUpDownSortFlag ? 0 : 180);
        ResetGridOffset();
    }

    public void ResetInvenCount()
    {
        m_iCountedItems = a_vCharacterDB?.a_vITEMs.Count ?? 0;
        int iRoom = a_vCharacterDB?.GetInventoryMaxCount() ?? 0;
        m_vItemCount.Text =
            m_iCountedItems >= iRoom ? $"[FF0000]{m_iCountedItems}[-]/{iRoom}" : $"{m_iCountedItems}/{iRoom}";
    }

    public void ClearItemList()
    {
        foreach (var vSlot in GetGrid(Account.a_eInventoryIconType)?.Owner.Children.ToArray() ?? [])
            DestroyUI(vSlot);
        m_vTabItemList.Clear();
    }

    public void UpdateListItem()
    {
        RedrawSlots();
        ResetGridOffset();
        InitEquipSlot();
    }

    public int CompareITEM(KQ_ItemBase? vItem1, KQ_ItemBase? vItem2)
    {
        if (vItem1 is not KQ_GearItem vOne || vItem2 is not KQ_GearItem vTwo)
            return 0;

        int iSign = m_bUpDownSortFlag ? -1 : 1;
        int iOrder = KeyOf(vOne).CompareTo(KeyOf(vTwo));
        return iOrder != 0 ? iOrder : KQ_ShiftItemMGR.a_inst.CompareITEM(vTwo, vOne);

        (int, int, int, int) KeyOf(KQ_GearItem vItem) =>
            (
                -(int)vItem.a_bEquip,
                iSign * (int)vItem.a_eGrade,
                iSign * vItem.a_iUpgrade,
                (int)(vItem.a_vItemData?.a_eEquipPartID ?? 0)
            );
    }

    public int Compare(SceneObject vSlot1, SceneObject vSlot2) => CompareITEM(ItemOf(vSlot1), ItemOf(vSlot2));

    public int Compare(KQ_ItemCtrl vSlot1, KQ_ItemCtrl vSlot2) => CompareITEM(vSlot1.a_vItem, vSlot2.a_vItem);

    public void OnItemSize()
    {
        ClearItemList();
        Account.a_eInventoryIconType =
            Account.a_eInventoryIconType == KQ_InventoryIconType.big
                ? KQ_InventoryIconType.small
                : KQ_InventoryIconType.big;
        ShowIconSize();
        Start(InitScrollView(CreateEventDelegate(this, nameof(OnFinishItemSize))));
    }

    private void OnFinishItemSize() => KQ_ResMGR.a_inst.SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);

    private void ShowIconSize()
    {
        bool bSmall = Account.a_eInventoryIconType == KQ_InventoryIconType.small;
        GetGrid(KQ_InventoryIconType.big)?.Owner.SetActive(!bSmall);
        GetGrid(KQ_InventoryIconType.small)?.Owner.SetActive(bSmall);
        GetInventoryObject(KQ_InventoryObjectType.btn_item_size)
            ?.Get<Sprite>()
            .OrNull()
            ?.SpriteName = bSmall ? m_strSmallIconSpriteName : m_strBigIconSpriteName;
    }

    private bool IsHeld(KQ_ItemBase vItem) => a_vCharacterDB?.a_vITEMs.Contains(vItem) == true;

    private void RedrawSlots()
    {
        foreach (var vSlot in m_vTabItemList)
        {
            if (vSlot.a_vItem is { } vItem && IsHeld(vItem))
                vSlot.ResetITEM(vItem, Account.a_eInventoryIconType, true);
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

    /// <summary>The slots that are there keep their items, since a question about one of them may be open.</summary>
    private void FollowBag()
    {
        if (GetGrid(Account.a_eInventoryIconType) is { } vGrid && m_eTabType != KQ_ItemTabType.costume)
        {
            foreach (
                var vSlot in m_vTabItemList.FindAll(vSlot =>
                    !IsHeld(vSlot.a_vItem!) || !IsListed(m_eInvenType, (KQ_GearItem)vSlot.a_vItem!, m_vTargetItem)
                )
            )
            {
                Withdraw(vSlot);
            }
            foreach (var vItem in ItemsOfTab.Where(vItem => IsListed(m_eInvenType, vItem, m_vTargetItem)).ToArray())
            {
                if (!m_vTabItemList.Exists(vSlot => vSlot.a_vItem == vItem))
                    Place(AddSlot(vGrid), vItem, vGrid);
            }

            SortList();
            ShowWhetherEmpty();
        }

        ResetInvenCount();
        OnEquipTabNew();
        a_vCharacterDB?.a_bNewItem = false;
    }

    private void Withdraw(KQ_ItemCtrl vSlot)
    {
        // A second tap gives back what the first has picked.
        if (vSlot.GetMaterialSetEnabled())
            vSlot.OnItemClick();
        m_vTabItemList.Remove(vSlot);
        vSlot.Owner.SetActive(false);
    }

    private IEnumerator Fill(Callback? onFinish)
    {
        bool bCostumes = m_eTabType == KQ_ItemTabType.costume;
        var vGrid = GetGrid(Account.a_eInventoryIconType);
        CloseCostumePopups();
        m_vItemPage.OrNull()?.SetActive(!bCostumes);
        GetInventoryTabList(KQ_InventoryTabType.costume)?.SetActive(bCostumes);
        m_vChooseHint.Key = bCostumes ? "text_key_ui_costume_choose" : "text_key_ui_inven_choose";
        m_vEquipTabButtonSet.OrNull()?.SetActive(IsEquipMode);
        m_vShelf.OrNull()?.Extra = new Vector2(0, IsEquipMode ? -ButtonHeight : 0);
        m_vListWindow
            .OrNull()
            ?.Extra = new Vector2(0, GetItemTabList(KQ_ItemTabType.weapon)?.Active == true ? -TabHeight : 0);
        m_vEmptyList.Owner.SetActive(false);
        vGrid?.Owner.SetActive(false);
        try
        {
            yield return null;
            ForgetPickedSlots();
            m_vTabItemList.Clear();
            ResetInvenCount();
            var vSteps = bCostumes ? FillCostumeList() : FillItemList(vGrid);
            while (vSteps.MoveNext())
                yield return vSteps.Current;
        }
        finally
        {
            DestroyUI(m_vFillWaitUI);
        }

        // What the smith has made while the screen was open has been seen too.
        a_vCharacterDB?.a_bNewItem = false;
        ExecDelegate(onFinish);
    }

    private IEnumerator FillItemList(Grid? vGrid)
    {
        if (vGrid == null)
            yield break;

        // In their order, so that a slot stays at its place from one list to the next, and with it the focus frame.
        var vSpare = new Queue<SceneObject>(vGrid.Owner.Children);
        int iPlaced = 0;
        foreach (var vItem in ItemsOfTab.Order(Comparer<KQ_GearItem>.Create(CompareITEM)).ToArray())
        {
            if (!IsListed(m_eInvenType, vItem, m_vTargetItem))
            {
                vItem.a_bNew &= m_eInvenType != KQ_InventoryType.option_change;
                continue;
            }

            Place(vSpare.TryDequeue(out var vOBJ) ? vOBJ.Get<KQ_ItemCtrl>()! : AddSlot(vGrid), vItem, vGrid);
            if (iPlaced++ > m_iInitYield)
            {
                iPlaced = 0;
                yield return null;
            }
        }

        foreach (var vUnused in vSpare)
            vUnused.SetActive(false);
        OnGrowthCollider(true);
        vGrid.Owner.SetActive(true);
        ResetGridOffset();
        OnEquipTabNew();
        MarkChosenItem();
        ShowWhetherEmpty();
        m_vEmptyList.Text = m_eInvenType switch
        {
            KQ_InventoryType.equip => Localization.Get(EmptyTabKeys[(int)m_eTabType]),
            KQ_InventoryType.sell_all => Localization.Get("text_key_ui_inven_empty_sale"),
            _ => NoMaterialText(),
        };
        if (m_eInvenType == KQ_InventoryType.sell_all)
            SellPanel?.OnTabChanged();
    }

    // While the smith lends his scrap, it lies in the list's place.
    private void ShowWhetherEmpty() =>
        m_vEmptyList.Owner.SetActive(m_vTabItemList.Count == 0 && m_vItemScrollview.Active);

    private KQ_ItemCtrl AddSlot(Grid vGrid) => AddItem<KQ_ItemCtrl>(SlotTemplate, vGrid.Owner)!;

    private void Place(KQ_ItemCtrl vSlot, KQ_GearItem vItem, Grid vGrid)
    {
        vSlot.ResetToEmpty();
        vSlot.Owner.SetActive(true);
        vSlot.a_eUIType = SlotUsage;
        vSlot.SetMaterialSetEnabled(m_eInvenType == KQ_InventoryType.option_change && IsPickedForOptionChange(vItem));
        vSlot.ResetITEM(vItem, Account.a_eInventoryIconType, true);
        vItem.a_bNew = false;
        vSlot.Owner.Get<Widget>()!.Size = vGrid.Cell - new Vector2(SlotGap);
        m_vTabItemList.Add(vSlot);
    }
}
