namespace Orvane.Engine;

/// <summary>
/// Why a control has the keyboard focus. This decides whether the focus may move on without a key press.
/// </summary>
internal enum FocusReason
{
    /// <summary>The game has chosen the control. If a better one appears later, the focus moves there.</summary>
    Automatic,

    /// <summary>The player has clicked the control. If the click shows something new, the focus moves there.</summary>
    Clicked,

    /// <summary>The player has moved the focus to the control. The focus stays until the control disappears.</summary>
    Moved,
}

/// <summary>
/// A screen or popup. It remembers which of its controls has the keyboard focus, even while another popup is in front.
/// </summary>
/// <param name="scene">Name of the scene.</param>
/// <param name="popup">The popup, or null if this layer is the screen itself.</param>
internal sealed class FocusLayer(string scene, PopupLayer? popup)
{
    private const int MaxVisits = 50;

    /// <summary>Controls that have had the focus, in this order. The last one has the focus now.</summary>
    private readonly List<Visit> visits = [];

    /// <summary>
    /// Names and places of the visited controls when the focus was removed from this layer. The focus can return to
    /// them even if the scene has been loaded again, with new objects.
    /// </summary>
    private readonly List<(string Name, Rect Bounds)> placesToReturnTo = [];

    public string Scene => scene;

    public PopupLayer? Popup => popup;

    /// <summary>Controls that were on the screen when the player last pressed something in this layer.</summary>
    public KnownControls KnownControls { get; } = new();

    public FocusReason Reason { get; private set; }

    /// <summary>
    /// False if the player was using mouse or touch when a popup opened in front of this layer. When the popup closes,
    /// no control gets the focus here until the player presses a key for it.
    /// </summary>
    public bool IsFocusWanted { get; set; } = true;

    /// <summary>
    /// Control that has the focus in this layer, or null. The layer remembers the control while something covers it,
    /// and even after it has disappeared. See <see cref="UiFocus.FocusedControl"/> for the one that keys can use.
    /// </summary>
    public SceneObject? RememberedControl => HasRememberedControl ? visits[^1].Control : null;

    /// <summary>True if <see cref="RememberedControl"/> is not null.</summary>
    public bool HasRememberedControl => visits.Count > 0;

    /// <summary>Where the remembered control is, or was when it disappeared.</summary>
    public Rect RememberedBounds => HasRememberedControl ? visits[^1].Bounds : default;

    /// <summary>
    /// True if the remembered control was the declared start or the default button of its screen when the player last
    /// pressed something. See <see cref="InitialFocus.FindStartOrDefaultButton"/>.
    /// </summary>
    public bool WasStartOrDefaultButton => HasRememberedControl && visits[^1].WasStartOrDefaultButton;

    private static Ui Ui => Ui.Current;

    /// <summary>
    /// Gives the focus to the control. If the control has the focus already, only updates its place and the reason.
    /// </summary>
    /// <param name="arrow">Direction of the arrow key that has moved the focus, or zero.</param>
    public void SetFocus(in Spot target, FocusReason reason, Vector2 arrow = default)
    {
        if (RememberedControl != target.Owner)
            visits.Add(new Visit(target.Owner, arrow));
        if (visits.Count > MaxVisits)
            visits.RemoveAt(0);
        visits[^1].Bounds = target.ScreenBounds;
        Reason = reason;
        IsFocusWanted = true;
    }

    /// <summary>
    /// Gives the focus to a control after the focused one has disappeared. If the control has had the focus before,
    /// forgets all controls that the focus has visited since then.
    /// </summary>
    public void ReturnTo(in Spot target)
    {
        var control = target.Owner;
        int index = visits.FindLastIndex(visit => visit.Control == control);
        if (index >= 0)
            visits.RemoveRange(index + 1, visits.Count - index - 1);

        // What the game has chosen stays the game's choice. For example, the focus of the "Skip" button of a cutscene
        // moves to a fight button, and must be removed there as soon as the hero needs the keys.
        bool isAutomatic = Reason == FocusReason.Automatic;
        SetFocus(target, isAutomatic ? FocusReason.Automatic : FocusReason.Clicked);
    }

    /// <summary>
    /// Remembers what is on the screen at a key press. Call this when the player has moved the focus, and before a key
    /// clicks something in this layer.
    /// </summary>
    public void NotePress(FocusReason reason)
    {
        KnownControls.Update();
        placesToReturnTo.Clear();
        Reason = reason;
        if (HasRememberedControl)
        {
            var startOrDefaultButton = InitialFocus.FindStartOrDefaultButton()?.Owner;
            visits[^1].WasStartOrDefaultButton = startOrDefaultButton == RememberedControl;
        }
    }

    /// <summary>
    /// Finds the control from which the last arrow key came, if the given arrow is the opposite one. For example, Left
    /// leads back to where the player pressed Right. Returns null in all other cases.
    /// </summary>
    public Spot? FindWayBack(Vector2 arrow)
    {
        bool isOppositeArrow = visits.Count > 1 && visits[^1].Arrow == -arrow;
        if (!isOppositeArrow || Ui.Canvas.SpotOf(visits[^2].Control) is not { IsInView: true } control)
            return null;

        // The control may have moved since then, and be in another direction now.
        bool isInDirection = Vector2.Dot(control.Centre - RememberedBounds.Centre, arrow) > 0;
        return isInDirection && UiTargets.CanFocus(control) ? control : null;
    }

    /// <summary>
    /// Finds the control that had the focus before the remembered one. Skips controls that can't have the focus any
    /// more. If such a control was in a list, returns the nearest control in that list instead.
    /// </summary>
    public Spot? FindPreviousControl()
    {
        int beforeLast = visits.Count - 2;
        for (int i = beforeLast; i >= 0; i--)
        {
            var control = visits[i].Control;
            if (Ui.Canvas.SpotOf(control) is { } spot && UiTargets.CanFocus(spot))
                return spot;
            if (UiPointers.ScrollViewOf(control).OrNull() is { } list)
                return UiTargets.FindNearest(list.Owner, visits[i].Bounds);
        }

        return null;
    }

    /// <summary>
    /// Removes the focus from this layer. Also forgets all objects, so that their scene can be unloaded.
    /// </summary>
    /// <param name="returnsLater">
    /// True to remember the places of the visited controls, so that the focus can return there.
    /// </param>
    public void RemoveFocus(bool returnsLater)
    {
        KnownControls.Clear();

        // If the focus has been removed before, the places from that time stay valid.
        if (returnsLater && !HasRememberedControl)
            return;
        placesToReturnTo.Clear();
        if (returnsLater)
            placesToReturnTo.AddRange(visits.Select(static visit => (visit.Name, visit.Bounds)));
        visits.Clear();
    }

    /// <summary>True if the focus was removed from a control inside the bounds, and can return there.</summary>
    public bool WillReturnTo(in Rect bounds)
    {
        foreach (var (_, place) in placesToReturnTo)
        {
            if (bounds.Contains(place.Centre))
                return true;
        }

        return false;
    }

    /// <summary>
    /// Finds the control that had the focus when the focus was removed from this layer. If that control is gone, finds
    /// the one that had the focus before it, and so on. Returns null if there is nothing to return to.
    /// </summary>
    public Spot? FindControlToReturnTo()
    {
        for (int i = placesToReturnTo.Count - 1; i >= 0; i--)
        {
            var (name, bounds) = placesToReturnTo[i];
            if (FindControlAt(bounds.Centre, name) is { } control)
                return control;
        }

        return null;
    }

    private static Spot? FindControlAt(Vector2 point, string name)
    {
        foreach (ref readonly var spot in Ui.Canvas.Spots)
        {
            if (spot.ScreenBounds.Contains(point) && spot.Owner.Name == name && UiTargets.CanFocus(spot))
                return spot;
        }

        return null;
    }

    /// <summary>A control that has had the focus.</summary>
    /// <param name="Arrow">Direction of the arrow key that moved the focus to the control, or zero.</param>
    private sealed record Visit(SceneObject Control, Vector2 Arrow)
    {
        /// <summary>Name of the control. Can still be read when the control is destroyed.</summary>
        public string Name { get; } = Control.Name;

        public Rect Bounds { get; set; }

        public bool WasStartOrDefaultButton { get; set; }
    }
}
