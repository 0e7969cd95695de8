using static Orvane.Game.KQ_WebDownloadType;
using static Orvane.Game.Tests.AccountClient;

namespace Orvane.Game.Tests;

/// <summary>Tests shop replies that the local service never sends.</summary>
public sealed class ShopReplyTests : IDisposable
{
    private readonly AccountClient client = new();

    public ShopReplyTests()
    {
        Shop.LoadShopData(
            Table("ID=1, TabIndex=5, GoodsType=3, Enable=1; ID=2, TabIndex=6, Enable=1; ID=3, TabIndex=6")
        );
        Shop.LoadShopInst(Table("ID=2, DailyBuyCount=1"));
    }

    private static KQ_ShopMGR Shop => KQ_ShopMGR.a_inst;

    private static KQ_UIBase Screen => KQ_UIBase.a_vCurrentUI!;

    public void Dispose() => client.Dispose();

    [Fact]
    public void A_purchase_reply_without_a_result_offers_a_retry_and_a_valid_one_clears_old_rewards()
    {
        Shop.a_vPurchaseGearGUID.Add(7);
        Shop.a_vRandResourceItem.Add(new KQ_RandomResourceItem());
        client.Plan(KQ_API.kq_shop_purchase, Reply());
        client.Plan(KQ_API.kq_shop_purchase, Reply("Result=0", "Type=201, Count=5"));

        var buying = client.Begin(client.Account.DoAPI_SHOP_PURCHASE(1, null));
        client.TapButton("text_key_ui_popup_retry");
        client.Finish(buying);

        Assert.Equal(5, client.Account.GetResources(KQ_ResourceType.gold_boost));
        Assert.Equal((0, 0), (Shop.a_vPurchaseGearGUID.Count, Shop.a_vRandResourceItem.Count));
    }

    [Fact]
    public void A_ten_item_draw_shows_how_many_bag_slots_it_needs()
    {
        var hero = client.Account.GetCharacterDB()!;
        hero.a_iInvenCountMAX = hero.a_vITEMs.Count + 9;
        Shop.LoadShopData(Table("ID=4, TabIndex=1, GoodsType=0, Count=10, Enable=1"));

        client.Finish(client.Begin(client.Account.DoAPI_SHOP_PURCHASE(4, null)));

        client.WaitForBox("text_key_error_inven_places");
        Assert.Empty(client.Requests);
    }

    [Fact]
    public void Shop_rows_are_grouped_by_kind_and_links_insert_only_the_account_number()
    {
        Shop.LoadButtonImgData(
            Table("Type=101, FileName=texts; Type=2; Type=5; Type=6, Label=https://a.example/{0}/{1}{; Type=0")
        );
        Assert.Equal((1, 0), (Shop.a_vButtonImage.Count, Shop.a_vVipURL.Count));
        Assert.Equal("https://a.example/5/{1}{", Shop.a_vNormalURL.Single().a_strLabelKey);

        client.Account.a_bVIP = true;
        Shop.LoadButtonImgData(Table("Type=5"));
        Assert.Equal(
            (0, 1, "texts"),
            (Shop.a_vButtonImage.Count, Shop.a_vVipURL.Count, Shop.a_vLocalization!.a_strFileName)
        );

        Shop.LoadBannerData(Table("Type=7, Link=1203; Type=7, Link=7; Link=9, Label={0}"));
        Assert.Equal(
            [(2, 12), (6, 0)],
            Shop.a_dicShopPopUpData.Select(tab => ((int)tab.Key, tab.Value.Single().a_iLinkIndex))
        );
        Assert.Equal("{0}", Shop.a_vShopBannerData.Single().a_strLabelKey);
    }

    [Fact]
    public void Shop_pictures_store_the_last_downloaded_version_and_damaged_copies_load_again()
    {
        List<string> fetched = [];
        Web.Transport = (request, _) =>
        {
            fetched.Add(Path.GetFileName(request.Address));
            return Task.FromResult(BundleFile.Of(($"{fetched[^1]}.text", "")));
        };
        Shop.SetWebDownVER(banner, 3);
        Shop.LoadBannerData(Table("FileName=a, Version=5, URL=http://b; FileName=b, Version=4, URL=http://b"));
        int taken = 0;
        void Load() => client.Run(Shop.LoadPictures<TextAsset>(Shop.a_vShopBannerData, null, (_, _) => taken++));

        Load();
        Assert.Equal(4, Shop.GetWebDownVER(banner));
        Load();
        File.WriteAllText(Path.Combine(KQ_ResMGR.a_strShopBannerPath, "b_EN"), "damaged");
        Load();
        Assert.Equal(["a_EN", "b_EN", "a_EN", "b_EN"], fetched);
        Assert.Equal(6, taken);
    }

    [Fact]
    public void The_shop_carousel_stays_closed_without_pages_and_releases_unused_pictures()
    {
        List<KQ_ADScreenItemDATA> boughtOrDisabled = [Page(town_package, link: 2), Page(shop_popup, link: 3)];
        Screen.CreatePackagePopup(boughtOrDisabled);
        client.Step();

        Assert.Null(Screen.a_vADScreenCTRL);
        Assert.DoesNotContain(boughtOrDisabled, page => page.a_vTexture.Exists());
    }

    [Theory]
    [InlineData("https://a.example/", true)]
    [InlineData("file:///bin/sh", false)]
    [InlineData("Pages/en/status.html", false)]
    public void Shop_links_come_first_and_open_only_web_addresses(string address, bool opens)
    {
        Screen.CreatePackagePopup([
            Page(town_popup),
            Page(normal_url, label: "https://second.example/"),
            Page(vip_url, label: address),
        ]);
        client.Wait(0.5f);
        client.Tap("strip/scroll");
        client.TapButton("text_key_ui_ok");
        client.Wait(0.5f);

        Assert.Equal(opens ? [address] : [], client.OpenedPages);
    }

    private static KQ_ADScreenItemDATA Page(KQ_WebDownloadType kind, int link = 0, string label = "") =>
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
