using System.Text;
using Raylib_cs;

namespace Orvane.Desktop;

/// <summary>
/// What the window system knows and Raylib does not. Raylib takes a touch screen for the mouse, and it only tells whether a button is
/// down, so it misses a click that begins and ends within one frame, as a tap on a touchpad may. Of letters and keys it keeps 16 a frame,
/// and a program that writes for the player sends more.
/// </summary>
internal class SystemInput : IDisposable
{
    /// <summary>Fingers and mouse buttons in the order they came, at pixels from the window's top left. The reader empties it.</summary>
    public List<InputEvent> Events { get; } = [];

    public static unsafe SystemInput OfWindow() =>
        OperatingSystem.IsWindows() ? new WindowsInput((nint)Raylib.GetWindowHandle())
        : OperatingSystem.IsLinux() && Environment.Is64BitProcess ? new X11Input()
        : new SystemInput();

    /// <summary>Once a frame, before Raylib empties the window's queue.</summary>
    public virtual void Collect()
    {
    }

    /// <summary>Once a frame, when Raylib has emptied the queue.</summary>
    public virtual void AfterPoll()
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

    public virtual void Dispose()
    {
    }

    protected void AddMouse(InputKind kind, Vector2 pixel) => Events.Add(new InputEvent(kind, pixel));

    // The systems count their touches from 0 or 1 upwards for ever, and finger 0 is the mouse.
    protected void AddFinger(InputKind kind, uint touch, Vector2 pixel) =>
        Events.Add(new InputEvent(kind, pixel, Finger: (int)(touch % int.MaxValue) + 1));
}
