using System.Diagnostics;
using SDL;
using static SDL.SDL3;

namespace Orvane.Desktop.Tests;

/// <summary>Tests a real window that receives its events from a real X server.</summary>
[Collection("window")]
public sealed class WindowInputTests
{
    private const string Title = "input test";

    [VirtualScreenFact]
    public void Clicks_within_one_frame_arrive_in_order_and_at_their_own_positions()
    {
        using var game = new TestClient();
        using var window = new GameWindow(Title, (1280, 720));
        var screen = game.Make(
            """<ui><button name="left" at="left" size="400" /><button name="right" at="right" size="400" /></ui>"""
        );
        List<string> clicks = [];
        foreach (var button in screen.FindAll<Button>())
        {
            button.Clicked.Add(new Callback(clicks, nameof(clicks.Add), button.Owner.Name));
            button.Details.Add(new Callback(clicks, nameof(clicks.Add), "details"));
        }

        window.Run(() => false);
        Order([.. Click(100, 1), .. Click(1100, 1), .. Click(1100, 3), .. Click(640, 1)]);
        window.Run(() => clicks.Count < 3 && Time.Frame < 600);

        Assert.Equal(["left", "right", "details"], clicks);
    }

    [VirtualScreenFact]
    public void Nothing_stays_hovered_once_the_mouse_has_left_the_window()
    {
        using var game = new TestClient();
        using var window = new GameWindow(Title, (1280, 720));
        var hover = game.Make("""<ui><button at="left" size="400" /></ui>""")
            .FindAll<Button>()
            .Single()
            .Owner.Add<Hover>();

        window.Run(() => false);
        Order(MoveTo(50));
        window.Run(() => !hover.Over && Time.Frame < 600);
        Assert.True(hover.Over);

        Order(MoveTo(1300));
        window.Run(() => hover.Over && Time.Frame < 1200);
        Assert.False(hover.Over);
    }

    [VirtualScreenFact]
    public void Text_that_arrives_together_with_the_click_into_its_field_is_complete()
    {
        using var game = new TestClient();
        using var window = new GameWindow(Title, (1280, 720));
        var line = game.Make("""<ui><input width="1200" /></ui>""").FindAll<TextField>().Single();
        const string text = "Whoever lets another program write for him sends sixty letters and more in one frame.";

        window.Run(() => false);
        Order([.. Click(640, 1), "type", "--delay", "0", text]);
        window.Run(() => line.Text.Length < text.Length && Time.Frame < 1200);

        Assert.Equal(text, line.Text);
    }

    [VirtualScreenFact]
    public void Letters_and_keys_that_all_fall_into_one_frame_keep_their_order()
    {
        using var game = new TestClient();
        using var window = new GameWindow(Title, (1280, 720));
        var line = game.Make("""<ui><input width="1200" /></ui>""").FindAll<TextField>().Single();
        var sent = line.Owner.Add<Sender>();
        line.Submitted.Add(new Callback(sent, nameof(Sender.Send)));

        line.Focus();
        window.Run(() => false);
        Order([
            .. MoveTo(640),
            .. Type("hello"),
            .. Press("Return"),
            .. Type("abc"),
            .. Press("BackSpace"),
            .. Type("d"),
            .. Press("Return"),
            .. Type("the end"),
            .. Press("ctrl+a"),
            .. Press("BackSpace"),
            .. Type("cd"),
            .. Press("Left"),
            .. Press("Left"),
            .. Type("ab"),
            .. Press("shift+End"),
            .. Press("Left"),
            .. Press("Delete"),
            .. Press("Return"),
        ]);
        window.Run(() => sent.Lines.Count < 3 && Time.Frame < 600);

        Assert.Equal(["hello", "abd", "abd"], sent.Lines);
    }

    [VirtualScreenFact]
    public void Letters_that_arrive_while_a_frame_processes_others_keep_their_order()
    {
        using var game = new TestClient();
        using var window = new GameWindow(Title, (1280, 720));
        var line = game.Make("""<ui><input width="1200" maxLength="5000" /></ui>""").FindAll<TextField>().Single();
        string text = string.Concat(Enumerable.Repeat("The quick brown fox jumps over the lazy dog. ", 40));

        line.Focus();
        window.Run(() => false);
        Order(MoveTo(640));
        using var hands = Process.Start("xdotool", ["search", "--name", Title, "type", "--delay", "1", text]);
        window.Run(() => !hands.HasExited || (line.Text.Length < text.Length && Time.Frame < 3000));

        Assert.Equal(text, line.Text);
    }

    [VirtualScreenFact]
    public void Menu_shortcuts_follow_the_keyboard_layout_even_if_it_changes_during_play()
    {
        using var game = new TestClient();
        using var window = new GameWindow(Title, (1280, 720));
        var button = game.Make("""<ui><button shortcut="M" /></ui>""").FindAll<Button>().Single();
        List<string> shown = [];
        button.Clicked.Add(new Callback(shown, nameof(shown.Add), "heard"));

        window.Run(() => false);
        try
        {
            // With a Russian layout, shortcuts use the Latin letters of the previous layout.
            foreach (
                var (layout, steering, letter, key) in (IEnumerable<(string, string, Key, int)>)
                    [
                        ("fr", "Z Q S D", Key.M, 47),
                        ("tr", "W A S D", Key.I, 31),
                        ("tr(f)", "G U I E", Key.X, 51),
                        ("fr", "Z Q S D", Key.M, 47),
                        ("ru", "Z Q S D", Key.M, 47),
                        ("us", "W A S D", Key.M, 58),
                    ]
            )
            {
                SetLayout(layout);
                button.Shortcut = letter;
                double end = Time.UnscaledNow + 2;
                window.Run(() => Time.UnscaledNow < end);
                Assert.Equal((layout, steering), (layout, Device.Current.KeyboardLayout.Steering));

                shown.Clear();
                Order([.. MoveTo(640), "key", $"{key}"]);
                window.Run(() => shown.Count == 0 && Time.Frame < 1200);
                Assert.Equal((layout, "heard"), (layout, string.Concat(shown)));
            }
        }
        finally
        {
            SetLayout("us");
        }
    }

    [VirtualScreenFact]
    public void An_accent_joins_its_letter_in_a_text_and_blocks_no_key_of_the_game()
    {
        using var game = new TestClient();
        using var window = new GameWindow(Title, (1280, 720));
        var screen = game.Make("""<ui><input at="top" width="1200" /><button shortcut="E" /></ui>""");
        var line = screen.FindAll<TextField>().Single();
        List<string> heard = [];
        screen.FindAll<Button>().Single().Clicked.Add(new Callback(heard, nameof(heard.Add), "heard"));
        string[] accent = [.. MoveTo(640), .. Press("34")],
            letter = [.. MoveTo(640), .. Press("26")];

        window.Run(() => false);
        try
        {
            SetLayout("fr");
            line.Focus();
            window.Run(() => false);
            Order([.. accent, .. letter]);
            window.Run(() => line.Text == "" && Time.Frame < 600);
            Assert.Equal("ê", line.Text);

            line.Owner.SetActive(false);
            double end = Time.UnscaledNow + 1;
            window.Run(() => Time.UnscaledNow < end);
            Order(accent);
            window.Run(() => false);
            Order(letter);
            window.Run(() => heard.Count == 0 && Time.Frame < 1200);
            Assert.Equal(["heard"], heard);
        }
        finally
        {
            SetLayout("us");
        }
    }

    [VirtualScreenFact]
    public void Keys_pressed_with_AltGr_do_not_act_as_Control_shortcuts_in_a_text()
    {
        using var game = new TestClient();
        using var window = new GameWindow(Title, (1280, 720));
        var line = game.Make("""<ui><input width="1200" /></ui>""").FindAll<TextField>().Single();

        line.Focus();
        window.Run(() => false);
        Order([
            .. MoveTo(640),
            .. Type("k"),
            "keydown",
            "Control_L",
            "keydown",
            "108",
            .. Press("a"),
            "keyup",
            "Control_L",
            "keyup",
            "108",
            .. Type("ot"),
        ]);
        window.Run(() => !line.Text.EndsWith("ot", StringComparison.Ordinal) && Time.Frame < 600);

        Assert.Equal("kot", line.Text);
    }

    [VirtualScreenFact]
    public void The_number_pad_writes_digits_with_Num_Lock_and_moves_the_caret_without_it()
    {
        using var game = new TestClient();
        using var window = new GameWindow(Title, (1280, 720));
        var line = game.Make("""<ui><input width="1200" /></ui>""").FindAll<TextField>().Single();
        var sent = line.Owner.Add<Sender>();
        line.Submitted.Add(new Callback(sent, nameof(Sender.Send)));

        line.Focus();
        window.Run(() => false);
        Order([
            .. MoveTo(640),
            .. Type("bcd"),
            .. Press("KP_Home"),
            .. Type("a"),
            .. Press("KP_Right"),
            .. Press("KP_Delete"),
            .. Press("KP_End"),
            .. Type("ef"),
            .. Press("KP_Left"),
            .. Type("-"),
            .. Press("KP_Enter"),
            .. Press("Num_Lock"),
        ]);
        window.Run(() => sent.Lines.Count < 1 && Time.Frame < 600);
        Order([.. MoveTo(640), .. Type("-"), .. Press("83"), .. Press("KP_Enter"), .. Press("Num_Lock")]);
        window.Run(() => sent.Lines.Count < 2 && Time.Frame < 1200);

        Assert.Equal(["abde-f", "-4"], sent.Lines);
    }

    [VirtualScreenFact]
    public void A_drag_ends_where_the_mouse_button_is_released_even_outside_the_window()
    {
        using var game = new TestClient();
        using var window = new GameWindow(Title, (1280, 720));
        var slider = game.Make("""<ui><slider width="600" /></ui>""").FindAll<Slider>().Single();

        window.Run(() => false);
        Order([.. MoveTo(640), "mousedown", "1", .. MoveTo(1300)]);
        window.Run(() => slider.Value < 1 && Time.Frame < 600);
        Order(["mouseup", "1", .. MoveTo(500)]);
        long end = Time.Frame + 30;
        window.Run(() => Time.Frame < end);

        Assert.Equal(1, slider.Value);
    }

    [VirtualScreenFact]
    public void The_hero_attacks_while_the_right_mouse_button_is_held()
    {
        using var game = new TestClient();
        using var window = new GameWindow(Title, (1280, 720));
        window.Run(() => false);

        Order([.. MoveTo(640), "mousedown", "3"]);
        window.Run(() => !Input.IsHeld("Attack") && Time.Frame < 600);
        Assert.True(Input.IsHeld("Attack"));

        Order(["mouseup", "3"]);
        window.Run(() => Input.IsHeld("Attack") && Time.Frame < 1200);
        Assert.False(Input.IsHeld("Attack"));
    }

    [VirtualScreenFact]
    public unsafe void Two_fingers_press_two_buttons_and_a_touch_cancelled_by_the_system_clicks_nothing()
    {
        using var game = new TestClient();
        using var window = new GameWindow(Title, (1280, 720));
        var screen = game.Make(
            """<ui><button name="left" at="left" size="400" /><button name="right" at="right" size="400" /></ui>"""
        );
        List<string> clicks = [];
        foreach (var button in screen.FindAll<Button>())
            button.Clicked.Add(new Callback(clicks, nameof(clicks.Add), button.Owner.Name));
        double seen = Time.UnscaledNow + 1;
        window.Run(() => Time.UnscaledNow < seen);

        foreach (
            var (lifted, heard) in (IEnumerable<(SDL_EventType, string[])>)
                [
                    (SDL_EventType.SDL_EVENT_FINGER_UP, ["right", "left"]),
                    (SDL_EventType.SDL_EVENT_FINGER_CANCELED, ["right"]),
                ]
        )
        {
            clicks.Clear();
            Finger(SDL_EventType.SDL_EVENT_FINGER_DOWN, 7, 0.1f);
            Finger(SDL_EventType.SDL_EVENT_FINGER_DOWN, 8, 0.9f);
            window.Run(() => false);
            Finger(SDL_EventType.SDL_EVENT_FINGER_UP, 8, 0.9f);
            Finger(lifted, 7, 0.1f);
            window.Run(() => false);
            Assert.Equal(heard, clicks);
        }

        static void Finger(SDL_EventType kind, ulong number, float x)
        {
            SDL_Event told;
            told.tfinger = new SDL_TouchFingerEvent
            {
                type = kind,
                fingerID = (SDL_FingerID)number,
                x = x,
                y = 0.5f,
            };
            SDL_PushEvent(&told);
        }
    }

    /// <summary>
    /// A slow frame may last longer than a quick button press, but the system still reports the press.
    /// </summary>
    [VirtualScreenFact]
    public unsafe void Gamepad_presses_between_two_frames_are_not_lost()
    {
        using var game = new TestClient();
        using var window = new GameWindow(Title, (1280, 720));
        window.Run(() => false);
        var number = AttachGamepad();
        var pad = SDL_OpenJoystick(number);
        Pull(short.MinValue);
        window.Run(() => false);
        window.Run(() => false);
        Assert.False(Input.WasAnyPressed);

        Press(true);
        Press(false);
        Pull(short.MaxValue);
        Pull(short.MinValue);
        window.Run(() => false);
        Assert.Equal((true, true), (Input.WasPressed("Attack"), Input.WasPressed("Potion")));
        window.Run(() => false);
        Assert.Equal((false, false), (Input.IsHeld("Attack"), Input.IsHeld("Potion")));

        Press(true);
        window.Run(() => false);
        Press(false);
        Press(true);
        window.Run(() => false);
        Assert.True(Input.WasPressed("Attack"));
        window.Run(() => false);
        Assert.Equal((false, true), (Input.WasPressed("Attack"), Input.IsHeld("Attack")));
        SDL_CloseJoystick(pad);
        SDL_DetachVirtualJoystick(number);

        void Press(bool isDown)
        {
            SDL_SetJoystickVirtualButton(pad, (int)SDL_GamepadButton.SDL_GAMEPAD_BUTTON_WEST, isDown);
            SDL_UpdateGamepads();
        }

        void Pull(short place)
        {
            SDL_SetJoystickVirtualAxis(pad, (int)SDL_GamepadAxis.SDL_GAMEPAD_AXIS_LEFT_TRIGGER, place);
            SDL_UpdateGamepads();
        }
    }

    [VirtualScreenFact]
    public unsafe void A_gamepad_can_be_connected_and_disconnected_during_play()
    {
        using var game = new TestClient();
        using var window = new GameWindow(Title, (1280, 720));
        window.Run(() => false);
        for (int time = 0; time < 2; time++)
        {
            var number = AttachGamepad();
            var pad = SDL_OpenJoystick(number);
            Pull(pad, short.MinValue);
            window.Run(() => false);

            // A finger that rests on the trigger pulls it slightly.
            Pull(pad, short.MinValue / 2);
            SDL_SetJoystickVirtualButton(pad, (int)SDL_GamepadButton.SDL_GAMEPAD_BUTTON_WEST, true);
            Assert.True(Becomes(() => Input.IsHeld("Attack")));
            Assert.False(Input.IsHeld("Potion"));
            Pull(pad, short.MaxValue / 2);
            Assert.True(Becomes(() => Input.IsHeld("Potion")));
            SDL_CloseJoystick(pad);
            SDL_DetachVirtualJoystick(number);
            Assert.True(Becomes(() => !Input.IsHeld("Attack")));
        }

        void Pull(SDL_Joystick* pad, short place) =>
            SDL_SetJoystickVirtualAxis(pad, (int)SDL_GamepadAxis.SDL_GAMEPAD_AXIS_LEFT_TRIGGER, place);

        bool Becomes(Func<bool> isSo)
        {
            long end = Time.Frame + 300;
            window.Run(() => !isSo() && Time.Frame < end);
            return isSo();
        }
    }

    private static unsafe SDL_JoystickID AttachGamepad()
    {
        var form = new SDL_VirtualJoystickDesc
        {
            version = (uint)sizeof(SDL_VirtualJoystickDesc),
            type = (ushort)SDL_JoystickType.SDL_JOYSTICK_TYPE_GAMEPAD,
            naxes = (ushort)SDL_GamepadAxis.SDL_GAMEPAD_AXIS_COUNT,
            nbuttons = (ushort)SDL_GamepadButton.SDL_GAMEPAD_BUTTON_COUNT,
        };
        return SDL_AttachVirtualJoystick(&form);
    }

    private static void SetLayout(string name)
    {
        using var change = Process.Start("setxkbmap", name);
        change.WaitForExit();
    }

    private static void Order(string[] orders)
    {
        using var hands = Process.Start("xdotool", ["search", "--name", Title, .. orders]);
        hands.WaitForExit();
    }

    private static string[] Click(int x, int button) => [.. MoveTo(x), "click", "--window", "0", $"{button}"];

    private static string[] MoveTo(int x) => ["mousemove", "--window", "%1", $"{x}", "360"];

    private static string[] Type(string text) => ["type", "--args", "1", "--delay", "0", text];

    // Two presses of the same key within a millisecond count as one, because some input methods send each press twice.
    private static string[] Press(string key) => ["key", "--delay", "4", key];

    private sealed class Sender : Component
    {
        public List<string> Lines { get; } = [];

        public void Send()
        {
            var line = Owner.Get<TextField>()!;
            Lines.Add(line.Text);
            line.Text = "";
        }
    }

    private sealed class Hover : Component, ITouchListener
    {
        public bool Over { get; private set; }

        public void OnHover(bool over) => Over = over;
    }

    /// <summary>Skips the test on a real desktop, where it would take over the developer's mouse.</summary>
    private sealed class VirtualScreenFactAttribute : FactAttribute
    {
        public VirtualScreenFactAttribute()
        {
            if (Environment.GetEnvironmentVariable("XAUTHORITY")?.Contains("xvfb-run") != true)
                Skip = "It needs the virtual screen of ./test.";
        }
    }
}
