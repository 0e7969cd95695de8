namespace Orvane.Game;

/// <summary>
/// One notice of the ticker. Too long for its frame, it scrolls half its length, jumps back and rests.
/// </summary>
public class KQ_BMInfoMessageItemCtrl : KQ_Component
{
    private const int m_iScrollSpeed = 35;

    /// <summary>The notice, which starts at local position zero.</summary>
    public Label? m_vMsgLabel;

    /// <summary>The frame that clips it.</summary>
    public Panel? m_vPanel;

    /// <summary>Seconds of rest after each pass.</summary>
    public float m_fMaxStopTime;

    private string m_strText = "";
    private bool m_bStop;
    private float m_fTime;

    public void ResetMessage(string? strMSG)
    {
        if (m_vMsgLabel.Exists() && !string.IsNullOrEmpty(strMSG))
            m_vMsgLabel.Text = m_strText = strMSG;
    }

    /// <summary>Whether the text does not fit.</summary>
    public bool GetLabelLength() => m_vMsgLabel.Exists() && m_vPanel.Exists() && m_vPanel.Width <= m_vMsgLabel.Width;

    /// <summary>Dismisses this notice, also from later lists, and lets the ticker show another.</summary>
    public void RemoveAtList()
    {
        var vChat = KQ_ChattingMGR.a_inst;
        if (vChat.a_vBMInfoLog.Remove(m_strText) && !vChat.a_vBMDeleteLog.Contains(m_strText))
            vChat.a_vBMDeleteLog.Add(m_strText);

        CurrentScreen?.a_vBMInfoCTRL.OrNull()?.ResetMessageBox();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!m_vMsgLabel.Exists() || !GetLabelLength())
            return;

        var vText = m_vMsgLabel.Owner;
        if (m_bStop)
        {
            m_fTime += Time.Delta;
            m_bStop = m_fTime < m_fMaxStopTime;
        }
        else
        {
            vText.LocalPosition -= Vector3.UnitX * m_iScrollSpeed * Time.Delta;
        }

        if (MathF.Abs(vText.LocalPosition.X) > (int)m_vMsgLabel.Width / 2)
        {
            vText.LocalPosition = Vector3.Zero;
            m_bStop = true;
            m_fTime = 0;
        }
    }
}
