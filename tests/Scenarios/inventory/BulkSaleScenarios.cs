using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Scenarios;

public sealed class BulkSaleScenarios : SmithyVisit
{
    [Fact]
    public void What_was_taken_out_of_a_bulk_sale_stays_out_after_it()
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
}
