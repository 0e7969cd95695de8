namespace Orvane.Engine;

/// <summary>Finds what takes the focus frame over from a control that has gone.</summary>
internal static class Heirs
{
    /// <summary>Beyond any screen.</summary>
    private const float Far = 1e5f;

    public static bool IsShown(SceneObject target) => target.Exists() && target.ActiveInTree && !target.IsDoomed;

    /// <summary>The least that both are in.</summary>
    public static SceneObject Common(SceneObject one, SceneObject other)
    {
        while (one.Parent != null && !other.IsInside(one))
            one = one.Parent;
        return one;
    }

    public static bool AreRows(SceneObject one, SceneObject other) =>
        UiPointers.ScrollViewOf(one).OrNone() is { } list && other.IsInside(list.Owner);

    /// <summary>A control's neighbour in what is left around it, unless what has led there is in there too.</summary>
    public static Spot? HeirOf(FramedControl gone)
    {
        for (var around = gone.Target.Parent; around != null && !around.Get<UiRoot>().Exists(); around = around.Parent)
        {
            if (gone.Origin?.Target.IsInside(around) == true)
                return null;
            if (IsShown(around) && Nearest(gone.Place, to => to.Source.Owner.IsInside(around), gone.StruckAt) is { } heir)
                return heir;
        }

        return null;
    }

    /// <summary>The last of those before it that is there, or has left a neighbour where no new view says where to begin.</summary>
    public static FramedControl? Remaining(FramedControl? origin, float struckAt)
    {
        if (BeginsAnew(struckAt))
            return null;
        while (origin is { IsThere: false } && (UiReach.Marked != null || HeirOf(origin) == null))
            origin = origin.Origin;
        return origin;
    }

    /// <summary>What a player comes for has only come since he pressed that.</summary>
    public static bool BeginsAnew(float struckAt) =>
        UiReach.Choice is { } begin && UiReach.SinceOf(begin.Source.Owner) >= struckAt;

    /// <param name="since">What has come since then goes before all that was there.</param>
    public static Spot? Nearest(Rect place, Predicate<Spot> isMeant, float since = float.MinValue)
    {
        Spot? nearest = null;
        float least = float.MaxValue;
        foreach (ref readonly var spot in Ui.Current.Canvas.Spots)
        {
            float distance = Vector2.Distance(spot.ScreenBounds.Centre, place.Centre);
            distance += UiReach.SinceOf(spot.Source.Owner) < since ? Far : 0;
            if (distance < least && isMeant(spot) && UiReach.CanFocus(spot))
                (nearest, least) = (spot, distance);
        }

        return nearest;
    }
}
