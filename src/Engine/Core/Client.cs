using System.Collections.Concurrent;
using System.Diagnostics;

namespace Orvane.Engine;

/// <summary>
/// One running game. Everything that changes hangs on it, so several clients and the service fit in one process: static
/// members throughout the engine and the game only read from <see cref="Current"/>.
/// </summary>
public sealed class Client : IDisposable
{
    [ThreadStatic, ProcessWide]
    private static Client? current;

    [ThreadStatic, ProcessWide]
    private static bool isThreadTaken;

    [ProcessWide]
    private static int slotCount;

    private readonly ConcurrentQueue<Action> posted = new();
    private readonly List<object> statesByAge = [];
    private object?[] states = new object?[64];
    private int backgroundWork;
    private bool hasKeys = true;
    private bool isLeft;
    private bool ended;

    /// <summary>Makes a client, which becomes the calling thread's current one.</summary>
    public Client() => current = this;

    public static Client Current =>
        current
        ?? throw new InvalidOperationException(
            "This thread has no client. Keep the client beforehand and hand over through its Post."
        );

    public static bool HasCurrent => current != null;

    public LogBook Log { get; } = new();

    /// <summary>Brings what stands open up to date, after all that a frame changes and before it is laid out.</summary>
    public Action? Refresh { get; set; }

    /// <summary>Set by the window; without it frames run unseen.</summary>
    public Action? Draw { get; set; }

    /// <summary>Other clients and a service run beside it, all of which a collection of its own would stop.</summary>
    public bool SharesProcess { get; set; }

    /// <summary>Its machine sleeps, or its process was stopped.</summary>
    public bool IsPaused { get; private set; }

    /// <summary>Nobody sees the game, which plays on undrawn.</summary>
    public bool IsMinimised { get; private set; }

    /// <summary>
    /// For how long another window has had the keys and nothing was pressed in this one. 0 while the player is here.
    /// </summary>
    public float SecondsLeftAlone { get; private set; }

    /// <summary>The game is minimised, or another window has the keys.</summary>
    public bool IsPlayerAway => IsMinimised || SecondsLeftAlone > 0;

    /// <summary>
    /// Whether nothing may happen now that the player does not see: then time stands still while the game is minimised
    /// or left alone.
    /// </summary>
    public Func<bool>? WaitsForEyes { get; set; }

    public bool WantsToQuit { get; private set; }

    /// <summary>
    /// What a quit would lose and a hook cannot save, because it takes frames. It gives none when all is saved.
    /// </summary>
    public Func<Coroutine?>? WorkBeforeQuit { get; set; }

    /// <summary>
    /// True from the quit hooks on. Objects then go in any order, so a destroy hook can rely on no manager.
    /// </summary>
    public bool HasQuit => ended;

    /// <summary>
    /// Whether another thread still owes this client an answer. Tests let real time pass while it does.
    /// </summary>
    public bool HasBackgroundWork => Volatile.Read(ref backgroundWork) > 0;

    internal Clock Clock { get; } = new();
    internal ObjectWorld World { get; } = new();
    internal CoroutineRunner Coroutines { get; } = new();

    /// <summary>
    /// The current client's one <typeparamref name="T"/>, made at first use and disposed with the client.
    /// </summary>
    public static T State<T>()
        where T : class, new()
    {
        var client = Current;
        int slot = Slot<T>.Index;
        return slot < client.states.Length && client.states[slot] is T state ? state : client.Keep(slot, new T());
    }

    public void MakeCurrent()
    {
        if (isThreadTaken && current != this)
        {
            throw new InvalidOperationException(
                "This thread works for one client alone. Read what you need of another before you hand work over to it."
            );
        }

        current = this;
    }

    /// <summary>
    /// Keeps the calling thread for this client: to make another current there is a mistake from now on.
    /// </summary>
    public void TakeThread()
    {
        MakeCurrent();
        isThreadTaken = true;
    }

    /// <summary>Runs the action on the main thread at the start of the next frame. Any thread may call this.</summary>
    public void Post(Action action) => posted.Enqueue(action);

    public void BeginBackgroundWork() => Interlocked.Increment(ref backgroundWork);

    public void EndBackgroundWork() => Interlocked.Decrement(ref backgroundWork);

    /// <summary>
    /// While the game is paused its time stands still and nothing is drawn, but it hears what arrives and can answer.
    /// </summary>
    public void Frame(float realSeconds)
    {
        MakeCurrent();
        SecondsLeftAlone = isLeft ? SecondsLeftAlone + realSeconds : 0;
        Clock.Advance(realSeconds, standsStill: IsPaused || IsPlayerAway && WaitsForEyes?.Invoke() == true);

        Input.BeginFrame();
        RunPosted();
        Ui.DispatchInput();

        // Where nothing manages the windows, one that has lost the keys may never get them back. The first frame may
        // still hold the press that led away.
        isLeft &= !Input.WasAnyPressed || SecondsLeftAlone <= realSeconds;
        World.RunFirstFrames();
        while (Clock.BeginFixedStep())
        {
            World.Run(Hook.FixedFrame);
            Physics.Step();
        }

        World.RunFirstFrames();
        World.Run(Hook.Frame);
        Tweens.Step();
        Coroutines.ResumeForFrame();
        Navigation.Step();
        Animation.Step();
        World.Run(Hook.LateFrame);
        State<ContinuousCollisions>().Step();
        Effects.Step();
        Refresh?.Invoke();
        Ui.Layout();
        if (!IsPaused && !IsMinimised)
            Draw?.Invoke();
        Coroutines.ResumeAtEndOfFrame();
        World.RemoveDoomed(Clock.Now);
    }

    public void SetPaused(bool paused)
    {
        if (paused == IsPaused)
            return;
        MakeCurrent();
        IsPaused = paused;
        Log.Write(LogLevel.Info, paused ? "Paused" : "Resumed");
        World.Notify(paused ? Hook.AppPause : Hook.AppResume);
    }

    public void SetMinimised(bool minimised)
    {
        if (minimised == IsMinimised)
            return;
        MakeCurrent();
        IsMinimised = minimised;
        World.Notify(minimised ? Hook.Minimise : Hook.Restore);
    }

    /// <param name="keys">Whether the window has the keys, or does not know better.</param>
    public void SetFocused(bool keys)
    {
        if (keys != hasKeys)
            (hasKeys, isLeft) = (keys, !keys);
    }

    /// <summary>Asks whoever runs the frames to stop after this one.</summary>
    public void RequestQuit() => WantsToQuit = true;

    /// <summary>
    /// Runs frames until <see cref="WorkBeforeQuit"/> has ended, but no longer than <paramref name="patience"/>. Calls
    /// it again every second, so that it can repeat what has failed.
    /// </summary>
    public void WindDown(TimeSpan patience)
    {
        MakeCurrent();
        RequestQuit();
        for (var waited = Stopwatch.StartNew(); waited.Elapsed < patience && WorkBeforeQuit?.Invoke() is { } work; )
        {
            SetPaused(false);
            bool hasEnded = SpinWait.SpinUntil(
                () =>
                {
                    Frame(0);
                    return work.IsDone;
                },
                TimeSpan.FromSeconds(1)
            );
            if (hasEnded)
                return;
        }
    }

    /// <summary>Ends the game in order: quit hooks, then every object, then the client's states.</summary>
    public void Dispose()
    {
        if (ended)
            return;
        ended = true;
        var before = current;
        MakeCurrent();
        World.Notify(Hook.AppQuit);
        World.DestroyRoots(alsoKept: true);
        for (int i = statesByAge.Count - 1; i >= 0; i--)
            (statesByAge[i] as IDisposable)?.Dispose();
        Log.Dispose();
        current = before == this ? null : before;
    }

    private T Keep<T>(int slot, T state)
        where T : class
    {
        if (slot >= states.Length)
            Array.Resize(ref states, slot * 2);
        states[slot] = state;
        statesByAge.Add(state);
        return state;
    }

    private void RunPosted()
    {
        // What is posted meanwhile waits for the next frame, so an action that posts itself can't hold this one.
        for (int due = posted.Count; due > 0 && posted.TryDequeue(out var action); due--)
            SafeCall.Run(action, "posted action");
    }

    private static class Slot<T>
    {
        public static readonly int Index = Interlocked.Increment(ref slotCount);
    }
}
