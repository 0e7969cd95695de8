using System.Runtime.InteropServices;
using static Orvane.Desktop.X11Input;

namespace Orvane.Desktop;

/// <summary>
/// The player's input method, which makes syllables or words of several keys. It has a connection of its own: Raylib would leave the last
/// syllable with it until the next key, whatever is clicked meanwhile.
/// </summary>
internal sealed unsafe class X11InputMethod : IDisposable
{
    /// <summary>It tells what it has under way, and shows no window of its own for it.</summary>
    private const nuint TellsDrafts = 0x402;

    /// <summary>In milliseconds, of which most need less than one. Some keys get none.</summary>
    private const int LongestAnswer = 50, LongestEnd = 250;

    private readonly nint display, method, context;
    private readonly nuint window;
    private readonly GCHandle self;

    /// <summary>What it keeps, or has not given back yet.</summary>
    private readonly HashSet<int> keysTaken = [];

    private string draft = "", shownDraft = "";
    private string? ending;
    private bool listens, isBusy, hasAnswered, isGone;

    private X11InputMethod(nint display, nint method)
    {
        (this.display, this.method, self) = (display, method, GCHandle.Alloc(this));
        window = XCreateSimpleWindow(display, XDefaultRootWindow(display), 0, 0, 1, 1, 0, 0, 0);
        nint handle = GCHandle.ToIntPtr(self);
        Callback draw = new(handle, &Draw), other = new(handle, &Agree), gone = new(handle, &Leave);
        _ = XSetIMValues(method, "destroyCallback", &gone, 0);
        fixed (byte* changed = "preeditDrawCallback"u8, begun = "preeditStartCallback"u8, moved = "preeditCaretCallback"u8,
            ended = "preeditDoneCallback"u8)
        {
            nint drafts = XVaCreateNestedList(0, changed, &draw, begun, &other, moved, &other, ended, &other, 0);
            context = XCreateIC(
                method, "inputStyle", TellsDrafts, "clientWindow", window, "focusWindow", window, "preeditAttributes", drafts, 0);
            _ = XFree(drafts);
        }
    }

    /// <summary>None where none runs.</summary>
    public static X11InputMethod? Current { get; private set; }

    /// <summary>Whether there is more to take from it in this frame.</summary>
    public bool HoldsBack { get; private set; }

    /// <summary>Only as long as no window is open, which would take it for itself.</summary>
    public static bool Connect()
    {
        if (!NativeLibrary.TryLoad(X11, out _) || XOpenDisplay(0) is not (not 0 and var display))
            return false;
        _ = XSetLocaleModifiers("");
        nint method = XOpenIM(display, 0, 0, 0);
        if (method != 0 && CanTellDrafts(method))
            Current = new X11InputMethod(display, method);
        else
            _ = XCloseDisplay(display);
        return Current != null;
    }

    public void Dispose()
    {
        if (!isGone)
        {
            XDestroyIC(context);
            _ = XCloseIM(method);
        }

        _ = XCloseDisplay(display);
        self.Free();
        Current = null;
    }

    /// <summary>Nothing but a text field needs it.</summary>
    public void Follow(bool isWriting)
    {
        if (isWriting == listens || isGone)
            return;
        listens = isWriting;
        if (isWriting)
            XSetICFocus(context);
        else
        {
            Finish();
            XUnsetICFocus(context);
        }
    }

    /// <summary>True if the key is its own now, at least for a while.</summary>
    public bool Takes(CoreEvent key)
    {
        (key.Display, key.Window) = (display, window);
        if (!listens || isGone || XFilterEvent(&key, 0) == 0)
            return false;
        keysTaken.Add(key.Detail);

        // Answers to several keys at once would be told in the wrong order. The first is followed by the others.
        hasAnswered = Answers(LongestAnswer);
        return isBusy = true;
    }

    public void LetGo(int key) => keysTaken.Remove(key);

    /// <summary>Has it end what is under way. True if that, and what came before, is still to be taken.</summary>
    public bool Finish()
    {
        if (!isBusy)
            return false;
        if (XPending(display) > 0 || !hasAnswered && Answers(LongestEnd))
            return hasAnswered = HoldsBack = true;

        // Whoever asked one that does not answer would wait for ever.
        nint text = hasAnswered && !isGone ? Xutf8ResetIC(context) : 0;
        ending = Marshal.PtrToStringUTF8(text) ?? "";
        _ = text != 0 ? XFree(text) : 0;
        isBusy = false;
        return HoldsBack = true;
    }

    /// <summary>Takes what it has written, up to the next key that it gives back.</summary>
    public bool GivesBack(List<InputEvent> written, out CoreEvent key, out bool isLetGo)
    {
        CoreEvent next;
        while (XPending(display) > 0)
        {
            _ = XNextEvent(display, &next);
            if (XFilterEvent(&next, 0) != 0 || next.Type != KeyPress)
                continue;
            if (next.Detail == 0)
            {
                Write(written, TextOf(&next));
                continue;
            }

            ShowDraft(written);
            (key, isLetGo) = (next, !keysTaken.Remove(next.Detail));
            return HoldsBack = true;
        }

        if (ending != null)
        {
            Write(written, ending == "" ? draft : ending);
            (ending, draft) = (null, "");
        }

        ShowDraft(written);
        (key, isLetGo) = (default, false);
        return HoldsBack = false;
    }

    private static bool CanTellDrafts(nint method)
    {
        Styles* styles = null;
        if (XGetIMValues(method, "queryInputStyle", &styles, 0) != 0 || styles == null)
            return false;
        bool can = new ReadOnlySpan<nuint>(styles->First, styles->Count).Contains(TellsDrafts);
        _ = XFree((nint)styles);
        return can;
    }

    private bool Answers(int milliseconds)
    {
        bool answers = SpinWait.SpinUntil(() => XPending(display) > 0, milliseconds);
        if (answers)
            Thread.Sleep(1);
        return answers;
    }

    private string TextOf(CoreEvent* commit)
    {
        const int room = 1024;
        byte* text = stackalloc byte[room];
        nint symbol;
        int status;
        return Marshal.PtrToStringUTF8((nint)text, Xutf8LookupString(context, commit, text, room, &symbol, &status));
    }

    // Some tell once more what they were asked to end.
    private void Write(List<InputEvent> written, string text)
    {
        if (!isBusy && ending == null)
            return;
        written.AddRange(text.Select(static letter => new InputEvent(InputKind.Letter, Letter: letter)));
        shownDraft = text == "" ? shownDraft : "";
    }

    private void ShowDraft(List<InputEvent> written)
    {
        if (draft != shownDraft)
            written.Add(new InputEvent(InputKind.Letter, Draft: draft));
        shownDraft = draft;
    }

    // That a draft may have any length, where it begins one.
    [UnmanagedCallersOnly]
    private static int Agree(nint context, nint self, Change* unused) => -1;

    [UnmanagedCallersOnly]
    private static int Leave(nint method, nint self, Change* unused)
    {
        ((X11InputMethod)GCHandle.FromIntPtr(self).Target!).isGone = true;
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int Draw(nint context, nint self, Change* change)
    {
        var method = (X11InputMethod)GCHandle.FromIntPtr(self).Target!;
        string old = method.draft;
        int start = Math.Clamp(change->Start, 0, old.Length), end = Math.Clamp(start + change->Length, start, old.Length);
        string added = change->Text == null ? ""
            : change->Text->IsWide != 0 ? System.Text.Encoding.UTF32.GetString((byte*)change->Text->Letters, change->Text->Length * 4)
            : Marshal.PtrToStringUTF8(change->Text->Letters) ?? "";
        method.draft = old[..start] + added + old[end..];
        return 0;
    }

    [DllImport(X11)]
    private static extern nuint XDefaultRootWindow(nint display);

    [DllImport(X11)]
    private static extern nuint XCreateSimpleWindow(
        nint display, nuint parent, int x, int y, uint width, uint height, uint border, nuint borderColour, nuint colour);

    [DllImport(X11)]
    private static extern int XFilterEvent(CoreEvent* next, nuint window);

    [DllImport(X11)]
    private static extern int XFree(nint memory);

    [DllImport(X11)]
    private static extern nint XSetLocaleModifiers(string modifiers);

    [DllImport(X11)]
    private static extern nint XOpenIM(nint display, nint resources, nint name, nint kind);

    [DllImport(X11)]
    private static extern int XCloseIM(nint method);

    [DllImport(X11)]
    private static extern nint XGetIMValues(nint method, string name, Styles** value, nint end);

    [DllImport(X11)]
    private static extern nint XSetIMValues(nint method, string name, Callback* value, nint end);

    [DllImport(X11)]
    private static extern nint XVaCreateNestedList(
        int unused, byte* name1, Callback* value1, byte* name2, Callback* value2, byte* name3, Callback* value3, byte* name4,
        Callback* value4, nint end);

    [DllImport(X11)]
    private static extern nint XCreateIC(
        nint method, string name1, nuint value1, string name2, nuint value2, string name3, nuint value3, string name4, nint value4,
        nint end);

    [DllImport(X11)]
    private static extern void XDestroyIC(nint context);

    [DllImport(X11)]
    private static extern void XSetICFocus(nint context);

    [DllImport(X11)]
    private static extern void XUnsetICFocus(nint context);

    [DllImport(X11)]
    private static extern nint Xutf8ResetIC(nint context);

    [DllImport(X11)]
    private static extern int Xutf8LookupString(nint context, CoreEvent* key, byte* text, int room, nint* symbol, int* status);

    [StructLayout(LayoutKind.Sequential)]
    private readonly struct Callback(nint self, delegate* unmanaged<nint, nint, Change*, int> function)
    {
        private readonly nint self = self;
        private readonly delegate* unmanaged<nint, nint, Change*, int> function = function;
    }

    [StructLayout(LayoutKind.Sequential)]
    private struct Styles
    {
        public ushort Count;
        public nuint* First;
    }

    [StructLayout(LayoutKind.Sequential)]
    private struct Change
    {
        public int Caret, Start, Length;
        public Text* Text;
    }

    [StructLayout(LayoutKind.Sequential)]
    private struct Text
    {
        public ushort Length;
        public nint Looks;
        public int IsWide;
        public nint Letters;
    }
}
