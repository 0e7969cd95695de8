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
    public void A_file_that_fails_keeps_its_old_version_and_a_retry_loads_only_that_file(Mishap mishap)
    {
        var player = StartWithTwoUpdatedFiles();
        FailDownloadOf("one", mishap);
        player.WaitForMessageBox(CannotConnect);
        Assert.Equal("old", File.ReadAllText(Path.Combine(player.DataFolder, "one")));

        // The player agrees to retry. This downloads only the failed file.
        int downloadsBefore = DownloadCount;
        player.AnswerMessageBox(CannotConnect, Retry).WaitForScene(Login);
        Assert.Equal(downloadsBefore + 1, DownloadCount);
        scenario.Content.AssertInstalledIn(player.DataFolder);
    }

    [Fact]
    public void After_one_file_has_failed_the_game_still_downloads_the_others_before_it_asks_to_retry()
    {
        var player = StartWithTwoUpdatedFiles();
        FailDownloadOf("one", Mishap.Lost);
        FailDownloadOf("two", Mishap.Slow);
        player.WaitFor(() => mishapsByFile["one"].Count == 0);

        // The second file is still on its way.
        player.Wait(1.5f);
        Assert.Equal("old", File.ReadAllText(Path.Combine(player.DataFolder, "two")));
        player.Picture("download");

        // Meanwhile, Escape asks whether to quit. The player presses it again to go on.
        player.PressEscape();
        player.WaitForMessageBox(QuitGame).PressEscape();
        player.Wait(0.3f);
        Assert.False(player.Shows(Localization.Get(QuitGame)));
        Assert.False(player.Client.WantsToQuit);

        // When the second file has arrived, the game asks whether to retry the first one.
        player.AnswerMessageBox(CannotConnect, Retry).WaitForScene(Login);
    }

    [Fact]
    public void A_file_withdrawn_during_the_update_is_not_requested_again()
    {
        // The service deletes one of them just when the game requests it.
        var player = StartWithTwoUpdatedFiles();
        WithdrawWhenRequested("one");

        // The download fails, and the player agrees to retry.
        player.AnswerMessageBox(CannotConnect, Retry).WaitForScene(Login);

        // This counts only the other file, because the service doesn't count requests for missing files.
        Assert.Equal(1, DownloadCount);
        scenario.Content.AssertInstalledIn(player.DataFolder);
    }

    [Fact]
    public void A_corrupt_partial_download_is_replaced_with_the_right_content()
    {
        // An earlier download of the first file was interrupted, and what has arrived of it is wrong.
        var player = StartWithTwoUpdatedFiles();
        AddPartialDownloadOfFirstFile(player, content: new byte[5000]);

        // The game continues this file, which fails. After the player has agreed to retry, it begins from scratch.
        player.AnswerMessageBox(CannotConnect, Retry).WaitForScene(Login);

        const int RepeatedDownloads = 1;
        Assert.Equal(UpdatedFiles.Length + RepeatedDownloads, DownloadCount);
        scenario.Content.AssertInstalledIn(player.DataFolder);
    }

    /// <summary>
    /// The game remembers up to which version of the content it has all files. If the files belong to three versions,
    /// it may have only the first one or two when the player quits.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(3)]
    public void A_first_download_continues_after_the_player_has_quit_at_an_error(int versionCount)
    {
        scenario.Content.SpreadOverVersions(versionCount);
        var player = StartAndDownloadHalf();

        // The next file fails, and the player quits instead of retrying.
        scenario.Faults.Fail(FaultInjection.PatchFile, Fault.Refused);
        player.AnswerMessageBox(CannotConnect, "text_key_ui_quit");
        scenario.QuitGame(player);

        AssertNextStartDownloadsOnlyTheRest();
    }

    [Fact]
    public void A_first_download_continues_after_the_window_was_closed()
    {
        // All files belong to one version, so the version alone doesn't say which of them are missing.
        scenario.Content.SpreadOverVersions(versions: 1);
        var player = StartAndDownloadHalf();
        scenario.QuitGame(player);

        AssertNextStartDownloadsOnlyTheRest();
    }

    [Fact]
    public void A_first_download_continues_after_a_crash()
    {
        scenario.Content.SpreadOverVersions(versions: 1);
        var player = StartAndDownloadHalf();
        scenario.CrashGame(player);

        AssertNextStartDownloadsOnlyTheRest();
    }

    /// <summary>Lets the next download of a file fail.</summary>
    private void FailDownloadOf(string file, Mishap mishap) => mishapsByFile[file] = new([mishap]);

    /// <summary>Lets the service delete a file at the moment when the game requests it.</summary>
    private void WithdrawWhenRequested(string withdrawnFile) =>
        scenario.Lockstep.Fate = (_, file) =>
        {
            if (file == withdrawnFile && File.Exists(scenario.Content.PathOf(file)))
                scenario.Content.Withdraw(file);
            return Mishap.None;
        };

    private void AddPartialDownloadOfFirstFile(Player player, byte[] content)
    {
        // Each of the two updated files has raised the version of the content by one.
        int versionOfFirstFile = scenario.Content.Version - 1;
        AtomicFile.Write(Path.Combine(player.DataFolder, "Download", $"{versionOfFirstFile}-one.part"), content);
    }

    /// <summary>Starts a player who has all content, but old versions of two files.</summary>
    private Player StartWithTwoUpdatedFiles()
    {
        foreach (string file in UpdatedFiles)
            scenario.Content.Publish(file, "old"u8.ToArray());
        scenario.QuitGame(scenario.StartGame());

        byte[] newContent = Encoding.UTF8.GetBytes(string.Join(' ', Enumerable.Range(0, 9000)));
        foreach (string file in UpdatedFiles)
            scenario.Content.Publish(file, newContent);
        return scenario.StartGame();
    }

    /// <summary>Starts a player without any content, and waits until half of it is there.</summary>
    private Player StartAndDownloadHalf()
    {
        int fileCount = scenario.Content.Files.Count();
        var player = scenario.StartWithoutContent();
        player.WaitFor(() => DownloadCount > fileCount / 2, frames: 3000);
        return player;
    }

    private void AssertNextStartDownloadsOnlyTheRest()
    {
        string folder = scenario.DataFolderOf("first");
        int missingFileCount = scenario.Content.Files.Count(file => !File.Exists(Path.Combine(folder, file)));
        int downloadsBefore = DownloadCount;

        // The progress bar begins in the middle.
        var player = scenario.StartWithoutContent();
        player.WaitFor(() => player.Shows(Localization.Get(KQ_PatchUI.m_strDownloadPatch)));
        player.Step();
        Assert.InRange(int.Parse(player.TextOf("percent").TrimEnd('%')), 45, 60);

        player.WaitForScene(Login);
        Assert.Equal(missingFileCount, DownloadCount - downloadsBefore);
        scenario.Content.AssertInstalledIn(folder);
        Assert.Equal(scenario.Content.Version, KQ_ResMGR.a_iBundleVersion);
    }
}
