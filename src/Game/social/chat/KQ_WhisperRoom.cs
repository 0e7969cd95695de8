namespace Orvane.Game;

/// <summary>One message of a private conversation.</summary>
public sealed class KQ_Whisper
{
    /// <summary>0 for one that has arrived live.</summary>
    public long a_lUniqueID { get; set; }

    public string a_strNickName { get; set; } = "";

    public string a_strMSG { get; set; } = "";

    public DateTime a_vWriteTime { get; set; }

    public byte a_btSender { get; set; }

    public void FromJSON(JsonNode vDATA, string strNickName)
    {
        a_strNickName = strNickName;
        a_lUniqueID = KQ_JSONCtrl.GetLONG(vDATA, "SerialNo");
        a_strMSG = KQ_JSONCtrl.Get(vDATA, "Text", "");
        a_vWriteTime = KQ_JSONCtrl.GetDateTime(vDATA, "Date");
        a_btSender = KQ_JSONCtrl.GetBYTE(vDATA, "Sender");
    }
}

/// <summary>A private conversation with one other account, known by its last message.</summary>
public sealed class KQ_WhisperRoom
{
    public const int m_iPAGE_COUNT = 20;

    public int a_iGroupID { get; set; }

    public long a_lTargetNo { get; set; }

    public string a_strFinalNickName { get; set; } = "";

    public string a_strFinalMSG { get; set; } = "";

    public DateTime a_dtFinalWriteTime { get; set; }

    public byte a_btFinalSender { get; set; }

    public byte a_btNew { get; set; } = 1;

    /// <summary>Oldest first, and only while the room is open.</summary>
    public List<KQ_Whisper> a_vWHISPERs { get; } = [];

    /// <summary>Puts a page, which lists the newest first, before what is there.</summary>
    public void AddWhisperList(IEnumerable<JsonNode> vRows)
    {
        foreach (var vRow in vRows)
        {
            a_vWHISPERs.Insert(0, new KQ_Whisper());
            a_vWHISPERs[0].FromJSON(vRow, a_strFinalNickName);
        }
    }

    public void ClearWhisperList() => a_vWHISPERs.Clear();

    /// <summary>The serial below which the previous page lies; 0 when there can be none.</summary>
    public long GetNextUniqueID() => a_vWHISPERs.Count < m_iPAGE_COUNT ? 0 : a_vWHISPERs[0].a_lUniqueID;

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
