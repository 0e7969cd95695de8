namespace Orvane.Game;

/// <summary>
/// The base class of the game's managers, screens and components. It helps with callbacks, labels, effects, level
/// scripts and messages to the room.
/// </summary>
public partial class KQ_OBJBase : Component
{
    /// <summary>
    /// The kind of this object in records that are sent to other players. Only units can change it; others ignore it.
    /// </summary>
    public virtual KQ_NetOBJType a_eNetHostTYPE
    {
        get => KQ_NetOBJType.None;
        set { }
    }

    /// <summary>The id of this object in records that are sent to other players.</summary>
    public virtual long a_lNetHostID => 0;

    /// <summary>
    /// The current screen, or null while another scene loads. (The size of the window is <see cref="Engine.Screen"/>.)
    /// </summary>
    protected static KQ_UIBase? CurrentScreen => KQ_UIBase.a_vCurrentUI.OrNull();

    /// <summary>
    /// Creates a callback that calls a method of the target by its name. Returns null if the target no longer exists.
    /// </summary>
    /// <param name="strMethod">Write it with <c>nameof</c>.</param>
    public virtual Callback? CreateEventDelegate(Component? vTarget, string strMethod, params object?[]? vPARAMs) =>
        vTarget.Exists() ? new Callback(vTarget, strMethod, vPARAMs) : null;

    public virtual void ExecDelegate(Callback? vDelegate) => vDelegate?.Run();

    public virtual void ExecDelegates(IReadOnlyList<Callback?>? vDelegates) => KQ_DirectDelegate.RunAll(vDelegates);

    /// <summary>True if the callback does nothing but destroy the given object.</summary>
    public virtual bool IsDestroyMethod(Callback? vDelegate, SceneObject? vOBJ) =>
        vDelegate is { OperationName: nameof(KQ_GameObjCtrl.Destroy), Target: KQ_GameObjCtrl vHolder }
        && vHolder.GetType() == typeof(KQ_GameObjCtrl)
        && vHolder.Owner == vOBJ;

    /// <summary>Stops or resumes the game's time. This has no effect on screens that use the network.</summary>
    public virtual void SetPause(bool bPause) => KQ_TimeMGR.a_inst.ResetTimeScale(bPause ? 0 : 1);

    protected override void OnCreate()
    {
        base.OnCreate();
        if (this is ILiveView vView)
            LiveViews.Add(vView);
    }

    /// <summary>Returns the component of this object, which is added if it is missing.</summary>
    public virtual T InitCtrl<T>()
        where T : Component, new() => Owner.GetOrAdd<T>();

    /// <summary>Enables or disables all components of a type on this object.</summary>
    public virtual void ActivateComponents<T>(bool bActive)
        where T : Component
    {
        foreach (var vComponent in Owner.Components.ToArray().OfType<T>())
            vComponent.Enabled = bActive;
    }

    /// <summary>Returns the object to which an effect is attached. Only units have several such points.</summary>
    public virtual SceneObject GetDockingPoint(int iIndex) => Owner;
}
