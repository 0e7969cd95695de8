using System.Collections.Concurrent;
using System.Runtime.InteropServices;
using System.Text;
using static Orvane.Desktop.Xlib;

namespace Orvane.Desktop;

/// <summary>What the input method has done since the last reply.</summary>
/// <param name="Text">Finished text for the game.</param>
/// <param name="Draft">Unfinished text, such as a Korean syllable that the next key may change. Empty if there is
/// none.</param>
/// <param name="ReturnsKey">True if the input method has no use for the key, so that it is for the game.</param>
internal sealed record InputMethodReply(string Text, string Draft, bool ReturnsKey);

/// <summary>
/// Talks to the player's input method through Xlib. Many functions of Xlib wait until the input method replies, which
/// may never happen. So they run on a thread of their own, with their own connection to the window system.
/// <para>
/// SDL can talk to input methods too, but the version that we use crashes when the input method restarts, and loses or
/// doubles syllables when the player clicks while writing. This happened with nabi, ibus and fcitx5.
/// </para>
/// </summary>
internal sealed unsafe class X11InputContext : IDisposable
{
    /// <summary>Xlib's number for a style: the input method reports unfinished text, and the game shows it.</summary>
    private const nuint ReportsDraftsStyle = 0x402;

    /// <summary>Xlib's number for a style: the input method shows unfinished text in its own window.</summary>
    private const nuint ShowsDraftsStyle = 0x408;

    /// <summary>
    /// A key code that no keyboard uses. Events with it are signals between this class and the input method.
    /// </summary>
    private const int UnusedKeyCode = 8;

    private readonly BlockingCollection<Action> actions = [];
    private readonly string inputMethodName;

    /// <summary>Finished text that has not been passed on yet, in order.</summary>
    private readonly List<string> finishedTexts = [];

    private GCHandle handle;

    /// <summary>Xlib's connection to the window system, or 0.</summary>
    private nint display;

    private nint inputMethod,
        context;

    /// <summary>An invisible window. The input method believes that the player types into it.</summary>
    private nuint window;

    private string draft = "";
    private bool hasFocus,
        reportsDrafts;

    /// <summary>True if the input method has returned the key that it received last.</summary>
    private bool hasReturnedKey;

    /// <summary>True if the unfinished text has changed since the last request.</summary>
    private bool hasChangedDraft;

    private bool isSignalPending;
    private volatile bool isConnected,
        isConnecting;

    /// <param name="inputMethodName">The player's setting for the window system, such as "@im=nabi".</param>
    public X11InputContext(string inputMethodName)
    {
        this.inputMethodName = inputMethodName;
        handle = GCHandle.Alloc(this);
        TryConnect();
        new Thread(RunActions) { IsBackground = true, Name = "Input method" }.Start();
    }

    public bool IsConnected => isConnected;

    /// <summary>Connects to the input method if it is running. The player may start it at any time.</summary>
    public void TryConnect()
    {
        if (isConnecting)
            return;
        isConnecting = true;
        actions.Add(Connect);
    }

    /// <summary>Tells the input method whether the player types into a text field.</summary>
    public void SetFocus(bool isTyping) =>
        actions.Add(() =>
        {
            hasFocus = isTyping;
            HandleEndOfInputMethod();
            SendFocus();
        });

    /// <summary>Sends a pressed key to the input method, and waits for everything that the key changes.</summary>
    public Task<InputMethodReply> SendKey(XKeyEvent key) => Request(() => SendKeyAndWait(key));

    /// <summary>
    /// Tells the input method that a key was released. Some input methods act only then. The game gets the released key
    /// in any case.
    /// </summary>
    public void SendRelease(XKeyEvent key) =>
        actions.Add(() =>
        {
            if (isConnected)
                TrySend(key);
        });

    /// <summary>
    /// Returns text that the player has finished without a key, for example by clicking a suggestion. Also tells the
    /// input method where the text is.
    /// </summary>
    /// <param name="caret">Position on the desktop in pixels. Suggestions appear below it.</param>
    public Task<InputMethodReply> ReadNews(Rect caret) =>
        Request(() =>
        {
            uint width = (uint)caret.Width + 1;
            uint height = (uint)caret.Height + 1;
            _ = XMoveResizeWindow(display, window, (int)caret.X, (int)caret.Y, width, height);
        });

    /// <summary>Makes the input method finish its text.</summary>
    public Task<InputMethodReply> Finish()
    {
        bool hadDraft = false;
        var reply = Request(() =>
        {
            if (reportsDrafts)
                finishedTexts.Add(draft);
            else
                RequestHiddenDraft();
            hadDraft = draft != "";
            draft = "";
        });

        // The reply already contains the unfinished text. Some input methods now send it as finished text, too, so
        // everything that they send is ignored.
        actions.Add(() =>
        {
            if (hadDraft && isConnected)
                ResetContext();
            finishedTexts.Clear();
            draft = "";
        });
        return reply;
    }

    /// <summary>Ends the thread, as soon as the input method has replied to the last request.</summary>
    public void Dispose() => actions.CompleteAdding();

    /// <summary>Xlib asks how long unfinished text may be. -1 means that there is no limit.</summary>
    [UnmanagedCallersOnly]
    private static int AllowAnyLength(nint context, nint handle, DraftChange* unused) => -1;

    [UnmanagedCallersOnly]
    private static int OnInputMethodEnded(nint inputMethod, nint handle, DraftChange* unused)
    {
        ((X11InputContext)GCHandle.FromIntPtr(handle).Target!).isConnected = false;
        return 0;
    }

    [UnmanagedCallersOnly]
    private static int OnDraftChanged(nint context, nint handle, DraftChange* change)
    {
        var self = (X11InputContext)GCHandle.FromIntPtr(handle).Target!;
        string oldDraft = self.draft;
        int start = Math.Clamp(change->Start, 0, oldDraft.Length);
        int end = Math.Clamp(start + change->Length, start, oldDraft.Length);
        self.draft = oldDraft[..start] + ReadText(change->Text) + oldDraft[end..];
        self.hasChangedDraft = true;
        return 0;
    }

    private static string ReadText(DraftText* text)
    {
        if (text == null)
            return "";
        return text->IsWide != 0
            ? Encoding.UTF32.GetString((byte*)text->Characters, text->Length * 4)
            : Marshal.PtrToStringUTF8(text->Characters) ?? "";
    }

    /// <summary>Runs all actions in order, until <see cref="Dispose"/> is called. Then closes the connection.</summary>
    private void RunActions()
    {
        foreach (var action in actions.GetConsumingEnumerable())
            action();
        if (isConnected)
        {
            XDestroyIC(context);
            _ = XCloseIM(inputMethod);
        }

        if (display != 0)
            _ = XCloseDisplay(display);
        handle.Free();
    }

    private void Connect()
    {
        if (display == 0)
            display = XOpenDisplay(0);
        if (display != 0 && !isConnected && IsInputMethodRunning())
            OpenInputMethod();
        isConnecting = false;
    }

    /// <summary>
    /// Returns true if the player's input method is running. If it is not, Xlib must not be asked for one, because it
    /// would return its own, which the game's window already uses.
    /// </summary>
    private bool IsInputMethodRunning()
    {
        const string prefix = "@im=";
        int start = inputMethodName.IndexOf(prefix, StringComparison.Ordinal);
        string name = start < 0 ? "" : inputMethodName[(start + prefix.Length)..].Split('@')[0];
        if (name == "")
            return IsAnyInputMethodRunning();
        return XGetSelectionOwner(display, XInternAtom(display, "@server=" + name, onlyIfExists: 0)) != 0;
    }

    /// <summary>Returns true if the window system lists an input method that is running.</summary>
    private bool IsAnyInputMethodRunning()
    {
        const nuint listOfAtoms = 4;
        const int maxServers = 100;
        nuint type,
            count,
            bytesLeft;
        int bitsPerValue;
        nuint* servers;
        _ = XGetWindowProperty(
            display,
            XDefaultRootWindow(display),
            XInternAtom(display, "XIM_SERVERS", onlyIfExists: 0),
            offset: 0,
            maxServers,
            delete: 0,
            listOfAtoms,
            &type,
            &bitsPerValue,
            &count,
            &bytesLeft,
            &servers
        );
        bool isRunning = false;
        for (nuint i = 0; i < count; i++)
            isRunning |= XGetSelectionOwner(display, servers[i]) != 0;
        _ = XFree((nint)servers);
        return isRunning;
    }

    /// <summary>Connects to the player's input method, which must be running.</summary>
    private void OpenInputMethod()
    {
        // Xlib converts text into the character set of the process. That is only ASCII in .NET, so it is changed while
        // the input method is opened.
        const int characterSet = 0;
        if (Marshal.PtrToStringUTF8(setlocale(characterSet, "")) is null or "C" or "POSIX")
            _ = setlocale(characterSet, "C.UTF-8");
        _ = XSetLocaleModifiers(inputMethodName);
        inputMethod = XOpenIM(display, 0, 0, 0);
        _ = setlocale(characterSet, "C");
        if (inputMethod == 0)
            return;

        window = XCreateSimpleWindow(display, XDefaultRootWindow(display), 0, 0, 1, 1, 0, 0, 0);
        var onEnded = new XCallback(GCHandle.ToIntPtr(handle), &OnInputMethodEnded);
        _ = XSetIMValues(inputMethod, "destroyCallback", &onEnded, 0);
        reportsDrafts = CanReportDrafts();
        context = CreateContext();
        draft = "";
        if (context == 0)
            _ = XCloseIM(inputMethod);
        isConnected = context != 0;
        SendFocus();
    }

    /// <summary>Returns Xlib's object for typing into a window, or 0 if the input method refuses it.</summary>
    private nint CreateContext()
    {
        nint self = GCHandle.ToIntPtr(handle);
        var onChanged = new XCallback(self, &OnDraftChanged);
        var onOther = new XCallback(self, &AllowAnyLength);
        fixed (
            byte* changed = "preeditDrawCallback"u8,
                started = "preeditStartCallback"u8,
                caretMoved = "preeditCaretCallback"u8,
                ended = "preeditDoneCallback"u8
        )
        {
            nint callbacks = XVaCreateNestedList(
                0,
                changed,
                &onChanged,
                started,
                &onOther,
                caretMoved,
                &onOther,
                ended,
                &onOther,
                0
            );

            // The list of arguments ends at the first null, so the callbacks are left out if there is no name for them.
            nint newContext = XCreateIC(
                inputMethod,
                "inputStyle",
                reportsDrafts ? ReportsDraftsStyle : ShowsDraftsStyle,
                "clientWindow",
                window,
                "focusWindow",
                window,
                reportsDrafts ? "preeditAttributes" : null,
                callbacks,
                0
            );
            _ = XFree(callbacks);
            return newContext;
        }
    }

    private bool CanReportDrafts()
    {
        SupportedStyles* styles = null;
        if (XGetIMValues(inputMethod, "queryInputStyle", &styles, 0) != 0 || styles == null)
            return false;
        bool canReport = new ReadOnlySpan<nuint>(styles->First, styles->Count).Contains(ReportsDraftsStyle);
        _ = XFree((nint)styles);
        return canReport;
    }

    /// <summary>
    /// Notices that the input method has ended since the last request. Otherwise Xlib would wait for its reply for
    /// ever.
    /// </summary>
    private void HandleEndOfInputMethod()
    {
        XKeyEvent next;
        while (isConnected && XCheckTypedEvent(display, DestroyNotify, &next) != 0)
            _ = XFilterEvent(&next, 0);
    }

    private void SendFocus()
    {
        if (!isConnected)
            return;
        if (hasFocus)
            XSetICFocus(context);
        else
            XUnsetICFocus(context);
    }

    /// <summary>
    /// Runs an action on the thread of the input method, and then returns everything that has changed.
    /// </summary>
    private Task<InputMethodReply> Request(Action action)
    {
        var reply = new TaskCompletionSource<InputMethodReply>();
        actions.Add(() =>
        {
            if (display != 0)
                HandleEvents();
            hasReturnedKey = false;
            hasChangedDraft = false;
            if (isConnected)
                action();

            // Without an input method, the game handles the key. Text that was unfinished when it ended is kept.
            if (!isConnected)
            {
                finishedTexts.Add(draft);
                draft = "";
                hasReturnedKey = true;
            }

            string text = string.Concat(finishedTexts);
            finishedTexts.Clear();
            reply.SetResult(new InputMethodReply(text, draft, hasReturnedKey));
        });
        return reply.Task;
    }

    /// <summary>Sends a pressed key, and waits until the input method has reacted to it.</summary>
    private void SendKeyAndWait(XKeyEvent key)
    {
        int textCount = finishedTexts.Count;
        bool isModifier = IsModifier(key.KeyCode);
        bool mayEndDraft = draft != "" && !isModifier;
        hasReturnedKey = !TrySend(key);
        if (hasReturnedKey)
            return;

        // The signal counts as a key. It must not follow a modifier, because a modifier that is pressed and released
        // alone may switch the language.
        if (!reportsDrafts && !isModifier)
        {
            SendSignalAndWait();
            return;
        }

        WaitUntil(() =>
        {
            bool hasFinishedText = finishedTexts.Count > textCount;
            if (!hasReturnedKey)
                return hasChangedDraft || hasFinishedText;

            // Even a key that the input method returns may end the unfinished text, which arrives separately.
            return !mayEndDraft || (draft == "" && hasFinishedText);
        });
    }

    /// <summary>
    /// Waits until the input method has handled everything so far. For input methods that don't report unfinished text:
    /// they still return each released key, and do so after all earlier work.
    /// </summary>
    private void SendSignalAndWait()
    {
        isSignalPending = TrySend(new XKeyEvent { Type = KeyRelease, KeyCode = UnusedKeyCode });
        WaitUntil(() => !isSignalPending);
    }

    /// <summary>
    /// Gets unfinished text from an input method that does not report it. Some lose the text when they are reset, but
    /// send it before they return a key that they can't use. So they receive such a key first.
    /// </summary>
    private void RequestHiddenDraft()
    {
        int textCount = finishedTexts.Count;
        hasReturnedKey = !TrySend(new XKeyEvent { Type = KeyPress, KeyCode = UnusedKeyCode });
        WaitUntil(() => hasReturnedKey || finishedTexts.Count > textCount);
        if (finishedTexts.Count == textCount)
            ResetContext();
    }

    /// <summary>
    /// Ends the unfinished text. Some input methods return it at once, others send it a little later.
    /// </summary>
    private void ResetContext()
    {
        nint text = Xutf8ResetIC(context);
        if (text == 0)
        {
            WaitUntil(() => finishedTexts.Count > 0);
            return;
        }

        finishedTexts.Add(Marshal.PtrToStringUTF8(text)!);
        _ = XFree(text);
    }

    /// <summary>Sends a key to the input method. Returns false if the input method does not want it.</summary>
    private bool TrySend(XKeyEvent key)
    {
        const int coreKeyboard = 0x100;
        const int layoutBit = 13;

        // The first byte of the state is the number of the keyboard layout that is active.
        byte* keyboardState = stackalloc byte[32];
        key.Display = display;
        key.Window = window;
        if (XkbGetState(display, coreKeyboard, keyboardState) == 0)
            key.State |= (uint)*keyboardState << layoutBit;
        return XFilterEvent(&key, 0) != 0;
    }

    /// <summary>
    /// Waits until a condition is met and the input method has sent everything. It replies to questions in order, but
    /// some input methods send their text later than the next reply. If the condition is never met, the waiting ends
    /// after ten questions and 0.2 seconds.
    /// </summary>
    private void WaitUntil(Func<bool> isDone)
    {
        const int minQuestions = 10;
        const int minMilliseconds = 200;
        long end = Environment.TickCount64 + minMilliseconds;
        bool wasDone = false;
        int questionCount = 0;
        while (isConnected && !wasDone && (questionCount < minQuestions || Environment.TickCount64 < end))
        {
            if (questionCount > 1)
                Thread.Sleep(1);

            // The condition is checked before the last question, so that events which belong together all arrive.
            wasDone = isDone();
            nint unusedValue;
            _ = XGetICValues(context, "filterEvents", &unusedValue, 0);
            HandleEvents();
            questionCount++;
        }
    }

    /// <summary>Returns true for keys such as Shift, Alt and Caps Lock, and for those that switch the layout.</summary>
    private bool IsModifier(uint keyCode) =>
        // Shift_L to Hyper_R, the keys of ISO 9995, Mode_switch, and Num_Lock.
        XkbKeycodeToKeysym(display, keyCode, group: 0, level: 0)
            is (>= 0xFFE1 and <= 0xFFEE)
                or (>= 0xFE01 and <= 0xFE13)
                or 0xFF7E
                or 0xFF7F;

    /// <summary>Handles everything that the input method has sent: finished text, returned keys and signals.</summary>
    private void HandleEvents()
    {
        XKeyEvent next;
        bool isFirstKey = true;
        int textIndex = finishedTexts.Count;
        while (XPending(display) > 0)
        {
            _ = XNextEvent(display, &next);
            if (next.Type is not (KeyPress or KeyRelease))
            {
                // This may be a message of the input method. Xlib then turns it into events for the loop.
                _ = XFilterEvent(&next, 0);
                isFirstKey = true;
                textIndex = finishedTexts.Count;
                continue;
            }

            // Xlib must see the first event of a message, to know that it comes from the input method. It would take
            // the others for new keys and send them to the input method again, so they are not shown to it.
            if (isFirstKey)
                _ = XFilterEvent(&next, 0);
            isFirstKey = false;

            if (next is { Type: KeyRelease, KeyCode: UnusedKeyCode })
            {
                isSignalPending = false;
            }
            else if (next.KeyCode != 0)
            {
                hasReturnedKey |= next.Type == KeyPress;
            }
            else
            {
                // An event without a key contains finished text. Xlib returns the texts of a message in reverse order.
                string text = ReadFinishedText(&next);
                if (text != "")
                    finishedTexts.Insert(textIndex, text);
            }
        }
    }

    private string ReadFinishedText(XKeyEvent* input)
    {
        const int bufferTooSmall = -1;
        nint keySymbol;
        int status = bufferTooSmall;
        int length = 1024;
        byte[] text = [];
        while (status == bufferTooSmall)
        {
            // If the buffer is too small, Xlib returns the length that it needs.
            text = new byte[length];
            fixed (byte* start = text)
                length = Xutf8LookupString(context, input, start, text.Length, &keySymbol, &status);
        }

        return Encoding.UTF8.GetString(text, 0, length);
    }
}
