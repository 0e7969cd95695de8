namespace Orvane.Game;

/// <summary>
/// Panel that upgrades an item of level 20 to the next grade. This costs gold, and halcons of the item's element.
/// </summary>
public class KQ_AdvancementItemCtrl : KQ_SimpleComp, ISmithyPanel, ILiveView
{
    /// <summary>Pictures of the halcons, by <see cref="KQ_ElementType"/>.</summary>
    [AssetName(typeof(Drawing))]
    private static readonly IReadOnlyList<string> StonePictures =
    [
        "It@Element_Stone_Red",
        "It@Element_Stone_Gray",
        "It@Element_Stone_Blue",
        "It@Element_Stone_Green",
        "It@Element_Stone_Puple",
    ];

    [Needed]
    public ItemHeading m_vItemUI = null!;

    /// <summary>Shows how the item would change.</summary>
    [Needed]
    public ChangeSheet m_vInfoTextSet = null!;

    [Needed]
    public PriceButton m_vAdvancementBtn = null!;

    /// <summary>Shown instead of the start button if the player has not enough halcons.</summary>
    [Needed]
    public SceneObject m_vGotoUpgradeStoneShopBtn = null!;

    /// <summary>Picture of the halcon. It flies to the item when the work begins.</summary>
    [Needed]
    public Sprite m_vRequireElementalStoneIMGInfo = null!;

    /// <summary>Number of halcons that are needed.</summary>
    [Needed]
    public Label m_vRequireElementalStoneInfo = null!;

    [Needed]
    public Label m_vRequireElementalStoneNameInfo = null!;

    /// <summary>Tells how many halcons are missing.</summary>
    [Needed]
    public Label m_vLackUpgradeStone = null!;

    /// <summary>Lists all halcons that the player has.</summary>
    [Needed]
    public KQ_MineralInfoCtrl m_vMineralInfo = null!;

    // A copy of the item as it was before the work. The result window compares it with the new one.
    private KQ_GearItem? m_vBeforeForResult;

    /// <summary>The item to upgrade.</summary>
    [NotContent]
    public KQ_GearItem? a_vItem { get; set; }

    [NotContent]
    public int a_iRequireGold { get; private set; }

    [NotContent]
    public int a_iRequireElementalStone { get; private set; }

    int ISmithyPanel.GoldNeeded => a_iRequireGold;

    int ISmithyPanel.StonesNeeded => a_iRequireElementalStone;

    /// <summary>Returns the halcon of an element.</summary>
    public static KQ_ResourceType ElementTypeToResourceType(KQ_ElementType eElement) =>
        eElement < KQ_ElementType.Count ? KQ_ResourceType.fire_halcon + (int)eElement : KQ_ResourceType.count;

    public static string GetElementIMGName(KQ_ElementType eElement) =>
        StonePictures.ElementAtOrDefault((int)eElement) ?? "";

    void ISmithyPanel.PlayResult() => OnItemAdvancementStart();

    public void AddShownValues(ref StateHash hash) => hash.AddWealth();

    public void Redraw()
    {
        // When the item has been upgraded, the copy of the old item is still needed for the result.
        if (a_vItem?.a_eGrade == m_vBeforeForResult?.a_eGrade)
            ResetINFO();
    }

    /// <summary>Shows the item, how it would change, and the price.</summary>
    public void ResetINFO()
    {
        if (a_vItem is not { a_vItemData: not null } vItem)
            return;

        m_vBeforeForResult = vItem.Copy();
        m_vItemUI.Show(vItem);
        m_vMineralInfo.ResetINFO();

        // An upgraded copy shows how the item would change.
        var vUpgraded = vItem.Copy(Smithing.Advance);
        m_vInfoTextSet.Clear().AddGrade(vItem, vUpgraded).AddLevel(vItem, vUpgraded);
        m_vInfoTextSet.AddStats(vItem, vUpgraded).AddOptions(vItem, vUpgraded);

        a_iRequireGold = Smithing.GetAdvancePrice(vItem);
        a_iRequireElementalStone = Smithing.GetGradeRow(vItem).a_iGradeupItem;
        m_vAdvancementBtn.Show(a_iRequireGold);
        ShowHalcons(vItem.GetElementType(bCostumeApplied: false));
    }

    /// <summary>
    /// Shows how many halcons the upgrade costs. These are stones of the item's element. If the player has too few,
    /// they can go to the shop.
    /// </summary>
    private void ShowHalcons(KQ_ElementType eElement)
    {
        var eHalcon = ElementTypeToResourceType(eElement);
        var strName = Localization.Get(KQ_ResourceData.GetNameKeyData(eHalcon) ?? "text_key_ui_resource_halcon");
        m_vRequireElementalStoneIMGInfo.SpriteName = GetElementIMGName(eElement);
        m_vRequireElementalStoneNameInfo.Text = strName;
        ResetFormatKEY(m_vRequireElementalStoneInfo, "text_key_ui_format_magnification_val", a_iRequireElementalStone);

        var lMissing = a_iRequireElementalStone - Account.GetResources(eHalcon);
        ResetFormatKEY(m_vLackUpgradeStone, "text_key_ui_lack_upgradestone", strName, lMissing);
        m_vLackUpgradeStone.Owner.SetActive(lMissing > 0);
        m_vGotoUpgradeStoneShopBtn.SetActive(lMissing > 0);
        m_vAdvancementBtn.Owner.SetActive(lMissing <= 0);
    }

    /// <summary>Asks whether to go to the shop for halcons.</summary>
    public void GotoUpgradeStoneShop() =>
        SmithyTexts.Ask(
            Localization.Get("text_key_ui_ask_goto_shop_by_stone"),
            CreateEventDelegate(KQ_UIBase.a_vCurrentUI, nameof(KQ_UIBase.OpenShopUpgradeStone))
        );

    /// <summary>Called when the service has upgraded the item. Plays the animation that leads to the result.</summary>
    public void OnItemAdvancementStart()
    {
        m_vAdvancementBtn.Owner.SetActive(false);
        OnItemAdvancementFinished();
        MoveAdvancementItem();
    }

    public void OnItemAdvancementFinished() => SetResultPopup();

    /// <summary>Lets the halcon fly to the item.</summary>
    public void MoveAdvancementItem()
    {
        var vStone = m_vRequireElementalStoneIMGInfo.Owner;
        vStone.Get<MoveTween>()!.To = vStone.Parent!.ToLocal(m_vItemUI.m_vItemUI.Owner.Position);
        ItemHeading.PlayTweens(vStone);
    }

    /// <summary>Fills the result window, which opens when the animation has ended.</summary>
    private void SetResultPopup() =>
        KQ_InventoryUI.Current?.OnItemResultPopup(
            m_vBeforeForResult,
            a_vItem,
            bMixCheck: true,
            KQ_InventoryUI.KQ_PopupDetailType.result
        );
}
