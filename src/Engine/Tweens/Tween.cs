namespace Orvane.Engine;

public enum TweenStyle
{
    /// <summary>Plays to the end and stops.</summary>
    Once,

    /// <summary>Begins again from the start value after each play.</summary>
    Loop,

    /// <summary>Plays forward and backward in turn.</summary>
    PingPong,
}

/// <summary>
/// Animates a property of its object, such as the position, between two values. A tween plays while it is enabled, and
/// disables itself at its end.
/// </summary>
public abstract class Tween : Component
{
    private bool isBackward;
    private bool hasEnded;
    private float secondsWaited;

    /// <summary>Seconds from one value to the other.</summary>
    public float Duration { get; set; } = 0.25f;

    /// <summary>Seconds before the tween begins to play.</summary>
    public float Delay { get; set; }

    public Ease Ease { get; set; } = Ease.QuadOut;

    /// <summary>
    /// Replaces <see cref="Ease"/> if it is set. Its time is the elapsed share of the duration and its value the share
    /// of the movement, both from 0 to 1.
    /// </summary>
    public Curve? Curve { get; set; }

    public TweenStyle Style { get; set; }

    /// <summary>A <see cref="TweenPlayer"/> only plays the tweens that have its own group number.</summary>
    public int Group { get; set; }

    /// <summary>
    /// True if the tween also plays at time scale 0. This is the default, because menus stay animated while the game is
    /// paused.
    /// </summary>
    public bool IgnoresTimeScale { get; set; } = true;

    /// <summary>True if the tween only moves by whole fixed steps, like the physics.</summary>
    public bool InFixedStep { get; set; }

    /// <summary>True if the tween plays again whenever its object is shown. It then stays enabled at its end.</summary>
    public bool Replays { get; set; }

    /// <summary>
    /// Runs when a tween with the style <see cref="TweenStyle.Once"/> has ended, forward or backward.
    /// </summary>
    public List<Callback> Finished { get; } = [];

    /// <summary>0 at the start value, 1 at the end value, before easing.</summary>
    public float Progress { get; private set; }

    public bool IsPlaying => IsShown && !hasEnded;

    /// <summary>True while <see cref="Tweens"/> has this tween in its list.</summary>
    internal bool IsListed { get; set; }

    public void PlayForward() => Play(forward: true);

    public void PlayBackward() => Play(forward: false);

    /// <summary>
    /// Plays from the current value to the end value, or backward to the start value. If the tween is already there, it
    /// ends in its next step.
    /// </summary>
    public void Play(bool forward)
    {
        // A tween that already plays in this direction does not wait for its delay again.
        bool continues = IsPlaying && isBackward == !forward;
        if (!continues)
            secondsWaited = 0;
        Enabled = true;
        isBackward = !forward;
        hasEnded = false;
    }

    /// <summary>Returns to the start value. If the tween is enabled, it plays forward from there.</summary>
    public void ResetToStart() => Rewind(forward: true);

    public void Restart()
    {
        ResetToStart();
        PlayForward();
    }

    /// <summary>Skips the rest of a tween with the style <see cref="TweenStyle.Once"/>.</summary>
    public void Finish()
    {
        if (Style == TweenStyle.Once)
            Advance(Delay + 2 * Duration);
    }

    /// <summary>Copies all settings of another tween of the same class, except the callbacks.</summary>
    public void CopyFrom(Tween template)
    {
        foreach (var field in ContentField.Of(GetType()).Where(field => field.Type != typeof(List<Callback>)))
            field.Set(this, field.Get(template));
    }

    /// <summary>Returns to the value where a play in this direction begins.</summary>
    internal void Rewind(bool forward)
    {
        isBackward = !forward;
        hasEnded = false;
        secondsWaited = 0;
        Progress = forward ? 0 : 1;
        ApplyProgress();
    }

    /// <summary>Plays the tween for this time, and runs its callbacks at the end.</summary>
    internal void Advance(float seconds)
    {
        if (!IsPlaying)
            return;

        float delayLeft = Math.Clamp(Delay - secondsWaited, 0, seconds);
        secondsWaited += delayLeft;
        if (secondsWaited < Delay)
            return;

        // Distance is measured in the direction of play: 0 where the play began, 1 where it ends. A long frame can go
        // beyond 1.
        float distance = isBackward ? 1 - Progress : Progress;
        distance += Duration > 0 ? (seconds - delayLeft) / Duration : 1;

        bool ends = distance >= 1 && Style == TweenStyle.Once;
        bool turnsAround = distance % 2 >= 1 && Style == TweenStyle.PingPong;
        if (turnsAround)
            isBackward = !isBackward;
        distance = ends ? 1 : distance % 1;
        Progress = isBackward ? 1 - distance : distance;
        ApplyProgress();

        if (!ends)
            return;
        hasEnded = Replays;
        Enabled = Replays;
        Finished.Run();
    }

    /// <summary>Sets the property to a value between the start and the end value.</summary>
    /// <param name="share">0 for the start value, 1 for the end value. Some eases go slightly beyond these.</param>
    protected abstract void Apply(float share);

    protected override void OnShown()
    {
        base.OnShown();
        Tweens.Add(this);
        if (Replays)
            ResetToStart();
        else
            ApplyProgress();
    }

    private void ApplyProgress() => Apply(Curve?.Evaluate(Progress) ?? Ease.At(Progress));
}
