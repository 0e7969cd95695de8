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

    // The window is 1280 pixels wide. A mouse at this place is outside of it.
    private const int OutsideTheWindow = 1300;

    private readonly TestClient game = new();
    private readonly GameWindow window = new(Title, (1280, 720));

    // What the player has clicked and sent so far.
    private readonly List<string> log = [];

    public void Dispose()
    {
        window.Dispose();
        game.Dispose();
    }

    [VirtualScreenFact]
    public void Clicks_within_one_frame_arrive_in_order_and_at_their_own_positions()
    {
        ShowTwoButtons();

        // The numbers are distances from the left edge. Between the two buttons, at 640, there is nothing to click. The
        // right mouse button shows the details of something.
        SendInput(Click(100), Click(1100), Click(1100, button: RightButton), Click(640));
        RunUntil(() => log.Count == 3);

        Assert.Equal(["left", "right", "details of right"], log);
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
        SendInput(MoveMouse(640), ["mousedown", $"{LeftButton}"], MoveMouse(OutsideTheWindow));
        RunUntil(() => slider.Value == 1);

        // If the game missed the release, the slider would still follow the mouse.
        SendInput(["mouseup", $"{LeftButton}"], MoveMouse(500));
        RunFrames(30);

        Assert.Equal(1, slider.Value);
    }

    [VirtualScreenFact]
    public void The_hero_attacks_while_the_right_mouse_button_is_held()
    {
        RunFrames(1);

        // Hold the right mouse button in the middle of the window.
        SendInput(MoveMouse(640), ["mousedown", $"{RightButton}"]);
        RunUntil(() => Input.IsHeld("Attack"));
        Assert.True(Input.IsHeld("Attack"));

        SendInput(["mouseup", $"{RightButton}"]);
        RunUntil(() => !Input.IsHeld("Attack"));
        Assert.False(Input.IsHeld("Attack"));
    }

    /// <summary>For example, a password manager clicks into a field and fills it at once.</summary>
    [VirtualScreenFact]
    public void A_text_that_arrives_together_with_the_click_into_its_field_is_complete()
    {
        const string Text = "A program that types for the player sends sixty letters and more within one frame.";
        var field = ShowTextField();

        SendInput(Click(640), Type(Text));
        RunUntil(() => field.Text.Length >= Text.Length);

        Assert.Equal(Text, field.Text);
    }

    [VirtualScreenFact]
    public void Letters_and_keys_within_one_frame_keep_their_order()
    {
        var field = ShowTextField();
        field.Focus();
        RunFrames(1);

        SendKeys(
            Type("hello"),
            Press("Return"),
            // Correct a letter.
            Type("abc"),
            Press("BackSpace"),
            Type("d"),
            Press("Return"),
            // Delete everything, and write "abcd" from right to left.
            Type("the end"),
            Press("ctrl+a BackSpace"),
            Type("cd"),
            Press("Left Left"),
            Type("ab"),
            // Select "cd", go to the beginning of the selection, and delete the "c".
            Press("shift+End Left Delete Return")
        );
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
        using var typing = BeginToSend(Title, MoveMouse(640), Type(text, millisecondsPerLetter: 1));
        RunUntil(() => typing.HasExited && field.Text.Length >= text.Length, maxFrames: 3000);

        Assert.Equal(text, field.Text);
    }

    [VirtualScreenFact]
    public void Keys_follow_the_keyboard_layout_even_if_the_player_changes_it_during_the_game()
    {
        // On an English keyboard, these are the keys for I, the backslash, the semicolon and M.
        const string KeyOfI = "31";
        const string KeyOfBackslash = "51";
        const string KeyOfSemicolon = "47";
        const string KeyOfM = "58";
        var button = Show("""<button shortcut="M" />""").Find<Button>()!;
        AddToLogWhenClicked(button, "clicked");

        try
        {
            // In France, the keys for walking have other letters, and M is on the key of the English semicolon.
            SetKeyboardLayout("fr");
            AssertMovementKeys("Z Q S D");
            AssertShortcut(Key.M, KeyOfSemicolon);

            SetKeyboardLayout("tr");
            AssertMovementKeys("W A S D");
            // This key writes an I without a dot, but it is the shortcut I all the same.
            AssertShortcut(Key.I, KeyOfI);

            // The other Turkish layout.
            SetKeyboardLayout("tr(f)");
            AssertMovementKeys("G U I E");
            AssertShortcut(Key.X, KeyOfBackslash);

            SetKeyboardLayout("fr");
            AssertMovementKeys("Z Q S D");
            AssertShortcut(Key.M, KeyOfSemicolon);

            // Russian has no Latin letters, so the previous layout still counts. Wait until the game knows the new one.
            SetKeyboardLayout("ru");
            RunFor(seconds: 2);
            AssertMovementKeys("Z Q S D");
            AssertShortcut(Key.M, KeyOfSemicolon);

            SetKeyboardLayout("us");
            AssertMovementKeys("W A S D");
            AssertShortcut(Key.M, KeyOfM);
        }
        finally
        {
            SetKeyboardLayout("us");
        }

        void AssertMovementKeys(string expected)
        {
            RunUntil(() => Device.Current.KeyboardLayout.Steering == expected);
            Assert.Equal(expected, Device.Current.KeyboardLayout.Steering);
        }

        void AssertShortcut(Key shortcut, string pressedKey)
        {
            log.Clear();
            button.Shortcut = shortcut;
            SendKeys(Press(pressedKey));
            RunUntil(() => log.Count > 0);
            Assert.Equal(["clicked"], log);
        }
    }

    /// <summary>On a French keyboard, the accent is a key of its own, which is pressed before the letter.</summary>
    [VirtualScreenFact]
    public void An_accent_joins_the_next_letter_in_a_text_but_does_not_block_the_next_shortcut()
    {
        const string Accent = "34";
        const string LetterE = "26";
        var screen = Show("""<input at="top" width="1200" /><button shortcut="E" />""");
        var field = screen.Find<TextField>()!;
        AddToLogWhenClicked(screen.Find<Button>()!, "clicked");

        try
        {
            SetKeyboardLayout("fr");
            field.Focus();
            RunFrames(1);
            SendKeys(Press(Accent), Press(LetterE));
            RunUntil(() => field.Text != "");
            Assert.Equal("ê", field.Text);

            // Without a text field, the letter is a shortcut.
            field.Owner.SetActive(false);
            RunFor(seconds: 1);
            SendKeys(Press(Accent));
            RunFrames(1);
            SendKeys(Press(LetterE));
            RunUntil(() => log.Count > 0);
            Assert.Equal(["clicked"], log);
        }
        finally
        {
            SetKeyboardLayout("us");
        }
    }

    /// <summary>Windows reports the key AltGr as Control and Alt, but Control+A would select the whole text.</summary>
    [VirtualScreenFact]
    public void A_letter_with_AltGr_is_not_a_shortcut()
    {
        const string AltGr = "108";
        var field = ShowTextField();
        field.Focus();
        RunFrames(1);

        // If this was Control+A, the last two letters would replace the selected "k".
        SendKeys(
            Type("k"),
            ["keydown", "Control_L", "keydown", AltGr],
            Press("a"),
            ["keyup", "Control_L", "keyup", AltGr],
            Type("ot")
        );
        RunUntil(() => field.Text.EndsWith("ot", StringComparison.Ordinal));

        Assert.Equal("kot", field.Text);
    }

    [VirtualScreenFact]
    public void The_number_pad_moves_the_caret_or_writes_digits_if_Num_Lock_is_on()
    {
        const string KeyOf4 = "83";
        ShowTextField().Focus();
        RunFrames(1);

        SendKeys(
            // Write "a" at the beginning, and delete the "c".
            Type("bcd"),
            Press("KP_Home"),
            Type("a"),
            Press("KP_Right KP_Delete"),
            // Write "ef" at the end, and "-" between them.
            Press("KP_End"),
            Type("ef"),
            Press("KP_Left"),
            Type("-"),
            Press("KP_Enter")
        );
        RunUntil(() => log.Count == 1);
        Assert.Equal(["abde-f"], log);

        // The same key as KP_Left writes a 4 now.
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
        RunFor(seconds: 1);

        PressBothButtonsWithTwoFingers(endOfLeftTouch: SDL_EventType.SDL_EVENT_FINGER_UP);

        // The finger on the right button is lifted first.
        Assert.Equal(["right", "left"], log);
    }

    /// <summary>For example, the system cancels a touch if the player swipes the game away.</summary>
    [VirtualScreenFact]
    public void A_touch_that_the_system_cancels_clicks_nothing()
    {
        ShowTwoButtons();
        RunFor(seconds: 1);

        PressBothButtonsWithTwoFingers(endOfLeftTouch: SDL_EventType.SDL_EVENT_FINGER_CANCELED);

        Assert.Equal(["right"], log);
    }

    /// <summary>A frame can last longer than a quick press.</summary>
    [VirtualScreenFact]
    public void Buttons_of_a_gamepad_that_are_pressed_and_released_between_two_frames_are_not_lost()
    {
        RunFrames(1);
        using var gamepad = new VirtualGamepad();
        RunFrames(2);
        Assert.False(Input.WasAnyPressed);

        // Press and release the button and the trigger before the next frame begins.
        gamepad.SetAttackButton(isPressed: true);
        gamepad.SetAttackButton(isPressed: false);
        gamepad.PullPotionTrigger(1);
        gamepad.PullPotionTrigger(0);
        RunFrames(1);
        Assert.True(Input.WasPressed("Attack"));
        Assert.True(Input.WasPressed("Potion"));

        RunFrames(1);
        Assert.False(Input.IsHeld("Attack"));
        Assert.False(Input.IsHeld("Potion"));
    }

    [VirtualScreenFact]
    public void A_button_of_a_gamepad_that_is_released_and_pressed_again_between_two_frames_counts_twice()
    {
        RunFrames(1);
        using var gamepad = new VirtualGamepad();
        RunFrames(2);
        gamepad.SetAttackButton(isPressed: true);
        RunFrames(1);

        // At the next frame, the button is held as before. But meanwhile, the player has pressed it again.
        gamepad.SetAttackButton(isPressed: false);
        gamepad.SetAttackButton(isPressed: true);
        RunFrames(1);
        Assert.True(Input.WasPressed("Attack"));

        RunFrames(1);
        // The button is still held, but this is no new press.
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
    public void A_trigger_counts_as_pressed_only_if_it_is_pulled_at_least_three_quarters()
    {
        RunFrames(1);
        using var gamepad = new VirtualGamepad();
        RunFrames(1);

        // This trigger drinks a potion.
        gamepad.PullPotionTrigger(0.25f);
        RunFrames(2);
        Assert.False(Input.IsHeld("Potion"));

        gamepad.PullPotionTrigger(0.76f);
        RunUntil(() => Input.IsHeld("Potion"));
        Assert.True(Input.IsHeld("Potion"));
    }

    private static void SetKeyboardLayout(string name)
    {
        using var change = Process.Start("setxkbmap", name);
        change.WaitForExit();
    }

    private static void SendInput(params IEnumerable<string[]> actions) => Send(Title, actions);

    /// <summary>Presses keys while the mouse is in the window, because only then it gets them.</summary>
    private static void SendKeys(params IEnumerable<string[]> actions) => Send(Title, [MoveMouse(640), .. actions]);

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

    /// <summary>Touches both buttons, and then lifts the finger on the right button first.</summary>
    private void PressBothButtonsWithTwoFingers(SDL_EventType endOfLeftTouch)
    {
        const int LeftFinger = 7;
        const int RightFinger = 8;

        SendTouch(SDL_EventType.SDL_EVENT_FINGER_DOWN, LeftFinger, x: 0.1f);
        SendTouch(SDL_EventType.SDL_EVENT_FINGER_DOWN, RightFinger, x: 0.9f);
        RunFrames(1);
        SendTouch(SDL_EventType.SDL_EVENT_FINGER_UP, RightFinger, x: 0.9f);
        SendTouch(endOfLeftTouch, LeftFinger, x: 0.1f);
        RunFrames(1);
    }

    private static unsafe void SendTouch(SDL_EventType type, ulong finger, float x)
    {
        SDL_Event touch;
        touch.tfinger = new SDL_TouchFingerEvent
        {
            type = type,
            fingerID = (SDL_FingerID)finger,
            x = x,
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
