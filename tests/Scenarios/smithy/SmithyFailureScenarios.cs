using Orvane.Service;
using static Orvane.Game.KQ_ItemGradeType;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

public sealed class SmithyFailureScenarios : SmithyVisit
{
    private const string NoAnswer = "Can't connect to the server";

    private static readonly Work[] Works =
    [
        new("mix", 0, 1, "startMix", kq_item_mix),
        new("advance", 0, null, "startAdvance", kq_item_advance),
        new("transcend", 2, 3, "startTranscend", kq_item_trans),
        new("reinforce", 2, null, "reinforcePremium", kq_reinforce),
        new(null, 2, 3, "startTransfer", kq_option_trans),
        new("grow", 3, 0, "startGrowth", kq_item_grow),
    ];

    [Fact]
    public void The_smithy_stays_usable_after_any_of_its_requests_has_failed()
    {
        Begin(fullBag: true);
        long gold = Account.a_lGold;
        foreach (var work in Works)
        {
            Start(work, () => Scenario.Faults.Fail(kq_begin_update, Fault.Refused, 99));
            Answer(NoAnswer, yes: false);
            Player.WaitFor(() => Player.CanTap(work.Start), what: work.Start);
            if (work.Material is { } material)
            {
                Player.TapItem(Item(material));
                Assert.False(
                    Screen.a_vTabItemList.Single(slot => slot.a_vItem == Item(material)).GetMaterialSetEnabled()
                );
            }

            Scenario.Faults.ClearFaults();
            Player.Tap("leave");
            Player.SettleInInventory();
        }

        Assert.Equal(gold, Account.a_lGold);
        Player.AssertInSync();
    }

    [Fact]
    public void A_reinforcement_with_a_lost_reply_is_paid_and_rolled_once()
    {
        Begin(fullBag: false);
        Start(Works[3], () => Scenario.Faults.Fail(kq_reinforce, Fault.Lost, 2));
        Answer(NoAnswer);
        Player.WaitFor(() => Screen.a_vDirectValueCtrl.Exists());
        Assert.Equal((1, 4), (Item(2).a_iReinforce, Account.GetResources(KQ_ResourceType.ticket_P)));
        Player.AssertInSync();
    }

    [Fact]
    public void A_failed_clean_up_stops_and_does_not_claim_to_be_complete()
    {
        Begin(fullBag: true);
        Scenario.Faults.Fail(kq_item_grow_new, Fault.Refused, 99);
        Player.Tap("organize");
        Player.Step(20);
        Player.Tap(Player.Widget("grades").Children[0]);
        Player.Tap("startOrganize");
        Answer(NoAnswer, yes: false);
        Player.WaitFor(() => Player.CanTap("organize"));
        Assert.True(Player.Hides("text_key_ui_organize_materials_finish"));
    }

    [Fact]
    public void Idle_smithy_tabs_allocate_nothing()
    {
        Begin(fullBag: false);
        foreach (var work in Works)
        {
            Prepare(work);
            Player.Step(60);

            // Measure short periods, because the network sessions allocate memory when they answer now and then.
            Assert.Equal((work.Start, 0), (work.Start, Garbage.Of(() => Player.TakeFrames(10), rounds: 5)));
            Player.Tap("leave");
            Player.SettleInInventory();
        }
    }

    private void Begin(bool fullBag)
    {
        Begin([new(rare, 20), new(rare, 20), new(imperishability, 20), new(imperishability)], (hero, ledger) =>
        {
            ledger.Pay(KQ_ResourceType.ticket_P, 5);
            while (fullBag && !hero.Record.IsFullInventory())
                ledger.GrantItem(hero, Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, normal));
        });
        KQ_ResMGR.a_inst.a_btReinforce_Premium = 1;
    }

    private void Prepare(Work work)
    {
        if (work.Mode != null)
        {
            Open(work.Mode, work.Target);
        }
        else
        {
            Player.Tap("optionChange");
            Player.SettleInInventory().TapItem(Item(work.Target));
        }

        if (work.Material is { } material)
            Player.TapItem(Item(material));
    }

    private void Start(Work work, Action spoil)
    {
        Prepare(work);
        spoil();
        Player.Step(15);
        Player.Tap(work.Start);
        if (work.Call is kq_item_grow or kq_option_trans)
            Answer("material");
    }

    /// <summary>
    /// A function of the smithy: the button that opens it, the items that it uses, the button that starts it, and its
    /// web call.
    /// </summary>
    private sealed record Work(string? Mode, int Target, int? Material, string Start, KQ_API Call);
}
