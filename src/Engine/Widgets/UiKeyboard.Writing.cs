namespace Orvane.Engine;

// The field that is being typed in, and the line that the player has begun there.
internal sealed partial class UiKeyboard
{
    private char highSurrogate;

    /// <summary>The player is in the middle of a line, which is his until he has ended it, whatever comes up over it.</summary>
    private bool isWriting;

    public TextField? Typing
    {
        get => field.OrNone() is { IsShown: true } shown ? shown : null;
        set
        {
            isWriting &= value == field;
            field = value;
        }
    }

    /// <summary>What stands aside and has the player's line or last touch; none once he has left it.</summary>
    public FocusTurn? Aside
    {
        get => UiReach.AsideOf(Typing.OrNone()?.Owner) ?? field.OrNone();
        private set;
    }

    /// <summary>A touch gives the keys back to the screen, unless the field has asked for them or is in the same window.</summary>
    public void HeedTouch(SceneObject? touched)
    {
        Aside = UiReach.AsideOf(touched);
        var line = Typing.OrNone();
        if (line?.Owner.Parent.OrNone()?.FindAbove<TouchArea>().OrNone() is { } window && touched.OrNone()?.IsInside(window.Owner) == true)
            return;
        isWriting = false;
        if (line is { AutoFocus: false })
            Typing = null;
    }

    /// <summary>
    /// Whoever has sent his line by the amber button, or opened something over it, has turned away from it. What comes up next may well be
    /// the answer.
    /// </summary>
    public void HeedClick(SceneObject clicked)
    {
        isWriting &= clicked.Get<Button>() is not { Style: "primary" } && Typing.OrNone() is { } line && IsReached(line);
    }

    private static bool IsReached(TextField line) => Ui.Reaches(line.Owner) && !IsCovered(line.Owner);

    private static bool IsCovered(SceneObject target)
    {
        foreach (var spot in Ui.Canvas.Spots)
        {
            if (spot.Source.Owner == target && spot.Source is TouchArea)
                return !UiReach.IsReachable(spot);
        }

        return false;
    }

    /// <summary>The keys that are still on their way to a line that has vanished are no orders.</summary>
    private bool IsLineLost => isWriting && !Typing.Exists();

    private void LeaveLostLine() => isWriting &= !IsLineLost;

    /// <summary>Arrows move in a text, but lead on from its edge whoever writes nothing there.</summary>
    private bool Finishes(TextField field, Key key) =>
        MeaningOf(key) == Key.Escape || key is Key.Tab or Key.PadSouth or Key.PadSelect
        || key is Key.Up or Key.Down && !field.Multiline
        || key is Key.Up or Key.Down or Key.Left or Key.Right && !isWriting && field.IsAtEdge(key)
        || key == Key.Enter && (!field.Multiline || Input.IsDown(Key.Control));

    /// <summary>False if something else has the keys, though the field would take them again after it.</summary>
    private bool Write(TextField field, in InputEvent input)
    {
        bool isReached = IsReached(field);
        bool isLetter = input.Kind == InputKind.Letter;
        if (!isReached && !isWriting && !(isLetter && !Ui.Intent.AllowsKey))
            return false;

        bool ends = input.Kind == InputKind.KeyDown && Finishes(field, input.Key);
        bool wasBegun = isWriting;

        if (ends)
            Ui.Intent.Press(input.Key);

        // Who begins a new line that he can't see may mean what lies over it.
        isWriting = !ends && (isReached || input.Key != Key.Enter) && (isWriting || isLetter);
        if (isLetter)
            Type(field, input);
        else if (!ends)
            field.Edit(Device.Current.Letters.WrittenOn(input.Key), Input.IsDown(Key.Control), Input.IsDown(Key.Shift));
        else if (!isReached)
            EndCovered(field, MeaningOf(input.Key));
        else if (wasBegun || Ui.Intent.AllowsKey && !WantsRest(field, MeaningOf(input.Key)))
            Finish(field, MeaningOf(input.Key));
        return true;
    }

    /// <summary>Nobody takes by striking on what was written for him.</summary>
    private bool WantsRest(TextField field, Key key) =>
        key == Key.Enter && field.Submitted.Count == 0 && TakerOf(key) is { Spot: var amber }
        && Ui.Intent.WantsRest(amber.Source.Owner);

    private void Type(TextField field, in InputEvent input)
    {
        char letter = input.Letter;
        if (input.Draft != null)
            field.Compose(input.Draft);
        else if (char.IsHighSurrogate(letter))
            highSurrogate = letter;
        else
            field.Insert(char.IsLowSurrogate(letter) ? $"{highSurrogate}{letter}" : $"{letter}");
    }

    /// <summary>The line can be sent, but none of its keys is for what lies over it.</summary>
    private static void EndCovered(TextField field, Key key)
    {
        Ui.Intent.NoteChange();
        if (key == Key.Enter)
            field.Submitted.Run();
    }

    private void Finish(TextField field, Key key)
    {
        if (key is Key.Tab or Key.Up or Key.Down or Key.Left or Key.Right)
        {
            Frame(field.Owner);
            MoveFocus(key, isPressed: true);

            // Where nothing lies that way, the player goes on typing.
            if (Focus?.Source.Owner == field.Owner)
                Typing = field;
        }
        else if (key == Key.Enter && field.Submitted.Count > 0)
            field.Submitted.Run();
        else if (!Shortcut(key) && key == Key.Escape)
            Typing = null;
    }
}
