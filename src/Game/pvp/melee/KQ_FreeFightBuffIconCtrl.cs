namespace Orvane.Game;

/// <summary>A buff of a free fight that is held, with the time left, or one that is announced, blinking.</summary>
public class KQ_FreeFightBuffIconCtrl : KQ_Component
{
    private const float BlinkSeconds = 10;

    [Needed]
    public KQ_IconCtrl m_vIcon = null!;

    [Needed]
    public Label m_TimeText = null!;

    /// <summary>Of the icon, and of the time.</summary>
    public Tween[] m_vTweenAlpha = [];

    private long m_lUnitID;
    private int m_iID = byte.MaxValue;
    private int m_iShownSeconds;
    private bool m_bOnBuff;
    private bool m_bAlpha;

    // A point in time, since the panel has no frames while the player lies dead.
    private double m_dEnd = double.MaxValue;

    /// <summary>False when the buff has no row or no picture.</summary>
    public bool ResetCTRL(long lUnitID, int iBuffID, float fDuration, bool bOnBuff)
    {
        (m_lUnitID, m_iID, m_bOnBuff, m_bAlpha, m_iShownSeconds) = (lUnitID, iBuffID, bOnBuff, false, -1);
        m_dEnd = Account.a_dServerSeconds + fDuration;
        if (
            KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, iBuffID) is not { } vBuff
            || m_vIcon.SetMeleeBuffImage(vBuff.a_eImageType) == null
        )
        {
            return false;
        }

        foreach (var (iKind, vTween) in m_vTweenAlpha.Index())
        {
            vTween.ResetToStart();
            vTween.Enabled = !bOnBuff && iKind == 0;
        }

        m_TimeText.Owner.SetActive(bOnBuff);
        return true;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        var dLeft = m_dEnd - Account.a_dServerSeconds;
        if (dLeft <= 0)
        {
            (KQ_UIBase.a_vCurrentUI as KQ_PlayUI)
                .OrNull()
                ?.a_vGamePanel.OrNull()
                ?.RemoveMeleeBuffICON(m_lUnitID, m_iID, m_bOnBuff);
            Owner.Destroy();
            return;
        }

        if (int.CreateSaturating(dLeft) is var iLeft && iLeft != m_iShownSeconds)
        {
            m_iShownSeconds = iLeft;
            m_TimeText.SetNumbers(
                iLeft < 60 ? m_strValueKEY : "text_key_minutes2",
                iLeft < 60 ? iLeft : iLeft / 60 % 60
            );
        }

        if (dLeft <= BlinkSeconds && !m_bAlpha)
        {
            m_bAlpha = true;
            Array.ForEach(m_vTweenAlpha, static vTween => vTween.Enabled = true);
        }
    }
}
