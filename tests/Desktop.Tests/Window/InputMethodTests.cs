using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Orvane.Desktop.Tests;

/// <summary>
/// Tests text input with a real input method, which combines keys into Korean syllables asynchronously.
/// </summary>
[Collection("window")]
public sealed class InputMethodTests : IDisposable
{
    private const string Title = "input method test",
        Choice = "XMODIFIERS";

    private readonly TestClient game = new();
    private readonly Line line = new();
    private GameWindow? window;
    private Process? method;

    [VirtualScreenFact]
    public void The_syllable_being_composed_is_part_of_the_text()
    {
        Open();
        Device.Current.Clipboard.Text = "!";
        foreach (
            var (hands, sent, below) in (IEnumerable<(string, string, string)>)
                [
                    ("d y d r k a g k s middle", "용감한", ""),
                    ("d y d r k a g k s Return", "용감한", ""),
                    ("d y d r k a g k s BackSpace middle", "용감하", ""),
                    ("g BackSpace a BackSpace BackSpace g k s space r m f exclam middle", "한 글!", ""),
                    ("g k s bottom r m f middle", "한", "글"),
                    ("g k s ctrl+v r m f shift+Left k middle", "한!ㅏ", ""),
                    ("g k s space shift+space g k s BackSpace middle", "한 gk", ""),
                ]
        )
        {
            Begin();
            Do(hands);
            Await(() => line.Sent != null);

            Assert.Equal((sent, below), (line.Sent, line.Below!.Text));
        }
    }

    [VirtualScreenFact]
    public void Keys_pressed_while_the_input_method_is_busy_keep_their_order()
    {
        Open();
        string[] keys =
        [
            .. Enumerable.Repeat((string[])["g", "k", "s", "r", "m", "f"], 20).SelectMany(static word => word),
        ];
        using var hands = Process.Start(
            "xdotool",
            ["search", "--name", Title, "key", "--delay", "9", .. keys, "Return"]
        );
        Await(() => line.Sent != null);

        Assert.Equal(string.Concat(Enumerable.Repeat("한글", 20)), line.Sent);
    }

    [VirtualScreenFact]
    public void Text_waits_for_a_slow_input_method_and_keeps_the_typed_letters_if_it_never_replies()
    {
        Open();
        Signal("STOP");
        Do("d y d r k a g k s middle");
        long late = Time.Frame + 15;
        Await(() => Time.Frame > late);
        Assert.Equal("", line.Field!.Text);
        Signal("CONT");
        Await(() => line.Sent != null);
        Assert.Equal("용감한", line.Sent);

        Begin();
        Signal("STOP");
        Do("d y d r k a g k s middle");
        Await(() => line.Sent != null);
        Assert.Equal("dydrkagks", line.Sent);
    }

    [VirtualScreenFact]
    public void An_input_method_that_starts_again_is_found_again()
    {
        Open();
        Do("d y d");
        Await(() => line.Field!.Text == "용");
        Signal("KILL");
        method!.WaitForExit();
        Do("x");
        Await(() => line.Field!.Text == "용x");

        Start();
        Do("d y d middle");
        Await(() => line.Sent != null);
        Assert.Equal("용x용", line.Sent);
    }

    public void Dispose()
    {
        window?.Dispose();
        game.Dispose();
        Environment.SetEnvironmentVariable(Choice, null);
        if (method?.HasExited == false)
        {
            method.Kill();
            method.WaitForExit();
        }

        method?.Dispose();

        // An input method that hung while the game looked for it leaves the process with another locale. xdotool cannot
        // read a window's name in that locale.
        const int letters = 0;
        _ = setlocale(letters, "C");
    }

    private static void Order(params string[] orders)
    {
        using var hands = Process.Start("xdotool", ["search", "--name", Title, .. orders]);
        hands.WaitForExit();
    }

    private static void Do(string hands) =>
        Order([
            .. hands
                .Split(' ')
                .SelectMany(static what =>
                    what switch
                    {
                        "middle" => ["mousemove", "--window", "%1", "640", "360", "click", "--window", "0", "1"],
                        "bottom" => ["mousemove", "--window", "%1", "640", "700", "click", "--window", "0", "1"],
                        _ => (string[])["key", "--delay", "4", what],
                    }
                ),
        ]);

    private void Open()
    {
        Environment.SetEnvironmentVariable(Choice, "@im=nabi");
        window = new GameWindow(Title, (1280, 720));
        var screen = game.Make(
            """
            <ui><input at="top" width="1200" /><input at="bottom" width="1200" /><button size="200" /></ui>
            """
        );
        var fields = screen.FindAll<TextField>().ToList();
        (line.Field, line.Below) = (fields[0], fields[1]);
        var send = new Callback(line, nameof(Line.Send));
        line.Field.Submitted.Add(send);
        screen.FindAll<Button>().Single().Clicked.Add(send);
        Begin();
        Start();
    }

    private void Begin()
    {
        (line.Sent, line.Field!.Text, line.Below!.Text) = (null, "", "");
        line.Field.Focus();
        window!.Run(static () => false);
    }

    /// <summary>
    /// Starts the input method and waits until it writes Korean. It writes English at first, and may lose a key while
    /// it starts.
    /// </summary>
    private void Start()
    {
        method = Process.Start("nabi");
        var field = line.Field!;
        string before = field.Text;
        for (bool writesKorean = false; !writesKorean; )
        {
            StrikeUntil("shift+space g", () => field.Text != before);
            writesKorean = field.Text.EndsWith('ㅎ');
            StrikeUntil("BackSpace", () => field.Text.Length <= before.Length);
        }

        field.Text = before;
    }

    private void StrikeUntil(string hands, Func<bool> isDone)
    {
        for (int tries = 0; !isDone(); tries++)
        {
            Assert.InRange(tries, 0, 20);
            Do(hands);
            long end = Time.Frame + 300;
            window!.Run(() => !isDone() && Time.Frame < end);
        }
    }

    private void Signal(string name)
    {
        using var signal = Process.Start("kill", [$"-{name}", $"{method!.Id}"]);
        signal.WaitForExit();
    }

    private void Await(Func<bool> isDone)
    {
        long end = Time.Frame + 6000;
        window!.Run(() => !isDone() && Time.Frame < end);
        Assert.True(isDone());
    }

    [DllImport("libc.so.6")]
    private static extern nint setlocale(int category, string name);

    private sealed class Line
    {
        public TextField? Field { get; set; }

        public TextField? Below { get; set; }

        public string? Sent { get; set; }

        public void Send() => Sent ??= Field!.Text;
    }

    private sealed class VirtualScreenFactAttribute : FactAttribute
    {
        public VirtualScreenFactAttribute()
        {
            if (Environment.GetEnvironmentVariable("XAUTHORITY")?.Contains("xvfb-run") != true)
            {
                Skip = "It needs the virtual screen of ./test.";
            }
            else if (
                !Environment
                    .GetEnvironmentVariable("PATH")!
                    .Split(':')
                    .Any(static path => File.Exists(Path.Combine(path, "nabi")))
            )
            {
                Skip = "It needs the input method nabi, which could not be installed.";
            }
        }
    }
}
