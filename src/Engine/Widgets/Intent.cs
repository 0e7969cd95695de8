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

    /// <summary>How far a double click may slip.</summary>
    private const float Slip = 10;

    /// <summary>The latest is the last.</summary>
    private readonly List<Series> recent = [];
    private float heardAt = float.MinValue;
    private float changedAt = float.MinValue;

    public Intent() => Scenes.Loaded += NoteChange;

    /// <summary>The strokes that had begun by then pay for nothing more.</summary>
    public float PurseHeldAt { get; private set; } = float.MinValue;

    /// <summary>Whether nothing has been struck for a while.</summary>
    public bool HandsRest => MeansAll || !recent.Exists(static series => !series.IsOver);

    /// <summary>Whether the next stroke begins something new, rather than still belonging to the last.</summary>
    public bool BeginsAnew => recent.TrueForAll(static series => Now - series.LastAt >= Reaction);

    private bool MeansAll => Reaction <= 0 || recent.Count == 0;

    private static float Now => Time.Watched;

    private static float Reaction => InputFeed.Current.ReactionSeconds;

    /// <param name="key">None for a letter.</param>
    public void Press(Key key) => GoOn(new Series { Key = key, LastAt = key == Key.None ? Now : float.MaxValue });

    /// <summary>The latest key was for the game.</summary>
    public void NoteStroke() => recent[^1].IsBlind |= Input.IsForFights(recent[^1].Key);

    /// <summary>Whether it can have been meant for what the pointer is on.</summary>
    /// <param name="isBlind">Whether it strikes what is struck without a look at it.</param>
    public bool Press(int finger, Vector2 point, SceneObject? target, bool isBlind)
    {
        var before = GoOn(new Series { Finger = finger, Point = point, IsBlind = isBlind });

        // What the first half of a double click has pressed may be gone since, with its popup.
        bool slipsThrough = before is { IsBlind: false, Clicked: var clicked, LastAt: var last } && clicked is not null && clicked != target
            && Now - last < Reaction && Vector2.Distance(before.Point, point) < Slip;

        // Who strikes on in a fight has not seen yet what has come up over it.
        bool isSurprised = recent[^1] is { IsBlind: true, BeganAt: var began } && UiReach.Front?.Since >= began
            && Now - target.OrNone()?.Get<TouchArea>().OrNone()?.Since < BlindSeconds;
        return Reaction <= 0 || !slipsThrough && !isSurprised && AllowsOffer(target, float.MinValue);
    }

    /// <summary>What is held strikes on until it is let go.</summary>
    public void Release(Key key) => End(recent.Find(series => series.Key == key && series.Finger == null));

    /// <param name="clicked">None if the finger has let go elsewhere, or dragged.</param>
    public void Release(int finger, SceneObject? clicked)
    {
        var ended = recent.FindLast(series => series.Finger == finger);
        ended?.Clicked = clicked;

        // Whoever presses another button in between is looking, unless that has only come up under his strokes.
        if (clicked is not null && clicked.Get<IStruckBlindly>() == null && UiReach.IsControl(clicked)
            && !(ended is { IsBlind: true, BeganAt: var began } && UiReach.Front?.Since >= began))
            recent.ForEach(static series => series.IsBlind = false);
        End(ended);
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
    public bool AllowsKey(SceneObject? target, float strayedAt = float.MinValue) => MeansAll
        || !ComesTooSoon(UiReach.Front?.Since ?? float.MinValue, Reaction, Reaction)
            && !ComesTooSoon(changedAt, Reaction, 2 * Reaction)
            && !ComesTooSoon(strayedAt, Reaction, float.MaxValue)
            && AllowsOffer(target, changedAt);

    /// <summary>Whether he goes on with what he began before then.</summary>
    public bool StrikesOnSince(float since) =>
        Reaction > 0 && recent.Exists(series => !series.IsOver && series.BeganAt - since < Reaction);

    /// <summary>How far a button that has lain there as an offer since then is from being heard: 1 if the next press counts.</summary>
    public float Readiness(float since, in Spot spot)
    {
        if (Reaction <= 0)
            return 1;
        float from = since;
        foreach (var series in recent)
        {
            if (series.BeganAt - since < Reaction && series.CanPress(spot))
                from = MathF.Max(from, MathF.Min(series.LastAt, Now));
        }

        return Math.Clamp((Now - from) / Pause, 0, 1);
    }

    private bool AllowsOffer(SceneObject? target, float since) =>
        target.OrNone()?.FindAbove<Proposal>().OrNone() is not { IsShown: true } offer
        || !ComesTooSoon(MathF.Max(offer.IsRepeat ? float.MinValue : since, offer.Since), Pause, float.MaxValue);

    /// <summary>The rule.</summary>
    /// <param name="since">When it came, or got its present meaning.</param>
    /// <param name="rest">How long it has to be there.</param>
    /// <param name="patience">How long a series from before it was seen is held against the player.</param>
    private bool ComesTooSoon(float since, float rest, float patience) =>
        Now - since < rest || (recent[^1].BeganAt - since < Reaction && Now - since < patience);

    /// <summary>Whoever strikes now here and now there in a fight goes on with all of it.</summary>
    private void End(Series? stroke)
    {
        stroke?.LastAt = Now;
        foreach (var series in recent)
        {
            if (series.IsBlind && stroke?.IsBlind == true)
                series.LastAt = MathF.Max(series.LastAt, Now);
        }
    }

    /// <summary>The series that it goes on with, as that was before it.</summary>
    private Series? GoOn(Series stroke)
    {
        recent.RemoveAll(static series => series.IsOver);
        var before = recent.FindLast(series => series.Key == stroke.Key && series.Finger == null == (stroke.Finger == null)
            && Vector2.Distance(series.Point, stroke.Point) < Spread);
        if (before != null)
        {
            // Another finger may still be down there.
            if (before.Finger == stroke.Finger || before.LastAt <= Now)
                recent.Remove(before);
            (stroke.BeganAt, stroke.IsBlind) = (before.BeganAt, before.IsBlind || stroke.IsBlind);

            // The buttons of a fight stay where they are, and their strokes shall not lead from one to the next.
            if (before.IsBlind)
                stroke.Point = before.Point;
        }

        recent.Add(stroke);
        return before;
    }

    /// <summary>Strokes by which a player may go on with what he began.</summary>
    private sealed class Series
    {
        public Key Key { get; init; }

        public int? Finger { get; init; }

        public Vector2 Point { get; set; }

        public float BeganAt { get; set; } = Now;

        /// <summary>Whether it has struck what is struck without a look at it, and nothing else since.</summary>
        public bool IsBlind { get; set; }

        /// <summary>When the latest stroke ended.</summary>
        public float LastAt { get; set; } = float.MaxValue;

        /// <summary>What the latest stroke has clicked.</summary>
        public SceneObject? Clicked { get; set; }

        public bool IsOver => Now - LastAt >= Pause;

        /// <summary>Whether going on with it might press that button. To steer does not.</summary>
        public bool CanPress(in Spot spot) => Finger != null
            ? spot.Contains(Point) || Vector2.Distance(Point, spot.ScreenBounds.Centre) < Spread
            : UiKeyboard.MeaningOf(Key) is Key.Enter or Key.Space or Key.Escape || Key == spot.Source.Owner.Get<Button>()?.Shortcut;
    }
}
