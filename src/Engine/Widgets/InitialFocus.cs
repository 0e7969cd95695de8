namespace Orvane.Engine;

/// <summary>Finds the control on which the keyboard focus starts.</summary>
internal static class InitialFocus
{
    private const int LowestRank = 1;

    private static Ui Ui => Ui.Current;

    /// <summary>
    /// Returns null if there is nothing to focus, or if Enter has to skip or dismiss something first.
    /// </summary>
    /// <param name="opener">If given, only controls count that its last click has opened.</param>
    public static Spot? Find(FocusLayer? opener = null) =>
        UiTargets.IsSkippableInFront ? null : FindMain(opener) ?? FindBest(within: null, opener);

    /// <summary>
    /// Control that the player most likely wants: what the layout declares with <see cref="FocusStart"/>, or else the
    /// default button. Null if there is neither.
    /// </summary>
    /// <param name="opener">See <see cref="Find"/>.</param>
    public static Spot? FindMain(FocusLayer? opener = null)
    {
        // The page that has appeared last goes first.
        for (int i = Ui.FocusStarts.Count - 1; i >= 0; i--)
        {
            if (FindDeclared(Ui.FocusStarts[i]) is not { } control)
                continue;
            if (IsOpenedBy(opener, control.Owner) || IsOpenedBy(opener, Ui.FocusStarts[i].Owner))
                return control;
        }

        return UiTargets.DefaultButton is { } button && IsOpenedBy(opener, button.Owner) ? button : null;
    }

    private static Spot? FindDeclared(FocusStart start)
    {
        foreach (var target in start.Controls)
        {
            if (FindControl(target) is { } control && UiTargets.IsUsable(control))
                return control;
        }

        return null;
    }

    /// <summary>
    /// Finds the control for which an object of <see cref="FocusStart.Controls"/> stands: the outermost one around it,
    /// or else the best one inside.
    /// </summary>
    private static Spot? FindControl(SceneObject? target)
    {
        if (target.OrNull() is not { ActiveInTree: true })
            return null;
        SceneObject? outermost = null;
        for (var owner = target; owner != null; owner = owner.Parent)
        {
            if (UiTargets.IsControl(owner))
                outermost = owner;
        }

        if (outermost == null)
            return FindBest(within: target, opener: null);
        return Ui.Canvas.SpotOf(outermost) is { } spot && UiTargets.CanFocus(spot) ? spot : null;
    }

    /// <summary>Finds the control with the highest rank. Of equal ones, the first in the layout wins.</summary>
    private static Spot? FindBest(SceneObject? within, FocusLayer? opener)
    {
        Spot? best = null;
        int bestRank = 0;
        foreach (ref readonly var spot in Ui.Canvas.Spots)
        {
            int rank = RankOf(spot);
            bool isIncluded = within == null || spot.Owner.IsInside(within);
            if (rank <= bestRank || !isIncluded || !IsOpenedBy(opener, spot.Owner) || !UiTargets.CanFocus(spot))
                continue;
            if (UiTargets.IsInUnusedSidePanel(spot.Owner))
                continue;
            best = spot;
            bestRank = rank;
        }

        return best;
    }

    private static int RankOf(in Spot spot)
    {
        var button = spot.Owner.Get<Button>().OrNull();
        bool isWayOut = button is { Shortcut: Key.Escape } or { Style: "danger" };
        if (isWayOut || FocusOrder.IsMinorControl(spot.Owner) || !spot.IsInView || !UiTargets.IsUsable(spot))
            return LowestRank;
        if (!UiTargets.IsSelected(spot.Owner))
            return LowestRank + 1;
        return button!.Style == "tab" ? LowestRank + 3 : LowestRank + 2;
    }

    private static bool IsOpenedBy(FocusLayer? opener, SceneObject target) => opener == null || opener.IsNew(target);
}
