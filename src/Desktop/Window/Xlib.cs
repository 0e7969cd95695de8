using System.Runtime.InteropServices;

namespace Orvane.Desktop;

/// <summary>
/// Functions and structures of Xlib, the C library for the window system X11. Their names and parameters are described
/// in the manual of Xlib.
/// </summary>
internal static unsafe class Xlib
{
    public const int KeyPress = 2,
        KeyRelease = 3,
        DestroyNotify = 17;

    private const string X11 = "libX11.so.6";
    private const string CLibrary = "libc.so.6";

    /// <summary>
    /// Without this, Xlib ends the game at the first error, for example when an input method has ended or a graphics
    /// driver lacks a feature.
    /// </summary>
    public static void IgnoreErrors()
    {
        _ = XSetErrorHandler(&Ignore);

        [UnmanagedCallersOnly]
        static int Ignore(nint display, nint error) => 0;
    }

    [DllImport(CLibrary)]
    public static extern nint setlocale(int category, string name);

    [DllImport(X11)]
    public static extern nint XOpenDisplay(nint name);

    [DllImport(X11)]
    public static extern int XCloseDisplay(nint display);

    [DllImport(X11)]
    public static extern int XPending(nint display);

    [DllImport(X11)]
    public static extern int XNextEvent(nint display, XKeyEvent* next);

    [DllImport(X11)]
    public static extern nuint XkbKeycodeToKeysym(nint display, uint keyCode, int group, int level);

    [DllImport(X11)]
    public static extern int XkbGetState(nint display, uint keyboard, byte* state);

    [DllImport(X11)]
    public static extern nuint XDefaultRootWindow(nint display);

    [DllImport(X11)]
    public static extern nuint XCreateSimpleWindow(
        nint display,
        nuint parent,
        int x,
        int y,
        uint width,
        uint height,
        uint borderWidth,
        nuint borderColour,
        nuint colour
    );

    [DllImport(X11)]
    public static extern int XMoveResizeWindow(nint display, nuint window, int x, int y, uint width, uint height);

    [DllImport(X11)]
    public static extern nuint XInternAtom(nint display, string name, int onlyIfExists);

    [DllImport(X11)]
    public static extern nuint XGetSelectionOwner(nint display, nuint selection);

    [DllImport(X11)]
    public static extern int XGetWindowProperty(
        nint display,
        nuint window,
        nuint property,
        nint offset,
        nint length,
        int delete,
        nuint requestedType,
        nuint* type,
        int* bitsPerValue,
        nuint* valueCount,
        nuint* bytesLeft,
        nuint** values
    );

    [DllImport(X11)]
    public static extern int XCheckTypedEvent(nint display, int type, XKeyEvent* next);

    [DllImport(X11)]
    public static extern int XFilterEvent(XKeyEvent* next, nuint window);

    [DllImport(X11)]
    public static extern int XFree(nint memory);

    [DllImport(X11)]
    public static extern nint XSetLocaleModifiers(string modifiers);

    [DllImport(X11)]
    public static extern nint XOpenIM(nint display, nint resources, nint name, nint className);

    [DllImport(X11)]
    public static extern int XCloseIM(nint inputMethod);

    [DllImport(X11)]
    public static extern nint XGetIMValues(nint inputMethod, string name, SupportedStyles** value, nint end);

    [DllImport(X11)]
    public static extern nint XSetIMValues(nint inputMethod, string name, XCallback* value, nint end);

    [DllImport(X11)]
    public static extern nint XGetICValues(nint context, string name, nint* value, nint end);

    [DllImport(X11)]
    public static extern nint XVaCreateNestedList(
        int unused,
        byte* name1,
        XCallback* value1,
        byte* name2,
        XCallback* value2,
        byte* name3,
        XCallback* value3,
        byte* name4,
        XCallback* value4,
        nint end
    );

    [DllImport(X11)]
    public static extern nint XCreateIC(
        nint inputMethod,
        string name1,
        nuint value1,
        string name2,
        nuint value2,
        string name3,
        nuint value3,
        string? name4,
        nint value4,
        nint end
    );

    [DllImport(X11)]
    public static extern void XDestroyIC(nint context);

    [DllImport(X11)]
    public static extern void XSetICFocus(nint context);

    [DllImport(X11)]
    public static extern void XUnsetICFocus(nint context);

    [DllImport(X11)]
    public static extern nint Xutf8ResetIC(nint context);

    [DllImport(X11)]
    public static extern int Xutf8LookupString(
        nint context,
        XKeyEvent* key,
        byte* text,
        int textSize,
        nint* keySymbol,
        int* status
    );

    [DllImport(X11)]
    private static extern nint XSetErrorHandler(delegate* unmanaged<nint, nint, int> handler);

    /// <summary>A function that Xlib calls, and the value that it passes as the second argument.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public readonly struct XCallback(nint userData, delegate* unmanaged<nint, nint, DraftChange*, int> function)
    {
        private readonly nint userData = userData;
        private readonly delegate* unmanaged<nint, nint, DraftChange*, int> function = function;
    }

    /// <summary>The ways in which an input method can show unfinished text.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public struct SupportedStyles
    {
        public ushort Count;
        public nuint* First;
    }

    /// <summary>A change of unfinished text: the given range is replaced by the new text.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public struct DraftChange
    {
        public int Caret,
            Start,
            Length;

        /// <summary>The new text, or null if the range is deleted.</summary>
        public DraftText* Text;
    }

    [StructLayout(LayoutKind.Sequential)]
    public struct DraftText
    {
        /// <summary>Number of characters.</summary>
        public ushort Length;

        public nint Formatting;

        /// <summary>1 if each character takes four bytes, 0 if the text is UTF-8.</summary>
        public int IsWide;

        public nint Characters;
    }

    /// <summary>An event of a key. Only has the members that the game needs, where a 64-bit process has them.</summary>
    [StructLayout(LayoutKind.Explicit, Size = 192)]
    public struct XKeyEvent
    {
        [FieldOffset(0)]
        public int Type;

        [FieldOffset(24)]
        public nint Display;

        [FieldOffset(32)]
        public nuint Window;

        /// <summary>Time in milliseconds.</summary>
        [FieldOffset(56)]
        public nuint Time;

        /// <summary>Bits for the pressed modifier keys, such as Shift, and for the keyboard layout.</summary>
        [FieldOffset(80)]
        public uint State;

        [FieldOffset(84)]
        public uint KeyCode;
    }
}
