namespace Orvane.Game;

/// <summary>
/// Base of the panels that need another item as material: for combining two items, and for transcending an item.
/// </summary>
public abstract class PairPanel : KQ_SimpleComp
{
    [Needed]
    public ItemHeading m_vItemUI = null!;

    /// <summary>Slot of the material.</summary>
    [Needed]
    public KQ_ItemCtrl m_vMatItemUI = null!;

    [Needed]
    public PriceButton m_vStartBtn = null!;

    /// <summary>Explains which material is needed. Hidden while one is selected.</summary>
    [Needed]
    public Label m_vMaterialMSG = null!;

    /// <summary>The item to improve.</summary>
    [NotContent]
    public KQ_GearItem? a_vItem { get; set; }

    /// <summary>
    /// The item that the player has clicked last. It is the material only while <see cref="a_bOnMatItem"/> is true.
    /// </summary>
    [NotContent]
    public KQ_GearItem? a_vMatItem { get; set; }

    /// <summary>True while a material is selected.</summary>
    [NotContent]
    public bool a_bOnMatItem { get; set; }

    [NotContent]
    public int a_iRequireGold { get; private set; }

    /// <summary>The selected material, or null.</summary>
    public KQ_GearItem? SelectedMaterial => a_bOnMatItem ? a_vMatItem : null;

    /// <summary>See <see cref="ISmithyPanel.GoldNeeded"/>.</summary>
    public int GoldNeeded => a_iRequireGold;

    /// <summary>Shows the item, the material and the price.</summary>
    public void ResetINFO()
    {
        if (a_vItem is not { a_vItemData: not null } vItem)
            return;

        // Without a material, the work cannot start. The button then shows 0, but the last price is kept.
        var hasMaterial = SelectedMaterial != null;
        if (hasMaterial)
            a_iRequireGold = GetPrice(vItem);

        m_vItemUI.Show(vItem);
        ItemHeading.Fill(m_vMatItemUI, SelectedMaterial);
        m_vMaterialMSG.Owner.SetActive(!hasMaterial);
        m_vStartBtn.Owner.SetActive(true);
        m_vStartBtn.Show(hasMaterial ? a_iRequireGold : 0, hasMaterial);
        ShowExplanation(vItem);
    }

    /// <summary>Selects an item as material, or deselects it.</summary>
    public void SetMaterial(KQ_GearItem vItem, bool isSelected)
    {
        a_vMatItem = vItem;
        a_bOnMatItem = isSelected;
    }

    /// <summary>Deselects the material.</summary>
    public void CloseOnClear()
    {
        a_bOnMatItem = false;
        a_vMatItem = null;
    }

    /// <summary>Returns the price of the work in gold.</summary>
    protected abstract int GetPrice(KQ_GearItem vTarget);

    /// <summary>Tells which material is needed, and what the result would be.</summary>
    protected abstract void ShowExplanation(KQ_GearItem vTarget);
}

/// <summary>
/// Panel that combines two items into a new one of the next grade. Two items of the highest grade make a new one of the
/// grade below.
/// </summary>
public class KQ_MixItemCtrl : PairPanel, ISmithyPanel
{
    /// <summary>The chance in percent if a combination cannot fail.</summary>
    private const float CertainRate = 100;

    /// <summary>
    /// True in the version of the game in which a combination can fail. The panel then shows the chance, and the player
    /// can pay odin to be safe.
    /// </summary>
    public bool isGLOBAL;

    /// <summary>Objects that are hidden in the version of the game in which a combination can fail.</summary>
    public SceneObject[] m_vDisableWhenGlobalOBJs = [];

    /// <summary>
    /// Objects that are only shown in the version of the game in which a combination can fail: [0] the chance, [1] the
    /// option to be safe. Items of the highest grade do not have this option.
    /// </summary>
    public SceneObject[] m_vEnableWhenGlobalOBJs = [];

    /// <summary>Slot of the first item. Both slots move together when the work begins.</summary>
    [Needed]
    public KQ_ItemCtrl m_vLeftMatItem = null!;

    /// <summary>Slot of the second item.</summary>
    [Needed]
    public SceneObject m_vRightMatItem = null!;

    /// <summary>Describes the new item.</summary>
    [Needed]
    public Label m_vItemResultGrade = null!;

    [Needed]
    public LocalizedLabel m_vButtonText = null!;
    public KQ_MixItemResultCtrl? m_vMixResultCtrl;

    /// <summary>Colours of the chance: [0] normally, [1] if the player pays to be safe.</summary>
    [Needed]
    public Colour[] m_vRateColors = [];

    [Needed]
    public Label m_vMixRateByGradeLabel = null!;

    /// <summary>Odin that it costs to be safe.</summary>
    [Needed]
    public Label m_vSafeMixCost = null!;

    [Needed]
    public SceneObject m_vSafeMixOption = null!;

    /// <summary>Checkbox for being safe.</summary>
    [Needed]
    public Button m_vUseSafeMark = null!;

    // True if two items of the highest grade are combined.
    private bool m_isCombine;

    /// <summary>Serial number of the item that was made last, or 0.</summary>
    public static long a_lResultNewSerialNo
    {
        get => Client.State<LastMix>().Serial;
        set => Client.State<LastMix>().Serial = value;
    }

    /// <summary>True if the last combination has succeeded.</summary>
    public static bool a_IsSuccess
    {
        get => Client.State<LastMix>().Succeeded;
        set => Client.State<LastMix>().Succeeded = value;
    }

    /// <summary>True if the player pays to be safe.</summary>
    public bool isSafeMix => m_vUseSafeMark.Chosen;

    void ISmithyPanel.PlayResult() => OnItemMixStart();

    /// <summary>Shows the parts that belong to the version of the game, and moves the slots back.</summary>
    public void ResetUI()
    {
        foreach (var vObject in m_vDisableWhenGlobalOBJs)
            vObject.SetActive(!isGLOBAL);

        foreach (var vObject in m_vEnableWhenGlobalOBJs)
            vObject.SetActive(isGLOBAL);

        ItemHeading.ResetTweens(m_vLeftMatItem.Owner);
        if (m_isCombine)
            m_vEnableWhenGlobalOBJs.ElementAtOrDefault(1)?.SetActive(false);
    }

    /// <summary>Called when the player presses the checkbox for being safe.</summary>
    public void OnCheckSafeMix()
    {
        m_vUseSafeMark.Chosen = !m_vUseSafeMark.Chosen;
        ResetUseSafeCost();
    }

    /// <summary>Shows the chance of success, and what it costs to be sure of it.</summary>
    public void ResetUseSafeCost()
    {
        if ((a_vItem ?? a_vMatItem) is not { } vItem)
            return;

        var vGrade = Smithing.GetGradeRow(vItem);
        ResetWealth(m_vSafeMixCost, isSafeMix ? vGrade.a_iSafeMixCost : 0);
        ResetMixRate(vGrade.a_fMixRate);
    }

    /// <summary>Called when the service has made the new item. Lets the slots move together.</summary>
    public void OnItemMixStart()
    {
        m_vStartBtn.Owner.SetActive(false);
        MoveMatItem();
    }

    public void MoveMatItem()
    {
        ItemHeading.PlayTweens(m_vLeftMatItem.Owner);
        ItemHeading.PlayTweens(m_vRightMatItem);
    }

    /// <summary>Called when the animation has ended. Shows the new item.</summary>
    public void OnItemMixFinished()
    {
        a_bOnMatItem = false;
        SetResultPopup();
        m_vStartBtn.Owner.SetActive(true);
    }

    protected override int GetPrice(KQ_GearItem vTarget) => Smithing.GetMixPrice(vTarget);

    /// <summary>
    /// Tells which item is needed to combine it with the target, what they would make, and with which chance.
    /// </summary>
    protected override void ShowExplanation(KQ_GearItem vTarget)
    {
        // The player sees two names for this work: two items are "mixed" into one of the next grade, but two items of
        // the highest grade are "combined" into one of the grade below.
        m_isCombine = vTarget.a_eGrade == KQ_ItemGradeType.imperishability;
        ItemHeading.Fill(m_vLeftMatItem, vTarget);
        ResetLocalizeKEY(m_vButtonText, KQ_DetailinfoCtrl.GetCombineTextKey(vTarget));

        var strPart = SmithyTexts.GetPartName(vTarget);
        var strMaterialKEY = m_isCombine ? "text_key_ui_explain_material_combine" : "text_key_ui_explain_material_mix";
        ResetFormatKEY(m_vMaterialMSG, strMaterialKEY, SmithyTexts.GetGradeName(vTarget.a_eGrade), strPart);

        var eNewGrade = Smithing.GetMixedGrade(vTarget.a_eGrade);
        var strResultKEY = m_isCombine ? "text_key_item_result_mixture" : "text_key_item_result_synthesis";
        ResetFormatKEY(m_vItemResultGrade, strResultKEY, SmithyTexts.GetGradeName(eNewGrade), strPart);

        // Shows the chance of success, and what it costs to be sure of it.
        ResetUseSafeCost();
    }

    /// <summary>
    /// Shows the chance in its colour. The option to be safe is hidden if the combination cannot fail.
    /// </summary>
    private void ResetMixRate(float fRate)
    {
        m_vSafeMixOption.SetActive(fRate < CertainRate);

        var (r, g, b, a) = m_vRateColors[isSafeMix ? 1 : 0];
        var strColour = $"{(int)(r * 255):X2}{(int)(g * 255):X2}{(int)(b * 255):X2}{(int)(a * 255):X2}";
        ResetFormatKEY(m_vMixRateByGradeLabel, "text_key_ui_item_mix_rate", strColour, isSafeMix ? CertainRate : fRate);
    }

    /// <summary>Shows the new item. If there is none, the panel closes.</summary>
    private void SetResultPopup()
    {
        if (Account.GetItem(a_lResultNewSerialNo) is KQ_GearItem vItem && m_vMixResultCtrl.Exists())
            m_vMixResultCtrl.ResetITEM(vItem, m_isCombine);
        else
            KQ_InventoryUI.Current?.OnCloseMixResultPopup();
    }

    /// <summary>The result of the last combination.</summary>
    private sealed class LastMix
    {
        public long Serial;
        public bool Succeeded = true;
    }
}
