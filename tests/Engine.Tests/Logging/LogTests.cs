namespace Orvane.Engine.Tests;

public sealed class LogTests
{
    [Fact]
    public void The_last_five_runs_are_kept_without_secrets()
    {
        using var folder = new TempFolder();
        for (int run = 1; run <= 7; run++)
        {
            using var client = new Client();
            client.Log.OpenFile(folder.Path, "Tests");
            Log.Mask("who+am/i");
            Log.Warning($"Run {run} of who+am/i asked for ?id=who%2Bam%2Fi");
        }

        Assert.Equal(5, Directory.GetFiles(folder.Path).Length);
        string[] lines = File.ReadAllLines(Path.Combine(folder.Path, "run.log"));
        Assert.Matches(@"^Tests, \d{4}-\d\d-\d\d \d\d:\d\d:\d\d [+-]\d\d:\d\d$", lines[0]);
        Assert.Matches(@"^\d\d:\d\d:\d\d\.\d{3} Warning Run 7 of \*{3} asked for \?id=\*{3}$", lines[1]);
        Assert.Contains("Run 3", File.ReadAllText(Path.Combine(folder.Path, "run-4.log")));
    }

    [Fact]
    public void Crash_after_crash_does_not_push_out_the_log_of_the_first()
    {
        using var folder = new TempFolder();
        for (int run = 1; run <= 9; run++)
        {
            var client = new Client();
            client.Log.OpenFile(folder.Path, "Tests", afterCrash: true);
            Log.Warning($"Run {run}");
            if (run is 1 or 9)
                client.Dispose();
            else
                File.Copy(Path.Combine(folder.Path, "run.log"), Path.Combine(folder.Path, "crashed"), overwrite: true);
            if (run is > 1 and < 9)
            {
                client.Dispose();
                File.Move(Path.Combine(folder.Path, "crashed"), Path.Combine(folder.Path, "run.log"), overwrite: true);
            }
        }

        Assert.Contains("Run 1", File.ReadAllText(Path.Combine(folder.Path, "run-1.log")));
        Assert.Contains("Run 2", File.ReadAllText(Path.Combine(folder.Path, "run.log")));
        Assert.Equal(2, Directory.GetFiles(folder.Path).Length);
    }

    [Fact]
    public void Failures_that_take_turns_in_every_frame_do_not_fill_the_disk()
    {
        using var folder = new TempFolder();
        using (var client = new Client())
        {
            client.Log.OpenFile(folder.Path, "Tests");
            for (int i = 0; i < 1000; i++)
                Log.Error($"The hook of monster {i % 2} failed");
        }

        Assert.Equal(7, File.ReadAllLines(Path.Combine(folder.Path, "run.log")).Length);
    }

    [Fact]
    public void A_log_that_grows_without_end_goes_on_in_a_new_file_and_the_oldest_is_given_up()
    {
        using var folder = new TempFolder();
        using (var client = new Client())
        {
            client.Log.OpenFile(folder.Path, "Tests");
            for (int i = 0; i < 40_000; i++)
                Log.Warning($"{i} {new string('x', 1000)}");
        }

        var files = new DirectoryInfo(folder.Path).GetFiles();
        Assert.Equal(5, files.Length);
        Assert.All(files, file => Assert.InRange(file.Length, 0, 5_010_000));
        Assert.Contains("39999 x", File.ReadLines(Path.Combine(folder.Path, "run.log")).Last());
    }

    [Fact]
    public void An_error_that_no_test_announced_fails_it()
    {
        using var game = new TestClient();
        Log.Error("Something broke");

        Assert.Contains("Something broke", Assert.Throws<TestFailure>(() => game.Step()).Message);
    }
}
