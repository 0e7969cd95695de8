namespace Orvane.Game;

// One piece looked at closely, beside all pieces of its kind.
public partial class KQ_ItemAtlasUI
{
    [AssetName(typeof(SceneObject))]
    private const string BigRow = "Prefabs/UI/Common/ui_item";

    [AssetName(typeof(SceneObject))]
    private const string SmallRow = "Prefabs/UI/Common/ui_item_small";

    [Needed]
    public KQ_UserItemInfoCtrl m_vUserItemInfoCtrl = null!;

    /// <summary>The windows round the item's panel and round the list.</summary>
    [Needed]
    public SceneObject m_vPreview = null!,
        m_vKindPage = null!;

    [Needed]
    public ListView m_vKindList = null!;

    /// <summary>What the preview takes the place of in the book.</summary>
    public SceneObject[] m_vHideSetting = [];

    /// <summary>The row and not its slot, since slots are filled anew.</summary>
    private KQ_ItemData? m_vSelectItem;

    private KQ_InventoryIconType m_eListSize;

    /// <param name="vOBJ">Given by the set's own slots, which also bring up the list of their kind.</param>
    public void OnClickEquipItem(KQ_ItemCtrl? vItemCtrl, SceneObject? vOBJ)
    {
        if (vItemCtrl.OrNull()?.a_vItem?.a_vItemData is not { } vRow)
            return;

        ActiveDefaultMenu(true);
        m_vSelectItem = vRow;
        ChangeItem();
        if (vOBJ.Exists() && !IsPackage)
            m_vKindList.ScrollIntoView(RowsOfKind(vRow.a_eKind).IndexOf(vRow));
    }

    public void ActiveDefaultMenu(bool bActive)
    {
        m_vPreview.SetActive(bActive);
        m_vSelectItem = null;
        Array.ForEach(m_vItemCtrl, vSlot => vSlot.SetChosen(false));
        if (IsPackage)
            return;

        m_vKindPage.SetActive(bActive);
        Array.ForEach(m_vHideSetting, vOBJ => vOBJ.SetActive(!bActive));
    }

    public void ChangeShowType(Sprite? vSprite)
    {
        bool bBig = m_eListSize != KQ_InventoryIconType.big;
        m_eListSize = bBig ? KQ_InventoryIconType.big : KQ_InventoryIconType.small;
        vSprite
            .OrNull()
            ?.SpriteName = bBig ? KQ_InventoryUI.m_strBigIconSpriteName : KQ_InventoryUI.m_strSmallIconSpriteName;
        m_vKindList.Row = KQ_ResMGR.a_inst.Load<SceneObject>(bBig ? BigRow : SmallRow);
        m_vKindList.Columns = bBig ? 1 : 4;
        m_vKindList.Scroll.ResetToStart();
        m_vKindList.Refresh();
    }

    /// <summary>Shows the previewed piece and its list at the book's grade and level.</summary>
    private void ChangeItem()
    {
        if (m_vSelectItem is not { } vChosen)
            return;

        m_vUserItemInfoCtrl.ResetItemInfo(MakeSample(vChosen), "");
        m_vUserItemInfoCtrl.ResetAtlasSampleOptionLabel(a_eAtlasType);
        m_vUserItemInfoCtrl.ActiveOptionLabel(true);
        Array.ForEach(m_vItemCtrl, vSlot => vSlot.SetChosen(vSlot.a_vItem?.a_vItemData == vChosen));
        if (IsPackage)
            return;

        m_vKindList.Show(RowsOfKind(vChosen.a_eKind).ConvertAll(MakeSample), (KQ_ItemCtrl vSlot, KQ_GearItem vItem) =>
        {
            vSlot.ResetITEM(vItem, m_eListSize);
            vSlot.ResetSampleOptionLabel("");
            vSlot.SetChosen(vItem.a_vItemData == vChosen);
        });
    }

    private List<KQ_ItemData> RowsOfKind(KQ_ItemKind eKind) =>
        [
            .. KQ_ItemData
                .a_vBookItemData.Where(vRow =>
                    vRow.a_eKind == eKind && Sample?.a_vCharacterDB?.CheckClassCode(vRow.a_iClassCode) == true
                )
                .OrderBy(vRow => (vRow.a_eElementType, vRow.a_iSetGroup)),
        ];
}
