namespace Orvane.Scenarios;

/// <summary>Plays the game at random, to find errors that nobody has thought of.</summary>
public sealed class MonkeyScenarios
{
    /// <summary>
    /// Runs "./monkey FROM TO": plays these seeds in parallel, and reports the failures and what was reached.
    /// </summary>
    /// <param name="arguments">The first seed, the last seed, and how many to play at the same time.</param>
    public static int Main(string[] arguments)
    {
        int firstSeed = int.Parse(arguments[0]);
        int lastSeed = int.Parse(arguments[1]);
        int threadCount = int.Parse(arguments[2]);
        string logFolder = Directory.CreateDirectory(Path.Combine(Repository.Root, "build", "monkey")).FullName;

        // The threads share these. The lock protects both collections.
        int lastTakenSeed = firstSeed - 1;
        var reach = new Reach();
        var failedSeeds = new SortedSet<int>();

        var threads = Enumerable.Range(0, threadCount).Select(_ => new Thread(PlaySeeds)).ToList();
        threads.ForEach(thread => thread.Start());
        threads.ForEach(thread => thread.Join());

        int passedCount = lastSeed - firstSeed + 1 - failedSeeds.Count;
        Console.WriteLine(
            $"\n{reach}\n\n{passedCount} seeds passed, {failedSeeds.Count} failed {string.Join(' ', failedSeeds)}"
        );
        return failedSeeds.Count == 0 ? 0 : 1;

        void PlaySeeds()
        {
            while (true)
            {
                int seed = Interlocked.Increment(ref lastTakenSeed);
                if (seed > lastSeed)
                    return;

                var run = new MonkeyRun(seed);
                string? failure = run.Play();
                File.WriteAllLines(Path.Combine(logFolder, $"{seed}.txt"), [.. run.Trail, failure ?? "Passed"]);
                lock (reach)
                {
                    reach.Add(run.Reach);
                    if (failure != null)
                    {
                        failedSeeds.Add(seed);
                        Console.WriteLine(Report(seed, run, failure));
                    }
                }
            }
        }
    }

    /// <summary>
    /// Presses buttons and keys at random, in the whole game. The seed decides which, so a failure can be repeated.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(5)]
    public void Random_play_causes_no_errors(int seed)
    {
        var run = new MonkeyRun(seed);

        string? failure = run.Play();

        Assert.True(failure == null, Report(seed, run, failure));
    }

    /// <summary>A newcomer has won only one fight, and owns hardly anything yet.</summary>
    [Fact]
    public void A_newcomer_can_return_to_town_from_every_part_of_the_game()
    {
        const int Seed = 3;
        var run = new MonkeyRun(Seed) { IsNewcomer = true };

        string? failure = run.VisitEveryPartOfTheGame();

        Assert.True(failure == null, Report(Seed, run, failure));
    }

    private static string Report(int seed, MonkeyRun run, string? failure) =>
        $"Seed {seed} fails. \"./monkey {seed}\" repeats it and writes all steps to build/monkey; the last ones were:\n"
        + $"{string.Join('\n', run.Trail.TakeLast(30))}\n{failure}\n";
}
