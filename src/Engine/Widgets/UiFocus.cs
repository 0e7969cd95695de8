namespace Orvane.Engine;

/// <summary>
/// Keeps the keyboard focus: the control on which arrows, Enter and a gamepad act. Screens and popups are a stack of
/// layers, and each layer has a focus of its own. When a popup closes, its layer is removed, and the focus is again
/// where it was in the layer below.
/// </summary>
internal sealed class UiFocus
{
    /// <summary>Open screens and popups. The last one is in front.</summary>
    private readonly List<FocusLayer> layers = [new FocusLayer(scene: "", popup: null)];

    /// <summary>Control to which the game moves the focus as soon as the player can reach it, or null.</summary>
    private SceneObject? requestedControl;

    /// <summary>
    /// Control that had the focus and has disappeared, or null. If it comes back before the next key press, so does the
    /// focus. For example, a list hides its rows while it is filled again.
    /// </summary>
    private SceneObject? lostControl;

    public UiFocus() => Scenes.Unloaded += OnSceneUnloaded;

    /// <summary>Raised when the focus has moved, and the player may not have noticed yet.</summary>
    public event Action? MovedByItself;

    /// <summary>
    /// True while the player uses the interface by keys or gamepad. Screens and popups that open then get a focus at
    /// once. False while the player uses mouse or touch.
    /// </summary>
    public bool IsUsingKeys { get; set; }

    /// <summary>Control on which keys act now, or null if there is none, or if something covers it.</summary>
    public Spot? FocusedControl => ShownControl is { } spot && !UiTargets.IsCovered(spot) ? spot : null;

    /// <summary>
    /// The control with the focus while the player has to wait, or press Enter, until an animation ends. Null if the
    /// animation has pictures of its own in front of the control.
    /// </summary>
    public Spot? ControlDuringAnimation =>
        // This runs in every frame. Without a focus, as in most fights, the search for a cover is not necessary.
        ShownControl is { } control
        && UiTargets.SkippableCover is { } cover
        && !cover.Find<Sprite>().Exists()
            ? control
            : null;

    private static Ui Ui => Ui.Current;

    /// <summary>
    /// True if the arrow keys steer a hero, so that no control gets the focus before the player presses Tab. False in
    /// town if a button had the focus when the player left. The focus then returns at once.
    /// </summary>
    private bool AreArrowsForHero => Input.IsSteering && (Ui.IsFighting || !Front.WasFocusedWhenLeft);

    private FocusLayer Front => layers[^1];

    /// <summary>Control with the focus, even if something covers it. Null if it has disappeared.</summary>
    private Spot? ShownControl =>
        Front.Focus?.Control.OrNull() is { ActiveInTree: true, IsPendingDestroy: false } control
            ? Ui.Canvas.SpotOf(control)
            : null;

    /// <summary>Hides the focus while the player uses mouse or touch. The next arrow key shows it again.</summary>
    public void Hide()
    {
        IsUsingKeys = false;
        foreach (var layer in layers)
        {
            layer.RemoveFocus(returnsLater: true);
            layer.StartsByItself = false;
        }
    }

    /// <summary>Takes the focus from its control, so that the arrow keys steer the hero.</summary>
    /// <param name="returnsLater">True if the next Tab or arrow brings the focus back to the same control.</param>
    public void RemoveFocus(bool returnsLater) => Front.RemoveFocus(returnsLater);

    /// <summary>
    /// Lets the focus start as if the screen or popup had just opened. Call this when the player has opened another
    /// page of it.
    /// </summary>
    public void StartAgain()
    {
        ShowInAllLayers();
        Front.RemoveFocus(returnsLater: false);
    }

    /// <summary>Forgets where the focus was in a screen that the player has left.</summary>
    public void ForgetScreen(string scene)
    {
        if (scene != Scenes.Current)
            layers.Find(layer => layer.Scene == scene)?.RemoveFocus(returnsLater: false);
    }

    /// <summary>Moves the focus to a control that the player has chosen with a key.</summary>
    /// <param name="arrow">Direction of the arrow key that was pressed, or zero.</param>
    public void MoveTo(in Spot control, Vector2 arrow = default)
    {
        ShowInAllLayers();
        Front.SetFocus(control, arrow);
        CancelPlannedMoves(isClick: false);
        UiPointers.ScrollViewOf(control.Owner).OrNull()?.ScrollIntoView(control.ScreenBounds);
    }

    /// <summary>Moves the focus to a control that the game has chosen, as soon as the player can reach it.</summary>
    public void MoveSoonTo(SceneObject control)
    {
        requestedControl = control;
        lostControl = null;
    }

    /// <summary>
    /// Cancels all planned moves of the focus, because the player uses the clicked control. Call this before a key
    /// clicks something.
    /// </summary>
    public void NoteClick(SceneObject target)
    {
        // If the player closes a popup and opens it again, the focus starts where it did the first time.
        if (IsEscape(target))
            Front.Popup.OrNull()?.Focus = null;

        CancelPlannedMoves(isClick: true);
    }

    /// <summary>True if the Escape key clicks the object. In a popup, this usually closes it.</summary>
    private static bool IsEscape(SceneObject target) =>
        target.Get<Button>() is { Shortcut: Key.Escape } || target.Get<KeyBinding>() is { Key: Key.Escape };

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
    /// Moves the focus if a screen, popup or page has opened or closed, or if the focused control has disappeared. Call
    /// this in every frame.
    /// </summary>
    public void Update()
    {
        FindNewControls();
        UpdateLayers();
        LeaveKeysToHero();
        if (CanMoveByItself())
            MoveByItself();
    }

    /// <summary>
    /// While the arrow keys steer a hero, removes a focus that the player hasn't chosen, or whose control has
    /// disappeared in a fight.
    /// </summary>
    private void LeaveKeysToHero()
    {
        // For example, the player has clicked "Skip" in a cutscene, and that button is gone.
        bool isLostInFight = Ui.IsFighting && Front.Focus != null && FocusedControl == null;
        if ((Front.IsProvisional || isLostInFight) && AreArrowsForHero)
            Front.RemoveFocus(returnsLater: true);
    }

    /// <summary>
    /// Builds the canvas again if a control or popup has disappeared. Another one may have appeared in this frame, and
    /// would not be on the canvas yet.
    /// </summary>
    private void FindNewControls()
    {
        bool isFocusLost = Front.Focus != null && FocusedControl == null;
        if (isFocusLost || Front.Popup != UiTargets.FrontPopup)
            Ui.Canvas.Rebuild();
    }

    /// <summary>
    /// Shows the focus from now on, because the player uses keys or a gamepad. Screens and popups behind the front
    /// window also show their focus as soon as they are in front again.
    /// </summary>
    private void ShowInAllLayers()
    {
        IsUsingKeys = true;
        foreach (var layer in layers)
            layer.StartsByItself = true;
    }

    /// <summary>Adds or removes layers if another screen or popup is in front than in the last frame.</summary>
    private void UpdateLayers()
    {
        var popup = UiTargets.FrontPopup;

        // A gamepad can't use a popup without a focus.
        if (popup != null && Input.IsUsingGamepad)
            ShowInAllLayers();

        bool isSameInFront = Front.Popup == popup && Front.Scene == Scenes.Current;
        if (!isSameInFront)
            BringToFront(popup);
    }

    /// <summary>Puts the layer of a screen or popup in front of all others.</summary>
    /// <param name="popup">The popup, or null for the screen itself.</param>
    private void BringToFront(PopupLayer? popup)
    {
        int index = layers.FindLastIndex(layer => layer.Popup == popup && layer.Scene == Scenes.Current);
        bool wasCovered = index >= 0;
        if (wasCovered)
            layers.RemoveRange(index + 1, layers.Count - index - 1);
        else
            AddLayer(popup);
        popup?.Focus = Front;
    }

    /// <summary>Adds a layer for a screen or popup that has just opened.</summary>
    private void AddLayer(PopupLayer? popup)
    {
        // A popup that was hidden for a while comes back with its old focus.
        layers.Add(popup?.Focus ?? new FocusLayer(Scenes.Current, popup));
        bool hasOldFocus = Front.Focus != null;
        if (hasOldFocus)
            CancelMovesToPages();

        // Players who use keys see the focus at once.
        if (IsUsingKeys)
            Front.StartsByItself = true;
    }

    /// <summary>True if the focus may appear or move without a key press.</summary>
    private bool CanMoveByItself()
    {
        bool isPopup = Front.Popup != null;
        bool takesKeys = isPopup || Ui.TakesInput;
        if (!takesKeys || Ui.IsTyping)
            return false;

        // A control has the focus already. If it disappears, the focus must move on.
        if (Front.Focus != null)
            return true;

        // No control has the focus yet. In a popup, it may appear even if the arrow keys move a hero behind the popup.
        return Front.StartsByItself && (isPopup || !AreArrowsForHero);
    }

    /// <summary>Moves the focus without a key press if necessary. The first rule that applies wins.</summary>
    private void MoveByItself()
    {
        // The game has asked for this control, or the lost control is back.
        if ((UiTargets.FindFocusable(requestedControl) ?? UiTargets.FindFocusable(lostControl)) is { } wanted)
        {
            MoveToWanted(wanted);
        }
        // Nothing has the focus yet, for example because a screen or popup has just opened.
        else if (Front.Focus is not { } lastPlace)
        {
            if (FindWhereToAppear() is { } start)
                AppearOn(start);
        }
        // A page has opened in the screen or popup.
        else if (InitialFocus.FindStartOfOpenedPage(lastPlace.Control, Front.OpenerOfClosedPage) is { } pageStart)
        {
            JumpTo(pageStart, Front.IsProvisional);
        }
        // The focused control is still there. Usually, it keeps the focus.
        else if (FocusedControl is { } focused)
        {
            Front.SetFocus(FindBetter(focused));
        }
        // The focused control has disappeared. It is not only hidden behind an animation or notice.
        else if (UiTargets.SkippableCover == null)
        {
            ReplaceLost(lastPlace);
        }
    }

    /// <summary>Moves the focus to the requested control, or back to the lost one.</summary>
    private void MoveToWanted(in Spot control)
    {
        if (control.Owner == requestedControl)
            requestedControl = null;
        lostControl = null;
        JumpTo(control, isProvisional: false);
    }

    private void AppearOn(in Spot start)
    {
        JumpTo(start, isProvisional: true);

        // During a fight, the focus appears when a cutscene begins. The player may still be pressing keys for the hero,
        // so these must not click anything for a moment.
        if (Ui.IsFighting && Front.Popup == null)
            MovedByItself?.Invoke();
    }

    /// <summary>Moves the focus to a control that the game or a layout has chosen.</summary>
    /// <param name="isProvisional">True if the focus may still move on to a better start.</param>
    private void JumpTo(in Spot control, bool isProvisional)
    {
        Front.SetFocus(control);
        Front.IsProvisional = isProvisional;
        CancelMovesToPages();
        UiPointers.ScrollViewOf(control.Owner).OrNull()?.ScrollIntoView(control.ScreenBounds);
    }

    /// <summary>
    /// Finds a control that should have the focus instead of the focused one. There are two cases: the game has chosen
    /// the focused control before a better one was loaded, or the list has scrolled it out of view. Otherwise returns
    /// the focused control.
    /// </summary>
    private Spot FindBetter(in Spot focused)
    {
        if (Front.IsProvisional)
            return FindWhereToAppear() ?? focused;

        var list = UiPointers.ScrollViewOf(focused.Owner).OrNull();
        if (focused.IsInView || list == null || list.WillShow(focused))
            return focused;
        return UiTargets.FindNearest(list.Owner, Front.Focus!.Value.Bounds) ?? focused;
    }

    /// <summary>
    /// Moves the focus on from a control that has disappeared. If its page has closed, the focus returns to the control
    /// that has opened the page. Otherwise, the nearest control gets the focus.
    /// </summary>
    private void ReplaceLost(FocusPlace lost)
    {
        var opener = Front.OpenerOfClosedPage;
        var wantedPlace = opener ?? lost;
        if (FindAround(wantedPlace) is not { } successor)
            return;
        AwaitReturnOf(wantedPlace.Control);
        Front.SetFocus(successor);

        // The next press may still be meant for the control that has disappeared. But players may click the same button
        // of several rows without a pause, for example to collect all mail.
        if (IsSameButtonOfList(lost.Control, successor.Owner))
            return;

        MovedByItself?.Invoke();
    }

    /// <summary>Lets the focus return to a control that has disappeared, if the player has chosen it.</summary>
    private void AwaitReturnOf(SceneObject control)
    {
        // If several controls have disappeared one after another, the player has chosen only the first one.
        if (!Front.IsProvisional && !lostControl.Exists())
            lostControl = control;
    }

    /// <summary>True if the two buttons do the same for different rows of a list.</summary>
    private static bool IsSameButtonOfList(SceneObject first, SceneObject second)
    {
        var list = UiPointers.ScrollViewOf(second).OrNull();
        return list != null && first.IsInside(list.Owner) && first.Name == second.Name;
    }

    /// <summary>
    /// Finds the control at the place, or else the nearest one. Searches the object around the control first, then the
    /// object around that one, and so on.
    /// </summary>
    private static Spot? FindAround(FocusPlace place)
    {
        for (var group = place.Control; group != null; group = group.Parent)
        {
            if (UiTargets.FindNearest(group, place.Bounds) is { } nearest)
                return nearest;
        }

        return null;
    }

    /// <summary>
    /// Cancels all planned moves of the focus, because the player has used the control that has the focus now.
    /// </summary>
    private void CancelPlannedMoves(bool isClick)
    {
        Front.NotePress();
        CancelMovesToPages(isClick);

        // A control behind a popup still gets the focus when the popup closes.
        if (requestedControl.Exists() && UiTargets.IsInFrontWindow(requestedControl))
            requestedControl = null;
        if (lostControl.Exists() && UiTargets.IsInFrontWindow(lostControl))
            lostControl = null;
    }

    /// <summary>
    /// If a page in the front window has just opened, the focus was going to move there. Cancels that. A page behind a
    /// popup still gets the focus when the popup closes.
    /// </summary>
    /// <param name="isClick">
    /// True if the player clicks the focused control. If that is the next task of a checklist, the focus still moves on
    /// when the task is done.
    /// </param>
    private void CancelMovesToPages(bool isClick = false)
    {
        foreach (var page in Ui.FocusStarts)
        {
            if (!UiTargets.IsInFrontWindow(page.Owner))
                continue;
            bool isTask = page.IsChecklist && InitialFocus.FindDeclared(page)?.Owner == Front.Focus?.Control;
            page.AwaitsFocus = isClick && isTask;
        }
    }

    /// <summary>Forgets all popups and objects of the scene. The focus can still return to the same places.</summary>
    private void OnSceneUnloaded()
    {
        requestedControl = null;
        lostControl = null;
        layers.RemoveAll(static layer => layer.Popup != null);
        foreach (var layer in layers)
            layer.LeaveScene();
    }
}
