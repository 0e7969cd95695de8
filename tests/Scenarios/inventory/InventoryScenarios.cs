using Orvane.Service;
using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Scenarios;

public sealed class InventoryScenarios : IDisposable
{
    private readonly Scenario scenario = new();
    private Player player = null!;

    private KQ_CharacterDB Hero => player.Account.GetCharacterDB()!;

    private List<KQ_GearItem> Listed => player.Inventory.a_vTabItemList.ConvertAll(slot => (KQ_GearItem)slot.a_vItem!);

    private List<KQ_GearItem> Spare => Listed.FindAll(item => item.a_bEquip == KQ_EquipType.none);

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Items_can_be_compared_equipped_and_locked_and_each_gear_set_keeps_its_own()
    {
        Open(legend, rare, rare, normal, hero, advanced, mythology, ancient);
        player.Picture("opened");
        player.Tap("aboutChemistry");
        player.CloseHelp("chemistry.html");
        var (old, better) = (Hero.GetGearItem(KQ_EquipPart.weapon)!, Spare.Single(item => item.a_eGrade == legend));
        string attack = player.TextOf("hero/attack");
        player.TapItem(better).Picture("compared");
        Assert.Equal(ArrowOf("chosenItem"), better.a_iPureMainSTAT > old.a_iPureMainSTAT ? "icon_up" : "icon_down");
        Assert.Null(player.Seek("worn/arrow"));
        Assert.True(player.Shows("Fire Attack") && !player.Shows("Elemental Attack"));
        Assert.False(player.CanTap("chosenItem/transcend"));
        player.Feed.Move(player.Widget("chosenItem/transcend").Get<Widget>()!.ScreenBounds.Centre);
        player.WaitForText(Localization.Get("text_key_ui_smith_why_transcend"));
        player.Tap("chosenItem/skill");
        player.WaitForText("Max level");
        player.Back();

        player.WaitAndTap("chosenItem/equip");
        player.WaitFor(() => player.Seek("popup_direct_value") != null);
        player.Picture("equipped");
        player.SettleInInventory();
        Assert.NotEqual(attack, player.TextOf("hero/attack"));
        Assert.Equal((better, better), (Listed[0], player.Widget("gear/weapon").Get<KQ_ItemCtrl>()!.a_vItem));

        player.Tap("gearSet2");
        player.WaitForText("Switched to gear set 2.");
        player.SettleInInventory().Picture("bare_set");
        Assert.Null(player.Widget("gear/weapon").Get<KQ_ItemCtrl>()!.a_vItem);
        player.TapItem(better);
        Assert.Null(player.Seek("chosenItem/sell"));
        Do("chosenItem/equip");
        player.Tap("gear/weapon");
        player.Picture("worn");
        Do("worn/protect");
        Assert.True(better.a_bLock);
        player.Tap("worn/release");
        Confirm();
        Assert.Equal(KQ_EquipType.none, better.a_bEquip);

        player.TapItem(Spare.First(item => item.a_eGrade == normal)).Picture("locked_rows");
        player.TapItem(old).Back();
        Assert.Null(player.Seek("chosenItem"));
        player.TapItem(old);
        Do("chosenItem/equip");
        player.Tap("gear/weapon");
        Do("worn/equip");
        Assert.Null(Hero.GetGearItem(KQ_EquipPart.weapon));
        player.TapItem(old);
        player.Press(Key.Enter);
        player.SettleInInventory();
        Do("size");
        player.Tap("details");
        player.Picture("sheet");
        player.Back();
        player.WaitAndTap("showStones");
        player.Picture("stones");
        player.AssertInSync();

        player = scenario.Restart(player);
        player.Persist(() => player.ScenesSeen.SkipWhile(seen => seen != KQ_ResMGR.LoginScene).Count() > 1);
        player.GoTo(KQ_Constant.m_strSceneInven).SettleInInventory();
        Assert.Equal(
            (KQ_GearSetType.set_1, old.a_lGUID),
            (Hero.a_eGearSetID, Hero.GetGearItem(KQ_EquipPart.weapon)!.a_lGUID)
        );
        Assert.True(player.Widget("gearSet2").Get<Toggle>()!.Value);
        Assert.NotNull(player.Seek("smallGrid"));

        var figure = Scenes.Find<KQ_CharacterCtrl>()!.Owner;
        var faced = figure.Rotation;
        player.Drag("figure", new Vector2(90, 0));
        player.Pass(0.2f);
        Assert.NotEqual(faced, figure.Rotation);

        // The second gear set contains only the weapon. Other players must see the hero with this set.
        player.GoTo(KQ_Constant.m_strSceneTown).SettleInTown();
        var other = scenario.StartInTown("Oriana", 20);
        other.WaitFor(() =>
            other.Town.a_dicUNIT.Values.Any(unit =>
                unit.a_vCharacterDB is { } seen
                && seen.GetGearItem(KQ_EquipPart.armor) == null
                && seen.GetGearItem(KQ_EquipPart.weapon)?.a_vItemData?.a_iID == old.a_vItemData!.a_iID
            )
        );

        var fighter = player.EnterStage(10200).Stage.a_vMainChar!.a_vCharacterDB!;
        Assert.Equal(
            (old.a_lGUID, null),
            (fighter.GetGearItem(KQ_EquipPart.weapon)!.a_lGUID, fighter.GetGearItem(KQ_EquipPart.armor))
        );
    }

    [Fact]
    public void Equipping_a_weapon_with_equal_attack_shows_another_stat_that_has_improved()
    {
        Open(
            (hero, ledger) =>
            {
                var plain = Items.CreateItem(
                    Rows(hero).First(row => row.a_eEquipPartID == KQ_EquipPart.weapon),
                    legend
                );
                plain.a_dicItemOptions.Clear();
                Assert.True(
                    ledger.GrantItem(hero, plain)
                        && ledger.GrantItem(hero, Items.CreateItem(plain.a_vItemData!, legend))
                );
            }
        );
        player.TapItem(Spare.Single(item => item.a_eGrade == legend && item.a_dicItemOptions.Count == 0));
        Do("chosenItem/equip");
        player.Pass(3);
        player.TapItem(Spare.Single(item => item.a_eGrade == legend)).Tap("chosenItem/equip");
        player.WaitFor(() => player.Seek("popup_direct_value") != null);
        player.Pass(1);
        player.Picture("better_option");
        Assert.Equal("Extra Health", player.TextOf("popup_direct_value/caption"));
        Assert.StartsWith("+", player.TextOf("popup_direct_value/change"));
    }

    [Fact]
    public void Gear_claimed_from_mail_appears_at_once_without_scrolling_the_list()
    {
        Open(
            (hero, ledger) =>
            {
                Mailbox.GetMails(hero.Service, hero.Account).ForEach(ledger.DeleteMail);
                for (int count = 0; count < 30; count++)
                    Give(hero, ledger, KQ_EquipPart.weapon, normal);
                ledger.SendMail(
                    Mail.WithItem(Items.CreateItem(hero.Record.GetGearItem(KQ_EquipPart.weapon)!.a_vItemData!, legend))
                );
            }
        );
        int held = Hero.a_vITEMs.Count;
        var list = player.Inventory.m_vItemScrollview.Get<ScrollView>()!;
        list.ScrollTo(200);
        player.Step(2);
        float place = list.Offset;
        player.Inventory.OpenMail();
        player.WaitAndTap("goods");
        player.WaitAndTap("collect");
        player.WaitFor(() => Hero.a_vITEMs.Count == held + 1);
        player.Pass(1);
        Assert.StartsWith($"{held + 1}/", player.Inventory.m_vItemCount.PlainText);
        Assert.Contains(Listed, item => item.a_eGrade == legend);
        Assert.Equal(place, list.Offset);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Gear_equipped_from_mail_also_updates_the_inventory_screen_behind_it(bool atTheSmith)
    {
        Open(
            (hero, ledger) =>
            {
                Mailbox.GetMails(hero.Service, hero.Account).ForEach(ledger.DeleteMail);
                Array.ForEach([normal, normal], grade => Give(hero, ledger, KQ_EquipPart.weapon, grade));
                ledger.SendMail(
                    Mail.WithItem(
                        Items.CreateItem(
                            Rows(hero).First(row => row.a_eEquipPartID == KQ_EquipPart.weapon),
                            imperishability
                        )
                    )
                );
            }
        );
        var old = Hero.GetGearItem(KQ_EquipPart.weapon)!;
        string attack = player.TextOf("hero/attack");
        player.TapItem(Spare[0]);
        if (atTheSmith)
        {
            player.Tap("chosenItem/grow");
            player.SettleInInventory();
        }

        player.Inventory.OpenMail();
        player.WaitAndTap("goods");
        player.WaitAndTap("collect");
        while (!KQ_ShiftItemMGR.a_inst.a_vCtrl.Exists())
        {
            player.Pass(1);
            player.Press(Key.Enter);
        }

        player.Pass(1);
        player.Press(Key.Enter);
        player.WaitFor(() => Hero.GetGearItem(KQ_EquipPart.weapon) != old);
        player.Pass(1);
        player.Back();
        player.SettleInInventory();
        var worn = Hero.GetGearItem(KQ_EquipPart.weapon)!;
        Assert.NotEqual(old, worn);
        Assert.Null(player.Seek("worn"));
        if (atTheSmith)
        {
            Assert.Equal((false, true), (Listed.Contains(worn), Listed.Contains(old)));
        }
        else
        {
            Assert.Equal((worn, worn), (Listed[0], player.Widget("gear/weapon").Get<KQ_ItemCtrl>()!.a_vItem));
            Assert.NotEqual(attack, player.TextOf("hero/attack"));
        }
    }

    [Fact]
    public void Sales_pay_the_price_shown_and_a_bulk_sale_sends_one_request()
    {
        // Together with the hero's first weapon, twelve items have the lowest grade.
        Open([legend, hero, hero, .. Enumerable.Repeat(normal, 11), .. Enumerable.Repeat(advanced, 10)]);
        var (dear, single) = (Spare[0], Spare[1]);
        long gold = player.Account.a_lGold;
        player.TapItem(single).Tap("chosenItem/sell");
        player.WaitForText(
            $"{Localization.Get(single.a_vItemData!.a_strNameKey)}\nSell for {single.SalePrice:N0} gold?"
        );
        player.Picture("sale");
        Confirm();
        Assert.Equal(gold += single.SalePrice, player.Account.a_lGold);
        Assert.DoesNotContain(single, Listed);

        // A cancelled sale must not keep its item out of the bulk sale list.
        player.TapItem(dear).Tap("chosenItem/sell");
        player.Answer("text_key_sell_warn_rare", "text_key_ui_cancel");
        player.SettleInInventory();
        Do("bulkSell");
        Assert.Contains(dear, Listed);
        Assert.Equal(Spare, Listed);

        player.Tap("grade0");
        player.TapItem(dear);
        Do("armorTab");
        Do("weaponTab");
        Assert.Equal("12", player.TextOf("marked"));
        player.Tap("grade1");
        player.TapItem(Spare[1]).Picture("bulk");
        long total = Spare.Skip(1).Sum(item => item.SalePrice);
        Assert.Equal(("23", $"{total:N0}"), (player.TextOf("marked"), player.TextOf("total")));
        player.Tap("sellMarked");
        player.WaitForText($"Sell for {total:N0} gold?");
        Confirm();
        Assert.Equal((gold + total, 2), (player.Account.a_lGold, scenario.Faults.CountOf(KQ_API.kq_item_sell)));

        player.TapItem(dear).Tap("sellMarked");
        player.WaitForBox("text_key_sell_warn_rare");
        Confirm();
        player.WaitForText("Nothing to sell here.");
        player.Picture("sold_out");
        player.Back();
        player.SettleInInventory();
        Assert.True(player.Inventory.IsEquipMode);
        player.AssertInSync();
    }

    [Fact]
    public void Gear_sets_can_be_switched_with_a_full_bag_and_Odin_buys_more_slots()
    {
        Open(
            (hero, ledger) =>
            {
                while (!hero.Record.IsFullInventory())
                    Give(hero, ledger, KQ_EquipPart.ring, normal);
                ledger.Charge(KQ_ResourceType.odin, ledger.AmountOf(KQ_ResourceType.odin));
                ledger.Pay(KQ_ResourceType.odin, hero.Record.a_iInvenNeedOdin);
            }
        );
        int room = Hero.GetInventoryMaxCount();
        Assert.StartsWith("[FF0000]", player.Inventory.m_vItemCount.Text);
        player.Tap("gearSet3");
        player.SettleInInventory();
        Assert.True(player.Widget("gearSet3").Get<Toggle>()!.Value);

        player.Tap("expand");
        player.Picture("room");
        player.TapButton("text_key_ui_ok");
        player.WaitForText("Your bag can now hold");
        Confirm();
        Assert.Equal($"{room}/{Hero.GetInventoryMaxCount()}", player.Inventory.m_vItemCount.Text);
        Assert.True(Hero.GetInventoryMaxCount() > room);
        player.Tap("expand");
        player.Answer("text_key_ui_odin_shortage", "text_key_ui_cancel");
        Hero.a_iInvenNeedOdin = 0;
        player.SettleInInventory().Tap("expand");
        player.WaitForBox("text_key_ui_inven_levelup_error_max");
    }

    [Fact]
    public void Auto_equip_fills_an_empty_gear_set_by_each_criterion()
    {
        int group = 0;
        Open(
            (hero, ledger) =>
            {
                var set = Rows(hero)
                    .Where(row => row.a_iSetGroup != hero.Record.a_vAncientForce?.a_iSetGroupID)
                    .Take(10)
                    .ToList();
                group = set[0].a_iSetGroup;
                set.ForEach(row => ledger.GrantItem(hero, Items.CreateItem(row, mythology)));
                ledger.GrantItem(
                    hero,
                    Items.CreateItem(Rows(hero).Last(row => row.a_eEquipPartID == KQ_EquipPart.ring), imperishability)
                );
            }
        );
        Do("gearSet2");
        Assert.Equal(10, Choose("auto_set").Count(item => item.a_vItemData!.a_iSetGroup == group));
        player.Picture("dressed");
        Assert.Equal(imperishability, Choose("auto_best")[(int)KQ_EquipPart.ring].a_eGrade);
        Assert.Single(Choose("auto_chemistry").DistinctBy(item => item.GetElementType(false)));
        Assert.Equal(3, scenario.Faults.CountOf(KQ_API.kq_item_equip_auto));
        player.AssertInSync();

        List<KQ_GearItem> Choose(string row)
        {
            player.Tap("autoEquip");
            player.Picture("auto_equip");
            Assert.Equal(Hero.a_vAncientForce != null, player.CanTap("auto_ancient"));
            Do(row);
            return [.. Enumerable.Range(0, 10).Select(part => Hero.GetGearItem((KQ_EquipPart)part)!)];
        }
    }

    [Fact]
    public void The_inventory_shows_the_reloaded_account_after_a_lost_reply()
    {
        Open(rare, rare);
        long sold = Spare[0].a_lGUID;
        scenario.Faults.Fail(KQ_API.kq_item_sell, Fault.Lost, 2);
        player.TapItem(Spare[0]).Tap("chosenItem/sell");
        player.TapButton("text_key_ui_ok");
        player.WaitForBox("text_key_error_connect").Back();
        player.WaitAndTap("gearSet2");
        player.Answer("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(() =>
            Listed.Count > 0 && Listed.TrueForAll(item => item.a_lGUID != sold && Hero.a_vITEMs.Contains(item))
        );
        player.AssertInSync();
    }

    [Fact]
    public void A_list_of_200_items_fills_over_several_frames_and_allocates_nothing_afterwards()
    {
        Open(normal);
        var row = Spare[0].a_vItemData;
        while (Hero.a_vITEMs.Count(item => item.a_vItemData!.a_eTabType == KQ_ItemTabType.weapon) < 200)
        {
            var item = KQ_ItemBase.CreateItem<KQ_GearItem>(row)!;
            (item.a_eGrade, item.a_iUpgrade) = (
                (KQ_ItemGradeType)(Hero.a_vITEMs.Count % 8),
                1 + Hero.a_vITEMs.Count % 20
            );
            Hero.AddITEM(item, true);
        }

        var ring = KQ_ItemBase.CreateItem<KQ_GearItem>(
            KQ_ItemData.a_vBookItemData.First(one => one.a_eKind == KQ_ItemKind.ring)
        )!;
        Hero.AddITEM(ring, true);
        var counts = new List<int> { 0 };
        player.WaitFor(() => player.Inventory.a_bShowsPopup);
        player.WaitFor(
            () =>
            {
                counts.Add(Listed.Count);
                return !player.Inventory.a_bShowsPopup;
            },
            frames: 15
        );
        Assert.Equal(22, counts.Zip(counts.Skip(1), (before, after) => after - before).Max());
        Assert.Equal((false, true), (player.Seek("weaponNew") != null, player.Seek("accessoryNew") != null));
        Assert.Equal(Spare.OrderByDescending(item => (item.a_eGrade, item.a_iUpgrade)), Spare);
        player.Tap("order");
        Assert.Equal(Spare.OrderBy(item => (item.a_eGrade, item.a_iUpgrade)), Spare);
        Assert.Equal(KQ_EquipType.currentslot, Listed[0].a_bEquip);

        SceneObject[] slots = [.. player.Widget("bigGrid").Children];
        Do("accessoryTab");
        Assert.Equal((false, null), (ring.a_bNew, player.Seek("accessoryNew")));
        Do("weaponTab");
        Assert.Equal(slots, player.Widget("bigGrid").Children);
        player.Pass(1);
        Assert.Equal(0, player.BytesOfFrames());

        var list = player.Inventory.m_vItemScrollview.Get<ScrollView>()!;
        Assert.Equal(
            0,
            Garbage.Of(() =>
            {
                for (int row = 0; row < 40; row++)
                {
                    list.ScrollTo(row * 100);
                    player.TakeFrames(1);
                }
            })
        );
    }

    [Fact]
    public void A_full_bag_of_200_items_blocks_stages_and_can_be_sold_in_one_request()
    {
        Open(
            (hero, ledger) =>
            {
                hero.Service.Db.Execute(
                    $"UPDATE character SET inventory_level = {LargestBag} WHERE serial = {hero.Serial}"
                );
                hero.Record.a_iInvenCountMAX = 200;
                while (!hero.Record.IsFullInventory())
                    Give(hero, ledger, KQ_EquipPart.weapon, normal);
            }
        );
        Assert.Equal("200/200", player.Inventory.m_vItemCount.PlainText);
        player.Inventory.Start(player.Account.DoAPI_STAGE_START(10200, false, false, false, 0, 0, 0, 0, false, null));
        player.Answer("text_key_error_inven_full_here", "text_key_ui_ok");
        player.SettleInInventory();

        Do("bulkSell");
        player.Tap("grade0");
        var sold = player
            .Inventory.a_vTabItemList.Select(slot => slot.a_vItem!)
            .Where(item => item.a_eGrade == normal)
            .ToList();
        long gold = player.Account.a_lGold + sold.Sum(item => item.SalePrice);
        player.Tap("sellMarked");
        Confirm();
        Assert.InRange(sold.Count, 170, 200);
        Assert.Equal((gold, 200 - sold.Count), (player.Account.a_lGold, Hero.a_vITEMs.Count));
        Assert.Equal(1, scenario.Faults.CountOf(KQ_API.kq_item_sell));
        player.AssertInSync();
        player.EnterStage(10200);
    }

    private static int LargestBag =>
        KQ_GlobalChartMGR.a_inst.GetRows<KQ_InvenLevelData>(KQ_ChartType.InvenLevel).Max(row => row.a_iID);

    private static IEnumerable<KQ_ItemData> Rows(Hero hero) =>
        KQ_ItemData.a_vBookItemData.Where(row => hero.Record.CheckClassCode(row.a_iClassCode));

    private static void Give(Hero hero, Ledger ledger, KQ_EquipPart part, KQ_ItemGradeType grade)
    {
        var rows = Rows(hero).Where(row => row.a_eEquipPartID == part).ToList();
        ledger.GrantItem(hero, Items.CreateItem(rows[hero.Record.a_vITEMs.Count * 3 % rows.Count], grade));
    }

    private string? ArrowOf(string panel) => player.Widget($"{panel}/arrow").Get<Sprite>()!.SpriteName;

    private void Open(params KQ_ItemGradeType[] weapons) =>
        Open((hero, ledger) => Array.ForEach(weapons, grade => Give(hero, ledger, KQ_EquipPart.weapon, grade)));

    private void Open(Action<Hero, Ledger> prepare)
    {
        player = scenario.StartHero("ui_scene_skill", level: 20, prepare: prepare);
        player.Pass(0.5f);
        player.Press(Key.I);
        player.RunTo(KQ_Constant.m_strSceneInven).SettleInInventory().Pass(0.5f);
    }

    private void Do(string button)
    {
        player.WaitAndTap(button);
        player.SettleInInventory();
    }

    private void Confirm()
    {
        player.TapButton("text_key_ui_ok");
        player.SettleInInventory().SettleInInventory();
    }
}
