using Orvane.Game;

namespace Orvane.Service.Tests;

/// <summary>
/// Checks that no repeatable sequence of calls makes a player richer while the clock stands still. The environment
/// variable ORVANE_SEQUENCES makes the test try more sequences.
/// </summary>
public sealed class CallSequenceTests : IDisposable
{
    private const int MaxCallsInSequence = 4;

    private static readonly int SequenceCount = int.Parse(
        Environment.GetEnvironmentVariable("ORVANE_SEQUENCES") ?? "40"
    );

    // The intro, adventures, a trial, a battlefield, and stages of other modes.
    private static readonly string[] Stages = ["10100", "10200", "10400", "1010100", "10060100", "3010100", "2010100"];
    private static readonly string[] UnusualNumbers = ["0", "1", "2", "100", "2147483647", "9223372036854775807", "-1"];
    private static readonly KQ_API[] CallsThatChangeData =
    [
        .. CallRouter.Answered.Where(call => !CallTable.NameOf(call).Contains("_load")),
    ];

    private readonly PopulatedService world = new();
    private readonly Random random = new(11);

    public void Dispose() => world.Dispose();

    /// <summary>Otherwise, a manipulated client could make its player rich without playing.</summary>
    [Fact]
    public void No_sequence_of_calls_can_be_repeated_for_profit()
    {
        for (int number = 0; number < SequenceCount; number++)
        {
            // Draw one to four random calls for a new player, some of them with unusual values.
            var caller = world.NewCaller();
            var sequence = DrawSequence(caller);

            // Send them a few times, until the player has got most rewards that are paid only once.
            for (int round = 0; round < 4; round++)
                Send(caller, sequence);

            // A late reward can still make some of the next rounds profitable, but not all of them.
            const int Rounds = 4;
            int profitableRounds = CountProfitableRounds(caller, sequence, Rounds);
            Assert.True(profitableRounds < Rounds, $"Sequence {number} pays again and again: {Describe(sequence)}");
        }

        Assert.Empty(world.Service.Errors);
    }

    /// <summary>Sends the calls several times. Returns how often that has made the player richer.</summary>
    private int CountProfitableRounds(Caller caller, List<(KQ_API Call, string[] Values)> sequence, int rounds)
    {
        int profitableRounds = 0;
        for (int round = 0; round < rounds; round++)
        {
            var oldWealth = GetWealth(caller);
            Send(caller, sequence);
            if (IsProfit(oldWealth, GetWealth(caller)))
                profitableRounds++;
        }

        return profitableRounds;
    }

    private static string Describe(List<(KQ_API Call, string[] Values)> sequence) =>
        string.Join(" ", sequence.Select(request => CallTable.Address("", request.Call, request.Values)));

    /// <summary>True if the player has more of something, and less of nothing.</summary>
    private static bool IsProfit(Dictionary<string, long> before, Dictionary<string, long> after)
    {
        bool hasLostNothing = before.All(entry => after.GetValueOrDefault(entry.Key) >= entry.Value);
        bool hasGained = after.Any(entry => entry.Value > before.GetValueOrDefault(entry.Key));
        return hasLostNothing && hasGained;
    }

    private static void Send(Caller caller, List<(KQ_API Call, string[] Values)> sequence)
    {
        foreach (var (call, values) in sequence)
        {
            caller.BeginUpdate();
            caller.SendAsIs(call, values);
        }
    }

    /// <summary>Draws some valid requests, and replaces some of their values by others that may be invalid.</summary>
    private List<(KQ_API Call, string[] Values)> DrawSequence(Caller caller)
    {
        List<(KQ_API Call, string[] Values)> sequence = [];
        int count = random.Next(1, MaxCallsInSequence + 1);
        for (int index = 0; index < count; index++)
        {
            var call = CallsThatChangeData[random.Next(CallsThatChangeData.Length)];
            bool isRepeated = sequence.Exists(request => request.Call == call);
            if (!isRepeated)
                sequence.Add((call, ReplaceSomeValues(call, caller.CreateValidRequest(call))));
        }

        return sequence;
    }

    private string[] ReplaceSomeValues(KQ_API call, string[] values) =>
        [
            .. CallTable
                .ParametersOf(call)
                .Zip(values, (name, value) => random.Next(4) switch
                    {
                        < 2 when name == "iStageID" => Stages[random.Next(Stages.Length)],
                        0 when !name.Contains("No") && long.TryParse(value, out _) => UnusualNumbers[
                            random.Next(UnusualNumbers.Length)
                        ],
                        _ => value,
                    }),
        ];

    /// <summary>Returns how much the player has of everything that is worth something.</summary>
    private Dictionary<string, long> GetWealth(Caller caller) =>
        world.Service.RunInTransaction(() =>
            world
                .Service.Db.Query(
                    $"""
                    SELECT 'resource ' || type AS what, amount FROM resource WHERE account = {caller.Account}
                    UNION ALL SELECT 'experience', sum(exp) FROM character WHERE account = {caller.Account}
                    UNION ALL SELECT 'mail', count(*) FROM mail WHERE account = {caller.Account}
                    UNION ALL SELECT 'items', count(*) FROM item JOIN character ON serial = character WHERE account = {caller.Account}
                    UNION ALL SELECT 'costumes', count(*) FROM costume JOIN character ON serial = character WHERE account = {caller.Account}
                    UNION ALL SELECT 'growth', sum(100 * level + item.exp + 1000 * (transcendence + reinforcement))
                        FROM item JOIN character ON serial = character WHERE account = {caller.Account}
                    """,
                    row => (What: row.Text("what"), Amount: row.Get<long?>("amount") ?? 0)
                )
                .ToDictionary(row => row.What, row => row.Amount)
        );
}
