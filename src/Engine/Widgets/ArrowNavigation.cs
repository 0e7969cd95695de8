namespace Orvane.Engine;

/// <summary>What <see cref="ArrowNavigation"/> needs to know about a control.</summary>
/// <param name="Group">Number of the list or row of tabs that the control is in. 0 if it is in none.</param>
/// <param name="IsGroupStart">
/// True for the control that gets the focus first when an arrow leads into the group, such as the open tab.
/// </param>
/// <param name="IsSeldomWanted">
/// True for a control that players seldom want, such as an advert or the button that closes the window.
/// </param>
/// <param name="ListArea">Visible part of the list that the control is in, or null.</param>
internal readonly record struct ArrowTarget(
    Rect Bounds,
    int Group = 0,
    bool IsGroupStart = false,
    bool IsSeldomWanted = false,
    Rect? ListArea = null
)
{
    /// <summary>
    /// The row of the list that the control is on: as high as the control, and as wide as the list. Without a list, the
    /// control itself.
    /// </summary>
    public Rect RowBounds =>
        ListArea is { } area
            ? Rect.Between(new Vector2(area.Min.X, Bounds.Min.Y), new Vector2(area.Max.X, Bounds.Max.Y))
            : Bounds;

    /// <summary>True for a tab. A group is either a list, which has an area, or a row of tabs.</summary>
    public bool IsTab => Group != 0 && ListArea == null;

    public bool IsInGroupOf(in ArrowTarget other) => Group != 0 && Group == other.Group;
}

/// <summary>
/// Finds the control to which an arrow key moves the focus: the nearest one in that direction. Controls of the same
/// list go first, and for Left and Right also those in the same row.
/// </summary>
internal static class ArrowNavigation
{
    /// <summary>Neighbouring controls may overlap by this much, in units of the interface.</summary>
    private const float Tolerance = 4;

    /// <summary>
    /// How much more a distance to the side counts than one straight ahead. With 2, a control 50 units to the side is
    /// as far away as one that is 100 units straight ahead.
    /// </summary>
    private const float SideWeight = 2;

    /// <summary>
    /// How much it counts that the centres of two controls are not in line. See <see cref="TieBreaker"/>.
    /// </summary>
    private const float CentreWeight = 0.1f;

    /// <summary>
    /// With 2.25, the Up key avoids a control that is 100 units above the focused one, but more than 225 units to the
    /// side. Players do not expect the focus there.
    /// </summary>
    private const float MaxSlope = 2.25f;

    /// <summary>Added to the distance of a control that is completely off to the side.</summary>
    private const float SidePenalty = 60;

    /// <summary>Rating of a control that the arrow key can't reach, for example behind the focused one.</summary>
    private static readonly (Choice, float) Unreachable = (Choice.None, 0);

    /// <summary>
    /// An arrow leads to the nearest control of the first choice. Only if there is none, it leads to one of the second
    /// choice, and so on.
    /// </summary>
    private enum Choice
    {
        First,
        Second,
        Last,
        None,
    }

    /// <summary>
    /// Finds the control to which an arrow key moves the focus. Returns null if there is none, or if the list with the
    /// focus has to scroll first.
    /// </summary>
    /// <param name="controls">All controls to which the focus can go.</param>
    /// <param name="from">Control that has the focus.</param>
    /// <param name="direction">Unit vector, y up.</param>
    public static Spot? FindTarget(List<Spot> controls, Spot from, Vector2 direction)
    {
        // On a path, such as the stages of a map, Left and Right follow the order of the layout.
        bool isHorizontal = direction.X != 0;
        if (isHorizontal && from.Owner.FindAbove<FocusOrder>().OrNull() is { IsPath: true } path)
            return FindOnPath(path, controls, from, step: (int)direction.X);

        var focusedList = UiPointers.ScrollViewOf(from.Owner).OrNull();
        var others = FindPossibleTargets(controls, from, focusedList);
        int index = FindTargetIndex(Describe(from), [.. others.Select(Describe)], direction);
        if (index < 0)
            return null;

        // The focus leaves a list only at its end. Before that, the list scrolls.
        var target = others[index];
        bool canScroll = focusedList != null && focusedList.CanGoOn(direction);
        bool leavesList = !IsInList(target, focusedList);
        return canScroll && leavesList ? null : target;
    }

    /// <summary>Chooses the target to which an arrow key moves the focus.</summary>
    /// <param name="from">Control that has the focus.</param>
    /// <param name="direction">Unit vector, y up.</param>
    /// <returns>Index of the target, or -1 if there is none in that direction.</returns>
    public static int FindTargetIndex(in ArrowTarget from, ReadOnlySpan<ArrowTarget> targets, Vector2 direction)
    {
        int nearest = FindNearest(from, targets, direction);
        bool entersGroup = nearest >= 0 && targets[nearest].Group != 0 && !targets[nearest].IsInGroupOf(from);
        if (!entersGroup)
            return nearest;

        // Left and Right lead out of a list at the same height, and to the nearest tab.
        bool isLevel = direction.X != 0 && (from.ListArea != null || targets[nearest].IsTab);
        if (isLevel)
            return nearest;

        // An arrow that enters a group leads to its open tab or selected row, even if another one is nearer.
        int groupStart = FindGroupStart(from, targets, targets[nearest].Group, direction);
        return groupStart >= 0 ? groupStart : nearest;
    }

    /// <summary>
    /// Finds the controls to which an arrow key can move the focus: those in view, and all rows of the list with the
    /// focus, because that list can scroll to them.
    /// </summary>
    private static List<Spot> FindPossibleTargets(List<Spot> controls, Spot from, ScrollView? focusedList) =>
        controls.FindAll(control =>
            control.Owner != from.Owner && (control.IsInView || IsInList(control, focusedList))
        );

    private static bool IsInList(in Spot control, ScrollView? list) =>
        list != null && control.Owner.IsInside(list.Owner);

    /// <summary>Finds the control before or after the given one on a path. Returns null at its ends.</summary>
    /// <param name="step">-1 for the control before, 1 for the next one.</param>
    private static Spot? FindOnPath(FocusOrder path, List<Spot> controls, Spot from, int step)
    {
        int next = controls.IndexOf(from) + step;
        bool isOnPath = next >= 0 && next < controls.Count && controls[next].Owner.IsInside(path.Owner);
        return isOnPath ? controls[next] : null;
    }

    /// <summary>Returns the index of the nearest target in the direction, or -1 if there is none.</summary>
    private static int FindNearest(in ArrowTarget from, ReadOnlySpan<ArrowTarget> targets, Vector2 direction)
    {
        int nearest = -1;
        var bestRating = Unreachable;
        for (int i = 0; i < targets.Length; i++)
        {
            var rating = Rate(targets[i], from, direction);
            bool isBetter = rating.CompareTo(bestRating) < 0;
            if (!isBetter)
                continue;
            nearest = i;
            bestRating = rating;
        }

        return nearest;
    }

    /// <summary>
    /// Finds the control of a group that gets the focus first: the selected row, the open tab or the default button.
    /// Returns its index, or -1 if there is none in the direction.
    /// </summary>
    private static int FindGroupStart(in ArrowTarget from, ReadOnlySpan<ArrowTarget> targets, int group, Vector2 arrow)
    {
        for (int i = 0; i < targets.Length; i++)
        {
            bool isGroupStart = targets[i].IsGroupStart && targets[i].Group == group;
            if (isGroupStart && IsAhead(targets[i], from, arrow))
                return i;
        }

        return -1;
    }

    /// <summary>Collects what <see cref="FindTargetIndex"/> needs to know about a control.</summary>
    private static ArrowTarget Describe(Spot control)
    {
        var button = control.Owner.Get<Button>().OrNull();
        bool isTab = button is { Style: "tab" };
        bool leadsBack = button is { Shortcut: Key.Escape };
        bool isSelectedOrDefault = UiTargets.IsSelected(control.Owner) || UiTargets.DefaultButton == control;

        // The rows of a list are a group, and so are tabs beside each other.
        var list = UiPointers.ScrollViewOf(control.Owner).OrNull();
        var group = list?.Owner ?? (isTab ? control.Owner.Parent : null);

        return new ArrowTarget(
            Bounds: control.ScreenBounds,
            Group: group?.InstanceId ?? 0,
            IsGroupStart: isSelectedOrDefault && control.IsInView,
            IsSeldomWanted: leadsBack || FocusOrder.IsSeldomWanted(control.Owner),
            ListArea: list?.Panel.OrNull()?.ScreenView
        );
    }

    /// <summary>
    /// Returns how good a target is: whether it is the first, second or last choice, and its distance. The lowest
    /// rating is the best.
    /// </summary>
    private static (Choice, float) Rate(in ArrowTarget target, in ArrowTarget focused, Vector2 direction)
    {
        if (direction.Y != 0)
            return IsAhead(target, focused, direction) ? RateUpOrDown(target, focused, direction) : Unreachable;

        // Left and Right visit a row first, and then the buttons on it. So the row counts as its left edge.
        var targetOrEdge = target with { Bounds = BoundsOrLeftEdge(target, focused) };
        var focusedOrEdge = focused with { Bounds = BoundsOrLeftEdge(focused, target) };
        return IsAhead(targetOrEdge, focusedOrEdge, direction)
            ? RateLeftOrRight(targetOrEdge, focusedOrEdge, direction)
            : Unreachable;
    }

    /// <summary>
    /// Returns the left edge of a control if the other one is on it, such as a button on a row. Otherwise returns the
    /// whole control.
    /// </summary>
    private static Rect BoundsOrLeftEdge(in ArrowTarget control, in ArrowTarget other)
    {
        var bounds = control.Bounds;
        bool isOtherOnIt = bounds.Width > other.Bounds.Width && IsInside(other.Bounds, bounds.Grown(Tolerance));
        return isOtherOnIt && control.Group == other.Group ? bounds with { Width = 0 } : bounds;
    }

    private static bool IsInside(in Rect inner, in Rect outer) =>
        Vector2.Min(inner.Min, outer.Min) == outer.Min && Vector2.Max(inner.Max, outer.Max) == outer.Max;

    /// <summary>
    /// Rates a target for Up and Down. Rows of the same list are the first choice. Adverts, and controls that are
    /// mostly to the side, are the last choice.
    /// </summary>
    private static (Choice, float) RateUpOrDown(in ArrowTarget target, in ArrowTarget from, Vector2 direction)
    {
        // From one list to another, the whole width of the lists counts. Otherwise, the focus could not go straight
        // into a list whose buttons are all on one side.
        bool isInSameList = target.IsInGroupOf(from);
        var start = isInSameList ? from.Bounds : from.ListArea ?? from.Bounds;
        var end = isInSameList ? target.Bounds : target.RowBounds;
        float distance = Measure(start, end, direction) + TieBreaker(from, target, direction);

        // Down passes by adverts and the like on the way to the buttons at the bottom.
        bool isPassedBy = direction.Y < 0 && target.IsSeldomWanted && !from.IsSeldomWanted;
        bool isUnexpected = !isInSameList && IsMostlyAside(start, end, direction);
        if (isPassedBy || isUnexpected)
            return (Choice.Last, distance);
        return (isInSameList ? Choice.First : Choice.Second, distance);
    }

    /// <summary>
    /// Rates a target for Left and Right. The same row of a list is the first choice, and other controls at the same
    /// height are the second one.
    /// </summary>
    private static (Choice, float) RateLeftOrRight(in ArrowTarget target, in ArrowTarget from, Vector2 direction)
    {
        float distance = Measure(from.Bounds, target.Bounds, direction) + TieBreaker(from, target, direction);
        bool isInSameList = target.IsInGroupOf(from);
        bool isAtSameHeight = GapBetween(from.Bounds, target.Bounds).Y == 0;
        if (isAtSameHeight)
            return (isInSameList ? Choice.First : Choice.Second, distance);

        // The other rows of the list, and everything above or below, are for Up and Down.
        bool isAboveOrBelow = GapBetween(from.Bounds, target.Bounds).X == 0;
        bool isForUpOrDown = isInSameList || isAboveOrBelow || IsMostlyAside(from.Bounds, target.Bounds, direction);
        bool isLessWanted = target.IsSeldomWanted && !from.IsSeldomWanted;
        return isForUpOrDown || isLessWanted ? Unreachable : (Choice.Last, distance);
    }

    /// <summary>
    /// Returns a small number that decides between controls at the same distance, for example on one row. It is how far
    /// the centres are out of line.
    /// </summary>
    private static float TieBreaker(in ArrowTarget from, in ArrowTarget target, Vector2 arrow) =>
        CentreWeight * AcrossArrow(Vector2.Abs(target.Bounds.Centre - from.Bounds.Centre), arrow);

    /// <summary>
    /// Returns how far it is from one control to another for a player who presses an arrow key. Controls straight ahead
    /// seem nearer than those off to the side.
    /// </summary>
    /// <param name="arrow">Direction of the arrow key.</param>
    private static float Measure(in Rect start, in Rect end, Vector2 arrow)
    {
        var gap = GapBetween(start, end);
        float distance = AlongArrow(gap, arrow);

        // A control that is not straight ahead seems further away, and even more so if no part of it is.
        distance += SideWeight * MisalignmentOf(start, end, arrow);
        bool isCompletelyAside = AcrossArrow(gap, arrow) > 0;
        return isCompletelyAside ? distance + SidePenalty : distance;
    }

    /// <summary>
    /// Returns how far two controls are out of line. The result is 0 if an arrow through the centre of one control
    /// meets the other one.
    /// </summary>
    private static float MisalignmentOf(in Rect start, in Rect end, Vector2 arrow)
    {
        var fromStartToCentre = GapBetween(start, Rect.Around(end.Centre, Vector2.Zero));
        var fromEndToCentre = GapBetween(end, Rect.Around(start.Centre, Vector2.Zero));
        return MathF.Min(AcrossArrow(fromStartToCentre, arrow), AcrossArrow(fromEndToCentre, arrow));
    }

    /// <summary>The part of a distance in the direction of the arrow: horizontal for Left and Right.</summary>
    private static float AlongArrow(Vector2 distance, Vector2 arrow) => arrow.X != 0 ? distance.X : distance.Y;

    /// <summary>The part of a distance to the side of the arrow: vertical for Left and Right.</summary>
    private static float AcrossArrow(Vector2 distance, Vector2 arrow) => arrow.X != 0 ? distance.Y : distance.X;

    /// <summary>Free space between two rectangles, horizontally and vertically.</summary>
    private static Vector2 GapBetween(in Rect a, in Rect b) =>
        Vector2.Max(Vector2.Zero, Vector2.Max(b.Min - a.Max, a.Min - b.Max));

    /// <summary>True if the second control is much further off to the side than it is ahead.</summary>
    private static bool IsMostlyAside(in Rect start, in Rect end, Vector2 arrow)
    {
        float distanceAhead = AlongArrow(Vector2.Abs(end.Centre - start.Centre), arrow);
        return AcrossArrow(GapBetween(start, end), arrow) > MaxSlope * distanceAhead;
    }

    /// <summary>
    /// True if the target is in the direction of the arrow key, so that its centre is beyond the edge of the focused
    /// control.
    /// </summary>
    private static bool IsAhead(in ArrowTarget target, in ArrowTarget from, Vector2 direction)
    {
        float distanceAhead = Vector2.Dot(target.Bounds.Centre - from.Bounds.Centre, direction);
        float distanceToEdge = MathF.Abs(Vector2.Dot(from.Bounds.Size, direction)) / 2;
        return distanceAhead > 1 && distanceAhead >= distanceToEdge - Tolerance;
    }
}
