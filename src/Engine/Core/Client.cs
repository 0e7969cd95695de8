using System.Collections.Concurrent;
using System.Diagnostics;

namespace Orvane.Engine;

/// <summary>
/// One running game with its clock, log, scene objects and all other state. Static members of the engine and the game
/// (for example <see cref="Time"/>) keep no state themselves but read it from <see cref="Current"/>, so that several
/// clients and the service can run in one process.
/// </summary>
public sealed class Client : IDisposable
{
    [ThreadStatic, ProcessWide]
    private static Client? current;

    [ThreadStatic, ProcessWide]
    private static bool isThreadTaken;

    [ProcessWide]
    private static int slotCount;

    private readonly ConcurrentQueue<Action> postedActions = new();
    private readonly List<object> statesInCreationOrder = [];
    private object?[] states = new object?[64];
    private int runningBackgroundJobs;
    private bool hasKeyboardFocus = true;
    private bool isOtherWindowInUse;

    /// <summary>Creates a client and makes it the current client of the calling thread.</summary>
    public Client() => current = this;

    /// <summary>The client that the calling thread works for.</summary>
    public static Client Current =>
        current
        ?? throw new InvalidOperationException(
            "This thread has no client. Keep the client beforehand and hand over through its Post."
        );

    public static bool HasCurrent => current != null;

    public LogBook Log { get; } = new();

    /// <summary>
    /// Called in every frame after all game code has run and before the widgets are laid out. The game updates its open
    /// views here.
    /// </summary>
    public Action? Refresh { get; set; }

    /// <summary>Draws the frame. The window sets this; without a window, as in tests, nothing is drawn.</summary>
    public Action? Draw { get; set; }

    /// <summary>
    /// True if other clients or the service run in the same process. A forced garbage collection would stop them all,
    /// so this client then does none.
    /// </summary>
    public bool SharesProcess { get; set; }

    /// <summary>True while the computer is asleep or the operating system has suspended the game.</summary>
    public bool IsPaused { get; private set; }

    /// <summary>True while the window is minimised. The game keeps running but is not drawn.</summary>
    public bool IsMinimised { get; private set; }

    /// <summary>
    /// Real seconds since the player switched to another window. 0 while this window has the keyboard focus or gets
    /// other input.
    /// </summary>
    public float SecondsLeftAlone { get; private set; }

    /// <summary>True if the window is minimised or the player has switched to another window.</summary>
    public bool IsPlayerAway => IsMinimised || SecondsLeftAlone > 0;

    /// <summary>
    /// Returns true if the game must not go on without the player, for example in the middle of a fight. Game time then
    /// stands still while <see cref="IsPlayerAway"/>.
    /// </summary>
    public Func<bool>? WaitsForEyes { get; set; }

    public bool WantsToQuit { get; private set; }

    /// <summary>
    /// Starts to save what the player would lose by quitting now, and returns the coroutine to wait for. Returns null
    /// if everything is saved. Use this instead of <see cref="Component.OnAppQuit"/> for work that takes several
    /// frames.
    /// </summary>
    public Func<Coroutine?>? WorkBeforeQuit { get; set; }

    /// <summary>
    /// True as soon as the quit hooks run. All objects are then destroyed in no particular order, so a component that
    /// is being destroyed cannot rely on others.
    /// </summary>
    public bool HasQuit { get; private set; }

    /// <summary>True while another thread works for this client. Tests wait for it in real time.</summary>
    public bool HasBackgroundWork => Volatile.Read(ref runningBackgroundJobs) > 0;

    internal Clock Clock { get; } = new();
    internal ObjectWorld World { get; } = new();
    internal CoroutineRunner Coroutines { get; } = new();

    /// <summary>
    /// Returns the current client's only instance of <typeparamref name="T"/>. It is created at first use and disposed
    /// with the client.
    /// </summary>
    public static T State<T>()
        where T : class, new()
    {
        var client = Current;
        int slot = Slot<T>.Index;
        if (slot < client.states.Length && client.states[slot] is T state)
            return state;
        return client.AddState(slot, new T());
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
    /// Reserves the calling thread for this client. <see cref="MakeCurrent"/> of any other client throws on this thread
    /// from now on.
    /// </summary>
    public void TakeThread()
    {
        MakeCurrent();
        isThreadTaken = true;
    }

    /// <summary>Runs the action on the main thread at the start of the next frame. Any thread may call this.</summary>
    public void Post(Action action) => postedActions.Enqueue(action);

    public void BeginBackgroundWork() => Interlocked.Increment(ref runningBackgroundJobs);

    public void EndBackgroundWork() => Interlocked.Decrement(ref runningBackgroundJobs);

    /// <summary>
    /// Runs one frame: input, game code, physics, animation, layout and drawing. While the game is paused, game time
    /// stands still and nothing is drawn, but posted results of other threads still arrive and coroutines can react.
    /// </summary>
    public void Frame(float realSeconds)
    {
        MakeCurrent();
        AdvanceClock(realSeconds);

        Input.BeginFrame();
        RunPostedActions();
        Ui.DispatchInput();
        DetectReturnOfPlayer(realSeconds);

        World.RunFirstFrames();
        while (Clock.BeginFixedStep())
        {
            World.RunFrameHook(Hook.FixedFrame);
            Physics.Step();
        }

        // Fixed steps can create components, which need their first frame before OnFrame.
        World.RunFirstFrames();
        World.RunFrameHook(Hook.Frame);
        Tweens.Step();
        Coroutines.ResumeForFrame();
        Navigation.Step();
        Animation.Step();

        // All objects have moved now, so that a camera can follow them, and weapons can hit them where they are drawn.
        World.RunFrameHook(Hook.LateFrame);
        State<ContinuousCollisions>().Step();
        Effects.Step();

        // All game code has run, so the views can show its results.
        Refresh?.Invoke();
        Ui.Layout();
        if (!IsPaused && !IsMinimised)
            Draw?.Invoke();

        Coroutines.ResumeAtEndOfFrame();
        World.DestroyPending(Clock.Now);
    }

    public void SetPaused(bool paused)
    {
        if (paused == IsPaused)
            return;
        MakeCurrent();
        IsPaused = paused;
        Log.Write(LogLevel.Info, paused ? "Paused" : "Resumed");
        World.RunOnAll(paused ? Hook.AppPause : Hook.AppResume);
    }

    public void SetMinimised(bool minimised)
    {
        if (minimised == IsMinimised)
            return;
        MakeCurrent();
        IsMinimised = minimised;
        World.RunOnAll(minimised ? Hook.Minimise : Hook.Restore);
    }

    /// <summary>Tells the client whether its window has the keyboard focus.</summary>
    /// <param name="keys">True also if the system does not report which window has the focus.</param>
    public void SetFocused(bool keys)
    {
        if (keys == hasKeyboardFocus)
            return;
        hasKeyboardFocus = keys;
        isOtherWindowInUse = !keys;
    }

    /// <summary>Asks the program to run no more frames after this one.</summary>
    public void RequestQuit() => WantsToQuit = true;

    /// <summary>
    /// Runs frames before the game closes until <see cref="WorkBeforeQuit"/> is done, but no longer than
    /// <paramref name="patience"/>. Calls <see cref="WorkBeforeQuit"/> again every second, so that a failed attempt to
    /// save is repeated.
    /// </summary>
    public void WindDown(TimeSpan patience)
    {
        MakeCurrent();
        RequestQuit();
        var waited = Stopwatch.StartNew();
        while (waited.Elapsed < patience)
        {
            var work = WorkBeforeQuit?.Invoke();
            if (work == null)
                return;

            SetPaused(false);
            bool isDone = SpinWait.SpinUntil(() => RunFrameAndCheck(work), TimeSpan.FromSeconds(1));
            if (isDone)
                return;
        }
    }

    /// <summary>Ends the game: runs the quit hooks, destroys all objects, then disposes the client's states.</summary>
    public void Dispose()
    {
        if (HasQuit)
            return;
        HasQuit = true;
        var previousClient = current;
        MakeCurrent();
        World.RunOnAll(Hook.AppQuit);
        World.DestroyRoots(alsoKept: true);

        // The last created state goes first, because it may still use older ones.
        for (int i = statesInCreationOrder.Count - 1; i >= 0; i--)
            (statesInCreationOrder[i] as IDisposable)?.Dispose();
        Log.Dispose();
        current = previousClient == this ? null : previousClient;
    }

    private T AddState<T>(int slot, T state)
        where T : class
    {
        if (slot >= states.Length)
            Array.Resize(ref states, slot * 2);
        states[slot] = state;
        statesInCreationOrder.Add(state);
        return state;
    }

    private void AdvanceClock(float realSeconds)
    {
        SecondsLeftAlone = isOtherWindowInUse ? SecondsLeftAlone + realSeconds : 0;
        bool isFrozen = IsPaused || IsPlayerAway && WaitsForEyes?.Invoke() == true;
        Clock.Advance(realSeconds, isFrozen);
    }

    /// <summary>
    /// Counts the player as back as soon as the game gets input. On systems without a window manager the window may
    /// never get the keyboard focus back, although the player uses it again.
    /// </summary>
    private void DetectReturnOfPlayer(float realSeconds)
    {
        // The first frame after the switch may still contain the key press or click that led to the other window.
        bool isFirstFrameAway = SecondsLeftAlone <= realSeconds;
        if (Input.WasAnyPressed && !isFirstFrameAway)
            isOtherWindowInUse = false;
    }

    private void RunPostedActions()
    {
        // Only the actions that are already waiting run now. Otherwise an action that posts itself again would never
        // let the frame end.
        int waitingCount = postedActions.Count;
        for (int i = 0; i < waitingCount && postedActions.TryDequeue(out var action); i++)
            SafeCall.Run(action, "posted action");
    }

    private bool RunFrameAndCheck(Coroutine work)
    {
        Frame(0);
        return work.IsDone;
    }

    /// <summary>Gives each type of state its own index in <see cref="states"/>.</summary>
    private static class Slot<T>
    {
        public static readonly int Index = Interlocked.Increment(ref slotCount);
    }
}
