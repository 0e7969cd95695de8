namespace Orvane.Game;

public partial class KQ_ChattingMGR
{
    private const float SecondsForAnEcho = 30;

    private readonly List<(KQ_WhisperRoom Room, string Text, float At)> m_vUnechoed = [];
    private readonly OrderedDictionary<long, KQ_WhisperRoom> m_dicWHISPERROOMs = [];

    /// <summary>The conversations, by the partner's account number.</summary>
    public OrderedDictionary<long, KQ_WhisperRoom> a_dicWHISPERROOMs => m_dicWHISPERROOMs;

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

    /// <param name="btSender">1 when the lower account number of the two wrote it, 2 for the higher.</param>
    public bool IsMyWhisper(long lPartner, byte btSender) =>
        btSender switch
        {
            1 => Account.a_lSerialNO < lPartner,
            2 => Account.a_lSerialNO > lPartner,
            _ => true,
        };

    public bool GetWhisperNewCheck()
    {
        foreach (var (_, vRoom) in m_dicWHISPERROOMs)
        {
            if (vRoom.a_btNew != 0)
                return true;
        }

        return false;
    }

    /// <summary>The echo of a whisper does not say to whom it went.</summary>
    public void AwaitEcho(KQ_WhisperRoom vRoom, string strText) => m_vUnechoed.Add((vRoom, strText, Time.UnscaledNow));

    /// <summary>
    /// Of all whispers to a partner, the first without an answer is the one that the service has dropped.
    /// </summary>
    public void ForgetEcho(long lPartner)
    {
        if (m_vUnechoed.FindIndex(vSent => vSent.Room.a_lTargetNo == lPartner) is >= 0 and var iIndex)
            m_vUnechoed.RemoveAt(iIndex);
    }

    /// <summary>Files a partner's whisper, or the echo of an own one, and shows it.</summary>
    public void ReceiveWhisper(CS_WHISPER_ACK vMSG)
    {
        var bOwn = vMSG.lSender == Account.a_lSerialNO;
        var vWindow = CurrentScreen?.a_vChattingCTRL;
        var vOpen = vWindow.OrNull()?.a_vSelcetWhisperRoom;
        var vNamed =
            bOwn ? TakeEchoed(vMSG.strText)
            : vOpen?.a_lTargetNo == vMSG.lSender ? vOpen
            : new KQ_WhisperRoom { a_lTargetNo = vMSG.lSender, a_strFinalNickName = vMSG.strSenderName };
        if (vNamed == null)
            return;

        var lPartner = vNamed.a_lTargetNo;
        m_dicWHISPERROOMs.TryAdd(lPartner, vNamed);
        var vRoom = m_dicWHISPERROOMs[lPartner];
        var vLine = KQ_ChatInfo.Now(
            KQ_ChatInfo.Whisper,
            SHOW_TYPE.None,
            ColourTags.Escape(vMSG.strText),
            vMSG.strSenderName,
            vMSG.lSender
        );
        vLine.a_lPartnerNo = lPartner;
        (vRoom.a_strFinalMSG, vRoom.a_dtFinalWriteTime) = (vMSG.strText, vLine.a_vWriteTime);
        vRoom.a_btNew = (byte)(bOwn || vOpen?.a_lTargetNo == lPartner ? 0 : 1);
        if (vOpen?.a_lTargetNo == lPartner)
        {
            vOpen.a_vWHISPERs.Add(
                new KQ_Whisper
                {
                    a_strNickName = vMSG.strSenderName,
                    a_strMSG = vMSG.strText,
                    a_vWriteTime = vLine.a_vWriteTime,
                    a_btSender = (byte)(bOwn == Account.a_lSerialNO < lPartner ? 1 : 2),
                }
            );
        }

        AddChatLog(vLine);
        if (!bOwn)
            Sounds.Play("ui_message");
        if (vOpen == null)
            vWindow.OrNull()?.ShowWhispersSoon();
        else if (vOpen?.a_lTargetNo != lPartner)
            vWindow.OrNull()?.ResetWhisperEffect();
    }

    // Echoes come in the order of sending, but a whisper that the service dropped has none.
    private KQ_WhisperRoom? TakeEchoed(string strText)
    {
        var iIndex = m_vUnechoed.FindIndex(vSent =>
            vSent.Text == strText && Time.UnscaledNow - vSent.At < SecondsForAnEcho
        );
        if (iIndex < 0)
            return null;
        var vRoom = m_vUnechoed[iIndex].Room;
        m_vUnechoed.RemoveRange(0, iIndex + 1);
        return vRoom;
    }
}
