using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// The smithy with 200 weapons in the bag. Selecting all items of a grade or of a row must take less than 5 ms.
/// </summary>
public sealed class SmithyTicks : Topic
{
    private const int SpareWeapons = 200;
    private const int Sword = 100100;

    /// <summary>Fills the bag, opens the smithy, and measures selecting items in two of its windows.</summary>
    public override void Run()
    {
        using var game = BenchGame.Offline();
        for (int i = 0; i <= SpareWeapons; i++)
        {
            // The first weapon is the one to improve.
            var item = Service.Items.CreateItem(
                KQ_ItemData.GetItemData(Sword)!,
                i == 0 ? KQ_ItemGradeType.legend : KQ_ItemGradeType.normal
            );
            item.a_lGUID = i + 1;
            Dev.SampleGame.Account.GetCharacterDB()!.AddITEM(item, bNew: false);
        }

        Scenes.Load("ui_scene_inventory");
        game.WaitFor(() => KQ_InventoryUI.Current is { a_vTabItemList.Count: > SpareWeapons, a_bShowsPopup: false });
        var screen = KQ_InventoryUI.Current!;
        screen.TryOrganizeMaterialsOpen();
        var row = screen.a_vPopupUIs!.Find<KQ_OrganizeObjectItemCtrl>()!;
        Measure("select and deselect a row of the organiser", () => RunTwice(row.OnSelectObject), callsPerRound: 10);
        screen.a_vPopupUIs.Find<KQ_OrganizeMaterialsCtrl>()!.DoClosePopup();

        screen.OnGrowItem(screen.a_vTabItemList.Find(slot => slot.a_vItem!.a_lGUID == 1)!.Owner);
        game.Step(60);
        var panel = screen.GrowPanel!;
        Measure(
            "select and deselect a grade",
            () => RunTwice(() => panel.OnAutoRegCheckBoxClick(panel.m_vPopupAutoRegCheckBox[0].Owner)),
            callsPerRound: 10
        );
        Measure("a frame of the growth panel", () => game.Step());
    }

    /// <summary>Selects and deselects something, so that the state is the same as before.</summary>
    private static void RunTwice(Action tick)
    {
        tick();
        tick();
    }
}
