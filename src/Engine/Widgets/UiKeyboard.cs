namespace Orvane.Engine;

/// <summary>Gives keys to the text field that is being typed in, to buttons with a shortcut, and to the focus frame.</summary>
internal sealed partial class UiKeyboard
{
    private readonly UiFocus focus = new();
    private float struckAt = float.MinValue;

    /// <summary>The control that wears the focus frame.</summary>
    public Spot? Focus => focus.Spot;

    public Spot? SeenFocus => focus.Seen;

    private static Ui Ui => Ui.Current;

    public bool LeadsBackTo(SceneObject target) =>
        focus.Left is { } place && target.Get<Widget>().OrNone()?.ScreenBounds.Contains(place.Centre) == true;

    public void HideFrame(bool forGood = true) => focus.Hide(forGood);

    /// <summary>Lets the frame follow what has opened, closed or gone since the last frame.</summary>
    public void SettleFrame()
    {
        Ui.Intent.NoticeLostPopup();
        focus.Settle();
    }

    public void Frame(SceneObject control)
    {
        // Its window, which remembers the frame, may have come only now.
        Ui.Canvas.Rebuild();
        focus.Settle();
        focus.MoveTo(control, control.Get<Widget>()?.ScreenBounds ?? default);
        Typing = null;
    }

    /// <summary>Takes the frame along to what has moved, if there is one and no window has come up over that.</summary>
    public void Follow(SceneObject control)
    {
        Ui.Canvas.Rebuild();
        if (!focus.IsInUse || Ui.Canvas.SpotOf(control) is not { } spot || !UiReach.CanFocus(spot))
            return;
        Frame(control);

        // Whoever only strikes on must not pay there.
        if (Proposal.Is(control))
            Proposal.HoldPurse();
        UiPointers.ScrollViewOf(control).OrNone()?.Reveal(spot.ScreenBounds);
    }

    /// <summary>Presses it for the player, whom the frame leads on into what that opens.</summary>
    public void Open(SceneObject control)
    {
        Follow(control);
        if (Focus?.Source.Owner == control)
            focus.ExpectChoice();
        Tap(control);
    }

    /// <summary>True if the interface has used the key, so that the game must not see it.</summary>
    public bool Take(in InputEvent input)
    {
        if (input.Key is Key.Shift or Key.Control)
            return false;
        if (Intent.IsSeen(struckAt))
            LeaveLostLine();
        if (input.Kind != InputKind.KeyRepeat)
            struckAt = Time.Watched;
        if (Scroll(input.Key))
            return true;
        if (Typing.OrNone() is { } line && StepOf(input.Key) == 0 && Write(line, input))
            return true;

        // What has come up since the last picture lies over the rest already.
        Ui.Intent.NoticeLostPopup();
        Ui.Canvas.Rebuild();
        focus.Settle();

        var key = OrderOf(input.Key);
        if (Ui.Intent.IsFight && Input.IsBlow(input.Key) && Proposal.Is(TargetOf(key)))
            return false;

        bool isOrder = input.Kind == InputKind.KeyDown && Presses(key);
        if (IsLineLost)
            return isOrder;
        if (input.Kind == InputKind.Letter)
            return false;
        if (isOrder && !Hears(input.Key, TargetOf(key)))
            return true;

        // Arrows that turn a screen's pages do so while there is no frame for them to move, or nothing further for it to go to.
        if (key is Key.Left or Key.Right && input.Kind == InputKind.KeyDown && Focus == null && Shortcut(key))
            return true;
        bool isPressed = input.Kind == InputKind.KeyDown;
        if (MoveFocus(key, isPressed) || isPressed && (TurnTab(key) || Activate(key) || Shortcut(key)))
            return true;
        if (IsArrow(key) && Focus != null)
            return true;

        // The game asks what the player wants. But whoever takes to his feet must not find that Space still presses a button. What only
        // presses, or leads back, was one press too many.
        if (isPressed && key == Key.Escape)
            focus.ExpectWindow();
        else if (isPressed && Input.AxesWereRead)
            focus.Hide(forGood: false, goesOn: MeaningOf(key) is Key.Escape or Key.Enter or Key.Space);
        return false;
    }

    /// <summary>What a gamepad's button is for the buttons on the screen. Five in a row have those that lie in a row too.</summary>
    internal static Key MeaningOf(Key key) => key switch
    {
        Key.PadSouth or Key.PadSelect => Key.Enter,
        Key.PadStart or Key.PadEast => Key.Escape,
        Key.PadLeftThumb => Key.T,
        Key.PadLeftTrigger => Key.Digit1,
        Key.PadLeftShoulder => Key.Digit2,
        Key.PadWest => Key.Digit3,
        Key.PadRightShoulder => Key.Digit4,
        Key.PadRightTrigger => Key.Digit5,
        _ => key,
    };

    /// <summary>Select is for N, as a vote's no, or else for what Enter is.</summary>
    private Key OrderOf(Key key) => key != Key.PadSelect ? key : TakerOf(Key.N) == null ? Key.Enter : Key.N;

    private static bool IsArrow(Key key) => key is Key.Left or Key.Right or Key.Up or Key.Down;

    /// <summary>Whether the key is one that presses something, and neither steers, fights nor moves the frame.</summary>
    private bool Presses(Key key) =>
        key is Key.Enter or Key.Escape or Key.PadStart || StepOf(key) != 0
        || key is Key.Space or Key.PadSouth or Key.PadEast && Focus != null
        || key == Key.PadSouth && !Ui.Intent.IsFight
        || !(IsArrow(key) && Focus != null) && TakerOf(MeaningOf(key)) != null;

    private bool Hears(Key key, SceneObject? target)
    {
        Ui.Intent.Press(key);
        if (!Ui.Intent.AllowsKey)
            return false;
        focus.NoteStroke(isWayBack: MeaningOf(key) == Key.Escape || target.OrNone()?.Get<Button>() is { Shortcut: Key.Escape });
        return !target.Exists() || !Ui.Intent.WantsRest(target, focus.HasStrayed && Focus?.Source.Owner == target);
    }

    /// <summary>What the key would press now.</summary>
    private SceneObject? TargetOf(Key key) => key is Key.Enter or Key.Space or Key.PadSouth && Focus is { } framed && TakesEnter(framed)
        ? framed.Source.Owner
        : TakerOf(MeaningOf(key))?.Spot.Source.Owner;

    /// <summary>What only arrows set leaves Enter to the amber button.</summary>
    private static bool TakesEnter(in Spot spot) => !spot.Source.Owner.Get<Slider>().Exists() && !spot.Source.Owner.Get<Wheel>().Exists();

    /// <summary>Without a frame, Enter takes what that would begin at. An arrow takes no button that it can lead the frame to.</summary>
    private (Spot Spot, bool IsBinding)? TakerOf(Key key)
    {
        if (IsArrow(key))
            return UiReach.TakerOf(key) is { } page && (page.IsBinding || !UiReach.IsControl(page.Spot.Source.Owner)) ? page : null;
        if (key != Key.Enter)
            return UiReach.TakerOf(key);
        if (UiReach.Default is { } choice)
            return (choice, false);
        return UiReach.TakerOf(key)
            ?? (Focus == null && !Input.AxesWereRead && UiReach.Marked is { } marked && TakesEnter(marked) ? (marked, false) : null);
    }

    private bool Shortcut(Key key)
    {
        key = MeaningOf(key);
        if (key == Key.Escape && Aside.OrNone() is { } aside && UiReach.IsInSight(aside) && UiReach.TakerBeside(key) == null)
        {
            // The menu beside it stays.
            (Typing, Aside) = (null, null);
            return true;
        }

        return Press(TakerOf(key), key);
    }

    private bool Press((Spot Spot, bool IsBinding)? found, Key key)
    {
        if (found is not { } taker)
            return false;
        if (key != Key.Escape)
            focus.ExpectWindow();
        if (!taker.IsBinding)
            Tap(taker.Spot.Source.Owner);
        else
        {
            taker.Spot.Source.Owner.Get<KeyBinding>()!.Pressed.Run();
            Ui.Canvas.Rebuild();
        }

        return true;
    }

    private void Tap(SceneObject target)
    {
        Touches.Press(target, true);
        Touches.Press(target, false);
        Touches.Click(target);
        Ui.Canvas.Rebuild();
    }

    private bool Activate(Key key)
    {
        if (key is not (Key.Enter or Key.Space or Key.PadSouth) || Focus is not { } spot || !TakesEnter(spot))
            return false;
        if (!spot.TakesTouches)
        {
            // A button that is off keeps the key from all others, but not from what only wants to be hurried.
            return UiReach.Show == null;
        }

        if (spot.Source.Owner.Get<TextField>().OrNone() is { } field)
            field.Focus();
        else
        {
            focus.ExpectChoice();
            Tap(spot.Source.Owner);
        }

        return true;
    }

    private bool MoveFocus(Key key, bool isPressed)
    {
        Vector2 direction = key switch
        {
            Key.Left => -Vector2.UnitX,
            Key.Right => Vector2.UnitX,
            Key.Up => Vector2.UnitY,
            Key.Down => -Vector2.UnitY,
            _ => default,
        };
        var current = SeenFocus;
        if (key != Key.Tab && (direction == default || Input.AxesWereRead && current == null))
            return false;
        if (direction.Y != 0 && current?.Source.Owner.Get<Wheel>().OrNone() is { } wheel)
        {
            wheel.TurnBy(-(int)direction.Y);
            focus.NoteSetting();
            return true;
        }

        // A key that is held pushes a slider no further than to its end; pressed once more, it goes on from there.
        if (direction.X != 0 && current?.Source.Owner.Get<Slider>().OrNone() is { } slider
            && (slider.Nudge((int)direction.X) || !isPressed))
        {
            focus.NoteSetting();
            return true;
        }

        var controls = UiReach.Controls(current, Focus == null && current != null ? UiReach.Show : null);
        if (controls.Count == 0)
        {
            // A notice makes way for whoever leads the frame on, once he can have read it.
            if (!isPressed || !focus.GoesOn || UiReach.Show == null || !Ui.Intent.AllowsKey)
                return false;
            Press(UiReach.TakerOf(Key.Enter), Key.Enter);
            focus.Settle();
            return MoveFocus(key, isPressed: false);
        }

        if (current is not { } from)
            FocusOn(focus.NextToLeft() ?? UiReach.Choice ?? focus.NextToLost() ?? UiReach.Start ?? UiReach.FirstToRead ?? controls[0]);
        else if (key == Key.Tab)
            FocusOn(Next(ReadingOrder.Of(controls), from));
        else if ((focus.Before(direction) ?? Neighbours.Towards(direction, from, controls)) is { } next)
            FocusOn(next, direction);
        else
        {
            if (UiPointers.ScrollViewOf(from.Source.Owner).OrNone() is not { } view || !view.CanGoOn(direction))
                return false;
            view.GoOn(direction);
        }

        return true;
    }

    /// <summary>Lists whose rows are no controls have no other way to be read to their end. The list with the focus goes first.</summary>
    private bool Scroll(Key key)
    {
        int direction = key switch { Key.PageUp => -1, Key.PageDown => 1, _ => 0 };
        if (direction == 0)
            return false;
        var view = UiPointers.ScrollViewOf(Focus?.Source.Owner);
        var spots = Ui.Canvas.Spots;
        for (int i = spots.Length - 1; i >= 0 && view.OrNone() is not { CanScroll: true }; i--)
            view = UiReach.IsReachable(spots[i]) ? UiPointers.ScrollViewOf(spots[i].Source.Owner) : null;
        if (!view.Exists())
            return false;
        view.Leaf(direction);
        return true;
    }

    private static Spot Next(List<Spot> controls, Spot from) =>
        controls[(controls.IndexOf(from) + (Input.IsDown(Key.Shift) ? controls.Count - 1 : 1)) % controls.Count];

    private void FocusOn(Spot spot, Vector2 step = default)
    {
        var target = spot.Source.Owner;
        Ui.Intent.LeadOn();
        focus.MoveTo(target, spot.ScreenBounds, step);
        Typing = null;
        target.Get<TextField>().OrNone()?.Focus();
        UiPointers.ScrollViewOf(target).OrNone()?.Reveal(spot.ScreenBounds);
        Ui.Pointers.ForgetMouse();
    }
}
