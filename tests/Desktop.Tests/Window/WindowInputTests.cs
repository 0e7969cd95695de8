using System.Diagnostics;

namespace Orvane.Desktop.Tests;

/// <summary>A real window that a real X server sends its events to.</summary>
[Collection("window")]
public sealed class WindowInputTests
{
    private const string Title = "input test";

    [VirtualScreenFact]
    public void Clicks_that_all_fall_into_one_frame_arrive_in_order_and_each_at_its_own_place()
    {
        using var game = new TestClient();
        using var window = new GameWindow(Title, (1280, 720));
        var screen = game.Make("""<ui><button name="left" at="left" size="400" /><button name="right" at="right" size="400" /></ui>""");
        List<string> clicks = [];
        foreach (var button in screen.FindAll<Button>())
        {
            button.Clicked.Add(new Callback(clicks, nameof(clicks.Add), button.Owner.Name));
            button.Details.Add(new Callback(clicks, nameof(clicks.Add), "details"));
        }

        window.Run(() => false);
        string[] orders = ["search", "--name", Title, .. Click(100, 1), .. Click(1100, 1), .. Click(1100, 3), .. Click(640, 1)];
        using (var mouse = Process.Start("xdotool", orders))
            mouse.WaitForExit();
        window.Run(() => clicks.Count < 3 && Time.Frame < 600);

        Assert.Equal(["left", "right", "details"], clicks);
    }

    private static string[] Click(int x, int button) =>
        ["mousemove", "--window", "%1", $"{x}", "360", "click", "--window", "0", $"{button}"];

    /// <summary>On a real desktop the test would take the developer's mouse away.</summary>
    private sealed class VirtualScreenFactAttribute : FactAttribute
    {
        public VirtualScreenFactAttribute()
        {
            if (Environment.GetEnvironmentVariable("XAUTHORITY")?.Contains("xvfb-run") != true)
                Skip = "It needs the virtual screen of ./test.";
        }
    }
}
