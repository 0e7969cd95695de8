using System.Text;
using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>Tests updates whose download is interrupted.</summary>
public sealed class InterruptedDownloadTests : IDisposable
{
    private const string CannotConnect = "text_key_error_connect";
    private const string QuitGame = "text_key_ui_quit_game";
    private const string Retry = "text_key_ui_popup_retry";
    private const string Login = KQ_ResMGR.LoginScene;

    private static readonly string[] UpdatedFiles = ["one", "two"];

    private readonly Scenario scenario = new(ownContent: true);
    private readonly Dictionary<string, Queue<Mishap>> mishapsByFile = [];

    public InterruptedDownloadTests() =>
        scenario.Lockstep.Fate = (_, file) =>
            mishapsByFile.GetValueOrDefault(file, []).TryDequeue(out var mishap) ? mishap : Mishap.None;

    /// <summary>Number of files that the game has requested so far, including repeated requests.</summary>
    private int DownloadCount => scenario.Faults.CountOf(FaultInjection.PatchFile);

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData(Mishap.Lost)]
    [InlineData(Mishap.Cut)]
    [InlineData(Mishap.Stalled)]
    public void A_failed_file_download_is_retried_once_without_asking(Mishap mishap)
    {
        var player = StartWithTwoUpdatedFiles();
        FailDownloadsOf("one", mishap);

        player.RunTo(Login);

        // Only the failed file has been downloaded again.
        int repeatedDownloads = DownloadCount - UpdatedFiles.Length;
        Assert.Equal(1, repeatedDownloads);
        scenario.Content.AssertInstalledIn(player.DataFolder);
    }

    [Theory]
    [InlineData(Mishap.Lost)]
    [InlineData(Mishap.Cut)]
    [InlineData(Mishap.Stalled)]
    public void A_file_that_fails_twice_keeps_its_old_version_and_a_retry_loads_only_that_file(Mishap mishap)
    {
        var player = StartWithTwoUpdatedFiles();
        FailDownloadsOf("one", mishap, mishap);
        player.WaitForBox(CannotConnect);
        Assert.Equal("old", File.ReadAllText(Path.Combine(player.DataFolder, "one")));
        int downloadsBefore = DownloadCount;

        player.Answer(CannotConnect, Retry).RunTo(Login);

        // The retry has downloaded only the failed file.
        Assert.Equal(downloadsBefore + 1, DownloadCount);
        scenario.Content.AssertInstalledIn(player.DataFolder);
    }

    [Fact]
    public void The_download_continues_after_one_file_fails_and_Escape_asks_whether_to_quit()
    {
        var player = StartWithTwoUpdatedFiles();
        FailDownloadsOf("one", Mishap.Lost, Mishap.Lost);
        FailDownloadsOf("two", Mishap.Slow);

        // Both attempts to download the first file have failed.
        player.WaitFor(() => mishapsByFile["one"].Count == 0);

        // The second file is still on its way.
        player.Wait(1.5f);
        Assert.Equal("two", player.TextOf("file"));
        player.Picture("download");

        // Escape asks whether to quit, and another Escape closes this question.
        player.Back();
        player.WaitForBox(QuitGame).Back();
        player.Wait(0.3f);
        Assert.False(player.Shows(Localization.Get(QuitGame)));
        Assert.False(player.Client.WantsToQuit);

        // Now the download has ended, and the game asks whether to retry the first file.
        player.Answer(CannotConnect, Retry).RunTo(Login);
    }

    [Fact]
    public void A_file_withdrawn_during_the_update_is_not_requested_again()
    {
        // The service removes the file when the game requests it.
        var player = StartWithTwoUpdatedFiles();
        scenario.Lockstep.Fate = (_, file) =>
        {
            if (file == "one" && File.Exists(scenario.Content.PathOf(file)))
                scenario.Content.Withdraw(file);
            return Mishap.None;
        };

        player.Answer(CannotConnect, Retry).RunTo(Login);

        // This counts only the other file, because the service doesn't count requests for missing files.
        Assert.Equal(1, DownloadCount);
        scenario.Content.AssertInstalledIn(player.DataFolder);
    }

    [Fact]
    public void A_corrupt_partial_download_is_replaced_with_the_right_content()
    {
        var player = StartWithTwoUpdatedFiles();

        // An earlier download has left the beginning of the first file, but its content is wrong. Each updated file has
        // raised the version by one.
        int versionOfFirstFile = scenario.Content.Version - 1;
        string partialDownload = Path.Combine(player.DataFolder, "Download", $"{versionOfFirstFile}-one.part");
        AtomicFile.Write(partialDownload, new byte[5000]);

        player.RunTo(Login);

        // The game has first continued this file, and has then downloaded it again from the beginning.
        int repeatedDownloads = DownloadCount - UpdatedFiles.Length;
        Assert.Equal(1, repeatedDownloads);
        scenario.Content.AssertInstalledIn(player.DataFolder);
    }

    /// <summary>
    /// The game saves up to which version of the content it has all files. With three versions, it may have only the
    /// first one or two when the player quits.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(3)]
    public void A_first_download_continues_after_the_player_has_quit_at_an_error(int versionCount)
    {
        scenario.Content.Age(versionCount);
        var player = StartAndDownloadHalf();

        // The next file fails, and the player quits instead of retrying.
        scenario.Faults.Fail(FaultInjection.PatchFile, Fault.Refused);
        player.Answer(CannotConnect, "text_key_ui_quit");
        scenario.Quit(player);

        AssertNextStartDownloadsOnlyTheRest();
    }

    [Fact]
    public void A_first_download_continues_after_the_window_was_closed()
    {
        // All files belong to the same version of the content.
        scenario.Content.Age(versions: 1);
        var player = StartAndDownloadHalf();
        scenario.Quit(player);

        AssertNextStartDownloadsOnlyTheRest();
    }

    [Fact]
    public void A_first_download_continues_after_a_crash()
    {
        // All files belong to the same version of the content.
        scenario.Content.Age(versions: 1);
        var player = StartAndDownloadHalf();
        scenario.Kill(player);

        AssertNextStartDownloadsOnlyTheRest();
    }

    /// <summary>Lets the next downloads of a file fail, one after another.</summary>
    private void FailDownloadsOf(string file, params Mishap[] mishaps) => mishapsByFile[file] = new(mishaps);

    /// <summary>Starts a player who has all content, but old versions of two files.</summary>
    private Player StartWithTwoUpdatedFiles()
    {
        foreach (string file in UpdatedFiles)
            scenario.Content.Publish(file, "old"u8.ToArray());
        scenario.Quit(scenario.Start());

        byte[] newContent = Encoding.UTF8.GetBytes(string.Join(' ', Enumerable.Range(0, 9000)));
        foreach (string file in UpdatedFiles)
            scenario.Content.Publish(file, newContent);
        return scenario.Start();
    }

    /// <summary>Starts a player without any content, and waits until half of it is there.</summary>
    private Player StartAndDownloadHalf()
    {
        int fileCount = scenario.Content.Files.Count();
        var player = scenario.StartFirstDay();
        player.WaitFor(() => DownloadCount > fileCount / 2, frames: 3000);
        return player;
    }

    private void AssertNextStartDownloadsOnlyTheRest()
    {
        string folder = scenario.DataFolderOf("first");
        int missingFileCount = scenario.Content.Files.Count(file => !File.Exists(Path.Combine(folder, file)));
        int downloadsBefore = DownloadCount;

        // The progress bar begins in the middle.
        var player = scenario.StartFirstDay();
        player.WaitFor(() => player.Shows(Localization.Get(KQ_PatchUI.m_strDownloadPatch)));
        player.Step();
        Assert.InRange(int.Parse(player.TextOf("percent").TrimEnd('%')), 45, 60);

        player.RunTo(Login);
        Assert.Equal(missingFileCount, DownloadCount - downloadsBefore);
        scenario.Content.AssertInstalledIn(folder);
        Assert.Equal(scenario.Content.Version, KQ_ResMGR.a_iBundleVersion);
    }
}
