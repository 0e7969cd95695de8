using System.Runtime.CompilerServices;

namespace Orvane.Engine;

/// <summary>
/// A part of a scene object that adds data and behaviour. Layouts set its fields (see <see cref="ContentAttribute"/>),
/// and the engine calls the methods that begin with "On", its hooks.
/// </summary>
public abstract partial class Component : EngineObject
{
    internal FrameListIndexes IndexInFrameList;
    internal int CoroutineCount;

    private bool enabled = true;

    public SceneObject Owner { get; internal set; } = null!;

    /// <summary>
    /// A component that is not enabled counts as hidden, and its frame hooks don't run. Its coroutines continue.
    /// </summary>
    public bool Enabled
    {
        get => enabled;
        set
        {
            enabled = value;
            RefreshShown();
        }
    }

    /// <summary>
    /// True while the component is enabled and its object is active. <see cref="OnShown"/> and <see cref="OnHidden"/>
    /// announce the changes.
    /// </summary>
    public bool IsShown { get; private set; }

    /// <summary>
    /// Starts a coroutine, which runs to its first wait inside this call. It stops when this component is destroyed.
    /// </summary>
    public Coroutine Start(IEnumerator steps) => Client.Current.Coroutines.Start(this, steps);

    public void StopCoroutines() => Client.Current.Coroutines.StopAllOf(this);

    /// <summary>
    /// Runs the action once at the end of this frame. Keep the delegate in a field, so that the call allocates nothing.
    /// </summary>
    public void AtEndOfFrame(Action action) => Client.Current.Coroutines.AtEndOfFrame(this, action);

    /// <summary>Destroys this component at the end of the frame. Its object stays.</summary>
    public void Remove()
    {
        if (Lifecycle != Lifecycle.Alive)
            return;
        Lifecycle = Lifecycle.PendingDestroy;
        Client.Current.World.DestroyAtEndOfFrame(this);
    }

    public override string ToString() => $"{GetType().Name} on {Owner}";

    /// <summary>
    /// Called once, when the object is created or, if it was created inactive, when it becomes active for the first
    /// time. Parents get the call before their children.
    /// </summary>
    protected virtual void OnCreate() { }

    /// <summary>Called whenever the component becomes shown (see <see cref="IsShown"/>).</summary>
    protected virtual void OnShown() { }

    /// <summary>Called once, before the first <see cref="OnFrame"/>.</summary>
    protected virtual void OnFirstFrame() { }

    /// <summary>Called before each step of the physics, every 0.02 game seconds.</summary>
    protected virtual void OnFixedFrame() { }

    /// <summary>Called in every frame while the component is shown.</summary>
    protected virtual void OnFrame() { }

    /// <summary>Called in every frame after coroutines, navigation and animation have moved the objects.</summary>
    protected virtual void OnLateFrame() { }

    /// <summary>Called whenever the component is no longer shown, also before it is destroyed.</summary>
    protected virtual void OnHidden() { }

    /// <summary>
    /// Called before the component is destroyed, if <see cref="OnCreate"/> has run. Children get the call before their
    /// parents, and all objects that are destroyed together still exist.
    /// </summary>
    protected virtual void OnDestroyed() { }

    /// <summary>Called when the computer goes to sleep or wakes up. See <see cref="Client.IsPaused"/>.</summary>
    protected virtual void OnAppPause(bool paused) { }

    /// <summary>Called when the window is minimised or restored.</summary>
    protected virtual void OnMinimise(bool minimised) { }

    /// <summary>Called when the game closes, before any object is destroyed.</summary>
    protected virtual void OnAppQuit() { }

    /// <summary>Runs a hook, and logs its exception, if it throws one. Before OnCreate, no other hook runs.</summary>
    internal void Call(Hook hook)
    {
        if (startState == StartState.New)
            return;
        try
        {
            switch (hook)
            {
                case Hook.FixedFrame:
                    OnFixedFrame();
                    break;
                case Hook.Frame:
                    OnFrame();
                    break;
                case Hook.LateFrame:
                    OnLateFrame();
                    break;
                case Hook.FirstFrame:
                    OnFirstFrame();
                    break;
                case Hook.Create:
                    OnCreate();
                    break;
                case Hook.Shown:
                    OnShown();
                    break;
                case Hook.Hidden:
                    OnHidden();
                    break;
                case Hook.Destroyed:
                    OnDestroyed();
                    break;
                case Hook.AppPause:
                    OnAppPause(true);
                    break;
                case Hook.AppResume:
                    OnAppPause(false);
                    break;
                case Hook.Minimise:
                    OnMinimise(true);
                    break;
                case Hook.Restore:
                    OnMinimise(false);
                    break;
                case Hook.AppQuit:
                    OnAppQuit();
                    break;
            }
        }
        catch (Exception failure)
        {
            Log.Error($"On{GetMethodOf(hook)} of {this} failed", failure);
        }
    }

    /// <summary>Returns the hook whose method is called, because two pairs of hooks share one method.</summary>
    private static Hook GetMethodOf(Hook hook) =>
        hook switch
        {
            Hook.AppResume => Hook.AppPause,
            Hook.Restore => Hook.Minimise,
            _ => hook,
        };

    /// <summary>
    /// Index of the component in the list of each hook that runs in every frame: [0] OnFixedFrame, [1] OnFrame, [2]
    /// OnLateFrame.
    /// </summary>
    [InlineArray(3)]
    internal struct FrameListIndexes
    {
        private int firstIndex;
    }
}
