namespace Orvane.Engine;

/// <summary>
/// Keeps the keyboard focus: the control on which arrows, Enter and a gamepad act. Screens and popups are a stack of
/// layers. What opens goes on top with a focus of its own. What closes is removed, and the focus is again where it was
/// in the layer below.
/// </summary>
internal sealed class UiFocus
{
    /// <summary>When a popup has closed, a hero uses the arrow keys again after at most this many frames.</summary>
    private const int FramesToSteer = 2;

    /// <summary>Open screens and popups. The last one is in front.</summary>
    private readonly List<FocusLayer> layers = [new FocusLayer(scene: "", popup: null)];

    /// <summary>Control to which the game moves the focus as soon as it can be reached, or null.</summary>
    private SceneObject? requestedControl;

    /// <summary>Last frame in which no hero could walk, for example because a popup was open.</summary>
    private long lastFrameWithoutWalking;

    public UiFocus() => Scenes.Unloaded += OnSceneUnloaded;

    /// <summary>False while the player uses mouse or touch.</summary>
    public bool IsShown { get; private set; }

    /// <summary>
    /// Control that has the focus. Null while it is covered, gone, or the player doesn't use the focus.
    /// </summary>
    public Spot? Focused => IsShown ? FindUncovered(Front.Control) : null;

    /// <summary>
    /// True if the focused control has disappeared, and the player hasn't pressed anything since the focus moved on.
    /// </summary>
    public bool HasMovedOn { get; private set; }

    /// <summary>True if arrows move the focus, and neither a hero nor a text caret.</summary>
    public bool IsInUse => IsShown && !Ui.IsTyping && !Input.IsSteering;

    /// <summary>
    /// Control with the focus, even while it is behind an animation or notice that Enter skips. Otherwise null.
    /// </summary>
    public Spot? Highlighted
    {
        get
        {
            bool isBehindSkippable = IsShown && Focused == null && UiTargets.Skippable != null;
            return isBehindSkippable && Front.Control.OrNull() is { } control ? Ui.Canvas.SpotOf(control) : Focused;
        }
    }

    /// <summary>True if only a notice without buttons is in front of the window or screen with the focus.</summary>
    public bool IsBelowNotice =>
        IsInUse && !Front.HasControl && layers.Count > 1 && layers[^2].HasControl && UiTargets.Skippable != null;

    private static Ui Ui => Ui.Current;

    private FocusLayer Front => layers[^1];

    /// <summary>Shows the focus from now on, because the player uses keys.</summary>
    public void Show() => IsShown = true;

    /// <summary>Hides the focus while the player uses mouse or touch. The next arrow key shows it again.</summary>
    public void Hide()
    {
        if (IsShown)
            Leave(returnsLater: true);
        IsShown = false;
    }

    /// <summary>Takes the focus from its control, so that the arrow keys steer the hero again.</summary>
    /// <param name="returnsLater">True if the next Tab brings the focus back to the same control.</param>
    public void Leave(bool returnsLater)
    {
        Front.Leave(returnsLater);
        lastFrameWithoutWalking = Time.Frame;
    }

    /// <summary>Moves the focus to where the player wants it.</summary>
    /// <param name="arrow">Direction of the arrow key that was pressed, or zero.</param>
    public void MoveTo(in Spot control, Vector2 arrow = default)
    {
        IsShown = true;

        // The player uses the focus now, and will also want it when the window closes.
        foreach (var layer in layers)
            layer.IsFocusWanted = true;
        Front.MoveTo(control, FocusReason.Moved, arrow);
        NotePress(FocusReason.Moved);
        UiPointers.ScrollViewOf(control.Owner).OrNull()?.ScrollIntoView(control.ScreenBounds);
    }

    /// <summary>Moves the focus for the game, as soon as the control can be reached.</summary>
    public void MoveSoonTo(SceneObject control) => requestedControl = control;

    /// <summary>Call this before a key clicks something, because the focus may go to what the click opens.</summary>
    public void NoteClick(SceneObject target)
    {
        // If the player closes a popup and opens it again, the focus starts where it did the first time.
        var button = target.Get<Button>().OrNull();
        bool isWayOut = button is { Shortcut: Key.Escape } || target.Get<KeyBinding>() is { Key: Key.Escape };
        if (isWayOut)
            Front.Popup.OrNull()?.Focus = null;

        // After a click on a tab, the focus stays there, so that the player can look through the other tabs.
        NotePress(button is { Style: "tab" } ? FocusReason.Moved : FocusReason.Clicked);
    }

    /// <summary>
    /// Call this after a click on an open tab or selected row, which does nothing. The focus moves on to what the
    /// player can do there.
    /// </summary>
    public void GoOn()
    {
        bool hasOpenedPopup = UiTargets.FrontPopup != Front.Popup;
        if (hasOpenedPopup || InitialFocus.FindMain() is not { } main || main.Owner == Front.Control)
            return;
        Front.MoveTo(main, FocusReason.Clicked);
        HasMovedOn = true;
    }

    /// <summary>True if the focus will come back to a control on the object.</summary>
    public bool WillReturnTo(SceneObject target) =>
        target.Get<Widget>().OrNull() is { } widget && Front.WillReturnTo(widget.ScreenBounds);

    /// <summary>Finds the control that gets the focus when the player asks for it.</summary>
    public Spot? FindStart() => Front.FindLeftControl() ?? InitialFocus.Find();

    /// <summary>
    /// Finds the control from which the last arrow key came, if the given arrow leads back to it. Otherwise null.
    /// </summary>
    public Spot? FindWayBack(Vector2 arrow) => Front.FindWayBack(arrow);

    /// <summary>
    /// Moves the focus if a window has opened or closed, or the focused control has disappeared. Call this in every
    /// frame.
    /// </summary>
    public void Update()
    {
        bool mayWalk = UiTargets.FrontPopup == null && Ui.TakesInput && Time.SinceSceneLoad > 0;
        if (!mayWalk)
            lastFrameWithoutWalking = Time.Frame;

        UpdateLayers();
        if (Front.Popup != null && Input.IsUsingGamepad)
            IsShown = true;

        // On a new screen, a hero may start to use the arrow keys only after the focus has appeared.
        if (Input.IsSteering && Front.Reason == FocusReason.Automatic)
            Front.Leave(returnsLater: true);

        // What has appeared in this frame is not on the canvas yet, for example a popup.
        bool isSearching = MayMoveByItself() && Focused == null;
        if (isSearching)
        {
            Ui.Canvas.Rebuild();
            UpdateLayers();
        }

        if (MayMoveByItself())
            MoveToBest();
    }

    private static Spot? FindUncovered(SceneObject? control)
    {
        if (control.OrNull() is not { ActiveInTree: true, IsPendingDestroy: false } target)
            return null;
        return Ui.Canvas.SpotOf(target) is { } spot && !UiTargets.IsCovered(spot) ? spot : null;
    }

    private void NotePress(FocusReason reason)
    {
        HasMovedOn = false;
        requestedControl = null;
        Front.NotePress(reason);
    }

    /// <summary>Finds out whether a screen or popup has opened or closed, and updates the stack.</summary>
    private void UpdateLayers()
    {
        var popup = UiTargets.FrontPopup;
        bool isSame = Front.Popup == popup && Front.Scene == Scenes.Current;
        if (isSame)
            return;

        // If a popup is hidden while the input is off, another one may be about to open. The stack waits for it.
        bool isPopupHidden = Front.Popup.OrNull() is { Owner.IsPendingDestroy: false };
        if (popup == null && isPopupHidden && !Ui.TakesInput)
            return;

        Front.IsFocusWanted = IsShown;
        BringToFront(popup);
    }

    /// <summary>Puts the popup or screen on top of the stack, or removes what has been on top of it.</summary>
    private void BringToFront(PopupLayer? popup)
    {
        // What is on the stack already has been in front before, and everything above it has closed.
        int index = layers.FindLastIndex(layer => layer.Popup == popup && layer.Scene == Scenes.Current);
        if (index >= 0)
        {
            layers.RemoveRange(index + 1, layers.Count - index - 1);
            return;
        }

        // A popup that was only hidden for a moment keeps its focus.
        var layer = popup.OrNull()?.Focus ?? new FocusLayer(Scenes.Current, popup);
        popup.OrNull()?.Focus = layer;
        layers.Add(layer);
    }

    /// <summary>True if the focus may move without a key press.</summary>
    private bool MayMoveByItself()
    {
        bool isInputOff = Front.Popup == null && !Ui.TakesInput;
        if (!IsShown || !Front.IsFocusWanted || isInputOff || Ui.IsTyping)
            return false;

        // While a hero can walk, the arrow keys must not move a focus that the player has not asked for.
        bool mayHeroWalk = Input.IsSteering || Time.Frame <= lastFrameWithoutWalking + FramesToSteer;
        return Front.Popup != null || Front.HasControl || !mayHeroWalk;
    }

    /// <summary>
    /// Moves the focus to where the game wants it, where it was before, or where it starts. If a control has the focus
    /// already, it keeps it, unless there is a better one.
    /// </summary>
    private void MoveToBest()
    {
        if (FindUncovered(requestedControl) is { } requested && UiTargets.CanFocus(requested))
            MoveTo(requested);
        else if (Front.FindLeftControl() is { } left)
            Front.MoveTo(left, FocusReason.Automatic);
        else if (!Front.HasControl && InitialFocus.Find() is { } start)
            Front.MoveTo(start, FocusReason.Automatic);
        else if (Focused is { } current)
            Front.MoveTo(FindBetter() ?? FindInView(current), Front.Reason);
        else if (Front.HasControl && UiTargets.Skippable == null)
            Replace(Front.Control!);
    }

    /// <summary>
    /// Finds a control that has appeared and is more useful than the focused one: a better start that was loaded late,
    /// or what the player's click has opened. Returns null if the focus should stay.
    /// </summary>
    private Spot? FindBetter()
    {
        if (Front.Reason == FocusReason.Automatic)
            return InitialFocus.Find(Front.KnownControls);
        if (Front.Reason == FocusReason.Moved)
            return null;

        // After a click on the main control, the next main control may have been there before. For example, the player
        // fills the first of several free slots, and goes on with the second.
        return Front.WasMainControl ? InitialFocus.FindMain() : InitialFocus.FindMain(Front.KnownControls);
    }

    /// <summary>Moves the focus on from a control that has disappeared.</summary>
    private void Replace(SceneObject lost)
    {
        var lostFocus = new LostFocus(Front, lost);
        var expected = lostFocus.FindExpected();
        if ((expected ?? lostFocus.FindSubstitute()) is not { } successor)
            return;
        Front.ReturnTo(successor);

        // Players may click several buttons of the same kind without a pause, for example to collect their rewards.
        bool isSameKind = successor.Owner.Name == lost.Name;
        HasMovedOn = expected == null && !isSameKind;
    }

    /// <summary>If a list has scrolled the control out of view, finds the nearest one in view.</summary>
    private Spot FindInView(in Spot control)
    {
        var list = UiPointers.ScrollViewOf(control.Owner).OrNull();
        bool isVisible = control.IsInView || list == null || list.WillShow(control);
        return isVisible ? control : UiTargets.FindNearest(list!.Owner, Front.Bounds) ?? control;
    }

    private void OnSceneUnloaded()
    {
        requestedControl = null;
        layers.RemoveAll(static layer => layer.Popup != null);
        foreach (var layer in layers)
            layer.Leave(returnsLater: true);
    }
}
