namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_AncientForcePopupCtrl? m_vAncientForcePopupCTRL;
    protected KQ_AncientTributeSelectorCtrl? m_vAncientTributeSelectorCtrl;

    public KQ_AncientForcePopupCtrl? a_vAncientForcePopupCTRL
    {
        get => m_vAncientForcePopupCTRL.OrNull();
        set => m_vAncientForcePopupCTRL = value;
    }

    /// <summary>A character who has chosen an ancient force goes straight on to the loader's scene.</summary>
    public void OpenAncientForcePopup(KQ_SceneLoader? vLoader)
    {
        CloseAncientForcePopup();
        if (Account.GetCharacterDB()?.a_vAncientForce != null)
        {
            vLoader.OrNull()?.LoadScene();
            return;
        }

        m_vAncientForcePopupCTRL = AddPopup<KQ_AncientForcePopupCtrl>(KQ_Constant.m_strAncientForcePopupUI);
        m_vAncientForcePopupCTRL.OrNull()?.ResetCTRL(vLoader);
    }

    public void CloseAncientForcePopup() => ClosePopup(ref m_vAncientForcePopupCTRL);

    /// <summary>True when it is shown. Goods of another kind leave an open selector as it is.</summary>
    public bool OpenAncientTributeSelector(int iShopID)
    {
        if (GoodsOfKind(iShopID, KQ_ShopGoodsType.tribute_choice) is not { } vGoods)
            return false;

        CloseAncientTributeSelector();
        m_vAncientTributeSelectorCtrl = AddPopup<KQ_AncientTributeSelectorCtrl>(
            KQ_Constant.m_strAncientTributeSelector
        );
        m_vAncientTributeSelectorCtrl.OrNull()?.ResetCTRL(iShopID, vGoods.a_eTabType);
        return m_vAncientTributeSelectorCtrl.Exists();
    }

    public void CloseAncientTributeSelector() => ClosePopup(ref m_vAncientTributeSelectorCtrl);
}
