namespace Orvane.Engine;

/// <summary>What a key clicks.</summary>
/// <param name="Binding">Runs instead of the click, if given.</param>
internal readonly record struct ClickTarget(Spot Spot, KeyBinding? Binding = null);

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
        FindShortcut(Key.Enter) is { Binding: null } target && IsControl(target.Spot.Owner) ? target.Spot : null;

    /// <summary>True if Enter skips or dismisses what is in front, such as an animation or a notice.</summary>
    public static bool IsSkippableInFront => FindShortcut(Key.Enter) is { } target && !IsControl(target.Spot.Owner);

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

    /// <summary>True if the control does what it says. A "barred" button only explains why it can't.</summary>
    public static bool IsUsable(in Spot control) =>
        control.TakesTouches && control.Owner.Get<Button>().OrNull() is not { Style: "barred" };

    /// <summary>True if the player can click the control, if necessary after scrolling to it.</summary>
    public static bool IsReachable(in Spot spot) => spot.TakesTouches && !IsCovered(spot);

    /// <summary>
    /// True if something in front keeps the player from the control. A popup covers everything behind it, however small
    /// it is.
    /// </summary>
    public static bool IsCovered(in Spot spot)
    {
        if (!Ui.Reaches(spot.Owner))
            return true;
        if (!spot.IsInView)
            return !CanScrollTo(spot);

        var spots = Ui.Canvas.Spots;
        for (int i = spots.Length - 1; i >= 0 && spots[i] != spot; i--)
        {
            var inFront = spots[i].Owner;
            bool isOverControl = spots[i].Contains(spot.Centre) || inFront.Get<PopupLayer>().Exists();
            if (spots[i].TakesTouches && isOverControl)
                return !inFront.IsInside(spot.Owner);
        }

        return false;
    }

    /// <summary>
    /// True if the focus can go to the control. That includes a disabled one with a tooltip, which explains why it is
    /// off. Names and buttons that move with the 3D world are left to the mouse.
    /// </summary>
    public static bool CanFocus(in Spot spot)
    {
        var owner = spot.Owner;
        bool isControl = spot.Source is TouchArea && IsControl(owner) && !owner.IsPendingDestroy;
        if (!isControl || owner.FindAbove<UiRoot>() is { Pinned: true })
            return false;
        bool explainsItself = owner.ActiveInTree && owner.FindAbove<Tooltip>() is { Text.Length: > 0 };
        return (spot.TakesTouches || explainsItself) && IsInFrontWindow(owner) && !IsCovered(spot);
    }

    /// <summary>All controls to which the focus can go, in the order of the layout.</summary>
    public static List<Spot> FocusableControls() =>
        Ui.Canvas.Spots.ToArray().Where(static spot => CanFocus(spot)).DistinctBy(static spot => spot.Owner).ToList();

    /// <summary>Control in the group that is in view and nearest to the place, or null.</summary>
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

    /// <summary>
    /// Frontmost button or <see cref="KeyBinding"/> for the key, or null. A side panel that the player is using goes
    /// first.
    /// </summary>
    public static ClickTarget? FindShortcut(Key key)
    {
        var sidePanel = Ui.Keyboard.UsedSidePanel;
        return (sidePanel == null ? null : FindShortcut(key, sidePanel)) ?? FindShortcut(key, sidePanel: null);
    }

    /// <summary>
    /// As <see cref="FindShortcut(Key)"/>, but only in the given side panel, or outside of all if null.
    /// </summary>
    public static ClickTarget? FindShortcut(Key key, FocusOrder? sidePanel)
    {
        var spots = Ui.Canvas.Spots;
        for (int i = spots.Length - 1; i >= 0; i--)
        {
            var owner = spots[i].Owner;
            bool isButton = HasButton(owner, key);
            var binding = isButton ? null : FindBinding(owner, key);
            bool hasKey = isButton || binding != null;
            if (hasKey && SidePanelOf(owner) == sidePanel && IsReachable(spots[i]))
                return new ClickTarget(isButton ? FindFirstInList(spots[i], key) : spots[i], binding);
        }

        return null;
    }

    /// <summary>Side panel that contains the object, or null. See <see cref="FocusOrder.IsSidePanel"/>.</summary>
    public static FocusOrder? SidePanelOf(SceneObject? target) =>
        target.OrNull()?.FindAbove<FocusOrder>().OrNull() is { IsSidePanel: true } sidePanel ? sidePanel : null;

    /// <summary>True if the object is in a side panel that the player isn't using.</summary>
    public static bool IsInUnusedSidePanel(SceneObject target) =>
        SidePanelOf(target) is { } sidePanel && sidePanel != Ui.Keyboard.UsedSidePanel;

    private static bool HasButton(SceneObject owner, Key shortcut) =>
        owner.Get<Button>().OrNull() is { IsShown: true } button && button.Shortcut == shortcut;

    private static KeyBinding? FindBinding(SceneObject owner, Key key) =>
        owner.Get<KeyBinding>().OrNull() is { IsShown: true } binding && binding.Key == key ? binding : null;

    /// <summary>
    /// If every row of a list has a button with the key, returns the first one in view. Otherwise returns the given
    /// button.
    /// </summary>
    private static Spot FindFirstInList(in Spot button, Key key)
    {
        if (UiPointers.ScrollViewOf(button.Owner).OrNull() is not { } list)
            return button;
        foreach (ref readonly var spot in Ui.Canvas.Spots)
        {
            bool isRowButton = spot.IsInView && spot.Owner.IsInside(list.Owner) && HasButton(spot.Owner, key);
            if (isRowButton && IsReachable(spot))
                return spot;
        }

        return button;
    }

    private static bool IsInFrontWindow(SceneObject owner) =>
        FrontPopup?.Owner.Parent is not { } window || owner.IsInside(window);

    private static bool CanScrollTo(in Spot spot)
    {
        if (UiPointers.ScrollViewOf(spot.Owner).OrNull() is not { } list)
            return false;
        var onTop = Ui.Canvas.AreaAt(spot.Clip.Centre).OrNull();
        return onTop != null && onTop.Owner.IsInside(list.Owner);
    }
}
