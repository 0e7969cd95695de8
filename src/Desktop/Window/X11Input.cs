using System.Collections.Concurrent;
using System.Runtime.InteropServices;

namespace Orvane.Desktop;

/// <summary>
/// Takes what the player does off the window's own connection, and gets fingers from the XInput extension. Raylib gets the rest in pieces,
/// each of which ends with a key.
/// </summary>
internal sealed unsafe class X11Input : SystemInput
{
    internal const string X11 = "libX11.so.6";
    internal const int KeyPress = 2, KeyRelease = 3, ButtonPress = 4, ButtonRelease = 5;

    private const string XInput = "libXi.so.6";
    private const int Expose = 12, GenericEvent = 35;
    private const int TouchBegin = 18, TouchUpdate = 19, TouchEnd = 20;
    private const int LeftButton = 1, RightButton = 3, AllMasterDevices = 1;

    private readonly nint windowDisplay = glXGetCurrentDisplay();

    // Touches need version 2.2 of the extension, and the window's own connection has settled on 2.0.
    private readonly nint touchDisplay = ConnectForTouches();

    private readonly X11InputMethod method = new(Environment.GetEnvironmentVariable(WindowSystem.InputMethodChoice) ?? "");

    /// <summary>What the library reads events with, and what it has been given for it.</summary>
    private readonly Reader keep;

    private nint reader;
    private nuint window;
    private bool listens, waits;

    private readonly ConcurrentQueue<CoreEvent> heldBack = [];
    private readonly Stack<CoreEvent> piece = [];

    public X11Input()
    {
        keep = Keep;
        if (windowDisplay != 0)
            Divert();
    }

    private delegate int Reader(nint display, CoreEvent* next, nint message);

    public override bool HoldsBack => !heldBack.IsEmpty && !waits;

    public override void Collect()
    {
        CoreEvent next;
        if (windowDisplay != 0)
            PassNextPiece();
        if (touchDisplay == 0 || window == 0)
            return;
        if (!listens)
            Listen();

        // Whatever is touched finds the text finished.
        if (XPending(touchDisplay) > 0 && (waits || !method.Finishes(Events)))
            return;
        while (XPending(touchDisplay) > 0)
        {
            _ = XNextEvent(touchDisplay, &next);
            if (next.Type != GenericEvent || XGetEventData(touchDisplay, &next) == 0)
                continue;
            TakeTouch(*next.Data);
            XFreeEventData(touchDisplay, &next);
        }
    }

    public override void HeedWriting(TextField? field) => method.Follow(field, Events);

    public override void Dispose()
    {
        base.Dispose();
        method.Dispose();
        for (int type = KeyPress; type <= Expose && windowDisplay != 0; type++)
            _ = XESetWireToEvent(windowDisplay, type, reader);
        if (touchDisplay != 0)
            _ = XCloseDisplay(touchDisplay);
    }

    protected override int ReadGroup()
    {
        const uint coreKeyboard = 0x100;
        byte* state = stackalloc byte[32];
        return windowDisplay != 0 && XkbGetState(windowDisplay, coreKeyboard, state) == 0 ? state[0] : 0;
    }

    // The symbols of Latin letters are their codes, but for those that only Turkish keyboards have.
    protected override char LetterOn(byte scanCode, int group)
    {
        const uint firstKey = 8;
        nuint symbol = windowDisplay == 0 ? 0 : XkbKeycodeToKeysym(windowDisplay, scanCode + firstKey, group, 0);
        return symbol switch { 0x2B9 => 'I', 0x2BB => 'Ğ', > ' ' and <= 'ÿ' => (char)symbol, _ => '\0' };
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

    // Whoever reads the connection, at whatever time, finds nothing there of what the player does. So nothing overtakes what waits here.
    // The graphics driver reads it from threads of its own, so it has to wait until all is in place.
    private void Divert()
    {
        XLockDisplay(windowDisplay);
        for (int type = KeyPress; type <= Expose; type++)
            reader = XESetWireToEvent(windowDisplay, type, Marshal.GetFunctionPointerForDelegate(keep));
        for (CoreEvent next; XPending(windowDisplay) > 0;)
        {
            _ = XNextEvent(windowDisplay, &next);
            if (next.Type is >= KeyPress and <= Expose)
                heldBack.Enqueue(next);
            else
                piece.Push(next);
        }

        PutBackPiece();
        XUnlockDisplay(windowDisplay);
    }

    private int Keep(nint display, CoreEvent* next, nint message)
    {
        if (((delegate* unmanaged<nint, CoreEvent*, nint, int>)reader)(display, next, message) != 0)
            heldBack.Enqueue(*next);
        return 0;
    }

    private void PassNextPiece()
    {
        // It reads what has arrived.
        _ = XPending(windowDisplay);
        waits = false;
        while (heldBack.TryPeek(out var next))
        {
            bool? passes = method.Passes(next, Events);
            waits = passes == null;
            if (waits)
                break;
            _ = heldBack.TryDequeue(out _);
            TakeCore(next);
            if (passes == true)
                piece.Push(next);
            if (next.Type is KeyPress or KeyRelease)
                break;
        }

        PutBackPiece();
    }

    private void PutBackPiece()
    {
        while (piece.TryPop(out var next))
            _ = XPutBackEvent(windowDisplay, &next);
    }

    private void TakeCore(in CoreEvent waiting)
    {
        var pixel = new Vector2(waiting.X, waiting.Y);
        switch (waiting.Type, waiting.Detail)
        {
            // Raylib does not give the window's number away, but the first request to draw it does.
            case (Expose, _): window = waiting.Window; break;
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
    internal static extern nint XOpenDisplay(nint name);

    [DllImport(X11)]
    internal static extern int XCloseDisplay(nint display);

    [DllImport(X11)]
    private static extern void XLockDisplay(nint display);

    [DllImport(X11)]
    private static extern void XUnlockDisplay(nint display);

    [DllImport(X11)]
    private static extern nint XESetWireToEvent(nint display, int type, nint reader);

    [DllImport(X11)]
    private static extern int XPutBackEvent(nint display, CoreEvent* next);

    [DllImport(X11)]
    internal static extern nuint XkbKeycodeToKeysym(nint display, uint key, int group, int level);

    [DllImport(X11)]
    private static extern int XkbGetState(nint display, uint keyboard, byte* state);

    [DllImport(X11)]
    internal static extern int XPending(nint display);

    [DllImport(X11)]
    internal static extern int XNextEvent(nint display, CoreEvent* next);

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
    internal struct CoreEvent
    {
        [FieldOffset(0)] public int Type;
        [FieldOffset(24)] public nint Display;
        [FieldOffset(32)] public nuint Window;
        [FieldOffset(48)] public DeviceEvent* Data;
        [FieldOffset(64)] public int X;
        [FieldOffset(68)] public int Y;

        /// <summary>The number of the button or key.</summary>
        [FieldOffset(84)] public int Detail;
    }

    /// <summary>Likewise of XIDeviceEvent.</summary>
    [StructLayout(LayoutKind.Explicit)]
    internal struct DeviceEvent
    {
        [FieldOffset(36)] public int Type;
        [FieldOffset(56)] public uint Touch;
        [FieldOffset(104)] public double X;
        [FieldOffset(112)] public double Y;
    }
}
