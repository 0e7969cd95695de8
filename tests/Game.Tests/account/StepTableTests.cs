using static Orvane.Game.KQ_AccountCtrl.STEP;
using STEP = Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game.Tests;

public class StepTableTests
{
    private static readonly STEP[] WithoutACall =
    [
        API_RELOAD_DATA,
        API_STEAL_DEVICE_FOR_BU,
        API_STAGE_RESULT_ITEM_COMMIT,
        STEP.Wait,
        Next,
        Completed,
        Count,
    ];

    [Fact]
    public void Every_step_has_a_call_and_a_value_for_each_of_its_parameters()
    {
        Assert.Equal(WithoutACall, Enum.GetValues<STEP>().Except(StepTable.Rows.Select(row => row.Step)));
        Assert.All(StepTable.Rows.Where(row => row.Sent != null), row =>
            Assert.Equal(CallTable.ParametersOf(row.Call).Count, row.Sent!.Length)
        );
    }

    [Fact]
    public void Values_only_for_the_handler_follow_directly_after_the_call_parameters()
    {
        using var client = new AccountClient(loaded: false);
        object?[] positions = [.. Enumerable.Range(0, 20).Select(position => $"{position}")];
        Assert.All(StepTable.Rows.Where(row => row is { Sent: null, Bound.Length: > 0 }), row =>
        {
            int count = CallTable.ParametersOf(row.Call).Count;
            int[] unsent =
            [
                .. row.BoundValues(client.Account, positions)
                    .Select(Convert.ToInt32)
                    .Where(position => position >= count),
            ];
            Assert.Equal(Enumerable.Range(count, Math.Max(1, unsent.Length)), unsent);
        });
    }

    [Fact]
    public void AddsCall_handlers_register_their_call_and_receive_the_values_after_its_parameters()
    {
        using var client = new AccountClient(loaded: false);
        var added = AddsCallAttribute.FoundIn(typeof(Feature));

        Assert.Equal(["kq_buy", "kq_look"], added.Select(one => one.Mark.Name));
        Assert.Equal(
            [(StepRoute.Update, KQ_API.count + 1, true), (StepRoute.Load, KQ_API.count + 2, false)],
            added.Select(one => (one.Row.Route, one.Row.Call, one.Row.Changes))
        );
        Assert.Equal([nameof(Feature.OnBuy), nameof(Feature.OnLook)], added.Select(one => one.Row.Handler));
        Assert.Equal(["c"], added[0].Row.BoundValues(client.Account, ["a", "b", "c", "d"]));
        Assert.Empty(added[1].Row.BoundValues(client.Account, ["a"]));
    }

    [Theory]
    [InlineData(
        StepRoute.Load,
        API_FRIEND,
        "TOKEN=07&btAction=09&btType=b&lAccountNo=5&lFriendNo=c&btFriendType=d&strFriendID=e",
        "f"
    )]
    [InlineData(StepRoute.Load, API_LOAD_SENDGOLD_TARGET_SEARCH, "TOKEN=09&strName=b", "9 b c")]
    [InlineData(StepRoute.Load, API_LOAD_BANNER, "TOKEN=07&btPlatform=2&lCharNo=11", "")]
    [InlineData(StepRoute.Load, API_LOAD_FRIEND_INVITE, "TOKEN=07&lAccountNo=5&iLevel=1", "")]
    [InlineData(StepRoute.Update, API_ITEM_SELL, "TOKEN=07&DATA=09", "")]
    [InlineData(StepRoute.Update, API_GUILD_LOAD_SKILL, "TOKEN=09&iGuildNo=b", "b c d")]
    public void A_step_splits_its_values_between_the_request_and_its_handler(
        StepRoute route,
        STEP step,
        string query,
        string bound
    )
    {
        using var client = new AccountClient();
        object?[] values = ["09", "b", "c", "d", "e", "f"];
        var row = StepTable.Find(route, step)!;

        Assert.Equal(
            $"{row.Call}.html?{query}",
            CallTable.Address("", row.Call, row.SentValues(client.Account, values))
        );
        Assert.Equal(bound, string.Join(' ', row.BoundValues(client.Account, values)));
    }

    private static class Feature
    {
        [AddsCall(StepRoute.Load, "kq_look", "TOKEN")]
        public static void OnLook(JsonNode? vRESULT, bool bERROR, string? strERROR) => Assert.Fail();

        [AddsCall(StepRoute.Update, "kq_buy", "TOKEN iID")]
        public static void OnBuy(JsonNode? vRESULT, bool bERROR, string? strERROR, string strWhat) => Assert.Fail();
    }
}
