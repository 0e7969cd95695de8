namespace Orvane.Engine;

// The way of a component: made, created, shown and hidden as often as one likes, run from its first frame on, and gone.
public abstract partial class Component
{
    private Stage stage;
    private int overridden;

    private enum Stage : byte
    {
        New,
        Created,

        /// <summary>It has had its first frame, if it asked for one, and gets all others while it is shown.</summary>
        Running,
    }

    internal void Create()
    {
        if (stage != Stage.New || Lifecycle is not (Lifecycle.Alive or Lifecycle.PendingDestroy) || !Owner.ActiveInTree)
            return;
        overridden = OverriddenHooks.Of(GetType());
        stage = Overrides(Hook.FirstFrame) ? Stage.Created : Stage.Running;
        Call(Hook.Create);
    }

    internal void RefreshShown()
    {
        bool shown = stage != Stage.New && enabled && Lifecycle < Lifecycle.Dying && Owner.ActiveInTree;
        if (shown == IsShown)
            return;
        IsShown = shown;
        if (stage == Stage.Running)
            SetFrameHooks(shown);
        else if (shown)
            Client.Current.World.AwaitFirstFrame(this);
        Call(shown ? Hook.Shown : Hook.Hidden);
    }

    internal void RunFirstFrame()
    {
        if (stage == Stage.Running || !IsShown)
            return;
        stage = Stage.Running;
        SetFrameHooks(true);
        Call(Hook.FirstFrame);
    }

    internal void Die()
    {
        if (Lifecycle >= Lifecycle.Dying)
            return;
        Lifecycle = Lifecycle.Dying;
        RefreshShown();
        Call(Hook.Destroyed);
        if (RoutineCount > 0)
            StopCoroutines();
    }

    private bool Overrides(Hook hook) => (overridden & 1 << (int)hook) != 0;

    private void SetFrameHooks(bool on)
    {
        for (var hook = Hook.FixedFrame; hook <= Hook.LateFrame; hook++)
        {
            if (Overrides(hook))
                Client.Current.World.SetListed(this, hook, on);
        }
    }
}
