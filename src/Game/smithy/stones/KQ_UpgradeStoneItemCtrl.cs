namespace Orvane.Game;

/// <summary>Button for the halcons of one element, in the popup where the player chooses the element.</summary>
public class KQ_UpgradeStoneItemCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/UI/Common/ui_item_upgradestone";

    [Needed]
    public Sprite m_vICON = null!;

    [Needed]
    public Label m_vPurchaseQuantity = null!;

    /// <summary>Number of halcons that the player gets in addition. Empty if there are none.</summary>
    [Needed]
    public Label m_vPurchaseBonusQuantity = null!;

    /// <summary>Shown while these halcons are selected.</summary>
    [Needed]
    public SceneObject m_vSelectMark = null!;

    private Callback? m_vOnClickResponse;

    /// <summary>Index of this button in the popup.</summary>
    [NotContent]
    public int a_iIndex { get; private set; } = -1;

    [NotContent]
    public KQ_ShopData? a_vShopDATA { get; private set; }

    public SceneObject a_vMark => m_vSelectMark;

    /// <summary>Shows the goods. Removes the button if there are none.</summary>
    public void ResetCTRL(KQ_ShopData? vDATA, int iIndex, Callback? vOnClickResponse)
    {
        if (vDATA == null || vOnClickResponse == null)
        {
            Owner.Destroy();
            return;
        }

        a_vShopDATA = vDATA;
        a_iIndex = iIndex;
        m_vOnClickResponse = vOnClickResponse;
        m_vICON.SpriteName = vDATA.a_strIcon;
        ResetFormatKEY(m_vPurchaseQuantity, vDATA.a_strName, vDATA.a_iCount);

        var hasBonus = vDATA.a_iBonusCount > 0;
        m_vPurchaseBonusQuantity.Text = hasBonus ? Localization.Format(vDATA.a_strContents, vDATA.a_iBonusCount) : "";
    }

    /// <summary>Called when the player presses the button.</summary>
    public void OnSelectStone() => ExecDelegate(m_vOnClickResponse);
}
