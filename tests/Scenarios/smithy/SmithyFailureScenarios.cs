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

    private Work Reinforcement => new("reinforce", eternalItem, null, "reinforcePremium");

    private Work[] Works =>
        [
            new("mix", rareItem, otherRareItem, "startMix"),
            new("advance", rareItem, null, "startAdvance"),
            new("transcend", eternalItem, otherEternalItem, "startTranscend"),
            Reinforcement,
            new(null, eternalItem, otherEternalItem, "startTransfer") { IsConfirmed = true },
            new("grow", otherEternalItem, rareItem, "startGrowth") { IsConfirmed = true },
        ];

    [Fact]
    public void The_smithy_stays_usable_after_any_of_its_requests_has_failed()
    {
        Begin(fullBag: true);
        long oldGold = Account.a_lGold;

        // Try everything that the smithy can do with an item.
        foreach (var work in Works)
        {
            Prepare(work);

            // The work can't begin, because every request fails. The player closes the error message.
            Scenario.Faults.Fail(kq_begin_update, Fault.Refused, times: 99);
            Start(work);
            Answer(NoConnection, yes: false);
            Player.WaitFor(() => Player.CanTap(work.StartButton), what: work.StartButton);

            // The player can deselect the material.
            if (work.Material is { } material)
            {
                Player.TapItem(Item(material));
                var slot = Screen.a_vTabItemList.Single(slot => slot.a_vItem == Item(material));
                Assert.False(slot.GetMaterialSetEnabled());
            }

            Scenario.Faults.ClearFaults();
            Leave();
        }

        Assert.Equal(oldGold, Account.a_lGold);
        Player.AssertInSync();
    }

    [Fact]
    public void A_reinforcement_with_a_lost_reply_is_paid_and_rolled_once()
    {
        Begin(fullBag: false);
        Prepare(Reinforcement);

        // The service reinforces the item, but the game gets no reply, not even when it repeats the request by itself.
        Scenario.Faults.Fail(kq_reinforce, Fault.Lost, times: 2);
        Start(Reinforcement);

        // The player tries again.
        Answer(NoConnection);
        Player.WaitFor(() => Screen.a_vDirectValueCtrl.Exists());

        // The item has gained one step, for one of the five tickets.
        Assert.Equal(1, Item(eternalItem).a_iReinforce);
        Assert.Equal(5 - 1, Account.GetResources(KQ_ResourceType.ticket_P));
        Player.AssertInSync();
    }

    [Fact]
    public void A_failed_clean_up_stops_and_does_not_claim_to_be_complete()
    {
        Begin(fullBag: true);

        // Clean up the items of the lowest grade. The first request for it fails, and the player gives up.
        Scenario.Faults.Fail(kq_item_grow_new, Fault.Refused, times: 99);
        Player.Tap("organize");
        Player.Step(20);
        Player.Tap(Player.Widget("grades").Children[0]);
        Player.Tap("startOrganize");
        Answer(NoConnection, yes: false);
        Player.WaitFor(() => Player.CanTap("organize"));
        Assert.True(Player.Hides("text_key_ui_organize_materials_finish"));
    }

    [Fact]
    public void Idle_smithy_tabs_allocate_nothing()
    {
        Begin(fullBag: false);

        // Open the tab for everything that the smithy can do with an item.
        foreach (var work in Works)
        {
            Prepare(work);
            Player.Step(60);

            // Measure short periods, because the network sessions allocate memory when they answer now and then.
            long bytes = Garbage.Of(() => Player.TakeFrames(10), rounds: 5);
            Assert.True(bytes == 0, $"The tab with \"{work.StartButton}\" has allocated {bytes} bytes.");
            Leave();
        }
    }

    private void Begin(bool fullBag)
    {
        Begin([rareItem, otherRareItem, eternalItem, otherEternalItem], (hero, ledger) =>
        {
            ledger.Pay(KQ_ResourceType.ticket_P, 5);
            while (fullBag && !hero.Record.IsFullInventory())
                ledger.GrantItem(hero, Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, normal));
        });

        // The player has ticked "Don't ask again" for premium reinforcement.
        KQ_ResMGR.a_inst.a_btReinforce_Premium = 1;
    }

    /// <summary>Opens the tab for the work, and selects its items.</summary>
    private void Prepare(Work work)
    {
        if (work.ButtonOfItem != null)
        {
            Open(work.ButtonOfItem, work.Target);
        }
        else
        {
            Player.Tap("optionChange");
            Player.SettleInInventory().TapItem(Item(work.Target));
        }

        if (work.Material != null)
            Player.TapItem(Item(work.Material));
    }

    private void Start(Work work)
    {
        Player.Step(15);
        Player.Tap(work.StartButton);
        if (work.IsConfirmed)
            Answer("material");
    }

    private void Leave()
    {
        Player.Tap("leave");
        Player.SettleInInventory();
    }

    /// <summary>Something that the smithy can do with an item.</summary>
    /// <param name="ButtonOfItem">
    /// The button in the details of the item, or null for moving bonus stats, which has a button beside the list.
    /// </param>
    /// <param name="Material">The item that is used up, or null if there is none.</param>
    private sealed record Work(string? ButtonOfItem, BagItem Target, BagItem? Material, string StartButton)
    {
        /// <summary>True if a question must be answered before the work starts.</summary>
        public bool IsConfirmed { get; init; }
    }
}
