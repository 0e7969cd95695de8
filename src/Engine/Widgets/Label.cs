namespace Orvane.Engine;

/// <summary>What happens if a text is longer than its label.</summary>
public enum TextOverflow
{
    /// <summary>The label is always as large as its text.</summary>
    Free,

    /// <summary>The label keeps its width. The text is broken into lines, and the height adapts to them.</summary>
    Wrap,

    /// <summary>
    /// The label keeps its size. A text that does not fit is shown in narrower letters, and if that is not enough, its
    /// end is cut off.
    /// </summary>
    Fit,
}

/// <summary>
/// Shows a text, which can contain tags for colours and keys. The size is always that of the current text, even before
/// the next layout.
/// </summary>
public sealed class Label : Widget
{
    /// <summary>The height of capital letters, as a share of the font size.</summary>
    public const float CapitalShare = 0.714f;

    // The height of a line, as a share of the font size.
    private const float LineShare = 1.3f;

    // Number of characters of a text with numbers that can be written without allocating memory.
    private const int MaxLengthWithNumbers = 128;

    // Number of characters for which memory is reserved in advance.
    private const int InitialLength = 12;

    private readonly TextBlock block = new();

    // Everything on which the current measurement depends.
    private Inputs measuredInputs;

    // The text comes from one of these three: a fixed text, a format with values, or a format with numbers.
    private string text = "";
    private (string? Key, object?[] Values, int Version) format;
    private Numbers numbers;

    /// <summary>The text, in the current language if it comes from a text key.</summary>
    public string Text
    {
        get
        {
            if (numbers.Key != null)
                return Localization.Format(numbers.Key, numbers.First, numbers.Second, numbers.Third);

            // The language has changed.
            if (format.Key != null && format.Version != Localization.Version)
                SetFormat(format.Key, format.Values);

            return text;
        }
        set
        {
            text = value ?? "";
            format = default;
            numbers = default;
        }
    }

    public bool IsEmpty => numbers.Key == null && Text.Length == 0;

    public float FontSize { get; set; } = 18;

    public FontFace Face { get; set; } = new(Weight: 600, Condensed: false);

    /// <summary>Additional space between lines.</summary>
    public float LineSpacing { get; set; }

    /// <summary>The place of the text inside the label: (0, 0) is bottom left, (1, 1) is top right.</summary>
    public Vector2 Align { get; set; } = new(0.5f);

    /// <summary>What happens if the text is longer than the label.</summary>
    public TextOverflow Overflow { get; set; }

    /// <summary>The width of the outline, or 0 for none.</summary>
    public float Outline { get; set; }

    /// <summary>The distance of the shadow, or 0 for none.</summary>
    public float Shadow { get; set; }

    /// <summary>The colour of outline and shadow.</summary>
    public Colour EffectColour { get; set; } = Theme.Colours["ink"];

    /// <summary>
    /// Lets the letters fade out near the edges of the panel that clips them, over this width. Used for text that moves
    /// through a panel. 0 for hard edges.
    /// </summary>
    public float SoftEnds { get; set; }

    /// <summary>False to show tags as ordinary text. Use this for texts that players have typed.</summary>
    public bool ReadsTags { get; set; } = true;

    public override Vector2 Size =>
        Overflow switch
        {
            TextOverflow.Free => TextSize,
            TextOverflow.Wrap => GivenSize with { Y = TextSize.Y },
            _ => GivenSize,
        };

    /// <summary>The size of the text as it is drawn.</summary>
    public Vector2 TextSize => new(MathF.Ceiling(Block.Width), Block.Lines.Length * LineStep - LineSpacing);

    /// <summary>The whole text without tags.</summary>
    public string PlainText => ReadsTags ? ColourTags.Strip(Text) : Text;

    /// <summary>The text, broken into lines and measured.</summary>
    public TextBlock Block
    {
        get
        {
            // PERF: reading the text would create a string for numbers, so they are compared themselves. They also
            // depend on the language, while a changed language changes other texts anyway.
            bool hasNumbers = numbers.Key != null;
            var availableSize = Overflow == TextOverflow.Free ? Vector2.Zero : GivenSize;
            var inputs = new Inputs(
                hasNumbers ? "" : Text,
                numbers,
                hasNumbers ? Localization.Version : 0,
                FontSize,
                Face,
                LineSpacing,
                Overflow,
                ReadsTags,
                availableSize,
                Ui.Current.Metrics,
                Device.Current.KeyboardLayout,
                Input.IsUsingGamepad,
                Input.IsUsingTouch
            );
            if (inputs != measuredInputs)
            {
                measuredInputs = inputs;
                Measure(inputs);
            }

            return block;
        }
    }

    internal float LineStep => MathF.Round(FontSize * LineShare) + LineSpacing;

    /// <summary>
    /// The text in the form in which it was set. Code that shows another text for a while can restore it with this.
    /// </summary>
    internal (string, (string?, object?[], int), Numbers) Wording
    {
        get => (text, format, numbers);
        set => (text, format, numbers) = value;
    }

    /// <summary>
    /// Shows the text of a text key, in which the values replace the placeholders. The text changes with the language.
    /// </summary>
    public void SetFormat(string key, params object?[] values)
    {
        text = Localization.Format(key, values);
        format = (key, values, Localization.Version);
        numbers = default;
    }

    /// <summary>
    /// Shows the text of a text key with up to three numbers. Use this for numbers that change in every frame, because
    /// it creates no string unless <see cref="Text"/> is read.
    /// </summary>
    public void SetNumbers(string key, double first, double second = 0, double third = 0) =>
        numbers = new Numbers(key, first, second, third);

    /// <summary>Takes font, colour, outline and shadow from a text style of the theme.</summary>
    public void Apply(TextStyle style)
    {
        FontSize = style.Size;
        Face = style.Face;
        Colour = style.Colour;
        Outline = style.Outline;
        Shadow = style.Shadow;
    }

    /// <summary>
    /// Returns where the baseline of a line begins, in the space of the object. The line is placed so that capital
    /// letters are in its middle.
    /// </summary>
    public Vector2 BaselineStart(int line)
    {
        var bounds = Bounds;
        float textTop = bounds.Max.Y - (bounds.Height - TextSize.Y) * (1 - Align.Y);
        float lineHeight = LineStep - LineSpacing;
        float lineMiddle = textTop - line * LineStep - lineHeight / 2;
        float capitalHeight = FontSize * CapitalShare;
        float x = bounds.X + (bounds.Width - block.Lines[line].Width) * Align.X;
        return new Vector2(x, lineMiddle - capitalHeight / 2);
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        block.MakeRoom(InitialLength);
    }

    /// <summary>
    /// Breaks the text into lines. If it must fit into the label, uses narrower letters or cuts it off.
    /// </summary>
    private void Measure(in Inputs inputs)
    {
        ReadText();
        float width = inputs.Overflow == TextOverflow.Free ? float.MaxValue : inputs.AvailableSize.X;
        block.Break(inputs.Metrics, Face, FontSize, width);
        if (inputs.Overflow != TextOverflow.Fit)
            return;

        // There is no additional space after the last line. The tolerance of 1 is for rounding errors.
        const float tolerance = 1;
        int maxLines = Math.Max(1, (int)((inputs.AvailableSize.Y + LineSpacing + tolerance) / LineStep));
        if (block.Lines.Length <= maxLines)
            return;

        block.Break(inputs.Metrics, Face with { Condensed = true }, FontSize, width);
        if (block.Lines.Length > maxLines)
            block.Cut(inputs.Metrics, FontSize, width, maxLines);
    }

    /// <summary>
    /// Gives the text to the block. A text with numbers is written without creating a string, if it is short.
    /// </summary>
    private void ReadText()
    {
        if (numbers.Key != null)
        {
            Span<char> buffer = stackalloc char[MaxLengthWithNumbers];
            int length = Localization.Write(buffer, numbers.Key, numbers.First, numbers.Second, numbers.Third);
            bool fits = length >= 0;
            if (fits)
            {
                block.Read(buffer[..length], ReadsTags);
                return;
            }
        }

        block.Read(Text, ReadsTags);
    }

    /// <summary>
    /// A text key and the numbers that replace its placeholders. Without a key, there are no numbers.
    /// </summary>
    internal readonly record struct Numbers(string? Key, double First, double Second, double Third);

    /// <summary>
    /// Everything on which the measurement of the text depends. It is repeated when one of these values changes.
    /// </summary>
    private readonly record struct Inputs(
        string Text,
        Numbers Numbers,
        int TextVersion,
        float FontSize,
        FontFace Face,
        float LineSpacing,
        TextOverflow Overflow,
        bool ReadsTags,
        Vector2 AvailableSize,
        ITextMetrics Metrics,
        KeyboardLayout KeyboardLayout,
        bool IsUsingGamepad,
        bool IsUsingTouch
    );
}
