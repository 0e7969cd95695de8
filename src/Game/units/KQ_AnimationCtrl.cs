namespace Orvane.Game;

/// <summary>Plays one clip whenever it is shown, and switches itself off when that is over.</summary>
public class KQ_AnimationCtrl : KQ_Component
{
    /// <summary>What plays the clip.</summary>
    public ClipPlayer? m_vAnimation;

    /// <summary>The clip.</summary>
    public string m_strClipName = "";

    /// <summary>Nothing plays at 0.</summary>
    public float m_fSpeed = 1;

    public void Play() => Enabled = true;

    protected override void OnShown()
    {
        base.OnShown();
        if (m_vAnimation.Exists() && m_fSpeed > 0 && m_vAnimation.Has(m_strClipName))
        {
            m_vAnimation.Speed = m_fSpeed;
            m_vAnimation.Enabled = true;
            m_vAnimation.Play(m_strClipName);
        }
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (m_vAnimation.OrNull() is not { IsPlaying: true })
        {
            m_vAnimation.OrNull()?.Enabled = false;
            Enabled = false;
        }
    }
}
