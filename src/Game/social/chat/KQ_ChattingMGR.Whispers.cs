namespace Orvane.Game;

// The player's private conversations.
public partial class KQ_ChattingMGR
{
    // A sent whisper that the service has not sent back within this time is forgotten.
    private const float MaxReturnSeconds = 30;

    // Whispers that the player has sent, and that the service has not sent back yet.
    private readonly List<(KQ_WhisperRoom Room, string Text, float SentAt)> m_vSentWhispers = [];
    private readonly OrderedDictionary<long, KQ_WhisperRoom> m_dicWHISPERROOMs = [];

    /// <summary>The conversations. The key is the account number of the partner.</summary>
    public OrderedDictionary<long, KQ_WhisperRoom> a_dicWHISPERROOMs => m_dicWHISPERROOMs;

    /// <summary>Replaces all conversations with the rows that the service has sent.</summary>
    public void ResetWhisperRoomList(IEnumerable<JsonNode> vRows)
    {
        m_dicWHISPERROOMs.Clear();
        foreach (var vRow in vRows)
        {
            var vRoom = new KQ_WhisperRoom();
            vRoom.FromJSON(vRow);
            m_dicWHISPERROOMs.TryAdd(vRoom.a_lTargetNo, vRoom);
        }
    }

    /// <summary>Returns whether the player has written a whisper, and not the partner.</summary>
    /// <param name="btSender">
    /// 1 if the writer is the one with the lower account number, 2 for the higher number.
    /// </param>
    public bool IsMyWhisper(long lPartner, byte btSender) =>
        btSender switch
        {
            KQ_Whisper.LowerAccount => Account.a_lSerialNO < lPartner,
            KQ_Whisper.HigherAccount => Account.a_lSerialNO > lPartner,
            _ => true,
        };

    /// <summary>Returns whether there are unread whispers.</summary>
    public bool GetWhisperNewCheck()
    {
        foreach (var (_, vRoom) in m_dicWHISPERROOMs)
        {
            if (vRoom.a_btNew != 0)
                return true;
        }

        return false;
    }

    /// <summary>
    /// Remembers who gets a whisper. The service sends each whisper back to its sender, but without the name of the
    /// receiver.
    /// </summary>
    public void RememberSentWhisper(KQ_WhisperRoom vRoom, string strText) =>
        m_vSentWhispers.Add((vRoom, strText, Time.UnscaledNow));

    /// <summary>
    /// Forgets a whisper that the service has dropped. This is the oldest one to that partner, because all earlier ones
    /// have come back already.
    /// </summary>
    public void ForgetSentWhisper(long lPartner)
    {
        var iIndex = m_vSentWhispers.FindIndex(vSent => vSent.Room.a_lTargetNo == lPartner);
        if (iIndex >= 0)
            m_vSentWhispers.RemoveAt(iIndex);
    }

    /// <summary>
    /// Adds a whisper to its conversation and shows it. The service also sends the player's own whispers back, which
    /// are added in the same way.
    /// </summary>
    public void ReceiveWhisper(CS_WHISPER_ACK vMSG)
    {
        if (FindConversation(vMSG) is not { } vRoom)
            return;

        var vLine = KQ_ChatInfo.Now(
            KQ_ChatInfo.Whisper,
            SHOW_TYPE.None,
            ColourTags.Escape(vMSG.strText),
            vMSG.strSenderName,
            vMSG.lSender
        );
        vLine.a_lPartnerNo = vRoom.a_lTargetNo;
        AddToConversation(vRoom, vMSG, vLine.a_vWriteTime);
        AddChatLog(vLine);
        if (!IsOwn(vMSG))
            Sounds.Play("ui_message");

        ShowNewWhisper(vRoom.a_lTargetNo);
    }

    private static bool IsOwn(CS_WHISPER_ACK vMSG) => vMSG.lSender == Account.a_lSerialNO;

    /// <summary>
    /// Returns the conversation to which a whisper belongs. Begins a new one if necessary. Returns null for an own
    /// whisper that this client has not sent.
    /// </summary>
    private KQ_WhisperRoom? FindConversation(CS_WHISPER_ACK vMSG)
    {
        // The message does not name the receiver, so the conversation of an own whisper is found by its text.
        var vRoom = IsOwn(vMSG) ? TakeSentWhisper(vMSG.strText) : RoomOfSender(vMSG);
        if (vRoom == null)
            return null;

        // If there is a conversation with this partner already, continue it.
        m_dicWHISPERROOMs.TryAdd(vRoom.a_lTargetNo, vRoom);
        return m_dicWHISPERROOMs[vRoom.a_lTargetNo];
    }

    /// <summary>Returns the conversation with the sender of a whisper: the open one, or a new one.</summary>
    private static KQ_WhisperRoom RoomOfSender(CS_WHISPER_ACK vMSG) =>
        OpenRoomWith(vMSG.lSender)
        ?? new KQ_WhisperRoom { a_lTargetNo = vMSG.lSender, a_strFinalNickName = vMSG.strSenderName };

    /// <summary>Returns the conversation with a partner if the chat window shows it now, otherwise null.</summary>
    private static KQ_WhisperRoom? OpenRoomWith(long lPartner)
    {
        var vOpenRoom = CurrentScreen?.a_vChattingCTRL.OrNull()?.a_vSelcetWhisperRoom;
        return vOpenRoom != null && vOpenRoom.a_lTargetNo == lPartner ? vOpenRoom : null;
    }

    /// <summary>Adds a whisper to its conversation, and marks it as unread if the player can't see it.</summary>
    private static void AddToConversation(KQ_WhisperRoom vRoom, CS_WHISPER_ACK vMSG, DateTime dtWritten)
    {
        vRoom.a_strFinalMSG = vMSG.strText;
        vRoom.a_dtFinalWriteTime = dtWritten;

        // A conversation that is not open is loaded when the player opens it.
        var vOpenRoom = OpenRoomWith(vRoom.a_lTargetNo);
        vOpenRoom?.a_vWHISPERs.Add(CreateWhisper(vMSG, vRoom.a_lTargetNo, dtWritten));

        var bIsUnread = vOpenRoom == null && !IsOwn(vMSG);
        vRoom.a_btNew = (byte)(bIsUnread ? 1 : 0);
    }

    /// <summary>
    /// Opens the list of whispers when one has arrived. If the player is in another conversation, they stay there, and
    /// a mark says that there is a new whisper.
    /// </summary>
    private static void ShowNewWhisper(long lPartner)
    {
        if (CurrentScreen?.a_vChattingCTRL.OrNull() is not { } vWindow)
            return;

        if (vWindow.a_vSelcetWhisperRoom == null)
            vWindow.ShowWhispersSoon();
        else if (OpenRoomWith(lPartner) == null)
            vWindow.ResetWhisperEffect();
    }

    /// <summary>Creates the record of a whisper that has just arrived.</summary>
    private static KQ_Whisper CreateWhisper(CS_WHISPER_ACK vMSG, long lPartner, DateTime dtWritten)
    {
        var bOwnAccountIsLower = Account.a_lSerialNO < lPartner;
        return new KQ_Whisper
        {
            a_strNickName = vMSG.strSenderName,
            a_strMSG = vMSG.strText,
            a_vWriteTime = dtWritten,
            a_btSender = IsOwn(vMSG) == bOwnAccountIsLower ? KQ_Whisper.LowerAccount : KQ_Whisper.HigherAccount,
        };
    }

    /// <summary>
    /// Returns the conversation to which the player has sent a text that has now come back. Whispers come back in the
    /// order in which they were sent, so all earlier ones were dropped and are forgotten, too.
    /// </summary>
    private KQ_WhisperRoom? TakeSentWhisper(string strText)
    {
        var iIndex = m_vSentWhispers.FindIndex(vSent =>
            vSent.Text == strText && Time.UnscaledNow - vSent.SentAt < MaxReturnSeconds
        );
        if (iIndex < 0)
            return null;

        var vRoom = m_vSentWhispers[iIndex].Room;
        m_vSentWhispers.RemoveRange(0, iIndex + 1);
        return vRoom;
    }
}
