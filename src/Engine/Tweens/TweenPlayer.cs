namespace Orvane.Engine;

/// <summary>Plays all tweens of one group on an object together, and reports when the last one has ended.</summary>
public sealed class TweenPlayer : Component
{
    private readonly List<Tween> playing = new(4);

    /// <summary>The object with the tweens. If it is null, the player's own object is used.</summary>
    public SceneObject? Target { get; set; }

    /// <summary>Only tweens with this group number are played.</summary>
    public int Group { get; set; }

    /// <summary>True to play also the tweens on objects below the target.</summary>
    public bool IncludesChildren { get; set; }

    /// <summary>True if the tweens begin from the start, false if they continue from their current values.</summary>
    public bool Rewinds { get; set; }

    /// <summary>
    /// Runs after each play, when all tweens that don't loop have ended. Also runs if there is no tween to play.
    /// </summary>
    public List<Callback> Finished { get; } = [];

    public bool IsPlaying { get; private set; }

    private SceneObject ActualTarget => Target.OrNull() ?? Owner;

    public void PlayForward() => Play(forward: true);

    public void PlayBackward() => Play(forward: false);

    /// <summary>Activates the target and plays its tweens.</summary>
    public void Play(bool forward)
    {
        var target = ActualTarget;
        target.SetActive(true);
        playing.Clear();
        target.FindAll(playing);

        // PERF: Every damage number uses this method, so it allocates nothing.
        for (int i = playing.Count - 1; i >= 0; i--)
        {
            bool isIncluded = IncludesChildren || playing[i].Owner == target;
            if (playing[i].Group != Group || !isIncluded)
                playing.RemoveAt(i);
        }

        foreach (var tween in playing)
        {
            if (Rewinds)
                tween.Rewind(forward);
            tween.Play(forward);
        }

        IsPlaying = true;
        Tweens.Watch(this);
    }

    /// <summary>Ends the play if no tween is left. <see cref="Tweens"/> calls this in every frame.</summary>
    internal void FinishIfDone()
    {
        if (playing.Exists(static tween => tween is { IsPlaying: true, Style: TweenStyle.Once }))
            return;
        IsPlaying = false;
        if (Lifecycle >= Lifecycle.Dying)
            return;
        Finished.Run();
    }
}
