namespace Orvane.Game;

// The preview: it describes one item of the set, beside a list of all items of its kind.
public partial class KQ_ItemAtlasUI
{
    [AssetName(typeof(SceneObject))]
    private const string BigRow = "Prefabs/UI/Common/ui_item";

    [AssetName(typeof(SceneObject))]
    private const string SmallRow = "Prefabs/UI/Common/ui_item_small";

    [Needed]
    public KQ_UserItemInfoCtrl m_vUserItemInfoCtrl = null!;

    /// <summary>The window with the panel that describes the item.</summary>
    [Needed]
    public SceneObject m_vPreview = null!;

    /// <summary>The window with the list of all items of the same kind.</summary>
    [Needed]
    public SceneObject m_vKindPage = null!;

    [Needed]
    public ListView m_vKindList = null!;

    /// <summary>Parts of the item book that are hidden while the preview is open.</summary>
    public SceneObject[] m_vHideSetting = [];

    /// <summary>
    /// The item of the preview, or null if the preview is closed. This is its row in the item table, because the
    /// samples in the slots are created again for each grade and level.
    /// </summary>
    private KQ_ItemData? m_vSelectItem;

    private KQ_InventoryIconType m_eListSize;

    /// <summary>Opens the preview of an item.</summary>
    /// <param name="vOBJ">
    /// Not null if the player has clicked a slot of the set. Then the list also scrolls to its start.
    /// </param>
    public void OnClickEquipItem(KQ_ItemCtrl? vItemCtrl, SceneObject? vOBJ)
    {
        if (vItemCtrl.OrNull()?.a_vItem?.a_vItemData is not { } vItemData)
            return;

        ActiveDefaultMenu(true);
        m_vSelectItem = vItemData;
        ChangeItem();
        if (vOBJ.Exists())
            m_vKindList.Scroll.ResetToStart();
    }

    /// <summary>
    /// Opens or closes the preview, and deselects the item. Some other parts of the item book are hidden meanwhile.
    /// </summary>
    /// <param name="bActive">True to open the preview.</param>
    public void ActiveDefaultMenu(bool bActive)
    {
        m_vPreview.SetActive(bActive);
        DeselectItem();
        if (IsPackage)
            return;

        m_vKindPage.SetActive(bActive);
        foreach (var vPart in m_vHideSetting)
            vPart.SetActive(!bActive);
    }

    private void DeselectItem()
    {
        m_vSelectItem = null;
        foreach (var vSlot in m_vItemCtrl)
            vSlot.SetSelected(false);
    }

    /// <summary>Switches the list between rows with names and small slots.</summary>
    /// <param name="vSprite">Icon of the button that calls this method.</param>
    public void ChangeShowType(Sprite? vSprite)
    {
        bool isBig = m_eListSize != KQ_InventoryIconType.big;
        m_eListSize = isBig ? KQ_InventoryIconType.big : KQ_InventoryIconType.small;
        vSprite
            .OrNull()
            ?.SpriteName = isBig ? KQ_InventoryUI.m_strBigIconSpriteName : KQ_InventoryUI.m_strSmallIconSpriteName;
        m_vKindList.Row = KQ_ResMGR.a_inst.Load<SceneObject>(isBig ? BigRow : SmallRow);
        m_vKindList.Columns = isBig ? 1 : 4;
        m_vKindList.Scroll.ResetToStart();
        m_vKindList.Refresh();
    }

    /// <summary>Shows the item of the preview, and the list beside it, at the selected grade and level.</summary>
    private void ChangeItem()
    {
        if (m_vSelectItem is not { } vSelected)
            return;

        m_vUserItemInfoCtrl.ResetItemInfo(CreateSample(vSelected), strNickName: "");

        // The options of an item are random. The panel explains how they are drawn, and shows the best possible rating.
        // In the package view, it shows "?" instead.
        m_vUserItemInfoCtrl.ResetAtlasSampleOptionLabel(a_eAtlasType);
        m_vUserItemInfoCtrl.ActiveOptionLabel(true);

        // Mark the item in the slots around the hero.
        foreach (var vSlot in m_vItemCtrl)
            vSlot.SetSelected(vSlot.a_vItem?.a_vItemData == vSelected);

        // The package view has no list beside the item.
        if (IsPackage)
            return;

        var vItemsOfKind = FindBookItems(vSelected.a_eKind).ConvertAll(CreateSample);
        m_vKindList.Show(vItemsOfKind, (KQ_ItemCtrl vSlot, KQ_GearItem vItem) =>
        {
            vSlot.ResetITEM(vItem, m_eListSize);

            // Here too, show the best possible rating of the options.
            vSlot.ResetSampleOptionLabel("");
            vSlot.SetSelected(vItem.a_vItemData == vSelected);
        });
    }

    /// <summary>Returns all items of a kind that the item book lists for the shown class.</summary>
    private List<KQ_ItemData> FindBookItems(KQ_ItemKind eKind)
    {
        var vHero = ShownHero?.a_vCharacterDB;
        return
        [
            .. KQ_ItemData
                .a_vBookItemData.Where(vRow =>
                    vRow.a_eKind == eKind && vHero?.CheckClassCode(vRow.a_iClassCode) == true
                )
                .OrderBy(vRow => (vRow.a_eElementType, vRow.a_iSetGroup)),
        ];
    }
}
