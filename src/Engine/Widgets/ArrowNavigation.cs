namespace Orvane.Engine;

/// <summary>A control as the arrow keys see it.</summary>
/// <param name="Group">Number of the list or row of tabs that the control is in. 0 if it is in none.</param>
/// <param name="IsEntry">True for the control at which the focus enters the group, such as the open tab.</param>
/// <param name="IsMinor">True for what players seldom want, such as an advert or the way out.</param>
/// <param name="List">Visible part of the list that the control is in, or null.</param>
internal readonly record struct ArrowTarget(
    Rect Bounds,
    int Group = 0,
    bool IsEntry = false,
    bool IsMinor = false,
    Rect? List = null
)
{
    /// <summary>The control, as wide as the list that it is in.</summary>
    public Rect RowBounds =>
        List is { } list
            ? Rect.Between(new Vector2(list.Min.X, Bounds.Min.Y), new Vector2(list.Max.X, Bounds.Max.Y))
            : Bounds;

    public bool IsInGroupOf(in ArrowTarget other) => Group != 0 && Group == other.Group;
}

/// <summary>
/// Finds the control to which an arrow key moves the focus: the nearest one in that direction. Controls of the same
/// list go first, and for Left and Right also those in the same row.
/// </summary>
internal static class ArrowNavigation
{
    /// <summary>Neighbours may overlap by this much, in units of the interface.</summary>
    private const float Tolerance = 4;

    /// <summary>A unit to the side counts as much as this many units straight ahead.</summary>
    private const float SideWeight = 3;

    /// <summary>Added to the distance of a control that isn't straight ahead.</summary>
    private const float Detour = 60;

    /// <summary>Added to the distance of a control that goes after others. Longer than any way on the screen.</summary>
    private const float Later = 1e5f;

    /// <summary>Distance of a control that is not in that direction.</summary>
    private const float Unreachable = float.MaxValue;

    /// <summary>Finds the control to which an arrow key leads. Returns null if a list has to scroll first.</summary>
    /// <param name="controls">All controls to which the focus can go.</param>
    /// <param name="direction">Unit vector, y up.</param>
    public static Spot? FindTarget(List<Spot> controls, Spot from, Vector2 direction)
    {
        bool isHorizontal = direction.X != 0;
        if (isHorizontal && from.Owner.FindAbove<FocusOrder>().OrNull() is { IsPath: true } path)
            return FindOnPath(path, controls, from, step: (int)direction.X);

        // Only the list with the focus can scroll. In other lists, only the rows in view count.
        var list = UiPointers.ScrollViewOf(from.Owner).OrNull();
        var others = controls.FindAll(control =>
            control.Owner != from.Owner && (control.IsInView || IsInList(control))
        );
        int index = FindTarget(Describe(from), [.. others.Select(Describe)], direction);
        if (index < 0)
            return null;

        // The focus leaves a list only at its end.
        var target = others[index];
        bool mustScrollFirst = !IsInList(target) && list?.CanGoOn(direction) == true;
        return mustScrollFirst ? null : target;

        bool IsInList(Spot control) => list != null && control.Owner.IsInside(list.Owner);
    }

    /// <summary>Chooses the target to which an arrow key leads.</summary>
    /// <param name="direction">Unit vector, y up.</param>
    /// <returns>Index of the target, or -1 if there is none in that direction.</returns>
    public static int FindTarget(in ArrowTarget from, ReadOnlySpan<ArrowTarget> targets, Vector2 direction)
    {
        int nearest = FindNearest(from, targets, direction);
        bool entersGroup = nearest >= 0 && targets[nearest].Group != 0 && !targets[nearest].IsInGroupOf(from);

        // From a list to another one beside it, the focus stays at the same height.
        bool staysLevel = direction.X != 0 && from.List != null;
        if (!entersGroup || staysLevel)
            return nearest;
        int entry = FindEntry(from, targets, targets[nearest].Group, direction);
        return entry >= 0 ? entry : nearest;
    }

    /// <summary>
    /// Finds the control before or after the given one on a path, such as the stages of a map. There, Left and Right
    /// follow the order of the layout.
    /// </summary>
    private static Spot? FindOnPath(FocusOrder path, List<Spot> controls, Spot from, int step)
    {
        int next = controls.IndexOf(from) + step;
        bool isOnPath = next >= 0 && next < controls.Count && controls[next].Owner.IsInside(path.Owner);
        return isOnPath ? controls[next] : null;
    }

    private static int FindNearest(in ArrowTarget from, ReadOnlySpan<ArrowTarget> targets, Vector2 direction)
    {
        int nearest = -1;
        float shortest = Unreachable;
        for (int i = 0; i < targets.Length; i++)
        {
            float distance = DistanceTo(targets[i], from, direction);
            if (distance >= shortest)
                continue;
            nearest = i;
            shortest = distance;
        }

        return nearest;
    }

    /// <summary>Finds the selected row, open tab or default button of the group, if it is in that direction.</summary>
    private static int FindEntry(in ArrowTarget from, ReadOnlySpan<ArrowTarget> targets, int group, Vector2 direction)
    {
        for (int i = 0; i < targets.Length; i++)
        {
            bool isEntry = targets[i].IsEntry && targets[i].Group == group;
            if (isEntry && IsAhead(targets[i], from, direction))
                return i;
        }

        return -1;
    }

    /// <summary>Collects what the choice between several controls depends on.</summary>
    private static ArrowTarget Describe(Spot control)
    {
        var button = control.Owner.Get<Button>().OrNull();
        var list = UiPointers.ScrollViewOf(control.Owner).OrNull();
        var rowOfTabs = button is { Style: "tab" } ? control.Owner.Parent : null;
        var group = list?.Owner ?? rowOfTabs;
        bool isEntry = UiTargets.IsSelected(control.Owner) || UiTargets.DefaultButton == control;
        bool isWayOut = button is { Shortcut: Key.Escape };
        return new ArrowTarget(
            Bounds: control.ScreenBounds,
            Group: group?.InstanceId ?? 0,
            IsEntry: isEntry && control.IsInView,
            IsMinor: isWayOut || FocusOrder.IsMinorControl(control.Owner),
            List: list?.Panel.OrNull()?.ScreenView
        );
    }

    /// <summary>
    /// Tells how far away a target is. If it should only be chosen when there is no better one, the distance is longer.
    /// </summary>
    private static float DistanceTo(in ArrowTarget target, in ArrowTarget from, Vector2 direction)
    {
        if (!IsAhead(target, from, direction))
            return Unreachable;
        return direction.Y != 0
            ? DistanceUpOrDown(target, from, direction)
            : DistanceLeftOrRight(target, from, direction);
    }

    /// <summary>Up and Down first go through the same list, and then on to other controls.</summary>
    private static float DistanceUpOrDown(in ArrowTarget target, in ArrowTarget from, Vector2 direction)
    {
        // A list can be entered and left anywhere, even if its buttons are on one side.
        float distance = target.IsInGroupOf(from)
            ? Measure(from.Bounds, target.Bounds, direction)
            : Measure(from.RowBounds, target.RowBounds, direction) + Later;

        bool isGoingDown = direction.Y < 0;
        bool isPassedBy = isGoingDown && target.IsMinor && !from.IsMinor;
        return isPassedBy ? distance + Later : distance;
    }

    /// <summary>Left and Right first go along the row, and then to another part of the screen.</summary>
    private static float DistanceLeftOrRight(in ArrowTarget target, in ArrowTarget from, Vector2 direction)
    {
        float distance = Measure(from.Bounds, target.Bounds, direction);
        bool isInSameGroup = target.IsInGroupOf(from);
        bool isInSameRow = GapBetween(from.Bounds, target.Bounds).Y == 0;
        if (isInSameRow)
            return isInSameGroup ? distance : distance + Later;

        bool isLessWanted = target.IsMinor && !from.IsMinor;
        bool mayLeaveRow = !isInSameGroup && !isLessWanted && !IsSteep(from.Bounds, target.Bounds);
        return mayLeaveRow ? distance + 2 * Later : Unreachable;
    }

    /// <summary>Measures the way between two controls. A unit to the side counts more than one ahead.</summary>
    private static float Measure(in Rect start, in Rect end, Vector2 direction)
    {
        var ahead = Vector2.Abs(direction);
        var aside = Vector2.One - ahead;

        // Two controls are aligned if the centre of one is above, below or beside the other.
        var offset = Vector2.Min(
            GapBetween(start, Rect.Around(end.Centre, Vector2.Zero)),
            GapBetween(end, Rect.Around(start.Centre, Vector2.Zero))
        );
        var gap = GapBetween(start, end);
        float distance = Vector2.Dot(gap, ahead) + SideWeight * Vector2.Dot(offset, aside);
        if (Vector2.Dot(gap, aside) > 0)
            distance += Detour;

        // Of equally near controls, the one whose centre is most nearly straight ahead is the nearest.
        const float centreWeight = 0.1f;
        return distance + centreWeight * Vector2.Dot(Vector2.Abs(end.Centre - start.Centre), aside);
    }

    /// <summary>Free space between two rectangles, horizontally and vertically.</summary>
    private static Vector2 GapBetween(in Rect a, in Rect b) =>
        Vector2.Max(Vector2.Zero, Vector2.Max(b.Min - a.Max, a.Min - b.Max));

    private static bool IsSteep(in Rect start, in Rect end) =>
        GapBetween(start, end).Y > 2 * MathF.Abs(end.Centre.X - start.Centre.X);

    private static bool IsAhead(in ArrowTarget target, in ArrowTarget from, Vector2 direction)
    {
        float ahead = Vector2.Dot(target.Bounds.Centre - from.Bounds.Centre, direction);

        // Left and Right also lead to the buttons on a row.
        bool isOnRow = direction.X != 0 && !target.Bounds.Intersect(from.Bounds).IsEmpty;
        float edge = MathF.Abs(Vector2.Dot(from.Bounds.Size, direction)) / 2 - Tolerance;
        return ahead > 1 && (isOnRow || ahead >= edge);
    }
}
