using System.Text;
using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>Tests updates whose download is interrupted.</summary>
public sealed class InterruptedDownloadTests : IDisposable
{
    private const string CannotConnect = "text_key_error_connect";
    private const string QuitGame = "text_key_ui_quit_game";
    private const string Retry = "text_key_ui_popup_retry";

    private readonly Scenario scenario = new(ownContent: true);
    private readonly Dictionary<string, Queue<Mishap>> mishaps = [];

    public InterruptedDownloadTests() =>
        scenario.Lockstep.Fate = (_, name) =>
            mishaps.GetValueOrDefault(name, []).TryDequeue(out var mishap) ? mishap : Mishap.None;

    private int Asked => scenario.Faults.CountOf(FaultInjection.PatchFile);

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData(Mishap.Lost)]
    [InlineData(Mishap.Cut)]
    [InlineData(Mishap.Stalled)]
    public void A_failed_file_download_is_retried_once_without_asking(Mishap mishap)
    {
        var player = StartWithNews();
        Plan("one", mishap);
        player.RunTo(KQ_ResMGR.LoginScene);

        Assert.Equal(3, Asked);
        scenario.Content.AssertInstalledIn(player.DataFolder);
    }

    [Theory]
    [InlineData(Mishap.Lost)]
    [InlineData(Mishap.Cut)]
    [InlineData(Mishap.Stalled)]
    public void A_file_that_fails_twice_keeps_its_old_version_and_a_retry_loads_only_that_file(Mishap mishap)
    {
        var player = StartWithNews();
        Plan("one", mishap, mishap);
        player.WaitForBox(CannotConnect);
        Assert.Equal("old", File.ReadAllText(Path.Combine(player.DataFolder, "one")));

        player.Answer(CannotConnect, Retry).RunTo(KQ_ResMGR.LoginScene);
        Assert.Equal(4, Asked);
        scenario.Content.AssertInstalledIn(player.DataFolder);
    }

    [Fact]
    public void The_download_continues_after_one_file_fails_and_Escape_asks_whether_to_quit()
    {
        var player = StartWithNews();
        Plan("one", Mishap.Lost, Mishap.Lost);
        Plan("two", Mishap.Slow);
        player.WaitFor(() => mishaps["one"].Count == 0);
        player.Wait(1.5f);
        Assert.Equal("two", player.TextOf("file"));
        player.Picture("download");
        player.Back();
        player.WaitForBox(QuitGame).Back();
        player.Wait(0.3f);
        Assert.False(player.Shows(Localization.Get(QuitGame)) || player.Client.WantsToQuit);

        player.Answer(CannotConnect, Retry).RunTo(KQ_ResMGR.LoginScene);
    }

    [Fact]
    public void A_file_withdrawn_during_the_update_is_not_requested_again()
    {
        var player = StartWithNews();
        scenario.Lockstep.Fate = (_, name) =>
        {
            if (name == "one" && File.Exists(scenario.Content.PathOf(name)))
                scenario.Content.Withdraw(name);
            return Mishap.None;
        };
        player.Answer(CannotConnect, Retry).RunTo(KQ_ResMGR.LoginScene);

        Assert.Equal(1, Asked);
        scenario.Content.AssertInstalledIn(player.DataFolder);
    }

    [Fact]
    public void A_corrupt_partial_download_is_replaced_with_the_right_content()
    {
        var player = StartWithNews();
        AtomicFile.Write(
            Path.Combine(player.DataFolder, "Download", $"{scenario.Content.Version - 1}-one.part"),
            new byte[5000]
        );
        player.RunTo(KQ_ResMGR.LoginScene);

        Assert.Equal(3, Asked);
        scenario.Content.AssertInstalledIn(player.DataFolder);
    }

    [Theory]
    [InlineData("Quit")]
    [InlineData("Quit", true)]
    [InlineData("the window's button")]
    [InlineData("a crash")]
    public void An_interrupted_first_download_resumes_at_the_next_start(string end, bool hasOldFiles = false)
    {
        scenario.Content.Age(hasOldFiles ? 3 : 1);
        int all = scenario.Content.Files.Count();
        var player = scenario.StartFirstDay();
        player.WaitFor(() => Asked > all / 2, 3000);
        string folder = player.DataFolder;
        if (end == "Quit")
        {
            scenario.Faults.Fail(FaultInjection.PatchFile, Fault.Refused);
            player.Answer(CannotConnect, "text_key_ui_quit");
        }

        if (end == "a crash")
            scenario.Kill(player);
        else
            scenario.Quit(player);
        int stored = scenario.Content.Files.Count(name => File.Exists(Path.Combine(folder, name)));
        int asked = Asked;

        player = scenario.StartFirstDay();
        player.WaitFor(() => player.Shows(Localization.Get(KQ_PatchUI.m_strDownloadPatch)));
        player.Step();
        Assert.InRange(int.Parse(player.TextOf("percent").TrimEnd('%')), 45, 60);
        player.RunTo(KQ_ResMGR.LoginScene);
        Assert.Equal(all - stored, Asked - asked);
        scenario.Content.AssertInstalledIn(folder);
        Assert.Equal(scenario.Content.Version, KQ_ResMGR.a_iBundleVersion);
    }

    private void Plan(string name, params Mishap[] what) => mishaps[name] = new(what);

    /// <summary>Starts a player who has all content except for the new versions of the files "one" and "two".</summary>
    private Player StartWithNews()
    {
        foreach (string name in (string[])["one", "two"])
            scenario.Content.Publish(name, "old"u8.ToArray());
        scenario.Quit(scenario.Start());
        foreach (string name in (string[])["one", "two"])
            scenario.Content.Publish(name, Encoding.UTF8.GetBytes(string.Join(' ', Enumerable.Range(0, 9000))));
        return scenario.Start();
    }
}
