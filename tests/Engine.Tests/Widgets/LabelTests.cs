namespace Orvane.Engine.Tests;

/// <summary>
/// Tests how labels fit their text into the given space, and where the text comes from. At font size 20, each letter is
/// 10 units wide, and each line 26 units high.
/// </summary>
public class LabelTests : InterfaceTest
{
    public LabelTests() => Ui.Current.Metrics = new EvenMetrics();

    [Theory]
    // In this test, each letter is 10 units wide, so a line has room for seven letters.
    [InlineData("one two\nthree", "one two\nthree")]
    [InlineData("one two three", "one two\nthree")]
    // The number stays together with the word before it.
    [InlineData("one two ×3", "one\ntwo ×3")]
    // This word alone is wider than the label.
    [InlineData("onetwothree", "onetwot\nhree")]
    public void A_label_with_a_width_wraps_its_text(string text, string expectedText)
    {
        var label = ShowLabel("width='70'", text);

        Assert.Equal(expectedText, DrawnTextOf(label));
        Assert.False(label.Block.Face.Condensed);
    }

    [Theory]
    // There is room for 13 letters, or for 8 letters, or for 4 letters on each of two lines. Condensed letters need
    // only half of that.
    [InlineData("size='130 26'", "one two three", false)]
    [InlineData("size='80 26'", "one two three", true)]
    [InlineData("size='40 52'", "one two\nthree", true)]
    public void A_label_with_a_fixed_size_first_condenses_its_text_and_then_wraps_it(
        string size,
        string expectedText,
        bool isCondensed
    )
    {
        var label = ShowLabel(size, "one two three");

        Assert.Equal(expectedText, DrawnTextOf(label));
        Assert.Equal(isCondensed, label.Block.Face.Condensed);
    }

    [Theory]
    // Condensed letters are 5 units wide, and a line is 26 units high. So there is room for one line of eight letters.
    [InlineData("size='40 26'", "one two three", "one two…")]
    // The second line does not fit, although it is empty.
    [InlineData("size='400 26'", "one\n", "one…")]
    [InlineData("size='1 1'", "one", "…")]
    public void A_text_that_does_not_even_fit_when_it_is_condensed_is_cut(string size, string text, string expectedText)
    {
        var label = ShowLabel(size, text);

        Assert.Equal(expectedText, DrawnTextOf(label));
        Assert.True(label.Block.Face.Condensed);
    }

    [Fact]
    public void The_size_of_a_label_is_known_at_once_and_does_not_include_colour_tags()
    {
        Show("""<label id="label" fontSize="20" lineSpacing="4" />""");

        The<Label>("label").Text = "[FFEB00]five![-]\n[1] [-x]";

        // "[1]" and "[-x]" are no colour tags. So both lines are visible, and the second one has 8 letters.
        // Each letter is 10 units wide, and each line 26 units high.
        Assert.Equal(new Vector2(8 * 10, 26 + 4 + 26), The<Label>("label").Size);
    }

    /// <summary>Players could otherwise colour their names and messages.</summary>
    [Fact]
    public void Tags_and_placeholders_in_the_text_of_a_player_are_shown_as_typed()
    {
        const string TextOfPlayer = "[FF0000]{0}[-] }";
        Show("""<label id="label" />""");
        var label = The<Label>("label");

        label.SetFormat($"[FFEB00]{ColourTags.Escape(TextOfPlayer)}[-]{{0}}", "!");

        Assert.Equal(TextOfPlayer + "!", label.PlainText);
        Assert.Equal(TextOfPlayer + "!", label.Block.Letters.ToString());

        // All letters of the player have the same colour. Only the "!" is outside of the game's own tag.
        var coloursOfPlayer = label.Block.Colours[..TextOfPlayer.Length].ToArray();
        Assert.Single(coloursOfPlayer.Distinct());
    }

    [Fact]
    public void Colour_tags_can_be_nested_and_a_closing_tag_too_many_is_ignored()
    {
        var block = new TextBlock();

        // "[FFEB00]" begins a colour, and "[-]" ends it.
        block.Read("[-]a[FFEB00]b[65FF8C80]c[-]d[-]e", withTags: true);

        Assert.Equal("abcde", block.Letters.ToString());

        // FF at the end of a colour means that it is opaque. So the transparency in the second tag, 80, has no effect.
        Assert.Equal(
            [null, "FFEB00FF", "65FF8CFF", "FFEB00FF", null],
            block.Colours.ToArray().Select(colour => colour?.ToString())
        );
    }

    [Theory]
    [InlineData("5894A0", "699FAA")]
    [InlineData("185DFF", "5D8EFF")]
    [InlineData("C235FF", "D168FF")]
    [InlineData("FF0000", "FF5959")]
    [InlineData("2F28FF", "8D89FF")]
    // This colour is bright enough.
    [InlineData("FF7900", "FF7900")]
    public void Dark_text_colours_are_brightened_until_they_are_readable(string colour, string expectedColour)
    {
        var readable = ColourTags.MakeReadable(Colour.Parse(colour));

        // Because of rounding, a part of the colour may differ by one step of 255.
        float difference = Vector4.Distance(Colour.Parse(expectedColour).ToVector(), readable.ToVector());
        Assert.InRange(difference, 0, 1.5f / 255);
    }

    [Theory]
    [InlineData("A long caption")]
    [InlineData("Press [M] and [FF0000]go[-]")]
    public void The_tooltip_of_a_caption_that_is_cut_shows_the_whole_caption_as_typed(string caption)
    {
        Show("""<button id="button" size="60 40" text="" />""");
        The<Button>("button").Caption!.Text = ColourTags.Escape(caption);

        // The button is too narrow for its caption.
        Player.Hover("button");
        Player.Wait(0.5f);

        Assert.Equal(caption, Player.TextOf("tooltip"));
    }

    [Fact]
    public void A_label_shows_the_text_of_its_key_in_the_current_language()
    {
        Localization.Load("key,한국어,English\nhello,안녕,Hello\nonlyEnglish,,English only");
        Show("""<label key="hello" /><label key="onlyEnglish" /><label key="missing" />""");

        // A key without a text is shown itself.
        Assert.Equal(["Hello", "English only", "missing"], Player.Texts);

        Localization.Language = "한국어";
        Assert.Equal(["안녕", "English only", "missing"], Player.Texts);
    }

    [Fact]
    public void Labels_change_when_other_texts_are_loaded()
    {
        Localization.Load("key,English\nold,Old text");
        Show("""<label key="old" /><label key="new" />""");
        // The second label has no text yet, so it shows its key.
        Assert.Equal(["Old text", "new"], Player.Texts);

        Localization.Load("key,English\nnew,New text");

        Assert.Equal(["old", "New text"], Player.Texts);
    }

    [Fact]
    public void Text_tables_can_contain_quotes_commas_and_line_breaks()
    {
        // A spreadsheet program adds a mark at the beginning, quotes around texts with a comma, and empty lines.
        Localization.Load("\uFEFFkey,English\r\nhello,\"Hello, \"\"you\"\"\\nthere\"\r\n\r\n");

        Assert.Equal("Hello, \"you\"\nthere", Localization.Get("hello"));
    }

    [Fact]
    public void A_text_that_code_has_set_replaces_the_key_of_the_label_and_follows_the_language()
    {
        Localization.Load("key,한국어,English\nclosed,닫힘,Closed\nopens,{0} 개방,Opens {0}");
        Show("""<label id="door" key="closed" active="false" />""");

        // The layout says that the door is closed. Now code says when it opens.
        The<Label>("door").SetFormat("opens", "11:05");
        Appear("door");
        Assert.Equal(["Opens 11:05"], Player.Texts);

        Localization.Language = "한국어";
        Assert.Equal(["11:05 개방"], Player.Texts);
    }

    [Fact]
    public void A_text_with_more_placeholders_than_values_is_logged_and_shown_unchanged()
    {
        Localization.Load("key,English\ngold,{0:N0} gold\nbroken,{0} of {1}");
        Assert.Equal("1,234,567 gold", Localization.Format("gold", 1234567L));

        // This text needs two values, but gets only one.
        Player.ExpectError("\"broken\" in English");
        Assert.Equal("{0} of {1}", Localization.Format("broken", 1));
    }

    [Theory]
    [InlineData(1, "1 key opens it")]
    [InlineData(0, "0 keys open it")]
    [InlineData(1200, "1,200 keys open it")]
    public void A_text_has_a_singular_for_1_and_a_plural_for_other_numbers(int count, string expectedText)
    {
        Localization.Load("key,English\nkeys,{0:N0} {0:key opens|keys open} it");
        Show("""<label id="keys" />""");

        The<Label>("keys").SetNumbers("keys", count);
        Assert.Equal([expectedText], Player.Texts);
        Assert.Equal(expectedText, Localization.Format("keys", count));

        // The number may already be a text.
        Assert.Equal(expectedText, Localization.Format("keys", $"{count:N0}"));
    }

    [Fact]
    public void The_gallery_shows_the_text_of_a_label_or_its_name_if_it_has_no_text()
    {
        Localization.Load("key,English\nhelp,Press a key");
        Player.AddLayouts(("page", """<ui><label name="hint" key="help" /><label name="amount" /></ui>"""));
        var template = Assets.Find<SceneObject>("page")!;

        // The gallery shows layouts without the game, so that people can look at them.
        LayoutSamples.Current.Show(template, new SceneObject("gallery"), isUnwanted: static _ => false);
        Player.Step();

        // In the game, code would fill the second label.
        Assert.Equal(["Press a key", "‹amount›"], Player.Texts);
    }

    private static string DrawnTextOf(Label label)
    {
        List<string> lines = [];
        foreach (var line in label.Block.Lines)
            lines.Add(label.Block.Letters.Slice(line.Start, line.Length).ToString());
        return string.Join('\n', lines);
    }

    private Label ShowLabel(string size, string text)
    {
        Show($"""<label id="label" fontSize="20" {size} />""");
        The<Label>("label").Text = text;
        return The<Label>("label");
    }

    /// <summary>Every letter is half as wide as the font size, or a quarter if the text is condensed.</summary>
    private sealed class EvenMetrics : ITextMetrics
    {
        public void Measure(ReadOnlySpan<char> text, FontFace face, Span<float> advances) =>
            advances.Fill(face.Condensed ? 0.25f : 0.5f);
    }
}
