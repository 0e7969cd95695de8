using Orvane.Service;
using static Orvane.Game.KQ_EquipPart;
using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the inventory: on the left the hero with ten slots for gear ("gear/weapon" and so on) and buttons for three
/// gear sets, in the middle the list of items, and on the right the details of the selected item ("chosenItem"). The
/// details of an equipped item ("worn") appear on the left.
/// </summary>
public sealed class InventoryScenarios : IDisposable
{
    private readonly Scenario scenario = new();
    private Player player = null!;

    private KQ_CharacterDB Owner => player.Account.GetCharacterDB()!;

    private KQ_GearItem? EquippedWeapon => Owner.GetGearItem(weapon);

    /// <summary>The item that the player sees in the weapon slot beside the hero.</summary>
    private KQ_ItemBase? ItemInWeaponSlot => player.Widget("gear/weapon").Get<KQ_ItemCtrl>()!.a_vItem;

    private IEnumerable<KQ_GearItem> EquippedItems =>
        Enumerable.Range(0, 10).Select(part => Owner.GetGearItem((KQ_EquipPart)part)!);

    private string SelectedGearSet =>
        new[] { "gearSet1", "gearSet2", "gearSet3" }.Single(button => player.Widget(button).Get<Toggle>()!.Value);

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_details_of_a_better_weapon_show_that_it_has_more_attack_and_name_its_element()
    {
        OpenInventory(hero => hero.GiveWeapons(legend));
        var betterWeapon = player.SpareItems.Single(item => item.a_eGrade == legend);

        player.TapItem(betterWeapon).Picture("compared");

        // The arrow points up beside the better weapon. The equipped one has no arrow.
        Assert.Equal("icon_up", player.Widget("chosenItem/arrow").Get<Sprite>()!.SpriteName);
        Assert.Null(player.Find("worn/arrow"));

        Assert.True(player.Shows("Fire Attack"));
    }

    [Fact]
    public void The_details_of_armour_show_how_much_defence_its_element_adds()
    {
        // The first armour in the table has the element fire.
        OpenInventory(hero => hero.Give(hero.FindGear(armor)[0], legend));
        player.TapInInventory("armorTab");
        var betterArmour = player.SpareItems.Single(item => item.a_eGrade == legend);

        player.TapItem(betterArmour);

        var details = player.Widget("chosenItem").FindAll<SheetRow>();
        var fireDefence = details.Single(row => row.m_vName.PlainText == "Fire Defence");
        Assert.Equal($"{betterArmour.GetPureSTAT(KQ_StatType.ElementDP):N0}", fireDefence.m_vValue.PlainText);
    }

    [Fact]
    public void The_details_of_a_weapon_explain_its_skill_and_why_it_cannot_be_transcended()
    {
        OpenInventory(hero => hero.GiveWeapons(legend));
        player.TapItem(player.SpareItems.Single(item => item.a_eGrade == legend));

        // The button is disabled, and says why when the mouse is over it.
        Assert.False(player.CanTap("chosenItem/transcend"));
        player.Hover("chosenItem/transcend");
        player.WaitForText("Only items at max grade and max level can be transcended.");

        // A popup explains the weapon's skill.
        player.Tap("chosenItem/skill");
        player.WaitForText("Current");
    }

    [Fact]
    public void Only_a_spare_item_is_compared_with_the_equipped_one_if_there_is_any()
    {
        OpenInventory(hero => hero.GiveWeapons(legend));
        var equippedWeapon = EquippedWeapon!;
        var spareWeapon = player.SpareItems.Single(item => item.a_eGrade == legend);

        player.TapItem(spareWeapon);
        Assert.NotNull(player.Find("chosenItem"));
        Assert.NotNull(player.Find("worn"));

        // The details of the spare weapon disappear when the player selects the equipped one.
        player.TapItem(equippedWeapon);
        Assert.Null(player.Find("chosenItem"));
        Assert.NotNull(player.Find("worn"));

        // Take it off. Then there is nothing to compare the spare weapon with.
        player.TapInInventory("worn/equip").TapItem(spareWeapon);
        Assert.NotNull(player.Find("chosenItem"));
        Assert.Null(player.Find("worn"));
    }

    [Fact]
    public void Weapons_can_be_equipped_locked_and_taken_off_by_mouse_and_keyboard()
    {
        OpenInventory(hero => hero.GiveWeapons(legend));
        var oldWeapon = EquippedWeapon!;
        var newWeapon = player.SpareItems.Single(item => item.a_eGrade == legend);
        EquipBetterWeapon(newWeapon);
        Assert.Equal(newWeapon, ItemInWeaponSlot);

        // Its details appear only once, because there is no other weapon to compare it with.
        player.TapItem(newWeapon);
        Assert.Null(player.Find("chosenItem"));

        // Lock it, so that it can't be sold by accident.
        player.TapInInventory("worn/protect").Picture("locked");
        Assert.True(newWeapon.a_bLock);

        // For an equipped weapon, the same button takes it off.
        player.TapInInventory("worn/equip");
        Assert.Null(EquippedWeapon);

        // Enter equips the selected weapon.
        player.TapItem(oldWeapon).Press(Key.Enter);
        player.WaitForInventory();
        Assert.Equal(oldWeapon, EquippedWeapon);

        AssertEscapeClosesDetailsOf(newWeapon);
        player.AssertSameDataAsService();
    }

    /// <summary>A hero has three gear sets, and uses one of them at a time.</summary>
    [Fact]
    public void One_item_can_be_in_several_gear_sets_and_be_taken_out_of_all_at_once()
    {
        OpenInventory(_ => { });
        var weapon = EquippedWeapon!;

        // Change to the second gear set, which is still empty.
        player.Tap("gearSet2");
        player.WaitForText("Switched to gear set 2.");
        player.WaitForInventory().Picture("empty_set");
        Assert.Null(ItemInWeaponSlot);

        // Equip the same weapon there. It can't be sold, because the first gear set uses it.
        player.TapItem(weapon);
        Assert.Null(player.Find("chosenItem/sell"));
        player.TapInInventory("chosenItem/equip");
        Assert.Equal(weapon, EquippedWeapon);

        // This button takes it out of all gear sets at once.
        player.Tap("gear/weapon");
        player.Tap("worn/release");
        AcceptQuestion();

        Assert.Equal(KQ_EquipType.none, weapon.a_bEquip);
        player.AssertSameDataAsService();
    }

    [Fact]
    public void The_selected_gear_set_and_the_size_of_the_icons_are_kept_after_a_restart()
    {
        var weaponOfSet2 = OpenInventoryAndFillSecondGearSet();

        // Show the items with small icons.
        player.TapInInventory("size");
        Assert.NotNull(player.Find("smallGrid"));

        player = scenario.RestartGame(player).WaitForSignIn();
        player.GoTo(KQ_Constant.m_strSceneInven).WaitForInventory();

        Assert.Equal("gearSet2", SelectedGearSet);
        Assert.Equal(weaponOfSet2.a_lGUID, EquippedWeapon!.a_lGUID);
        Assert.NotNull(player.Find("smallGrid"));
    }

    [Fact]
    public void Other_players_and_stages_show_the_hero_with_the_selected_gear_set()
    {
        var weaponOfSet2 = OpenInventoryAndFillSecondGearSet();

        // Another player meets the hero in town.
        player.GoTo(KQ_Constant.m_strSceneTown).ArriveInTown();
        var other = scenario.StartInTown("Oriana", level: 20);
        other.WaitFor(() => other.Town.a_dicUNIT.Values.Any(unit => HasOnlyWeaponOfSet2(unit.a_vCharacterDB)));

        player.EnterStage(StageIds.Adventure);
        Assert.True(HasOnlyWeaponOfSet2(player.HeroInStage.a_vCharacterDB));

        // The first gear set has armour too, and another weapon.
        bool HasOnlyWeaponOfSet2(KQ_CharacterDB? hero) =>
            hero != null
            && hero.GetGearItem(armor) == null
            && hero.GetGearItem(weapon)?.a_vItemData!.a_iID == weaponOfSet2.a_vItemData!.a_iID;
    }

    [Fact]
    public void The_inventory_has_buttons_for_a_help_page_the_heros_stats_and_the_elemental_stones()
    {
        OpenInventory(_ => { });

        // This help page is about "chemistry", a bonus for items of the same element.
        player.Tap("aboutChemistry");
        player.CloseHelp("chemistry.html");

        // This button shows all stats of the hero.
        player.Tap("details");
        player.Picture("stats");
        player.PressEscape();

        // And this one shows how many stones of each element the player has.
        player.WaitAndTap("showStones");
        player.WaitForText("Fire Halcon");
        player.Picture("stones");
    }

    [Fact]
    public void A_drag_turns_the_hero_around()
    {
        OpenInventory(_ => { });
        var hero = Scenes.Find<KQ_CharacterCtrl>()!.Owner;
        var oldRotation = hero.Rotation;

        player.Drag("figure", new Vector2(90, 0));
        player.Wait(0.2f);

        Assert.NotEqual(oldRotation, hero.Rotation);
    }

    /// <summary>When the player equips an item, a popup shows how its main stat has changed the hero.</summary>
    [Fact]
    public void Equipping_a_weapon_shows_the_attack_even_if_only_other_stats_have_changed()
    {
        // The hero has two equal weapons, but one of them has options, which are bonus stats.
        OpenInventoryWithTwoEqualWeapons();
        var legendWeapons = player.SpareItems.FindAll(item => item.a_eGrade == legend);
        var withoutOption = legendWeapons.Single(item => item.a_dicItemOptions.Count == 0);
        var withOptions = legendWeapons.Single(item => item.a_dicItemOptions.Count > 0);

        // Equip the weapon without an option first, and wait until its popup has closed.
        player.TapItem(withoutOption).TapInInventory("chosenItem/equip");
        player.Wait(3);

        // The other one has the same attack, but also raises the stats of its options.
        player.TapItem(withOptions).Tap("chosenItem/equip");
        player.WaitFor(() => player.Find("popup_direct_value") != null);
        player.Wait(1);
        player.Picture("better_option");
        Assert.Equal("Attack", player.TextOf("popup_direct_value/caption"));
        Assert.Equal("0", player.TextOf("popup_direct_value/change"));
    }

    [Fact]
    public void Gear_claimed_from_mail_appears_at_once_without_scrolling_the_list()
    {
        OpenInventory(hero =>
        {
            hero.GiveWeapons(Enumerable.Repeat(normal, 30));
            hero.ReplaceMailWith(Items.CreateItem(hero.FindGear(weapon)[0], legend));
        });
        int oldItemCount = Owner.a_vITEMs.Count;

        // Scroll the list down a little. It must stay there when the new item arrives.
        var list = player.Inventory.m_vItemScrollview.Get<ScrollView>()!;
        list.ScrollTo(200);
        player.Step(2);
        float oldOffset = list.Offset;

        ClaimMail();
        player.WaitFor(() => Owner.a_vITEMs.Count == oldItemCount + 1);
        player.Wait(1);

        Assert.Contains(player.ListedItems, item => item.a_eGrade == legend);
        // The number above the list counts the new item too.
        Assert.StartsWith($"{oldItemCount + 1}/", player.Inventory.m_vItemCount.PlainText);
        Assert.Equal(oldOffset, list.Offset);
    }

    [Fact]
    public void A_weapon_equipped_from_mail_appears_in_the_inventory_behind_the_mail()
    {
        OpenInventoryWithWeaponInMail();
        var oldWeapon = EquippedWeapon;
        string oldAttack = player.TextOf("hero/attack");

        // Look at the details of another weapon. Those of the equipped one ("worn") appear too, for comparison.
        player.TapItem(player.SpareItems[0]);

        ClaimMailedWeaponAndEquipIt();

        Assert.NotEqual(oldWeapon, EquippedWeapon);
        Assert.Equal(EquippedWeapon, ItemInWeaponSlot);
        Assert.Equal(EquippedWeapon, player.ListedItems[0]);
        Assert.NotEqual(oldAttack, player.TextOf("hero/attack"));

        // The details of the weapon that was equipped before have closed.
        Assert.Null(player.Find("worn"));
    }

    /// <summary>The smithy uses up items as materials, but only items that are not equipped.</summary>
    [Fact]
    public void The_smithy_updates_its_materials_when_a_weapon_from_mail_replaces_the_equipped_one()
    {
        OpenInventoryWithWeaponInMail();
        var oldWeapon = EquippedWeapon!;

        // Open the smithy with another item, which the player wants to level up. Then open the mail in front of it.
        player.TapItem(player.SpareItems[0]).TapInInventory("chosenItem/grow");

        ClaimMailedWeaponAndEquipIt();

        Assert.Contains(oldWeapon, player.ListedItems);
        Assert.DoesNotContain(EquippedWeapon!, player.ListedItems);
    }

    [Fact]
    public void A_single_sale_pays_the_price_that_the_question_names()
    {
        OpenInventory(hero => hero.GiveWeapons(rare));
        var item = player.SpareItems.Single(item => item.a_eGrade == rare);
        long oldGold = player.Account.a_lGold;

        player.TapItem(item).Tap("chosenItem/sell");
        string itemName = Localization.Get(item.a_vItemData!.a_strNameKey);
        player.WaitForText($"{itemName}\nSell for {item.SalePrice:N0} gold?");
        player.Picture("sale");
        ConfirmSale();

        Assert.Equal(oldGold + item.SalePrice, player.Account.a_lGold);
        Assert.DoesNotContain(item, player.ListedItems);
        player.AssertSameDataAsService();
    }

    [Fact]
    public void A_bulk_sale_sells_all_ticked_grades_and_single_items_with_one_request()
    {
        OpenInventory(hero =>
            hero.GiveWeapons([rare, .. Enumerable.Repeat(normal, 11), .. Enumerable.Repeat(advanced, 10)])
        );
        var rareItem = player.SpareItems.Single(item => item.a_eGrade == rare);
        var normalItems = player.SpareItems.FindAll(item => item.a_eGrade == normal);
        var advancedItems = player.SpareItems.FindAll(item => item.a_eGrade == advanced);
        List<KQ_GearItem> soldItems = [.. normalItems, .. advancedItems, rareItem];
        long price = soldItems.Sum(item => item.SalePrice);
        long oldGold = player.Account.a_lGold;

        // Select all normal and advanced items by their grades, and the rare item by hand.
        player.TapInInventory("bulkSell");
        TickGrade(normal);
        TickGrade(advanced);
        player.TapItem(rareItem).Picture("bulk");
        Assert.Equal($"{soldItems.Count}", player.TextOf("marked"));
        Assert.Equal($"{price:N0}", player.TextOf("total"));

        player.Tap("sellMarked");
        player.WaitForText($"Sell for {price:N0} gold?");
        ConfirmSale();

        Assert.Equal(oldGold + price, player.Account.a_lGold);
        Assert.Equal(1, scenario.Faults.CountOf(KQ_API.kq_item_sell));
        player.AssertSameDataAsService();
    }

    [Fact]
    public void Another_tab_deselects_items_of_a_bulk_sale_unless_their_grade_is_ticked()
    {
        OpenInventory(hero => hero.GiveWeapons(rare, normal, normal));
        var rareItem = player.SpareItems.Single(item => item.a_eGrade == rare);
        var normalItems = player.SpareItems.FindAll(item => item.a_eGrade == normal);

        // Select all normal items by their grade, and the rare item by hand.
        player.TapInInventory("bulkSell");
        TickGrade(normal);
        player.TapItem(rareItem);

        // Look at another tab, and come back.
        player.TapInInventory("armorTab").TapInInventory("weaponTab");

        // Only the normal items are still selected.
        Assert.Equal($"{normalItems.Count}", player.TextOf("marked"));
    }

    [Fact]
    public void Players_are_warned_before_they_sell_a_legendary_item()
    {
        OpenInventory(hero => hero.GiveWeapons(legend, rare, normal, advanced));
        var spareItems = player.SpareItems;
        var legendItem = spareItems.Single(item => item.a_eGrade == legend);

        // Start to sell the item alone, but cancel after the warning.
        player.TapItem(legendItem).Tap("chosenItem/sell");
        player.AnswerMessageBox("text_key_sell_warn_rare", "text_key_ui_cancel");
        player.WaitForInventory();

        // The bulk sale lists all items, also the one whose sale was cancelled.
        player.TapInInventory("bulkSell");
        Assert.Equal(spareItems, player.ListedItems);

        // Sell everything, after another warning.
        spareItems.ForEach(item => player.TapItem(item));
        player.Tap("sellMarked");
        player.WaitForMessageBox("text_key_sell_warn_rare");
        ConfirmSale();
        player.WaitForText("Nothing to sell here.");
        EndBulkSaleWithEscape();
        player.AssertSameDataAsService();
    }

    [Fact]
    public void A_full_bag_can_be_expanded_with_Odin_up_to_a_limit()
    {
        OpenInventoryWithFullBagAndOdinForOneExpansion();

        // The number of items is red while the bag is full.
        int oldSize = Owner.GetInventoryMaxCount();
        Assert.Equal($"[FF0000]{oldSize}[-]/{oldSize}", player.Inventory.m_vItemCount.Text);

        ExpandBag();
        int newSize = Owner.GetInventoryMaxCount();
        Assert.True(newSize > oldSize);
        Assert.Equal($"{oldSize}/{newSize}", player.Inventory.m_vItemCount.Text);

        // There is no odin left to expand the bag again.
        player.Tap("expand");
        player.AnswerMessageBox("text_key_ui_odin_shortage", "text_key_ui_cancel");

        // This is the price of the next expansion. A price of 0 means that the bag has its maximum size.
        Owner.a_iInvenNeedOdin = 0;
        player.WaitForInventory().Tap("expand");
        player.WaitForMessageBox("text_key_ui_inven_levelup_error_max");
    }

    /// <summary>
    /// Auto-equip chooses all ten items of a gear set at once. The player decides what matters: a complete set of items
    /// that belong together, the best items, or a common element.
    /// </summary>
    [Fact]
    public void Auto_equip_can_choose_a_complete_set_the_best_items_or_items_of_one_element()
    {
        // The hero has a complete set of items, and a better ring that doesn't belong to it.
        const KQ_ItemGradeType GradeOfBetterRing = imperishability;
        int completeSet = OpenInventoryWithCompleteSetAndRing(GradeOfBetterRing);

        // Fill the second gear set, which is still empty.
        player.TapInInventory("gearSet2");
        AutoEquip("auto_set");
        Assert.All(EquippedItems, item => Assert.Equal(completeSet, item.a_vItemData!.a_iSetGroup));
        player.Picture("complete_set");

        AutoEquip("auto_best");
        Assert.Equal(GradeOfBetterRing, Owner.GetGearItem(ring)!.a_eGrade);

        // This button chooses items of one element.
        AutoEquip("auto_chemistry");
        Assert.Single(EquippedItems.DistinctBy(item => item.GetElementType(bCostumeApplied: false)));

        // Each of the three choices has equipped all ten items with one request.
        Assert.Equal(3, scenario.Faults.CountOf(KQ_API.kq_item_equip_auto));
        player.AssertSameDataAsService();
    }

    [Fact]
    public void A_list_of_200_items_is_filled_over_several_frames_and_then_allocates_nothing()
    {
        const int MaxItemsPerFrame = 22;
        OpenInventory(hero => hero.GiveWeapons(normal));
        AddWeaponsOfAllGradesAndLevels(200);

        // The game limits how many items the list adds in one frame, so that it doesn't stutter.
        WaitUntilListBeginsToFill();
        Assert.Equal(MaxItemsPerFrame, CountMostItemsAddedInOneFrame());

        // When the player comes back from another tab, the list creates no new slots, but uses the old ones again.
        SceneObject[] slots = [.. player.Widget("bigGrid").Children];
        player.TapInInventory("accessoryTab").TapInInventory("weaponTab");
        Assert.Equal(slots, player.Widget("bigGrid").Children);

        // Once the list is filled, neither waiting nor scrolling allocates memory.
        player.Wait(1);
        Assert.Equal(0, player.BytesAllocatedInFrames());
        Assert.Equal(0, Garbage.BytesAllocatedBy(ScrollThroughTheList));
    }

    [Fact]
    public void A_tab_is_marked_as_new_until_the_player_has_seen_its_new_items()
    {
        OpenInventory(hero => hero.GiveWeapons(normal));

        // The hero gets new weapons and a new ring, which is in the tab of the accessories.
        AddWeaponsOfAllGradesAndLevels(10);
        var rings = KQ_ItemData.a_vBookItemData.Where(row => row.a_eKind == KQ_ItemKind.ring);
        Owner.AddITEM(KQ_ItemBase.CreateItem<KQ_GearItem>(rings.First())!, bNew: true);
        WaitUntilListBeginsToFill();
        player.WaitForInventory();

        // The tab of the weapons is open, so the player has seen them.
        Assert.Null(player.Find("weaponNew"));
        Assert.NotNull(player.Find("accessoryNew"));

        player.TapInInventory("accessoryTab");
        Assert.Null(player.Find("accessoryNew"));
    }

    [Fact]
    public void Items_are_sorted_by_grade_and_level_with_the_equipped_one_first()
    {
        OpenInventory(hero => hero.GiveWeapons(normal));
        AddWeaponsOfAllGradesAndLevels(60);
        WaitUntilListBeginsToFill();
        player.WaitForInventory();

        // The best weapons come first.
        Assert.Equal(player.SpareItems.OrderByDescending(item => (item.a_eGrade, item.a_iUpgrade)), player.SpareItems);

        // This button reverses the order, but the equipped weapon stays in front.
        player.Tap("order");
        Assert.Equal(player.SpareItems.OrderBy(item => (item.a_eGrade, item.a_iUpgrade)), player.SpareItems);
        Assert.Equal(EquippedWeapon, player.ListedItems[0]);
    }

    [Fact]
    public void A_full_bag_of_the_largest_size_blocks_stages_until_a_single_bulk_sale_makes_room()
    {
        OpenInventory(hero =>
        {
            ExpandBagToItsLimit(hero);
            hero.FillBag(weapon);
        });
        int bagSize = Owner.GetInventoryMaxCount();
        Assert.Equal($"{bagSize}/{bagSize}", player.Inventory.m_vItemCount.PlainText);

        // A stage can't start, because its items would not fit into the bag.
        TryToStartStage();
        player.AnswerMessageBox("text_key_error_inven_full", "text_key_ui_cancel");

        // Another gear set can't be selected either.
        player.WaitForInventory().WaitAndTap("gearSet3");
        player.AnswerMessageBox("text_key_error_inven_full", "text_key_ui_cancel");
        Assert.Equal("gearSet1", SelectedGearSet);

        // After the sale of nearly everything with one request, the stage can start.
        int soldItems = SellAllNormalItems();
        Assert.Equal(bagSize - soldItems, Owner.a_vITEMs.Count);
        Assert.Equal(1, scenario.Faults.CountOf(KQ_API.kq_item_sell));
        player.AssertSameDataAsService();
        player.EnterStage(StageIds.Adventure);
    }

    [Fact]
    public void The_focus_starts_on_the_bulk_sale_only_after_a_message_that_the_bag_is_full()
    {
        OpenInventory(hero => hero.FillBag(ring));
        player.GoTo("ui_scene_skill");

        // The message that the bag is full leads to the inventory.
        player.InGame(() => player.Account.PopupFullInventory());
        player.WaitForMessageBox("text_key_error_inven_full").Wait(0.5f);
        player.Press(Key.Enter);
        player.WaitForScene(KQ_Constant.m_strSceneInven).WaitForInventory().Wait(0.5f);
        Assert.Equal("bulkSell", player.FocusedControl?.Name);

        // The next time, the player opens the inventory without such a message.
        player.GoTo("ui_scene_skill");
        player.Press(Key.I);
        player.WaitForScene(KQ_Constant.m_strSceneInven).WaitForInventory().Wait(0.5f);
        Assert.NotEqual("bulkSell", player.FocusedControl?.Name);
    }

    private static void ExpandBagToItsLimit(Hero hero)
    {
        var largest = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_InvenLevelData>(KQ_ChartType.InvenLevel)
            .MaxBy(row => row.a_iID)!;
        hero.Service.Db.Execute($"UPDATE character SET inventory_level = {largest.a_iID} WHERE serial = {hero.Serial}");
        hero.Record.a_iInvenCountMAX = largest.a_iMAX;
    }

    /// <summary>Gives the hero all ten parts of a set, and returns the ID of the set.</summary>
    private static int GiveCompleteSet(Hero hero)
    {
        // Auto-equip has a button of its own for the set of the ancient force, so take another one.
        int ancientSet = hero.Record.a_vAncientForce!.a_iSetGroupID;
        var gear = KQ_ItemData.a_vBookItemData.FindAll(row => hero.Record.CheckClassCode(row.a_iClassCode));
        int set = gear.First(row => row.a_iSetGroup != ancientSet).a_iSetGroup;
        foreach (var row in gear.Where(row => row.a_iSetGroup == set).Take(10))
            hero.Give(row, mythology);
        return set;
    }

    /// <summary>Sends the request that starts a stage. The player stays in the inventory if it is refused.</summary>
    private void TryToStartStage() => player.Inventory.Start(player.Account.DoAPI_STAGE_START(StageIds.Adventure));

    /// <summary>Starts the game with a hero of level 20, and opens the inventory.</summary>
    /// <param name="prepare">Gives the hero what the test needs, before the player signs in.</param>
    private void OpenInventory(Action<Hero> prepare)
    {
        player = scenario.StartHero("ui_scene_skill", level: 20, prepare: (hero, _) => prepare(hero));
        player.Wait(0.5f);
        player.Press(Key.I);
        player.WaitForScene(KQ_Constant.m_strSceneInven).WaitForInventory().Wait(0.5f);
    }

    /// <summary>Selects the second gear set, puts only a weapon into it, and returns this weapon.</summary>
    private KQ_GearItem OpenInventoryAndFillSecondGearSet()
    {
        OpenInventory(hero => hero.GiveWeapons(legend));
        var newWeapon = player.SpareItems.Single(item => item.a_eGrade == legend);
        player.TapInInventory("gearSet2");
        player.TapItem(newWeapon).TapInInventory("chosenItem/equip");
        player.AssertSameDataAsService();
        return newWeapon;
    }

    /// <summary>Answers the question whether to sell, and closes the message that follows.</summary>
    private void ConfirmSale()
    {
        player.TapButton("text_key_ui_ok");
        player.AnswerMessageBox("text_key_sell_item_complete", "text_key_ui_ok");
        player.WaitForInventory();
    }

    /// <summary>Answers the open message with its default button.</summary>
    private void AcceptQuestion()
    {
        player.TapButton("text_key_ui_ok");
        player.WaitForInventory().WaitForInventory();
    }

    private void OpenInventoryWithWeaponInMail() =>
        OpenInventory(hero =>
        {
            hero.GiveWeapons(normal, normal);
            hero.ReplaceMailWith(Items.CreateItem(hero.FindGear(weapon)[0], imperishability));
        });

    private void OpenInventoryWithTwoEqualWeapons() =>
        OpenInventory(hero =>
        {
            var row = hero.FindGear(weapon)[0];
            var weaponWithoutOption = Items.CreateItem(row, legend);
            weaponWithoutOption.a_dicItemOptions.Clear();
            hero.Give(weaponWithoutOption);
            hero.Give(row, legend);
        });

    private void OpenInventoryWithFullBagAndOdinForOneExpansion() =>
        OpenInventory(hero =>
        {
            hero.FillBag(ring);
            hero.SetAmount(KQ_ResourceType.odin, hero.Record.a_iInvenNeedOdin);
        });

    /// <summary>Returns the ID of the complete set. The ring does not belong to it.</summary>
    private int OpenInventoryWithCompleteSetAndRing(KQ_ItemGradeType gradeOfRing)
    {
        int completeSet = 0;
        OpenInventory(hero =>
        {
            completeSet = GiveCompleteSet(hero);
            hero.Give(hero.FindGear(ring)[^1], gradeOfRing);
        });
        return completeSet;
    }

    private void EquipBetterWeapon(KQ_GearItem newWeapon)
    {
        string oldAttack = player.TextOf("hero/attack");
        player.TapItem(newWeapon).Tap("chosenItem/equip");

        // A popup shows how much the hero has improved.
        player.WaitFor(() => player.Find("popup_direct_value") != null);
        player.Picture("equipped");
        player.WaitForInventory();
        Assert.NotEqual(oldAttack, player.TextOf("hero/attack"));

        // Now the weapon is the first one in the list.
        Assert.Equal(newWeapon, player.ListedItems[0]);
    }

    private void AssertEscapeClosesDetailsOf(KQ_GearItem item)
    {
        player.TapItem(item).PressEscape();
        Assert.Null(player.Find("chosenItem"));
    }

    /// <summary>Fills the selected gear set with one of the buttons for that.</summary>
    private void AutoEquip(string button)
    {
        player.Tap("autoEquip");
        player.Picture("auto_equip");

        // There is a fourth button, for the set of the hero's ancient force. Only check that it is enabled.
        Assert.True(player.CanTap("auto_ancient"));
        player.TapInInventory(button);
    }

    private void ExpandBag()
    {
        player.Tap("expand");
        player.Picture("expand");
        player.TapButton("text_key_ui_ok");
        player.WaitForText("Your bag can now hold");
        AcceptQuestion();
    }

    /// <summary>Selects all items of a grade for a bulk sale.</summary>
    private void TickGrade(KQ_ItemGradeType grade) => player.Tap($"grade{(int)grade}");

    /// <summary>Sells nearly all items of a full bag, and returns how many these are.</summary>
    private int SellAllNormalItems()
    {
        player.TapInInventory("bulkSell");
        var normalItems = player.ListedItems.FindAll(item => item.a_eGrade == normal);
        Assert.True(normalItems.Count > Owner.GetInventoryMaxCount() * 0.8f);
        long expectedGold = player.Account.a_lGold + normalItems.Sum(item => item.SalePrice);
        TickGrade(normal);
        player.Tap("sellMarked");
        ConfirmSale();
        Assert.Equal(expectedGold, player.Account.a_lGold);
        return normalItems.Count;
    }

    private void EndBulkSaleWithEscape()
    {
        player.Picture("sold_out");
        player.PressEscape();
        player.WaitForInventory();
        Assert.True(player.Inventory.IsEquipMode);
    }

    private void ClaimMail()
    {
        player.Inventory.OpenMail();
        player.WaitAndTap("goods");
        player.WaitAndTap("collect");
    }

    private void ClaimMailedWeaponAndEquipIt()
    {
        var oldWeapon = EquippedWeapon;
        ClaimMail();

        // Close the messages about the mail, until the game offers to equip the better weapon.
        while (!KQ_ShiftItemMGR.a_inst.a_vCtrl.Exists())
        {
            player.Wait(1);
            player.Press(Key.Enter);
        }

        player.Wait(1);
        player.Press(Key.Enter);
        player.WaitFor(() => EquippedWeapon != oldWeapon);
        player.Wait(1);

        // Close the mail.
        player.PressEscape();
        player.WaitForInventory();
    }

    /// <summary>Adds weapons to the game only, not in the service, until the hero has this many.</summary>
    private void AddWeaponsOfAllGradesAndLevels(int count)
    {
        var row = player.SpareItems[0].a_vItemData;
        for (int number = player.ListedItems.Count; number < count; number++)
        {
            var item = KQ_ItemBase.CreateItem<KQ_GearItem>(row)!;
            item.a_eGrade = (KQ_ItemGradeType)(number % (int)KQ_ItemGradeType.count);
            item.a_iUpgrade = 1 + number % 20;
            Owner.AddITEM(item, bNew: true);
        }
    }

    /// <summary>
    /// Waits until the list has noticed that the hero has new items. A wait popup is open while it is filled.
    /// </summary>
    private void WaitUntilListBeginsToFill() => player.WaitFor(() => player.Inventory.a_bShowsPopup);

    /// <summary>
    /// Waits until the list is filled, and returns the largest number of items that have appeared in one frame.
    /// </summary>
    private int CountMostItemsAddedInOneFrame()
    {
        int largestStep = 0;
        int oldCount = 0;
        player.WaitFor(
            () =>
            {
                int newCount = player.ListedItems.Count;
                largestStep = Math.Max(largestStep, newCount - oldCount);
                oldCount = newCount;
                return !player.Inventory.a_bShowsPopup;
            },
            frames: 15
        );
        return largestStep;
    }

    private void ScrollThroughTheList()
    {
        var list = player.Inventory.m_vItemScrollview.Get<ScrollView>()!;
        for (int row = 0; row < 40; row++)
        {
            list.ScrollTo(row * 100);
            player.RunFrames(1);
        }
    }
}
