using System.Globalization;

namespace Orvane.Engine;

/// <summary>One line of text that the player types. Its label always holds exactly that text; the hint has a label of its own.</summary>
public sealed class TextField : Component, ITouchListener, IArranged
{
    private const float BlinkSeconds = 1.06f;
    private const float CaretRoom = 4;
    private const float DoubleClickSeconds = 0.4f;

    private string text = "";
    private int caretIndex;
    private int selectionStart;
    private float pressedAt = float.MinValue;
    private float blinkStart;
    private float scrolled;

    /// <summary>Run after every change, whether the player or code made it.</summary>
    public List<Callback> Changed { get; } = [];

    /// <summary>Run on Enter. While it is empty, Enter takes the amber button instead.</summary>
    public List<Callback> Submitted { get; } = [];

    public Label? Label { get; set; }

    public Label? Hint { get; set; }

    public Sprite? Plate { get; set; }

    /// <summary>A child of the label. It also marks the selection.</summary>
    public Sprite? Caret { get; set; }

    /// <summary>The most characters that can be typed; 0 for any number.</summary>
    public int MaxLength { get; set; }

    /// <summary>Whether it takes the keyboard as soon as it is shown, and keeps it through a click beside it.</summary>
    public bool AutoFocus { get; set; }

    public bool HasFocus => Ui.Current.Keyboard.Typing.OrNone() == this;

    public string Text
    {
        get => text;
        set => Change(value ?? "", value?.Length ?? 0);
    }

    /// <summary>What lies between the caret and the place where selecting began.</summary>
    private (int Start, int End) Selection => (Math.Min(selectionStart, caretIndex), Math.Max(selectionStart, caretIndex));

    public void Focus()
    {
        Ui.Current.Keyboard.Typing = this;
        MoveCaret(text.Length);
    }

    public void OnPress(bool pressed)
    {
        if (!pressed)
            return;
        Ui.Current.Keyboard.Typing = this;
        int index = IndexAtPointer();
        if (index == caretIndex && Time.Running - pressedAt < DoubleClickSeconds)
            SelectWord(index);
        else
            MoveCaret(index, Input.IsDown(Key.Shift));
        pressedAt = Time.Running;
    }

    public void OnDrag(Vector2 delta) => MoveCaret(IndexAtPointer(), selects: true);

    internal void Insert(string typed)
    {
        var (index, end) = Selection;
        string kept = text[..index] + text[end..];
        typed = string.Concat(typed.Where(letter => !char.IsControl(letter)));
        if (MaxLength > 0 && kept.Length + typed.Length > MaxLength)
        {
            // Never half of a pair of surrogates.
            int room = Math.Max(0, MaxLength - kept.Length);
            typed = typed[..(room > 0 && char.IsHighSurrogate(typed[room - 1]) ? room - 1 : room)];
        }

        Change(kept.Insert(index, typed), index + typed.Length);
    }

    internal void Edit(Key key, bool withControl, bool withShift)
    {
        var (start, end) = Selection;
        bool selected = start < end;
        switch (key)
        {
            case Key.Backspace: Erase(selected ? start : Before(start), end); break;
            case Key.Delete: Erase(start, selected ? end : After(end)); break;
            case Key.Left: MoveCaret(selected && !withShift ? start : Before(caretIndex), withShift); break;
            case Key.Right: MoveCaret(selected && !withShift ? end : After(caretIndex), withShift); break;
            case Key.Home: MoveCaret(0, withShift); break;
            case Key.End: MoveCaret(text.Length, withShift); break;
            case Key.A when withControl: (selectionStart, caretIndex) = (0, text.Length); break;
            case Key.V when withControl: Insert(Device.Current.Clipboard.Text); break;
            case Key.C or Key.X when withControl && selected:
                Device.Current.Clipboard.Text = text[start..end];
                if (key == Key.X)
                    Erase(start, end);
                break;
        }
    }

    void IArranged.Arrange()
    {
        bool focused = HasFocus;
        Plate.OrNone()?.SpriteName = focused ? "field_focus" : "field";
        Hint.OrNone()?.Enabled = text == "";
        if (!Label.Exists() || !Caret.Exists())
            return;
        var (start, end) = Selection;
        Caret.Enabled = focused && (start < end || (Time.Running - blinkStart) % BlinkSeconds < BlinkSeconds / 2);
        (Caret.Width, Caret.Alpha) = start < end ? (Label.Block.WidthOf(start, end), 0.35f) : (2f, 1f);
        Caret.Owner.LocalPosition = new Vector3(Label.Bounds.X + Label.Block.WidthOf(0, start), 0, 0);
        KeepInView(Label, focused ? Label.Block.WidthOf(0, caretIndex) : 0);
    }

    protected override void OnShown()
    {
        base.OnShown();
        Label.OrNone()?.Text = text;
        if (AutoFocus)
            Focus();
    }

    private void KeepInView(Label label, float caret)
    {
        float room = (label.Owner.Parent.OrNone()?.Get<Panel>().OrNone()?.Width ?? float.MaxValue) - CaretRoom;
        float wanted = MathF.Max(0, MathF.Min(MathF.Max(MathF.Min(scrolled, caret), caret - room), label.Width - room));
        label.Owner.LocalPosition -= new Vector3(wanted - scrolled, 0, 0);
        scrolled = wanted;
    }

    private void Change(string changed, int caret)
    {
        MoveCaret(caret);
        if (changed == text)
            return;
        text = changed;
        Label.OrNone()?.Text = text;
        Changed.Run();
    }

    private void Erase(int start, int end) => Change(text[..start] + text[end..], start);

    private void MoveCaret(int index, bool selects = false) =>
        (caretIndex, selectionStart, blinkStart) = (index, selects ? selectionStart : index, Time.Running);

    private void SelectWord(int index)
    {
        selectionStart = text.AsSpan(0, index).LastIndexOf(' ') + 1;
        caretIndex = text.IndexOf(' ', index) is >= 0 and var blank ? blank : text.Length;
    }

    private int IndexAtPointer()
    {
        if (!Label.Exists())
            return text.Length;
        float x = Label.Owner.ToLocal(new Vector3(Input.PointerPosition, 0)).X - Label.Bounds.X;
        int index = 0;
        while (index < text.Length && (Label.Block.WidthOf(0, index) + Label.Block.WidthOf(0, After(index))) / 2 < x)
            index = After(index);
        return index;
    }

    private int After(int index) => index + StringInfo.GetNextTextElementLength(text, index);

    private int Before(int index)
    {
        int start = 0;
        while (After(start) < index)
            start = After(start);
        return start;
    }
}
