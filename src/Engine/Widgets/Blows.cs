namespace Orvane.Engine;

/// <summary>Keeps what strikes in a fight from answering what comes up over it, or after it for as long as the player strikes on.</summary>
internal sealed class Blows
{
    /// <summary>Whoever has let go for so long does not only strike on.</summary>
    public const float QuickRest = 1;

    /// <summary>For so long after a fight he may begin to strike once more. Later a wrong key is just that.</summary>
    private const float FightSeconds = 15;

    /// <summary>Whoever lets go for less drums, and answers nothing.</summary>
    private const float DrumRest = 0.2f;

    /// <summary>Whoever strikes slowly lets go for about as long between two blows.</summary>
    public const float SlowRest = 2;

    /// <summary>For how long he has lately let go between two blows, squared, since a long pause tells more than a short one.</summary>
    private float pace;

    /// <summary>What has come up over the fight, once he has had his hands off for long enough to see it, and until he strikes.</summary>
    private Arrival? seen;

    private bool hasStruck;

    /// <summary>When he last struck in a fight, or went on with that.</summary>
    private float struckAt = float.MinValue;

    /// <summary>He has led the frame on in a pause, which nobody does without a look at it.</summary>
    private bool hasLed;

    /// <summary>Where he has struck by mouse or finger.</summary>
    private readonly List<Vector2> places = [];

    /// <summary>The latest press was an answer by mouse or finger, whose next one may well be meant.</summary>
    private bool hasPointed;

    /// <summary>The latest press of those that followed blows without a rest, and when it has ended; far ahead while it is held.</summary>
    private (Key Key, float EndedAt) latest = (Key.None, float.MinValue);

    public Blows() => Scenes.Emptied += () => IsFight = StrikesEnter = false;

    /// <summary>Whether the player strikes in this scene.</summary>
    public bool IsFight { get; set; }

    // Whoever has paused may still strike on, as after a fight, but has let go before he answers there.
    private bool IsStruck => IsFight && Time.Scale > 0;

    /// <summary>The latest press was a blow, though the fight is over.</summary>
    public bool IsLate { get; private set; }

    /// <summary>For how long the player has to let go before he is heard.</summary>
    public float RestSeconds => IsLate ? Rest : QuickRest;

    /// <summary>Tells which key to press instead of the blow.</summary>
    public string? Advice { get; set; }

    /// <summary>He has struck Enter there too, though it does nothing.</summary>
    public bool StrikesEnter { get; private set; }

    /// <summary>What has last been struck in vain, since it answers to another key.</summary>
    public (SceneObject? Target, float At) Unheard { get; private set; }

    // No rhythm is so uneven that he would rest thrice as long.
    private float Rest => hasLed ? DrumRest : Math.Clamp(3 * MathF.Sqrt(pace), QuickRest, SlowRest);

    private bool HasRested => seen.Exists() && seen == UiReach.Front;

    /// <summary>Whether it has keys of its own, since those that press everything else are blows.</summary>
    public bool AreKeptFrom(SceneObject? target) => IsStruck && IsOffer(target);

    /// <summary>Whether the key may be a blow, and not the answer.</summary>
    /// <param name="isChosen">An arrow has led the focus frame there.</param>
    public bool AreKeptFrom(SceneObject target, Key key, bool isChosen)
    {
        bool isBlow = Input.IsBlow(key);
        bool costs = Proposal.Costs(target);
        return IsStruck
            ? AreKeptFrom(target) && !(HasRested && (isChosen || !costs)) && (isBlow || key == Key.Enter && StrikesEnter && costs)
            : isBlow && IsLate && UiReach.IsControl(target) && (IsOffer(target) || UiKeyboard.MeaningOf(key) == Key.Escape);
    }

    public void NoteUnheard(SceneObject target) => Unheard = (target, Time.Watched);

    /// <summary>Nothing on the screen took the key. Whoever presses over a window what only fights have a use for strikes there.</summary>
    public void NoteVain(Key key)
    {
        StrikesEnter |= IsFight && key == Key.Enter;
        bool mayStrike = IsFight || Time.Watched - struckAt < FightSeconds;
        if (mayStrike && UiReach.Front.Exists()
            && Input.IsBlow(key) && UiKeyboard.MeaningOf(key) is not (Key.Space or Key.Enter or Key.Escape))
            (latest, hasPointed, hasLed) = ((key, float.MaxValue), false, false);
    }

    public void LeadOn() => hasLed = IsFight && !IsStruck;

    /// <summary>What comes now is answered by the keys that struck.</summary>
    public void End() => latest.EndedAt = float.MinValue;

    /// <summary>Notes a press by mouse or finger.</summary>
    public void Press(Vector2 point, bool isAnswer)
    {
        bool isKnown = places.Exists(place => Vector2.Distance(place, point) <= Intent.Slip);
        bool isBlow = IsFight ? !isAnswer : isKnown;
        if (isBlow && !isKnown)
            places.Add(point);
        Press(Key.None, isBlow);
    }

    public void Press(Key key) => Press(key, Input.IsBlow(key) || key == Key.Enter && StrikesEnter);

    /// <summary>Whatever is pressed without a rest belongs to the blows before it, so that they go on after it.</summary>
    /// <param name="key">None for a pointer.</param>
    private void Press(Key key, bool isBlow)
    {
        float rested = Time.Watched - latest.EndedAt;
        hasLed &= !IsStruck;
        See(isBlow);
        bool goesOn = rested < (hasPointed ? QuickRest : Rest);
        IsLate = isBlow && goesOn && !IsStruck && Proposal.TakesTime;
        if (isBlow && (IsStruck || IsLate))
            struckAt = Time.Watched;
        if (!goesOn && !IsFight)
            places.Clear();
        if (!goesOn && !(IsStruck && isBlow))
            return;
        (latest, hasPointed) = ((key, float.MaxValue), key == Key.None && !isBlow);
        if (isBlow && rested < 2 * SlowRest)
            pace = float.Lerp(pace, MathF.Pow(Math.Clamp(rested, 0, SlowRest), 2), 0.2f);
    }

    /// <param name="key">None for a pointer.</param>
    public void Release(Key key)
    {
        if (key == latest.Key)
            latest.EndedAt = MathF.Min(latest.EndedAt, Time.Watched);
    }

    // Whoever runs as he falls steers on, by which he leads the frame without a look at it.
    private void See(bool isBlow)
    {
        if (UiReach.Front is { } window && MathF.Min(Input.SecondsRestedBefore, Time.Watched - window.Since) >= SlowRest)
            seen = window;
        else if (hasStruck)
            seen = null;
        hasStruck = isBlow;
    }

    private static bool IsOffer(SceneObject? target) => Proposal.IsUnasked(target) || Proposal.Costs(target);
}
