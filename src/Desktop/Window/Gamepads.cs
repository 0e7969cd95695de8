using System.Collections.Frozen;
using SDL;
using static SDL.SDL3;

namespace Orvane.Desktop;

/// <summary>The sticks and buttons of a gamepad at one moment.</summary>
/// <param name="Left">Left stick: x from left (-1) to right (1), y from down (-1) to up (1).</param>
/// <param name="Right">Right stick, like the left one.</param>
/// <param name="Buttons">The pressed buttons, with one bit for each; see <see cref="Gamepads.BitOf"/>.</param>
internal readonly record struct GamepadState(Vector2 Left, Vector2 Right, uint Buttons);

/// <summary>
/// Passes the input of all gamepads on to the game, as if they were a single one. So players need not choose the
/// gamepad that they use.
/// </summary>
internal sealed unsafe class Gamepads : IDisposable
{
    private const int MaxGamepads = 4;

    /// <summary>
    /// A stick that is pushed less than this is at rest, because old sticks don't return to the exact middle. The value
    /// can be large, because the game only uses the direction of the stick.
    /// </summary>
    private const float DeadZone = 0.3f;

    /// <summary>
    /// A stick at rest must be pushed this far first. With a single limit, a stick close to it would start and stop all
    /// the time.
    /// </summary>
    private const float StartPush = 0.4f;

    /// <summary>How far the right stick must be pushed up or down to scroll a page.</summary>
    private const float PagePush = 0.6f;

    /// <summary>How far a trigger must be pulled to count as a pressed button.</summary>
    private const short MinTriggerPull = short.MaxValue / 2;

    private static readonly FrozenDictionary<SDL_GamepadButton, Key> ButtonKeys = new Dictionary<SDL_GamepadButton, Key>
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

    private static readonly FrozenDictionary<SDL_GamepadAxis, Key> TriggerKeys = new Dictionary<SDL_GamepadAxis, Key>
    {
        [SDL_GamepadAxis.SDL_GAMEPAD_AXIS_LEFT_TRIGGER] = Key.PadLeftTrigger,
        [SDL_GamepadAxis.SDL_GAMEPAD_AXIS_RIGHT_TRIGGER] = Key.PadRightTrigger,
    }.ToFrozenDictionary();

    /// <summary>The gamepads that are or were connected. Null for a place that was never used.</summary>
    private readonly SDL_Gamepad*[] gamepads = new SDL_Gamepad*[MaxGamepads];

    private readonly GamepadState?[] states = new GamepadState?[MaxGamepads];
    private int lastUsedGamepad;

    /// <summary>The buttons that the game knows to be pressed.</summary>
    private uint pressedButtons;

    /// <summary>True if the gamepad that the player used last is not connected any more.</summary>
    public bool IsLastUsedDisconnected { get; private set; }

    /// <summary>Returns the bit of a gamepad button in <see cref="GamepadState.Buttons"/>.</summary>
    internal static uint BitOf(Key key) => 1u << (key - Key.PadSouth);

    /// <summary>Reads all gamepads and adds their input to the queue. Call it once in each frame.</summary>
    /// <param name="hasFocus">False if another window has the keyboard. The gamepads then count as released.</param>
    public void Poll(InputQueue queue, bool hasFocus)
    {
        // The events come first, because a button may have been pressed and released since the last frame.
        SDL_Event next;
        while (TryGetButtonEvent(&next))
            ApplyEvent(next, queue, hasFocus);
        for (int i = 0; i < MaxGamepads; i++)
            states[i] = SDL_GamepadConnected(gamepads[i]) ? ReadState(gamepads[i]) : null;
        UpdateInput(queue, states, hasFocus);
    }

    /// <summary>Passes the differences to the last state of the gamepads on to the game.</summary>
    /// <param name="gamepadStates">The state of each gamepad, or null where none is connected.</param>
    public void UpdateInput(InputQueue queue, ReadOnlySpan<GamepadState?> gamepadStates, bool hasFocus)
    {
        var left = Vector2.Zero;
        var right = Vector2.Zero;
        uint buttons = 0;
        for (int i = 0; i < gamepadStates.Length; i++)
        {
            if (!hasFocus || gamepadStates[i] is not { } state)
                continue;
            if (state.Buttons != 0 || state.Left.Length() > StartPush)
                lastUsedGamepad = i;
            left = FurtherPushed(left, state.Left);
            right = FurtherPushed(right, state.Right);
            buttons |= state.Buttons;
        }

        if (MathF.Abs(right.Y) > PagePush)
            buttons |= BitOf(right.Y > 0 ? Key.PadPageUp : Key.PadPageDown);

        bool staysAtRest = queue.Stick == Vector2.Zero && left.Length() < StartPush;
        queue.Stick = staysAtRest ? Vector2.Zero : left;
        IsLastUsedDisconnected = gamepadStates[lastUsedGamepad] == null;
        SendChangedButtons(queue, buttons);
    }

    /// <summary>Opens a gamepad that the player has just connected. Does nothing if there are too many.</summary>
    public void Connect(SDL_JoystickID id)
    {
        for (int i = 0; i < MaxGamepads; i++)
        {
            if (SDL_GamepadConnected(gamepads[i]))
                continue;
            SDL_CloseGamepad(gamepads[i]);
            gamepads[i] = SDL_OpenGamepad(id);
            return;
        }
    }

    public void Dispose()
    {
        foreach (var gamepad in gamepads)
            SDL_CloseGamepad(gamepad);
    }

    private static bool TryGetButtonEvent(SDL_Event* next)
    {
        const uint first = (uint)SDL_EventType.SDL_EVENT_GAMEPAD_AXIS_MOTION;
        const uint last = (uint)SDL_EventType.SDL_EVENT_GAMEPAD_BUTTON_UP;
        return SDL_PeepEvents(next, 1, SDL_EventAction.SDL_GETEVENT, first, last) > 0;
    }

    /// <summary>
    /// Applies an event of a button or trigger to the last known state, and passes it on to the game.
    /// </summary>
    private void ApplyEvent(in SDL_Event input, InputQueue queue, bool hasFocus)
    {
        Key key;
        bool isPressed;
        SDL_JoystickID gamepad;
        if (input.Type == SDL_EventType.SDL_EVENT_GAMEPAD_AXIS_MOTION)
        {
            if (!TriggerKeys.TryGetValue(input.gaxis.Axis, out key))
                return;
            isPressed = input.gaxis.value > MinTriggerPull;
            gamepad = input.gaxis.which;
        }
        else
        {
            if (!ButtonKeys.TryGetValue(input.gbutton.Button, out key))
                return;
            isPressed = input.gbutton.down;
            gamepad = input.gbutton.which;
        }

        for (int i = 0; i < MaxGamepads; i++)
        {
            if (states[i] is not { } state || SDL_GetGamepadID(gamepads[i]) != gamepad)
                continue;
            uint buttons = isPressed ? state.Buttons | BitOf(key) : state.Buttons & ~BitOf(key);
            states[i] = state with { Buttons = buttons };
        }

        UpdateInput(queue, states, hasFocus);
    }

    /// <summary>Tells the game which buttons were pressed or released since the last time.</summary>
    private void SendChangedButtons(InputQueue queue, uint buttons)
    {
        uint newlyPressed = buttons & ~pressedButtons;
        uint released = pressedButtons & ~buttons;
        for (var key = Key.PadSouth; key <= Key.PadRightThumb; key++)
        {
            if ((newlyPressed & BitOf(key)) != 0)
                queue.KeyDown(key);
            else if ((released & BitOf(key)) != 0)
                queue.KeyUp(key);
        }

        pressedButtons = buttons;
    }

    /// <summary>Reads the buttons, triggers and sticks of a gamepad.</summary>
    private static GamepadState ReadState(SDL_Gamepad* gamepad)
    {
        uint buttons = 0;
        foreach (var (button, key) in ButtonKeys)
        {
            if (SDL_GetGamepadButton(gamepad, button))
                buttons |= BitOf(key);
        }

        foreach (var (trigger, key) in TriggerKeys)
        {
            if (SDL_GetGamepadAxis(gamepad, trigger) > MinTriggerPull)
                buttons |= BitOf(key);
        }

        // SDL's y axis points down.
        var left = new Vector2(
            ReadAxis(gamepad, SDL_GamepadAxis.SDL_GAMEPAD_AXIS_LEFTX),
            -ReadAxis(gamepad, SDL_GamepadAxis.SDL_GAMEPAD_AXIS_LEFTY)
        );
        var right = new Vector2(
            ReadAxis(gamepad, SDL_GamepadAxis.SDL_GAMEPAD_AXIS_RIGHTX),
            -ReadAxis(gamepad, SDL_GamepadAxis.SDL_GAMEPAD_AXIS_RIGHTY)
        );
        return new GamepadState(left, right, buttons);
    }

    private static float ReadAxis(SDL_Gamepad* gamepad, SDL_GamepadAxis axis) =>
        SDL_GetGamepadAxis(gamepad, axis) / (float)short.MaxValue;

    /// <summary>Returns the stick that is pushed further. A stick inside the dead zone is ignored.</summary>
    private static Vector2 FurtherPushed(Vector2 furthest, Vector2 stick) =>
        stick.Length() > MathF.Max(furthest.Length(), DeadZone) ? stick : furthest;
}
