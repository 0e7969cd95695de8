using System.Text;
using Raylib_cs;

namespace Orvane.Desktop;

/// <summary>
/// What the window system knows and Raylib does not. Raylib takes a touch screen for the mouse, and it only tells whether a button is
/// down, so it misses a click that begins and ends within one frame, as a tap on a touchpad may. It also keeps letters apart from keys, and
/// of each only 16, so what was struck in one frame is read piece by piece.
/// </summary>
internal class SystemInput : IDisposable
{
    private const int MostGroups = 4;

    /// <summary>
    /// Fingers, mouse buttons and what an input method writes, in the order they came, at pixels from the window's top left. The reader
    /// empties it.
    /// </summary>
    public List<InputEvent> Events { get; } = [];

    /// <summary>Whether Raylib must be asked again in this frame, since it has got no more than the next key.</summary>
    public virtual bool HoldsBack => false;

    /// <param name="readKeys">Called before a key where Raylib gets all of a frame at once.</param>
    public static unsafe SystemInput OfWindow(Action readKeys) =>
        OperatingSystem.IsWindows() ? new WindowsInput((nint)Raylib.GetWindowHandle(), readKeys)
        : OperatingSystem.IsLinux() && Environment.Is64BitProcess ? new X11Input()
        : new SystemInput();

    /// <summary>Each time before Raylib empties the window's queue.</summary>
    public virtual void Collect()
    {
    }

    /// <summary>After each frame. An input method is only there for a player who writes, and would keep his keys from the game.</summary>
    public virtual void HeedWriting(bool isWriting)
    {
    }

    public virtual void ReadLetters(InputFeed feed)
    {
        Span<char> letter = stackalloc char[2];
        for (int code; (code = Raylib.GetCharPressed()) != 0;)
        {
            if (Rune.TryCreate(code, out var rune))
                feed.Type(letter[..rune.EncodeToUtf16(letter)]);
        }
    }

    /// <summary>
    /// Tells what the keyboard has now on the keys of <see cref="KeyLetters.American"/>, with \0 for what is no letter. Whoever writes
    /// Greek or Russian has the letters for all else in another layout beside it.
    /// </summary>
    public void ReadKeyboard(Span<char> letters)
    {
        ReadLayout(letters, ReadGroup());
        for (int group = 0; group < MostGroups && !KeyLetters.HasAlphabet(letters); group++)
            ReadLayout(letters, group);
    }

    public virtual void Dispose()
    {
    }

    /// <summary>Which of several layouts is on, where the keyboard itself holds them.</summary>
    protected virtual int ReadGroup() => 0;

    protected virtual char LetterOn(byte scanCode, int group) => '\0';

    protected void AddMouse(InputKind kind, Vector2 pixel) => Events.Add(new InputEvent(kind, pixel));

    // The systems count their touches from 0 or 1 upwards for ever, and finger 0 is the mouse.
    protected void AddFinger(InputKind kind, uint touch, Vector2 pixel) =>
        Events.Add(new InputEvent(kind, pixel, Finger: (int)(touch % int.MaxValue) + 1));

    private void ReadLayout(Span<char> letters, int group)
    {
        // So the keys are numbered on every PC, in that order.
        ReadOnlySpan<byte> scanCodes =
        [
            30, 48, 46, 32, 18, 33, 34, 35, 23, 36, 37, 38, 50, 49, 24, 25, 16, 19, 31, 20, 22, 47, 17, 45, 21, 44,
            39, 40, 51, 52, 53, 26, 27, 43,
        ];
        for (int i = 0; i < letters.Length; i++)
            letters[i] = char.ToUpperInvariant(LetterOn(scanCodes[i], group));
    }
}
