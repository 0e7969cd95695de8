using Raylib_cs;

namespace Orvane.Desktop;

/// <summary>Reads mouse, fingers, keyboard and gamepad and feeds the engine.</summary>
internal sealed class WindowInput : IDisposable
{
    private const float ReactionSeconds = 0.35f;
    private const double KeyboardSeconds = 1;

    private static readonly (KeyboardKey Native, Key Key)[] Keys =
    [
        .. Enumerable.Range(0, 26).Select(i => (KeyboardKey.A + i, Key.A + i)),
        .. Enumerable.Range(0, 10).Select(i => (KeyboardKey.Zero + i, Key.Digit0 + i)),
        (KeyboardKey.Semicolon, Key.Semicolon), (KeyboardKey.Apostrophe, Key.Quote), (KeyboardKey.Comma, Key.Comma),
        (KeyboardKey.Period, Key.Period), (KeyboardKey.Slash, Key.Slash),
        (KeyboardKey.LeftBracket, Key.LeftBracket), (KeyboardKey.RightBracket, Key.RightBracket),
        (KeyboardKey.Backslash, Key.Backslash),
        (KeyboardKey.Space, Key.Space), (KeyboardKey.Enter, Key.Enter), (KeyboardKey.KpEnter, Key.Enter), (KeyboardKey.Escape, Key.Escape),
        (KeyboardKey.Tab, Key.Tab), (KeyboardKey.Backspace, Key.Backspace), (KeyboardKey.Delete, Key.Delete),
        (KeyboardKey.Home, Key.Home), (KeyboardKey.End, Key.End),
        (KeyboardKey.PageUp, Key.PageUp), (KeyboardKey.PageDown, Key.PageDown),
        (KeyboardKey.Left, Key.Left), (KeyboardKey.Right, Key.Right), (KeyboardKey.Up, Key.Up), (KeyboardKey.Down, Key.Down),
        (KeyboardKey.LeftShift, Key.Shift), (KeyboardKey.RightShift, Key.Shift),
        (KeyboardKey.LeftControl, Key.Control), (KeyboardKey.RightControl, Key.Control),
        (KeyboardKey.LeftSuper, Key.Control), (KeyboardKey.RightSuper, Key.Control),
    ];

    private static readonly Vector2 Beside = new(-10000, -10000);

    private readonly SystemInput system;
    private readonly bool[] keysHeld = new bool[Keys.Length];
    private readonly bool[] keysRepeated = new bool[Keys.Length];
    private readonly Gamepads pads = new();
    private Vector2 mouse = Raylib.GetMousePosition();
    private bool mouseHeld;
    private bool mouseOver;
    private bool rightIsFed;
    private bool changesSize;
    private double keyboardReadAt = double.MinValue;
    private string keyboard = KeyLetters.American;
    private PointerShape shape;

    public WindowInput() => system = SystemInput.OfWindow(ReadSoFar);

    /// <summary>The player has closed the window.</summary>
    public bool IsClosed { get; private set; }

    /// <summary>Whether what the player presses comes here: another window may have the keys, or his gamepad have fallen out.</summary>
    public bool HasKeys => Raylib.IsWindowFocused() && !(pads.HasLost && Input.ByPad);

    public void Poll()
    {
        var feed = InputFeed.Current;
        feed.ReactionSeconds = ReactionSeconds;
        HeedKeyboard();
        do
        {
            system.Collect();
            Raylib.PollInputEvents();
            IsClosed |= Raylib.WindowShouldClose();
            ReadPointers(feed);
            ReadMouse(feed);
            ReadKeys(feed);
            rightIsFed = false;
            Array.Clear(keysRepeated);
        }
        while (system.HoldsBack);

        pads.Poll(feed, listens: Raylib.IsWindowFocused());
        if (changesSize)
            Raylib.ToggleBorderlessWindowed();
        changesSize = false;
    }

    public void ShowPointer(PointerShape wanted)
    {
        if (wanted == shape)
            return;
        shape = wanted;
        Raylib.SetMouseCursor(wanted switch
        {
            PointerShape.Hand => MouseCursor.PointingHand,
            PointerShape.Text => MouseCursor.IBeam,
            _ => MouseCursor.Default,
        });
    }

    public void HeedWriting(bool isWriting) => system.HeedWriting(isWriting && Raylib.IsWindowFocused());

    public void Dispose() => system.Dispose();

    private static Vector2 ToInterface(Vector2 pixel) =>
        Screen.FromViewport(new Vector2(pixel.X / Raylib.GetScreenWidth(), 1 - pixel.Y / Raylib.GetScreenHeight()));

    // The player may switch to another layout at any time, and no system tells.
    private void HeedKeyboard()
    {
        if (Raylib.GetTime() < keyboardReadAt + KeyboardSeconds)
            return;
        keyboardReadAt = Raylib.GetTime();
        Span<char> now = stackalloc char[KeyLetters.American.Length];
        system.ReadKeyboard(now);
        if (!now.SequenceEqual(keyboard) && KeyLetters.HasAlphabet(now))
            Device.Current.Letters = new KeyLetters(keyboard = now.ToString());
    }

    private void ReadSoFar()
    {
        ReadPointers(InputFeed.Current);
        ReadKeys(InputFeed.Current);
    }

    private void ReadPointers(InputFeed feed)
    {
        foreach (var happened in system.Events)
        {
            feed.Add(happened with { Position = ToInterface(happened.Position) });
            rightIsFed |= happened.Kind == InputKind.Details;
            if (happened is { Finger: 0, Kind: InputKind.TouchDown or InputKind.TouchUp })
                mouseHeld = happened.Kind == InputKind.TouchDown;
        }

        system.Events.Clear();
    }

    // Raylib has the last word on the buttons: it also knows of a release that a loss of focus stands for.
    private void ReadMouse(InputFeed feed)
    {
        var position = Raylib.GetMousePosition();
        var point = ToInterface(position);
        if (position != mouse)
            feed.Move(point);
        mouse = position;

        bool held = Raylib.IsMouseButtonDown(MouseButton.Left);
        if (held != mouseHeld)
            feed.Add(new InputEvent(held ? InputKind.TouchDown : InputKind.TouchUp, point));
        mouseHeld = held;

        // Beside the window the mouse rests on nothing, unless it is still dragging.
        bool over = Raylib.IsCursorOnScreen();
        if (over != mouseOver && !held)
        {
            feed.Move(over ? point : Beside);
            mouseOver = over;
        }

        if (!rightIsFed && Raylib.IsMouseButtonPressed(MouseButton.Right))
            feed.RightClick(point);
        if (Raylib.GetMouseWheelMove() is not 0 and var notches)
            feed.Wheel(point, notches);
    }

    private void ReadKeys(InputFeed feed)
    {
        system.ReadLetters(feed);

        // The queue of presses also has the keys that went down and up again within one frame.
        for (KeyboardKey pressed; (pressed = (KeyboardKey)Raylib.GetKeyPressed()) != KeyboardKey.Null;)
        {
            changesSize |= pressed == KeyboardKey.F11;
            for (int i = 0; i < Keys.Length; i++)
            {
                if (Keys[i].Native != pressed)
                    continue;
                keysHeld[i] = true;
                feed.KeyDown(Keys[i].Key);
            }
        }

        for (int i = 0; i < Keys.Length; i++)
        {
            if (!keysHeld[i])
                continue;
            if (!keysRepeated[i] && Raylib.IsKeyPressedRepeat(Keys[i].Native))
            {
                keysRepeated[i] = true;
                feed.KeyRepeat(Keys[i].Key);
            }

            keysHeld[i] = Raylib.IsKeyDown(Keys[i].Native);
            if (!keysHeld[i])
                feed.KeyUp(Keys[i].Key);
        }
    }
}
