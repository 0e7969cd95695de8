/*
 * Draws short random sequences of calls and plays each over and over for a new player, to find one
 * that keeps paying. The test takes sound values from the caller's samples, Twist spoils some of
 * them, and Repeat sends the whole list and returns the player's wealth afterwards. IsGain then
 * compares neighbouring snapshots. All sequences share one service and one random generator.
 */
using Orvane.Game;

namespace Orvane.Service.Tests;

/// <summary>
/// Checks that no repeatable sequence of calls makes a player richer while the clock stands still. The environment
/// variable ORVANE_SEQUENCES makes the test try more sequences.
/// </summary>
public sealed class CallSequenceTests : IDisposable
{
    private const int Longest = 4;
    private const int RoundsToSettle = 4;
    private const int Rounds = 4;

    private static readonly int Sequences = int.Parse(Environment.GetEnvironmentVariable("ORVANE_SEQUENCES") ?? "40");

    // The intro, adventures, a trial, a battlefield, and stages of other modes.
    private static readonly string[] Stages = ["10100", "10200", "10400", "1010100", "10060100", "3010100", "2010100"];
    private static readonly string[] Wild = ["0", "1", "2", "100", "2147483647", "9223372036854775807", "-1"];
    private static readonly KQ_API[] Calls =
    [
        .. CallRouter.Answered.Where(call => !CallTable.NameOf(call).Contains("_load")),
    ];

    private readonly SweptService world = new();
    /// <summary>
    /// The fixed seed draws the same sequences in each run while the calls and their parameters
    /// stay the same, so a reported sequence can be found again.
    /// </summary>
    private readonly Random random = new(11);

    public void Dispose() => world.Dispose();

    [Fact]
    public void No_sequence_of_calls_can_be_repeated_for_profit()
    {
        for (int number = 0; number < Sequences; number++)
        {
            var caller = world.NewCaller();
            // Duplicates are dropped, so a sequence can be shorter than the number drawn. Building
            // the list here runs the samples' preparations before the first snapshot, and gives
            // each round the same values.
            var requests = Enumerable
                .Range(0, random.Next(1, Longest + 1))
                .Select(_ => Calls[random.Next(Calls.Length)])
                .Distinct()
                .Select(call => (Call: call, Values: Twist(call, caller.SampleOf(call))))
                .ToList();
            // Skipping 3 of 8 leaves five snapshots, which make four pairs.
            var wealth = Enumerable
                .Range(0, RoundsToSettle + Rounds)
                .Select(_ => Repeat(caller, requests))
                .Skip(RoundsToSettle - 1)
                .ToList();

            // One pair without a gain is enough to clear the sequence.
            Assert.False(
                wealth.Zip(wealth.Skip(1)).All(pair => IsGain(pair.First, pair.Second)),
                $"Sequence {number} pays again and again: "
                    + string.Join(" ", requests.Select(request => CallTable.Address("", request.Call, request.Values)))
            );
        }

        Assert.Empty(world.Service.Errors);
    }

    /// <summary>
    /// Nothing may have fallen and something must have risen, so a trade is no gain: 50 more gold
    /// for one item less returns false. A missing entry counts as 0.
    /// </summary>
    private static bool IsGain(Dictionary<string, long> before, Dictionary<string, long> after) =>
        before.All(one => after.GetValueOrDefault(one.Key) >= one.Value)
        && after.Any(one => one.Value > before.GetValueOrDefault(one.Key));

    private Dictionary<string, long> Repeat(Caller caller, List<(KQ_API Call, string[] Values)> requests)
    {
        foreach (var (call, values) in requests)
        {
            // Each call gets a new update number, or the service would take it for a repetition.
            // Replies are ignored, because a refused call is harmless here.
            caller.BeginUpdate();
            caller.SendAsIs(call, values);
        }

        // A sum over no rows is null and counts as 0. Growth weighs an item's progress: level 3,
        // 20 experience and one reinforcement give 300 + 20 + 1000 = 1320.
        return world.Service.RunInTransaction(() =>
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

    /// <summary>
    /// A stage parameter gets a listed stage in two of four draws, and never a wild number. Other
    /// numeric values turn wild in one of four, except where the name contains "No", as in lCharNo,
    /// so that those still name the caller's own things.
    /// </summary>
    private string[] Twist(KQ_API call, string[] values) =>
        [
            .. CallTable
                .ParametersOf(call)
                .Zip(values, (name, value) => random.Next(4) switch
                    {
                        < 2 when name == "iStageID" => Stages[random.Next(Stages.Length)],
                        0 when !name.Contains("No") && long.TryParse(value, out _) => Wild[random.Next(Wild.Length)],
                        _ => value,
                    }),
        ];
}
