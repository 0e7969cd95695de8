using Orvane.Service;
using static Orvane.Game.KQ_ItemGradeType;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

public sealed class SmithyFailureScenarios : SmithyVisit
{
    private const string NoConnection = "Can't connect to the server";

    private readonly BagItem rareItem = new(rare, Level: 20);
    private readonly BagItem otherRareItem = new(rare, Level: 20);
    private readonly BagItem eternalItem = new(imperishability, Level: 20);
    private readonly BagItem otherEternalItem = new(imperishability);

    private SmithyAction Reinforcement => new(ReinforceButton, eternalItem, Material: null, "reinforcePremium");

    private SmithyAction[] SmithyActions =>
        [
            new(CombineButton, rareItem, otherRareItem, "startMix"),
            new(UpgradeButton, rareItem, Material: null, "startAdvance"),
            new(TranscendButton, eternalItem, otherEternalItem, "startTranscend"),
            Reinforcement,
            new(ButtonOfItem: null, eternalItem, otherEternalItem, "startTransfer") { IsConfirmed = true },
            new(LevelUpButton, otherEternalItem, rareItem, "startGrowth") { IsConfirmed = true },
        ];

    [Fact]
    public void Each_smithy_panel_stays_usable_and_costs_nothing_if_the_service_refuses_the_request()
    {
        Begin();
        long oldGold = Account.a_lGold;

        // Try everything that the smithy can do with an item.
        foreach (var action in SmithyActions)
        {
            Prepare(action);

            // Every action begins with this request. The player closes the error message.
            Scenario.Faults.Fail(kq_begin_update, Fault.Refused, times: 99);
            Start(action);
            AnswerMessageBox(NoConnection, yes: false);
            AssertUsable(action);

            Scenario.Faults.ClearFaults();
            Leave();
        }

        Assert.Equal(oldGold, Account.a_lGold);
        Player.AssertSameDataAsService();
    }

    [Fact]
    public void A_reinforcement_whose_reply_is_lost_is_charged_and_carried_out_only_once()
    {
        Begin();
        long oldTickets = Account.GetResources(KQ_ResourceType.ticket_P);
        Prepare(Reinforcement);

        // The service reinforces the item, but its reply is lost. The game repeats the request by itself, and this
        // reply is lost too.
        Scenario.Faults.Fail(kq_reinforce, Fault.Lost, times: 2);
        Start(Reinforcement);

        // The player tries again.
        AnswerMessageBox(NoConnection);
        Player.WaitFor(() => Screen.a_vDirectValueCtrl.Exists());

        // The item has gained one step, for one ticket.
        Assert.Equal(1, Item(Reinforcement.Target).a_iReinforce);
        Assert.Equal(oldTickets - 1, Account.GetResources(KQ_ResourceType.ticket_P));
        Player.AssertSameDataAsService();
    }

    /// <summary>Cleaning up makes room in the bag. It sends a request for each item that it levels up.</summary>
    [Fact]
    public void If_a_request_of_a_clean_up_fails_the_game_does_not_say_that_the_clean_up_is_complete()
    {
        const string completeMessage = "text_key_ui_organize_materials_finish";
        Begin(fillBagWithNormalItems: true);

        // Clean up the normal items. The first request fails, and the player doesn't try again.
        Scenario.Faults.Fail(kq_item_grow_new, Fault.Refused, times: 99);
        Player.Tap("organize");
        Player.Step(20);
        Player.Tap(Player.Widget("grades").Children[0]);
        Player.Tap("startOrganize");
        AnswerMessageBox(NoConnection, yes: false);

        Player.WaitFor(() => Player.CanTap("organize"));
        Assert.True(Player.IsTextAbsent(completeMessage));
    }

    /// <summary>Memory that is allocated in every frame would make the game stutter when it is freed.</summary>
    [Fact]
    public void Idle_smithy_tabs_allocate_nothing()
    {
        Begin();

        // Open the tab for everything that the smithy can do with an item.
        foreach (var action in SmithyActions)
        {
            Prepare(action);
            Player.Step(60);

            // Measure several short periods, and take the lowest value. The game's network connections allocate memory
            // now and then, but not in all of them.
            long bytes = Garbage.BytesAllocatedBy(() => Player.RunFrames(10), rounds: 5);
            Assert.True(bytes == 0, $"The tab with \"{action.StartButton}\" has allocated {bytes} bytes.");
            Leave();
        }
    }

    private void Begin(bool fillBagWithNormalItems = false)
    {
        StartWithItems([rareItem, otherRareItem, eternalItem, otherEternalItem], prepare: (hero, ledger) =>
        {
            ledger.Grant(KQ_ResourceType.ticket_P, 5);
            while (fillBagWithNormalItems && !hero.Record.IsFullInventory())
                ledger.GrantItem(hero, Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, normal));
        });

        // The player has ticked "Don't ask again" for premium reinforcement.
        KQ_ResMGR.a_inst.a_btReinforce_Premium = 1;
    }

    /// <summary>Opens the tab for the action, and selects its items.</summary>
    private void Prepare(SmithyAction action)
    {
        if (action.ButtonOfItem != null)
        {
            OpenSmithy(action.ButtonOfItem, action.Target);
        }
        else
        {
            Player.Tap("optionChange");
            Player.WaitForInventory().TapItem(Item(action.Target));
        }

        if (action.Material != null)
            Player.TapItem(Item(action.Material));
    }

    private void Start(SmithyAction action)
    {
        Player.Step(15);
        Player.Tap(action.StartButton);
        if (action.IsConfirmed)
            AnswerMessageBox("material");
    }

    /// <summary>Checks that the player can start again, and that a tap still deselects the material.</summary>
    private void AssertUsable(SmithyAction action)
    {
        Player.WaitFor(() => Player.CanTap(action.StartButton), what: action.StartButton);
        if (action.Material is { } material)
        {
            Player.TapItem(Item(material));
            Assert.False(IsSelected(material));
        }
    }

    private void Leave()
    {
        Player.Tap("leave");
        Player.WaitForInventory();
    }

    private bool IsSelected(BagItem material)
    {
        var slot = Screen.a_vTabItemList.Single(slot => slot.a_vItem == Item(material));
        return slot.GetMaterialSetEnabled();
    }

    /// <summary>Something that the smithy can do with an item.</summary>
    /// <param name="ButtonOfItem">
    /// The button in the details of the item, or null for moving bonus stats, which has a button beside the list.
    /// </param>
    /// <param name="Material">The item that is used up, or null if there is none.</param>
    private sealed record SmithyAction(string? ButtonOfItem, BagItem Target, BagItem? Material, string StartButton)
    {
        /// <summary>True if a question must be answered before the action starts.</summary>
        public bool IsConfirmed { get; init; }
    }
}
