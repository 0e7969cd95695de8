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
/// <param name="Control">The control itself. It has no influence on where the arrows lead.</param>
internal sealed record ArrowTarget(
    Rect Bounds,
    int Group = 0,
    bool IsGroupStart = false,
    bool IsSeldomWanted = false,
    Rect? ListArea = null,
    Spot Control = default
)
{
    /// <summary>
    /// The row of the list that the control is on: as high as the control, and as wide as the list. Without a list, the
    /// control itself.
    /// </summary>
    public Rect RowBounds => ListArea is { } list ? Bounds with { X = list.X, Width = list.Width } : Bounds;

    /// <summary>True for a tab. A group is either a list, which has an area, or a row of tabs.</summary>
    public bool IsTab => Group != 0 && ListArea == null;

    public bool IsInGroupOf(ArrowTarget other) => Group != 0 && Group == other.Group;
}

/// <summary>
/// Finds the control to which an arrow key moves the focus: the nearest one in that direction. Controls of the same
/// list go first, and for Left and Right also those at the same height.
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

    /// <summary>Added to the distance of a control that is completely off to the side.</summary>
    private const float SidePenalty = 60;

    /// <summary>How much it counts that the centres of two controls are not in line.</summary>
    private const float CentreWeight = 0.1f;

    /// <summary>
    /// With 2.25, the Up key avoids a control that is 100 units above the focused one, but more than 225 units to the
    /// side. Players do not expect the focus there.
    /// </summary>
    private const float MaxSlope = 2.25f;

    /// <summary>
    /// Added to the distance of a control to which an arrow leads only if there is no better one. This is more than the
    /// size of the screen.
    /// </summary>
    private const float LaterChoicePenalty = 10_000;

    /// <summary>Distance of a control that the arrow can't reach, for example behind the focused one.</summary>
    private const float Unreachable = float.PositiveInfinity;

    /// <summary>
    /// Finds the control to which an arrow key moves the focus. Returns null if there is none, or if the list with the
    /// focus has to scroll first.
    /// </summary>
    /// <param name="controls">All controls to which the focus can go.</param>
    /// <param name="from">Control that has the focus.</param>
    /// <param name="arrow">Direction of the arrow key: a unit vector, y up.</param>
    public static Spot? FindTarget(List<Spot> controls, Spot from, Vector2 arrow)
    {
        // On a path, such as the stages of a map, Left and Right follow the order of the layout.
        bool isHorizontal = arrow.X != 0;
        if (isHorizontal && from.Owner.FindAbove<FocusOrder>().OrNull() is { IsPath: true } path)
            return FindOnPath(path, controls, from, step: (int)arrow.X);

        // The focus can go to all rows of its list, because the list scrolls to them. It can go to other controls only
        // when the list can't scroll any further.
        var focused = Describe(from);
        bool canScroll = UiPointers.ScrollViewOf(from.Owner).OrNull() is { } list && list.CanGoOn(arrow);
        var targets = controls
            .ConvertAll(Describe)
            .FindAll(target => target.IsInGroupOf(focused) || (target.Control.IsInView && !canScroll));
        return ChooseTarget(focused, targets, arrow)?.Control;
    }

    /// <summary>Chooses the target to which an arrow key moves the focus. Returns null if there is none.</summary>
    /// <param name="focused">Control that has the focus.</param>
    /// <param name="arrow">Direction of the arrow key: a unit vector, y up.</param>
    public static ArrowTarget? ChooseTarget(ArrowTarget focused, List<ArrowTarget> targets, Vector2 arrow)
    {
        var nearest = targets.MinBy(target => Measure(focused, target, arrow));
        if (nearest == null || Measure(focused, nearest, arrow) == Unreachable)
            return null;
        if (nearest.IsInGroupOf(focused))
            return nearest;

        // Left and Right always lead to the nearest control if the focus comes from a list or goes to a tab.
        bool isFromList = focused.ListArea != null;
        if (arrow.X != 0 && (isFromList || nearest.IsTab))
            return nearest;

        // In all other cases, the focus enters a group at its open tab or selected row, even if another one is nearer.
        var groupStart = targets.Find(target => target.IsGroupStart && target.IsInGroupOf(nearest));
        bool canEnterAtStart = groupStart != null && IsAhead(focused, groupStart, arrow);
        return canEnterAtStart ? groupStart : nearest;
    }

    /// <summary>Finds the control before or after the given one on a path. Returns null at its ends.</summary>
    /// <param name="step">-1 for the control before, 1 for the next one.</param>
    private static Spot? FindOnPath(FocusOrder path, List<Spot> controls, Spot from, int step)
    {
        int next = controls.IndexOf(from) + step;
        bool isOnPath = next >= 0 && next < controls.Count && controls[next].Owner.IsInside(path.Owner);
        return isOnPath ? controls[next] : null;
    }

    /// <summary>Collects what is necessary to compare a control with others.</summary>
    private static ArrowTarget Describe(Spot control)
    {
        var button = control.Owner.Get<Button>().OrNull();
        bool isTab = button is { Style: "tab" };
        bool leadsBack = button is { Shortcut: Key.Escape };

        // The rows of a list are a group, and so are tabs beside each other.
        var list = UiPointers.ScrollViewOf(control.Owner).OrNull();
        var group = list?.Owner ?? (isTab ? control.Owner.Parent : null);

        return new ArrowTarget(
            Bounds: control.ScreenBounds,
            Group: group?.InstanceId ?? 0,
            IsGroupStart: UiTargets.IsSelected(control.Owner) || UiTargets.DefaultButton == control,
            IsSeldomWanted: leadsBack || FocusOrder.IsSeldomWanted(control.Owner),
            ListArea: list?.Panel.OrNull()?.ScreenView,
            Control: control
        );
    }

    /// <summary>
    /// Returns how far away a target seems to a player who presses an arrow key. Returns <see cref="Unreachable"/> if
    /// the arrow doesn't lead there.
    /// </summary>
    private static float Measure(ArrowTarget focused, ArrowTarget target, Vector2 arrow)
    {
        // The buttons on a row are inside the row, and not beside it. So for Left and Right, only the left edge of the
        // row counts: Right leads from there to the buttons, and Left leads back.
        bool isSideways = arrow.X != 0;
        var from = isSideways && IsRowAround(focused, target) ? LeftEdgeOf(focused) : focused;
        var to = isSideways && IsRowAround(target, focused) ? LeftEdgeOf(target) : target;
        if (!IsAhead(from, to, arrow))
            return Unreachable;

        // Of several controls at the same distance, the one whose centre is in line is the nearest.
        float distance = isSideways ? MeasureSideways(from, to, arrow) : MeasureUpOrDown(from, to, arrow);
        return distance + CentreWeight * AcrossArrow(Vector2.Abs(to.Bounds.Centre - from.Bounds.Centre), arrow);
    }

    /// <summary>True if the other control is a button on this row.</summary>
    private static bool IsRowAround(ArrowTarget row, ArrowTarget button)
    {
        var bounds = row.Bounds.Grown(Tolerance);
        bool isInside = bounds.Contains(button.Bounds.Min) && bounds.Contains(button.Bounds.Max);
        return isInside && row.Bounds.Width > button.Bounds.Width && row.Group == button.Group;
    }

    private static ArrowTarget LeftEdgeOf(ArrowTarget row) => row with { Bounds = row.Bounds with { Width = 0 } };

    /// <summary>
    /// True if the target is in the direction of the arrow. Its centre must be beyond the edge of the focused control,
    /// or almost there.
    /// </summary>
    private static bool IsAhead(ArrowTarget focused, ArrowTarget target, Vector2 arrow)
    {
        float distanceToCentre = Vector2.Dot(target.Bounds.Centre - focused.Bounds.Centre, arrow);
        float distanceToEdge = MathF.Abs(Vector2.Dot(focused.Bounds.Size, arrow)) / 2;
        return distanceToCentre > 1 && distanceToCentre >= distanceToEdge - Tolerance;
    }

    /// <summary>
    /// Measures the distance for Up and Down. Rows of the same list are the first choice. Controls that are mostly to
    /// the side are the last one, and so are adverts for Down.
    /// </summary>
    private static float MeasureUpOrDown(ArrowTarget focused, ArrowTarget target, Vector2 arrow)
    {
        if (target.IsInGroupOf(focused))
            return MeasureGap(focused.Bounds, target.Bounds, arrow);

        // The focus leaves a list at its edge, so the distance begins there. A row of another list counts as wide as
        // that list. Otherwise, the focus could not go straight into a list whose buttons are all on one side.
        var start = focused.ListArea ?? focused.Bounds;
        var end = target.RowBounds;
        float distance = MeasureGap(start, end, arrow) + LaterChoicePenalty;

        // Down passes by adverts and the like on the way to the buttons at the bottom.
        bool isPassedBy = arrow.Y < 0 && target.IsSeldomWanted && !focused.IsSeldomWanted;
        bool isLastChoice = isPassedBy || IsFarOffLine(start, end, arrow);
        return isLastChoice ? distance + LaterChoicePenalty : distance;
    }

    /// <summary>
    /// Measures the distance for Left and Right. The same row of a list is the first choice. Other controls at the same
    /// height are the second one, and controls that are a little higher or lower are the last one.
    /// </summary>
    private static float MeasureSideways(ArrowTarget focused, ArrowTarget target, Vector2 arrow)
    {
        float distance = MeasureGap(focused.Bounds, target.Bounds, arrow);

        // The space between the controls is 0 in a direction in which they overlap.
        var gap = GapBetween(focused.Bounds, target.Bounds);
        bool isAtSameHeight = gap.Y == 0;
        bool isInSameList = target.IsInGroupOf(focused);
        if (isAtSameHeight)
            return isInSameList ? distance : distance + LaterChoicePenalty;

        // The other rows of the list, and everything above or below, are for Up and Down.
        bool isAboveOrBelow = gap.X == 0 || IsFarOffLine(focused.Bounds, target.Bounds, arrow);
        if (isInSameList || isAboveOrBelow)
            return Unreachable;

        // Players who press Left or Right don't look for an advert that is higher or lower.
        bool isLessWanted = target.IsSeldomWanted && !focused.IsSeldomWanted;
        if (isLessWanted)
            return Unreachable;

        // From a list, they look for the panel beside it, and not for the tabs above it.
        bool isBesideList = GapBetween(focused.RowBounds, target.Bounds).X > 0;
        return distance + (isBesideList ? 2 : 3) * LaterChoicePenalty;
    }

    /// <summary>
    /// Returns how far it is from one control to another for a player who presses an arrow key. Controls straight ahead
    /// seem nearer than those off to the side.
    /// </summary>
    private static float MeasureGap(Rect start, Rect end, Vector2 arrow)
    {
        var gap = GapBetween(start, end);
        var offset = Vector2.Abs(end.Centre - start.Centre);

        // If an arrow through the centre of one control meets the other one, the target is straight ahead.
        float misalignment = MathF.Max(0, AcrossArrow(offset - Vector2.Max(start.Size, end.Size) / 2, arrow));
        float distance = AlongArrow(gap, arrow) + SideWeight * misalignment;
        bool isCompletelyAside = AcrossArrow(gap, arrow) > 0;
        return isCompletelyAside ? distance + SidePenalty : distance;
    }

    /// <summary>
    /// True if the second control is much further away from the line of the arrow than it is ahead. For Left and Right,
    /// it is then mostly above or below.
    /// </summary>
    private static bool IsFarOffLine(Rect start, Rect end, Vector2 arrow)
    {
        float distanceAhead = AlongArrow(Vector2.Abs(end.Centre - start.Centre), arrow);
        return AcrossArrow(GapBetween(start, end), arrow) > MaxSlope * distanceAhead;
    }

    /// <summary>The part of a distance in the direction of the arrow: horizontal for Left and Right.</summary>
    private static float AlongArrow(Vector2 distance, Vector2 arrow) => arrow.X != 0 ? distance.X : distance.Y;

    /// <summary>The part of a distance to the side of the arrow: vertical for Left and Right.</summary>
    private static float AcrossArrow(Vector2 distance, Vector2 arrow) => arrow.X != 0 ? distance.Y : distance.X;

    /// <summary>Free space between two rectangles, horizontally and vertically.</summary>
    private static Vector2 GapBetween(Rect a, Rect b) =>
        Vector2.Max(Vector2.Zero, Vector2.Max(b.Min - a.Max, a.Min - b.Max));
}
