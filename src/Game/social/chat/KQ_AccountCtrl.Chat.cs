namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    public IEnumerator DoAPI_LOAD_CHAT_GROUP(Callback? onFinish)
    {
        yield return LoadFromAPI(STEP.API_LOAD_CHAT_GROUP, null, m_strGameDB, m_lSerialNO);
        ExecDelegate(onFinish);
    }

    public void OnAPI_LOAD_CHAT_GROUP(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (CheckLoad(vRESULT, bERROR, STEP.API_LOAD_CHAT_GROUP))
        {
            KQ_ChattingMGR.a_inst.ResetWhisperRoomList(vRESULT.Rows("table0"));
            m_eSTEP = STEP.Completed;
        }
    }

    /// <param name="lSerialNo">The page lies below it; 0 for the newest.</param>
    public IEnumerator DoAPI_LOAD_CHAT_MESSAGE(long lTargetNo, long lSerialNo, Callback? onFinish) =>
        LoadBehindWaitPopup(STEP.API_LOAD_CHAT_MESSAGE, onFinish, m_strGameDB, m_lSerialNO, lTargetNo, lSerialNo);

    public void OnAPI_LOAD_CHAT_MESSAGE(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        long lTargetNo,
        long lSerialNo
    )
    {
        if (!CheckLoad(vRESULT, bERROR, STEP.API_LOAD_CHAT_MESSAGE))
            return;

        if (
            CurrentScreen?.a_vChattingCTRL.OrNull()?.a_vSelcetWhisperRoom is { } vRoom
            && vRoom.a_lTargetNo == lTargetNo
        )
        {
            // What has arrived live since the room was opened is on its first page too.
            if (lSerialNo == 0)
                vRoom.ClearWhisperList();
            vRoom.AddWhisperList(vRESULT.Rows("table0"));
        }

        m_eSTEP = STEP.Completed;
    }

    /// <summary>Pays for a world message.</summary>
    public IEnumerator DoAPI_USE_ODIN(long lOdin, Callback? onFinish) =>
        APIUpdate(
            STEP.API_USE_ODIN,
            onFinish,
            m_strGameDB,
            Uri.EscapeDataString(Device.Current.Id),
            m_lSerialNO,
            lOdin
        );

    public void OnAPI_USE_ODIN(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).SuppressErrors().Apply(vReply => OnAPI_RESOURCE_UPDATE(vReply["table1"]));
}
