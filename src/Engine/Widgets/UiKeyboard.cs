namespace Orvane.Engine;

/// <summary>
/// Decides what a key or gamepad button does in the interface. <see cref="Handle"/> shows which use of a key comes
/// first.
/// </summary>
internal sealed class UiKeyboard
{
    /// <summary>Side panel that the player has touched last, or null.</summary>
    private FocusOrder? touchedSidePanel;

    /// <summary>Control that a key has clicked last, or null.</summary>
    private SceneObject? lastClicked;

    /// <summary>Decides whether a key may click a control. By default, all keys may.</summary>
    public KeyRule ChooseEffect { get; set; } = static (_, _, _) => KeyEffect.Normal;

    public TextTyping Typing { get; } = new();

    public UiFocus Focus { get; } = new();

    /// <summary>
    /// Control on which keys act now, or null. This is the text field while the player types. It is null while the
    /// player uses mouse or touch, and while something covers the control.
    /// </summary>
    public Spot? FocusedControl
    {
        get
        {
            if (!Focus.IsUsingKeys || Typing.ActiveField.OrNull() is not { } textField)
                return Focus.FocusedControl;
            return Ui.Canvas.SpotOf(textField.Owner) is { } spot && !UiTargets.IsCovered(spot) ? spot : null;
        }
    }

    /// <summary>
    /// Side panel that the player is using, such as the chat, or null. The player uses a panel by typing there, by
    /// moving the focus there, or by touching it last. See <see cref="FocusOrder.IsSidePanel"/>.
    /// </summary>
    public FocusOrder? UsedSidePanel =>
        UiTargets.SidePanelOf(Typing.Field.OrNull()?.Owner)
        ?? UiTargets.SidePanelOf(FocusedControl?.Owner)
        ?? touchedSidePanel.OrNull();

    private static Ui Ui => Ui.Current;

    public static bool IsArrow(Key key) => key is Key.Left or Key.Right or Key.Up or Key.Down;

    /// <summary>
    /// Returns the keyboard key that does the same as a gamepad button. Returns any other key unchanged. The shortcuts
    /// 1 to 5 belong to a row of buttons on the screen, and are in the same order on the gamepad.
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

    /// <summary>Moves the focus to the control, as if the player had done it with a key.</summary>
    public void SetFocus(SceneObject control)
    {
        // The control, or the popup that it is in, may have appeared in this frame.
        Ui.Canvas.Rebuild();
        Focus.Update();
        if (Ui.Canvas.SpotOf(control) is not { } spot)
            return;
        Focus.MoveTo(spot);
        Typing.Field = null;
    }

    /// <summary>
    /// Moves the focus to a control that the game has chosen, as soon as the player can reach that control. Does
    /// nothing while the player uses mouse or touch, types, or steers a hero.
    /// </summary>
    public void MoveFocusTo(SceneObject control)
    {
        if (!Focus.IsUsingKeys || Ui.IsTyping || Input.IsSteering)
            return;
        Ui.Canvas.Rebuild();
        Focus.MoveSoonTo(control);
        Focus.Update();
    }

    /// <summary>Call this when a finger or mouse button goes down.</summary>
    /// <param name="touched">Object under the finger or mouse, or null if there is none.</param>
    public void OnTouch(SceneObject? touched)
    {
        touchedSidePanel = UiTargets.SidePanelOf(touched);
        Typing.OnTouch(touched);
    }

    /// <summary>
    /// Handles a key press, the repetition of a held key, or a typed letter. Tries the possible uses one after another,
    /// and stops at the first one that applies.
    /// </summary>
    /// <returns>True if the interface has used the key. False if the game should get it.</returns>
    public bool Handle(in InputEvent input)
    {
        var key = input.Key;
        if (key is Key.Shift or Key.Control)
            return false;

        // Several keys may arrive in one frame, and the previous key may have opened a popup.
        Ui.Canvas.Rebuild();
        Focus.Update();

        // Page Up and Page Down scroll a list even while the player types, because texts have no use for them.
        if (TryScrollPage(key))
            return true;

        // A text field comes before all other uses: arrows move its caret, and letters are no shortcuts there.
        bool wasWriting = Typing.IsWriting;
        if (Typing.TryHandle(input))
            return true;
        return input.Kind != InputKind.Letter && HandleOutsideText(key, input.Kind == InputKind.KeyDown, wasWriting);
    }

    /// <summary>Handles a key that is not for a text. Returns true if the interface has used it.</summary>
    /// <param name="isFirstPress">False if the key repeats because the player holds it.</param>
    /// <param name="wasWriting">True if the player was writing a text until this key.</param>
    private bool HandleOutsideText(Key key, bool isFirstPress, bool wasWriting)
    {
        // Arrows first change a focused slider or wheel. Only when they can't, they move the focus.
        if (TryChangeValue(key, isFirstPress) || TryMoveFocus(key))
            return true;

        // A held key moves the focus again and again, but clicks most buttons only once.
        if ((isFirstPress || IsHoldingRepeatedButton(key)) && TryUseOnce(key, wasWriting))
            return true;

        // At the edge of the screen, an arrow finds no other control. It must not move the hero instead.
        if (IsArrow(key) && FocusedControl != null)
            return true;
        if (isFirstPress)
            PrepareForGame(key);
        return false;
    }

    /// <summary>
    /// True if the key would click a button again that allows it. If the focus has moved since the key went down, the
    /// player did not mean the button that has the focus now.
    /// </summary>
    private bool IsHoldingRepeatedButton(Key key) =>
        lastClicked.OrNull()?.Get<Button>() is { Repeats: true } && ClickTargets.Find(key)?.Spot.Owner == lastClicked;

    /// <summary>
    /// Uses a key that the player has just pressed to click or leave something. Returns false if the key has no such
    /// use.
    /// </summary>
    private bool TryUseOnce(Key key, bool wasWriting) =>
        // Escape leaves a side panel first, and only the next Escape closes the menu beside the panel.
        TryLeaveSidePanel(key) || TryReturnToHero(key) || TryClick(key, wasWriting) || TryEndTyping(key);

    private static Vector2 DirectionOf(Key key) =>
        key switch
        {
            Key.Left => -Vector2.UnitX,
            Key.Right => Vector2.UnitX,
            Key.Up => Vector2.UnitY,
            Key.Down => -Vector2.UnitY,
            _ => Vector2.Zero,
        };

    /// <summary>
    /// Scrolls a list by a page if the key is Page Up or Page Down. Returns false for other keys, or if no list can
    /// scroll.
    /// </summary>
    private bool TryScrollPage(Key key)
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
        if (UiPointers.ScrollViewOf(FocusedControl?.Owner).OrNull() is { CanScroll: true } focusedList)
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

    /// <summary>
    /// Turns a focused wheel with Up and Down, or moves a focused slider with Left and Right. Returns false if the key
    /// does neither.
    /// </summary>
    /// <param name="isFirstPress">False if the key repeats because the player holds it.</param>
    private bool TryChangeValue(Key key, bool isFirstPress)
    {
        var direction = DirectionOf(key);
        if (direction.Y != 0 && FocusedControl?.Owner.Get<WheelPicker>().OrNull() is { } wheel)
        {
            wheel.TurnBy(-(int)direction.Y);
            return true;
        }

        if (direction.X == 0 || FocusedControl?.Owner.Get<Slider>().OrNull() is not { } slider)
            return false;

        // At the end of a slider, a held key does nothing more. Only a new press moves the focus to the next control.
        bool hasMoved = slider.Nudge((int)direction.X);
        return hasMoved || !isFirstPress;
    }

    /// <summary>
    /// Moves the focus with an arrow key or Tab. If no control has the focus yet, shows the focus instead. Returns
    /// false if the key does neither.
    /// </summary>
    private bool TryMoveFocus(Key key)
    {
        if (!IsArrow(key) && key != Key.Tab)
            return false;
        if (FocusedControl is { } current)
            return key == Key.Tab ? TryMoveByTab(current) : TryMoveByArrow(current, DirectionOf(key));

        // A text field that the player has clicked shows no focus, but Tab leads from there to the next field.
        bool isTab = key == Key.Tab;
        if (isTab && Typing.ActiveField.OrNull() is { } field && Ui.Canvas.SpotOf(field.Owner) is { } place)
            return TryMoveByTab(place);

        return TryShowFocus(key);
    }

    /// <summary>
    /// Gives a first control the focus when the player presses Tab or an arrow. Returns false if the arrow has another
    /// use, or if there is no control. Call this only while no control has the focus.
    /// </summary>
    private bool TryShowFocus(Key key)
    {
        bool movesHero = IsArrow(key) && Input.IsSteering;
        bool turnsPage = IsArrow(key) && ClickTargets.FindShortcut(key) != null;
        if (movesHero || turnsPage)
            return false;

        // An animation may cover all controls.
        if (Focus.FindWhereToAppear() is not { } control)
            return false;

        MoveFocusByKey(control);
        return true;
    }

    /// <summary>
    /// Moves the focus to the next control in the layout, or to the previous one while Shift is held. After the last
    /// control comes the first. Returns false if there are no controls.
    /// </summary>
    private bool TryMoveByTab(Spot current)
    {
        var controls = UiTargets.FocusableControls();
        if (controls.Count == 0)
            return false;
        int step = Input.IsDown(Key.Shift) ? -1 : 1;
        int next = controls.IndexOf(current) + step;
        MoveFocusByKey(controls[(next + controls.Count) % controls.Count]);
        return true;
    }

    /// <summary>
    /// Moves the focus to the next control in the direction of the arrow. If there is none, scrolls the list instead.
    /// Returns false if the list is at its end, too.
    /// </summary>
    private bool TryMoveByArrow(Spot current, Vector2 arrow)
    {
        if (FindArrowTarget(current, arrow) is { } target)
        {
            MoveFocusByKey(target, arrow);
            return true;
        }

        if (UiPointers.ScrollViewOf(current.Owner).OrNull() is not { } list || !list.CanGoOn(arrow))
            return false;
        list.GoOn(arrow);
        return true;
    }

    /// <summary>
    /// Finds the control to which an arrow leads: the one from which the player came with the opposite arrow, or else
    /// the one that the layout names, or else the nearest one. Returns null if there is none.
    /// </summary>
    private Spot? FindArrowTarget(in Spot current, Vector2 arrow)
    {
        // Left and Right always visit the buttons of the same row one after another.
        var nearest = ArrowNavigation.FindTarget(UiTargets.FocusableControls(), current, arrow);
        bool isInSameRow =
            nearest is { } next && next.Owner.Parent == current.Owner.Parent && next.Centre.Y == current.Centre.Y;
        if (isInSameRow)
            return nearest;
        return Focus.FindWayBack(arrow) ?? FocusOrder.FindNamed(current.Owner, arrow) ?? nearest;
    }

    /// <summary>
    /// Moves the focus to a control that the player has chosen by a key. If that is a text field, typing starts there.
    /// </summary>
    /// <param name="arrow">Direction of the arrow key that was pressed, or zero.</param>
    private void MoveFocusByKey(in Spot control, Vector2 arrow = default)
    {
        touchedSidePanel = UiTargets.SidePanelOf(control.Owner);
        Focus.MoveTo(control, arrow);
        Typing.Field = null;
        control.Owner.Get<TextField>().OrNull()?.Focus();
        Ui.Pointers.ForgetMouse();
    }

    /// <summary>
    /// Escape ends the use of a side panel, such as the chat: the typing there, and the focus. Returns false if the
    /// player uses no side panel, or if Escape has something else to close first.
    /// </summary>
    private bool TryLeaveSidePanel(Key key)
    {
        if (KeyboardKeyOf(key) != Key.Escape || UsedSidePanel is not { } sidePanel)
            return false;

        // If a popup covers the panel, Escape is for the popup. If the panel has a close button, Escape clicks it.
        bool hasCloseButton = ClickTargets.FindShortcutIn(sidePanel, Key.Escape) != null;
        if (UiTargets.FrontPopup != null || hasCloseButton)
            return false;

        touchedSidePanel = null;
        Typing.Field = null;
        if (UiTargets.SidePanelOf(FocusedControl?.Owner) != null)
            Focus.RemoveFocus(returnsLater: false);
        return true;
    }

    /// <summary>
    /// Takes the focus from a button beside a hero, as in the town, when the player presses Escape. The arrow keys then
    /// move the hero again. Returns false if there is no such button, or if Escape has something else to do.
    /// </summary>
    private bool TryReturnToHero(Key key)
    {
        bool isBesideHero = Input.IsSteering && !Ui.IsFighting && FocusedControl != null;
        if (key != Key.Escape || !isBesideHero || ClickTargets.FindShortcut(Key.Escape) != null)
            return false;
        Focus.RemoveFocus(returnsLater: false);
        return true;
    }

    /// <summary>
    /// Clicks the control that the key is for, such as the focused one for Enter. Clicks nothing if
    /// <see cref="ChooseEffect"/> forbids it.
    /// </summary>
    /// <param name="wasWriting">True if the player was writing a text until this key.</param>
    /// <returns>True if the key was used or ignored. False if the game should get it.</returns>
    private bool TryClick(Key key, bool wasWriting)
    {
        var target = ClickTargets.Find(key);
        var effect = ChooseEffect(key, target?.Spot.Owner, wasWriting);

        // An ignored key counts as used, so that the game doesn't get it either.
        if (effect == KeyEffect.Nothing)
            return true;
        if (target == null || effect == KeyEffect.OnlyGame)
            return false;
        Trigger(target.Value);

        // The click may open a window, which then shows its focus, because the player uses keys. Escape only closes
        // something, and an arrow only turns a page.
        bool mayOpenWindow = KeyboardKeyOf(key) != Key.Escape && !IsArrow(key);
        if (mayOpenWindow)
            Focus.IsUsingKeys = true;
        return true;
    }

    /// <summary>Ends the typing with Escape. Returns false for other keys, or if the player isn't typing.</summary>
    private bool TryEndTyping(Key key)
    {
        if (KeyboardKeyOf(key) != Key.Escape || !Typing.Field.Exists())
            return false;
        Typing.Field = null;
        return true;
    }

    /// <summary>
    /// Does what a click on the target would do: runs its key binding, starts typing in a text field, or clicks a
    /// button.
    /// </summary>
    private void Trigger(in ClickTarget target)
    {
        // A disabled button does nothing, but no other button gets the key instead.
        if (!target.Spot.TakesTouches)
            return;

        // Q, E and the shoulder buttons of a gamepad click another tab than the focused one. The player goes on from
        // the start of the new page, for example by clicking its default button.
        var owner = target.Spot.Owner;
        bool isOtherTab = owner.Get<Button>() is { Style: "tab" } && owner != FocusedControl?.Owner;
        if (isOtherTab)
            Focus.StartAgain();

        lastClicked = owner;
        Focus.NoteClick(owner);
        if (target.Binding.OrNull() is { } binding)
            binding.Pressed.Run();
        else if (owner.Get<TextField>().OrNull() is { } textField)
            StartTypingOrSend(textField);
        else
            ClickOnce(owner);
    }

    /// <summary>Starts the typing at the first press of Enter, and sends the text at the next one.</summary>
    private static void StartTypingOrSend(TextField textField)
    {
        if (textField.HasFocus)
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

    /// <summary>
    /// Shows or removes the focus before the game handles a key. Runs only for keys that the interface has not used.
    /// </summary>
    private void PrepareForGame(Key key)
    {
        // The game answers Escape with a menu or a question. The player needs a focus there, because they use keys.
        if (key == Key.Escape)
            Focus.IsUsingKeys = true;
        // The player walks or fights, so no control may keep the focus. Otherwise, Space would click that control
        // instead of attacking.
        else if (Input.IsSteering)
            Focus.RemoveFocus(returnsLater: IsAlsoForMenus(key));
    }

    /// <summary>
    /// True if the key is for a fight as well as for menus. After such a key, the next Tab brings the focus back to the
    /// same control.
    /// </summary>
    private static bool IsAlsoForMenus(Key key) => KeyboardKeyOf(key) is Key.Enter or Key.Space or Key.Escape;
}
