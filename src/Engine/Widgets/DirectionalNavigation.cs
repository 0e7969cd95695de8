namespace Orvane.Engine;

/// <summary>
/// Finds the control to which an arrow key moves the focus. One instance answers one key press: it collects the
/// controls in that direction, picks the nearest, and then corrects the choice where players expect another one.
/// </summary>
internal sealed class DirectionalNavigation
{
    /// <summary>
    /// Neighbours may overlap by this much, in units of the interface, and still count as side by side.
    /// </summary>
    private const float OverlapTolerance = 4;

    /// <summary>How far to the side a control may be for each unit that it is ahead.</summary>
    private const float UsualSlope = 2;

    private const float AnySlope = float.MaxValue;

    private readonly Vector2 direction;
    private readonly Spot from;
    private readonly List<Spot> controls;

    /// <summary>List that the focus is in, or null.</summary>
    private readonly ScrollView? list;

    /// <summary>Controls in the direction of the arrow, nearest first.</summary>
    private List<Spot> ahead = [];

    /// <summary>Those that the arrow would hit if it went on in a straight line.</summary>
    private List<Spot> straightAhead = [];

    private DirectionalNavigation(Vector2 direction, Spot from, List<Spot> controls)
    {
        this.direction = direction;
        this.from = from;
        this.controls = controls;
        list = UiPointers.ScrollViewOf(from.Owner);
    }

    private bool IsSideways => direction.X != 0;

    private bool IsVertical => direction.Y != 0;

    private bool IsDown => direction.Y < 0;

    /// <summary>Returns null if nothing is in that direction, or if a list has to scroll first.</summary>
    /// <param name="direction">Unit vector, y up.</param>
    /// <param name="controls">
    /// All controls to which the focus can move. See <see cref="UiTargets.FocusableControls"/>.
    /// </param>
    public static Spot? FindTarget(Vector2 direction, Spot from, List<Spot> controls)
    {
        if (UiTargets.FrontPopup?.Owner.Parent is not { } window || !from.Owner.IsInside(window))
            return new DirectionalNavigation(direction, from, controls).Find();

        // The bar at the top of the screen stays uncovered. Only Right leads there, and only from the window's top row,
        // where its close button is. So nobody leaves a window by accident.
        var inWindow = controls.FindAll(control => control.Owner.IsInside(window));
        var target = new DirectionalNavigation(direction, from, inWindow).Find();
        bool isRight = direction.X > 0;
        bool isTopRow = !inWindow.Exists(control => control.IsInView && IsAhead(Vector2.UnitY, control));
        if (target != null || !isRight || !isTopRow)
            return target;
        return FocusFallback.FindNearest(from.ScreenBounds, control =>
            !control.Owner.IsInside(window) && IsAhead(direction, control)
        );

        bool IsAhead(Vector2 way, Spot control) =>
            IsInDirection(way, from.ScreenBounds, control.ScreenBounds, AnySlope);
    }

    /// <summary>
    /// Finds where the focus goes when the player presses the tab or row that is open already: to the start of the
    /// tab's page, or to what can be done with the row. Null if the control isn't open or has opened nothing.
    /// </summary>
    public static Spot? FindOpenedBy(Spot open)
    {
        if (!UiTargets.IsSelected(open))
            return null;
        if (StyleOf(open) != "tab")
            return UiTargets.MainControl is { } action && action != open ? action : null;

        // The page is below a row of tabs, or to the right of a column of tabs.
        var controls = UiTargets.FocusableControls(open);
        var found = FindPage(-Vector2.UnitY) ?? FindPage(Vector2.UnitX);
        if (found is not { } page || page == open)
            return null;

        // A page starts at its first control, even if another one is right below the tab.
        if (AreInSameGroup(open, page) || UiTargets.IsSelected(page) || page == UiTargets.MainControl)
            return page;
        return ReadingOrder.Of(controls.Where(control => AreInSameGroup(page, control)))[0];

        Spot? FindPage(Vector2 way)
        {
            var target = FindTarget(way, open, controls);
            bool isNextTab = target is { } next && AreInSameGroup(open, next) && StyleOf(next) == "tab";
            return isNextTab ? null : target;
        }
    }

    private Spot? Find()
    {
        if (IsSideways && from.Owner.FindAbove<FocusOrder>().OrNull() is { IsPath: true } path)
            return FindOnPath(path);

        CollectControlsAhead();
        if (FindNearest() is not { } target)
            return null;
        target = PreferNextInRing(target);
        target = PreferFirstOnTheWay(target);
        target = AvoidLateControl(target);
        target = PreferSameColumn(target);
        target = PreferSelected(target);
        return PreferUsable(target);
    }

    /// <summary>On a path, such as the stages of a map, Left and Right follow the order of the layout.</summary>
    private Spot? FindOnPath(FocusOrder path)
    {
        int next = controls.IndexOf(from) + (int)direction.X;
        bool isOnPath = next >= 0 && next < controls.Count && controls[next].Owner.IsInside(path.Owner);
        return isOnPath ? controls[next] : null;
    }

    private void CollectControlsAhead()
    {
        ahead = FindAhead(UsualSlope);

        // Below the last row there may still be a button in a corner.
        if (IsVertical && ahead.Count == 0)
            ahead = FindAhead(AnySlope);
        straightAhead = ahead.FindAll(IsStraightAhead);

        // The next row of a list may be too short to be straight ahead, and still comes before anything below the list.
        bool isInVerticalList = list.OrNull() is { Horizontal: false };
        if (IsVertical && isInVerticalList && !straightAhead.Exists(IsInSameList))
            straightAhead.InsertRange(0, FindAhead(AnySlope).Where(IsInSameList).Take(1));

        if (IsSideways)
            ahead.RemoveAll(control => !IsReachableAtOtherHeight(control));
    }

    private bool IsStraightAhead(Spot control) =>
        SideGap(StartBounds(control), TargetBounds(control)) <= OverlapTolerance;

    private List<Spot> FindAhead(float steepestSlope) =>
        controls
            .Where(control => IsInSameList(control) || control.IsInView)
            .Where(control => IsInDirection(direction, StartBounds(control), TargetBounds(control), steepestSlope))
            .OrderBy(control => WeightedDistance(StartBounds(control), TargetBounds(control)))
            .ThenBy(control => DistanceTo(control))
            .ToList();

    /// <summary>
    /// True if Left or Right may go to the control though it is higher or lower: from a row of a list to what is beside
    /// the list, or to another panel. From the last button of a row, the way leads to the panel beside it and not to
    /// the next row.
    /// </summary>
    private bool IsReachableAtOtherHeight(Spot control)
    {
        if (IsInSameList(control))
            return false;
        bool isBesideList = IsBesideList(control) && FocusOrder.Of(control) <= 0;
        return isBesideList || IsInPanelBeside(control);
    }

    private Spot? FindNearest()
    {
        var beside = FindClosest(ahead);
        if (FindClosest(straightAhead) is not { } straight)
            return beside;
        return IsSideways && beside is { } other && GoesBefore(other, straight) ? other : straight;
    }

    /// <summary>
    /// True if a control in the panel beside goes before one that is straight ahead, but farther away or outside the
    /// window.
    /// </summary>
    private bool GoesBefore(Spot beside, Spot straight)
    {
        if (straight.Owner.IsInside(PanelOf(beside)))
            return false;
        if (EndsBefore(beside, straight))
            return true;
        bool isFartherOutside = !straight.Owner.IsInside(FocusFallback.ClosestCommonAncestor(from.Owner, beside.Owner));
        return isFartherOutside && !EndsBefore(straight, beside);
    }

    /// <summary>
    /// From a button of a ring, goes to the next one in the ring and not across to the opposite side.
    /// </summary>
    private Spot PreferNextInRing(Spot target)
    {
        var ring = FocusFallback.ClosestCommonAncestor(from.Owner, target.Owner);
        return ahead
            .Where(control => control.Owner.Parent == ring && IsPassedBefore(control, target))
            .FirstOrDefault(target);
    }

    /// <summary>From outside a row or column of buttons, goes to its nearest button.</summary>
    private Spot PreferFirstOnTheWay(Spot target)
    {
        return controls
            .Where(IsOnTheWay)
            .OrderBy(control => Vector2.Dot(control.Centre, direction))
            .FirstOrDefault(target);

        bool IsOnTheWay(Spot control) =>
            control.IsInView
            && EndsBefore(control, target)
            && SideGap(target.ScreenBounds, control.ScreenBounds) == 0
            && IsInDirection(direction, from.ScreenBounds, control.ScreenBounds, AnySlope)
            && !from.Owner.IsInside(FocusFallback.ClosestCommonAncestor(target.Owner, control.Owner));
    }

    /// <summary>
    /// Passes by a control that the layout puts last (<see cref="FocusOrder.Turn"/>), such as an advert or a help
    /// button, if the way leads to anything else.
    /// </summary>
    private Spot AvoidLateControl(Spot target)
    {
        int turn = FocusOrder.Of(target);
        var row = target.Owner.Parent!;
        bool isLate = turn > Math.Max(0, FocusOrder.Of(from));
        bool isInOwnRow = IsSideways && from.Owner.IsInside(row);
        if (!isLate || isInOwnRow)
            return target;

        List<Spot> others;
        if (IsSideways)
        {
            others = ahead.FindAll(IsInPanelBeside);
        }
        else
        {
            // Down may go beyond the late control, Up only to what is before it.
            others = ahead.FindAll(control => IsDown || IsPassedBefore(control, target) && !IsInPanelBeside(control));
            others.AddRange(FindAhead(AnySlope).Where(control => control.Owner.Parent == row));
        }

        others.RemoveAll(control => FocusOrder.Of(control) >= turn);
        return FindClosest(others) ?? target;
    }

    /// <summary>
    /// Of buttons side by side, Up and Down go to the one right above or below, even if a taller one begins a little
    /// earlier.
    /// </summary>
    private Spot PreferSameColumn(Spot target)
    {
        if (!IsVertical)
            return target;
        return straightAhead
            .Where(control => control.Owner.Parent == target.Owner.Parent)
            .Where(control => !EndsBefore(control, target) && !EndsBefore(target, control))
            .OrderBy(control => MathF.Abs(control.Centre.X - from.Centre.X))
            .FirstOrDefault(target);
    }

    /// <summary>
    /// From outside a row of tabs or a list, goes to the selected one. Down into a list without a selected row goes to
    /// its default button.
    /// </summary>
    private Spot PreferSelected(Spot target)
    {
        // From one list to another beside it, the focus stays at the same height.
        bool crossesLists = IsSideways && list.Exists() && UiPointers.ScrollViewOf(target.Owner).Exists();
        if (crossesLists || AreInSameGroup(from, target))
            return target;

        foreach (var control in controls)
        {
            bool isSelected = UiTargets.IsSelected(control) && control.IsInView;
            bool isInDirection = Vector2.Dot(control.Centre - from.Centre, direction) > 0;
            if (isSelected && isInDirection && IsAlternative(control, target))
                return control;
        }

        if (IsDown && UiTargets.DefaultButton is { } button && FocusFallback.AreInSameList(target.Owner, button.Owner))
            return button;
        return target;
    }

    /// <summary>
    /// True if both are tabs of one row, or rows of one list. Plain buttons are alternatives only in a list.
    /// </summary>
    private static bool IsAlternative(Spot control, Spot target)
    {
        if (!AreInSameGroup(target, control) || StyleOf(control) != StyleOf(target))
            return false;
        return StyleOf(control) != "plain" || FocusFallback.AreInSameList(target.Owner, control.Owner);
    }

    /// <summary>
    /// Of buttons side by side, Up and Down go to one that works rather than to one that only explains why it doesn't.
    /// </summary>
    private Spot PreferUsable(Spot target)
    {
        if (!IsVertical || UiTargets.IsUsable(target))
            return target;
        return straightAhead
            .Where(control => UiTargets.IsUsable(control))
            .Where(control => MathF.Abs(control.Centre.Y - target.Centre.Y) < OverlapTolerance)
            .FirstOrDefault(target);
    }

    /// <summary>
    /// Picks from controls that are sorted by distance, but looks first in the smallest group around the focus: the
    /// row, then the list, then the window. Null if the list has to scroll first.
    /// </summary>
    private Spot? FindClosest(List<Spot> sorted)
    {
        for (var group = from.Owner; group != null; group = group.Parent)
        {
            int index = sorted.FindIndex(control => control.Owner.IsInside(group));
            if (index >= 0)
            {
                // A control of another group still goes first if it is in between.
                var nearest = sorted[0];
                bool isStraight = IsSideways || SideGap(from.ScreenBounds, nearest.ScreenBounds) <= OverlapTolerance;
                return isStraight && EndsBefore(nearest, sorted[index]) ? nearest : sorted[index];
            }

            if (group.Get<ScrollView>().OrNull() is { } scrollView && scrollView.CanGoOn(direction))
                return null;
        }

        return null;
    }

    private bool IsInSameList(Spot control) => list.Exists() && control.Owner.IsInside(list.Owner);

    /// <summary>True if the control is beside the list of the focus, and not above it as its tabs are.</summary>
    private bool IsBesideList(Spot control)
    {
        if (!list.Exists())
            return false;
        if (list.Panel.OrNull() is not { } panel)
            return true;
        return SideGap(panel.ScreenView, control.ScreenBounds) <= OverlapTolerance;
    }

    /// <summary>
    /// True if the control is in a panel to the left or right of the focus, at whatever height in that panel.
    /// </summary>
    private bool IsInPanelBeside(Spot control)
    {
        if (PanelOf(control).Get<Widget>().OrNull() is not { } panel)
            return false;
        var bounds = panel.ScreenBounds;
        return !bounds.Contains(from.Centre) && GapAcross(Vector2.UnitX, from.ScreenBounds, bounds) == 0;
    }

    /// <summary>Largest object that contains the control but not the focus.</summary>
    private SceneObject PanelOf(Spot control)
    {
        var panel = control.Owner;
        while (panel.Parent is { } parent && !from.Owner.IsInside(parent))
            panel = parent;
        return panel;
    }

    /// <summary>
    /// True if the way to the target leads past the control first. A control in another corner of the screen is not on
    /// the way.
    /// </summary>
    private bool IsPassedBefore(Spot control, Spot target) =>
        EndsBefore(control, target) && DistanceTo(control) < DistanceTo(target);

    /// <summary>
    /// True if the first control ends where the second one begins, or earlier, in the direction of the arrow.
    /// </summary>
    private bool EndsBefore(Spot first, Spot second)
    {
        float distance = Vector2.Dot(second.Centre - first.Centre, direction);
        float halfSizes = MathF.Abs(Vector2.Dot(first.ScreenBounds.Size + second.ScreenBounds.Size, direction)) / 2;
        return distance > halfSizes - OverlapTolerance;
    }

    private float DistanceTo(Spot control) => Vector2.Distance(from.Centre, control.Centre);

    /// <summary>Bounds from which the way to the control starts.</summary>
    private Rect StartBounds(Spot control) => IsVertical ? StretchOverList(from, control) : from.ScreenBounds;

    /// <summary>Bounds at which the way to the control ends.</summary>
    private Rect TargetBounds(Spot control) => StretchOverList(control, from);

    /// <summary>
    /// Stretches the bounds of a control in a list over the whole width of the list, or for Left and Right over its
    /// whole height. So the list can be entered and left wherever the buttons in its rows are. Within the list, nothing
    /// is stretched.
    /// </summary>
    private Rect StretchOverList(Spot control, Spot other)
    {
        var bounds = control.ScreenBounds;
        if (
            FocusFallback.AreInSameList(control.Owner, other.Owner)
            || UiPointers.ScrollViewOf(control.Owner).OrNull()?.Panel.OrNull() is not { } panel
        )
        {
            return bounds;
        }
        var view = panel.ScreenView;
        return IsVertical
            ? Rect.Between(new Vector2(view.Min.X, bounds.Min.Y), new Vector2(view.Max.X, bounds.Max.Y))
            : Rect.Between(new Vector2(bounds.Min.X, view.Min.Y), new Vector2(bounds.Max.X, view.Max.Y));
    }

    /// <summary>
    /// Distance to the near edge of the target. Targets to the side count as farther away, and of equal ones the most
    /// level one goes first.
    /// </summary>
    private float WeightedDistance(Rect start, Rect target)
    {
        const float sideWeight = 3;
        const float levelWeight = 0.1f;
        var way = target.Centre - start.Centre;
        float forward = Vector2.Dot(way, direction);
        float toEdge = forward - MathF.Abs(Vector2.Dot(target.Size, direction)) / 2;
        float offLevel = (way - forward * direction).Length();
        return toEdge + sideWeight * SideGap(start, target) + levelWeight * offLevel;
    }

    private float SideGap(Rect start, Rect target) => GapAcross(direction, start, target);

    private static bool AreInSameGroup(Spot first, Spot second) =>
        first.Owner.Parent == second.Owner.Parent || FocusFallback.AreInSameList(first.Owner, second.Owner);

    private static string? StyleOf(Spot control) => control.Owner.Get<Button>().OrNull()?.Style;

    private static bool IsInDirection(Vector2 direction, Rect start, Rect target, float steepestSlope)
    {
        float forward = Vector2.Dot(target.Centre - start.Centre, direction);
        float side = GapAcross(direction, start, target);
        if (forward <= 1 || side >= forward * steepestSlope)
            return false;

        // A row and the buttons on it overlap.
        bool overlaps = !start.Intersect(target).IsEmpty;
        if (overlaps)
            return true;

        // Anything else must have its centre beyond the edge of the start. To the side, even its near edge must be
        // beyond.
        var sizes = side > 0 ? start.Size + target.Size : start.Size;
        return forward > MathF.Abs(Vector2.Dot(sizes, direction)) / 2 - OverlapTolerance;
    }

    /// <summary>
    /// Width of the gap that is left between two rectangles across the direction. 0 if they overlap there.
    /// </summary>
    private static float GapAcross(Vector2 direction, Rect first, Rect second)
    {
        var gap = Vector2.Max(first.Min - second.Max, second.Min - first.Max);
        return MathF.Max(0, direction.X == 0 ? gap.X : gap.Y);
    }
}
