namespace Orvane.Game;

/// <summary>A panel whose work uses up one other item.</summary>
public abstract class PairPanel : KQ_SimpleComp
{
    [Needed]
    public ItemHeading m_vItemUI = null!;

    [Needed]
    public KQ_ItemCtrl m_vMatItemUI = null!;

    [Needed]
    public PriceButton m_vStartBtn = null!;

    /// <summary>Says which material is wanted, while none is chosen.</summary>
    [Needed]
    public Label m_vMaterialMSG = null!;

    [NotContent]
    public KQ_GearItem? a_vItem { get; set; }

    [NotContent]
    public KQ_GearItem? a_vMatItem { get; set; }

    [NotContent]
    public bool a_bOnMatItem { get; set; }

    [NotContent]
    public int a_iRequireGold { get; private set; }

    /// <summary>The material that a start would use.</summary>
    public KQ_GearItem? Chosen => a_bOnMatItem ? a_vMatItem : null;

    public int GoldNeeded => a_iRequireGold;

    public void ResetINFO()
    {
        if (a_vItem is not { a_vItemData: not null } vTarget)
            return;

        a_iRequireGold = Chosen == null ? a_iRequireGold : PriceOf(vTarget);
        m_vItemUI.Show(vTarget);
        ItemHeading.Fill(m_vMatItemUI, Chosen);
        m_vMaterialMSG.Owner.SetActive(Chosen == null);
        m_vStartBtn.Owner.SetActive(true);
        m_vStartBtn.Show(Chosen == null ? 0 : a_iRequireGold, Chosen != null);
        Describe(vTarget);
    }

    public void CloseOnClear() => (a_bOnMatItem, a_vMatItem) = (false, null);

    protected abstract int PriceOf(KQ_GearItem vTarget);

    protected abstract void Describe(KQ_GearItem vTarget);
}

/// <summary>Mixes two items into a new one of the next grade.</summary>
public class KQ_MixItemCtrl : PairPanel, ISmithyPanel
{
    private const float Certain = 100;

    /// <summary>Whether the panel tells of the chance of a mix, and offers to insure it.</summary>
    public bool isGLOBAL;

    public SceneObject[] m_vDisableWhenGlobalOBJs = [];

    /// <summary>The rate, then the insurance, which a combination goes without.</summary>
    public SceneObject[] m_vEnableWhenGlobalOBJs = [];

    /// <summary>The two slots that slide together.</summary>
    [Needed]
    public KQ_ItemCtrl m_vLeftMatItem = null!;

    [Needed]
    public SceneObject m_vRightMatItem = null!;

    [Needed]
    public Label m_vItemResultGrade = null!;

    [Needed]
    public LocalizedLabel m_vButtonText = null!;
    public KQ_MixItemResultCtrl? m_vMixResultCtrl;

    /// <summary>Of the plain rate, and of the insured one.</summary>
    [Needed]
    public Colour[] m_vRateColors = [];

    [Needed]
    public Label m_vMixRateByGradeLabel = null!;

    [Needed]
    public Label m_vSafeMixCost = null!;

    [Needed]
    public SceneObject m_vSafeMixOption = null!;

    [Needed]
    public Button m_vUseSafeMark = null!;

    private bool m_isCombine;

    /// <summary>The serial of the item that the last mix gave; 0 before the first.</summary>
    public static long a_lResultNewSerialNo
    {
        get => Client.State<LastMix>().Serial;
        set => Client.State<LastMix>().Serial = value;
    }

    public static bool a_IsSuccess
    {
        get => Client.State<LastMix>().Succeeded;
        set => Client.State<LastMix>().Succeeded = value;
    }

    public bool isSafeMix => m_vUseSafeMark.Chosen;

    void ISmithyPanel.Follow() => ResetINFO();

    void ISmithyPanel.PlayResult() => OnItemMixStart();

    public void ResetUI()
    {
        Array.ForEach(m_vDisableWhenGlobalOBJs, vOBJ => vOBJ.SetActive(!isGLOBAL));
        Array.ForEach(m_vEnableWhenGlobalOBJs, vOBJ => vOBJ.SetActive(isGLOBAL));
        ItemHeading.Rewind(m_vLeftMatItem.Owner);
        if (m_isCombine)
            m_vEnableWhenGlobalOBJs.ElementAtOrDefault(1)?.SetActive(false);
    }

    public void OnCheckSafeMix()
    {
        m_vUseSafeMark.Chosen ^= true;
        ResetUseSafeCost();
    }

    public void ResetUseSafeCost()
    {
        if ((a_vItem ?? a_vMatItem) is not { } vItem)
            return;

        ResetWealth(m_vSafeMixCost, isSafeMix ? Smithing.GradeOf(vItem).a_iSafeMixCost : 0);
        ResetMixRate(Smithing.GradeOf(vItem).a_fMixRate);
    }

    public void OnItemMixStart()
    {
        m_vStartBtn.Owner.SetActive(false);
        MoveMatItem();
    }

    public void MoveMatItem()
    {
        ItemHeading.Launch(m_vLeftMatItem.Owner);
        ItemHeading.Launch(m_vRightMatItem);
    }

    public void OnItemMixFinished()
    {
        a_bOnMatItem = false;
        SetResultPopup();
        m_vStartBtn.Owner.SetActive(true);
    }

    protected override int PriceOf(KQ_GearItem vTarget) => Smithing.MixPrice(vTarget);

    protected override void Describe(KQ_GearItem vTarget)
    {
        m_isCombine = vTarget.a_eGrade == KQ_ItemGradeType.imperishability;
        ItemHeading.Fill(m_vLeftMatItem, vTarget);
        ResetLocalizeKEY(m_vButtonText, KQ_DetailinfoCtrl.MixKeyOf(vTarget));
        ResetFormatKEY(
            m_vMaterialMSG,
            m_isCombine ? "text_key_ui_explain_material_combine" : "text_key_ui_explain_material_mix",
            SmithyTexts.Grade(vTarget.a_eGrade),
            SmithyTexts.Part(vTarget)
        );
        ResetFormatKEY(
            m_vItemResultGrade,
            m_isCombine ? "text_key_item_result_mixture" : "text_key_item_result_synthesis",
            SmithyTexts.Grade(Smithing.MixedGrade(vTarget.a_eGrade)),
            SmithyTexts.Part(vTarget)
        );
        ResetUseSafeCost();
    }

    private void ResetMixRate(float fRate)
    {
        var (r, g, b, a) = m_vRateColors[isSafeMix ? 1 : 0];
        m_vSafeMixOption.SetActive(fRate < Certain);
        string strColour = $"{(int)(r * 255):X2}{(int)(g * 255):X2}{(int)(b * 255):X2}{(int)(a * 255):X2}";
        ResetFormatKEY(m_vMixRateByGradeLabel, "text_key_ui_item_mix_rate", strColour, isSafeMix ? Certain : fRate);
    }

    private void SetResultPopup()
    {
        if (Account.GetItem(a_lResultNewSerialNo) is KQ_GearItem vItem && m_vMixResultCtrl.Exists())
            m_vMixResultCtrl.ResetITEM(vItem, m_isCombine);
        else
            KQ_InventoryUI.Current?.OnCloseMixResultPopup();
    }

    private sealed class LastMix
    {
        public long Serial;
        public bool Succeeded = true;
    }
}
