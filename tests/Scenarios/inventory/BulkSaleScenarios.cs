using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Scenarios;

public sealed class BulkSaleScenarios : SmithyVisit
{
    [Fact]
    public void An_item_excluded_from_a_bulk_sale_stays_excluded_afterwards()
    {
        Begin([new(advanced), new(advanced), new(advanced)]);
        var kept = Item(1);
        Player.Tap("bulkSell");
        Player.SettleInInventory();
        Player.Tap("grade1");
        Player.TapItem(kept);
        Player.Tap("sellMarked");
        Player.WaitFor(() => Player.CanTap(Localization.Get("text_key_ui_ok")));
        Player.Press(Key.Enter);
        Player.WaitFor(() => Screen.a_vTabItemList.Count(slot => slot.a_vItem!.a_eGrade == advanced) == 1);
        Player.SettleInInventory();
        Assert.False(Screen.a_vTabItemList.Single(slot => slot.a_vItem == kept).GetMaterialSetEnabled());
    }

    [Theory]
    [InlineData(Key.Digit3)]
    [InlineData(Key.PadWest)]
    public void Grades_ticked_by_keyboard_or_gamepad_can_be_sold_with_one_more_key_press(Key key)
    {
        Begin([new(hero), new(normal), new(normal)]);
        Open("grow", 0);
        Try("take0", "Level up this item?");
        Player.Back();
        Player.SettleInInventory();
        Player.Tap("bulkSell");
        Player.SettleInInventory();
        Try("grade0", "Sell");

        void Try(string grade, string question)
        {
            Player.Press(key);
            Assert.Null(Player.FrontPopup);
            Player.PressByKeys(Player.Widget(grade));
            Player.Step(2);
            Player.Press(key);
            Player.WaitFor(() => Player.FrontPopup != null);
            Answer(question, yes: false);
            Assert.Equal(grade, Player.FocusedControl?.Name);
        }
    }

    [Fact]
    public void Keyboard_focus_starts_on_the_lowest_grade_available_for_sale()
    {
        Begin([new(hero), new(rare), new(hero)], (own, _) => own.Record.a_vITEMs[0].a_bLock = true);
        Player.PressByKeys(Player.Widget("bulkSell"));
        Player.SettleInInventory();
        Assert.Equal("grade2", Player.FocusedControl?.Name);
    }

    /// <summary>Players may tick a grade before they open the tab that contains items of this grade.</summary>
    [Fact]
    public void Ticked_grades_apply_to_every_item_tab()
    {
        Begin([new(hero), new(legend, Id: 100101)]);
        Player.Tap("bulkSell");
        Player.SettleInInventory();
        Player.Tap("weaponTab");
        Player.SettleInInventory();
        Player.Tap("grade5");
        Player.WaitAndTap("armorTab");
        Player.SettleInInventory();
        Assert.Equal(
            legend,
            Assert.Single(Screen.a_vTabItemList, slot => slot.GetMaterialSetEnabled()).a_vItem!.a_eGrade
        );
    }

    [Fact]
    public void Selecting_a_whole_grade_warns_about_items_better_than_the_equipped_gear()
    {
        const string warning = "Includes better gear than you have equipped:\nLegendary Ranger's Greatsword";
        Begin([new(hero), new(normal, Id: 100100), new(legend, 20)]);
        Open("grow", 0);
        foreach (var (grade, warns) in new[] { ("take0", false), ("take5", true) })
        {
            Player.Tap(grade);
            Player.Tap("startGrowth");
            Player.WaitForText("Level up this item?");
            Assert.False(Player.Shows(warning));
            Answer("Level up this item?", yes: warns);
            if (warns)
                Answer(warning, yes: false);
        }

        Player.Back();
        Player.SettleInInventory();
        Player.Tap("bulkSell");
        Player.SettleInInventory();
        Player.Tap("grade5");
        Player.Tap("sellMarked");
        Player.WaitForText(warning);
        Player.Picture("sell");
    }
}
