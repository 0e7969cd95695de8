namespace Orvane.Engine;

/// <summary>Finds where the keyboard focus goes when its control has disappeared.</summary>
/// <param name="layer">Popup or screen in which the control was.</param>
/// <param name="lost">The control that has disappeared.</param>
internal readonly struct LostFocus(FocusLayer layer, SceneObject lost)
{
    /// <summary>Finds what the player expects next: the view before, or what the last click has opened.</summary>
    public Spot? FindExpected() => FindViewBefore() ?? InitialFocus.FindMain(layer.KnownControls);

    /// <summary>Finds a substitute. Players who are mashing might click it by accident.</summary>
    public Spot? FindSubstitute() =>
        FindInSamePlace() ?? FindNextRow() ?? FindOpener() ?? FindNextStep() ?? FindNeighbour();

    /// <summary>The view of the lost control has closed, and the view before has come back.</summary>
    private Spot? FindViewBefore()
    {
        var previous = layer.FindPrevious();
        return previous is { } control && !layer.KnownControls.Contains(control.Owner) ? previous : null;
    }

    /// <summary>Another button has appeared where the lost one was.</summary>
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

    /// <summary>In a list, the next row takes over. After a default button, <see cref="FindNextStep"/> does.</summary>
    private Spot? FindNextRow()
    {
        if (layer.WasMainControl || UiPointers.ScrollViewOf(lost).OrNull() is not { } list)
            return null;
        return UiTargets.FindNearest(list.Owner, layer.Bounds);
    }

    /// <summary>
    /// The panel around the lost control has closed. The focus returns to where the player came from.
    /// </summary>
    private Spot? FindOpener()
    {
        bool hasPanelClosed = lost.Parent is not { ActiveInTree: true };
        return hasPanelClosed ? layer.FindPrevious() : null;
    }

    /// <summary>After a default button, the player goes on with the next one, or else starts again.</summary>
    private Spot? FindNextStep() => layer.WasMainControl ? InitialFocus.Find() : null;

    /// <summary>Nearest control in the smallest group around the lost one that has any left.</summary>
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
