namespace Orvane.Engine;

/// <summary>Button or <see cref="KeyBinding"/> that a shortcut key triggers.</summary>
internal readonly record struct ShortcutTarget(Spot Spot, bool IsBinding);

/// <summary>
/// Finds the controls that the player can reach now, and among them the ones that matter for keys and for the focus.
/// </summary>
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
    /// Popup that was in front at the last layout and has closed since, or null. Popups without buttons don't count:
    /// the player could only wait for them.
    /// </summary>
    public static PopupLayer? ClosedPopup
    {
        get
        {
            bool hasButtons = false;
            var spots = Ui.Canvas.Spots;
            for (int i = spots.Length - 1; i >= 0; i--)
            {
                var owner = spots[i].Owner;
                if (owner.Get<Button>() is not null)
                    hasButtons = true;
                if (owner.Get<PopupLayer>() is not { } popup)
                    continue;
                bool isClosed = !popup.IsShown || owner.IsPendingDestroy;
                return hasButtons && isClosed ? popup : null;
            }

            return null;
        }
    }

    /// <summary>
    /// Button that Enter clicks while no control has the focus: the amber one. If that appeared unasked and costs
    /// something, its nearest neighbour that costs nothing takes its place.
    /// </summary>
    public static Spot? DefaultButton
    {
        get
        {
            if (FindShortcut(Key.Enter) is not { IsBinding: false } target || !IsControl(target.Spot.Owner))
                return null;
            return FindFreeNeighbour(target.Spot) ?? target.Spot;
        }
    }

    /// <summary>
    /// Object in front of which Enter only skips or dismisses, such as an animation or a notice. Null if there is none.
    /// </summary>
    public static SceneObject? Skippable
    {
        get
        {
            var target = FindShortcut(Key.Enter)?.Spot.Owner;
            return target != null && !IsControl(target) ? target : null;
        }
    }

    /// <summary>Control that the layout marks with <see cref="FocusOrder.IsStart"/>.</summary>
    public static Spot? MarkedStart => FindBest(IsMarkedAsStart);

    /// <summary>
    /// Control that the player most likely wants: a choice that is still open, or else the default button or the marked
    /// control, whichever can be used.
    /// </summary>
    public static Spot? MainControl
    {
        get
        {
            if (FindBest(static owner => owner.FindAbove<FocusOrder>() is { IsOpenChoice: true }) is { } choice)
                return choice;
            var defaultButton = DefaultButton;
            var marked = MarkedStart;
            bool onlyMarkedIsUsable = IsUsable(marked) && !IsUsable(defaultButton);
            return onlyMarkedIsUsable ? marked : defaultButton ?? marked;
        }
    }

    /// <summary>True if there is a marked control or a default button, even a disabled one.</summary>
    public static bool HasMainControl
    {
        get
        {
            foreach (ref readonly var spot in Ui.Canvas.Spots)
            {
                bool isDefaultButton = spot.Owner.Get<Button>() is { Shortcut: Key.Enter };
                if (isDefaultButton && SidePanelOf(spot.Owner) == null && !IsCovered(spot))
                    return true;
            }

            return MarkedStart != null;
        }
    }

    /// <summary>Where the focus starts: the main control, or else the selected tab.</summary>
    public static Spot? InitialFocus =>
        MainControl ?? FindBest(static owner => owner.Get<Button>() is { Style: "tab", Chosen: true });

    /// <summary>
    /// Control that the layout puts first with a negative <see cref="FocusOrder.Turn"/>. Enter doesn't click it without
    /// a focus.
    /// </summary>
    public static Spot? FirstByTurn => FindBest(static owner => owner.FindAbove<FocusOrder>() is { Turn: < 0 });

    /// <summary>Selected row of a list, or else its first one.</summary>
    public static Spot? SelectedOrFirstRow =>
        FindBest(static owner => IsListRow(owner) && IsSelected(owner)) ?? FindBest(IsListRow);

    /// <summary>
    /// First control in reading order, without red buttons. One in view is preferred, so that no list scrolls.
    /// </summary>
    public static Spot? FirstToRead
    {
        get
        {
            var candidates = Ui
                .Canvas.Spots.ToArray()
                .Where(static spot => CanFocus(spot) && !IsInUnusedSidePanel(spot.Owner))
                .DistinctBy(static spot => spot.Owner);
            var controls = ReadingOrder.Of(candidates);
            controls.RemoveAll(IsDangerous);
            if (controls.Count == 0)
                return null;
            int firstInView = controls.FindIndex(static spot => spot.IsInView);
            return controls[Math.Max(0, firstInView)];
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

    public static bool IsMarkedAsStart(SceneObject target) => target.FindAbove<FocusOrder>() is { IsStart: true };

    /// <summary>
    /// True if pressing the control again does nothing: the open tab or the chosen row, but not a ticked checkbox.
    /// </summary>
    public static bool IsSelected(Spot spot) => IsSelected(spot.Owner);

    public static bool IsSelected(SceneObject target)
    {
        bool isChosen = target.Get<Button>().OrNull() is { Chosen: true, Style: "tab" or "row" or "plain" };
        bool isCheckbox = target.Get<Toggle>().OrNull() is { Group: "" };
        return isChosen && !isCheckbox;
    }

    /// <summary>
    /// True if the control exists and does what it says. A "barred" button only explains why it can't.
    /// </summary>
    public static bool IsUsable(Spot? spot) =>
        spot is { TakesTouches: true } control && control.Owner.Get<Button>().OrNull() is not { Style: "barred" };

    /// <summary>When the object's touch area was switched on, by <see cref="Time.CappedNow"/>.</summary>
    public static float TouchableSince(SceneObject? target) =>
        target.OrNull()?.Get<TouchArea>().OrNull()?.Since ?? float.MinValue;

    /// <summary>True if the player can click the control, if necessary after scrolling to it.</summary>
    public static bool IsReachable(in Spot spot) => spot.TakesTouches && !IsCovered(spot);

    /// <summary>
    /// True if something in front keeps the player from the control. A popup covers everything behind it, however small
    /// it is.
    /// </summary>
    /// <param name="skippable">Object that covers nothing, even if it has switched the input off.</param>
    public static bool IsCovered(in Spot spot, SceneObject? skippable = null)
    {
        var owner = spot.Owner;
        if (skippable == null && !Ui.Reaches(owner))
            return true;
        if (!spot.IsInView)
            return !CanScrollTo(spot);

        var centre = spot.Centre;
        var spots = Ui.Canvas.Spots;
        for (int i = spots.Length - 1; i >= 0 && spots[i] != spot; i--)
        {
            var inFront = spots[i].Owner;
            if (!spots[i].TakesTouches || inFront == skippable)
                continue;
            bool isOverControl = spots[i].Contains(centre) || inFront.Get<PopupLayer>().Exists();
            if (isOverControl)
                return !inFront.IsInside(owner);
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
        if (spot.Source is not TouchArea || !IsControl(owner) || owner.IsPendingDestroy || IsCovered(spot, skippable))
            return false;
        if (owner.FindAbove<UiRoot>() is { Pinned: true })
            return false;
        return spot.TakesTouches || owner.ActiveInTree && owner.FindAbove<Tooltip>() is { Text.Length: > 0 };
    }

    /// <summary>
    /// All controls to which the focus can move from the given one, and that one itself. Unused side panels count only
    /// then.
    /// </summary>
    /// <param name="focused">Control that has the focus, or null if none has it yet.</param>
    /// <param name="skippable">See <see cref="IsCovered"/>.</param>
    public static List<Spot> FocusableControls(Spot? focused, SceneObject? skippable = null)
    {
        return Ui.Canvas.Spots.ToArray().Where(IsIncluded).DistinctBy(static spot => spot.Owner).ToList();

        bool IsIncluded(Spot spot) =>
            spot == focused || CanFocus(spot, skippable) && (focused != null || !IsInUnusedSidePanel(spot.Owner));
    }

    /// <summary>Frontmost button or binding with that key. A side panel that the player is using goes first.</summary>
    public static ShortcutTarget? FindShortcut(Key key) =>
        FindShortcutInSidePanel(key) ?? FindShortcut(key, sidePanel: null);

    /// <summary>As <see cref="FindShortcut(Key)"/>, but only in the side panel that the player is using.</summary>
    public static ShortcutTarget? FindShortcutInSidePanel(Key key)
    {
        var sidePanel = Ui.Keyboard.ActiveSidePanel.OrNull();

        // Escape also closes what the player has opened there by the focus alone.
        if (sidePanel == null && key == Key.Escape)
            sidePanel = SidePanelOf(Ui.Keyboard.Focus?.Owner);
        return sidePanel == null ? null : FindShortcut(key, sidePanel);
    }

    /// <summary>Side panel that contains the object, or null. See <see cref="FocusOrder.IsSidePanel"/>.</summary>
    public static FocusOrder? SidePanelOf(SceneObject? target) =>
        target.OrNull()?.FindAbove<FocusOrder>().OrNull() is { IsSidePanel: true } sidePanel ? sidePanel : null;

    /// <summary>True if the object is in a side panel that the player isn't using.</summary>
    public static bool IsInUnusedSidePanel(SceneObject target)
    {
        var sidePanel = SidePanelOf(target);
        return sidePanel != null && sidePanel != Ui.Keyboard.ActiveSidePanel.OrNull();
    }

    /// <summary>True if the side panel shows any control that the focus can go to.</summary>
    public static bool HasControls(FocusOrder sidePanel) => FindBest(owner => SidePanelOf(owner) == sidePanel) != null;

    private static ShortcutTarget? FindShortcut(Key key, FocusOrder? sidePanel)
    {
        var spots = Ui.Canvas.Spots;
        for (int i = spots.Length - 1; i >= 0; i--)
        {
            var owner = spots[i].Owner;
            bool isButton = HasButton(owner, key);
            bool isBinding = !isButton && HasBinding(owner, key);
            if (!isButton && !isBinding)
                continue;
            if (SidePanelOf(owner) != sidePanel || !IsReachable(spots[i]))
                continue;
            return new ShortcutTarget(isButton ? FindFirstInList(spots[i], key) : spots[i], isBinding);
        }

        return null;
    }

    private static bool HasButton(SceneObject owner, Key shortcut) =>
        owner.Get<Button>().OrNull() is { IsShown: true } button && button.Shortcut == shortcut;

    private static bool HasBinding(SceneObject owner, Key key) =>
        owner.Get<KeyBinding>().OrNull() is { IsShown: true } binding && binding.Key == key;

    /// <summary>
    /// If every row of a list has a button with the key, returns the first one in view. Otherwise returns the given
    /// button.
    /// </summary>
    private static Spot FindFirstInList(Spot button, Key key)
    {
        if (UiPointers.ScrollViewOf(button.Owner).OrNull() is not { } list)
            return button;
        var first = button;
        foreach (ref readonly var spot in Ui.Canvas.Spots)
        {
            bool hasSameKey = spot.Owner.IsInside(list.Owner) && HasButton(spot.Owner, key);
            if (hasSameKey && spot.IsInView && IsReadBefore(spot, first) && IsReachable(spot))
                first = spot;
        }

        return first;
    }

    /// <summary>
    /// Nearest button beside a default button that appeared unasked. Null if the default button may be clicked by
    /// Enter.
    /// </summary>
    private static Spot? FindFreeNeighbour(in Spot defaultButton)
    {
        var owner = defaultButton.Owner;
        bool isUnexpected = owner.Get<MisclickGuard>().OrNull() is { IsExpected: false };

        // A button that shows the sign of the Enter key has to react to it.
        bool showsKey = owner.Get<Button>()!.Keycap.Exists();
        if (!isUnexpected || showsKey)
            return null;

        Spot? nearest = null;
        float shortest = float.MaxValue;
        foreach (ref readonly var spot in Ui.Canvas.Spots)
        {
            bool isNeighbour = spot.Owner.Parent == owner.Parent && spot.TakesTouches;
            if (!isNeighbour || spot.Owner.FindAbove<MisclickGuard>().Exists())
                continue;
            float distance = Vector2.Distance(defaultButton.Centre, spot.Centre);
            if (distance >= shortest || !CanFocus(spot))
                continue;
            nearest = spot;
            shortest = distance;
        }

        return nearest;
    }

    private static bool CanScrollTo(in Spot spot)
    {
        if (UiPointers.ScrollViewOf(spot.Owner).OrNull() is not { } list)
            return false;
        var onTop = Ui.Canvas.AreaAt(spot.Clip.Centre).OrNull();
        return onTop != null && onTop.Owner.IsInside(list.Owner);
    }

    /// <summary>
    /// Best of the controls that fit: first any but red ones, then usable ones, then ones in view, and of equal ones
    /// the first to read.
    /// </summary>
    private static Spot? FindBest(Predicate<SceneObject> fits)
    {
        Spot? best = null;
        foreach (ref readonly var spot in Ui.Canvas.Spots)
        {
            bool isCandidate = fits(spot.Owner) && CanFocus(spot) && !IsInUnusedSidePanel(spot.Owner);
            if (isCandidate && (best is not { } other || IsBetter(spot, other)))
                best = spot;
        }

        return best;
    }

    private static bool IsBetter(in Spot spot, in Spot other)
    {
        int order = PriorityOf(spot).CompareTo(PriorityOf(other));
        return order > 0 || order == 0 && IsReadBefore(spot, other);
    }

    private static (bool IsSafe, bool IsUsable, bool IsInView) PriorityOf(in Spot spot) =>
        (!IsDangerous(spot), IsUsable(spot), spot.IsInView);

    /// <summary>True for a red button, whose click players may regret.</summary>
    private static bool IsDangerous(Spot spot) => spot.Owner.Get<Button>() is { Style: "danger" };

    /// <summary>True if the first control is above the second one, or at the same height and to its left.</summary>
    private static bool IsReadBefore(in Spot first, in Spot second)
    {
        const float sameHeight = 1;
        var offset = first.Centre - second.Centre;
        if (offset.Y > sameHeight)
            return true;
        bool isSameRow = offset.Y > -sameHeight;
        return isSameRow && offset.X < 0;
    }

    private static bool IsListRow(SceneObject owner) =>
        UiPointers.ScrollViewOf(owner).Exists() && owner.FindAbove<FocusOrder>() is not { Turn: > 0 };
}
