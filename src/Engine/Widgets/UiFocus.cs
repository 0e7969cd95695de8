namespace Orvane.Engine;

/// <summary>
/// Knows which control wears the focus frame. The frame goes to the default choice of whatever opens over it, returns when that
/// closes, and passes to a neighbour when its own control goes.
/// </summary>
internal sealed class UiFocus
{
    private const float ChoiceSeconds = 1;

    /// <summary>Longer, since most windows load first what they show.</summary>
    private const float WindowSeconds = 3;

    /// <summary>After which it is clear that no hero is going to take the arrow keys.</summary>
    private const float StillSeconds = 0.25f;

    /// <summary>The control with the frame is the last; before it stand those that something has come to cover.</summary>
    private readonly List<Stop> trail = [];
    private bool inUse;
    private Stop? lost;
    private float choiceDue = float.MinValue;
    private float orderedAt = float.MinValue;

    /// <summary>How the frame came to its control.</summary>
    private enum Way
    {
        Chosen,

        /// <summary>The player has framed it in haste: the game still steered, and he had ordered a window.</summary>
        ChosenEarly,

        /// <summary>A button has gone from among what stays, as a claim that is paid.</summary>
        Strayed,

        /// <summary>By itself, while nothing steered.</summary>
        Found,

        /// <summary>One view has given way to another.</summary>
        Passed,
    }

    public UiFocus() => Scenes.Emptied += () => lost = null;

    /// <summary>Whether it has come to its control from something else that went.</summary>
    public bool HasStrayed => trail is [.., { Way: Way.Strayed }];

    /// <summary>The control that wears the frame; none while it is covered or gone.</summary>
    public Spot? Spot => trail.Count > 0 ? SpotOf(trail[^1].Target) : null;

    private static Ui Ui => Ui.Current;

    /// <summary>The default choice that has gone from what is in front; in a window that has come since, the player begins anew.</summary>
    private Stop? Lost => lost is { IsOutdated: false } ? lost : null;

    private bool IsWindowDue => Time.Watched - orderedAt < WindowSeconds;

    /// <summary>Where a player begins with a view that has just come up.</summary>
    private static Spot? Start => UiReach.Default ?? UiReach.Start ?? UiReach.TopOfList;

    /// <summary>Takes the frame away; for good, until the player asks for it again, or only from what is shown now.</summary>
    public void Hide(bool forGood)
    {
        trail.Clear();
        lost = null;
        if (forGood)
            (inUse, orderedAt) = (false, float.MinValue);
    }

    public void MoveTo(SceneObject target, Rect place) =>
        MoveTo(target, place, Input.AxesWereRead && IsWindowDue ? Way.ChosenEarly : Way.Chosen);

    private void MoveTo(SceneObject target, Rect place, Way way)
    {
        if (trail.Count > 0 && (SpotOf(trail[^1].Target) != null || !trail[^1].Target.Exists()))
        {
            var left = trail[^1].Target;
            trail.RemoveAt(trail.Count - 1);

            // Back among the things that it came from, it has nowhere to return to.
            if (trail.Count > 0 && !left.IsInside(Common(target, trail[^1].Target)))
                trail.RemoveAt(trail.Count - 1);
        }

        trail.Add(new Stop(target, place) { Way = way });
        (inUse, choiceDue, lost) = (true, float.MinValue, null);
    }

    /// <summary>
    /// Notes that the control with the frame is being pressed. If that opens something beside it, the frame goes to its default choice;
    /// not from a tab, and not if such a choice was on the screen before: there a player may be picking one thing after the other.
    /// </summary>
    public void ExpectChoice()
    {
        trail[^1].IsPressed = true;
        bool picks = UiReach.HasDefault || trail[^1].Target.Get<Button>() is { Style: "tab" };
        choiceDue = picks ? float.MinValue : Time.Watched + ChoiceSeconds;
        ExpectWindow();
    }

    /// <summary>Notes that a key may open a window, in which the frame is wanted even if there is no default choice.</summary>
    public void ExpectWindow() => orderedAt = Time.Watched;

    /// <summary>Lets go of what is scrolled out of sight, so that the frame passes to what has come into it.</summary>
    public void LeaveTo(ScrollView view)
    {
        if (trail.Count > 0 && trail[^1].Target.IsInside(view.Owner))
            trail[^1].Scrolls = true;
    }

    /// <summary>Where the player goes on after a default choice that had no successor.</summary>
    public Spot? NextToLost() =>
        Lost is { } gone ? HeirOf(gone, null).Heir : null;

    /// <summary>Follows what has happened on the screen.</summary>
    public void Settle()
    {
        HeedWindow();
        if (inUse && !Ui.IsTyping && !FollowTrail())
            Begin();
    }

    private void HeedWindow()
    {
        if (UiReach.Front is { Since: var since } && since >= orderedAt && since < orderedAt + WindowSeconds)
        {
            // He meant the frame for the window, and has no use for it when that closes.
            if (trail is [{ Way: Way.ChosenEarly, IsPressed: false, Since: var framed }] && framed <= since)
                trail.Clear();
            inUse |= Time.Watched - since >= StillSeconds;
        }
    }

    /// <summary>Leaves the frame, or passes it on to what has come over its control or in its place. False if there is none.</summary>
    private bool FollowTrail()
    {
        for (int i = trail.Count - 2; i >= 0; i--)
        {
            if (trail[i].HasClosed)
                trail.RemoveAt(i);
        }

        for (int i = trail.Count - 1; i >= 0; i--)
        {
            // What was confirmed must not be undone by the same key.
            var stop = trail[i];
            bool isThere = !stop.IsStale && IsShown(stop.Target);
            if (isThere && SpotOf(stop.Target) is { } spot)
            {
                trail.RemoveRange(i + 1, trail.Count - i - 1);
                KeepInSight(stop, spot);
                GoOnFrom(stop);
                return true;
            }

            // Under a cover it waits, and so it does where something is left beside it that is only switched off.
            var (heir, waits) = isThere ? (null, true) : HeirOf(stop, i > 0 ? trail[i - 1].Target : null);
            if (waits)
                return false;
            if (heir is { } next && !stop.WasAbove && (!stop.IsConfirmed || UiReach.Marked == null && StandsInstead(next, stop)))
            {
                PassOn(i, next);
                return true;
            }

            // Where one step after the other is confirmed, the frame first waits for the next default choice. It does so too where a window
            // has closed over what had no frame: nothing there is a neighbour of the window's buttons.
            if (heir != null && stop.IsPressed)
                (lost, choiceDue) = (stop, Time.Watched + ChoiceSeconds);

            // A window that another has put away comes back with its frame.
            if (heir != null || !stop.Target.Exists())
                trail.RemoveAt(i);
        }

        return false;
    }

    /// <summary>Its control is there and can be pressed, but something may have come up that the player wants first.</summary>
    private void GoOnFrom(Stop stop)
    {
        if (Input.AxesWereRead && stop.Way == Way.Found)
            Hide(forGood: false);
        else if (Time.Watched < choiceDue && UiReach.Default is { } opened && opened.Source.Owner != stop.Target)
            trail.Add(new Stop(opened.Source.Owner, opened.ScreenBounds));
        else if (stop.IsMakeshift && Start is { } arrived && arrived.Source.Owner != stop.Target)
            MoveTo(arrived.Source.Owner, arrived.ScreenBounds, stop.Way);
    }

    /// <summary>Its control has gone: the next row gets the frame, or else what a player begins with in the view that is there.</summary>
    private void PassOn(int place, Spot heir)
    {
        var stop = trail[place];

        // Outside a list, it was no row that went, but one view that gave way to another, and may come back.
        bool isRow = IsRowBeside(stop, heir);
        var way = isRow ? Way.Chosen
            : stop.IsConfirmed || (!stop.IsStale && IsShown(stop.Target.Parent!)) ? Way.Strayed
            : Way.Passed;
        int kept = isRow || !stop.Target.Exists() ? place : place + 1;
        trail.RemoveRange(kept, trail.Count - kept);
        MoveTo(heir.Source.Owner, heir.ScreenBounds, way);
    }

    /// <summary>Puts the frame where a player would begin, if it is time for one.</summary>
    private void Begin()
    {
        // While the game steers, Enter and Space are left to it until the player asks for the frame.
        if (Input.AxesWereRead)
            return;

        // What has come back in this very frame takes its frame back, before anything else can.
        Ui.Canvas.Rebuild();
        if (FollowTrail())
            return;
        bool waits = Lost != null && Time.Watched <= choiceDue;
        if ((UiReach.Default ?? (waits ? null : UiReach.Start)) is { } choice)
            MoveTo(choice.Source.Owner, choice.ScreenBounds, Way.Found);
        else if (Lost == null && IsWindowDue && UiReach.TakerOf(Key.Enter) == null
            && (UiReach.TopOfList ?? UiReach.FirstToRead) is { } first)
        {
            MoveTo(first.Source.Owner, first.ScreenBounds, Way.Found);
            orderedAt = float.MinValue;
        }
    }

    private void KeepInSight(Stop stop, in Spot spot)
    {
        if (spot.Clip.Contains(spot.ScreenBounds.Centre))
            stop.Place = spot.ScreenBounds;
        else if (UiPointers.ScrollViewOf(stop.Target).OrNone() is not { } view)
            return;
        else if (!stop.Scrolls && view.PageLength <= 0)
            view.Reveal(spot.ScreenBounds);
        else if (NearestIn(view.Owner, stop.Place, inSight: true) is { } seen)
            trail[^1] = new Stop(seen.Source.Owner, seen.ScreenBounds) { Scrolls = true };
    }

    /// <summary>What a button has turned into. In a list, the next row has only moved up.</summary>
    private static bool StandsInstead(Spot heir, Stop gone) =>
        heir.ScreenBounds.Contains(gone.Place.Centre) && heir.Source.Owner != gone.Target && !IsRowBeside(gone, heir);

    private static bool IsRowBeside(Stop gone, Spot heir) =>
        UiPointers.ScrollViewOf(heir.Source.Owner).OrNone() is { } view && gone.Target.IsInside(view.Owner);

    private static bool IsShown(SceneObject target) => target.Exists() && target.ActiveInTree && !target.IsDoomed;

    /// <summary>A control's neighbour in what is left around it, unless what opened its window is in there too.</summary>
    private static (Spot? Heir, bool Waits) HeirOf(Stop gone, SceneObject? opener)
    {
        // What has come in its place in this very frame is nearer still, and what has come over it covers it already.
        Ui.Canvas.Rebuild();
        for (var around = gone.Target.Parent; around != null && !around.Get<UiRoot>().Exists(); around = around.Parent)
        {
            if (opener.OrNone()?.IsInside(around) == true)
                return default;
            if (!IsShown(around))
                continue;
            if (NearestIn(around, gone.Place, inSight: false) is { } heir)
                return (heir, false);
            foreach (ref readonly var spot in Ui.Canvas.Spots)
            {
                if (spot.TakesTouches && UiReach.IsControl(spot.Source.Owner) && spot.Source.Owner.IsInside(around))
                    return (null, true);
            }
        }

        return default;
    }

    private static Spot? NearestIn(SceneObject holder, Rect place, bool inSight)
    {
        Spot? nearest = null;
        float least = float.MaxValue;
        foreach (ref readonly var spot in Ui.Canvas.Spots)
        {
            float distance = Vector2.DistanceSquared(spot.ScreenBounds.Centre, place.Centre);
            if (distance < least && spot.Source.Owner.IsInside(holder) && UiReach.CanFocus(spot)
                && (!inSight || spot.Clip.Contains(spot.ScreenBounds.Centre)))
                (nearest, least) = (spot, distance);
        }

        return nearest;
    }

    /// <summary>A control that has been switched off keeps the frame, so that the next key goes on from there.</summary>
    private static Spot? SpotOf(SceneObject target)
    {
        foreach (ref readonly var spot in target.Exists() ? Ui.Canvas.Spots : default)
        {
            if (spot.Source is TouchArea && spot.Source.Owner == target)
                return IsShown(target) && UiReach.IsControl(target) && !UiReach.IsCovered(spot) ? spot : null;
        }

        return null;
    }

    private static SceneObject Common(SceneObject one, SceneObject other)
    {
        while (one.Parent != null && !other.IsInside(one))
            one = one.Parent;
        return one;
    }

    private sealed class Stop(SceneObject target, Rect place)
    {
        private readonly Arrival? window = UiReach.Front;
        private readonly bool isInWindow = UiReach.Front.Exists();
        private readonly bool wasChoice = IsChoice(target);

        public SceneObject Target => target;

        /// <summary>Where it was last seen.</summary>
        public Rect Place { get; set; } = place;

        public bool IsDefault { get; } = AnswersEnter(target);

        /// <summary>It was the default choice, and is another button now; or its choice was due, and has been made.</summary>
        public bool IsStale => wasChoice && target.Exists() && !IsChoice(target);

        public bool Scrolls { get; set; }

        public bool IsPressed { get; set; }

        /// <summary>The player has said yes by it, and may strike on.</summary>
        public bool IsConfirmed => IsDefault && IsPressed;

        public Way Way { get; init; }

        /// <summary>When the frame came.</summary>
        public float Since { get; } = Time.Watched;

        /// <summary>A window has come up since.</summary>
        public bool IsOutdated => UiReach.Front is { Since: var since } && since > Since;

        /// <summary>Its window will not come back.</summary>
        public bool HasClosed => isInWindow && !window.Exists();

        /// <summary>Its window has gone, and the player is back at what lay beneath.</summary>
        public bool WasAbove => UiReach.Front != window && !IsOutdated;

        /// <summary>The page may still be loading what the player begins with.</summary>
        public bool IsMakeshift => Way >= Way.Found && Time.Watched - Since < WindowSeconds;

        private static bool IsChoice(SceneObject target) => AnswersEnter(target) || UiReach.IsMarked(target);

        private static bool AnswersEnter(SceneObject target) => target.Get<Button>().OrNone()?.Shortcut == Key.Enter;
    }
}
