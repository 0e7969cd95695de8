namespace Orvane.Engine.Tests;

/// <summary>
/// Tests how players see which key to press. A text such as "[Attack]" shows them the key, gamepad button or button on
/// the screen, depending on the device that they have used last.
/// </summary>
public class KeyPromptTests : InterfaceTest
{
    /// <summary>Picture of a keycap on which the game writes a letter or a word.</summary>
    private const string KeyWithText = "keycap";

    /// <summary>Texts contain tags such as "[Attack]", because not all players have the same device.</summary>
    [Theory]
    // Actions in a fight. "pad_x" is the icon of the X button on a gamepad, and "pad_lt" that of its left trigger.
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
    // Keys in menus, and the gamepad buttons that do the same there.
    [InlineData("Esc", "Esc", "pad_b")]
    [InlineData("Enter", "Enter", "pad_a")]
    [InlineData("Space", "Space", "pad_a")]
    [InlineData("Digit1", "1", "pad_lt")]
    // A gamepad has no button for these.
    [InlineData("M", "M", "")]
    [InlineData("MouseLeft", "mouse_left", "")]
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
    // The stick on the screen has the same icon as the stick of a gamepad.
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

    /// <summary>In a text, "[(Y)]" adds a remark such as " (Y)", which says which key to press.</summary>
    [Theory]
    // Y is the key for the chat, which has no gamepad button. On a touch screen, players touch what they want to use.
    [InlineData("Chat[(Y)].", "Chat (Y).", "Chat.", "Chat.")]
    // The action "Auto" has the key T. On a gamepad, players press the left stick for it.
    [InlineData("Auto[(Auto)].", "Auto (T).", "Auto (pad_ls).", "Auto.")]
    public void A_remark_about_a_key_is_left_out_of_a_text_if_the_device_has_no_such_key(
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
    // For a keyboard, the picture is always the same key, with a text such as "Enter" on it.
    [InlineData("""<button keycap="Enter" />""", KeyWithText, "pad_a")]
    // A gamepad has no button for R.
    [InlineData("""<button keycap="R" />""", KeyWithText, "")]
    [InlineData("""<keycap sign="Attack" />""", KeyWithText, "pad_x")]
    [InlineData("""<keycap sign="Skill3" />""", KeyWithText, "pad_lb")]
    // "Touched" is only for touch screens.
    [InlineData("""<keycap sign="Attack" touched="hint_hand" />""", KeyWithText, "pad_x")]
    public void A_keycap_shows_the_key_or_the_gamepad_button_or_nothing_if_there_is_none(
        string layout,
        string pictureWithKeyboard,
        string pictureWithGamepad
    )
    {
        Show(layout);
        Assert.Equal(pictureWithKeyboard, PictureOfKeycap);

        SwitchToGamepad();
        Assert.Equal(pictureWithGamepad, PictureOfKeycap);
    }

    /// <summary>Players of a touch screen simply touch a button, so they need no key for it.</summary>
    [Theory]
    [InlineData("""<button keycap="Enter" />""", "")]
    [InlineData("""<button keycap="R" />""", "")]
    [InlineData("""<keycap sign="Attack" />""", "")]
    // The keycap of a skill is a key with its number on it.
    [InlineData("""<keycap sign="Skill3" />""", KeyWithText)]
    // A tutorial shows a hand to players who must touch a button.
    [InlineData("""<keycap sign="Attack" touched="hint_hand" />""", "hint_hand")]
    public void On_a_touch_screen_only_skills_and_tutorials_show_a_keycap(string layout, string expectedPicture)
    {
        Show(layout);

        SwitchToTouchScreen();

        Assert.Equal(expectedPicture, PictureOfKeycap);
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
        ShowAttackKey();
        MoveStick(new Vector2(0.4f, 0));

        // The player uses the keyboard now, and the stick stays where it is.
        Player.Press(Key.J);
        Player.Wait(0.5f);
        Assert.Equal("J", ShownText);

        // The player uses the gamepad again.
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
    /// The picture of the keycap: <see cref="KeyWithText"/>, the icon of a gamepad button, or empty if there is none.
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
        Player.InputQueue.Add(new InputEvent(InputKind.TouchDown, Position: default, Finger: 1));
        Player.InputQueue.Add(new InputEvent(InputKind.TouchUp, Position: default, Finger: 1));
    }
}
