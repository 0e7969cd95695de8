namespace Orvane.Engine;

/// <summary>
/// Decides whether the player can have meant a press, by key, pad, mouse or touch alike: what has only just come where he presses hears
/// none, and what may be a blow as well as an answer is held, not tapped. A feed without reactions means all that it brings.
/// </summary>
internal sealed class Intent
{
    private const float HoldSeconds = 0.5f;

    /// <summary>How far a finger may slip that presses the same place once more.</summary>
    private const float Slip = 40;

    /// <summary>Whoever presses the same once more after so long a rest is not just going on.</summary>
    private const float Rest = 5;

    private static readonly Vector2 Nowhere = new(float.MaxValue);

    private (Key Key, Vector2 Point, SceneObject? Target, float At) latest = (Key.None, Nowhere, null, float.MinValue);

    /// <summary>Whether the latest press only goes on with what the one before did.</summary>
    private bool goesOn;
    private bool hasPaid;
    private float heardAt = float.MinValue;
    private float changedAt = float.MinValue;

    public Intent() => Scenes.Loaded += () => (changedAt, hasPaid) = (Time.Watched, false);

    /// <summary>What he is holding, until that is pressed.</summary>
    public Holding? Held { get; private set; }

    /// <summary>What he has last let go of too soon.</summary>
    public Holding? Dropped { get; private set; }

    /// <summary>Whether the next stroke begins something new, rather than still belonging to the last.</summary>
    public bool BeginsAnew => IsSeen(latest.At);

    private static bool IsWindowSeen => IsSeen(UiReach.Front?.Since ?? float.MinValue);

    private static float Reaction => InputFeed.Current.ReactionSeconds;

    /// <summary>Something has been pressed, and what comes of it is no surprise.</summary>
    public void NoteOrder() => heardAt = Time.Watched;

    /// <summary>What takes the keys now has come there without the player's doing.</summary>
    public void NoteChange() => changedAt = Time.Watched;

    /// <summary>Whoever has pressed something in a popup has closed it himself, however long that took.</summary>
    public void NoticeLostPopup()
    {
        if (UiReach.LostPopup is { } popup && heardAt <= popup.Since)
            NoteChange();
    }

    public void NotePayment() => hasPaid = true;

    /// <param name="key">None for a letter, which its key has announced.</param>
    public void Press(Key key)
    {
        if (key != Key.None)
            goesOn = key == latest.Key && Time.Watched - latest.At < Rest;
        latest = (key == Key.None ? latest.Key : key, Nowhere, null, Time.Watched);
    }

    /// <summary>Whether it can be meant for what lies there.</summary>
    public bool Press(Vector2 point, SceneObject? target)
    {
        var (_, place, before, at) = latest;
        goesOn = Vector2.Distance(point, place) <= Slip && Time.Watched - at < Rest;
        latest = (Key.None, point, target, Time.Watched);
        return IsWindowSeen && (target == before || !goesOn || IsSeen(MathF.Max(at, UiReach.SinceOf(target))));
    }

    public bool AllowsKey() => IsWindowSeen && IsSeen(changedAt);

    /// <summary>
    /// Whether the player may only be going on with what he did before an offer came, or before he paid: with the same key or at the same
    /// place, since a fight has no button where an offer has one. But a pad's A and B are blows as well as answers.
    /// </summary>
    /// <param name="key">None for a pointer.</param>
    /// <param name="hasStrayed">Whether the focus frame has come there from something else that went.</param>
    public bool WantsHold(SceneObject? target, Key key = Key.None, bool hasStrayed = false) => Reaction > 0
        && (hasStrayed || goesOn && Costs(target, hasPaid) || key is Key.PadSouth or Key.PadEast && IsOffer(target));

    /// <param name="alsoRepeat">Rather than only one that has come unasked.</param>
    public static bool IsOffer(SceneObject? target, bool alsoRepeat = false) =>
        target.OrNone()?.FindAbove<Proposal>().OrNone() is { IsShown: true } offer
        && (alsoRepeat || !offer.IsRepeat || IsOffer(offer.Owner.Parent));

    private static bool Costs(SceneObject? target, bool alsoRepeat) =>
        IsOffer(target, alsoRepeat) && target!.FindAbove<Proposal>() is not { IsFree: true };

    /// <param name="aim">What the same press would be for by now.</param>
    public void Hold(SceneObject target, Func<SceneObject?> aim, Action press) => Held = new(target, Time.Watched, aim, press);

    public void HoldOn()
    {
        if (Held is not { } held)
            return;
        if (held.Aim() != held.Target)
            Held = null;
        else if (held.Share >= 1)
        {
            (Held, Dropped, hasPaid) = (null, null, false);
            held.Press();
        }
    }

    public void LetGo() => (Held, Dropped) = (null, Held ?? Dropped);

    private static bool IsSeen(float since) => Time.Watched - since >= Reaction;

    public sealed record Holding(SceneObject Target, float Since, Func<SceneObject?> Aim, Action Press)
    {
        public float Share => (Time.Watched - Since) / HoldSeconds;
    }
}
