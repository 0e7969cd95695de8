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

    /// <summary>
    /// True if the focused control has disappeared, and the player hasn't pressed anything since the focus moved on.
    /// </summary>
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
    public void MoveFocusTo(SceneObject control)
    {
        if (!focus.IsInUse)
            return;
        Ui.Canvas.Rebuild();
        focus.MoveSoonTo(control);
        focus.Update();

        // A player who is still mashing must not buy something there by accident.
        if (MisclickGuard.Protects(control))
            MisclickGuard.NotePayment();
    }

    /// <summary>Clicks the control for the player. The focus moves on to what the click opens.</summary>
    public void MoveFocusAndClick(SceneObject control)
    {
        MoveFocusTo(control);
        focus.NoteClick(control);
        ClickOnce(control);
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

        // Several keys may arrive in one frame, and the key before may have opened a popup.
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

        // An arrow that leads to no other control must not move the hero.
        bool isForFocus = IsArrow(key) && Focus != null;
        if (isPressed && !isForFocus)
            PrepareForGame(key);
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

    /// <summary>Page Up and Page Down scroll a list by a page.</summary>
    private bool ScrollList(Key key)
    {
        if (key is not (Key.PageUp or Key.PageDown))
            return false;

        var list = FindListToScroll();
        list?.Leaf(key == Key.PageDown ? 1 : -1);
        return list != null;
    }

    /// <summary>Finds the list with the focus, or else the frontmost one that can scroll.</summary>
    private ScrollView? FindListToScroll()
    {
        if (UiPointers.ScrollViewOf(Focus?.Owner).OrNull() is { CanScroll: true } focusedList)
            return focusedList;

        var spots = Ui.Canvas.Spots;
        for (int i = spots.Length - 1; i >= 0; i--)
        {
            var list = UiPointers.ScrollViewOf(spots[i].Owner).OrNull();
            if (list is { CanScroll: true } && UiTargets.IsReachable(spots[i]))
                return list;
        }

        return null;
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

        // The focus also moves behind an animation that Enter skips.
        var skippable = Focus == null ? UiTargets.Skippable : null;
        var controls = UiTargets.FocusableControls(skippable);
        if (key == Key.Tab)
            return GoTo(FindNextInLayout(controls, current));
        var target = focus.FindWayBack(arrow) ?? ArrowNavigation.FindTarget(controls, current, arrow);
        return GoTo(target, arrow) || ScrollBy(arrow, current);
    }

    /// <summary>Scrolls the list that the control is in. Returns false at the end of the list.</summary>
    private static bool ScrollBy(Vector2 arrow, in Spot control)
    {
        if (UiPointers.ScrollViewOf(control.Owner).OrNull() is not { } list || !list.CanGoOn(arrow))
            return false;
        list.GoOn(arrow);
        return true;
    }

    /// <summary>Shows the focus at its start, unless the arrow key is for something else.</summary>
    private bool ShowFocus(Key key)
    {
        // If only a notice without buttons covers the focused control, the key closes the notice and moves the focus.
        bool isDismissed = focus.IsBelowNotice && Ui.PressFilter.AllowsKey;
        if (isDismissed && ClickTargets.FindShortcut(Key.Enter) is { } notice)
        {
            Trigger(notice);
            focus.Update();
            return Highlighted != null && MoveFocus(key);
        }

        // Without a focus, the arrow keys move the hero, or turn the pages of a screen.
        bool hasOtherUse = IsArrow(key) && (Input.IsSteering || ClickTargets.FindShortcut(key) != null);
        return !hasOtherUse && GoTo(focus.FindStart());
    }

    /// <summary>Finds the next control for Tab, or the one before for Shift+Tab.</summary>
    private static Spot? FindNextInLayout(List<Spot> controls, Spot current)
    {
        if (controls.Count == 0)
            return null;
        int step = Input.IsDown(Key.Shift) ? -1 : 1;
        int next = controls.IndexOf(current) + step;
        return controls[(next + controls.Count) % controls.Count];
    }

    /// <summary>Moves the focus to the control. Returns false if there is none.</summary>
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

    /// <summary>Escape first leaves a side panel. Only the next press closes the menu beside it.</summary>
    private bool LeaveSidePanel(Key key)
    {
        if (KeyboardKeyOf(key) != Key.Escape || UsedSidePanel is not { } sidePanel)
            return false;
        bool isCovered = !UiTargets.FocusableControls().Exists(spot => UiTargets.SidePanelOf(spot.Owner) == sidePanel);
        bool hasCloseButton = ClickTargets.FindShortcut(Key.Escape, sidePanel) != null;
        if (isCovered || hasCloseButton)
            return false;

        Typing = null;
        touchedSidePanel = null;
        if (UiTargets.SidePanelOf(Focus?.Owner) != null)
            focus.Leave(returnsLater: false);
        return true;
    }

    /// <summary>Clicks what the key is for, unless the player can't have meant that.</summary>
    /// <param name="endsText">True if the player has just written a text, and so certainly means the key.</param>
    /// <returns>False if the game should get the key.</returns>
    private bool Click(Key key, bool endsText)
    {
        var target = ClickTargets.Find(key, typing.Uncovered);
        var owner = target?.Spot.Owner;
        if (Ui.PressFilter.IsForFight(key, owner))
            return false;
        bool isAccepted = Ui.PressFilter.AcceptsKey(key, owner);
        if (!isAccepted && !endsText)
            return true;

        if (target == null)
            return LeaveText(key);
        Trigger(target.Value);

        // The player uses keys, so what the click opens shows its focus. Escape only closes something, and an arrow
        // only turns a page.
        if (KeyboardKeyOf(key) != Key.Escape && !IsArrow(key))
            focus.Show();
        return true;
    }

    /// <summary>Escape ends the typing if there is nothing else for it to close.</summary>
    private bool LeaveText(Key key)
    {
        bool leavesText = KeyboardKeyOf(key) == Key.Escape && Typing != null;
        if (leavesText)
            Typing = null;
        return leavesText;
    }

    /// <summary>Does what a click on the target would do, and moves the focus if necessary.</summary>
    private void Trigger(in ClickTarget target)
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
        else if (owner.Get<TextField>().OrNull() is { } textField)
            EnterOrSend(textField);
        else
            ClickOnce(owner);

        // A click on the open tab or selected row does nothing, so the focus moves on into the page.
        Ui.Canvas.Rebuild();
        if (wasSelected)
            focus.GoOn();
    }

    /// <summary>The first press starts the typing, the next one sends the text.</summary>
    private void EnterOrSend(TextField textField)
    {
        if (Typing == textField)
            textField.Submitted.Run();
        else
            textField.Focus();
    }

    private static void ClickOnce(SceneObject control)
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
            // The game opens a menu or a question, which then shows its focus.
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
