namespace Orvane.Game;

/// <summary>Takes a costume of the top level to the next grade, for gold and stones of its element.</summary>
public class KQ_CostumeAdvancementCtrl : CostumeUpgradeCtrl
{
    [AssetName(typeof(SceneObject))]
    public const string Template = KQ_Constant.m_strCostumeAdvencementPopupUI;

    [Needed]
    public Sprite m_vCostMaterialIcon = null!;

    [Needed]
    public Label m_vCostMaterialName = null!,
        m_vCostMaterialValue = null!;

    [Needed]
    public PriceButton m_vCostValue = null!;

    /// <summary>Its end must run <see cref="OnFinishEffect"/>.</summary>
    [Needed]
    public TweenPlayer m_vPlayTween = null!;

    public void ResetCTRL(KQ_CostumeItem vITEM, Callback? vCloseDelegate)
    {
        (m_vITEM, m_vCloseDelegate) = (vITEM, vCloseDelegate);
        CalcTargetITEM(vITEM.a_eGrade + 1, 1);
        ResetCostumeStatView(vITEM, m_vTargetITEM);
        ResetCostView();
    }

    public void OnAdvancement() =>
        CostumeScreen.Send(
            CostumeScreen.a_vAccountCtrl.DoAPI_COSTUME_ADVANCE(
                m_vITEM.a_lGUID,
                CreateEventDelegate(this, nameof(AdvancementResponse))
            )
        );

    public void OnFinishEffect()
    {
        EnableINPUT(true);
        Report(true);
    }

    public void OnExit() => Report(false);

    private void ResetCostView()
    {
        m_vCostValue.Show(m_vITEM.AdvancementGold);
        if (m_vITEM.a_eElementType >= KQ_ElementType.Count || m_vITEM.GradeRow?.a_iGradeupItem is not { } iStones)
            return;

        m_vCostMaterialIcon.SpriteName = KQ_ResourceData.GetIconKeyData(m_vITEM.ElementStone);
        ResetFormatKEY(m_vCostMaterialName, KQ_ResourceData.GetData(m_vITEM.ElementStone)?.a_strNameKey);
        ResetFormatKEY(m_vCostMaterialValue, "text_key_ui_format_magnification_val", iStones);
        m_vCostMaterialValue.Colour = Theme.Colours[
            CostumeScreen.a_vAccountCtrl.GetResources(m_vITEM.ElementStone) < iStones ? "danger" : "text1"
        ];
    }

    private void AdvancementResponse()
    {
        EnableINPUT(false);
        ResetResources();
        Sounds.Play("ui_forge_good");
        m_vPlayTween.PlayForward();
    }

    private void Report(bool bAdvanced)
    {
        m_vCloseDelegate?.SetValue(0, bAdvanced);
        ExecDelegate(m_vCloseDelegate);
    }
}
