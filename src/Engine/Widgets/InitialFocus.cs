namespace Orvane.Engine;

/// <summary>Finds the control on which the keyboard focus starts.</summary>
internal static class InitialFocus
{
    /// <summary>How suitable a control is as the start, from worst to best.</summary>
    private enum Rank
    {
        None,

        /// <summary>
        /// The control has a <see cref="MisclickGuard"/> because players may click it by accident, for example to leave
        /// a fight.
        /// </summary>
        Unexpected,

        /// <summary>The control leads back, can't be used, is out of view, or deletes something.</summary>
        Last,
        Ordinary,
        SelectedRow,
        SelectedTab,
    }

    private static Ui Ui => Ui.Current;

    /// <summary>
    /// Finds the declared start, or else the default button, the selected tab or row, or the first control. Returns
    /// null if there is no control, or if an animation or notice covers them.
    /// </summary>
    /// <param name="known">If given, only controls that have appeared since then are found.</param>
    public static Spot? Find(KnownControls? known = null)
    {
        if (UiTargets.SkippableCover != null)
            return null;
        return FindStartOrDefaultButton(known) ?? FindBest(within: null, known);
    }

    /// <summary>
    /// Finds the control that the player most likely wants: the start that the layout declares with a
    /// <see cref="FocusStart"/>, or else the default button. Returns null if there is neither.
    /// </summary>
    /// <param name="known">If given, only a start or button that has appeared since then is found.</param>
    public static Spot? FindStartOrDefaultButton(KnownControls? known = null)
    {
        // If several layouts declare a start, the one that has appeared last wins.
        for (int i = Ui.FocusStarts.Count - 1; i >= 0; i--)
        {
            var start = Ui.FocusStarts[i];
            if (FindDeclared(start) is not { } control)
                continue;

            // A page that has just opened may declare a control that was on the screen before.
            if (IsNew(control.Owner, known) || IsNew(start.Owner, known))
                return control;
        }

        return UiTargets.DefaultButton is { } button && IsNew(button.Owner, known) ? button : null;
    }

    /// <summary>
    /// True if a <see cref="FocusStart"/> on the screen declares the control, even if the control is disabled now.
    /// </summary>
    public static bool IsDeclared(SceneObject control)
    {
        foreach (var start in Ui.FocusStarts)
        {
            foreach (var target in start.Controls)
            {
                bool isShown = target.OrNull() is { ActiveInTree: true };
                if (isShown && (target!.IsInside(control) || control.IsInside(target)))
                    return true;
            }
        }

        return false;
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

    /// <summary>
    /// Finds the control that a layout means with an object in <see cref="FocusStart.Controls"/>: the control that
    /// contains the object, or else the best control inside the object. Returns null if the focus can't go there.
    /// </summary>
    private static Spot? FindControl(SceneObject? target)
    {
        if (target.OrNull() is not { ActiveInTree: true } shownObject)
            return null;

        var control = FindOutermostControl(shownObject);
        if (control == null)
            return FindBest(within: shownObject, known: null);
        return Ui.Canvas.SpotOf(control) is { } spot && UiTargets.CanFocus(spot) ? spot : null;
    }

    /// <summary>
    /// Finds the control that is or contains the object. If a button is on a row that can also be clicked, returns the
    /// row.
    /// </summary>
    private static SceneObject? FindOutermostControl(SceneObject target)
    {
        SceneObject? outermost = null;
        for (var owner = target; owner != null; owner = owner.Parent)
        {
            if (UiTargets.IsControl(owner))
                outermost = owner;
        }

        return outermost;
    }

    /// <summary>Finds the control with the highest rank. If several are equal, the first in the layout wins.</summary>
    /// <param name="within">Object that contains the control, or null to search the whole screen.</param>
    /// <param name="known">If given, only controls that have appeared since then are found.</param>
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

    /// <summary>Returns how suitable the control is as the start. Selected tabs and rows are the best.</summary>
    private static Rank RankOf(in Spot spot)
    {
        if (MisclickGuard.IsUnexpected(spot.Owner))
            return Rank.Unexpected;

        var button = spot.Owner.Get<Button>().OrNull();
        bool leadsBackOrDeletes = button is { Shortcut: Key.Escape } or { Style: "danger" };
        if (leadsBackOrDeletes || FocusOrder.IsSeldomWanted(spot.Owner))
            return Rank.Last;
        if (!spot.IsInView || !UiTargets.IsUsable(spot))
            return Rank.Last;
        if (!UiTargets.IsSelected(spot.Owner))
            return Rank.Ordinary;
        return button is { Style: "tab" } ? Rank.SelectedTab : Rank.SelectedRow;
    }

    private static bool IsNew(SceneObject target, KnownControls? known) => known == null || !known.Contains(target);
}
