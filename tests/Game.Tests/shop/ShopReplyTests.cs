using static Orvane.Game.KQ_WebDownloadType;
using static Orvane.Game.Tests.AccountClient;

namespace Orvane.Game.Tests;

/// <summary>Tests shop replies that the local service never sends.</summary>
public sealed class ShopReplyTests : IDisposable
{
    private const int FirstProduct = 1;

    private readonly AccountClient client = new();

    public ShopReplyTests()
    {
        // The account has bought the second product today. The third one is disabled.
        Shop.LoadShopData(
            Table($"ID={FirstProduct}, TabIndex=5, GoodsType=3, Enable=1; ID=2, TabIndex=6, Enable=1; ID=3, TabIndex=6")
        );
        Shop.LoadShopInst(Table("ID=2, DailyBuyCount=1"));
    }

    private static KQ_ShopMGR Shop => KQ_ShopMGR.a_inst;

    private static KQ_UIBase Screen => KQ_UIBase.a_vCurrentUI!;

    public void Dispose() => client.Dispose();

    [Fact]
    public void After_a_purchase_reply_without_a_result_the_player_can_try_again()
    {
        // The first reply is empty. The second one brings the gold boosts, which have the type 201.
        client.PlanReply(KQ_API.kq_shop_purchase, Reply());
        client.PlanReply(KQ_API.kq_shop_purchase, Reply("Result=0", "Type=201, Count=5"));

        var purchase = client.StartCoroutine(client.Account.DoAPI_SHOP_PURCHASE(FirstProduct, OnFinish: null));
        client.TapButton("text_key_ui_popup_retry");
        client.WaitForEndOf(purchase);

        Assert.Equal(5, client.Account.GetResources(KQ_ResourceType.gold_boost));
    }

    [Fact]
    public void A_new_purchase_clears_the_rewards_of_an_earlier_one()
    {
        // An earlier purchase has brought an item and a random resource. The new one only brings boosts.
        Shop.a_vPurchaseGearGUID.Add(7);
        Shop.a_vRandResourceItem.Add(new KQ_RandomResourceItem());
        client.PlanReply(KQ_API.kq_shop_purchase, Reply("Result=0", "Type=201, Count=5"));

        client.WaitForEndOf(client.StartCoroutine(client.Account.DoAPI_SHOP_PURCHASE(FirstProduct, OnFinish: null)));

        Assert.Empty(Shop.a_vPurchaseGearGUID);
        Assert.Empty(Shop.a_vRandResourceItem);
    }

    [Fact]
    public void A_purchase_of_ten_items_needs_ten_free_bag_slots()
    {
        const int productWithTenItems = 4;
        Shop.LoadShopData(Table($"ID={productWithTenItems}, TabIndex=1, GoodsType=0, Count=10, Enable=1"));

        // The hero has only nine free slots.
        var hero = client.Account.GetCharacterDB()!;
        hero.a_iInvenCountMAX = hero.a_vITEMs.Count + 9;

        client.WaitForEndOf(
            client.StartCoroutine(client.Account.DoAPI_SHOP_PURCHASE(productWithTenItems, OnFinish: null))
        );

        client.WaitForMessageBox("text_key_error_inven_full");

        // The game has not even asked the service.
        Assert.Empty(client.Requests);
    }

    [Fact]
    public void Some_web_pages_are_only_for_VIP_players()
    {
        var replyWithVipPage = Table($"Type={(int)vip_url}");

        Shop.LoadButtonImgData(replyWithVipPage);
        Assert.Empty(Shop.a_vVipURL);

        client.Account.a_bVIP = true;
        Shop.LoadButtonImgData(replyWithVipPage);
        Assert.Single(Shop.a_vVipURL);
    }

    [Fact]
    public void The_first_placeholder_in_the_address_of_a_web_page_becomes_the_account_number()
    {
        // All other braces are part of the address.
        const string address = "https://a.example/{0}/{1}{";

        Shop.LoadButtonImgData(Table($"Type={(int)normal_url}, Label={address}"));

        string expectedAddress = address.Replace("{0}", $"{AccountNumber}");
        Assert.Equal(expectedAddress, Assert.Single(Shop.a_vNormalURL).a_strLabelKey);
    }

    /// <summary>The texts replace texts of the game, which needs them until there are newer ones.</summary>
    [Fact]
    public void A_later_reply_replaces_the_pictures_of_the_town_but_keeps_its_texts()
    {
        // The first reply names a file with texts, and a picture.
        Shop.LoadButtonImgData(Table($"Type={(int)localization}, FileName=texts; Type={(int)button_img}"));
        Assert.Single(Shop.a_vButtonImage);

        // This reply contains neither texts nor pictures.
        Shop.LoadButtonImgData(Table($"Type={(int)vip_url}"));

        Assert.Empty(Shop.a_vButtonImage);
        Assert.Equal("texts", Shop.a_vLocalization!.a_strFileName);
    }

    /// <summary>The link 1203 means package 12 and the third tab. The link 7 means only the seventh tab.</summary>
    [Fact]
    public void The_link_of_an_advertisement_contains_its_package_and_the_tab_on_which_it_appears()
    {
        // In the game, tabs are counted from 0.
        const KQ_ShopTabType thirdTab = (KQ_ShopTabType)2;
        const KQ_ShopTabType seventhTab = (KQ_ShopTabType)6;
        const int noPackage = 0;

        Shop.LoadBannerData(Table($"Type={(int)shop_popup}, Link=1203; Type={(int)shop_popup}, Link=7"));

        Assert.Equal(2, Shop.a_dicShopPopUpData.Count);
        Assert.Equal(12, Assert.Single(Shop.a_dicShopPopUpData[thirdTab]).a_iLinkIndex);
        Assert.Equal(noPackage, Assert.Single(Shop.a_dicShopPopUpData[seventhTab]).a_iLinkIndex);
    }

    [Fact]
    public void The_text_of_a_banner_keeps_its_placeholder()
    {
        // The game fills in only the placeholders of web addresses.
        Shop.LoadBannerData(Table("Link=9, Label={0}"));

        Assert.Equal("{0}", Assert.Single(Shop.a_vShopBannerData).a_strLabelKey);
    }

    /// <summary>For all pictures together, the game remembers only the version of the last download.</summary>
    [Fact]
    public void Shop_pictures_are_downloaded_if_their_version_is_higher_than_that_of_the_last_download()
    {
        // The last download had version 3, so both pictures are newer.
        Shop.SetWebDownVER(banner, 3);
        Shop.LoadBannerData(Table("FileName=a, Version=5, URL=http://b; FileName=b, Version=4, URL=http://b"));
        Assert.Equal(["a", "b"], LoadPicturesAndReturnDownloads());

        // The last download was picture "b" with version 4. So "a" with version 5 counts as newer, and is downloaded
        // again although it has not changed.
        Assert.Equal(4, Shop.GetWebDownVER(banner));
        Assert.Equal(["a"], LoadPicturesAndReturnDownloads());

        // Now the last download was "a", which has the highest version.
        Assert.Empty(LoadPicturesAndReturnDownloads());
    }

    [Fact]
    public void A_damaged_shop_picture_is_downloaded_again()
    {
        Shop.LoadBannerData(Table("FileName=a, Version=1, URL=http://b; FileName=b, Version=1, URL=http://b"));
        Assert.Equal(["a", "b"], LoadPicturesAndReturnDownloads());

        // The name of the file ends with the language.
        File.WriteAllText(Path.Combine(KQ_ResMGR.a_strShopBannerPath, "b_EN"), "damaged");

        Assert.Equal(["b"], LoadPicturesAndReturnDownloads());
    }

    /// <summary>The carousel shows advertisements for packages.</summary>
    [Fact]
    public void The_shop_carousel_does_not_open_if_none_of_its_packages_can_be_bought()
    {
        // The shop of these tests has both packages. The player cannot buy the first one again on the same day.
        const int packageBoughtToday = 2;
        const int disabledPackage = 3;
        List<KQ_ADScreenItemDATA> pages =
        [
            CreatePage(town_package, link: packageBoughtToday),
            CreatePage(shop_popup, link: disabledPackage),
        ];

        Screen.CreatePackagePopup(pages);
        client.Step();

        Assert.Null(Screen.a_vADScreenCTRL);

        // The game does not keep the unused pictures in memory.
        Assert.DoesNotContain(pages, page => page.a_vTexture.Exists());
    }

    /// <summary>The carousel shows advertisements. Only VIP players get those of the type "vip_url".</summary>
    [Fact]
    public void The_shop_carousel_of_a_VIP_player_begins_with_the_web_pages_for_VIPs()
    {
        Screen.CreatePackagePopup([
            CreatePage(town_popup),
            CreatePage(normal_url, label: "https://everybody.example/"),
            CreatePage(vip_url, label: "https://vip.example/"),
        ]);

        TapFirstPage();

        Assert.Equal(["https://vip.example/"], client.OpenedPages);
    }

    /// <summary>The addresses come from the service. Other addresses could start programs.</summary>
    [Theory]
    [InlineData("file:///bin/sh")]
    [InlineData("Pages/en/status.html")]
    public void The_shop_carousel_opens_only_web_addresses(string address)
    {
        Screen.CreatePackagePopup([CreatePage(vip_url, label: address)]);

        TapFirstPage();

        Assert.Empty(client.OpenedPages);
    }

    /// <summary>Taps the first page of the carousel, and confirms that the browser may open it.</summary>
    private void TapFirstPage()
    {
        client.Wait(0.5f);
        client.Tap("strip/scroll");
        client.TapButton("text_key_ui_ok");
        client.Wait(0.5f);
    }

    /// <summary>Loads the two pictures of the shop. Returns the names of those that were downloaded.</summary>
    private List<string> LoadPicturesAndReturnDownloads()
    {
        List<string> downloads = [];
        Web.Transport = (request, _) =>
        {
            // The name of a file ends with the language.
            string file = Path.GetFileName(request.Address);
            downloads.Add(file.Replace("_EN", ""));
            return Task.FromResult(BundleFile.Of(($"{file}.text", "")));
        };
        int loadedPictures = 0;
        client.Run(Shop.LoadRemoteFiles<TextAsset>(Shop.a_vShopBannerData, vWaitUI: null, (_, _) => loadedPictures++));
        Assert.Equal(2, loadedPictures);
        return downloads;
    }

    private static KQ_ADScreenItemDATA CreatePage(KQ_WebDownloadType kind, int link = 0, string label = "") =>
        new(
            new KQ_WebDownData
            {
                m_eType = kind,
                a_iLinkIndex = link,
                m_strLabelKey = label,
            },
            new Texture(1, 1, [default])
        );
}
