using Orvane.Service;

namespace Orvane.Scenarios;

public partial class Player
{
    public KQ_ShopUI Shop => InGame(() => (KQ_ShopUI)KQ_UIBase.a_vCurrentUI!);

    /// <summary>Id of the package whose page is visible.</summary>
    public int PackageShown =>
        InGame(() =>
            Shop
                .m_vPackageStrip.m_vPages.Items[Shop.m_vPackageStrip.m_vScroll.Page]
                .Get<KQ_ShopItemCtrl>()!
                .a_vShopItem!.a_vShopData.a_iID
        );

    /// <summary>Waits until the shop has opened, and closes the advertisement if there is one.</summary>
    public Player WaitForShop()
    {
        WaitForScene(KQ_Constant.m_strSceneShop);
        WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_ShopUI { IsOpen: true }, FramesToAScene);
        Wait(0.5f);
        if (Shop.a_vADScreenCTRL != null)
            PressEscape();
        Wait(0.3f);
        return this;
    }

    public void TapShopTab(string tab)
    {
        WaitAndTap(tab + "Tab");
        Wait(0.5f);
    }

    /// <summary>Returns the card of a shop item on the open tab.</summary>
    public SceneObject ShopCard(int id) =>
        Shop.a_vShopItemList.Single(card => card.a_vShopItem!.a_vShopData.a_iID == id).Owner;
}

public sealed partial class Scenario
{
    /// <summary>Starts a veteran player in the shop, with exactly the given resources.</summary>
    public Player StartInShop(params (KQ_ResourceType Type, long Amount)[] wealth) =>
        StartHero(KQ_ResMGR.CharacterScene, level: 30, prepare: (_, ledger) => SetAmounts(ledger, wealth))
            .GoTo(KQ_Constant.m_strSceneShop)
            .WaitForShop();

    public static void SetAmounts(Ledger ledger, params (KQ_ResourceType Type, long Amount)[] wealth)
    {
        foreach (var (type, amount) in wealth)
        {
            ledger.Charge(type, ledger.AmountOf(type));
            ledger.Grant(type, amount);
        }
    }
}
