using System.Runtime.InteropServices;

namespace Orvane.Desktop;

/// <summary>
/// Raylib knows only whether a mouse button is down, so it misses a click that begins and ends within one frame, as a tap on a
/// touchpad may. Under X11 this finds such clicks in the window's event queue before Raylib empties it; elsewhere it finds none.
/// </summary>
internal sealed unsafe class ClickWatch
{
    private const int ButtonPress = 4;
    private const int ButtonOffset = 84;
    private const int EventSize = 192;
    private const int LeftButton = 1;
    private const int RightButton = 3;

    private readonly nint display;
    private readonly delegate* unmanaged<nint, byte*, delegate* unmanaged<nint, byte*, int*, int>, int*, int> searchQueue;

    public ClickWatch()
    {
        if (!OperatingSystem.IsLinux() || !Environment.Is64BitProcess
            || !NativeLibrary.TryLoad("libGL.so.1", out nint gl) || !NativeLibrary.TryLoad("libX11.so.6", out nint x11))
            return;
        display = ((delegate* unmanaged<nint>)NativeLibrary.GetExport(gl, "glXGetCurrentDisplay"))();
        searchQueue = (delegate* unmanaged<nint, byte*, delegate* unmanaged<nint, byte*, int*, int>, int*, int>)
            NativeLibrary.GetExport(x11, "XCheckIfEvent");
    }

    /// <summary>Which buttons go down among the events that are waiting.</summary>
    public (bool Left, bool Right) Peek()
    {
        int buttons = 0;
        byte* unused = stackalloc byte[EventSize];
        if (display != 0)
            searchQueue(display, unused, &Note, &buttons);
        return ((buttons & 1 << LeftButton) != 0, (buttons & 1 << RightButton) != 0);
    }

    // It never answers "found", so every event stays in the queue.
    [UnmanagedCallersOnly]
    private static int Note(nint display, byte* waiting, int* buttons)
    {
        if (*(int*)waiting == ButtonPress)
            *buttons |= 1 << *(int*)(waiting + ButtonOffset);
        return 0;
    }
}
