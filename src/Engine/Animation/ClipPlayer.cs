namespace Orvane.Engine;

/// <summary>
/// Plays one clip of a model at a time on the nodes below its object: a door, a chest, a spinning sign.
/// </summary>
public sealed class ClipPlayer : RegisteredComponent<ClipPlayer>
{
    public Model? Model;

    /// <summary>The clip that starts whenever the player is shown; empty for none.</summary>
    public string PlayWhenShown = "";

    public bool Loop;
    public float Speed = 1;

    private readonly List<NamedCall> due = [];
    private Rig? rig;
    private Playhead playhead;

    public bool IsPlaying { get; private set; }

    public bool Has(string clip) => Model.OrNull()?.FindClip(clip) != null;

    /// <summary>Starts a clip from its beginning in place of any other; false when the model lacks it.</summary>
    public bool Play(string clip)
    {
        playhead = new Playhead(Model.OrNull()?.FindClip(clip), Loop);
        return IsPlaying = playhead.Clip != null;
    }

    public void Rewind() => playhead = new Playhead(playhead.Clip, Loop);

    public void Stop() => IsPlaying = false;

    internal void Step(float seconds)
    {
        if (!IsPlaying)
            return;
        if (rig == null || rig.Model != Model)
            rig = new Rig(Model, Owner);
        playhead.Advance(seconds * Speed, due);
        IsPlaying = Loop || playhead.Progress < 1;
        rig.Sample(playhead, rig.Pose);
        rig.Apply();
        for (int i = 0; i < due.Count && IsShown; i++)
            due[i].SendTo(Owner);
        due.Clear();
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
