using static Orvane.Engine.FramedControl;
using static Orvane.Engine.Heirs;

namespace Orvane.Engine;

/// <summary>
/// Knows which control wears the focus frame. Each window remembers its own until it closes, and so does the screen below them all.
/// </summary>
internal sealed class UiFocus
{
    private const float ChoiceSeconds = 1;

    /// <summary>Longer, since most windows load first what they show.</summary>
    public const float WindowSeconds = 3;

    /// <summary>Whoever presses Tab at once means to begin there, and a press that was not in vain has opened something.</summary>
    private const float StillSeconds = 0.25f;

    /// <summary>Until a hero who can walk again has asked for the arrow keys.</summary>
    private const int FramesToSteer = 2;

    /// <summary>Stands for the screen below all windows.</summary>
    private readonly Arrival ground = new();

    /// <summary>Where it was as the player left each scene. The control itself would keep that in memory.</summary>
    private readonly Dictionary<string, (Rect Place, string Name, Rect WayIn)?> left = [];
    private Arrival window;
    private bool wasLed;
    private bool wasAsked;
    private bool inUse;
    private bool goesBack;
    private long coveredAt;
    private float orderedAt = float.MinValue;

    public UiFocus()
    {
        window = ground;
        Scenes.Emptied += () => (left[Scenes.Current], ground.Framed) = (Last, null);
    }

    /// <summary>Whether it has come to its control from something else that went, at which the player may still be striking.</summary>
    public bool HasStrayed => Framed is { Came: Way.Strayed, IsPressed: false };

    /// <summary>Whether an arrow has led it to its control, or to what has opened the window.</summary>
    public bool IsLed => wasAsked || Framed is { Step.Way: not { X: 0, Y: 0 } };

    /// <summary>The control that wears the frame; none while it is covered or gone.</summary>
    public Spot? Spot => inUse && Framed is { IsThere: true } framed ? SpotOf(framed.Target) : null;

    /// <summary>Where it is seen: at the line that is being typed, also below what can only be hurried, and will give it back.</summary>
    public Spot? Seen => !inUse ? null
        : Ui.Typing.OrNone() is { } line ? SpotOf(line.Owner)
        : Spot ?? (Framed is { IsThere: true } framed && UiReach.Show != null ? Ui.Canvas.SpotOf(framed.Target) : null);

    /// <summary>Whether the player goes by it.</summary>
    public bool IsInUse => inUse && !Ui.IsTyping && !Input.AxesWereRead;

    /// <summary>Whether the player went by it as the window in front came, and did not steer a hero.</summary>
    public bool GoesOn => IsInUse && wasLed;

    private static Ui Ui => Ui.Current;

    private (Rect Place, string Name, Rect WayIn)? Last => ground.Framed is { } last ? (last.Place, last.Name, last.First.Place) : null;

    private FramedControl? Framed
    {
        get => window.Framed;
        set => window.Framed = value;
    }

    /// <summary>Takes the frame away; for good, until the player asks for it again, or only from what is shown now.</summary>
    /// <param name="goesOn">He will ask for it where it was.</param>
    public void Hide(bool forGood, bool goesOn = false)
    {
        (left[Scenes.Current], Framed) = (goesOn ? Last ?? left.GetValueOrDefault(Scenes.Current) : null, null);
        if (forGood)
            (inUse, goesBack, orderedAt) = (false, false, float.MinValue);
    }

    /// <param name="step">The arrow that leads there.</param>
    public void MoveTo(SceneObject target, Rect place, Vector2 step = default)
    {
        var before = Framed;
        MoveTo(target, place, Input.AxesWereRead ? Way.LedInHaste : Way.Led);
        Framed!.Step = before?.Target == target ? before.Step : (step, before?.Target);
    }

    private void MoveTo(SceneObject target, Rect place, Way way)
    {
        var (from, origin) = (Framed, Framed?.Origin);

        // Back among the things that it came from, it has nowhere to return to. But it returns to what is only covered or put away, and to
        // what has opened the view that it is led to.
        if (origin is { IsThere: true } && !from!.Target.IsInside(Common(target, origin.Target)))
            origin = origin.Origin;
        else if (Spot == null && from?.Target.Exists() == true)
            origin = from;
        else if (window.Pressed is { } pressed && pressed.Target.Exists() && !AreRows(pressed.Target, target)
            && UiReach.SinceOf(target) >= pressed.StruckAt)
            origin = pressed;
        (Framed, inUse) = (new(target, place, way, origin), true);
        if (way == Way.Strayed)
            Ui.Intent.NoteChange();
    }

    /// <summary>
    /// Notes that the control with the frame is being pressed. If that opens something beside it, the frame goes to what the player wants
    /// there; not from a tab, and not if there was such a choice before: there he may be picking one thing after the other.
    /// </summary>
    public void ExpectChoice()
    {
        bool picks = UiReach.HasChoice || Framed!.Target.Get<Button>() is { Style: "tab" };
        (Framed!.IsPressed, Framed.ChoiceDue) = (true, picks ? 0 : Time.Watched + ChoiceSeconds);
        Framed.LeadsOnAt = Framed.Came == Way.Led && UiReach.IsOpen(Framed.Target) ? Time.Watched + StillSeconds : float.MaxValue;
        window.Pressed = Framed;
        ExpectWindow();
    }

    /// <summary>Notes that a key has been pressed that may press something. What comes now has not been opened by the one before.</summary>
    /// <param name="isWayBack">It leaves what is in front.</param>
    public void NoteStroke(bool isWayBack)
    {
        goesBack = isWayBack;
        if (Framed is { } framed)
            (framed.StruckAt, framed.WentBack) = (Time.Watched, isWayBack);
        window.Pressed = null;
    }

    /// <summary>Notes that a key has set what wears the frame. The player goes on from there, whatever can be had now.</summary>
    public void NoteSetting() => Framed!.IsPressed = true;

    /// <summary>Notes that a key may open a window, in which the frame is wanted even if there is no default choice.</summary>
    public void ExpectWindow() => orderedAt = Time.Watched;

    /// <summary>Where the player was before his last step, if this one takes that back. It may have moved since.</summary>
    public Spot? Before(Vector2 step)
    {
        if (Framed is not { Step: (var last, { } before) } framed || last != -step
            || SpotOf(before) is not { } spot || !UiReach.CanFocus(spot))
            return null;
        var middle = spot.ScreenBounds.Centre;
        return spot.Clip.Contains(middle) && Vector2.Dot(middle - framed.Place.Centre, step) > 0 ? spot : null;
    }

    /// <summary>Where the player has gone from, if his hero is back there and has not walked since.</summary>
    public Rect? Left => Input.AxesWereRead ? left.GetValueOrDefault(Scenes.Current)?.WayIn : null;

    public Spot? NextToLeft() => Left is { } place ? Nearest(place, static _ => true) : null;

    /// <summary>Where the player goes on after a default choice that had no successor.</summary>
    public Spot? NextToLost() => Framed is { } gone ? HeirOf(gone) : null;

    /// <summary>Follows what has happened on the screen.</summary>
    public void Settle()
    {
        // While input is off, a window that is hidden may only have made way.
        bool mayReturn = window.Owner.OrNone() is { IsDoomed: false } hidden && (hidden.ActiveInTree || !Ui.TakesInput);
        var front = UiReach.Front ?? (mayReturn ? null : ground);
        if (front != ground || !Ui.TakesInput || Time.SinceSceneLoad == 0)
            coveredAt = Time.Frame;
        if (front == null)
            return;
        TurnTo(front);

        // While the game steers, or has yet had no chance to, nothing is brought, and there is nothing to look for. While input is off,
        // nobody can tell what is there.
        bool maySteer = Input.AxesWereRead || window == ground && Time.Frame <= coveredAt + FramesToSteer;
        if (!inUse || Ui.IsTyping || Framed == null && maySteer || window == ground && !Ui.TakesInput)
            return;

        // What has come in this very frame is there already, and what has come back takes its frame back, unless a new view begins.
        if (Spot == null)
            Ui.Canvas.Rebuild();
        if (Framed is { Opener: { } opener } framed
            && (framed.Came >= Way.Found || !framed.IsThere || framed.WentBack && UiReach.SinceOf(opener.Target) >= framed.StruckAt)
            && (UiReach.Choice?.Source.Owner == opener.Target || !BeginsAnew(framed.Origin!.StruckAt)))
            Framed = opener;
        else if (Framed is { IsThere: false } closed && HeirOf(closed) == null)
            Framed = Remaining(closed.Origin, closed.StruckAt) ?? closed;
        if (Spot is { } spot)
            Stay(Framed!, spot);
        else if (Framed is { IsThere: false } gone && HeirOf(gone) is { } heir)
            PassOn(gone, heir);
        else
            Begin();
    }

    private void TurnTo(Arrival front)
    {
        inUse |= front != ground && Input.ByPad
            || front.Since >= orderedAt && front.Since < orderedAt + WindowSeconds && Time.Watched - front.Since >= StillSeconds;
        if (front == window)
            return;
        wasLed = Framed != null;
        wasAsked = IsLed && Framed is { IsPressed: true } opener
            && front.Since >= opener.StruckAt && front.Since < opener.StruckAt + ChoiceSeconds;

        // Whoever has framed something in passing, and opened a window by its key, has no use for it afterwards, nor in what he closes.
        Framed?.LeadsOnAt = float.MaxValue;
        if (Framed is { Came: Way.LedInHaste, IsPressed: false } || goesBack && window != ground && !window.IsShown)
            Framed = null;
        window = front;

        // A window that is opened once more begins anew, while the way back leads to what the player has left there.
        if (Framed is { } left && left.Since < front.Since)
            (Framed, window.Pressed) = (goesBack ? new FramedControl(left.Target, left.Place, Way.Led, null) : null, null);
    }

    /// <summary>Puts the frame where a player would begin.</summary>
    private void Begin()
    {
        if (UiReach.Start is { } choice)
        {
            // Whoever comes back from another screen goes on where he was, if that is still there.
            if (goesBack && Framed == null && window == ground && left.GetValueOrDefault(Scenes.Current) is var (place, name, _)
                && Nearest(place, to => to.Source.Owner.Name == name && to.ScreenBounds.Contains(place.Centre)) is { } again)
                MoveTo(again.Source.Owner, place, Way.Led);
            else
                Bring(choice);
        }
        else if (Time.Watched - orderedAt < WindowSeconds && UiReach.TakerOf(Key.Enter) == null)
            Bring(UiReach.TopOfList ?? UiReach.FirstToRead);
    }

    /// <summary>While the game steers, Enter and Space are left to it until the player asks for the frame.</summary>
    private void Bring(Spot? to)
    {
        if (to is { } spot && !Input.AxesWereRead)
            MoveTo(spot.Source.Owner, spot.ScreenBounds, Way.Found);
    }

    /// <summary>Its control is there, but something may have come up that the player wants first.</summary>
    private void Stay(FramedControl framed, in Spot spot)
    {
        bool opens = Time.Watched < framed.ChoiceDue;
        bool leadsOn = Time.Watched >= framed.LeadsOnAt;
        var start = leadsOn ? Neighbours.OpenedBy(spot) : opens || framed.IsMakeshift ? UiReach.Choice : null;
        if (leadsOn)
            framed.LeadsOnAt = float.MaxValue;

        // One open row is as good as another, or as the tab above it.
        if (start == null && framed.IsMakeshift && !UiReach.IsOpen(spot))
            start = UiReach.Start ?? UiReach.TopOfList;
        if (Input.AxesWereRead && framed.Came == Way.Found)
            Framed = null;
        else if (start is { } choice && choice.Source.Owner != framed.Target)
            MoveTo(choice.Source.Owner, choice.ScreenBounds, leadsOn ? Way.Strayed : opens ? Way.Led : framed.Came);
        else if (spot.Clip.Contains(spot.ScreenBounds.Centre))
            framed.Place = spot.ScreenBounds;
        else if (UiPointers.ScrollViewOf(framed.Target).OrNone() is { } view && !view.WillShow(spot)
            && Nearest(framed.Place, to => to.Source.Owner.IsInside(view.Owner) && view.WillShow(to)) is { } seen)
            MoveTo(seen.Source.Owner, seen.ScreenBounds);
    }

    /// <summary>Its control has gone, and something is left around it.</summary>
    private void PassOn(FramedControl gone, Spot heir)
    {
        bool isRow = AreRows(heir.Source.Owner, gone.Target);
        bool isItself = heir.Source.Owner == gone.Target || isRow && heir.Source.Owner.Name == gone.Target.Name;
        bool standsInstead = heir.ScreenBounds.Contains(gone.Place.Centre) && (isItself ? gone.IsLeftAlone : !isRow);

        // Where one step after the other is confirmed, the frame waits for the next default choice, though not in a list, which would have
        // it already. The same key must undo nothing.
        if (gone.IsConfirmed && (!standsInstead || UiReach.Marked is { } other && other != heir))
        {
            var marked = gone.IsLeftAlone ? UiReach.Marked ?? UiReach.Foremost : null;
            Bring(UiReach.Default ?? marked ?? (gone.IsLeftAlone || isRow ? Nearest(gone.Place, UiReach.IsOpen) : null));
        }
        else if (!isRow && !isItself && UiReach.Default is { } begin && begin != heir
            && begin.Source.Owner.Parent == heir.Source.Owner.Parent && UiReach.SinceOf(begin.Source.Owner) > gone.Since)
        {
            // One row of buttons has given way to another, which has a beginning of its own.
            MoveTo(begin.Source.Owner, begin.ScreenBounds, Way.Passed);
        }
        else
        {
            var way = isRow ? Way.Led : gone.IsConfirmed || !gone.IsStale && IsShown(gone.Target.Parent!) ? Way.Strayed : Way.Passed;
            MoveTo(heir.Source.Owner, heir.ScreenBounds, way);
        }
    }

    /// <summary>A control that has been switched off keeps the frame, so that the next key goes on from there.</summary>
    private static Spot? SpotOf(SceneObject target) =>
        Ui.Canvas.SpotOf(target) is { } spot && UiReach.IsControl(target) && !UiReach.IsCovered(spot) ? spot : null;
}
