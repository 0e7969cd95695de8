namespace Orvane.Engine;

public enum TextOverflow
{
    /// <summary>Width and height follow the text.</summary>
    Free,

    /// <summary>The width stays, lines break, the height follows.</summary>
    Wrap,

    /// <summary>
    /// The size stays. Text that does not fit is condensed, then broken into the lines there is room for, then cut.
    /// </summary>
    Fit,
}

/// <summary>Shows a text, which may hold colour tags. Its measures are right as soon as the text is set.</summary>
public sealed class Label : Widget
{
    private const float LineShare = 1.3f;

    /// <summary>The height of a capital by the size of the letters.</summary>
    public const float CapitalShare = 0.714f;

    private const int LongestWithNumbers = 128;
    private const int LettersOfAWord = 12;

    private readonly TextBlock block = new();
    private Inputs measured;
    private string text = "";
    private (string? Key, object?[] Values, int Version) format;
    private Numbers numbers;

    public string Text
    {
        get
        {
            if (numbers.Key != null)
                return Localization.Format(numbers.Key, numbers.First, numbers.Second, numbers.Third);
            if (format.Key != null && format.Version != Localization.Version)
                SetFormat(format.Key, format.Values);
            return text;
        }
        set => (text, format, numbers) = (value ?? "", default, default);
    }

    public bool IsEmpty => numbers.Key == null && Text.Length == 0;

    public float FontSize { get; set; } = 18;

    public FontFace Face { get; set; } = new(600, false);

    /// <summary>Added between lines.</summary>
    public float LineSpacing { get; set; }

    /// <summary>Where the text stands in the rectangle, counted like the pivot.</summary>
    public Vector2 Align { get; set; } = new(0.5f);

    public TextOverflow Overflow { get; set; }

    /// <summary>The outline's width; 0 for none.</summary>
    public float Outline { get; set; }

    /// <summary>How far the shadow falls; 0 for none.</summary>
    public float Shadow { get; set; }

    public Colour EffectColour { get; set; } = Theme.Colours["ink"];

    /// <summary>
    /// For a line that runs through a panel: over this width its letters fade out where the panel cuts it.
    /// </summary>
    public float SoftEnds { get; set; }

    /// <summary>Off for what players type, so that brackets are shown as they are.</summary>
    public bool ReadsTags { get; set; } = true;

    public override Vector2 Size =>
        Overflow switch
        {
            TextOverflow.Free => TextSize,
            TextOverflow.Wrap => GivenSize with { Y = TextSize.Y },
            _ => GivenSize,
        };

    /// <summary>The room that the text takes as it is drawn.</summary>
    public Vector2 TextSize => new(MathF.Ceiling(Block.Width), Block.Lines.Length * LineStep - LineSpacing);

    /// <summary>The whole text without its tags.</summary>
    public string PlainText => ReadsTags ? ColourTags.Strip(Text) : Text;

    public TextBlock Block
    {
        get
        {
            var room = Overflow == TextOverflow.Free ? Vector2.Zero : GivenSize;
            var (words, version) = numbers.Key == null ? (Text, 0) : ("", Localization.Version);
            var inputs = new Inputs(
                words,
                numbers,
                version,
                FontSize,
                Face,
                LineSpacing,
                Overflow,
                ReadsTags,
                room,
                Ui.Current.Metrics,
                Device.Current.KeyboardLayout,
                Input.IsUsingGamepad,
                Input.IsUsingTouch
            );
            if (inputs != measured)
                Measure(measured = inputs);
            return block;
        }
    }

    internal float LineStep => MathF.Round(FontSize * LineShare) + LineSpacing;

    /// <summary>The text as it was given, for who borrows the label and puts it back.</summary>
    internal (string, (string?, object?[], int), Numbers) Wording
    {
        get => (text, format, numbers);
        set => (text, format, numbers) = value;
    }

    /// <summary>
    /// Shows the key's text as a format over the values, and follows the language until another text is set.
    /// </summary>
    public void SetFormat(string key, params object?[] values) =>
        (text, format, numbers) = (Localization.Format(key, values), (key, values, Localization.Version), default);

    /// <summary>
    /// The same for figures that change all the time: no string is made unless <see cref="Text"/> is read.
    /// </summary>
    public void SetNumbers(string key, double first, double second = 0, double third = 0) =>
        numbers = new Numbers(key, first, second, third);

    public void Apply(TextStyle style) =>
        (FontSize, Face, Colour, Outline, Shadow) = (style.Size, style.Face, style.Colour, style.Outline, style.Shadow);

    /// <summary>
    /// Where a line of <see cref="Block"/> begins, in the object's own space. Capitals stand in the middle of their
    /// line.
    /// </summary>
    public Vector2 BaselineStart(int line)
    {
        var bounds = Bounds;
        float top = bounds.Max.Y - (bounds.Height - TextSize.Y) * (1 - Align.Y);
        float middle = top - line * LineStep - (LineStep - LineSpacing) / 2;
        return new Vector2(
            bounds.X + (bounds.Width - block.Lines[line].Width) * Align.X,
            middle - FontSize * CapitalShare / 2
        );
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        block.MakeRoom(LettersOfAWord);
    }

    private void Measure(in Inputs inputs)
    {
        float width = inputs.Overflow == TextOverflow.Free ? float.MaxValue : inputs.Room.X;
        Span<char> room = stackalloc char[LongestWithNumbers];
        int length =
            numbers.Key == null
                ? -1
                : Localization.Write(room, numbers.Key, numbers.First, numbers.Second, numbers.Third);
        block.Read(length < 0 ? Text : room[..length], ReadsTags);
        block.Break(inputs.Metrics, Face, FontSize, width);
        int lines = Math.Max(1, (int)((inputs.Room.Y + LineSpacing + 1) / LineStep));
        if (inputs.Overflow != TextOverflow.Fit || block.Lines.Length <= lines)
            return;
        block.Break(inputs.Metrics, Face with { Condensed = true }, FontSize, width);
        if (block.Lines.Length > lines)
            block.Cut(inputs.Metrics, FontSize, width, lines);
    }

    internal readonly record struct Numbers(string? Key, double First, double Second, double Third);

    private readonly record struct Inputs(
        string Text,
        Numbers Numbers,
        int Version,
        float FontSize,
        FontFace Face,
        float LineSpacing,
        TextOverflow Overflow,
        bool Tags,
        Vector2 Room,
        ITextMetrics Metrics,
        KeyboardLayout Letters,
        bool ByPad,
        bool ByFinger
    );
}
