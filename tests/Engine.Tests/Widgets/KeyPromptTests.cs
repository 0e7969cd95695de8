namespace Orvane.Engine.Tests;

/// <summary>
/// Tests how players see which key to press. A text such as "[Attack]" shows them the key, gamepad button or button on
/// the screen, depending on the device that they have used last.
/// </summary>
public class KeyPromptTests : InterfaceTest
{
    /// <summary>Texts contain tags such as "[Attack]", because not all players have the same device.</summary>
    [Theory]
    // Actions in a fight. Names such as "pad_x" are those of the icons of gamepad buttons.
    [InlineData("Move", "W A S D", "pad_stick")]
    [InlineData("Attack", "J", "pad_x")]
    [InlineData("Dodge", "Space", "pad_a")]
    [InlineData("Potion", "Q", "pad_lt")]
    [InlineData("Skill1", "1", "pad_y")]
    [InlineData("Skill2", "2", "pad_b")]
    [InlineData("Skill3", "3", "pad_lb")]
    [InlineData("Skill4", "4", "pad_rb")]
    [InlineData("Craze", "E", "pad_rt")]
    [InlineData("Auto", "T", "pad_ls")]
    [InlineData("Pause", "Esc", "pad_start")]
    // Keys in menus.
    [InlineData("Esc", "Esc", "pad_b")]
    [InlineData("Enter", "Enter", "pad_a")]
    [InlineData("Space", "Space", "pad_a")]
    [InlineData("Digit1", "1", "pad_lt")]
    // A gamepad has no button for these.
    [InlineData("M", "M", "")]
    [InlineData("MouseRight", "mouse_right", "")]
    public void A_tag_in_a_text_shows_the_key_or_the_gamepad_button_for_an_action(
        string tag,
        string shownWithKeyboard,
        string shownWithGamepad
    )
    {
        Show($"""<label text="[{tag}]" />""");
        Assert.Equal(shownWithKeyboard, ShownText);

        SwitchToGamepad();
        Assert.Equal(shownWithGamepad, ShownText);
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

        SwitchToTouchScreen();

        Assert.Equal(expectedIcon, ShownText);
    }

    [Theory]
    // The chat has a key, but no gamepad button. On a touch screen, players simply touch what they want to use.
    [InlineData("Chat[(Y)].", "Chat (Y).", "Chat.", "Chat.")]
    [InlineData("Auto[(Auto)].", "Auto (T).", "Auto (pad_ls).", "Auto.")]
    public void A_key_in_brackets_is_left_out_of_a_text_if_the_device_has_no_such_key(
        string text,
        string shownWithKeyboard,
        string shownWithGamepad,
        string shownOnTouchScreen
    )
    {
        Show($"""<label text="{text}" />""");
        Assert.Equal(shownWithKeyboard, ShownText);

        SwitchToGamepad();
        Assert.Equal(shownWithGamepad, ShownText);

        SwitchToTouchScreen();
        Assert.Equal(shownOnTouchScreen, ShownText);
    }

    /// <summary>A keycap is a small picture on a button. It shows which key clicks this button.</summary>
    [Theory]
    // The picture "keycap" is an empty key, on which the game writes. "pad_a" is the A button of a gamepad.
    [InlineData("""<button keycap="Enter" />""", "keycap", "pad_a", "")]
    // A gamepad has no button for R.
    [InlineData("""<button keycap="R" />""", "keycap", "", "")]
    [InlineData("""<keycap sign="Attack" />""", "keycap", "pad_x", "")]
    // On a touch screen, skills have a keycap with their number.
    [InlineData("""<keycap sign="Skill3" />""", "keycap", "pad_lb", "keycap")]
    // A tutorial shows a hand to players who must touch a button.
    [InlineData("""<keycap sign="Attack" touched="hint_hand" />""", "keycap", "pad_x", "hint_hand")]
    public void A_keycap_shows_the_key_on_the_device_of_the_player_or_nothing_if_there_is_none(
        string layout,
        string pictureWithKeyboard,
        string pictureWithGamepad,
        string pictureOnTouchScreen
    )
    {
        Show(layout);
        Assert.Equal(pictureWithKeyboard, PictureOfKeycap);

        SwitchToGamepad();
        Assert.Equal(pictureWithGamepad, PictureOfKeycap);

        SwitchToTouchScreen();
        Assert.Equal(pictureOnTouchScreen, PictureOfKeycap);
    }

    [Fact]
    public void Texts_show_keys_again_when_a_gamepad_player_uses_the_keyboard_or_the_mouse()
    {
        // J is the key for attacks, and "pad_x" the icon of the gamepad button.
        ShowAttackKey();

        SwitchToGamepad();
        Assert.Equal("pad_x", ShownText);
        Player.Press(Key.J);
        Assert.Equal("J", ShownText);

        SwitchToGamepad();
        Assert.Equal("pad_x", ShownText);
        // Shift does nothing in the game, but it is on the keyboard, too.
        Player.Press(Key.Shift);
        Assert.Equal("J", ShownText);

        SwitchToGamepad();
        Assert.Equal("pad_x", ShownText);
        // This clicks with the mouse.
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

    /// <summary>A gamepad may lie on the table, with a stick that is not exactly in the middle.</summary>
    [Fact]
    public void Only_a_stick_that_moves_shows_the_buttons_of_the_gamepad()
    {
        // J is the key for attacks, and "pad_x" the icon of the gamepad button.
        ShowAttackKey();
        MoveStick(new Vector2(0.4f, 0));

        // The player uses the keyboard now, and the stick stays where it is.
        Player.Press(Key.J);
        Player.Wait(0.5f);
        Assert.Equal("J", ShownText);

        MoveStick(Vector2.Zero);
        MoveStick(new Vector2(0, 1));
        Assert.Equal("pad_x", ShownText);
    }

    [Fact]
    public void Texts_and_keycaps_with_gamepad_buttons_allocate_no_memory()
    {
        Show("""<label text="Chat[(Y)]. [Attack]" /><keycap at="right" sign="Skill3" />""");
        SwitchToGamepad();

        // Otherwise, garbage collection would interrupt the game from time to time.
        Assert.Equal(0, Player.BytesAllocatedInFrames());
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
    private string PictureOfKeycap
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
        Player.InputQueue.Stick = position;
        Player.Step();
    }

    /// <summary>Presses a gamepad button. This shows the game that the player now uses a gamepad.</summary>
    private void SwitchToGamepad() => Player.Press(Key.PadWest);

    private void SwitchToTouchScreen()
    {
        Player.InputQueue.Add(new InputEvent(InputKind.TouchDown, default, Finger: 1));
        Player.InputQueue.Add(new InputEvent(InputKind.TouchUp, default, Finger: 1));
    }
}
