namespace Orvane.Engine;

/// <summary>Gives keys and letters to the text field that the player types into.</summary>
internal sealed class TextTyping
{
    /// <summary>First half of a character that arrives as two letters, such as an emoji.</summary>
    private char highSurrogate;

    /// <summary>Text field that the player types into, or null.</summary>
    public TextField? Field
    {
        get => field.OrNull() is { IsShown: true } shown ? shown : null;
        set
        {
            if (value != field)
                IsWriting = false;
            field = value;
        }
    }

    /// <summary>Text field that the player types into, or null if something covers it.</summary>
    public TextField? Uncovered => Field.OrNull() is { } textField && !IsCovered(textField) ? textField : null;

    /// <summary>
    /// True from the first letter until the text is sent or left. All keys then go to the text, even if a popup covers
    /// it.
    /// </summary>
    public bool IsWriting { get; private set; }

    /// <summary>Gives a key or letter to the text field, if the player is typing.</summary>
    /// <returns>False if the key does something else, such as moving the focus.</returns>
    public bool Handle(in InputEvent input)
    {
        if (Field.OrNull() is not { } textField)
            return false;
        bool isCovered = IsCovered(textField);
        if (isCovered && !IsWriting)
            return false;

        bool isEndKey = input.Kind == InputKind.KeyDown && IsEndKey(textField, input.Key);
        if (isEndKey)
        {
            IsWriting = false;

            // Enter sends the text even if a popup has covered it.
            if (isCovered && UiKeyboard.KeyboardKeyOf(input.Key) == Key.Enter)
                textField.Submitted.Run();

            // The key has another use, such as moving the focus. But a popup must not get a key that the player meant
            // for the text.
            return isCovered;
        }

        if (input.Kind == InputKind.Letter)
        {
            IsWriting = true;
            Insert(textField, input);
            return true;
        }

        // If a popup covers a text of several lines, Enter ends the typing, and the popup gets the next key.
        if (isCovered && input.Key == Key.Enter)
            IsWriting = false;
        var key = Device.Current.KeyboardLayout.WrittenOn(input.Key);
        textField.Edit(key, withControl: Input.IsDown(Key.Control), withShift: Input.IsDown(Key.Shift));
        return true;
    }

    /// <summary>
    /// Call this when the player has touched something, or nothing. That ends the typing, except in the same window.
    /// </summary>
    public void OnTouch(SceneObject? touched)
    {
        if (Field.OrNull() is not { } textField)
            return;
        var window = textField.Owner.Parent.OrNull()?.FindAbove<TouchArea>().OrNull();
        bool isSameWindow = window != null && touched.Exists() && touched.IsInside(window.Owner);
        if (isSameWindow)
            return;
        IsWriting = false;
        if (!textField.AutoFocus)
            Field = null;
    }

    /// <summary>
    /// Call this after a click. The text is finished if that was the default button, or has opened something over the
    /// text.
    /// </summary>
    public void OnClick(SceneObject clicked)
    {
        bool isDefaultButton = clicked.Get<Button>() is { Style: "primary" };
        if (isDefaultButton || Field.OrNull() is not { } textField || IsCovered(textField))
            IsWriting = false;
    }

    /// <summary>A text field without a touch area of its own can't be covered.</summary>
    private static bool IsCovered(TextField textField)
    {
        if (!Ui.Current.Reaches(textField.Owner))
            return true;
        return Ui.Current.Canvas.SpotOf(textField.Owner) is { } spot && !UiTargets.IsReachable(spot);
    }

    /// <summary>True if the key ends the typing: Escape, Tab, Enter, or an arrow that can't move the caret.</summary>
    private bool IsEndKey(TextField textField, Key key)
    {
        if (UiKeyboard.KeyboardKeyOf(key) == Key.Escape || key is Key.Tab or Key.PadSouth or Key.PadSelect)
            return true;
        if (key is Key.PadLeftShoulder or Key.PadRightShoulder)
            return true;
        if (key == Key.Enter)
            return !textField.Multiline || Input.IsDown(Key.Control);
        if (key is Key.Up or Key.Down && !textField.Multiline)
            return true;

        // While the player is writing, an arrow key at the end of the text does nothing.
        return UiKeyboard.IsArrow(key) && !IsWriting && textField.IsAtEdge(key);
    }

    private void Insert(TextField textField, in InputEvent input)
    {
        if (input.Draft != null)
            textField.Compose(input.Draft);
        else if (char.IsHighSurrogate(input.Letter))
            highSurrogate = input.Letter;
        else if (char.IsLowSurrogate(input.Letter))
            textField.Insert($"{highSurrogate}{input.Letter}");
        else
            textField.Insert($"{input.Letter}");
    }
}
