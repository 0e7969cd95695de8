namespace Orvane.Engine;

/// <summary>
/// Plays single clips of a model, for things that need no <see cref="Animator"/>: a door, a chest, a spinning sign.
/// </summary>
public sealed class ClipPlayer : RegisteredComponent<ClipPlayer>
{
    public Model? Model;

    /// <summary>The clip that starts whenever the object is shown, or empty for none.</summary>
    public string PlayWhenShown = "";

    public bool Loop;
    public float Speed = 1;

    private readonly List<NamedCall> dueEvents = [];
    private Rig? rig;
    private Playhead playhead;

    public bool IsPlaying { get; private set; }

    public bool Has(string clip) => Model.OrNull()?.FindClip(clip) != null;

    /// <summary>
    /// Plays a clip from its beginning, and ends the previous one. Returns false if the model has no such clip.
    /// </summary>
    public bool Play(string clip)
    {
        playhead = new Playhead(Model.OrNull()?.FindClip(clip), Loop);
        IsPlaying = playhead.Clip != null;
        return IsPlaying;
    }

    /// <summary>Returns to the beginning of the clip without starting or stopping it.</summary>
    public void Rewind() => playhead = new Playhead(playhead.Clip, Loop);

    public void Stop() => IsPlaying = false;

    /// <summary>Moves the nodes to where the clip has them now, and calls the events that are due.</summary>
    internal void Step(float seconds)
    {
        if (!IsPlaying)
            return;
        if (rig == null || rig.Model != Model)
            rig = new Rig(Model, Owner);

        playhead.Advance(seconds * Speed, dueEvents);
        IsPlaying = Loop || playhead.Progress < 1;
        rig.Sample(playhead, rig.Pose);
        rig.Apply();

        // One of these calls may hide or destroy the object. It then gets no more of them.
        for (int i = 0; i < dueEvents.Count && IsShown; i++)
            dueEvents[i].SendTo(Owner);
        dueEvents.Clear();
    }

    protected override void OnShown()
    {
        base.OnShown();
        if (PlayWhenShown != "")
            Play(PlayWhenShown);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        Stop();
    }
}
