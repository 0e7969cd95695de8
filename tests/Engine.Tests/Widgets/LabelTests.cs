namespace Orvane.Engine.Tests;

public class LabelTests : InterfaceTest
{
    public LabelTests() => Ui.Current.Metrics = new EvenMetrics();

    [Theory]
    [InlineData("", "one two\nthree", "one two|three", false)]
    [InlineData("width='70'", "one two three", "one two|three", false)]
    [InlineData("width='70'", "one two ×3", "one|two ×3", false)]
    [InlineData("width='40'", "onetwothree", "onet|woth|ree", false)]
    [InlineData("size='130 26'", "one two three", "one two three", false)]
    [InlineData("size='70 26'", "one two three", "one two three", true)]
    [InlineData("size='40 52'", "one two three", "one two|three", true)]
    [InlineData("size='40 26'", "one two three", "one two…", true)]
    [InlineData("size='400 26'", "one\n", "one…", true)]
    [InlineData("size='1 1'", "one", "…", true)]
    public void Text_that_does_not_fit_is_condensed_then_wrapped_then_cut(
        string room,
        string text,
        string lines,
        bool condensed
    )
    {
        Show($"""<label id="it" fontSize="20" {room} />""");
        var label = The<Label>("it");
        label.Text = text;
        var drawn = label
            .Block.Lines.ToArray()
            .Select(line => label.Block.Letters.Slice(line.Start, line.Length).ToString());
        Assert.Equal((lines, condensed), (string.Join('|', drawn), label.Block.Face.Condensed));
    }

    [Fact]
    public void Text_from_players_is_shown_as_typed_inside_a_coloured_format()
    {
        const string words = "[FF0000]{0}[-] }";
        Show("""<label id="it" />""");
        var label = The<Label>("it");
        label.SetFormat($"[FFEB00]{ColourTags.Escape(words)}[-]{{0}}", "!");
        Assert.Equal((words + "!", words + "!"), (label.PlainText, label.Block.Letters.ToString()));
        Assert.Single(label.Block.Colours[..^1].ToArray().Distinct());
    }

    [Fact]
    public void Label_sizes_are_available_at_once_and_ignore_colour_tags()
    {
        Show("""<label id="it" fontSize="20" lineSpacing="4" />""");
        The<Label>("it").Text = "[FFEB00]five![-]\n[1] [-x]";
        Assert.Equal(new Vector2(80, 56), The<Label>("it").Size);
    }

    [Fact]
    public void Colour_tags_nest_and_a_stray_closing_tag_is_ignored()
    {
        var block = new TextBlock();
        block.Read("[-]a[FFEB00]b[65FF8C80]c[-]d[-]e", withTags: true);
        Assert.Equal("abcde", block.Letters.ToString());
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
    [InlineData("FF7900", "FF7900")]
    public void Dark_text_colours_are_brightened_until_they_are_readable(string given, string drawn) =>
        Assert.InRange(
            Vector4.Distance(ColourTags.MakeReadable(Colour.Parse(given)).ToVector(), Colour.Parse(drawn).ToVector()),
            0,
            1.5f / 255
        );

    [Theory]
    [InlineData("A long caption")]
    [InlineData("Press [M] and [FF0000]go[-]")]
    public void The_tooltip_of_a_cut_text_shows_it_in_full_and_as_typed(string words)
    {
        Show("""<button id="go" size="60 40" text="" />""");
        Root.Find<Button>()!.Caption!.Text = ColourTags.Escape(words);
        Player.Hover("go");
        Player.Wait(0.5f);
        Assert.Equal(words, Player.TextOf("tooltip"));
    }

    [Fact]
    public void Localised_labels_follow_the_language_and_newly_loaded_texts()
    {
        Localization.Load(
            "\uFEFFkey,한국어,English\r\nhello,안녕,\"Hello, \"\"you\"\"\\nthere\"\r\n\r\nonly,,English only\r\n"
        );
        Show("""<label key="hello" /><label key="only" /><label key="unknown" />""");
        Assert.Equal(["Hello, \"you\"\nthere", "English only", "unknown"], Player.Texts);
        Localization.Language = "한국어";
        Assert.Equal(["안녕", "English only", "unknown"], Player.Texts);
        Localization.Load("key,한국어,English\nunknown,새것,New");
        Assert.Equal(["hello", "only", "새것"], Player.Texts);
    }

    [Fact]
    public void A_text_set_by_code_replaces_the_key_of_a_label_and_follows_the_language()
    {
        Localization.Load("key,한국어,English\nclosed,닫힘,Closed\nopens,{0} 개방,Opens {0}");
        Show("""<label id="door" key="closed" active="false" />""");
        The<Label>("door").SetFormat("opens", "11:05");
        The<Label>("door").Owner.SetActive(true);
        Assert.Equal(["Opens 11:05"], Player.Texts);
        Localization.Language = "한국어";
        Assert.Equal(["11:05 개방"], Player.Texts);
    }

    [Fact]
    public void An_invalid_format_text_is_logged_and_shown_unchanged()
    {
        Localization.Load("key,English\ngold,{0:N0} gold\nbroken,{0} of {1}");
        Player.ExpectError("\"broken\" in English");
        Assert.Equal(
            ("1,234,567 gold", "{0} of {1}"),
            (Localization.Format("gold", 1234567L), Localization.Format("broken", 1))
        );
    }

    [Theory]
    [InlineData(1, "1 key opens it")]
    [InlineData(0, "0 keys open it")]
    [InlineData(1200, "1,200 keys open it")]
    public void A_text_has_a_singular_for_1_and_a_plural_for_other_numbers(int count, string text)
    {
        Localization.Load("key,English\nkeys,{0:N0} {0:key opens|keys open} it");
        Show("""<label id="keys" />""");
        The<Label>("keys").SetNumbers("keys", count);
        Assert.Equal([text], Player.Texts);
        Assert.Equal((text, text), (Localization.Format("keys", count), Localization.Format("keys", $"{count:N0}")));
    }

    [Fact]
    public void The_gallery_shows_the_text_of_a_label_or_its_name_if_it_has_none()
    {
        Localization.Load("key,English\nhelp,Press a key");
        Player.AddLayouts(("page", """<ui><label name="hint" key="help" /><label name="amount" /></ui>"""));
        var template = Assets.Find<SceneObject>("page")!;
        LayoutSamples.Current.Show(template, new SceneObject("gallery"), static _ => false);
        Player.Step();
        Assert.Equal(["Press a key", "‹amount›"], Player.Texts);
    }

    /// <summary>Every letter is 10 wide at font size 20, or 5 wide if the text is condensed.</summary>
    private sealed class EvenMetrics : ITextMetrics
    {
        public void Measure(ReadOnlySpan<char> text, FontFace face, Span<float> advances) =>
            advances.Fill(face.Condensed ? 0.25f : 0.5f);
    }
}
