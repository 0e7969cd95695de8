namespace Orvane.Engine;

/// <summary>Gives keys to the text field that is being typed in, to buttons with a shortcut, and to the focus frame.</summary>
internal sealed class UiKeyboard
{
    private SceneObject? focused;
    private char highSurrogate;

    public TextField? Typing
    {
        get => field.OrNone() is { IsShown: true } shown ? shown : null;
        set;
    }

    /// <summary>The control that wears the focus frame. It loses the frame when it is covered or switched off.</summary>
    public Spot? Focus
    {
        get
        {
            foreach (var spot in focused.Exists() ? Ui.Canvas.Spots : default)
            {
                if (spot.Source.Owner == focused && IsReachable(spot))
                    return spot;
            }

            return null;
        }
    }

    private static Ui Ui => Ui.Current;

    /// <summary>Whether a player would expect something to happen on clicking it.</summary>
    public static bool IsControl(SceneObject target) =>
        target.Get<Button>().OrNone()?.Style != null || target.Get<Slider>().Exists() || target.Get<TextField>().Exists()
        || target.Get<Wheel>().Exists();

    public void HideFrame() => focused = null;

    public void Frame(SceneObject control) => (focused, Typing) = (control, null);

    /// <summary>True if the interface has used the key, so that the game must not see it.</summary>
    public bool Take(in InputEvent input)
    {
        if (input.Key is Key.Shift or Key.Control)
            return false;
        if (Scroll(input.Key))
            return true;
        if (Typing.OrNone() is { } field && Ui.Reaches(field.Owner) && !IsCovered(field.Owner))
            return Type(field, input);
        if (input.Kind == InputKind.Letter)
            return false;

        // Arrows that turn a screen's pages do so until Tab has brought the focus frame.
        if (input.Key is Key.Left or Key.Right && input.Kind == InputKind.KeyDown && Focus == null && Shortcut(input.Key))
            return true;
        return MoveFocus(input.Key) || input.Kind == InputKind.KeyDown && (Activate(input.Key) || Shortcut(input.Key));
    }

    private static bool IsCovered(SceneObject target)
    {
        foreach (var spot in Ui.Canvas.Spots)
        {
            if (spot.Source.Owner == target && spot.Source is TouchArea)
                return !IsReachable(spot);
        }

        return false;
    }

    /// <summary>Whether a touch could get to it, if need be after scrolling.</summary>
    public static bool IsReachable(in Spot spot)
    {
        if (!spot.TakesTouches || !Ui.Reaches(spot.Source.Owner))
            return false;
        var owner = spot.Source.Owner;
        var centre = spot.ScreenBounds.Centre;
        if (spot.Clip.Contains(centre))
            return Ui.Canvas.AreaAt(centre).OrNone()?.Owner.IsInside(owner) == true;
        return UiPointers.ScrollViewOf(owner).OrNone() is { } view
            && Ui.Canvas.AreaAt(spot.Clip.Centre).OrNone()?.Owner.IsInside(view.Owner) == true;
    }

    private static bool Shortcut(Key key)
    {
        key = key switch { Key.PadSouth => Key.Enter, Key.PadStart or Key.PadEast => Key.Escape, _ => key };
        var spots = Ui.Canvas.Spots;
        for (int i = spots.Length - 1; i >= 0; i--)
        {
            var owner = spots[i].Source.Owner;
            if (owner.Get<Button>().OrNone() is { IsShown: true } button && button.Shortcut == key && IsReachable(spots[i]))
            {
                Tap(owner);
                return true;
            }

            if (owner.Get<KeyBinding>().OrNone() is { IsShown: true } binding && binding.Key == key && IsReachable(spots[i]))
            {
                binding.Pressed.Run();
                Ui.Canvas.Rebuild();
                return true;
            }
        }

        return false;
    }

    private static void Tap(SceneObject target)
    {
        Touches.Press(target, true);
        Touches.Press(target, false);
        Touches.Click(target);
        Ui.Canvas.Rebuild();
    }

    private static List<Spot> Controls() => [.. Ui.Canvas.Spots.ToArray().Where(spot => IsControl(spot.Source.Owner) && IsReachable(spot))];

    private static bool Finishes(TextField field, Key key) =>
        key is Key.Escape or Key.Tab || key == Key.Enter && (!field.Multiline || Input.IsDown(Key.Control));

    private bool Type(TextField field, in InputEvent input)
    {
        if (input.Kind == InputKind.Letter && char.IsHighSurrogate(input.Letter))
            highSurrogate = input.Letter;
        else if (input.Kind == InputKind.Letter)
            field.Insert(char.IsLowSurrogate(input.Letter) ? $"{highSurrogate}{input.Letter}" : $"{input.Letter}");
        else if (input.Kind == InputKind.KeyDown && Finishes(field, input.Key))
            Finish(field, input.Key);
        else
            field.Edit(input.Key, Input.IsDown(Key.Control), Input.IsDown(Key.Shift));
        return true;
    }

    private void Finish(TextField field, Key key)
    {
        if (key == Key.Tab)
        {
            focused = field.Owner;
            MoveFocus(key);
        }
        else if (key == Key.Enter && field.Submitted.Count > 0)
            field.Submitted.Run();
        else if (!Shortcut(key) && key == Key.Escape)
            Typing = null;
    }

    private bool Activate(Key key)
    {
        if (key is not (Key.Enter or Key.Space or Key.PadSouth) || Focus?.Source.Owner is not { } target
            || target.Get<Slider>().Exists() || target.Get<Wheel>().Exists())
            return false;
        if (target.Get<TextField>().OrNone() is { } field)
            field.Focus();
        else
            Tap(target);
        return true;
    }

    private bool MoveFocus(Key key)
    {
        Vector2 direction = key switch
        {
            Key.Left => -Vector2.UnitX,
            Key.Right => Vector2.UnitX,
            Key.Up => Vector2.UnitY,
            Key.Down => -Vector2.UnitY,
            _ => default,
        };
        var wheel = direction == default ? null : Focus?.Source.Owner.Get<Wheel>();
        if (key != Key.Tab && (direction == default || Input.AxesWereRead && !wheel.Exists()))
            return false;
        if (direction.Y != 0 && wheel.Exists())
        {
            wheel.TurnBy(-(int)direction.Y);
            return true;
        }

        var current = Focus;
        if (direction.X != 0 && current?.Source.Owner.Get<Slider>().OrNone() is { } slider)
        {
            slider.Nudge((int)direction.X);
            return true;
        }

        var controls = Controls();
        if (controls.Count == 0)
            return false;
        FocusOn(current is not { } from ? controls[0] : key == Key.Tab ? Next(controls, from) : Nearest(controls, from, direction));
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
            view = IsReachable(spots[i]) ? UiPointers.ScrollViewOf(spots[i].Source.Owner) : null;
        view.OrNone()?.Leaf(direction);
        return view.Exists();
    }

    private static Spot Next(List<Spot> controls, Spot from) =>
        controls[(controls.IndexOf(from) + (Input.IsDown(Key.Shift) ? controls.Count - 1 : 1)) % controls.Count];

    private static Spot Nearest(List<Spot> controls, Spot from, Vector2 direction)
    {
        Vector2 Way(Spot to) => to.ScreenBounds.Centre - from.ScreenBounds.Centre;
        float Ahead(Spot to) => Vector2.Dot(Way(to), direction);
        float Aside(Spot to) => (Way(to) - direction * Ahead(to)).Length();
        return controls.Where(to => Ahead(to) > 1).OrderBy(to => Ahead(to) + 3 * Aside(to)).FirstOrDefault(from);
    }

    private void FocusOn(Spot spot)
    {
        focused = spot.Source.Owner;
        Typing = null;
        focused.Get<TextField>().OrNone()?.Focus();
        UiPointers.ScrollViewOf(focused).OrNone()?.Reveal(spot.ScreenBounds);
        Ui.Pointers.ForgetMouse();
    }
}
