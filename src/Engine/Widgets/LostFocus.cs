namespace Orvane.Engine;

/// <summary>Finds where the keyboard focus goes when its control has disappeared.</summary>
/// <param name="layer">Popup or screen in which the control was.</param>
/// <param name="lost">The control that has disappeared.</param>
internal readonly struct LostFocus(FocusLayer layer, SceneObject lost)
{
    /// <summary>
    /// Finds the control that the player expects next: the one from before a view that has closed, or the main control
    /// of what the last click has opened.
    /// </summary>
    public Spot? FindExpected() => FindViewBefore() ?? InitialFocus.FindMain(layer.KnownControls);

    /// <summary>Finds any other control that makes sense. Players may not expect the focus there.</summary>
    public Spot? FindSubstitute() =>
        FindInSamePlace() ?? FindNextRow() ?? FindOpener() ?? FindNextStep() ?? FindNeighbour();

    /// <summary>
    /// If the view of the lost control has closed, finds the control from which the player had opened it. It was hidden
    /// in the meantime, so it is not among the known controls.
    /// </summary>
    private Spot? FindViewBefore()
    {
        var previous = layer.FindPrevious();
        return previous is { } control && !layer.KnownControls.Contains(control.Owner) ? previous : null;
    }

    /// <summary>Finds a new control that has appeared where the lost one was.</summary>
    private Spot? FindInSamePlace()
    {
        foreach (ref readonly var spot in Ui.Current.Canvas.Spots)
        {
            bool isInPlace = spot.ScreenBounds.Contains(layer.Bounds.Centre);
            if (isInPlace && !layer.KnownControls.Contains(spot.Owner) && UiTargets.CanFocus(spot))
                return spot;
        }

        return null;
    }

    /// <summary>
    /// If the lost control was in a list, finds the next row. After a main control, <see cref="FindNextStep"/> applies
    /// instead.
    /// </summary>
    private Spot? FindNextRow()
    {
        if (layer.WasMainControl || UiPointers.ScrollViewOf(lost).OrNull() is not { } list)
            return null;
        return UiTargets.FindNearest(list.Owner, layer.Bounds);
    }

    /// <summary>If the panel around the lost control has closed, finds where the player came from.</summary>
    private Spot? FindOpener()
    {
        bool hasPanelClosed = lost.Parent is not { ActiveInTree: true };
        return hasPanelClosed ? layer.FindPrevious() : null;
    }

    /// <summary>
    /// If the lost control was the main one, such as the default button, finds the start of what is left on the screen.
    /// </summary>
    private Spot? FindNextStep() => layer.WasMainControl ? InitialFocus.Find() : null;

    /// <summary>Finds the nearest control in the smallest group around the lost one that has any left.</summary>
    private Spot? FindNeighbour()
    {
        for (var group = lost.Parent; group != null; group = group.Parent)
        {
            if (UiTargets.FindNearest(group, layer.Bounds) is { } neighbour)
                return neighbour;
        }

        return null;
    }
}
