using System.Collections.Concurrent;
using System.Runtime.InteropServices;
using System.Text;
using static Orvane.Desktop.X11InputMethod;

namespace Orvane.Desktop;

/// <summary>
/// The library's side of an input method. Most of its calls last until that has answered, or for ever, so they have a
/// thread and a connection of their own.
/// </summary>
internal sealed unsafe class X11InputContext : IDisposable
{
    internal const int KeyPress = 2,
        KeyRelease = 3;

    private const string X11 = "libX11.so.6";

    /// <summary>What is under way is told, or else shown in a window of the input method's own.</summary>
    private const nuint TellsDrafts = 0x402,
        ShowsDrafts = 0x408;

    /// <summary>It is on no keyboard.</summary>
    private const int NoKey = 8;

    private readonly BlockingCollection<Action> orders = [];
    private readonly string choice;
    private readonly List<string> said = [];
    private GCHandle self;
    private nint display,
        method,
        context;
    private nuint window;
    private string draft = "";
    private bool hasFocus,
        tellsDrafts,
        givesBack,
        hasSaid,
        isAwaited;
    private volatile bool isConnected,
        isSeeking;

    /// <param name="choice">What the player's system has set for the window system, such as "@im=nabi".</param>
    public X11InputContext(string choice)
    {
        (this.choice, self) = (choice, GCHandle.Alloc(this));
        Seek();
        new Thread(Serve) { IsBackground = true, Name = "Input method" }.Start();
    }

    public bool IsConnected => isConnected;

    /// <summary>
    /// An input method may end at any time, and a graphics driver be missing. The library's own way with either is to
    /// end the game.
    /// </summary>
    public static void ForgiveErrors()
    {
        _ = XSetErrorHandler(&Forgive);

        [UnmanagedCallersOnly]
        static int Forgive(nint display, nint error) => 0;
    }

    /// <summary>Looks whether one has been started.</summary>
    public void Seek()
    {
        if (isSeeking)
            return;
        isSeeking = true;
        orders.Add(Connect);
    }

    public void Focus(bool isOn) =>
        orders.Add(() =>
        {
            hasFocus = isOn;
            HeedEnd();
            ShowFocus();
        });

    /// <summary>Shows it a key of a text field.</summary>
    public Task<Answer> Tell(CoreEvent key) =>
        Ask(() =>
        {
            int known = said.Count;
            bool isModifier = IsModifier(key.Detail),
                hadDraft = draft != "" && !isModifier;
            givesBack = !Filters(key);

            // One that goes down and up with no key in between may switch the language.
            if (!givesBack && !tellsDrafts && !isModifier)
            {
                AwaitRelease();
            }
            // A key that is of no use to it still ends what is under way.
            else if (!givesBack)
            {
                Settle(() =>
                    givesBack ? !hadDraft || draft == "" && said.Count > known : hasSaid || said.Count > known
                );
            }
        });

    /// <summary>Some do their work only then. None can keep it.</summary>
    public void TellRelease(CoreEvent key) => orders.Add(() => _ = isConnected && Filters(key));

    /// <summary>Takes what it has written of itself, and tells it where.</summary>
    /// <param name="caret">In pixels of the whole screen. It shows its candidates below the window that it believes to
    /// write in.</param>
    public Task<Answer> Look(Rect caret) =>
        Ask(() =>
            _ = XMoveResizeWindow(
                display,
                window,
                (int)caret.X,
                (int)caret.Y,
                (uint)caret.Width + 1,
                (uint)caret.Height + 1
            )
        );

    /// <summary>
    /// Has it end what is under way. That counts as it was told, for some write it once more, at once or later.
    /// </summary>
    public Task<Answer> Finish()
    {
        bool writesAgain = false;
        var answer = Ask(() =>
        {
            if (tellsDrafts)
                said.Add(draft);
            else
                Flush();
            (writesAgain, draft) = (draft != "", "");
        });
        orders.Add(() =>
        {
            if (writesAgain && isConnected)
                Reset();
            said.Clear();
            draft = "";
        });
        return answer;
    }

    /// <summary>It ends once the input method lets go of it.</summary>
    public void Dispose() => orders.CompleteAdding();

    // That a draft may have any length, where it begins one.
    [UnmanagedCallersOnly]
    private static int Agree(nint context, nint self, Change* unused) => -1;

    [UnmanagedCallersOnly]
    private static int Leave(nint method, nint self, Change* unused)
    {
        ((X11InputContext)GCHandle.FromIntPtr(self).Target!).isConnected = false;
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int Draw(nint context, nint self, Change* change)
    {
        var method = (X11InputContext)GCHandle.FromIntPtr(self).Target!;
        string old = method.draft;
        int start = Math.Clamp(change->Start, 0, old.Length),
            end = Math.Clamp(start + change->Length, start, old.Length);
        string added =
            change->Text == null ? ""
            : change->Text->IsWide != 0
                ? Encoding.UTF32.GetString((byte*)change->Text->Letters, change->Text->Length * 4)
            : Marshal.PtrToStringUTF8(change->Text->Letters) ?? "";
        (method.draft, method.hasSaid) = (old[..start] + added + old[end..], true);
        return 0;
    }

    private void Serve()
    {
        foreach (var order in orders.GetConsumingEnumerable())
            order();
        if (isConnected)
        {
            XDestroyIC(context);
            _ = XCloseIM(method);
        }

        _ = display == 0 ? 0 : XCloseDisplay(display);
        self.Free();
    }

    private void Connect()
    {
        if (display == 0)
            display = XOpenDisplay(0);
        if (display != 0 && !isConnected && IsRunning())
            Open();
        isSeeking = false;
    }

    /// <summary>Or else the library would take its own, which the window has.</summary>
    private bool IsRunning()
    {
        const string named = "@im=";
        int start = choice.IndexOf(named, StringComparison.Ordinal);
        string name = start < 0 ? "" : choice[(start + named.Length)..].Split('@')[0];
        if (name != "")
            return XGetSelectionOwner(display, XInternAtom(display, "@server=" + name, 0)) != 0;

        const nuint listOfAtoms = 4;
        nuint type,
            count,
            left;
        int bits;
        nuint* servers;
        _ = XGetWindowProperty(
            display,
            XDefaultRootWindow(display),
            XInternAtom(display, "XIM_SERVERS", 0),
            0,
            100,
            0,
            listOfAtoms,
            &type,
            &bits,
            &count,
            &left,
            &servers
        );
        bool isRunning = false;
        for (nuint i = 0; i < count; i++)
            isRunning |= XGetSelectionOwner(display, servers[i]) != 0;
        _ = XFree((nint)servers);
        return isRunning;
    }

    private void Open()
    {
        // What is written comes in the letters of the process's locale, and the runtime leaves only ASCII there.
        const int letters = 0;
        if (Marshal.PtrToStringUTF8(setlocale(letters, "")) is null or "C" or "POSIX")
            _ = setlocale(letters, "C.UTF-8");
        _ = XSetLocaleModifiers(choice);
        method = XOpenIM(display, 0, 0, 0);
        _ = setlocale(letters, "C");
        if (method == 0)
            return;
        window = XCreateSimpleWindow(display, XDefaultRootWindow(display), 0, 0, 1, 1, 0, 0, 0);
        nint handle = GCHandle.ToIntPtr(self);
        Callback draw = new(handle, &Draw),
            other = new(handle, &Agree),
            gone = new(handle, &Leave);
        _ = XSetIMValues(method, "destroyCallback", &gone, 0);
        fixed (
            byte* changed = "preeditDrawCallback"u8,
                begun = "preeditStartCallback"u8,
                moved = "preeditCaretCallback"u8,
                ended = "preeditDoneCallback"u8
        )
        {
            tellsDrafts = CanTellDrafts();
            nint drafts = XVaCreateNestedList(0, changed, &draw, begun, &other, moved, &other, ended, &other, 0);
            context = XCreateIC(
                method,
                "inputStyle",
                tellsDrafts ? TellsDrafts : ShowsDrafts,
                "clientWindow",
                window,
                "focusWindow",
                window,
                tellsDrafts ? "preeditAttributes" : null,
                drafts,
                0
            );
            _ = XFree(drafts);
        }

        draft = "";
        if (context == 0)
            _ = XCloseIM(method);
        isConnected = context != 0;
        ShowFocus();
    }

    private bool CanTellDrafts()
    {
        Styles* styles = null;
        if (XGetIMValues(method, "queryInputStyle", &styles, 0) != 0 || styles == null)
            return false;
        bool can = new ReadOnlySpan<nuint>(styles->First, styles->Count).Contains(TellsDrafts);
        _ = XFree((nint)styles);
        return can;
    }

    /// <summary>
    /// It may have ended since it was last asked, and the library would wait for its answer for ever.
    /// </summary>
    private void HeedEnd()
    {
        const int windowEnds = 17;
        CoreEvent next;
        while (isConnected && XCheckTypedEvent(display, windowEnds, &next) != 0)
            _ = XFilterEvent(&next, 0);
    }

    private void ShowFocus()
    {
        if (isConnected && hasFocus)
            XSetICFocus(context);
        else if (isConnected)
            XUnsetICFocus(context);
    }

    private Task<Answer> Ask(Action question)
    {
        var answer = new TaskCompletionSource<Answer>();
        orders.Add(() =>
        {
            if (display != 0)
                Listen();
            (givesBack, hasSaid) = (false, false);
            if (isConnected)
                question();
            if (!isConnected)
            {
                said.Add(draft);
                (draft, givesBack) = ("", true);
            }

            string text = string.Concat(said);
            said.Clear();
            answer.SetResult(new Answer(text, draft, givesBack));
        });
        return answer.Task;
    }

    /// <summary>Who tells nothing still gives back each release, after all that came before it.</summary>
    private void AwaitRelease()
    {
        isAwaited = Filters(new CoreEvent { Type = KeyRelease, Detail = NoKey });
        Settle(() => !isAwaited);
    }

    // Some forget what they are asked to end, but write it when a key comes that they have no use for, such as one that
    // is on no keyboard.
    private void Flush()
    {
        int known = said.Count;
        givesBack = !Filters(new CoreEvent { Type = KeyPress, Detail = NoKey });
        Settle(() => givesBack || said.Count > known);
        if (said.Count == known)
            Reset();
    }

    private void Reset()
    {
        nint text = Xutf8ResetIC(context);
        if (text == 0)
        {
            Settle(() => said.Count > 0);
        }
        else
        {
            said.Add(Marshal.PtrToStringUTF8(text)!);
            _ = XFree(text);
        }
    }

    private bool Filters(CoreEvent key)
    {
        const int coreKeyboard = 0x100,
            groupBit = 13;
        byte* group = stackalloc byte[32];
        (key.Display, key.Window) = (display, window);
        key.State |= XkbGetState(display, coreKeyboard, group) == 0 ? (uint)*group << groupBit : 0;
        return XFilterEvent(&key, 0) != 0;
    }

    /// <summary>
    /// Waits for all that it has to say to what it was told. It answers questions in order, but some pass on only later
    /// what they have written. Who has nothing to say is not waited for much longer than he takes to answer.
    /// </summary>
    private void Settle(Func<bool> isDone)
    {
        const int questions = 10,
            milliseconds = 200;
        long start = Environment.TickCount64;
        bool wasDone = false;
        for (
            int i = 0;
            isConnected && !wasDone && (i < questions || Environment.TickCount64 < start + milliseconds);
            i++
        )
        {
            if (i > 1)
                Thread.Sleep(1);
            wasDone = isDone();
            nint events;
            _ = XGetICValues(context, "filterEvents", &events, 0);
            Listen();
        }
    }

    private bool IsModifier(uint key) =>
        XkbKeycodeToKeysym(display, key, 0, 0)
            is >= 0xFFE1
                and <= 0xFFEE
                or >= 0xFE01
                and <= 0xFE13
                or 0xFF7E
                or 0xFF7F;

    private void Listen()
    {
        CoreEvent next;
        bool isFirst = true;
        int place = said.Count;
        while (XPending(display) > 0)
        {
            _ = XNextEvent(display, &next);
            if (next.Type is not (KeyPress or KeyRelease))
            {
                _ = XFilterEvent(&next, 0);
                (isFirst, place) = (true, said.Count);
                continue;
            }

            // What one message or request has brought comes last first, and the library would take all but one of it
            // for keys to be told.
            if (isFirst)
                _ = XFilterEvent(&next, 0);
            isFirst = false;
            if (next is { Type: KeyRelease, Detail: NoKey })
                isAwaited = false;
            else if (next.Detail != 0)
                givesBack |= next.Type == KeyPress;
            else if (TextOf(&next) is not "" and var text)
                said.Insert(place, text);
        }
    }

    private string TextOf(CoreEvent* commit)
    {
        const int tooLong = -1;
        nint symbol;
        int status = tooLong,
            length = 1024;
        byte[] text = [];
        while (status == tooLong)
        {
            text = new byte[length];
            fixed (byte* start = text)
                length = Xutf8LookupString(context, commit, start, text.Length, &symbol, &status);
        }

        return Encoding.UTF8.GetString(text, 0, length);
    }

    [DllImport("libc.so.6")]
    private static extern nint setlocale(int category, string name);

    [DllImport(X11)]
    private static extern nint XOpenDisplay(nint name);

    [DllImport(X11)]
    private static extern int XCloseDisplay(nint display);

    [DllImport(X11)]
    private static extern int XPending(nint display);

    [DllImport(X11)]
    private static extern int XNextEvent(nint display, CoreEvent* next);

    [DllImport(X11)]
    private static extern nuint XkbKeycodeToKeysym(nint display, uint key, int group, int level);

    [DllImport(X11)]
    private static extern int XkbGetState(nint display, uint keyboard, byte* state);

    [DllImport(X11)]
    private static extern nint XSetErrorHandler(delegate* unmanaged<nint, nint, int> handler);

    [DllImport(X11)]
    private static extern nuint XDefaultRootWindow(nint display);

    [DllImport(X11)]
    private static extern nuint XCreateSimpleWindow(
        nint display,
        nuint parent,
        int x,
        int y,
        uint width,
        uint height,
        uint border,
        nuint borderColour,
        nuint colour
    );

    [DllImport(X11)]
    private static extern int XMoveResizeWindow(nint display, nuint window, int x, int y, uint width, uint height);

    [DllImport(X11)]
    private static extern nuint XInternAtom(nint display, string name, int onlyIfExists);

    [DllImport(X11)]
    private static extern nuint XGetSelectionOwner(nint display, nuint selection);

    [DllImport(X11)]
    private static extern int XGetWindowProperty(
        nint display,
        nuint window,
        nuint property,
        nint offset,
        nint length,
        int delete,
        nuint wanted,
        nuint* type,
        int* bits,
        nuint* count,
        nuint* left,
        nuint** values
    );

    [DllImport(X11)]
    private static extern int XCheckTypedEvent(nint display, int type, CoreEvent* next);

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
    private static extern nint XGetICValues(nint context, string name, nint* value, nint end);

    [DllImport(X11)]
    private static extern nint XVaCreateNestedList(
        int unused,
        byte* name1,
        Callback* value1,
        byte* name2,
        Callback* value2,
        byte* name3,
        Callback* value3,
        byte* name4,
        Callback* value4,
        nint end
    );

    [DllImport(X11)]
    private static extern nint XCreateIC(
        nint method,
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
    private static extern void XDestroyIC(nint context);

    [DllImport(X11)]
    private static extern void XSetICFocus(nint context);

    [DllImport(X11)]
    private static extern void XUnsetICFocus(nint context);

    [DllImport(X11)]
    private static extern nint Xutf8ResetIC(nint context);

    [DllImport(X11)]
    private static extern int Xutf8LookupString(
        nint context,
        CoreEvent* key,
        byte* text,
        int room,
        nint* symbol,
        int* status
    );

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
        public int Caret,
            Start,
            Length;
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

    /// <summary>The members of XKeyEvent that matter here, as a 64-bit process lays them out.</summary>
    [StructLayout(LayoutKind.Explicit, Size = 192)]
    internal struct CoreEvent
    {
        [FieldOffset(0)]
        public int Type;

        [FieldOffset(24)]
        public nint Display;

        [FieldOffset(32)]
        public nuint Window;

        /// <summary>In milliseconds.</summary>
        [FieldOffset(56)]
        public nuint Time;

        /// <summary>Which of Shift, Control and the like are down, and which layout is on.</summary>
        [FieldOffset(80)]
        public uint State;

        /// <summary>The key's number.</summary>
        [FieldOffset(84)]
        public uint Detail;
    }
}
