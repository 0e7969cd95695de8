namespace Orvane.Engine;

public enum InputKind
{
    /// <summary>A finger has touched the screen, or the left mouse button was pressed.</summary>
    TouchDown,
    TouchUp,

    /// <summary>A finger or the mouse has moved. The mouse also sends this while no button is pressed.</summary>
    PointerMove,

    /// <summary>The right mouse button was pressed.</summary>
    Details,
    Wheel,
    KeyDown,

    /// <summary>The system repeats a key that the player holds.</summary>
    KeyRepeat,
    KeyUp,

    /// <summary>A character was typed.</summary>
    Letter,
}

/// <summary>A single input of the player.</summary>
/// <param name="Position">Position of the finger or mouse, in the space of the interface.</param>
/// <param name="Finger">Number of the finger. 0 is the mouse.</param>
/// <param name="Notches">How far the mouse wheel was turned. Positive numbers turn it away from the player.</param>
/// <param name="Draft">
/// Unfinished text of an input method, for example of a Korean syllable. Replaces <paramref name="Letter"/>, and is
/// itself replaced by the next letter or draft.
/// </param>
public readonly record struct InputEvent(
    InputKind Kind,
    Vector2 Position = default,
    int Finger = 0,
    Key Key = Key.None,
    char Letter = '\0',
    float Notches = 0f,
    string? Draft = null
);

/// <summary>
/// Collects the player's input until the next frame, which handles it in the same order. The window adds real input,
/// and tests their own.
/// </summary>
public sealed class InputQueue
{
    public static InputQueue Current => Client.State<InputQueue>();

    /// <summary>
    /// Position of the gamepad's left stick: x from left (-1) to right (1), y from down (-1) to up (1).
    /// </summary>
    public Vector2 Stick { get; set; }

    /// <summary>
    /// Time that a player needs to notice a new popup or button. An earlier press was meant for what was there before,
    /// such as the second click of a double click, and is ignored. 0 for tests; the window sets the real value.
    /// </summary>
    public float ReactionSeconds { get; set; }

    internal Queue<InputEvent> Waiting { get; } = new();

    public void Add(InputEvent input) => Waiting.Enqueue(input);

    public void TouchDown(Vector2 position, int finger = 0) =>
        Waiting.Enqueue(new(InputKind.TouchDown, position, finger));

    public void Move(Vector2 position, int finger = 0) => Waiting.Enqueue(new(InputKind.PointerMove, position, finger));

    public void TouchUp(Vector2 position, int finger = 0) => Waiting.Enqueue(new(InputKind.TouchUp, position, finger));

    public void RightClick(Vector2 position) => Waiting.Enqueue(new(InputKind.Details, position));

    /// <summary>Turns the mouse wheel. Positive notches turn it away from the player.</summary>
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
