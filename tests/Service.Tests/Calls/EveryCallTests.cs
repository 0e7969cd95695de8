using System.Text.RegularExpressions;
using Orvane.Game;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests rules that hold for every call that the service answers. <see cref="Caller"/> guesses valid values for each
/// call, or takes them from a method marked <c>[Sample]</c>.
/// </summary>
public sealed partial class EveryCallTests(PopulatedService sharedWorld) : IClassFixture<PopulatedService>, IDisposable
{
    private readonly List<PopulatedService> ownWorlds = [];

    public static TheoryData<KQ_API> Calls => [.. CallRouter.Answered];

    public static TheoryData<KQ_API> Updates => [.. CallRouter.Answered.Where(IsUpdate)];

    public void Dispose() => ownWorlds.ForEach(world => world.Dispose());

    /// <summary>For example, a thief could try to sell an item of the victim.</summary>
    [Theory]
    [MemberData(nameof(Calls))]
    public void A_request_with_ids_of_another_player_changes_nothing(KQ_API call)
    {
        var world = GetWorldFor(call);
        var victim = world.NewCaller();
        var thief = world.NewCaller();
        string[] victimsRequest = victim.CreateValidRequest(call);
        string[] thiefsRequest = thief.CreateValidRequest(call);

        foreach (string[] forgedRequest in PutVictimsIdsInto(thiefsRequest, victimsRequest, call))
        {
            var changedTables = SendAndFindChangedTables(world, thief, call, forgedRequest);

            Assert.True(
                changedTables.Count == 0,
                $"{Describe(forgedRequest)} changed {string.Join(", ", changedTables)}. "
                    + $"The thief's own request is {Describe(thiefsRequest)}."
            );
        }

        string Describe(string[] request) => CallTable.Address("", call, request);
    }

    /// <summary>
    /// If a reply is lost, the game sends the same request again. For most calls, the service then only repeats its
    /// reply. It carries out the other calls again, but even these must not pay or charge anything twice.
    /// </summary>
    [Theory]
    [MemberData(nameof(Calls))]
    public void A_request_repeated_after_a_lost_reply_takes_effect_only_once(KQ_API call)
    {
        var world = GetWorldFor(call);
        var caller = world.NewCaller();
        string[] request = caller.CreateValidRequest(call);

        // The service carries out the call, but only the first half of its reply arrives.
        var (halfReply, firstChanges) = GetReplyAndChanges(world, () => Send(caller, call, request, Fault.Cut));

        // The second reply is lost as well, and the third one arrives.
        var (reply, laterChanges) = GetReplyAndChanges(world, () => RepeatTwice(caller, call, request));
        AssertFirstRequestHasWorked(call, request, firstChanges, reply);

        bool isCarriedOutAgain = CallRouter.AttributeOf(CallTable.NameOf(call)).RunsWhenRepeated;
        if (isCarriedOutAgain)
        {
            // Each payment would add a row to this table.
            Assert.DoesNotContain("ledger_entry", laterChanges);
        }
        else
        {
            // The service has only repeated its first reply, of which the first half is known.
            Assert.Empty(laterChanges);
            Assert.StartsWith(halfReply, reply, StringComparison.Ordinal);
        }

        world.Service.RunInTransaction(() => Books.AssertBalanced(world.Service.Db, caller.Account));
    }

    /// <summary>
    /// Some calls need a free place in the bag, for example a purchase, and may be refused with a full one. Any other
    /// call must have the same result as always, and bring as many items, which then come by mail.
    /// </summary>
    [Theory]
    [MemberData(nameof(Updates))]
    public void A_full_bag_stops_only_calls_that_need_a_free_place(KQ_API call)
    {
        var (result, newItems) = SendAndCountNewItems(call, hasFullBag: false);
        var (resultWithFullBag, newItemsWithFullBag) = SendAndCountNewItems(call, hasFullBag: true);

        if (resultWithFullBag != result)
        {
            // The service has refused the call.
            Assert.True(MayNeedFreePlace(call));
            Assert.Equal(0, newItemsWithFullBag);
        }
        else
        {
            Assert.Equal(newItems, newItemsWithFullBag);
        }
    }

    private static bool IsUpdate(KQ_API call) =>
        StepTable.Rows.Any(step => step.Call == call && step.Route == StepRoute.Update);

    /// <summary>
    /// True for calls that the game does not make while the bag is full, and for the shop, which knows its goods and
    /// checks for room itself.
    /// </summary>
    private static bool MayNeedFreePlace(KQ_API call)
    {
        var row = StepTable.Rows.First(step => step.Call == call && step.Route == StepRoute.Update);
        return call == kq_shop_purchase || !KQ_AccountCtrl.SentWithFullBag.Contains(row.Step);
    }

    private static List<string> SendAndFindChangedTables(
        PopulatedService world,
        Caller caller,
        KQ_API call,
        string[] request
    )
    {
        caller.BeginUpdate();
        return world.ChangesOf(() => caller.SendAsIs(call, request));
    }

    /// <summary>Sends a request whose reply has a fault, and returns what arrives of the reply.</summary>
    private static string Send(Caller caller, KQ_API call, string[] request, Fault fault, bool isRepeat = false)
    {
        if (IsUpdate(call))
            caller.BeginUpdate(isRepeat);
        caller.Service.FaultInjection.Fail(call, fault);
        string address = CallTable.Address(caller.Service.Address, call, [.. request.Select(Uri.EscapeDataString)]);
        using var reader = new StreamReader(caller.Player.Get(address));
        return reader.ReadToEnd();
    }

    /// <summary>Returns the reply to a request, and the tables that the request has changed.</summary>
    private static (string Reply, List<string> ChangedTables) GetReplyAndChanges(
        PopulatedService world,
        Func<string> send
    )
    {
        string reply = "";
        var changedTables = world.ChangesOf(() => reply = send());
        return (reply, changedTables);
    }

    /// <summary>Sends a request two more times. Only the reply to the last one arrives, and is returned.</summary>
    private static string RepeatTwice(Caller caller, KQ_API call, string[] request)
    {
        Assert.ThrowsAny<Exception>(() => Send(caller, call, request, Fault.Lost, isRepeat: true));
        return Send(caller, call, request, Fault.None, isRepeat: true);
    }

    /// <summary>
    /// Checks that the first request has changed something, unless the service always refuses this call. Otherwise, a
    /// repetition could not change anything either, and the test would prove nothing.
    /// </summary>
    private static void AssertFirstRequestHasWorked(
        KQ_API call,
        string[] request,
        List<string> changedTables,
        string reply
    )
    {
        bool mustChangeData =
            StepTable.Rows.Any(step => step.Call == call && step.ChangesAccount) && !Caller.MarkOf(call).ChangesNothing;
        Assert.True(
            changedTables.Count > 0 || !mustChangeData,
            $"{CallTable.Address("", call, request)} changed nothing; its result was "
                + $"{KQ_AccountCtrl.GetResultCode(JsonNode.Parse(reply))}. "
                + "Give the call a [Sample] beside its tests, as account/AccountSamples.cs does."
        );
    }

    /// <summary>
    /// Makes the call. Returns the result code, and how many items the player has got, in the bag or by mail.
    /// </summary>
    private (int Result, int NewItems) SendAndCountNewItems(KQ_API call, bool hasFullBag)
    {
        var world = GetWorldFor(call);
        var caller = world.NewCaller();
        string[] request = caller.CreateValidRequest(call);
        if (hasFullBag)
            caller.ChangeAccount(FillBag);

        int itemsBefore = CountItems();
        caller.BeginUpdate();
        int result = KQ_AccountCtrl.GetResultCode(caller.SendAsIs(call, request));
        return (result, Math.Max(0, CountItems() - itemsBefore));

        int CountItems() =>
            world.Service.RunInTransaction(() =>
                Hero.GetAll(world.Service, caller.Account).Sum(hero => hero.Record.a_vITEMs.Count)
                + Mailbox.GetMails(world.Service, caller.Account).Sum(mail => mail.Gear.Count)
            );
    }

    private static void FillBag(Hero hero, Ledger ledger)
    {
        var weapon = hero.Record.GetGearItem(KQ_EquipPart.weapon)!.a_vItemData!;
        while (!hero.Record.IsFullInventory())
            ledger.GrantItem(hero, Items.CreateItem(weapon, KQ_ItemGradeType.normal));
    }

    /// <summary>
    /// Returns the shared world for most calls, and a new one if the sample of the call has to move the clock.
    /// </summary>
    private PopulatedService GetWorldFor(KQ_API call)
    {
        if (!Caller.MarkOf(call).MovesClock)
            return sharedWorld;

        var ownWorld = new PopulatedService();
        ownWorlds.Add(ownWorld);
        return ownWorld;
    }

    /// <summary>
    /// Returns the victim's whole request, and copies of the thief's own request, each with one number of the victim.
    /// </summary>
    private static IEnumerable<string[]> PutVictimsIdsInto(string[] ownRequest, string[] victimsRequest, KQ_API call)
    {
        var names = CallTable.ParametersOf(call);
        List<string[]> forgedRequests = [];
        for (int index = 0; index < ownRequest.Length; index++)
        {
            if (Caller.MarkOf(call).MayBeForeign.Contains(names[index]))
                continue;

            // A value can have several numbers, for example in a list of rows.
            string value = ownRequest[index];
            foreach (var (own, victims) in Number().Matches(value).Zip(Number().Matches(victimsRequest[index])))
            {
                if (own.Value == victims.Value)
                    continue;

                string[] forged = [.. ownRequest];
                forged[index] = value.Remove(own.Index, own.Length).Insert(own.Index, victims.Value);
                forgedRequests.Add(forged);
            }
        }

        bool namesLogin = names.Contains("strAccID") || names.Contains("strOldID");
        bool namesProperty = forgedRequests.Count > 0 || namesLogin;
        return namesProperty ? forgedRequests.Prepend(victimsRequest) : [];
    }

    [GeneratedRegex(@"\d+")]
    private static partial Regex Number();
}
