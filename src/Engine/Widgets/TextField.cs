using System.Globalization;

namespace Orvane.Engine;

/// <summary>One line of text that the player types. Its label always holds exactly that text; the hint has a label of its own.</summary>
public sealed class TextField : Component, ITouchListener, IArranged
{
    private const float BlinkSeconds = 1.06f;
    private const float CaretRoom = 4;

    private string text = "";
    private int caretIndex;
    private bool allSelected;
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

    /// <summary>Whether it takes the keyboard as soon as it is shown.</summary>
    public bool AutoFocus { get; set; }

    public bool HasFocus => Ui.Current.Keyboard.Typing.OrNone() == this;

    public string Text
    {
        get => text;
        set => Change(value ?? "", value?.Length ?? 0);
    }

    public void Focus()
    {
        Ui.Current.Keyboard.Typing = this;
        MoveCaret(text.Length);
    }

    public void OnPress(bool pressed)
    {
        if (!pressed || !Label.Exists())
            return;
        Focus();
        float x = Label.Owner.ToLocal(new Vector3(Input.PointerPosition, 0)).X - Label.Bounds.X;
        int index = 0;
        while (index < text.Length && (Label.Block.WidthOf(0, index) + Label.Block.WidthOf(0, After(index))) / 2 < x)
            index = After(index);
        MoveCaret(index);
    }

    internal void Insert(string typed)
    {
        string kept = allSelected ? "" : text;
        int index = allSelected ? 0 : caretIndex;
        typed = string.Concat(typed.Where(letter => !char.IsControl(letter)));
        if (MaxLength > 0 && kept.Length + typed.Length > MaxLength)
        {
            // Never half of a pair of surrogates.
            int room = Math.Max(0, MaxLength - kept.Length);
            typed = typed[..(room > 0 && char.IsHighSurrogate(typed[room - 1]) ? room - 1 : room)];
        }

        Change(kept.Insert(index, typed), index + typed.Length);
    }

    internal void Edit(Key key, bool withControl)
    {
        switch (key)
        {
            case Key.Backspace or Key.Delete when allSelected: Text = ""; break;
            case Key.Backspace: Change(text[..Before(caretIndex)] + text[caretIndex..], Before(caretIndex)); break;
            case Key.Delete: Change(text[..caretIndex] + text[After(caretIndex)..], caretIndex); break;
            case Key.Left: MoveCaret(allSelected ? 0 : Before(caretIndex)); break;
            case Key.Right: MoveCaret(allSelected ? text.Length : After(caretIndex)); break;
            case Key.Home: MoveCaret(0); break;
            case Key.End: MoveCaret(text.Length); break;
            case Key.A when withControl: allSelected = text != ""; break;
            case Key.V when withControl: Insert(Device.Current.Clipboard.Text); break;
            case Key.C when withControl && allSelected: Device.Current.Clipboard.Text = text; break;
            case Key.X when withControl && allSelected: (Device.Current.Clipboard.Text, Text) = (text, ""); break;
        }
    }

    void IArranged.Arrange()
    {
        bool focused = HasFocus;
        Plate.OrNone()?.SpriteName = focused ? "field_focus" : "field";
        Hint.OrNone()?.Enabled = text == "";
        if (!Label.Exists() || !Caret.Exists())
            return;
        float x = Label.Block.WidthOf(0, caretIndex);
        Caret.Enabled = focused && (allSelected || (Time.Running - blinkStart) % BlinkSeconds < BlinkSeconds / 2);
        (Caret.Width, Caret.Alpha) = allSelected ? (Label.Width, 0.35f) : (2f, 1f);
        Caret.Owner.LocalPosition = new Vector3(Label.Bounds.X + (allSelected ? 0 : x), 0, 0);
        KeepInView(Label, focused ? x : 0);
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

    private void MoveCaret(int index) => (caretIndex, allSelected, blinkStart) = (index, false, Time.Running);

    private int After(int index) => index + StringInfo.GetNextTextElementLength(text, index);

    private int Before(int index)
    {
        int start = 0;
        while (After(start) < index)
            start = After(start);
        return start;
    }
}
