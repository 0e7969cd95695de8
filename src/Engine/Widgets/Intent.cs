namespace Orvane.Engine;

/// <summary>
/// Decides whether the player can have meant a press: what has only just come where he presses hears none, and nobody pays by striking on.
/// A feed without reactions means all that it brings.
/// </summary>
internal sealed class Intent
{
    /// <summary>How far a finger may slip that presses the same place once more.</summary>
    public const float Slip = 40;

    private static readonly Vector2 Nowhere = new(float.MaxValue);

    private Stroke latest = new(Key.None, Nowhere, null, false, null, float.MinValue);

    /// <summary>When that was let go.</summary>
    private float restsSince = float.MinValue;

    /// <summary>Where the player has pressed by mouse or finger without a rest. What he presses elsewhere he means.</summary>
    private readonly List<Vector2> places = [];

    /// <summary>It was the same key or place as before, and no rest lay between.</summary>
    private bool strikesOn;

    /// <summary>He has paid, or closed the window in which he got something, and has not rested since.</summary>
    private bool isSpent;
    private float paidAt = float.MinValue;

    /// <summary>How long a rest that takes. Calm people let go for more than a second between any two presses.</summary>
    private float purseRest;
    private float changedAt = float.MinValue;

    public Intent()
    {
        Scenes.Emptied += () => isSpent = false;

        // Whoever waits for a scene has not rested.
        Scenes.Loaded += () => changedAt = restsSince = Time.Watched;
    }

    /// <summary>What the latest press was for, if that wants a rest first.</summary>
    public SceneObject? Unheard { get; private set; }

    /// <summary>How much of his rest the player has had, from 0 to 1.</summary>
    public float Rested => RestedOf(Proposal.Costs(Unheard) ? PurseSeconds : Ui.Current.Blows.RestSeconds);

    /// <summary>Whether nothing that takes the keys has only just come there.</summary>
    public bool AllowsKey => IsWindowSeen && IsSeen(changedAt);

    private float PurseSeconds => MathF.Max(isSpent ? purseRest : 0, Ui.Current.Blows.RestSeconds);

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

    /// <param name="hasPaid">He has not only come to where he may.</param>
    public void NotePayment(bool hasPaid)
    {
        purseRest = hasPaid ? Blows.SlowRest : isSpent ? purseRest : Blows.QuickRest;
        (isSpent, paidAt) = (true, Time.Watched);
    }

    /// <summary>Whether the key, which presses something, can be meant for that.</summary>
    public bool Press(Key key)
    {
        Strike(key, Nowhere, null, AnswerOf(key) == AnswerOf(latest.Key));
        return AllowsKey;
    }

    /// <summary>Whether the press can be meant for what lies there.</summary>
    public bool Press(Vector2 point, SceneObject? target)
    {
        var before = latest;
        bool isOnButton = target.Exists() && UiReach.IsControl(target);
        bool isSame = Vector2.Distance(point, before.Point) <= Slip || isOnButton && target == before.Target;
        Ui.Current.Blows.Press(point, isAnswer: isOnButton && UiReach.Front.Exists());
        if (RestedOf(PurseSeconds) >= 1)
            places.Clear();
        bool isNew = !places.Exists(place => Vector2.Distance(place, point) <= Slip);
        if (isNew)
            places.Add(point);
        if (!isSame && isOnButton && (before.IsOnButton || isNew))
            LeadOn();
        Strike(Key.None, point, target, isSame, isOnButton);
        return IsWindowSeen && (!isSame || target == before.Target || IsSeen(MathF.Max(before.At, UiReach.SinceOf(target))));
    }

    /// <param name="key">None for a pointer.</param>
    public void Release(Key key)
    {
        if (key == latest.Key)
            restsSince = Time.Watched;
    }

    /// <summary>Whoever leads the frame on, or goes from one button to another, no longer strikes on at the first.</summary>
    public void LeadOn() => (latest, restsSince) = (latest with { Key = Key.None }, float.MinValue);

    /// <summary>Whether the player has just pressed there, by mouse or finger.</summary>
    public bool HasPressedIn(in Rect place) => place.Grown(Slip).Contains(latest.Point);

    /// <summary>Whether it hears nobody who only strikes on, and he may be doing that.</summary>
    /// <param name="isUnsought">The focus frame has come there from what has gone, or it takes a text that was suggested.</param>
    public bool WantsRest(SceneObject target, bool isUnsought = false)
    {
        bool wantsRest = Reaction > 0
            && (strikesOn && isUnsought
                || Proposal.Costs(target) && (Ui.Current.Blows.IsLate || (Proposal.IsUnasked(target) ? strikesOn : isSpent)));
        Unheard = wantsRest ? target : null;
        return wantsRest;
    }

    /// <summary>Different keys may press the same. But nobody strikes by Select.</summary>
    private static Key AnswerOf(Key key) => key == Key.Space ? Key.Enter : key == Key.PadSelect ? key : UiKeyboard.MeaningOf(key);

    private float RestedOf(float seconds) => Math.Clamp((Time.Watched - restsSince) / seconds, 0, 1);

    private void Strike(Key key, Vector2 point, SceneObject? target, bool isSame, bool isOnButton = false)
    {
        var window = UiReach.Front;
        strikesOn = isSame && RestedOf(Ui.Current.Blows.RestSeconds) < 1;
        isSpent = isSpent && RestedOf(PurseSeconds) < 1 || strikesOn && HasClosedGain(latest.Window) && !(window?.Since >= latest.At);
        (latest, restsSince, Unheard) = (new(key, point, target, isOnButton, window, Time.Watched), float.MaxValue, null);
    }

    /// <summary>Whether the player has paid in the window, or it came of that, and it has gone.</summary>
    private bool HasClosedGain(Arrival? window) =>
        window != null && window.Since - paidAt < UiFocus.WindowSeconds && window.OrNone() is not { IsShown: true };

    /// <param name="Key">None for a pointer.</param>
    /// <param name="Window">What lay in front.</param>
    private readonly record struct Stroke(Key Key, Vector2 Point, SceneObject? Target, bool IsOnButton, Arrival? Window, float At);
}
