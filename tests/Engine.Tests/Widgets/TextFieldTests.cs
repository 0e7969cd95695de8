namespace Orvane.Engine.Tests;

/// <summary>Tests text fields: typing, selecting, the clipboard, and popups that appear meanwhile.</summary>
public class TextFieldTests : InterfaceTest
{
    /// <summary>A text field that gets all letters, and a question in front of it that is hidden at first.</summary>
    private const string FieldBehindQuestion = """
        <input id="field" autoFocus="true" at="bottom" submitted="#log.Add(sent)" />
        <object id="question" active="false">
          <veil />
          <button id="no" at="center -100 0" shortcut="Escape" />
          <button id="yes" style="primary" at="center 100 0" />
        </object>
        """;

    private string Text => The<TextField>("field").Text;

    [Fact]
    public void Letters_that_are_typed_while_no_text_field_has_the_focus_are_lost()
    {
        Show("""<input id="field" hintText="Name" />""");

        Player.Type("Ada");

        Assert.Equal("", Text);
        // The field is empty, so it still shows its hint.
        Assert.Equal(["Name"], Player.Texts);
    }

    [Fact]
    public void A_text_is_edited_at_the_caret_and_an_emoji_is_deleted_as_a_whole()
    {
        Show("""<input id="field" autoFocus="true" />""");
        Player.Type("Ad😀c");

        Press("Left");
        Press("Backspace");
        Assert.Equal("Adc", Text);

        // This looks like a colour tag, but players see what they have typed.
        Player.Type("[-]");
        Assert.Equal("Ad[-]c", Text);
        Assert.Equal(["Ad[-]c"], Player.Texts);
    }

    [Fact]
    public void A_text_of_one_line_contains_no_line_breaks()
    {
        Show("""<input id="field" autoFocus="true" />""");

        // There is a line break between these letters.
        Player.Type("Ad\na");

        Assert.Equal("Ada", Text);
    }

    [Fact]
    public void Letters_that_no_longer_fit_are_ignored()
    {
        Show("""<input id="field" maxLength="4" autoFocus="true" />""");

        // An emoji counts as two characters, so there is no room for it.
        Player.Type("Ada");
        Player.Type("😀");
        Assert.Equal("Ada", Text);

        Player.Type("mXYZ");
        Assert.Equal("Adam", Text);
    }

    [Fact]
    public void While_the_player_types_a_letter_is_no_key_of_a_fight()
    {
        Show("""<input id="field" autoFocus="true" />""");

        // J is the key for attacks.
        Player.Feed.KeyDown(Key.J);
        Player.Step();

        Assert.False(Input.IsHeld("Attack"));
    }

    [Fact]
    public void Enter_in_a_text_of_one_line_clicks_the_default_button()
    {
        Show("""<input id="field" autoFocus="true" /><button id="ok" style="primary" at="top" />""");
        Player.Type("Ada");

        // "Ok" has the style of a default button.
        Press("Enter", clicks: "ok");
    }

    [Fact]
    public void In_a_text_of_several_lines_Enter_begins_a_new_line_and_Control_and_Enter_send_the_text()
    {
        Show("""<input id="field" size="300 80" multiline="true" autoFocus="true" submitted="#log.Add(sent)" />""");

        Player.Type("one");
        Press("Enter");
        Player.Type("two");
        Assert.Equal("one\ntwo", Text);
        // The text has not been sent yet.
        Assert.Equal("", TakeLog());

        Player.Press(Key.Control, Key.Enter);
        Assert.Equal("one\ntwo", Text);
        Assert.Equal("sent", TakeLog());
    }

    [Fact]
    public void A_text_that_is_higher_than_its_field_scrolls_to_the_caret()
    {
        Show("""<input id="field" size="300 80" multiline="true" autoFocus="true" />""");

        Player.Type("one\ntwo\nthree\nfour\nfive");

        var field = BoundsOf("field");
        // The caret is at the end of the text, and must be inside of the field.
        Assert.InRange(BoundsOf("caret").Max.Y, field.Y, field.Max.Y);
    }

    [Fact]
    public void A_text_that_is_wider_than_its_field_scrolls_to_the_caret()
    {
        Show("""<input id="field" width="120" autoFocus="true" />""");

        Player.Type("Oriana Oriana Oriana");

        var visibleArea = BoundsOf("view");
        // The caret is two units wide.
        Assert.InRange(BoundsOf("caret").X, visibleArea.X, visibleArea.Max.X - 2);
    }

    [Fact]
    public void Up_Down_and_End_move_the_caret_and_Shift_selects_across_lines()
    {
        Show("""<input id="field" size="300 80" multiline="true" autoFocus="true" />""");
        Player.Type("one\ntwo\ntwofold");

        // Go to the end of the second line, and select everything up to the same place in the third.
        Press("Up End");
        Player.Press(Key.Shift, Key.Down);
        Player.Type("!");

        Assert.Equal("one\ntwo!fold", Text);
    }

    [Fact]
    public void Typed_letters_replace_what_was_selected_with_Shift_and_the_arrow_keys()
    {
        Show("""<input id="field" text="Aldric Grey" autoFocus="true" />""");

        // Select the last two letters.
        Player.Press(Key.Shift, Key.Left);
        Player.Press(Key.Shift, Key.Left);
        Player.Type("im");

        Assert.Equal("Aldric Grim", Text);
    }

    [Fact]
    public void Dragging_the_mouse_over_letters_selects_them()
    {
        Show("""<input id="field" text="Sir Aldric" autoFocus="true" />""");

        // From behind "Sir " back to the beginning.
        Player.Feed.TouchDown(PointBeforeLetter(4));
        Player.Feed.TouchUp(PointBeforeLetter(0));
        Player.Press(Key.Control, Key.X);

        Assert.Equal("Aldric", Text);
        Assert.Equal("Sir ", Device.Current.Clipboard.Text);
    }

    [Fact]
    public void A_double_click_selects_a_word()
    {
        Show("""<input id="field" text="Aldric Grey" autoFocus="true" />""");
        var field = The<TextField>("field");

        Player.TapAt(PointBeforeLetter(2));
        Player.TapAt(PointBeforeLetter(2));

        // The caret is as wide as the selected text.
        float widthOfWord = field.Label!.Block.WidthOf(0, "Aldric".Length);
        Assert.Equal(widthOfWord, field.Caret!.Width);

        Press("Backspace");
        Assert.Equal(" Grey", Text);
    }

    [Fact]
    public void Text_can_be_cut_and_pasted()
    {
        Show("""<input id="field" text="Oriana " autoFocus="true" changed="#log.Add(changed)" />""");
        Player.Press(Key.Control, Key.A);

        Player.Press(Key.Control, Key.X);
        Assert.Equal("", Text);

        Player.Press(Key.Control, Key.V);
        Player.Press(Key.Control, Key.V);
        Assert.Equal("Oriana Oriana ", Text);
        // The text was cut once and pasted twice.
        Assert.Equal("changed changed changed", TakeLog());
    }

    [Theory]
    [InlineData("tomorrow at 8\r\n\r\nbring potions\n", "tomorrow at 8 bring potions")]
    [InlineData("sword\tlevel 3", "sword level 3")]
    [InlineData(" and more ", " and more ")]
    // Some programs copy accents and the parts of Korean letters as characters of their own. "q́" exists only that way.
    [InlineData("Jose\u0301, Чаи\u0306ка, Vie\u0323\u0302t, q\u0301", "José, Чайка, Việt, q\u0301")]
    [InlineData("\u110B\u116D\u11BC\u1100\u1161\u11B7\u1112\u1161\u11AB 1\u1112\u1161", "용감한 1하")]
    public void A_pasted_text_reads_the_same_on_one_line(string copied, string expectedText)
    {
        Show("""<input id="field" autoFocus="true" />""");
        Device.Current.Clipboard.Text = copied;

        Player.Press(Key.Control, Key.V);

        Assert.Equal(expectedText, Text);
    }

    [Fact]
    public void A_text_of_several_lines_keeps_the_line_breaks_of_a_pasted_text()
    {
        Show("""<input id="field" size="300 80" multiline="true" autoFocus="true" />""");
        Device.Current.Clipboard.Text = "sword\tlevel 3\r\nbow\n";

        Player.Press(Key.Control, Key.V);

        // Only the tab becomes a space.
        Assert.Equal("sword level 3\nbow\n", Text);
    }

    [Fact]
    public void A_typed_accent_joins_the_letter_before_it()
    {
        Show("""<input id="field" text="Jos Grey" maxLength="9" autoFocus="true" />""");
        // Go back to the end of "Jos".
        Press("Left Left Left Left Left");

        // U+0301 is an accent. The letter with its accent needs the last free place, so there is none for the second
        // "e".
        Player.Type("e\u0301e");

        Assert.Equal("José Grey", Text);
    }

    /// <summary>Korean letters are composed of several key presses. Meanwhile, the draft changes.</summary>
    [Fact]
    public void The_draft_of_an_input_method_is_part_of_the_text_until_the_next_draft_or_letter()
    {
        Show("""<input id="field" text="!" autoFocus="true" />""");
        Press("Home");

        ShowDraft("ㅎ");
        Assert.Equal("ㅎ!", Text);
        ShowDraft("하");
        Assert.Equal("하!", Text);
        ShowDraft("한");
        Assert.Equal("한!", Text);

        // The player has deleted the draft.
        ShowDraft("");
        Assert.Equal("!", Text);

        ShowDraft("ㄱ");
        Assert.Equal("ㄱ!", Text);
        // Now the syllable is finished.
        Player.Type("가");
        Assert.Equal("가!", Text);

        void ShowDraft(string draft)
        {
            Player.Feed.Add(new InputEvent(InputKind.Letter, Draft: draft));
            Player.Step();
        }
    }

    [Fact]
    public void A_draft_needs_no_room_after_its_letter_has_been_typed()
    {
        Show("""<input id="field" maxLength="3" text="!" autoFocus="true" />""");
        Press("Home");
        // A draft is a Korean syllable that the player has not finished yet.
        Player.Feed.Add(new InputEvent(InputKind.Letter, Draft: "ㄱ"));
        Player.Step();

        // There is room for only two letters beside the "!".
        Player.Type("가");
        Player.Type("나다");

        Assert.Equal("가나!", Text);
    }

    [Fact]
    public void Up_and_Down_leave_a_text_of_one_line_if_there_is_a_button_in_that_direction()
    {
        Show("""<input id="field" autoFocus="true" /><button id="below" at="bottom" />""");

        // There is no button above, so the player goes on typing.
        Player.Type("Ad");
        Press("Up");
        Player.Type("a");
        Assert.Equal("Ada", Text);

        Press("Down", leadsTo: "below");
        Player.Type("!");
        Assert.Equal("Ada", Text);
    }

    [Fact]
    public void A_click_elsewhere_ends_the_typing()
    {
        Show("""<input id="field" />""");
        Player.Tap("field");

        // There is nothing at this point.
        Player.TapAt(new Vector2(0, 200));
        Player.Type("Ada");

        Assert.Equal("", Text);
    }

    [Fact]
    public void A_field_with_auto_focus_gets_the_letters_even_after_a_click_elsewhere()
    {
        Show("""<input id="field" autoFocus="true" />""");

        // There is nothing at this point.
        Player.TapAt(new Vector2(0, 200));
        Player.Type("Ada");

        Assert.Equal("Ada", Text);
    }

    [Fact]
    public void A_click_on_a_button_in_the_same_window_does_not_end_the_typing()
    {
        Show(
            """
            <window size="600 300"><input id="field" /><button id="inside" at="top" /></window>
            <button id="outside" at="bottom" />
            """
        );
        Player.Tap("field");
        Player.Type("Ada");

        Player.Tap("inside");
        Player.Type("m");
        Assert.Equal("Adam", Text);

        // This button does not belong to the window, so the next letter is lost.
        Player.Tap("outside");
        Player.Type("!");
        Assert.Equal("Adam", Text);
    }

    [Fact]
    public void A_gamepad_sends_a_text_with_A_and_leaves_it_with_B()
    {
        Show(
            """
            <input id="field" autoFocus="true" multiline="true" submitted="#log.Add(sent)" />
            <button id="close" at="top" shortcut="Escape" />
            """
        );

        // This is the button A.
        Press("PadSouth", clicks: Nothing);
        Assert.Equal("sent", TakeLog());
        Assert.Equal("", Text);

        // This is the button B. It leaves the text, and closes the window as well.
        Press("PadEast", clicks: "close");
    }

    [Fact]
    public void A_question_that_appears_while_the_player_writes_gets_no_keys_until_the_text_is_sent()
    {
        Show(FieldBehindQuestion);
        Player.Type("Meet ");

        Appear("question");
        Player.Type("at nine");
        Press("Enter", clicks: Nothing);
        Assert.Equal("Meet at nine", Text);
        Assert.Equal("sent", TakeLog());

        // The text has been sent, so this press is for the question.
        Press("Enter", clicks: "yes");
    }

    [Fact]
    public void A_question_that_appears_while_the_player_writes_gets_no_keys_until_Escape_has_left_the_text()
    {
        Show(FieldBehindQuestion);
        Player.Type("Meet ");
        Appear("question");

        // The first press leaves the text, and the second one answers the question.
        Press("Escape", clicks: Nothing);
        Press("Escape", clicks: "no");

        Assert.Equal("", TakeLog());
    }

    [Fact]
    public void A_question_that_appears_after_a_text_was_sent_gets_the_keys_at_once()
    {
        Show(FieldBehindQuestion);
        // Send the text before the question appears.
        Press("Enter", clicks: Nothing);
        Assert.Equal("sent", TakeLog());

        Appear("question");
        Player.Step(2);

        Assert.Equal("yes", Focused);
        Press("Enter", clicks: "yes");
        Assert.Equal("", TakeLog());
    }

    [Fact]
    public void In_a_text_of_several_lines_the_first_Enter_still_belongs_to_the_text_and_the_second_to_the_question()
    {
        Show(FieldBehindQuestion.Replace("<input", """<input multiline="true" """));
        Player.Type("one");
        Appear("question");
        Player.Step();

        // This press begins a new line.
        Press("Enter", clicks: Nothing);
        Assert.Equal("one\n", Text);

        Press("Enter", clicks: "yes");
        Assert.Equal("one\n", Text);
    }

    [Fact]
    public void Enter_sends_a_text_even_if_a_popup_in_front_of_it_has_just_closed_by_itself()
    {
        Show(FieldBehindQuestion);
        // From now on, a press counts only if the player had time to see what it clicks.
        Player.RequireReactionTime();
        Player.Type("At nine");
        Appear("question");
        Player.Wait(0.4f);

        Disappear("question");
        Player.Step();
        Press("Enter");
        Assert.Equal("sent", TakeLog());

        // The text is finished now. A second Enter comes too early for anything else.
        Press("Enter");
        Assert.Equal("", TakeLog());
    }

    [Fact]
    public void Enter_sends_the_text_and_does_not_answer_a_question_if_the_last_click_had_nothing_to_do_with_it()
    {
        Show(WindowWithField + Question);
        Player.Tap("field");
        Player.Type("At nine");

        // A click on a tab does not finish the text, and the question appears by itself.
        Player.Tap("tab");
        Appear("question");
        Player.Step();

        Press("Enter", clicks: Nothing);
        Assert.Equal("sent", TakeLog());
    }

    [Theory]
    // The default button, here to search for the text.
    [InlineData("search")]
    // The button that opens the question.
    [InlineData("opener")]
    public void Enter_answers_a_question_if_the_player_has_finished_the_text_with_a_click(string clickedButton)
    {
        Show(WindowWithField + Question);
        Player.Tap("field");
        Player.Type("At nine");

        Player.Tap(clickedButton);
        Appear("question");
        Player.Step();

        Press("Enter", clicks: "yes");
        Assert.Equal("", TakeLog());
    }

    private const string WindowWithField = """
        <window size="600 300">
          <input id="field" submitted="#log.Add(sent)" />
          <button id="tab" at="top" />
          <button id="opener" at="bottom" click="#question.SetActive(true)" />
          <button id="search" style="primary" at="top-left" />
        </window>
        """;

    private const string Question = """
        <object id="question" active="false"><veil /><button id="yes" style="primary" /></object>
        """;

    private Vector2 PointBeforeLetter(int index)
    {
        var label = The<TextField>("field").Label!;
        return new Vector2(label.ScreenBounds.X + label.Block.WidthOf(0, index), 0);
    }
}
