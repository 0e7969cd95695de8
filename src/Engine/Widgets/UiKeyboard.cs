namespace Orvane.Engine;

/// <summary>
/// Decides what a key or gamepad button does in the interface. <see cref="Handle"/> lists who gets a key first.
/// </summary>
internal sealed class UiKeyboard
{
    private readonly UiFocus focus = new();
    private readonly TextTyping typing = new();

    /// <summary>Side panel that the player has touched last, or null.</summary>
    private FocusOrder? touchedSidePanel;

    /// <summary>
    /// Control that has the keyboard focus. Null while it is covered, gone, or the player doesn't use the focus.
    /// </summary>
    public Spot? Focus => focus.Focused;

    /// <summary>Control to highlight: the focused one, or the text field that is being typed in.</summary>
    public Spot? Highlighted
    {
        get
        {
            bool isTyping = focus.IsShown && Typing != null;
            return isTyping ? Ui.Canvas.SpotOf(Typing!.Owner) : focus.Highlighted;
        }
    }

    /// <summary>See <see cref="UiFocus.HasMovedOn"/>.</summary>
    public bool HasMovedOn => focus.HasMovedOn;

    /// <summary>Text field that the player types into, or null.</summary>
    public TextField? Typing
    {
        get => typing.Field;
        set => typing.Field = value;
    }

    /// <summary>
    /// Side panel that the player types into, has moved the focus to or has touched last. See
    /// <see cref="FocusOrder.IsSidePanel"/>.
    /// </summary>
    public FocusOrder? UsedSidePanel =>
        UiTargets.SidePanelOf(Typing?.Owner) ?? UiTargets.SidePanelOf(Focus?.Owner) ?? touchedSidePanel.OrNull();

    private static Ui Ui => Ui.Current;

    public static bool IsArrow(Key key) => key is Key.Left or Key.Right or Key.Up or Key.Down;

    /// <summary>True for Enter and Escape, to which the game reacts outside of fights.</summary>
    public static bool IsMenuKey(Key key) => key is Key.Enter or Key.Escape or Key.PadStart;

    /// <summary>
    /// Keyboard key whose shortcut a gamepad button triggers. Any other key stays as it is. Buttons with the shortcuts
    /// 1 to 5 are in a row on the screen, and so are their five buttons on the gamepad.
    /// </summary>
    public static Key KeyboardKeyOf(Key key) =>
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

    /// <summary>
    /// True if the focus will come back to the object, because the player has left the screen from there.
    /// </summary>
    public bool WouldReturnTo(SceneObject target) => focus.WillReturnTo(target);

    /// <summary>Hides the focus, because the player uses mouse or touch.</summary>
    public void HideFocus() => focus.Hide();

    /// <summary>Leaves the arrow keys to the hero, because the player steers by the stick.</summary>
    public void LeaveFocus() => focus.Leave(returnsLater: false);

    /// <summary>Moves the focus after what has changed since the last frame.</summary>
    public void UpdateFocus()
    {
        Ui.PressFilter.Watch();
        focus.Update();
    }

    /// <summary>Gives the focus to the control, as if the player had moved it there.</summary>
    public void SetFocus(SceneObject control)
    {
        // The control, or the popup that it is in, may have appeared in this frame.
        Ui.Canvas.Rebuild();
        focus.Update();
        if (Ui.Canvas.SpotOf(control) is not { } spot)
            return;
        focus.MoveTo(spot);
        Typing = null;
    }

    /// <summary>
    /// Gives the focus to the control, if the player uses the focus, as soon as the control can be reached.
    /// </summary>
    public void FollowTo(SceneObject control)
    {
        if (!focus.IsInUse)
            return;
        Ui.Canvas.Rebuild();
        focus.MoveSoonTo(control);
        focus.Update();

        // The player may still be mashing, and must not pay by that.
        if (MisclickGuard.Protects(control))
            MisclickGuard.NotePayment();
    }

    /// <summary>Clicks the control for the player, so that the focus moves on into what that opens.</summary>
    public void FollowAndClick(SceneObject control)
    {
        FollowTo(control);
        focus.NoteClick(control);
        Click(control);
    }

    /// <summary>Call this when the player has touched or clicked something, or nothing.</summary>
    public void OnTouch(SceneObject? touched)
    {
        touchedSidePanel = UiTargets.SidePanelOf(touched);
        typing.OnTouch(touched);
    }

    /// <summary>Call this after a click by mouse or touch.</summary>
    public void OnClick(SceneObject clicked) => typing.OnClick(clicked);

    /// <summary>Handles a key press, a repeated key or a typed letter.</summary>
    /// <returns>False if the game should get the key.</returns>
    public bool Handle(in InputEvent input)
    {
        if (input.Key is Key.Shift or Key.Control)
            return false;

        // A popup that has opened since the last frame is in front already.
        Ui.PressFilter.Watch();
        Ui.Canvas.Rebuild();
        focus.Update();

        var key = input.Key;
        bool isPressed = input.Kind == InputKind.KeyDown;
        bool wasWriting = typing.IsWriting;
        if (ScrollList(key) || typing.Handle(input))
            return true;
        if (input.Kind == InputKind.Letter)
            return false;
        if (ChangeValue(key, isPressed) || MoveFocus(key))
            return true;
        if (isPressed && (LeaveSidePanel(key) || Click(key, endsText: wasWriting)))
            return true;

        if (isPressed)
            PrepareForGame(key);
        bool isForFocus = IsArrow(key) && Focus != null;
        return isForFocus;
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

    /// <summary>Page Up and Page Down scroll the list with the focus, or else the frontmost one.</summary>
    private bool ScrollList(Key key)
    {
        if (key is not (Key.PageUp or Key.PageDown))
            return false;

        var list = UiPointers.ScrollViewOf(Focus?.Owner);
        var spots = Ui.Canvas.Spots;
        for (int i = spots.Length - 1; i >= 0 && list.OrNull() is not { CanScroll: true }; i--)
            list = UiTargets.IsReachable(spots[i]) ? UiPointers.ScrollViewOf(spots[i].Owner) : null;
        list.OrNull()?.Leaf(key == Key.PageDown ? 1 : -1);
        return list.Exists();
    }

    /// <summary>Up and Down turn a focused wheel, Left and Right move a focused slider.</summary>
    private bool ChangeValue(Key key, bool isPressed)
    {
        var direction = DirectionOf(key);
        if (direction.Y != 0 && Focus?.Owner.Get<WheelPicker>().OrNull() is { } wheel)
        {
            wheel.TurnBy(-(int)direction.Y);
            return true;
        }

        if (direction.X == 0 || Focus?.Owner.Get<Slider>().OrNull() is not { } slider)
            return false;

        // At the end of a slider, a held key stops, and a new press moves the focus on.
        bool hasMoved = slider.Nudge((int)direction.X);
        return hasMoved || !isPressed;
    }

    /// <summary>Arrows and Tab move the focus, or show it at its start.</summary>
    private bool MoveFocus(Key key)
    {
        var arrow = DirectionOf(key);
        if (arrow == Vector2.Zero && key != Key.Tab)
            return false;

        if (Highlighted is not { } current)
            return ShowFocus(key);

        // Behind an animation that Enter skips, the controls can be reached all the same.
        var controls = UiTargets.FocusableControls(Focus == null ? UiTargets.Skippable : null);
        if (key == Key.Tab)
            return GoTo(FindNextInLayout(controls, current));
        if (GoTo(focus.FindWayBack(arrow) ?? ArrowNavigation.FindTarget(controls, current, arrow), arrow))
            return true;

        var list = UiPointers.ScrollViewOf(current.Owner).OrNull();
        bool canScroll = list?.CanGoOn(arrow) == true;
        if (canScroll)
            list!.GoOn(arrow);
        return canScroll;
    }

    private bool ShowFocus(Key key)
    {
        // A notice without buttons makes way for the focus below it.
        bool isDismissed = focus.IsBelowNotice && Ui.PressFilter.AllowsKey;
        if (isDismissed && ClickTargets.FindShortcut(Key.Enter) is { } notice)
        {
            Click(notice);
            focus.Update();
            return Highlighted != null && MoveFocus(key);
        }

        // Without a focus, the arrows belong to the hero, or turn the pages of a screen.
        bool isTaken = IsArrow(key) && (Input.IsSteering || ClickTargets.FindShortcut(key) != null);
        return !isTaken && GoTo(focus.FindStart());
    }

    private static Spot? FindNextInLayout(List<Spot> controls, Spot current)
    {
        if (controls.Count == 0)
            return null;
        int step = Input.IsDown(Key.Shift) ? -1 : 1;
        int next = controls.IndexOf(current) + step;
        return controls[(next + controls.Count) % controls.Count];
    }

    private bool GoTo(Spot? target, Vector2 arrow = default)
    {
        if (target is not { } control)
            return false;
        Ui.PressFilter.NoteFocusMoved();
        focus.MoveTo(control, arrow);
        Typing = null;
        control.Owner.Get<TextField>().OrNull()?.Focus();
        Ui.Pointers.ForgetMouse();
        return true;
    }

    /// <summary>Escape first leaves a side panel, and keeps the menu beside it open.</summary>
    private bool LeaveSidePanel(Key key)
    {
        if (KeyboardKeyOf(key) != Key.Escape || UsedSidePanel is not { } sidePanel)
            return false;
        bool isCovered = !UiTargets.FocusableControls().Exists(spot => UiTargets.SidePanelOf(spot.Owner) == sidePanel);
        if (isCovered || ClickTargets.FindShortcut(Key.Escape, sidePanel) != null)
            return false;

        Typing = null;
        touchedSidePanel = null;
        if (UiTargets.SidePanelOf(Focus?.Owner) != null)
            focus.Leave(returnsLater: false);
        return true;
    }

    /// <summary>Clicks what the key is for, unless the player can't have meant that.</summary>
    /// <param name="endsText">True if the player has just written a text, and so certainly means the key.</param>
    private bool Click(Key key, bool endsText)
    {
        var target = ClickTargets.Find(key, typing.Uncovered);
        if (Ui.PressFilter.IsForFight(key, target?.Spot.Owner))
            return false;
        bool isAccepted = Ui.PressFilter.AcceptsKey(key, target?.Spot.Owner);
        if (!isAccepted && !endsText)
            return true;

        if (target == null)
            return LeaveText(key);
        Click(target.Value);

        // What the click opens gets a focus. Escape closes something, and an arrow only turns a page.
        if (KeyboardKeyOf(key) != Key.Escape && !IsArrow(key))
            focus.Show();
        return true;
    }

    private bool LeaveText(Key key)
    {
        bool leavesText = KeyboardKeyOf(key) == Key.Escape && Typing != null;
        if (leavesText)
            Typing = null;
        return leavesText;
    }

    private void Click(in ClickTarget target)
    {
        // A disabled button does nothing, but keeps the key from all others.
        if (!target.Spot.TakesTouches)
            return;

        var owner = target.Spot.Owner;
        var binding = target.Binding.OrNull();
        bool wasSelected = binding == null && UiTargets.IsSelected(owner);
        focus.NoteClick(owner);
        if (binding != null)
            binding.Pressed.Run();
        else if (owner.Get<TextField>().OrNull() is not { } textField)
            Click(owner);
        else if (Typing == textField)
            textField.Submitted.Run();
        else
            textField.Focus();

        Ui.Canvas.Rebuild();
        if (wasSelected)
            focus.GoOn();
    }

    private static void Click(SceneObject control)
    {
        Touches.Press(control, pressed: true);
        Touches.Press(control, pressed: false);
        Touches.Click(control);
    }

    /// <summary>Adapts the focus to a key that nothing in the interface has used.</summary>
    private void PrepareForGame(Key key)
    {
        if (key == Key.Escape)
        {
            // The game will ask what the player wants to do.
            focus.Show();
        }
        else if (Input.IsSteering)
        {
            // Once the player walks or fights, Space must no longer click a button. After a superfluous Enter or
            // Escape, the focus comes back to the same place.
            bool isSuperfluous = KeyboardKeyOf(key) is Key.Escape or Key.Enter or Key.Space;
            focus.Leave(returnsLater: isSuperfluous);
        }
    }
}
