using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the sale of many items at once. The player ticks grades: "grade0" selects all normal items, "grade5" the
/// legendary ones. Items can also be selected and deselected one by one.
/// </summary>
public sealed class BulkSaleScenarios : SmithyVisit
{
    [Fact]
    public void An_item_excluded_from_a_bulk_sale_stays_excluded_afterwards()
    {
        var sold = new BagItem(advanced);
        var kept = new BagItem(advanced);
        var alsoSold = new BagItem(advanced);
        Begin([sold, kept, alsoSold]);

        // Tick the grade of all three items, but exclude one of them.
        OpenBulkSale();
        Player.Tap("grade1");
        Player.TapItem(Item(kept));

        // Sell the other two.
        Player.Tap("sellMarked");
        Player.WaitFor(() => Player.CanTap(Localization.Get("text_key_ui_ok")));
        Player.Press(Key.Enter);
        Player.WaitFor(() => !Has(sold) && !Has(alsoSold));
        Player.SettleInInventory();

        // The next sale would not include the third one either.
        Assert.False(IsSelected(Item(kept)));
    }

    [Theory]
    [InlineData(Key.Digit3)]
    [InlineData(Key.PadWest)]
    public void One_more_key_press_sells_or_uses_up_all_items_of_a_ticked_grade(Key startKey)
    {
        var target = new BagItem(hero);
        Begin([target, new(normal), new(normal)]);

        // Tick the normal grade, to use up such items as material for another one. Then one press of the key opens the
        // question.
        Open("grow", target);
        AssertKeyStartsAfterTicking("take0", startKey, question: "Level up this item?");
        Player.Back();
        Player.SettleInInventory();

        // Sell normal items.
        OpenBulkSale();
        AssertKeyStartsAfterTicking("grade0", startKey, question: "Sell");
    }

    [Fact]
    public void Keyboard_focus_starts_on_the_lowest_grade_available_for_sale()
    {
        // The hero also has normal items, but these are locked or equipped.
        Begin([new(hero), new(rare), new(hero)], (owner, _) =>
        {
            foreach (var item in owner.Record.a_vITEMs)
                item.a_bLock = item.a_eGrade == normal;
        });

        // The rare item has the lowest grade that can be sold.
        Player.PressByKeys(Player.Widget("bulkSell"));
        Player.SettleInInventory();
        Assert.Equal("grade2", Player.FocusedControl?.Name);
    }

    /// <summary>Players may tick a grade before they open the tab that contains items of this grade.</summary>
    [Fact]
    public void Ticked_grades_apply_to_every_item_tab()
    {
        const int Armour = 100101;
        var legendaryArmour = new BagItem(legend, Id: Armour);
        Begin([new(hero), legendaryArmour]);

        // Tick the legendary grade in the tab of the weapons, and open that of the armour.
        OpenBulkSale();
        Player.Tap("weaponTab");
        Player.SettleInInventory();
        Player.Tap("grade5");
        Player.WaitAndTap("armorTab");
        Player.SettleInInventory();

        Assert.Equal(Item(legendaryArmour), Assert.Single(Player.ListedItems, IsSelected));
    }

    [Fact]
    public void A_bulk_sale_warns_about_items_better_than_the_equipped_gear()
    {
        // The item in the bag is better than the weapon that the hero has equipped.
        Begin([new(legend, Level: 20)]);

        // Sell all legendary items.
        OpenBulkSale();
        Player.Tap("grade5");
        Player.Tap("sellMarked");
        Player.WaitForText("Includes better gear than you have equipped:\nLegendary Ranger's Greatsword");
        Player.Picture("sell");
    }

    [Fact]
    public void Levelling_up_an_item_warns_about_materials_better_than_the_equipped_gear()
    {
        const string warning = "Includes better gear than you have equipped:\nLegendary Ranger's Greatsword";
        const int OtherSword = 100100;
        var target = new BagItem(hero);
        Begin([target, new(normal, Id: OtherSword), new(legend, Level: 20)]);
        Open("grow", target);

        // The normal sword is worse than the equipped one.
        Player.Tap("take0");
        Player.Tap("startGrowth");
        Player.WaitForText("Level up this item?");
        Assert.False(Player.Shows(warning));
        Answer("Level up this item?", yes: false);

        // The legendary one is better. The warning appears after the usual question.
        Player.Tap("take5");
        Player.Tap("startGrowth");
        Answer("Level up this item?");
        Answer(warning, yes: false);
    }

    private void OpenBulkSale()
    {
        Player.Tap("bulkSell");
        Player.SettleInInventory();
    }

    private bool IsSelected(KQ_GearItem item) =>
        Screen.a_vTabItemList.Single(slot => slot.a_vItem == item).GetMaterialSetEnabled();

    /// <summary>
    /// Without a ticked grade, the key must do nothing. Afterwards it must open the question, and leave the focus where
    /// it is.
    /// </summary>
    private void AssertKeyStartsAfterTicking(string grade, Key startKey, string question)
    {
        Player.Press(startKey);
        Assert.Null(Player.FrontPopup);

        Player.PressByKeys(Player.Widget(grade));
        Player.Step(2);
        Player.Press(startKey);
        Player.WaitFor(() => Player.FrontPopup != null);
        Answer(question, yes: false);
        Assert.Equal(grade, Player.FocusedControl?.Name);
    }
}
