namespace Orvane.Engine;

/// <summary>Why the keyboard focus is at its control. That decides what may take the focus away.</summary>
internal enum FocusReason
{
    /// <summary>The game has put it there. It goes on to any better start that is loaded later.</summary>
    Automatic,

    /// <summary>The player has clicked the control. The focus goes on to what the click opens.</summary>
    Clicked,

    /// <summary>The player has moved the focus there, and it stays.</summary>
    Moved,
}

/// <summary>
/// A screen or popup. It remembers which of its controls has the keyboard focus, also while something else is in front.
/// </summary>
/// <param name="scene">Name of the scene.</param>
/// <param name="popup">Null for the screen itself.</param>
internal sealed class FocusLayer(string scene, PopupLayer? popup)
{
    private const int MaxSteps = 50;

    /// <summary>Controls that the focus has visited. The last one has it now.</summary>
    private readonly List<Step> steps = [];

    /// <summary>
    /// Name and place of the controls that the focus had visited when the player left this layer. They stay valid when
    /// the scene is loaded again.
    /// </summary>
    private readonly List<(string Name, Rect Bounds)> leftPlaces = [];

    public string Scene => scene;

    public PopupLayer? Popup => popup;

    /// <summary>Controls that were there when the player last pressed something in this layer.</summary>
    public KnownControls KnownControls { get; } = new();

    public FocusReason Reason { get; private set; }

    /// <summary>
    /// False if the player used mouse or touch when something opened in front of this layer. They then find no focus
    /// here afterwards.
    /// </summary>
    public bool IsFocusWanted { get; set; } = true;

    /// <summary>True if a control has the focus, even one that has disappeared.</summary>
    public bool HasControl => steps.Count > 0;

    /// <summary>Control that has the focus, or null.</summary>
    public SceneObject? Control => HasControl ? steps[^1].Control : null;

    /// <summary>Where the focused control is, or was when it disappeared.</summary>
    public Rect Bounds => HasControl ? steps[^1].Bounds : default;

    /// <summary>
    /// True if the focused control was the main one when the player last pressed something there. See
    /// <see cref="InitialFocus.FindMain"/>.
    /// </summary>
    public bool WasMainControl => HasControl && steps[^1].WasMainControl;

    private static Ui Ui => Ui.Current;

    /// <summary>Gives the focus to the control, or notes where the focused control is now.</summary>
    /// <param name="arrow">Direction of the arrow key that has moved the focus, or zero.</param>
    public void MoveTo(in Spot target, FocusReason reason, Vector2 arrow = default)
    {
        if (Control != target.Owner)
            steps.Add(new Step(target.Owner, arrow));
        if (steps.Count > MaxSteps)
            steps.RemoveAt(0);
        steps[^1].Bounds = target.ScreenBounds;
        Reason = reason;
        IsFocusWanted = true;
    }

    /// <summary>
    /// Gives the focus to the control. If the focus has been there before, forgets all controls that it has visited
    /// since.
    /// </summary>
    public void ReturnTo(in Spot target)
    {
        var control = target.Owner;
        int index = steps.FindLastIndex(step => step.Control == control);
        if (index >= 0)
            steps.RemoveRange(index + 1, steps.Count - index - 1);
        MoveTo(target, FocusReason.Clicked);
    }

    /// <summary>Call this when the player has moved the focus, or before they click something in this layer.</summary>
    public void NotePress(FocusReason reason)
    {
        KnownControls.Update();
        leftPlaces.Clear();
        Reason = reason;
        if (HasControl)
            steps[^1].WasMainControl = InitialFocus.FindMain()?.Owner == Control;
    }

    /// <summary>
    /// Control from which the last arrow key came, if the given arrow leads back to it. Otherwise null.
    /// </summary>
    public Spot? FindWayBack(Vector2 arrow)
    {
        bool leadsBack = steps.Count > 1 && steps[^1].Arrow == -arrow;
        if (!leadsBack || Ui.Canvas.SpotOf(steps[^2].Control) is not { IsInView: true } control)
            return null;

        // The control may have moved since, and be in another direction now.
        bool isInDirection = Vector2.Dot(control.Centre - Bounds.Centre, arrow) > 0;
        return isInDirection && UiTargets.CanFocus(control) ? control : null;
    }

    /// <summary>
    /// Latest control before the focused one that the focus can return to, or what has taken its place in a list.
    /// Otherwise null.
    /// </summary>
    public Spot? FindPrevious()
    {
        for (int i = steps.Count - 2; i >= 0; i--)
        {
            var control = steps[i].Control;
            if (Ui.Canvas.SpotOf(control) is { } spot && UiTargets.CanFocus(spot))
                return spot;
            if (UiPointers.ScrollViewOf(control).OrNull() is { } list)
                return UiTargets.FindNearest(list.Owner, steps[i].Bounds);
        }

        return null;
    }

    /// <summary>
    /// Takes the focus from its control, and forgets all objects, so that their scene can be unloaded.
    /// </summary>
    /// <param name="returnsLater">True if the focus comes back to the same place.</param>
    public void Leave(bool returnsLater)
    {
        // Without a focus there is nothing new to remember, and the places from the last time stay valid.
        if (returnsLater && !HasControl)
            return;
        leftPlaces.Clear();
        if (returnsLater)
            leftPlaces.AddRange(steps.Select(static step => (step.Name, step.Bounds)));
        steps.Clear();
        KnownControls.Clear();
    }

    /// <summary>True if the focus will come back to a place inside the bounds.</summary>
    public bool WillReturnTo(in Rect bounds)
    {
        foreach (var (_, place) in leftPlaces)
        {
            if (bounds.Contains(place.Centre))
                return true;
        }

        return false;
    }

    /// <summary>Latest control that had the focus when the player left this layer, and is in the same place.</summary>
    public Spot? FindLeftControl()
    {
        for (int i = leftPlaces.Count - 1; i >= 0; i--)
        {
            foreach (ref readonly var spot in Ui.Canvas.Spots)
            {
                bool isInPlace = spot.ScreenBounds.Contains(leftPlaces[i].Bounds.Centre);
                if (isInPlace && spot.Owner.Name == leftPlaces[i].Name && UiTargets.CanFocus(spot))
                    return spot;
            }
        }

        return null;
    }

    /// <param name="Arrow">Direction of the arrow key that led to the control, or zero.</param>
    private sealed record Step(SceneObject Control, Vector2 Arrow)
    {
        /// <summary>Name of the control, also after that is destroyed.</summary>
        public string Name { get; } = Control.Name;

        public Rect Bounds { get; set; }

        public bool WasMainControl { get; set; }
    }
}
