namespace Orvane.Game;

/// <summary>
/// Icon of a buff in a free fight. A buff that a player has is shown with its remaining time. An announced buff blinks.
/// </summary>
public class KQ_FreeFightBuffIconCtrl : KQ_Component
{
    /// <summary>Seconds before the end from which the icon of an active buff blinks.</summary>
    private const float BlinkSeconds = 10;

    [Needed]
    public KQ_IconCtrl m_vIcon = null!;

    [Needed]
    public Label m_TimeText = null!;

    /// <summary>Blinking: [0] of the icon, [1] of the remaining time.</summary>
    public Tween[] m_vTweenAlpha = [];

    private long m_lUnitID;
    private int m_iID = byte.MaxValue;
    private int m_iShownSeconds;

    /// <summary>True for an active buff, false for an announced one.</summary>
    private bool m_bOnBuff;

    private bool m_bBlinksBeforeEnd;

    /// <summary>
    /// Server time at which the buff ends. Not a countdown, because this icon gets no frames while the player's hero is
    /// dead.
    /// </summary>
    private double m_dEnd = double.MaxValue;

    /// <summary>Shows a buff. Returns false if the tables do not have it or it has no picture.</summary>
    /// <param name="bOnBuff">True if the player has the buff, false if it is only announced.</param>
    public bool ResetCTRL(long lUnitID, int iBuffID, float fDuration, bool bOnBuff)
    {
        m_lUnitID = lUnitID;
        m_iID = iBuffID;
        m_bOnBuff = bOnBuff;
        m_bBlinksBeforeEnd = false;
        m_iShownSeconds = -1;
        m_dEnd = Account.a_dServerSeconds + fDuration;

        var vBuff = KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, iBuffID);
        if (vBuff == null || m_vIcon.SetMeleeBuffImage(vBuff.a_eImageType) == null)
            return false;

        // Only a buff that the player has shows its time. The icon of an announced one blinks.
        m_TimeText.Owner.SetActive(bOnBuff);
        BlinkIcon(!bOnBuff);
        return true;
    }

    /// <summary>Starts or ends the blinking of the icon, and ends the blinking of the time.</summary>
    private void BlinkIcon(bool bBlinks)
    {
        const int TweenOfIcon = 0;
        foreach (var (i, vTween) in m_vTweenAlpha.Index())
        {
            vTween.ResetToStart();
            vTween.Enabled = bBlinks && i == TweenOfIcon;
        }
    }

    /// <summary>Updates the remaining time, and removes the icon when the buff has ended.</summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        double dSecondsLeft = m_dEnd - Account.a_dServerSeconds;
        if (dSecondsLeft <= 0)
        {
            // The panel keeps the player's announced buffs apart from the active ones (m_bOnBuff). It forgets the icon,
            // and removes a row that has no other icon.
            var vStage = (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull();
            vStage?.a_vGamePanel.OrNull()?.RemoveMeleeBuffICON(m_lUnitID, m_iID, m_bOnBuff);
            Owner.Destroy();
            return;
        }

        ShowTimeLeft((int)dSecondsLeft);
        if (dSecondsLeft <= BlinkSeconds && !m_bBlinksBeforeEnd)
        {
            m_bBlinksBeforeEnd = true;
            Array.ForEach(m_vTweenAlpha, static vTween => vTween.Enabled = true);
        }
    }

    /// <summary>Shows the seconds, or the minutes without hours. These buffs are shorter than an hour.</summary>
    private void ShowTimeLeft(int iSeconds)
    {
        if (iSeconds == m_iShownSeconds)
            return;

        m_iShownSeconds = iSeconds;
        if (iSeconds < 60)
            m_TimeText.SetNumbers(PlainValueKey, iSeconds);
        else
            m_TimeText.SetNumbers("text_key_minutes2", iSeconds / 60 % 60);
    }
}
