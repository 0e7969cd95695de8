using System.Runtime.InteropServices;

namespace Orvane.Desktop;

/// <summary>
/// Notices on Windows that the player signs out or shuts the computer down. Windows only tells this to windows, and
/// ends the process as soon as they have replied. So this invisible window has its own thread, which can delay the
/// reply while the game closes.
/// </summary>
internal sealed unsafe class SessionWindow : IDisposable
{
    private const string CommonControls = "comctl32.dll";
    private const string User = "user32.dll";

    /// <summary>Windows' number for the message WM_CLOSE.</summary>
    private const uint CloseMessage = 0x10;

    /// <summary>Windows' number for the message WM_ENDSESSION.</summary>
    private const uint EndSessionMessage = 0x16;

    private static readonly delegate* unmanaged<nint, uint, nuint, nint, nuint, nint, nint> MessageHandler =
        &HandleMessage;

    private readonly Action onSessionEnd;
    private nint window;

    /// <param name="onSessionEnd">Called on another thread. The process ends when it returns.</param>
    public SessionWindow(Action onSessionEnd)
    {
        this.onSessionEnd = onSessionEnd;
        new Thread(RunWindow) { IsBackground = true, Name = "Session" }.Start();
    }

    public void Dispose() => _ = PostMessageW(Volatile.Read(ref window), CloseMessage, 0, 0);

    /// <summary>Windows calls this for each message to the window.</summary>
    [UnmanagedCallersOnly]
    private static nint HandleMessage(
        nint window,
        uint message,
        nuint wordParameter,
        nint longParameter,
        nuint subclass,
        nint handle
    )
    {
        // The parameter is 0 if the session continues after all, for example because the player cancelled the shutdown.
        if (message == EndSessionMessage && wordParameter != 0)
            ((SessionWindow)GCHandle.FromIntPtr(handle).Target!).onSessionEnd();
        return DefSubclassProc(window, message, wordParameter, longParameter);
    }

    /// <summary>Opens the window and handles its messages until it is closed.</summary>
    private void RunWindow()
    {
        var handle = GCHandle.Alloc(this);
        nint newWindow = CreateWindowExW(0, "Static", "", 0, 0, 0, 0, 0, 0, 0, 0, 0);
        _ = SetWindowSubclass(newWindow, (nint)MessageHandler, 0, GCHandle.ToIntPtr(handle));
        Volatile.Write(ref window, newWindow);

        // GetMessage returns an error once the window is closed.
        byte* message = stackalloc byte[64];
        while (GetMessageW(message, newWindow, 0, 0) > 0)
            _ = DispatchMessageW(message);
        handle.Free();
    }

    [DllImport(User, CharSet = CharSet.Unicode)]
    private static extern nint CreateWindowExW(
        uint extendedStyle,
        string className,
        string title,
        uint style,
        int x,
        int y,
        int width,
        int height,
        nint parent,
        nint menu,
        nint module,
        nint parameter
    );

    [DllImport(User)]
    private static extern int GetMessageW(byte* message, nint window, uint firstMessage, uint lastMessage);

    [DllImport(User)]
    private static extern nint DispatchMessageW(byte* message);

    [DllImport(User)]
    private static extern int PostMessageW(nint window, uint message, nuint wordParameter, nint longParameter);

    [DllImport(CommonControls)]
    private static extern int SetWindowSubclass(nint window, nint messageHandler, nuint subclass, nint parameter);

    [DllImport(CommonControls)]
    private static extern nint DefSubclassProc(nint window, uint message, nuint wordParameter, nint longParameter);
}
