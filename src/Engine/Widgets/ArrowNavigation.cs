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
        // On a path, such as the stages of a map, Left and Right follow the order of the layout.
        if (direction.X != 0 && from.Owner.FindAbove<FocusOrder>().OrNull() is { IsPath: true } path)
        {
            int next = controls.IndexOf(from) + (int)direction.X;
            bool isOnPath = next >= 0 && next < controls.Count && controls[next].Owner.IsInside(path.Owner);
            return isOnPath ? controls[next] : null;
        }

        // Only the list with the focus scrolls to what is out of view.
        var list = UiPointers.ScrollViewOf(from.Owner).OrNull();
        var others = controls.FindAll(control =>
            control.Owner != from.Owner && (control.IsInView || IsInList(control))
        );
        int nearest = FindTarget(Describe(from), [.. others.Select(Describe)], direction);
        bool staysInList = nearest >= 0 && IsInList(others[nearest]);
        bool scrollsFirst = !staysInList && list?.CanGoOn(direction) == true;
        return nearest < 0 || scrollsFirst ? null : others[nearest];

        bool IsInList(Spot control) => list != null && control.Owner.IsInside(list.Owner);
    }

    /// <param name="direction">Unit vector, y up.</param>
    /// <returns>Index of the target, or -1 if there is none in that direction.</returns>
    public static int FindTarget(ArrowTarget from, ReadOnlySpan<ArrowTarget> targets, Vector2 direction)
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

        bool entersGroup = nearest >= 0 && targets[nearest].Group != 0 && targets[nearest].Group != from.Group;

        // From one list to another beside it, the focus stays at the same height.
        bool staysLevel = direction.X != 0 && from.List != null;
        return entersGroup && !staysLevel ? FindEntry(from, targets, nearest, direction) : nearest;
    }

    private static ArrowTarget Describe(Spot control)
    {
        var button = control.Owner.Get<Button>().OrNull();
        var list = UiPointers.ScrollViewOf(control.Owner).OrNull();
        var group = list?.Owner ?? (button is { Style: "tab" } ? control.Owner.Parent : null);
        bool isEntry = UiTargets.IsSelected(control.Owner) || UiTargets.DefaultButton == control;
        bool isWayOut = button is { Shortcut: Key.Escape };
        return new ArrowTarget(
            control.ScreenBounds,
            group?.InstanceId ?? 0,
            isEntry && control.IsInView,
            isWayOut || FocusOrder.IsMinorControl(control.Owner),
            list?.Panel.OrNull()?.ScreenView
        );
    }

    private static int FindEntry(ArrowTarget from, ReadOnlySpan<ArrowTarget> targets, int nearest, Vector2 direction)
    {
        for (int i = 0; i < targets.Length; i++)
        {
            bool isEntry = targets[i].IsEntry && targets[i].Group == targets[nearest].Group;
            if (isEntry && IsAhead(targets[i], from, direction))
                return i;
        }

        return nearest;
    }

    private static float DistanceTo(in ArrowTarget target, in ArrowTarget from, Vector2 direction)
    {
        if (!IsAhead(target, from, direction))
            return Unreachable;

        bool isVertical = direction.Y != 0;
        bool isInSameGroup = target.Group != 0 && target.Group == from.Group;

        // A list can be entered and left anywhere, even if its buttons are on one side.
        bool crossesList = isVertical && !isInSameGroup;
        var start = crossesList ? from.RowBounds : from.Bounds;
        var end = crossesList ? target.RowBounds : target.Bounds;

        // Two controls are aligned if the centre of one is above, below or beside the other.
        var gap = Vector2.Max(Vector2.Zero, Vector2.Max(end.Min - start.Max, start.Min - end.Max));
        var offset = Vector2.Min(DistanceFrom(start, end.Centre), DistanceFrom(end, start.Centre));
        float gapAhead = isVertical ? gap.Y : gap.X;
        float gapAside = isVertical ? gap.X : gap.Y;
        float offsetAside = isVertical ? offset.X : offset.Y;

        // Of equally near controls, the one that is most nearly straight ahead is the nearest.
        const float levelWeight = 0.1f;
        var way = Vector2.Abs(end.Centre - start.Centre);
        float distance = gapAhead + SideWeight * offsetAside + levelWeight * (isVertical ? way.X : way.Y);
        if (gapAside > 0)
            distance += Detour;
        if (!isInSameGroup)
            distance += Later;

        bool isMinor = target.IsMinor && !from.IsMinor;
        if (isVertical)
            return isMinor && direction.Y < 0 ? distance + Later : distance;

        // Left and Right stay in the same row if they can, and don't leave it for another row of the list.
        if (gapAside == 0)
            return distance;
        bool isTooSteep = gapAside > 2 * way.X;
        return isInSameGroup || isMinor || isTooSteep ? Unreachable : distance + Later;
    }

    /// <summary>How far the point is outside of the rectangle, to the side and upwards or downwards.</summary>
    private static Vector2 DistanceFrom(in Rect rect, Vector2 point) =>
        Vector2.Max(Vector2.Zero, Vector2.Max(rect.Min - point, point - rect.Max));

    private static bool IsAhead(in ArrowTarget target, in ArrowTarget from, Vector2 direction)
    {
        float ahead = Vector2.Dot(target.Bounds.Centre - from.Bounds.Centre, direction);

        // Left and Right also lead to the buttons on a row.
        bool isOnRow = direction.X != 0 && !target.Bounds.Intersect(from.Bounds).IsEmpty;
        float edge = MathF.Abs(Vector2.Dot(from.Bounds.Size, direction)) / 2 - Tolerance;
        return ahead > 1 && (isOnRow || ahead >= edge);
    }
}
