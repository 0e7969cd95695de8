namespace Orvane.Game;

/// <summary>A private conversation with one other account, known by its last message.</summary>
public sealed class KQ_WhisperRoom
{
    public int a_iGroupID { get; set; }

    public long a_lTargetNo { get; set; }

    public string a_strFinalNickName { get; set; } = "";

    public string a_strFinalMSG { get; set; } = "";

    public DateTime a_dtFinalWriteTime { get; set; }

    public byte a_btFinalSender { get; set; }

    public byte a_btNew { get; set; } = 1;

    public void FromJSON(JsonNode vDATA)
    {
        a_iGroupID = KQ_JSONCtrl.GetINT(vDATA, "ChatGroup");
        a_lTargetNo = KQ_JSONCtrl.GetLONG(vDATA, "TargetNo");
        a_strFinalNickName = KQ_JSONCtrl.Get(vDATA, "Name", "");
        a_strFinalMSG = KQ_JSONCtrl.Get(vDATA, "Text", "");
        a_dtFinalWriteTime = KQ_JSONCtrl.GetDateTime(vDATA, "Date");
        a_btFinalSender = KQ_JSONCtrl.GetBYTE(vDATA, "Sender");
        a_btNew = KQ_JSONCtrl.GetBYTE(vDATA, "New");
    }
}
