using System.Globalization;

namespace Orvane.Engine;

/// <summary>
/// A field in which the player types a text. The keys arrive through <see cref="UiKeyboard"/>, which calls Insert and
/// Edit.
/// </summary>
public sealed class TextField : Component, ITouchListener, ILayoutListener
{
    // Duration of a blink of the caret. It is visible in the first half.
    private const float BlinkSeconds = 1.06f;
    private const float CaretWidth = 2;
    private const float DoubleClickSeconds = 0.4f;
    private const float SelectionAlpha = 0.35f;
    private static readonly Vector2 SpaceAroundCaret = new(4, 12);
    private static readonly char[] LineBreaksAndTabs = ['\n', '\r', '\t', '\v', '\f', '\u0085', '\u2028', '\u2029'];

    private string text = "";
    private string suggestedText = "";

    // The number of characters before the caret.
    private int caretIndex;

    // Where the player began to select text. Equal to caretIndex if nothing is selected.
    private int selectionStart;
    private float pressedAt = float.MinValue;
    private float blinkStart;

    // How far the text is scrolled inside the field.
    private Vector2 scrollOffset;

    /// <summary>Run after each change of the text, by the player or by code.</summary>
    public List<Callback> Changed { get; } = [];

    /// <summary>Run on Enter. If this is empty, Enter clicks the default button.</summary>
    public List<Callback> Submitted { get; } = [];

    public Label? Label { get; set; }

    /// <summary>Shown while the text is empty.</summary>
    public Label? Hint { get; set; }

    /// <summary>The background.</summary>
    public Sprite? Plate { get; set; }

    /// <summary>Shows the caret, or the first line of the selection. It is a child of the label.</summary>
    public Sprite? Caret { get; set; }

    /// <summary>Marks the selected lines between the first and the last one.</summary>
    public Sprite? MiddleMark { get; set; }

    /// <summary>Marks the last selected line, if more than one is selected.</summary>
    public Sprite? LastMark { get; set; }

    /// <summary>
    /// True if the text can have several lines. Enter then begins a new line, and Ctrl+Enter submits the text.
    /// </summary>
    public bool Multiline { get; set; }

    /// <summary>The greatest number of characters, or 0 for no limit.</summary>
    public int MaxLength { get; set; }

    /// <summary>
    /// True if the player can type as soon as the field is shown. A click beside the field does not end that.
    /// </summary>
    public bool AutoFocus { get; set; }

    /// <summary>True while the player types in this field.</summary>
    public bool HasFocus => Ui.Current.Keyboard.Typing.Field.OrNull() == this;

    public string Text
    {
        get => text;
        set => Change(value ?? "", value?.Length ?? 0);
    }

    /// <summary>True if the field still has the text that was suggested to the player.</summary>
    public bool IsSuggested => text != "" && text == suggestedText;

    /// <summary>The rectangle of the caret in the interface. The system shows its input window there.</summary>
    public Rect CaretBounds => Caret.OrNull()?.ScreenBounds ?? default;

    /// <summary>
    /// The first selected character and the first one after the selection. Both are equal if nothing is selected.
    /// </summary>
    private (int Start, int End) Selection =>
        (Math.Min(selectionStart, caretIndex), Math.Max(selectionStart, caretIndex));

    /// <summary>Lets the player type in this field. A suggested text is selected, so that typing replaces it.</summary>
    public void Focus()
    {
        Ui.Current.Keyboard.Typing.Field = this;
        MoveCaret(text.Length);
        if (IsSuggested)
            selectionStart = 0;
    }

    /// <summary>
    /// Suggests a text that the player can change. If the player types something else, that replaces the whole text.
    /// </summary>
    public void Suggest(string suggestion)
    {
        suggestedText = suggestion;
        Text = suggestion;
        selectionStart = 0;
    }

    /// <summary>Ends typing in this field.</summary>
    public void Blur()
    {
        if (HasFocus)
            Ui.Current.Keyboard.Typing.Field = null;
    }

    /// <summary>
    /// Lets the player type in this field, and moves the caret to the pointer. A double click selects a word.
    /// </summary>
    public void OnPress(bool pressed)
    {
        if (!pressed)
            return;

        Ui.Current.Keyboard.Typing.Field = this;
        int index = IndexAtPointer();
        bool isDoubleClick = index == caretIndex && Time.UnscaledNow - pressedAt < DoubleClickSeconds;
        if (isDoubleClick)
            SelectWord(index);
        else
            MoveCaret(index, selects: Input.IsDown(Key.Shift));

        pressedAt = Time.UnscaledNow;
    }

    public void OnDrag(Vector2 delta) => MoveCaret(IndexAtPointer(), selects: true);

    /// <summary>
    /// Returns whether an arrow key cannot move the caret any further. It then moves the focus to another control.
    /// </summary>
    internal bool IsAtEdge(Key key) =>
        key switch
        {
            Key.Up => LineOf(caretIndex) == 0,
            Key.Down => LineOf(caretIndex) == LineOf(text.Length),
            Key.Left => caretIndex == 0,
            _ => caretIndex == text.Length,
        };

    /// <summary>Replaces the selection with typed or pasted text. Cuts the text off if the field is full.</summary>
    internal void Insert(string typed)
    {
        var (start, end) = Selection;
        string textAfter = text[end..];
        string allowed = string.Concat(typed.Where(IsAllowed));

        // An accent can be typed after its letter, so both are combined with the text before them.
        string textBefore = UnicodeNormalization.Compose(text[..start] + allowed);
        if (MaxLength > 0 && textBefore.Length + textAfter.Length > MaxLength)
        {
            // Only new text is cut off, even if code has set a text that was already too long.
            int minLength = Math.Min(start, textBefore.Length);
            int length = Math.Clamp(MaxLength - textAfter.Length, minLength, textBefore.Length);

            // Some characters, such as emoji, consist of two parts that must not be separated.
            bool endsWithinCharacter = length > 0 && char.IsHighSurrogate(textBefore[length - 1]);
            textBefore = textBefore[..(endsWithinCharacter ? length - 1 : length)];
        }

        Change(textBefore + textAfter, textBefore.Length);
    }

    /// <summary>
    /// Shows a character that the player is still composing, such as a Korean syllable. It stays selected, so that the
    /// finished character replaces it.
    /// </summary>
    internal void Compose(string draft)
    {
        int start = Selection.Start;
        Insert(draft);
        selectionStart = Math.Min(start, caretIndex);
    }

    /// <summary>Handles a key that moves the caret, deletes text or uses the clipboard.</summary>
    internal void Edit(Key key, bool withControl, bool withShift)
    {
        var (start, end) = Selection;
        bool hasSelection = start < end;
        switch (key)
        {
            case Key.Backspace:
                Erase(hasSelection ? start : Before(start), end);
                break;
            case Key.Delete:
                Erase(start, hasSelection ? end : After(end));
                break;
            case Key.Left:
                MoveCaret(hasSelection && !withShift ? start : Before(caretIndex), withShift);
                break;
            case Key.Right:
                MoveCaret(hasSelection && !withShift ? end : After(caretIndex), withShift);
                break;
            case Key.Home:
                MoveCaret(withControl ? 0 : IndexAt(LineOf(caretIndex), 0), withShift);
                break;
            case Key.End:
                MoveCaret(withControl ? text.Length : IndexAt(LineOf(caretIndex), float.MaxValue), withShift);
                break;
            case Key.Up when Multiline:
                MoveCaret(IndexAt(LineOf(caretIndex) - 1, XOf(caretIndex)), withShift);
                break;
            case Key.Down when Multiline:
                MoveCaret(IndexAt(LineOf(caretIndex) + 1, XOf(caretIndex)), withShift);
                break;
            case Key.Enter when Multiline:
                Insert("\n");
                break;
            case Key.A when withControl:
                selectionStart = 0;
                caretIndex = text.Length;
                break;
            case Key.V when withControl:
                Insert(AdaptLineBreaks(Device.Current.Clipboard.Text));
                break;
            case Key.C or Key.X when withControl && hasSelection:
                Device.Current.Clipboard.Text = text[start..end];
                if (key == Key.X)
                    Erase(start, end);
                break;
        }
    }

    /// <summary>Updates background, hint, caret and selection in each frame.</summary>
    void ILayoutListener.Arrange()
    {
        bool hasFocus = HasFocus;
        Plate.OrNull()?.SpriteName = hasFocus ? "field_focus" : "field";
        Hint.OrNull()?.Enabled = text == "";
        if (!Label.Exists() || !Caret.Exists())
            return;

        var (start, end) = Selection;
        int firstLine = LineOf(start);
        int lastLine = LineOf(end);
        int followingLines = lastLine - firstLine;

        // The first line is selected up to its end if the selection goes on in the next line.
        bool isCaretVisible = (Time.UnscaledNow - blinkStart) % BlinkSeconds < BlinkSeconds / 2;
        float firstLineEnd = followingLines > 0 ? Label.Width : XOf(end);
        bool isFirstMarkVisible = hasFocus && (start < end || isCaretVisible);
        PlaceMark(Caret, isFirstMarkVisible, firstLine, lineCount: 1, XOf(start), firstLineEnd);
        PlaceMark(MiddleMark, hasFocus, firstLine + 1, lineCount: followingLines - 1, left: 0, Label.Width);
        int lastLineCount = Math.Min(1, followingLines);
        PlaceMark(LastMark, hasFocus && XOf(end) > 0, lastLine, lastLineCount, left: 0, XOf(end));

        var caretPosition = new Vector2(XOf(caretIndex), LineOf(caretIndex) * Label.LineStep);
        ScrollTo(Label, hasFocus ? caretPosition : default);
    }

    protected override void OnShown()
    {
        base.OnShown();
        Label.OrNull()?.Text = text;
        if (AutoFocus)
            Focus();
    }

    /// <summary>Places a sprite over a part of the text.</summary>
    /// <param name="mark">The sprite. Can be null in a field with one line.</param>
    /// <param name="isVisible">False to hide the sprite.</param>
    /// <param name="line">The first line that the sprite covers.</param>
    /// <param name="lineCount">Number of lines. If there are none, the sprite is hidden.</param>
    /// <param name="left">Distance from the left edge of the text to the left edge of the sprite.</param>
    /// <param name="right">Distance from the left edge of the text to the right edge of the sprite.</param>
    private void PlaceMark(Sprite? mark, bool isVisible, int line, int lineCount, float left, float right)
    {
        if (!mark.Exists() || !Label.Exists())
            return;

        bool hasSelection = selectionStart != caretIndex;
        mark.Enabled = isVisible && lineCount > 0;
        mark.Alpha = hasSelection ? SelectionAlpha : 1;
        mark.Size = new Vector2(MathF.Max(CaretWidth, right - left), Math.Max(0, lineCount) * Label.LineStep);
        mark.Owner.LocalPosition = new Vector3(Label.Bounds.X + left, Label.Bounds.Max.Y - line * Label.LineStep, 0);
    }

    /// <summary>Scrolls the text just far enough to show the caret.</summary>
    /// <param name="caretTop">The upper end of the caret, measured to the right and downwards from the start of the
    /// text.</param>
    private void ScrollTo(Label label, Vector2 caretTop)
    {
        var panelSize = label.Owner.Parent.OrNull()?.Get<Panel>().OrNull()?.Size ?? new Vector2(float.MaxValue);
        var visibleSize = panelSize - SpaceAroundCaret;

        // The caret must be neither before the visible part nor behind it.
        var caretBottom = caretTop + new Vector2(0, label.LineStep);
        var offset = Vector2.Max(Vector2.Min(scrollOffset, caretTop), caretBottom - visibleSize);

        // Shows no empty space after the end of the text.
        offset = Vector2.Max(Vector2.Zero, Vector2.Min(offset, label.Size - visibleSize));
        offset *= Multiline ? Vector2.UnitY : Vector2.UnitX;

        label.Owner.LocalPosition += new Vector3(scrollOffset.X - offset.X, offset.Y - scrollOffset.Y, 0);
        scrollOffset = offset;
    }

    private bool IsAllowed(char character) => !char.IsControl(character) || Multiline && character == '\n';

    private void Change(string newText, int newCaretIndex)
    {
        MoveCaret(newCaretIndex);
        if (newText == text)
            return;

        text = newText;
        Label.OrNull()?.Text = text;
        Changed.Run();
    }

    /// <summary>
    /// Replaces tabs in pasted text with spaces, and in a field with one line also line breaks. Otherwise the words
    /// before and after them would become one.
    /// </summary>
    private string AdaptLineBreaks(string pasted)
    {
        if (Multiline)
            return pasted.Replace('\t', ' ');

        if (!pasted.AsSpan().ContainsAny(LineBreaksAndTabs))
            return pasted;

        var parts = pasted.Split(
            LineBreaksAndTabs,
            StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries
        );
        return string.Join(' ', parts);
    }

    private void Erase(int start, int end) => Change(text[..start] + text[end..], start);

    /// <summary>Moves the caret, and makes it visible at once.</summary>
    /// <param name="index">The number of characters before the caret.</param>
    /// <param name="selects">True to select the text between the old and the new place.</param>
    private void MoveCaret(int index, bool selects = false)
    {
        caretIndex = index;
        if (!selects)
            selectionStart = index;

        blinkStart = Time.UnscaledNow;
    }

    private void SelectWord(int index)
    {
        selectionStart = text.AsSpan(0, index).LastIndexOf(' ') + 1;
        int nextSpace = text.IndexOf(' ', index);
        caretIndex = nextSpace >= 0 ? nextSpace : text.Length;
    }

    /// <summary>Returns the index in the text that is nearest to the pointer.</summary>
    private int IndexAtPointer()
    {
        if (!Label.Exists())
            return text.Length;

        var point = Label.Owner.ToLocal(new Vector3(Input.PointerPosition, 0));
        int line = Multiline ? (int)MathF.Floor((Label.Bounds.Max.Y - point.Y) / Label.LineStep) : 0;
        return IndexAt(line, point.X - Label.Bounds.X);
    }

    /// <summary>
    /// Returns the index between two characters of a line that is nearest to <paramref name="x"/>. Returns the start of
    /// the text for a line before the first one, and the end for a line after the last one.
    /// </summary>
    private int IndexAt(int line, float x)
    {
        if (line < 0)
            return 0;

        if (!Label.Exists() || line >= Label.Block.Lines.Length)
            return text.Length;

        var (start, length, _) = Label.Block.Lines[line];
        int end = Math.Min(text.Length, start + length);
        int index = start;
        while (index < end)
        {
            int next = After(index);
            float middleOfCharacter = (Label.Block.WidthOf(start, index) + Label.Block.WidthOf(start, next)) / 2;
            if (middleOfCharacter >= x)
                break;

            index = next;
        }

        return index;
    }

    /// <summary>Returns the number of the line that contains an index of the text.</summary>
    private int LineOf(int index)
    {
        if (!Label.Exists())
            return 0;

        int line = 0;
        while (line + 1 < Label.Block.Lines.Length && Label.Block.Lines[line + 1].Start <= index)
            line++;

        return line;
    }

    /// <summary>Returns the distance from the start of the line to an index of the text.</summary>
    private float XOf(int index) =>
        Label.Exists() ? Label.Block.WidthOf(Label.Block.Lines[LineOf(index)].Start, index) : 0;

    /// <summary>Returns the index after the next character. A character can consist of several code units.</summary>
    private int After(int index) => index + StringInfo.GetNextTextElementLength(text, index);

    /// <summary>Returns the index before the previous character.</summary>
    private int Before(int index)
    {
        int start = 0;
        while (After(start) < index)
            start = After(start);

        return start;
    }
}
