namespace Orvane.Engine;

/// <summary>
/// Keeps the keyboard focus: the control on which arrows, Enter and a gamepad act. Screens and popups are a stack of
/// layers. What opens goes on top with a focus of its own. What closes is removed, and the focus is again where it was
/// in the layer below.
/// </summary>
internal sealed class UiFocus
{
    /// <summary>Frames until a hero that is free to walk again reads the arrow keys.</summary>
    private const int FramesToSteer = 2;

    /// <summary>The first one is the first scene's screen, the last one is in front.</summary>
    private readonly List<FocusLayer> layers = [new FocusLayer(scene: "", popup: null)];

    /// <summary>Control to which the game moves the focus as soon as it can be reached, or null.</summary>
    private SceneObject? nextControl;

    /// <summary>Last frame in which a popup covered the screen, or the screen took no input.</summary>
    private long screenBusyFrame;

    public UiFocus() => Scenes.Unloaded += OnSceneUnloaded;

    /// <summary>False while the player uses mouse or touch.</summary>
    public bool IsShown { get; private set; }

    /// <summary>
    /// Control that has the focus. Null while it is covered, gone, or the player doesn't use the focus.
    /// </summary>
    public Spot? Focused => IsShown ? FindAvailable(Front.Control) : null;

    /// <summary>
    /// True from the moment when the focused control has disappeared, and another one has taken over, until the player
    /// presses something.
    /// </summary>
    public bool HasMovedOn { get; private set; }

    /// <summary>True if arrows move the focus, and neither a hero nor a text caret.</summary>
    public bool IsInUse => IsShown && !Ui.IsTyping && !Input.IsSteering;

    private static Ui Ui => Ui.Current;

    private FocusLayer Front => layers[^1];

    /// <summary>Shows the focus from now on, as the player uses keys.</summary>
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
        screenBusyFrame = Time.Frame;
    }

    /// <summary>Moves the focus for the player.</summary>
    /// <param name="arrow">Direction of the arrow key that was pressed, or zero.</param>
    public void MoveTo(in Spot control, Vector2 arrow = default)
    {
        IsShown = true;
        HasMovedOn = false;
        nextControl = null;
        Front.MoveTo(control, FocusHold.Firm, arrow);
        Front.NotePress(FocusHold.Firm);
        UiPointers.ScrollViewOf(control.Owner).OrNull()?.ScrollIntoView(control.ScreenBounds);
    }

    /// <summary>Moves the focus for the game, as soon as the control can be reached.</summary>
    public void MoveSoonTo(SceneObject control) => nextControl = control;

    /// <summary>Call this before a key clicks something. What the click opens may get the focus.</summary>
    public void NoteClick(SceneObject target)
    {
        HasMovedOn = false;
        nextControl = null;

        // A popup that the player closes starts afresh when it opens again.
        bool isWayOut =
            target.Get<Button>() is { Shortcut: Key.Escape } || target.Get<KeyBinding>() is { Key: Key.Escape };
        if (isWayOut)
            Front.Popup.OrNull()?.Focus = null;

        // Players may look through several tabs.
        bool isTab = target.Get<Button>().OrNull() is { Style: "tab" };
        Front.NotePress(isTab ? FocusHold.Firm : FocusHold.Clicked);
    }

    /// <summary>
    /// Call this after a click on an open tab or selected row, which does nothing. The focus moves on to what the
    /// player can do there.
    /// </summary>
    public void GoOn()
    {
        bool isInFront = UiTargets.FrontPopup == Front.Popup;
        if (!isInFront || InitialFocus.FindMain() is not { } main || main.Owner == Front.Control)
            return;
        Front.MoveTo(main, FocusHold.Clicked);
        HasMovedOn = true;
    }

    /// <summary>True if the focus will come back to a control on the object.</summary>
    public bool WillReturnTo(SceneObject target)
    {
        if (target.Get<Widget>().OrNull() is not { } widget)
            return false;
        return Front.LeftPlaces.Exists(place => widget.ScreenBounds.Contains(place.Bounds.Centre));
    }

    /// <summary>Where the focus starts when the player asks for it.</summary>
    public Spot? FindStart() => FindLeftControl() ?? InitialFocus.Find();

    /// <summary>
    /// Control from which the last arrow key came, if the given arrow leads back to it. Otherwise null.
    /// </summary>
    public Spot? FindWayBack(Vector2 arrow)
    {
        if (FindAvailable(Front.FindWayBack(arrow)) is not { IsInView: true } control)
            return null;

        // It may have moved to another side since.
        bool isInDirection = Vector2.Dot(control.Centre - Front.Bounds.Centre, arrow) > 0;
        return isInDirection && UiTargets.CanFocus(control) ? control : null;
    }

    /// <summary>
    /// Moves the focus after what has opened, closed or disappeared. Call this in every frame.
    /// </summary>
    public void Update()
    {
        UpdateLayers();
        if (Front.Popup != null && Input.IsUsingGamepad)
            IsShown = true;
        if (Input.IsSteering && Front.Hold == FocusHold.Loose)
            Front.Leave(returnsLater: true);
        if (!MayMoveByItself())
            return;

        // A control that has appeared in this frame counts already.
        if (Focused == null)
            Ui.Canvas.Rebuild();
        if (FindAvailable(nextControl) is { } next && UiTargets.CanFocus(next))
            MoveTo(next);
        else if (FindLeftControl() is { } left)
            Front.MoveTo(left, FocusHold.Loose);
        else if (!Front.HasControl)
            Place(InitialFocus.Find());
        else if (Focused is { } current)
            Front.MoveTo(FindBetter() ?? FindInView(current), Front.Hold);
        else if (!UiTargets.IsSkippableInFront)
            Replace(Front.Control!);
    }

    private void Place(Spot? control)
    {
        if (control is { } target)
            Front.MoveTo(target, FocusHold.Loose);
    }

    private static Spot? FindAvailable(SceneObject? control)
    {
        if (control.OrNull() is not { ActiveInTree: true, IsPendingDestroy: false } target)
            return null;
        return Ui.Canvas.SpotOf(target) is { } spot && !UiTargets.IsCovered(spot) ? spot : null;
    }

    private void UpdateLayers()
    {
        var popup = UiTargets.FrontPopup;
        if (popup.Exists() || !Ui.TakesInput || Time.SinceSceneLoad == 0)
            screenBusyFrame = Time.Frame;
        bool isSame = Front.Popup == popup && Front.Scene == Scenes.Current;

        // While the input is off, a closed popup may only have made way for the next one.
        bool isLoading = popup == null && !Ui.TakesInput;
        if (isSame || isLoading)
            return;

        Front.IsFocusWanted = IsShown;
        int index = layers.FindLastIndex(layer => layer.Popup == popup && layer.Scene == Scenes.Current);
        if (index < 0)
            layers.Add(CreateLayer(popup));
        else
            layers.RemoveRange(index + 1, layers.Count - index - 1);
    }

    private static FocusLayer CreateLayer(PopupLayer? popup)
    {
        if (popup.OrNull()?.Focus is { } hidden)
            return hidden;
        var layer = new FocusLayer(Scenes.Current, popup);
        popup.OrNull()?.Focus = layer;
        return layer;
    }

    /// <summary>True if the focus may move without a key press.</summary>
    private bool MayMoveByItself()
    {
        bool isInputOff = Front.Popup == null && !Ui.TakesInput;
        if (!IsShown || !Front.IsFocusWanted || isInputOff || Ui.IsTyping)
            return false;

        // Until the player asks for the focus, the arrow keys belong to the hero.
        bool mayHeroWalk = Input.IsSteering || Time.Frame <= screenBusyFrame + FramesToSteer;
        return Front.Popup != null || Front.HasControl || !mayHeroWalk;
    }

    /// <summary>Finds what the last click has opened, or a better start that has been loaded.</summary>
    private Spot? FindBetter() =>
        Front.Hold switch
        {
            FocusHold.Loose => Front.FindLost() ?? InitialFocus.Find(opener: Front),
            FocusHold.Clicked => Front.FindNextChoice() ?? InitialFocus.FindMain(opener: Front),
            _ => null,
        };

    /// <summary>
    /// Latest control that had the focus when the player left the layer, and is still in the same place.
    /// </summary>
    private Spot? FindLeftControl()
    {
        for (int i = Front.LeftPlaces.Count - 1; i >= 0; i--)
        {
            var (name, bounds) = Front.LeftPlaces[i];
            foreach (ref readonly var spot in Ui.Canvas.Spots)
            {
                bool isSame = spot.Owner.Name == name && spot.ScreenBounds.Contains(bounds.Centre);
                if (isSame && UiTargets.CanFocus(spot))
                    return spot;
            }
        }

        return null;
    }

    /// <summary>Moves the focus to another control when its own has disappeared.</summary>
    private void Replace(SceneObject lost)
    {
        Front.NoteLoss();
        var previous = Front.FindPrevious();
        bool isViewBack = previous is { } control && Front.IsNew(control.Owner);
        bool hasPanelClosed = lost.Parent is not { ActiveInTree: true };
        bool wasOpenedByRow = hasPanelClosed && UiPointers.ScrollViewOf(previous?.Owner).Exists();
        var list = UiPointers.ScrollViewOf(lost).OrNull();

        if (isViewBack)
            Front.ReturnTo(previous!.Value);
        else if (InitialFocus.FindMain(opener: Front) is { } nextStep)
            Place(nextStep);
        else if (list != null && !Front.WasMainControl && UiTargets.FindNearest(list.Owner, Front.Bounds) is { } row)
            MoveOn(lost, row, FocusHold.Clicked);
        else if (wasOpenedByRow)
            Front.ReturnTo(previous!.Value);
        else if (!hasPanelClosed && Front.FindNextChoice() is { } choice)
            MoveOn(lost, choice, FocusHold.Clicked);
        else if (InitialFocus.Find(opener: Front) is { } opened)
            MoveOn(lost, opened, FocusHold.Loose);
        else if (hasPanelClosed && previous != null)
            Front.ReturnTo(previous.Value);
        else if ((Front.WasMainControl ? InitialFocus.Find() : FindNeighbour(lost)) is { } other)
            MoveOn(lost, other, FocusHold.Loose);
    }

    /// <summary>Moves the focus to a control that the player may not expect.</summary>
    private void MoveOn(SceneObject lost, in Spot control, FocusHold hold)
    {
        Front.MoveTo(control, hold);

        // Players may press through similar buttons without a pause, such as those of several rewards.
        HasMovedOn = control.Owner.Name != lost.Name;
    }

    /// <summary>Nearest control in the smallest group around the lost one that has any left.</summary>
    private Spot? FindNeighbour(SceneObject lost)
    {
        for (var group = lost.Parent; group != null; group = group.Parent)
        {
            if (UiTargets.FindNearest(group, Front.Bounds) is { } neighbour)
                return neighbour;
        }

        return null;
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
        nextControl = null;
        layers.RemoveAll(static layer => layer.Popup != null);
        foreach (var layer in layers)
            layer.Leave(returnsLater: true);
    }
}
