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
        client.Plan(KQ_API.kq_shop_purchase, Reply());
        client.Plan(KQ_API.kq_shop_purchase, Reply("Result=0", "Type=201, Count=5"));

        var purchase = client.Begin(client.Account.DoAPI_SHOP_PURCHASE(FirstProduct, OnFinish: null));
        client.TapButton("text_key_ui_popup_retry");
        client.Finish(purchase);

        Assert.Equal(5, client.Account.GetResources(KQ_ResourceType.gold_boost));
    }

    [Fact]
    public void A_new_purchase_clears_the_rewards_of_an_earlier_one()
    {
        // An earlier purchase has brought an item and a random resource. The new one only brings boosts.
        Shop.a_vPurchaseGearGUID.Add(7);
        Shop.a_vRandResourceItem.Add(new KQ_RandomResourceItem());
        client.Plan(KQ_API.kq_shop_purchase, Reply("Result=0", "Type=201, Count=5"));

        client.Finish(client.Begin(client.Account.DoAPI_SHOP_PURCHASE(FirstProduct, OnFinish: null)));

        Assert.Empty(Shop.a_vPurchaseGearGUID);
        Assert.Empty(Shop.a_vRandResourceItem);
    }

    [Fact]
    public void A_ten_item_draw_needs_ten_free_bag_slots()
    {
        // The hero has only nine free places.
        var hero = client.Account.GetCharacterDB()!;
        hero.a_iInvenCountMAX = hero.a_vITEMs.Count + 9;
        // This product brings ten items at once.
        const int TenItems = 4;
        Shop.LoadShopData(Table($"ID={TenItems}, TabIndex=1, GoodsType=0, Count=10, Enable=1"));

        client.Finish(client.Begin(client.Account.DoAPI_SHOP_PURCHASE(TenItems, OnFinish: null)));

        client.WaitForBox("text_key_error_inven_places");
        // The game has not even asked the service.
        Assert.Empty(client.Requests);
    }

    [Fact]
    public void Some_web_pages_are_only_for_VIP_players()
    {
        var rows = Table($"Type={(int)vip_url}");

        Shop.LoadButtonImgData(rows);
        Assert.Empty(Shop.a_vVipURL);

        // The same reply brings the page for a VIP player.
        client.Account.a_bVIP = true;
        Shop.LoadButtonImgData(rows);
        Assert.Single(Shop.a_vVipURL);
    }

    [Fact]
    public void The_address_of_a_web_page_contains_the_account_number_in_its_first_placeholder()
    {
        // Doubled braces stand for single ones here, so the address ends with "/{0}/{1}{".
        Shop.LoadButtonImgData(Table($"Type={(int)normal_url}, Label=https://a.example/{{0}}/{{1}}{{"));

        // Other braces are part of the address.
        Assert.Equal($"https://a.example/{Serial}/{{1}}{{", Assert.Single(Shop.a_vNormalURL).a_strLabelKey);
    }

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

    [Fact]
    public void The_link_of_an_advertisement_contains_its_package_and_the_tab_on_which_it_appears()
    {
        // The last digit is the tab, counted from 1, and the digits before it are the package. So the first link leads
        // to package 12 and appears on tab 3, which has the number 2 in the game. The second link leads to no package.
        Shop.LoadBannerData(Table($"Type={(int)shop_popup}, Link=1203; Type={(int)shop_popup}, Link=7"));

        Assert.Equal(2, Shop.a_dicShopPopUpData.Count);
        Assert.Equal(12, Assert.Single(Shop.a_dicShopPopUpData[(KQ_ShopTabType)2]).a_iLinkIndex);
        Assert.Equal(0, Assert.Single(Shop.a_dicShopPopUpData[(KQ_ShopTabType)6]).a_iLinkIndex);
    }

    [Fact]
    public void The_text_of_a_banner_keeps_its_placeholder()
    {
        // The game fills in only the placeholders of web addresses.
        Shop.LoadBannerData(Table("Link=9, Label={0}"));

        Assert.Equal("{0}", Assert.Single(Shop.a_vShopBannerData).a_strLabelKey);
    }

    [Fact]
    public void A_shop_picture_is_downloaded_again_only_if_there_is_a_newer_version_or_it_is_damaged()
    {
        List<string> downloads = [];
        Web.Transport = (request, _) =>
        {
            string file = Path.GetFileName(request.Address);
            downloads.Add(file);
            return Task.FromResult(BundleFile.Of(($"{file}.text", "")));
        };
        // The last download had the version 3, so both pictures are newer.
        Shop.SetWebDownVER(banner, 3);
        Shop.LoadBannerData(Table("FileName=a, Version=5, URL=http://b; FileName=b, Version=4, URL=http://b"));
        Assert.Equal(["a_EN", "b_EN"], DownloadsWhileLoading());

        // Only the version of the last download is stored. So the first picture still seems to be newer.
        Assert.Equal(4, Shop.GetWebDownVER(banner));
        Assert.Equal(["a_EN"], DownloadsWhileLoading());

        // Now the stored version is 5, so no picture seems to be newer. But one of them gets damaged.
        File.WriteAllText(Path.Combine(KQ_ResMGR.a_strShopBannerPath, "b_EN"), "damaged");
        Assert.Equal(["b_EN"], DownloadsWhileLoading());

        List<string> DownloadsWhileLoading()
        {
            downloads.Clear();
            int loadedPictures = 0;
            client.Run(Shop.LoadPictures<TextAsset>(Shop.a_vShopBannerData, vWaitUI: null, (_, _) => loadedPictures++));
            Assert.Equal(2, loadedPictures);
            return [.. downloads];
        }
    }

    [Fact]
    public void The_shop_carousel_stays_closed_without_pages_and_releases_unused_pictures()
    {
        const int alreadyBought = 2;
        const int disabled = 3;
        List<KQ_ADScreenItemDATA> pages =
        [
            CreatePage(town_package, link: alreadyBought),
            CreatePage(shop_popup, link: disabled),
        ];

        // Both packages cannot be bought now, so no page is left.
        Screen.CreatePackagePopup(pages);
        client.Step();

        Assert.Null(Screen.a_vADScreenCTRL);
        Assert.DoesNotContain(pages, page => page.a_vTexture.Exists());
    }

    [Theory]
    [InlineData("https://a.example/", true)]
    [InlineData("file:///bin/sh", false)]
    [InlineData("Pages/en/status.html", false)]
    public void The_shop_carousel_opens_only_web_addresses(string address, bool isOpened)
    {
        // Web pages come before other advertisements, and those for VIP players first.
        Screen.CreatePackagePopup([
            CreatePage(town_popup),
            CreatePage(normal_url, label: "https://second.example/"),
            CreatePage(vip_url, label: address),
        ]);
        client.Wait(0.5f);

        // This taps the first page, and then confirms that it shall open.
        client.Tap("strip/scroll");
        client.TapButton("text_key_ui_ok");
        client.Wait(0.5f);

        Assert.Equal(isOpened ? [address] : [], client.OpenedPages);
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
