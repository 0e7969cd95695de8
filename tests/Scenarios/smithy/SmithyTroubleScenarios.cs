using Orvane.Service;
using static Orvane.Game.KQ_ItemGradeType;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

public sealed class SmithyTroubleScenarios : SmithyVisit
{
    private const string NoAnswer = "The server does not answer";

    // The button of the mode, its target and material, its start button and the call.
    private static readonly (string? Mode, int Target, int? Material, string Start, KQ_API Call)[] Works =
    [
        ("mix", 0, 1, "startMix", kq_item_mix),
        ("advance", 0, null, "startAdvance", kq_item_advance),
        ("transcend", 2, 3, "startTranscend", kq_item_trans),
        ("reinforce", 2, null, "reinforcePremium", kq_reinforce),
        (null, 2, 3, "startTransfer", kq_option_trans),
        ("grow", 3, 0, "startGrowth", kq_item_grow),
    ];

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Every_start_that_comes_to_nothing_leaves_a_screen_that_can_be_used(bool fullBag)
    {
        Begin(fullBag);
        long gold = Account.a_lGold;
        foreach (var work in fullBag ? Works[..^1] : Works)
        {
            Start(work, () => Scenario.Switches.Fail(kq_begin_update, Fault.Refused, 99));
            Answer(fullBag ? Localization.Get("text_key_error_inven_full") : NoAnswer, yes: false);
            Player.WaitFor(() => Player.CanTap(work.Start), what: work.Start);
            if (work.Material is { } material)
            {
                Player.TapItem(Item(material));
                Assert.False(Screen.a_vTabItemList.Single(slot => slot.a_vItem == Item(material)).GetMaterialSetEnabled());
            }

            Scenario.Switches.ClearFaults();
            Player.Tap("leave");
            Player.SettleInInventory();
        }

        Assert.Equal(gold, Account.a_lGold);
        Player.AssertInSync();
    }

    [Fact]
    public void A_reinforcement_whose_answer_is_lost_is_paid_and_rolled_once()
    {
        Begin(fullBag: false);
        Start(Works[3], () => Scenario.Switches.Fail(kq_reinforce, Fault.Lost, 2));
        Answer(NoAnswer);
        Player.WaitFor(() => Screen.a_vDirectValueCtrl.Exists());
        Assert.Equal((1, 4), (Item(2).a_iReinforce, Account.GetResources(KQ_ResourceType.ticket_P)));
        Player.AssertInSync();
    }

    [Fact]
    public void Organising_stops_at_a_failure_without_claiming_to_be_done()
    {
        Begin(fullBag: true);
        Scenario.Switches.Fail(kq_item_grow_new, Fault.Refused, 99);
        Player.Tap("organize");
        Player.Step(20);
        Player.Tap(Player.Widget("grades").Children[0]);
        Player.Tap("startOrganize");
        Answer(NoAnswer, yes: false);
        Player.WaitFor(() => Player.CanTap("organize"));
        Assert.False(Player.Shows("Your bag is organised."));
    }

    private void Begin(bool fullBag)
    {
        Begin([new(rare, 20), new(rare, 20), new(imperishability, 20), new(imperishability)], (hero, ledger) =>
        {
            ledger.Pay(KQ_ResourceType.ticket_P, 5);
            while (fullBag && !hero.Record.IsFullInventory())
                ledger.Grant(hero, Items.Make(KQ_ItemData.GetItemData(Sword)!, normal));
        });
        KQ_ResMGR.a_inst.a_btReinforce_Premium = 1;
    }

    private void Start((string? Mode, int Target, int? Material, string Start, KQ_API Call) work, Action spoil)
    {
        if (work.Mode != null)
            Open(work.Mode, work.Target);
        else
        {
            Player.Tap("optionChange");
            Player.SettleInInventory().TapItem(Item(work.Target));
        }

        if (work.Material is { } material)
            Player.TapItem(Item(material));
        spoil();
        Player.Step(15);
        Player.Tap(work.Start);
        if (work.Call is kq_item_grow or kq_option_trans)
            Answer("material");
    }
}
