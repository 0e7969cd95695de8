using System.Runtime.CompilerServices;
using Orvane.Service;
using static Orvane.Game.KQ_CostumeModifyType;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class CostumeScenarios : IDisposable
{
    private const string Shop = "ui_scene_costume";
    private const string Detail = "popup_costume_detailinfo_item";

    private readonly Scenario scenario = new();
    private Player player = null!;

    private KQ_CharacterDB Hero => player.Account.GetCharacterDB()!;

    private CostumeScreen Screen => player.Ask(() => (CostumeScreen)KQ_UIBase.a_vCurrentUI!);

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Any_class_can_preview_costumes_and_a_bought_costume_is_listed_first()
    {
        Open(0);
        player.Picture("shop");
        string[] own = Looks();
        foreach (string name in (string[])["Winter Garb", "Winter Wings", "Winter Greatsword"])
            player.TapInRow(name);
        player.Picture("winter");
        Assert.NotEqual(own, Looks());
        Assert.All(Hero.a_vCOSTUMEs, Assert.Null);

        player.Tap("saber");
        player.TapInRow("Winter Wings");
        player.TapInRow("Winter Garb");
        player.Drag("figure", new Vector2(150, 0));
        player.Picture("other_class");
        player.Tap("buy/button");
        player.WaitForText("Create a hero of this class");
        player.Back();

        player.WaitAndTap("burster");
        player.TapInRow("Winter Wings");
        long before = player.Account.GetResources(odin);
        Confirm("buy/button");
        player.WaitForText("element slots");
        player.Picture("bought");
        player.WaitAndTap("bought/ok");
        player.WaitAndTap("ownedTab");
        var bought = Screen.ListedCostumes[0];
        Assert.Equal((1031, KQ_ItemGradeType.hero), (bought.a_vCostumeItemData!.a_iID, bought.a_eGrade));
        Assert.Equal(before - 600, player.Account.GetResources(odin));
        Assert.All(Hero.a_vCOSTUMEs, Assert.Null);
        player.AssertInSync();
    }

    [Fact]
    public void Enter_equips_a_bought_costume_and_buys_no_second_one()
    {
        Open(0);
        player.TapInRow("Winter Wings");
        long before = player.Account.GetResources(odin);
        player.FocusedControl = player.Widget("buy/button");
        for (int press = 0; press < 8; press++)
        {
            player.Press(Key.Enter);
            Settle();
        }

        Assert.Equal(before - 600, player.Account.GetResources(odin));
        Assert.Equal(1031, Hero.a_vCOSTUMEs.OfType<KQ_CostumeItem>().Single().a_vCostumeItemData!.a_iID);
    }

    [Theory]
    [InlineData(Shop)]
    [InlineData("ui_scene_inventory")]
    public void Each_gear_set_keeps_its_own_costume_look_stats_and_element_after_a_restart(string scene)
    {
        Open(3, scene).ShowOwned();
        var (costume, plain, attack) = (
            Screen.ListedCostumes.First(one => one.a_vUseSTATs[0] == KQ_StatType.AP),
            Looks(),
            Attack()
        );
        OpenDetail(costume);
        Do($"{Detail}/wear");
        Assert.NotEqual(plain, Looks());
        Do($"{Detail}/statUse");
        Assert.Equal("1 / 3", player.TextOf("appliedCount"));
        Assert.Equal(attack + costume.GetSTAT(KQ_StatType.AP), Attack());
        player.Picture($"applied_{scene}");
        Do($"{Detail}/partUse");
        Assert.Equal(
            KQ_ResMGR.GetElementIconName(costume.a_eElementType),
            player.Widget("gear/weapon/element").Get<Sprite>()!.SpriteName
        );
        player.Picture($"detail_{scene}");
        player.Back();
        Assert.Null(player.Find(Detail));

        foreach (var other in Screen.ListedCostumes.Where(one => one != costume).Take(3))
            TapInRow(other, "useStats");
        Assert.True(player.Shows("can't take any more costume stats"));
        player.Back();
        Assert.Equal(3, Hero.a_dicSelectCOSTUMEs[0].Count);
        player.Back();

        // The second gear set is empty, so taking off a costume there must show the default look of the class again.
        Do("gearSet2");
        player.WaitFor(() => !Screen.a_bShowsPopup, 1200);
        var bare = Looks();
        Assert.Equal("0 / 3", player.TextOf("appliedCount"));
        var second = Screen.ListedCostumes.First(one => one != costume);
        TapInRow(costume, "useElement");
        TapInRow(second, "useElement");
        OpenDetail(second);
        Do($"{Detail}/wear");
        Do($"{Detail}/wear");
        Assert.Equal(bare, Looks());
        player.AssertInSync();

        player = scenario.Restart(player).SignIn();
        Assert.Equal([costume.a_lGUID, second.a_lGUID, null], Hero.a_vEquipElementCOSTUMEs.Select(one => one?.a_lGUID));
        Assert.Equal([3, 0, 0], Hero.a_dicSelectCOSTUMEs.Select(selected => selected.Count));
        Assert.Equal(costume.a_lGUID, Hero.a_vCOSTUMEs.OfType<KQ_CostumeItem>().Single().a_lGUID);
    }

    [Fact]
    public void Another_hero_can_be_dressed_in_costumes_without_changing_the_current_hero()
    {
        player = scenario.StartInTown(level: 30, prepare: (hero, _) =>
        {
            Veterans.CreateHero(hero.Service, hero.Account, 20, slot: 2);
            hero.Service.Db.Execute($"UPDATE account SET slot = 0 WHERE serial = {hero.Account}");
        });
        player.TapSideButton("costumes");
        player.WaitFor(() => player.CanTap("ownedTab"), Player.FramesToAScene);
        player.Tap("blade");
        foreach (string name in (string[])["Winter Garb", "Winter Wings", "Winter Staff"])
            player.TapInRow(name);
        player.Picture("blade");
        ShowOwned();
        Assert.False(player.CanTap("saber"));
        Do("gearSet3");
        var costume = Screen.ListedCostumes[0];
        OpenDetail(costume);
        Do($"{Detail}/wear");
        Do($"{Detail}/statUse");

        var other = player.Account.GetCharDB(2)!;
        Assert.True(other.IsCostumeEquipped(costume, KQ_GearSetType.set_2) && other.GetCostumeSTAT(KQ_StatType.AP) > 0);
        Assert.Equal((KQ_GearSetType.set_0, 0), (Hero.a_eGearSetID, Hero.GetCostumeSTAT(KQ_StatType.AP)));
        player.AssertInSync();
    }

    [Fact]
    public void The_costume_shop_updates_the_heros_stats_at_once_when_gear_changes()
    {
        Open(0);
        ShowOwned();
        int attack = Attack();
        player.Run(player.Account.DoAPI_ITEM_EQUIP(false, 0, Hero.GetGearItem(KQ_EquipPart.weapon)!.a_lGUID));
        player.Step(2);
        Assert.InRange(Attack(), 0, attack - 1);
    }

    [Fact]
    public void Invalid_costume_stats_and_slots_show_as_empty_lines()
    {
        Open(0);
        Hero.a_vCOSTUMEITEMs[0].SetIDs(Stat, [-4, 999, 1]);
        Hero.a_vCOSTUMEITEMs[0].SetIDs(Part, [255, 9, 70]);
        ShowOwned();
        OpenDetail(Hero.a_vCOSTUMEITEMs[0]);
        string[] lines =
        [
            "statLines/name1",
            "statLines/value2",
            "statLines/name3",
            "partLines/name1",
            "partLines/name2",
        ];
        Assert.Equal(["", "", "Attack", "", "Ring"], lines.Select(player.TextOf));
    }

    [Fact]
    public void Costumes_can_be_levelled_up_upgraded_and_rerolled_and_a_reroll_can_be_undone()
    {
        Open(0).ShowOwned();
        var costume = Screen.ListedCostumes[0];
        TapInRow(costume, "useStats");
        OpenDetail(costume);
        Assert.False(player.CanTap($"{Detail}/advance"));
        player.Tap($"{Detail}/raise");
        Raise(by: 5);
        Assert.Equal((6, 150 - 15), (costume.a_iUpgrade, player.Account.GetResources(costume_stone)));
        Raise(by: 14);
        Assert.Null(player.Find("popup_costume_reinforce"));

        player.WaitAndTap($"{Detail}/advance");
        player.Picture("advancement");
        player.WaitAndTap("start/button");
        player.WaitForText("Upgraded");
        player.Picture("advanced");
        player.Back();
        Assert.Equal((KQ_ItemGradeType.hero, 1), (costume.a_eGrade, costume.a_iUpgrade));

        player.WaitAndTap("statChange/button");
        player.Picture("remodel");
        Confirm("change/button");
        int[] liked = costume.GetIDs(Stat);
        Confirm("change/button");
        player.Picture("remodelled");
        Assert.NotEqual(liked, costume.GetIDs(Stat));

        // A refused change must not alter the values that the rollback restores.
        var (account, held) = (player.Account.a_lSerialNO, player.Account.GetResources(odin));
        scenario.InService(service => new Ledger(service, account, "test").Charge(odin, held - 20));
        Confirm("change/button");
        player.WaitForText("Not enough Odin");
        player.Back();
        Confirm("rollback/button");
        Assert.Equal(liked, costume.GetIDs(Stat));
        Assert.False(player.CanTap("rollback/button"));
        player.AssertInSync();
        player.Back();

        scenario.InService(service => new Ledger(service, account, "test").Pay(odin, 100));
        player.Account.SetResources(odin, 100);
        int[] parts = costume.GetIDs(Part);
        player.WaitAndTap("partChange/button");
        Confirm("change/button");
        player.WaitAndTap("keep");
        Assert.NotEqual(parts, costume.GetIDs(Part));
        player.AssertInSync();

        void Raise(int by)
        {
            for (int level = 1; level < by; level++)
                player.WaitAndTap("more");
            player.Picture("reinforce");
            Confirm("start/button");
            player.WaitForText($"Level +{by}");
            player.Picture("raised");
            player.WaitAndTap("popup_costume_remodeling_result/ok");
        }
    }

    [Fact]
    public void Sell_mode_hides_costumes_in_use_and_keeps_selections_while_scrolling()
    {
        Open(98, "ui_scene_inventory").ShowOwned();
        var (locked, applied) = (Screen.ListedCostumes[0], Screen.ListedCostumes[1]);
        TapInRow(applied, "useElement");
        OpenDetail(locked);
        Do($"{Detail}/protect");
        player.Back();
        player.WaitAndTap("sellCostumes");
        Assert.Equal(98, Screen.ListedCostumes.Count);

        KQ_CostumeItem[] ticked = [Screen.ListedCostumes[0], Screen.ListedCostumes[97], Screen.ListedCostumes[1]];
        Array.ForEach(ticked, one => TapInRow(one, "slot"));
        player.Picture("selling");
        Assert.Equal("200", player.TextOf("popup_costume_sell/total"));
        Do("popup_costume_sell/sell");
        Assert.Equal((95, 350), (Screen.ListedCostumes.Count, player.Account.GetResources(costume_stone)));
        player.Back();
        Assert.Equal(97, Screen.ListedCostumes.Count);

        OpenDetail(applied);
        Confirm($"{Detail}/sell");
        Assert.Null(player.Find(Detail));
        Assert.All(Hero.a_vEquipElementCOSTUMEs, Assert.Null);
        player.AssertInSync();
    }

    [Fact]
    public void Costume_buttons_change_nothing_without_a_connection_and_stay_usable()
    {
        Open(0, prepare: hero => hero.Record.a_vCOSTUMEITEMs[0].a_iUpgrade = KQ_CostumeItem.MaxLevel);
        var plain = Holdings();
        scenario.Faults.Fail(KQ_API.kq_begin_update, Fault.Refused, 100);

        Fail("buy/button", asks: true);
        ShowOwned();
        var look = Looks();
        OpenDetail(Hero.a_vCOSTUMEITEMs[0]);
        foreach (string button in (string[])["wear", "statUse", "partUse", "protect", "sell"])
            Fail($"{Detail}/{button}", asks: button == "sell");
        FailIn("advance", "start/button", asks: false);
        FailIn("statChange/button", "change/button", asks: true);
        player.Back();
        OpenDetail(Hero.a_vCOSTUMEITEMs[1]);
        FailIn("raise", "start/button", asks: true);

        Assert.Equal(look, Looks());
        Assert.Equal(plain, Holdings());

        string[] Holdings() =>
            [
                .. Hero.a_vCOSTUMEITEMs.Select(one =>
                    $"{one.a_eGrade} {one.a_iUpgrade} {one.IsInUse} {one.a_vUseSTATs[0]}"
                ),
            ];

        void FailIn(string opener, string button, bool asks)
        {
            player.WaitAndTap($"{Detail}/{opener}");
            Fail(button, asks);
            player.Back();
        }

        void Fail(string button, bool asks)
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
    public void Missing_gold_or_costume_stones_are_reported_and_stones_lead_to_the_shop()
    {
        Open(KQ_CostumeItem.MaxOwned - 2, prepare: hero =>
        {
            hero.Record.a_vCOSTUMEITEMs[0].a_iUpgrade = KQ_CostumeItem.MaxLevel;
            var ledger = new Ledger(hero.Service, hero.Account, "test");
            foreach (var type in (KQ_ResourceType[])[gold, costume_stone])
                ledger.Charge(type, ledger.AmountOf(type));
        });
        player.Tap("buy/button");
        player.WaitForText("can't hold any more costumes");
        player.Back();
        ShowOwned();
        OpenDetail(Hero.a_vCOSTUMEITEMs[0]);
        player.Tap($"{Detail}/advance");
        player.WaitAndTap("start/button");
        player.WaitForText("Not enough gold");
        player.Back();
        player.WaitFor(() => player.CanTap("start/button"));
        player.Back();
        player.Back();

        OpenDetail(Hero.a_vCOSTUMEITEMs[1]);
        player.Tap($"{Detail}/raise");
        long held = player.Account.GetResources(fire_halcon);
        player.Account.SetResources(fire_halcon, 123_456);
        player.WaitForText("123,456", frames: 3);
        player.Account.SetResources(fire_halcon, held);
        Confirm("start/button");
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
        Visit();
        player.Press(Key.I);
        player.SettleInInventory().Back();
        player.RunTo(Shop).WaitAndTap("topBar/back");
        player.SettleInTown();
        Visit();
        player.Back();
        player.SettleInTown();

        void Visit()
        {
            player.TapSideButton("costumes");
            player.WaitFor(() => player.CanTap("ownedTab"), Player.FramesToAScene);
        }
    }

    [Fact]
    public void The_service_rejects_invalid_costume_requests_and_a_reload_shows_an_empty_list()
    {
        Open(0);
        var account = player.Account;
        var (first, second) = (Hero.a_vCOSTUMEITEMs[0].a_lGUID, Hero.a_vCOSTUMEITEMs[1].a_lGUID);
        player.Run(account.DoAPI_COSTUME_EQUIP(KQ_GearSetType.set_2, second, 0, 0, null));
        Func<IEnumerator>[] refused =
        [
            () => account.DoAPI_COSTUME_GROW(-1, first, null),
            () => account.DoAPI_COSTUME_GROW(20, first, null),
            () => account.DoAPI_COSTUME_GROW(int.MaxValue, first, null),
            () => account.DoAPI_COSTUME_ADVANCE(first, null),
            () => account.DoAPI_COSTUME_MODIFY(first, 2, null),
            () => account.DoAPI_COSTUME_MODIFY_ROLLBACK(first, 1, [4, 5, 7], null),
            () => account.DoAPI_COSTUME_SELECT(0, 0, first, 0, null),
            () => account.DoAPI_COSTUME_SELECT(3, first, 0, 0, null),
            () => account.DoAPI_COSTUME_PURCHASE(10027, Hero, null),
            () => account.DoAPI_COSTUME_PURCHASE(2030, Hero, null),
            () => account.DoAPI_COSTUME_MIX(first, second, null),
            () => account.DoAPI_COSTUME_EQUIP(0, first, 0, 1, null),
            () => account.DoAPI_COSTUME_SELL([first, first], null),
            () => account.DoAPI_COSTUME_SELL([first, second], null),
        ];
        foreach (var (i, call) in refused.Index())
        {
            player.Ask(() => Screen.Start(call()));
            player.Step(2);
            player.WaitFor(() => !account.m_bAPIProcess || player.Shows("Retry"));
            Assert.True(account.m_bAPIResultFail, $"Call {i} was accepted.");
            player.Step(20);
            if (Screen.a_bShowsPopup)
                player.Back();
            player.AssertInSync();
        }

        scenario.InService(service => service.Db.Execute($"DELETE FROM costume"));
        player.Run(account.DoAPI_LOAD_COSTUME(null));
        Assert.Empty(Hero.a_vCOSTUMEITEMs);
        ShowOwned();
        player.WaitForText("No costumes yet");
        player.Picture("empty");
    }

    /// <summary>
    /// Starts a veteran hero in the given scene, with further costumes in addition to the two that veterans have.
    /// </summary>
    private CostumeScenarios Open(int further, string scene = Shop, Action<Service.Hero>? prepare = null)
    {
        player = scenario.StartHero(scene, level: 30, prepare: (hero, _) =>
        {
            for (int i = 0; i < further; i++)
                Costumes.Grant(hero, Costumes.KindsFor(hero)[i % 9]);
            prepare?.Invoke(hero);
            hero.Save();
        });
        player.WaitFor(() => player.CanTap(scene == Shop ? "ownedTab" : "costumeTab"));
        return this;
    }

    private void ShowOwned()
    {
        player.WaitAndTap(Screen is KQ_CostumeShopUI ? "ownedTab" : "costumeTab");
        player.WaitFor(() => player.CanTap("sellCostumes"));
        player.Picture($"owned_{Screen.GetType().Name}");
    }

    private int Attack() => int.Parse(player.TextOf("hero/attack").Replace(",", ""));

    private string[] Looks() =>
        player.Ask(() =>
            Array.ConvertAll(
                player.Widget("figure").Get<FigureRotator>()!.m_vPlaces[0].Find<KQ_CharacterCtrl>()!.m_vMeshParts,
                part => part!.Active ? $"{RuntimeHelpers.GetHashCode(part.Get<Renderer>()!.Mesh)}" : "hidden"
            )
        );

    private void OpenDetail(KQ_CostumeItem costume)
    {
        TapInRow(costume, "slot");
        player.WaitFor(() => player.CanTap($"{Detail}/wear"));
    }

    private void TapInRow(KQ_CostumeItem costume, string part)
    {
        int index = Screen.ListedCostumes.ToList().IndexOf(costume);
        Screen.m_vCostumeList.ScrollIntoView(index);
        player.Step(2);
        var row = Screen.m_vCostumeList.FindRow<KQ_CostumeCtrl>(index)!;
        player.Tap(part == "slot" ? row.m_vBG!.Owner : row.m_vCostumeUseColliders[part == "useStats" ? 1 : 0].Owner);
        Settle();
    }

    private void Do(string button)
    {
        player.WaitAndTap(button);
        Settle();
    }

    private void Confirm(string button)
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

    [Fact]
    public void Costumes_that_failed_to_load_at_sign_in_appear_in_the_costume_shop()
    {
        player = scenario.StartInTown(prepare: (hero, _) => Costumes.Grant(hero, Costumes.KindsFor(hero)[0]));
        int owned = Hero.a_vCOSTUMEITEMs.Count;
        player = scenario.Restart(player);
        scenario.Faults.Fail(KQ_API.kq_load_costume, Fault.Refused, 2);
        player.WaitAndTap("enter", Player.FramesToAScene);
        player.WaitAndTap("cancel", Player.FramesToAScene);

        player.SettleInTown().GoTo(Shop).WaitAndTap("ownedTab");
        player.WaitFor(() => Hero.a_vCOSTUMEITEMs.Count == owned);
    }
}
