namespace Orvane.Engine;

// Typing into a text field.
internal sealed partial class UiKeyboard
{
    /// <summary>First half of a character that arrives as two letters, such as an emoji.</summary>
    private char highSurrogate;

    /// <summary>
    /// True from the first letter until the text is sent or left. All keys then go to the text field, even if a popup
    /// covers it.
    /// </summary>
    private bool hasUnfinishedText;

    /// <summary>Text field that the player types into, or null.</summary>
    public TextField? Typing
    {
        get => field.OrNull() is { IsShown: true } textField ? textField : null;
        set
        {
            if (value != field)
                hasUnfinishedText = false;
            field = value;
        }
    }

    /// <summary>
    /// Side panel that the player types into or has touched last, or null. See <see cref="FocusOrder.IsSidePanel"/>.
    /// </summary>
    public FocusOrder? ActiveSidePanel
    {
        get => UiTargets.SidePanelOf(Typing.OrNull()?.Owner) ?? field.OrNull();
        private set;
    }

    /// <summary>
    /// True if the text field has disappeared while the player was typing. The next letters were still meant for it.
    /// </summary>
    private bool HasLostTextField => hasUnfinishedText && !Typing.Exists();

    /// <summary>
    /// Call this when the player has touched or clicked something, or nothing. That ends the typing in another window.
    /// </summary>
    public void OnTouch(SceneObject? touched)
    {
        ActiveSidePanel = UiTargets.SidePanelOf(touched);
        var textField = Typing.OrNull();
        if (textField != null && IsInWindowOf(textField, touched))
            return;
        hasUnfinishedText = false;
        if (textField is { AutoFocus: false })
            Typing = null;
    }

    /// <summary>
    /// Call this after a click. The text counts as finished if that was the default button, or has opened something
    /// over the text.
    /// </summary>
    public void OnClick(SceneObject clicked)
    {
        bool isDefaultButton = clicked.Get<Button>() is { Style: "primary" };
        if (isDefaultButton || Typing.OrNull() is not { } textField || !IsReachable(textField))
            hasUnfinishedText = false;
    }

    private static bool IsInWindowOf(TextField textField, SceneObject? touched)
    {
        var window = textField.Owner.Parent.OrNull()?.FindAbove<TouchArea>().OrNull();
        return window != null && touched.Exists() && touched.IsInside(window.Owner);
    }

    private static bool IsReachable(TextField textField)
    {
        if (!Ui.Reaches(textField.Owner))
            return false;

        // A text field without a touch area of its own can't be covered.
        return Ui.Canvas.SpotOf(textField.Owner) is not { } spot || UiTargets.IsReachable(spot);
    }

    private void ForgetLostTextField()
    {
        if (HasLostTextField)
            hasUnfinishedText = false;
    }

    /// <summary>Gives the key or letter to the text field that the player types into.</summary>
    /// <returns>False if there is none, or if the key is for something that covers it.</returns>
    private bool TypeIntoField(in InputEvent input)
    {
        if (Typing.OrNull() is not { } textField || TabStepOf(input.Key) != 0)
            return false;

        // A letter that comes just after a popup was typed before the player could see that.
        bool isReachable = IsReachable(textField);
        bool isLetter = input.Kind == InputKind.Letter;
        bool isLateLetter = isLetter && !Ui.PressFilter.AllowsKey;
        if (!isReachable && !hasUnfinishedText && !isLateLetter)
            return false;

        bool isEndKey = input.Kind == InputKind.KeyDown && IsEndKey(textField, input.Key);
        if (isEndKey)
        {
            Ui.PressFilter.PressKey(input.Key);
            bool wasUnfinished = hasUnfinishedText;
            hasUnfinishedText = false;
            EndTyping(textField, KeyboardKeyOf(input.Key), isReachable, wasUnfinished);
            return true;
        }

        // Enter in a covered text of several lines adds a line, but the next Enter is for what covers the text.
        bool isEnterWhileCovered = !isReachable && input.Key == Key.Enter;
        hasUnfinishedText = !isEnterWhileCovered && (hasUnfinishedText || isLetter);
        if (isLetter)
        {
            Insert(textField, input);
        }
        else
        {
            textField.Edit(
                Device.Current.KeyboardLayout.WrittenOn(input.Key),
                Input.IsDown(Key.Control),
                Input.IsDown(Key.Shift)
            );
        }
        return true;
    }

    /// <summary>True if the key ends the typing: Escape, Tab, Enter, or an arrow that can't move the caret.</summary>
    private bool IsEndKey(TextField textField, Key key)
    {
        if (KeyboardKeyOf(key) == Key.Escape || key is Key.Tab or Key.PadSouth or Key.PadSelect)
            return true;
        if (key == Key.Enter)
            return !textField.Multiline || Input.IsDown(Key.Control);
        if (key is Key.Up or Key.Down && !textField.Multiline)
            return true;

        // In a text that the player is writing, an arrow at the edge does nothing.
        return IsArrow(key) && !hasUnfinishedText && textField.IsAtEdge(key);
    }

    private void Insert(TextField textField, in InputEvent input)
    {
        char letter = input.Letter;
        if (input.Draft != null)
            textField.Compose(input.Draft);
        else if (char.IsHighSurrogate(letter))
            highSurrogate = letter;
        else
            textField.Insert(char.IsLowSurrogate(letter) ? $"{highSurrogate}{letter}" : $"{letter}");
    }

    private void EndTyping(TextField textField, Key key, bool isReachable, bool wasUnfinished)
    {
        if (!isReachable)
        {
            // The text can still be sent, but the key does nothing to what covers it.
            Ui.PressFilter.NoteUnexpectedChange();
            if (key == Key.Enter)
                textField.Submitted.Run();
            return;
        }

        // Without typing, the player may be mashing Enter, and must not accept a suggested text by that.
        if (!wasUnfinished)
        {
            bool isIgnored = !Ui.PressFilter.AllowsKey || BlocksEnter(textField, key);
            if (isIgnored)
                return;
        }

        if (key == Key.Tab || IsArrow(key))
        {
            MoveFocusFrom(textField, key);
        }
        else if (key == Key.Enter && textField.Submitted.Count > 0)
        {
            textField.Submitted.Run();
        }
        else
        {
            bool isHandled = ClickShortcut(key);
            if (!isHandled && key == Key.Escape)
                Typing = null;
        }
    }

    /// <summary>
    /// Registers Enter for the default button, which sends the text if the text field doesn't do so itself.
    /// </summary>
    private bool BlocksEnter(TextField textField, Key key)
    {
        if (key != Key.Enter || textField.Submitted.Count > 0 || FindShortcut(key) is not { } button)
            return false;
        return Ui.PressFilter.BlockIfMashing(button.Spot.Owner);
    }

    private void MoveFocusFrom(TextField textField, Key key)
    {
        SetFocus(textField.Owner);
        MoveFocus(key, isPressed: true);

        // If there is no control in that direction, the player goes on typing.
        if (Focus?.Owner == textField.Owner)
            Typing = textField;
    }
}
