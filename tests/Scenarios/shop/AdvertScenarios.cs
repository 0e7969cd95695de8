using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the advertisements that open in town and in the shop. Their pages turn by themselves every twenty seconds. A
/// click on a page leads to what it shows.
/// </summary>
public sealed class AdvertScenarios : IDisposable
{
    private const string Town = KQ_Constant.m_strSceneTown;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public async Task A_guide_opens_in_the_browser()
    {
        var player = WaitForAdvertsInTown(scenario.StartHero(level: 10));

        // Click the advertisement with this title, which leads to a guide.
        OpenPage(player, "Match your elements");

        // The game has opened one page in the browser. It is the guide to the elements, with the heading "Chemistry".
        string address = Assert.Single(player.OpenedPages);
        using var browser = new HttpClient();
        Assert.Contains("<h1>Chemistry</h1>", await browser.GetStringAsync(address));
    }

    [Fact]
    public void The_pages_turn_by_themselves_unless_the_mouse_is_over_them()
    {
        const int FirstPage = 0;
        const int ThirdPage = 2;
        var player = WaitForAdvertsInTown(scenario.StartHero(level: 10));
        var pages = player.Town.a_vADScreenCTRL!.m_vStrip;
        player.Picture("guide");

        // While the mouse is over the first page, it stays for more than twenty seconds.
        player.Hover("strip/scroll");
        player.WaitLong(21);
        Assert.Equal(FirstPage, pages.m_vScroll.Page);

        // Turn to the second page by hand, and move the mouse away. Twenty seconds later, the third page follows.
        player.Drag("strip/scroll", new Vector2(-200, 0));
        player.InputQueue.Move(new Vector2(0, -350));
        player.WaitLong(20.5f);
        Assert.Equal(ThirdPage, pages.m_vScroll.Page);
    }

    [Fact]
    public void An_advertisement_in_town_leads_to_its_package_in_the_shop()
    {
        var player = WaitForAdvertsInTown(scenario.StartHero(level: 10));

        OpenPage(player, "The 15-Day Supply");

        Assert.Equal(ShopItems.FifteenDaySupply, player.WaitForShop().PackageShown);
    }

    /// <summary>The book of all items also shows the sets that items belong to.</summary>
    [Fact]
    public void An_advertisement_and_a_button_of_the_shop_lead_to_the_book_of_all_items()
    {
        var player = WaitForAdvertsInTown(scenario.StartHero(level: 10));
        OpenPage(player, "The Ancient Sets of Andarasa");
        player.WaitForScene(KQ_Constant.m_strSceneItemAtlas);

        // The book is open at the sets.
        Assert.Equal(KQ_AtlasType.package, KQ_ItemAtlasUI.a_eAtlasType);

        // The gear tab of the shop has a button for the book, too.
        player.GoTo(KQ_Constant.m_strSceneShop).WaitForShop().TapShopTab("gear");
        player.Tap("ui_shop_potal_item");
        player.WaitForScene(KQ_Constant.m_strSceneItemAtlas);
    }

    [Fact]
    public void Advertisements_in_town_open_only_once()
    {
        const int Pages = 5;
        var player = WaitForAdvertsInTown(scenario.StartHero(level: 10));
        Assert.Equal(Pages, player.Town.a_vADScreenCTRL!.m_vStrip.Count);

        // The player signs in again. An open advertisement would stop the town from starting up.
        player = scenario.RestartGame(player).SignIn().GoTo(Town);
        player.WaitFor(() => player.Town.HasStartedUp, Player.FramesToAScene);
        Assert.Null(player.Town.a_vADScreenCTRL);
    }

    [Fact]
    public void The_pictures_of_banners_are_downloaded_only_once()
    {
        const int Banners = 3;
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, level: 10);
        player.GoTo(KQ_Constant.m_strSceneShop).WaitForShop();
        Assert.Equal(Banners, player.Shop.m_vBannerStrip.Count);
        int downloads = scenario.Faults.CountOf(FaultInjection.Banner);

        // After a restart, the game takes the pictures from the player's folder.
        player = scenario.RestartGame(player).SignIn().GoTo(KQ_Constant.m_strSceneShop).WaitForShop();
        Assert.Equal(Banners, player.Shop.m_vBannerStrip.Count);
        Assert.Equal(downloads, scenario.Faults.CountOf(FaultInjection.Banner));
    }

    /// <summary>Beginners see other advertisements, such as for a starter package and a guide.</summary>
    [Fact]
    public void Experienced_players_see_advertisements_for_their_level_and_the_daily_gift()
    {
        var player = WaitForAdvertsInTown(scenario.StartHero(level: 100));
        var titles = player.Town.a_vADScreenCTRL!.m_vStrip.m_vPages.Items.ConvertAll(TitleOf);
        Assert.Equal(
            ["The 15-Day Supply", "The Ancient Sets of Andarasa", "The Smith's Bundle", "Today's gift"],
            titles.Order()
        );

        // A click on the last one leads to the gift in the shop.
        OpenPage(player, "Today's gift");

        Assert.NotNull(player.WaitForShop().ShopCard(ShopItems.DailyGift));
    }

    [Fact]
    public void Enter_closes_the_advertisements_and_their_picture_stays_until_the_window_has_faded()
    {
        var player = WaitForAdvertsInTown(scenario.StartHero(level: 10));
        player.Wait(1);
        var picture = player.Town.a_vADScreenCTRL!.Owner.Find<WebPicture>()!.m_vSprite.Texture;

        player.Press(Key.Enter);

        player.WaitFor(() => player.Town.a_vADScreenCTRL == null);

        // The window is still fading, so it needs its picture. After that, the game frees the picture.
        Assert.True(picture.Exists(), "The window fades without its picture");
        player.WaitFor(() => !picture.Exists());
    }

    [Fact]
    public void Newcomers_see_no_advertisements_on_their_first_visits_to_town()
    {
        var player = scenario.StartHero(level: 5).WaitForTown();

        // Wait until everything that opens by itself would be open.
        player.WaitFor(() => player.Town.HasStartedUp, Player.FramesToAScene);

        Assert.Null(player.Town.a_vADScreenCTRL);
    }

    /// <summary>On some visits, the shop opens a popup with an advertisement.</summary>
    [Fact]
    public void The_popup_of_the_shop_leads_to_the_advertised_package()
    {
        ShowPopupAtEachVisitOfShop();
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, level: 10);

        // Open the shop at the gear, so that the package is not visible yet.
        KQ_UIBase.a_vCurrentUI!.OpenShopGear();
        player.WaitForScene(KQ_Constant.m_strSceneShop).WaitFor(() => player.Shop.IsOpen, Player.FramesToAScene);

        OpenPage(player, "The 15-Day Supply");

        player.WaitFor(() => player.Shop.a_vADScreenCTRL == null);
        Assert.Equal(ShopItems.FifteenDaySupply, player.PackageShown);
    }

    /// <summary>The shop shows three banners in turn.</summary>
    [Fact]
    public void If_a_banner_can_not_be_downloaded_the_others_still_lead_to_their_packages()
    {
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, level: 10);

        // One download fails, so two of the three banners are there.
        scenario.Faults.Fail(FaultInjection.Banner, Fault.Cut);
        player.GoTo(KQ_Constant.m_strSceneShop).WaitForShop().TapShopTab("gear");
        var banners = player.Shop.m_vBannerStrip;
        Assert.Equal(2, banners.Count);

        // Click the banner that is shown at the moment.
        var banner = banners.m_vPages.Items[banners.m_vScroll.Page].Get<KQ_ShopBannerCtrl>()!;
        player.Tap("bannerScroll");

        int advertisedPackage = banner.a_iBannerIndex;
        Assert.Equal(advertisedPackage, player.PackageShown);
    }

    /// <summary>Normally, the popup opens only in some of the cases.</summary>
    private void ShowPopupAtEachVisitOfShop() =>
        scenario.InService(service =>
        {
            var adverts = (List<Advert>)service.Tables.Rows<Advert>();
            int popup = adverts.FindIndex(advert => advert.Kind == KQ_WebDownloadType.shop_popup);
            adverts[popup] = adverts[popup] with { Rate = 100 };
        });

    private static Player WaitForAdvertsInTown(Player player)
    {
        player.WaitForTown().WaitFor(() => player.Town.a_vADScreenCTRL != null, Player.FramesToAScene);
        player.Wait(0.5f);
        return player;
    }

    private static string TitleOf(SceneObject page) => page.Get<WebPicture>()!.m_vTitle!.PlainText;

    /// <summary>Turns to the page with this title, clicks it, and agrees to go there.</summary>
    private static void OpenPage(Player player, string title)
    {
        var pages = player.InGame(() => KQ_UIBase.a_vCurrentUI!.a_vADScreenCTRL!.m_vStrip);
        pages.JumpTo(pages.m_vPages.Items.FindIndex(page => TitleOf(page) == title));
        player.Picture(title.Replace(' ', '_'));
        player.Tap("strip/scroll");
        player.Wait(0.3f);
        player.TapButton("text_key_ui_ok");
    }
}
