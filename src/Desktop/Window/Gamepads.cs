using System.Collections.Frozen;
using SDL;
using static SDL.SDL3;

namespace Orvane.Desktop;

/// <summary>What one gamepad does now. The sticks' y is up, and each button is a bit.</summary>
internal readonly record struct GamepadState(Vector2 Left, Vector2 Right, uint Buttons);

/// <summary>
/// Feeds what the gamepads do. To the game all of them are one, wherever the system lists the one in the player's
/// hands.
/// </summary>
internal sealed unsafe class Gamepads : IDisposable
{
    private const int Most = 4;

    /// <summary>
    /// Worn sticks come to rest within it. Further out only the direction counts, so that it can be wide.
    /// </summary>
    private const float DeadZone = 0.3f;

    /// <summary>How far it has to be pushed first: at the edge of the dead zone it would tremble in and out.</summary>
    private const float Begin = 0.4f;

    private const float Push = 0.6f;

    /// <summary>How far a trigger has to be pulled.</summary>
    private const short Pulled = short.MaxValue / 2;

    private static readonly FrozenDictionary<SDL_GamepadButton, Key> Buttons = new Dictionary<SDL_GamepadButton, Key>
    {
        [SDL_GamepadButton.SDL_GAMEPAD_BUTTON_SOUTH] = Key.PadSouth,
        [SDL_GamepadButton.SDL_GAMEPAD_BUTTON_EAST] = Key.PadEast,
        [SDL_GamepadButton.SDL_GAMEPAD_BUTTON_WEST] = Key.PadWest,
        [SDL_GamepadButton.SDL_GAMEPAD_BUTTON_NORTH] = Key.PadNorth,
        [SDL_GamepadButton.SDL_GAMEPAD_BUTTON_LEFT_SHOULDER] = Key.PadLeftShoulder,
        [SDL_GamepadButton.SDL_GAMEPAD_BUTTON_RIGHT_SHOULDER] = Key.PadRightShoulder,
        [SDL_GamepadButton.SDL_GAMEPAD_BUTTON_START] = Key.PadStart,
        [SDL_GamepadButton.SDL_GAMEPAD_BUTTON_BACK] = Key.PadSelect,
        [SDL_GamepadButton.SDL_GAMEPAD_BUTTON_DPAD_LEFT] = Key.PadLeft,
        [SDL_GamepadButton.SDL_GAMEPAD_BUTTON_DPAD_RIGHT] = Key.PadRight,
        [SDL_GamepadButton.SDL_GAMEPAD_BUTTON_DPAD_UP] = Key.PadUp,
        [SDL_GamepadButton.SDL_GAMEPAD_BUTTON_DPAD_DOWN] = Key.PadDown,
        [SDL_GamepadButton.SDL_GAMEPAD_BUTTON_LEFT_STICK] = Key.PadLeftThumb,
        [SDL_GamepadButton.SDL_GAMEPAD_BUTTON_RIGHT_STICK] = Key.PadRightThumb,
    }.ToFrozenDictionary();

    private static readonly FrozenDictionary<SDL_GamepadAxis, Key> Triggers = new Dictionary<SDL_GamepadAxis, Key>
    {
        [SDL_GamepadAxis.SDL_GAMEPAD_AXIS_LEFT_TRIGGER] = Key.PadLeftTrigger,
        [SDL_GamepadAxis.SDL_GAMEPAD_AXIS_RIGHT_TRIGGER] = Key.PadRightTrigger,
    }.ToFrozenDictionary();

    private readonly SDL_Gamepad*[] opened = new SDL_Gamepad*[Most];
    private readonly GamepadState?[] states = new GamepadState?[Most];
    private int inHand;
    private uint held;

    /// <summary>The gamepad that the player used last has fallen out.</summary>
    public bool HasLost { get; private set; }

    /// <param name="listens">Another window may have the keys.</param>
    public void Poll(InputQueue queue, bool listens)
    {
        // A hand may press and let go within a slow frame. What it does now wouldn't tell.
        for (
            SDL_Event next;
            SDL_PeepEvents(
                &next,
                1,
                SDL_EventAction.SDL_GETEVENT,
                (uint)SDL_EventType.SDL_EVENT_GAMEPAD_AXIS_MOTION,
                (uint)SDL_EventType.SDL_EVENT_GAMEPAD_BUTTON_UP
            ) > 0;

        )
        {
            Replay(next, queue, listens);
        }
        for (int pad = 0; pad < Most; pad++)
            states[pad] = SDL_GamepadConnected(opened[pad]) ? Read(opened[pad]) : null;
        Feed(queue, states, listens);
    }

    /// <param name="pads">None where no gamepad is plugged in.</param>
    public void Feed(InputQueue queue, ReadOnlySpan<GamepadState?> pads, bool listens)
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
        if (queue.Stick == Vector2.Zero && left.Length() < Begin)
            left = Vector2.Zero;
        (queue.Stick, HasLost) = (left, pads[inHand] == null);
        for (var key = Key.PadSouth; key <= Key.PadRightThumb; key++)
        {
            if ((buttons & ~held & BitOf(key)) != 0)
                queue.KeyDown(key);
            else if ((held & ~buttons & BitOf(key)) != 0)
                queue.KeyUp(key);
        }

        held = buttons;
    }

    internal static uint BitOf(Key key) => 1u << (key - Key.PadSouth);

    public void Plug(SDL_JoystickID number)
    {
        for (int pad = 0; pad < Most; pad++)
        {
            if (SDL_GamepadConnected(opened[pad]))
                continue;
            SDL_CloseGamepad(opened[pad]);
            opened[pad] = SDL_OpenGamepad(number);
            return;
        }
    }

    public void Dispose()
    {
        foreach (var pad in opened)
            SDL_CloseGamepad(pad);
    }

    private void Replay(in SDL_Event next, InputQueue queue, bool listens)
    {
        bool isAxis = next.Type == SDL_EventType.SDL_EVENT_GAMEPAD_AXIS_MOTION;
        if (
            !(
                isAxis
                    ? Triggers.TryGetValue(next.gaxis.Axis, out var key)
                    : Buttons.TryGetValue(next.gbutton.Button, out key)
            )
        )
        {
            return;
        }
        bool isDown = isAxis ? next.gaxis.value > Pulled : next.gbutton.down;
        for (int pad = 0; pad < Most; pad++)
        {
            if (
                states[pad] is { } state
                && SDL_GetGamepadID(opened[pad]) == (isAxis ? next.gaxis.which : next.gbutton.which)
            )
            {
                states[pad] = state with
                {
                    Buttons = isDown ? state.Buttons | BitOf(key) : state.Buttons & ~BitOf(key),
                };
            }
        }

        Feed(queue, states, listens);
    }

    private static GamepadState Read(SDL_Gamepad* pad)
    {
        uint buttons = 0;
        foreach (var (native, key) in Buttons)
            buttons |= SDL_GetGamepadButton(pad, native) ? BitOf(key) : 0;
        foreach (var (native, key) in Triggers)
            buttons |= SDL_GetGamepadAxis(pad, native) > Pulled ? BitOf(key) : 0;
        return new GamepadState(
            new Vector2(Axis(SDL_GamepadAxis.SDL_GAMEPAD_AXIS_LEFTX), -Axis(SDL_GamepadAxis.SDL_GAMEPAD_AXIS_LEFTY)),
            new Vector2(Axis(SDL_GamepadAxis.SDL_GAMEPAD_AXIS_RIGHTX), -Axis(SDL_GamepadAxis.SDL_GAMEPAD_AXIS_RIGHTY)),
            buttons
        );

        float Axis(SDL_GamepadAxis axis) => SDL_GetGamepadAxis(pad, axis) / (float)short.MaxValue;
    }

    private static Vector2 Further(Vector2 one, Vector2 other) =>
        other.Length() > MathF.Max(one.Length(), DeadZone) ? other : one;
}
