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

    /// <summary>Button that Enter clicks while no control has the focus, or null.</summary>
    public static Spot? DefaultButton =>
        ClickTargets.FindShortcut(Key.Enter) is { Binding: null } target && IsControl(target.Spot.Owner)
            ? target.Spot
            : null;

    /// <summary>
    /// Object in front that Enter only skips or dismisses, such as an animation or a notice. Null if there is none.
    /// </summary>
    public static SceneObject? Skippable
    {
        get
        {
            var target = ClickTargets.FindShortcut(Key.Enter)?.Spot.Owner;
            return target != null && !IsControl(target) ? target : null;
        }
    }

    /// <summary>
    /// True if players expect a click on the object to do something. An area that can be clicked anywhere is no
    /// control.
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
    /// True if a click does what the control says. A click on a "barred" button only explains why that is impossible.
    /// </summary>
    public static bool IsUsable(in Spot control) =>
        control.TakesTouches && control.Owner.Get<Button>().OrNull() is not { Style: "barred" };

    /// <summary>True if the player can click the control, if necessary after scrolling to it.</summary>
    public static bool IsReachable(in Spot spot) => spot.TakesTouches && !IsCovered(spot);

    /// <summary>
    /// True if something in front of the control takes its clicks. A popup covers everything behind it, even if the
    /// popup is small.
    /// </summary>
    /// <param name="skippable">
    /// Animation or notice to ignore, or null. If given, the control counts as uncovered while the input is off.
    /// </param>
    public static bool IsCovered(in Spot spot, SceneObject? skippable = null)
    {
        if (skippable == null && !Ui.Reaches(spot.Owner))
            return true;
        if (!spot.IsInView)
            return !CanScrollTo(spot);

        var spots = Ui.Canvas.Spots;
        for (int i = spots.Length - 1; i >= 0 && spots[i] != spot; i--)
        {
            var inFront = spots[i].Owner;
            bool isOverControl = spots[i].Contains(spot.Centre) || inFront.Get<PopupLayer>().Exists();
            if (spots[i].TakesTouches && isOverControl && inFront != skippable)
                return !inFront.IsInside(spot.Owner);
        }

        return false;
    }

    /// <summary>
    /// True if the focus can go to the control. That includes a disabled one with a tooltip, which explains why it is
    /// off. Names and buttons that move with the 3D world are left to the mouse.
    /// </summary>
    /// <param name="skippable">See <see cref="IsCovered"/>.</param>
    public static bool CanFocus(in Spot spot, SceneObject? skippable = null)
    {
        var owner = spot.Owner;
        bool isControl = spot.Source is TouchArea && IsControl(owner) && !owner.IsPendingDestroy;
        if (!isControl || owner.FindAbove<UiRoot>() is { Pinned: true })
            return false;
        bool explainsItself = owner.ActiveInTree && owner.FindAbove<Tooltip>() is { Text.Length: > 0 };
        return (spot.TakesTouches || explainsItself) && IsInFrontWindow(owner) && !IsCovered(spot, skippable);
    }

    /// <summary>All controls to which the focus can go, in the order of the layout.</summary>
    /// <param name="skippable">See <see cref="IsCovered"/>.</param>
    public static List<Spot> FocusableControls(SceneObject? skippable = null) =>
        Ui
            .Canvas.Spots.ToArray()
            .Where(spot => CanFocus(spot, skippable))
            .DistinctBy(static spot => spot.Owner)
            .ToList();

    /// <summary>
    /// Finds the control in the group that is in view and nearest to the place. Returns null if there is none.
    /// </summary>
    public static Spot? FindNearest(SceneObject group, Rect place)
    {
        Spot? nearest = null;
        float shortest = float.MaxValue;
        foreach (ref readonly var spot in Ui.Canvas.Spots)
        {
            float distance = Vector2.Distance(spot.Centre, place.Centre);
            bool isNearer = distance < shortest && spot.IsInView && spot.Owner.IsInside(group);
            if (!isNearer || !CanFocus(spot) || IsInUnusedSidePanel(spot.Owner))
                continue;
            nearest = spot;
            shortest = distance;
        }

        return nearest;
    }

    /// <summary>Side panel that contains the object, or null. See <see cref="FocusOrder.IsSidePanel"/>.</summary>
    public static FocusOrder? SidePanelOf(SceneObject? target) =>
        target.OrNull()?.FindAbove<FocusOrder>().OrNull() is { IsSidePanel: true } sidePanel ? sidePanel : null;

    /// <summary>True if the object is in a side panel that the player isn't using.</summary>
    public static bool IsInUnusedSidePanel(SceneObject target) =>
        SidePanelOf(target) is { } sidePanel && sidePanel != Ui.Keyboard.UsedSidePanel;

    private static bool IsInFrontWindow(SceneObject owner) =>
        FrontPopup?.Owner.Parent is not { } window || owner.IsInside(window);

    /// <summary>True if the control is in a list that nothing covers.</summary>
    private static bool CanScrollTo(in Spot spot)
    {
        if (UiPointers.ScrollViewOf(spot.Owner).OrNull() is not { } list)
            return false;
        var frontmost = Ui.Canvas.AreaAt(spot.Clip.Centre).OrNull();
        return frontmost != null && frontmost.Owner.IsInside(list.Owner);
    }
}
