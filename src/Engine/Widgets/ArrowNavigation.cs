namespace Orvane.Engine;

/// <summary>What <see cref="ArrowNavigation"/> needs to know about a control.</summary>
/// <param name="Group">Number of the list or row of tabs that the control is in. 0 if it is in none.</param>
/// <param name="IsGroupStart">
/// True for the control that gets the focus first when Up or Down leads into the group, such as the open tab.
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
        var nearest = targets
            .Where(target => Measure(focused, target, arrow) < Unreachable)
            .MinBy(target => Measure(focused, target, arrow));
        if (nearest == null || nearest.IsInGroupOf(focused))
            return nearest;

        // From a list, Left and Right lead to what is beside the focused row. They also lead to the nearest tab.
        bool isFromList = focused.ListArea != null;
        if (arrow.X != 0 && (isFromList || nearest.IsTab))
            return nearest;

        // In all other cases, the focus enters a group at its open tab or selected row, even if another one is nearer.
        return targets.Find(target => target.IsGroupStart && target.IsInGroupOf(nearest)) ?? nearest;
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
        float distance =
            arrow.X != 0 ? MeasureSideways(focused, target, arrow) : MeasureUpOrDown(focused, target, arrow);

        // Controls of the same list are the first choice.
        if (!target.IsInGroupOf(focused))
            distance += LaterChoicePenalty;

        // Of several controls at the same distance, the one whose centre is in line is the nearest.
        var centreOffset = Vector2.Abs(target.Bounds.Centre - focused.Bounds.Centre);
        return distance + CentreWeight * AcrossArrow(centreOffset, arrow);
    }

    /// <summary>
    /// Measures the distance for Up and Down. Adverts, and controls that are mostly to the side, are a later choice.
    /// </summary>
    private static float MeasureUpOrDown(ArrowTarget focused, ArrowTarget target, Vector2 arrow)
    {
        if (!IsAhead(focused, target, arrow))
            return Unreachable;

        // The way out of a list begins at the edge of the list, not at the focused control.
        bool leavesList = !target.IsInGroupOf(focused);
        var start = leavesList ? focused.ListArea ?? focused.Bounds : focused.Bounds;

        // A row counts as wide as its list. Otherwise, the focus could not go straight into a list whose buttons are
        // all on one side.
        var end = target.RowBounds;
        float distance = GapBetween(start, end).Y + MeasureAside(start, end, arrow);

        // Down passes by adverts and the like on the way to the buttons at the bottom.
        bool isPassedBy = arrow.Y < 0 && target.IsSeldomWanted && !focused.IsSeldomWanted;
        return isPassedBy || IsMostlyAside(start, end, arrow) ? distance + LaterChoicePenalty : distance;
    }

    /// <summary>
    /// Measures the distance for Left and Right. Controls that are not at the same height are a later choice.
    /// </summary>
    private static float MeasureSideways(ArrowTarget focused, ArrowTarget target, Vector2 arrow)
    {
        float distanceOfEdges = (target.Bounds.X - focused.Bounds.X) * arrow.X;
        if (distanceOfEdges <= 0)
            return Unreachable;

        // Right leads from a row to the buttons on it, and Left leads back. The row and its buttons overlap.
        var gap = GapBetween(focused.Bounds.Grown(-Tolerance), target.Bounds);
        bool areOverlapping = gap == Vector2.Zero;
        if (areOverlapping && target.ListArea == focused.ListArea)
            return distanceOfEdges;

        // A control without a gap to the side is above or below. Up and Down lead there.
        if (gap.X == 0)
            return Unreachable;

        float distance = gap.X + MeasureAside(focused.Bounds, target.Bounds, arrow);
        bool isAtSameHeight = gap.Y == 0;
        if (isAtSameHeight)
            return distance;
        return CanGoDiagonally(focused, target, arrow) ? distance + LaterChoicePenalty : Unreachable;
    }

    /// <summary>True if Left or Right may lead to the target although it is not at the same height.</summary>
    private static bool CanGoDiagonally(ArrowTarget focused, ArrowTarget target, Vector2 arrow)
    {
        // Up and Down lead to the other rows of a list, and to controls that are mostly above or below. Adverts and the
        // like would only be in the way.
        bool isMostlyAboveOrBelow = IsMostlyAside(focused.Bounds, target.Bounds, arrow);
        bool isInTheWay = target.IsSeldomWanted && !focused.IsSeldomWanted;
        return !isMostlyAboveOrBelow && !isInTheWay && !target.IsInGroupOf(focused);
    }

    /// <summary>
    /// True if the target is above the focused control for the Up key, or below it for the Down key. The centre of the
    /// target must be beyond the edge of the focused control, or almost there.
    /// </summary>
    private static bool IsAhead(ArrowTarget focused, ArrowTarget target, Vector2 arrow)
    {
        float distanceToCentre = Vector2.Dot(target.Bounds.Centre - focused.Bounds.Centre, arrow);
        float distanceToEdge = focused.Bounds.Height / 2;
        return distanceToCentre > 1 && distanceToCentre >= distanceToEdge - Tolerance;
    }

    /// <summary>
    /// Returns how much further away a control seems because it is not straight ahead. Returns 0 if an arrow through
    /// the centre of one control meets the other one.
    /// </summary>
    private static float MeasureAside(Rect start, Rect end, Vector2 arrow)
    {
        var beyondEdge = Vector2.Abs(end.Centre - start.Centre) - Vector2.Max(start.Size, end.Size) / 2;
        float distance = SideWeight * MathF.Max(0, AcrossArrow(beyondEdge, arrow));
        bool isCompletelyAside = AcrossArrow(GapBetween(start, end), arrow) > 0;
        return isCompletelyAside ? distance + SidePenalty : distance;
    }

    /// <summary>True if the second control is much further off to the side than it is ahead.</summary>
    private static bool IsMostlyAside(Rect start, Rect end, Vector2 arrow)
    {
        float distanceAhead = MathF.Abs(Vector2.Dot(end.Centre - start.Centre, arrow));
        return AcrossArrow(GapBetween(start, end), arrow) > MaxSlope * distanceAhead;
    }

    /// <summary>The part of a distance to the side of the arrow: vertical for Left and Right.</summary>
    private static float AcrossArrow(Vector2 distance, Vector2 arrow) => arrow.X != 0 ? distance.Y : distance.X;

    /// <summary>Free space between two rectangles, horizontally and vertically.</summary>
    private static Vector2 GapBetween(Rect a, Rect b) =>
        Vector2.Max(Vector2.Zero, Vector2.Max(b.Min - a.Max, a.Min - b.Max));
}
