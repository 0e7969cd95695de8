namespace Orvane.Engine;

/// <summary>What happens to actors during a sequence. Missing actors are passed over.</summary>
public abstract class SequenceTrack : Component
{
    /// <summary>
    /// Where the actor stands, relative to this track's object, in the order of time. Without any it is not moved.
    /// </summary>
    public TrackKey[] Keys = [];

    /// <summary>Operations of the actor's object or components, such as Play('victory') or SetActive(false).</summary>
    public TrackCue[] Cues = [];

    /// <summary>
    /// Whether actors return to where they stood, and to being active or not, when the sequence ends.
    /// </summary>
    public bool Restore = true;

    private readonly List<(SceneObject Actor, LocalTransform Placement, bool Active, float FieldOfView)> cast = [];

    protected abstract IEnumerable<SceneObject?> Cast { get; }

    internal void Begin()
    {
        cast.Clear();
        foreach (var actor in Cast)
        {
            if (actor.Exists())
            {
                cast.Add(
                    (actor, LocalTransform.Of(actor), actor.Active, actor.Get<Camera>().OrNull()?.FieldOfView ?? 0)
                );
            }
        }
    }

    internal void Show(float after, float now)
    {
        for (int i = 0; i < cast.Count; i++)
        {
            var actor = cast[i].Actor;
            if (Keys.Length > 0 && actor.Exists())
                Move(actor, now);
            foreach (var cue in Cues)
            {
                if (cue.At > after && cue.At <= now)
                    cue.Call?.SendTo(actor);
            }
        }
    }

    internal void End()
    {
        foreach (
            var (actor, placement, active, fieldOfView) in cast.Where(member => Restore && member.Actor.Exists())
                .ToList()
        )
        {
            if (Keys.Length > 0)
            {
                placement.ApplyTo(actor);
                SetFieldOfView(actor, fieldOfView);
            }

            if (Array.Exists(Cues, cue => cue.Call?.Name == nameof(SceneObject.SetActive)))
                actor.SetActive(active);
        }

        cast.Clear();
    }

    private static void SetFieldOfView(SceneObject actor, float degrees)
    {
        if (degrees > 0 && actor.Get<Camera>().OrNull() is { } camera)
            camera.FieldOfView = degrees;
    }

    private void Move(SceneObject actor, float now)
    {
        int next = 0;
        while (next < Keys.Length && Keys[next].At <= now)
            next++;
        var (from, to) = (Keys[Math.Max(next - 1, 0)], Keys[Math.Min(next, Keys.Length - 1)]);
        float share = to.At > from.At ? (now - from.At) / (to.At - from.At) : 0;
        if (to.Smooth)
            share = share * share * (3 - 2 * share);
        actor.Position = Owner.ToWorld(Vector3.Lerp(from.Position, to.Position, share));
        actor.Rotation = Owner.Rotation * Rotations.FromEuler(Vector3.Lerp(from.Euler, to.Euler, share));
        SetFieldOfView(
            actor,
            from.FieldOfView > 0 && to.FieldOfView > 0 ? float.Lerp(from.FieldOfView, to.FieldOfView, share) : 0
        );
    }
}

/// <summary>A track for one actor, which may be set until the sequence starts.</summary>
public sealed class ActorTrack : SequenceTrack
{
    public SceneObject? Actor;

    protected override IEnumerable<SceneObject?> Cast => [Actor];
}

/// <summary>A track that does the same to several actors.</summary>
public sealed class MultiActorTrack : SequenceTrack
{
    public List<SceneObject?> Actors = [];

    protected override IEnumerable<SceneObject?> Cast => Actors;
}

[LayoutRecord]
public sealed class TrackKey
{
    /// <summary>Seconds from the start. Two keys at one time make a cut.</summary>
    public float At;

    public Vector3 Position;

    /// <summary>Pitch, yaw and roll; they may run past 360 for whole turns.</summary>
    public Vector3 Euler;

    /// <summary>For a camera; 0 leaves it.</summary>
    public float FieldOfView;

    /// <summary>Whether the way to this key starts and ends gently.</summary>
    public bool Smooth = true;
}

[LayoutRecord]
public sealed class TrackCue
{
    /// <summary>Seconds from the start.</summary>
    public float At;

    [Needed]
    public NamedCall? Call;
}
