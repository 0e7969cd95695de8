namespace Orvane.Game;

/// <summary>
/// The newest lines of the chat over the world, the newest on top. A long one ends early at first, and then runs.
/// </summary>
public class KQ_ChatPreViewCtrl : KQ_Component, ILiveView
{
    private const float m_iScrollSpeed = 35;
    private const float m_fMaxStopTime = 2;
    private const float NameGap = 6;

    /// <summary>A battle's hours count down, so that what was told of them longer ago is wrong by now.</summary>
    private const float SecondsOfNews = 60;

    /// <summary>Group and writer of each line.</summary>
    [Needed]
    public Label[] m_vChatLabel = [];

    /// <summary>Each lies in a panel of its own, which gets the room that the name leaves.</summary>
    [Needed]
    public Label[] m_vChatMsg = [];

    /// <summary>As wide as a whole line.</summary>
    [Needed]
    public Widget m_vPanel = null!;

    /// <summary>Shown while there is a line.</summary>
    public SceneObject? m_vLines;

    /// <summary>Seconds after which the lines make way for what they cover; 0 keeps them.</summary>
    public float m_fLinesStay;

    public SceneObject? m_vWhisperMark;
    public SceneObject? m_vPlunderOBJ;
    public SceneObject? m_vPlunderOBJOutline;

    /// <summary>The lines that are shown, the newest first.</summary>
    private List<KQ_ChatInfo> m_vNewest = [];
    private Line[] m_vSHOWN = [];
    private float m_fSilence;

    public void Receive_CHAT(KQ_ChatInfo vInfo)
    {
        if (IsNews(vInfo))
            m_fSilence = 0;
        ShowLines();
    }

    public void SettingChatItem(GROUP_TYPE eGroup, int iIndex, string strName, string strMSG, SHOW_TYPE eShowType)
    {
        var bPlain = eShowType == SHOW_TYPE.None;
        var strWriter = bPlain && strName != "" ? $"{ColourTags.Escape(strName)}:" : "";
        ResetFormatKEY(
            m_vChatLabel[iIndex],
            bPlain ? KQ_ChatInfo.NameKeyOf(eGroup) : "text_key_chat_filter_show_off",
            strWriter
        );
        ResetFormatKEY(
            m_vChatMsg[iIndex],
            bPlain ? KQ_ChatInfo.TextKeyOf(eGroup) : "text_key_chat_filter_show_off_msg",
            strMSG
        );
    }

    public void ResetMsgLabelPosition()
    {
        Array.Resize(ref m_vSHOWN, m_vChatMsg.Length);
        for (var i = 0; i < m_vSHOWN.Length; i++)
        {
            var fRoom = m_vPanel.Width - m_vChatLabel[i].Width - NameGap;
            m_vChatMsg[i].Owner.Parent.OrNull()?.Get<Panel>().OrNull()?.Width = fRoom;
            m_vChatMsg[i].Overflow = TextOverflow.Free;
            ScrollTo(i, 0);
            m_vSHOWN[i] = new Line { m_bRuns = m_vChatMsg[i].Width >= fRoom };
            if (m_vSHOWN[i].m_bRuns)
                Rest(i, fRoom);
        }
    }

    public void AddShownValues(ref StateHash hash)
    {
        hash.Add(Account.a_vGuild != null);
        hash.Add((long)KQ_AccountCtrl.a_eWarState);
        foreach (var vLine in m_vNewest)
            hash.Add(IsNews(vLine));
    }

    public void Redraw()
    {
        UpdatePlunderShortCut();
        ShowLines();
    }

    public void OpenChat() => CurrentScreen.OrNull()?.OpenChattingCTRL();

    public void UpdatePlunderShortCut()
    {
        Account.a_bPlunderCall &= Plunder.IsOpen;
        m_vPlunderOBJ
            .OrNull()
            ?.SetActive(
                CurrentScreen.OrNull()?.a_vMiniGameCtrl.OrNull() is not { Owner.IsPendingDestroy: false }
                    && Plunder.IsOpen
            );
    }

    public void OnPlunderShortCut() => CurrentScreen.OrNull()?.ResetPlunderMGR();

    public void OnMiniGame() => m_vPlunderOBJ.OrNull()?.SetActive(false);

    protected override void OnCreate()
    {
        base.OnCreate();
        UpdatePlunderShortCut();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        m_vWhisperMark.OrNull()?.SetActive(KQ_ChattingMGR.a_inst.GetWhisperNewCheck());
        m_vPlunderOBJOutline.OrNull()?.SetActive(Account.a_bPlunderCall);
        if (m_fLinesStay > 0 && (m_fSilence += Time.Delta) >= m_fLinesStay)
            m_vLines.OrNull()?.SetActive(false);

        for (var i = 0; i < m_vSHOWN.Length; i++)
        {
            ref var vLine = ref m_vSHOWN[i];
            if (!vLine.m_bRuns || (vLine.m_fChatStopTime -= Time.Delta) > 0)
                continue;

            m_vChatMsg[i].Overflow = TextOverflow.Free;
            ScrollTo(i, vLine.m_fScrolled + Time.Delta * m_iScrollSpeed);
            if (vLine.m_fScrolled > m_vChatMsg[i].Width)
            {
                ScrollTo(i, 0);
                Rest(i, m_vPanel.Width - m_vChatLabel[i].Width - NameGap);
            }
        }
    }

    private static bool IsNews(KQ_ChatInfo vInfo)
    {
        if (vInfo.a_eShowType == SHOW_TYPE.Announce)
            return false;
        if (vInfo.a_iBattleStageID == 0)
            return true;

        double dAge = KQ_ChatInfo.AgeOf(vInfo.a_vWriteTime).TotalSeconds;
        return UnlockedByStage.IsUnlocked(vInfo.a_iBattleStageID) && dAge < SecondsOfNews;
    }

    /// <summary>
    /// Returns the lines to show, the newest first. If one of the last lines is no longer news, an earlier line that a
    /// player has written takes its place. Of all notices about the same battle, only the latest is shown.
    /// </summary>
    private List<KQ_ChatInfo> FindNewestLines()
    {
        var vLog = KQ_ChattingMGR.a_inst.a_vChatLog;
        int iFirstOfLastLines = vLog.Count - m_vChatLabel.Length;
        var vNewest = new List<KQ_ChatInfo>();
        for (int i = vLog.Count - 1; i >= 0 && vNewest.Count < m_vChatLabel.Length; i--)
        {
            var vLine = vLog[i];
            bool bCanBeShown = i >= iFirstOfLastLines || vLine.a_bFromPlayer;
            bool bHasLaterNotice =
                vLine.a_iBattleStageID != 0
                && vNewest.Exists(vShown => vShown.a_iBattleStageID == vLine.a_iBattleStageID);
            if (bCanBeShown && !bHasLaterNotice && IsNews(vLine))
                vNewest.Add(vLine);
        }

        return vNewest;
    }

    private void ShowLines()
    {
        m_vNewest = FindNewestLines();
        bool bMadeWay = m_fLinesStay > 0 && m_fSilence >= m_fLinesStay;
        m_vLines.OrNull()?.SetActive(m_vNewest.Count > 0 && !bMadeWay);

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

    private void Rest(int iLine, float fRoom)
    {
        m_vSHOWN[iLine].m_fChatStopTime = m_fMaxStopTime;
        m_vChatMsg[iLine].Size = new Vector2(fRoom, m_vChatMsg[iLine].Height);
        m_vChatMsg[iLine].Overflow = TextOverflow.Fit;
    }

    private void ScrollTo(int iLine, float fScrolled)
    {
        m_vChatMsg[iLine].Owner.LocalPosition += Vector3.UnitX * (m_vSHOWN[iLine].m_fScrolled - fScrolled);
        m_vSHOWN[iLine].m_fScrolled = fScrolled;
    }

    private struct Line
    {
        public bool m_bRuns;
        public float m_fChatStopTime;
        public float m_fScrolled;
    }
}
