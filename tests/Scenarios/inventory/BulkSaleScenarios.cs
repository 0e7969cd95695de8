using Orvane.Service;
using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the sale of many items at once. The player ticks grades, which selects all items of these grades. Items can
/// also be selected and deselected one by one. To level up an item, players use up others as materials, which they
/// select in the same way.
/// </summary>
public sealed class BulkSaleScenarios : SmithyVisit
{
    [Fact]
    public void An_item_excluded_from_a_bulk_sale_stays_excluded_afterwards()
    {
        var sold = new BagItem(advanced);
        var kept = new BagItem(advanced);
        var alsoSold = new BagItem(advanced);
        StartWithItems([sold, kept, alsoSold]);

        // Tick the grade of all three items, but exclude one of them.
        OpenBulkSale();
        TickGrade(advanced);
        Player.TapItem(Item(kept));

        // Sell the other two.
        Player.Tap("sellMarked");
        Player.WaitFor(() => Player.CanTap(Localization.Get("text_key_ui_ok")));
        Player.Press(Key.Enter);
        Player.AnswerMessageBox("text_key_sell_item_complete", "text_key_ui_ok");
        Player.WaitForInventory();
        Assert.False(StillHas(sold) || StillHas(alsoSold));

        // The grade is still ticked, but the next sale would not include the excluded item either.
        Assert.False(IsSelected(Item(kept)));
    }

    [Fact]
    public void After_a_cancelled_bulk_sale_the_next_one_begins_without_selected_items()
    {
        var item = new BagItem(advanced);
        StartWithItems([item]);
        OpenBulkSale();
        TickGrade(advanced);
        Assert.True(IsSelected(Item(item)));

        Player.TapInInventory("cancelSale");

        OpenBulkSale();
        Assert.False(IsSelected(Item(item)));
        Assert.Equal("0", Player.TextOf("marked"));

        // One click on the grade is enough to select the item again.
        TickGrade(advanced);
        Assert.True(IsSelected(Item(item)));
    }

    [Fact]
    public void Digit_3_and_its_gamepad_button_start_the_bulk_sale_as_soon_as_a_grade_is_ticked()
    {
        StartWithItems([new(normal)]);
        OpenBulkSale();

        // No grade is ticked yet, so the keys do nothing.
        Player.Press(Key.Digit3);
        Player.Press(Key.PadWest);
        Assert.Null(Player.FrontPopup);

        // Tick a grade with the keyboard. Now both keys ask whether to sell. After a "no", the focus is where it was.
        var normalGrade = Player.Widget(CheckBoxOf(normal));
        Player.FocusAndPress(normalGrade);
        Player.Step(2);
        AssertKeyAsks(Key.Digit3, "Sell", focusAfterwards: normalGrade);
        AssertKeyAsks(Key.PadWest, "Sell", focusAfterwards: normalGrade);
    }

    [Fact]
    public void Digit_3_and_its_gamepad_button_start_the_level_up_as_soon_as_a_grade_is_ticked()
    {
        var target = new BagItem(rare);
        StartWithItems([target, new(normal)]);
        OpenSmithy("grow", target);

        // No grade is ticked yet, so the keys do nothing.
        Player.Press(Key.Digit3);
        Player.Press(Key.PadWest);
        Assert.Null(Player.FrontPopup);

        // Tick a grade with the keyboard. Now both keys ask a question. After a "no", the focus is where it was.
        var normalMaterials = Player.Widget(MaterialButtonOf(normal));
        Player.FocusAndPress(normalMaterials);
        Player.Step(2);
        AssertKeyAsks(Key.Digit3, "Level up this item?", focusAfterwards: normalMaterials);
        AssertKeyAsks(Key.PadWest, "Level up this item?", focusAfterwards: normalMaterials);
    }

    [Fact]
    public void Keyboard_focus_starts_on_the_lowest_grade_available_for_sale()
    {
        // The hero also has normal items. Lock them, so that they can't be sold.
        StartWithItems([new(legend), new(rare), new(legend)], prepare: (hero, _) =>
        {
            foreach (var item in hero.Record.a_vITEMs)
                item.a_bLock = item.a_eGrade == normal;
        });

        Player.FocusAndPress(Player.Widget("bulkSell"));
        Player.WaitForInventory();

        Assert.Equal(CheckBoxOf(rare), Player.FocusedControl?.Name);
    }

    /// <summary>Players may tick a grade before they open the tab that contains items of this grade.</summary>
    [Fact]
    public void Ticked_grades_apply_to_every_item_tab()
    {
        const int ArmourId = 100101;
        var rareWeapon = new BagItem(rare);
        var legendaryArmour = new BagItem(legend, Id: ArmourId);
        StartWithItems([rareWeapon, legendaryArmour]);

        // Tick the legendary grade in the tab of the weapons, and open that of the armour.
        OpenBulkSale();
        Player.Tap("weaponTab");
        Player.WaitForInventory();
        TickGrade(legend);
        Player.WaitAndTap("armorTab");
        Player.WaitForInventory();

        Assert.Equal(Item(legendaryArmour), Assert.Single(Player.ListedItems, IsSelected));
    }

    /// <summary>The mailbox can open in front of the sale.</summary>
    [Fact]
    public void Gear_claimed_from_mail_is_selected_if_its_grade_is_ticked()
    {
        StartWithItems([new(rare)], (hero, _) =>
            hero.ReplaceMailWith(Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, legend))
        );
        OpenBulkSale();
        TickGrade(legend);

        Screen.OpenMail();
        Player.WaitAndTap("goods");
        Player.WaitAndTap("collect");
        Player.WaitFor(() => Player.ListedItems.Exists(item => item.a_eGrade == legend));

        var claimed = Player.ListedItems.Single(item => item.a_eGrade == legend);
        Assert.True(IsSelected(claimed));
        Assert.Equal("1", Player.TextOf("marked"));
    }

    [Fact]
    public void A_bulk_sale_warns_about_items_better_than_the_equipped_gear()
    {
        // The item in the bag is better than the weapon that the hero has equipped.
        StartWithItems([new(legend, Level: 20)]);

        // Sell all legendary items.
        OpenBulkSale();
        TickGrade(legend);
        Player.Tap("sellMarked");
        Player.WaitForText("Includes better gear than you have equipped:\nLegendary Ranger's Greatsword");
        Player.Picture("sell");
    }

    [Fact]
    public void Levelling_up_an_item_warns_about_materials_better_than_the_equipped_gear()
    {
        const string warning = "Includes better gear than you have equipped:\nLegendary Ranger's Greatsword";
        var target = new BagItem(rare);
        var worseMaterial = new BagItem(normal);
        var betterMaterial = new BagItem(legend, Level: 20);
        StartWithItems([target, worseMaterial, betterMaterial]);
        OpenSmithy("grow", target);

        // Select all normal materials. The equipped weapon is better, so there is no warning.
        Player.Tap(MaterialButtonOf(normal));
        Player.Tap("startGrowth");
        Player.WaitForText("Level up this item?");
        Assert.False(Player.Shows(warning));
        AnswerMessageBox("Level up this item?", yes: false);

        // Also select all legendary materials. Now the question warns about the better one.
        Player.Tap(MaterialButtonOf(legend));
        Player.Tap("startGrowth");
        AnswerMessageBox($"{warning}\nLevel up this item?", yes: false);
    }

    private void OpenBulkSale()
    {
        Player.Tap("bulkSell");
        Player.WaitForInventory();
    }

    /// <summary>Returns the name of the check box that selects all items of this grade.</summary>
    private static string CheckBoxOf(KQ_ItemGradeType grade) => $"grade{(int)grade}";

    /// <summary>Returns the name of the smithy's button that selects all materials of this grade.</summary>
    private static string MaterialButtonOf(KQ_ItemGradeType grade) => $"take{(int)grade}";

    private void TickGrade(KQ_ItemGradeType grade) => Player.Tap(CheckBoxOf(grade));

    private bool IsSelected(KQ_GearItem item) =>
        Screen.a_vTabItemList.Single(slot => slot.a_vItem == item).GetMaterialSetEnabled();

    /// <summary>Presses the key, and answers the question that must appear with no.</summary>
    private void AssertKeyAsks(Key key, string question, SceneObject focusAfterwards)
    {
        Player.Press(key);
        AnswerMessageBox(question, yes: false);
        Assert.Equal(focusAfterwards, Player.FocusedControl);
    }
}
