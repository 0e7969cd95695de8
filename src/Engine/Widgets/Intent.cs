namespace Orvane.Engine;

/// <summary>
/// Decides whether the player can have meant a press. What has only just come hears none. What has come unasked, or after a fight or a
/// payment costs something, does not hear him strike on: he lets go for a second, or goes elsewhere. A feed without reactions means all.
/// </summary>
internal sealed class Intent
{
    /// <summary>How far a finger may slip that presses the same place once more.</summary>
    private const float Slip = 40;

    private const float RestSeconds = 1;

    private static readonly (Key Key, Vector2 Point, SceneObject? Target, float At) Nothing =
        (Key.None, new Vector2(float.MaxValue), null, float.MinValue);

    /// <summary>A key has no point, and a pointer no key.</summary>
    private (Key Key, Vector2 Point, SceneObject? Target, float At) latest = Nothing;

    /// <summary>When that was let go; far ahead while it is held.</summary>
    private float restsSince = float.MinValue;

    private float changedAt = float.MinValue;
    private float paidAt = float.MinValue;
    private bool strikesOn;

    /// <summary>What he strikes on from; none once he has rested or gone elsewhere.</summary>
    private Deed deed;

    /// <summary>Since when the window was there that the latest press was over.</summary>
    private float windowSince = float.MinValue;

    public Intent()
    {
        Scenes.Emptied += () => IsFight = false;
        Scenes.Loaded += NoteChange;
    }

    private enum Deed { None, Fight, Payment }

    /// <summary>The player fights now, and no key by which he does that is for what comes up over it.</summary>
    public bool IsFight { get; set; }

    /// <summary>What the latest press was for, if that wants a rest first.</summary>
    public SceneObject? Unheard { get; private set; }

    /// <summary>How much of his rest the player has had, from 0 to 1.</summary>
    public float Rested => Math.Clamp((Time.Watched - restsSince) / RestSeconds, 0, 1);

    /// <summary>Whether the player has had the time to see what takes the keys now.</summary>
    public bool AllowsKey => IsSeen(FrontSince) && IsSeen(changedAt);

    private static float Reaction => InputFeed.Current.ReactionSeconds;

    private static float FrontSince => UiReach.Front?.Since ?? float.MinValue;

    /// <summary>Whether the player has had the time to see what came then.</summary>
    public static bool IsSeen(float since) => Time.Watched - since >= Reaction;

    /// <summary>What takes the keys now has come there without the player's doing.</summary>
    public void NoteChange() => changedAt = Time.Watched;

    /// <summary>A popup has gone by itself, unless the player has pressed something since he could see it.</summary>
    public void NoticeLostPopup()
    {
        if (UiReach.LostPopup is { } popup && latest.At - popup.Since < Reaction)
            NoteChange();
    }

    /// <summary>He has paid, or come to where he may.</summary>
    public void NotePayment() => (deed, paidAt) = (Deed.Payment, Time.Watched);

    /// <summary>Nobody strikes by Enter in a fight, so that each is meant after it.</summary>
    public void Press(Key key) =>
        Strike((key, Nothing.Point, null, Time.Watched), latest.Key != Key.None && (deed != Deed.Fight || Input.IsBlow(key)));

    /// <summary>Whether the press can be meant for what lies there.</summary>
    public bool Press(Vector2 point, SceneObject? target)
    {
        var before = latest;
        bool isSame = HasPressedIn(Rect.Around(point, default)) || target.Exists() && target == before.Target && UiReach.IsControl(target);
        deed = isSame ? deed : Deed.None;
        Strike((Key.None, point, target, Time.Watched), isSame);

        // Something else under the same hand has only just come, or lay beneath what that has pressed.
        return IsSeen(FrontSince) && (!isSame || target == before.Target || IsSeen(MathF.Max(before.At, UiReach.SinceOf(target))));
    }

    public void Release() => restsSince = Time.Watched;

    /// <summary>Whoever leads the frame on goes elsewhere, unless his arrows still steer a hero.</summary>
    public void LeadOn()
    {
        if (deed != Deed.Fight || Rested >= 1)
            (latest, deed, Unheard) = (Nothing, Deed.None, null);
    }

    /// <summary>Whether the player has just pressed there, by mouse or finger.</summary>
    public bool HasPressedIn(in Rect place) => place.Grown(Slip).Contains(latest.Point);

    /// <summary>Whether it hears nobody who only strikes on, as he does.</summary>
    /// <param name="isUnasked">The focus frame has come there from what has gone.</param>
    public bool WantsRest(SceneObject target, bool isUnasked = false)
    {
        isUnasked |= Proposal.IsUnasked(target);
        bool wantsRest = Reaction > 0 && strikesOn && (isUnasked || deed != Deed.None && Proposal.Is(target));
        Unheard = wantsRest ? target : null;
        return wantsRest;
    }

    private void Strike((Key Key, Vector2 Point, SceneObject? Target, float At) press, bool goesOn)
    {
        bool hasRested = Rested >= 1;
        strikesOn = goesOn && !hasRested;

        // Beneath what he has got, and put away, lies what he may buy once more.
        bool hasPutAway = FrontSince < windowSince && windowSince < paidAt + UiFocus.WindowSeconds;
        deed = IsFight ? Deed.Fight : hasRested ? Deed.None : deed == Deed.None && hasPutAway ? Deed.Payment : deed;
        (latest, restsSince, windowSince, Unheard) = (press, float.MaxValue, FrontSince, null);
    }
}
