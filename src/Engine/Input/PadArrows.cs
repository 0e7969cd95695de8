namespace Orvane.Engine;

/// <summary>
/// Makes a gamepad work like the arrow keys in menus. Its cross and its left stick send arrow keys, except while the
/// stick moves the hero. Keys that are held repeat, as on a keyboard.
/// </summary>
internal sealed class PadArrows
{
    private const float SecondsToFirstRepeat = 0.4f;
    private const float SecondsBetweenRepeats = 0.1f;

    /// <summary>Time between repeated page keys. Players need longer to read a new page.</summary>
    private const float SecondsBetweenPages = 0.4f;

    /// <summary>How far the stick must be pushed to count as a key, from 0 to 1.</summary>
    private const float MinStickPush = 0.6f;

    /// <summary>The stick is diagonal if its smaller axis is more than this share of the larger one.</summary>
    private const float DiagonalShare = 0.7f;

    // The keyboard key that each gamepad key has pressed, so that the same one is released.
    private readonly Key[] pressedKeys = new Key[Key.PadRightThumb - Key.PadLeft + 1];
    private Key heldPadKey;
    private float repeatsAt;
    private Key stickKey;
    private bool isStickSteering;

    /// <summary>Adds the key events of the stick to the queue, and the repetition of a held key if it is due.</summary>
    public void Update(InputQueue queue, bool isSteering)
    {
        var newStickKey = ReadStick(queue.Stick, isSteering);
        if (newStickKey != stickKey)
        {
            if (stickKey != Key.None)
                queue.KeyUp(stickKey);
            if (newStickKey != Key.None)
                queue.KeyDown(newStickKey);
            stickKey = newStickKey;
        }

        if (heldPadKey == Key.None || Time.CappedNow < repeatsAt)
            return;
        bool isPageKey = heldPadKey is Key.PadPageUp or Key.PadPageDown;
        repeatsAt = Time.CappedNow + (isPageKey ? SecondsBetweenPages : SecondsBetweenRepeats);
        queue.KeyRepeat(heldPadKey);
    }

    /// <summary>
    /// Returns the keyboard key that a key event of the gamepad stands for. Remembers a held key, so that it repeats.
    /// </summary>
    /// <param name="doesCrossShowFocus">
    /// True if the cross does not move the hero. If nothing is focused, it then acts as Tab, which shows the focus.
    /// </param>
    public Key TranslateKey(in InputEvent input, bool doesCrossShowFocus)
    {
        var key = input.Key switch
        {
            Key.PadPageUp => Key.PageUp,
            Key.PadPageDown => Key.PageDown,
            Key.PadRightThumb => Key.Tab,
            _ => Key.Left + (input.Key - Key.PadLeft),
        };
        if (input.Kind == InputKind.KeyRepeat)
            return key;

        ref var pressedKey = ref pressedKeys[input.Key - Key.PadLeft];
        if (input.Kind == InputKind.KeyDown)
        {
            bool isArrow = key is >= Key.Left and <= Key.Down;
            bool showsFocus = doesCrossShowFocus && isArrow && Ui.Current.Keyboard.FocusedControl == null;
            pressedKey = showsFocus ? Key.Tab : key;
            heldPadKey = key == Key.Tab ? Key.None : input.Key;
            repeatsAt = Time.CappedNow + SecondsToFirstRepeat;
        }
        else if (heldPadKey == input.Key)
        {
            heldPadKey = Key.None;
        }

        return pressedKey;
    }

    /// <summary>Returns the key of the cross that the stick stands for, or none.</summary>
    private Key ReadStick(Vector2 stick, bool isSteering)
    {
        if (stick == Vector2.Zero)
        {
            isStickSteering = false;
            return Key.None;
        }

        // If a popup opens while the player is walking, the stick must be released once before it moves the focus
        // there.
        isStickSteering |= isSteering;
        return isStickSteering ? Key.None : DirectionOf(stick);
    }

    /// <summary>
    /// Returns the direction in which the stick is pushed. A stick that is diagonal or on its way back keeps its last
    /// direction, so that the focus does not jump back and forth.
    /// </summary>
    private Key DirectionOf(Vector2 stick)
    {
        float horizontal = MathF.Abs(stick.X);
        float vertical = MathF.Abs(stick.Y);
        float push = MathF.Max(horizontal, vertical);
        bool isDiagonal = MathF.Min(horizontal, vertical) > DiagonalShare * push;
        if (push < MinStickPush || stickKey != Key.None && isDiagonal)
            return stickKey;

        if (horizontal > vertical)
            return stick.X < 0 ? Key.PadLeft : Key.PadRight;
        return stick.Y < 0 ? Key.PadDown : Key.PadUp;
    }
}
