namespace Orvane.Engine;

/// <summary>
/// Moves the actors of a cutscene along a path, and calls their methods at set times. Actors that don't exist are
/// ignored.
/// </summary>
public abstract class SequenceTrack : Component
{
    /// <summary>
    /// Positions of the actors relative to this track's object, sorted by time. If there are none, the actors are not
    /// moved.
    /// </summary>
    public TrackKey[] Keys = [];

    /// <summary>Calls to the actor's object or its components, such as Play('victory') or SetActive(false).</summary>
    public TrackCue[] Cues = [];

    /// <summary>True if the actors get their old positions and active flags back when the cutscene ends.</summary>
    public bool Restore = true;

    private readonly List<ActorState> actorStates = [];

    /// <summary>The actors. Null and destroyed ones are ignored.</summary>
    protected abstract IEnumerable<SceneObject?> Cast { get; }

    /// <summary>Remembers how the actors are before the cutscene moves them.</summary>
    internal void Begin()
    {
        actorStates.Clear();
        foreach (var actor in Cast)
        {
            if (actor.Exists())
            {
                float fieldOfView = actor.Get<Camera>().OrNull()?.FieldOfView ?? 0;
                actorStates.Add(new ActorState(actor, LocalTransform.Of(actor), actor.Active, fieldOfView));
            }
        }
    }

    /// <summary>
    /// Moves the actors to where they are at the time <paramref name="now"/>, and makes the calls since the last step.
    /// </summary>
    internal void Show(float lastStep, float now)
    {
        for (int i = 0; i < actorStates.Count; i++)
        {
            var actor = actorStates[i].Actor;
            if (Keys.Length > 0 && actor.Exists())
                Move(actor, now);
            foreach (var cue in Cues)
            {
                if (cue.At > lastStep && cue.At <= now)
                    cue.Call?.SendTo(actor);
            }
        }
    }

    /// <summary>Gives the actors their old positions and active flags back, if <see cref="Restore"/> is set.</summary>
    internal void End()
    {
        // A hook can start the cutscene again when an actor becomes active, and change the list during this loop.
        ActorState[] states = Restore ? [.. actorStates.Where(state => state.Actor.Exists())] : [];
        bool changesActiveFlags = Array.Exists(Cues, cue => cue.Call?.Name == nameof(SceneObject.SetActive));
        foreach (var state in states)
        {
            if (Keys.Length > 0)
            {
                state.Placement.ApplyTo(state.Actor);
                SetFieldOfView(state.Actor, state.FieldOfView);
            }

            if (changesActiveFlags)
                state.Actor.SetActive(state.IsActive);
        }

        actorStates.Clear();
    }

    /// <summary>Does nothing if the angle is 0 or the actor is no camera.</summary>
    private static void SetFieldOfView(SceneObject actor, float degrees)
    {
        var camera = actor.Get<Camera>().OrNull();
        if (degrees > 0 && camera != null)
            camera.FieldOfView = degrees;
    }

    /// <summary>Moves an actor to where it is at this time, between two keys.</summary>
    private void Move(SceneObject actor, float now)
    {
        int nextIndex = 0;
        while (nextIndex < Keys.Length && Keys[nextIndex].At <= now)
            nextIndex++;

        // Before the first key and after the last one, both are the same, and the actor stands still.
        var from = Keys[Math.Max(nextIndex - 1, 0)];
        var to = Keys[Math.Min(nextIndex, Keys.Length - 1)];
        float share = to.At > from.At ? (now - from.At) / (to.At - from.At) : 0;
        if (to.Smooth)
            share = Easing.SmoothStep(share);

        actor.Position = Owner.ToWorld(Vector3.Lerp(from.Position, to.Position, share));
        actor.Rotation = Owner.Rotation * Rotations.FromEuler(Vector3.Lerp(from.Euler, to.Euler, share));
        if (from.FieldOfView > 0 && to.FieldOfView > 0)
            SetFieldOfView(actor, float.Lerp(from.FieldOfView, to.FieldOfView, share));
    }

    /// <summary>How an actor was before the cutscene.</summary>
    /// <param name="FieldOfView">0 if the actor is no camera.</param>
    private readonly record struct ActorState(
        SceneObject Actor,
        LocalTransform Placement,
        bool IsActive,
        float FieldOfView
    );
}

/// <summary>A track for one actor. The game can set the actor until the cutscene starts.</summary>
public sealed class ActorTrack : SequenceTrack
{
    public SceneObject? Actor;

    protected override IEnumerable<SceneObject?> Cast => [Actor];
}

/// <summary>A track that moves several actors in the same way.</summary>
public sealed class MultiActorTrack : SequenceTrack
{
    public List<SceneObject?> Actors = [];

    protected override IEnumerable<SceneObject?> Cast => Actors;
}

/// <summary>Where an actor is at one time of a cutscene.</summary>
[LayoutRecord]
public sealed class TrackKey
{
    /// <summary>Seconds from the start. If two keys have the same time, the actor jumps to the second one.</summary>
    public float At;

    public Vector3 Position;

    /// <summary>Pitch, yaw and roll in degrees. Use more than 360 for whole turns.</summary>
    public Vector3 Euler;

    /// <summary>Field of view if the actor is a camera. 0 does not change it.</summary>
    public float FieldOfView;

    /// <summary>True if the movement to this key starts and ends slowly.</summary>
    public bool Smooth = true;
}

/// <summary>A call that a cutscene makes on an actor.</summary>
[LayoutRecord]
public sealed class TrackCue
{
    /// <summary>Seconds from the start.</summary>
    public float At;

    [Needed]
    public NamedCall? Call;
}
