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

        /// <summary>
        /// The control leads back, turns back a page, can't be used, is out of view, or deletes something.
        /// </summary>
        Last,
        Ordinary,

        /// <summary>The control is the open tab or the selected row.</summary>
        Selected,
    }

    private static Ui Ui => Ui.Current;

    /// <summary>
    /// Finds the declared start, or else the default button, the selected tab or row, or the first control. Returns
    /// null if there is no control, or if an animation or notice covers them.
    /// </summary>
    public static Spot? Find() =>
        UiTargets.SkippableCover == null ? FindStartOrDefaultButton() ?? FindBest(within: null) : null;

    /// <summary>
    /// Finds the control that the player most likely wants: the start that the layout declares with a
    /// <see cref="FocusStart"/>, or else the default button. Returns null if there is neither.
    /// </summary>
    public static Spot? FindStartOrDefaultButton()
    {
        // If several layouts declare a start, the one that has appeared last wins.
        for (int i = Ui.FocusStarts.Count - 1; i >= 0; i--)
        {
            if (FindDeclared(Ui.FocusStarts[i]) is { } control)
                return control;
        }

        return UiTargets.DefaultButton;
    }

    /// <summary>
    /// Finds where the focus goes if a page has opened since the last key press. Returns null if none has opened, or if
    /// the focus stays where it is.
    /// </summary>
    /// <param name="focused">Control that has the focus.</param>
    /// <param name="opener">If another page has closed, the place from which the player had opened it.</param>
    public static Spot? FindStartOfOpenedPage(SceneObject focused, FocusPlace? opener)
    {
        // If several pages have opened, the last one wins.
        for (int i = Ui.FocusStarts.Count - 1; i >= 0; i--)
        {
            var page = Ui.FocusStarts[i];
            bool hasOpened = page.AwaitsFocus;
            if (hasOpened && (FindOpenerOn(page, opener) ?? FindStartOf(page, focused)) is { } start)
                return start;
        }

        return null;
    }

    /// <summary>
    /// Finds the declared start of a page, or the next task in a checklist. Returns null if the focus stays where it
    /// is.
    /// </summary>
    private static Spot? FindStartOf(FocusStart page, SceneObject focused)
    {
        // In a checklist, the start is the first task that is left. If that is the focused one, the player has clicked
        // it but not finished it yet.
        var start = FindDeclared(page);
        bool isTaskUnfinished = page.IsChecklist && start?.Owner == focused;
        return isTaskUnfinished ? null : start;
    }

    /// <summary>
    /// When a page has closed and the page before it is shown again, finds the control that had opened the closed page.
    /// Returns null in all other cases.
    /// </summary>
    private static Spot? FindOpenerOn(FocusStart page, FocusPlace? opener)
    {
        var control = opener?.Control.OrNull();
        if (control == null || !control.IsInside(page.Owner) || Ui.Canvas.SpotOf(control) is not { } spot)
            return null;
        return UiTargets.CanFocus(spot) ? spot : null;
    }

    /// <summary>Finds the first declared control that can be used. Returns null if there is none.</summary>
    public static Spot? FindDeclared(FocusStart start)
    {
        foreach (var target in start.Controls)
        {
            if (FindControl(target) is { } control && UiTargets.IsUsable(control))
                return control;
        }

        return null;
    }

    /// <summary>
    /// Layouts can also name a part of a control, or a group of controls, as the start. Finds the whole control, or the
    /// best control of the group. Returns null if the focus can't go there.
    /// </summary>
    private static Spot? FindControl(SceneObject? target)
    {
        if (target.OrNull() is not { ActiveInTree: true } shownObject)
            return null;

        var control = FindOutermostControl(shownObject);
        if (control == null)
            return FindBest(within: shownObject);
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
    private static Spot? FindBest(SceneObject? within)
    {
        Spot? best = null;
        var bestRank = Rank.None;
        foreach (ref readonly var spot in Ui.Canvas.Spots)
        {
            var rank = RankOf(spot);
            bool isIncluded = within == null || spot.Owner.IsInside(within);
            if (rank <= bestRank || !isIncluded || !UiTargets.CanFocus(spot))
                continue;
            if (UiTargets.IsInUnusedSidePanel(spot.Owner))
                continue;
            best = spot;
            bestRank = rank;
        }

        return best;
    }

    /// <summary>
    /// Returns how suitable the control is as the start. From worst to best: buttons that players may click by
    /// accident, those that lead back or are out of reach, ordinary ones, and the open tab or selected row.
    /// </summary>
    private static Rank RankOf(in Spot spot)
    {
        if (MisclickGuard.IsUnexpected(spot.Owner))
            return Rank.Unexpected;

        var button = spot.Owner.Get<Button>().OrNull();
        bool leadsBack = button is { Shortcut: Key.Escape };
        bool turnsBackPage = button is { Shortcut: Key.Left };
        bool deletes = button is { Style: "danger" };
        if (leadsBack || turnsBackPage || deletes || FocusOrder.IsSeldomWanted(spot.Owner))
            return Rank.Last;
        if (!spot.IsInView || !UiTargets.IsUsable(spot))
            return Rank.Last;
        return UiTargets.IsSelected(spot.Owner) ? Rank.Selected : Rank.Ordinary;
    }
}
