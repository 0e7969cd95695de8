namespace Orvane.Game;

/// <summary>Runs a countdown, and can show the remaining seconds on a label.</summary>
public class KQ_TimerCtrl : KQ_Component
{
    /// <summary>The countdown.</summary>
    public KQ_Timer m_vTimer = new();

    /// <summary>True to start the countdown whenever the object is shown.</summary>
    public bool m_bAutoStart = true;

    /// <summary>Shows the remaining whole seconds.</summary>
    public Label? m_vShowLabel;

    /// <summary>
    /// Text key for the label, with the seconds as "{0}". Without it, the label shows only the number.
    /// </summary>
    [TextKey]
    public string m_strTextKey = "";

    private int m_iShownSeconds;
    private string? m_strShownKEY;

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

    /// <summary>True if the end of the countdown destroys this object.</summary>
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
        var iSeconds = (int)m_vTimer.a_fRemainTime;
        var strKEY = string.IsNullOrEmpty(m_strTextKey) ? PlainValueKey : m_strTextKey;
        if (iSeconds == m_iShownSeconds && strKEY == m_strShownKEY)
            return;

        m_iShownSeconds = iSeconds;
        m_strShownKEY = strKEY;
        ResetFormatKEY(m_vShowLabel, strKEY, iSeconds);
    }
}
