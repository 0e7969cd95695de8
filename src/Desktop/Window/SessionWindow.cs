using System.Runtime.InteropServices;

namespace Orvane.Desktop;

/// <summary>
/// Windows tells a desktop's program of the session's end through its windows, and ends it once they have answered.
/// This one is never seen and has a thread of its own, which may wait with its answer while the game's goes on.
/// </summary>
internal sealed unsafe class SessionWindow : IDisposable
{
    private const string Controls = "comctl32.dll",
        User = "user32.dll";
    private const uint CloseMessage = 0x10,
        EndSession = 0x16;

    private static readonly delegate* unmanaged<nint, uint, nuint, nint, nuint, nint, nint> Procedure = &Receive;

    private readonly Action onEnd;
    private nint window;

    public SessionWindow(Action onEnd)
    {
        this.onEnd = onEnd;
        new Thread(Serve) { IsBackground = true, Name = "Session" }.Start();
    }

    public void Dispose() => _ = PostMessageW(Volatile.Read(ref window), CloseMessage, 0, 0);

    [UnmanagedCallersOnly]
    private static nint Receive(nint window, uint message, nuint word, nint place, nuint subclass, nint self)
    {
        // The word is 0 when the player has thought better of it.
        if (message == EndSession && word != 0)
            ((SessionWindow)GCHandle.FromIntPtr(self).Target!).onEnd();
        return DefSubclassProc(window, message, word, place);
    }

    private void Serve()
    {
        var self = GCHandle.Alloc(this);
        nint opened = CreateWindowExW(0, "Static", "", 0, 0, 0, 0, 0, 0, 0, 0, 0);
        _ = SetWindowSubclass(opened, (nint)Procedure, 0, GCHandle.ToIntPtr(self));
        Volatile.Write(ref window, opened);

        // It fails once the window has been closed.
        byte* message = stackalloc byte[64];
        while (GetMessageW(message, opened, 0, 0) > 0)
            _ = DispatchMessageW(message);
        self.Free();
    }

    [DllImport(User, CharSet = CharSet.Unicode)]
    private static extern nint CreateWindowExW(
        uint extended,
        string kind,
        string title,
        uint style,
        int x,
        int y,
        int width,
        int height,
        nint parent,
        nint menu,
        nint module,
        nint with
    );

    [DllImport(User)]
    private static extern int GetMessageW(byte* message, nint window, uint first, uint last);

    [DllImport(User)]
    private static extern nint DispatchMessageW(byte* message);

    [DllImport(User)]
    private static extern int PostMessageW(nint window, uint message, nuint word, nint place);

    [DllImport(Controls)]
    private static extern int SetWindowSubclass(nint window, nint procedure, nuint subclass, nint with);

    [DllImport(Controls)]
    private static extern nint DefSubclassProc(nint window, uint message, nuint word, nint place);
}
