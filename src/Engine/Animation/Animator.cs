namespace Orvane.Engine;

/// <summary>
/// Animates a figure. A graph of states decides which clip plays, and parameters that the game sets decide when the
/// state changes. When the object becomes inactive, the animator forgets its parameters and returns to the first state.
/// </summary>
/// <remarks>Parameters and tags are numbers: the <see cref="NameHash"/> of their names.</remarks>
public sealed class Animator : RegisteredComponent<Animator>
{
    /// <summary>
    /// Longest step while a weapon can hit, in seconds. With longer steps, the weapon would move from pose to pose in
    /// straight lines, and miss targets along its arc.
    /// </summary>
    private const float MaxStepWithWeapon = 1f / 60;

    /// <summary>
    /// Added to the time until an event, so that rounding errors cannot stop the animation just before it.
    /// </summary>
    private const float MinStep = 1e-4f;

    /// <summary>How much faster the animation plays after a pause: 0.5 is 50 % faster.</summary>
    private const float CatchUpSpeed = 0.5f;

    /// <summary>The states and the transitions between them.</summary>
    public AnimatorGraph? Graph;

    /// <summary>
    /// The model whose clips are played. If the model has no clip for a state, the figure keeps its pose, and the state
    /// counts as finished at once.
    /// </summary>
    public Model? Model;

    public float Speed = 1;

    private readonly Dictionary<int, float> parameters = new(4);
    private readonly List<NamedCall> dueEvents = new(4);
    private Rig? rig;

    // During a fade, currentState is the state that fades out, and nextState the one that fades in. Otherwise nextState
    // is null.
    private AnimatorState? currentState;
    private AnimatorState? nextState;
    private Playhead playhead;
    private Playhead fadingPlayhead;
    private LocalTransform[] fadingPose = [];
    private float fadeLength;
    private float fadeTime;
    private bool hasPose;

    private float pauseLeft;
    private float secondsToCatchUp;

    private float travelMetres;
    private float travelLength;
    private float travelTime;

    /// <summary>Tag of the current state. During a fade, this is the state that fades out.</summary>
    public int CurrentTag => CurrentState?.Tag ?? 0;

    /// <summary>Tag of the state that fades in, or 0 if there is no fade.</summary>
    public int NextTag => nextState?.Tag ?? 0;

    public bool IsFading => nextState != null;

    /// <summary>Name of the current state. During a fade, this is the state that fades in.</summary>
    public string StateName => (nextState ?? CurrentState)?.Name ?? "";

    /// <summary>How many times the clip of the state <see cref="StateName"/> has played, with fractions.</summary>
    public float Progress => playhead.Progress;

    private AnimatorState? CurrentState => currentState ?? Graph.OrNull()?.Entry;

    public float GetFloat(int parameter)
    {
        if (parameters.TryGetValue(parameter, out float value))
            return value;
        return Graph.OrNull()?.Defaults.GetValueOrDefault(parameter) ?? 0;
    }

    public int GetInt(int parameter) => (int)GetFloat(parameter);

    public void SetFloat(int parameter, float value) => parameters[parameter] = value;

    public void SetInt(int parameter, int value) => SetFloat(parameter, value);

    public void SetBool(int parameter, bool value) => SetFloat(parameter, value ? 1 : 0);

    /// <summary>Changes to a state without a transition, for cutscenes and menus.</summary>
    public void Play(string state, float fade = 0.1f)
    {
        var found = Graph.OrNull()?.Find(state);
        if (found == null)
        {
            Log.Error($"{this} has no state \"{state}\"");
            return;
        }

        Prepare();
        Enter(found, fade, isCut: true);
    }

    /// <summary>
    /// Moves the figure forward while its clip plays, fast at first and then slower. Clips call this in an event, for
    /// example for a dodge. The movement ends early if the state changes.
    /// </summary>
    public void Travel(float metres, float seconds)
    {
        travelMetres = metres;
        travelLength = seconds;
        travelTime = 0;
    }

    /// <summary>
    /// Stops the animation for a moment, as if the weapon met resistance. It then plays faster until it has caught up,
    /// so that an attack takes no longer than without the pause. Other pauses are ignored meanwhile. A change of state
    /// ends the pause.
    /// </summary>
    public void PauseFor(float seconds)
    {
        bool isCatchingUp = secondsToCatchUp > 0;
        if (!isCatchingUp)
            pauseLeft = MathF.Max(pauseLeft, seconds);
    }

    /// <summary>Changes the state if a transition is possible, and plays the animation of this frame.</summary>
    internal void Step(float seconds)
    {
        if (!Graph.Exists())
            return;
        Prepare();
        var activeState = nextState ?? currentState!;
        var transition = FindTransition(Graph.FromAnywhere, except: activeState)
            ?? FindTransition(activeState.Transitions, except: null);
        if (transition != null)
            Enter(transition.To, transition.Fade, transition.Cut);

        // An event can hide the figure or reset the animator, which ends the loop.
        float secondsLeft = ApplyPause(seconds * Speed);
        do
        {
            secondsLeft -= PlayToNextEvent(secondsLeft);
        } while (secondsLeft > 0 && IsShown && currentState != null);
    }

    protected override void OnHidden()
    {
        base.OnHidden();

        // A disabled animator on an active object only stands still.
        if (Owner.ActiveInTree)
            return;
        parameters.Clear();
        currentState = null;
        nextState = null;
        hasPose = false;
    }

    /// <summary>
    /// Plays the animation up to its next event or for <paramref name="maxSeconds"/>, and returns the seconds played.
    /// So the figure is in the right pose for each event, however long the frame is.
    /// </summary>
    private float PlayToNextEvent(float maxSeconds)
    {
        var collisions = Client.State<ContinuousCollisions>();
        float stateSpeed = SpeedOf((nextState ?? currentState)!);
        float secondsToEvent = playhead.SecondsToEvent / stateSpeed;
        bool canWeaponHit = secondsToEvent < float.MaxValue && collisions.HasWeaponBelow(Owner);

        float step = MathF.Min(maxSeconds, MathF.Max(secondsToEvent, 0) + MinStep);
        if (canWeaponHit)
            step = MathF.Min(step, MaxStepWithWeapon);

        // The clip that fades out may still call its events, but must not move the figure any more.
        fadingPlayhead.Advance(step * SpeedOf(currentState!), dueEvents);
        dueEvents.RemoveAll(static call => call.Name == nameof(Travel));

        playhead.Advance(step * stateSpeed, dueEvents);
        UpdatePose(step);
        ContinueTravel(step * stateSpeed);
        if (canWeaponHit)
            collisions.TestWeapons(Owner);

        for (int i = 0; i < dueEvents.Count && IsShown; i++)
            dueEvents[i].SendTo(Owner);

        // An event may have switched a weapon on. This remembers where the weapon is now, because its way begins here.
        if (dueEvents.Count > 0)
            collisions.TestWeapons(Owner);
        dueEvents.Clear();
        return step;
    }

    /// <summary>
    /// Returns the speed of a state. Large figures take longer steps, so they walk more slowly. Otherwise their feet
    /// would slide over the ground.
    /// </summary>
    private float SpeedOf(AnimatorState state)
    {
        float scale = Owner.LocalScale.Z;
        return state.IsGait && scale > 0 ? state.Speed / scale : state.Speed;
    }

    /// <summary>Finds the bones if the model is new, and enters the first state if there is none yet.</summary>
    private void Prepare()
    {
        if (rig == null || rig.Model != Model)
        {
            rig = new Rig(Model, Owner);
            fadingPose = [.. rig.Rest];
            currentState = null;
            hasPose = false;
        }

        if (currentState == null)
            Enter(Graph!.Entry, fade: 0, isCut: true);
    }

    /// <summary>Returns the first transition whose conditions are fulfilled, or null if there is none.</summary>
    /// <param name="except">Transitions to this state are skipped.</param>
    private AnimatorTransition? FindTransition(List<AnimatorTransition> transitions, AnimatorState? except)
    {
        foreach (var transition in transitions)
        {
            if (!ReferenceEquals(transition.To, except) && IsPossible(transition))
                return transition;
        }

        return null;
    }

    private bool IsPossible(AnimatorTransition transition)
    {
        if (playhead.Progress < transition.MinProgress)
            return false;
        foreach (var condition in transition.Conditions)
        {
            if (!condition.IsTrueFor(GetFloat(condition.Parameter)))
                return false;
        }

        return true;
    }

    /// <summary>Begins a state, and the fade to it.</summary>
    /// <param name="isCut">True to end the old state at once, so that only its last pose fades out.</param>
    private void Enter(AnimatorState state, float fade, bool isCut)
    {
        isCut |= !hasPose || fade <= 0;

        // If this interrupts another fade, the pose that it had reached fades out. No single clip could produce it.
        bool wasFading = fadeTime < fadeLength;
        fadingPlayhead = isCut || wasFading ? default : playhead;
        rig!.Pose.CopyTo(fadingPose, 0);
        fadeTime = 0;
        fadeLength = hasPose ? fade : 0;

        playhead = new Playhead(FindClipOf(state), state.Loop);
        travelMetres = 0;
        travelLength = 0;
        travelTime = 0;
        pauseLeft = 0;
        secondsToCatchUp = 0;

        if (isCut)
        {
            currentState = state;
            nextState = null;
        }
        else
        {
            nextState = state;
        }
    }

    /// <summary>
    /// Returns how many seconds of the animation to play in this frame: fewer during a pause, and more afterwards until
    /// the animation has caught up.
    /// </summary>
    private float ApplyPause(float seconds)
    {
        float pausedSeconds = MathF.Min(pauseLeft, seconds);
        float playedSeconds = seconds - pausedSeconds;
        float extraSeconds = MathF.Min(secondsToCatchUp, playedSeconds * CatchUpSpeed);
        pauseLeft -= pausedSeconds;
        secondsToCatchUp = secondsToCatchUp + pausedSeconds - extraSeconds;
        return playedSeconds + extraSeconds;
    }

    /// <summary>Moves the figure by the part of a <see cref="Travel"/> that belongs to these seconds.</summary>
    private void ContinueTravel(float seconds)
    {
        if (travelTime >= travelLength)
            return;

        // The way that is left shrinks with the square of the time that is left, so the movement slows down to its end.
        float shareLeftBefore = 1 - travelTime / travelLength;
        travelTime = MathF.Min(travelTime + seconds, travelLength);
        float shareLeftNow = 1 - travelTime / travelLength;
        float share = shareLeftBefore * shareLeftBefore - shareLeftNow * shareLeftNow;
        Owner.Get<NavAgent>().OrNull()?.Carry(Owner.Forward * travelMetres * share * Owner.WorldScale.Z);
    }

    /// <summary>Moves the bones to where the clip has them now, mixed with the old state during a fade.</summary>
    private void UpdatePose(float seconds)
    {
        fadeTime += seconds;
        rig!.Sample(playhead, rig.Pose);
        if (fadeTime < fadeLength)
        {
            rig.Sample(fadingPlayhead, fadingPose);
            if (playhead.Clip != null)
                rig.BlendFrom(fadingPose, Easing.SmoothStep(fadeTime / fadeLength));
        }
        else
        {
            currentState = nextState ?? currentState;
            nextState = null;
            fadingPlayhead = default;
        }

        rig.Apply();
        hasPose = true;
    }

    /// <summary>
    /// Returns the first clip of the state that the model has, or null if there is none. If the state has a variant n,
    /// the clip "name_n" is preferred.
    /// </summary>
    private Clip? FindClipOf(AnimatorState state)
    {
        if (!Model.Exists())
            return null;
        foreach (string name in state.ClipNames)
        {
            var variant = state.VariantParameter == 0 ? null : Model.FindClip(name, GetInt(state.VariantParameter));
            var clip = variant ?? Model.FindClip(name);
            if (clip != null)
                return clip;
        }

        return null;
    }
}
