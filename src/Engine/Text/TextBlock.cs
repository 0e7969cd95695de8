using System.Runtime.InteropServices;

namespace Orvane.Engine;

/// <summary>A line of a <see cref="TextBlock"/>.</summary>
/// <param name="Start">Index of the first character in <see cref="TextBlock.Letters"/>.</param>
public readonly record struct TextLine(int Start, int Length, float Width);

/// <summary>
/// The text of a label, prepared for drawing: without tags, and broken into lines. A label uses the same block for all
/// its texts, so that changing them allocates nothing.
/// </summary>
public sealed class TextBlock
{
    private const char Ellipsis = '…';
    private const int MaxNestedColours = 16;

    /// <summary>
    /// A text that is too long ends after a whole word, if fewer than this many characters are lost by that.
    /// </summary>
    private const int MaxLettersLostToWholeWord = 12;

    /// <summary>A text only ends after a whole word if its last line keeps more characters than this.</summary>
    private const int MinLettersBeforeEllipsis = 12;

    /// <summary>Added to the width of a line. Otherwise rounding errors could break a line that just fits.</summary>
    private const float WidthTolerance = 0.01f;

    private readonly List<char> letters = [];
    private readonly List<Colour?> colours = [];
    private readonly List<float> letterWidths = [];
    private readonly List<TextLine> lines = [];

    public ReadOnlySpan<char> Letters => CollectionsMarshal.AsSpan(letters);

    /// <summary>The colour of each letter, or null for the colour of the label.</summary>
    public ReadOnlySpan<Colour?> Colours => CollectionsMarshal.AsSpan(colours);

    public ReadOnlySpan<TextLine> Lines => CollectionsMarshal.AsSpan(lines);

    public FontFace Face { get; private set; }

    /// <summary>Width of the longest line.</summary>
    public float Width { get; private set; }

    /// <summary>True if the text was too long, and its end was replaced by an ellipsis.</summary>
    public bool IsCut { get; private set; }

    /// <summary>
    /// Reserves memory for a text of this length, so that nothing is allocated when it is first shown.
    /// </summary>
    public void MakeRoom(int letterCount)
    {
        letters.EnsureCapacity(letterCount);
        colours.EnsureCapacity(letterCount);
        letterWidths.EnsureCapacity(letterCount);
        lines.EnsureCapacity(1);
    }

    /// <summary>Sets the text. Call <see cref="Break"/> afterwards.</summary>
    /// <param name="withTags">False to show tags of colours and keys as they are, for texts that players have
    /// typed.</param>
    public void Read(ReadOnlySpan<char> text, bool withTags)
    {
        letters.Clear();
        colours.Clear();
        IsCut = false;
        Span<Colour> openColours = stackalloc Colour[MaxNestedColours];
        int openCount = 0;
        int position = 0;
        while (position < text.Length)
        {
            var rest = text[position..];
            Colour? currentColour = openCount > 0 ? openColours[openCount - 1] : null;
            bool canBeTag = withTags && rest[0] == '[';

            Colour? newColour = null;
            int colourTagLength = canBeTag ? ColourTags.Read(rest, out newColour) : 0;
            if (colourTagLength > 0)
            {
                openCount = UpdateOpenColours(openColours, openCount, newColour);
                position += colourTagLength;
                continue;
            }

            string shownKey = "";
            int keyTagLength = canBeTag ? KeyPrompts.Read(rest, out shownKey) : 0;
            if (keyTagLength > 0)
            {
                foreach (char letter in shownKey)
                    AddLetter(letter, currentColour);
                position += keyTagLength;
                continue;
            }

            if (rest[0] != '\r')
                AddLetter(ColourTags.Unescape(rest[0]), currentColour);
            position++;
        }
    }

    /// <summary>
    /// Measures the text and breaks it into lines. Lines end at spaces, or within a word that is longer than a whole
    /// line.
    /// </summary>
    public void Break(ITextMetrics metrics, FontFace face, float fontSize, float maxWidth)
    {
        Face = face;
        CollectionsMarshal.SetCount(letterWidths, letters.Count);
        metrics.Measure(Letters, face, CollectionsMarshal.AsSpan(letterWidths));
        foreach (ref float width in CollectionsMarshal.AsSpan(letterWidths))
            width *= fontSize;

        // A text that is empty or ends with a line break has an empty line at its end.
        lines.Clear();
        Width = 0f;
        int start = 0;
        while (start <= letters.Count)
        {
            int end = FindEndOfLine(start, maxWidth, out int nextStart);
            AddLine(start, end);
            start = nextStart;
        }
    }

    /// <summary>
    /// Shortens a text that has too many lines. The last line that is left ends with an ellipsis, if possible after a
    /// whole word.
    /// </summary>
    public void Cut(ITextMetrics metrics, float fontSize, float maxWidth, int lineCount)
    {
        Span<float> ellipsisWidth = stackalloc float[1];
        metrics.Measure([Ellipsis], Face, ellipsisWidth);
        ellipsisWidth[0] *= fontSize;

        // Finds how many letters fit into the last line together with the ellipsis.
        float widthLeft = maxWidth - ellipsisWidth[0];
        int start = lines[lineCount - 1].Start;
        int end = start;
        while (end < letters.Count - 1 && letters[end] != '\n' && letterWidths[end] <= widthLeft)
        {
            widthLeft -= letterWidths[end];
            end++;
        }

        int lastSpace = letters.LastIndexOf(' ', end);
        bool losesFewLetters = end - lastSpace < MaxLettersLostToWholeWord;
        bool isEnoughLeft = lastSpace - start > MinLettersBeforeEllipsis;
        if (losesFewLetters && isEnoughLeft)
            end = lastSpace;

        letters[end] = Ellipsis;
        letterWidths[end] = ellipsisWidth[0];
        CollectionsMarshal.SetCount(letters, end + 1);
        CollectionsMarshal.SetCount(lines, lineCount - 1);
        AddLine(start, end + 1);
        IsCut = true;
    }

    /// <summary>
    /// Returns the width of the letters from <paramref name="start"/> up to, but not including, the
    /// end.
    /// </summary>
    public float WidthOf(int start, int end)
    {
        float width = 0f;
        for (int i = start; i < Math.Min(end, letterWidths.Count); i++)
            width += letterWidths[i];
        return width;
    }

    /// <summary>Adds the colour of a tag to the open ones, or removes the last one if the tag has no colour.</summary>
    /// <returns>The new number of open colours.</returns>
    private static int UpdateOpenColours(Span<Colour> openColours, int openCount, Colour? newColour)
    {
        if (newColour == null)
            return Math.Max(openCount - 1, 0);

        // If too many colours are open, the new one replaces the last.
        int newCount = Math.Min(openCount + 1, openColours.Length);
        openColours[newCount - 1] = ColourTags.MakeReadable(newColour.Value);
        return newCount;
    }

    private void AddLetter(char letter, Colour? colour)
    {
        letters.Add(letter);
        colours.Add(colour);
    }

    /// <summary>Returns the index behind the last letter of a line.</summary>
    /// <param name="nextStart">Start of the next line. Larger than the length of the text if there is none.</param>
    private int FindEndOfLine(int start, float maxWidth, out int nextStart)
    {
        float width = 0f;
        int lastSpace = -1;
        for (int i = start; i < letters.Count; i++)
        {
            if (letters[i] == '\n')
            {
                nextStart = i + 1;
                return i;
            }

            // A number such as "×3" stays on the same line as the word before it.
            bool isSpace = letters[i] == ' ';
            bool isBeforeCount = i + 1 < letters.Count && letters[i + 1] == '×';
            if (isSpace && !isBeforeCount)
                lastSpace = i;

            // Spaces at the end of a line may be outside. So may accents, which have no width of their own.
            width += letterWidths[i];
            bool isTooWide = width > maxWidth + WidthTolerance;
            bool canBreakBefore = i > start && letterWidths[i] > 0f && !isSpace;
            if (isTooWide && canBreakBefore)
            {
                bool hasSpace = lastSpace > start;
                nextStart = hasSpace ? lastSpace + 1 : i;
                return hasSpace ? lastSpace : i;
            }
        }

        nextStart = letters.Count + 1;
        return letters.Count;
    }

    private void AddLine(int start, int end)
    {
        float width = WidthOf(start, end);
        lines.Add(new TextLine(start, end - start, width));
        Width = MathF.Max(Width, width);
    }
}
