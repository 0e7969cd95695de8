namespace Orvane.Engine;

/// <summary>
/// Decides whether the player can have meant a press: what has only just come where he presses hears none, no blow of a fight answers what
/// comes up over it, and a double press does not pay twice. A feed without reactions means all that it brings.
/// </summary>
internal sealed class Intent
{
    private const float HoldSeconds = 0.5f;

    /// <summary>Some hold each of their strokes, though none for a second. What they mean they hold for longer by this.</summary>
    private const float Longer = 1.5f;

    /// <summary>How far a finger may slip that presses the same place once more.</summary>
    private const float Slip = 40;

    /// <summary>Whoever presses the same once more after so long a rest is not just going on.</summary>
    private const float Rest = 5;

    /// <summary>Nor is he after this one, where he has come to buy.</summary>
    private const float ShortRest = 1;

    private static readonly Vector2 Nowhere = new(float.MaxValue);

    private Stroke latest = new(Key.None, Nowhere, null, float.MinValue, float.MinValue, float.MinValue);
    private Stroke before;

    /// <summary>Whether the latest press only goes on with what the one before did.</summary>
    private bool goesOn;

    /// <summary>Whether it does so since before the player has paid.</summary>
    private bool paysOn;
    private float? paidAt;
    private float struckAt = float.MinValue;
    private float heardAt = float.MinValue;
    private float changedAt = float.MinValue;
    private float enterStruckAt = float.MinValue;

    public Intent()
    {
        Scenes.Emptied += () => (IsFight, paidAt) = (false, null);

        // Whoever waits for a scene has not rested.
        Scenes.Loaded += () => (changedAt, latest) = (Time.Watched, latest with { At = Time.Watched, EndedAt = Time.Watched });
    }

    /// <summary>Whether the player strikes in this scene.</summary>
    public bool IsFight { get; set; }

    /// <summary>He strikes Enter there too, though it does nothing.</summary>
    public bool StrikesEnter => IsFight && Time.Watched - enterStruckAt < Rest;

    /// <summary>What he is holding, until that is pressed.</summary>
    public Holding? Held { get; private set; }

    /// <summary>What has last been pressed in vain, because it is held or answers to another key.</summary>
    public (SceneObject? Target, float At) Unheard { get; private set; } = (null, float.MinValue);

    /// <summary>Whether the next stroke begins something new, rather than still belonging to the last.</summary>
    public bool BeginsAnew => IsSeen(struckAt);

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

    public void NotePayment() => paidAt = Time.Watched;

    /// <param name="key">None for a letter, which its key has announced.</param>
    public void Press(Key key)
    {
        struckAt = Time.Watched;
        if (key != Key.None)
            Strike(AnswerOf(key), Nowhere, null, AnswerOf(key) == latest.Key);
    }

    /// <summary>Whether it can be meant for what lies there.</summary>
    public bool Press(Vector2 point, SceneObject? target)
    {
        struckAt = Time.Watched;
        Strike(Key.None, point, target, Vector2.Distance(point, latest.Point) <= Slip);
        return IsWindowSeen && (target == before.Target || !goesOn || IsSeen(MathF.Max(before.At, UiReach.SinceOf(target))));
    }

    /// <param name="key">None for a pointer.</param>
    public void Release(Key key)
    {
        if (AnswerOf(key) == latest.Key)
            latest = latest with { EndedAt = Time.Watched };
    }

    public bool AllowsKey() => IsWindowSeen && IsSeen(changedAt);

    /// <summary>Whether the player has just pressed there, by mouse or finger.</summary>
    public bool HasPressedIn(in Rect place) => place.Grown(Slip).Contains(latest.Point);

    /// <summary>Something has been pressed that nothing took.</summary>
    public void NoteStroke(Key key)
    {
        if (key == Key.Enter)
            enterStruckAt = Time.Watched;

        // Between two answers it changes nothing.
        if (AnswerOf(key) == latest.Key && latest.Key is not (Key.Enter or Key.Escape))
            latest = before;
    }

    /// <summary>Whether the key may be a blow, and not the answer to what has come up over the fight.</summary>
    public bool IsBlow(Key key, SceneObject? target) => AnswersNoBlow(target)
        && (Input.IsBlow(key) || key == Key.Enter && StrikesEnter && OfferOver(target) is { IsFree: false });

    /// <summary>Whether it has keys of its own, since those that press everything else are blows.</summary>
    public bool AnswersNoBlow(SceneObject? target) => IsFight && IsOffer(target);

    /// <summary>
    /// Whether the player may only be going on, with the same key or at the same place, with what he did before he paid, or before an offer
    /// came where there is no fight to keep it away from.
    /// </summary>
    /// <param name="hasStrayed">Whether the focus frame has come there from something else that went.</param>
    public bool WantsHold(SceneObject? target, bool hasStrayed = false) => Reaction > 0
        && (hasStrayed || OfferOver(target) is { IsFree: false } && (IsOffer(target) ? goesOn && !IsFight : paysOn));

    /// <summary>Whether it has come unasked.</summary>
    public static bool IsOffer(SceneObject? target) =>
        OfferOver(target) is { } offer && (!offer.IsRepeat || IsOffer(offer.Owner.Parent));

    private static Proposal? OfferOver(SceneObject? target) =>
        target.OrNone()?.FindAbove<Proposal>().OrNone() is { IsShown: true } offer ? offer : null;

    /// <param name="aim">What the same press would be for by now.</param>
    public void Hold(SceneObject target, Func<SceneObject?> aim, Action press)
    {
        float stroke = before.EndedAt - before.At;
        Held = new(target, Time.Watched, stroke < 1 ? MathF.Max(HoldSeconds, Longer * stroke) : HoldSeconds, aim, press);
    }

    public void HoldOn()
    {
        if (Held is not { } held)
            return;
        if (held.Aim() != held.Target)
            Held = null;
        else if (held.Share >= 1)
        {
            Held = null;
            latest = latest with { At = Time.Watched, BeganAt = Time.Watched };
            held.Press();
        }
    }

    public void LetGo()
    {
        if (Held is { } held)
            NoteUnheard(held.Target);
        Held = null;
    }

    public void NoteUnheard(SceneObject? target) => Unheard = (target, Time.Watched);

    private static bool IsSeen(float since) => Time.Watched - since >= Reaction;

    /// <summary>Different keys may press the same.</summary>
    private static Key AnswerOf(Key key) => key == Key.Space ? Key.Enter : UiKeyboard.MeaningOf(key);

    private void Strike(Key key, Vector2 point, SceneObject? target, bool isSame)
    {
        float now = Time.Watched, rest = isSame ? now - latest.EndedAt : float.MaxValue;
        goesOn = rest < Rest;
        paysOn = rest < ShortRest && latest.BeganAt <= paidAt;

        // Whoever clears away what he has got for it is not through with that yet.
        float beganAt = rest < ShortRest ? latest.BeganAt : UiReach.Front?.Since >= paidAt ? paidAt.Value : now;
        (before, latest) = (latest, new(key, point, target, now, now, beganAt));
    }

    public sealed record Holding(SceneObject Target, float Since, float Seconds, Func<SceneObject?> Aim, Action Press)
    {
        public float Share => (Time.Watched - Since) / Seconds;
    }

    /// <param name="BeganAt">When the first came of those that follow each other without a rest.</param>
    private readonly record struct Stroke(Key Key, Vector2 Point, SceneObject? Target, float At, float EndedAt, float BeganAt);
}
