using System.Runtime.CompilerServices;

namespace Orvane.Engine;

/// <summary>
/// A behaviour on a scene object. Layouts fill its fields (see <see cref="ContentAttribute"/>); the engine calls its
/// hooks.
/// </summary>
public abstract partial class Component : EngineObject
{
    internal FramePlaces Places;
    internal int RoutineCount;

    private bool enabled = true;

    public SceneObject Owner { get; internal set; } = null!;

    /// <summary>Switched off, it counts as hidden and gets no frame hooks; its routines go on.</summary>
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
    /// Between <see cref="OnShown"/> and <see cref="OnHidden"/>: switched on, on an object that is active in the tree.
    /// </summary>
    public bool IsShown { get; private set; }

    /// <summary>Runs the routine at once up to its first wait. It dies with this component.</summary>
    public Coroutine Start(IEnumerator steps) => Client.Current.Coroutines.Start(this, steps);

    public void StopCoroutines() => Client.Current.Coroutines.StopAllOf(this);

    /// <summary>
    /// Runs the action once when this frame ends. Keep the delegate in a field, and no garbage is made.
    /// </summary>
    public void AtEndOfFrame(Action action) => Client.Current.Coroutines.AtEndOfFrame(this, action);

    /// <summary>Takes this component alone off its object at the end of the frame.</summary>
    public void Remove()
    {
        if (Lifecycle != Lifecycle.Alive)
            return;
        Lifecycle = Lifecycle.PendingDestroy;
        Client.Current.World.Doom(this);
    }

    public override string ToString() => $"{GetType().Name} on {Owner}";

    /// <summary>
    /// Once, inside the call that makes the object; for an inactive one at its first activation. Parents come first.
    /// </summary>
    protected virtual void OnCreate() { }

    protected virtual void OnShown() { }

    protected virtual void OnFirstFrame() { }

    protected virtual void OnFixedFrame() { }

    protected virtual void OnFrame() { }

    protected virtual void OnLateFrame() { }

    protected virtual void OnHidden() { }

    /// <summary>
    /// Only after <see cref="OnCreate"/>. Children come first, and all that goes with this one is still present.
    /// </summary>
    protected virtual void OnDestroyed() { }

    protected virtual void OnAppPause(bool paused) { }

    protected virtual void OnMinimise(bool minimised) { }

    protected virtual void OnAppQuit() { }

    internal void Call(Hook hook)
    {
        if (stage == Stage.New)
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
            var declared = hook switch
            {
                Hook.AppResume => Hook.AppPause,
                Hook.Restore => Hook.Minimise,
                _ => hook,
            };
            Log.Error($"On{declared} of {this} failed", failure);
        }
    }

    /// <summary>Where the component stands in each of the three per-frame lists.</summary>
    [InlineArray(3)]
    internal struct FramePlaces
    {
        private int place;
    }
}
