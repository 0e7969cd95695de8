namespace Orvane.Game;

/// <summary>Keeps what the player can read in the chat and in the ticker.</summary>
public partial class KQ_ChattingMGR : KQ_SimpleMGR
{
    private const int MostLinesKept = 45;

    /// <summary>A line counts from when it reaches the service, which may be later than usual.</summary>
    private const float SecondsOnTheWay = 0.5f;

    private readonly List<double> m_vSpokeAt = [];

    // The player's last line, until it is heard.
    private ((GROUP_TYPE, long) Readers, string Text)? m_vOnItsWay;

    public static KQ_ChattingMGR a_inst => KQ_SingletonOBJ<KQ_ChattingMGR>.a_inst;

    public GROUP_TYPE a_eCurrentChatViewType { get; set; } = KQ_ChatInfo.World;

    public GROUP_TYPE a_eCurrentChatInputType { get; set; } = GROUP_TYPE.CHAT_CHANNEL;

    /// <summary>The kept lines, oldest first.</summary>
    public List<KQ_ChatInfo> a_vChatLog { get; } = [];

    /// <summary>
    /// What has been begun and not sent, by group and whisper partner. A scene may change in the middle of a line.
    /// </summary>
    public Dictionary<(GROUP_TYPE, long), string> a_dicBegun { get; } = [];

    /// <summary>The server's notices that the ticker draws from.</summary>
    public List<string> a_vBMInfoLog { get; } = [];

    /// <summary>The notices that the player has dismissed.</summary>
    public List<string> a_vBMDeleteLog { get; } = [];

    /// <summary>The announcement on the notice bar, which the next screen's bar takes up.</summary>
    public CS_CHAT_ACK? a_vChatNoticeLog { get; set; }

    /// <summary>The passes that it has made, on all screens together.</summary>
    public int a_iScrollCount { get; set; }

    /// <summary>
    /// The one way in for every line: it is kept, and shown wherever the current screen has a place for it.
    /// </summary>
    public void AddChatLog(KQ_ChatInfo vInfo)
    {
        if (vInfo.a_strMSG == ColourTags.Escape(m_vOnItsWay?.Text))
            m_vOnItsWay = null;
        a_vChatLog.Add(vInfo);
        a_vChatLog.RemoveRange(0, Math.Max(0, a_vChatLog.Count - MostLinesKept));
        if (CurrentScreen is not { } vScreen || vScreen is KQ_LoadUI)
            return;

        vScreen.a_vChattingCTRL.OrNull()?.Receive_Output_CHAT(vInfo);
        vScreen.FindChatPreView().OrNull()?.Receive_CHAT(vInfo);
        vScreen.OnNewChattingMsgNotify();
        if (
            vInfo is { a_lUnitID: not 0, a_eType: not (GROUP_TYPE.CHAT_GUILD or KQ_ChatInfo.Whisper) }
            && vScreen is KQ_UIBaseMMO vShared
        )
        {
            vShared
                .FindUNIT<KQ_UnitBase>(KQ_UnitType.Char, vInfo.a_lUnitID)
                .OrNull()
                ?.a_vSpeechBubbleCtrl.OrNull()
                ?.SetSpeeshBubble(vInfo.a_strMSG, vInfo.a_eType, vInfo.a_eShowType);
        }
    }

    public void CountSpoken() => m_vSpokeAt.Add(Account.a_dServerSeconds);

    /// <summary>Whoever would write more than the service passes on is told so before his line is gone.</summary>
    public bool MaySpeak()
    {
        m_vSpokeAt.RemoveAll(static dAt =>
            Account.a_dServerSeconds - dAt >= KQ_ChatInfo.SecondsOfABurst + SecondsOnTheWay
        );
        if (m_vSpokeAt.Count < KQ_ChatInfo.MostLinesInABurst)
            return true;

        // Whoever goes on pressing Enter has read it.
        var strNotice = Localization.Get("text_key_chat_too_fast");
        if (a_vChatLog.LastOrDefault()?.a_strMSG != strNotice)
            AddChatLog(KQ_ChatInfo.Now(KQ_ChatInfo.World, SHOW_TYPE.ChatBan, strNotice));
        return false;
    }

    public void AwaitHearing((GROUP_TYPE, long) vReaders, string strText) => m_vOnItsWay = (vReaders, strText);

    /// <summary>
    /// A line that the service has dropped stands in its field again, before what has been begun there since.
    /// </summary>
    public void GiveLineBack()
    {
        if (m_vOnItsWay is not var (vReaders, strText))
            return;

        m_vOnItsWay = null;
        if (CurrentScreen?.a_vChattingCTRL.OrNull() is { } vWindow && vWindow.a_vReaders == vReaders)
            vWindow.m_vChatInput.Text = $"{strText} {vWindow.m_vChatInput.Text}".TrimEnd();
        else
            a_dicBegun[vReaders] = $"{strText} {a_dicBegun.GetValueOrDefault(vReaders)}".TrimEnd();
    }

    public void ClearLocalChat() => ClearLinesOf(GROUP_TYPE.GAME_ROOM);

    public void ClearLinesOf(GROUP_TYPE eGroup) => a_vChatLog.RemoveAll(vLine => vLine.a_eType == eGroup);
}
