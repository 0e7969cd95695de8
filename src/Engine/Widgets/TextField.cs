using System.Globalization;

namespace Orvane.Engine;

/// <summary>
/// A text that the player types. Its label always holds exactly that text; the hint has a label of its own.
/// </summary>
public sealed class TextField : Component, ITouchListener, ILayoutListener
{
    private const float BlinkSeconds = 1.06f;
    private const float CaretWidth = 2;
    private const float DoubleClickSeconds = 0.4f;
    private static readonly Vector2 CaretRoom = new(4, 12);
    private static readonly char[] Breaks = ['\n', '\r', '\t', '\v', '\f', '\u0085', '\u2028', '\u2029'];

    private string text = "";
    private string suggested = "";
    private int caretIndex;
    private int selectionStart;
    private float pressedAt = float.MinValue;
    private float blinkStart;
    private Vector2 scrolled;

    /// <summary>Run after every change, whether the player or code made it.</summary>
    public List<Callback> Changed { get; } = [];

    /// <summary>Run on Enter. While it is empty, Enter takes the amber button instead.</summary>
    public List<Callback> Submitted { get; } = [];

    public Label? Label { get; set; }

    public Label? Hint { get; set; }

    public Sprite? Plate { get; set; }

    /// <summary>A child of the label. It also marks the selection.</summary>
    public Sprite? Caret { get; set; }

    /// <summary>They mark the lines of a selection that follow its first.</summary>
    public Sprite? MiddleMark { get; set; }

    public Sprite? LastMark { get; set; }

    /// <summary>The text wraps, and Enter begins a new line; Control and Enter do what Enter does otherwise.</summary>
    public bool Multiline { get; set; }

    /// <summary>The most characters that can be typed; 0 for any number.</summary>
    public int MaxLength { get; set; }

    /// <summary>Whether it takes the keyboard as soon as it is shown, and keeps it through a click beside it.</summary>
    public bool AutoFocus { get; set; }

    public bool HasFocus => Ui.Current.Keyboard.Typing.OrNull() == this;

    public string Text
    {
        get => text;
        set => Change(value ?? "", value?.Length ?? 0);
    }

    /// <summary>It holds what the player has found there, and not what he has written.</summary>
    public bool IsSuggested => text != "" && text == suggested;

    /// <summary>Where the player writes, on the interface.</summary>
    public Rect CaretBounds => Caret.OrNull()?.ScreenBounds ?? default;

    /// <summary>What lies between the caret and the place where selecting began.</summary>
    private (int Start, int End) Selection =>
        (Math.Min(selectionStart, caretIndex), Math.Max(selectionStart, caretIndex));

    public void Focus()
    {
        Ui.Current.Keyboard.Typing = this;
        MoveCaret(text.Length);
        selectionStart = IsSuggested ? 0 : selectionStart;
    }

    /// <summary>Offers a text to mend, which the next letter replaces as a whole.</summary>
    public void Suggest(string suggestion)
    {
        Text = suggested = suggestion;
        selectionStart = 0;
    }

    /// <summary>Gives the keys back to the screen.</summary>
    public void Blur()
    {
        if (HasFocus)
            Ui.Current.Keyboard.Typing = null;
    }

    public void OnPress(bool pressed)
    {
        if (!pressed)
            return;
        Ui.Current.Keyboard.Typing = this;
        int index = IndexAtPointer();
        if (index == caretIndex && Time.UnscaledNow - pressedAt < DoubleClickSeconds)
            SelectWord(index);
        else
            MoveCaret(index, Input.IsDown(Key.Shift));
        pressedAt = Time.UnscaledNow;
    }

    public void OnDrag(Vector2 delta) => MoveCaret(IndexAtPointer(), selects: true);

    /// <summary>Nothing of the text lies that way from the caret.</summary>
    internal bool IsAtEdge(Key key) =>
        key switch
        {
            Key.Up => LineOf(caretIndex) == 0,
            Key.Down => LineOf(caretIndex) == LineOf(text.Length),
            Key.Left => caretIndex == 0,
            _ => caretIndex == text.Length,
        };

    internal void Insert(string typed)
    {
        var (start, end) = Selection;
        string behind = text[end..];
        typed = string.Concat(typed.Where(letter => !char.IsControl(letter) || Multiline && letter == '\n'));

        // A mark may belong to the letter before it.
        string before = UnicodeNormalization.Compose(text[..start] + typed);
        if (MaxLength > 0 && before.Length + behind.Length > MaxLength)
        {
            // Never half of a pair of surrogates, and nothing that was there already.
            int room = Math.Clamp(MaxLength - behind.Length, Math.Min(start, before.Length), before.Length);
            before = before[..(room > 0 && char.IsHighSurrogate(before[room - 1]) ? room - 1 : room)];
        }

        Change(before + behind, before.Length);
    }

    /// <summary>
    /// Writes what is not finished yet, and leaves it selected, so that whatever comes next replaces it.
    /// </summary>
    internal void Compose(string draft)
    {
        int start = Selection.Start;
        Insert(draft);
        selectionStart = Math.Min(start, caretIndex);
    }

    internal void Edit(Key key, bool withControl, bool withShift)
    {
        var (start, end) = Selection;
        bool selected = start < end;
        switch (key)
        {
            case Key.Backspace:
                Erase(selected ? start : Before(start), end);
                break;
            case Key.Delete:
                Erase(start, selected ? end : After(end));
                break;
            case Key.Left:
                MoveCaret(selected && !withShift ? start : Before(caretIndex), withShift);
                break;
            case Key.Right:
                MoveCaret(selected && !withShift ? end : After(caretIndex), withShift);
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
                (selectionStart, caretIndex) = (0, text.Length);
                break;
            case Key.V when withControl:
                Insert(Fit(Device.Current.Clipboard.Text));
                break;
            case Key.C or Key.X when withControl && selected:
                Device.Current.Clipboard.Text = text[start..end];
                if (key == Key.X)
                    Erase(start, end);
                break;
        }
    }

    void ILayoutListener.Arrange()
    {
        bool focused = HasFocus;
        Plate.OrNull()?.SpriteName = focused ? "field_focus" : "field";
        Hint.OrNull()?.Enabled = text == "";
        if (!Label.Exists() || !Caret.Exists())
            return;
        var (start, end) = Selection;
        var (first, last) = (LineOf(start), LineOf(end));
        bool lit = focused && (start < end || (Time.UnscaledNow - blinkStart) % BlinkSeconds < BlinkSeconds / 2);
        Mark(Caret, lit, first, 1, XOf(start), last > first ? Label.Width : XOf(end));
        Mark(MiddleMark, focused, first + 1, last - first - 1, 0, Label.Width);
        Mark(LastMark, focused && XOf(end) > 0, last, Math.Min(1, last - first), 0, XOf(end));
        KeepInView(Label, focused ? new Vector2(XOf(caretIndex), LineOf(caretIndex) * Label.LineStep) : default);
    }

    protected override void OnShown()
    {
        base.OnShown();
        Label.OrNull()?.Text = text;
        if (AutoFocus)
            Focus();
    }

    private void Mark(Sprite? mark, bool shown, int line, int lines, float left, float right)
    {
        if (!mark.Exists() || !Label.Exists())
            return;
        (mark.Enabled, mark.Alpha) = (shown && lines > 0, selectionStart != caretIndex ? 0.35f : 1);
        mark.Size = new Vector2(MathF.Max(CaretWidth, right - left), Math.Max(0, lines) * Label.LineStep);
        mark.Owner.LocalPosition = new Vector3(Label.Bounds.X + left, Label.Bounds.Max.Y - line * Label.LineStep, 0);
    }

    /// <param name="caret">Its upper end, to the right of and below the label's top left corner.</param>
    private void KeepInView(Label label, Vector2 caret)
    {
        var room =
            (label.Owner.Parent.OrNull()?.Get<Panel>().OrNull()?.Size ?? new Vector2(float.MaxValue)) - CaretRoom;
        var wanted = Vector2.Max(Vector2.Min(scrolled, caret), caret + new Vector2(0, label.LineStep) - room);
        wanted =
            Vector2.Max(Vector2.Zero, Vector2.Min(wanted, label.Size - room))
            * (Multiline ? Vector2.UnitY : Vector2.UnitX);
        label.Owner.LocalPosition += new Vector3(scrolled.X - wanted.X, wanted.Y - scrolled.Y, 0);
        scrolled = wanted;
    }

    private void Change(string changed, int caret)
    {
        MoveCaret(caret);
        if (changed == text)
            return;
        text = changed;
        Label.OrNull()?.Text = text;
        Changed.Run();
    }

    /// <summary>Lines and columns stay apart also where there is but one line.</summary>
    private string Fit(string pasted) =>
        Multiline ? pasted.Replace('\t', ' ')
        : pasted.AsSpan().ContainsAny(Breaks)
            ? string.Join(
                ' ',
                pasted.Split(Breaks, StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries)
            )
        : pasted;

    private void Erase(int start, int end) => Change(text[..start] + text[end..], start);

    private void MoveCaret(int index, bool selects = false) =>
        (caretIndex, selectionStart, blinkStart) = (index, selects ? selectionStart : index, Time.UnscaledNow);

    private void SelectWord(int index)
    {
        selectionStart = text.AsSpan(0, index).LastIndexOf(' ') + 1;
        caretIndex = text.IndexOf(' ', index) is >= 0 and var blank ? blank : text.Length;
    }

    private int IndexAtPointer()
    {
        if (!Label.Exists())
            return text.Length;
        var point = Label.Owner.ToLocal(new Vector3(Input.PointerPosition, 0));
        return IndexAt(
            Multiline ? (int)MathF.Floor((Label.Bounds.Max.Y - point.Y) / Label.LineStep) : 0,
            point.X - Label.Bounds.X
        );
    }

    /// <summary>
    /// The place between letters that lies nearest; the text's start or end for a line that it does not have.
    /// </summary>
    private int IndexAt(int line, float x)
    {
        if (line < 0 || !Label.Exists() || line >= Label.Block.Lines.Length)
            return line < 0 ? 0 : text.Length;
        var (start, length, _) = Label.Block.Lines[line];
        int index = start;
        while (
            index < Math.Min(text.Length, start + length)
            && (Label.Block.WidthOf(start, index) + Label.Block.WidthOf(start, After(index))) / 2 < x
        )
        {
            index = After(index);
        }
        return index;
    }

    private int LineOf(int index)
    {
        int line = 0;
        while (Label.Exists() && line + 1 < Label.Block.Lines.Length && Label.Block.Lines[line + 1].Start <= index)
            line++;
        return line;
    }

    private float XOf(int index) =>
        Label.Exists() ? Label.Block.WidthOf(Label.Block.Lines[LineOf(index)].Start, index) : 0;

    private int After(int index) => index + StringInfo.GetNextTextElementLength(text, index);

    private int Before(int index)
    {
        int start = 0;
        while (After(start) < index)
            start = After(start);
        return start;
    }
}
