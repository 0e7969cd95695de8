namespace Orvane.Engine.Tests;

public sealed class LogTests
{
    [Fact]
    public void The_last_five_logs_are_kept_and_contain_no_secrets()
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
    public void Repeated_crashes_do_not_delete_the_log_of_the_first_crash()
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
    public void Alternating_errors_in_every_frame_do_not_fill_the_disk()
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
    public void A_growing_log_continues_in_a_new_file_and_the_oldest_one_is_deleted()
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
    public void An_unexpected_logged_error_fails_the_test()
    {
        using var game = new TestClient();
        Log.Error("Something broke");

        Assert.Contains("Something broke", Assert.Throws<TestFailure>(() => game.Step()).Message);
    }
}
