namespace Orvane.Game;

/// <summary>A popup with a countdown, for example before the player leaves a room. It runs callbacks at zero.</summary>
public class KQ_ChannelWaitingCtrl : KQ_SimpleComp
{
    /// <summary>The buttons, by <see cref="KQ_Button"/>.</summary>
    public SceneObject?[]? m_vButton;

    /// <summary>The countdown.</summary>
    public KQ_TimerCtrl? m_vTimer;

    private Callback?[]? m_vDelegates;

    public enum KQ_Button
    {
        Cancel,
        OK,
        Count,
    }

    /// <summary>Sets the text of the countdown, and what runs at zero.</summary>
    /// <param name="strKey">Text key with the remaining seconds as "{0}".</param>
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

    /// <summary>Sets the text, the button and the length of the countdown, and starts it again.</summary>
    /// <param name="fTime">Length of the countdown in seconds.</param>
    public void ResetData(string strKey, Callback?[]? vEvent, KQ_Button eButton, int fTime)
    {
        ResetData(strKey, vEvent, eButton);
        if (m_vTimer.Exists())
        {
            // The countdown has already started with the length that the template sets, so start it again.
            m_vTimer.a_vTimer.a_fTime = fTime;
            m_vTimer.ResetTimer();
        }
    }

    public SceneObject? GetButton(int iIndex) => m_vButton.At(iIndex);

    /// <summary>Runs when the countdown reaches zero.</summary>
    public void OnDelegate()
    {
        // The player may have cancelled in the same frame.
        if (!Owner.IsPendingDestroy)
            ExecDelegates(m_vDelegates);
    }
}
