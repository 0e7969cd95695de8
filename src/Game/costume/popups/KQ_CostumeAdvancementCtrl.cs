namespace Orvane.Game;

/// <summary>
/// Popup that upgrades a costume of the highest level to the next grade. This costs gold, and halcons of its element.
/// </summary>
public class KQ_CostumeAdvancementCtrl : CostumeUpgradeCtrl
{
    [AssetName(typeof(SceneObject))]
    public const string Template = KQ_Constant.m_strCostumeAdvencementPopupUI;

    [Needed]
    public Sprite m_vCostMaterialIcon = null!;

    [Needed]
    public Label m_vCostMaterialName = null!;

    [Needed]
    public Label m_vCostMaterialValue = null!;

    [Needed]
    public PriceButton m_vCostValue = null!;

    /// <summary>Animation after the upgrade. It must call <see cref="OnFinishEffect"/> when it ends.</summary>
    [Needed]
    public TweenPlayer m_vPlayTween = null!;

    /// <param name="vCloseDelegate">
    /// Runs when the popup closes. Its first argument becomes true if the costume was upgraded.
    /// </param>
    public void ResetCTRL(KQ_CostumeItem vITEM, Callback? vCloseDelegate)
    {
        m_vITEM = vITEM;
        m_vCloseDelegate = vCloseDelegate;
        CalcTargetITEM(vITEM.a_eGrade + 1, iLevel: 1);
        ResetCostumeStatView(vITEM, m_vTargetITEM);
        ResetCostView();
    }

    /// <summary>Called by the button.</summary>
    public void OnAdvancement()
    {
        var onUpgraded = CreateEventDelegate(this, nameof(AdvancementResponse));
        CostumeScreen.SendCostumeCall(CostumeScreen.a_vAccountCtrl.DoAPI_COSTUME_ADVANCE(m_vITEM.a_lGUID, onUpgraded));
    }

    public void OnFinishEffect()
    {
        EnableINPUT(true);
        CloseWithResult(bAdvanced: true);
    }

    public void OnExit() => CloseWithResult(bAdvanced: false);

    /// <summary>
    /// Shows the price: gold, and halcons (stones of an element). The number of halcons is red if the player has too
    /// few.
    /// </summary>
    private void ResetCostView()
    {
        m_vCostValue.Show(m_vITEM.AdvancementGold);
        var hasElement = m_vITEM.a_eElementType < KQ_ElementType.Count;
        if (!hasElement || m_vITEM.GradeRow is not { } vGrade)
            return;

        var eHalcon = m_vITEM.NeededHalcon;
        var iNeededHalcons = vGrade.a_iGradeupItem;
        var hasEnough = CostumeScreen.a_vAccountCtrl.GetResources(eHalcon) >= iNeededHalcons;
        m_vCostMaterialIcon.SpriteName = KQ_ResourceData.GetIconKeyData(eHalcon);
        ResetFormatKEY(m_vCostMaterialName, KQ_ResourceData.GetData(eHalcon)?.a_strNameKey);
        ResetFormatKEY(m_vCostMaterialValue, "text_key_ui_format_magnification_val", iNeededHalcons);
        m_vCostMaterialValue.Colour = Theme.Colours[hasEnough ? "text1" : "danger"];
    }

    /// <summary>Called when the service has upgraded the costume.</summary>
    private void AdvancementResponse()
    {
        EnableINPUT(false);
        ResetResources();
        Sounds.Play("ui_forge_good");
        m_vPlayTween.PlayForward();
    }

    private void CloseWithResult(bool bAdvanced)
    {
        m_vCloseDelegate?.SetValue(0, bAdvanced);
        ExecDelegate(m_vCloseDelegate);
    }
}
