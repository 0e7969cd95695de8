namespace Orvane.Game;

/// <summary>
/// Shows the newest lines of the chat outside the chat window. The newest line is at the top. A line that is too long
/// scrolls.
/// </summary>
public class KQ_ChatPreViewCtrl : KQ_Component, ILiveView
{
    // In pixels per second.
    private const float m_iScrollSpeed = 35;

    // A long line waits this many seconds before it scrolls again.
    private const float m_fMaxStopTime = 2;

    // Distance between name and text.
    private const float NameGap = 6;

    /// <summary>Group and writer of each line.</summary>
    [Needed]
    public Label[] m_vChatLabel = [];

    /// <summary>
    /// Text of each line. Each label is in a panel of its own, which fills the space beside the name.
    /// </summary>
    [Needed]
    public Label[] m_vChatMsg = [];

    /// <summary>Widget that is as wide as a whole line.</summary>
    [Needed]
    public Widget m_vPanel = null!;

    /// <summary>Parent of the lines. Hidden if there are none.</summary>
    public SceneObject? m_vLines;

    public SceneObject? m_vWhisperMark;
    public SceneObject? m_vPlunderOBJ;
    public SceneObject? m_vPlunderOBJOutline;

    // The lines, of which the first ones are shown, and how far each of these has scrolled. The newest is the first.
    private List<KQ_ChatInfo> m_vNewest = [];
    private Line[] m_vSHOWN = [];

    /// <summary>Shows a new line. Announcements have a bar of their own.</summary>
    public void Receive_CHAT(KQ_ChatInfo vInfo)
    {
        if (IsAnnouncement(vInfo))
            return;

        // In a fight, the lines disappear after some seconds. Hide and show them, so that this time starts again.
        m_vLines.OrNull()?.SetActive(false);
        ShowLines();
    }

    /// <summary>
    /// Fills a line. Messages of players begin with their name, and notices with the word "Notice". Plain lines of the
    /// game have no name.
    /// </summary>
    public void SettingChatItem(GROUP_TYPE eGroup, int iIndex, string strName, string strMSG, SHOW_TYPE eShowType)
    {
        var vName = m_vChatLabel[iIndex];
        var vText = m_vChatMsg[iIndex];
        var bIsMessage = eShowType == SHOW_TYPE.None;
        if (!bIsMessage)
        {
            ResetFormatKEY(vName, "text_key_chat_filter_show_off", "");
            ResetFormatKEY(vText, "text_key_chat_filter_show_off_msg", strMSG);
            return;
        }

        var strWriter = strName == "" ? "" : $"{ColourTags.Escape(strName)}:";
        ResetFormatKEY(vName, KQ_ChatInfo.NameKeyOf(eGroup), strWriter);
        ResetFormatKEY(vText, KQ_ChatInfo.TextKeyOf(eGroup), strMSG);
    }

    /// <summary>Places the texts beside their names. Texts that are too long begin to scroll.</summary>
    public void ResetMsgLabelPosition()
    {
        Array.Resize(ref m_vSHOWN, m_vChatMsg.Length);
        for (var i = 0; i < m_vSHOWN.Length; i++)
        {
            var vText = m_vChatMsg[i];
            var fWidth = m_vPanel.Width - m_vChatLabel[i].Width - NameGap;
            vText.Owner.Parent.OrNull()?.Get<Panel>().OrNull()?.Width = fWidth;
            ScrollTo(i, fScrolled: 0);

            // Only with this setting does the label get as wide as the whole text.
            vText.Overflow = TextOverflow.Free;
            m_vSHOWN[i] = new Line { m_bScrolls = vText.Width >= fWidth };
        }
    }

    public void AddShownValues(ref StateHash hash)
    {
        hash.Add(Account.a_vGuild != null);
        hash.Add((long)KQ_AccountCtrl.a_eWarState);
    }

    public void Redraw()
    {
        UpdatePlunderShortCut();
        ShowLines();
    }

    public void OpenChat() => CurrentScreen.OrNull()?.OpenChattingCTRL();

    /// <summary>Opens the chat where the clicked line is. If it is a whisper, the player can answer it there.</summary>
    public void OpenChatAt(int iLine)
    {
        OpenChat();
        if (iLine >= m_vNewest.Count || CurrentScreen?.a_vChattingCTRL.OrNull() is not { } vChat)
            return;

        long lPartner = m_vNewest[iLine].a_lPartnerNo;
        if (lPartner != 0)
            vChat.OpenConversationWith(lPartner);
        else if (vChat.a_bWhisperMode)
            vChat.ViewTypeChanged(KQ_ChatInfo.World);
    }

    /// <summary>
    /// Shows the button that leads to the plunder while the plunder is open and no minigame is running.
    /// </summary>
    public void UpdatePlunderShortCut()
    {
        var bIsMinigameRunning = CurrentScreen.OrNull()?.a_vMiniGameCtrl.OrNull() is { Owner.IsPendingDestroy: false };
        m_vPlunderOBJ.OrNull()?.SetActive(Plunder.IsOpen && !bIsMinigameRunning);
    }

    public void OnPlunderShortCut() => CurrentScreen.OrNull()?.ResetPlunderMGR();

    /// <summary>Shows or hides the highlight of the button that leads to the plunder.</summary>
    public void OnPlunderOutline(bool bActive) => m_vPlunderOBJOutline.OrNull()?.SetActive(bActive);

    /// <summary>Hides the button that leads to the plunder, because a minigame begins.</summary>
    public void OnMiniGame() => m_vPlunderOBJ.OrNull()?.SetActive(false);

    protected override void OnCreate()
    {
        base.OnCreate();
        UpdatePlunderShortCut();
    }

    /// <summary>Updates the marks, and scrolls long lines.</summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        m_vWhisperMark.OrNull()?.SetActive(KQ_ChattingMGR.a_inst.GetWhisperNewCheck());

        for (var i = 0; i < m_vSHOWN.Length; i++)
            UpdateScrolling(i);
    }

    private static bool IsAnnouncement(KQ_ChatInfo vInfo) => vInfo.a_eShowType == SHOW_TYPE.Announce;

    /// <summary>Updates the shown lines.</summary>
    private void ShowLines()
    {
        var vLog = KQ_ChattingMGR.a_inst.a_vChatLog;
        m_vNewest = vLog.FindAll(vLine => !IsAnnouncement(vLine));
        m_vNewest.Reverse();
        m_vLines.OrNull()?.SetActive(m_vNewest.Count > 0);

        for (int i = 0; i < m_vChatLabel.Length; i++)
        {
            if (i < m_vNewest.Count)
            {
                var vInfo = m_vNewest[i];
                SettingChatItem(vInfo.a_eType, i, vInfo.a_strWritter, vInfo.a_strMSG, vInfo.a_eShowType);
            }
            else
            {
                m_vChatLabel[i].Text = "";
                m_vChatMsg[i].Text = "";
            }
        }

        ResetMsgLabelPosition();
    }

    /// <summary>
    /// Scrolls a long line. When its text has left the panel, it waits at its beginning for some seconds.
    /// </summary>
    private void UpdateScrolling(int iLine)
    {
        ref var vLine = ref m_vSHOWN[iLine];
        if (!vLine.m_bScrolls)
            return;

        vLine.m_fChatStopTime -= Time.Delta;
        if (vLine.m_fChatStopTime > 0)
            return;

        ScrollTo(iLine, vLine.m_fScrolled + Time.Delta * m_iScrollSpeed);
        if (vLine.m_fScrolled <= m_vChatMsg[iLine].Width)
            return;

        ScrollTo(iLine, fScrolled: 0);
        vLine.m_fChatStopTime = m_fMaxStopTime;
    }

    /// <summary>Moves the text of a line to the left by a distance from where it begins.</summary>
    private void ScrollTo(int iLine, float fScrolled)
    {
        m_vChatMsg[iLine].Owner.LocalPosition += Vector3.UnitX * (m_vSHOWN[iLine].m_fScrolled - fScrolled);
        m_vSHOWN[iLine].m_fScrolled = fScrolled;
    }

    private struct Line
    {
        // True if the text is too long for its panel.
        public bool m_bScrolls;

        // Seconds until the text scrolls.
        public float m_fChatStopTime;

        public float m_fScrolled;
    }
}
