namespace Orvane.Game;

// Opens the shop at its tabs, and advertisements.
public partial class KQ_UIBase
{
    protected KQ_MysteryBoxCtrl? m_vMysteryBoxCTRL;
    protected KQ_ADScreenCtrl? m_vADScreenCTRL;

    public KQ_MysteryBoxCtrl? a_vMysteryBoxCTRL
    {
        get => m_vMysteryBoxCTRL.OrNull();
        set => m_vMysteryBoxCTRL = value;
    }

    public KQ_ADScreenCtrl? a_vADScreenCTRL
    {
        get => m_vADScreenCTRL.OrNull();
        set => m_vADScreenCTRL = value;
    }

    public virtual void OpenShopGear() => OpenShop(KQ_ShopTabType.gear);

    public virtual void OpenShopUpgradeStone() => OpenShop(KQ_ShopTabType.upgrade_stone);

    public virtual void OpenShopOdin() => OpenShop(KQ_ShopTabType.jewel);

    public virtual void OpenShopLife() => OpenShop(KQ_ShopTabType.advpoint);

    public virtual void OpenShopSuppress() => OpenShopLife();

    /// <summary>Opens the shop at the package that a banner advertises.</summary>
    public virtual void OpenShopPackage(KQ_ShopBannerCtrl vBanner)
    {
        KQ_ShopMGR.a_inst.a_iShopPakegeIndex = vBanner.a_iBannerIndex;
        OpenShop(KQ_ShopTabType.package);
    }

    /// <summary>Opens a popup with advertisements. It closes at once if none of them can be shown.</summary>
    public void CreatePackagePopup(List<KQ_ADScreenItemDATA> vITEMs)
    {
        ClosePopup(ref m_vADScreenCTRL);
        m_vADScreenCTRL = AddPopup<KQ_ADScreenCtrl>(KQ_Constant.m_strADScreenPopup);
        if (m_vADScreenCTRL.Exists())
        {
            m_vADScreenCTRL.CreateADItem(vITEMs);
            m_vADScreenCTRL.AddPackagePoint();
        }
    }

    private static void OpenShop(KQ_ShopTabType eTab)
    {
        KQ_ShopMGR.a_inst.a_eShopCallTabType = eTab;
        KQ_ResMGR.a_inst.LoadScene("ui_scene_shop");
    }

    /// <summary>
    /// Returns an entry of the shop, or null if there is none with this id or it sells something else.
    /// </summary>
    private static KQ_ShopData? FindGoods(int iShopID, KQ_ShopGoodsType eKind)
    {
        var vGoods = iShopID > 0 ? KQ_ShopMGR.a_inst.GetShopData(iShopID) : null;
        return vGoods?.a_eGoodsType == eKind ? vGoods : null;
    }
}
