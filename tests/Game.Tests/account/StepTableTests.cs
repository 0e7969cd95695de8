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

    /// <summary>
    /// A request consists of steps. Most of them are web calls. A call that is missing in the table is never sent.
    /// </summary>
    [Fact]
    public void Every_step_has_a_web_call_in_the_table_except_for_those_that_need_none()
    {
        STEP[] stepsWithoutCall =
        [
            API_RELOAD_DATA, // This loads the account, which has steps of its own.
            API_STEAL_DEVICE_FOR_BU, // Another device has taken the account over, so the request ends.
            API_STAGE_RESULT_ITEM_COMMIT, // The game does not use this step.
            // The others only tell how a request continues.
            STEP.Wait,
            Next,
            Completed,
            Count,
        ];

        var stepsWithCall = StepTable.Rows.Select(row => row.Step);
        Assert.Equal(stepsWithoutCall, Enum.GetValues<STEP>().Except(stepsWithCall));
    }

    /// <summary>
    /// Most steps send the values that a feature passes. Others have the list Sent, which says what they send instead.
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

        // Check steps that send what the feature passes (Sent is null), and whose handler also gets values (Bound).
        var steps = StepTable.Rows.Where(step => step is { Sent: null, Bound.Length: > 0 });

        // The feature passes "0", "1", "2" and so on, so that each value tells its own position.
        object?[] values = [.. Enumerable.Range(0, 20).Select(position => $"{position}")];

        Assert.All(steps, step =>
        {
            int sentCount = CallTable.ParametersOf(step.Call).Count;
            var valuesOfHandler = step.HandlerValues(client.Account, values).Select(Convert.ToInt32);

            // The handler can also get values that are sent. Their order does not matter.
            List<int> onlyForHandler = [.. valuesOfHandler.Where(position => position >= sentCount)];

            // For example, if the call sends the values 0 to 2, those for the handler must be 3, 4 and so on.
            Assert.NotEmpty(onlyForHandler);
            Assert.Equal(Enumerable.Range(sentCount, onlyForHandler.Count), onlyForHandler);
        });
    }

    [Fact]
    public void A_method_with_the_attribute_AddsCall_handles_the_replies_to_a_new_web_call()
    {
        // Feature.OnBuy has the attribute [AddsCall(…, "kq_buy", …)], and Feature.OnLook has one for "kq_look".
        var added = AddsCallAttribute.FoundIn(typeof(Feature));

        // Mark is the attribute, and Row the new entry in the table of web calls.
        Assert.Equal(["kq_buy", "kq_look"], added.Select(call => call.Mark.Name));
        Assert.Equal([nameof(Feature.OnBuy), nameof(Feature.OnLook)], added.Select(call => call.Row.Handler));
    }

    [Fact]
    public void New_web_calls_are_numbered_after_the_last_call_of_the_table()
    {
        // Two methods of the class Feature add a web call each.
        var added = AddsCallAttribute.FoundIn(typeof(Feature));

        // The value "count" marks the end of the enum. It is not a call.
        Assert.Equal([KQ_API.count + 1, KQ_API.count + 2], added.Select(call => call.Row.Call));
    }

    [Fact]
    public void A_new_web_call_changes_the_account_if_it_is_an_update()
    {
        // The attribute of OnBuy says that it is an update. OnLook only loads something.
        var (buy, look) = FindAddedSteps();

        Assert.Equal(StepRoute.Update, buy.Route);
        Assert.True(buy.ChangesAccount);

        Assert.Equal(StepRoute.Load, look.Route);
        Assert.False(look.ChangesAccount);
    }

    [Fact]
    public void A_handler_with_the_attribute_AddsCall_gets_the_values_after_those_that_are_sent()
    {
        using var client = new AccountClient(loaded: false);
        var (buy, look) = FindAddedSteps();

        // The call "kq_buy" sends two values, and its handler has a parameter for one more.
        object?[] values = ["sent", "also sent", "for the handler", "unused"];
        var valuesOfBuyHandler = buy.HandlerValues(client.Account, values);
        Assert.Equal(["for the handler"], valuesOfBuyHandler);

        // The call "kq_look" sends its only value, so nothing is left for its handler.
        var valuesOfLookHandler = look.HandlerValues(client.Account, ["sent"]);
        Assert.Empty(valuesOfLookHandler);
    }

    /// <summary>
    /// Here, a feature passes the values "first", "second" and so on. The names in braces are values of the account.
    /// </summary>
    [Theory]
    // These requests only contain values of the feature.
    [InlineData(StepRoute.Update, API_GUILD_LOAD_SKILL, "TOKEN=first&iGuildNo=second")]
    [InlineData(StepRoute.Load, API_LOAD_SENDGOLD_TARGET_SEARCH, "TOKEN=first&strName=second")]
    // These only contain values of the account.
    [InlineData(StepRoute.Load, API_LOAD_BANNER, $"TOKEN={Token}&btPlatform={Platform}&lCharNo={HeroNumber}")]
    [InlineData(StepRoute.Load, API_LOAD_FRIEND_INVITE, $"TOKEN={Token}&lAccountNo={AccountNumber}&iLevel={Level}")]
    // These contain both.
    [InlineData(StepRoute.Update, API_ITEM_SELL, $"TOKEN={Token}&DATA=first")]
    [InlineData(
        StepRoute.Load,
        API_FRIEND,
        $"TOKEN={Token}&btAction=first&btType=second&lAccountNo={AccountNumber}"
            + "&lFriendNo=third&btFriendType=fourth&strFriendID=fifth"
    )]
    public void A_request_can_contain_values_of_the_feature_and_of_the_account(StepRoute route, STEP step, string query)
    {
        object?[] values = ["first", "second", "third", "fourth", "fifth", "sixth"];
        using var client = new AccountClient();
        var row = StepTable.Find(route, step)!;

        string address = CallTable.Address("", row.Call, row.SentValues(client.Account, values));

        Assert.Equal($"{row.Call}.html?{query}", address);
    }

    [Theory]
    // The table lists no positions for these steps.
    [InlineData(StepRoute.Update, API_ITEM_SELL, new string[0])]
    [InlineData(StepRoute.Load, API_LOAD_BANNER, new string[0])]
    [InlineData(StepRoute.Load, API_LOAD_FRIEND_INVITE, new string[0])]
    // It lists 1, 2 and 3 for this step. Positions begin with 0.
    [InlineData(StepRoute.Update, API_GUILD_LOAD_SKILL, new[] { "second", "third", "fourth" })]
    // It lists 5.
    [InlineData(StepRoute.Load, API_FRIEND, new[] { "sixth" })]
    // It lists 0, 1 and 2. The method needs a number from position 0, so it gets 1 instead of the text "01".
    [InlineData(StepRoute.Load, API_LOAD_SENDGOLD_TARGET_SEARCH, new[] { "1", "second", "third" })]
    public void A_handler_gets_the_values_whose_positions_its_step_lists(StepRoute route, STEP step, string[] expected)
    {
        object?[] values = ["01", "second", "third", "fourth", "fifth", "sixth"];
        using var client = new AccountClient(loaded: false);
        var row = StepTable.Find(route, step)!;

        var valuesOfHandler = row.HandlerValues(client.Account, values);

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
