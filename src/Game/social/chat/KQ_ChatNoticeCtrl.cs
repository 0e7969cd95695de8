namespace Orvane.Game;

/// <summary>The strip over which the server's announcements run.</summary>
public class KQ_ChatNoticeCtrl : KQ_Component
{
    private const int m_iMaxScrollCount = 5;
    private const float m_iScrollSpeed = 90;

    /// <summary>By <see cref="LABEL_TYPE"/>. The message starts just beyond the right edge of its panel.</summary>
    public Label?[]? m_vLabel;

    /// <summary>Shown while a notice runs.</summary>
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

    /// <param name="bResumed">It has begun on another screen.</param>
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
        Run(vMSG);
    }

    public void ResetNotice()
    {
        Manager.a_iScrollCount = 0;
        Run(null);
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        ReceiveCS_MSG(Manager.a_vChatNoticeLog, true);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!m_bScroll || GetLabel(LABEL_TYPE.msg).OrNull() is not { } vText)
            return;

        ScrollTo(m_fScrolled + Time.UnscaledDelta * m_iScrollSpeed);
        if (m_fScrolled <= m_vPanel.Width + vText.Width)
            return;

        ScrollTo(0);
        if (++Manager.a_iScrollCount >= m_iMaxScrollCount)
            ResetNotice();
    }

    private void Run(CS_CHAT_ACK? vMSG)
    {
        Manager.a_vChatNoticeLog = vMSG;
        m_bScroll = vMSG != null;
        m_vBack.SetActive(m_bScroll);
        ScrollTo(0);
    }

    private void ScrollTo(float fScrolled)
    {
        GetLabel(LABEL_TYPE.msg).OrNull()?.Owner.LocalPosition += Vector3.UnitX * (m_fScrolled - fScrolled);
        m_fScrolled = fScrolled;
    }
}
