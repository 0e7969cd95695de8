using System.Globalization;

namespace Orvane.Engine.Tests;

/// <summary>
/// Tests the log files: "run.log" is the newest one, "run-1.log" belongs to the run before it, and so on.
/// </summary>
public sealed class LogTests : IDisposable
{
    private readonly TempFolder folder = new();

    private string NewestFile => PathOf("run.log");

    public void Dispose() => folder.Dispose();

    [Fact]
    public void The_logs_of_the_last_five_runs_are_kept()
    {
        for (int run = 1; run <= 7; run++)
            RunAndLog($"Run {run}");

        Assert.Equal(5, Directory.GetFiles(folder.Path).Length);
        // The newest log is always "run.log", and "run-4.log" is from four runs earlier.
        Assert.Contains("Run 7", File.ReadAllText(PathOf("run.log")));
        Assert.Contains("Run 3", File.ReadAllText(PathOf("run-4.log")));
    }

    [Fact]
    public void A_log_begins_with_the_program_and_the_date_and_each_line_with_the_time()
    {
        RunAndLog("The bag is full");

        // For example: "Tests, 2030-12-31 23:59:59 +01:00" and "23:59:59.123 Warning The bag is full".
        string[] lines = File.ReadAllLines(NewestFile);
        Assert.True(HasFormat(lines[0], "'Tests, 'yyyy-MM-dd HH:mm:ss zzz"));
        Assert.True(HasFormat(lines[1], "HH:mm:ss.fff' Warning The bag is full'"));

        static bool HasFormat(string text, string format) =>
            DateTimeOffset.TryParseExact(text, format, CultureInfo.InvariantCulture, DateTimeStyles.None, out _);
    }

    [Fact]
    public void Logs_contain_no_secrets_not_even_as_part_of_a_web_address()
    {
        using (var client = new Client())
        {
            client.Log.OpenFile(folder.Path, "Tests");
            // From now on, this secret must not appear in the log.
            Log.Mask("who+am/i");
            // In an address, the plus and the slash of the secret are encoded.
            Log.Warning("who+am/i asked for ?id=who%2Bam%2Fi");
        }

        Assert.EndsWith("*** asked for ?id=***", File.ReadAllLines(NewestFile)[^1]);
    }

    /// <summary>Otherwise, an error that comes back in every frame would fill the disk.</summary>
    [Fact]
    public void The_same_error_is_written_only_three_times()
    {
        using (var client = new Client())
        {
            client.Log.OpenFile(folder.Path, "Tests");
            for (int frame = 0; frame < 500; frame++)
            {
                Log.Error("The first monster failed");
                Log.Error("The second monster failed");
            }
        }

        // The first line only contains the date.
        var errors = File.ReadAllLines(NewestFile).Skip(1);
        Assert.Equal(3, errors.Count(error => error.EndsWith("The first monster failed")));
        Assert.Equal(3, errors.Count(error => error.EndsWith("The second monster failed")));
        Assert.Equal(3 + 3, errors.Count());
    }

    [Fact]
    public void Even_a_very_long_log_takes_only_five_files_of_five_megabytes()
    {
        // Write 40 megabytes. The lines have numbers, because repeated lines would be left out.
        using (var client = new Client())
        {
            client.Log.OpenFile(folder.Path, "Tests");
            for (int line = 1; line <= 40_000; line++)
                Log.Warning($"{line} {new string('x', 1000)}");
        }

        var files = new DirectoryInfo(folder.Path).GetFiles();
        Assert.Equal(5, files.Length);
        // The last line of a file may exceed the limit a little.
        Assert.All(files, file => Assert.InRange(file.Length, 0, 5_010_000));

        // The end of the log is not lost.
        Assert.Contains("40000 x", File.ReadLines(NewestFile).Last());
    }

    [Fact]
    public void A_test_fails_if_the_game_logs_an_error_that_the_test_does_not_expect()
    {
        using var game = new TestClient();
        Log.Error("Something broke");

        var failure = Assert.Throws<TestFailure>(() => game.Step());

        Assert.Contains("Something broke", failure.Message);
    }

    private string PathOf(string file) => Path.Combine(folder.Path, file);

    /// <summary>Starts a client, logs a message, and closes it.</summary>
    private void RunAndLog(string message)
    {
        using var client = new Client();
        client.Log.OpenFile(folder.Path, "Tests");
        Log.Warning(message);
    }
}
