namespace Orvane.Game;

/// <summary>Operations that layouts bind to clicks, timers, tween ends and clip events, to act on this object without code.</summary>
public partial class KQ_GameObjCtrl : KQ_SimpleComp
{
    public virtual void EnableObject(bool bEnable) => Owner.SetActive(bEnable);

    public void Enable() => EnableObject(true);

    public void Disable() => EnableObject(false);

    public virtual void EnableComponent(Component? vComponent, bool bEnable) => vComponent.OrNone()?.Enabled = bEnable;

    public void EnableCOMP(Component? vComponent) => EnableComponent(vComponent, true);

    public void DisableCOMP(Component? vComponent) => EnableComponent(vComponent, false);

    /// <summary>For effects. A popup that pauses play must use <see cref="DestroyUI"/>, or play stays paused.</summary>
    public void Destroy() => Owner.Destroy();

    public void DestroyUI() => KQ_UIBase.a_vCurrentUI.OrNone()?.DestroyUI(Owner);

    public void ResetTransform() => Owner.SetLocal(Vector3.Zero, Quaternion.Identity, Vector3.One);

    public void PlayAudio(SoundSource? vAudio) => vAudio.OrNone()?.Play();
}
