using System.Collections.Frozen;

namespace Orvane.Engine;

/// <summary>
/// What the player does in this frame. A key that the interface has used, for a text field or a button, does not show
/// here.
/// </summary>
public sealed class Input
{
    /// <summary>The keys of each button: first the keyboard's.</summary>
    internal static readonly FrozenDictionary<string, Key[]> Buttons = new Dictionary<string, Key[]>
    {
        ["Back"] = [Key.Escape, Key.PadStart, Key.PadEast],
        ["Attack"] = [Key.J, Key.PadWest],
        ["Skill1"] = [Key.Digit1, Key.PadNorth],
        ["Skill2"] = [Key.Digit2, Key.PadEast],
        ["Skill3"] = [Key.Digit3, Key.PadLeftShoulder],
        ["Skill4"] = [Key.Digit4, Key.PadRightShoulder],
        ["Craze"] = [Key.E, Key.PadRightTrigger],
        ["Dodge"] = [Key.Space, Key.PadSouth],
        ["Potion"] = [Key.Q, Key.PadLeftTrigger],
        ["Fire1"] = [Key.Control],
        ["Fire2"] = [Key.Shift],
    }.ToFrozenDictionary();

    private static readonly int KeyCount = Enum.GetValues<Key>().Length;

    private readonly bool[] held = new bool[KeyCount];
    private readonly bool[] wentDown = new bool[KeyCount];
    private readonly PadArrows arrows = new();
    private readonly HashSet<int> fingers = [];
    private Vector2 pointer;
    private bool wasAnyPressed;
    private bool axesWereRead;
    private bool crossSteers;
    private bool isUsingGamepad;
    private bool isUsingTouch;
    private float usedAt;
    private float restedBefore;
    private bool stickWasOut;

    /// <summary>Whether "Back" (Escape) went down in this frame.</summary>
    public static bool Back => WasPressed("Back");

    /// <summary>Back without the pad's B, which is a skill in a fight.</summary>
    public static bool Pause => WasPressed(Key.Escape) || WasPressed(Key.PadStart);

    /// <summary>
    /// Whether the player's hands are on a gamepad: he has used it, and pressed neither a key nor the mouse since.
    /// </summary>
    public static bool IsUsingGamepad => State.isUsingGamepad;

    /// <summary>Whether the player plays by touching the screen: the last thing that he pressed was that.</summary>
    public static bool IsUsingTouch => State.isUsingTouch;

    /// <summary>Whether a key, a button or a finger went down in this frame.</summary>
    public static bool WasAnyPressed => State.wasAnyPressed;

    /// <summary>The fingers on the screen; the left mouse button counts as one.</summary>
    public static int TouchCount => State.fingers.Count;

    /// <summary>Where the last touch or the mouse was, in the space of the interface.</summary>
    public static Vector2 PointerPosition => State.pointer;

    /// <summary>
    /// True if the game read the movement axes in the last frame, so that the arrow keys steer a hero. False while a
    /// popup is in front, because the arrow keys then move the keyboard focus.
    /// </summary>
    internal static bool IsSteering => State.axesWereRead && !UiTargets.FrontPopup.Exists();

    private static Input State => Client.State<Input>();

    /// <summary>
    /// True if fights use the key, so that players may press it without looking at what has appeared.
    /// </summary>
    internal static bool IsFightKey(Key key)
    {
        foreach (var (name, keys) in Buttons)
        {
            if (name != "Back" && Array.IndexOf(keys, key) >= 0)
                return true;
        }

        return false;
    }

    /// <summary>A key that went down and up within one frame counts as held for that frame.</summary>
    public static bool IsHeld(Key key) => IsDown(key) || WasPressed(key);

    public static bool WasPressed(Key key) => State.wentDown[(int)key];

    /// <summary>"Attack", "Skill1" to "Skill4", "Craze", "Dodge", "Potion", "Fire1", "Fire2" or "Back".</summary>
    public static bool IsHeld(string button) => Array.Exists(Buttons[button], static key => IsHeld(key));

    public static bool WasPressed(string button) => Array.Exists(Buttons[button], static key => WasPressed(key));

    /// <summary>
    /// Its press has had its effect, so its keys count as up until they go down again. A pad's B is also a skill.
    /// </summary>
    public static void Spend(string button) =>
        Array.ForEach(Buttons[button], static key => State.held[(int)key] = State.wentDown[(int)key] = false);

    /// <summary>"Horizontal" or "Vertical" from -1 to 1, or a button's name for 0 or 1.</summary>
    /// <param name="byCross">The pad's cross steers too. Otherwise it is for the focus frame.</param>
    public static float Axis(string name, bool byCross = true) =>
        name switch
        {
            "Horizontal" => Steer(
                byCross,
                InputQueue.Current.Stick.X,
                IsHeld(Key.A) || IsHeld(Key.Left),
                IsHeld(Key.D) || IsHeld(Key.Right)
            ),
            "Vertical" => Steer(
                byCross,
                InputQueue.Current.Stick.Y,
                IsHeld(Key.S) || IsHeld(Key.Down),
                IsHeld(Key.W) || IsHeld(Key.Up)
            ),
            _ => IsHeld(name) ? 1f : 0f,
        };

    /// <summary>When the player last did anything at all, by <see cref="Time.UnscaledNow"/>.</summary>
    internal static float UsedAt => State.usedAt;

    /// <summary>For how long the player has had his hands off the game.</summary>
    public static float SecondsIdle => Time.UnscaledNow - State.usedAt;

    /// <summary>The same until what he is doing now.</summary>
    internal static float SecondsRestedBefore => State.restedBefore;

    internal static bool IsDown(Key key) => State.held[(int)key];

    internal static void BeginFrame()
    {
        Array.Clear(State.wentDown);
        State.wasAnyPressed = false;
    }

    /// <summary>Takes up what was fed, and offers each event to the interface first.</summary>
    internal static void Advance(Ui ui) => State.TakeWaiting(ui);

    private void TakeWaiting(Ui ui)
    {
        bool bringsFrame = axesWereRead && !crossSteers;
        arrows.Feed(InputQueue.Current, axesWereRead);
        while (InputQueue.Current.Waiting.TryDequeue(out var input))
        {
            wasAnyPressed |= input.Kind is InputKind.KeyDown or InputKind.TouchDown;
            if (input.Kind is InputKind.KeyDown or InputKind.TouchDown or InputKind.Details)
            {
                (isUsingGamepad, isUsingTouch) = (
                    input.Key >= Key.PadSouth,
                    input is { Kind: InputKind.TouchDown, Finger: > 0 }
                );
            }
            (restedBefore, usedAt) = (SecondsIdle, Time.UnscaledNow);
            if (input.Kind is InputKind.KeyDown or InputKind.KeyRepeat or InputKind.KeyUp or InputKind.Letter)
            {
                TakeKey(
                    input.Key < Key.PadLeft ? input : input with { Key = arrows.MeaningOf(input, bringsFrame) },
                    ui.Keyboard
                );
            }
            else
            {
                TakeTouch(input, ui.Pointers);
            }
        }

        // A stick that is held while the other hand presses a key must not change the hands in every frame.
        bool isOut = InputQueue.Current.Stick != Vector2.Zero;
        if (isOut && !stickWasOut)
            (isUsingGamepad, isUsingTouch) = (true, false);
        if (isOut)
            usedAt = Time.UnscaledNow;
        stickWasOut = isOut;

        // Whoever takes to his feet must not find that the pad still presses a button.
        if (IsSteering && isOut)
            ui.Keyboard.LeaveFocus();
        axesWereRead = false;
    }

    private static float Steer(bool byCross, float stick, bool less, bool more)
    {
        (State.axesWereRead, State.crossSteers) = (true, byCross);
        return Math.Clamp(stick + (more ? 1f : 0f) - (less ? 1f : 0f), -1f, 1f);
    }

    private void TakeKey(in InputEvent input, UiKeyboard keyboard)
    {
        if (input.Kind == InputKind.KeyUp)
        {
            held[(int)input.Key] = false;
            Ui.Current.PressFilter.Release();
        }
        else if (input.Kind != InputKind.KeyRepeat)
        {
            if (keyboard.Handle(input) || input.Kind != InputKind.KeyDown)
                return;
            held[(int)input.Key] = wentDown[(int)input.Key] = true;
            Ui.Current.PressFilter.PressKey(input.Key);
        }
        else if (!held[(int)input.Key])
        {
            // What the game holds leads no frame through a window that opens meanwhile.
            keyboard.Handle(input);
        }
    }

    private void TakeTouch(in InputEvent input, UiPointers pointers)
    {
        pointer = input.Position;
        if (input.Kind == InputKind.TouchDown)
            fingers.Add(input.Finger);
        else if (input.Kind == InputKind.TouchUp)
            fingers.Remove(input.Finger);

        pointers.Take(input);
    }
}
