namespace Orvane.Engine;

/// <summary>Gives keys and letters to the text field that the player types into.</summary>
internal sealed class TextTyping
{
    /// <summary>First half of a character that arrives in two letter events, such as an emoji.</summary>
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

    /// <summary>
    /// Text field that gets the keys now, or null. If a popup covers the text field, the popup gets the keys. But if
    /// the popup opened while the player was writing, they still mean the text.
    /// </summary>
    public TextField? ActiveField =>
        Field.OrNull() is { } textField && (IsWriting || !IsCovered(textField)) ? textField : null;

    /// <summary>True from the first letter that the player types until they send or leave the text.</summary>
    public bool IsWriting
    {
        get => field && Field.Exists();
        private set;
    }

    /// <summary>
    /// Gives a key press, the repetition of a held key, or a letter to the text field if the player is typing.
    /// </summary>
    /// <returns>False if the key is not for the text field, but for example moves the focus.</returns>
    public bool TryHandle(in InputEvent input)
    {
        if (ActiveField.OrNull() is not { } textField)
            return false;

        if (input.Kind == InputKind.Letter)
        {
            IsWriting = true;
            Insert(textField, input);
            return true;
        }

        // A held key only repeats its work in the text. It takes a new press to leave.
        bool isFirstPress = input.Kind == InputKind.KeyDown;
        bool leavesText = isFirstPress && IsKeyToLeave(textField, input.Key);
        if (!leavesText)
        {
            Edit(textField, input.Key);
            return true;
        }

        // The player leaves the text. Usually, the caller then uses the key: for example, Tab moves the focus, and
        // Enter sends the text or clicks the default button.
        IsWriting = false;
        if (!IsCovered(textField))
            return false;

        // A popup covers the text field. It would get the key, although the player meant it for the text. So Enter
        // sends the text here, and other keys do nothing.
        if (UiKeyboard.KeyboardKeyOf(input.Key) == Key.Enter)
            textField.Submitted.Run();
        return true;
    }

    /// <summary>
    /// Ends the typing, unless the touch was in the window with the text field. Call this when a finger or mouse button
    /// goes down.
    /// </summary>
    /// <param name="touched">Object under the finger or mouse, or null if there is none.</param>
    public void OnTouch(SceneObject? touched)
    {
        if (Field.OrNull() is not { } textField)
            return;

        // The text field is a touch area itself. The next one around it is the window.
        var window = textField.Owner.Parent.OrNull()?.FindAbove<TouchArea>().OrNull();
        bool isSameWindow = window != null && touched.Exists() && touched.IsInside(window.Owner);
        if (isSameWindow)
            return;

        IsWriting = false;

        // A field with AutoFocus, such as the name in a prompt, gets all letters as long as it is shown.
        if (!textField.AutoFocus)
            Field = null;
    }

    /// <summary>
    /// Notes that the text is finished if the player has clicked the default button, or if the click has opened
    /// something over the text. Call this after each click.
    /// </summary>
    public void OnClick(SceneObject clicked)
    {
        bool isDefaultButton = clicked.Get<Button>() is { Style: "primary" };
        if (isDefaultButton || Field.OrNull() is not { } textField || IsCovered(textField))
            IsWriting = false;
    }

    /// <summary>True if the player can't click the text field now, for example because a popup covers it.</summary>
    private static bool IsCovered(TextField textField) =>
        Ui.Current.Canvas.SpotOf(textField.Owner) is { } spot && !UiTargets.IsReachable(spot);

    /// <summary>
    /// True if the key leaves the text field: Escape, Tab, an Enter that sends the text, or an arrow at the edge of the
    /// text.
    /// </summary>
    private bool IsKeyToLeave(TextField textField, Key key)
    {
        if (UiKeyboard.KeyboardKeyOf(key) == Key.Escape || key == Key.Tab)
            return true;

        // These buttons of a gamepad click something or switch tabs.
        bool isPadButton = key is Key.PadSouth or Key.PadSelect or Key.PadLeftShoulder or Key.PadRightShoulder;
        if (isPadButton)
            return true;

        // In a text of several lines, Enter begins a new line, and Ctrl+Enter sends the text.
        if (key == Key.Enter)
            return !textField.Multiline || Input.IsDown(Key.Control);

        // Players who are writing on a keyboard use arrows only to move the caret, and may press them once too often.
        // If that left the text field, the next Enter could send an unfinished text.
        bool canMoveCaret = textField.Multiline || key is Key.Left or Key.Right;
        if (IsWriting && canMoveCaret && !Input.IsUsingGamepad)
            return false;

        // All other arrows leave the text field at the edge of the text.
        return UiKeyboard.IsArrow(key) && textField.IsAtEdge(key);
    }

    /// <summary>Moves the caret, or deletes, copies or pastes text.</summary>
    private void Edit(TextField textField, Key key)
    {
        // If a popup covers a text of several lines, Enter ends the writing, and the popup gets the next key.
        if (key == Key.Enter && IsCovered(textField))
            IsWriting = false;

        var writtenKey = Device.Current.KeyboardLayout.WrittenOn(key);
        textField.Edit(writtenKey, withControl: Input.IsDown(Key.Control), withShift: Input.IsDown(Key.Shift));
    }

    /// <summary>
    /// Adds a typed letter to the text, or shows the draft of an input method, for example for Korean.
    /// </summary>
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
