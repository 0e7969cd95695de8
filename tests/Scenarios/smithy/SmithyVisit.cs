using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Base class of smithy tests. It starts a rich player in the inventory, with the items for the test in the bag.
/// </summary>
public abstract class SmithyVisit : IDisposable
{
    protected const int Sword = 100200;

    private readonly List<long> serials = [];

    protected Scenario Scenario { get; } = new();

    protected Player Player { get; set; } = null!;

    protected KQ_AccountCtrl Account => Player.Account;

    protected KQ_InventoryUI Screen => Player.Inventory;

    public void Dispose()
    {
        Scenario.Dispose();
        GC.SuppressFinalize(this);
    }

    protected KQ_GearItem Item(int index) => (KQ_GearItem)Account.GetItem(serials[index])!;

    protected void Begin(IEnumerable<Piece> pieces, Action<Hero, Ledger>? prepare = null)
    {
        Player = Scenario
            .StartHero("ui_scene_inventory", 30, 3_000_000, prepare: (hero, ledger) =>
            {
                foreach (var piece in pieces)
                {
                    var item = Items.CreateItem(KQ_ItemData.GetItemData(piece.Id)!, piece.Grade);
                    (item.a_iUpgrade, item.a_iReinforce) = (piece.Level, piece.Step);
                    Assert.True(ledger.GrantItem(hero, item));
                    serials.Add(item.a_lGUID);
                }

                prepare?.Invoke(hero, ledger);
            })
            .SettleInInventory();
    }

    /// <summary>Selects an item and presses a smithy button in its details.</summary>
    protected void Open(string button, int item)
    {
        Player.TapItem(Item(item));
        Player.Tap(Player.Widget("chosenItem").FindDescendant(button)!);
        Player.Step(2);
        Player.WaitFor(() => Player.Find("popup_wait") == null);
        Player.Step(20);
    }

    /// <summary>Waits for a message box with this text, then presses its default button or closes it.</summary>
    protected void Answer(string text, bool yes = true)
    {
        Player.WaitForText(text);
        Player.Step(15);
        Player.Press(yes ? Key.Enter : Key.Escape);
        Player.Step(15);
    }

    protected void AwaitResult(string title)
    {
        Player.WaitFor(() => Player.Texts.Contains(title) && Player.CanTap("done"));
        Player.Step(20);
    }

    protected void CloseResult()
    {
        Player.Tap("done");
        Player.SettleInInventory();
    }

    /// <summary>Returns the text of each row in the change sheet below the named object.</summary>
    protected string[] Lines(string under) =>
        [
            .. Player
                .Widget(under)
                .Find<ChangeSheet>()!
                .Rows.Select(row =>
                    $"{row.m_vName.PlainText}: {row.m_vBefore.PlainText} > "
                    + $"{row.m_vAfter.PlainText}{row.m_vTexts.PlainText}"
                ),
        ];

    protected sealed record Piece(KQ_ItemGradeType Grade, int Level = 1, int Step = 0, int Id = Sword);
}
