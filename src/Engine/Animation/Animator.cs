namespace Orvane.Engine;

/// <summary>
/// Moves the bones below its object through the states of a graph. Parameters and tags go by <see cref="NameHash"/>.
/// Switched off it stands still; when its object is deactivated it forgets its parameters and returns to the first
/// state.
/// </summary>
public sealed class Animator : RegisteredComponent<Animator>
{
    /// <summary>
    /// While a weapon is on, no pose is further than this from the last, so that a blade's arc is not cut short.
    /// </summary>
    private const float StrikingStep = 1f / 60;

    private const float LeastStep = 1e-4f;

    /// <summary>How much faster a figure moves that makes up for having been held.</summary>
    private const float CatchingUp = 0.5f;

    /// <summary>The states and the ways between them.</summary>
    public AnimatorGraph? Graph;

    /// <summary>Whose clips are played. A state without a clip keeps the last pose and is over at once.</summary>
    public Model? Model;

    public float Speed = 1;

    private readonly Dictionary<int, float> parameters = new(4);
    private readonly List<NamedCall> due = new(4);
    private Rig? rig;
    private LocalTransform[] fadingPose = [];
    private AnimatorState? current;
    private AnimatorState? next;
    private Playhead playing;
    private Playhead leaving;
    private float fadeSeconds;
    private float faded;
    private bool hasPosed;
    private float held;
    private float owed;
    private (float Metres, float Seconds, float Done) travel;

    /// <summary>The tag of the state that plays, or that is being left during a fade.</summary>
    public int CurrentTag => Current?.Tag ?? 0;

    /// <summary>The tag of the state that is being entered; 0 outside a fade.</summary>
    public int NextTag => next?.Tag ?? 0;

    public bool IsFading => next != null;

    /// <summary>The name of the state that plays or is being entered.</summary>
    public string StateName => (next ?? Current)?.Name ?? "";

    /// <summary>How many times that state's clip has played through.</summary>
    public float Progress => playing.Progress;

    private AnimatorState? Current => current ?? Graph.OrNull()?.Entry;

    public float GetFloat(int parameter) =>
        parameters.TryGetValue(parameter, out float value)
            ? value
            : Graph.OrNull()?.Defaults.GetValueOrDefault(parameter) ?? 0;

    public int GetInt(int parameter) => (int)GetFloat(parameter);

    public void SetFloat(int parameter, float value) => parameters[parameter] = value;

    public void SetInt(int parameter, int value) => SetFloat(parameter, value);

    public void SetBool(int parameter, bool value) => SetFloat(parameter, value ? 1 : 0);

    /// <summary>Goes to a state whatever the graph's ways say: for cutscenes and showrooms.</summary>
    public void Play(string state, float fade = 0.1f)
    {
        if (Graph.OrNull()?.Find(state) is not { } found)
        {
            Log.Error($"{this} has no state \"{state}\"");
            return;
        }

        Prepare();
        Enter(found, fade, cut: true);
    }

    /// <summary>
    /// For clips: carries the figure so far forward by its agent, fast at first, until the time or the state is over.
    /// </summary>
    public void Travel(float metres, float seconds) => travel = (metres, seconds, 0);

    /// <summary>
    /// Stops the motion for a moment, as a blade that bites. It then hurries until it is where it would have been, so
    /// that nothing takes longer; whoever enters another state is free at once.
    /// </summary>
    public void PauseFor(float seconds)
    {
        if (owed <= 0)
            held = MathF.Max(held, seconds);
    }

    internal void Step(float seconds)
    {
        if (!Graph.Exists())
            return;
        Prepare();
        var active = next ?? current!;
        if ((OpenWay(Graph.FromAnywhere, active) ?? OpenWay(active.Ways, except: null)) is { } way)
            Enter(way.To, way.Fade, way.Cut);

        // The step ends at every event and goes on from there, so that each happens in its own pose at any frame rate.
        var sweeps = Client.State<ContinuousCollisions>();
        seconds = Paced(seconds * Speed);
        do
        {
            float speed = SpeedOf((next ?? current)!);
            float untilEvent = playing.UntilEvent / speed;
            bool strikes = untilEvent < float.MaxValue && sweeps.AnyBelow(Owner);
            float step = MathF.Min(
                seconds,
                MathF.Min(MathF.Max(untilEvent, 0) + LeastStep, strikes ? StrikingStep : seconds)
            );
            leaving.Advance(step * SpeedOf(current!), due);
            due.RemoveAll(static call => call.Name == nameof(Travel));
            playing.Advance(step * speed, due);
            Pose(step);
            Carry(step * speed);
            if (strikes)
                sweeps.Test(Owner);
            for (int i = 0; i < due.Count && IsShown; i++)
                due[i].SendTo(Owner);

            // A weapon that has just been switched on begins its way here.
            if (due.Count > 0)
                sweeps.Test(Owner);
            due.Clear();
            seconds -= step;
        } while (seconds > 0 && IsShown && current != null);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        if (Owner.ActiveInTree)
            return;
        parameters.Clear();
        (current, next, hasPosed) = (null, null, false);
    }

    /// <summary>
    /// A larger figure takes longer strides, so it needs fewer of them for its feet to stand still on the ground.
    /// </summary>
    private float SpeedOf(AnimatorState state) =>
        state.Gait && Owner.LocalScale.Z > 0 ? state.Speed / Owner.LocalScale.Z : state.Speed;

    private void Prepare()
    {
        if (rig == null || rig.Model != Model)
        {
            rig = new Rig(Model, Owner);
            fadingPose = [.. rig.Rest];
            (current, hasPosed) = (null, false);
        }

        if (current == null)
            Enter(Graph!.Entry, 0, cut: true);
    }

    private AnimatorTransition? OpenWay(List<AnimatorTransition> ways, AnimatorState? except)
    {
        foreach (var way in ways)
        {
            bool open = playing.Progress >= way.At;
            for (int i = 0; open && i < way.When.Length; i++)
                open = way.When[i].HoldsFor(GetFloat(way.When[i].Parameter));
            if (open && !ReferenceEquals(way.To, except))
                return way;
        }

        return null;
    }

    // A fade that is interrupted keeps its old state as the current one, and goes on from the pose that it had reached.
    private void Enter(AnimatorState state, float fade, bool cut)
    {
        cut |= !hasPosed || fade <= 0;
        leaving = cut || faded < fadeSeconds ? default : playing;
        rig!.Pose.CopyTo(fadingPose, 0);
        (playing, travel, held, owed) = (new Playhead(ClipOf(state), state.Loop), default, 0, 0);
        (faded, fadeSeconds) = (0, hasPosed ? fade : 0);
        (current, next) = cut ? (state, null) : (current, state);
    }

    private float Paced(float seconds)
    {
        float stopped = MathF.Min(held, seconds);
        float extra = MathF.Min(owed, (seconds - stopped) * CatchingUp);
        (held, owed) = (held - stopped, owed + stopped - extra);
        return seconds - stopped + extra;
    }

    private void Carry(float seconds)
    {
        if (travel.Done >= travel.Seconds)
            return;
        float left = 1 - travel.Done / travel.Seconds;
        travel.Done = MathF.Min(travel.Done + seconds, travel.Seconds);
        float leftNow = 1 - travel.Done / travel.Seconds;
        Owner
            .Get<NavAgent>()
            .OrNull()
            ?.Carry(Owner.Forward * travel.Metres * (left * left - leftNow * leftNow) * Owner.WorldScale.Z);
    }

    private void Pose(float seconds)
    {
        faded += seconds;
        rig!.Sample(playing, rig.Pose);
        if (faded < fadeSeconds)
        {
            float share = faded / fadeSeconds;
            rig.Sample(leaving, fadingPose);
            if (playing.Clip != null)
                rig.BlendFrom(fadingPose, share * share * (3 - 2 * share));
        }
        else
        {
            (current, next, leaving) = (next ?? current, null, default);
        }

        rig.Apply();
        hasPosed = true;
    }

    private Clip? ClipOf(AnimatorState state)
    {
        if (!Model.Exists())
            return null;
        foreach (string name in state.Clips)
        {
            var numbered = state.Variant == 0 ? null : Model.FindClip(name, GetInt(state.Variant));
            if ((numbered ?? Model.FindClip(name)) is { } clip)
                return clip;
        }

        return null;
    }
}
