namespace Orvane.Engine;

/// <summary>
/// Decides whether the player can have meant a press. What has only just come hears none. What costs something, or has come unasked, does
/// not hear him strike on: he has to let go for a second, or go to another place. A feed without reactions means all that it brings.
/// </summary>
internal sealed class Intent
{
    /// <summary>How far a finger may slip that presses the same place once more.</summary>
    private const float Slip = 40;

    private const float RestSeconds = 1;

    /// <summary>What comes up so soon after a payment shows what it has brought.</summary>
    private const float GainSeconds = 3;

    private static readonly Vector2 Nowhere = new(float.MaxValue);

    /// <summary>The point is nowhere for a key.</summary>
    private (Key Key, Vector2 Point, SceneObject? Target, float At) latest = (Key.None, Nowhere, null, float.MinValue);

    /// <summary>When that was let go; far ahead while it is held.</summary>
    private float restsSince = float.MinValue;

    private float changedAt = float.MinValue;
    private bool strikesOn;

    /// <summary>Whether he fights in this scene now, or has done; none elsewhere.</summary>
    private bool? fights;

    /// <summary>He has paid or fought, and not let go since.</summary>
    private bool hasPaid, hasFought;

    private float paidAt = float.MinValue;

    /// <summary>What the latest press was over, if it shows what a payment has brought.</summary>
    private Arrival? gain;

    public Intent()
    {
        Scenes.Emptied += () => fights = null;
        Scenes.Loaded += NoteChange;
    }

    /// <summary>The player fights now, and no key by which he does that is for what comes up over it.</summary>
    public bool IsFight
    {
        get => fights == true && Time.Scale > 0;
        set => (fights, hasFought) = (value, hasFought || value);
    }

    /// <summary>What the latest press was for, if that wants a rest first.</summary>
    public SceneObject? Unheard { get; private set; }

    /// <summary>How much of his rest the player has had, from 0 to 1.</summary>
    public float Rested => Math.Clamp((Time.Watched - restsSince) / RestSeconds, 0, 1);

    /// <summary>Whether nothing that takes the keys has only just come there.</summary>
    public bool AllowsKey => IsWindowSeen && IsSeen(changedAt);

    private static float Reaction => InputFeed.Current.ReactionSeconds;

    private static bool IsWindowSeen => IsSeen(UiReach.Front?.Since ?? float.MinValue);

    /// <summary>Whether the player has had the time to see what came then.</summary>
    public static bool IsSeen(float since) => Time.Watched - since >= Reaction;

    /// <summary>What takes the keys now has come there without the player's doing.</summary>
    public void NoteChange() => changedAt = Time.Watched;

    /// <summary>Whoever has pressed something in a popup has closed it himself, however long that took.</summary>
    public void NoticeLostPopup()
    {
        if (UiReach.LostPopup is { } popup && latest.At - popup.Since < Reaction)
            NoteChange();
    }

    /// <summary>There is something to read first, however long the player has not pressed anything.</summary>
    public void NoteSuggestion() => restsSince = Time.Watched;

    /// <summary>He has paid, or come to where he may.</summary>
    public void NotePayment() => (hasPaid, paidAt) = (true, Time.Watched);

    public void Press(Key key)
    {
        bool isBlow = Input.IsBlow(key), strikes = hasFought && isBlow;

        // Whoever has struck until now has yet to see what has come up.
        if (strikes)
            restsSince = MathF.Max(restsSince, UiReach.Front?.Since ?? float.MinValue);

        // Nobody strikes by Enter in a fight, so that each is meant there.
        Strike(key, Nowhere, null, strikes || fights == null && latest.Key != Key.None && Input.IsBlow(latest.Key) == isBlow);
    }

    /// <summary>Whether the press can be meant for what lies there.</summary>
    public bool Press(Vector2 point, SceneObject? target)
    {
        var before = latest;
        bool isSame = Vector2.Distance(point, before.Point) <= Slip
            || target.Exists() && target == before.Target && UiReach.IsControl(target);
        Strike(Key.None, point, target, isSame);
        return IsWindowSeen && (!isSame || target == before.Target || IsSeen(MathF.Max(before.At, UiReach.SinceOf(target))));
    }

    /// <param name="key">None for a pointer.</param>
    public void Release(Key key)
    {
        if (key == latest.Key || hasFought)
            restsSince = Time.Watched;
    }

    /// <summary>Whoever leads the frame on no longer strikes on where it was, unless he still steers a hero who has fallen.</summary>
    public void LeadOn()
    {
        hasFought &= Rested < 1;
        (hasPaid, restsSince) = (false, hasFought ? Time.Watched : float.MinValue);
    }

    /// <summary>Whether the player has just pressed there, by mouse or finger.</summary>
    public bool HasPressedIn(in Rect place) => place.Grown(Slip).Contains(latest.Point);

    /// <summary>Whether it hears nobody who only strikes on, as he does.</summary>
    /// <param name="isUnsought">The focus frame has come there from what has gone, or it takes a text that was suggested.</param>
    public bool WantsRest(SceneObject target, bool isUnsought = false)
    {
        bool isUnasked = Proposal.IsUnasked(target), isBlow = Input.IsBlow(latest.Key);
        bool isHeldBack = isUnsought || isUnasked && isBlow
            || Proposal.Costs(target) && (hasPaid || isUnasked || hasFought && (isBlow || latest.Key == Key.None));
        bool wantsRest = Reaction > 0 && strikesOn && isHeldBack;
        Unheard = wantsRest ? target : null;
        return wantsRest;
    }

    private static bool IsClosed(Arrival? window) => window != null && window.OrNone() is not { IsShown: true };

    private void Strike(Key key, Vector2 point, SceneObject? target, bool goesOn)
    {
        bool hasRested = Rested >= 1;
        strikesOn = goesOn && !hasRested;
        hasFought = IsFight || hasFought && !hasRested;

        // Beneath what he has got lies what he may buy once more.
        hasPaid = !hasRested && (goesOn || key != Key.None) && (hasPaid || IsClosed(gain));
        gain = UiReach.Front is { } window && window.Since - paidAt < GainSeconds ? window : null;
        (latest, restsSince, Unheard) = ((key, point, target, Time.Watched), float.MaxValue, null);
    }
}
