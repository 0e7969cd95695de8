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

    private string Text => Get<TextField>("field").Text;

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
    public void Typed_letters_are_inserted_at_the_caret()
    {
        Show("""<input id="field" autoFocus="true" />""");
        Player.Type("Adm");

        Press("Left");
        Player.Type("a");

        Assert.Equal("Adam", Text);
    }

    [Fact]
    public void Backspace_deletes_the_whole_emoji_before_the_caret()
    {
        Show("""<input id="field" autoFocus="true" />""");
        Player.Type("Ad😀c");

        Press("Left Backspace");

        Assert.Equal("Adc", Text);
    }

    /// <summary>The keyboard repeats a key that is held a little too long.</summary>
    [Fact]
    public void A_held_Tab_key_moves_only_to_the_next_text_field()
    {
        Show("""<input id="name" autoFocus="true" at="top" /><input id="guild" /><input id="notice" at="bottom" />""");

        Player.InputQueue.KeyDown(Key.Tab);
        Player.Step();
        Player.InputQueue.KeyRepeat(Key.Tab);
        Player.Step();

        Assert.Equal("guild", Focused);
    }

    /// <summary>Other texts can contain such tags to colour their letters.</summary>
    [Fact]
    public void A_colour_tag_in_a_text_field_is_shown_as_typed()
    {
        Show("""<input id="field" autoFocus="true" />""");

        Player.Type("Ad[-]c");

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
    public void Typing_into_a_text_field_does_not_control_the_fight()
    {
        Show("""<input id="field" autoFocus="true" />""");

        // J is the key for attacks.
        Player.InputQueue.KeyDown(Key.J);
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
    public void Tab_leads_from_a_clicked_field_to_the_next_one_and_not_to_the_default_button()
    {
        Show(
            """
            <input id="title" at="top" size="200 40" />
            <input id="field" size="200 40" />
            <button id="ok" style="primary" at="bottom" />
            """
        );
        Player.Tap("title");
        Player.Type("Raid");

        Press("Tab");
        Player.Type("At eight");

        Assert.Equal("At eight", Text);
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
        Assert.Equal("", TakeRecordedEvents());

        Player.Press(Key.Control, Key.Enter);
        Assert.Equal("one\ntwo", Text);
        Assert.Equal("sent", TakeRecordedEvents());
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
    public void In_a_text_of_several_lines_Up_Down_and_End_move_the_caret_and_select_with_Shift()
    {
        Show("""<input id="field" size="300 80" multiline="true" autoFocus="true" />""");
        Player.Type("one\ntwo\ntwo three");

        // Go up to the second line, and to its end.
        Press("Up End");
        // Go down to the end of "two" in the third line. Shift selects what is between: the line break and this "two".
        Player.Press(Key.Shift, Key.Down);
        Player.Type(",");

        Assert.Equal("one\ntwo, three", Text);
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

        // Drag the mouse from the "A" back to the beginning.
        Player.InputQueue.TouchDown(PointBeforeLetter("Sir ".Length));
        Player.InputQueue.TouchUp(PointBeforeLetter(0));

        // Cut what is selected.
        Player.Press(Key.Control, Key.X);
        Assert.Equal("Aldric", Text);
        Assert.Equal("Sir ", Device.Current.Clipboard.Text);
    }

    [Fact]
    public void A_double_click_selects_a_word()
    {
        Show("""<input id="field" text="Aldric Grey" autoFocus="true" />""");
        var field = Get<TextField>("field");

        Player.TapAt(PointBeforeLetter(2));
        Player.TapAt(PointBeforeLetter(2));

        // The caret also marks what is selected, so it is now as wide as the word.
        float widthOfWord = field.Label!.Block.WidthOf(0, "Aldric".Length);
        Assert.Equal(widthOfWord, field.Caret!.Width);

        Press("Backspace");
        Assert.Equal(" Grey", Text);
    }

    [Fact]
    public void Text_can_be_cut_and_pasted_and_the_field_reports_each_change()
    {
        Show("""<input id="field" text="Oriana " autoFocus="true" changed="#log.Add(changed)" />""");

        // Select the whole text and cut it.
        Player.Press(Key.Control, Key.A);
        Player.Press(Key.Control, Key.X);
        Assert.Equal("", Text);
        Assert.Equal("changed", TakeRecordedEvents());

        // Paste it twice.
        Player.Press(Key.Control, Key.V);
        Player.Press(Key.Control, Key.V);
        Assert.Equal("Oriana Oriana ", Text);
        Assert.Equal("changed changed", TakeRecordedEvents());
    }

    [Theory]
    [InlineData("tomorrow at 8\r\n\r\nbring potions\n", "tomorrow at 8 bring potions")]
    [InlineData("sword\tlevel 3", "sword level 3")]
    // Other spaces stay, also at the beginning and the end.
    [InlineData(" and more ", " and more ")]
    public void Line_breaks_and_tabs_in_a_pasted_text_become_spaces(string copied, string expectedText)
    {
        Show("""<input id="field" autoFocus="true" />""");
        Device.Current.Clipboard.Text = copied;

        Player.Press(Key.Control, Key.V);

        Assert.Equal(expectedText, Text);
    }

    /// <summary>Some programs copy a letter and its accent, or the parts of a Korean letter, one by one.</summary>
    [Theory]
    [InlineData("Jose\u0301", "José")]
    [InlineData("Чаи\u0306ка", "Чайка")]
    // This letter has two accents.
    [InlineData("Vie\u0323\u0302t", "Việt")]
    // There is no character for a q with an accent, so its parts stay separate.
    [InlineData("q\u0301", "q\u0301")]
    // Each of these Korean letters has two or three parts. The digit has none.
    [InlineData("\u110B\u116D\u11BC\u1100\u1161\u11B7\u1112\u1161\u11AB 1\u1112\u1161", "용감한 1하")]
    public void The_parts_of_a_letter_in_a_pasted_text_are_joined(string copied, string expectedText)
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
    public void A_typed_accent_joins_the_letter_before_it_and_needs_no_room()
    {
        // There is room for one more letter.
        Show("""<input id="field" text="Jos Grey" maxLength="9" autoFocus="true" />""");
        // Go back to the end of "Jos".
        Press("Left Left Left Left Left");

        // The first "e" takes the last place. So the accent still joins it, but the second "e" is ignored.
        const string Accent = "\u0301";
        Player.Type("e" + Accent + "e");

        Assert.Equal("José Grey", Text);
    }

    /// <summary>Players need several keys for a Korean letter. Until it is finished, they see a draft.</summary>
    [Fact]
    public void The_draft_of_a_Korean_letter_is_replaced_by_the_next_draft_or_the_finished_letter()
    {
        // The player types in front of the "!".
        Show("""<input id="field" text="!" autoFocus="true" />""");
        Press("Home");

        TypeDraft("ㅎ");
        Assert.Equal("ㅎ!", Text);
        TypeDraft("하");
        Assert.Equal("하!", Text);
        TypeDraft("한");
        Assert.Equal("한!", Text);

        // The player deletes the draft.
        TypeDraft("");
        Assert.Equal("!", Text);

        // The player finishes the next letter.
        TypeDraft("ㄱ");
        Assert.Equal("ㄱ!", Text);
        Player.Type("가");
        Assert.Equal("가!", Text);
    }

    [Fact]
    public void A_finished_Korean_letter_needs_no_more_room_than_its_draft()
    {
        // There is room for two more letters.
        Show("""<input id="field" maxLength="3" text="!" autoFocus="true" />""");
        Press("Home");

        // The finished letter replaces its draft.
        TypeDraft("ㄱ");
        Player.Type("가");

        // So there is still room for one of these two letters.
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

        Player.TapAt(new Vector2(0, 200));
        Player.Type("Ada");

        Assert.Equal("Ada", Text);
    }

    [Fact]
    public void Typing_goes_on_after_a_click_in_the_same_window_but_not_after_a_click_outside()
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
    public void On_a_gamepad_A_sends_a_text_and_B_closes_its_window()
    {
        // The button "close" has Escape as its key, which is B on a gamepad.
        Show(
            """
            <input id="field" autoFocus="true" multiline="true" submitted="#log.Add(sent)" />
            <button id="close" at="top" shortcut="Escape" />
            """
        );

        // This is A. It begins no new line, as Enter would.
        Press("PadSouth", clicks: Nothing);
        Assert.Equal("sent", TakeRecordedEvents());
        Assert.Equal("", Text);

        // This is B.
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
        Assert.Equal("sent", TakeRecordedEvents());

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

        Assert.Equal("", TakeRecordedEvents());
    }

    [Fact]
    public void A_question_that_appears_after_a_text_was_sent_gets_the_keys_at_once()
    {
        Show(FieldBehindQuestion);
        // Send the text before the question appears.
        Press("Enter", clicks: Nothing);
        Assert.Equal("sent", TakeRecordedEvents());

        Appear("question");
        Player.Step(2);

        Assert.Equal("yes", Focused);
        Press("Enter", clicks: "yes");
        // This press was only for the question, so the text has not been sent again.
        Assert.Equal("", TakeRecordedEvents());
    }

    /// <summary>
    /// Enter does not send such a text. If each press began a new line, Enter could never answer the question.
    /// </summary>
    [Fact]
    public void A_question_that_appears_over_a_text_of_several_lines_is_answered_by_the_second_Enter()
    {
        Show(FieldBehindQuestion.Replace("<input", """<input multiline="true" """));
        Player.Type("one");
        Appear("question");
        Player.Step();

        // The player is still writing, so this press begins a new line.
        Press("Enter", clicks: Nothing);
        Assert.Equal("one\n", Text);

        // This press is for the question, and does not change the text.
        Press("Enter", clicks: "yes");
        Assert.Equal("one\n", Text);
    }

    [Fact]
    public void Enter_sends_a_text_once_even_if_a_popup_in_front_of_it_has_just_closed_by_itself()
    {
        Show(FieldBehindQuestion);
        Player.RequireReactionTime();
        Player.Type("At nine");

        // A question appears and closes by itself. Usually, the keys are then blocked for a moment.
        Appear("question");
        Player.Wait(0.4f);
        Disappear("question");
        Player.Step();

        // But players who have written a text always mean to send it.
        Press("Enter");
        Assert.Equal("sent", TakeRecordedEvents());

        // A second press so soon after that is an accident, and sends nothing.
        Press("Enter");
        Assert.Equal("", TakeRecordedEvents());
    }

    [Fact]
    public void If_a_question_appears_after_a_click_on_a_tab_Enter_still_sends_the_text()
    {
        Show(WindowWithField + Question);
        Player.Tap("field");
        Player.Type("At nine");

        // The click does not mean that the text is finished. The question appears by itself.
        Player.Tap("tab");
        Appear("question");
        Player.Step();

        Press("Enter", clicks: Nothing);
        Assert.Equal("sent", TakeRecordedEvents());
    }

    [Theory]
    // The default button of the window searches for the text.
    [InlineData("search")]
    // This button opens the question.
    [InlineData("openQuestion")]
    public void Enter_answers_a_question_if_the_player_has_finished_the_text_with_a_click(string clickedButton)
    {
        Show(WindowWithField + Question);
        Player.Tap("field");
        Player.Type("At nine");

        Player.Tap(clickedButton);
        Appear("question");
        Player.Step();

        Press("Enter", clicks: "yes");
        // The text has not been sent.
        Assert.Equal("", TakeRecordedEvents());
    }

    private const string WindowWithField = """
        <window size="600 300">
          <input id="field" submitted="#log.Add(sent)" />
          <button id="tab" at="top" />
          <button id="openQuestion" at="bottom" click="#question.SetActive(true)" />
          <button id="search" style="primary" at="top-left" />
        </window>
        """;

    private const string Question = """
        <object id="question" active="false"><veil /><button id="yes" style="primary" /></object>
        """;

    /// <summary>Types a part of a letter, for example of a Korean one. The next draft or letter replaces it.</summary>
    private void TypeDraft(string draft)
    {
        Player.InputQueue.Add(new InputEvent(InputKind.Letter, Draft: draft));
        Player.Step();
    }

    private Vector2 PointBeforeLetter(int index)
    {
        var label = Get<TextField>("field").Label!;
        return new Vector2(label.ScreenBounds.X + label.Block.WidthOf(0, index), 0);
    }
}
