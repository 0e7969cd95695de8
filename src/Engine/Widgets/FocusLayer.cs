namespace Orvane.Engine;

/// <summary>How firmly the keyboard focus stays at its control.</summary>
internal enum FocusHold
{
    /// <summary>The game has put the focus there. If a better start appears, the focus goes there.</summary>
    Loose,

    /// <summary>The player has clicked the control. If that opens something, the focus goes there.</summary>
    Clicked,

    /// <summary>The player has moved the focus there, and it stays.</summary>
    Firm,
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
    /// Controls, and objects with a <see cref="FocusStart"/>, that were there when the player last pressed something.
    /// </summary>
    private readonly HashSet<SceneObject> knownControls = [];

    private SceneObject? pressedMainControl;

    public string Scene => scene;

    public PopupLayer? Popup => popup;

    /// <summary>True if a control has the focus, even one that has disappeared.</summary>
    public bool HasControl => steps.Count > 0;

    /// <summary>Control that has the focus, or null.</summary>
    public SceneObject? Control => HasControl ? steps[^1].Control : null;

    /// <summary>Where the focused control was last seen.</summary>
    public Rect Bounds => HasControl ? steps[^1].Bounds : default;

    public FocusHold Hold { get; private set; }

    /// <summary>
    /// Controls that the focus visited before the player left this layer, the latest last. The focus returns to one of
    /// them, even if the scene has been loaded again since.
    /// </summary>
    public List<(string Name, Rect Bounds)> LeftPlaces { get; } = [];

    /// <summary>
    /// False if the player used mouse or touch when something opened in front of this layer. They then find no focus
    /// here afterwards.
    /// </summary>
    public bool IsFocusWanted { get; set; } = true;

    /// <summary>
    /// True if the player has last pressed the main control. See <see cref="InitialFocus.FindMain"/>.
    /// </summary>
    public bool WasMainControl => Control == pressedMainControl;

    /// <summary>Gives the focus to the control, or notes where the focused control is now.</summary>
    /// <param name="arrow">Direction of the arrow key that has moved the focus, or zero.</param>
    public void MoveTo(in Spot target, FocusHold hold, Vector2 arrow = default)
    {
        if (Control != target.Owner)
            steps.Add(new Step(target.Owner, arrow));
        if (steps.Count > MaxSteps)
            steps.RemoveAt(0);
        steps[^1].Bounds = target.ScreenBounds;
        Hold = hold;
        IsFocusWanted = true;
    }

    /// <summary>Call this when the player has moved the focus, or before they click something in this layer.</summary>
    public void NotePress(FocusHold hold)
    {
        knownControls.Clear();
        foreach (ref readonly var spot in Ui.Current.Canvas.Spots)
            knownControls.Add(spot.Owner);
        foreach (var start in Ui.Current.FocusStarts)
            knownControls.Add(start.Owner);
        pressedMainControl = InitialFocus.FindMain()?.Owner;
        Hold = hold;
        LeftPlaces.Clear();
    }

    /// <summary>True if the control has appeared since the player last pressed something.</summary>
    public bool IsNew(SceneObject control) => !knownControls.Contains(control);

    /// <summary>Main control, if the player has pressed the one before. Otherwise null.</summary>
    public Spot? FindNextChoice() => WasMainControl ? InitialFocus.FindMain() : null;

    /// <summary>
    /// Control from which the last arrow key came, if the given arrow leads back to it. Otherwise null.
    /// </summary>
    public SceneObject? FindWayBack(Vector2 arrow) =>
        steps.Count > 1 && steps[^1].Arrow == -arrow ? steps[^2].Control : null;

    /// <summary>
    /// Latest control before the focused one that the focus can return to, or what has taken its place in a list.
    /// Otherwise null.
    /// </summary>
    public Spot? FindPrevious()
    {
        for (int i = steps.Count - 2; i >= 0; i--)
        {
            var control = steps[i].Control;
            if (Ui.Current.Canvas.SpotOf(control) is { } spot && UiTargets.CanFocus(spot))
                return spot;
            if (UiPointers.ScrollViewOf(control).OrNull() is { } list)
                return UiTargets.FindNearest(list.Owner, steps[i].Bounds);
        }

        return null;
    }

    /// <summary>
    /// Moves the focus back to a control that it has visited, and forgets the way that led on from there.
    /// </summary>
    public void ReturnTo(in Spot target)
    {
        var control = target.Owner;
        int index = steps.FindLastIndex(step => step.Control == control);
        if (index >= 0)
            steps.RemoveRange(index + 1, steps.Count - index - 1);
        MoveTo(target, FocusHold.Clicked);
    }

    /// <summary>Call this before the focus goes to a substitute because its control has disappeared.</summary>
    public void NoteLoss() => steps[^1].IsLost = true;

    /// <summary>Control for which the focused one is only a substitute, if it is back. Otherwise null.</summary>
    public Spot? FindLost()
    {
        bool hasSubstitute = steps.Count > 1 && steps[^2].IsLost;
        if (!hasSubstitute || Ui.Current.Canvas.SpotOf(steps[^2].Control) is not { } spot)
            return null;
        return UiTargets.CanFocus(spot) ? spot : null;
    }

    /// <summary>
    /// Takes the focus from its control, and forgets all objects, so that their scene can be unloaded.
    /// </summary>
    /// <param name="returnsLater">True if the focus comes back to the same place.</param>
    public void Leave(bool returnsLater)
    {
        if (HasControl || !returnsLater)
            LeftPlaces.Clear();
        if (returnsLater)
            LeftPlaces.AddRange(steps.Select(static step => (step.Name, step.Bounds)));
        steps.Clear();
        knownControls.Clear();
        pressedMainControl = null;
    }

    /// <param name="Arrow">Direction of the arrow key that led to the control, or zero.</param>
    private sealed record Step(SceneObject Control, Vector2 Arrow)
    {
        /// <summary>Name of the control, also after that is destroyed.</summary>
        public string Name { get; } = Control.Name;

        public Rect Bounds { get; set; }

        /// <summary>True if the control has disappeared while it had the focus.</summary>
        public bool IsLost { get; set; }
    }
}
