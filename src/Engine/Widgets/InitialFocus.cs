namespace Orvane.Engine;

/// <summary>Finds the control on which the keyboard focus starts.</summary>
internal static class InitialFocus
{
    /// <summary>How suitable a control is as the start, from worst to best.</summary>
    private enum Rank
    {
        None,

        /// <summary>The control leads back, can't be used, is out of view, or deletes something.</summary>
        Last,
        Ordinary,
        SelectedRow,
        SelectedTab,
    }

    private static Ui Ui => Ui.Current;

    /// <summary>
    /// Finds the declared start, or else the default button, the selected tab or row, or the first control. Returns
    /// null if there is none, or if Enter has to skip or dismiss something first.
    /// </summary>
    /// <param name="known">If given, these controls don't count.</param>
    public static Spot? Find(KnownControls? known = null) =>
        UiTargets.Skippable != null ? null : FindMain(known) ?? FindBest(within: null, known);

    /// <summary>
    /// Finds the control that the player most likely wants: what the layout declares with <see cref="FocusStart"/>, or
    /// else the default button. Returns null if there is neither.
    /// </summary>
    /// <param name="known">If given, these controls don't count.</param>
    public static Spot? FindMain(KnownControls? known = null)
    {
        // If several layouts declare a start, the one that has appeared last goes first.
        for (int i = Ui.FocusStarts.Count - 1; i >= 0; i--)
        {
            var start = Ui.FocusStarts[i];
            if (FindDeclared(start) is not { } control)
                continue;

            // A page that has just opened may also start on a control that was there before.
            if (IsNew(control.Owner, known) || IsNew(start.Owner, known))
                return control;
        }

        return UiTargets.DefaultButton is { } button && IsNew(button.Owner, known) ? button : null;
    }

    /// <summary>Finds the first declared control that can be used. Returns null if there is none.</summary>
    private static Spot? FindDeclared(FocusStart start)
    {
        foreach (var target in start.Controls)
        {
            if (FindControl(target) is { } control && UiTargets.IsUsable(control))
                return control;
        }

        return null;
    }

    /// <summary>Finds the control for which an object of <see cref="FocusStart.Controls"/> stands.</summary>
    private static Spot? FindControl(SceneObject? target)
    {
        if (target.OrNull() is not { ActiveInTree: true })
            return null;

        // An object on a row stands for the whole row, even if it is on one of several buttons there.
        SceneObject? outermost = null;
        for (var owner = target; owner != null; owner = owner.Parent)
        {
            if (UiTargets.IsControl(owner))
                outermost = owner;
        }

        if (outermost == null)
            return FindBest(within: target, known: null);
        return Ui.Canvas.SpotOf(outermost) is { } spot && UiTargets.CanFocus(spot) ? spot : null;
    }

    /// <summary>Finds the control with the highest rank. Of equal ones, the first in the layout wins.</summary>
    private static Spot? FindBest(SceneObject? within, KnownControls? known)
    {
        Spot? best = null;
        var bestRank = Rank.None;
        foreach (ref readonly var spot in Ui.Canvas.Spots)
        {
            var rank = RankOf(spot);
            bool isIncluded = within == null || spot.Owner.IsInside(within);
            if (rank <= bestRank || !isIncluded || !IsNew(spot.Owner, known))
                continue;
            if (!UiTargets.CanFocus(spot) || UiTargets.IsInUnusedSidePanel(spot.Owner))
                continue;
            best = spot;
            bestRank = rank;
        }

        return best;
    }

    private static Rank RankOf(in Spot spot)
    {
        var button = spot.Owner.Get<Button>().OrNull();
        bool isWayOut = button is { Shortcut: Key.Escape } or { Style: "danger" };
        if (isWayOut || FocusOrder.IsMinorControl(spot.Owner) || !spot.IsInView || !UiTargets.IsUsable(spot))
            return Rank.Last;
        if (!UiTargets.IsSelected(spot.Owner))
            return Rank.Ordinary;
        return button is { Style: "tab" } ? Rank.SelectedTab : Rank.SelectedRow;
    }

    private static bool IsNew(SceneObject target, KnownControls? known) => known?.Contains(target) != true;
}
