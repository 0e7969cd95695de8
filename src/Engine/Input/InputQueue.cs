namespace Orvane.Engine;

public enum InputKind
{
    TouchDown,
    TouchUp,

    /// <summary>A finger moved, or the mouse, whether its button is down or not.</summary>
    PointerMove,

    /// <summary>The right mouse button.</summary>
    Details,
    Wheel,
    KeyDown,

    /// <summary>The system's repetition of a key that stays down.</summary>
    KeyRepeat,
    KeyUp,
    Letter,
}

/// <summary>
/// One thing that the player did. Positions are in the space of the interface; the mouse is finger 0.
/// </summary>
/// <param name="Draft">In place of a letter, what an input method has under way. The next letter or draft replaces
/// it.</param>
public readonly record struct InputEvent(
    InputKind Kind,
    Vector2 Position = default,
    int Finger = 0,
    Key Key = Key.None,
    char Letter = '\0',
    float Notches = 0f,
    string? Draft = null
);

/// <summary>Where the window, or a test, puts what the player does. The next frame takes it up, in order.</summary>
public sealed class InputQueue
{
    public static InputQueue Current => Client.State<InputQueue>();

    /// <summary>The gamepad's left stick, y up.</summary>
    public Vector2 Stick { get; set; }

    /// <summary>
    /// How long a player takes to see what has just come up. A press that is quicker was meant for what was there
    /// before: the rest of a double click, or a key on its way. 0 until a window brings a real hand.
    /// </summary>
    public float ReactionSeconds { get; set; }

    internal Queue<InputEvent> Waiting { get; } = new();

    public void Add(InputEvent input) => Waiting.Enqueue(input);

    public void TouchDown(Vector2 position, int finger = 0) =>
        Waiting.Enqueue(new(InputKind.TouchDown, position, finger));

    public void Move(Vector2 position, int finger = 0) => Waiting.Enqueue(new(InputKind.PointerMove, position, finger));

    public void TouchUp(Vector2 position, int finger = 0) => Waiting.Enqueue(new(InputKind.TouchUp, position, finger));

    public void RightClick(Vector2 position) => Waiting.Enqueue(new(InputKind.Details, position));

    /// <summary>Positive notches turn the wheel away from the player.</summary>
    public void Wheel(Vector2 position, float notches) =>
        Waiting.Enqueue(new(InputKind.Wheel, position, Notches: notches));

    public void KeyDown(Key key) => Waiting.Enqueue(new(InputKind.KeyDown, Key: key));

    public void KeyRepeat(Key key) => Waiting.Enqueue(new(InputKind.KeyRepeat, Key: key));

    public void KeyUp(Key key) => Waiting.Enqueue(new(InputKind.KeyUp, Key: key));

    public void Type(ReadOnlySpan<char> text)
    {
        foreach (char letter in text)
            Waiting.Enqueue(new(InputKind.Letter, Letter: letter));
    }
}
