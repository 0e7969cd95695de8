namespace Orvane.Engine;

/// <summary>Finds controls, and tells which of them the player can reach now.</summary>
internal static class UiTargets
{
    private static Ui Ui => Ui.Current;

    /// <summary>Popup in front of everything else, or null.</summary>
    public static PopupLayer? FrontPopup
    {
        get
        {
            var spots = Ui.Canvas.Spots;
            for (int i = spots.Length - 1; i >= 0; i--)
            {
                if (spots[i].TakesTouches && spots[i].Owner.Get<PopupLayer>() is { IsShown: true } popup)
                    return popup;
            }

            return null;
        }
    }

    /// <summary>
    /// Button that Enter clicks while no control has the focus. Null if there is none, or if Enter first has to skip an
    /// animation in front of the button.
    /// </summary>
    public static Spot? DefaultButton =>
        ClickTargets.FindShortcut(Key.Enter) is { Binding: null } target && IsControl(target.Spot.Owner)
            ? target.Spot
            : null;

    /// <summary>
    /// Object that covers the controls until the player presses Enter, such as an animation or a notice without
    /// buttons. Null if there is none.
    /// </summary>
    public static SceneObject? SkippableCover
    {
        get
        {
            var target = ClickTargets.FindShortcut(Key.Enter)?.Spot.Owner;
            return target != null && !IsControl(target) ? target : null;
        }
    }

    /// <summary>
    /// True if the player sees the object as something to use, such as a button or a text field. False for a large area
    /// that can be clicked anywhere, for example to skip an animation.
    /// </summary>
    public static bool IsControl(SceneObject target)
    {
        if (target.Get<Slider>().Exists() || target.Get<TextField>().Exists() || target.Get<WheelPicker>().Exists())
            return true;
        bool isButton = target.Get<Button>().OrNull() is { Style: not null };
        return isButton && target.Get<IPointerHint>() is not { OffersClick: false };
    }

    /// <summary>
    /// True if pressing the control again does nothing: the open tab or the selected row, but not a ticked checkbox.
    /// </summary>
    public static bool IsSelected(SceneObject target)
    {
        bool isChosen = target.Get<Button>().OrNull() is { Chosen: true, Style: "tab" or "row" or "plain" };
        bool isCheckbox = target.Get<Toggle>().OrNull() is { Group: "" };
        return isChosen && !isCheckbox;
    }

    /// <summary>
    /// True if a click does what the control says. False for a disabled control, and for a button with the style
    /// "barred", which only explains why the player can't use it now.
    /// </summary>
    public static bool IsUsable(in Spot control) =>
        control.TakesTouches && control.Owner.Get<Button>().OrNull() is not { Style: "barred" };

    /// <summary>True if the player can click the control, if necessary after scrolling to it.</summary>
    public static bool IsReachable(in Spot spot) => spot.TakesTouches && !IsCovered(spot);

    /// <summary>
    /// True if something in front of the control takes its clicks. A popup covers everything behind it, even if the
    /// popup is small.
    /// </summary>
    public static bool IsCovered(in Spot spot)
    {
        // The game may take no input while an animation runs.
        if (!Ui.Reaches(spot.Owner))
            return true;
        if (!spot.IsInView)
            return !CanScrollTo(spot);

        // A button on a row takes some clicks of the row, but does not cover the row.
        return FindInFrontOf(spot) is { } inFront && !inFront.IsInside(spot.Owner);
    }

    /// <summary>
    /// Finds the frontmost object that takes the clicks on the centre of the control. Returns null if the control takes
    /// them itself.
    /// </summary>
    private static SceneObject? FindInFrontOf(in Spot control)
    {
        var spots = Ui.Canvas.Spots;
        for (int i = spots.Length - 1; i >= 0 && spots[i] != control; i--)
        {
            // A popup covers everything behind it, even where the popup itself has nothing to click.
            bool isOverControl = spots[i].Contains(control.Centre) || spots[i].Owner.Get<PopupLayer>().Exists();
            if (isOverControl && spots[i].TakesTouches)
                return spots[i].Owner;
        }

        return null;
    }

    /// <summary>
    /// True if the focus can go to the control. A disabled control can have the focus if it has a tooltip, because the
    /// tooltip explains why the control is disabled.
    /// </summary>
    public static bool CanFocus(in Spot spot)
    {
        var owner = spot.Owner;
        bool isControl = spot.Source is TouchArea && IsControl(owner) && !owner.IsPendingDestroy;
        if (!isControl)
            return false;

        // Names and buttons that move with objects of the 3D world are only for mouse and touch.
        bool isPinnedToWorld = owner.FindAbove<UiRoot>() is { Pinned: true };
        if (isPinnedToWorld)
            return false;

        bool hasTooltip = owner.ActiveInTree && owner.FindAbove<Tooltip>() is { Text.Length: > 0 };
        bool isUseful = spot.TakesTouches || hasTooltip;
        return isUseful && IsInFrontWindow(owner) && !IsCovered(spot);
    }

    /// <summary>Returns where the control is. Returns null if there is none, or if the focus can't go there.</summary>
    public static Spot? FindFocusable(SceneObject? control) =>
        control.Exists() && Ui.Canvas.SpotOf(control) is { } spot && CanFocus(spot) ? spot : null;

    /// <summary>All controls to which the focus can go, in the order of the layout.</summary>
    public static List<Spot> FocusableControls() =>
        Ui.Canvas.Spots.ToArray().Where(static spot => CanFocus(spot)).DistinctBy(static spot => spot.Owner).ToList();

    /// <summary>
    /// Finds the control with the lowest rating. If several are equal, the first in the layout wins. Leaves out side
    /// panels that the player isn't using. Returns null if there is no control to which the focus can go.
    /// </summary>
    /// <param name="group">Object that contains the control, or null to search the whole screen.</param>
    /// <param name="rate">Returns the rating of a control, or <see cref="float.MaxValue"/> to leave it out.</param>
    public static Spot? FindBest(SceneObject? group, Func<Spot, float> rate)
    {
        Spot? best = null;
        float bestRating = float.MaxValue;
        foreach (ref readonly var spot in Ui.Canvas.Spots)
        {
            float rating = rate(spot);
            bool isInGroup = group == null || spot.Owner.IsInside(group);
            if (rating >= bestRating || !isInGroup || !CanFocus(spot) || IsInUnusedSidePanel(spot.Owner))
                continue;
            best = spot;
            bestRating = rating;
        }

        return best;
    }

    /// <summary>Finds the visible control in the group that is nearest to a place, or null if there is none.</summary>
    public static Spot? FindNearest(SceneObject group, Rect place) =>
        FindBest(group, spot => spot.IsInView ? Vector2.Distance(spot.Centre, place.Centre) : float.MaxValue);

    /// <summary>Side panel that contains the object, or null. See <see cref="FocusOrder.IsSidePanel"/>.</summary>
    public static FocusOrder? SidePanelOf(SceneObject? target) =>
        target.OrNull()?.FindAbove<FocusOrder>().OrNull() is { IsSidePanel: true } sidePanel ? sidePanel : null;

    /// <summary>True if the object is in a side panel that the player isn't using.</summary>
    public static bool IsInUnusedSidePanel(SceneObject target) =>
        SidePanelOf(target) is { } sidePanel && sidePanel != Ui.Keyboard.UsedSidePanel;

    /// <summary>True if no popup is open, or the object belongs to the popup in front.</summary>
    public static bool IsInFrontWindow(SceneObject owner) =>
        FrontPopup?.Owner.Parent is not { } window || owner.IsInside(window);

    /// <summary>True if the control is in a list that the player can scroll, because nothing covers the list.</summary>
    private static bool CanScrollTo(in Spot spot)
    {
        if (UiPointers.ScrollViewOf(spot.Owner).OrNull() is not { } list)
            return false;
        var frontmost = Ui.Canvas.AreaAt(spot.Clip.Centre).OrNull();
        return frontmost != null && frontmost.Owner.IsInside(list.Owner);
    }
}
