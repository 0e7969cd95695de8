namespace Orvane.Engine;

/// <summary>
/// Decides what a key or gamepad button does in the interface: it types, moves the focus, clicks a button, or is left
/// to the game. README.md lists the order.
/// </summary>
internal sealed partial class UiKeyboard
{
    private readonly UiFocus focus = new();
    private float lastKeyAt = float.MinValue;

    /// <summary>
    /// Control that has the keyboard focus. Null while it is covered, gone, or the player doesn't use the focus.
    /// </summary>
    public Spot? Focus => focus.Focused;

    /// <summary>Control to highlight. See <see cref="UiFocus.Highlighted"/>.</summary>
    public Spot? Highlighted => focus.Highlighted;

    private static Ui Ui => Ui.Current;

    /// <summary>
    /// True if the next arrow key moves the focus back to the object, from which the player left the screen.
    /// </summary>
    public bool WouldReturnTo(SceneObject target)
    {
        if (focus.ReturnPlace is not { } place || target.Get<Widget>().OrNull() is not { } widget)
            return false;
        return widget.ScreenBounds.Contains(place.Centre);
    }

    /// <summary>Removes the focus from the layer in front. See <see cref="UiFocus.Hide"/>.</summary>
    public void HideFocus(bool untilAskedFor = true) => focus.Hide(untilAskedFor);

    /// <summary>Moves the focus to where the player expects it after what has changed since the last frame.</summary>
    public void UpdateFocus()
    {
        Ui.PressFilter.CheckForClosedPopup();
        focus.Update();
    }

    /// <summary>Gives the focus to the control, as if the player had moved it there.</summary>
    public void SetFocus(SceneObject control)
    {
        // The popup that remembers the focus may have opened in this frame.
        Ui.Canvas.Rebuild();
        focus.Update();
        focus.MoveForPlayer(control, control.Get<Widget>()?.ScreenBounds ?? default);
        Typing = null;
    }

    /// <summary>Gives the focus to the control if the player uses the focus and nothing covers the control.</summary>
    public void FollowTo(SceneObject control)
    {
        Ui.Canvas.Rebuild();
        if (!focus.IsInUse || Ui.Canvas.SpotOf(control) is not { } spot || !UiTargets.CanFocus(spot))
            return;
        SetFocus(control);

        // The player may still be mashing, and must not pay by that.
        if (MisclickGuard.Protects(control))
            MisclickGuard.NotePayment();
        UiPointers.ScrollViewOf(control).OrNull()?.ScrollIntoView(spot.ScreenBounds);
    }

    /// <summary>Clicks the control for the player, so that the focus moves on into what that opens.</summary>
    public void FollowAndClick(SceneObject control)
    {
        FollowTo(control);
        if (Focus?.Owner == control)
            focus.NoteClick();
        Click(control);
    }

    /// <summary>Handles a key press, a repeated key or a typed letter.</summary>
    /// <returns>False if the game should get the key.</returns>
    public bool Handle(in InputEvent input)
    {
        if (input.Key is Key.Shift or Key.Control)
            return false;

        if (PressFilter.HasSeen(lastKeyAt))
            ForgetLostTextField();
        if (input.Kind != InputKind.KeyRepeat)
            lastKeyAt = Time.CappedNow;

        bool isHandled = ScrollPage(input.Key) || TypeIntoField(input);
        if (isHandled)
            return true;

        // A popup that has opened since the last frame is in front already.
        Ui.PressFilter.CheckForClosedPopup();
        Ui.Canvas.Rebuild();
        focus.Update();

        var key = ResolveSelect(input.Key);
        bool isAttack = Ui.PressFilter.IsFighting && Input.IsFightKey(input.Key);
        if (isAttack && MisclickGuard.Protects(FindClickTarget(key)))
            return false;

        bool isPressed = input.Kind == InputKind.KeyDown;
        bool mayClick = isPressed && MayClick(key);

        // Keys that were meant for a text field that has disappeared click nothing.
        if (HasLostTextField)
            return mayClick;
        if (input.Kind == InputKind.Letter)
            return false;
        if (mayClick)
        {
            bool isAccepted = AcceptPress(input.Key, FindClickTarget(key));
            if (!isAccepted)
                return true;
        }

        bool isUsed = Use(key, isPressed);
        if (!isUsed && isPressed)
            PrepareForGame(key);
        return isUsed;
    }

    /// <summary>
    /// Keyboard key whose shortcut a gamepad button triggers. Any other key stays as it is. Buttons with the shortcuts
    /// 1 to 5 are in a row on the screen, and so are their five buttons on the gamepad.
    /// </summary>
    internal static Key KeyboardKeyOf(Key key) =>
        key switch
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

    private static bool IsArrow(Key key) => key is Key.Left or Key.Right or Key.Up or Key.Down;

    /// <summary>Sliders and wheels use only arrows, so Enter clicks the default button instead of them.</summary>
    private static bool UsesEnter(in Spot control) =>
        !control.Owner.Get<Slider>().Exists() && !control.Owner.Get<WheelPicker>().Exists();

    /// <summary>
    /// A gamepad's Select is N if anything reacts to N, such as "no" in a vote. Otherwise it is Enter.
    /// </summary>
    private Key ResolveSelect(Key key)
    {
        if (key != Key.PadSelect)
            return key;
        return FindShortcut(Key.N) == null ? Key.Enter : Key.N;
    }

    /// <summary>True if the key may click something now. Keys that move the focus, steer or fight don't.</summary>
    private bool MayClick(Key key)
    {
        if (key is Key.Enter or Key.Escape or Key.PadStart || TabStepOf(key) != 0)
            return true;
        bool hasFocus = Focus != null;
        if (hasFocus && key is Key.Space or Key.PadSouth or Key.PadEast)
            return true;
        if (key == Key.PadSouth && !Ui.PressFilter.IsFighting)
            return true;
        bool movesFocus = hasFocus && IsArrow(key);
        return !movesFocus && FindShortcut(KeyboardKeyOf(key)) != null;
    }

    /// <summary>Registers the key press.</summary>
    /// <returns>False if the player can't have meant the target.</returns>
    private bool AcceptPress(Key key, SceneObject? target)
    {
        Ui.PressFilter.PressKey(key);
        if (!Ui.PressFilter.AllowsKey)
            return false;

        bool isBackButton = target.OrNull()?.Get<Button>() is { Shortcut: Key.Escape };
        focus.NoteKey(isBack: isBackButton || KeyboardKeyOf(key) == Key.Escape);
        if (!target.Exists())
            return true;
        bool hasUnexpectedFocus = focus.HasMovedOn && Focus?.Owner == target;
        bool isBlocked = Ui.PressFilter.BlockIfMashing(target, hasUnexpectedFocus);
        return !isBlocked;
    }

    /// <summary>Lets the key do what it can in the interface.</summary>
    private bool Use(Key key, bool isPressed)
    {
        // Without a focus to move, Left and Right may turn the pages of a screen.
        if (isPressed && key is Key.Left or Key.Right && Focus == null)
        {
            bool hasTurnedPage = ClickShortcut(key);
            if (hasTurnedPage)
                return true;
        }

        bool isHandled = MoveFocus(key, isPressed);
        if (!isHandled && isPressed)
            isHandled = TurnTab(key) || ClickFocused(key) || ClickShortcut(key);
        return isHandled || IsArrow(key) && Focus != null;
    }

    /// <summary>Adapts the focus to a key press that nothing in the interface has used.</summary>
    private void PrepareForGame(Key key)
    {
        if (key == Key.Escape)
        {
            // The game will ask what the player wants to do.
            focus.NoteMayOpenWindow();
        }
        else if (Input.IsSteering)
        {
            // Once the player walks or fights, Space must no longer click a button. After a superfluous Enter or
            // Escape, the focus comes back to the same place.
            bool isSuperfluous = KeyboardKeyOf(key) is Key.Escape or Key.Enter or Key.Space;
            focus.Hide(untilAskedFor: false, keepPlace: isSuperfluous);
        }
    }

    /// <summary>Object that the key would click, or null.</summary>
    private SceneObject? FindClickTarget(Key key)
    {
        if (key is Key.Enter or Key.Space or Key.PadSouth && Focus is { } focused && UsesEnter(focused))
            return focused.Owner;
        return FindShortcut(KeyboardKeyOf(key))?.Spot.Owner;
    }

    private ShortcutTarget? FindShortcut(Key key)
    {
        var found = UiTargets.FindShortcut(key);
        if (IsArrow(key))
        {
            // An arrow moves the focus to a button instead of clicking it.
            bool isFocusable = found is { IsBinding: false } button && UiTargets.IsControl(button.Spot.Owner);
            return isFocusable ? null : found;
        }

        if (key != Key.Enter)
            return found;
        if (UiTargets.DefaultButton is { } defaultButton)
            return new ShortcutTarget(defaultButton, IsBinding: false);
        if (found != null || Focus != null || Input.IsSteering)
            return found;

        // Without a focus, Enter clicks the control at which the focus would start.
        if (UiTargets.MarkedStart is { } marked && UsesEnter(marked))
            return new ShortcutTarget(marked, IsBinding: false);
        return null;
    }

    /// <summary>Clicks the button that has the key as its shortcut, or runs the binding.</summary>
    private bool ClickShortcut(Key key)
    {
        key = KeyboardKeyOf(key);

        // Escape first leaves a side panel, and keeps the menu beside it open.
        bool isInSidePanel = ActiveSidePanel.OrNull() is { } sidePanel && UiTargets.HasControls(sidePanel);
        if (key == Key.Escape && isInSidePanel && UiTargets.FindShortcutInSidePanel(key) == null)
        {
            Typing = null;
            ActiveSidePanel = null;
            return true;
        }

        return Trigger(FindShortcut(key), key);
    }

    private bool Trigger(ShortcutTarget? found, Key key)
    {
        if (found is not { } target)
            return false;
        if (key != Key.Escape)
            focus.NoteMayOpenWindow();

        if (target.IsBinding)
        {
            target.Spot.Owner.Get<KeyBinding>()!.Pressed.Run();
            Ui.Canvas.Rebuild();
        }
        else
        {
            Click(target.Spot.Owner);
        }

        return true;
    }

    private void Click(SceneObject target)
    {
        Touches.Press(target, pressed: true);
        Touches.Press(target, pressed: false);
        Touches.Click(target);
        Ui.Canvas.Rebuild();
    }

    /// <summary>Clicks the focused control, or starts typing in a focused text field.</summary>
    private bool ClickFocused(Key key)
    {
        bool isClickKey = key is Key.Enter or Key.Space or Key.PadSouth;
        if (!isClickKey || Focus is not { } focused || !UsesEnter(focused))
            return false;

        // A disabled button keeps the key from all others, but an animation can be skipped.
        if (!focused.TakesTouches)
            return UiTargets.Skippable == null;

        if (focused.Owner.Get<TextField>().OrNull() is { } textField)
        {
            textField.Focus();
        }
        else
        {
            focus.NoteClick();
            Click(focused.Owner);
        }

        return true;
    }

    /// <summary>Moves the focus by an arrow key or Tab, or changes the value of a focused slider or wheel.</summary>
    /// <param name="isPressed">False if the key is held and repeats.</param>
    private bool MoveFocus(Key key, bool isPressed)
    {
        var direction = DirectionOf(key);
        var current = Highlighted;
        if (key != Key.Tab)
        {
            bool steersHero = Input.IsSteering && current == null;
            if (direction == Vector2.Zero || steersHero)
                return false;
        }

        if (current != null)
        {
            bool hasChangedValue = ChangeValue(current.Value.Owner, direction, isPressed);
            if (hasChangedValue)
                return true;
        }

        // Behind an animation that Enter skips, the controls can be reached all the same.
        bool isBehindSkippable = Focus == null && current != null;
        var controls = UiTargets.FocusableControls(current, isBehindSkippable ? UiTargets.Skippable : null);
        if (controls.Count == 0)
            return isPressed && DismissNotice(key);

        if (current is not { } from)
        {
            GoTo(FindFirstFocus() ?? controls[0]);
            return true;
        }

        if (key == Key.Tab)
        {
            GoTo(FindNextToRead(controls, from));
            return true;
        }

        var next = focus.FindWayBack(direction) ?? DirectionalNavigation.FindTarget(direction, from, controls);
        if (next is not { } target)
            return ScrollOn(from, direction);
        GoTo(target, direction);
        return true;
    }

    private static Vector2 DirectionOf(Key key) =>
        key switch
        {
            Key.Left => -Vector2.UnitX,
            Key.Right => Vector2.UnitX,
            Key.Up => Vector2.UnitY,
            Key.Down => -Vector2.UnitY,
            _ => Vector2.Zero,
        };

    /// <summary>Turns a wheel by Up and Down, or moves a slider by Left and Right.</summary>
    private bool ChangeValue(SceneObject control, Vector2 direction, bool isPressed)
    {
        if (direction.Y != 0 && control.Get<WheelPicker>().OrNull() is { } wheel)
        {
            wheel.TurnBy(-(int)direction.Y);
        }
        else if (direction.X != 0 && control.Get<Slider>().OrNull() is { } slider)
        {
            // At the end of a slider, a held key stops. A new press moves the focus on.
            bool hasMoved = slider.Nudge((int)direction.X);
            if (!hasMoved && isPressed)
                return false;
        }
        else
        {
            return false;
        }

        focus.NoteValueChange();
        return true;
    }

    /// <summary>
    /// Closes a notice that has no buttons, once the player can have read it, and then moves the focus below the
    /// notice.
    /// </summary>
    private bool DismissNotice(Key key)
    {
        if (!focus.IsInUseSincePreviousLayer || UiTargets.Skippable == null || !Ui.PressFilter.AllowsKey)
            return false;
        Trigger(UiTargets.FindShortcut(Key.Enter), Key.Enter);
        focus.Update();
        return MoveFocus(key, isPressed: false);
    }

    /// <summary>Where the focus starts when the player asks for it by an arrow or Tab.</summary>
    private Spot? FindFirstFocus() =>
        focus.FindNearReturnPlace()
        ?? UiTargets.MainControl
        ?? focus.FindSuccessor()
        ?? UiTargets.InitialFocus
        ?? UiTargets.FirstToRead;

    private static Spot FindNextToRead(List<Spot> controls, Spot from)
    {
        var ordered = ReadingOrder.Of(controls);
        int step = Input.IsDown(Key.Shift) ? -1 : 1;
        return ordered[(ordered.IndexOf(from) + step + ordered.Count) % ordered.Count];
    }

    /// <summary>Scrolls the list around the control, if there is more to see in that direction.</summary>
    private static bool ScrollOn(Spot control, Vector2 direction)
    {
        if (UiPointers.ScrollViewOf(control.Owner).OrNull() is not { } list || !list.CanGoOn(direction))
            return false;
        list.GoOn(direction);
        return true;
    }

    /// <summary>Scrolls a list by PageUp or PageDown: the one with the focus, or else the frontmost.</summary>
    private bool ScrollPage(Key key)
    {
        if (key is not (Key.PageUp or Key.PageDown))
            return false;

        var list = UiPointers.ScrollViewOf(Focus?.Owner);
        var spots = Ui.Canvas.Spots;
        for (int i = spots.Length - 1; i >= 0 && list.OrNull() is not { CanScroll: true }; i--)
            list = UiTargets.IsReachable(spots[i]) ? UiPointers.ScrollViewOf(spots[i].Owner) : null;
        if (!list.Exists())
            return false;
        list.Leaf(key == Key.PageDown ? 1 : -1);
        return true;
    }

    private void GoTo(Spot control, Vector2 arrowDirection = default)
    {
        Ui.PressFilter.NoteFocusMoved();
        focus.MoveForPlayer(control.Owner, control.ScreenBounds, arrowDirection);
        Typing = null;
        control.Owner.Get<TextField>().OrNull()?.Focus();
        UiPointers.ScrollViewOf(control.Owner).OrNull()?.ScrollIntoView(control.ScreenBounds);
        Ui.Pointers.ForgetMouse();
    }
}
