using Raylib_cs;

namespace Orvane.Desktop;

/// <summary>What one gamepad does now. The sticks' y is up, and each button is a bit.</summary>
internal readonly record struct PadState(Vector2 Left, Vector2 Right, uint Buttons);

/// <summary>Feeds what the gamepads do. To the game all of them are one, wherever the system lists the one in the player's hands.</summary>
internal sealed class Gamepads
{
    private const int Most = 4;

    /// <summary>Worn sticks come to rest within it. Further out only the direction counts, so that it can be wide.</summary>
    private const float DeadZone = 0.3f;

    /// <summary>How far it has to be pushed first: at the edge of the dead zone it would tremble in and out.</summary>
    private const float Begin = 0.4f;

    private const float Push = 0.6f;

    private static readonly (GamepadButton Native, Key Key)[] Buttons =
    [
        (GamepadButton.RightFaceDown, Key.PadSouth), (GamepadButton.RightFaceRight, Key.PadEast),
        (GamepadButton.RightFaceLeft, Key.PadWest), (GamepadButton.RightFaceUp, Key.PadNorth),
        (GamepadButton.LeftTrigger1, Key.PadLeftShoulder), (GamepadButton.RightTrigger1, Key.PadRightShoulder),
        (GamepadButton.LeftTrigger2, Key.PadLeftTrigger), (GamepadButton.RightTrigger2, Key.PadRightTrigger),
        (GamepadButton.MiddleRight, Key.PadStart), (GamepadButton.MiddleLeft, Key.PadSelect),
        (GamepadButton.LeftFaceLeft, Key.PadLeft), (GamepadButton.LeftFaceRight, Key.PadRight),
        (GamepadButton.LeftFaceUp, Key.PadUp), (GamepadButton.LeftFaceDown, Key.PadDown),
        (GamepadButton.RightThumb, Key.PadRightThumb),
    ];

    private readonly PadState?[] states = new PadState?[Most];
    private int inHand;
    private uint held;

    /// <summary>The gamepad that the player used last has fallen out.</summary>
    public bool HasLost { get; private set; }

    /// <param name="listens">Another window may have the keys.</param>
    public void Poll(InputFeed feed, bool listens)
    {
        for (int pad = 0; pad < Most; pad++)
            states[pad] = Raylib.IsGamepadAvailable(pad) ? Read(pad) : null;
        Feed(feed, states, listens);
    }

    /// <param name="pads">None where no gamepad is plugged in.</param>
    public void Feed(InputFeed feed, ReadOnlySpan<PadState?> pads, bool listens)
    {
        var (left, right, buttons) = (Vector2.Zero, Vector2.Zero, 0u);
        for (int pad = 0; pad < pads.Length; pad++)
        {
            if (!listens || pads[pad] is not { } state)
                continue;
            if (state.Buttons != 0 || state.Left.Length() > Begin)
                inHand = pad;
            left = Further(left, state.Left);
            right = Further(right, state.Right);
            buttons |= state.Buttons;
        }

        if (MathF.Abs(right.Y) > Push)
            buttons |= BitOf(right.Y > 0 ? Key.PadPageUp : Key.PadPageDown);
        if (feed.Stick == Vector2.Zero && left.Length() < Begin)
            left = Vector2.Zero;
        (feed.Stick, HasLost) = (left, pads[inHand] == null);
        for (var key = Key.PadSouth; key <= Key.PadRightThumb; key++)
        {
            if ((buttons & ~held & BitOf(key)) != 0)
                feed.KeyDown(key);
            else if ((held & ~buttons & BitOf(key)) != 0)
                feed.KeyUp(key);
        }

        held = buttons;
    }

    internal static uint BitOf(Key key) => 1u << (key - Key.PadSouth);

    private static PadState Read(int pad)
    {
        uint buttons = 0;
        foreach (var (native, key) in Buttons)
            buttons |= Raylib.IsGamepadButtonDown(pad, native) ? BitOf(key) : 0;
        return new PadState(Stick(GamepadAxis.LeftX, GamepadAxis.LeftY), Stick(GamepadAxis.RightX, GamepadAxis.RightY), buttons);

        Vector2 Stick(GamepadAxis x, GamepadAxis y) =>
            new(Raylib.GetGamepadAxisMovement(pad, x), -Raylib.GetGamepadAxisMovement(pad, y));
    }

    private static Vector2 Further(Vector2 one, Vector2 other) =>
        other.Length() > MathF.Max(one.Length(), DeadZone) ? other : one;
}
