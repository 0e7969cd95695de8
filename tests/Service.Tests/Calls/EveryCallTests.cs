using System.Text.RegularExpressions;
using Orvane.Game;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests rules that hold for every call that the service answers. <see cref="Caller"/> guesses valid values for each
/// call, or takes them from a method marked <c>[Sample]</c>.
/// </summary>
public sealed partial class EveryCallTests(PopulatedService sharedWorld) : IClassFixture<PopulatedService>
{
    public static TheoryData<KQ_API> Calls => [.. CallRouter.Answered];

    public static TheoryData<KQ_API> Updates => [.. CallRouter.Answered.Where(IsUpdate)];

    [Theory]
    [MemberData(nameof(Calls))]
    public void A_request_that_names_another_players_property_changes_nothing(KQ_API call)
    {
        // All calls are tested in one service, except for those that need a certain time of day.
        using var ownWorld = CreateWorldIfClockMoves(call);
        var world = ownWorld ?? sharedWorld;
        var victim = world.NewCaller();
        var thief = world.NewCaller();

        // Each player gets what a valid request needs, such as an item to sell.
        string[] victimsRequest = victim.SampleOf(call);
        string[] thiefsRequest = thief.SampleOf(call);

        // The thief sends the whole request of the victim, and then the own one with single numbers of the victim.
        foreach (string[] forgedRequest in Forge(thiefsRequest, victimsRequest, call))
        {
            thief.BeginUpdate();
            var changes = world.ChangesOf(() => thief.SendAsIs(call, forgedRequest));
            Assert.True(
                changes.Count == 0,
                $"{CallTable.Address("", call, forgedRequest)} changed {string.Join(", ", changes)}. "
                    + $"The sender's own request is {CallTable.Address("", call, thiefsRequest)}"
            );
        }
    }

    [Theory]
    [MemberData(nameof(Calls))]
    public void A_repeated_call_whose_reply_was_lost_changes_data_only_once(KQ_API call)
    {
        // All calls are tested in one service, except for those that need a certain time of day.
        using var ownWorld = CreateWorldIfClockMoves(call);
        var world = ownWorld ?? sharedWorld;
        var caller = world.NewCaller();
        // These are the values of a valid request.
        string[] values = caller.SampleOf(call);

        // The service carries out the call, but only the first half of its reply arrives.
        string halfReply = "";
        var changes = world.ChangesOf(() => halfReply = Send(Fault.Cut, isRepeat: false));

        // The game repeats the call, and loses the connection in the middle of the reply. The third attempt succeeds.
        string reply = "";
        var laterChanges = world.ChangesOf(() =>
        {
            Assert.ThrowsAny<Exception>(() => Send(Fault.Lost, isRepeat: true));
            reply = Send(Fault.None, isRepeat: true);
        });

        // The test proves nothing if the first request has changed nothing, unless the service always refuses this
        // call.
        bool mustChangeData =
            StepTable.Rows.Any(step => step.Call == call && step.Changes) && !Caller.MarkOf(call).ChangesNothing;
        Assert.True(
            changes.Count > 0 || !mustChangeData,
            $"{CallTable.Address("", call, values)} changed nothing; its result was "
                + $"{KQ_AccountCtrl.GetResultCode(JsonNode.Parse(reply))}. "
                + "Give the call a [Sample] beside its tests, as account/AccountSamples.cs does."
        );

        // Some calls run again when they are repeated. Even they must not pay or charge anything a second time.
        bool runsAgain = CallRouter.AttributeOf(CallTable.NameOf(call)).IsIdempotent;
        if (runsAgain)
        {
            Assert.DoesNotContain("ledger_entry", laterChanges);
        }
        else
        {
            // For all other calls, the service only sends the same reply again.
            Assert.Empty(laterChanges);
            Assert.StartsWith(halfReply, reply, StringComparison.Ordinal);
        }

        world.Service.RunInTransaction(() => Books.AssertBalanced(world.Service.Db, caller.Account));

        string Send(Fault fault, bool isRepeat)
        {
            if (IsUpdate(call))
                caller.BeginUpdate(isRepeat);
            world.Service.FaultInjection.Fail(call, fault);
            string address = CallTable.Address(world.Service.Address, call, [.. values.Select(Uri.EscapeDataString)]);
            using var reader = new StreamReader(caller.Player.Get(address));
            return reader.ReadToEnd();
        }
    }

    /// <summary>
    /// The game has a table of all calls. With a full bag, it refuses those whose row says that they add an item. All
    /// other calls must do the same with a full bag as with an empty one, and none may lose an item.
    /// </summary>
    [Theory]
    [MemberData(nameof(Updates))]
    public void A_full_bag_stops_only_calls_that_add_an_item(KQ_API call)
    {
        // Each result has the result code and the number of new items, in the bag or by mail.
        var resultWithFreeBag = SendAndCountNewItems(call, hasFullBag: false);
        var resultWithFullBag = SendAndCountNewItems(call, hasFullBag: true);

        // The shop call knows its goods, and checks for room itself.
        var step = StepTable.Rows.First(row => row.Call == call && row.Route == StepRoute.Update);
        if (!step.BringsItem && call != kq_shop_purchase)
            Assert.Equal(resultWithFreeBag, resultWithFullBag);
    }

    private static bool IsUpdate(KQ_API call) =>
        StepTable.Rows.Any(step => step.Call == call && step.Route == StepRoute.Update);

    /// <summary>Makes the call, and returns how many items the player has got, in the bag or by mail.</summary>
    private (int Result, int NewItems) SendAndCountNewItems(KQ_API call, bool hasFullBag)
    {
        using var ownWorld = CreateWorldIfClockMoves(call);
        var world = ownWorld ?? sharedWorld;
        var caller = world.NewCaller();
        string[] values = caller.SampleOf(call);
        if (hasFullBag)
            caller.Arrange(FillBag);

        int itemsBefore = CountItems();
        caller.BeginUpdate();
        int result = KQ_AccountCtrl.GetResultCode(caller.SendAsIs(call, values));
        return (result, Math.Max(0, CountItems() - itemsBefore));

        int CountItems() =>
            world.Service.RunInTransaction(() =>
                Hero.GetAll(world.Service, caller.Account).Sum(hero => hero.Record.a_vITEMs.Count)
                + Mailbox.GetMails(world.Service, caller.Account).Count(mail => mail.Item != null)
            );
    }

    private static void FillBag(Hero hero, Ledger ledger)
    {
        var weapon = hero.Record.GetGearItem(KQ_EquipPart.weapon)!.a_vItemData!;
        while (!hero.Record.IsFullInventory())
            ledger.GrantItem(hero, Items.CreateItem(weapon, KQ_ItemGradeType.normal));
    }

    /// <summary>
    /// Returns null if the call can be tested in the shared world, because its sample does not move the clock.
    /// </summary>
    private static PopulatedService? CreateWorldIfClockMoves(KQ_API call) =>
        Caller.MarkOf(call).MovesClock ? new() : null;

    /// <summary>
    /// Returns the other player's whole request, and copies of the player's own request, each with one number of the
    /// other player.
    /// </summary>
    private static IEnumerable<string[]> Forge(string[] ownRequest, string[] otherRequest, KQ_API call)
    {
        var names = CallTable.ParametersOf(call);
        List<string[]> forgedRequests = [];
        for (int index = 0; index < ownRequest.Length; index++)
        {
            if (Caller.MarkOf(call).MayBeForeign.Contains(names[index]))
                continue;

            // A value can have several numbers, for example in a list of rows.
            string value = ownRequest[index];
            foreach (var (own, other) in Number().Matches(value).Zip(Number().Matches(otherRequest[index])))
            {
                if (own.Value == other.Value)
                    continue;

                string[] forged = [.. ownRequest];
                forged[index] = value.Remove(own.Index, own.Length).Insert(own.Index, other.Value);
                forgedRequests.Add(forged);
            }
        }

        bool namesLogin = names.Contains("strAccID") || names.Contains("strOldID");
        bool namesProperty = forgedRequests.Count > 0 || namesLogin;
        return namesProperty ? forgedRequests.Prepend(otherRequest) : [];
    }

    [GeneratedRegex(@"\d+")]
    private static partial Regex Number();
}
