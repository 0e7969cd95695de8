using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Scenarios.ShopItems;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the shop. A purchase is a click on the item's card and one on the button of the question ("confirm").
/// </summary>
public sealed class ShopScenarios : IDisposable
{
    private readonly Scenario scenario = new(setup: new ServiceSetup { Timetable = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Packages_turn_their_pages_by_themselves_unless_the_mouse_is_over_them()
    {
        var player = scenario.StartInShop((odin, 250));
        Assert.Equal(RecruitsChest, player.PackageShown);
        player.Picture("package_starter");

        // While the mouse is over the package, the page stays the same for half a minute.
        player.Hover("packageScroll");
        player.WaitLong(31);
        Assert.Equal(RecruitsChest, player.PackageShown);

        // Without the mouse, the next package appears in the same time.
        player.Feed.Move(new Vector2(0, -350));
        player.WaitLong(31);
        Assert.Equal(SmithsBundle, player.PackageShown);
        player.Picture("package_smith");
    }

    [Fact]
    public void Packages_can_be_scrolled_in_a_circle()
    {
        var player = scenario.StartInShop((odin, 250));
        player.Shop.ShowPackage(SmithsBundle);
        player.Wait(0.6f);

        // The mouse wheel turns back to the first page. When the player drags that to the right, the last page appears.
        player.Feed.Wheel(Vector2.Zero, 1);
        player.Wait(0.6f);
        Assert.Equal(RecruitsChest, player.PackageShown);
        player.Drag("packageScroll", new Vector2(200, 0));
        Assert.Equal(ChallengePackage, player.PackageShown);
        player.Picture("package_challenge", afterSeconds: 1);
    }

    [Fact]
    public void A_banner_leads_to_its_package_and_leaving_the_shop_frees_its_pictures()
    {
        var player = scenario.StartInShop((odin, 250));

        // Look at all other tabs first.
        foreach (string tab in new[] { "gear", "stones", "adventure", "fame", "boosts", "odin" })
        {
            player.TapShopTab(tab);
            player.Picture(tab);
        }

        // The last tab also names places where players earn odin. Three banners lead to packages.
        Assert.True(player.Shows("Tower of Kaya"));
        var banners = player.Shop.m_vBannerStrip;
        Assert.Equal(3, banners.Count);

        // Click the banner that is shown at the moment.
        int advertisedPackage = banners.m_vPages.Items[banners.m_vScroll.Page].Get<KQ_ShopBannerCtrl>()!.a_iBannerIndex;
        player.Tap("bannerScroll");
        Assert.Equal(advertisedPackage, player.PackageShown);

        // Leave the shop. A second later, the pictures of the banners are no longer in memory.
        var pictures = banners.m_vPages.Items.ConvertAll(page => page.Get<Sprite>()!.Texture!);
        player.Back();
        player.RunTo(KQ_ResMGR.CharacterScene);
        player.Wait(1);
        Assert.DoesNotContain(pictures, picture => picture.Exists());
    }

    /// <summary>A draw brings a random piece of gear.</summary>
    [Fact]
    public void The_free_draw_is_possible_once_a_day_and_its_countdown_survives_a_restart()
    {
        var player = scenario.StartInShop((odin, 1000));
        player.TapShopTab("gear");
        var countProgress = player.Count(
            KQ_MissionConditionType.gacha_try,
            KQ_MissionConditionType.gacha_cash,
            KQ_MissionConditionType.earn_gear
        );
        Buy(player, FreeDraw);
        CloseCards(player);

        // It counts as a draw and as new gear, but not as a draw for odin.
        Assert.Equal([1, 0, 1], countProgress());

        // The next one is possible after midnight. It is 10:10.
        player.WaitForText("13h 49m");
        player.Tap(player.Card(FreeDraw));
        player.Wait(0.3f);
        Assert.False(player.CanTap("confirm"));
        player.Picture("countdown");

        // After a restart, the countdown goes on.
        player = scenario.Restart(player).SignIn().GoTo(KQ_Constant.m_strSceneShop).SettleInShop();
        player.TapShopTab("gear");
        Assert.True(player.Shows("13h 4"));

        // On the next day, there is another free draw. Waiting for the click allocates nothing.
        scenario.Advance(TimeSpan.FromDays(1));
        player.WaitForText("Claim now");
        player.Wait(1);
        Assert.Equal(0, player.BytesOfFrames(60));

        // Enter asks for it, and Escape cancels that.
        player.Press(Key.Enter);
        player.WaitFor(() => player.CanTap("confirm"));
        player.Press(Key.Escape);
        player.WaitFor(() => !player.CanTap("confirm"));
    }

    [Fact]
    public void Ten_draws_with_a_lost_reply_give_ten_items_once_and_the_last_one_is_ancient()
    {
        var player = scenario.StartInShop((odin, 1000));
        player.TapShopTab("gear");
        int oldItemCount = player.Account.GetCharacterDB()!.a_vITEMs.Count;

        // Buy ten random pieces of gear, which appear on cards. The replies to the purchase and to the client's
        // automatic retry are both lost.
        scenario.Faults.Fail(KQ_API.kq_shop_purchase, Fault.Lost, times: 2);
        Buy(player, TenDraws);
        player.TapButton("text_key_ui_popup_retry");
        player.WaitAndTap("open");
        player.Picture("ten", afterSeconds: 2);

        // The last card has at least the grade "ancient". The bag lists it before the other nine new items.
        var lastCard = player.Shop.a_vShopResultCTRL!.m_vCards[9].Item!;
        Assert.True(lastCard.a_eGrade >= KQ_ItemGradeType.ancient);
        var items = player.Account.GetCharacterDB()!.a_vITEMs;
        Assert.Equal(oldItemCount + 10, items.Count);
        Assert.Equal(lastCard, items[oldItemCount]);
        player.AssertInSync();
    }

    /// <summary>Ten draws bring ten random pieces of gear.</summary>
    [Fact]
    public void Players_hear_of_a_full_bag_before_they_agree_to_buy_items()
    {
        // The bag has room for nine items.
        var player = scenario.StartInShop((odin, 3000));
        var hero = player.Account.GetCharacterDB()!;
        hero.a_iInvenCountMAX = hero.a_vITEMs.Count + 9;
        player.TapShopTab("gear");

        // Ten items don't fit, so the message comes instead of the question whether to buy them.
        player.Tap(player.Card(TenDraws));

        player.WaitForBox("text_key_error_inven_places");
    }

    [Fact]
    public void A_lack_of_Odin_leads_to_the_Odin_tab_whose_trades_have_daily_limits()
    {
        var player = scenario.StartInShop((odin, 0), (gold, 50_000), (fame, 150));
        player.TapShopTab("boosts");
        Buy(player, GoldBoost);

        // The player has no odin, so the shop opens the tab with offers that bring some.
        player.WaitForText("Daily gift");
        player.Wait(0.5f);
        Assert.NotNull(player.Find("odinGift"));

        // Claim the daily gift. The tab's mark disappears, but the free draw in the gear tab still has one.
        BuyAndWait(player, DailyGift, "30 Odin");
        Assert.Null(player.Find("odinGift"));
        Assert.NotNull(player.Find("gearGift"));
        Assert.NotNull(player.Find("shopNew"));

        // Get odin for gold and for fame. The price of the first trade disappears, because it is only possible once.
        player.Run(player.Account.Load(onFinish: null));
        player.Wait(0.5f);
        BuyAndWait(player, OdinForGold, "20 Odin");
        BuyAndWait(player, OdinForFame, "20 Odin");

        // The gift has brought 30 odin, and each of the two trades 20.
        Assert.Equal(30 + 20 + 20, player.AmountOf(odin));
        Assert.Equal(50_000 - 20_000, player.AmountOf(gold));
        Assert.Equal(150 - 100, player.AmountOf(fame));
        Assert.True(player.Shows("2 of 3 left"));
        Assert.True(player.Shows("30,000"));
        Assert.DoesNotContain(player.Texts, text => text.Contains("20,000"));
        player.Picture("traded");
        player.Tap(player.Card(OdinForFame));
        ReadMessage(player, "enough fame");

        // The daily limits are reset. The trade shows its price again, and only the gift is free.
        scenario.Advance(TimeSpan.FromDays(1));
        player.WaitForText("20,000");
        Assert.Single(player.Texts, "Free");
        Assert.NotNull(player.Find("odinGift"));
    }

    [Fact]
    public void Players_see_at_once_which_adventure_points_and_halcons_they_have_bought()
    {
        var player = scenario.StartInShop((odin, 100));
        player.TapShopTab("adventure");

        // A message names what the player has got.
        BuyAndWait(player, AdventurePoints, "20 Adventure Points");

        // The bar at the top also shows the new number of points.
        Assert.True(player.Shows($"{player.Account.a_lAdventurePoint}/"));

        // Buy halcons, which are materials for gear, and choose their element. A message names what the player has got.
        player.TapShopTab("stones");
        player.Tap(player.Card(Halcons));
        player.Wait(0.5f);
        player.Tap("iceChoice");
        player.WaitAndTap("take");
        player.WaitForText("Buy for 30 Odin?");
        player.Wait(0.3f);
        player.Press(Key.Enter);
        WaitForGoods(player, "20 Ice Halcons");
        player.AssertInSync();
    }

    /// <summary>The player clicks a price and "Buy" in turn, without reading.</summary>
    [Fact]
    public void Clicks_in_a_steady_rhythm_buy_the_same_goods_again_and_again()
    {
        const int Price = 8000;
        const int Purchases = 5;
        var player = scenario.StartInShop((gold, 100_000), (ticket_C, 0));
        player.TapShopTab("stones");
        player.RequireReactionTime();

        // The button "Buy" is always in the same place.
        var handOnPrice = HandOn(player, player.Card(SmithyTicket));
        Hand? handOnBuy = null;
        for (int purchase = 0; purchase < Purchases; purchase++)
        {
            handOnPrice.Press();
            player.Wait(0.6f);
            handOnBuy ??= HandOn(player, player.Widget("confirm"));
            handOnBuy.Press();
            player.Wait(0.6f);
        }

        player.Picture("tickets bought");
        Assert.Equal(Purchases, player.AmountOf(ticket_C));
        Assert.Equal(100_000 - Purchases * Price, player.AmountOf(gold));
    }

    /// <summary>
    /// A draw brings gear, which appears on cards. The button that closes them is in front of another draw.
    /// </summary>
    [Fact]
    public void A_double_click_on_Close_after_a_draw_asks_for_no_other_draw()
    {
        var player = scenario.StartInShop();
        player.TapShopTab("gear");
        Buy(player, FreeDraw);
        player.WaitAndTap("open");
        player.WaitFor(() => player.CanTap("close"));
        player.Picture("drawn");

        // From now on, presses on something that has just appeared do not count.
        player.RequireReactionTime();
        player.Wait(0.5f);

        var hand = HandOn(player, player.Widget("close"));
        hand.Press();
        player.Wait(0.15f);
        hand.Press();
        player.Wait(0.5f);

        // The cards are closed, and there is no question about another draw.
        Assert.Null(player.Find("popup_shop_result"));
        Assert.Null(player.Find("popup_msgbox"));
    }

    [Fact]
    public void Prices_update_as_soon_as_claimed_mail_makes_them_affordable()
    {
        var player = scenario.StartInShop((odin, 0));
        player.TapShopTab("boosts");

        // Without odin, the price has the colour of prices that the player can't pay.
        var price = player.Card(GoldBoost).Get<KQ_ShopItemCtrl>()!.m_vPrice!;
        var colourOfHighPrice = price.Colour;
        long account = player.Account.a_lSerialNO;
        scenario.InService(service =>
            new Ledger(service, account, "gift").SendMail(new Mail("text_key_mail_gift", odin, 500))
        );

        // Claim 500 odin from the mailbox, which opens in front of the shop.
        player.Tap("mail");
        player.WaitAndTap("collectAll");
        player.Wait(1);

        Assert.True(player.AmountOf(odin) >= 500);
        Assert.NotEqual(colourOfHighPrice, price.Colour);
    }

    [Fact]
    public void An_open_purchase_question_still_works_after_a_notice_or_a_language_change()
    {
        var player = scenario.StartInShop((odin, 1000));
        player.TapShopTab("odin");
        player.Tap(player.Card(DailyGift));
        player.Wait(0.3f);

        // While the question is open, a guild war begins, and the player changes the language. The shop is in Korean at
        // once.
        player.Client.MakeCurrent();
        KQ_AccountCtrl.a_eWarState = KQ_GuildWarState.Plunder;
        Localization.Language = "한국어";
        player.Wait(0.3f);
        Assert.True(player.Shows(Localization.Get("text_key_shop_earn_tower")));

        // The question still leads to the purchase.
        player.WaitAndTap("confirm");
        player.WaitFor(() => player.AmountOf(odin) > 1000);
    }

    [Fact]
    public void A_weekly_sale_that_ends_during_a_purchase_never_charges_more_than_the_price_shown()
    {
        var nextTuesday = new DateTime(2030, 1, 15);
        var player = scenario.StartInShop((odin, 5000), (gold, 500_000));

        // Open the tab with the item that is cheaper this week, and click its price.
        int itemOnSale = scenario.InService(service => Catalogue.FindSale(service)!.RowId);
        var row = scenario.InService(service => Catalogue.Find(service, itemOnSale)!);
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
        player.Tap(player.Card(itemOnSale));
        player.Wait(0.3f);

        // A new week begins on Tuesday, so the sale ends before the player agrees to the price.
        scenario.Advance(nextTuesday - scenario.Service.Now);
        player.WaitAndTap("confirm");

        // Nothing is charged, and the item has its normal price again.
        ReadMessage(player, "just changed");
        player.WaitFor(() => !player.Shows("This week only"));
        Assert.Equal(5000, player.AmountOf(odin));
        Assert.Equal(500_000, player.AmountOf(gold));
        Assert.Equal(row.Price, PriceOf(itemOnSale));
        player.Picture("price_risen");
    }

    [Fact]
    public void New_prices_after_a_service_restart_never_charge_more_than_the_price_shown()
    {
        using var world = new Scenario(ownContent: true);
        var player = world.StartInShop((odin, 5000));
        player.TapShopTab("stones");
        player.Tap(player.Card(CostumeStones));
        int oldPrice = PriceOf(CostumeStones);
        player.WaitForText($"Buy for {oldPrice} Odin?");

        // Raise all prices, and restart the service.
        string tablesFile = world.Content.PathOf(KQ_ChartFILE.m_strServiceFile);
        var tables = KQ_JSONCtrl.LoadFromTextFile(tablesFile)!;
        foreach (var row in tables.Rows("shop"))
            KQ_JSONCtrl.Set(row, "iPrice", 40 * KQ_JSONCtrl.GetINT(row, "iPrice"));
        File.WriteAllText(tablesFile, tables.ToString());
        world.Service.Restart();
        player.WaitAndTap("confirm");

        // The player is told that the price has changed, and pays nothing.
        ReadMessage(player, "just changed");
        player.WaitFor(() => PriceOf(CostumeStones) == 40 * oldPrice);
        Assert.Equal(5000, player.AmountOf(odin));
    }

    [Fact]
    public void The_stones_tab_sells_materials_for_the_smithy_costumes_and_ancient_force()
    {
        // The player begins without any of the materials.
        var ancientTicket = KQ_ResourceData.GetResourceType(KQ_ShopGoodsType.ancient_ticket);
        var player = scenario.StartInShop(
            (odin, 500),
            (gold, 8000),
            (ticket_C, 0),
            (costume_stone, 0),
            (ancientTicket, 0),
            (ancient_soul, 0)
        );
        player.TapShopTab("stones");

        // Buy three kinds of material. Each purchase brings one ticket, or ten stones.
        BuyAndWait(player, SmithyTicket);
        Assert.Equal(1, player.AmountOf(ticket_C));
        BuyAndWait(player, CostumeStones);
        Assert.Equal(10, player.AmountOf(costume_stone));
        BuyAndWait(player, AncientTicket);
        Assert.Equal(1, player.AmountOf(ancientTicket));

        // Choose one of the tributes for the ancient force.
        player.Tap(player.Card(Tributes));
        player.Wait(0.5f);
        player.Tap("soul");
        player.WaitAndTap("ok_btn");
        player.WaitForText("Buy for 30 Odin?");
        player.Wait(0.3f);
        player.Press(Key.Enter);
        WaitForGoods(player);
        Assert.Equal(100, player.AmountOf(ancient_soul));
        player.AssertInSync();
    }

    /// <summary>A package contains several things.</summary>
    [Fact]
    public void The_starter_package_can_be_bought_once_and_sends_its_gear_by_mail()
    {
        const int OdinInChest = 100;
        var player = scenario.StartInShop((odin, 700), (gold, 8000));
        int oldPackageCount = player.Shop.m_vPackageStrip.Count;

        BuyPackage(player, RecruitsChest, "Recruit's Chest");

        // The package is no longer offered. Its odin is paid at once, and its three items are in the mailbox.
        Assert.Equal(oldPackageCount - 1, player.Shop.m_vPackageStrip.Count);
        Assert.Equal(700 + OdinInChest, player.AmountOf(odin));
        long account = player.Account.a_lSerialNO;
        var mails = scenario.InService(service => Mailbox.GetMails(service, account));
        Assert.Equal(3, mails.Count(mail => mail.Item != null));

        // A hint will tell the player that this mail has arrived.
        Assert.Equal(KQ_MailPreviewMsgType.Package, (KQ_MailPreviewMsgType)player.Account.a_iLevelupMail);
        player.AssertInSync();
    }

    [Fact]
    public void Bought_packages_run_for_days_and_the_Plus_Club_adds_a_bonus_to_Odin_trades()
    {
        const int PriceOfSupply = 300;
        const int PriceOfClub = 100;
        const int GiftWithClubBonus = 36;
        var player = scenario.StartInShop((odin, 700));
        BuyPackage(player, FifteenDaySupply, "15-Day Supply");
        player.Picture("supply");

        // While the package runs, it can't be bought again.
        TapBuyButton(player, FifteenDaySupply);
        ReadMessage(player, "Days left: 15");

        Assert.True(player.Hides("text_key_shop_club_member"));
        BuyPackage(player, PlusClub, "Plus Club");
        Assert.True(player.Shows("Plus Club member"));
        player.Picture("club");

        // Members get a fifth more gold and odin in the odin tab.
        player.TapShopTab("odin");
        Assert.True(player.Shows("Club bonus +5,000"));
        BuyAndWait(player, DailyGift, "30 Odin");
        player.Picture("club_odin");
        Assert.Equal(700 - PriceOfSupply - PriceOfClub + GiftWithClubBonus, player.AmountOf(odin));
        player.AssertInSync();
    }

    [Theory]
    [InlineData(RecruitsChest, Key.PadPageDown)]
    [InlineData(FifteenDaySupply, Key.PadLeft)]
    public void The_focus_stays_visible_on_a_package_that_was_already_bought(int neighbour, Key keyToPackage)
    {
        var player = scenario.StartInShop((odin, 700), (gold, 8000));
        player.TapShopTab("packages");
        BuyPackage(player, SmithsBundle, "Smith's Bundle");

        // Begin on the page before or after it, and turn to the bought package with the gamepad.
        player.Shop.ChangeSelectBanner(neighbour);
        player.Wait(1);
        player.FocusedControl = player.Widget("buy");
        player.Press(keyToPackage);
        player.Wait(1);

        // Instead of the button "Buy", the page has one that says how long the player has to wait.
        player.Picture($"after {keyToPackage}");
        Assert.Equal(SmithsBundle, player.PackageShown);
        Assert.Equal("wait", player.FocusedControl?.Name);
    }

    private static int PriceOf(int item) => KQ_ShopMGR.a_inst.GetShopData(item)!.a_iPriceValue;

    private static Hand HandOn(Player player, SceneObject button) =>
        new(player, "mouse", button.Get<Widget>()!.ScreenBounds.Centre);

    private static void Buy(Player player, int item)
    {
        player.Tap(player.Card(item));
        player.Wait(0.3f);
        player.WaitAndTap("confirm");
    }

    private static void BuyAndWait(Player player, int item, string goods = "")
    {
        Buy(player, item);
        WaitForGoods(player, goods);
    }

    /// <summary>Waits for the message that names the goods. It must not prevent the next purchase.</summary>
    private static void WaitForGoods(Player player, string goods = "")
    {
        string message = $"You received: {goods}";
        player.WaitFor(() => player.Shows(message) && player.CanTap("gearTab"));
        player.WaitFor(() => !player.Shows(message));
    }

    private static void ReadMessage(Player player, string message)
    {
        player.WaitForText(message);
        player.Wait(0.3f);
        player.Back();
        player.WaitFor(() => player.CanTap("gearTab"));
        player.Wait(0.3f);
    }

    private static void BuyPackage(Player player, int package, string name)
    {
        TapBuyButton(player, package);
        player.Press(Key.Enter);
        ReadMessage(player, $"You received: {name}");
    }

    private static void TapBuyButton(Player player, int package)
    {
        player.Shop.ChangeSelectBanner(package);
        player.Wait(0.5f);
        player.Tap("buy");
        player.Wait(0.3f);
    }

    private static void CloseCards(Player player)
    {
        player.WaitAndTap("open");
        player.WaitAndTap("close");
        player.Wait(0.5f);

        // The game may suggest to equip the new gear.
        if (!player.CanTap("gearTab"))
        {
            player.Back();
            player.Wait(0.3f);
        }
    }
}
