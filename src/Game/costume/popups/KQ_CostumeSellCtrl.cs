namespace Orvane.Game;

/// <summary>
/// Bar at the bottom of the screen while the player selects costumes to sell them. It shows their number and price.
/// </summary>
public class KQ_CostumeSellCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string Template = KQ_Constant.m_strCostumeSellPopupUI;

    [Needed]
    public Label m_vSelectCountLabel = null!;

    [Needed]
    public Label m_vTotalPriceLabel = null!;

    [Needed]
    public Button m_vSellBTN = null!;

    private Callback? m_vSellDelegate;
    private Callback? m_vCloseDelegate;

    /// <param name="vSellDelegate">Sells the selected costumes.</param>
    /// <param name="vCloseDelegate">Runs when the player cancels. Gets the object of this bar.</param>
    public void ResetCTRL(Callback? vSellDelegate, [CallbackArguments(typeof(SceneObject))] Callback? vCloseDelegate)
    {
        if (vSellDelegate == null || vCloseDelegate == null)
            return;

        m_vSellDelegate = vSellDelegate;
        m_vCloseDelegate = vCloseDelegate;
    }

    /// <summary>Shows how many costumes are selected, and what the player gets for them.</summary>
    public void UpdateInfo(KQ_CostumeItem[]? vCostumes)
    {
        ResetWealth(m_vSelectCountLabel, vCostumes?.Length ?? 0);
        ResetWealth(m_vTotalPriceLabel, vCostumes?.Sum(vCostume => vCostume.a_Price) ?? 0);
        m_vSellBTN.Usable = vCostumes?.Length > 0;
    }

    public void DoSell() => ExecDelegate(m_vSellDelegate);

    public void DoCancelSell()
    {
        m_vCloseDelegate?.SetValue(0, Owner);
        ExecDelegate(m_vCloseDelegate);
    }
}
