using System.Runtime.CompilerServices;
using Orvane.Service;
using static Orvane.Game.KQ_CostumeModifyType;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the costume shop, which also lists the player's own costumes, and the same list in the inventory. For each
/// gear set the player chooses the costume that the hero shows ("wear"), up to three whose stats count ("statUse"), and
/// one that gives the weapon its element ("partUse"). The slots of a costume are the parts of the gear that get its
/// element. Only a costume of the max level can get a higher grade, and only another one can be levelled up. Each hero
/// begins with two costumes.
/// </summary>
public sealed class CostumeScenarios : IDisposable
{
    private const string Shop = "ui_scene_costume";
    private const string Inventory = "ui_scene_inventory";

    /// <summary>The window with the details of one costume.</summary>
    private const string Details = "popup_costume_detailinfo_item";

    private const int WinterWings = 1031;
    private const int PriceOfWinterWings = 600;
    private const KQ_ItemGradeType GradeOfWinterWings = KQ_ItemGradeType.hero;

    private readonly Scenario scenario = new();
    private Player player = null!;

    private KQ_CharacterDB Hero => player.Account.GetCharacterDB()!;

    private CostumeScreen Screen => player.InGame(() => (CostumeScreen)KQ_UIBase.a_vCurrentUI!);

    private KQ_CostumeItem? WornCostume => Hero.a_vCOSTUMEs.OfType<KQ_CostumeItem>().SingleOrDefault();

    /// <summary>The hero's attack, as the screen shows it.</summary>
    private int Attack => int.Parse(player.TextOf("hero/attack").Replace(",", ""));

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Costumes_of_every_class_can_be_tried_on_but_only_bought_for_a_hero_of_the_class()
    {
        OpenShop();
        player.Picture("shop");

        // Try on three parts. The figure shows them, but the hero has no new costume.
        string[] oldLook = GetLook();
        player.TapInRow("Winter Garb");
        player.TapInRow("Winter Wings");
        player.TapInRow("Winter Greatsword");
        player.Picture("winter");
        Assert.NotEqual(oldLook, GetLook());
        Assert.Null(WornCostume);

        // The costumes for sabers can be tried on too, although the player has no hero of this class.
        player.Tap("saber");
        player.TapInRow("Winter Wings");
        player.TapInRow("Winter Garb");

        // Turn the figure, so that the picture also shows the wings.
        player.Drag("figure", new Vector2(150, 0));
        player.Picture("other_class");

        player.Tap("buy/button");
        player.WaitForText("Create a hero of this class");
    }

    [Fact]
    public void A_bought_costume_is_listed_first_and_not_worn_yet()
    {
        OpenShop();
        player.TapInRow("Winter Wings");
        long oldOdin = player.Account.GetResources(odin);

        TapAndConfirm("buy/button");
        Assert.Equal(oldOdin - PriceOfWinterWings, player.Account.GetResources(odin));

        // A window describes the new costume. Close it, and look at the list of owned costumes.
        player.WaitForText("element slots");
        player.Picture("bought");
        player.WaitAndTap("bought/ok");
        player.WaitAndTap("ownedTab");

        var firstCostume = Screen.ListedCostumes[0];
        Assert.Equal(WinterWings, firstCostume.a_vCostumeItemData!.a_iID);
        Assert.Equal(GradeOfWinterWings, firstCostume.a_eGrade);
        Assert.Null(WornCostume);
        player.AssertSameDataAsService();
    }

    [Fact]
    public void Pressing_Enter_repeatedly_buys_one_costume_and_no_second_one()
    {
        OpenShop();
        player.TapInRow("Winter Wings");
        long oldOdin = player.Account.GetResources(odin);
        player.FocusedControl = player.Widget("buy/button");

        // The first presses buy the costume and close its description. After that, the player still goes on pressing.
        for (int press = 0; press < 8; press++)
        {
            player.Press(Key.Enter);
            Settle();
        }

        Assert.Equal(oldOdin - PriceOfWinterWings, player.Account.GetResources(odin));
    }

    [Theory]
    [InlineData(Shop)]
    [InlineData(Inventory)]
    public void A_costume_can_change_the_heros_look_and_attack_and_the_weapons_element(string scene)
    {
        OpenOwnCostumes(scene, furtherCostumes: 3);
        var costume = Screen.ListedCostumes.First(one => one.a_vUseSTATs[0] == KQ_StatType.AP);
        string[] oldLook = GetLook();
        int oldAttack = Attack;
        OpenDetails(costume);

        TapAndWait($"{Details}/wear");
        Assert.NotEqual(oldLook, GetLook());

        TapAndWait($"{Details}/statUse");
        Assert.Equal(oldAttack + costume.GetSTAT(KQ_StatType.AP), Attack);
        Assert.Equal("1 / 3", player.TextOf("appliedCount"));
        player.Picture($"applied_{scene}");

        TapAndWait($"{Details}/partUse");
        string elementIcon = KQ_ResMGR.GetElementIconName(costume.a_eElementType);
        Assert.Equal(elementIcon, player.Widget("gear/weapon/element").Get<Sprite>()!.SpriteName);
        player.Picture($"detail_{scene}");

        player.PressEscape();
        Assert.Null(player.Find(Details));
        player.AssertSameDataAsService();
    }

    [Fact]
    public void A_costume_in_the_list_is_marked_with_its_gear_set_only_while_the_set_uses_it()
    {
        string[] marks = ["slot/set1", "useStats/set1", "useElement/set1"];
        OpenOwnCostumes(Shop);
        var costume = Screen.ListedCostumes[0];
        Assert.All(marks, mark => Assert.Null(player.Find(mark)));

        UseInAllThreeWays(costume);
        Assert.All(marks, mark => Assert.NotNull(player.Find(mark)));

        // The same buttons end each use.
        UseInAllThreeWays(costume);
        Assert.All(marks, mark => Assert.Null(player.Find(mark)));
    }

    [Fact]
    public void The_stats_of_only_three_costumes_count_for_a_gear_set()
    {
        OpenOwnCostumes(Shop, furtherCostumes: 3);

        // Let the stats of four costumes count. The fourth one is refused.
        foreach (var costume in Screen.ListedCostumes.Take(4))
            TapStatsInRow(costume);

        Assert.True(player.Shows("can't take any more costume stats"));
        Assert.Equal(3, StatCostumesOf(gearSet: 1).Count);
    }

    [Fact]
    public void Each_gear_set_keeps_its_own_costumes_after_a_restart()
    {
        OpenOwnCostumes(Shop, furtherCostumes: 3);
        var costumeOfSet1 = Screen.ListedCostumes[0];
        var costumeOfSet2 = Screen.ListedCostumes[1];
        UseInAllThreeWays(costumeOfSet1);

        // Set 2 has no costumes yet.
        SwitchToGearSet2();
        string[] lookWithoutCostume = GetLook();
        Assert.Equal("0 / 3", player.TextOf("appliedCount"));

        // There, choose the costume of set 1 for the element, and replace it with another one. Set 1 must not change.
        TapElementInRow(costumeOfSet1);
        TapElementInRow(costumeOfSet2);

        // Wear the other costume, and take it off with the same button.
        OpenDetails(costumeOfSet2);
        TapAndWait($"{Details}/wear");
        TapAndWait($"{Details}/wear");
        Assert.Equal(lookWithoutCostume, GetLook());
        player.AssertSameDataAsService();

        // The hero uses set 1, and wears its costume. Set 3 was never changed.
        player = scenario.RestartGame(player).SignIn();
        Assert.Equal(costumeOfSet1.a_lGUID, WornCostume!.a_lGUID);
        AssertCostumes(gearSet: 1, forElement: costumeOfSet1, forStats: costumeOfSet1);
        AssertCostumes(gearSet: 2, forElement: costumeOfSet2, forStats: null);
        AssertCostumes(gearSet: 3, forElement: null, forStats: null);
    }

    [Fact]
    public void Dressing_another_hero_in_a_costume_does_not_change_the_current_hero()
    {
        OpenShopWithBursterAndBlade();
        LetBladeTryOnCostumes();

        // The list of owned costumes has no button for sabers, because the player has none.
        ShowOwnCostumes();
        Assert.False(player.CanTap("saber"));

        // The blade can use each gear set, also the one that the burster uses.
        var blade = player.Account.GetCharDB(btSlot: 2)!;
        TapAndWait("gearSet3");
        TapAndWait("gearSet1");
        Assert.Equal(KQ_GearSetType.set_0, blade.a_eGearSetID);

        // Use one of the blade's own costumes in the third gear set.
        TapAndWait("gearSet3");
        var costume = Screen.ListedCostumes[0];
        OpenDetails(costume);
        TapAndWait($"{Details}/wear");
        TapAndWait($"{Details}/statUse");

        // The sets count from 0, so this is the third one.
        Assert.True(blade.IsCostumeEquipped(costume, KQ_GearSetType.set_2));
        Assert.NotEqual(0, blade.GetCostumeSTAT(KQ_StatType.AP));

        // The burster still uses the first gear set, and has no stats from costumes.
        Assert.Equal(KQ_GearSetType.set_0, Hero.a_eGearSetID);
        Assert.Equal(0, Hero.GetCostumeSTAT(KQ_StatType.AP));
        player.AssertSameDataAsService();
    }

    [Fact]
    public void The_costume_shop_updates_the_heros_stats_at_once_when_gear_changes()
    {
        OpenOwnCostumes(Shop);
        int oldAttack = Attack;

        // Take the weapon off. The attack on the screen becomes lower at once.
        long weapon = Hero.GetGearItem(KQ_EquipPart.weapon)!.a_lGUID;
        player.Run(player.Account.DoAPI_ITEM_EQUIP(bAllRelease: false, lEquipSerialNo: 0, weapon));
        player.Step(2);

        Assert.InRange(Attack, 0, oldAttack - 1);
    }

    /// <summary>A costume has three stats and three slots.</summary>
    [Fact]
    public void Invalid_costume_stats_and_slots_show_as_empty_lines()
    {
        const int AttackStat = 1;
        const int RingSlot = 9;
        OpenShop();
        var costume = Hero.a_vCOSTUMEITEMs[0];

        // The other numbers are invalid.
        costume.SetIDs(Stat, [-4, 999, AttackStat]);
        costume.SetIDs(Part, [255, RingSlot, 70]);
        ShowOwnCostumes();
        OpenDetails(costume);

        Assert.Equal("", player.TextOf("statLines/name1"));
        Assert.Equal("", player.TextOf("statLines/value1"));
        Assert.Equal("", player.TextOf("statLines/name2"));
        Assert.Equal("", player.TextOf("statLines/value2"));
        Assert.Equal("Attack", player.TextOf("statLines/name3"));

        Assert.Equal("", player.TextOf("partLines/name1"));
        Assert.Equal("Ring", player.TextOf("partLines/name2"));
        Assert.Equal("", player.TextOf("partLines/name3"));
    }

    [Fact]
    public void Levelling_up_a_costume_costs_stones_for_each_level()
    {
        const int StonesPerLevel = 3;
        OpenOwnCostumes(Shop);
        var costume = Screen.ListedCostumes[0];
        long oldStones = player.Account.GetResources(costume_stone);
        OpenDetails(costume);
        player.Tap($"{Details}/raise");

        // Raise the costume from level 1 to level 6.
        LevelUpInOpenWindow(levels: 5);
        Assert.Equal(6, costume.a_iUpgrade);
        Assert.Equal(oldStones - 5 * StonesPerLevel, player.Account.GetResources(costume_stone));

        // The window closes when the costume reaches the max level, which is 20.
        LevelUpInOpenWindow(levels: 14);
        Assert.Null(player.Find("popup_costume_reinforce"));
        player.AssertSameDataAsService();
    }

    [Fact]
    public void Only_a_costume_of_the_max_level_can_be_upgraded_to_the_next_grade()
    {
        OpenOwnCostumes(Shop, prepare: hero => hero.Record.a_vCOSTUMEITEMs[0].a_iUpgrade = KQ_CostumeItem.MaxLevel);
        var maxLevelCostume = Hero.a_vCOSTUMEITEMs[0];
        var levelOneCostume = Hero.a_vCOSTUMEITEMs[1];
        var oldGrade = maxLevelCostume.a_eGrade;

        OpenDetails(levelOneCostume);
        Assert.False(player.CanTap($"{Details}/advance"));
        player.PressEscape();

        OpenDetails(maxLevelCostume);
        player.WaitAndTap($"{Details}/advance");
        player.Picture("advancement");
        player.WaitAndTap("start/button");
        player.WaitForText("Upgraded");
        player.Picture("advanced");

        // In the new grade, the costume begins at level 1 again.
        Assert.Equal(oldGrade + 1, maxLevelCostume.a_eGrade);
        Assert.Equal(1, maxLevelCostume.a_iUpgrade);
        player.AssertSameDataAsService();
    }

    [Fact]
    public void The_last_successful_reroll_of_a_costumes_stats_can_be_undone()
    {
        OpenOwnCostumes(Shop);
        var costume = Screen.ListedCostumes[0];

        // The stats of the costume count for the hero, so the hero's stats have to follow every change.
        TapStatsInRow(costume);
        OpenDetails(costume);
        player.WaitAndTap("statChange/button");
        player.Picture("remodel");

        // Reroll the stats twice.
        TapAndConfirm("change/button");
        int[] statsOfFirstReroll = costume.GetIDs(Stat);
        TapAndConfirm("change/button");
        player.Picture("remodelled");
        Assert.NotEqual(statsOfFirstReroll, costume.GetIDs(Stat));

        // A third reroll fails, so this button undoes the second one. The first one can't be undone any more.
        FailToRerollWithoutOdin();
        TapAndConfirm("rollback/button");
        Assert.Equal(statsOfFirstReroll, costume.GetIDs(Stat));
        Assert.False(player.CanTap("rollback/button"));
        player.AssertSameDataAsService();
    }

    [Fact]
    public void The_player_can_reroll_the_slots_of_a_costume()
    {
        OpenOwnCostumes(Shop);
        var costume = Screen.ListedCostumes[0];
        int[] oldSlots = costume.GetIDs(Part);
        OpenDetails(costume);

        player.WaitAndTap("partChange/button");
        TapAndConfirm("change/button");
        player.WaitAndTap("keep");

        Assert.NotEqual(oldSlots, costume.GetIDs(Part));
        player.AssertSameDataAsService();
    }

    [Fact]
    public void Sell_mode_hides_locked_and_used_costumes_and_sells_all_that_are_selected()
    {
        // The player gets 40 costume stones for a rare costume, and 120 for an ancient one.
        const int StonesForSoldCostumes = 40 + 40 + 120;

        // The hero has so many costumes that the list must scroll. One of them is locked, and one is in use.
        OpenOwnCostumes(Inventory, furtherCostumes: 98);
        int ownedCount = Screen.ListedCostumes.Count;
        var lockedCostume = Screen.ListedCostumes[0];
        var usedCostume = Screen.ListedCostumes[1];
        TapElementInRow(usedCostume);
        Lock(lockedCostume);

        player.WaitAndTap("sellCostumes");
        int sellableCount = Screen.ListedCostumes.Count;
        Assert.Equal(ownedCount - 2, sellableCount);
        Assert.DoesNotContain(lockedCostume, Screen.ListedCostumes);
        Assert.DoesNotContain(usedCostume, Screen.ListedCostumes);

        // Select the first, the last and the second costume. The scrolling in between must not lose the selection. The
        // list begins with the lowest grade, so these are two rare costumes and an ancient one.
        KQ_CostumeItem[] soldCostumes = [Screen.ListedCostumes[0], Screen.ListedCostumes[^1], Screen.ListedCostumes[1]];
        Array.ForEach(soldCostumes, TapRow);
        player.Picture("selling");

        // The window names the costume stones that the player gets for all three.
        long oldStones = player.Account.GetResources(costume_stone);
        Assert.Equal($"{StonesForSoldCostumes}", player.TextOf("popup_costume_sell/total"));
        TapAndWait("popup_costume_sell/sell");
        Assert.Equal(oldStones + StonesForSoldCostumes, player.Account.GetResources(costume_stone));
        Assert.Equal(sellableCount - 3, Screen.ListedCostumes.Count);

        // Outside of the sell mode, the locked and the used costume are listed again.
        player.PressEscape();
        Assert.Equal(ownedCount - 3, Screen.ListedCostumes.Count);
        player.AssertSameDataAsService();
    }

    [Fact]
    public void Costumes_selected_for_a_cancelled_sale_are_not_sold_the_next_time()
    {
        OpenOwnCostumes(Inventory);
        player.WaitAndTap("sellCostumes");
        var wronglySelected = Screen.ListedCostumes[0];
        var soldCostume = Screen.ListedCostumes[1];

        // Select the wrong costume, and cancel the sale.
        TapRow(wronglySelected);
        Assert.Equal("1", player.TextOf("popup_costume_sell/count"));
        player.PressEscape();

        // Begin again, and sell the other one.
        player.WaitAndTap("sellCostumes");
        Settle();
        TapRow(soldCostume);
        Assert.Equal("1", player.TextOf("popup_costume_sell/count"));
        TapAndWait("popup_costume_sell/sell");

        Assert.Contains(wronglySelected, Hero.a_vCOSTUMEITEMs);
        Assert.DoesNotContain(soldCostume, Hero.a_vCOSTUMEITEMs);
    }

    [Fact]
    public void A_costume_in_use_can_be_sold_from_its_details()
    {
        OpenOwnCostumes(Inventory);
        var costume = Screen.ListedCostumes[0];

        TapElementInRow(costume);
        Assert.Same(costume, ElementCostumeOf(gearSet: 1));

        OpenDetails(costume);
        TapAndConfirm($"{Details}/sell");

        Assert.Null(player.Find(Details));
        Assert.All(Hero.a_vEquipElementCOSTUMEs, Assert.Null);
        player.AssertSameDataAsService();
    }

    [Fact]
    public void A_costume_button_whose_request_fails_changes_nothing_and_can_be_pressed_again()
    {
        OpenShop(prepare: hero => hero.Record.a_vCOSTUMEITEMs[0].a_iUpgrade = KQ_CostumeItem.MaxLevel);
        var maxLevelCostume = Hero.a_vCOSTUMEITEMs[0];
        var levelOneCostume = Hero.a_vCOSTUMEITEMs[1];
        string[] oldCostumes = DescribeCostumes();

        // Every change begins with this request, so all of them fail. After each failure, TapAndFail waits until the
        // button can be pressed again.
        scenario.Faults.Fail(KQ_API.kq_begin_update, Fault.Refused, times: 100);
        TapAndFail("buy/button", asks: true);

        ShowOwnCostumes();
        string[] oldLook = GetLook();
        OpenDetails(maxLevelCostume);
        TapAndFail($"{Details}/wear");
        TapAndFail($"{Details}/statUse");
        TapAndFail($"{Details}/partUse");
        TapAndFail($"{Details}/protect");
        TapAndFail($"{Details}/sell", asks: true);

        // Raise its grade, reroll its stats, and level up the other costume. Each button has a window of its own.
        OpenWindowAndFail($"{Details}/advance", "start/button");
        OpenWindowAndFail($"{Details}/statChange/button", "change/button", asks: true);
        player.PressEscape();
        OpenDetails(levelOneCostume);
        OpenWindowAndFail($"{Details}/raise", "start/button", asks: true);

        Assert.Equal(oldLook, GetLook());
        Assert.Equal(oldCostumes, DescribeCostumes());
    }

    [Fact]
    public void Nobody_can_buy_more_costumes_than_they_can_hold()
    {
        // The shop has already selected another one.
        OpenShop(furtherCostumes: KQ_CostumeItem.MaxOwned - 2);
        player.Tap("buy/button");
        player.WaitForText("can't hold any more costumes");
    }

    [Fact]
    public void A_costume_gets_no_higher_grade_without_gold_and_no_higher_level_without_stones()
    {
        const string raiseGrade = $"{Details}/advance";
        const string raiseLevel = $"{Details}/raise";

        OpenOwnCostumes(Shop, prepare: hero =>
        {
            hero.Record.a_vCOSTUMEITEMs[0].a_iUpgrade = KQ_CostumeItem.MaxLevel;
            hero.SetAmount(gold, 0);
            hero.SetAmount(costume_stone, 0);
        });
        var maxLevelCostume = Hero.a_vCOSTUMEITEMs[0];
        var levelOneCostume = Hero.a_vCOSTUMEITEMs[1];

        OpenDetails(maxLevelCostume);
        player.Tap(raiseGrade);
        player.WaitAndTap("start/button");
        player.WaitForText("Not enough gold");
        CloseMessageAndWindowAndDetails();

        OpenDetails(levelOneCostume);
        player.Tap(raiseLevel);
        TapAndConfirm("start/button");
        player.WaitForText("Not enough materials");

        // Enter leads to the shop, which sells the missing stones. Escape leads back.
        player.Press(Key.Enter);
        player.WaitForShop().WaitForText("Costume Stones");
        player.PressEscape();
        player.WaitForScene(Shop).AssertSameDataAsService();
    }

    /// <summary>
    /// The window for levelling up a costume shows how much the player has of each material for costumes, such as
    /// halcons.
    /// </summary>
    [Fact]
    public void The_level_up_window_shows_a_changed_amount_of_materials_at_once()
    {
        OpenOwnCostumes(Shop);
        OpenDetails(Screen.ListedCostumes[0]);
        player.Tap($"{Details}/raise");

        player.Account.SetResources(fire_halcon, 123_456);

        player.WaitForText("123,456", frames: 3);
    }

    [Fact]
    public void The_player_returns_from_the_inventory_to_the_costume_shop_and_from_there_to_town()
    {
        player = scenario.StartInTown(level: 30);

        // Open the inventory in the costume shop, and go back step by step.
        VisitCostumeShop();
        player.Press(Key.I);
        player.WaitForInventory().PressEscape();
        player.WaitForScene(Shop).WaitAndTap("topBar/back");
        player.ArriveInTown();

        // Escape leads from the shop to town, too.
        VisitCostumeShop();
        player.PressEscape();
        player.ArriveInTown();

        void VisitCostumeShop()
        {
            player.TapSideButton("costumes");
            player.WaitFor(() => player.CanTap("ownedTab"), Player.FramesToAScene);
        }
    }

    /// <summary>The game sends no such requests, but a manipulated one could.</summary>
    [Fact]
    public void The_service_rejects_invalid_costume_requests()
    {
        OpenShop();
        long costume = Hero.a_vCOSTUMEITEMs[0].a_lGUID;

        // The hero wears another costume, but only in the third gear set.
        long wornCostume = Hero.a_vCOSTUMEITEMs[1].a_lGUID;
        player.Run(Wear(wornCostume, KQ_GearSetType.set_2, heroSlot: 0));

        AssertInvalidLevelUpsAreRejected(costume);
        AssertInvalidRerollsAreRejected(costume);

        // The stats of this costume don't count yet, so they can't be removed. There is no fourth gear set.
        AssertRejected(() => ChangeStatCostume(gearSet: 1, added: 0, removed: costume));
        AssertRejected(() => ChangeStatCostume(gearSet: 4, added: costume, removed: 0));

        // The costume belongs to the first hero of the account, not to the second.
        AssertRejected(() => Wear(costume, KQ_GearSetType.set_0, heroSlot: 1));

        AssertInvalidPurchasesAreRejected();

        // Costumes can't be combined.
        AssertRejected(() => player.Account.DoAPI_COSTUME_MIX(costume, wornCostume, null));

        // A costume can't be sold twice, or while the hero wears it in any gear set.
        AssertRejected(() => player.Account.DoAPI_COSTUME_SELL([costume, costume], null));
        AssertRejected(() => player.Account.DoAPI_COSTUME_SELL([costume, wornCostume], null));
    }

    [Fact]
    public void The_list_of_owned_costumes_says_if_it_is_empty()
    {
        OpenShop();

        scenario.InService(service => service.Db.Execute($"DELETE FROM costume"));
        player.Run(player.Account.DoAPI_LOAD_COSTUME(onFinish: null));
        Assert.Empty(Hero.a_vCOSTUMEITEMs);

        ShowOwnCostumes();
        player.WaitForText("No costumes yet");
        player.Picture("empty");
    }

    /// <summary>Players can sign in even if the service does not send their costumes.</summary>
    [Fact]
    public void Costumes_that_failed_to_load_at_sign_in_appear_in_the_costume_shop()
    {
        player = scenario.StartInTown(prepare: (hero, _) => Costumes.Grant(hero, Costumes.KindsFor(hero)[0]));
        int ownedCostumes = Hero.a_vCOSTUMEITEMs.Count;

        // At the next sign-in, the game requests the costumes twice, and gets none.
        player = scenario.RestartGame(player);
        scenario.Faults.Fail(KQ_API.kq_load_costume, Fault.Refused, times: 2);
        player.WaitAndTap("enter", Player.FramesToAScene);

        // The game offers a further try, but the player goes on without the costumes.
        player.WaitAndTap("cancel", Player.FramesToAScene);
        player.ArriveInTown();

        player.GoTo(Shop).WaitAndTap("ownedTab");
        player.WaitFor(() => Hero.a_vCOSTUMEITEMs.Count == ownedCostumes);
    }

    private void OpenShop(int furtherCostumes = 0, Action<Service.Hero>? prepare = null) =>
        StartIn(Shop, furtherCostumes, prepare);

    private void OpenOwnCostumes(string scene, int furtherCostumes = 0, Action<Service.Hero>? prepare = null)
    {
        StartIn(scene, furtherCostumes, prepare);
        ShowOwnCostumes();
    }

    /// <param name="furtherCostumes">Costumes in addition to the first two.</param>
    private void StartIn(string scene, int furtherCostumes, Action<Service.Hero>? prepare)
    {
        player = scenario.StartHero(scene, level: 30, prepare: (hero, _) =>
        {
            for (int count = 0; count < furtherCostumes; count++)
                Costumes.Grant(hero, Costumes.KindsFor(hero)[count % 9]);
            prepare?.Invoke(hero);
            hero.Save();
        });
        player.WaitFor(() => player.CanTap(scene == Shop ? "ownedTab" : "costumeTab"));
    }

    /// <summary>Opens the shop as a burster. The player also has a blade, but no saber.</summary>
    private void OpenShopWithBursterAndBlade()
    {
        player = scenario.StartInTown(level: 30, prepare: (burster, _) =>
        {
            Veterans.CreateHero(burster.Service, burster.Account, level: 20, slot: 2);
            Characters.SelectHero(burster);
        });
        player.TapSideButton("costumes");
        player.WaitFor(() => player.CanTap("ownedTab"), Player.FramesToAScene);
    }

    private void LetBladeTryOnCostumes()
    {
        player.Tap("blade");
        player.TapInRow("Winter Garb");
        player.TapInRow("Winter Wings");
        player.TapInRow("Winter Staff");
        player.Picture("blade");
    }

    private void SwitchToGearSet2()
    {
        TapAndWait("gearSet2");
        player.WaitFor(() => !Screen.a_bShowsPopup, frames: 1200);
    }

    private void ShowOwnCostumes()
    {
        player.WaitAndTap(Screen is KQ_CostumeShopUI ? "ownedTab" : "costumeTab");
        player.WaitFor(() => player.CanTap("sellCostumes"));
        player.Picture($"owned_{Screen.GetType().Name}");
    }

    /// <summary>Returns the meshes of the hero's figure, by which a test can compare two looks.</summary>
    private string[] GetLook() =>
        player.InGame(() =>
        {
            var figure = player.Widget("figure").Get<FigureRotator>()!.m_vPlaces[0].Find<KQ_CharacterCtrl>()!;
            return Array.ConvertAll(figure.m_vMeshParts, part =>
                part!.Active ? $"{RuntimeHelpers.GetHashCode(part.Get<Renderer>()!.Mesh)}" : "hidden"
            );
        });

    /// <summary>Returns the costume that gives the weapon its element in a gear set.</summary>
    /// <param name="gearSet">1, 2 or 3.</param>
    private KQ_CostumeItem? ElementCostumeOf(int gearSet) => Hero.a_vEquipElementCOSTUMEs[gearSet - 1];

    /// <summary>Returns the costumes whose stats count in a gear set.</summary>
    /// <param name="gearSet">1, 2 or 3.</param>
    private IReadOnlyCollection<KQ_CostumeItem> StatCostumesOf(int gearSet) =>
        Hero.a_dicSelectCOSTUMEs[gearSet - 1].Values;

    /// <summary>
    /// Checks which costume gives the weapon its element in a gear set, and which is the only one whose stats count.
    /// </summary>
    private void AssertCostumes(int gearSet, KQ_CostumeItem? forElement, KQ_CostumeItem? forStats)
    {
        Assert.Equal(forElement?.a_lGUID, ElementCostumeOf(gearSet)?.a_lGUID);
        long[] expectedForStats = forStats == null ? [] : [forStats.a_lGUID];
        Assert.Equal(expectedForStats, StatCostumesOf(gearSet).Select(costume => costume.a_lGUID));
    }

    private void SetOdinInService(long amount)
    {
        long account = player.Account.a_lSerialNO;
        scenario.InService(service => Scenario.SetAmounts(new Ledger(service, account, "test"), (odin, amount)));
    }

    /// <summary>Sends the request, and closes the error message if there is one. The account must not change.</summary>
    private void AssertRejected(Func<IEnumerator> call, [CallerArgumentExpression(nameof(call))] string request = "")
    {
        var account = player.Account;
        player.InGame(() => Screen.Start(call()));
        player.Step(2);
        player.WaitFor(() => !account.m_bAPIProcess || player.Shows("Retry"));
        Assert.True(account.m_bAPIResultFail, $"The service has accepted {request}.");
        player.Step(20);
        if (Screen.a_bShowsPopup)
            player.PressEscape();
        player.AssertSameDataAsService();
    }

    private void AssertInvalidLevelUpsAreRejected(long costume)
    {
        // A level-up raises the level, which is 1 now, to at most 20.
        var account = player.Account;
        AssertRejected(() => account.DoAPI_COSTUME_GROW(iUpgrade: -1, costume, null));
        AssertRejected(() => account.DoAPI_COSTUME_GROW(iUpgrade: 20, costume, null));
        AssertRejected(() => account.DoAPI_COSTUME_GROW(iUpgrade: int.MaxValue, costume, null));

        AssertRejected(() => account.DoAPI_COSTUME_ADVANCE(costume, null));
    }

    /// <summary>A reroll changes the slots (0) or the stats (1), and nothing else.</summary>
    private void AssertInvalidRerollsAreRejected(long costume)
    {
        var account = player.Account;
        AssertRejected(() => account.DoAPI_COSTUME_MODIFY(costume, btModifyType: 2, null));

        // There is no reroll to undo yet.
        AssertRejected(() => account.DoAPI_COSTUME_MODIFY_ROLLBACK(costume, btModifyType: 1, iIDs: [4, 5, 7], null));
    }

    /// <summary>The hero can buy only costumes, and only for their own class.</summary>
    private void AssertInvalidPurchasesAreRejected()
    {
        const int CostumeOfOtherClass = 10027;
        const int CostumeStones = 2030;
        AssertRejected(() => player.Account.DoAPI_COSTUME_PURCHASE(CostumeOfOtherClass, Hero, null));
        AssertRejected(() => player.Account.DoAPI_COSTUME_PURCHASE(CostumeStones, Hero, null));
    }

    private IEnumerator Wear(long id, KQ_GearSetType gearSet, byte heroSlot) =>
        player.Account.DoAPI_COSTUME_EQUIP(gearSet, id, lReleaseSerialNo: 0, heroSlot, onFinish: null);

    /// <summary>Changes which costumes add their stats in a gear set. An ID of 0 means none.</summary>
    private IEnumerator ChangeStatCostume(int gearSet, long added, long removed) =>
        player.Account.DoAPI_COSTUME_SELECT((byte)(gearSet - 1), added, removed, KQ_CostumeItem.SelectStats, null);

    private string[] DescribeCostumes() =>
        [
            .. Hero.a_vCOSTUMEITEMs.Select(costume =>
                $"{costume.a_eGrade}, level {costume.a_iUpgrade}, {costume.a_vUseSTATs[0]}, used: {costume.IsInUse}"
            ),
        ];

    /// <summary>
    /// Taps a button, closes the error message, and waits until the button can be pressed again. Some buttons first ask
    /// a question.
    /// </summary>
    private void TapAndFail(string button, bool asks = false)
    {
        player.WaitAndTap(button);
        player.Step(20);
        if (asks)
            player.Press(Key.Enter);
        player.WaitForText("Retry");
        player.Step(20);
        player.PressEscape();
        player.WaitFor(() => player.CanTap(button), what: button);
    }

    /// <summary>Opens a window, taps its button without success, and closes it again.</summary>
    private void OpenWindowAndFail(string opener, string button, bool asks = false)
    {
        player.WaitAndTap(opener);
        TapAndFail(button, asks);
        player.PressEscape();
    }

    private void FailToRerollWithoutOdin()
    {
        SetOdinInService(20);
        TapAndConfirm("change/button");
        player.WaitForText("Not enough Odin");
        player.PressEscape();
    }

    /// <summary>Levels up a costume in the window for that.</summary>
    private void LevelUpInOpenWindow(int levels)
    {
        // The window begins with one level. Each press adds another one.
        for (int level = 1; level < levels; level++)
            player.WaitAndTap("more");
        player.Picture("reinforce");
        TapAndConfirm("start/button");
        player.WaitForText($"Level +{levels}");
        player.Picture("raised");
        player.WaitAndTap("popup_costume_remodeling_result/ok");
    }

    private void CloseMessageAndWindowAndDetails()
    {
        player.PressEscape();
        player.WaitFor(() => player.CanTap("start/button"));
        player.PressEscape();
        player.PressEscape();
    }

    /// <summary>Locks a costume, so that it can't be sold by accident.</summary>
    private void Lock(KQ_CostumeItem costume)
    {
        OpenDetails(costume);
        TapAndWait($"{Details}/protect");
        player.PressEscape();
    }

    /// <summary>Wears a costume, and uses its stats and its element.</summary>
    private void UseInAllThreeWays(KQ_CostumeItem costume)
    {
        OpenDetails(costume);
        TapAndWait($"{Details}/wear");
        TapAndWait($"{Details}/statUse");
        TapAndWait($"{Details}/partUse");
        player.PressEscape();
    }

    private void OpenDetails(KQ_CostumeItem costume)
    {
        TapRow(costume);
        player.WaitFor(() => player.CanTap($"{Details}/wear"));
    }

    private void TapRow(KQ_CostumeItem costume) => TapInRow(costume, row => row.m_vBG!.Owner);

    /// <summary>Taps the button in the row that gives the weapon the element of the costume.</summary>
    private void TapElementInRow(KQ_CostumeItem costume) =>
        TapInRow(costume, row => row.m_vCostumeUseColliders[0].Owner);

    /// <summary>Taps the button in the row that lets the stats of the costume count.</summary>
    private void TapStatsInRow(KQ_CostumeItem costume) => TapInRow(costume, row => row.m_vCostumeUseColliders[1].Owner);

    private void TapInRow(KQ_CostumeItem costume, Func<KQ_CostumeCtrl, SceneObject> findButton)
    {
        int index = Screen.ListedCostumes.ToList().IndexOf(costume);
        Screen.m_vCostumeList.ScrollIntoView(index);
        player.Step(2);
        player.Tap(findButton(Screen.m_vCostumeList.FindRow<KQ_CostumeCtrl>(index)!));
        Settle();
    }

    private void TapAndWait(string button)
    {
        player.WaitAndTap(button);
        Settle();
    }

    /// <summary>Taps the button and answers its question with yes.</summary>
    private void TapAndConfirm(string button)
    {
        player.WaitAndTap(button);
        player.Step(20);
        player.Press(Key.Enter);
        Settle();
    }

    private void Settle()
    {
        player.Step(3);
        player.WaitFor(() => !player.Account.m_bAPIProcess);
        player.Step(30);
    }
}
