using System.Diagnostics;
using System.Runtime.InteropServices;
using static Orvane.Desktop.Tests.RealInput;

namespace Orvane.Desktop.Tests;

/// <summary>
/// Tests typing Korean with a real input method, nabi. It runs in a process of its own, and combines the letters of
/// several keys into syllables. The last syllable is not finished until another one begins.
/// </summary>
[Collection("window")]
public sealed class InputMethodTests : IDisposable
{
    private const string Title = "input method test";

    // The environment variable that says which input method the player uses.
    private const string InputMethodVariable = "XMODIFIERS";

    // The keys for some Korean words.
    private const string KeysOf용감한 = "d y d r k a g k s";
    private const string KeysOf용 = "d y d";
    private const string KeysOf한 = "g k s";
    private const string KeysOf글 = "r m f";

    private const string SwitchLanguage = "shift+space";

    private static readonly string[] ClickSendButton = Click(640, 360);
    private static readonly string[] ClickOtherField = Click(640, 700);

    private readonly TestClient game = new();
    private readonly Form form = new();
    private GameWindow? window;
    private Process? inputMethod;

    [InputMethodFact]
    public void The_unfinished_syllable_stays_in_the_text_whatever_the_player_does_next()
    {
        OpenForm();

        // The player sends the text with the mouse, or with Enter.
        Assert.Equal("용감한", WriteAndSend(Press(KeysOf용감한), ClickSendButton));
        Assert.Equal("용감한", WriteAndSend(Press(KeysOf용감한), Press("Return")));

        // They paste an exclamation mark after a syllable. Then they select the next syllable, and replace it by the
        // vowel "ㅏ", which is on the key K.
        Device.Current.Clipboard.Text = "!";
        string keys = $"{KeysOf한} ctrl+v {KeysOf글} shift+Left k";
        Assert.Equal("한!ㅏ", WriteAndSend(Press(keys), ClickSendButton));

        // They go on in another field.
        Assert.Equal("한", WriteAndSend(Press(KeysOf한), ClickOtherField, Press(KeysOf글), ClickSendButton));
        Assert.Equal("글", form.OtherField.Text);

        // They do the same with the keyboard.
        Assert.Equal("한", WriteAndSend(Press($"{KeysOf한} Tab {KeysOf글}"), ClickSendButton));
        Assert.Equal("글", form.OtherField.Text);
    }

    [InputMethodFact]
    public void Backspace_removes_only_the_last_letter_of_an_unfinished_syllable()
    {
        OpenForm();
        Assert.Equal("용감하", WriteAndSend(Press(KeysOf용감한), Press("BackSpace"), ClickSendButton));

        // Delete two syllables that have only one letter. Another Backspace finds an empty field, and must not disturb
        // the text after it.
        string deletedText = "g BackSpace a BackSpace BackSpace";
        string keys = $"{deletedText} {KeysOf한} space {KeysOf글} exclam";
        Assert.Equal("한 글!", WriteAndSend(Press(keys), ClickSendButton));

        // In English, the same keys write "gks". Backspace removes the last letter.
        keys = $"{KeysOf한} space {SwitchLanguage} {KeysOf한} BackSpace";
        Assert.Equal("한 gk", WriteAndSend(Press(keys), ClickSendButton));

        // Go back to Korean.
        keys = $"{SwitchLanguage} {KeysOf한} BackSpace";
        Assert.Equal("하", WriteAndSend(Press(keys), ClickSendButton));
    }

    [InputMethodFact]
    public void Keys_keep_their_order_while_the_input_method_is_busy()
    {
        const int Repetitions = 20;
        OpenForm();

        // One key every 9 ms is faster than the input method.
        string keys = string.Join(' ', Enumerable.Repeat($"{KeysOf한} {KeysOf글}", Repetitions));
        using var typing = BeginToSend(Title, ["key", "--delay", "9", .. keys.Split(' '), "Return"]);
        RunUntil(() => form.SentText != null);

        Assert.Equal(string.Concat(Enumerable.Repeat("한글", Repetitions)), form.SentText);
    }

    [InputMethodFact]
    public void The_game_waits_for_a_slow_input_method_but_not_forever()
    {
        OpenForm();

        // While the input method hangs, nothing is written yet.
        PauseInputMethod();
        Send(Title, Press(KeysOf용감한), ClickSendButton);
        RunFrames(15);
        Assert.Equal("", form.Field.Text);

        // It continues after a short time, so the text is sent in Korean.
        ContinueInputMethod();
        RunUntil(() => form.SentText != null);
        Assert.Equal("용감한", form.SentText);

        // Now it never continues. After three seconds, the game gives up and writes the letters that are printed on the
        // keys.
        PauseInputMethod();
        Assert.Equal("dydrkagks", WriteAndSend(Press(KeysOf용감한), ClickSendButton));
    }

    [InputMethodFact]
    public void The_game_finds_an_input_method_again_after_it_has_crashed()
    {
        OpenForm();
        Send(Title, Press(KeysOf용));
        RunUntil(() => form.Field.Text == "용");

        // The input method crashes. Without it, the keys write Latin letters.
        SendSignal("KILL");
        inputMethod!.WaitForExit();
        Send(Title, Press("x"));
        RunUntil(() => form.Field.Text == "용x");

        // The player starts it again, and goes on in Korean.
        StartInputMethod();
        Send(Title, Press(KeysOf용), ClickSendButton);
        RunUntil(() => form.SentText != null);
        Assert.Equal("용x용", form.SentText);
    }

    public void Dispose()
    {
        window?.Dispose();
        game.Dispose();
        Environment.SetEnvironmentVariable(InputMethodVariable, null);
        if (inputMethod?.HasExited == false)
        {
            inputMethod.Kill();
            inputMethod.WaitForExit();
        }

        inputMethod?.Dispose();

        // If the input method hung while the game looked for it, the process now has another locale. xdotool could not
        // read the name of a window in that locale.
        const int LetterCategory = 0;
        _ = setlocale(LetterCategory, "C");
    }

    /// <summary>Opens a window with two text fields and a button that sends the first text.</summary>
    private void OpenForm()
    {
        Environment.SetEnvironmentVariable(InputMethodVariable, "@im=nabi");
        window = new GameWindow(Title, (1280, 720));
        var screen = game.CreateFromLayout(
            """
            <ui>
              <input name="field" at="top" width="1200" />
              <input name="other" at="bottom" width="1200" />
              <button size="200" />
            </ui>
            """
        );
        form.Field = screen.FindDescendant("field")!.Get<TextField>()!;
        form.OtherField = screen.FindDescendant("other")!.Get<TextField>()!;
        var send = new Callback(form, nameof(Form.Send));
        form.Field.Submitted.Add(send);
        screen.Find<Button>()!.Clicked.Add(send);
        EmptyForm();
        StartInputMethod();
    }

    private void EmptyForm()
    {
        form.SentText = null;
        form.Field.Text = "";
        form.OtherField.Text = "";
        form.Field.Focus();
        RunFrames(1);
    }

    /// <summary>Empties the form, lets the player write into it, and returns the text that is sent.</summary>
    private string WriteAndSend(params string[][] actions)
    {
        EmptyForm();
        Send(Title, actions);
        RunUntil(() => form.SentText != null);
        return form.SentText!;
    }

    /// <summary>
    /// Starts the input method and waits until it writes Korean. At first, it writes English, and it can lose a key
    /// while it starts. So this tries again until a key has written a Korean letter.
    /// </summary>
    private void StartInputMethod()
    {
        inputMethod = Process.Start("nabi");
        // It usually needs less than a second. Trying again after a lost key would take five.
        RunFrames(60);
        var field = form.Field;
        string textBefore = field.Text;
        bool isKorean = false;
        while (!isKorean)
        {
            PressUntil($"{SwitchLanguage} g", () => field.Text != textBefore);
            isKorean = field.Text.EndsWith('ㅎ');
            PressUntil("BackSpace", () => field.Text.Length <= textBefore.Length);
        }

        field.Text = textBefore;
    }

    private void PressUntil(string keys, Func<bool> condition)
    {
        const int MaxTries = 20;
        for (int tries = 0; !condition(); tries++)
        {
            Assert.InRange(tries, 0, MaxTries);
            Send(Title, Press(keys));
            int frames = 0;
            window!.Run(() => !condition() && ++frames < 300);
        }
    }

    private void PauseInputMethod() => SendSignal("STOP");

    private void ContinueInputMethod() => SendSignal("CONT");

    /// <summary>Sends a signal to the input method: STOP pauses it, CONT continues it, and KILL ends it.</summary>
    private void SendSignal(string name)
    {
        using var kill = Process.Start("kill", [$"-{name}", $"{inputMethod!.Id}"]);
        kill.WaitForExit();
    }

    private void RunFrames(int count)
    {
        int frames = 0;
        window!.Run(() => ++frames < count);
    }

    private void RunUntil(Func<bool> condition)
    {
        const int MaxFrames = 6000;
        int frames = 0;
        window!.Run(() => !condition() && ++frames < MaxFrames);
        Assert.True(condition());
    }

    [DllImport("libc.so.6")]
    private static extern nint setlocale(int category, string name);

    private sealed class Form
    {
        public TextField Field { get; set; } = null!;

        public TextField OtherField { get; set; } = null!;

        /// <summary>The text that the player has sent, or null.</summary>
        public string? SentText { get; set; }

        public void Send() => SentText ??= Field.Text;
    }

    /// <summary>A test that opens a window and needs nabi.</summary>
    private sealed class InputMethodFactAttribute : FactAttribute
    {
        public InputMethodFactAttribute()
        {
            string[] programFolders = Environment.GetEnvironmentVariable("PATH")!.Split(':');
            bool isInstalled = programFolders.Any(folder => File.Exists(Path.Combine(folder, "nabi")));
            Skip = new VirtualScreenFactAttribute().Skip;
            if (!isInstalled)
                Skip ??= "It needs the input method nabi, which could not be installed.";
        }
    }
}
