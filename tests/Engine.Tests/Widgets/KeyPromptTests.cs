namespace Orvane.Engine.Tests;

/// <summary>
/// Tests how players see which key to press. A text such as "[Attack]" shows them the key, gamepad button or button on
/// the screen, depending on the device that they have used last.
/// </summary>
public class KeyPromptTests : InterfaceTest
{
    [Theory]
    // Names such as "pad_x" are those of icons.
    [InlineData("Move", "W A S D", "pad_stick")]
    [InlineData("Attack", "J", "pad_x")]
    [InlineData("MouseRight", "mouse_right", "")]
    [InlineData("Dodge", "Space", "pad_a")]
    [InlineData("Potion", "Q", "pad_lt")]
    [InlineData("Skill1", "1", "pad_y")]
    [InlineData("Skill2", "2", "pad_b")]
    [InlineData("Skill3", "3", "pad_lb")]
    [InlineData("Skill4", "4", "pad_rb")]
    [InlineData("Craze", "E", "pad_rt")]
    [InlineData("Auto", "T", "pad_ls")]
    [InlineData("Pause", "Esc", "pad_start")]
    [InlineData("Esc", "Esc", "pad_b")]
    [InlineData("Enter", "Enter", "pad_a")]
    // The map has no button on a gamepad.
    [InlineData("M", "M", "")]
    [InlineData("Digit1", "1", "pad_lt")]
    [InlineData("Space", "Space", "pad_a")]
    public void A_tag_in_a_text_shows_the_key_or_the_icon_of_the_gamepad_button(
        string tag,
        string expectedKey,
        string expectedIcon
    )
    {
        // A text contains tags such as "[Attack]" instead of keys.
        Show($"""<label text="[{tag}]" />""");
        Assert.Equal(expectedKey, ShownText);

        // Any button of a gamepad shows that the player uses one now.
        Player.Press(Key.PadWest);
        Assert.Equal(expectedIcon, ShownText);
    }

    [Theory]
    [InlineData("Move", "pad_stick")]
    [InlineData("Attack", "icon_sword")]
    [InlineData("Dodge", "btn_dodge")]
    [InlineData("Potion", "potion_hp")]
    // For a skill, the text shows its number.
    [InlineData("Skill2", "2")]
    public void On_a_touch_screen_a_tag_shows_the_button_on_the_screen(string tag, string expectedIcon)
    {
        // A text contains tags such as "[Attack]" instead of keys.
        Show($"""<label text="[{tag}]" />""");

        TouchScreen();

        Assert.Equal(expectedIcon, ShownText);
    }

    [Theory]
    // The chat has a key, but no button on a gamepad. A touch screen has neither keys nor buttons to name.
    [InlineData("Chat[(Y)].", "Chat (Y).", "Chat.", "Chat.")]
    [InlineData("Auto[(Auto)].", "Auto (T).", "Auto (pad_ls).", "Auto.")]
    public void A_tag_in_brackets_disappears_if_the_device_has_no_such_key(
        string text,
        string expectedWithKeyboard,
        string expectedWithGamepad,
        string expectedWithTouchScreen
    )
    {
        Show($"""<label text="{text}" />""");
        Assert.Equal(expectedWithKeyboard, ShownText);

        // Any button of a gamepad shows that the player uses one now.
        Player.Press(Key.PadWest);
        Assert.Equal(expectedWithGamepad, ShownText);

        TouchScreen();
        Assert.Equal(expectedWithTouchScreen, ShownText);
    }

    [Theory]
    // "keycap" is the picture of a key. On a touch screen, only skills have one, because it shows their number.
    [InlineData("""<button keycap="Enter" />""", "keycap", "pad_a", "")]
    [InlineData("""<keycap sign="Skill3" />""", "keycap", "pad_lb", "keycap")]
    // "R" has no button on a gamepad.
    [InlineData("""<button keycap="R" />""", "keycap", "", "")]
    // A tutorial can show a hand to players who touch the screen.
    [InlineData("""<keycap sign="Attack" />""", "keycap", "pad_x", "")]
    [InlineData("""<keycap sign="Attack" touched="hint_hand" />""", "keycap", "pad_x", "hint_hand")]
    public void A_keycap_shows_a_key_the_gamepad_button_or_nothing(
        string layout,
        string expectedWithKeyboard,
        string expectedWithGamepad,
        string expectedWithTouchScreen
    )
    {
        Show(layout);
        Assert.Equal(expectedWithKeyboard, ShownKeycap);

        // Any button of a gamepad shows that the player uses one now.
        Player.Press(Key.PadWest);
        Assert.Equal(expectedWithGamepad, ShownKeycap);

        TouchScreen();
        Assert.Equal(expectedWithTouchScreen, ShownKeycap);
    }

    [Fact]
    public void Keys_and_the_mouse_bring_back_the_keys_for_players_of_a_keyboard()
    {
        // J is the key for attacks, and "pad_x" the icon of the gamepad button.
        ShowAttackKey();

        Player.Press(Key.PadWest);
        Assert.Equal("pad_x", ShownText);
        Player.Press(Key.J);
        Assert.Equal("J", ShownText);

        Player.Press(Key.PadWest);
        Assert.Equal("pad_x", ShownText);
        // A key without any use in the game counts, too.
        Player.Press(Key.Shift);
        Assert.Equal("J", ShownText);

        Player.Press(Key.PadWest);
        Assert.Equal("pad_x", ShownText);
        Player.TapAt(Vector2.Zero);
        Assert.Equal("J", ShownText);
    }

    [Fact]
    public void A_movement_of_the_stick_shows_the_buttons_of_the_gamepad()
    {
        ShowAttackKey();

        MoveStick(new Vector2(0.4f, 0));

        // This is the icon of the button that attacks.
        Assert.Equal("pad_x", ShownText);
    }

    /// <summary>For example, if a gamepad lies on the table and its stick is not in the middle.</summary>
    [Fact]
    public void A_stick_that_is_only_held_still_does_not_show_the_buttons_of_the_gamepad()
    {
        // J is the key for attacks, and "pad_x" the icon of the gamepad button.
        ShowAttackKey();
        MoveStick(new Vector2(0.4f, 0));

        Player.Press(Key.J);
        Player.Wait(0.5f);
        Assert.Equal("J", ShownText);

        // Release the stick, and move it again.
        MoveStick(Vector2.Zero);
        MoveStick(new Vector2(0, 1));
        Assert.Equal("pad_x", ShownText);
    }

    [Fact]
    public void Texts_and_keycaps_with_gamepad_buttons_allocate_no_memory()
    {
        Show("""<label text="Chat[(Y)]. [Attack]" /><keycap at="right" sign="Skill3" />""");
        Player.Press(Key.PadWest);

        // Otherwise, garbage collection would interrupt the game from time to time.
        Assert.Equal(0, Player.BytesOfFrames());
    }

    /// <summary>The text on the screen. An icon is given by its name.</summary>
    private string ShownText
    {
        get
        {
            Player.Step();
            string text = Player.Texts.SingleOrDefault() ?? "";
            return string.Concat(text.Select(letter => KeyPrompts.DrawingOf(letter) ?? $"{letter}"));
        }
    }

    /// <summary>
    /// The picture of the keycap: "keycap" with a letter on it, the icon of a gamepad button, or empty if there is
    /// none.
    /// </summary>
    private string ShownKeycap
    {
        get
        {
            Player.Step();
            return Root.Find<Keycap>()!.Plate!.SpriteName ?? "";
        }
    }

    private void ShowAttackKey() => Show("""<label text="[Attack]" />""");

    private void MoveStick(Vector2 position)
    {
        Player.Feed.Stick = position;
        Player.Step();
    }

    private void TouchScreen()
    {
        Player.Feed.Add(new InputEvent(InputKind.TouchDown, default, Finger: 1));
        Player.Feed.Add(new InputEvent(InputKind.TouchUp, default, Finger: 1));
    }
}
