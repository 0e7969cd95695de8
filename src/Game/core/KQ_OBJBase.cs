namespace Orvane.Game;

/// <summary>
/// The root of the game's own components: callbacks by name, labels, effects and the way to the game room.
/// </summary>
public partial class KQ_OBJBase : Component
{
    /// <summary>The kind under which records name this object; only units keep what is written.</summary>
    public virtual KQ_NetOBJType a_eNetHostTYPE
    {
        get => KQ_NetOBJType.None;
        set { }
    }

    public virtual long a_lNetHostID => 0;

    /// <summary>The current screen's controller. The window is <see cref="Engine.Screen"/>.</summary>
    protected static KQ_UIBase? CurrentScreen => KQ_UIBase.a_vCurrentUI.OrNull();

    /// <summary>None for a missing target. Write the operation's name with <c>nameof</c>.</summary>
    public virtual Callback? CreateEventDelegate(Component? vTarget, string strMethod, params object?[]? vPARAMs) =>
        vTarget.Exists() ? new Callback(vTarget, strMethod, vPARAMs) : null;

    public virtual void ExecDelegate(Callback? vDelegate) => vDelegate?.Run();

    public virtual void ExecDelegates(IReadOnlyList<Callback?>? vDelegates) => KQ_DirectDelegate.RunAll(vDelegates);

    /// <summary>Whether the callback is the plain self-destruction of exactly that object.</summary>
    public virtual bool IsDestroyMethod(Callback? vDelegate, SceneObject? vOBJ) =>
        vDelegate is { OperationName: nameof(KQ_GameObjCtrl.Destroy), Target: KQ_GameObjCtrl vHolder }
        && vHolder.GetType() == typeof(KQ_GameObjCtrl)
        && vHolder.Owner == vOBJ;

    /// <summary>Stops or resumes scaled time. A screen that uses the network can't be stopped.</summary>
    public virtual void SetPause(bool bPause) => KQ_TimeMGR.a_inst.ResetTimeScale(bPause ? 0 : 1);

    protected override void OnCreate()
    {
        base.OnCreate();
        if (this is ILiveView vView)
            LiveViews.Add(vView);
    }

    public virtual T InitCtrl<T>()
        where T : Component, new() => Owner.GetOrAdd<T>();

    public virtual void ActivateComponents<T>(bool bActive)
        where T : Component
    {
        foreach (var vComponent in Owner.Components.ToArray().OfType<T>())
            vComponent.Enabled = bActive;
    }

    public virtual SceneObject GetDockingPoint(int iIndex) => Owner;
}
