using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Orvane.Desktop.Tests;

/// <summary>A real input method makes Korean syllables of keys.</summary>
[Collection("window")]
public sealed class InputMethodTests : IDisposable
{
    private const string Title = "input method test", Choice = "XMODIFIERS";

    private readonly Process method;

    public InputMethodTests()
    {
        const int letters = 0;
        _ = setlocale(letters, "C.UTF-8");
        Environment.SetEnvironmentVariable(Choice, "@im=nabi");
        method = Process.Start("nabi");
    }

    public void Dispose()
    {
        Environment.SetEnvironmentVariable(Choice, null);
        method.Kill();
        method.WaitForExit();
        method.Dispose();
    }

    [NabiTheory]
    [InlineData("d y d r k a g k s middle", "용감한", "")]
    [InlineData("d y d r k a g k s Return", "용감한", "")]
    [InlineData("d y d r k a g k s BackSpace middle", "용감하", "")]
    [InlineData("g BackSpace a BackSpace BackSpace g k s space r m f exclam middle", "한 글!", "")]
    [InlineData("g k s bottom r m f middle", "한", "글")]
    [InlineData("g k s space shift+space g k s BackSpace middle", "한 gk", "")]
    public void The_syllable_under_way_is_part_of_the_text(string hands, string sent, string below)
    {
        using var game = new TestClient();
        Thread.Sleep(500);
        using var window = new GameWindow(Title, (1280, 720));
        var screen = game.Make("""
            <ui><input at="top" width="1200" /><input at="bottom" width="1200" /><button size="200" /></ui>
            """);
        var fields = screen.FindAll<TextField>().ToList();
        var line = fields[0].Owner.Add<Line>();
        var send = new Callback(line, nameof(Line.Send));
        fields[0].Submitted.Add(send);
        screen.FindAll<Button>().Single().Clicked.Add(send);

        window.Run(() => false);
        fields[0].Focus();
        window.Run(() => false);
        Order(["key", "shift+space"]);
        long begin = Time.Frame + 10;
        window.Run(() => Time.Frame < begin);
        Order([.. hands.Split(' ').SelectMany(Do)]);
        long end = Time.Frame + 600;
        window.Run(() => line.Sent == null && Time.Frame < end);

        Assert.Equal((sent, below), (line.Sent, fields[1].Text));
    }

    [DllImport("libc.so.6")]
    private static extern nint setlocale(int category, string name);

    private static string[] Do(string what) => what switch
    {
        "middle" => ["mousemove", "--window", "%1", "640", "360", "click", "--window", "0", "1"],
        "bottom" => ["mousemove", "--window", "%1", "640", "700", "click", "--window", "0", "1"],
        _ => ["key", "--delay", "4", what],
    };

    private static void Order(string[] orders)
    {
        using var hands = Process.Start("xdotool", ["search", "--name", Title, .. orders]);
        hands.WaitForExit();
    }

    private sealed class Line : Component
    {
        public string? Sent { get; private set; }

        public void Send() => Sent ??= Owner.Get<TextField>()!.Text;
    }

    private sealed class NabiTheoryAttribute : TheoryAttribute
    {
        public NabiTheoryAttribute()
        {
            if (Environment.GetEnvironmentVariable("XAUTHORITY")?.Contains("xvfb-run") != true)
                Skip = "It needs nabi on the virtual screen of ./test.";
        }
    }
}
