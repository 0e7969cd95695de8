namespace Orvane.Engine;

/// <summary>
/// Keeps the keyboard focus: the control on which arrows, Enter and a gamepad act. Each popup remembers its own focus
/// until it closes, and so does the screen below. README.md lists the rules.
/// </summary>
internal sealed class UiFocus
{
    /// <summary>How long a window may load before the focus that it starts with is final.</summary>
    public const float WindowSeconds = 3;

    /// <summary>How long after a click a new default button beside the clicked control gets the focus.</summary>
    private const float DefaultButtonSeconds = 1;

    /// <summary>
    /// How long to wait before the focus moves by itself: a player who presses Tab in a new window starts there, and a
    /// click on a tab or row may still open a window.
    /// </summary>
    private const float SettleSeconds = 0.25f;

    /// <summary>Frames until a hero that is free to walk again reads the arrow keys.</summary>
    private const int FramesToSteer = 2;

    /// <summary>Stands for the screen below all popups.</summary>
    private readonly PopupLayer screenLayer = new();

    /// <summary>Focus that the player left in each scene, by name. Null if there was none.</summary>
    private readonly Dictionary<string, LeftFocus?> leftFocuses = [];

    /// <summary>Layer in front, whose focus counts.</summary>
    private PopupLayer layer;

    /// <summary>False while the player uses mouse or touch.</summary>
    private bool isEnabled;

    private bool wasLastKeyBack;
    private bool hadFocusInPreviousLayer;

    /// <summary>Last frame in which the screen was covered, loading or without input.</summary>
    private long screenBusyFrame;

    /// <summary>When the last key was pressed that may have opened a window.</summary>
    private float mayOpenWindowSince = float.MinValue;

    public UiFocus()
    {
        layer = screenLayer;
        Scenes.Unloaded += () =>
        {
            leftFocuses[Scenes.Current] = ScreenFocus;
            screenLayer.Focused = null;
        };
    }

    /// <summary>
    /// Control that has the focus. Null while it is covered, gone, or the player doesn't use the focus.
    /// </summary>
    public Spot? Focused => isEnabled && Current is { IsAvailable: true } ? FindSpot(Current.Target) : null;

    /// <summary>
    /// Control to highlight: usually the focused one. Also the text field that is being typed in, and a control under
    /// an animation or notice that Enter skips.
    /// </summary>
    public Spot? Highlighted
    {
        get
        {
            if (!isEnabled)
                return null;
            if (Ui.Typing.OrNull() is { } textField)
                return FindSpot(textField.Owner);
            if (Focused is { } focused)
                return focused;
            bool isBehindSkippable = Current is { IsAvailable: true } && UiTargets.Skippable != null;
            return isBehindSkippable ? Ui.Canvas.SpotOf(Current!.Target) : null;
        }
    }

    /// <summary>
    /// True if the focus moved on by itself, so that the player may still be mashing the control before.
    /// </summary>
    public bool HasMovedOn => Current is { Reason: FocusReason.MovedOn, IsUsed: false };

    /// <summary>True if arrows move the focus, and neither a hero nor a text caret.</summary>
    public bool IsInUse => isEnabled && !Ui.IsTyping && !Input.IsSteering;

    /// <summary>True if the focus is in use, and the layer that was in front before had one too.</summary>
    public bool IsInUseSincePreviousLayer => IsInUse && hadFocusInPreviousLayer;

    /// <summary>
    /// Where the player left the screen, if the hero is back there and hasn't walked since. Otherwise null.
    /// </summary>
    public Rect? ReturnPlace => Input.IsSteering ? leftFocuses.GetValueOrDefault(Scenes.Current)?.FirstBounds : null;

    private static Ui Ui => Ui.Current;

    private FocusedControl? Current
    {
        get => layer.Focused;
        set => layer.Focused = value;
    }

    private LeftFocus? ScreenFocus =>
        screenLayer.Focused is { } focus ? new LeftFocus(focus.Bounds, focus.Name, focus.FirstOpener.Bounds) : null;

    /// <summary>Removes the focus from the layer in front.</summary>
    /// <param name="untilAskedFor">True if it stays away until the player asks for it by Tab, arrow or gamepad.</param>
    /// <param name="keepPlace">True if the player returns to the same place when they ask for it.</param>
    public void Hide(bool untilAskedFor, bool keepPlace = false)
    {
        leftFocuses[Scenes.Current] = keepPlace ? ScreenFocus ?? leftFocuses.GetValueOrDefault(Scenes.Current) : null;
        Current = null;
        if (!untilAskedFor)
            return;
        isEnabled = false;
        wasLastKeyBack = false;
        mayOpenWindowSince = float.MinValue;
    }

    /// <summary>Moves the focus for the player.</summary>
    /// <param name="arrowDirection">Direction of the arrow key that was pressed, or zero.</param>
    public void MoveForPlayer(SceneObject target, Rect bounds, Vector2 arrowDirection = default)
    {
        var previous = Current;
        MoveTo(target, bounds, Input.IsSteering ? FocusReason.PlayerWhileSteering : FocusReason.Player);
        bool isSameControl = previous?.Target == target;
        Current!.ArrowDirection = isSameControl ? previous!.ArrowDirection : arrowDirection;
        Current.ArrowStart = isSameControl ? previous!.ArrowStart : previous?.Target;
    }

    /// <summary>Call this before a key clicks the focused control. What the click opens may get the focus.</summary>
    public void NoteClick()
    {
        var clicked = Current!;
        clicked.IsUsed = true;

        // On a tab, or beside a default button that is there already, the player may be picking one thing after the
        // other.
        bool isPicking = UiTargets.HasMainControl || clicked.Target.Get<Button>() is { Style: "tab" };
        clicked.AwaitsDefaultUntil = isPicking ? 0 : Time.CappedNow + DefaultButtonSeconds;

        bool isOpenAlready = clicked.Reason == FocusReason.Player && UiTargets.IsSelected(clicked.Target);
        clicked.EntersPageAt = isOpenAlready ? Time.CappedNow + SettleSeconds : float.MaxValue;

        layer.Clicked = clicked;
        NoteMayOpenWindow();
    }

    /// <summary>Call this when a key has been pressed that may click something.</summary>
    /// <param name="isBack">True if the key leaves what is in front.</param>
    public void NoteKey(bool isBack)
    {
        wasLastKeyBack = isBack;
        layer.Clicked = null;
        if (Current == null)
            return;
        Current.LastKeyAt = Time.CappedNow;
        Current.WasLastKeyBack = isBack;
    }

    /// <summary>
    /// Call this when a key has changed the value of the focused control. The focus then stays there.
    /// </summary>
    public void NoteValueChange() => Current!.IsUsed = true;

    /// <summary>
    /// Call this when a key may open a window. The window then gets a focus even if it has no default button.
    /// </summary>
    public void NoteMayOpenWindow() => mayOpenWindowSince = Time.CappedNow;

    /// <summary>Control from which the last arrow came, if the given arrow leads back to it. Otherwise null.</summary>
    public Spot? FindWayBack(Vector2 arrowDirection)
    {
        if (Current == null || Current.ArrowDirection != -arrowDirection)
            return null;
        if (Current.ArrowStart.OrNull() is not { } start || FindSpot(start) is not { } spot)
            return null;
        if (!spot.IsInView || !UiTargets.CanFocus(spot))
            return null;

        // It may have moved to another side since.
        bool isInDirection = Vector2.Dot(spot.Centre - Current.Bounds.Centre, arrowDirection) > 0;
        return isInDirection ? spot : null;
    }

    /// <summary>Control nearest to <see cref="ReturnPlace"/>, or null.</summary>
    public Spot? FindNearReturnPlace() =>
        ReturnPlace is { } place ? FocusFallback.FindNearest(place, static _ => true) : null;

    /// <summary>Successor of a control that disappeared without passing the focus on, or null.</summary>
    public Spot? FindSuccessor() => Current == null ? null : FocusFallback.FindSuccessor(Current);

    /// <summary>
    /// Moves the focus to where the player expects it after what has opened, closed or disappeared. Call this in every
    /// frame.
    /// </summary>
    public void Update()
    {
        var front = FindFrontLayer();
        if (front != screenLayer || !Ui.TakesInput || Time.SinceSceneLoad == 0)
            screenBusyFrame = Time.Frame;
        if (front == null)
            return;
        SwitchTo(front);
        if (!MayMoveByItself())
            return;

        // A control that has appeared in this very frame counts already.
        if (Focused == null)
            Ui.Canvas.Rebuild();
        ReturnToOpener();
        if (Focused is { } focused)
            Improve(Current!, focused);
        else if (Current is { IsAvailable: false } && FocusFallback.FindSuccessor(Current) is { } successor)
            Replace(Current, successor);
        else
            Start();
    }

    /// <summary>
    /// Null while the popup with the focus is only hidden for a moment, as by a window that makes way for another.
    /// </summary>
    private PopupLayer? FindFrontLayer()
    {
        if (UiTargets.FrontPopup is { } popup)
            return popup;
        var hidden = layer.Owner.OrNull();
        bool mayReturn = hidden is { IsPendingDestroy: false } && (hidden.ActiveInTree || !Ui.TakesInput);
        return mayReturn ? null : screenLayer;
    }

    private void SwitchTo(PopupLayer front)
    {
        bool isGamepadInPopup = front != screenLayer && Input.IsUsingGamepad;
        bool wasOpenedByKey = front.Since >= mayOpenWindowSince && front.Since < mayOpenWindowSince + WindowSeconds;
        bool hasSettled = Time.CappedNow - front.Since >= SettleSeconds;
        if (isGamepadInPopup || wasOpenedByKey && hasSettled)
            isEnabled = true;
        if (front == layer)
            return;

        hadFocusInPreviousLayer = Current != null;
        Current?.EntersPageAt = float.MaxValue;

        // A player who only passed a control, and then opened the window by its own key, doesn't need the focus there
        // afterwards. Nor is it needed in a popup that the player has closed.
        bool wasOnlyPassed = Current is { Reason: FocusReason.PlayerWhileSteering, IsUsed: false };
        bool isClosedByPlayer = wasLastKeyBack && layer != screenLayer && !layer.IsShown;
        if (wasOnlyPassed || isClosedByPlayer)
            Current = null;
        layer = front;

        // A window that opens again starts afresh, unless the player has come back to it from somewhere else.
        if (Current is { } old && old.Since < front.Since)
        {
            Current = wasLastKeyBack
                ? new FocusedControl(old.Target, old.Bounds, FocusReason.Player, opener: null)
                : null;
            layer.Clicked = null;
        }
    }

    private bool MayMoveByItself()
    {
        if (!isEnabled || Ui.IsTyping)
            return false;

        // While input is off, nobody can tell which controls the screen will have.
        if (layer == screenLayer && !Ui.TakesInput)
            return false;

        // A hero who walks, or is about to, needs the arrow keys until the player asks for the focus.
        bool maySteerSoon = layer == screenLayer && Time.Frame <= screenBusyFrame + FramesToSteer;
        return Current != null || !Input.IsSteering && !maySteerSoon;
    }

    /// <summary>
    /// Gives the focus back to the control from which the player came, if the view in between has closed.
    /// </summary>
    private void ReturnToOpener()
    {
        if (Current == null)
            return;
        if (Current.ReturnedOpener is { } opener && ShouldReturn(Current, opener))
            Current = opener;
        else if (!Current.IsAvailable && FocusFallback.FindSuccessor(Current) == null)
            Current = FocusFallback.FindRemainingOpener(Current) ?? Current;
    }

    private static bool ShouldReturn(FocusedControl current, FocusedControl opener)
    {
        bool hasGoneBack = current.WasLastKeyBack && UiTargets.TouchableSince(opener.Target) >= current.LastKeyAt;
        bool isWantedHere = current.IsAvailable && !current.IsPlacedByGame && !hasGoneBack;
        if (isWantedHere)
            return false;

        // A new view may have a better start of its own.
        bool isMainControl = UiTargets.MainControl?.Owner == opener.Target;
        return isMainControl || !FocusFallback.HasNewMainControl(current.Opener!.LastKeyAt);
    }

    /// <summary>
    /// The focused control is still there. Moves on if something has appeared that the player wants first.
    /// </summary>
    private void Improve(FocusedControl current, in Spot focused)
    {
        if (Input.IsSteering && current.Reason == FocusReason.Automatic)
        {
            Current = null;
            return;
        }

        Spot? better = null;
        var reason = current.Reason;
        if (Time.CappedNow >= current.EntersPageAt)
        {
            current.EntersPageAt = float.MaxValue;
            better = DirectionalNavigation.FindOpenedBy(focused);
            reason = FocusReason.MovedOn;
        }
        else if (Time.CappedNow < current.AwaitsDefaultUntil)
        {
            better = UiTargets.MainControl;
            reason = FocusReason.Player;
        }
        else if (current.IsProvisional)
        {
            better = UiTargets.MainControl;
        }

        // A selected tab or row is as good a start as another one.
        if (better == null && current.IsProvisional && !UiTargets.IsSelected(focused))
            better = UiTargets.InitialFocus ?? UiTargets.SelectedOrFirstRow;

        if (better is { } target && target.Owner != current.Target)
            MoveTo(target.Owner, target.ScreenBounds, reason);
        else if (focused.IsInView)
            current.Bounds = focused.ScreenBounds;
        else
            MoveIntoView(current, focused);
    }

    /// <summary>When a list has scrolled the focused row away, moves the focus to the row that is there now.</summary>
    private void MoveIntoView(FocusedControl current, in Spot focused)
    {
        if (UiPointers.ScrollViewOf(current.Target).OrNull() is not { } list || list.WillShow(focused))
            return;
        var visible = FocusFallback.FindNearest(current.Bounds, spot =>
            spot.Owner.IsInside(list.Owner) && list.WillShow(spot)
        );
        if (visible is { } row)
            MoveForPlayer(row.Owner, row.ScreenBounds);
    }

    /// <summary>
    /// The focused control has disappeared, or has become another button. The successor is the nearest one that is
    /// left.
    /// </summary>
    private void Replace(FocusedControl lost, Spot successor)
    {
        bool isInList = FocusFallback.AreInSameList(successor.Owner, lost.Target);
        bool isSameControl = successor.Owner == lost.Target || isInList && successor.Owner.Name == lost.Target.Name;

        if (lost.IsConfirmed && !CanFollowConfirmed(lost, successor, isInList, isSameControl))
        {
            FocusNextStep(lost, isInList);
            return;
        }

        // If a whole row of buttons has been replaced, the new row's default button is the better start.
        bool mayStartAnew = !isInList && !isSameControl;
        if (mayStartAnew && FindNewDefaultBeside(successor, lost.Since) is { } defaultButton)
            MoveTo(defaultButton.Owner, defaultButton.ScreenBounds, FocusReason.ViewReplaced);
        else
            MoveTo(successor.Owner, successor.ScreenBounds, ReasonToReplace(lost, isInList));
    }

    private static FocusReason ReasonToReplace(FocusedControl lost, bool isInList)
    {
        if (isInList)
            return FocusReason.Player;
        bool isViewStillThere = !lost.HasChangedRole && FocusFallback.IsActive(lost.Target.Parent!);
        return lost.IsConfirmed || isViewStillThere ? FocusReason.MovedOn : FocusReason.ViewReplaced;
    }

    /// <summary>
    /// Default button in the same group as the control, if it has appeared since the given time. Otherwise null.
    /// </summary>
    private static Spot? FindNewDefaultBeside(in Spot control, float since)
    {
        if (UiTargets.DefaultButton is not { } button || button == control)
            return null;
        bool isBeside = button.Owner.Parent == control.Owner.Parent;
        return isBeside && UiTargets.TouchableSince(button.Owner) > since ? button : null;
    }

    /// <summary>
    /// True if the successor may get the focus although the player has just said "yes", and may be mashing. It must be
    /// in the same place, so that it is clearly the next step, and must not undo the last one.
    /// </summary>
    private static bool CanFollowConfirmed(FocusedControl lost, in Spot successor, bool isInList, bool isSameControl)
    {
        bool isInSamePlace = successor.ScreenBounds.Contains(lost.Bounds.Centre);
        bool isNextStep = isSameControl ? lost.HasPaused : !isInList;
        bool isOtherMarked = UiTargets.MarkedStart is { } marked && marked != successor;
        return isInSamePlace && isNextStep && !isOtherMarked;
    }

    /// <summary>
    /// After a "yes", puts the focus on the next default button. Until one appears, the focus waits at the nearest
    /// selected tab or row, where mashing does nothing. In a list that happens at once, because the list would have the
    /// next default button already.
    /// </summary>
    private void FocusNextStep(FocusedControl confirmed, bool isInList)
    {
        var next = UiTargets.DefaultButton;
        if (next == null && confirmed.HasPaused)
            next = UiTargets.MarkedStart ?? UiTargets.FirstByTurn;
        if (next == null && (confirmed.HasPaused || isInList))
            next = FocusFallback.FindNearest(confirmed.Bounds, UiTargets.IsSelected);
        FocusAutomatically(next);
    }

    /// <summary>Puts the focus where a player would start.</summary>
    private void Start()
    {
        if (UiTargets.InitialFocus is not { } initial)
        {
            bool wasOpenedByKey = Time.CappedNow - mayOpenWindowSince < WindowSeconds;
            if (wasOpenedByKey && UiTargets.FindShortcut(Key.Enter) == null)
                FocusAutomatically(UiTargets.SelectedOrFirstRow ?? UiTargets.FirstToRead);
            return;
        }

        // After Escape from another scene, the focus goes on where the player left this one.
        bool isBackOnScreen = wasLastKeyBack && Current == null && layer == screenLayer;
        var left = isBackOnScreen ? leftFocuses.GetValueOrDefault(Scenes.Current) : null;
        if (left is { } before && FindAgain(before) is { } control)
            MoveTo(control.Owner, before.Bounds, FocusReason.Player);
        else
            FocusAutomatically(initial);
    }

    /// <summary>The same control as before, if it is still in the same place. Otherwise null.</summary>
    private static Spot? FindAgain(LeftFocus left) =>
        FocusFallback.FindNearest(left.Bounds, spot =>
            spot.Owner.Name == left.Name && spot.ScreenBounds.Contains(left.Bounds.Centre)
        );

    /// <summary>Does nothing while a hero is steered, because arrow keys and Space then belong to the game.</summary>
    private void FocusAutomatically(Spot? control)
    {
        if (control is { } target && !Input.IsSteering)
            MoveTo(target.Owner, target.ScreenBounds, FocusReason.Automatic);
    }

    private void MoveTo(SceneObject target, Rect bounds, FocusReason reason)
    {
        Current = new FocusedControl(target, bounds, reason, FindOpenerFor(target));
        isEnabled = true;
        if (reason == FocusReason.MovedOn)
            Ui.PressFilter.NoteUnexpectedChange();
    }

    /// <summary>Finds where the focus returns to when the view with its next control closes.</summary>
    private FocusedControl? FindOpenerFor(SceneObject next)
    {
        var opener = Current?.Opener;
        if (opener is { IsAvailable: true })
        {
            // Back among the controls around the opener, the view that it opened is left.
            var group = FocusFallback.ClosestCommonAncestor(next, opener.Target);
            if (!Current!.Target.IsInside(group))
                return opener.Opener;
        }

        // The control before is only covered or hidden.
        if (Focused == null && Current != null && Current.Target.Exists())
            return Current;

        // What has appeared since the last click was opened by that.
        if (layer.Clicked is not { } clicked || !clicked.Target.Exists())
            return opener;
        bool isOpenedByClick =
            UiTargets.TouchableSince(next) >= clicked.LastKeyAt && !FocusFallback.AreInSameList(clicked.Target, next);
        return isOpenedByClick ? clicked : opener;
    }

    /// <summary>
    /// A control that has been switched off keeps the focus, so that the next arrow goes on from there.
    /// </summary>
    private static Spot? FindSpot(SceneObject target) =>
        Ui.Canvas.SpotOf(target) is { } spot && UiTargets.IsControl(target) && !UiTargets.IsCovered(spot) ? spot : null;

    /// <summary>Keeps no object, which would keep its whole scene in memory.</summary>
    private readonly record struct LeftFocus(Rect Bounds, string Name, Rect FirstBounds);
}
