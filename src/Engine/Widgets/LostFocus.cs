namespace Orvane.Engine;

/// <summary>Finds where the keyboard focus goes when the focused control has disappeared.</summary>
/// <param name="layer">Popup or screen in which the control was.</param>
/// <param name="lost">The control that has disappeared.</param>
internal readonly struct LostFocus(FocusLayer layer, SceneObject lost)
{
    /// <summary>
    /// Finds the control that the player expects next. If a page has closed, that is the control which had opened the
    /// page. If something new has appeared, it is the start or default button there. Otherwise returns null.
    /// </summary>
    public Spot? FindExpected() => FindOnPageBefore() ?? InitialFocus.FindStartOrDefaultButton(layer.KnownControls);

    /// <summary>
    /// Finds another control for the focus if <see cref="FindExpected"/> has found none. The player may not expect the
    /// focus there, so the methods are in order from the most likely place to the least likely one.
    /// </summary>
    public Spot? FindSubstitute() =>
        FindInSamePlace() ?? FindInSameList() ?? FindOpenerOfPanel() ?? FindNewStart() ?? FindNeighbour();

    /// <summary>
    /// If the player has closed a page and sees the page before it again, finds the control that had the focus there.
    /// </summary>
    private Spot? FindOnPageBefore()
    {
        if (layer.FindPreviousControl() is not { } previous)
            return null;

        // A page is hidden while another one is open, so its controls were not on the screen at the last key press.
        bool wasHidden = !layer.KnownControls.Contains(previous.Owner);
        return wasHidden ? previous : null;
    }

    /// <summary>Finds a new control that has appeared where the lost one was.</summary>
    private Spot? FindInSamePlace()
    {
        foreach (ref readonly var spot in Ui.Current.Canvas.Spots)
        {
            bool isInPlace = spot.ScreenBounds.Contains(layer.RememberedBounds.Centre);
            if (isInPlace && !layer.KnownControls.Contains(spot.Owner) && UiTargets.CanFocus(spot))
                return spot;
        }

        return null;
    }

    /// <summary>
    /// If the lost control was in a list, finds the nearest control that is left in the list. Returns null if the lost
    /// control was the start or default button, because <see cref="FindNewStart"/> then finds a better one.
    /// </summary>
    private Spot? FindInSameList()
    {
        if (layer.WasStartOrDefaultButton || UiPointers.ScrollViewOf(lost).OrNull() is not { } list)
            return null;
        return UiTargets.FindNearest(list.Owner, layer.RememberedBounds);
    }

    /// <summary>
    /// If the panel around the lost control has closed, finds the control from which the player came.
    /// </summary>
    private Spot? FindOpenerOfPanel()
    {
        bool hasPanelClosed = lost.Parent is not { ActiveInTree: true };
        return hasPanelClosed ? layer.FindPreviousControl() : null;
    }

    /// <summary>
    /// If the lost control was the start or default button, finds the control on which the focus would start now.
    /// </summary>
    private Spot? FindNewStart() => layer.WasStartOrDefaultButton ? InitialFocus.Find() : null;

    /// <summary>
    /// Finds the nearest control that is left around the lost one. Searches its parent object first, then the parent of
    /// that object, and so on.
    /// </summary>
    private Spot? FindNeighbour()
    {
        for (var group = lost.Parent; group != null; group = group.Parent)
        {
            if (UiTargets.FindNearest(group, layer.RememberedBounds) is { } neighbour)
                return neighbour;
        }

        return null;
    }
}
