using System.Collections.Frozen;

namespace Orvane.Engine;

/// <summary>
/// Keys, buttons and touches of the current frame. A key press that the interface has already used, for example in a
/// text field or for a button, does not appear here.
/// </summary>
public sealed class Input
{
    /// <summary>
    /// Names of the actions in a fight, and the keys for them: first the one on the keyboard, then that on the gamepad,
    /// then others.
    /// </summary>
    internal static readonly FrozenDictionary<string, Key[]> Buttons = new Dictionary<string, Key[]>
    {
        ["Back"] = [Key.Escape, Key.PadStart, Key.PadEast],
        ["Attack"] = [Key.J, Key.PadWest, Key.MouseLeft, Key.MouseRight],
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

    private readonly bool[] isDown = new bool[KeyCount];
    private readonly bool[] wentDown = new bool[KeyCount];
    private readonly PadArrows padArrows = new();
    private readonly HashSet<int> fingers = [];
    private Vector2 pointer;
    private bool wasAnyPressed;
    private bool isUsingGamepad;
    private bool isUsingTouch;
    private bool wasStickPushed;
    private float usedAt;
    private IHeroScreen? heroScreen;

    public Input() => Scenes.Unloaded += () => heroScreen = null;

    /// <summary>
    /// The current screen if it has a hero whom the player moves, otherwise null. It is null again when another scene
    /// is loaded.
    /// </summary>
    public static IHeroScreen? HeroScreen
    {
        get => State.heroScreen;
        set => State.heroScreen = value;
    }

    /// <summary>True if "Back" (Escape) was pressed in this frame.</summary>
    public static bool Back => WasPressed("Back");

    /// <summary>Like <see cref="Back"/>, but without the gamepad's B button, which is a skill in a fight.</summary>
    public static bool Pause => WasPressed(Key.Escape) || WasPressed(Key.PadStart);

    /// <summary>True if the player has last used a gamepad, and not the keyboard or mouse.</summary>
    public static bool IsUsingGamepad => State.isUsingGamepad;

    /// <summary>True if the player has last pressed the touch screen, and no key or mouse button.</summary>
    public static bool IsUsingTouch => State.isUsingTouch;

    /// <summary>True if a key, a button or the screen was pressed in this frame.</summary>
    public static bool WasAnyPressed => State.wasAnyPressed;

    /// <summary>Number of fingers on the screen. The left mouse button counts as a finger.</summary>
    public static int TouchCount => State.fingers.Count;

    /// <summary>Last position of the mouse or a finger, in the space of the interface.</summary>
    public static Vector2 PointerPosition => State.pointer;

    /// <summary>Seconds since the player has last used any input device.</summary>
    public static float SecondsIdle => Time.UnscaledNow - State.usedAt;

    /// <summary>When the player has last used any input device, as a time of <see cref="Time.UnscaledNow"/>.</summary>
    internal static float UsedAt => State.usedAt;

    /// <summary>
    /// True if the arrow keys move a hero now. False while a popup is in front, because they then move the keyboard
    /// focus.
    /// </summary>
    internal static bool IsSteering => AreArrowsForHero && !UiTargets.FrontPopup.Exists();

    private static bool AreArrowsForHero => HeroScreen is { AreArrowsForHero: true };

    private static Input State => Client.State<Input>();

    /// <summary>
    /// Returns true while the key is down. A key that was pressed and released within one frame counts as down in that
    /// frame.
    /// </summary>
    public static bool IsHeld(Key key) => IsDown(key) || WasPressed(key);

    /// <summary>Returns true if the key was pressed in this frame.</summary>
    public static bool WasPressed(Key key) => State.wentDown[(int)key];

    /// <summary>Returns true while any key of the action is down.</summary>
    /// <param name="button">
    /// "Attack", "Skill1" to "Skill4", "Craze", "Dodge", "Potion", "Fire1", "Fire2" or "Back".
    /// </param>
    public static bool IsHeld(string button) => Array.Exists(Buttons[button], static key => IsHeld(key));

    /// <summary>Returns true if any key of the action was pressed in this frame.</summary>
    public static bool WasPressed(string button) => Array.Exists(Buttons[button], static key => WasPressed(key));

    /// <summary>
    /// Makes the keys of an action count as released until they are pressed again. Call this after the press has had
    /// its effect, if the same gamepad button can also mean something else.
    /// </summary>
    public static void Spend(string button)
    {
        var state = State;
        foreach (var key in Buttons[button])
        {
            state.isDown[(int)key] = false;
            state.wentDown[(int)key] = false;
        }
    }

    /// <summary>
    /// Returns "Horizontal" or "Vertical" movement from -1 to 1. For the name of an action, returns 1 while it is held,
    /// otherwise 0.
    /// </summary>
    public static float Axis(string name) =>
        name switch
        {
            "Horizontal" => ReadAxis(
                InputQueue.Current.Stick.X,
                isNegativeHeld: IsHeld(Key.A) || IsHeld(Key.Left),
                isPositiveHeld: IsHeld(Key.D) || IsHeld(Key.Right)
            ),
            "Vertical" => ReadAxis(
                InputQueue.Current.Stick.Y,
                isNegativeHeld: IsHeld(Key.S) || IsHeld(Key.Down),
                isPositiveHeld: IsHeld(Key.W) || IsHeld(Key.Up)
            ),
            _ => IsHeld(name) ? 1f : 0f,
        };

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

    internal static bool IsDown(Key key) => State.isDown[(int)key];

    internal static void BeginFrame()
    {
        Array.Clear(State.wentDown);
        State.wasAnyPressed = false;
    }

    /// <summary>Handles all input that has arrived since the last frame. The interface gets each event first.</summary>
    internal static void Advance(Ui ui) => State.HandleWaitingInput(ui);

    private static float ReadAxis(float stick, bool isNegativeHeld, bool isPositiveHeld)
    {
        float keys = (isPositiveHeld ? 1f : 0f) - (isNegativeHeld ? 1f : 0f);
        return Math.Clamp(stick + keys, -1f, 1f);
    }

    /// <summary>Handles all waiting events in order, and then the stick of the gamepad.</summary>
    private void HandleWaitingInput(Ui ui)
    {
        // While the hero is moved by the stick alone, the D-pad is free to bring up the keyboard focus.
        bool doesCrossShowFocus = HeroScreen is { AreArrowsForHero: true, IsDPadForHero: false };
        padArrows.Update(InputQueue.Current, isSteering: AreArrowsForHero);
        while (InputQueue.Current.Waiting.TryDequeue(out var input))
        {
            NoteDevice(input);
            bool isKey = input.Kind is InputKind.KeyDown or InputKind.KeyRepeat or InputKind.KeyUp or InputKind.Letter;
            if (!isKey)
            {
                HandlePointer(input, ui);
                continue;
            }

            // The last keys of the enum are gamepad buttons that act like a key of the keyboard, for example the D-pad.
            bool isLikeKeyboardKey = input.Key >= Key.PadLeft;
            var key = isLikeKeyboardKey ? padArrows.TranslateKey(input, doesCrossShowFocus) : input.Key;
            HandleKey(input with { Key = key }, ui.Keyboard);
        }

        HandleStick(ui);
    }

    /// <summary>Remembers which device the player uses, and when.</summary>
    private void NoteDevice(in InputEvent input)
    {
        wasAnyPressed |= input.Kind is InputKind.KeyDown or InputKind.TouchDown;
        usedAt = Time.UnscaledNow;
        if (input.Kind is InputKind.KeyDown or InputKind.TouchDown or InputKind.Details)
        {
            isUsingGamepad = input.Key >= Key.PadSouth;
            isUsingTouch = input is { Kind: InputKind.TouchDown, Finger: > 0 };
        }
    }

    /// <summary>Notes that the player uses the gamepad's stick, and hides the focus while it moves the hero.</summary>
    private void HandleStick(Ui ui)
    {
        // Only the start of the movement counts as a change to the gamepad. A player can hold the stick and press keys
        // of the keyboard at the same time, and the key prompts would otherwise change in every frame.
        bool isPushed = InputQueue.Current.Stick != Vector2.Zero;
        if (isPushed && !wasStickPushed)
        {
            isUsingGamepad = true;
            isUsingTouch = false;
        }

        if (isPushed)
            usedAt = Time.UnscaledNow;
        wasStickPushed = isPushed;

        // A player who walks away must not press the focused button with the next press of the gamepad.
        if (IsSteering && isPushed)
            ui.Keyboard.Focus.RemoveFocus(returnsLater: false);
    }

    /// <summary>
    /// Offers a key event to the interface, and keeps it for the game if the interface does not use it.
    /// </summary>
    private void HandleKey(in InputEvent input, UiKeyboard keyboard)
    {
        int key = (int)input.Key;
        switch (input.Kind)
        {
            case InputKind.KeyUp:
                isDown[key] = false;
                break;
            case InputKind.KeyRepeat:
                // The game already uses a key that counts as down, for example to move the hero. Its repetitions must
                // not move the focus of a popup that opens meanwhile.
                if (!isDown[key])
                    keyboard.Handle(input);
                break;
            default:
                bool isUsedByInterface = keyboard.Handle(input);
                if (isUsedByInterface || input.Kind != InputKind.KeyDown)
                    break;
                Press(input.Key);
                break;
        }
    }

    private void HandlePointer(in InputEvent input, Ui ui)
    {
        pointer = input.Position;
        if (input.Kind == InputKind.TouchDown)
            fingers.Add(input.Finger);
        else if (input.Kind == InputKind.TouchUp)
            fingers.Remove(input.Finger);

        if (input.Finger == 0)
            HandleLeftButton(input, ui.Canvas);
        ui.Pointers.Take(input);
    }

    /// <summary>Lets the game use the left mouse button like a key where the interface has nothing to click.</summary>
    private void HandleLeftButton(in InputEvent input, UiCanvas canvas)
    {
        // A disabled control also counts, because the player meant that control.
        if (input.Kind == InputKind.TouchDown && !canvas.HasAreaAt(input.Position))
            Press(Key.MouseLeft);
        else if (input.Kind == InputKind.TouchUp)
            isDown[(int)Key.MouseLeft] = false;
    }

    private void Press(Key key)
    {
        isDown[(int)key] = true;
        wentDown[(int)key] = true;
    }
}
