namespace Orvane.Engine.Tests;

/// <summary>
/// Tests the log files: "run.log" is the newest one, "run-1.log" belongs to the run before it, and so on.
/// </summary>
public sealed class LogTests : IDisposable
{
    private const int KeptFiles = 5;

    private readonly TempFolder folder = new();

    private string NewestFile => PathOf("run.log");

    public void Dispose() => folder.Dispose();

    [Fact]
    public void The_logs_of_the_last_five_runs_are_kept()
    {
        for (int run = 1; run <= 7; run++)
            RunAndLog($"Run {run}");

        Assert.Equal(KeptFiles, Directory.GetFiles(folder.Path).Length);
        // The last run was the seventh, and the oldest log is from the third, four runs earlier.
        Assert.Contains("Run 7", File.ReadAllText(NewestFile));
        Assert.Contains("Run 3", File.ReadAllText(PathOf("run-4.log")));
    }

    [Fact]
    public void A_log_begins_with_the_program_and_the_date_and_each_line_with_the_time()
    {
        RunAndLog("The bag is full");

        string[] lines = File.ReadAllLines(NewestFile);
        Assert.Matches(@"^Tests, \d{4}-\d\d-\d\d \d\d:\d\d:\d\d [+-]\d\d:\d\d$", lines[0]);
        Assert.Matches(@"^\d\d:\d\d:\d\d\.\d{3} Warning The bag is full$", lines[1]);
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

        Assert.EndsWith("*** asked for ?id=***", File.ReadAllLines(NewestFile)[1]);
    }

    [Fact]
    public void Errors_that_come_back_in_every_frame_do_not_fill_the_disk()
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

        // Each error is written three times, below the line with the date.
        Assert.Equal(1 + 3 + 3, File.ReadAllLines(NewestFile).Length);
    }

    [Fact]
    public void A_log_that_grows_too_large_continues_in_a_new_file_and_the_oldest_file_is_deleted()
    {
        // 40 million bytes, in lines that all differ.
        using (var client = new Client())
        {
            client.Log.OpenFile(folder.Path, "Tests");
            for (int line = 0; line < 40_000; line++)
                Log.Warning($"{line} {new string('x', 1000)}");
        }

        var files = new DirectoryInfo(folder.Path).GetFiles();
        // Only the last five files are kept.
        Assert.Equal(KeptFiles, files.Length);
        // The limit is 5 million bytes, which the last line may exceed a little.
        Assert.All(files, file => Assert.InRange(file.Length, 0, 5_010_000));
        Assert.Contains("39999 x", File.ReadLines(NewestFile).Last());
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
