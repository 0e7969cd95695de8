using System.Runtime.InteropServices;

namespace Orvane.Desktop;

/// <summary>
/// Finds the mouse buttons in the window's own event queue, and gets fingers from the XInput extension. Keys that are too many for one
/// frame wait for the next, with all that has come after them.
/// </summary>
internal sealed unsafe class X11Input : SystemInput
{
    private const string X11 = "libX11.so.6", XInput = "libXi.so.6";
    private const int KeyPress = 2, MostKeys = 16;
    private const int ButtonPress = 4, ButtonRelease = 5, Expose = 12, GenericEvent = 35;
    private const int TouchBegin = 18, TouchUpdate = 19, TouchEnd = 20;
    private const int LeftButton = 1, RightButton = 3, AllMasterDevices = 1;

    private readonly nint windowDisplay = glXGetCurrentDisplay();

    // Touches need version 2.2 of the extension, and the window's own connection has settled on 2.0.
    private readonly nint touchDisplay = ConnectForTouches();

    private GCHandle self;
    private nuint window;
    private bool listens;

    // Of the window's queue: what Raylib gets in this frame, the keys among it, and the rest.
    private int passed, keys;
    private readonly Stack<CoreEvent> kept = [];

    public X11Input() => self = GCHandle.Alloc(this);

    public override void Collect()
    {
        CoreEvent next;
        if (windowDisplay != 0)
            DivideQueue();
        if (touchDisplay == 0 || window == 0)
            return;
        if (!listens)
            Listen();
        while (XPending(touchDisplay) > 0)
        {
            _ = XNextEvent(touchDisplay, &next);
            if (next.Type != GenericEvent || XGetEventData(touchDisplay, &next) == 0)
                continue;
            TakeTouch(*next.Data);
            XFreeEventData(touchDisplay, &next);
        }
    }

    public override void AfterPoll()
    {
        while (kept.TryPop(out var next))
            _ = XPutBackEvent(windowDisplay, &next);
    }

    public override void Dispose()
    {
        base.Dispose();
        self.Free();
        if (touchDisplay != 0)
            _ = XCloseDisplay(touchDisplay);
    }

    private static nint ConnectForTouches()
    {
        if (!NativeLibrary.TryLoad(XInput, out _) || XOpenDisplay(0) is not (not 0 and var display))
            return 0;
        int major = 2, minor = 2;
        if (XIQueryVersion(display, &major, &minor) == 0 && (major > 2 || minor >= 2))
            return display;
        _ = XCloseDisplay(display);
        return 0;
    }

    // It never answers "found", so every event stays in the queue.
    [UnmanagedCallersOnly]
    private static int Peek(nint display, CoreEvent* waiting, nint self)
    {
        var input = (X11Input)GCHandle.FromIntPtr(self).Target!;
        if (input.keys == MostKeys)
            return 0;
        input.passed++;
        input.TakeCore(*waiting);
        return 0;
    }

    // Each search begins at the head of the queue.
    [UnmanagedCallersOnly]
    private static int IsSurplus(nint display, CoreEvent* waiting, nint left) => --*(int*)left < 0 ? 1 : 0;

    private void DivideQueue()
    {
        CoreEvent next;
        (passed, keys) = (0, 0);
        _ = XCheckIfEvent(windowDisplay, &next, &Peek, GCHandle.ToIntPtr(self));
        for (int left = passed; keys == MostKeys && XCheckIfEvent(windowDisplay, &next, &IsSurplus, (nint)(&left)) != 0; left = passed)
            kept.Push(next);
    }

    private void TakeCore(in CoreEvent waiting)
    {
        var pixel = new Vector2(waiting.X, waiting.Y);
        switch (waiting.Type, waiting.Button)
        {
            // Raylib does not give the window's number away, but the first request to draw it does.
            case (Expose, _): window = waiting.Window; break;
            case (KeyPress, _): keys++; break;
            case (ButtonPress, LeftButton): AddMouse(InputKind.TouchDown, pixel); break;
            case (ButtonRelease, LeftButton): AddMouse(InputKind.TouchUp, pixel); break;
            case (ButtonPress, RightButton): AddMouse(InputKind.Details, pixel); break;
        }
    }

    private void TakeTouch(in DeviceEvent touch) => AddFinger(
        touch.Type switch { TouchBegin => InputKind.TouchDown, TouchEnd => InputKind.TouchUp, _ => InputKind.PointerMove },
        touch.Touch,
        new Vector2((float)touch.X, (float)touch.Y));

    // From now on the server no longer passes the first finger off as the mouse.
    private void Listen()
    {
        int wanted = 1 << TouchBegin | 1 << TouchUpdate | 1 << TouchEnd;
        var mask = new EventMask(AllMasterDevices, sizeof(int), (nint)(&wanted));
        _ = XISelectEvents(touchDisplay, window, &mask, 1);
        listens = true;
    }

    [DllImport("libGL.so.1")]
    private static extern nint glXGetCurrentDisplay();

    [DllImport(X11)]
    private static extern nint XOpenDisplay(nint name);

    [DllImport(X11)]
    private static extern int XCloseDisplay(nint display);

    [DllImport(X11)]
    private static extern int XCheckIfEvent(nint display, CoreEvent* found, delegate* unmanaged<nint, CoreEvent*, nint, int> fits,
        nint with);

    [DllImport(X11)]
    private static extern int XPutBackEvent(nint display, CoreEvent* next);

    [DllImport(X11)]
    private static extern int XPending(nint display);

    [DllImport(X11)]
    private static extern int XNextEvent(nint display, CoreEvent* next);

    [DllImport(X11)]
    private static extern int XGetEventData(nint display, CoreEvent* cookie);

    [DllImport(X11)]
    private static extern void XFreeEventData(nint display, CoreEvent* cookie);

    [DllImport(XInput)]
    private static extern int XIQueryVersion(nint display, int* major, int* minor);

    [DllImport(XInput)]
    private static extern int XISelectEvents(nint display, nuint window, EventMask* masks, int count);

    [StructLayout(LayoutKind.Sequential)]
    private readonly record struct EventMask(int Device, int Length, nint Bits);

    /// <summary>The members of XEvent that matter here, as a 64-bit process lays them out.</summary>
    [StructLayout(LayoutKind.Explicit, Size = 192)]
    private struct CoreEvent
    {
        [FieldOffset(0)] public int Type;
        [FieldOffset(32)] public nuint Window;
        [FieldOffset(48)] public DeviceEvent* Data;
        [FieldOffset(64)] public int X;
        [FieldOffset(68)] public int Y;
        [FieldOffset(84)] public int Button;
    }

    /// <summary>Likewise of XIDeviceEvent.</summary>
    [StructLayout(LayoutKind.Explicit)]
    private struct DeviceEvent
    {
        [FieldOffset(36)] public int Type;
        [FieldOffset(56)] public uint Touch;
        [FieldOffset(104)] public double X;
        [FieldOffset(112)] public double Y;
    }
}
