namespace Orvane.Game;

/// <summary>Drives a countdown every frame and can show its remaining whole seconds.</summary>
public class KQ_TimerCtrl : KQ_Component
{
    /// <summary>The driven countdown.</summary>
    public KQ_Timer m_vTimer = new();

    /// <summary>Restarts the countdown whenever the object is shown.</summary>
    public bool m_bAutoStart = true;

    /// <summary>Shows the remaining whole seconds.</summary>
    public Label? m_vShowLabel;

    /// <summary>The format of that label; without one it shows the bare number.</summary>
    [TextKey]
    public string m_strTextKey = "";

    private (int Seconds, string? Key) m_vShown;

    public string a_strTextKey
    {
        get => m_strTextKey;
        set => m_strTextKey = value;
    }

    public bool a_bAutoStart
    {
        get => m_bAutoStart;
        set => m_bAutoStart = value;
    }

    public KQ_Timer a_vTimer => m_vTimer;

    /// <summary>Whether the countdown ends by destroying this very object.</summary>
    public virtual bool HasDestroyMethod()
    {
        foreach (var vDelegate in m_vTimer.a_vDelegates ?? [])
        {
            if (IsDestroyMethod(vDelegate, Owner))
                return true;
        }

        return false;
    }

    public virtual void ResetTimer() => m_vTimer.ResetTimer();

    protected override void OnShown()
    {
        base.OnShown();
        if (m_bAutoStart)
            ResetTimer();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        m_vTimer.UpdateTimer();
        if (m_vShowLabel.Exists())
            ShowSeconds();
    }

    private void ShowSeconds()
    {
        var vNow = (
            Seconds: (int)m_vTimer.a_fRemainTime,
            Key: string.IsNullOrEmpty(m_strTextKey) ? m_strValueKEY : m_strTextKey
        );
        if (vNow != m_vShown)
        {
            m_vShown = vNow;
            ResetFormatKEY(m_vShowLabel, vNow.Key, vNow.Seconds);
        }
    }
}
