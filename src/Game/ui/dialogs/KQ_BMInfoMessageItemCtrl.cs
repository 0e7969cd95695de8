namespace Orvane.Game;

/// <summary>
/// One of the server's announcements. If the text is too long for its panel, it scrolls to the left, starts again from
/// the beginning and pauses there.
/// </summary>
public class KQ_BMInfoMessageItemCtrl : KQ_Component
{
    private const int m_iScrollSpeed = 35;

    /// <summary>Shows the announcement. Its local position is zero at first.</summary>
    public Label? m_vMsgLabel;

    /// <summary>Hides the parts of the text that are outside.</summary>
    public Panel? m_vPanel;

    /// <summary>Length of the pause in seconds.</summary>
    public float m_fMaxStopTime;

    private string m_strText = "";
    private bool m_bStop;
    private float m_fTime;

    public void ResetMessage(string? strMSG)
    {
        if (!m_vMsgLabel.Exists() || string.IsNullOrEmpty(strMSG))
            return;

        m_strText = strMSG;
        m_vMsgLabel.Text = strMSG;
    }

    /// <summary>Returns true if the text is too long for its panel. (It does not return a length.)</summary>
    public bool GetLabelLength() => m_vMsgLabel.Exists() && m_vPanel.Exists() && m_vPanel.Width <= m_vMsgLabel.Width;

    /// <summary>Closes this announcement and shows another one. It stays closed if the server sends it again.</summary>
    public void RemoveAtList()
    {
        var vChat = KQ_ChattingMGR.a_inst;
        if (vChat.a_vBMInfoLog.Remove(m_strText) && !vChat.a_vBMDeleteLog.Contains(m_strText))
            vChat.a_vBMDeleteLog.Add(m_strText);

        CurrentScreen?.a_vBMInfoCTRL.OrNull()?.ResetMessageBox();
    }

    /// <summary>Scrolls an announcement that is too long for its panel.</summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        var bIsTooLong = GetLabelLength();
        if (!m_vMsgLabel.Exists() || !bIsTooLong)
            return;

        if (m_bStop)
            CountPause();
        else
            Scroll(m_vMsgLabel);
    }

    private void CountPause()
    {
        m_fTime += Time.Delta;
        m_bStop = m_fTime < m_fMaxStopTime;
    }

    /// <summary>
    /// Moves the text to the left. When its second half has come into view, it returns to the beginning and pauses.
    /// </summary>
    private void Scroll(Label vText)
    {
        vText.Owner.LocalPosition -= Vector3.UnitX * m_iScrollSpeed * Time.Delta;
        var bHasBeenRead = MathF.Abs(vText.Owner.LocalPosition.X) > (int)vText.Width / 2;
        if (!bHasBeenRead)
            return;

        vText.Owner.LocalPosition = Vector3.Zero;
        m_bStop = true;
        m_fTime = 0;
    }
}
