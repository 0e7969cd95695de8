namespace Orvane.Engine;

/// <summary>
/// Keeps the keyboard focus: the control on which arrows, Enter and a gamepad act. Screens and popups are a stack of
/// layers, and each layer has a focus of its own. When a popup closes, its layer is removed, and the focus is again
/// where it was in the layer below.
/// </summary>
internal sealed class UiFocus
{
    /// <summary>When a popup has closed, the hero uses the arrow keys again after at most this many frames.</summary>
    private const int FramesToSteer = 2;

    /// <summary>Open screens and popups. The last one is in front.</summary>
    private readonly List<FocusLayer> layers = [new FocusLayer(scene: "", popup: null)];

    /// <summary>Control to which the game moves the focus as soon as the player can reach it, or null.</summary>
    private SceneObject? requestedControl;

    /// <summary>Last frame in which no hero could walk, for example because a popup was open.</summary>
    private long lastFrameWithoutWalking;

    public UiFocus() => Scenes.Unloaded += OnSceneUnloaded;

    /// <summary>True while the player uses keys or a gamepad. False while they use mouse or touch.</summary>
    public bool IsShown { get; private set; }

    /// <summary>
    /// Control on which keys act now, or null. It is null while the focus is hidden, and while something covers the
    /// control. <see cref="FocusLayer.RememberedControl"/> also keeps a control that keys can't use now.
    /// </summary>
    public Spot? FocusedControl => IsShown ? FindUncovered(Front.RememberedControl) : null;

    /// <summary>
    /// Control with the highlight, or null. This is the focused control. But while an animation or notice covers that
    /// control until the player presses Enter, the highlight stays there, although keys don't act on the control.
    /// </summary>
    public Spot? HighlightedControl
    {
        get
        {
            if (FocusedControl is { } focused)
                return focused;
            if (!IsShown || UiTargets.SkippableCover == null)
                return null;
            return Front.RememberedControl.OrNull() is { } covered ? Ui.Canvas.SpotOf(covered) : null;
        }
    }

    /// <summary>
    /// True if the focus has moved without an arrow key to a control that the player may not expect, for example
    /// because the focused one has disappeared. False again after the next key press.
    /// </summary>
    public bool HasMovedUnexpectedly { get; private set; }

    /// <summary>True if the arrow keys move the focus. False if they move a hero or the caret in a text.</summary>
    public bool IsInUse => IsShown && !Ui.IsTyping && !Input.IsSteering;

    /// <summary>
    /// True if a notice without buttons is in front, and the window or screen behind the notice has the focus.
    /// </summary>
    public bool IsBehindNotice
    {
        get
        {
            bool isNoticeInFront = !Front.HasRememberedControl && UiTargets.SkippableCover != null;
            bool hasFocusBehind = layers.Count > 1 && layers[^2].HasRememberedControl;
            return IsInUse && isNoticeInFront && hasFocusBehind;
        }
    }

    private static Ui Ui => Ui.Current;

    private FocusLayer Front => layers[^1];

    /// <summary>
    /// Shows the focus from now on, because the player uses keys. A popup that is already open gets no focus before the
    /// player presses Tab or an arrow, because its shortcut keys must go on working.
    /// </summary>
    public void Show()
    {
        bool isNewInPopup = !IsShown && Front.Popup != null && !Input.IsUsingGamepad;
        if (isNewInPopup)
            Front.IsFocusWanted = false;
        IsShown = true;
    }

    /// <summary>
    /// Hides the focus while the player uses mouse or touch. The next arrow key shows the focus again.
    /// </summary>
    public void Hide()
    {
        if (IsShown)
            RemoveFocus(returnsLater: true);
        IsShown = false;
    }

    /// <summary>Takes the focus from its control, so that the arrow keys steer the hero again.</summary>
    /// <param name="returnsLater">True if the next Tab brings the focus back to the same control.</param>
    public void RemoveFocus(bool returnsLater)
    {
        Front.RemoveFocus(returnsLater);
        lastFrameWithoutWalking = Time.Frame;
    }

    /// <summary>Moves the focus to a control that the player has chosen with a key.</summary>
    /// <param name="arrow">Direction of the arrow key that was pressed, or zero.</param>
    public void MoveTo(in Spot control, Vector2 arrow = default)
    {
        IsShown = true;

        // The player uses keys now, so they also need a focus in the windows behind this one when it closes.
        foreach (var layer in layers)
            layer.IsFocusWanted = true;
        Front.SetFocus(control, FocusReason.Moved, arrow);
        NotePress(FocusReason.Moved);
        UiPointers.ScrollViewOf(control.Owner).OrNull()?.ScrollIntoView(control.ScreenBounds);
    }

    /// <summary>Moves the focus to a control that the game has chosen, as soon as the player can reach it.</summary>
    public void MoveSoonTo(SceneObject control) => requestedControl = control;

    /// <summary>
    /// Call this before a key clicks something. The focus then knows what the click opens, and can move there.
    /// </summary>
    public void NoteClick(SceneObject target)
    {
        // If the player closes a popup and opens it again, the focus starts where it did the first time.
        var button = target.Get<Button>().OrNull();
        bool closesPopup = button is { Shortcut: Key.Escape } || target.Get<KeyBinding>() is { Key: Key.Escape };
        if (closesPopup)
            Front.Popup.OrNull()?.Focus = null;

        // After a click on a tab, the focus stays there, so that the player can look through the other tabs.
        bool isTab = button is { Style: "tab" };
        NotePress(isTab ? FocusReason.Moved : FocusReason.Clicked);
    }

    /// <summary>
    /// Moves the focus from an open tab or selected row to the start or default button of the page. Call this after a
    /// click on such a tab or row, because the click itself changes nothing.
    /// </summary>
    public void MoveIntoPage()
    {
        // If the click has opened a popup, the focus moves there instead.
        bool hasOpenedPopup = UiTargets.FrontPopup != Front.Popup;
        if (hasOpenedPopup || InitialFocus.FindStartOrDefaultButton() is not { } start)
            return;

        bool isAlreadyThere = start.Owner == Front.RememberedControl;
        if (isAlreadyThere)
            return;
        Front.SetFocus(start, FocusReason.Clicked);
        HasMovedUnexpectedly = true;
        Ui.PressFilter.NoteUnexpectedChange();
    }

    /// <summary>True if the focus was removed from a control on the object, and the next Tab brings it back.</summary>
    public bool WillReturnTo(SceneObject target) =>
        target.Get<Widget>().OrNull() is { } widget && Front.WillReturnTo(widget.ScreenBounds);

    /// <summary>
    /// Finds the control on which the focus appears when the player presses Tab or an arrow: where the focus was
    /// before, or else the best start.
    /// </summary>
    public Spot? FindWhereToAppear() => Front.FindControlToReturnTo() ?? InitialFocus.Find();

    /// <summary>
    /// Finds the control from which the last arrow key came, if the given arrow is the opposite one. Otherwise null.
    /// </summary>
    public Spot? FindWayBack(Vector2 arrow) => Front.FindWayBack(arrow);

    /// <summary>
    /// Moves the focus if a window has opened or closed, or if the focused control has disappeared. Call this in every
    /// frame.
    /// </summary>
    public void Update()
    {
        NoteWhetherHeroCanWalk();
        UpdateLayers();
        ShowOrRemoveForInput();

        // For example, the focus must not move while the player types or uses the mouse.
        if (!CanMoveByItself())
            return;

        // A popup or control that has appeared in this frame is not on the canvas yet. Rebuilding the canvas takes
        // time, so this only happens while no control has the focus.
        if (FocusedControl == null)
        {
            Ui.Canvas.Rebuild();
            UpdateLayers();

            // The popup that has appeared may be in front now, so ask again.
            if (!CanMoveByItself())
                return;
        }

        MoveByItself();
    }

    /// <summary>Finds where the control is. Returns null if it has disappeared, or if something covers it.</summary>
    private static Spot? FindUncovered(SceneObject? control)
    {
        if (control.OrNull() is not { ActiveInTree: true, IsPendingDestroy: false } target)
            return null;
        return Ui.Canvas.SpotOf(target) is { } spot && !UiTargets.IsCovered(spot) ? spot : null;
    }

    private void NotePress(FocusReason reason)
    {
        HasMovedUnexpectedly = false;
        requestedControl = null;
        Front.NotePress(reason);
    }

    private void NoteWhetherHeroCanWalk()
    {
        bool canHeroWalk = UiTargets.FrontPopup == null && Ui.TakesInput && Time.SinceSceneLoad > 0;
        if (!canHeroWalk)
            lastFrameWithoutWalking = Time.Frame;
    }

    /// <summary>Shows the focus in popups for a gamepad, and removes it when a hero needs the arrow keys.</summary>
    private void ShowOrRemoveForInput()
    {
        // A gamepad can't use a popup without a focus.
        if (Front.Popup != null && Input.IsUsingGamepad)
            IsShown = true;

        // On a new screen, the game may have chosen a control before the hero could walk. The arrow keys then steer the
        // hero, until the player asks for the focus with Tab.
        if (Input.IsSteering && Front.Reason == FocusReason.Automatic)
            Front.RemoveFocus(returnsLater: true);
    }

    /// <summary>Adds or removes layers if another screen or popup is in front than in the last frame.</summary>
    private void UpdateLayers()
    {
        var popup = UiTargets.FrontPopup;
        bool isSameInFront = Front.Popup == popup && Front.Scene == Scenes.Current;
        if (isSameInFront)
            return;

        // A popup that has disappeared without being destroyed may make way for another one. Until that opens, the game
        // takes no input. Wait for the other popup, because the screen behind must not get the focus in between.
        bool isOnlyHidden = Front.Popup.OrNull() is { Owner.IsPendingDestroy: false };
        bool mayOtherPopupOpen = popup == null && isOnlyHidden && !Ui.TakesInput;
        if (mayOtherPopupOpen)
            return;

        Front.IsFocusWanted = IsShown;
        BringToFront(popup);
    }

    /// <summary>
    /// Makes the layer of the popup the last one. If there is none yet, the popup has opened, and gets a layer. If
    /// there is one, everything in front of the popup has closed, and those layers are removed.
    /// </summary>
    /// <param name="popup">The popup in front, or null if no popup covers the screen.</param>
    private void BringToFront(PopupLayer? popup)
    {
        int index = layers.FindLastIndex(layer => layer.Popup == popup && layer.Scene == Scenes.Current);
        bool isOnStack = index >= 0;
        if (isOnStack)
            layers.RemoveRange(index + 1, layers.Count - index - 1);
        else
            layers.Add(popup == null ? new FocusLayer(Scenes.Current, popup: null) : GetLayerOf(popup));
    }

    /// <summary>
    /// Returns the layer of a popup. A popup that is hidden for a while keeps its layer, and so the place of its focus.
    /// A popup that is new, or that the player has closed with Escape, gets a new layer.
    /// </summary>
    private static FocusLayer GetLayerOf(PopupLayer popup)
    {
        popup.Focus ??= new FocusLayer(Scenes.Current, popup);
        return popup.Focus;
    }

    /// <summary>True if the focus may move without a key press.</summary>
    private bool CanMoveByItself()
    {
        if (!IsShown || !Front.IsFocusWanted || Ui.IsTyping)
            return false;

        bool isPopup = Front.Popup != null;
        if (isPopup)
            return true;
        if (!Ui.TakesInput)
            return false;

        // If a hero walks here, the arrow keys belong to the hero, and no control may get the focus before the player
        // asks for it. A new screen needs some frames until its hero can walk. So wait for these frames, too.
        bool isScreenNew = Time.Frame <= lastFrameWithoutWalking + FramesToSteer;
        bool mayHeroWalk = Input.IsSteering || isScreenNew;
        return Front.HasRememberedControl || !mayHeroWalk;
    }

    /// <summary>
    /// Finds the best control for the focus without a key press, and moves the focus there. The first rule that applies
    /// wins.
    /// </summary>
    private void MoveByItself()
    {
        // The game knows best what the player needs next.
        if (FindUncovered(requestedControl) is { } requested && UiTargets.CanFocus(requested))
        {
            MoveTo(requested);
            return;
        }

        // The player has used the mouse or left this screen, and now goes on where they were.
        if (Front.FindControlToReturnTo() is { } previous)
        {
            Front.SetFocus(previous, FocusReason.Automatic);
            return;
        }

        if (Front.HasRememberedControl)
        {
            KeepOrReplace(Front.RememberedControl!);
            return;
        }

        // No control has had the focus here, so this screen or popup has just opened.
        if (InitialFocus.Find() is { } start)
            Front.SetFocus(start, FocusReason.Automatic);
    }

    /// <summary>
    /// Leaves the focus on its control if that can still be used and nothing better has appeared. Otherwise moves the
    /// focus on.
    /// </summary>
    private void KeepOrReplace(SceneObject control)
    {
        if (FocusedControl is { } focused)
        {
            Front.SetFocus(FindBetter(focused) ?? FindInView(focused), Front.Reason);
            return;
        }

        // Behind an animation or notice, the control keeps the focus, because the player can use it again soon.
        if (UiTargets.SkippableCover == null)
            ReplaceLost(control);
    }

    /// <summary>
    /// Finds a control that has appeared and is more useful than the focused one: a better start that was loaded late,
    /// or what the player's click has opened. Returns null if the focus should stay.
    /// </summary>
    private Spot? FindBetter(in Spot focused)
    {
        if (Front.Reason == FocusReason.Automatic)
            return InitialFocus.Find(Front.KnownControls);

        // The player has chosen the control with an arrow key or Tab, so the focus stays there.
        if (Front.Reason == FocusReason.Moved)
            return null;

        // A click on the start or default button can make another control the start, even one that was on the screen
        // before. For example, the player fills the first of several free slots, and goes on with the second. But if
        // the clicked start is only disabled, the next press is still meant for it, and must not pay elsewhere.
        bool isDisabledStart = !UiTargets.IsUsable(focused) && InitialFocus.IsDeclared(focused.Owner);
        bool mayMoveToKnownControl = Front.WasStartOrDefaultButton && !isDisabledStart;
        return InitialFocus.FindStartOrDefaultButton(mayMoveToKnownControl ? null : Front.KnownControls);
    }

    /// <summary>Moves the focus on from a control that has disappeared.</summary>
    private void ReplaceLost(SceneObject lost)
    {
        var lostFocus = new LostFocus(Front, lost);
        var expected = lostFocus.FindExpected();
        if ((expected ?? lostFocus.FindSubstitute()) is not { } successor)
            return;

        // A button in the same place may undo the last click, such as "Cancel" after "Search". The second press of a
        // double press must not click that button.
        bool isInSamePlace = successor.ScreenBounds.Contains(Front.RememberedBounds.Centre);
        Front.ReturnTo(successor);

        // Players may click several buttons of the same kind without a pause, for example to collect the rewards in a
        // list. Outside of lists, buttons with the same name may do different things.
        var list = UiPointers.ScrollViewOf(successor.Owner).OrNull();
        bool isInSameList = list != null && lost.IsInside(list.Owner);
        bool isSameKind = isInSameList && successor.Owner.Name == lost.Name;
        HasMovedUnexpectedly = (expected == null || isInSamePlace) && !isSameKind;
        if (HasMovedUnexpectedly)
            Ui.PressFilter.NoteUnexpectedChange();
    }

    /// <summary>
    /// Returns the control, or the nearest visible one if its list has scrolled the control out of view.
    /// </summary>
    private Spot FindInView(in Spot control)
    {
        var list = UiPointers.ScrollViewOf(control.Owner).OrNull();
        if (control.IsInView || list == null || list.WillShow(control))
            return control;
        return UiTargets.FindNearest(list.Owner, Front.RememberedBounds) ?? control;
    }

    /// <summary>Forgets all popups and objects of the scene. The focus can still return to the same places.</summary>
    private void OnSceneUnloaded()
    {
        requestedControl = null;
        layers.RemoveAll(static layer => layer.Popup != null);
        foreach (var layer in layers)
            layer.RemoveFocus(returnsLater: true);
    }
}
