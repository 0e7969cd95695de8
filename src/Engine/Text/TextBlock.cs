using System.Runtime.InteropServices;

namespace Orvane.Engine;

/// <summary>A stretch of <see cref="TextBlock.Letters"/> that is drawn as one line.</summary>
public readonly record struct TextLine(int Start, int Length, float Width);

/// <summary>
/// A label's text without its tags, measured and broken into lines. Its buffers are reused from text to text.
/// </summary>
public sealed class TextBlock
{
    private const char Ellipsis = '…';
    private const int DeepestTags = 16;
    private const int LettersOfAWord = 12;

    /// <summary>Keeps rounding from breaking a line that fits exactly.</summary>
    private const float Slack = 0.01f;

    private readonly List<char> letters = [];
    private readonly List<Colour?> colours = [];
    private readonly List<float> advances = [];
    private readonly List<TextLine> lines = [];

    public ReadOnlySpan<char> Letters => CollectionsMarshal.AsSpan(letters);

    /// <summary>For each letter the colour of its tag, or none for the label's own.</summary>
    public ReadOnlySpan<Colour?> Colours => CollectionsMarshal.AsSpan(colours);

    public ReadOnlySpan<TextLine> Lines => CollectionsMarshal.AsSpan(lines);

    public FontFace Face { get; private set; }

    /// <summary>The width of the longest line.</summary>
    public float Width { get; private set; }

    /// <summary>Whether the end of the text gave way to an ellipsis.</summary>
    public bool IsCut { get; private set; }

    /// <summary>So that a label which was made ahead makes no garbage when it is first written on.</summary>
    public void MakeRoom(int letterCount)
    {
        letters.EnsureCapacity(letterCount);
        colours.EnsureCapacity(letterCount);
        advances.EnsureCapacity(letterCount);
        lines.EnsureCapacity(1);
    }

    public void Read(ReadOnlySpan<char> text, bool withTags)
    {
        letters.Clear();
        colours.Clear();
        IsCut = false;
        Span<Colour> open = stackalloc Colour[DeepestTags];
        int depth = 0;
        for (int i = 0; i < text.Length; i++)
        {
            if (withTags && text[i] == '[' && ColourTags.Read(text[i..], out var colour) is > 0 and int length)
            {
                depth = Math.Clamp(colour is null ? depth - 1 : depth + 1, 0, DeepestTags);
                if (colour is { } opened)
                    open[depth - 1] = ColourTags.MakeReadable(opened);
                i += length - 1;
            }
            else if (withTags && text[i] == '[' && KeyPrompts.Read(text[i..], out string key) is > 0 and int name)
            {
                foreach (char letter in key)
                {
                    letters.Add(letter);
                    colours.Add(depth > 0 ? open[depth - 1] : null);
                }

                i += name - 1;
            }
            else if (text[i] != '\r')
            {
                letters.Add(ColourTags.Unquoted(text[i]));
                colours.Add(depth > 0 ? open[depth - 1] : null);
            }
        }
    }

    /// <summary>Measures the letters and breaks them at blanks, or inside a word that is wider than a line.</summary>
    public void Break(ITextMetrics metrics, FontFace face, float fontSize, float maxWidth)
    {
        Face = face;
        CollectionsMarshal.SetCount(advances, letters.Count);
        metrics.Measure(Letters, face, CollectionsMarshal.AsSpan(advances));
        foreach (ref float advance in CollectionsMarshal.AsSpan(advances))
            advance *= fontSize;
        lines.Clear();
        Width = 0f;
        for (int start = 0; start <= letters.Count; )
        {
            int end = EndOfLine(start, maxWidth, out int next);
            AddLine(start, end);
            start = next;
        }
    }

    /// <summary>
    /// Keeps the first lines only and ends the last of them with an ellipsis, after a whole word if one ends near.
    /// </summary>
    public void Cut(ITextMetrics metrics, float fontSize, float maxWidth, int lineCount)
    {
        Span<float> ellipsis = stackalloc float[1];
        metrics.Measure([Ellipsis], Face, ellipsis);
        float room = maxWidth - ellipsis[0] * fontSize;
        int start = lines[lineCount - 1].Start;
        int end = start;
        while (end < letters.Count - 1 && letters[end] != '\n' && advances[end] <= room)
            room -= advances[end++];
        int word = CollectionsMarshal.AsSpan(letters)[start..(end + 1)].LastIndexOf(' ');
        if (end - start - word < LettersOfAWord && word > LettersOfAWord)
            end = start + word;
        letters[end] = Ellipsis;
        advances[end] = ellipsis[0] * fontSize;
        CollectionsMarshal.SetCount(letters, end + 1);
        CollectionsMarshal.SetCount(lines, lineCount - 1);
        AddLine(start, end + 1);
        IsCut = true;
    }

    /// <summary>The width of the letters from <paramref name="start"/> up to <paramref name="end"/>.</summary>
    public float WidthOf(int start, int end)
    {
        float width = 0f;
        for (int i = start; i < Math.Min(end, advances.Count); i++)
            width += advances[i];
        return width;
    }

    private int EndOfLine(int start, float maxWidth, out int next)
    {
        float width = 0f;
        int lastBlank = -1;
        for (int i = start; i < letters.Count; i++)
        {
            if (letters[i] == '\n')
            {
                next = i + 1;
                return i;
            }

            // A count stays with what it counts.
            lastBlank = letters[i] == ' ' && (i + 1 == letters.Count || letters[i + 1] != '×') ? i : lastBlank;
            width += advances[i];
            if (width > maxWidth + Slack && i > start && advances[i] > 0f && letters[i] != ' ')
            {
                next = lastBlank > start ? lastBlank + 1 : i;
                return lastBlank > start ? lastBlank : i;
            }
        }

        next = letters.Count + 1;
        return letters.Count;
    }

    private void AddLine(int start, int end)
    {
        float width = WidthOf(start, end);
        lines.Add(new TextLine(start, end - start, width));
        Width = MathF.Max(Width, width);
    }
}
