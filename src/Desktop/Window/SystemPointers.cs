using Raylib_cs;

namespace Orvane.Desktop;

/// <summary>
/// What the window system knows of pointers and Raylib does not. Raylib takes a touch screen for the mouse, and it only tells
/// whether a button is down, so it misses a click that begins and ends within one frame, as a tap on a touchpad may.
/// </summary>
internal class SystemPointers : IDisposable
{
    /// <summary>Fingers and mouse buttons in the order they came, at pixels from the window's top left. The reader empties it.</summary>
    public List<InputEvent> Events { get; } = [];

    public static unsafe SystemPointers OfWindow() =>
        OperatingSystem.IsWindows() ? new WindowsPointers((nint)Raylib.GetWindowHandle())
        : OperatingSystem.IsLinux() && Environment.Is64BitProcess ? new X11Pointers()
        : new SystemPointers();

    /// <summary>Once a frame, before Raylib empties the window's queue.</summary>
    public virtual void Collect()
    {
    }

    public virtual void Dispose()
    {
    }

    protected void AddMouse(InputKind kind, Vector2 pixel) => Events.Add(new InputEvent(kind, pixel));

    // The systems count their touches from 0 or 1 upwards for ever, and finger 0 is the mouse.
    protected void AddFinger(InputKind kind, uint touch, Vector2 pixel) =>
        Events.Add(new InputEvent(kind, pixel, Finger: (int)(touch % int.MaxValue) + 1));
}
