namespace Orvane.Game;

/// <summary>
/// A countdown that runs its callbacks at zero. Its owner calls <see cref="UpdateTimer"/> once a frame.
/// </summary>
[LayoutRecord]
public class KQ_Timer
{
    /// <summary>Run when the countdown reaches zero.</summary>
    public Callback?[]? m_vDelegates;

    /// <summary>Counts with the game clock, which can be paused, instead of the frame time.</summary>
    public bool m_bUseGameTime;

    /// <summary>Starts again after reaching zero.</summary>
    public bool m_bAutoReset;

    /// <summary>The period in seconds.</summary>
    public float m_fTime = 1;

    private float m_fRemain;

    public Callback?[]? a_vDelegates
    {
        get => m_vDelegates;
        set => m_vDelegates = value;
    }

    public bool a_bUseGameTime
    {
        get => m_bUseGameTime;
        set => m_bUseGameTime = value;
    }

    public bool a_bAutoReset
    {
        get => m_bAutoReset;
        set => m_bAutoReset = value;
    }

    public float a_fTime
    {
        get => m_fTime;
        set => m_fTime = value;
    }

    public float a_fRemainTime => m_fRemain;

    public virtual void ExecDelegates() => KQ_DirectDelegate.RunAll(m_vDelegates);

    public virtual void UpdateTimer()
    {
        if (!m_bAutoReset && m_fRemain <= 0)
            return;

        m_fRemain -= m_bUseGameTime ? KQ_TimeMGR.a_inst.a_fDelta : Time.Delta;
        if (m_fRemain > 0)
            return;

        ExecDelegates();
        if (m_bAutoReset)
            m_fRemain += m_fTime;
    }

    /// <summary>A period of 0 or less fires at once.</summary>
    public virtual void ResetTimer()
    {
        if (m_fTime <= 0)
            ExecDelegates();

        m_fRemain = m_fTime;
    }
}
