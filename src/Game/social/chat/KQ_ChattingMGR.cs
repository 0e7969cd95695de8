namespace Orvane.Game;

/// <summary>Keeps the lines of the chat and the announcements, also while the player changes the screen.</summary>
public partial class KQ_ChattingMGR : KQ_SimpleMGR
{
    private const int MaxLines = 45;

    // The player's last message, until the service has sent it back.
    private ((GROUP_TYPE, long) Readers, string Text)? m_vLastSent;

    public static KQ_ChattingMGR a_inst => KQ_SingletonOBJ<KQ_ChattingMGR>.a_inst;

    /// <summary>The selected tab of the chat window.</summary>
    public GROUP_TYPE a_eCurrentChatViewType { get; set; } = KQ_ChatInfo.World;

    /// <summary>The group to which the player writes.</summary>
    public GROUP_TYPE a_eCurrentChatInputType { get; set; } = GROUP_TYPE.CHAT_CHANNEL;

    /// <summary>The last lines of all groups. The oldest line is the first.</summary>
    public List<KQ_ChatInfo> a_vChatLog { get; } = [];

    /// <summary>
    /// Texts that the player has begun and not sent. The key is the group, and the account number of the partner for a
    /// whisper.
    /// </summary>
    public Dictionary<(GROUP_TYPE, long), string> a_dicBegun { get; } = [];

    /// <summary>Notices of the service for the ticker.</summary>
    public List<string> a_vBMInfoLog { get; } = [];

    /// <summary>Notices that the player has closed in the ticker.</summary>
    public List<string> a_vBMDeleteLog { get; } = [];

    /// <summary>The announcement that is scrolling. If the player changes the screen, it continues there.</summary>
    public CS_CHAT_ACK? a_vChatNoticeLog { get; set; }

    /// <summary>How often the announcement has scrolled through the bar, counting all screens.</summary>
    public int a_iScrollCount { get; set; }

    /// <summary>
    /// Adds a line to the chat. All new lines must go through this method, because it also shows them: in the chat
    /// window, in the preview and in a speech bubble.
    /// </summary>
    public void AddChatLog(KQ_ChatInfo vInfo)
    {
        // The player's last message is kept in case it gets lost. When it comes back here, it has arrived.
        ForgetLastSentIfReturned(vInfo);
        a_vChatLog.Add(vInfo);
        KeepNewestLines();
        if (CurrentScreen is not { } vScreen || vScreen is KQ_LoadUI)
            return;

        vScreen.a_vChattingCTRL.OrNull()?.Receive_Output_CHAT(vInfo);
        vScreen.FindChatPreView().OrNull()?.Receive_CHAT(vInfo);
        vScreen.OnNewChattingMsgNotify();
        if (vScreen is KQ_UIBaseMMO vSharedStage)
            ShowSpeechBubble(vSharedStage, vInfo);
    }

    private void KeepNewestLines() => a_vChatLog.RemoveRange(0, Math.Max(0, a_vChatLog.Count - MaxLines));

    /// <summary>
    /// Forgets the player's last message if the service has sent it back. It is not lost then, so
    /// <see cref="RestoreLastMessage"/> need not put it back into the input field.
    /// </summary>
    private void ForgetLastSentIfReturned(KQ_ChatInfo vInfo)
    {
        if (vInfo.a_strMSG == ColourTags.Escape(m_vLastSent?.Text))
            m_vLastSent = null;
    }

    /// <summary>Keeps a sent message until the service has sent it back.</summary>
    public void KeepUntilReceived((GROUP_TYPE, long) vReaders, string strText) => m_vLastSent = (vReaders, strText);

    /// <summary>
    /// Puts the last message back into its input field, because the service has dropped it. A text that the player has
    /// begun there meanwhile follows after it.
    /// </summary>
    public void RestoreLastMessage()
    {
        if (m_vLastSent is not var (vReaders, strText))
            return;

        m_vLastSent = null;
        var vWindow = CurrentScreen?.a_vChattingCTRL.OrNull();
        if (vWindow != null && vWindow.a_vReaders == vReaders)
            vWindow.m_vChatInput.Text = $"{strText} {vWindow.m_vChatInput.Text}".TrimEnd();
        else
            a_dicBegun[vReaders] = $"{strText} {a_dicBegun.GetValueOrDefault(vReaders)}".TrimEnd();
    }

    /// <summary>Removes all lines of the area, because the player has left it.</summary>
    public void ClearLocalChat() => ClearLinesOf(GROUP_TYPE.GAME_ROOM);

    public void ClearLinesOf(GROUP_TYPE eGroup) => a_vChatLog.RemoveAll(vLine => vLine.a_eType == eGroup);

    /// <summary>
    /// Shows a line above the character who has written it, if that character is in the stage. Messages to the guild
    /// and whispers are private.
    /// </summary>
    private static void ShowSpeechBubble(KQ_UIBaseMMO vStage, KQ_ChatInfo vInfo)
    {
        var bIsPrivate = vInfo.a_eType is GROUP_TYPE.CHAT_GUILD or KQ_ChatInfo.Whisper;
        if (vInfo.a_lUnitID == 0 || bIsPrivate)
            return;

        var vCharacter = vStage.FindUNIT<KQ_UnitBase>(KQ_UnitType.Char, vInfo.a_lUnitID);
        var vBubble = vCharacter.OrNull()?.a_vSpeechBubbleCtrl.OrNull();
        vBubble?.SetSpeeshBubble(vInfo.a_strMSG, vInfo.a_eType, vInfo.a_eShowType);
    }
}
