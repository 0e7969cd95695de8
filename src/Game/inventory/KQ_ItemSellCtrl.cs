namespace Orvane.Game;

/// <summary>The bulk sale: which slots of the list are marked, and what they fetch together.</summary>
public class KQ_ItemSellCtrl : KQ_SimpleComp, ILiveView
{
    /// <summary>By grade. A button that is chosen is ticked.</summary>
    [Needed]
    public Button[] m_vCheckBoxs = [];

    [Needed]
    public Label m_vTotalPrice = null!;

    [Needed]
    public Label m_vSellItemCount = null!;

    [Needed]
    public Button m_vSellButton = null!;

    private readonly List<KQ_ItemCtrl> m_vSellItemList = [];

    // What the player has taken out of a ticked grade. No tick marks it again until he ticks anew.
    private readonly HashSet<KQ_ItemBase> m_vSpared = [];

    private long m_lTotalPrice;

    /// <summary>In the order in which they were marked.</summary>
    public List<KQ_ItemCtrl> a_vSellItemList => m_vSellItemList;

    private static List<KQ_ItemCtrl> Listed => KQ_InventoryUI.Current?.a_vTabItemList ?? [];

    public void AddShownValues(ref StateHash hash) => hash.Add(Account.GetCharacterDB()?.a_vITEMs.Count ?? 0);

    public void Redraw()
    {
        if (RemoveSellItemList())
            ResetCtrl();
    }

    public void Begin() => GradeCheckboxes.Begin(m_vCheckBoxs);

    public void ResetCtrl()
    {
        m_lTotalPrice = m_vSellItemList.Sum(vSlot => (long)(vSlot.a_vItem?.SalePrice ?? 0));
        ResetWealth(m_vTotalPrice, m_lTotalPrice);
        ResetWealth(m_vSellItemCount, m_vSellItemList.Count);
        m_vSellButton.Usable = m_vSellItemList.Count > 0;
    }

    public void Flip(KQ_ItemCtrl vSlot)
    {
        bool bMarked = !vSlot.GetMaterialSetEnabled();
        Mark(vSlot, bMarked);
        if (bMarked)
            m_vSpared.Remove(vSlot.a_vItem!);
        else
            m_vSpared.Add(vSlot.a_vItem!);
        ResetCtrl();
    }

    public void OnCheckBoxClick(SceneObject? vOBJ)
    {
        if (GradeCheckboxes.Flip(m_vCheckBoxs, vOBJ) is not { } iGrade)
            return;

        m_vSpared.RemoveWhere(vItem => vItem.a_eGrade == (KQ_ItemGradeType)iGrade);
        foreach (var vSlot in GradeCheckboxes.SlotsOf(iGrade))
            Mark(vSlot, m_vCheckBoxs[iGrade].Chosen && ObstacleTo(vSlot) == null);
        ResetCtrl();
    }

    /// <summary>The list is new: what was marked in the old one is forgotten, and the ticks mark again.</summary>
    public void OnTabChanged()
    {
        m_vSellItemList.Clear();
        foreach (var vSlot in Listed)
        {
            if (vSlot.a_vItem is { } vItem && m_vCheckBoxs.ElementAtOrDefault((int)vItem.a_eGrade)?.Chosen == true)
                Mark(vSlot, ObstacleTo(vSlot) == null && !m_vSpared.Contains(vItem));
        }

        ResetCtrl();
    }

    public void OnSellAllItem()
    {
        if (m_vSellItemList.Count == 0)
            return;

        string? strObstacle = m_vSellItemList.Select(ObstacleTo).FirstOrDefault(strKey => strKey != null);
        bool bRare = m_vSellItemList.Exists(vSlot => vSlot.a_vItem is { } vItem && KQ_InventoryUI.IsItemRare(vItem));
        KQ_InventoryUI.Current?.OnItemAllSell(
            strObstacle == null ? "" : Localization.Get(strObstacle),
            bRare,
            m_lTotalPrice
        );
    }

    public void OnSellItemCancel()
    {
        foreach (var vBox in m_vCheckBoxs)
            vBox.Chosen = false;
        m_vSellItemList.Clear();
        m_vSpared.Clear();
        ResetCtrl();
        KQ_InventoryUI.Current?.OnItemAllSellCancel();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        foreach (var (iGrade, vBox) in m_vCheckBoxs.Index())
        {
            vBox.Owner.Find<Label>()?.Colour = ColourTags.MakeReadable(
                KQ_ItemCtrl.GetGradeColor((KQ_ItemGradeType)iGrade)
            );
        }
    }

    private static string? ObstacleTo(KQ_ItemCtrl vSlot) =>
        vSlot.a_vItem switch
        {
            KQ_GearItem { a_bEquip: not KQ_EquipType.none } => "text_key_sell_error_equip",
            { a_bLock: true } => "text_key_sell_error_lock",
            _ => null,
        };

    /// <summary>What has been sold can't be sold again, though the list may still show it.</summary>
    private bool RemoveSellItemList() =>
        m_vSellItemList.RemoveAll(vSlot => Account.GetItem(vSlot.a_vItem?.a_lGUID ?? 0) == null) > 0;

    private void Mark(KQ_ItemCtrl vSlot, bool bMarked)
    {
        vSlot.SetMaterialSetEnabled(bMarked);
        m_vSellItemList.Remove(vSlot);
        if (!bMarked)
            return;

        vSlot.SetMaterialSellPrice(vSlot.a_vItem?.SalePrice ?? 0);
        m_vSellItemList.Add(vSlot);
    }
}
