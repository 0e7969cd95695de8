namespace Orvane.Game;

/// <summary>Bar at the top of the screen through which announcements of the service scroll.</summary>
public class KQ_ChatNoticeCtrl : KQ_Component
{
    // An announcement scrolls through the bar this many times.
    private const int m_iMaxScrollCount = 5;

    // In pixels per second.
    private const float m_iScrollSpeed = 90;

    /// <summary>
    /// Labels of the bar. The index is a <see cref="LABEL_TYPE"/>. The message begins outside the right edge of its
    /// panel.
    /// </summary>
    public Label?[]? m_vLabel;

    /// <summary>Background of the bar. Shown while an announcement scrolls.</summary>
    [Needed]
    public SceneObject m_vBack = null!;

    [Needed]
    public Panel m_vPanel = null!;

    private bool m_bScroll;
    private float m_fScrolled;

    public enum LABEL_TYPE
    {
        title,
        msg,
        count,
    }

    private static KQ_ChattingMGR Manager => KQ_ChattingMGR.a_inst;

    public Label? GetLabel(LABEL_TYPE eType) => m_vLabel.At((int)eType);

    /// <summary>Shows an announcement.</summary>
    /// <param name="bResumed">True if the announcement has already begun on the previous screen.</param>
    public void ReceiveCS_MSG(CS_CHAT_ACK? vMSG, bool bResumed)
    {
        if (vMSG == null)
            return;

        if (!bResumed)
        {
            Manager.a_iScrollCount = 0;
            Sounds.Play("ui_notice");
        }

        ResetFormatKEY(GetLabel(LABEL_TYPE.msg), "text_key_chat_notice_msg", ColourTags.Escape(vMSG.strChat));
        ResetFormatKEY(GetLabel(LABEL_TYPE.title), "text_key_chat_notice");
        StartScrolling(vMSG);
    }

    /// <summary>Ends the announcement.</summary>
    public void ResetNotice()
    {
        Manager.a_iScrollCount = 0;
        StartScrolling(vMSG: null);
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        ReceiveCS_MSG(Manager.a_vChatNoticeLog, bResumed: true);
    }

    /// <summary>Scrolls the announcement, and ends it after it has passed several times.</summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        var vText = GetLabel(LABEL_TYPE.msg).OrNull();
        if (!m_bScroll || vText == null)
            return;

        ScrollTo(m_fScrolled + Time.UnscaledDelta * m_iScrollSpeed);
        var bHasLeftPanel = m_fScrolled > m_vPanel.Width + vText.Width;
        if (!bHasLeftPanel)
            return;

        ScrollTo(0);
        Manager.a_iScrollCount++;
        if (Manager.a_iScrollCount >= m_iMaxScrollCount)
            ResetNotice();
    }

    /// <summary>Starts to scroll an announcement, or hides the bar if there is none.</summary>
    private void StartScrolling(CS_CHAT_ACK? vMSG)
    {
        Manager.a_vChatNoticeLog = vMSG;
        m_bScroll = vMSG != null;
        m_vBack.SetActive(m_bScroll);
        ScrollTo(0);
    }

    /// <summary>Moves the text to the left by a distance from where it begins.</summary>
    private void ScrollTo(float fScrolled)
    {
        GetLabel(LABEL_TYPE.msg).OrNull()?.Owner.LocalPosition += Vector3.UnitX * (m_fScrolled - fScrolled);
        m_fScrolled = fScrolled;
    }
}
