using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Base class of smithy tests. It starts a rich player in the inventory, with the items for the test in the bag.
/// </summary>
/// <example><code>
/// var target = new BagItem(hero, Level: 20);
/// var material = new BagItem(hero, Level: 20);
/// StartWithItems([target, material]);
/// OpenSmithy(CombineButton, target);
/// Player.TapItem(Item(material));
/// </code></example>
public abstract class SmithyVisit : IDisposable
{
    protected const int Sword = 100200;

    // Names of the smithy buttons in the details of an item.
    protected const string LevelUpButton = "grow";
    protected const string CombineButton = "mix";
    protected const string UpgradeButton = "advance";
    protected const string TranscendButton = "transcend";
    protected const string ReinforceButton = "reinforce";

    protected Scenario Scenario { get; } = new();

    protected Player Player { get; set; } = null!;

    protected KQ_AccountCtrl Account => Player.Account;

    protected KQ_InventoryUI Screen => Player.Inventory;

    public void Dispose()
    {
        Scenario.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>Returns the item as the player has it now.</summary>
    protected KQ_GearItem Item(BagItem item) => (KQ_GearItem)Account.GetItem(item.Serial)!;

    /// <summary>False after the item has been used up.</summary>
    protected bool StillHas(BagItem item) => Account.GetItem(item.Serial) != null;

    protected void StartWithItems(IEnumerable<BagItem> items, Action<Hero, Ledger>? prepare = null)
    {
        BagItem[] bagItems = [.. items];
        Player = Scenario
            .StartHero("ui_scene_inventory", level: 30, gold: 3_000_000, prepare: (hero, ledger) =>
            {
                foreach (var bagItem in bagItems)
                {
                    var item = Items.CreateItem(KQ_ItemData.GetItemData(bagItem.Id)!, bagItem.Grade);
                    item.a_iUpgrade = bagItem.Level;
                    item.a_iReinforce = bagItem.Reinforcement;
                    Assert.True(ledger.GrantItem(hero, item));
                    bagItem.Serial = item.a_lGUID;
                }

                prepare?.Invoke(hero, ledger);
            })
            .WaitForInventory();
    }

    /// <summary>Selects an item and presses a smithy button in its details.</summary>
    protected void OpenSmithy(string button, BagItem item)
    {
        Player.TapItem(Item(item));
        Player.Tap(Player.Widget("chosenItem").FindDescendant(button)!);
        Player.Step(2);
        Player.WaitFor(() => Player.Find("popup_wait") == null);
        Player.Step(20);
    }

    /// <summary>Selects an item and presses a smithy button in its details, with the keyboard.</summary>
    protected void OpenByKeyboard(string button, KQ_GearItem item)
    {
        Player.FocusAndPress(Screen.a_vTabItemList.Single(slot => slot.a_vItem == item).Owner);
        Player.Wait(1);
        Player.FocusAndPress(Player.Widget("chosenItem").FindDescendant(button)!);
        Player.Wait(1);
    }

    /// <summary>Waits for a message box with this text, then presses its default button or closes it.</summary>
    protected void AnswerMessageBox(string text, bool yes = true)
    {
        Player.WaitForText(text);
        Player.Step(15);
        Player.Press(yes ? Key.Enter : Key.Escape);
        Player.Step(15);
    }

    protected void WaitForResult(string title)
    {
        Player.WaitFor(() => Player.Texts.Contains(title) && Player.CanTap("done"));
        Player.Step(20);
    }

    protected void CloseResult()
    {
        Player.Tap("done");
        Player.WaitForInventory();
    }

    /// <summary>
    /// Returns the rows of the table below the named object, which compares an item before and after the work. Each row
    /// reads like "Attack: 120 > 150".
    /// </summary>
    protected string[] ReadChangeTable(string under) =>
        [
            .. Player
                .Widget(under)
                .Find<ChangeSheet>()!
                .Rows.Select(row =>
                    $"{row.m_vName.PlainText}: {row.m_vBefore.PlainText} > "
                    + $"{row.m_vAfter.PlainText}{row.m_vTexts.PlainText}"
                ),
        ];

    /// <summary>An item that is in the bag when the test begins.</summary>
    /// <param name="Reinforcement">The reinforcement step: 7 for an item that is shown as "+7".</param>
    protected sealed record BagItem(KQ_ItemGradeType Grade, int Level = 1, int Reinforcement = 0, int Id = Sword)
    {
        public long Serial { get; set; }
    }
}
