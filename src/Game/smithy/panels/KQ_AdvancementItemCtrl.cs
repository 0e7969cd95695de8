namespace Orvane.Game;

/// <summary>Raises an item of level 20 to the next grade, for gold and stones of its element.</summary>
public class KQ_AdvancementItemCtrl : KQ_SimpleComp, ISmithyPanel, ILiveView
{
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

    [Needed]
    public ChangeSheet m_vInfoTextSet = null!;

    [Needed]
    public PriceButton m_vAdvancementBtn = null!;

    [Needed]
    public SceneObject m_vGotoUpgradeStoneShopBtn = null!;

    /// <summary>The stone, which flies into the target.</summary>
    [Needed]
    public Sprite m_vRequireElementalStoneIMGInfo = null!;

    [Needed]
    public Label m_vRequireElementalStoneInfo = null!;

    [Needed]
    public Label m_vRequireElementalStoneNameInfo = null!;

    [Needed]
    public Label m_vLackUpgradeStone = null!;

    [Needed]
    public KQ_MineralInfoCtrl m_vMineralInfo = null!;

    private KQ_GearItem? m_vBefore;

    [NotContent]
    public KQ_GearItem? a_vItem { get; set; }

    [NotContent]
    public int a_iRequireGold { get; private set; }

    [NotContent]
    public int a_iRequireElementalStone { get; private set; }

    int ISmithyPanel.GoldNeeded => a_iRequireGold;

    int ISmithyPanel.StonesNeeded => a_iRequireElementalStone;

    public static KQ_ResourceType ElementTypeToResourceType(KQ_ElementType eElement) =>
        eElement < KQ_ElementType.Count ? KQ_ResourceType.fire_halcon + (int)eElement : KQ_ResourceType.count;

    public static string GetElementIMGName(KQ_ElementType eElement) =>
        StonePictures.ElementAtOrDefault((int)eElement) ?? "";

    void ISmithyPanel.Follow() => ResetINFO();

    void ISmithyPanel.PlayResult() => OnItemAdvancementStart();

    public void AddShownValues(ref StateHash hash) => hash.AddWealth();

    public void Redraw()
    {
        // Once the item has been advanced, the result still needs what it was before.
        if (a_vItem?.a_eGrade == m_vBefore?.a_eGrade)
            ResetINFO();
    }

    public void ResetINFO()
    {
        if (a_vItem is not { a_vItemData: not null } vTarget)
            return;

        m_vBefore = vTarget.Copy();
        var vPreview = vTarget.Copy(Smithing.Advance);
        m_vItemUI.Show(vTarget);
        m_vMineralInfo.ResetINFO();
        m_vInfoTextSet.Clear().AddGrade(vTarget, vPreview).AddLevel(vTarget, vPreview);
        m_vInfoTextSet.AddStats(vTarget, vPreview).AddOptions(vTarget, vPreview);
        (a_iRequireGold, a_iRequireElementalStone) = (
            Smithing.AdvancePrice(vTarget),
            Smithing.GradeOf(vTarget).a_iGradeupItem
        );
        m_vAdvancementBtn.Show(a_iRequireGold);

        var eElement = vTarget.GetElementType(false);
        var eStone = ElementTypeToResourceType(eElement);
        string strStone = Localization.Get(KQ_ResourceData.GetNameKeyData(eStone) ?? "text_key_ui_resource_halcon");
        long lLack = a_iRequireElementalStone - Account.GetResources(eStone);
        m_vRequireElementalStoneIMGInfo.SpriteName = GetElementIMGName(eElement);
        m_vRequireElementalStoneNameInfo.Text = strStone;
        ResetFormatKEY(m_vRequireElementalStoneInfo, "text_key_ui_format_magnification_val", a_iRequireElementalStone);
        ResetFormatKEY(m_vLackUpgradeStone, "text_key_ui_lack_upgradestone", strStone, lLack);
        m_vLackUpgradeStone.Owner.SetActive(lLack > 0);
        m_vGotoUpgradeStoneShopBtn.SetActive(lLack > 0);
        m_vAdvancementBtn.Owner.SetActive(lLack <= 0);
    }

    public void GotoUpgradeStoneShop() =>
        SmithyTexts.Ask(
            Localization.Get("text_key_ui_ask_goto_shop_by_stone"),
            CreateEventDelegate(KQ_UIBase.a_vCurrentUI, nameof(KQ_UIBase.OpenShopUpgradeStone))
        );

    public void OnItemAdvancementStart()
    {
        m_vAdvancementBtn.Owner.SetActive(false);
        OnItemAdvancementFinished();
        MoveAdvancementItem();
    }

    public void OnItemAdvancementFinished() => SetResultPopup();

    public void MoveAdvancementItem()
    {
        var vStone = m_vRequireElementalStoneIMGInfo.Owner;
        vStone.Get<MoveTween>()!.To = vStone.Parent!.ToLocal(m_vItemUI.m_vItemUI.Owner.Position);
        ItemHeading.Launch(vStone);
    }

    private void SetResultPopup() =>
        KQ_InventoryUI.Current?.OnItemResultPopup(m_vBefore, a_vItem, true, KQ_InventoryUI.KQ_PopupDetailType.result);
}
