namespace Orvane.Scenarios;

public sealed class MonkeyScenarios
{
    /// <summary>
    /// Runs "./monkey FROM TO": plays these seeds in parallel, and reports the failures and what was reached.
    /// </summary>
    public static int Main(string[] arguments)
    {
        var (first, last, cores) = (int.Parse(arguments[0]), int.Parse(arguments[1]), int.Parse(arguments[2]));
        string folder = Directory.CreateDirectory(Path.Combine(Repository.Root, "build", "monkey")).FullName;
        var (reach, next, failed) = (new Reach(), first - 1, new SortedSet<int>());
        var threads = Enumerable.Range(0, cores).Select(_ => new Thread(Work)).ToList();
        threads.ForEach(thread => thread.Start());
        threads.ForEach(thread => thread.Join());
        Console.WriteLine(
            $"\n{reach}\n\n{last - first + 1 - failed.Count} seeds passed, {failed.Count} failed "
                + $"{string.Join(' ', failed)}"
        );
        return failed.Count == 0 ? 0 : 1;

        void Work()
        {
            for (int seed; (seed = Interlocked.Increment(ref next)) <= last; )
            {
                var run = new MonkeyRun(seed);
                string? failure = run.Play();
                File.WriteAllLines(Path.Combine(folder, $"{seed}.txt"), [.. run.Trail, failure ?? "Passed"]);
                lock (reach)
                {
                    reach.Add(run.Reach);
                    if (failure != null && failed.Add(seed))
                        Console.WriteLine(Report(seed, run, failure));
                }
            }
        }
    }

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(5)]
    public void Random_play_causes_no_errors(int seed)
    {
        var run = new MonkeyRun(seed);
        if (run.Play() is { } failure)
            Assert.Fail(Report(seed, run, failure));
    }

    [Fact]
    public void A_newcomer_can_return_to_town_from_every_part_of_the_game()
    {
        var run = new MonkeyRun(3);
        if (run.WalkEveryDoor() is { } failure)
            Assert.Fail(Report(3, run, failure));
    }

    private static string Report(int seed, MonkeyRun run, string failure) =>
        $"Seed {seed} fails. \"./monkey {seed}\" repeats it and writes all steps to build/monkey; the last ones were:\n"
        + $"{string.Join('\n', run.Trail.TakeLast(30))}\n{failure}\n";
}
