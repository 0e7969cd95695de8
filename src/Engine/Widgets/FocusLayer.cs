namespace Orvane.Engine;

/// <summary>A control with the keyboard focus, and where it was on the screen when it last had the focus.</summary>
internal readonly record struct FocusPlace(SceneObject Control, Rect Bounds);

/// <summary>
/// A screen or popup. It remembers which of its controls has the keyboard focus, even while another popup is in front.
/// </summary>
/// <param name="popup">The popup, or null if this layer is the screen itself.</param>
internal sealed class FocusLayer(string scene, PopupLayer? popup)
{
    /// <summary>Control from which the focus has come, or null.</summary>
    private SceneObject? previousControl;

    /// <summary>Page around the focused control, or null. It may have closed since then.</summary>
    private FocusStart? page;

    /// <summary>Place from which the player has opened the page around the focused control, or null.</summary>
    private FocusPlace? pageOpener;

    /// <summary>Direction of the arrow key that has moved the focus to the current control, or zero.</summary>
    private Vector2 lastArrow;

    /// <summary>
    /// Name and place of the control that had the focus at the last key press, or null. The focus can return there even
    /// if the scene has been loaded again, with new objects.
    /// </summary>
    private (string Name, Rect Bounds)? placeToReturnTo;

    public string Scene => scene;

    public PopupLayer? Popup => popup;

    /// <summary>
    /// Control that has the focus in this layer, or null. It stays here while something covers the control, and even
    /// after the control has disappeared. See <see cref="UiFocus.FocusedControl"/> for the one that keys can use.
    /// </summary>
    public FocusPlace? Focus { get; private set; }

    /// <summary>
    /// Place from which the player had opened the page around the focused control, if that page has closed since then.
    /// Otherwise null.
    /// </summary>
    public FocusPlace? OpenerOfClosedPage
    {
        get
        {
            bool isOpen = page.OrNull() is { IsShown: true, Owner.IsPendingDestroy: false };
            return isOpen ? null : pageOpener;
        }
    }

    /// <summary>True if a control may get the focus here before the player presses Tab or an arrow.</summary>
    public bool StartsByItself { get; set; }

    /// <summary>
    /// True if the game has chosen the focused control, and the player has pressed nothing since then. The focus still
    /// moves on if a better start appears, and disappears if a hero needs the keys.
    /// </summary>
    public bool IsProvisional { get; set; }

    /// <summary>
    /// True if the focus was shown when the player left this screen, and they have not used the screen since then. When
    /// they go back to it, it shows the focus at once.
    /// </summary>
    public bool WasFocusedWhenLeft { get; private set; }

    /// <summary>Gives the focus to the control.</summary>
    /// <param name="arrow">Direction of the arrow key that has moved the focus, or zero.</param>
    public void SetFocus(in Spot control, Vector2 arrow = default)
    {
        if (Focus is { } lastFocus && lastFocus.Control != control.Owner)
        {
            previousControl = lastFocus.Control;
            lastArrow = arrow;

            page = control.Owner.FindAbove<FocusStart>();
            page.OrNull()?.NoteEntry(lastFocus);
            pageOpener = page.OrNull()?.Opener;
        }

        Focus = new FocusPlace(control.Owner, control.ScreenBounds);
    }

    /// <summary>Remembers where the focus is. Call this when the player has pressed a key in this layer.</summary>
    public void NotePress()
    {
        IsProvisional = false;
        WasFocusedWhenLeft = false;
        if (Focus is { } focus)
            placeToReturnTo = (focus.Control.Name, focus.Bounds);
    }

    /// <summary>Removes the focus, and forgets all objects, so that their scene can be unloaded.</summary>
    /// <param name="returnsLater">True if the next Tab or arrow brings the focus back to the same place.</param>
    public void RemoveFocus(bool returnsLater)
    {
        if (!returnsLater)
            placeToReturnTo = null;
        Focus = null;
        page = null;
        pageOpener = null;
        previousControl = null;
        WasFocusedWhenLeft = false;
    }

    /// <summary>
    /// Removes the focus, and remembers whether the player saw it. Call this for all screens when the current scene is
    /// unloaded. The player may have left this one several scenes ago.
    /// </summary>
    public void LeaveScene()
    {
        bool wasFocused = WasFocusedWhenLeft || (Focus != null && !IsProvisional);
        RemoveFocus(returnsLater: true);
        WasFocusedWhenLeft = wasFocused;
    }

    /// <summary>
    /// Finds the control from which the last arrow key came, if the given arrow is the opposite one. For example, Left
    /// leads back to where the player pressed Right. Returns null in all other cases.
    /// </summary>
    public Spot? FindWayBack(Vector2 arrow)
    {
        if (lastArrow != -arrow || Focus is not { } focus)
            return null;
        if (UiTargets.FindFocusable(previousControl) is not { IsInView: true } control)
            return null;

        // The control may have moved since then, and be in another direction now.
        bool isInDirection = Vector2.Dot(control.Centre - focus.Bounds.Centre, arrow) > 0;
        return isInDirection ? control : null;
    }

    /// <summary>
    /// Finds the control that had the focus before <see cref="RemoveFocus"/>. Returns null if there is none, or if the
    /// control is gone.
    /// </summary>
    public Spot? FindControlToReturnTo()
    {
        if (placeToReturnTo is not { } place)
            return null;

        // If the scene has been loaded again, the control is another object, but has the same name and place.
        foreach (ref readonly var spot in Ui.Current.Canvas.Spots)
        {
            bool isSame = spot.Owner.Name == place.Name && spot.ScreenBounds.Contains(place.Bounds.Centre);
            if (isSame && UiTargets.CanFocus(spot))
                return spot;
        }

        return null;
    }
}
