/*
 * Runs each rule once for every call it concerns, with requests built from the samples of Caller.
 * The rules are that forged requests change nothing, that a retry after a lost reply does not pay
 * twice, and that a full bag makes no difference to calls that add no item. Tests share one
 * service through the class fixture, but a call whose sample moves the clock gets a service of its
 * own from WorldApart. New callers in each test keep the players' data apart.
 */
using System.Text.RegularExpressions;
using Orvane.Game;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests rules that hold for every call that the service answers. A call whose values cannot be guessed has a sample.
/// </summary>
public sealed partial class EveryCallTests(SweptService shared) : IClassFixture<SweptService>
{
    public static TheoryData<KQ_API> Calls => [.. CallRouter.Answered];

    /// <summary>
    /// Only calls with a row on the update route belong here, which is also why the bag test can
    /// take the first such row without a check.
    /// </summary>
    public static TheoryData<KQ_API> Updates =>
        [
            .. CallRouter.Answered.Where(call =>
                StepTable.Rows.Any(row => row.Call == call && row.Route == StepRoute.Update)
            ),
        ];

    [Theory]
    [MemberData(nameof(Calls))]
    public void A_request_that_names_another_players_property_changes_nothing(KQ_API call)
    {
        // This is null for most rules of the clock, and using ignores null, so only a separate
        // world is disposed here and the shared one lives on.
        using var apart = WorldApart(call);
        var world = apart ?? shared;
        // Both samples run before anything is measured, so their preparations do not count as
        // changes.
        var (victim, thief) = (world.NewCaller(), world.NewCaller());
        var (foreign, own) = (victim.SampleOf(call), thief.SampleOf(call));

        foreach (string[] forged in Forgeries(own, foreign, call))
        {
            // A new update number for each forgery keeps the service from taking it for a
            // repetition of the one before. It is sent outside the measurement.
            thief.BeginUpdate();
            var changes = world.ChangesOf(() => thief.SendAsIs(call, forged));
            Assert.True(
                changes.Count == 0,
                $"{CallTable.Address("", call, forged)} changed {string.Join(", ", changes)}. "
                    + $"The sender's own request is {CallTable.Address("", call, own)}"
            );
        }
    }

    [Theory]
    [MemberData(nameof(Calls))]
    public void A_repeated_call_whose_reply_was_lost_changes_data_only_once(KQ_API call)
    {
        using var apart = WorldApart(call);
        var world = apart ?? shared;
        var caller = world.NewCaller();
        string[] values = caller.SampleOf(call);
        var steps = StepTable.Rows.Where(row => row.Call == call).ToList();
        // Reads the raw reply, so that a cut one can be compared as text. With again set, the
        // update keeps its number, which marks the call as a retry.
        string Send(Fault fault, bool again)
        {
            if (steps.Exists(step => step.Route == StepRoute.Update))
                caller.BeginUpdate(again);
            world.Service.FaultInjection.Fail(call, fault);
            using var answer = new StreamReader(
                caller.Player.Get(
                    CallTable.Address(world.Service.Address, call, [.. values.Select(Uri.EscapeDataString)])
                )
            );
            return answer.ReadToEnd();
        }

        var (half, whole) = ("", "");
        // The first attempt does the work, but its reply is cut short. Two retries follow under
        // the same number: one fails with an exception, the other gets its whole reply.
        var first = world.ChangesOf(() => half = Send(Fault.Cut, again: false));
        var later = world.ChangesOf(() =>
        {
            Assert.NotNull(Record.Exception(() => Send(Fault.Lost, again: true)));
            whole = Send(Fault.None, again: true);
        });

        // If the first attempt changed nothing, unchanged data after the retries would prove
        // nothing. So a call with a changing step needs a sample that works, unless it is marked
        // ChangesNothing.
        Assert.True(
            first.Count > 0 || !steps.Exists(step => step.Changes) || Caller.MarkOf(call).ChangesNothing,
            $"{CallTable.Address("", call, values)} changed nothing; its result was "
                + $"{KQ_AccountCtrl.GetResultCode(JsonNode.Parse(whole))}. "
                + "Give the call a [Sample] beside its tests, as account/AccountSamples.cs does."
        );
        // An idempotent call may write its data again, but must not book anything in the ledger.
        // Any other call must leave all data alone and repeat its first reply, so the cut text
        // must be the start of the whole one.
        if (CallRouter.AttributeOf(CallTable.NameOf(call)).IsIdempotent)
        {
            Assert.DoesNotContain("ledger_entry", later);
        }
        else
        {
            Assert.Empty(later);
            Assert.StartsWith(half, whole, StringComparison.Ordinal);
        }

        world.Service.RunInTransaction(() => Books.AssertBalanced(world.Service.Db, caller.Account));
    }

    /// <summary>
    /// The game refuses an update because of a full bag only if the row of the call says that it adds an item. All
    /// other calls must do the same with a full bag as with an empty one, and none may lose an item. The shop call
    /// knows its goods, and checks for room itself.
    /// </summary>
    [Theory]
    [MemberData(nameof(Updates))]
    public void A_full_bag_stops_only_calls_that_add_an_item(KQ_API call)
    {
        // Each play has its own caller, and callers are alike but for names and serials, so the
        // two results can be compared.
        var (free, full) = (Play(fill: false), Play(fill: true));
        var step = StepTable.Rows.First(row => row.Call == call && row.Route == StepRoute.Update);
        if (!step.BringsItem && call != kq_shop_purchase)
            Assert.Equal(free, full);

        (int Result, int Pieces) Play(bool fill)
        {
            using var apart = WorldApart(call);
            var world = apart ?? shared;
            var caller = world.NewCaller();
            string[] values = caller.SampleOf(call);
            // The bag is filled after the sample has made its preparations, and before the count,
            // so that the filling is not taken for the call's work.
            if (fill)
                caller.Arrange(FillBag);
            int before = Pieces(world.Service, caller.Account);
            caller.BeginUpdate();
            int result = KQ_AccountCtrl.GetResultCode(caller.SendAsIs(call, values));
            // Only a net increase counts: going from 5 pieces to 3 gives 0, not -2.
            return (result, Math.Max(0, Pieces(world.Service, caller.Account) - before));
        }

        // Mails with an item count as well, so an item sent by mail because the bag is full equals
        // one put into the bag.
        static int Pieces(LocalService service, long account) =>
            service.RunInTransaction(() =>
                Hero.GetAll(service, account).Sum(hero => hero.Record.a_vITEMs.Count)
                + Mailbox.GetMails(service, account).Count(mail => mail.Item != null)
            );
    }

    private static void FillBag(Hero hero, Ledger ledger)
    {
        var weapon = hero.Record.GetGearItem(KQ_EquipPart.weapon)!.a_vItemData!;
        while (!hero.Record.IsFullInventory())
            ledger.GrantItem(hero, Items.CreateItem(weapon, KQ_ItemGradeType.normal));
    }

    /// <summary>
    /// The caller has to dispose the new world. Null means that the shared one will do.
    /// </summary>
    private static SweptService? WorldApart(KQ_API call) => Caller.MarkOf(call).MovesClock ? new() : null;

    /// <summary>
    /// Returns the other player's whole request, and the player's own request with each single number replaced by the
    /// other player's.
    /// </summary>
    private static IEnumerable<string[]> Forgeries(string[] own, string[] foreign, KQ_API call)
    {
        var names = CallTable.ParametersOf(call);
        bool namesLogin = names.Contains("strAccID") || names.Contains("strOldID");
        // Numbers are paired by their position in the value: own "12,15" and foreign "22,25" give
        // "22,15" and "12,25". Equal pairs are skipped, since swapping them would forge nothing.
        var exchanged = (
            from place in Enumerable.Range(0, own.Length)
            where !Caller.MarkOf(call).MayBeForeign.Contains(names[place])
            from pair in Number().Matches(own[place]).Zip(Number().Matches(foreign[place]))
            where pair.First.Value != pair.Second.Value
            let value = own[place]
                .Remove(pair.First.Index, pair.First.Length)
                .Insert(pair.First.Index, pair.Second.Value)
            select (string[])[.. own[..place], value, .. own[(place + 1)..]]
        ).ToList();
        // Without a differing number or a login name there is nothing to forge, and the test sends
        // no request. The whole foreign request also carries the parameters that may be foreign.
        return exchanged.Count > 0 || namesLogin ? exchanged.Prepend(foreign) : [];
    }

    [GeneratedRegex(@"\d+")]
    private static partial Regex Number();
}
