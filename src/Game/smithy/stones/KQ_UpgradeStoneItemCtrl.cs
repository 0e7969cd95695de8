namespace Orvane.Game;

/// <summary>One element's choice in the stone selector.</summary>
public class KQ_UpgradeStoneItemCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/UI/Common/ui_item_upgradestone";

    [Needed]
    public Sprite m_vICON = null!;

    [Needed]
    public Label m_vPurchaseQuantity = null!;

    [Needed]
    public Label m_vPurchaseBonusQuantity = null!;

    [Needed]
    public SceneObject m_vSelectMark = null!;

    private Callback? m_vOnClickResponse;

    [NotContent]
    public int a_iIndex { get; private set; } = -1;

    [NotContent]
    public KQ_ShopData? a_vShopDATA { get; private set; }

    public SceneObject a_vMark => m_vSelectMark;

    public void ResetCTRL(KQ_ShopData? vDATA, int iIndex, Callback? vOnClickResponse)
    {
        if (vDATA == null || vOnClickResponse == null)
        {
            Owner.Destroy();
            return;
        }

        (a_vShopDATA, a_iIndex, m_vOnClickResponse) = (vDATA, iIndex, vOnClickResponse);
        m_vICON.SpriteName = vDATA.a_strIcon;
        ResetFormatKEY(m_vPurchaseQuantity, vDATA.a_strName, vDATA.a_iCount);
        m_vPurchaseBonusQuantity.Text =
            vDATA.a_iBonusCount < 1 ? "" : Localization.Format(vDATA.a_strContents, vDATA.a_iBonusCount);
    }

    public void OnSelectStone() => ExecDelegate(m_vOnClickResponse);
}
