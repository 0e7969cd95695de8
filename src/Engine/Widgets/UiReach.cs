namespace Orvane.Engine;

/// <summary>What a player can get at right now.</summary>
internal static class UiReach
{
    private static Ui Ui => Ui.Current;

    /// <summary>Whether a player would expect something to happen on clicking it.</summary>
    public static bool IsControl(SceneObject target) =>
        target.Get<Button>().OrNone()?.Style != null && target.Get<IPointerHint>() is not { OffersClick: false }
        || target.Get<Slider>().Exists() || target.Get<TextField>().Exists() || target.Get<Wheel>().Exists();

    public static bool IsMarked(SceneObject target) => target.FindAbove<FocusTurn>() is { IsStart: true };

    /// <summary>Since when it takes touches.</summary>
    public static float SinceOf(SceneObject? target) => target.OrNone()?.Get<TouchArea>().OrNone()?.Since ?? float.MinValue;

    /// <summary>Whether a touch could get to it, if need be after scrolling.</summary>
    public static bool IsReachable(in Spot spot) => spot.TakesTouches && !IsCovered(spot);

    /// <summary>For the keys, a popup covers all that is below it, however small its veil is.</summary>
    /// <param name="show">Covers nothing, though input may be off for its sake.</param>
    public static bool IsCovered(in Spot spot, SceneObject? show = null)
    {
        var owner = spot.Source.Owner;
        if (show == null && !Ui.Reaches(owner))
            return true;
        var centre = spot.ScreenBounds.Centre;
        if (!spot.Clip.Contains(centre))
        {
            return UiPointers.ScrollViewOf(owner).OrNone() is not { } view
                || Ui.Canvas.AreaAt(spot.Clip.Centre).OrNone()?.Owner.IsInside(view.Owner) != true;
        }

        var spots = Ui.Canvas.Spots;
        for (int i = spots.Length - 1; i >= 0 && spots[i] != spot; i--)
        {
            if (spots[i].TakesTouches && spots[i].Source.Owner != show
                && (spots[i].Contains(centre) || spots[i].Source.Owner.Get<Arrival>().Exists()))
                return !spots[i].Source.Owner.IsInside(owner);
        }

        return false;
    }

    /// <summary>Also a button that is switched off, if it says why. What moves with the world is left to the mouse.</summary>
    public static bool CanFocus(in Spot spot, SceneObject? show = null)
    {
        var owner = spot.Source.Owner;
        return spot.Source is TouchArea && IsControl(owner) && !owner.IsDoomed && !IsCovered(spot, show)
            && owner.FindAbove<UiRoot>() is not { Pinned: true }
            && (spot.TakesTouches || owner.ActiveInTree && owner.FindAbove<Tooltip>() is { Text.Length: > 0 });
    }

    /// <summary>All that the frame can go to, and what has it.</summary>
    /// <param name="show">What can only be hurried, if the frame is below that.</param>
    public static List<Spot> Controls(Spot? framed, SceneObject? show = null) => Ui.Canvas.Spots.ToArray()
        .Where(spot => spot == framed || CanFocus(spot, show) && (framed != null || !IsElsewhere(spot.Source.Owner)))
        .DistinctBy(static spot => spot.Source.Owner).ToList();

    /// <summary>The popup in front.</summary>
    public static Arrival? Front
    {
        get
        {
            var spots = Ui.Canvas.Spots;
            for (int i = spots.Length - 1; i >= 0; i--)
            {
                if (spots[i].TakesTouches && spots[i].Source.Owner.Get<Arrival>() is { IsShown: true } popup)
                    return popup;
            }

            return null;
        }
    }

    /// <summary>The popup that was in front, if it has gone since. One without buttons has only made the player wait.</summary>
    public static Arrival? LostPopup
    {
        get
        {
            bool hadButtons = false;
            var spots = Ui.Canvas.Spots;
            for (int i = spots.Length - 1; i >= 0; i--)
            {
                var owner = spots[i].Source.Owner;
                hadButtons |= owner.Get<Button>() is not null;
                if (owner.Get<Arrival>() is { } popup)
                    return hadButtons && (!popup.IsShown || owner.IsDoomed) ? popup : null;
            }

            return null;
        }
    }

    /// <summary>Whether there is a button for Enter, be it switched off, or one that the layout marks.</summary>
    public static bool HasChoice
    {
        get
        {
            foreach (ref readonly var spot in Ui.Canvas.Spots)
            {
                if (spot.Source.Owner.Get<Button>() is { Shortcut: Key.Enter } && AsideOf(spot.Source.Owner) == null && !IsCovered(spot))
                    return true;
            }

            return Marked != null;
        }
    }

    /// <summary>What lies in front, if Enter only hurries or dismisses it.</summary>
    public static SceneObject? Show => TakerOf(Key.Enter)?.Spot.Source.Owner is { } show && !IsControl(show) ? show : null;

    /// <summary>What Enter takes while nothing wears the frame; but if that is an offer, what costs nothing beside it.</summary>
    public static Spot? Default =>
        TakerOf(Key.Enter) is { IsBinding: false, Spot: var spot } && IsControl(spot.Source.Owner) ? FreeBeside(spot) ?? spot : null;

    private static Spot? FreeBeside(in Spot offer)
    {
        // A button that bears the sign of Enter has to keep what that says.
        var owner = offer.Source.Owner;
        if (owner.Get<Proposal>().OrNone() is not { IsRepeat: false } || owner.Get<Button>()!.Keycap.Exists())
            return null;
        Spot? nearest = null;
        foreach (ref readonly var spot in Ui.Canvas.Spots)
        {
            if (spot.Source.Owner.Parent == owner.Parent && spot.TakesTouches && CanFocus(spot)
                && !spot.Source.Owner.FindAbove<Proposal>().Exists()
                && (nearest is not { } best || DistanceTo(offer, spot) < DistanceTo(offer, best)))
                nearest = spot;
        }

        return nearest;
    }

    private static float DistanceTo(in Spot one, in Spot other) => Vector2.Distance(one.ScreenBounds.Centre, other.ScreenBounds.Centre);

    /// <summary>
    /// What the player comes for: a choice that is yet to be made, or else the amber button or what the layout marks, whichever can be had.
    /// </summary>
    public static Spot? Choice
    {
        get
        {
            var (amber, marked) = (Default, Marked);
            return First(static owner => owner.FindAbove<FocusTurn>() is { IsDue: true })
                ?? (IsReady(amber) || !IsReady(marked) ? amber ?? marked : marked);
        }
    }

    /// <summary>Where the frame begins.</summary>
    public static Spot? Start => Choice ?? First(static owner => owner.Get<Button>() is { Style: "tab", Chosen: true });

    public static Spot? Marked => First(IsMarked);

    /// <summary>What goes before the rest of its window, though Enter does not take it without a frame.</summary>
    public static Spot? Foremost => First(static owner => owner.FindAbove<FocusTurn>() is { Turn: < 0 });

    /// <summary>The open or chosen row of a list, or else the uppermost.</summary>
    public static Spot? TopOfList => First(static owner => IsRow(owner) && IsOpen(owner)) ?? First(IsRow);

    /// <summary>Pressing it once more does nothing.</summary>
    public static bool IsOpen(Spot spot) => IsOpen(spot.Source.Owner);

    public static bool IsOpen(SceneObject target) =>
        target.Get<Button>().OrNone() is { Chosen: true, Style: "tab" or "row" or "plain" }
        && target.Get<Toggle>().OrNone() is not { Group: "" };

    /// <summary>In sight if possible, so that no page turns away from the player; and never what may be regretted.</summary>
    public static Spot? FirstToRead
    {
        get
        {
            var controls = ReadingOrder.Of(Ui.Canvas.Spots.ToArray().Where(static spot => CanFocus(spot) && !IsElsewhere(spot.Source.Owner))
                .DistinctBy(static spot => spot.Source.Owner));
            controls.RemoveAll(MayBeRegretted);
            int seen = controls.FindIndex(static spot => spot.Clip.Contains(spot.ScreenBounds.Centre));
            return controls.Count > 0 ? controls[Math.Max(0, seen)] : null;
        }
    }

    public static bool IsInSight(FocusTurn aside) => First(owner => AsideOf(owner) == aside) != null;

    /// <summary>
    /// As they are read; but what may be regretted comes last, what can be had goes before what only tells why not, and what is in sight
    /// before the rest.
    /// </summary>
    private static Spot? First(Predicate<SceneObject> isMeant)
    {
        Spot? first = null;
        foreach (ref readonly var spot in Ui.Canvas.Spots)
        {
            if (isMeant(spot.Source.Owner) && CanFocus(spot) && !IsElsewhere(spot.Source.Owner)
                && (first is not { } best || RankOf(spot) > RankOf(best) || RankOf(spot) == RankOf(best) && IsReadBefore(spot, best)))
                first = spot;
        }

        return first;
    }

    private static int RankOf(in Spot spot) => (MayBeRegretted(spot) ? 0 : 4)
        + (IsReady(spot) ? 2 : 0) + (spot.Clip.Contains(spot.ScreenBounds.Centre) ? 1 : 0);

    private static bool MayBeRegretted(Spot spot) => spot.Source.Owner.Get<Button>() is { Style: "danger" };

    private static bool IsReadBefore(in Spot one, in Spot other)
    {
        var way = one.ScreenBounds.Centre - other.ScreenBounds.Centre;
        return way.Y > 1 || way.Y > -1 && way.X < 0;
    }

    public static bool IsReady(Spot? spot) =>
        spot is { TakesTouches: true } ready && ready.Source.Owner.Get<Button>().OrNone() is not { Style: "barred" };

    private static bool IsRow(SceneObject owner) =>
        UiPointers.ScrollViewOf(owner).Exists() && owner.FindAbove<FocusTurn>() is not { Turn: > 0 };

    /// <summary>The frontmost button or binding that answers to a key, where the player is busy if there is one.</summary>
    public static (Spot Spot, bool IsBinding)? TakerOf(Key key) => TakerBeside(key) ?? TakerOf(key, null);

    /// <summary>The same beside the menu. Back is also for what the focus frame has opened there.</summary>
    public static (Spot Spot, bool IsBinding)? TakerBeside(Key key)
    {
        var aside = Ui.Keyboard.Aside.OrNone() ?? (key == Key.Escape ? AsideOf(Ui.Keyboard.Focus?.Source.Owner) : null);
        return aside == null ? null : TakerOf(key, aside);
    }

    /// <summary>It stands beside what the player is busy with.</summary>
    public static bool IsElsewhere(SceneObject target) => AsideOf(target) is { } aside && aside != Ui.Keyboard.Aside.OrNone();

    public static FocusTurn? AsideOf(SceneObject? target) =>
        target.OrNone()?.FindAbove<FocusTurn>().OrNone() is { IsAside: true } aside ? aside : null;

    private static (Spot Spot, bool IsBinding)? TakerOf(Key key, FocusTurn? aside)
    {
        var spots = Ui.Canvas.Spots;
        for (int i = spots.Length - 1; i >= 0; i--)
        {
            var owner = spots[i].Source.Owner;
            bool isButton = owner.Get<Button>().OrNone() is { IsShown: true } button && button.Shortcut == key;
            if ((isButton || owner.Get<KeyBinding>().OrNone() is { IsShown: true } binding && binding.Key == key)
                && AsideOf(owner) == aside && IsReachable(spots[i]))
                return (isButton ? TopOfRows(spots[i], key) : spots[i], !isButton);
        }

        return null;
    }

    /// <summary>Where each row of a list has such a button, the uppermost in sight is meant.</summary>
    private static Spot TopOfRows(Spot found, Key key)
    {
        if (UiPointers.ScrollViewOf(found.Source.Owner).OrNone() is not { } list)
            return found;
        foreach (ref readonly var spot in Ui.Canvas.Spots)
        {
            if (IsReadBefore(spot, found) && spot.Clip.Contains(spot.ScreenBounds.Centre)
                && spot.Source.Owner.IsInside(list.Owner) && IsReachable(spot)
                && spot.Source.Owner.Get<Button>().OrNone() is { IsShown: true } button && button.Shortcut == key)
                found = spot;
        }

        return found;
    }
}
