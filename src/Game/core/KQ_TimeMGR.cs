namespace Orvane.Game;

/// <summary>
/// The clock of the current scene, which can be paused. Each scene gets a new one, so never keep a reference to it.
/// </summary>
public class KQ_TimeMGR : KQ_Manager
{
    private readonly Action m_vUpdateTime;
    private bool m_bStarted;
    private bool m_bPause;
    private float m_fTime;

    public KQ_TimeMGR() => m_vUpdateTime = UpdateTime;

    public static KQ_TimeMGR a_inst => KQ_SingletonOBJ<KQ_TimeMGR>.a_inst;

    /// <summary>
    /// Seconds that have passed since the last frame. 0 during <see cref="Pause"/> and at time scale 0, but not while a
    /// <see cref="KQ_PauseCtrl"/> pauses the fight.
    /// </summary>
    public float a_fDelta => m_bStarted && !m_bPause ? Time.Delta : 0;

    /// <summary>Seconds since the clock started, without pauses.</summary>
    public float a_fTime => m_fTime + a_fDelta;

    public bool a_bPause => m_bPause;

    /// <summary>Sets the clock back to 0. It starts with the next frame.</summary>
    public virtual void Initialize()
    {
        m_bStarted = false;
        m_bPause = false;
        m_fTime = 0;
    }

    /// <summary>
    /// Changes the speed of the game's time. Screens that use the network always run at normal speed, because their
    /// time is shared with other players.
    /// </summary>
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
