namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    /// <summary>Loads the list of the player's private conversations.</summary>
    public IEnumerator DoAPI_LOAD_CHAT_GROUP(Callback? onFinish)
    {
        yield return LoadFromAPI(STEP.API_LOAD_CHAT_GROUP, vWaitUI: null, m_strGameDB, m_lSerialNO);
        ExecDelegate(onFinish);
    }

    public void OnAPI_LOAD_CHAT_GROUP(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!CheckLoad(vRESULT, bERROR, STEP.API_LOAD_CHAT_GROUP))
            return;

        KQ_ChattingMGR.a_inst.ResetWhisperRoomList(vRESULT.Rows("table0"));
        m_eSTEP = STEP.Completed;
    }

    /// <summary>Loads a page of a private conversation.</summary>
    /// <param name="lSerialNo">Loads the newest whispers before this serial number. 0 loads the newest of all.</param>
    public IEnumerator DoAPI_LOAD_CHAT_MESSAGE(long lTargetNo, long lSerialNo, Callback? onFinish) =>
        LoadBehindWaitPopup(STEP.API_LOAD_CHAT_MESSAGE, onFinish, m_strGameDB, m_lSerialNO, lTargetNo, lSerialNo);

    /// <summary>Adds a loaded page to its conversation, if the player has not closed that meanwhile.</summary>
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

        var vOpenRoom = CurrentScreen?.a_vChattingCTRL.OrNull()?.a_vSelcetWhisperRoom;
        if (vOpenRoom != null && vOpenRoom.a_lTargetNo == lTargetNo)
        {
            // Whispers that have arrived since the conversation was opened are on its first page, too.
            var bIsFirstPage = lSerialNo == 0;
            if (bIsFirstPage)
                vOpenRoom.ClearWhisperList();

            vOpenRoom.AddWhisperList(vRESULT.Rows("table0"));
        }

        m_eSTEP = STEP.Completed;
    }

    /// <summary>Pays odin for a message to the whole world.</summary>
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
