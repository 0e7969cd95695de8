using static Orvane.Game.KQ_AccountCtrl.STEP;
using STEP = Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the table of steps. A step is a web call of the account, together with the method that handles the reply.
/// When a feature starts a step, it passes a list of values. Some of them are sent, others only go to the handler.
/// </summary>
public class StepTableTests
{
    // These steps only tell how a request continues.
    private static readonly STEP[] StepsWithoutCall =
    [
        API_RELOAD_DATA,
        API_STEAL_DEVICE_FOR_BU,
        API_STAGE_RESULT_ITEM_COMMIT,
        STEP.Wait,
        Next,
        Completed,
        Count,
    ];

    // What a feature passes to a step in these tests. If the feature passes the token itself, it is the first value.
    private static readonly object?[] Values = ["09", "second", "third", "fourth", "fifth", "sixth"];

    /// <summary>
    /// A step is a web call together with the method that handles the reply. Some steps only say, for example, that the
    /// game waits.
    /// </summary>
    [Fact]
    public void Every_step_has_a_call_unless_it_only_tells_how_a_request_continues() =>
        Assert.Equal(StepsWithoutCall, Enum.GetValues<STEP>().Except(StepTable.Rows.Select(row => row.Step)));

    /// <summary>
    /// A step is a web call together with the method that handles the reply. Most steps send the first values that they
    /// get. Others choose which values they send.
    /// </summary>
    [Fact]
    public void Steps_that_choose_what_they_send_have_a_value_for_each_parameter_of_the_call() =>
        Assert.All(StepTable.Rows.Where(row => row.Sent != null), row =>
            Assert.Equal(CallTable.ParametersOf(row.Call).Count, row.Sent!.Length)
        );

    /// <summary>
    /// A feature passes one list of values. Some of them are sent to the service, others only go to the handler of the
    /// reply.
    /// </summary>
    [Fact]
    public void Values_that_only_the_handler_gets_come_directly_after_those_that_are_sent()
    {
        using var client = new AccountClient(loaded: false);

        // Each value is its own position, so the arguments of the handler tell from which positions they come.
        object?[] positions = [.. Enumerable.Range(0, 20).Select(position => $"{position}")];
        var stepsThatSendAllValues = StepTable.Rows.Where(row => row is { Sent: null, Bound.Length: > 0 });

        Assert.All(stepsThatSendAllValues, row =>
        {
            // These steps send one value for each parameter of the call. The handler may get some of them, too.
            int sentCount = CallTable.ParametersOf(row.Call).Count;
            var handlerPositions = row.BoundValues(client.Account, positions).Select(Convert.ToInt32);
            List<int> notSent = [.. handlerPositions.Where(position => position >= sentCount)];
            Assert.NotEmpty(notSent);
            Assert.Equal(Enumerable.Range(sentCount, notSent.Count), notSent);
        });
    }

    [Fact]
    public void A_method_with_the_attribute_AddsCall_becomes_the_handler_of_a_new_call()
    {
        // The sample class Feature has two such methods. One buys something, which changes the account. The other one
        // only loads something.
        var added = AddsCallAttribute.FoundIn(typeof(Feature));

        // Both get a number after the last call of the table, in the order of their names.
        var (buy, look) = (added[0], added[1]);
        Assert.Equal(2, added.Length);

        Assert.Equal("kq_buy", buy.Mark.Name);
        Assert.Equal(KQ_API.count + 1, buy.Row.Call);
        Assert.Equal(StepRoute.Update, buy.Row.Route);
        Assert.True(buy.Row.Changes);
        Assert.Equal(nameof(Feature.OnBuy), buy.Row.Handler);

        Assert.Equal("kq_look", look.Mark.Name);
        Assert.Equal(KQ_API.count + 2, look.Row.Call);
        Assert.Equal(StepRoute.Load, look.Row.Route);
        Assert.False(look.Row.Changes);
        Assert.Equal(nameof(Feature.OnLook), look.Row.Handler);
    }

    [Fact]
    public void A_handler_with_the_attribute_AddsCall_gets_the_values_after_those_that_are_sent()
    {
        using var client = new AccountClient(loaded: false);
        var added = AddsCallAttribute.FoundIn(typeof(Feature));
        var (buy, look) = (added[0].Row, added[1].Row);

        // The first call sends two values, so the third one goes to its handler. The second call sends its only value.
        Assert.Equal(
            ["for the handler"],
            buy.BoundValues(client.Account, ["token", "id", "for the handler", "unused"])
        );
        Assert.Empty(look.BoundValues(client.Account, ["token"]));
    }

    [Theory]
    [InlineData(StepRoute.Update, API_ITEM_SELL, "TOKEN=07&DATA=09")]
    [InlineData(StepRoute.Update, API_GUILD_LOAD_SKILL, "TOKEN=09&iGuildNo=second")]
    [InlineData(StepRoute.Load, API_LOAD_SENDGOLD_TARGET_SEARCH, "TOKEN=09&strName=second")]
    [InlineData(StepRoute.Load, API_LOAD_BANNER, "TOKEN=07&btPlatform=2&lCharNo=11")]
    [InlineData(StepRoute.Load, API_LOAD_FRIEND_INVITE, "TOKEN=07&lAccountNo=5&iLevel=1")]
    [InlineData(
        StepRoute.Load,
        API_FRIEND,
        "TOKEN=07&btAction=09&btType=second&lAccountNo=5&lFriendNo=third&btFriendType=fourth&strFriendID=fifth"
    )]
    public void A_request_contains_values_of_the_feature_and_of_the_account(StepRoute route, STEP step, string query)
    {
        // The token 07, the account 5, and the hero 11 with the level 1 come from the account, and the platform 2 is
        // always the same. The feature has passed the values "09", "second", "third" and so on.
        using var client = new AccountClient();
        var row = StepTable.Find(route, step)!;

        string address = CallTable.Address("", row.Call, row.SentValues(client.Account, Values));

        Assert.Equal($"{row.Call}.html?{query}", address);
    }

    [Theory]
    [InlineData(StepRoute.Update, API_ITEM_SELL, new string[0])]
    [InlineData(StepRoute.Update, API_GUILD_LOAD_SKILL, new[] { "second", "third", "fourth" })]
    [InlineData(StepRoute.Load, API_LOAD_SENDGOLD_TARGET_SEARCH, new[] { "9", "second", "third" })]
    [InlineData(StepRoute.Load, API_LOAD_BANNER, new string[0])]
    [InlineData(StepRoute.Load, API_LOAD_FRIEND_INVITE, new string[0])]
    [InlineData(StepRoute.Load, API_FRIEND, new[] { "sixth" })]
    public void A_handler_gets_the_values_that_its_step_names(StepRoute route, STEP step, string[] expected)
    {
        // The feature has passed the values "09", "second", "third" and so on. Each step says which of them its handler
        // gets.
        using var client = new AccountClient(loaded: false);
        var row = StepTable.Find(route, step)!;

        // A step can also convert a value to a number, so "09" becomes 9.
        Assert.Equal(expected, row.BoundValues(client.Account, Values).Select(value => $"{value}"));
    }

    private static class Feature
    {
        [AddsCall(StepRoute.Load, "kq_look", "TOKEN")]
        public static void OnLook(JsonNode? vRESULT, bool bERROR, string? strERROR) => Assert.Fail();

        [AddsCall(StepRoute.Update, "kq_buy", "TOKEN iID")]
        public static void OnBuy(JsonNode? vRESULT, bool bERROR, string? strERROR, string strWhat) => Assert.Fail();
    }
}
