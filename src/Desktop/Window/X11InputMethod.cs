using System.Diagnostics;
using SDL;
using static Orvane.Desktop.Xlib;

namespace Orvane.Desktop;

/// <summary>
/// While the player types into a text field, sends each key to their input method first, which combines keys into
/// Korean syllables or Chinese words. The reply may take several frames. Later keys and clicks wait for it, so that
/// nothing changes its order. The game itself does not wait.
/// </summary>
/// <param name="name">The player's setting for the window system, such as "@im=nabi".</param>
/// <param name="getCaret">Returns where the caret of a text field is on the desktop.</param>
internal sealed class X11InputMethod(string name, Func<TextField, Rect> getCaret) : IDisposable
{
    /// <summary>
    /// How long a frame may wait for replies. Most take less than a millisecond, so a letter appears in the same frame
    /// in which its key was pressed.
    /// </summary>
    private static readonly TimeSpan MaxWaitPerFrame = TimeSpan.FromMilliseconds(8);

    /// <summary>If a reply takes longer, the input method has crashed or hangs.</summary>
    private static readonly TimeSpan MaxReplyTime = TimeSpan.FromSeconds(3);

    /// <summary>
    /// The most that one frame adds to the reply time. A computer that is so slow also slows the input method down.
    /// </summary>
    private static readonly TimeSpan MaxFrameTime = TimeSpan.FromSeconds(0.1);

    /// <summary>
    /// Time between two requests for news. The player may click a suggestion of the input method, or start another one,
    /// without pressing a key in the game.
    /// </summary>
    private static readonly TimeSpan NewsInterval = TimeSpan.FromSeconds(0.1);

    /// <summary>Modifier keys as SDL reports them, and their bits for Xlib.</summary>
    private static readonly (SDL_Keymod Modifier, uint XlibBit)[] Modifiers =
    [
        (SDL_Keymod.SDL_KMOD_SHIFT, 1),
        (SDL_Keymod.SDL_KMOD_CAPS, 2),
        (SDL_Keymod.SDL_KMOD_CTRL, 4),
        (SDL_Keymod.SDL_KMOD_ALT, 8),
        (SDL_Keymod.SDL_KMOD_NUM, 16),
        (SDL_Keymod.SDL_KMOD_GUI, 64),
        (SDL_Keymod.SDL_KMOD_MODE, 128),
    ];

    private X11InputContext context = new(name);
    private TextField? textField;

    /// <summary>The request that the input method is working on, or null.</summary>
    private Task<InputMethodReply>? pendingReply;

    private RequestKind pendingKind;

    /// <summary>How long the input method has been working on the request.</summary>
    private TimeSpan replyTime;

    /// <summary>How much longer this frame may wait for replies.</summary>
    private TimeSpan waitTimeLeft;

    /// <summary>When the input method was last asked for something.</summary>
    private long lastContact;

    /// <summary>Unfinished text that the text field shows.</summary>
    private string draft = "";

    /// <summary>True if the input method may have unfinished text.</summary>
    private bool mayHaveDraft;

    /// <summary>
    /// True if a click or key in this frame may move the focus. It is only known after the frame whether the next key
    /// is for a text field.
    /// </summary>
    private bool mayFocusMove;

    /// <summary>
    /// After a key, SDL sends the letter that it types. This is true if the letter is for the game, and null if no
    /// letter is expected.
    /// </summary>
    private bool? isNextLetterForGame;

    private SDL_Keymod lastModifiers;

    private enum RequestKind
    {
        /// <summary>Handle a key.</summary>
        Key,

        /// <summary>Finish the text.</summary>
        Finish,

        /// <summary>Return text that was finished without a key.</summary>
        News,
    }

    /// <summary>Follows the focus, and asks for news from time to time. Call it after each frame.</summary>
    /// <param name="activeField">
    /// The text field that the player types into, or null if there is none or another window has the keyboard.
    /// </param>
    public void Update(TextField? activeField, InputQueue queue)
    {
        mayFocusMove = false;
        if (activeField != textField)
            ChangeField(activeField, queue);
        if (activeField != null && IsTimeForNews())
        {
            // News are not urgent, so the frame does not wait for them.
            waitTimeLeft = TimeSpan.Zero;
            if (pendingReply != null || context.IsConnected)
            {
                RequestReply(RequestKind.News, queue);
            }
            else
            {
                lastContact = Stopwatch.GetTimestamp();
                context.TryConnect();
            }
        }

        waitTimeLeft = MaxWaitPerFrame;
    }

    /// <summary>
    /// Offers an event to the input method. Returns false if the input method uses it, and true if it is for the game.
    /// Returns null if that is not known yet: the caller must offer it again in the next frame, before later events.
    /// </summary>
    public bool? Offer(in SDL_Event input, InputQueue queue)
    {
        if (input.Type == SDL_EventType.SDL_EVENT_TEXT_INPUT && isNextLetterForGame != null)
        {
            bool? isForGame = isNextLetterForGame;
            isNextLetterForGame = null;
            return isForGame;
        }

        if (input.Type is SDL_EventType.SDL_EVENT_KEY_DOWN or SDL_EventType.SDL_EVENT_KEY_UP)
            return OfferKey(input.key, queue);

        // A click ends unfinished text. So does a letter that does not belong to a single key, because SDL has made it
        // of an accent and a letter.
        bool endsDraft =
            input.Type
            is SDL_EventType.SDL_EVENT_TEXT_INPUT
                or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN
                or SDL_EventType.SDL_EVENT_FINGER_DOWN;
        if (endsDraft && !TryFinishDraft(queue))
            return null;

        isNextLetterForGame = null;
        mayFocusMove |=
            input.Type
                is SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN
                    or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP
                    or SDL_EventType.SDL_EVENT_FINGER_DOWN
                    or SDL_EventType.SDL_EVENT_FINGER_UP;
        return true;
    }

    public void Dispose() => context.Dispose();

    private bool IsTimeForNews()
    {
        if (pendingReply != null)
            return pendingKind == RequestKind.News;
        return Stopwatch.GetElapsedTime(lastContact) > NewsInterval;
    }

    /// <summary>Makes the input method finish its text. Returns false until it has done so.</summary>
    private bool TryFinishDraft(InputQueue queue)
    {
        if (!mayHaveDraft)
            return true;
        if (RequestReply(RequestKind.Finish, queue) == null)
            return false;
        mayHaveDraft = false;
        return true;
    }

    /// <summary>Like <see cref="Offer"/>, for a key that was pressed or released.</summary>
    private bool? OfferKey(in SDL_KeyboardEvent key, InputQueue queue)
    {
        if (!key.down)
        {
            if (context.IsConnected && textField != null)
                context.SendRelease(ToXlib(key));
            lastModifiers = key.mod;
            isNextLetterForGame = null;
            return true;
        }

        bool? isForGame = OfferPress(key, queue);
        if (isForGame == null)
            return null;

        lastModifiers = key.mod;
        isNextLetterForGame = isForGame;
        bool isFocusKey =
            key.scancode
            is SDL_Scancode.SDL_SCANCODE_ESCAPE
                or SDL_Scancode.SDL_SCANCODE_TAB
                or SDL_Scancode.SDL_SCANCODE_RETURN
                or SDL_Scancode.SDL_SCANCODE_KP_ENTER;
        mayFocusMove |= isForGame == true && isFocusKey;
        return isForGame;
    }

    /// <summary>
    /// Like <see cref="Offer"/>, for a key that was pressed. The input method only gets keys for a text field.
    /// </summary>
    private bool? OfferPress(in SDL_KeyboardEvent key, InputQueue queue)
    {
        bool isKeyPending = pendingReply != null && pendingKind == RequestKind.Key;
        if (!isKeyPending && !context.IsConnected)
            return true;
        if (mayFocusMove)
            return null;
        if (!isKeyPending && textField == null)
            return true;
        return RequestReply(RequestKind.Key, queue, ToXlib(key))?.ReturnsKey;
    }

    /// <summary>Converts SDL's event of a key into the one that Xlib expects.</summary>
    private XKeyEvent ToXlib(in SDL_KeyboardEvent key)
    {
        // Xlib expects the modifiers from before the event. That only makes a difference if the key itself is a
        // modifier.
        bool isModifier = key.scancode is >= SDL_Scancode.SDL_SCANCODE_LCTRL and <= SDL_Scancode.SDL_SCANCODE_RGUI;
        var pressedModifiers = isModifier ? lastModifiers : key.mod;
        uint state = 0;
        foreach (var (modifier, xlibBit) in Modifiers)
        {
            if ((pressedModifiers & modifier) != 0)
                state |= xlibBit;
        }

        const int nanosecondsPerMillisecond = 1_000_000;
        return new XKeyEvent
        {
            Type = key.down ? KeyPress : KeyRelease,
            Time = (nuint)(key.timestamp / nanosecondsPerMillisecond),
            State = state,
            KeyCode = key.raw,
        };
    }

    /// <summary>
    /// Ends the unfinished text of the last text field, and tells the input method about the new one.
    /// </summary>
    private void ChangeField(TextField? newField, InputQueue queue)
    {
        // The text stays in the field that the player has left. It must count as finished. Otherwise the next letter
        // would replace it if the player comes back.
        if (newField == null)
            SendToGame(text: draft, newDraft: "", queue);
        textField = newField;
        draft = "";
        if (mayHaveDraft)
            _ = context.Finish();
        mayHaveDraft = false;
        context.SetFocus(newField != null);
    }

    /// <summary>
    /// Sends a request to the input method, or waits for a request of the same kind that was sent before. Returns null
    /// if there is no reply yet. The caller must then repeat the call in the next frame.
    /// </summary>
    private InputMethodReply? RequestReply(RequestKind kind, InputQueue queue, in XKeyEvent key = default)
    {
        // A request of another kind must be finished first.
        if (pendingReply != null && pendingKind != kind && WaitForReply(queue) == null)
            return null;
        if (pendingReply == null)
        {
            pendingKind = kind;
            replyTime = TimeSpan.Zero;
            lastContact = Stopwatch.GetTimestamp();
            pendingReply = kind switch
            {
                RequestKind.Key => context.SendKey(key),
                RequestKind.Finish => context.Finish(),
                _ => context.ReadNews(getCaret(textField!)),
            };
        }

        return WaitForReply(queue);
    }

    /// <summary>
    /// Waits for the reply, as long as this frame may. Passes the text of the reply on to the game. Returns null if
    /// there is no reply yet.
    /// </summary>
    private InputMethodReply? WaitForReply(InputQueue queue)
    {
        long start = Stopwatch.GetTimestamp();
        bool hasReplied = pendingReply!.Wait(waitTimeLeft);
        var waited = Stopwatch.GetElapsedTime(start);
        waitTimeLeft = waited < waitTimeLeft ? waitTimeLeft - waited : TimeSpan.Zero;

        var sinceLastContact = Stopwatch.GetElapsedTime(lastContact);
        replyTime += sinceLastContact < MaxFrameTime ? sinceLastContact : MaxFrameTime;
        lastContact = Stopwatch.GetTimestamp();
        if (!hasReplied && replyTime < MaxReplyTime)
            return null;

        InputMethodReply reply;
        if (hasReplied)
        {
            reply = pendingReply.Result;
            mayHaveDraft = mayHaveDraft || reply.Draft != "" || !reply.ReturnsKey;
        }
        else
        {
            // The input method hangs. The game keeps the unfinished text and handles the key itself, so that nothing is
            // lost, and connects again. The old thread ends if the input method ever replies.
            context.Dispose();
            context = new X11InputContext(name);
            reply = new InputMethodReply(draft, Draft: "", ReturnsKey: true);
            mayHaveDraft = false;
        }

        pendingReply = null;
        SendToGame(reply.Text, reply.Draft, queue);
        return reply;
    }

    /// <summary>Passes finished and unfinished text on to the game.</summary>
    private void SendToGame(string text, string newDraft, InputQueue queue)
    {
        queue.Type(text);

        // Finished text replaces the unfinished text that the field shows.
        string shownDraft = text == "" ? draft : "";
        if (newDraft != shownDraft)
            queue.Add(new InputEvent(InputKind.Letter, Draft: newDraft));
        draft = newDraft;
    }
}
