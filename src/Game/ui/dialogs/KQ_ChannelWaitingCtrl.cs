namespace Orvane.Game;

/// <summary>Counts down to something that is about to happen, and runs it at zero.</summary>
public class KQ_ChannelWaitingCtrl : KQ_SimpleComp
{
    /// <summary>The buttons, by <see cref="KQ_Button"/>.</summary>
    public SceneObject?[]? m_vButton;

    /// <summary>The countdown, with the label that shows it.</summary>
    public KQ_TimerCtrl? m_vTimer;

    /// <summary>Why, where the countdown alone does not say it.</summary>
    public Label? m_vReason;

    private Callback?[]? m_vDelegates;

    public enum KQ_Button
    {
        Cancel,
        OK,
        Count,
    }

    /// <param name="strKey">A format over the remaining seconds.</param>
    public void ResetData(string strKey, Callback?[]? vEvent)
    {
        m_vTimer.OrNull()?.a_strTextKey = strKey;
        m_vDelegates = vEvent;
    }

    public void ResetData(string strKey, Callback?[]? vEvent, KQ_Button eButton)
    {
        m_vButton.ShowOnly((int)eButton);
        ResetData(strKey, vEvent);
    }

    public void ResetData(string strKey, Callback?[]? vEvent, KQ_Button eButton, int fTime)
    {
        ResetData(strKey, vEvent, eButton);
        if (m_vTimer.Exists())
        {
            // The countdown has already started with the template's period.
            m_vTimer.a_vTimer.a_fTime = fTime;
            m_vTimer.ResetTimer();
        }
    }

    public SceneObject? GetButton(int iIndex) => m_vButton.At(iIndex);

    public void OnDelegate()
    {
        // The timer can run out in the very frame in which the popup was cancelled or replaced.
        if (!Owner.IsPendingDestroy)
            ExecDelegates(m_vDelegates);
    }
}
