using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Scenarios.ShopItems;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the shop. A purchase is a click on the item's card and one on the button of the question ("confirm"). A draw
/// brings a random piece of gear. Halcons are materials for gear, and the player chooses their element.
/// </summary>
public sealed class ShopScenarios : IDisposable
{
    // Prices in odin.
    private const int PriceOfSupply = 300;
    private const int PriceOfClub = 100;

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
        player.InputQueue.Move(new Vector2(0, -350));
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

        // The mouse wheel turns back to the first page.
        player.InputQueue.Wheel(Vector2.Zero, 1);
        player.Wait(0.6f);
        Assert.Equal(RecruitsChest, player.PackageShown);

        // When the player drags the first page to the right, the last page appears.
        player.Drag("packageScroll", new Vector2(200, 0));
        Assert.Equal(ChallengePackage, player.PackageShown);
        player.Picture("package_challenge", afterSeconds: 1);
    }

    [Fact]
    public void Leaving_the_shop_frees_the_pictures_of_its_banners()
    {
        // Open all tabs. The same three banners are above each of them.
        var player = scenario.StartInShop((odin, 250));
        foreach (string tab in new[] { "gear", "stones", "adventure", "fame", "boosts", "odin" })
        {
            player.TapShopTab(tab);
            player.Picture(tab);
        }
        var banners = player.Shop.m_vBannerStrip.m_vPages.Items;
        var pictures = banners.ConvertAll(banner => banner.Get<Sprite>()!.Texture!);
        Assert.Equal(3, pictures.Count);

        // Leave the shop. A second later, the pictures are no longer in memory.
        player.PressEscape();
        player.WaitForScene(KQ_ResMGR.CharacterScene);
        player.Wait(1);
        Assert.DoesNotContain(pictures, picture => picture.Exists());
    }

    [Fact]
    public void The_free_draw_is_possible_once_a_day_and_its_countdown_survives_a_restart()
    {
        var player = scenario.StartInShop((odin, 1000));
        GetFreeDraw(player);

        // It is 10:10, and the next free draw is possible after midnight. Until then, a click on it does nothing.
        player.WaitForText("13h 49m");
        player.Tap(player.ShopCard(FreeDraw));
        player.Wait(0.3f);
        Assert.False(player.CanTap("confirm"));
        player.Picture("countdown");

        // After a restart, the countdown goes on. There are still more than 13 hours and 40 minutes left.
        player = scenario.RestartGame(player).SignIn().GoTo(KQ_Constant.m_strSceneShop).WaitForShop();
        player.TapShopTab("gear");
        Assert.True(player.Shows("13h 4"));

        // The next free draw is possible on the next day.
        scenario.AdvanceClock(TimeSpan.FromDays(1));
        player.WaitForText("Claim now");
        AssertWaitingAllocatesNothing(player);
        OpenAndCloseQuestionByKeyboard(player);
    }

    /// <summary>Some missions count draws or new gear.</summary>
    [Fact]
    public void The_free_draw_counts_for_missions_as_a_draw_and_as_new_gear_but_not_as_a_draw_that_costs_Odin()
    {
        var player = scenario.StartInShop();
        player.TapShopTab("gear");
        var getProgress = player.TrackMissionProgress(
            KQ_MissionConditionType.gacha_try,
            KQ_MissionConditionType.earn_gear,
            KQ_MissionConditionType.gacha_cash
        );

        Buy(player, FreeDraw);
        CloseCards(player);

        int[] progress = getProgress();
        int draws = progress[0];
        int newGear = progress[1];
        int drawsThatCostOdin = progress[2];
        Assert.Equal(1, draws);
        Assert.Equal(1, newGear);
        Assert.Equal(0, drawsThatCostOdin);
    }

    /// <summary>Of ten pieces of gear, which appear on cards, one has at least the grade "ancient".</summary>
    [Fact]
    public void Ten_draws_with_a_lost_reply_give_ten_items_once_and_show_the_ancient_one_last()
    {
        var player = scenario.StartInShop((odin, 1000));
        player.TapShopTab("gear");
        int oldItemCount = player.HeroRecord.a_vITEMs.Count;

        // The first two replies are lost. So the game sends the purchase three times: at first, again by itself, and
        // once more when the player clicks "Retry".
        scenario.Faults.Fail(KQ_API.kq_shop_purchase, Fault.Lost, times: 2);
        Buy(player, TenDraws);
        player.TapButton("text_key_ui_popup_retry");
        player.WaitAndTap("open");
        player.Picture("ten", afterSeconds: 2);
        var items = player.HeroRecord.a_vITEMs;
        Assert.Equal(oldItemCount + 10, items.Count);
        player.AssertSameDataAsService();

        // The service puts the ancient item into the bag before the nine others, but it is on the last card.
        var ancientItem = items[oldItemCount];
        Assert.True(ancientItem.a_eGrade >= KQ_ItemGradeType.ancient);
        Assert.Equal(ancientItem, player.Shop.a_vShopResultCTRL!.m_vCards[9].Item);
    }

    [Fact]
    public void Items_that_do_not_fit_into_the_bag_cost_nothing()
    {
        // The bag has room for nine items.
        var player = scenario.StartInShop((odin, 3000));
        var hero = player.Account.GetCharacterDB()!;
        hero.a_iInvenCountMAX = hero.a_vITEMs.Count + 9;
        player.TapShopTab("gear");

        // Ten items don't fit.
        Buy(player, TenDraws);

        player.WaitForMessageBox("text_key_error_inven_full");
        Assert.Equal(3000, player.AmountOf(odin));
    }

    [Fact]
    public void A_purchase_without_enough_Odin_leads_to_the_tab_where_players_get_some()
    {
        var player = scenario.StartInShop((odin, 0));
        player.TapShopTab("boosts");

        Buy(player, GoldBoost);

        // The daily gift is in the Odin tab, and brings odin.
        player.WaitForText("Daily gift");
    }

    [Fact]
    public void After_a_player_has_declined_to_get_Odin_the_shop_opens_at_the_packages_again()
    {
        var player = scenario.StartInShop((odin, 0));
        player.TapShopTab("boosts");

        // The boost costs odin. The game offers to open the tab for that.
        player.Tap(player.ShopCard(GoldBoost));
        player.AnswerMessageBox("text_key_ui_odin_shortage", "text_key_ui_cancel");
        player.WaitUntilIdle().PressEscape();
        player.WaitForScene(KQ_ResMGR.CharacterScene);

        player.GoTo(KQ_Constant.m_strSceneShop).WaitForShop();
        Assert.True(player.Shop.GetTabSelect(KQ_ShopTabType.package)!.Active);
    }

    /// <summary>The Odin tab has a free gift, and trades that bring odin for gold or fame.</summary>
    [Fact]
    public void The_gift_and_the_trades_in_the_Odin_tab_have_daily_limits()
    {
        var player = scenario.StartInShop((odin, 0), (gold, 50_000), (fame, 150));
        player.TapShopTab("odin");
        Assert.NotNull(player.Find("odinGift"));

        // The tab has lost its mark for something free when the player has claimed the daily gift.
        BuyAndWait(player, DailyGift, "30 Odin");
        Assert.Equal(30, player.AmountOf(odin));
        Assert.Null(player.Find("odinGift"));
        Assert.NotNull(player.Find("gearGift"));

        // The trade for gold is possible once a day, so its price of 20,000 disappears.
        TradeGoldAndFameForOdin(player);
        Assert.DoesNotContain(player.Texts, text => text.Contains("20,000"));
        player.Picture("traded");

        // The trade for fame is possible two more times, but the player has not enough fame left.
        Assert.True(player.Shows("2 of 3 left"));
        player.Tap(player.ShopCard(OdinForFame));
        ReadMessage(player, "enough fame");

        // On the next day, the gift and the trade for gold are possible again.
        scenario.AdvanceClock(TimeSpan.FromDays(1));
        player.WaitForText("20,000");
        Assert.Single(player.Texts, "Free");
        Assert.NotNull(player.Find("odinGift"));
    }

    [Fact]
    public void Players_see_at_once_which_adventure_points_and_halcons_they_have_bought()
    {
        var player = scenario.StartInShop((odin, 100));
        player.TapShopTab("adventure");
        BuyAndWait(player, AdventurePoints, "20 Adventure Points");

        player.TapShopTab("stones");
        BuyWithChoice(player, Halcons, choice: "iceChoice", button: "take");
        WaitForGoods(player, "20 Ice Halcons");
        player.AssertSameDataAsService();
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

        var handOnPrice = HandOn(player, player.ShopCard(SmithyTicket));
        Hand? handOnBuy = null;
        for (int purchase = 0; purchase < Purchases; purchase++)
        {
            handOnPrice.Press();
            player.Wait(0.6f);

            // The button "Buy" is in the same place each time.
            handOnBuy ??= HandOn(player, player.Widget("confirm"));
            handOnBuy.Press();
            player.Wait(0.6f);
        }

        player.Picture("tickets bought");
        Assert.Equal(Purchases, player.AmountOf(ticket_C));
        Assert.Equal(100_000 - Purchases * Price, player.AmountOf(gold));
    }

    /// <summary>The button that closes the cards with the gear is in front of another draw.</summary>
    [Fact]
    public void A_double_click_on_Close_after_a_draw_asks_for_no_other_draw()
    {
        var player = scenario.StartInShop();
        player.TapShopTab("gear");
        Buy(player, FreeDraw);
        player.WaitAndTap("open");
        player.WaitFor(() => player.CanTap("close"));
        player.Picture("drawn");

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
        var price = player.ShopCard(GoldBoost).Get<KQ_ShopItemCtrl>()!.m_vPrice!;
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
    public void An_open_purchase_question_still_works_after_the_shop_behind_it_has_been_updated()
    {
        var player = scenario.StartInShop((odin, 1000));

        // Click the daily gift, which opens a question. One of the texts behind it is the name of a tower.
        player.TapShopTab("odin");
        Assert.True(player.Shows("Tower of Kaya"));
        player.Tap(player.ShopCard(DailyGift));
        player.Wait(0.3f);

        // While the question is open, a guild war begins, and the player changes the language to Korean. Both make the
        // shop update its texts, and the name of the tower is Korean now.
        player.Client.MakeCurrent();
        KQ_AccountCtrl.a_eWarState = KQ_GuildWarState.Plunder;
        Localization.Language = "한국어";
        player.Wait(0.3f);
        string koreanNameOfTower = Localization.Get("text_key_shop_earn_tower");
        Assert.True(player.Shows(koreanNameOfTower));

        // The question still leads to the purchase.
        player.WaitAndTap("confirm");
        player.WaitFor(() => player.AmountOf(odin) > 1000);
    }

    /// <summary>Each week, one item of the shop is cheaper.</summary>
    [Fact]
    public void A_weekly_sale_that_ends_during_a_purchase_never_charges_more_than_the_price_shown()
    {
        var nextTuesday = new DateTime(2030, 1, 15);
        var player = scenario.StartInShop((odin, 5000), (gold, 500_000));
        var itemOnSale = scenario.InService(service => Catalogue.Find(service, Catalogue.FindSale(service)!.RowId)!);

        // Click the low price of the item.
        player.TapShopTab(NameOf(itemOnSale.Tab));
        Assert.True(player.Shows("This week only"));
        player.Tap(player.ShopCard(itemOnSale.Id));
        player.Wait(0.3f);

        // The sale ends on Tuesday, just before the player agrees to the price.
        scenario.AdvanceClock(nextTuesday - scenario.Service.Now);
        player.WaitAndTap("confirm");

        // Nothing is charged, and the item has its normal price again.
        ReadMessage(player, "just changed");
        player.WaitFor(() => !player.Shows("This week only"));
        Assert.Equal(5000, player.AmountOf(odin));
        Assert.Equal(500_000, player.AmountOf(gold));
        int normalPrice = itemOnSale.Price;
        Assert.Equal(normalPrice, PriceOf(itemOnSale.Id));
        player.Picture("price_risen");
    }

    [Fact]
    public void New_prices_after_a_service_restart_never_charge_more_than_the_price_shown()
    {
        using var world = new Scenario(ownContent: true);
        var player = world.StartInShop((odin, 5000));
        player.TapShopTab("stones");
        player.Tap(player.ShopCard(CostumeStones));
        int oldPrice = PriceOf(CostumeStones);
        player.WaitForText("Get this?");

        // All prices rise before the player agrees.
        MultiplyPrices(world.Content, factor: 40);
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
        const int StonesPerPurchase = 10;
        const int SoulsPerPurchase = 100;
        var ancientTicket = KQ_ResourceData.GetResourceType(KQ_ShopGoodsType.ancient_ticket);
        var player = StartWithout(ticket_C, costume_stone, ancientTicket, ancient_soul);
        player.TapShopTab("stones");

        BuyAndWait(player, SmithyTicket);
        Assert.Equal(1, player.AmountOf(ticket_C));

        BuyAndWait(player, CostumeStones);
        Assert.Equal(StonesPerPurchase, player.AmountOf(costume_stone));

        BuyAndWait(player, AncientTicket);
        Assert.Equal(1, player.AmountOf(ancientTicket));

        // There are several tributes for the ancient force. Choose the souls.
        BuyWithChoice(player, Tributes, choice: "soul", button: "ok_btn");
        WaitForGoods(player);
        Assert.Equal(SoulsPerPurchase, player.AmountOf(ancient_soul));
        player.AssertSameDataAsService();
    }

    [Fact]
    public void The_starter_package_can_be_bought_once_and_sends_its_gear_by_mail()
    {
        const int OdinInPackage = 100;
        const int ItemsInPackage = 3;
        var player = scenario.StartInShop((odin, 700), (gold, 8000));
        int oldPackageCount = player.Shop.m_vPackageStrip.Count;

        // The package disappears from the shop.
        BuyPackage(player, RecruitsChest, "Recruit's Chest");
        Assert.Equal(oldPackageCount - 1, player.Shop.m_vPackageStrip.Count);

        // Its odin is paid at once, and its gear comes by mail.
        Assert.Equal(700 + OdinInPackage, player.AmountOf(odin));
        long account = player.Account.a_lSerialNO;
        var mails = scenario.InService(service => Mailbox.GetMails(service, account));
        Assert.Equal(ItemsInPackage, mails.Sum(mail => mail.Gear.Count));
        player.AssertSameDataAsService();

        // A hint will tell the player that mail from a package has arrived.
        var hint = (KQ_MailPreviewMsgType)player.Account.a_iLevelupMail;
        Assert.Equal(KQ_MailPreviewMsgType.Package, hint);
    }

    /// <summary>Some packages bring something on each of several days.</summary>
    [Fact]
    public void A_running_package_can_not_be_bought_again_and_the_Plus_Club_adds_Odin_to_the_daily_gift()
    {
        const int Gift = 30;
        const int ClubBonus = 6;
        var player = scenario.StartInShop((odin, 700));

        // Buy a package that runs for 15 days, and try to buy it once more.
        BuyPackage(player, FifteenDaySupply, "15-Day Supply");
        player.Picture("supply");
        TapBuyButton(player, FifteenDaySupply);
        ReadMessage(player, "Days left: 15");

        // In the Odin tab, members of the Plus Club get a fifth more gold and odin.
        JoinPlusClub(player);
        player.TapShopTab("odin");
        Assert.True(player.Shows("Club bonus +5,000"));
        BuyAndWait(player, DailyGift, $"{Gift} Odin");
        player.Picture("club_odin");
        Assert.Equal(700 - PriceOfSupply - PriceOfClub + Gift + ClubBonus, player.AmountOf(odin));
        player.AssertSameDataAsService();
    }

    /// <summary>
    /// Each package has a page with a button "Buy". After the purchase, another button ("wait") says when the player
    /// can buy the package again. The focus must not stay on a button that has disappeared.
    /// </summary>
    [Theory]
    [InlineData(RecruitsChest, Key.PadPageDown)] // From the page before the bought package.
    [InlineData(FifteenDaySupply, Key.PadLeft)] // From the page after it.
    public void The_focus_stays_visible_on_a_package_that_was_already_bought(int neighbour, Key keyToPackage)
    {
        var player = scenario.StartInShop((odin, 700), (gold, 8000));
        player.TapShopTab("packages");
        BuyPackage(player, SmithsBundle, "Smith's Bundle");

        // The focus is on the button "Buy" of a package next to the bought one.
        player.Shop.ChangeSelectBanner(neighbour);
        player.Wait(1);
        player.FocusedControl = player.Widget("buy");

        // The player turns to the bought package with the gamepad.
        player.Press(keyToPackage);
        player.Wait(1);
        player.Picture($"after {keyToPackage}");
        Assert.Equal(SmithsBundle, player.PackageShown);
        Assert.Equal("wait", player.FocusedControl?.Name);
    }

    [Fact]
    public void The_choice_of_halcons_can_be_used_again_after_a_failed_purchase()
    {
        const int OldHalcons = 7;
        const int BoughtHalcons = 20;
        var player = scenario.StartInShop((odin, 5000), (gold, 5_000_000), (thunder_halcon, OldHalcons));
        OpenChoiceOfHalcons(player);

        // The window says how many thunder halcons the player will have.
        ChooseThunderInsteadOfFire(player);
        Assert.Equal($"{OldHalcons + BoughtHalcons}", player.TextOf("thunder/held"));

        // The purchase fails, and the player closes the error message.
        scenario.Faults.Fail(KQ_API.kq_begin_update, Fault.Refused, times: 99);
        BuyChosenHalcons(player);
        player.WaitForText("Can't connect to the server");
        player.Step(15);
        player.PressEscape();

        // The window with the choice is still open, and the next attempt succeeds.
        scenario.Faults.ClearFaults();
        BuyChosenHalcons(player);
        player.WaitFor(() => player.AmountOf(thunder_halcon) > OldHalcons);
        Assert.Equal(OldHalcons + BoughtHalcons, player.AmountOf(thunder_halcon));
    }

    private static int PriceOf(int item) => KQ_ShopMGR.a_inst.GetShopData(item)!.a_iPriceValue;

    private static string NameOf(KQ_ShopTabType tab) =>
        tab switch
        {
            KQ_ShopTabType.gear => "gear",
            KQ_ShopTabType.upgrade_stone => "stones",
            KQ_ShopTabType.advpoint => "adventure",
            _ => "boosts",
        };

    /// <summary>Changes all prices of the shop. The service reads them when it starts.</summary>
    private static void MultiplyPrices(ContentFolder content, int factor)
    {
        string tablesFile = content.PathOf(KQ_ChartFILE.m_strServiceFile);
        var tables = KQ_JSONCtrl.LoadFromTextFile(tablesFile)!;
        foreach (var row in tables.Rows("shop"))
            KQ_JSONCtrl.Set(row, "iPrice", factor * KQ_JSONCtrl.GetINT(row, "iPrice"));
        File.WriteAllText(tablesFile, tables.ToString());
    }

    private static Hand HandOn(Player player, SceneObject button) =>
        new(player, "mouse", button.Get<Widget>()!.ScreenBounds.Centre);

    private static void Buy(Player player, int item)
    {
        player.Tap(player.ShopCard(item));
        player.Wait(0.3f);
        player.WaitAndTap("confirm");
    }

    private static void GetFreeDraw(Player player)
    {
        player.TapShopTab("gear");
        Buy(player, FreeDraw);
        CloseCards(player);
    }

    /// <summary>Starts in the shop with enough odin and gold, but without any of these materials.</summary>
    private Player StartWithout(params KQ_ResourceType[] materials) =>
        scenario.StartInShop([(odin, 500), (gold, 8000), .. materials.Select(type => (type, 0L))]);

    private static void AssertWaitingAllocatesNothing(Player player)
    {
        player.Wait(1);
        Assert.Equal(0, player.BytesAllocatedInFrames(60));
    }

    /// <summary>Enter opens the question whether to claim or buy something, and Escape closes it.</summary>
    private static void OpenAndCloseQuestionByKeyboard(Player player)
    {
        player.Press(Key.Enter);
        player.WaitFor(() => player.CanTap("confirm"));
        player.Press(Key.Escape);
        player.WaitFor(() => !player.CanTap("confirm"));
    }

    /// <summary>
    /// Gets 20 odin for 20,000 gold, and as much for 100 fame. The offers must stay in place when the account is loaded
    /// again before that.
    /// </summary>
    private static void TradeGoldAndFameForOdin(Player player)
    {
        player.Run(player.Account.Load(onFinish: null));
        player.Wait(0.5f);
        long oldOdin = player.AmountOf(odin);
        long oldGold = player.AmountOf(gold);
        long oldFame = player.AmountOf(fame);

        BuyAndWait(player, OdinForGold, "20 Odin");
        BuyAndWait(player, OdinForFame, "20 Odin");

        Assert.Equal(oldOdin + 20 + 20, player.AmountOf(odin));
        Assert.Equal(oldGold - 20_000, player.AmountOf(gold));
        Assert.Equal(oldFame - 100, player.AmountOf(fame));

        // The bar at the top shows the remaining gold.
        Assert.True(player.Shows($"{player.AmountOf(gold):N0}"));
    }

    private static void JoinPlusClub(Player player)
    {
        Assert.True(player.IsTextAbsent("text_key_shop_club_member"));
        BuyPackage(player, PlusClub, "Plus Club");
        Assert.True(player.Shows("Plus Club member"));
        player.Picture("club");
    }

    private static void OpenChoiceOfHalcons(Player player)
    {
        Assert.True(player.Shop.OpenUpgradeStoneSelector(Halcons, vMission: null));
        player.Picture("selector_empty");
        player.Step(20);

        // The window also says how many halcons the player has.
        string[] elements = ["fire", "ice", "thunder", "poison", "dark"];
        foreach (var (index, element) in elements.Index())
            Assert.Equal($"{player.AmountOf(fire_halcon + index):N0}", player.TextOf($"{element}/held"));
    }

    private static void ChooseThunderInsteadOfFire(Player player)
    {
        player.Tap("fireChoice/pick");
        player.Tap("thunderChoice/pick");
        player.Wait(0.5f);
        player.Picture("selector");
    }

    /// <summary>Presses the button below the choice, and agrees to the price with Enter.</summary>
    private static void BuyChosenHalcons(Player player)
    {
        player.WaitAndTap("take");
        player.Step(15);
        player.Press(Key.Enter);
    }

    /// <summary>Buys one of several goods that the same card offers, without waiting for them.</summary>
    /// <param name="button">The button below the choice.</param>
    private static void BuyWithChoice(Player player, int item, string choice, string button)
    {
        player.Tap(player.ShopCard(item));
        player.Wait(0.5f);
        player.Tap(choice);
        player.WaitAndTap(button);
        player.WaitForText("Get this?");
        player.Wait(0.3f);
        player.Press(Key.Enter);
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
        player.PressEscape();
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
            player.PressEscape();
            player.Wait(0.3f);
        }
    }
}
