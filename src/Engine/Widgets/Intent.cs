namespace Orvane.Engine;

/// <summary>
/// Decides whether the player can have meant what he presses, by key, pad, mouse or touch alike: whether it has been there for long enough,
/// and whether he strikes on at what was there before. A feed without reactions means all that it brings.
/// </summary>
internal sealed class Intent
{
    /// <summary>An offer has to lie there for so long, and strokes that follow within it are one series.</summary>
    public const float Pause = 1;

    /// <summary>How long a button in a new window is spared by clicks that began before it in a fight.</summary>
    private const float BlindSeconds = 3.5f;

    /// <summary>The buttons of a fight that one thumb plays lie closer together.</summary>
    private const float Spread = 140;

    /// <summary>Whoever stops as his hero falls has rested for about so long by the time that he may rise again.</summary>
    private const float LongestRest = 2.1f;

    /// <summary>How much of a long pause is forgotten with each second of quicker blows.</summary>
    private const float Forgetting = 0.3f;

    /// <summary>Within that time he comes back to each button of a fight, however slowly he strikes.</summary>
    private const float RoundSeconds = 10;

    /// <summary>So long after his last blow anybody has seen that the fight is over.</summary>
    private const float AftermathSeconds = 5.5f;

    /// <summary>How far a double click may slip.</summary>
    private const float Slip = 10;

    /// <summary>Of the last second, a fight's for longer, and what is still held. The latest is the last.</summary>
    private readonly List<Stroke> recent = [new Stroke { EndedAt = float.MinValue }];
    private float heardAt = float.MinValue;
    private float changedAt = float.MinValue;
    private float blowAt = float.MinValue;

    /// <summary>The longest time that he has lately let pass between two blows.</summary>
    private float lull;

    public Intent() => Scenes.Loaded += NoteChange;

    /// <summary>The strokes that had begun by then pay for nothing more.</summary>
    public float PurseHeldAt { get; private set; } = float.MinValue;

    /// <summary>Whether nothing has been struck for a while.</summary>
    public bool HandsRest => Reaction <= 0 || recent.TrueForAll(stroke => Now >= EndOfSeries(stroke));

    /// <summary>Whether the next stroke begins something new, rather than still belonging to the last.</summary>
    public bool BeginsAnew => recent.TrueForAll(static stroke => Now - stroke.EndedAt >= Reaction);

    private static float Now => Time.Watched;

    private static float Reaction => InputFeed.Current.ReactionSeconds;

    /// <param name="key">None for a letter.</param>
    public void Press(Key key) => Add(new Stroke { Key = key, EndedAt = key == Key.None ? Now : float.MaxValue });

    /// <summary>The latest key was for the game.</summary>
    public void NoteStroke() => NoteBlow(Input.IsForFights(recent[^1].Key));

    /// <summary>Whether it can have been meant for what the pointer is on.</summary>
    /// <param name="isBlind">Whether it strikes what is struck without a look at it.</param>
    public bool Press(int finger, Vector2 point, SceneObject? target, bool isBlind)
    {
        // What he has clicked there may be gone since, with its popup or its row, and he can't have seen yet what has come in its place.
        float since = UiReach.SinceOf(target);
        bool slipsThrough = recent.Exists(stroke => stroke is { IsBlind: false, Clicked: { } clicked } && clicked != target
            && Now - MathF.Max(stroke.EndedAt, since) < Reaction && Vector2.Distance(stroke.Point, point) < Slip);
        Add(new Stroke { Finger = finger, Point = point, IsBlind = isBlind });
        NoteBlow(isBlind);
        return Reaction <= 0 || !slipsThrough && !IsSurprised(target) && AllowsOffer(target, float.MinValue);
    }

    /// <summary>What is held strikes on until it is let go.</summary>
    public void Release(Key key) => End(key, null);

    /// <param name="clicked">None if the finger has let go elsewhere, or dragged.</param>
    public void Release(int finger, SceneObject? clicked)
    {
        End(Key.None, finger)?.Clicked = clicked;
        if (clicked is not null && clicked.Get<IStruckBlindly>() == null && UiReach.IsControl(clicked))
            NoteLook();
    }

    /// <summary>Whoever presses something else between his blows is looking, unless that has only come up under them.</summary>
    public void NoteLook()
    {
        if (!IsOvertaken(recent[^1]))
            recent.ForEach(static stroke => stroke.IsBlind = false);
    }

    /// <summary>Something has been pressed, and what comes of it is no surprise.</summary>
    public void NoteOrder() => heardAt = Now;

    /// <summary>What takes the keys now has come there without the player's doing.</summary>
    public void NoteChange() => changedAt = Now;

    public void HoldPurse() => PurseHeldAt = Now;

    /// <summary>Whoever has led the frame to an offer since then means it, unless he steers on from before its window.</summary>
    public void NoteChoice()
    {
        if (!ComesTooSoon(UiReach.Front?.Since ?? float.MinValue, 0, float.MaxValue))
            PurseHeldAt = float.MinValue;
    }

    /// <summary>Whoever has pressed something in a popup has closed it himself, however long that took.</summary>
    public void NoticeLostPopup()
    {
        if (UiReach.LostPopup is { } popup && heardAt <= popup.Since)
            NoteChange();
    }

    /// <param name="target">None if the key goes to the screen.</param>
    /// <param name="strayedAt">When the focus frame has come to the target from something else that went.</param>
    public bool AllowsKey(SceneObject? target, float strayedAt = float.MinValue) => Reaction <= 0
        || !IsSurprised(target)
            && !ComesTooSoon(UiReach.Front?.Since ?? float.MinValue, Reaction, Reaction)
            && !ComesTooSoon(changedAt, Reaction, 2 * Reaction)
            && !ComesTooSoon(strayedAt, Reaction, float.MaxValue)
            && AllowsOffer(target, changedAt);

    /// <summary>Whether he goes on with what he began before then.</summary>
    public bool StrikesOnSince(float since) =>
        !HandsRest && recent.Exists(stroke => stroke.BeganAt - since < Reaction);

    /// <summary>How far a button of the offer is from being heard: 1 if the next press counts.</summary>
    public float Readiness(Proposal offer, in Spot spot)
    {
        if (Reaction <= 0)
            return 1;
        float due = offer.Since + offer.Rest;
        foreach (var stroke in recent)
        {
            if (stroke.BeganAt - offer.Since < Reaction && stroke.CanPress(spot))
                due = MathF.Max(due, EndOfSeries(stroke));
        }

        return Math.Clamp(1 + (Now - due) / Pause, 0, 1);
    }

    /// <summary>
    /// When he has paused after it if he strikes nothing more. Whoever fights slowly has to rest for longer than between his blows: for
    /// twice as long, since no rhythm is even.
    /// </summary>
    private float EndOfSeries(Stroke stroke)
    {
        float brokenAt = stroke.StruckAt + MathF.Min(2 * lull, LongestRest);
        return MathF.Max(MathF.Min(stroke.EndedAt, Now) + Pause, MathF.Min(brokenAt, blowAt + AftermathSeconds));
    }

    private bool AllowsOffer(SceneObject? target, float since) =>
        target.OrNone()?.FindAbove<Proposal>().OrNone() is not { IsShown: true } offer
        || !ComesTooSoon(MathF.Max(offer.IsRepeat ? float.MinValue : since, offer.Since), offer.Rest, float.MaxValue)
            && AllowsOffer(offer.Owner.Parent, since);

    /// <summary>The rule.</summary>
    /// <param name="since">When it came, or got its present meaning.</param>
    /// <param name="rest">How long it has to be there.</param>
    /// <param name="patience">How long a series from before it was seen is held against the player.</param>
    private bool ComesTooSoon(float since, float rest, float patience) =>
        Now - since < rest || (recent[^1].BeganAt - since < Reaction && Now - since < patience);

    /// <summary>Who strikes on in a fight has not seen yet what has come up over it.</summary>
    private bool IsSurprised(SceneObject? target) =>
        IsOvertaken(recent[^1]) && Now - UiReach.SinceOf(target) < BlindSeconds;

    private static bool IsOvertaken(Stroke stroke) => stroke.IsBlind && UiReach.Front?.Since >= stroke.BeganAt;

    private void NoteBlow(bool isBlow)
    {
        if (!isBlow)
            return;

        // Whoever has rested for longer has only begun to fight, and keeps no rhythm yet.
        float rest = Now - blowAt;
        if (rest < LongestRest)
            lull = MathF.Max(rest, lull - Forgetting * rest);
        (recent[^1].IsBlind, blowAt) = (true, Now);
    }

    private Stroke? End(Key key, int? finger)
    {
        Stroke? latest = null;
        foreach (var stroke in recent)
        {
            if (stroke.Key == key && stroke.Finger == finger)
                (latest = stroke).EndedAt = MathF.Min(stroke.EndedAt, Now);
        }

        return latest;
    }

    private void Add(Stroke stroke)
    {
        bool beginsAnew = HandsRest;
        recent.RemoveAll(other => beginsAnew || Now - other.EndedAt >= (other.IsBlind ? RoundSeconds : Pause));
        foreach (var other in recent)
        {
            if (!stroke.GoesOnWith(other))
                continue;
            stroke.BeganAt = MathF.Min(stroke.BeganAt, other.BeganAt);
            stroke.IsBlind |= other.IsBlind;
        }

        recent.Add(stroke);
    }

    private sealed class Stroke
    {
        public Key Key { get; init; }

        public int? Finger { get; init; }

        public Vector2 Point { get; init; }

        public float StruckAt { get; } = Now;

        /// <summary>When the series that it goes on with has begun.</summary>
        public float BeganAt { get; set; } = Now;

        /// <summary>Whether its series has struck what is struck without a look at it, and nothing else since.</summary>
        public bool IsBlind { get; set; }

        public float EndedAt { get; set; } = float.MaxValue;

        public SceneObject? Clicked { get; set; }

        /// <summary>Whoever strikes now here and now there in a fight goes on with all of it.</summary>
        public bool GoesOnWith(Stroke other) => Finger == null == (other.Finger == null)
            && (other.IsBlind && (IsBlind || Input.IsForFights(Key)) || Key == other.Key && Vector2.Distance(Point, other.Point) < Spread);

        /// <summary>Whether going on with it might press that button. To steer does not.</summary>
        public bool CanPress(in Spot spot) => Finger != null
            ? spot.Contains(Point) || Vector2.Distance(Point, spot.ScreenBounds.Centre) < Spread
            : UiKeyboard.IsAnswer(Key) || Key == spot.Source.Owner.Get<Button>()?.Shortcut;
    }
}
