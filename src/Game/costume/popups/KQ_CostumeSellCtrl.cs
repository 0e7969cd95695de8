namespace Orvane.Game;

/// <summary>The bar of the sell mode. The screen keeps the ticks and does the selling.</summary>
public class KQ_CostumeSellCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string Template = KQ_Constant.m_strCostumeSellPopupUI;

    [Needed]
    public Label m_vSelectCountLabel = null!,
        m_vTotalPriceLabel = null!;

    [Needed]
    public Button m_vSellBTN = null!;

    private Callback? m_vSellDelegate,
        m_vCloseDelegate;

    public void ResetCTRL(Callback? vSellDelegate, [CallbackArguments(typeof(SceneObject))] Callback? vCloseDelegate)
    {
        if (vSellDelegate != null && vCloseDelegate != null)
            (m_vSellDelegate, m_vCloseDelegate) = (vSellDelegate, vCloseDelegate);
    }

    public void UpdateInfo(KQ_CostumeItem[]? vCostumes)
    {
        ResetWealth(m_vSelectCountLabel, vCostumes?.Length ?? 0);
        ResetWealth(m_vTotalPriceLabel, vCostumes?.Sum(vOne => vOne.a_Price) ?? 0);
        m_vSellBTN.Usable = vCostumes?.Length > 0;
    }

    public void DoSell() => ExecDelegate(m_vSellDelegate);

    public void DoCancelSell()
    {
        m_vCloseDelegate?.SetValue(0, Owner);
        ExecDelegate(m_vCloseDelegate);
    }
}
