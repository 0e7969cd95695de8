namespace Orvane.Engine;

public enum TweenStyle
{
    Once,
    Loop,
    PingPong,
}

/// <summary>
/// Changes something of its object over time. It plays while it is enabled, and switches itself off at its end.
/// </summary>
public abstract class Tween : Component
{
    private bool backwards;
    private bool resting;
    private float waited;

    public float Duration { get; set; } = 0.25f;

    public float Delay { get; set; }

    public Ease Ease { get; set; } = Ease.QuadOut;

    /// <summary>Holds over <see cref="Ease"/>; both axes run from 0 to 1.</summary>
    public Curve? Curve { get; set; }

    public TweenStyle Style { get; set; }

    /// <summary>A <see cref="TweenPlayer"/> plays only the tweens of its own group.</summary>
    public int Group { get; set; }

    /// <summary>On by default, since menus move while the game stands still.</summary>
    public bool IgnoresTimeScale { get; set; } = true;

    /// <summary>Moves on in whole fixed steps only.</summary>
    public bool InFixedStep { get; set; }

    /// <summary>Stays enabled at its end, and starts over whenever its object is shown.</summary>
    public bool Replays { get; set; }

    /// <summary>Run when a single play ends, in either direction.</summary>
    public List<Callback> Finished { get; } = [];

    /// <summary>From 0 at the start value to 1 at the end value, before easing.</summary>
    public float Progress { get; private set; }

    public bool IsPlaying => IsShown && !resting;

    internal bool IsListed { get; set; }

    public void PlayForward() => Play(true);

    public void PlayBackward() => Play(false);

    /// <summary>From where it stands; one that is already at that end finishes in its next step.</summary>
    public void Play(bool forward)
    {
        if (backwards == forward || !IsPlaying)
            waited = 0;
        Enabled = true;
        (backwards, resting) = (!forward, false);
    }

    /// <summary>Back to the start value, facing forward. It plays on from there only if it is enabled.</summary>
    public void ResetToStart() => Rewind(forward: true);

    public void Restart()
    {
        ResetToStart();
        PlayForward();
    }

    /// <summary>Takes a single play to its end at once.</summary>
    public void Finish()
    {
        if (Style == TweenStyle.Once)
            Advance(Delay + 2 * Duration);
    }

    /// <summary>Takes over all settings but the callbacks from a tween of the same kind.</summary>
    public void CopyFrom(Tween template)
    {
        foreach (var field in ContentField.Of(GetType()).Where(field => field.Type != typeof(List<Callback>)))
            field.Set(this, field.Get(template));
    }

    internal void Rewind(bool forward)
    {
        (backwards, resting, waited, Progress) = (!forward, false, 0, forward ? 0 : 1);
        Sample();
    }

    internal void Advance(float seconds)
    {
        if (!IsPlaying)
            return;
        float waiting = Math.Clamp(Delay - waited, 0, seconds);
        waited += waiting;
        if (waited < Delay)
            return;
        float reached = (backwards ? 1 - Progress : Progress) + (Duration > 0 ? (seconds - waiting) / Duration : 1);
        bool ends = reached >= 1 && Style == TweenStyle.Once;
        if (Style == TweenStyle.PingPong && reached % 2 >= 1)
            backwards = !backwards;
        reached = ends ? 1 : reached % 1;
        Progress = backwards ? 1 - reached : reached;
        Sample();
        if (!ends)
            return;
        (resting, Enabled) = (Replays, Replays);
        Finished.Run();
    }

    /// <summary>Shows the value at this share of the way, which an ease may take a little beyond 0 and 1.</summary>
    protected abstract void Apply(float share);

    protected override void OnShown()
    {
        base.OnShown();
        Tweens.Add(this);
        if (Replays)
            ResetToStart();
        else
            Sample();
    }

    private void Sample() => Apply(Curve?.Evaluate(Progress) ?? Ease.At(Progress));
}
