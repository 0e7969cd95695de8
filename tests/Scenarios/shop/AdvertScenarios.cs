using System.Numerics;
using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class AdvertScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public async Task Town_advertisements_open_a_page_or_package_and_are_downloaded_only_once()
    {
        var player = ArriveInTown(scenario.StartHero(level: 10));
        var strip = player.Town.a_vADScreenCTRL!.m_vStrip;
        Assert.Equal((5, 5), (strip.Count, scenario.Faults.CountOf(FaultInjection.Banner)));
        player.Picture("guide");

        Follow(player, "Match your elements");
        player.Wait(21);
        Assert.Equal(0, strip.m_vScroll.Page);
        player.Drag("strip/scroll", new Vector2(-200, 0));
        player.Feed.Move(new Vector2(0, -350));
        player.Wait(20.5f);
        Assert.Equal(2, strip.m_vScroll.Page);
        string page = Assert.Single(player.OpenedPages);

        Follow(player, "The 15-Day Supply");
        Assert.Equal(6030, player.SettleInShop().PackageShown);

        int downloads = scenario.Faults.CountOf(FaultInjection.Banner);
        player = ArriveInTown(scenario.Restart(player).SignIn().GoTo(KQ_Constant.m_strSceneTown));
        Assert.Equal(
            (5, downloads),
            (player.Town.a_vADScreenCTRL!.m_vStrip.Count, scenario.Faults.CountOf(FaultInjection.Banner))
        );
        Follow(player, "The Ancient Sets of Andarasa");
        player.RunTo(KQ_Constant.m_strSceneItemAtlas);
        Assert.Equal(KQ_AtlasType.package, KQ_ItemAtlasUI.a_eAtlasType);

        using var browser = new HttpClient();
        Assert.Contains("<h1>Chemistry</h1>", await browser.GetStringAsync(page));
    }

    [Fact]
    public void Experienced_players_see_advertisements_for_their_level_and_the_daily_gift()
    {
        var player = ArriveInTown(scenario.StartHero(level: 100));
        var pages = player.Town.a_vADScreenCTRL!.m_vStrip.m_vPages.Items.ConvertAll(page =>
            page.Get<WebPicture>()!.m_vTitle!.PlainText
        );
        Assert.Equal(
            ["The 15-Day Supply", "The Ancient Sets of Andarasa", "The Smith's Bundle", "Today's gift"],
            pages.Order()
        );

        Follow(player, "Today's gift");
        Assert.NotNull(player.SettleInShop().Card(7001));
    }

    [Fact]
    public void Enter_closes_the_advertisements()
    {
        var player = ArriveInTown(scenario.StartHero(level: 10));
        player.Wait(1);
        var picture = player.Town.a_vADScreenCTRL!.Owner.Find<WebPicture>()!.m_vSprite.Texture;
        player.Press(Key.Enter);
        player.WaitFor(() => player.Town.a_vADScreenCTRL == null);
        Assert.True(picture.Exists(), "The window fades without its picture");
        player.WaitFor(() => !picture.Exists());
    }

    [Fact]
    public void Newcomers_see_no_advertisements_on_their_first_visits_to_town()
    {
        var player = scenario.StartHero(level: 5).RunTo(KQ_Constant.m_strSceneTown);
        player.WaitFor(() => player.Town.HasStartedUp, Player.FramesToAScene);
        Assert.Null(player.Town.a_vADScreenCTRL);
    }

    [Fact]
    public void The_shop_skips_a_broken_banner_and_its_popup_leads_to_the_advertised_package()
    {
        scenario.InService(service =>
        {
            var adverts = (List<Advert>)service.Tables.Rows<Advert>();
            int popup = adverts.FindIndex(advert => advert.Kind == KQ_WebDownloadType.shop_popup);
            adverts[popup] = adverts[popup] with { Rate = 100 };
        });
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, level: 10);
        scenario.Faults.Fail(FaultInjection.Banner, Fault.Cut);
        KQ_UIBase.a_vCurrentUI!.OpenShopGear();
        player.RunTo(KQ_Constant.m_strSceneShop).WaitFor(() => player.Shop.IsOpen, Player.FramesToAScene);
        Assert.Equal(2, player.Shop.m_vBannerStrip.Count);

        Follow(player, "The 15-Day Supply");
        player.WaitFor(() => player.Shop.a_vADScreenCTRL == null);
        Assert.Equal(6030, player.PackageShown);

        player.TapShopTab("gear");
        player.Tap("ui_shop_potal_item");
        player.RunTo(KQ_Constant.m_strSceneItemAtlas);
    }

    private static Player ArriveInTown(Player player)
    {
        player
            .RunTo(KQ_Constant.m_strSceneTown)
            .WaitFor(() => player.Town.a_vADScreenCTRL != null, Player.FramesToAScene);
        player.Wait(0.5f);
        return player;
    }

    private static void Follow(Player player, string title)
    {
        var strip = player.Ask(() => KQ_UIBase.a_vCurrentUI!.a_vADScreenCTRL!.m_vStrip);
        strip.JumpTo(strip.m_vPages.Items.FindIndex(page => page.Get<WebPicture>()!.m_vTitle!.PlainText == title));
        player.Picture(title.Replace(' ', '_'));
        player.Tap("strip/scroll");
        player.Wait(0.3f);
        player.TapButton("text_key_ui_ok");
    }
}
