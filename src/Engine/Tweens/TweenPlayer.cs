namespace Orvane.Engine;

/// <summary>Plays the tweens of one group on a target together, and tells when the last of them has ended.</summary>
public sealed class TweenPlayer : Component
{
    private readonly List<Tween> playing = new(4);

    /// <summary>Its own object if there is none. An inactive target is activated.</summary>
    public SceneObject? Target { get; set; }

    public int Group { get; set; }

    public bool IncludesChildren { get; set; }

    /// <summary>Whether the tweens start over, or go on from where they stand.</summary>
    public bool Rewinds { get; set; }

    /// <summary>Whether the target is deactivated when a backward play has ended.</summary>
    public bool HidesAfterBackward { get; set; }

    /// <summary>
    /// Run once for each play, also when there was no tween to play. Looping tweens are not waited for.
    /// </summary>
    public List<Callback> Finished { get; } = [];

    public bool IsPlaying { get; private set; }

    private bool WentForward { get; set; }

    private SceneObject Stage => Target.OrNull() ?? Owner;

    public void PlayForward() => Play(true);

    public void PlayBackward() => Play(false);

    public void Play(bool forward)
    {
        Stage.SetActive(true);
        playing.Clear();
        Stage.FindAll(playing);

        // PERF: every damage number is played through here.
        for (int i = playing.Count - 1; i >= 0; i--)
        {
            if (playing[i].Group != Group || !IncludesChildren && playing[i].Owner != Stage)
                playing.RemoveAt(i);
        }

        foreach (var tween in playing)
        {
            if (Rewinds)
                tween.Rewind(forward);
            tween.Play(forward);
        }

        (IsPlaying, WentForward) = (true, forward);
        Tweens.Watch(this);
    }

    internal void FinishIfDone()
    {
        if (playing.Exists(static tween => tween is { IsPlaying: true, Style: TweenStyle.Once }))
            return;
        IsPlaying = false;
        if (Lifecycle >= Lifecycle.Dying)
            return;
        if (HidesAfterBackward && !WentForward)
            Stage.SetActive(false);
        Finished.Run();
    }
}
