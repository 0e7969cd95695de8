namespace Orvane.Engine;

// Decides when the hooks of a component run, from OnCreate to OnDestroyed.
public abstract partial class Component
{
    private StartState startState;
    private int overriddenHooks;

    private enum StartState : byte
    {
        /// <summary>OnCreate has not run yet, because the object has never been active.</summary>
        New,

        /// <summary>OnCreate has run, but OnFirstFrame has not.</summary>
        Created,

        /// <summary>The hooks of every frame run while the component is shown.</summary>
        Running,
    }

    /// <summary>Runs OnCreate when the object is active for the first time. Later calls do nothing.</summary>
    internal void Create()
    {
        bool isAlive = Lifecycle is Lifecycle.Alive or Lifecycle.PendingDestroy;
        if (startState != StartState.New || !isAlive || !Owner.ActiveInTree)
            return;

        overriddenHooks = OverriddenHooks.Of(GetType());
        startState = Overrides(Hook.FirstFrame) ? StartState.Created : StartState.Running;
        Call(Hook.Create);
    }

    /// <summary>
    /// Updates <see cref="IsShown"/> after a change of the object or of <see cref="Enabled"/>, and runs OnShown or
    /// OnHidden if it is different now.
    /// </summary>
    internal void RefreshShown()
    {
        bool isShown = startState != StartState.New && enabled && Lifecycle < Lifecycle.Dying && Owner.ActiveInTree;
        if (isShown == IsShown)
            return;

        IsShown = isShown;
        if (startState == StartState.Running)
            SetFrameHooks(isShown);
        else if (isShown)
            Client.Current.World.AwaitFirstFrame(this);
        Call(isShown ? Hook.Shown : Hook.Hidden);
    }

    /// <summary>
    /// Runs OnFirstFrame, and begins with the hooks of every frame. A component that was hidden in the meantime waits
    /// until it is shown again.
    /// </summary>
    internal void RunFirstFrame()
    {
        if (startState == StartState.Running || !IsShown)
            return;
        startState = StartState.Running;
        SetFrameHooks(true);
        Call(Hook.FirstFrame);
    }

    /// <summary>Runs OnHidden and OnDestroyed, and stops the component's coroutines. Later calls do nothing.</summary>
    internal void BeginDestroy()
    {
        if (Lifecycle >= Lifecycle.Dying)
            return;
        Lifecycle = Lifecycle.Dying;
        RefreshShown();
        Call(Hook.Destroyed);
        if (CoroutineCount > 0)
            StopCoroutines();
    }

    private bool Overrides(Hook hook) => (overriddenHooks & 1 << (int)hook) != 0;

    /// <summary>Starts or stops those hooks of every frame that the component's class overrides.</summary>
    private void SetFrameHooks(bool isActive)
    {
        for (var hook = Hook.FixedFrame; hook <= Hook.LateFrame; hook++)
        {
            if (Overrides(hook))
                Client.Current.World.SetFrameHook(this, hook, isActive);
        }
    }
}
