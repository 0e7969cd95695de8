namespace Orvane.Engine;

/// <summary>Finds where the keyboard focus goes when its control has disappeared.</summary>
internal static class FocusFallback
{
    /// <summary>
    /// Added to the distance of controls that were there before, to put them behind all new ones. Longer than any
    /// screen.
    /// </summary>
    private const float OldControlPenalty = 1e5f;

    public static bool IsActive(SceneObject target) =>
        target.Exists() && target.ActiveInTree && !target.IsPendingDestroy;

    public static SceneObject ClosestCommonAncestor(SceneObject first, SceneObject second)
    {
        var ancestor = first;
        while (ancestor.Parent != null && !second.IsInside(ancestor))
            ancestor = ancestor.Parent;
        return ancestor;
    }

    public static bool AreInSameList(SceneObject first, SceneObject second) =>
        UiPointers.ScrollViewOf(first).OrNull() is { } list && second.IsInside(list.Owner);

    /// <summary>
    /// Nearest control in the smallest group around the lost one that has any left. Null if that group also contains
    /// the opener, because the focus then returns to the opener.
    /// </summary>
    public static Spot? FindSuccessor(FocusedControl lost)
    {
        for (var group = lost.Target.Parent; group != null && !group.Get<UiRoot>().Exists(); group = group.Parent)
        {
            if (lost.Opener != null && lost.Opener.Target.IsInside(group))
                return null;
            if (!IsActive(group))
                continue;
            var successor = FindNearest(lost.Bounds, spot => spot.Owner.IsInside(group), lost.LastKeyAt);
            if (successor != null)
                return successor;
        }

        return null;
    }

    /// <summary>
    /// Latest opener that is still available, or at least has a successor. Null if there is none, or if a new view has
    /// a main control of its own.
    /// </summary>
    public static FocusedControl? FindRemainingOpener(FocusedControl lost)
    {
        if (HasNewMainControl(lost.LastKeyAt))
            return null;
        var opener = lost.Opener;
        while (opener is { IsAvailable: false } && (UiTargets.MarkedStart != null || FindSuccessor(opener) == null))
            opener = opener.Opener;
        return opener;
    }

    /// <summary>
    /// True if the main control has appeared since the given time, as in a view that has just opened.
    /// </summary>
    public static bool HasNewMainControl(float since) =>
        UiTargets.MainControl is { } control && UiTargets.TouchableSince(control.Owner) >= since;

    /// <summary>Nearest control that fits and can get the focus, or null.</summary>
    /// <param name="preferredSince">Controls that have appeared since then go before all others.</param>
    public static Spot? FindNearest(Rect place, Predicate<Spot> fits, float preferredSince = float.MinValue)
    {
        Spot? nearest = null;
        float shortest = float.MaxValue;
        foreach (ref readonly var spot in Ui.Current.Canvas.Spots)
        {
            float distance = Vector2.Distance(spot.Centre, place.Centre);
            if (UiTargets.TouchableSince(spot.Owner) < preferredSince)
                distance += OldControlPenalty;
            if (distance >= shortest || !fits(spot) || !UiTargets.CanFocus(spot))
                continue;
            nearest = spot;
            shortest = distance;
        }

        return nearest;
    }
}
