using System.Diagnostics;
using SDL;
using static Orvane.Desktop.Tests.RealInput;
using static SDL.SDL3;

namespace Orvane.Desktop.Tests;

/// <summary>Tests a real window that gets its input from a real X server.</summary>
[Collection("window")]
public sealed class WindowInputTests : IDisposable
{
    private const string Title = "input test";

    // Distances from the left edge of the window, in pixels.
    private const int WindowWidth = 1280;
    private const int MiddleOfWindow = WindowWidth / 2;
    private const int OutsideTheWindow = WindowWidth + 20;

    // The same for the buttons of ShowTwoButtons.
    private const int OverLeftButton = 100;
    private const int OverRightButton = 1100;
    private const int BetweenButtons = MiddleOfWindow;

    // The numbers of some keys. The names are those on an English keyboard.
    private const string KeyOfI = "31";
    private const string KeyOfM = "58";
    private const string KeyOfSemicolon = "47";
    private const string KeyOfBackslash = "51";

    private readonly TestClient game = new();
    private readonly GameWindow window = new(Title, (WindowWidth, 720));

    // What the player has clicked and sent so far.
    private readonly List<string> log = [];

    private bool hasChangedKeyboardLayout;

    public void Dispose()
    {
        if (hasChangedKeyboardLayout)
            SetKeyboardLayout("us");
        window.Dispose();
        game.Dispose();
    }

    [VirtualScreenFact]
    public void Clicks_within_one_frame_arrive_in_order_and_at_their_own_positions()
    {
        ShowTwoButtons();

        SendInput(
            Click(OverLeftButton),
            Click(OverRightButton),
            // The right mouse button asks for details, for example of an item.
            Click(OverRightButton, button: RightMouseButton),
            // There is nothing to click.
            Click(BetweenButtons)
        );
        RunUntil(() => log.Count == 3);

        Assert.Equal(["left", "right", "details of right"], log);
    }

    [VirtualScreenFact]
    public void A_short_click_that_X11_reports_twice_counts_once_and_a_double_click_twice()
    {
        ShowTwoButtons();

        SendClick(atMilliseconds: 1000, clicks: 1);
        SendClick(atMilliseconds: 1020, clicks: 2);
        RunFrames(2);
        Assert.Equal(["left"], log);

        SendClick(atMilliseconds: 2000, clicks: 1);
        SendClick(atMilliseconds: 2100, clicks: 2);
        RunFrames(2);
        Assert.Equal(["left", "left", "left"], log);
    }

    [VirtualScreenFact]
    public void A_control_is_no_longer_highlighted_after_the_mouse_has_left_the_window()
    {
        var hover = Show("""<button at="left" size="400" />""").Find<Button>()!.Owner.Add<Hover>();

        // The button covers the left side of the window.
        SendInput(MoveMouse(50));
        RunUntil(() => hover.IsUnderMouse);
        Assert.True(hover.IsUnderMouse);

        SendInput(MoveMouse(OutsideTheWindow));
        RunUntil(() => !hover.IsUnderMouse);
        Assert.False(hover.IsUnderMouse);
    }

    [VirtualScreenFact]
    public void A_slider_keeps_its_value_if_the_mouse_button_is_released_outside_the_window()
    {
        var slider = Show("""<slider width="600" />""").Find<Slider>()!;
        // Drag the knob to the right, beyond the end of the slider and out of the window.
        SendInput(MoveMouse(MiddleOfWindow), ["mousedown", $"{LeftMouseButton}"], MoveMouse(OutsideTheWindow));
        RunUntil(() => slider.Value == 1);

        // Release the button, and move the mouse back over the left half of the slider. If the game missed the release,
        // the slider would still follow the mouse.
        SendInput(["mouseup", $"{LeftMouseButton}"], MoveMouse(500));
        RunFrames(30);

        Assert.Equal(1, slider.Value);
    }

    [VirtualScreenFact]
    public void The_hero_attacks_while_the_right_mouse_button_is_held()
    {
        RunFrames(1);

        SendInput(MoveMouse(MiddleOfWindow), ["mousedown", $"{RightMouseButton}"]);
        RunUntil(() => Input.IsHeld("Attack"));
        Assert.True(Input.IsHeld("Attack"));

        SendInput(["mouseup", $"{RightMouseButton}"]);
        RunUntil(() => !Input.IsHeld("Attack"));
        Assert.False(Input.IsHeld("Attack"));
    }

    /// <summary>For example, a password manager clicks into a field and fills it at once.</summary>
    [VirtualScreenFact]
    public void A_text_that_arrives_together_with_the_click_into_its_field_is_complete()
    {
        const string LongPassword =
            "this password is so long that nobody would want to type it again each time they play";
        var field = ShowTextField();

        SendInput(Click(MiddleOfWindow), Type(LongPassword));
        RunUntil(() => field.Text.Length >= LongPassword.Length);

        Assert.Equal(LongPassword, field.Text);
    }

    [VirtualScreenFact]
    public void Letters_and_editing_keys_within_one_frame_keep_their_order()
    {
        var field = ShowTextField();
        field.Focus();
        RunFrames(1);

        // Return sends the text and empties the field.
        string[][] writeHello = [Type("hello"), Press("Return")];
        // Delete the "c", and write a "d" instead. That makes "abd".
        string[][] writeAbd = [Type("abc"), Press("BackSpace"), Type("d"), Press("Return")];
        // Delete everything. Write "cd", and then "ab" in front of it.
        string[][] writeAbcd = [Type("the end"), Press("ctrl+a BackSpace"), Type("cd"), Press("Left Left"), Type("ab")];
        // Select the "cd", go to the beginning of the selection, and delete the "c". That makes "abd" again.
        string[][] deleteC = [Press("shift+End Left Delete"), Press("Return")];
        SendKeys([.. writeHello, .. writeAbd, .. writeAbcd, .. deleteC]);
        RunUntil(() => log.Count == 3);

        Assert.Equal(["hello", "abd", "abd"], log);
    }

    [VirtualScreenFact]
    public void Letters_that_arrive_while_the_game_runs_keep_their_order()
    {
        string text = string.Concat(Enumerable.Repeat("The quick brown fox jumps over the lazy dog. ", 40));
        var field = ShowTextField();
        field.Focus();
        RunFrames(1);

        // The text has 1800 letters, one for each millisecond, so they arrive in many different frames.
        using var typing = BeginToSend(Title, MoveMouse(MiddleOfWindow), Type(text, millisecondsPerLetter: 1));
        RunUntil(() => typing.HasExited && field.Text.Length >= text.Length, maxFrames: 3000);

        Assert.Equal(text, field.Text);
    }

    [VirtualScreenFact]
    public void Keys_follow_the_keyboard_layout_even_if_the_player_changes_it_during_the_game()
    {
        var button = Show("""<button shortcut="M" />""").Find<Button>()!;
        AddToLogWhenClicked(button, "clicked");

        // The hero walks with the keys W, A, S and D of an English keyboard. On a French one, the same keys have other
        // letters, and M is where the English semicolon is.
        ChangeLayout("fr", expectedWalkingKeys: "Z Q S D");
        AssertClickedByShortcut(button, newShortcut: Key.M, KeyOfSemicolon);

        // There are two Turkish layouts. In the first, the key I writes an "ı", but it is the shortcut I all the same.
        ChangeLayout("tr", expectedWalkingKeys: "W A S D");
        AssertClickedByShortcut(button, newShortcut: Key.I, KeyOfI);

        // In the second, X is where the English backslash is.
        ChangeLayout("tr(f)", expectedWalkingKeys: "G U I E");
        AssertClickedByShortcut(button, newShortcut: Key.X, KeyOfBackslash);

        // Go back to the French keyboard.
        ChangeLayout("fr", expectedWalkingKeys: "Z Q S D");
        AssertClickedByShortcut(button, newShortcut: Key.M, KeyOfSemicolon);
    }

    /// <summary>All shortcuts are Latin letters, and some layouts, such as the Russian one, have none.</summary>
    [VirtualScreenFact]
    public void Keys_stay_the_same_if_the_new_keyboard_layout_has_no_Latin_letters()
    {
        var button = Show("""<button shortcut="M" />""").Find<Button>()!;
        AddToLogWhenClicked(button, "clicked");
        ChangeLayout("fr", expectedWalkingKeys: "Z Q S D");

        // Wait until the game knows the Russian layout. The keys are still those of the French one.
        SetKeyboardLayout("ru");
        RunFor(seconds: 2);
        AssertWalkingKeys("Z Q S D");
        AssertClickedByShortcut(button, newShortcut: Key.M, KeyOfSemicolon);

        // The English layout has Latin letters, so the keys change again.
        ChangeLayout("us", expectedWalkingKeys: "W A S D");
        AssertClickedByShortcut(button, newShortcut: Key.M, KeyOfM);
    }

    /// <summary>On a French keyboard, the accent is a key of its own, which is pressed before the letter.</summary>
    [VirtualScreenFact]
    public void An_accent_joins_the_next_letter_in_a_text_but_does_not_block_the_next_shortcut()
    {
        const string KeyOfAccent = "34";
        const string KeyOfE = "26";
        var screen = Show("""<input at="top" width="1200" /><button shortcut="E" />""");
        var field = screen.Find<TextField>()!;
        AddToLogWhenClicked(screen.Find<Button>()!, "clicked");
        SetKeyboardLayout("fr");

        // While the player writes a text, both keys together write one letter.
        field.Focus();
        RunFrames(1);
        SendKeys(Press(KeyOfAccent), Press(KeyOfE));
        RunUntil(() => field.Text != "");
        Assert.Equal("ê", field.Text);

        // Without a text field, E clicks the button. Wait a second, because keys don't count right after such a change.
        field.Owner.SetActive(false);
        RunFor(seconds: 1);
        SendKeys(Press(KeyOfAccent));
        RunFrames(1);
        SendKeys(Press(KeyOfE));
        RunUntil(() => log.Count > 0);
        Assert.Equal(["clicked"], log);
    }

    /// <summary>Windows reports the key AltGr as Control and Alt, but Control+A would select the whole text.</summary>
    [VirtualScreenFact]
    public void A_letter_with_AltGr_is_not_a_shortcut()
    {
        const string AltGr = "108";
        var field = ShowTextField();
        field.Focus();
        RunFrames(1);

        SendKeys(
            Type("k"),
            // Press AltGr+A as Windows reports it. On this keyboard, it writes nothing.
            ["keydown", "Control_L", "keydown", AltGr],
            Press("a"),
            ["keyup", "Control_L", "keyup", AltGr],
            Type("ot")
        );
        RunUntil(() => field.Text.EndsWith("ot", StringComparison.Ordinal));

        // If the "k" had been selected, the next letter would have replaced it.
        Assert.Equal("kot", field.Text);
    }

    [VirtualScreenFact]
    public void The_number_pad_moves_the_caret_or_writes_digits_if_Num_Lock_is_on()
    {
        // This key has two names: KP_Left without Num Lock, and KP_4 with it.
        const string KeyOf4 = "83";
        ShowTextField().Focus();
        RunFrames(1);

        // Write "bcd", and then an "a" at the beginning. Delete the "c".
        string[][] writeAbd = [Type("bcd"), Press("KP_Home"), Type("a"), Press("KP_Right KP_Delete")];
        // Write "ef" at the end, and "-" between them.
        string[][] writeEf = [Press("KP_End"), Type("ef"), Press("KP_Left"), Type("-")];
        SendKeys([.. writeAbd, .. writeEf, Press("KP_Enter")]);
        RunUntil(() => log.Count == 1);
        Assert.Equal("abde-f", log[0]);

        // Now the number pad writes digits. In the end, switch Num Lock off again.
        SendKeys(Press("Num_Lock"));
        RunFrames(1);
        SendKeys(Type("-"), Press(KeyOf4), Press("KP_Enter"), Press("Num_Lock"));
        RunUntil(() => log.Count == 2);
        Assert.Equal("-4", log[1]);
    }

    [VirtualScreenFact]
    public void Two_fingers_can_press_two_buttons_at_the_same_time()
    {
        ShowTwoButtons();

        PutFingerDown(OverLeftButton);
        PutFingerDown(OverRightButton);
        RunFrames(1);
        LiftFinger(OverRightButton);
        LiftFinger(OverLeftButton);
        RunFrames(1);

        // A button is clicked when its finger is lifted.
        Assert.Equal(["right", "left"], log);
    }

    /// <summary>For example, the system cancels a touch if the player swipes the game away.</summary>
    [VirtualScreenFact]
    public void A_touch_that_the_system_cancels_clicks_nothing()
    {
        ShowTwoButtons();

        PutFingerDown(OverLeftButton);
        PutFingerDown(OverRightButton);
        RunFrames(1);
        LiftFinger(OverRightButton);
        CancelTouch(OverLeftButton);
        RunFrames(1);

        // Only the touch that was not cancelled has clicked its button.
        Assert.Equal(["right"], log);
    }

    /// <summary>A frame can last longer than a quick press.</summary>
    [VirtualScreenFact]
    public void Buttons_of_a_gamepad_that_are_pressed_and_released_between_two_frames_are_not_lost()
    {
        using var gamepad = ConnectGamepad();

        gamepad.SetAttackButton(isPressed: true);
        gamepad.SetAttackButton(isPressed: false);
        gamepad.PullPotionTrigger(1);
        gamepad.PullPotionTrigger(0);
        RunFrames(1);
        Assert.True(Input.WasPressed("Attack"));
        Assert.True(Input.WasPressed("Potion"));

        // In the next frame, the game knows that both were released.
        RunFrames(1);
        Assert.False(Input.IsHeld("Attack"));
        Assert.False(Input.IsHeld("Potion"));
    }

    [VirtualScreenFact]
    public void A_gamepad_button_that_is_released_and_pressed_again_between_two_frames_counts_as_a_new_press()
    {
        using var gamepad = ConnectGamepad();
        gamepad.SetAttackButton(isPressed: true);
        RunFrames(1);

        gamepad.SetAttackButton(isPressed: false);
        gamepad.SetAttackButton(isPressed: true);
        RunFrames(1);
        Assert.True(Input.WasPressed("Attack"));

        // In the next frame, the button is only held.
        RunFrames(1);
        Assert.False(Input.WasPressed("Attack"));
        Assert.True(Input.IsHeld("Attack"));
    }

    [VirtualScreenFact]
    public void A_gamepad_can_be_connected_and_disconnected_during_the_game()
    {
        RunFrames(1);
        // The second time, the game must find it again.
        for (int time = 0; time < 2; time++)
        {
            using (var gamepad = new VirtualGamepad())
            {
                RunFrames(1);
                gamepad.SetAttackButton(isPressed: true);
                RunUntil(() => Input.IsHeld("Attack"));
                Assert.True(Input.IsHeld("Attack"));
            }

            RunUntil(() => !Input.IsHeld("Attack"));
            Assert.False(Input.IsHeld("Attack"));
        }
    }

    /// <summary>A finger that rests on a trigger pulls it a little.</summary>
    [VirtualScreenFact]
    public void A_trigger_counts_as_pressed_only_if_it_is_pulled_far_enough()
    {
        // Nobody touches the gamepad yet, so its triggers must not count as pressed.
        using var gamepad = ConnectGamepad();
        Assert.False(Input.WasAnyPressed);

        // The trigger must be pulled more than half way. A smaller pull doesn't drink a potion either.
        gamepad.PullPotionTrigger(0.25f);
        RunFrames(1);
        Assert.False(Input.WasPressed("Potion"));
        RunFrames(1);
        Assert.False(Input.IsHeld("Potion"));

        gamepad.PullPotionTrigger(0.76f);
        RunUntil(() => Input.IsHeld("Potion"));
        Assert.True(Input.IsHeld("Potion"));
    }

    private void SetKeyboardLayout(string name)
    {
        hasChangedKeyboardLayout = true;
        using var change = Process.Start("setxkbmap", name);
        change.WaitForExit();
    }

    private void ChangeLayout(string name, string expectedWalkingKeys)
    {
        SetKeyboardLayout(name);
        AssertWalkingKeys(expectedWalkingKeys);
    }

    private void AssertWalkingKeys(string expected)
    {
        RunUntil(() => Device.Current.KeyboardLayout.Steering == expected);
        Assert.Equal(expected, Device.Current.KeyboardLayout.Steering);
    }

    /// <summary>Gives the button a shortcut, and checks that the pressed key clicks it.</summary>
    private void AssertClickedByShortcut(Button button, Key newShortcut, string pressedKey)
    {
        log.Clear();
        button.Shortcut = newShortcut;
        SendKeys(Press(pressedKey));
        RunUntil(() => log.Count > 0);
        Assert.Equal(["clicked"], log);
    }

    private static void SendInput(params IEnumerable<string[]> actions) => Send(Title, actions);

    /// <summary>Presses keys while the mouse is in the window, because only then it gets them.</summary>
    private static void SendKeys(params IEnumerable<string[]> actions) =>
        Send(Title, [MoveMouse(MiddleOfWindow), .. actions]);

    /// <summary>Shows widgets, and runs a frame in which they appear.</summary>
    private SceneObject Show(string widgets)
    {
        var screen = game.CreateFromLayout($"<ui>{widgets}</ui>");
        RunFrames(1);
        return screen;
    }

    /// <summary>Shows a field. Enter adds its text to the log and empties it.</summary>
    private TextField ShowTextField()
    {
        var field = Show("""<input width="1200" maxLength="5000" />""").Find<TextField>()!;
        var submitter = field.Owner.Add<Submitter>();
        submitter.Log = log;
        field.Submitted.Add(new Callback(submitter, nameof(Submitter.Submit)));
        return field;
    }

    /// <summary>Shows two buttons. Each click adds the name of the button to the log.</summary>
    private void ShowTwoButtons()
    {
        var screen = Show(
            """<button name="left" at="left" size="400" /><button name="right" at="right" size="400" />"""
        );
        foreach (var button in screen.FindAll<Button>())
        {
            AddToLogWhenClicked(button, button.Owner.Name);
            button.Details.Add(new Callback(log, nameof(log.Add), $"details of {button.Owner.Name}"));
        }
    }

    private void AddToLogWhenClicked(Button button, string text) =>
        button.Clicked.Add(new Callback(log, nameof(log.Add), text));

    /// <summary>Connects a gamepad that nobody touches, and waits until the game knows it.</summary>
    private VirtualGamepad ConnectGamepad()
    {
        RunFrames(1);
        var gamepad = new VirtualGamepad();
        RunFrames(2);
        return gamepad;
    }

    private void RunFrames(int count)
    {
        int frames = 0;
        window.Run(() => ++frames < count);
    }

    private void RunFor(double seconds)
    {
        double end = Time.UnscaledNow + seconds;
        window.Run(() => Time.UnscaledNow < end);
    }

    /// <summary>Runs the game until a condition is true, but not forever. The test must check the result.</summary>
    private void RunUntil(Func<bool> condition, int maxFrames = 600)
    {
        int frames = 0;
        window.Run(() => !condition() && ++frames < maxFrames);
    }

    /// <summary>Presses and releases the left mouse button over the left button.</summary>
    /// <param name="clicks">How many clicks in a row SDL has counted.</param>
    private static unsafe void SendClick(ulong atMilliseconds, byte clicks)
    {
        foreach (bool isDown in (ReadOnlySpan<bool>)[true, false])
        {
            SDL_Event click;
            click.button = new SDL_MouseButtonEvent
            {
                type = isDown ? SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN : SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP,
                timestamp = atMilliseconds * SDL_NS_PER_MS,
                button = LeftMouseButton,
                down = isDown,
                clicks = clicks,
                x = OverLeftButton,
                y = 360,
            };
            SDL_PushEvent(&click);
        }
    }

    private static void PutFingerDown(int x) => SendTouch(SDL_EventType.SDL_EVENT_FINGER_DOWN, x);

    private static void LiftFinger(int x) => SendTouch(SDL_EventType.SDL_EVENT_FINGER_UP, x);

    private static void CancelTouch(int x) => SendTouch(SDL_EventType.SDL_EVENT_FINGER_CANCELED, x);

    /// <summary>Touches the screen. At each place, it is another finger.</summary>
    private static unsafe void SendTouch(SDL_EventType type, int x)
    {
        SDL_Event touch;
        touch.tfinger = new SDL_TouchFingerEvent
        {
            type = type,
            fingerID = (SDL_FingerID)x,
            x = (float)x / WindowWidth,
            y = 0.5f,
        };
        SDL_PushEvent(&touch);
    }

    private sealed class Submitter : Component
    {
        public List<string> Log { get; set; } = [];

        public void Submit()
        {
            var field = Owner.Get<TextField>()!;
            Log.Add(field.Text);
            field.Text = "";
        }
    }

    private sealed class Hover : Component, ITouchListener
    {
        public bool IsUnderMouse { get; private set; }

        public void OnHover(bool over) => IsUnderMouse = over;
    }

    /// <summary>A gamepad without hardware. Disposing it disconnects it.</summary>
    private sealed unsafe class VirtualGamepad : IDisposable
    {
        private readonly SDL_JoystickID id;
        private readonly SDL_Joystick* joystick;

        public VirtualGamepad()
        {
            var description = new SDL_VirtualJoystickDesc
            {
                version = (uint)sizeof(SDL_VirtualJoystickDesc),
                type = (ushort)SDL_JoystickType.SDL_JOYSTICK_TYPE_GAMEPAD,
                naxes = (ushort)SDL_GamepadAxis.SDL_GAMEPAD_AXIS_COUNT,
                nbuttons = (ushort)SDL_GamepadButton.SDL_GAMEPAD_BUTTON_COUNT,
            };
            id = SDL_AttachVirtualJoystick(&description);
            joystick = SDL_OpenJoystick(id);
            PullPotionTrigger(0);
        }

        public void SetAttackButton(bool isPressed)
        {
            SDL_SetJoystickVirtualButton(joystick, (int)SDL_GamepadButton.SDL_GAMEPAD_BUTTON_WEST, isPressed);
            SDL_UpdateGamepads();
        }

        /// <summary>Pulls the trigger that drinks a potion.</summary>
        /// <param name="share">How far it is pulled, from 0 to 1.</param>
        public void PullPotionTrigger(float share)
        {
            // SDL reports a trigger like a stick, whose middle is 0.
            short position = (short)float.Lerp(short.MinValue, short.MaxValue, share);
            SDL_SetJoystickVirtualAxis(joystick, (int)SDL_GamepadAxis.SDL_GAMEPAD_AXIS_LEFT_TRIGGER, position);
            SDL_UpdateGamepads();
        }

        public void Dispose()
        {
            SDL_CloseJoystick(joystick);
            SDL_DetachVirtualJoystick(id);
        }
    }
}
