namespace Orvane.Engine.Tests;

/// <summary>
/// Tests how labels fit their text into the given space, and where the text comes from. At font size 20, each letter is
/// 10 units wide, and each line 26 units high.
/// </summary>
public class LabelTests : InterfaceTest
{
    private const float LetterWidth = 10;
    private const float LineHeight = 26;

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
        // There is always room for another line, so the letters need not be condensed.
        Assert.False(label.Block.Face.Condensed);
    }

    [Theory]
    // There is room for all 13 letters.
    [InlineData(13, 1, "one two three", false)]
    // Condensed letters need half the width, so 16 of them fit.
    [InlineData(8, 1, "one two three", true)]
    // Only eight condensed letters fit in each of the two lines.
    [InlineData(4, 2, "one two\nthree", true)]
    public void A_label_with_a_fixed_size_first_condenses_its_text_and_then_wraps_it(
        int roomForLetters,
        int roomForLines,
        string expectedText,
        bool isCondensed
    )
    {
        string size = $"size='{roomForLetters * LetterWidth} {roomForLines * LineHeight}'";
        var label = ShowLabel(size, "one two three");

        Assert.Equal(expectedText, DrawnTextOf(label));
        Assert.Equal(isCondensed, label.Block.Face.Condensed);
    }

    [Theory]
    // Condensed letters are 5 units wide, and a line is 26 units high. So there is room for one line of eight letters.
    [InlineData("size='40 26'", "one two three", "one two…")]
    // The second line does not fit, although it is empty.
    [InlineData("size='400 26'", "one\n", "one…")]
    // There is no room at all.
    [InlineData("size='1 1'", "one", "…")]
    public void A_text_that_does_not_even_fit_when_it_is_condensed_is_cut(string size, string text, string expectedText)
    {
        var label = ShowLabel(size, text);

        Assert.Equal(expectedText, DrawnTextOf(label));
        Assert.True(label.Block.Face.Condensed);
    }

    [Fact]
    public void A_label_has_the_size_of_its_lines_as_soon_as_its_text_is_set()
    {
        const float LineSpacing = 4;
        Show($"""<label id="label" fontSize="20" lineSpacing="{LineSpacing}" />""");
        var label = Get<Label>("label");

        label.Text = "one\nthree";

        // No frame has passed yet.
        Assert.Equal("three".Length * LetterWidth, label.Size.X);
        Assert.Equal(LineHeight + LineSpacing + LineHeight, label.Size.Y);
    }

    [Fact]
    public void Colour_tags_take_no_room_in_a_label()
    {
        var label = ShowLabel(size: "", text: "[FFEB00]five![-]");
        Assert.Equal("five!".Length * LetterWidth, label.Size.X);

        // These only look like colour tags, so they are shown.
        label.Text = "[1] [-x]";
        Assert.Equal("[1] [-x]".Length * LetterWidth, label.Size.X);
    }

    /// <summary>Players could otherwise colour their names and messages.</summary>
    [Fact]
    public void Tags_and_placeholders_in_the_text_of_a_player_are_shown_as_typed()
    {
        // A tag for red, a placeholder, and a single brace, which would be a mistake in a text of the game.
        const string TextOfPlayer = "[FF0000]{0}[-] }";
        Show("""<label id="label" />""");
        var label = Get<Label>("label");

        // The game shows the text in yellow, and adds a "!" with a placeholder of its own.
        string textOfGame = "[FFEB00]" + ColourTags.Escape(TextOfPlayer) + "[-]{0}";
        label.SetFormat(textOfGame, "!");

        Assert.Equal(TextOfPlayer + "!", label.PlainText);
        string drawnLetters = label.Block.Letters.ToString();
        Assert.Equal(TextOfPlayer + "!", drawnLetters);

        // The player's red has no effect, so all these letters have the same colour.
        var coloursOfPlayer = label.Block.Colours[..TextOfPlayer.Length].ToArray();
        Assert.Single(coloursOfPlayer.Distinct());
    }

    [Fact]
    public void When_a_colour_ends_the_colour_around_it_goes_on()
    {
        var yellow = Colour.Parse("FFEB00");
        var green = Colour.Parse("65FF8C");
        var block = new TextBlock();

        // "[-]" ends the colour that has begun last.
        block.Read("a[FFEB00]b[65FF8C]c[-]d[-]e", withTags: true);

        Assert.Equal("abcde", block.Letters.ToString());
        Assert.Equal([null, yellow, green, yellow, null], ColoursOf(block));
    }

    [Fact]
    public void A_tag_that_ends_a_colour_is_ignored_if_none_has_begun()
    {
        var block = new TextBlock();

        // "[-]" ends a colour.
        block.Read("[-]a[FFEB00]b", withTags: true);

        Assert.Equal("ab", block.Letters.ToString());
        Assert.Equal([null, Colour.Parse("FFEB00")], ColoursOf(block));
    }

    [Fact]
    public void A_colour_tag_cannot_make_letters_transparent()
    {
        var block = new TextBlock();

        // The colour is 65FF8C, and 80 means that it is half transparent.
        block.Read("[65FF8C80]a", withTags: true);

        Assert.Equal([Colour.Parse("65FF8C")], ColoursOf(block));
    }

    /// <summary>Labels usually have a dark background.</summary>
    [Theory]
    // More and more white is added, in steps of 5 %, until the contrast is high enough.
    [InlineData("5894A0", "699FAA")]
    [InlineData("185DFF", "5D8EFF")]
    [InlineData("C235FF", "D168FF")]
    [InlineData("FF0000", "FF5959")]
    [InlineData("2F28FF", "8D89FF")]
    // This orange is bright enough.
    [InlineData("FF7900", "FF7900")]
    public void Dark_text_colours_are_brightened_until_they_are_readable(string colour, string expectedColour)
    {
        var readableColour = ColourTags.MakeReadable(Colour.Parse(colour));

        Assert.Equal(Colour.Parse(expectedColour), readableColour);
    }

    [Theory]
    [InlineData("A long caption")]
    // Players can type such a text. It must not change, although it contains what looks like tags.
    [InlineData("Press [M] and [FF0000]go[-]")]
    public void If_a_button_is_too_narrow_for_its_caption_a_tooltip_shows_the_whole_caption(string caption)
    {
        Show("""<button id="button" size="60 40" text="" />""");
        Get<Button>("button").Caption!.Text = ColourTags.Escape(caption);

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

        // The new texts replace all old ones, so now the first label shows its key.
        Assert.Equal(["old", "New text"], Player.Texts);
    }

    [Fact]
    public void Text_tables_can_contain_quotes_commas_and_line_breaks()
    {
        // A spreadsheet program writes quotes around a text with a comma, and doubles the quotes in it. Writers type a
        // backslash and an "n" for a line break.
        const string WrittenText = """
            "Hello, ""you""\nthere"
            """;
        // It also adds an invisible mark at the beginning, and an empty line at the end.
        Localization.Load($"\uFEFFkey,English\r\nhello,{WrittenText}\r\n\r\n");

        Assert.Equal("Hello, \"you\"\nthere", Localization.Get("hello"));
    }

    [Fact]
    public void A_text_that_code_has_set_replaces_the_one_of_the_layout_in_every_language()
    {
        Localization.Load("key,한국어,English\nclosed,닫힘,Closed\nopens,{0} 개방,Opens {0}");
        // The layout says that the door is closed.
        Show("""<label id="door" key="closed" active="false" />""");

        // Before the label appears, code says when the door opens.
        Get<Label>("door").SetFormat("opens", "11:05");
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

        Get<Label>("keys").SetNumbers("keys", count);
        Assert.Equal([expectedText], Player.Texts);
        Assert.Equal(expectedText, Localization.Format("keys", count));

        // The number may already be a text.
        Assert.Equal(expectedText, Localization.Format("keys", $"{count:N0}"));
    }

    /// <summary>The gallery shows layouts without the game. So there is no code that fills the labels.</summary>
    [Fact]
    public void The_gallery_shows_the_text_of_a_label_or_its_name_if_it_has_no_text()
    {
        Localization.Load("key,English\nhelp,Press a key");
        Player.AddLayouts(("page", """<ui><label name="hint" key="help" /><label name="amount" /></ui>"""));
        var page = Assets.Find<SceneObject>("page")!;

        LayoutSamples.Current.Show(page, new SceneObject("gallery"), isUnwanted: static _ => false);
        Player.Step();

        Assert.Equal(["Press a key", "‹amount›"], Player.Texts);
    }

    /// <summary>Returns the colour of each letter, or null for the normal colour of the label.</summary>
    private static IEnumerable<Colour?> ColoursOf(TextBlock block) => block.Colours.ToArray();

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
        Get<Label>("label").Text = text;
        return Get<Label>("label");
    }

    /// <summary>Every letter is half as wide as the font size, or a quarter if the text is condensed.</summary>
    private sealed class EvenMetrics : ITextMetrics
    {
        public void Measure(ReadOnlySpan<char> text, FontFace face, Span<float> advances) =>
            advances.Fill(face.Condensed ? 0.25f : 0.5f);
    }
}
