namespace Orvane.Engine;

/// <summary>Finds the control on which the keyboard focus starts.</summary>
internal static class InitialFocus
{
    /// <summary>How suitable a control is as the start, from best to worst.</summary>
    private enum Rank
    {
        /// <summary>The control is the open tab or the selected row.</summary>
        Selected,
        Ordinary,

        /// <summary>
        /// The control leads back, deletes something, has a <see cref="MisclickGuard"/>, can't be used, or is out of
        /// view.
        /// </summary>
        Late,
    }

    private static Ui Ui => Ui.Current;

    /// <summary>
    /// Finds the declared start, or else the default button, the selected tab or row, or the first control. Returns
    /// null if there is no control, or if an animation or notice covers them.
    /// </summary>
    public static Spot? Find() =>
        UiTargets.SkippableCover == null ? FindStartOrDefaultButton() ?? FindBest(group: null) : null;

    /// <summary>
    /// Finds the control that the player most likely wants: the start that the layout declares with a
    /// <see cref="FocusStart"/>, or else the default button. Returns null if there is neither.
    /// </summary>
    public static Spot? FindStartOrDefaultButton()
    {
        // The newest page comes first in this list, and wins if several declare a start.
        foreach (var page in Ui.FocusStarts)
        {
            if (FindDeclared(page) is { } start)
                return start;
        }

        return UiTargets.DefaultButton;
    }

    /// <summary>
    /// Finds where the focus goes if a page has opened since the last key press. Returns null if none has opened, or if
    /// the focus stays where it is.
    /// </summary>
    /// <param name="opener">If another page has closed, the place from which the player had opened it.</param>
    public static Spot? FindStartOfOpenedPage(SceneObject focused, FocusPlace? opener)
    {
        // The newest page comes first in this list, and wins if several have opened.
        foreach (var page in Ui.FocusStarts)
        {
            if (!page.AwaitsFocus)
                continue;

            // If the player returns to this page from another one, the focus goes back to where it was on this page.
            var start = FindOpenerOn(page, opener) ?? FindDeclared(page);

            // In a checklist, the start is the first task that is left. If that is the focused one, the player has
            // clicked it but not finished it yet, so this page doesn't move the focus.
            bool isTaskUnfinished = page.IsChecklist && start?.Owner == focused;
            if (start != null && !isTaskUnfinished)
                return start;
        }

        return null;
    }

    /// <summary>
    /// When a page has closed and the page before it is shown again, finds the control that had opened the closed page.
    /// Returns null in all other cases.
    /// </summary>
    private static Spot? FindOpenerOn(FocusStart page, FocusPlace? opener)
    {
        var control = opener?.Control;
        return control?.IsInside(page.Owner) == true ? UiTargets.FindFocusable(control) : null;
    }

    /// <summary>Finds the first declared control that can be used. Returns null if there is none.</summary>
    public static Spot? FindDeclared(FocusStart start)
    {
        foreach (var target in start.Controls)
        {
            if (FindControl(target) is { } control && UiTargets.IsUsable(control) && !MisclickGuard.IsOn(control.Owner))
                return control;
        }

        return null;
    }

    /// <summary>
    /// Finds the control that a layout names as the start. If the layout names a part of a control, returns the whole
    /// control. If it names a group of controls, returns the best one in the group. Returns null if the focus can't go
    /// there.
    /// </summary>
    private static Spot? FindControl(SceneObject? target)
    {
        if (target.OrNull() is not { ActiveInTree: true })
            return null;

        SceneObject? control = null;
        for (var owner = target; owner != null; owner = owner.Parent)
        {
            // A button may be on a row that can also be clicked. The row comes last in this loop, and gets the focus.
            if (UiTargets.IsControl(owner))
                control = owner;
        }

        return control == null ? FindBest(target) : UiTargets.FindFocusable(control);
    }

    /// <summary>Finds the control with the best rank. If several are equal, the first in the layout wins.</summary>
    /// <param name="group">Object that contains the control, or null to search the whole screen.</param>
    private static Spot? FindBest(SceneObject? group) =>
        UiTargets.FindBest(group, static control => (float)RankOf(control));

    private static Rank RankOf(in Spot control)
    {
        var button = control.Owner.Get<Button>().OrNull();
        bool leadsBack = button is { Shortcut: Key.Escape or Key.Left };
        bool deletes = button is { Style: "danger" };
        bool isOutOfReach = !control.IsInView || !UiTargets.IsUsable(control);
        bool isUnwanted = FocusOrder.IsSeldomWanted(control.Owner) || MisclickGuard.IsOn(control.Owner);
        if (leadsBack || deletes || isOutOfReach || isUnwanted)
            return Rank.Late;
        return UiTargets.IsSelected(control.Owner) ? Rank.Selected : Rank.Ordinary;
    }
}
