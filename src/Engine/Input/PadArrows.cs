namespace Orvane.Engine;

/// <summary>
/// The keys that a gamepad shares with the keyboard: its cross is the arrows, and so is its left stick while nothing is
/// steered by it. What is held repeats, which a keyboard does by itself.
/// </summary>
internal sealed class PadArrows
{
    private const float FirstSeconds = 0.4f;
    private const float NextSeconds = 0.1f;

    /// <summary>A page wants to be read.</summary>
    private const float PageSeconds = 0.4f;

    /// <summary>How far the stick has to be pushed.</summary>
    private const float Push = 0.6f;

    private readonly Key[] means = new Key[Key.PadRightThumb - Key.PadLeft + 1];
    private Key held;
    private float repeatsAt;
    private Key pushed;
    private bool hasSteered;

    /// <summary>Adds what the stick presses, and what has been held for long enough.</summary>
    public void Feed(InputQueue queue, bool isSteering)
    {
        // Whoever still pushes it as a window opens is steering. He has to let go first.
        var stick = queue.Stick;
        hasSteered = stick != Vector2.Zero && (hasSteered || isSteering);
        var direction = hasSteered || stick == Vector2.Zero ? Key.None : DirectionOf(stick);
        if (direction != pushed)
        {
            if (pushed != Key.None)
                queue.KeyUp(pushed);
            if (direction != Key.None)
                queue.KeyDown(direction);
            pushed = direction;
        }

        if (held == Key.None || Time.CappedNow < repeatsAt)
            return;
        repeatsAt = Time.CappedNow + (held is Key.PadPageUp or Key.PadPageDown ? PageSeconds : NextSeconds);
        queue.KeyRepeat(held);
    }

    /// <param name="bringsFrame">The cross does, as Tab, where it does not steer the hero.</param>
    public Key MeaningOf(in InputEvent input, bool bringsFrame)
    {
        ref var meaning = ref means[input.Key - Key.PadLeft];
        var key = input.Key switch
        {
            Key.PadPageUp => Key.PageUp,
            Key.PadPageDown => Key.PageDown,
            Key.PadRightThumb => Key.Tab,
            _ => Key.Left + (input.Key - Key.PadLeft),
        };
        if (input.Kind == InputKind.KeyRepeat)
            return key;
        if (input.Kind == InputKind.KeyDown)
        {
            meaning =
                bringsFrame && key is >= Key.Left and <= Key.Down && Ui.Current.Keyboard.Focus == null ? Key.Tab : key;
            (held, repeatsAt) = (key == Key.Tab ? Key.None : input.Key, Time.CappedNow + FirstSeconds);
        }
        else if (held == input.Key)
        {
            held = Key.None;
        }
        return meaning;
    }

    /// <summary>Between two directions, and on its way back, it keeps the one that it has.</summary>
    private Key DirectionOf(Vector2 stick)
    {
        var (x, y) = (MathF.Abs(stick.X), MathF.Abs(stick.Y));
        float far = MathF.Max(x, y);
        if (far < Push || pushed != Key.None && MathF.Min(x, y) > 0.7f * far)
            return pushed;
        return x > y
            ? stick.X < 0
                ? Key.PadLeft
                : Key.PadRight
            : stick.Y < 0
                ? Key.PadDown
                : Key.PadUp;
    }
}
