namespace Orvane.Game;

// The buttons that lead to a menu scene. Each first sets what that scene reads when it opens.
public partial class KQ_UIBase
{
    public virtual void OpenInventory() => KQ_ResMGR.a_inst.LoadScene("ui_scene_inventory");

    public virtual void OpenShopGear() => OpenShop(KQ_ShopTabType.gear);

    public virtual void OpenShopUpgradeStone() => OpenShop(KQ_ShopTabType.upgrade_stone);

    public virtual void OpenShopOdin() => OpenShop(KQ_ShopTabType.jewel);

    public virtual void OpenShopLife() => OpenShop(KQ_ShopTabType.advpoint);

    public virtual void OpenShopSuppress() => OpenShop(KQ_ShopTabType.suppboost);

    public virtual void OpenShopPackage(KQ_ShopBannerCtrl vBanner)
    {
        KQ_ShopMGR.a_inst.a_iShopPakegeIndex = vBanner.a_iBannerIndex;
        OpenShop(KQ_ShopTabType.package);
    }

    public virtual void OpenGuild() => KQ_ResMGR.a_inst.LoadScene("ui_scene_guild");

    public virtual void GotoCostumeShop() => KQ_ResMGR.a_inst.LoadScene("ui_scene_costume");

    /// <summary>Only a territory war leads back to the guild screen; after any other stage the player is in town.</summary>
    public virtual void OpenGuildTerritory(KQ_StageType eType)
    {
        KQ_GuildChartDataMgr.m_eShowInnerFrame = KQ_GuildInnerFrameKind.Battle;
        KQ_ResMGR.a_inst.LoadScene(eType == KQ_StageType.territory ? "ui_scene_guild" : "ui_castle_town01");
    }

    public void GoToTown() => KQ_ResMGR.a_inst.LoadScene("ui_castle_town01");

    /// <summary>The button's index is the kind of item book to open.</summary>
    public void OnClickInsertItemAtlas(KQ_SceneLoader? vLoader, KQ_IndexCtrl? vIndex)
    {
        if (vLoader.Exists() && vIndex.Exists())
        {
            KQ_ItemAtlasUI.a_eAtlasType = (KQ_AtlasType)vIndex.a_iIndex;
            vLoader.LoadScene();
        }
    }

    private static void OpenShop(KQ_ShopTabType eTab)
    {
        KQ_ShopMGR.a_inst.a_eShopCallTabType = eTab;
        KQ_ResMGR.a_inst.LoadScene("ui_scene_shop");
    }
}
