namespace Orvane.Game;

/// <summary>
/// Simple methods that layouts can call for clicks, timers, tweens and animations, such as hiding or destroying this
/// object.
/// </summary>
public partial class KQ_GameObjCtrl : KQ_SimpleComp
{
    public virtual void EnableObject(bool bEnable) => Owner.SetActive(bEnable);

    public void Enable() => EnableObject(true);

    public void Disable() => EnableObject(false);

    public virtual void EnableComponent(Component? vComponent, bool bEnable) => vComponent.OrNull()?.Enabled = bEnable;

    public void EnableCOMP(Component? vComponent) => EnableComponent(vComponent, true);

    public void DisableCOMP(Component? vComponent) => EnableComponent(vComponent, false);

    /// <summary>
    /// Removes an effect, which may be reused later. Close popups with <see cref="DestroyUI"/> instead, because
    /// otherwise a paused fight would not go on.
    /// </summary>
    public void Destroy() => Owner.Recycle();

    public void DestroyUI() => CurrentScreen?.DestroyUI(Owner);

    public void ResetTransform() => Owner.SetLocal(Vector3.Zero, Quaternion.Identity, Vector3.One);

    public void PlayAudio(SoundSource? vAudio) => vAudio.OrNull()?.Play();

    public void ResetPanelAlphaToZero() => Owner.Get<Panel>().OrNull()?.Alpha = 0;

    public void PlayTween(TweenPlayer? vPlayer, bool bForward) => vPlayer.OrNull()?.Play(bForward);

    public void PlayTweenForward() => PlayTween(Owner.Get<TweenPlayer>(), bForward: true);

    public void PlayTweenBackward() => PlayTween(Owner.Get<TweenPlayer>(), bForward: false);

    /// <summary>Detaches an effect from its unit, so that it stays where it is.</summary>
    public void FreeFX() =>
        Owner.SetParent(KQ_UIBaseEx.a_vCurrent3D.OrNull()?.a_vRoot3D.OrNull(), keepWorldPlacement: true);

    /// <summary>Asks the player whether to sign out.</summary>
    public void Signout() =>
        CurrentScreen?.AskToConfirm(
            Localization.Get("text_key_ui_logout_check"),
            CreateEventDelegate(this, nameof(SignoutCheck))
        );

    public void SignoutCheck() => KQ_AccountMGR.a_inst.SignoutFirebase();
}
