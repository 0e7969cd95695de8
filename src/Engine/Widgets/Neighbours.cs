namespace Orvane.Engine;

/// <summary>Finds where an arrow key leads.</summary>
internal static class Neighbours
{
    /// <summary>Edges of neighbours may reach into each other a little.</summary>
    private const float Slack = 4;

    /// <summary>None at the end of a road, and while a list can scroll on that way.</summary>
    public static Spot? Towards(Vector2 direction, Spot from, List<Spot> controls)
    {
        if (UiReach.Front?.Owner.Parent is not { } window || !from.Source.Owner.IsInside(window))
            return Among(controls, direction, from);

        // Nobody leaves a window by going on upwards: to what it leaves free of the screen leads only the right of its uppermost button.
        var inside = controls.FindAll(to => to.Source.Owner.IsInside(window));
        return Among(inside, direction, from) ?? (direction.X > 0 && !inside.Exists(to => IsInSight(to) && IsAhead(Vector2.UnitY, to))
            ? Heirs.Nearest(from.ScreenBounds, to => !to.Source.Owner.IsInside(window) && IsAhead(direction, to))
            : null);

        bool IsAhead(Vector2 way, Spot to) => LiesAhead(way, from.ScreenBounds, to.ScreenBounds, float.MaxValue);
    }

    /// <summary>What an open tab or row has opened: below a row of tabs lies the page, or beside a column.</summary>
    public static Spot? OpenedBy(Spot open)
    {
        if (!UiReach.IsOpen(open))
            return null;
        var controls = UiReach.Controls(open);
        var page = open.Source.Owner.Get<Button>() is not { Style: "tab" } ? UiReach.Choice
            : Array.ConvertAll([-Vector2.UnitY, Vector2.UnitX], way => Towards(way, open, controls))
                .FirstOrDefault(to => to is { } next && !(AreTogether(open, next) && next.Source.Owner.Get<Button>() is { Style: "tab" }));
        if (page is not { } met || met == open)
            return null;

        // A page is read from its beginning, whatever stands straight below its tab.
        return AreTogether(open, met) || UiReach.IsOpen(met) || met == UiReach.Choice ? met
            : ReadingOrder.Of(controls.Where(to => AreTogether(met, to)))[0];
    }

    private static Spot? Among(List<Spot> controls, Vector2 direction, Spot from)
    {
        if (direction.X != 0 && from.Source.Owner.FindAbove<FocusTurn>().OrNone() is { IsRoad: true } road)
        {
            int place = controls.IndexOf(from) + (int)direction.X;
            return place >= 0 && place < controls.Count && controls[place].Source.Owner.IsInside(road.Owner) ? controls[place] : null;
        }

        var rows = UiPointers.ScrollViewOf(from.Source.Owner);
        var ahead = Ahead(mostAside: 2);

        // Below the last row there may still be a button in the corner.
        if (direction.Y != 0 && ahead.Count == 0)
            ahead = Ahead(mostAside: float.MaxValue);

        // What stands straight ahead goes first. Sideways, a row's last button has its neighbour in the panel beside, not in the next row.
        var straight = ahead.FindAll(to => Aside(direction, Leaving(to), Target(to)) <= Slack);

        // The next row of a list may be shorter, and is met before what stands below the list.
        if (direction.Y != 0 && rows.OrNone() is { Horizontal: false } && !straight.Exists(IsInRows))
            straight.InsertRange(0, Ahead(mostAside: float.MaxValue).Where(IsInRows).Take(1));

        if (direction.X != 0)
            ahead.RemoveAll(to => IsInRows(to) || (!IsBesideRows(to) || FocusTurn.Of(to) > 0) && !IsInPanelBeside(from, to));

        // The panel beside also goes before what stands straight ahead beyond it, or beyond their window.
        var (next, beside) = (Closest(from, straight, direction), Closest(from, ahead, direction));
        if (next?.Source.Owner is not { } far
            || direction.X != 0 && beside is { } near && !far.IsInside(PanelOf(near, from)) && (StandsBefore(next.Value, near, direction)
                || !StandsBefore(near, next.Value, direction) && !far.IsInside(Heirs.Common(from.Source.Owner, near.Source.Owner))))
            next = beside;
        return next is { } met ? ReadyBeside(OpenBeside(MostLevel(NotTheLast(FirstOnTheWayTo(NextInRing(met)))))) : null;

        // Of those that stand side by side, a larger one may begin a little before the one right below.
        Spot MostLevel(Spot met) => direction.Y == 0 ? met : straight
            .Where(to => to.Source.Owner.Parent == met.Source.Owner.Parent
                && !StandsBefore(met, to, direction) && !StandsBefore(to, met, direction))
            .OrderBy(to => MathF.Abs(to.ScreenBounds.Centre.X - from.ScreenBounds.Centre.X)).FirstOrDefault(met);

        // Of those that lie ahead side by side, the one that can be had goes before what only tells why not.
        Spot ReadyBeside(Spot met) => direction.Y == 0 || UiReach.IsReady(met) ? met : straight
            .Where(to => UiReach.IsReady(to) && MathF.Abs(to.ScreenBounds.Centre.Y - met.ScreenBounds.Centre.Y) < Slack)
            .FirstOrDefault(met);

        // Of those that stand round something, the next one is a little aside.
        Spot NextInRing(Spot far) => ahead
            .Where(to => to.Source.Owner.Parent == Heirs.Common(from.Source.Owner, far.Source.Owner) && IsMetBefore(far, to))
            .FirstOrDefault(far);

        // What stands in another corner is not, though it may lie a little less far ahead.
        bool IsMetBefore(Spot far, Spot near) => StandsBefore(far, near, direction)
            && Vector2.Distance(from.ScreenBounds.Centre, near.ScreenBounds.Centre)
                < Vector2.Distance(from.ScreenBounds.Centre, far.ScreenBounds.Centre);

        // Whoever comes to a group from outside meets the nearest of its row or column.
        Spot FirstOnTheWayTo(Spot far) => controls
            .Where(to => StandsBefore(far, to, direction) && Aside(direction, far.ScreenBounds, to.ScreenBounds) == 0 && IsInSight(to)
                && LiesAhead(direction, from.ScreenBounds, to.ScreenBounds, float.MaxValue)
                && !from.Source.Owner.IsInside(Heirs.Common(far.Source.Owner, to.Source.Owner)))
            .OrderBy(to => Vector2.Dot(to.ScreenBounds.Centre, direction)).FirstOrDefault(far);

        // Whoever comes to a row of tabs, or to a list, meets the open one, and on the way down into a list what he has come for. But lists
        // side by side are crossed like one, and what stands round a figure is met where it is nearest.
        Spot OpenBeside(Spot met)
        {
            if (AreTogether(from, met) || direction.X != 0 && rows.Exists() && UiPointers.ScrollViewOf(met.Source.Owner).Exists())
                return met;
            bool goesDown = direction.Y < 0;
            var begin = goesDown && UiReach.Default is { } amber && Heirs.AreRows(met.Source.Owner, amber.Source.Owner) ? amber : met;
            return controls
                .Where(to => AreTogether(met, to) && UiReach.IsOpen(to) && IsInSight(to)
                    && Vector2.Dot(to.ScreenBounds.Centre - from.ScreenBounds.Centre, direction) > 0
                    && to.Source.Owner.Get<Button>()!.Style is var style && style == met.Source.Owner.Get<Button>().OrNone()?.Style
                    && (style != "plain" || Heirs.AreRows(met.Source.Owner, to.Source.Owner)))
                .FirstOrDefault(begin);
        }

        // What comes last gives way to what lies before it, to the panel beside, and to what its row is there for; on the way down also to
        // what lies behind it.
        Spot NotTheLast(Spot met)
        {
            bool isSideways = direction.X != 0;
            var row = met.Source.Owner.Parent!;
            if (FocusTurn.Of(met) <= Math.Max(0, FocusTurn.Of(from)) || isSideways && from.Source.Owner.IsInside(row))
                return met;
            var instead = ahead
                .Where(to => isSideways ? IsInPanelBeside(from, to)
                    : direction.Y < 0 || IsMetBefore(met, to) && !IsInPanelBeside(from, to))
                .Concat(isSideways ? [] : Ahead(mostAside: float.MaxValue).Where(to => to.Source.Owner.Parent == row))
                .Where(to => FocusTurn.Of(to) < FocusTurn.Of(met)).ToList();
            return Closest(from, instead, direction) ?? met;
        }

        // What stands above a list, as its tabs, is at the side of no row.
        bool IsBesideRows(Spot to) =>
            rows.Exists() && (rows.Panel.OrNone() is not { } list || Aside(direction, list.ScreenView, to.ScreenBounds) <= Slack);

        bool IsInRows(Spot to) => rows.Exists() && to.Source.Owner.IsInside(rows.Owner);

        List<Spot> Ahead(float mostAside) =>
        [
            .. controls.Where(to => (IsInRows(to) || IsInSight(to)) && LiesAhead(direction, Leaving(to), Target(to), mostAside))
                .OrderBy(to => Distance(direction, Leaving(to), Target(to)))
                .ThenBy(to => Vector2.Distance(from.ScreenBounds.Centre, to.ScreenBounds.Centre)),
        ];

        Rect Leaving(Spot to) => direction.Y == 0 ? from.ScreenBounds : AllOver(from, to);

        Rect Target(Spot to) => AllOver(to, from);

        // A list is met and left over all of its width or height that is in sight, wherever the buttons of its rows stand.
        Rect AllOver(Spot one, Spot other)
        {
            var bounds = one.ScreenBounds;
            if (Heirs.AreRows(one.Source.Owner, other.Source.Owner)
                || UiPointers.ScrollViewOf(one.Source.Owner).OrNone()?.Panel is not { } list)
                return bounds;
            var (min, max) = (list.ScreenView.Min, list.ScreenView.Max);
            return direction.X == 0
                ? Rect.Between(min with { Y = bounds.Min.Y }, max with { Y = bounds.Max.Y })
                : Rect.Between(min with { X = bounds.Min.X }, max with { X = bounds.Max.X });
        }
    }

    private static bool AreTogether(Spot one, Spot other) =>
        one.Source.Owner.Parent == other.Source.Owner.Parent || Heirs.AreRows(one.Source.Owner, other.Source.Owner);

    private static bool IsInSight(Spot to) => to.Clip.Contains(to.ScreenBounds.Centre);

    /// <summary>Looks first among what stands closest together: in the row, the list, the window.</summary>
    private static Spot? Closest(Spot from, List<Spot> ahead, Vector2 direction)
    {
        for (var around = from.Source.Owner; around != null; around = around.Parent)
        {
            int nearest = ahead.FindIndex(to => to.Source.Owner.IsInside(around));
            if (nearest >= 0)
            {
                bool isInWay = StandsBefore(ahead[nearest], ahead[0], direction)
                    && (direction.Y == 0 || Aside(direction, from.ScreenBounds, ahead[0].ScreenBounds) <= Slack);
                return isInWay ? ahead[0] : ahead[nearest];
            }

            if (around.Get<ScrollView>().OrNone()?.CanGoOn(direction) == true)
                return null;
        }

        return null;
    }

    /// <summary>Whether nobody would look past the nearer one.</summary>
    private static bool StandsBefore(Spot far, Spot near, Vector2 direction)
    {
        var (way, reach) = (far.ScreenBounds.Centre - near.ScreenBounds.Centre, far.ScreenBounds.Size + near.ScreenBounds.Size);
        return Vector2.Dot(way, direction) > MathF.Abs(Vector2.Dot(reach, direction)) / 2 - Slack;
    }

    /// <summary>A panel is a neighbour even where none of its buttons stands at the height that the player comes from.</summary>
    private static bool IsInPanelBeside(Spot from, Spot to) =>
        PanelOf(to, from).Get<Widget>().OrNone()?.ScreenBounds is { } bounds && !bounds.Contains(from.ScreenBounds.Centre)
        && Aside(Vector2.UnitX, from.ScreenBounds, bounds) == 0;

    /// <summary>The most that it is in without the other.</summary>
    private static SceneObject PanelOf(Spot to, Spot other)
    {
        var panel = to.Source.Owner;
        while (panel.Parent is { } around && !other.Source.Owner.IsInside(around))
            panel = around;
        return panel;
    }

    private static bool LiesAhead(Vector2 direction, Rect from, Rect to, float mostAside)
    {
        float ahead = Vector2.Dot(to.Centre - from.Centre, direction);
        float aside = Aside(direction, from, to);

        // A row and the buttons in it lie over each other; others begin beyond the middle of the way, and those aside where it ends.
        float reach = MathF.Abs(Vector2.Dot(from.Size + (aside > 0 ? to.Size : default), direction)) / 2;
        return ahead > 1 && aside < ahead * mostAside && (!from.Intersect(to).IsEmpty || ahead > reach - Slack);
    }

    /// <summary>From rim to rim. Of those that begin as near, the one goes first that lies most level.</summary>
    private static float Distance(Vector2 direction, Rect from, Rect to)
    {
        var way = to.Centre - from.Centre;
        float ahead = Vector2.Dot(way, direction);
        return ahead - MathF.Abs(Vector2.Dot(to.Size, direction)) / 2 + 3 * Aside(direction, from, to)
            + 0.1f * (way - ahead * direction).Length();
    }

    private static float Aside(Vector2 direction, Rect from, Rect to)
    {
        var gap = Vector2.Max(from.Min - to.Max, to.Min - from.Max);
        return MathF.Max(0, direction.X == 0 ? gap.X : gap.Y);
    }
}
