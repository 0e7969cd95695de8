namespace Orvane.Game;

// The lines that a shared stage adds to the chat's log.
public partial class KQ_ChatCtrl
{
    public const byte NoticeEnter = 1, NoticeLeave = 2, NoticeKill = 3, NoticeDeath = 4;

    private const int MostLinesKept = 45;

    private static readonly string[] m_vNoticeKEYs =
    [
        "text_key_chat_notice_player_enter", "text_key_chat_notice_player_leave", "text_key_chat_notice_player_kill",
        "text_key_chat_notice_player_die",
    ];

    public static void PlayNotice(byte btType, string strName) =>
        AddRoomLine(Localization.Format(m_vNoticeKEYs[btType - 1], ColourTags.Quote(strName)));

    /// <summary>A boss's drop has found no room.</summary>
    public static void TellStoreIsFull(string strText) => AddRoomLine(strText);

    private static void AddRoomLine(string strText)
    {
        var vLog = KQ_ChattingMGR.a_inst.a_vChatLog;
        vLog.Add(new KQ_ChatInfo { a_eType = GROUP_TYPE.COUNT, a_strMSG = strText });
        vLog.RemoveRange(0, Math.Max(0, vLog.Count - MostLinesKept));
        (KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNone()?.a_vGamePanel.OrNone()?.a_vChatPreView.OrNone()?.Receive_CHAT(vLog[^1]);
    }
}
