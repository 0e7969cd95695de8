namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    public IEnumerator DoAPI_LOAD_MAIL(Callback? onFinish) => LoadBehindWaitPopup(STEP.API_LOAD_MAIL, onFinish);

    public IEnumerator DoAPI_LOAD_CHAT_GROUP(Callback? onFinish)
    {
        yield return LoadFromAPI(STEP.API_LOAD_CHAT_GROUP, null, m_strGameDB, m_lSerialNO);
        ExecDelegate(onFinish);
    }

    public void OnAPI_LOAD_MAIL(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!CheckOptionalLoad(vRESULT, bERROR, STEP.API_LOAD_MAIL))
            return;

        if (ResultOf(vRESULT) == 0)
            KQ_MailMGR.a_inst.LoadMailData(vRESULT["table1"]);

        m_eSTEP = STEP.Completed;
    }

    public void OnAPI_BEFOREHAND_LOAD_FRIEND(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (CheckOptionalLoad(vRESULT, bERROR, STEP.API_BEFOREHAND_LOAD_FRIEND))
        {
            var bNews = vRESULT.Rows("table0").Count > 0 || vRESULT.Rows("table2").Count > 0;
            KQ_UIBase.a_vCurrentUI.OrNone()?.RightTopNotify(KQ_RightTopNotify.friend, bNews);
            m_eSTEP = STEP.Completed;
        }
    }

    public void OnAPI_LOAD_CHAT_GROUP(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (CheckLoad(vRESULT, bERROR, STEP.API_LOAD_CHAT_GROUP))
        {
            KQ_ChattingMGR.a_inst.ResetWhisperRoomList(vRESULT.Rows("table0"));
            m_eSTEP = STEP.Completed;
        }
    }
}
