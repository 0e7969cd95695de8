using static Orvane.Game.KQ_AccountCtrl.STEP;
using STEP = Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the table of steps. A step is a web call of the account, together with the method that handles the reply. When
/// a feature starts a step, it passes a list of values. Some of them are sent, others only go to the handler.
/// </summary>
public class StepTableTests
{
    // Values of the account in these tests, as they are sent.
    private const string Token = "07";
    private const string AccountNumber = "5";
    private const string HeroNumber = "11";
    private const string Level = "1";
    private const string Platform = "2";

    /// <summary>A request consists of steps. Most of them are web calls.</summary>
    [Fact]
    public void Every_step_has_a_web_call_unless_it_only_tells_how_a_request_continues()
    {
        STEP[] stepsWithoutCall =
        [
            API_RELOAD_DATA,
            API_STEAL_DEVICE_FOR_BU,
            API_STAGE_RESULT_ITEM_COMMIT,
            STEP.Wait,
            Next,
            Completed,
            Count,
        ];

        var stepsWithCall = StepTable.Rows.Select(row => row.Step);
        Assert.Equal(stepsWithoutCall, Enum.GetValues<STEP>().Except(stepsWithCall));
    }

    /// <summary>
    /// A step is a web call. Most steps send the values that a feature passes. Others have their own list of values.
    /// </summary>
    [Fact]
    public void Steps_with_their_own_values_have_one_for_each_parameter_of_the_call()
    {
        var stepsWithOwnValues = StepTable.Rows.Where(step => step.Sent != null);

        Assert.All(stepsWithOwnValues, step =>
        {
            var parameters = CallTable.ParametersOf(step.Call);
            Assert.Equal(parameters.Count, step.Sent!.Length);
        });
    }

    /// <summary>
    /// For a web call, a feature passes a single list: first the values for the service, and then the values for the
    /// method that handles the reply. This test finds steps whose handler would skip a value.
    /// </summary>
    [Fact]
    public void Values_that_only_the_handler_gets_come_directly_after_those_that_are_sent()
    {
        using var client = new AccountClient(loaded: false);
        var steps = StepTable.Rows.Where(step => step is { Sent: null, Bound.Length: > 0 });

        // Pass "0", "1", "2" and so on, so that each value tells its own position.
        object?[] values = [.. Enumerable.Range(0, 20).Select(position => $"{position}")];

        Assert.All(steps, step =>
        {
            int sentCount = CallTable.ParametersOf(step.Call).Count;
            var positions = step.BoundValues(client.Account, values).Select(Convert.ToInt32);
            List<int> notSent = [.. positions.Where(position => position >= sentCount)];

            // For example, if three values (0 to 2) are sent, the handler gets 3, 4 and so on.
            Assert.NotEmpty(notSent);
            Assert.Equal(Enumerable.Range(sentCount, notSent.Count), notSent);
        });
    }

    [Fact]
    public void A_method_with_the_attribute_AddsCall_handles_the_replies_to_a_new_web_call()
    {
        // Feature.OnBuy has the attribute [AddsCall(…, "kq_buy", …)], and Feature.OnLook has one for "kq_look".
        var added = AddsCallAttribute.FoundIn(typeof(Feature));

        Assert.Equal(["kq_buy", "kq_look"], added.Select(call => call.Mark.Name));
        Assert.Equal([nameof(Feature.OnBuy), nameof(Feature.OnLook)], added.Select(call => call.Row.Handler));
    }

    [Fact]
    public void New_web_calls_are_numbered_after_the_last_call_of_the_table()
    {
        // Two methods of the class Feature add a web call each.
        var added = AddsCallAttribute.FoundIn(typeof(Feature));

        Assert.Equal([KQ_API.count + 1, KQ_API.count + 2], added.Select(call => call.Row.Call));
    }

    [Fact]
    public void A_new_web_call_changes_the_account_if_it_is_an_update()
    {
        // The attribute of OnBuy says that it is an update. OnLook only loads something.
        var (buy, look) = FindAddedSteps();

        Assert.Equal(StepRoute.Update, buy.Route);
        Assert.True(buy.Changes);

        Assert.Equal(StepRoute.Load, look.Route);
        Assert.False(look.Changes);
    }

    /// <summary>
    /// For a web call, a feature passes a single list: first the values for the service, and then the values for the
    /// method that handles the reply.
    /// </summary>
    [Fact]
    public void A_handler_with_the_attribute_AddsCall_gets_the_values_after_those_that_are_sent()
    {
        using var client = new AccountClient(loaded: false);
        var (buy, look) = FindAddedSteps();

        // The call "kq_buy" sends two values, and its handler has a parameter for one more.
        object?[] values = ["sent", "also sent", "for the handler", "unused"];
        Assert.Equal(["for the handler"], buy.BoundValues(client.Account, values));

        // The call "kq_look" sends its only value.
        Assert.Empty(look.BoundValues(client.Account, ["sent"]));
    }

    /// <summary>
    /// A feature passes the values "first", "second" and so on. The names in braces are values that the account adds.
    /// </summary>
    [Theory]
    [InlineData(StepRoute.Update, API_ITEM_SELL, $"TOKEN={Token}&DATA=first")]
    [InlineData(StepRoute.Update, API_GUILD_LOAD_SKILL, "TOKEN=first&iGuildNo=second")]
    [InlineData(StepRoute.Load, API_LOAD_SENDGOLD_TARGET_SEARCH, "TOKEN=first&strName=second")]
    [InlineData(StepRoute.Load, API_LOAD_BANNER, $"TOKEN={Token}&btPlatform={Platform}&lCharNo={HeroNumber}")]
    [InlineData(StepRoute.Load, API_LOAD_FRIEND_INVITE, $"TOKEN={Token}&lAccountNo={AccountNumber}&iLevel={Level}")]
    [InlineData(
        StepRoute.Load,
        API_FRIEND,
        $"TOKEN={Token}&btAction=first&btType=second&lAccountNo={AccountNumber}"
            + "&lFriendNo=third&btFriendType=fourth&strFriendID=fifth"
    )]
    public void A_request_contains_values_of_the_feature_and_of_the_account(StepRoute route, STEP step, string query)
    {
        object?[] values = ["first", "second", "third", "fourth", "fifth", "sixth"];
        using var client = new AccountClient();
        var row = StepTable.Find(route, step)!;

        string address = CallTable.Address("", row.Call, row.SentValues(client.Account, values));

        Assert.Equal($"{row.Call}.html?{query}", address);
    }

    /// <summary>
    /// A step is a web call together with the method that handles the reply. It also says which of the feature's values
    /// this method gets.
    /// </summary>
    [Theory]
    [InlineData(StepRoute.Update, API_ITEM_SELL, new string[0])]
    [InlineData(StepRoute.Update, API_GUILD_LOAD_SKILL, new[] { "second", "third", "fourth" })]
    [InlineData(StepRoute.Load, API_LOAD_SENDGOLD_TARGET_SEARCH, new[] { "1", "second", "third" })] // "01" as a number
    [InlineData(StepRoute.Load, API_LOAD_BANNER, new string[0])]
    [InlineData(StepRoute.Load, API_LOAD_FRIEND_INVITE, new string[0])]
    [InlineData(StepRoute.Load, API_FRIEND, new[] { "sixth" })]
    public void A_handler_gets_the_values_that_its_step_names(StepRoute route, STEP step, string[] expected)
    {
        object?[] values = ["01", "second", "third", "fourth", "fifth", "sixth"];
        using var client = new AccountClient(loaded: false);
        var row = StepTable.Find(route, step)!;

        var valuesOfHandler = row.BoundValues(client.Account, values);

        Assert.Equal(expected, valuesOfHandler.Select(value => $"{value}"));
    }

    private static (StepRow Buy, StepRow Look) FindAddedSteps()
    {
        var added = AddsCallAttribute.FoundIn(typeof(Feature));
        return (added[0].Row, added[1].Row);
    }

    private static class Feature
    {
        [AddsCall(StepRoute.Load, "kq_look", "TOKEN")]
        public static void OnLook(JsonNode? vRESULT, bool bERROR, string? strERROR) => Assert.Fail();

        [AddsCall(StepRoute.Update, "kq_buy", "TOKEN iID")]
        public static void OnBuy(JsonNode? vRESULT, bool bERROR, string? strERROR, string strWhat) => Assert.Fail();
    }
}
