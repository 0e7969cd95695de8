namespace Orvane.Game;

// Popups about ancient sets that other screens open, too.
public partial class KQ_UIBase
{
    protected KQ_AncientForcePopupCtrl? m_vAncientForcePopupCTRL;
    protected KQ_AncientTributeSelectorCtrl? m_vAncientTributeSelectorCtrl;

    public KQ_AncientForcePopupCtrl? a_vAncientForcePopupCTRL
    {
        get => m_vAncientForcePopupCTRL.OrNull();
        set => m_vAncientForcePopupCTRL = value;
    }

    /// <summary>
    /// Lets the player select an ancient set, and then opens a screen. If the hero has selected a set already, the
    /// screen opens at once.
    /// </summary>
    /// <param name="vLoader">Knows which screen to open.</param>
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

    /// <summary>
    /// Lets the player choose which tributes to buy. Returns false, and keeps an open popup, if the goods are something
    /// else.
    /// </summary>
    public bool OpenAncientTributeSelector(int iShopID)
    {
        if (FindGoods(iShopID, KQ_ShopGoodsType.tribute_choice) is not { } vGoods)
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
