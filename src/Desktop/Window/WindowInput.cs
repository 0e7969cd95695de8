using System.Collections.Frozen;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Orvane.Desktop;

/// <summary>
/// Passes the player's input on to the engine, in the order in which it happened: mouse, touch, keyboard, input method
/// and gamepads.
/// </summary>
internal sealed unsafe class WindowInput : IDisposable
{
    /// <summary>
    /// Time that a player needs to notice a new button. See <see cref="InputQueue.ReactionSeconds"/>.
    /// </summary>
    private const float ReactionSeconds = 0.35f;

    /// <summary>
    /// X11 can report a short click twice: at once, and again when the window manager has passed it on. No player
    /// presses the same button again this soon.
    /// </summary>
    private const ulong ShortestDoubleClick = 80 * SDL_NS_PER_MS;

    /// <summary>The keys with letters and punctuation, in the order of <see cref="KeyboardLayout.American"/>.</summary>
    private static readonly SDL_Scancode[] LetterKeys =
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

    private static readonly FrozenDictionary<SDL_Scancode, Key> Keys = CreateKeys();

    /// <summary>What the keys of the numeric keypad do while Num Lock is off.</summary>
    private static readonly FrozenDictionary<SDL_Scancode, Key> KeypadWithoutNumLock = new Dictionary<SDL_Scancode, Key>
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

    /// <summary>A position outside the window, where no widget can be.</summary>
    private static readonly Vector2 OutsideWindow = new(-10000, -10000);

    private readonly SDL_Window* window;
    private readonly Gamepads gamepads = new();

    /// <summary>The player's input method, or null if the window system handles it.</summary>
    private readonly X11InputMethod? inputMethod;

    private readonly SDL_Cursor*[] cursors = new SDL_Cursor*[Enum.GetValues<PointerShape>().Length];
    private PointerShape pointerShape;
    private TextField? textField;

    /// <summary>Unfinished text of SDL's input method, such as a Korean syllable. Empty if there is none.</summary>
    private string draft = "";

    /// <summary>The letters on <see cref="LetterKeys"/>.</summary>
    private string keyboardLetters = KeyboardLayout.American;

    private bool isMouseButtonDown;
    private ulong mouseButtonPressedAt;

    /// <summary>The mouse button whose last click is only reported again, or 0.</summary>
    private byte echoedMouseButton;

    public WindowInput(SDL_Window* window)
    {
        this.window = window;
        if (SDL_GetCurrentVideoDriver() == "x11")
        {
            string name = Environment.GetEnvironmentVariable(WindowSystem.InputMethodVariable) ?? "";
            inputMethod = new X11InputMethod(name, CaretOnScreen);
            SDL_AddEventWatch(&StartTextInput, 0);
        }

        UpdateKeyboardLayout();
    }

    public bool IsClosed { get; private set; }

    /// <summary>
    /// False if the player can't control the game: another window has the keyboard, or their gamepad is disconnected.
    /// </summary>
    public bool CanReceiveInput
    {
        get
        {
            bool isGamepadMissing = gamepads.IsLastUsedDisconnected && Input.IsUsingGamepad;
            return HasFocus && !isGamepadMissing;
        }
    }

    /// <summary>Called when the player presses F12, or null.</summary>
    public Action? Inspected { get; set; }

    private bool HasFocus => (SDL_GetWindowFlags(window) & SDL_WindowFlags.SDL_WINDOW_INPUT_FOCUS) != 0;

    /// <summary>Adds all input since the last frame to the engine's queue.</summary>
    public void Poll()
    {
        var queue = InputQueue.Current;
        queue.ReactionSeconds = ReactionSeconds;
        SDL_PumpEvents();
        gamepads.Poll(queue, HasFocus);
        SDL_Event next;
        while (TryGetEvent(&next, SDL_EventAction.SDL_PEEKEVENT))
        {
            // The input method may still be working on an earlier key. Then this event waits for the next frame.
            bool? isForGame = inputMethod == null ? true : inputMethod.Offer(next, queue);
            if (isForGame == null)
                break;

            // Now the event is removed from SDL's queue.
            if (TryGetEvent(&next, SDL_EventAction.SDL_GETEVENT) && isForGame == true)
                HandleEvent(next, queue);
        }
    }

    public void ShowPointer(PointerShape shape)
    {
        if (shape == pointerShape)
            return;
        pointerShape = shape;
        ref var cursor = ref cursors[(int)shape];
        if (cursor == null)
        {
            cursor = SDL_CreateSystemCursor(
                shape switch
                {
                    PointerShape.Hand => SDL_SystemCursor.SDL_SYSTEM_CURSOR_POINTER,
                    PointerShape.Text => SDL_SystemCursor.SDL_SYSTEM_CURSOR_TEXT,
                    _ => SDL_SystemCursor.SDL_SYSTEM_CURSOR_DEFAULT,
                }
            );
        }

        SDL_SetCursor(cursor);
    }

    /// <summary>
    /// Turns text input on or off. Call it after each frame. Text input is only on while the player types, because an
    /// input method would otherwise take the keys that control the game.
    /// </summary>
    /// <param name="activeField">The text field that the player types into, or null.</param>
    public void UpdateTextInput(TextField? activeField)
    {
        if (!HasFocus)
            activeField = null;
        if (inputMethod != null)
            inputMethod.Update(activeField, InputQueue.Current);
        else if (activeField != textField)
            EndDraft(isFieldLeft: activeField == null);

        bool shouldBeOn = activeField != null;
        if (SDL_TextInputActive(window) != shouldBeOn)
        {
            if (shouldBeOn)
                SDL_StartTextInput(window);
            else
                SDL_StopTextInput(window);
        }

        textField = activeField;
        if (inputMethod == null && textField.OrNull() is { } field)
            ShowCaretToInputMethod(field);
    }

    public void Dispose()
    {
        SDL_RemoveEventWatch(&StartTextInput, 0);
        inputMethod?.Dispose();
        gamepads.Dispose();
        foreach (var cursor in cursors)
            SDL_DestroyCursor(cursor);
    }

    /// <summary>
    /// Turns text input on at each click and key press. SDL calls this for every event. The click or key may move the
    /// focus to a text field, and letters that follow in the same frame are meant for that field. After the frame,
    /// <see cref="UpdateTextInput"/> turns text input off again if no text field has the focus.
    /// </summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static SDLBool StartTextInput(nint unused, SDL_Event* next)
    {
        bool canMoveFocus =
            next->Type
            is SDL_EventType.SDL_EVENT_KEY_DOWN
                or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN
                or SDL_EventType.SDL_EVENT_FINGER_DOWN;
        if (canMoveFocus)
            SDL_StartTextInput(SDL_GetWindowFromEvent(next));
        return true;
    }

    /// <summary>Reads the next event, and removes it from SDL's queue if the action says so.</summary>
    private static bool TryGetEvent(SDL_Event* next, SDL_EventAction action)
    {
        const uint first = (uint)SDL_EventType.SDL_EVENT_FIRST;
        const uint last = (uint)SDL_EventType.SDL_EVENT_LAST;
        return SDL_PeepEvents(next, 1, action, first, last) > 0;
    }

    /// <summary>Returns the engine's key for each key of the keyboard that the game uses.</summary>
    private static FrozenDictionary<SDL_Scancode, Key> CreateKeys()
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
        for (int i = 0; i < LetterKeys.Length; i++)
            keys[LetterKeys[i]] = Key.A + i;
        for (int digit = 1; digit <= 9; digit++)
            keys[SDL_Scancode.SDL_SCANCODE_1 + digit - 1] = Key.Digit0 + digit;
        return keys.ToFrozenDictionary();
    }

    /// <summary>Handles an event of the window, keyboard, mouse, touch screen or input method.</summary>
    private void HandleEvent(in SDL_Event input, InputQueue queue)
    {
        switch (input.Type)
        {
            case SDL_EventType.SDL_EVENT_QUIT or SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED:
                IsClosed = true;
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_LEAVE_FULLSCREEN
            or (>= SDL_EventType.SDL_EVENT_DISPLAY_FIRST and <= SDL_EventType.SDL_EVENT_DISPLAY_LAST):
                WindowPlacement.MoveIntoView(window);
                break;
            case SDL_EventType.SDL_EVENT_KEYMAP_CHANGED:
                UpdateKeyboardLayout();
                break;
            case SDL_EventType.SDL_EVENT_GAMEPAD_ADDED:
                gamepads.Connect(input.gdevice.which);
                break;
            case SDL_EventType.SDL_EVENT_KEY_DOWN or SDL_EventType.SDL_EVENT_KEY_UP:
                HandleKey(input.key, queue);
                break;
            case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                draft = Marshal.PtrToStringUTF8((nint)input.edit.text)!;
                queue.Add(new InputEvent(InputKind.Letter, Draft: draft));
                break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                queue.Type(Marshal.PtrToStringUTF8((nint)input.text.text));
                draft = "";
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                queue.Move(ToInterface(input.motion.x, input.motion.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP:
                if (!DetectClickEcho(input.button))
                    HandleMouseButton(input.button, queue);
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL when input.wheel.y != 0:
                queue.Wheel(ToInterface(input.wheel.mouse_x, input.wheel.mouse_y), input.wheel.y);
                break;

            // The mouse has left the window, so no widget may stay highlighted. While the player drags something, the
            // mouse keeps its last position.
            case SDL_EventType.SDL_EVENT_WINDOW_MOUSE_LEAVE when !isMouseButtonDown:
                queue.Move(OutsideWindow);
                break;
            case SDL_EventType.SDL_EVENT_FINGER_DOWN
            or SDL_EventType.SDL_EVENT_FINGER_UP
            or SDL_EventType.SDL_EVENT_FINGER_MOTION
            or SDL_EventType.SDL_EVENT_FINGER_CANCELED:
                HandleFinger(input.tfinger, queue);
                break;
        }
    }

    /// <summary>Passes a key on to the game. F11 and F12 are handled here.</summary>
    private void HandleKey(in SDL_KeyboardEvent input, InputQueue queue)
    {
        bool isFirstPress = input.down && !input.repeat;
        if (isFirstPress && input.scancode == SDL_Scancode.SDL_SCANCODE_F11)
        {
            bool isFullscreen = (SDL_GetWindowFlags(window) & SDL_WindowFlags.SDL_WINDOW_FULLSCREEN) != 0;
            SDL_SetWindowFullscreen(window, !isFullscreen);
        }

        if (isFirstPress && input.scancode == SDL_Scancode.SDL_SCANCODE_F12)
            Inspected?.Invoke();

        if (TryGetKey(input, out var key))
        {
            var pressKind = input.repeat ? InputKind.KeyRepeat : InputKind.KeyDown;
            queue.Add(new InputEvent(input.down ? pressKind : InputKind.KeyUp, Key: key));
        }

        // Windows reports AltGr as Control and Alt. The player only wants to type a character, so Control is released
        // again.
        if (input.down && input.scancode == SDL_Scancode.SDL_SCANCODE_RALT)
            queue.KeyUp(Key.Control);
    }

    private static bool TryGetKey(in SDL_KeyboardEvent input, out Key key)
    {
        if (Keys.TryGetValue(input.scancode, out key))
            return true;
        return !TypesDigit(input) && KeypadWithoutNumLock.TryGetValue(input.scancode, out key);
    }

    /// <summary>
    /// Returns true if a key of the numeric keypad types a digit: Num Lock is on and Shift is not pressed. Always
    /// returns false for a released key, because Num Lock or Shift may have changed since it was pressed.
    /// </summary>
    private static bool TypesDigit(in SDL_KeyboardEvent input)
    {
        const SDL_Keymod numLockAndShift = SDL_Keymod.SDL_KMOD_NUM | SDL_Keymod.SDL_KMOD_SHIFT;
        if (!input.down)
            return false;
        return OperatingSystem.IsMacOS() || (input.mod & numLockAndShift) == SDL_Keymod.SDL_KMOD_NUM;
    }

    /// <summary>True if the event belongs to a click that was reported before.</summary>
    private bool DetectClickEcho(in SDL_MouseButtonEvent input)
    {
        if (input.down)
        {
            // SDL counts the clicks on the same place.
            bool isEcho = input.clicks > 1 && input.timestamp - mouseButtonPressedAt < ShortestDoubleClick;
            echoedMouseButton = isEcho ? input.button : (byte)0;
            if (!isEcho)
                mouseButtonPressedAt = input.timestamp;
        }

        return input.button == echoedMouseButton;
    }

    /// <summary>Passes a mouse click on to the game.</summary>
    private void HandleMouseButton(in SDL_MouseButtonEvent input, InputQueue queue)
    {
        // A click may send the text or leave the field, so the text must be complete.
        if (input.down)
            FinishDraft(queue);

        var position = ToInterface(input.x, input.y);
        if (input.Button == SDLButton.SDL_BUTTON_LEFT)
        {
            isMouseButtonDown = input.down;
            queue.Add(new InputEvent(input.down ? InputKind.TouchDown : InputKind.TouchUp, position));
        }
        else if (input.Button == SDLButton.SDL_BUTTON_RIGHT)
        {
            if (input.down)
                queue.RightClick(position);

            // In a fight, the button is also a key that attacks.
            queue.Add(new InputEvent(input.down ? InputKind.KeyDown : InputKind.KeyUp, Key: Key.MouseRight));
        }
    }

    /// <summary>Passes a touch on to the game.</summary>
    private void HandleFinger(in SDL_TouchFingerEvent input, InputQueue queue)
    {
        // A touchpad already moves the mouse.
        bool isTouchpad =
            SDL_GetTouchDeviceType(input.touchID)
            is SDL_TouchDeviceType.SDL_TOUCH_DEVICE_INDIRECT_ABSOLUTE
                or SDL_TouchDeviceType.SDL_TOUCH_DEVICE_INDIRECT_RELATIVE;
        if (isTouchpad)
            return;

        if (input.type == SDL_EventType.SDL_EVENT_FINGER_DOWN)
            FinishDraft(queue);
        var kind = input.type switch
        {
            SDL_EventType.SDL_EVENT_FINGER_DOWN => InputKind.TouchDown,
            SDL_EventType.SDL_EVENT_FINGER_MOTION => InputKind.PointerMove,
            _ => InputKind.TouchUp,
        };

        // The system can cancel a touch. The finger is then lifted outside the window, where it clicks nothing.
        bool isCancelled = input.type == SDL_EventType.SDL_EVENT_FINGER_CANCELED;
        var position = isCancelled ? OutsideWindow : Screen.FromViewport(new Vector2(input.x, 1 - input.y));

        // The engine counts fingers from 1, because 0 is the mouse.
        int finger = (int)((ulong)input.fingerID % int.MaxValue) + 1;
        queue.Add(new InputEvent(kind, position, finger));
    }

    /// <summary>
    /// Ends the unfinished text of SDL's input method when the focus has moved to another text field.
    /// </summary>
    /// <param name="isFieldLeft">True if no text field has the focus now.</param>
    private void EndDraft(bool isFieldLeft)
    {
        // The text stays in the field that the player has left. It must count as finished. Otherwise the next letter
        // would replace it if the player comes back.
        if (isFieldLeft)
            FinishDraft(InputQueue.Current);
        draft = "";
    }

    /// <summary>
    /// Types the unfinished text of SDL's input method as it is, and tells the input method to begin again.
    /// </summary>
    private void FinishDraft(InputQueue queue)
    {
        if (draft == "")
            return;
        queue.Type(draft);
        draft = "";
        SDL_StopTextInput(window);
        SDL_StartTextInput(window);
    }

    /// <summary>Tells SDL's input method where the text is, so that it can show its suggestions there.</summary>
    private void ShowCaretToInputMethod(TextField field)
    {
        var caret = CaretInWindow(field);
        var area = new SDL_Rect
        {
            x = (int)caret.X,
            y = (int)caret.Y,
            w = (int)caret.Width + 1,
            h = (int)caret.Height,
        };
        SDL_SetTextInputArea(window, &area, 0);
    }

    /// <summary>Returns the caret of a text field, as seen from the top left corner of the window.</summary>
    private Rect CaretInWindow(TextField field)
    {
        var windowSize = WindowPlacement.SizeOf(window);
        var caret = field.CaretBounds;
        var min = Screen.ToViewport(caret.Min) * windowSize;
        var max = Screen.ToViewport(caret.Max) * windowSize;

        // The interface's y axis points up, and the window's points down.
        return Rect.Between(new Vector2(min.X, windowSize.Y - max.Y), new Vector2(max.X, windowSize.Y - min.Y));
    }

    /// <summary>Returns the caret of a text field, as seen from the top left corner of the desktop.</summary>
    private Rect CaretOnScreen(TextField field)
    {
        int x,
            y;
        SDL_GetWindowPosition(window, &x, &y);
        return CaretInWindow(field).Moved(new Vector2(x, y));
    }

    /// <summary>Converts a position in the window into one in the space of the interface.</summary>
    private Vector2 ToInterface(float x, float y)
    {
        var windowSize = WindowPlacement.SizeOf(window);
        return Screen.FromViewport(new Vector2(x / windowSize.X, 1 - y / windowSize.Y));
    }

    /// <summary>
    /// Finds out which letters are on the player's keys, because the game names them. A layout without Latin letters,
    /// such as the Greek one, is ignored. Players use it only to write, so the last Latin layout is still right.
    /// </summary>
    private void UpdateKeyboardLayout()
    {
        string letters = string.Concat(LetterKeys.Select(LetterOn));
        if (letters == keyboardLetters || !KeyboardLayout.HasAlphabet(letters))
            return;
        keyboardLetters = letters;
        Device.Current.KeyboardLayout = new KeyboardLayout(letters);
    }

    /// <summary>Returns the capital letter that is printed on a key, or 0 if the key has none.</summary>
    private static char LetterOn(SDL_Scancode scancode)
    {
        uint character = (uint)SDL_GetKeyFromScancode(scancode, SDL_Keymod.SDL_KMOD_NONE, false);
        if (character is <= ' ' or > char.MaxValue)
            return '\0';

        // The Turkish letter ı is the only one whose capital depends on the language of the computer.
        return character == 'ı' ? 'I' : char.ToUpperInvariant((char)character);
    }
}
