using System.Collections.Frozen;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Orvane.Desktop;

/// <summary>
/// Hands on to the engine what the player does by mouse, fingers, keyboard, input method and gamepad, in its order.
/// </summary>
internal sealed unsafe class WindowInput : IDisposable
{
    private const float ReactionSeconds = 0.35f;

    /// <summary>In the order of <see cref="KeyboardLayout.American"/>.</summary>
    private static readonly SDL_Scancode[] Lettered =
    [
        .. Enumerable.Range(0, 26).Select(i => SDL_Scancode.SDL_SCANCODE_A + i),
        SDL_Scancode.SDL_SCANCODE_SEMICOLON,
        SDL_Scancode.SDL_SCANCODE_APOSTROPHE,
        SDL_Scancode.SDL_SCANCODE_COMMA,
        SDL_Scancode.SDL_SCANCODE_PERIOD,
        SDL_Scancode.SDL_SCANCODE_SLASH,
        SDL_Scancode.SDL_SCANCODE_LEFTBRACKET,
        SDL_Scancode.SDL_SCANCODE_RIGHTBRACKET,
        SDL_Scancode.SDL_SCANCODE_BACKSLASH,
    ];

    private static readonly FrozenDictionary<SDL_Scancode, Key> Keys = List();

    /// <summary>What is written below the digits of the number block.</summary>
    private static readonly FrozenDictionary<SDL_Scancode, Key> BelowDigits = new Dictionary<SDL_Scancode, Key>
    {
        [SDL_Scancode.SDL_SCANCODE_KP_7] = Key.Home,
        [SDL_Scancode.SDL_SCANCODE_KP_8] = Key.Up,
        [SDL_Scancode.SDL_SCANCODE_KP_9] = Key.PageUp,
        [SDL_Scancode.SDL_SCANCODE_KP_4] = Key.Left,
        [SDL_Scancode.SDL_SCANCODE_KP_6] = Key.Right,
        [SDL_Scancode.SDL_SCANCODE_KP_1] = Key.End,
        [SDL_Scancode.SDL_SCANCODE_KP_2] = Key.Down,
        [SDL_Scancode.SDL_SCANCODE_KP_3] = Key.PageDown,
        [SDL_Scancode.SDL_SCANCODE_KP_PERIOD] = Key.Delete,
    }.ToFrozenDictionary();

    private static readonly Vector2 Beside = new(-10000, -10000);

    private readonly SDL_Window* window;
    private readonly Gamepads pads = new();
    private readonly X11InputMethod? method;
    private readonly SDL_Cursor*[] cursors = new SDL_Cursor*[Enum.GetValues<PointerShape>().Length];
    private PointerShape shape;
    private TextField? field;
    private string draft = "";
    private string keyboard = KeyboardLayout.American;
    private bool mouseHeld;

    public WindowInput(SDL_Window* window)
    {
        this.window = window;
        if (SDL_GetCurrentVideoDriver() == "x11")
        {
            method = new X11InputMethod(
                Environment.GetEnvironmentVariable(WindowSystem.InputMethodChoice) ?? "",
                PlaceOf
            );
            SDL_AddEventWatch(&AwaitLetters, 0);
        }

        HeedKeyboard();
    }

    /// <summary>The player has closed the window.</summary>
    public bool IsClosed { get; private set; }

    /// <summary>
    /// Whether what the player presses comes here: another window may have the keys, or his gamepad have fallen out.
    /// </summary>
    public bool HasKeys => HasFocus && !(pads.HasLost && Input.IsUsingGamepad);

    /// <summary>What F12 does, if anything.</summary>
    public Action? Inspected { get; set; }

    private bool HasFocus => (SDL_GetWindowFlags(window) & SDL_WindowFlags.SDL_WINDOW_INPUT_FOCUS) != 0;

    public void Poll()
    {
        var queue = InputQueue.Current;
        queue.ReactionSeconds = ReactionSeconds;
        SDL_PumpEvents();
        pads.Poll(queue, listens: HasFocus);
        for (SDL_Event next; Has(&next, SDL_EventAction.SDL_PEEKEVENT); )
        {
            bool? passes = method == null ? true : method.Passes(next, queue);
            if (passes == null)
                break;
            if (Has(&next, SDL_EventAction.SDL_GETEVENT) && passes == true)
                Take(next, queue);
        }
    }

    public void ShowPointer(PointerShape wanted)
    {
        if (wanted == shape)
            return;
        shape = wanted;
        if (cursors[(int)wanted] == null)
        {
            cursors[(int)wanted] = SDL_CreateSystemCursor(
                wanted switch
                {
                    PointerShape.Hand => SDL_SystemCursor.SDL_SYSTEM_CURSOR_POINTER,
                    PointerShape.Text => SDL_SystemCursor.SDL_SYSTEM_CURSOR_TEXT,
                    _ => SDL_SystemCursor.SDL_SYSTEM_CURSOR_DEFAULT,
                }
            );
        }

        SDL_SetCursor(cursors[(int)wanted]);
    }

    /// <summary>
    /// After each frame. An input method is only there for a player who writes, and would keep his keys from the game.
    /// </summary>
    /// <param name="written">What takes the player's letters; none if he does not write.</param>
    public void HeedWriting(TextField? written)
    {
        written = HasFocus ? written : null;
        if (method != null)
        {
            method.Follow(written, InputQueue.Current);
        }
        else if (written != field)
        {
            // What stands in a text stays there. If the player comes back to it, his next letter must not replace it.
            if (written == null)
                FinishDraft(InputQueue.Current);
            draft = "";
        }

        if (SDL_TextInputActive(window) != (written != null))
            _ = written == null ? SDL_StopTextInput(window) : SDL_StartTextInput(window);
        field = written;
        if (method != null || field.OrNull() is not { } text)
            return;
        var caret = CaretOf(text);
        var area = new SDL_Rect
        {
            x = (int)caret.X,
            y = (int)caret.Y,
            w = (int)caret.Width + 1,
            h = (int)caret.Height,
        };
        SDL_SetTextInputArea(window, &area, 0);
    }

    public void Dispose()
    {
        SDL_RemoveEventWatch(&AwaitLetters, 0);
        method?.Dispose();
        pads.Dispose();
        foreach (var cursor in cursors)
            SDL_DestroyCursor(cursor);
    }

    // What is clicked or entered may take the letters that come in the same frame. In play there should be none: an
    // accent would keep the next key to itself.
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static SDLBool AwaitLetters(nint unused, SDL_Event* next)
    {
        if (
            next->Type
            is SDL_EventType.SDL_EVENT_KEY_DOWN
                or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN
                or SDL_EventType.SDL_EVENT_FINGER_DOWN
        )
        {
            SDL_StartTextInput(SDL_GetWindowFromEvent(next));
        }
        return true;
    }

    private static bool Has(SDL_Event* next, SDL_EventAction action) =>
        SDL_PeepEvents(next, 1, action, (uint)SDL_EventType.SDL_EVENT_FIRST, (uint)SDL_EventType.SDL_EVENT_LAST) > 0;

    private static FrozenDictionary<SDL_Scancode, Key> List()
    {
        var keys = new Dictionary<SDL_Scancode, Key>
        {
            [SDL_Scancode.SDL_SCANCODE_0] = Key.Digit0,
            [SDL_Scancode.SDL_SCANCODE_SPACE] = Key.Space,
            [SDL_Scancode.SDL_SCANCODE_RETURN] = Key.Enter,
            [SDL_Scancode.SDL_SCANCODE_KP_ENTER] = Key.Enter,
            [SDL_Scancode.SDL_SCANCODE_ESCAPE] = Key.Escape,
            [SDL_Scancode.SDL_SCANCODE_TAB] = Key.Tab,
            [SDL_Scancode.SDL_SCANCODE_BACKSPACE] = Key.Backspace,
            [SDL_Scancode.SDL_SCANCODE_DELETE] = Key.Delete,
            [SDL_Scancode.SDL_SCANCODE_HOME] = Key.Home,
            [SDL_Scancode.SDL_SCANCODE_END] = Key.End,
            [SDL_Scancode.SDL_SCANCODE_PAGEUP] = Key.PageUp,
            [SDL_Scancode.SDL_SCANCODE_PAGEDOWN] = Key.PageDown,
            [SDL_Scancode.SDL_SCANCODE_LEFT] = Key.Left,
            [SDL_Scancode.SDL_SCANCODE_RIGHT] = Key.Right,
            [SDL_Scancode.SDL_SCANCODE_UP] = Key.Up,
            [SDL_Scancode.SDL_SCANCODE_DOWN] = Key.Down,
            [SDL_Scancode.SDL_SCANCODE_LSHIFT] = Key.Shift,
            [SDL_Scancode.SDL_SCANCODE_RSHIFT] = Key.Shift,
            [SDL_Scancode.SDL_SCANCODE_LCTRL] = Key.Control,
            [SDL_Scancode.SDL_SCANCODE_RCTRL] = Key.Control,
            [SDL_Scancode.SDL_SCANCODE_LGUI] = Key.Control,
            [SDL_Scancode.SDL_SCANCODE_RGUI] = Key.Control,
        };
        for (int i = 0; i < Lettered.Length; i++)
            keys[Lettered[i]] = Key.A + i;
        for (int i = 1; i < 10; i++)
            keys[SDL_Scancode.SDL_SCANCODE_1 + i - 1] = Key.Digit0 + i;
        return keys.ToFrozenDictionary();
    }

    private void Take(in SDL_Event next, InputQueue queue)
    {
        switch (next.Type)
        {
            case SDL_EventType.SDL_EVENT_QUIT or SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED:
                IsClosed = true;
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_LEAVE_FULLSCREEN
            or (>= SDL_EventType.SDL_EVENT_DISPLAY_FIRST and <= SDL_EventType.SDL_EVENT_DISPLAY_LAST):
                WindowPlace.Fetch(window);
                break;
            case SDL_EventType.SDL_EVENT_KEYMAP_CHANGED:
                HeedKeyboard();
                break;
            case SDL_EventType.SDL_EVENT_GAMEPAD_ADDED:
                pads.Plug(next.gdevice.which);
                break;
            case SDL_EventType.SDL_EVENT_KEY_DOWN or SDL_EventType.SDL_EVENT_KEY_UP:
                TakeKey(next.key, queue);
                break;
            case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                draft = Marshal.PtrToStringUTF8((nint)next.edit.text)!;
                queue.Add(new InputEvent(InputKind.Letter, Draft: draft));
                break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                queue.Type(Marshal.PtrToStringUTF8((nint)next.text.text));
                draft = "";
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                queue.Move(ToInterface(next.motion.x, next.motion.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP:
                TakeButton(next.button, queue);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL when next.wheel.y != 0:
                queue.Wheel(ToInterface(next.wheel.mouse_x, next.wheel.mouse_y), next.wheel.y);
                break;

            // Beside the window the mouse rests on nothing, unless it is still dragging.
            case SDL_EventType.SDL_EVENT_WINDOW_MOUSE_LEAVE when !mouseHeld:
                queue.Move(Beside);
                break;
            case SDL_EventType.SDL_EVENT_FINGER_DOWN
            or SDL_EventType.SDL_EVENT_FINGER_UP
            or SDL_EventType.SDL_EVENT_FINGER_MOTION
            or SDL_EventType.SDL_EVENT_FINGER_CANCELED:
                TakeFinger(next.tfinger, queue);
                break;
        }
    }

    private void TakeKey(in SDL_KeyboardEvent key, InputQueue queue)
    {
        bool isStruck = key.down && !key.repeat;
        if (isStruck && key.scancode == SDL_Scancode.SDL_SCANCODE_F11)
            SDL_SetWindowFullscreen(window, (SDL_GetWindowFlags(window) & SDL_WindowFlags.SDL_WINDOW_FULLSCREEN) == 0);
        if (isStruck && key.scancode == SDL_Scancode.SDL_SCANCODE_F12)
            Inspected?.Invoke();
        if (
            Keys.TryGetValue(key.scancode, out var known)
            || (!WritesDigit(key) && BelowDigits.TryGetValue(key.scancode, out known))
        )
        {
            queue.Add(
                new InputEvent(
                    key.repeat ? InputKind.KeyRepeat
                        : key.down ? InputKind.KeyDown
                        : InputKind.KeyUp,
                    Key: known
                )
            );
        }

        // Windows calls AltGr Control and Alt, and a letter that it writes is no order.
        if (key.down && key.scancode == SDL_Scancode.SDL_SCANCODE_RALT)
            queue.KeyUp(Key.Control);
    }

    // Shift takes Num Lock back. A key that goes up may have gone down before either did.
    private static bool WritesDigit(in SDL_KeyboardEvent key) =>
        key.down
        && (
            OperatingSystem.IsMacOS()
            || (key.mod & (SDL_Keymod.SDL_KMOD_NUM | SDL_Keymod.SDL_KMOD_SHIFT)) == SDL_Keymod.SDL_KMOD_NUM
        );

    private void TakeButton(in SDL_MouseButtonEvent button, InputQueue queue)
    {
        // A click finds the text finished.
        if (button.down)
            FinishDraft(queue);
        var point = ToInterface(button.x, button.y);
        if (button.Button == SDLButton.SDL_BUTTON_LEFT)
        {
            mouseHeld = button.down;
            queue.Add(new InputEvent(button.down ? InputKind.TouchDown : InputKind.TouchUp, point));
        }
        else if (button.Button == SDLButton.SDL_BUTTON_RIGHT && button.down)
        {
            queue.RightClick(point);
        }
    }

    // Finger 0 is the mouse. One that the system takes away is lifted where it clicks nothing.
    private void TakeFinger(in SDL_TouchFingerEvent finger, InputQueue queue)
    {
        // A touchpad's fingers already move the mouse.
        if (
            SDL_GetTouchDeviceType(finger.touchID)
            is SDL_TouchDeviceType.SDL_TOUCH_DEVICE_INDIRECT_ABSOLUTE
                or SDL_TouchDeviceType.SDL_TOUCH_DEVICE_INDIRECT_RELATIVE
        )
        {
            return;
        }
        if (finger.type == SDL_EventType.SDL_EVENT_FINGER_DOWN)
            FinishDraft(queue);
        var kind = finger.type switch
        {
            SDL_EventType.SDL_EVENT_FINGER_DOWN => InputKind.TouchDown,
            SDL_EventType.SDL_EVENT_FINGER_MOTION => InputKind.PointerMove,
            _ => InputKind.TouchUp,
        };
        var point =
            finger.type == SDL_EventType.SDL_EVENT_FINGER_CANCELED
                ? Beside
                : Screen.FromViewport(new Vector2(finger.x, 1 - finger.y));
        queue.Add(new InputEvent(kind, point, Finger: (int)((ulong)finger.fingerID % int.MaxValue) + 1));
    }

    private void FinishDraft(InputQueue queue)
    {
        if (draft == "")
            return;
        queue.Type(draft);
        draft = "";
        SDL_StopTextInput(window);
        SDL_StartTextInput(window);
    }

    /// <summary>Where the player writes, from the window's top left.</summary>
    private Rect CaretOf(TextField text)
    {
        var (caret, size) = (text.CaretBounds, WindowPlace.SizeOf(window));
        var (low, high) = (Screen.ToViewport(caret.Min) * size, Screen.ToViewport(caret.Max) * size);
        return Rect.Between(new Vector2(low.X, size.Y - high.Y), new Vector2(high.X, size.Y - low.Y));
    }

    /// <summary>Likewise from the screen's.</summary>
    private Rect PlaceOf(TextField text)
    {
        int x,
            y;
        SDL_GetWindowPosition(window, &x, &y);
        return CaretOf(text).Moved(new Vector2(x, y));
    }

    private Vector2 ToInterface(float x, float y)
    {
        var size = WindowPlace.SizeOf(window);
        return Screen.FromViewport(new Vector2(x / size.X, 1 - y / size.Y));
    }

    // Whoever writes Greek or Russian for a while keeps the letters of his last layout.
    private void HeedKeyboard()
    {
        string now = string.Concat(
            Lettered.Select(place =>
                (uint)SDL_GetKeyFromScancode(place, SDL_Keymod.SDL_KMOD_NONE, false)
                    is > ' '
                        and <= char.MaxValue
                        and var letter
                    ? letter == 'ı'
                        ? 'I'
                        : char.ToUpperInvariant((char)letter)
                    : '\0'
            )
        );
        if (now != keyboard && KeyboardLayout.HasAlphabet(now))
            Device.Current.KeyboardLayout = new KeyboardLayout(keyboard = now);
    }
}
