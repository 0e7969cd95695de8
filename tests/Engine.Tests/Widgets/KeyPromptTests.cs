namespace Orvane.Engine.Tests;

public class KeyPromptTests : InterfaceTest
{
    [Fact]
    public void Key_prompts_match_the_device_used_last()
    {
        Show(
            $"""
            <label text="{string.Join('|', Signs.Select(sign => $"[{sign.Name}]"))}" />
            <label text="Chat[(Y)]. Auto[(Auto)]." />
            <button id="wide" at="top" keycap="R" /><button at="left" keycap="Enter" />
            <keycap at="right" sign="Skill3" />
            """
        );
        const string keys = "keycap keycap keycap";
        Assert.Equal((Shown(sign => sign.OnKeyboard), "Chat (Y). Auto (T).", keys), Read());

        Player.Press(Key.PadWest);
        var byPad = (Shown(sign => sign.OnPad), "Chat. Auto (pad_ls).", " pad_a pad_lb");
        Assert.Equal(byPad, Read());
        Assert.Equal(0, Player.BytesOfFrames());

        foreach (
            var (takesKeys, takesPad) in (IEnumerable<(Action, Action)>)
                [
                    (() => Player.Press(Key.J), () => Player.Press(Key.PadDown)),
                    (() => Player.TapAt(default), () => Push(new Vector2(0.4f, 0))),
                    (() => Player.Press(Key.Shift), () => Push(default, new Vector2(0, 1))),
                ]
        )
        {
            takesKeys();
            Assert.Equal(keys, Read().Item3);

            // A gamepad stick that is only held still must not change the prompts.
            Player.Wait(0.5f);
            Assert.Equal(keys, Read().Item3);
            takesPad();
            Assert.Equal(byPad, Read());
        }
    }

    [Fact]
    public void Texts_for_touch_players_show_button_icons_instead_of_keys()
    {
        Show(
            """
            <label text="[Move]|[Attack]|[Dodge]|[Potion]|[Skill2]" /><label text="Chat[(Y)]. Auto[(Auto)]." />
            <button keycap="Enter" /><keycap sign="Attack" /><keycap sign="Attack" touched="hint_hand" />
            <keycap sign="Skill3" />
            """
        );
        Player.Press(Key.J);
        Read();

        Player.Feed.Add(new InputEvent(InputKind.TouchDown, default, Finger: 1));
        Player.Feed.Add(new InputEvent(InputKind.TouchUp, default, Finger: 1));

        Assert.Equal(("pad_stick|icon_sword|btn_dodge|potion_hp|2", "Chat. Auto.", "  hint_hand keycap"), Read());
    }

    private static readonly Sign[] Signs =
    [
        new("Move", "W A S D", "pad_stick"),
        new("Attack", "J", "pad_x"),
        new("MouseRight", "mouse_right", ""),
        new("Dodge", "Space", "pad_a"),
        new("Potion", "Q", "pad_lt"),
        new("Skill1", "1", "pad_y"),
        new("Skill2", "2", "pad_b"),
        new("Skill3", "3", "pad_lb"),
        new("Skill4", "4", "pad_rb"),
        new("Craze", "E", "pad_rt"),
        new("Auto", "T", "pad_ls"),
        new("Pause", "Esc", "pad_start"),
        new("Esc", "Esc", "pad_b"),
        new("Enter", "Enter", "pad_a"),
        new("M", "M", ""),
        new("Digit1", "1", "pad_lt"),
        new("Space", "Space", "pad_a"),
    ];

    private static string Shown(Func<Sign, string> by) => string.Join('|', Signs.Select(by));

    private void Push(params Vector2[] way)
    {
        foreach (var place in way)
        {
            Player.Feed.Stick = place;
            Player.Step();
        }
    }

    /// <summary>
    /// Returns both texts, with gamepad icons replaced by their names, and the sprite names of the keycaps.
    /// </summary>
    private (string, string, string) Read()
    {
        Player.Step();
        string[] texts =
        [
            .. Player.Texts.Select(text =>
                string.Concat(text.Select(letter => KeyPrompts.DrawingOf(letter) ?? $"{letter}"))
            ),
        ];
        return (texts[0], texts[1], string.Join(' ', Root.FindAll<Keycap>().Select(cap => cap.Plate!.SpriteName)));
    }

    private sealed record Sign(string Name, string OnKeyboard, string OnPad);
}
