namespace Orvane.Game;

/// <summary>
/// A countdown that runs callbacks when it reaches zero. Its owner has to call <see cref="UpdateTimer"/> in every
/// frame.
/// </summary>
[LayoutRecord]
public class KQ_Timer
{
    /// <summary>The callbacks that run when the countdown reaches zero.</summary>
    public Callback?[]? m_vDelegates;

    /// <summary>True to stop the countdown while <see cref="KQ_TimeMGR"/> is paused.</summary>
    public bool m_bUseGameTime;

    /// <summary>True to start again after reaching zero.</summary>
    public bool m_bAutoReset;

    /// <summary>The length of the countdown in seconds.</summary>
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

    /// <summary>Counts down by the time of this frame, and runs the callbacks at zero.</summary>
    public virtual void UpdateTimer()
    {
        if (!m_bAutoReset && m_fRemain <= 0)
            return;

        m_fRemain -= m_bUseGameTime ? KQ_TimeMGR.a_inst.a_fDelta : Time.Delta;
        if (m_fRemain > 0)
            return;

        ExecDelegates();

        // Adding to the rest, which is negative, keeps the average period exact.
        if (m_bAutoReset)
            m_fRemain += m_fTime;
    }

    /// <summary>Starts the countdown. If its length is 0, the callbacks run at once.</summary>
    public virtual void ResetTimer()
    {
        if (m_fTime <= 0)
            ExecDelegates();

        m_fRemain = m_fTime;
    }
}
