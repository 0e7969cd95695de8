using System.Numerics;
using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class ShopScenarios : IDisposable
{
    private readonly Scenario scenario = new(setup: new ServiceSetup { Timetable = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Packages_can_be_scrolled_and_a_banner_leads_to_its_package()
    {
        var player = scenario.StartInShop((odin, 250));
        Assert.Equal(6010, player.PackageShown);
        player.Picture("package_starter");
        player.Hover("packageScroll");
        player.Wait(31);
        Assert.Equal(6010, player.PackageShown);
        player.Feed.Move(new Vector2(0, -350));
        player.Wait(31);
        Assert.Equal(6020, player.PackageShown);
        player.Picture("package_smith");

        player.Feed.Wheel(Vector2.Zero, 1);
        player.Wait(0.6f);
        player.Drag("packageScroll", new Vector2(200, 0));
        Assert.Equal(6050, player.PackageShown);
        player.Picture("package_challenge", afterSeconds: 1);

        foreach (string tab in (string[])["gear", "stones", "adventure", "fame", "boosts", "odin"])
        {
            player.TapShopTab(tab);
            player.Picture(tab);
        }

        Assert.True(player.Shows("Tower of Kaya"));
        var banners = player.Shop.m_vBannerStrip;
        int advertised = banners.m_vPages.Items[banners.m_vScroll.Page].Get<KQ_ShopBannerCtrl>()!.a_iBannerIndex;
        player.Tap("bannerScroll");
        Assert.Equal((3, advertised), (banners.Count, player.PackageShown));
        player.Shop.ShowPackage(6010);
        Assert.Equal(6010, player.PackageShown);

        var pictures = banners.m_vPages.Items.ConvertAll(page => page.Get<Sprite>()!.Texture!);
        player.Back();
        player.RunTo(KQ_ResMGR.CharacterScene);
        player.Wait(1);
        Assert.DoesNotContain(pictures, picture => picture.Exists());
    }

    [Fact]
    public void The_free_draw_timer_survives_a_restart_and_ten_draws_guarantee_an_ancient_item()
    {
        var player = scenario.StartInShop((odin, 1000));
        player.TapShopTab("gear");
        var counted = player.Count(
            KQ_MissionConditionType.gacha_try,
            KQ_MissionConditionType.gacha_cash,
            KQ_MissionConditionType.earn_gear
        );
        Confirm(player, 1001);
        CloseCards(player);
        Assert.Equal([1, 0, 1], counted());
        player.WaitForText("13h 49m");
        player.Tap(player.Card(1001));
        player.Wait(0.3f);
        Assert.False(player.CanTap("confirm"));
        player.Picture("countdown");

        player = scenario.Restart(player).SignIn().GoTo(KQ_Constant.m_strSceneShop).SettleInShop();
        player.TapShopTab("gear");
        Assert.True(player.Shows("13h 4"));
        scenario.Advance(TimeSpan.FromDays(1));
        player.WaitForText("Claim now");
        player.Wait(1);
        Assert.InRange(player.BytesOfFrames(60), 0, 0);

        player.Press(Key.Enter);
        player.WaitFor(() => player.CanTap("confirm"));
        player.Press(Key.Escape);
        player.WaitFor(() => !player.CanTap("confirm"));

        // The replies to the purchase and to the client's automatic retry are both lost.
        scenario.Faults.Fail(KQ_API.kq_shop_purchase, Fault.Lost, times: 2);
        int items = player.Account.GetCharacterDB()!.a_vITEMs.Count;
        Confirm(player, 1006);
        player.TapButton("text_key_ui_popup_retry");
        player.WaitAndTap("open");
        player.Picture("ten", afterSeconds: 2);
        var last = player.Shop.a_vShopResultCTRL!.m_vCards[9].Item!;
        Assert.True(last.a_eGrade >= KQ_ItemGradeType.ancient);
        Assert.Equal(player.Account.GetCharacterDB()!.a_vITEMs[items], last);
        Assert.Equal(items + 10, player.Account.GetCharacterDB()!.a_vITEMs.Count);
        player.AssertInSync();
    }

    [Fact]
    public void Players_hear_of_a_full_bag_before_they_agree_to_buy_items()
    {
        const int TenCards = 1006;
        var player = scenario.StartInShop((odin, 3000));
        var hero = player.Account.GetCharacterDB()!;
        hero.a_iInvenCountMAX = hero.a_vITEMs.Count + 9;
        player.TapShopTab("gear");
        player.Tap(player.Card(TenCards));
        player.WaitForBox("text_key_error_inven_places");
    }

    [Fact]
    public void A_lack_of_Odin_leads_to_the_Odin_tab_whose_trades_have_daily_limits()
    {
        var player = scenario.StartInShop((odin, 0), (gold, 50_000), (fame, 150));
        player.TapShopTab("boosts");
        Confirm(player, 5001);
        player.WaitForText("Daily gift");
        player.Wait(0.5f);
        Assert.Equal((true, true, true), Marks());
        BuyAndRead(player, 7001, "30 Odin");
        Assert.Equal((true, true, false), Marks());
        player.Run(player.Account.Load(null));
        player.Wait(0.5f);
        BuyAndRead(player, 7002, "20 Odin");
        BuyAndRead(player, 7003, "20 Odin");
        Assert.Equal((70, 30_000, 50), (player.Account.a_lOdin, player.Account.a_lGold, player.Account.a_lFame));
        Assert.True(player.Shows("2 of 3 left") && player.Shows("30,000"));
        Assert.DoesNotContain(player.Texts, text => text.Contains("20,000"));
        player.Picture("traded");
        player.Tap(player.Card(7003));
        Read(player, "enough fame");

        // The daily limits are reset. The trade shows its price again, and only the gift is free.
        scenario.Advance(TimeSpan.FromDays(1));
        player.WaitForText("20,000");
        Assert.Single(player.Texts, "Free");
        Assert.Equal((true, true, true), Marks());

        player.TapShopTab("adventure");
        BuyAndRead(player, 3001, "20 Adventure Points");
        Assert.True(player.Shows($"{player.Account.a_lAdventurePoint}/"));
        player.TapShopTab("stones");
        player.Tap(player.Card(2010));
        player.Wait(0.5f);
        player.Tap("iceChoice");
        player.WaitAndTap("take");
        player.WaitForText("Buy for 30 Odin?");
        player.Wait(0.3f);
        player.Press(Key.Enter);

        Receive(player, "20 Ice Halcons");
        player.AssertInSync();

        (bool, bool, bool) Marks() =>
            (player.Find("shopNew") != null, player.Find("gearGift") != null, player.Find("odinGift") != null);
    }

    /// <summary>The player clicks a price and "Buy" in turn, without reading.</summary>
    [Fact]
    public void Clicks_in_a_steady_rhythm_buy_the_same_goods_again_and_again()
    {
        const int Tickets = 2031;
        var player = scenario.StartInShop((gold, 100_000), (ticket_C, 0));
        player.TapShopTab("stones");
        player.RequireReactionTime();
        var price = HandOn(player.Card(Tickets));
        Hand? buy = null;
        for (int purchase = 0; purchase < 5; purchase++)
        {
            price.Press();
            player.Wait(0.6f);
            buy ??= HandOn(player.Widget("confirm"));
            buy.Press();
            player.Wait(0.6f);
        }

        player.Picture("tickets bought");
        Assert.Equal((5, 100_000 - 5 * 8000), (player.Account.GetResources(ticket_C), player.Account.a_lGold));

        Hand HandOn(SceneObject button) => new(player, "mouse", button.Get<Widget>()!.ScreenBounds.Centre);
    }

    /// <summary>The button is in front of another draw.</summary>
    [Fact]
    public void A_double_click_on_Close_after_a_draw_asks_for_no_other_draw()
    {
        const int FreeDraw = 1001;
        var player = scenario.StartInShop();
        player.TapShopTab("gear");
        Confirm(player, FreeDraw);
        player.WaitAndTap("open");
        player.WaitFor(() => player.CanTap("close"));
        player.Picture("drawn");

        player.RequireReactionTime();
        player.Wait(0.5f);
        var mouse = new Hand(player, "mouse", player.Widget("close").Get<Widget>()!.ScreenBounds.Centre);
        mouse.Press();
        player.Wait(0.15f);
        mouse.Press();
        player.Wait(0.5f);

        Assert.Null(player.Find("popup_shop_result"));
        Assert.Null(player.Find("popup_msgbox"));
    }

    [Fact]
    public void Prices_update_as_soon_as_claimed_mail_makes_them_affordable()
    {
        var player = scenario.StartInShop((odin, 0));
        player.TapShopTab("boosts");
        var price = player.Card(5001).Get<KQ_ShopItemCtrl>()!.m_vPrice!;
        var tooHigh = price.Colour;
        long account = player.Account.a_lSerialNO;
        scenario.InService(service =>
            new Ledger(service, account, "gift").SendMail(new Mail("text_key_mail_gift", odin, 500))
        );
        player.Tap("mail");
        player.WaitAndTap("collectAll");
        player.Wait(1);

        Assert.InRange(player.Account.a_lOdin, 500, long.MaxValue);
        Assert.NotEqual(tooHigh, price.Colour);
    }

    [Fact]
    public void An_open_purchase_question_still_works_after_a_notice_or_a_language_change()
    {
        var player = scenario.StartInShop((odin, 1000));
        player.TapShopTab("odin");
        player.Tap(player.Card(7001));
        player.Wait(0.3f);
        player.Client.MakeCurrent();
        KQ_AccountCtrl.a_eWarState = KQ_GuildWarState.Plunder;
        Localization.Language = "한국어";
        player.Wait(0.3f);
        Assert.True(player.Shows(Localization.Get("text_key_shop_earn_tower")));
        player.WaitAndTap("confirm");
        player.WaitFor(() => player.Account.a_lOdin > 1000);
    }

    [Fact]
    public void A_weekly_reset_during_a_purchase_never_charges_more_than_the_price_shown()
    {
        var player = scenario.StartInShop((odin, 5000), (gold, 500_000));
        var (sale, next) = scenario.InService(service =>
            (
                Catalogue.FindSale(service)!.RowId,
                Catalogue.Rows(service).Where(row => row.Sale).Select(row => row.Id).ToList()
            )
        );
        var row = scenario.InService(service => Catalogue.Find(service, sale)!);
        player.TapShopTab(
            row.Tab switch
            {
                KQ_ShopTabType.gear => "gear",
                KQ_ShopTabType.upgrade_stone => "stones",
                KQ_ShopTabType.advpoint => "adventure",
                _ => "boosts",
            }
        );
        Assert.True(player.Shows("This week only"));
        player.Tap(player.Card(sale));
        player.Wait(0.3f);
        scenario.Advance(new DateTime(2030, 1, 15) - scenario.Service.Now);
        player.WaitAndTap("confirm");
        Read(player, "just changed");
        player.WaitFor(() => !player.Shows("This week only"));
        Assert.Equal((5000, 500_000), (player.Account.a_lOdin, player.Account.a_lGold));
        Assert.Equal(row.Price, KQ_ShopMGR.a_inst.GetShopData(sale)!.a_iPriceValue);
        player.Picture("price_risen");
    }

    [Fact]
    public void New_prices_after_a_service_restart_never_charge_more_than_the_price_shown()
    {
        const int Stones = 2030;
        using var open = new Scenario(ownContent: true);
        var player = open.StartInShop((odin, 5000));
        player.TapShopTab("stones");
        player.Tap(player.Card(Stones));
        player.WaitForText($"Buy for {PriceOf(Stones)} Odin?");

        var tables = KQ_JSONCtrl.LoadFromTextFile(open.Content.PathOf(KQ_ChartFILE.m_strServiceFile))!;
        foreach (var row in tables.Rows("shop"))
            KQ_JSONCtrl.Set(row, "iPrice", 40 * KQ_JSONCtrl.GetINT(row, "iPrice"));
        File.WriteAllText(open.Content.PathOf(KQ_ChartFILE.m_strServiceFile), tables.ToString());
        int shown = PriceOf(Stones);
        open.Service.Restart();
        player.WaitAndTap("confirm");
        Read(player, "just changed");
        player.WaitFor(() => PriceOf(Stones) == 40 * shown);
        Assert.Equal(5000, player.Account.a_lOdin);

        static int PriceOf(int id) => KQ_ShopMGR.a_inst.GetShopData(id)!.a_iPriceValue;
    }

    [Fact]
    public void The_stones_tab_sells_materials_for_the_smithy_costumes_and_ancient_force()
    {
        var player = scenario.StartInShop((odin, 500), (gold, 8000));
        player.TapShopTab("stones");
        KQ_ResourceType[] goods =
        [
            ticket_C,
            costume_stone,
            KQ_ResourceData.GetResourceType(KQ_ShopGoodsType.ancient_ticket),
            ancient_soul,
        ];
        long[] before = Array.ConvertAll(goods, player.Account.GetResources);
        foreach (int id in (int[])[2031, 2030, 2040])
            BuyAndRead(player, id, "");

        player.Tap(player.Card(2050));
        player.Wait(0.5f);
        player.Tap("soul");
        player.WaitAndTap("ok_btn");
        player.WaitForText("Buy for 30 Odin?");
        player.Wait(0.3f);
        player.Press(Key.Enter);
        Receive(player, "");
        Assert.Equal([1, 10, 1, 100], goods.Select((type, place) => player.Account.GetResources(type) - before[place]));
        player.AssertInSync();
    }

    [Fact]
    public void Bought_packages_vanish_or_run_for_days_and_the_Plus_Club_adds_a_bonus_to_Odin_trades()
    {
        var player = scenario.StartInShop((odin, 700), (gold, 8000));
        BuyPackage(player, 6010, "Recruit's Chest");
        Assert.Equal(
            (4, 800, 2),
            (player.Shop.m_vPackageStrip.Count, player.Account.a_lOdin, player.Account.a_iLevelupMail)
        );
        long account = player.Account.a_lSerialNO;
        Assert.Equal(
            3,
            scenario.InService(service => Mailbox.GetMails(service, account).Count(mail => mail.Item != null))
        );

        BuyPackage(player, 6030, "15-Day Supply");
        player.Picture("supply");
        TapBuy(player, 6030);
        Read(player, "Days left: 15");

        Assert.True(player.Hides("text_key_shop_club_member"));
        BuyPackage(player, 6040, "Plus Club");
        Assert.True(player.Shows("Plus Club member"));
        player.Picture("club");
        player.TapShopTab("odin");
        Assert.True(player.Shows("Club bonus +5,000"));
        BuyAndRead(player, 7001, "30 Odin");
        player.Picture("club_odin");
        Assert.Equal(436, player.Account.a_lOdin);
        player.AssertInSync();
    }

    [Theory]
    [InlineData(6010, Key.PadPageDown)]
    [InlineData(6030, Key.PadLeft)]
    public void The_focus_stays_visible_on_a_package_that_was_already_bought(int from, Key way)
    {
        var player = scenario.StartInShop((odin, 700), (gold, 8000));
        player.TapShopTab("packages");
        BuyPackage(player, 6020, "Smith's Bundle");
        player.Shop.ChangeSelectBanner(from);
        player.Wait(1);
        player.FocusedControl = player.Widget("buy");
        player.Press(way);
        player.Wait(1);
        player.Picture($"after {way}");
        Assert.Equal((6020, "wait"), (player.PackageShown, player.FocusedControl?.Name));
    }

    private static void Confirm(Player player, int id)
    {
        player.Tap(player.Card(id));
        player.Wait(0.3f);
        player.WaitAndTap("confirm");
    }

    private static void Read(Player player, string message)
    {
        player.WaitForText(message);
        player.Wait(0.3f);
        player.Back();
        player.WaitFor(() => player.CanTap("gearTab"));
        player.Wait(0.3f);
    }

    /// <summary>Waits for the message that names the goods. It must not prevent the next purchase.</summary>
    private static void Receive(Player player, string name)
    {
        string message = $"You received: {name}";
        player.WaitFor(() => player.Shows(message) && player.CanTap("gearTab"));
        player.WaitFor(() => !player.Shows(message));
    }

    private static void BuyAndRead(Player player, int id, string name)
    {
        Confirm(player, id);
        Receive(player, name);
    }

    private static void TapBuy(Player player, int id)
    {
        player.Shop.ChangeSelectBanner(id);
        player.Wait(0.5f);
        player.Tap("buy");
        player.Wait(0.3f);
    }

    private static void BuyPackage(Player player, int id, string name)
    {
        TapBuy(player, id);
        player.Press(Key.Enter);
        Read(player, $"You received: {name}");
    }

    private static void CloseCards(Player player)
    {
        player.WaitAndTap("open");
        player.WaitAndTap("close");
        player.Wait(0.5f);
        if (!player.CanTap("gearTab"))
        {
            player.Back();
            player.Wait(0.3f);
        }
    }
}
