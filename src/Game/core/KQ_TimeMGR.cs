namespace Orvane.Game;

/// <summary>The pausable game clock of one scene. Every scene load destroys it, so never keep a reference.</summary>
public class KQ_TimeMGR : KQ_Manager
{
    private readonly Action m_vUpdateTime;
    private bool m_bStarted;
    private bool m_bPause;
    private float m_fTime;

    public KQ_TimeMGR() => m_vUpdateTime = UpdateTime;

    public static KQ_TimeMGR a_inst => KQ_SingletonOBJ<KQ_TimeMGR>.a_inst;

    /// <summary>
    /// Seconds of this frame. Stopped by <see cref="Pause"/> and by time scale 0, not by the pause registry.
    /// </summary>
    public float a_fDelta => m_bStarted && !m_bPause ? Time.Delta : 0;

    /// <summary>The sum of all <see cref="a_fDelta"/>, the running frame included.</summary>
    public float a_fTime => m_fTime + a_fDelta;

    public bool a_bPause => m_bPause;

    /// <summary>Starts again from 0; this frame counts nothing.</summary>
    public virtual void Initialize()
    {
        m_bStarted = false;
        m_bPause = false;
        m_fTime = 0;
    }

    /// <summary>Time that is shared with other players always runs at scale 1.</summary>
    public virtual void ResetTimeScale(float fScale) => Time.Scale = KQ_UIBase.a_bCanUseNET ? 1 : fScale;

    public virtual void Continue() => m_bPause = false;

    public virtual void Pause() => m_bPause = true;

    protected virtual void UpdateTime()
    {
        m_fTime += a_fDelta;
        m_bStarted = true;
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        Scenes.Loaded += OnSceneLoaded;
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        AtEndOfFrame(m_vUpdateTime);
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        Scenes.Loaded -= OnSceneLoaded;
    }

    private void OnSceneLoaded()
    {
        ResetTimeScale(1);
        KQ_SingletonOBJ<KQ_TimeMGR>.Destroy();
    }
}
