namespace Orvane.Game;

/// <summary>Plays an animation clip whenever its object is shown. Disables itself when the clip is over.</summary>
public class KQ_AnimationCtrl : KQ_Component
{
    public ClipPlayer? m_vAnimation;

    public string m_strClipName = "";

    /// <summary>Speed of the clip. With 0, it doesn't play.</summary>
    public float m_fSpeed = 1;

    public void Play() => Enabled = true;

    protected override void OnShown()
    {
        base.OnShown();
        if (!m_vAnimation.Exists() || m_fSpeed <= 0 || !m_vAnimation.Has(m_strClipName))
            return;

        m_vAnimation.Speed = m_fSpeed;
        m_vAnimation.Enabled = true;
        m_vAnimation.Play(m_strClipName);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (m_vAnimation.OrNull() is { IsPlaying: true })
            return;

        m_vAnimation.OrNull()?.Enabled = false;
        Enabled = false;
    }
}
