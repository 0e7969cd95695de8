using System.Runtime.CompilerServices;
using Orvane.Service;
using static Orvane.Game.KQ_CostumeModifyType;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the costume shop, which also lists the player's own costumes, and the same list in the inventory. For each
/// gear set the player chooses the costume that the hero shows ("wear"), up to three whose stats count ("statUse"), and
/// one that gives the weapon its element ("partUse").
/// </summary>
public sealed class CostumeScenarios : IDisposable
{
    private const string Shop = "ui_scene_costume";
    private const string Inventory = "ui_scene_inventory";

    /// <summary>The window with the details of one costume.</summary>
    private const string Details = "popup_costume_detailinfo_item";

    private const int WinterWings = 1031;
    private const int PriceOfWinterWings = 600;

    private readonly Scenario scenario = new();
    private Player player = null!;

    private KQ_CharacterDB Hero => player.Account.GetCharacterDB()!;

    private CostumeScreen Screen => player.Ask(() => (CostumeScreen)KQ_UIBase.a_vCurrentUI!);

    private KQ_CostumeItem? WornCostume => Hero.a_vCOSTUMEs.OfType<KQ_CostumeItem>().SingleOrDefault();

    /// <summary>The hero's attack, as the screen shows it.</summary>
    private int Attack => int.Parse(player.TextOf("hero/attack").Replace(",", ""));

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Costumes_of_all_classes_can_be_previewed_but_not_bought_without_a_hero_of_the_class()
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

        // The player has no saber, so the costumes of this class can only be tried on.
        player.Tap("saber");
        player.TapInRow("Winter Wings");
        player.TapInRow("Winter Garb");
        player.Drag("figure", new Vector2(150, 0));
        player.Picture("other_class");
        player.Tap("buy/button");
        player.WaitForText("Create a hero of this class");
    }

    [Fact]
    public void A_bought_costume_is_listed_first()
    {
        OpenShop();
        player.TapInRow("Winter Wings");
        long oldOdin = player.Account.GetResources(odin);

        TapAndConfirm("buy/button");

        // A window describes the new costume. Close it, and look at the own costumes.
        player.WaitForText("element slots");
        player.Picture("bought");
        player.WaitAndTap("bought/ok");
        player.WaitAndTap("ownedTab");

        // It is the first one, has been paid, and is not worn yet.
        var firstCostume = Screen.ListedCostumes[0];
        Assert.Equal(WinterWings, firstCostume.a_vCostumeItemData!.a_iID);
        Assert.Equal(KQ_ItemGradeType.hero, firstCostume.a_eGrade);
        Assert.Equal(oldOdin - PriceOfWinterWings, player.Account.GetResources(odin));
        Assert.Null(WornCostume);
        player.AssertInSync();
    }

    [Fact]
    public void Enter_equips_a_bought_costume_and_buys_no_second_one()
    {
        OpenShop();
        player.TapInRow("Winter Wings");
        long oldOdin = player.Account.GetResources(odin);

        // The first presses buy the costume and equip it. The others must not buy another one.
        player.FocusedControl = player.Widget("buy/button");
        for (int press = 0; press < 8; press++)
        {
            player.Press(Key.Enter);
            Settle();
        }

        Assert.Equal(oldOdin - PriceOfWinterWings, player.Account.GetResources(odin));
        Assert.Equal(WinterWings, WornCostume!.a_vCostumeItemData!.a_iID);
    }

    [Theory]
    [InlineData(Shop)]
    [InlineData(Inventory)]
    public void A_costume_changes_the_heros_look_stats_and_element(string scene)
    {
        OpenOwnCostumes(scene, furtherCostumes: 3);

        // Choose a costume that raises the attack.
        var costume = Screen.ListedCostumes.First(one => one.a_vUseSTATs[0] == KQ_StatType.AP);
        string[] oldLook = GetLook();
        int oldAttack = Attack;

        // Wear the costume.
        OpenDetails(costume);
        TapAndWait($"{Details}/wear");
        Assert.NotEqual(oldLook, GetLook());

        // Let its stats count.
        TapAndWait($"{Details}/statUse");
        Assert.Equal("1 / 3", player.TextOf("appliedCount"));
        Assert.Equal(oldAttack + costume.GetSTAT(KQ_StatType.AP), Attack);
        player.Picture($"applied_{scene}");

        // Give the weapon the element of the costume.
        TapAndWait($"{Details}/partUse");
        string elementIcon = KQ_ResMGR.GetElementIconName(costume.a_eElementType);
        Assert.Equal(elementIcon, player.Widget("gear/weapon/element").Get<Sprite>()!.SpriteName);
        player.Picture($"detail_{scene}");

        player.Back();
        Assert.Null(player.Find(Details));
        player.AssertInSync();
    }

    [Fact]
    public void The_stats_of_only_three_costumes_count_for_a_gear_set()
    {
        OpenOwnCostumes(Shop, furtherCostumes: 3);

        // Let the stats of four costumes count. The fourth one is refused.
        foreach (var costume in Screen.ListedCostumes.Take(4))
            TapStatsInRow(costume);

        Assert.True(player.Shows("can't take any more costume stats"));

        // The first gear set uses the stats of the other three.
        Assert.Equal(3, Hero.a_dicSelectCOSTUMEs[0].Count);
    }

    [Fact]
    public void Each_gear_set_keeps_its_own_costumes_after_a_restart()
    {
        OpenOwnCostumes(Shop, furtherCostumes: 3);
        var costumeOfSet1 = Screen.ListedCostumes[0];
        var costumeOfSet2 = Screen.ListedCostumes[1];
        OpenDetails(costumeOfSet1);
        TapAndWait($"{Details}/wear");
        TapAndWait($"{Details}/statUse");
        TapAndWait($"{Details}/partUse");
        player.Back();

        // The second gear set has no costumes yet.
        TapAndWait("gearSet2");
        player.WaitFor(() => !Screen.a_bShowsPopup, frames: 1200);
        string[] lookWithoutCostume = GetLook();

        // The stats of up to three costumes can count.
        Assert.Equal("0 / 3", player.TextOf("appliedCount"));

        // Another costume can replace the one that gives the element.
        TapElementInRow(costumeOfSet1);
        TapElementInRow(costumeOfSet2);

        // Wear a costume, and take it off with the same button. The hero shows the default look of the class again.
        OpenDetails(costumeOfSet2);
        TapAndWait($"{Details}/wear");
        TapAndWait($"{Details}/wear");
        Assert.Equal(lookWithoutCostume, GetLook());
        player.AssertInSync();

        player = scenario.Restart(player).SignIn();

        // Set 1 uses its costume in all three ways. Set 2 uses the other one for the element, and set 3 none.
        Assert.Equal(costumeOfSet1.a_lGUID, WornCostume!.a_lGUID);
        Assert.Equal(costumeOfSet1.a_lGUID, Hero.a_vEquipElementCOSTUMEs[0]!.a_lGUID);
        Assert.Equal(costumeOfSet2.a_lGUID, Hero.a_vEquipElementCOSTUMEs[1]!.a_lGUID);
        Assert.Null(Hero.a_vEquipElementCOSTUMEs[2]);
        Assert.Equal(costumeOfSet1.a_lGUID, Assert.Single(Hero.a_dicSelectCOSTUMEs[0]).Value.a_lGUID);
        Assert.Empty(Hero.a_dicSelectCOSTUMEs[1]);
        Assert.Empty(Hero.a_dicSelectCOSTUMEs[2]);
    }

    [Fact]
    public void Another_hero_can_be_dressed_in_costumes_without_changing_the_current_hero()
    {
        // The account has a burster, who is in the town, and a blade.
        player = scenario.StartInTown(level: 30, prepare: (hero, _) =>
        {
            Veterans.CreateHero(hero.Service, hero.Account, level: 20, slot: 2);
            hero.Service.Db.Execute($"UPDATE account SET slot = 0 WHERE serial = {hero.Account}");
        });
        player.TapSideButton("costumes");
        player.WaitFor(() => player.CanTap("ownedTab"), Player.FramesToAScene);
        player.Tap("blade");
        player.TapInRow("Winter Garb");
        player.TapInRow("Winter Wings");
        player.TapInRow("Winter Staff");
        player.Picture("blade");

        // Dress the blade. The player has no saber, so this class has no costumes.
        ShowOwnCostumes();
        Assert.False(player.CanTap("saber"));
        TapAndWait("gearSet3");
        var costume = Screen.ListedCostumes[0];
        OpenDetails(costume);
        TapAndWait($"{Details}/wear");
        TapAndWait($"{Details}/statUse");

        // The blade uses the costume in its third gear set. The burster has not changed.
        var blade = player.Account.GetCharDB(btSlot: 2)!;
        Assert.True(blade.IsCostumeEquipped(costume, KQ_GearSetType.set_2));
        Assert.NotEqual(0, blade.GetCostumeSTAT(KQ_StatType.AP));
        Assert.Equal(KQ_GearSetType.set_0, Hero.a_eGearSetID);
        Assert.Equal(0, Hero.GetCostumeSTAT(KQ_StatType.AP));
        player.AssertInSync();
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

    [Fact]
    public void Invalid_costume_stats_and_slots_show_as_empty_lines()
    {
        OpenShop();
        var costume = Hero.a_vCOSTUMEITEMs[0];

        // Of these stats, only the third exists. Of the slots, only the second one does.
        costume.SetIDs(Stat, [-4, 999, 1]);
        costume.SetIDs(Part, [255, 9, 70]);
        ShowOwnCostumes();
        OpenDetails(costume);

        Assert.Equal("", player.TextOf("statLines/name1"));
        Assert.Equal("", player.TextOf("statLines/value2"));
        Assert.Equal("Attack", player.TextOf("statLines/name3"));

        Assert.Equal("", player.TextOf("partLines/name1"));
        Assert.Equal("Ring", player.TextOf("partLines/name2"));
    }

    [Fact]
    public void A_costume_of_the_max_level_can_be_upgraded_to_the_next_grade()
    {
        const int StonesPerLevel = 3;
        OpenOwnCostumes(Shop);
        var costume = Screen.ListedCostumes[0];
        OpenDetails(costume);

        // The costume has level 1, so it can't be upgraded yet.
        Assert.False(player.CanTap($"{Details}/advance"));

        // Level it up in two steps, to level 6 and to level 20. The window closes at the max level.
        long oldStones = player.Account.GetResources(costume_stone);
        player.Tap($"{Details}/raise");
        LevelUp(by: 5);
        Assert.Equal(1 + 5, costume.a_iUpgrade);
        Assert.Equal(oldStones - 5 * StonesPerLevel, player.Account.GetResources(costume_stone));
        LevelUp(by: 14);
        Assert.Null(player.Find("popup_costume_reinforce"));

        player.WaitAndTap($"{Details}/advance");
        player.Picture("advancement");
        player.WaitAndTap("start/button");
        player.WaitForText("Upgraded");
        player.Picture("advanced");
        Assert.Equal(KQ_ItemGradeType.hero, costume.a_eGrade);
        Assert.Equal(1, costume.a_iUpgrade);
        player.AssertInSync();

        void LevelUp(int by)
        {
            for (int level = 1; level < by; level++)
                player.WaitAndTap("more");
            player.Picture("reinforce");
            TapAndConfirm("start/button");
            player.WaitForText($"Level +{by}");
            player.Picture("raised");
            player.WaitAndTap("popup_costume_remodeling_result/ok");
        }
    }

    [Fact]
    public void The_player_can_reroll_the_stats_of_a_costume_and_undo_the_last_time()
    {
        OpenOwnCostumes(Shop);
        var costume = Screen.ListedCostumes[0];
        TapStatsInRow(costume);
        OpenDetails(costume);
        player.WaitAndTap("statChange/button");
        player.Picture("remodel");

        // The player likes the first result, but tries again.
        TapAndConfirm("change/button");
        int[] likedStats = costume.GetIDs(Stat);
        TapAndConfirm("change/button");
        player.Picture("remodelled");
        Assert.NotEqual(likedStats, costume.GetIDs(Stat));

        // The third time, the player has too little odin. A refused change must not alter the values that the rollback
        // restores.
        SetOdinInService(20);
        TapAndConfirm("change/button");
        player.WaitForText("Not enough Odin");
        player.Back();
        TapAndConfirm("rollback/button");
        Assert.Equal(likedStats, costume.GetIDs(Stat));
        Assert.False(player.CanTap("rollback/button"));
        player.AssertInSync();
    }

    [Fact]
    public void The_player_can_reroll_the_slots_of_a_costume()
    {
        OpenOwnCostumes(Shop);
        var costume = Screen.ListedCostumes[0];
        int[] oldSlots = costume.GetIDs(Part);
        OpenDetails(costume);

        // Change the slots once, and keep the result.
        player.WaitAndTap("partChange/button");
        TapAndConfirm("change/button");
        player.WaitAndTap("keep");

        Assert.NotEqual(oldSlots, costume.GetIDs(Part));
        player.AssertInSync();
    }

    [Fact]
    public void Sell_mode_hides_costumes_in_use_and_keeps_selections_while_scrolling()
    {
        const int StonesForSoldCostumes = 200;

        // The hero has a hundred costumes. One is locked, and one is in use.
        OpenOwnCostumes(Inventory, furtherCostumes: 98);
        var lockedCostume = Screen.ListedCostumes[0];
        var usedCostume = Screen.ListedCostumes[1];
        TapElementInRow(usedCostume);
        OpenDetails(lockedCostume);
        TapAndWait($"{Details}/protect");
        player.Back();
        player.WaitAndTap("sellCostumes");
        Assert.Equal(98, Screen.ListedCostumes.Count);

        // Select the first, the last and the second costume.
        KQ_CostumeItem[] soldCostumes = [Screen.ListedCostumes[0], Screen.ListedCostumes[^1], Screen.ListedCostumes[1]];
        foreach (var costume in soldCostumes)
            TapRow(costume);
        player.Picture("selling");
        long oldStones = player.Account.GetResources(costume_stone);

        // The window names the stones that the player gets for the three costumes.
        Assert.Equal($"{StonesForSoldCostumes}", player.TextOf("popup_costume_sell/total"));
        TapAndWait("popup_costume_sell/sell");
        Assert.Equal(98 - 3, Screen.ListedCostumes.Count);
        Assert.Equal(oldStones + StonesForSoldCostumes, player.Account.GetResources(costume_stone));
        player.Back();
        Assert.Equal(100 - 3, Screen.ListedCostumes.Count);

        // A costume in use can be sold only from its details.
        OpenDetails(usedCostume);
        TapAndConfirm($"{Details}/sell");
        Assert.Null(player.Find(Details));
        Assert.All(Hero.a_vEquipElementCOSTUMEs, Assert.Null);
        player.AssertInSync();
    }

    [Fact]
    public void Costume_buttons_change_nothing_without_a_connection_and_stay_usable()
    {
        OpenShop(prepare: hero => hero.Record.a_vCOSTUMEITEMs[0].a_iUpgrade = KQ_CostumeItem.MaxLevel);
        var maxLevelCostume = Hero.a_vCOSTUMEITEMs[0];
        var otherCostume = Hero.a_vCOSTUMEITEMs[1];
        string[] oldCostumes = DescribeCostumes();

        // Every change begins with this request, so none of them succeeds.
        scenario.Faults.Fail(KQ_API.kq_begin_update, Fault.Refused, times: 100);

        TapInVain("buy/button", asks: true);

        ShowOwnCostumes();
        string[] oldLook = GetLook();
        OpenDetails(maxLevelCostume);
        TapInVain($"{Details}/wear");
        TapInVain($"{Details}/statUse");
        TapInVain($"{Details}/partUse");
        TapInVain($"{Details}/protect");
        TapInVain($"{Details}/sell", asks: true);

        player.WaitAndTap($"{Details}/advance");
        TapInVain("start/button");
        player.Back();

        player.WaitAndTap($"{Details}/statChange/button");
        TapInVain("change/button", asks: true);
        player.Back();
        player.Back();

        OpenDetails(otherCostume);
        player.WaitAndTap($"{Details}/raise");
        TapInVain("start/button", asks: true);
        player.Back();

        Assert.Equal(oldLook, GetLook());
        Assert.Equal(oldCostumes, DescribeCostumes());

        string[] DescribeCostumes() =>
            [
                .. Hero.a_vCOSTUMEITEMs.Select(costume =>
                    $"{costume.a_eGrade}, level {costume.a_iUpgrade}, {costume.a_vUseSTATs[0]}, used: {costume.IsInUse}"
                ),
            ];

        // Some buttons first ask a question. After the error message, the button can be pressed again.
        void TapInVain(string button, bool asks = false)
        {
            player.WaitAndTap(button);
            player.Step(20);
            if (asks)
                player.Press(Key.Enter);
            player.WaitForText("Retry");
            player.Step(20);
            player.Back();
            player.WaitFor(() => player.CanTap(button), what: button);
        }
    }

    [Fact]
    public void Nobody_can_buy_more_costumes_than_they_can_hold()
    {
        // Every hero of this level has two costumes.
        OpenShop(furtherCostumes: KQ_CostumeItem.MaxOwned - 2);
        player.Tap("buy/button");
        player.WaitForText("can't hold any more costumes");
    }

    [Fact]
    public void Missing_gold_or_costume_stones_are_reported_and_stones_lead_to_the_shop()
    {
        OpenOwnCostumes(Shop, prepare: hero =>
        {
            hero.Record.a_vCOSTUMEITEMs[0].a_iUpgrade = KQ_CostumeItem.MaxLevel;
            hero.SetAmount(gold, 0);
            hero.SetAmount(costume_stone, 0);
        });

        // An upgrade costs gold.
        OpenDetails(Hero.a_vCOSTUMEITEMs[0]);
        player.Tap($"{Details}/advance");
        player.WaitAndTap("start/button");
        player.WaitForText("Not enough gold");
        player.Back();
        player.WaitFor(() => player.CanTap("start/button"));
        player.Back();
        player.Back();

        // Levelling up costs stones. The window also shows how many the player has of each other kind, such as fire
        // stones, and updates when their number changes.
        OpenDetails(Hero.a_vCOSTUMEITEMs[1]);
        player.Tap($"{Details}/raise");
        long oldStones = player.Account.GetResources(fire_halcon);
        player.Account.SetResources(fire_halcon, 123_456);
        player.WaitForText("123,456", frames: 3);
        player.Account.SetResources(fire_halcon, oldStones);

        TapAndConfirm("start/button");
        player.WaitForText("Not enough materials");
        player.Press(Key.Enter);
        player.SettleInShop().WaitForText("Costume Stones");
        player.Back();
        player.RunTo(Shop).AssertInSync();
    }

    [Fact]
    public void Back_leads_from_the_bag_to_the_costume_shop_and_from_there_to_town()
    {
        player = scenario.StartInTown(level: 30);

        // Open the bag in the costume shop, and go back step by step.
        VisitCostumeShop();
        player.Press(Key.I);
        player.SettleInInventory().Back();
        player.RunTo(Shop).WaitAndTap("topBar/back");
        player.SettleInTown();

        VisitCostumeShop();
        player.Back();
        player.SettleInTown();

        void VisitCostumeShop()
        {
            player.TapSideButton("costumes");
            player.WaitFor(() => player.CanTap("ownedTab"), Player.FramesToAScene);
        }
    }

    [Fact]
    public void The_service_rejects_invalid_costume_requests()
    {
        const int CostumeOfOtherClass = 10027;
        const int CostumeStones = 2030;
        OpenShop();
        var account = player.Account;
        long wornInSet3 = Hero.a_vCOSTUMEITEMs[1].a_lGUID;
        long costume = Hero.a_vCOSTUMEITEMs[0].a_lGUID;
        player.Run(
            account.DoAPI_COSTUME_EQUIP(KQ_GearSetType.set_2, wornInSet3, lReleaseSerialNo: 0, btSlotIndex: 0, null)
        );

        // The last argument of each request is a callback, which the test does not need. The costume has level 1 of 20.
        AssertRejected(() => account.DoAPI_COSTUME_GROW(iUpgrade: -1, costume, null));
        AssertRejected(() => account.DoAPI_COSTUME_GROW(iUpgrade: 20, costume, null));
        AssertRejected(() => account.DoAPI_COSTUME_GROW(iUpgrade: int.MaxValue, costume, null));
        AssertRejected(() => account.DoAPI_COSTUME_ADVANCE(costume, null));

        // There is no third way to reroll a costume, and nothing to undo yet.
        AssertRejected(() => account.DoAPI_COSTUME_MODIFY(costume, btModifyType: 2, null));
        AssertRejected(() => account.DoAPI_COSTUME_MODIFY_ROLLBACK(costume, btModifyType: 1, iIDs: [4, 5, 7], null));

        // The hero does not use the stats of this costume yet, so the game can't ask to stop using them.
        AssertRejected(() =>
            account.DoAPI_COSTUME_SELECT(
                btIndex: 0,
                lSelectSerialNo: 0,
                lReleaseSerialNo: costume,
                btSelectType: 0,
                null
            )
        );

        // There is no fourth gear set.
        AssertRejected(() =>
            account.DoAPI_COSTUME_SELECT(
                btIndex: 3,
                lSelectSerialNo: costume,
                lReleaseSerialNo: 0,
                btSelectType: 0,
                null
            )
        );

        // The costume belongs to the first hero of the account, not to the second.
        AssertRejected(() =>
            account.DoAPI_COSTUME_EQUIP(KQ_GearSetType.set_0, costume, lReleaseSerialNo: 0, btSlotIndex: 1, null)
        );

        AssertRejected(() => account.DoAPI_COSTUME_PURCHASE(CostumeOfOtherClass, Hero, null));
        AssertRejected(() => account.DoAPI_COSTUME_PURCHASE(CostumeStones, Hero, null));

        // Costumes can't be combined.
        AssertRejected(() => account.DoAPI_COSTUME_MIX(costume, wornInSet3, null));

        // A costume can't be sold twice, or while the hero wears it in any gear set.
        AssertRejected(() => account.DoAPI_COSTUME_SELL([costume, costume], null));
        AssertRejected(() => account.DoAPI_COSTUME_SELL([costume, wornInSet3], null));

        // Sends the request, waits for the reply, and closes the error message if there is one.
        void AssertRejected(Func<IEnumerator> call, [CallerArgumentExpression(nameof(call))] string request = "")
        {
            player.Ask(() => Screen.Start(call()));
            player.Step(2);
            player.WaitFor(() => !account.m_bAPIProcess || player.Shows("Retry"));
            Assert.True(account.m_bAPIResultFail, $"The service has accepted {request}.");
            player.Step(20);
            if (Screen.a_bShowsPopup)
                player.Back();
            player.AssertInSync();
        }
    }

    [Fact]
    public void The_list_of_owned_costumes_says_if_it_is_empty()
    {
        OpenShop();

        // Take away the costumes that every hero of this level has.
        scenario.InService(service => service.Db.Execute($"DELETE FROM costume"));
        player.Run(player.Account.DoAPI_LOAD_COSTUME(onFinish: null));
        Assert.Empty(Hero.a_vCOSTUMEITEMs);

        ShowOwnCostumes();
        player.WaitForText("No costumes yet");
        player.Picture("empty");
    }

    [Fact]
    public void Costumes_that_failed_to_load_at_sign_in_appear_in_the_costume_shop()
    {
        player = scenario.StartInTown(prepare: (hero, _) => Costumes.Grant(hero, Costumes.KindsFor(hero)[0]));
        int ownedCostumes = Hero.a_vCOSTUMEITEMs.Count;

        player = scenario.Restart(player);

        // At the next sign-in, the costumes can't be loaded, not even when the game repeats the request by itself. The
        // player does not retry.
        scenario.Faults.Fail(KQ_API.kq_load_costume, Fault.Refused, times: 2);
        player.WaitAndTap("enter", Player.FramesToAScene);
        player.WaitAndTap("cancel", Player.FramesToAScene);

        player.SettleInTown().GoTo(Shop).WaitAndTap("ownedTab");
        player.WaitFor(() => Hero.a_vCOSTUMEITEMs.Count == ownedCostumes);
    }

    private void OpenShop(int furtherCostumes = 0, Action<Service.Hero>? prepare = null) =>
        StartIn(Shop, furtherCostumes, prepare);

    private void OpenOwnCostumes(string scene, int furtherCostumes = 0, Action<Service.Hero>? prepare = null)
    {
        StartIn(scene, furtherCostumes, prepare);
        ShowOwnCostumes();
    }

    /// <param name="furtherCostumes">Costumes in addition to the two that every hero of this level has.</param>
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

    private void ShowOwnCostumes()
    {
        player.WaitAndTap(Screen is KQ_CostumeShopUI ? "ownedTab" : "costumeTab");
        player.WaitFor(() => player.CanTap("sellCostumes"));
        player.Picture($"owned_{Screen.GetType().Name}");
    }

    /// <summary>Returns the meshes of the hero's figure, by which a test can compare two looks.</summary>
    private string[] GetLook() =>
        player.Ask(() =>
        {
            var figure = player.Widget("figure").Get<FigureRotator>()!.m_vPlaces[0].Find<KQ_CharacterCtrl>()!;
            return Array.ConvertAll(figure.m_vMeshParts, part =>
                part!.Active ? $"{RuntimeHelpers.GetHashCode(part.Get<Renderer>()!.Mesh)}" : "hidden"
            );
        });

    private void SetOdinInService(long amount)
    {
        long account = player.Account.a_lSerialNO;
        scenario.InService(service => Scenario.Hold(new Ledger(service, account, "test"), (odin, amount)));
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
