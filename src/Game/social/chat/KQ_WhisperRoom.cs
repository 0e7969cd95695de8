namespace Orvane.Game;

/// <summary>A message in a private conversation.</summary>
public sealed class KQ_Whisper
{
    // Values of a_btSender: which of the two players has written the whisper.
    public const byte LowerAccount = 1;
    public const byte HigherAccount = 2;

    /// <summary>Serial number. 0 for whispers that have arrived since the conversation was opened.</summary>
    public long a_lUniqueID { get; set; }

    public string a_strNickName { get; set; } = "";

    public string a_strMSG { get; set; } = "";

    public DateTime a_vWriteTime { get; set; }

    /// <summary>See <see cref="KQ_ChattingMGR.IsMyWhisper"/>.</summary>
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

/// <summary>A private conversation with another player. Until it is opened, only its last message is known.</summary>
public sealed class KQ_WhisperRoom
{
    /// <summary>Number of whispers on a full page.</summary>
    public const int m_iPAGE_COUNT = 20;

    /// <summary>
    /// Loads the newest page. All other pages are loaded by the serial number of the whisper after them.
    /// </summary>
    public const long NewestPage = 0;

    public int a_iGroupID { get; set; }

    public long a_lTargetNo { get; set; }

    public string a_strFinalNickName { get; set; } = "";

    public string a_strFinalMSG { get; set; } = "";

    public DateTime a_dtFinalWriteTime { get; set; }

    public byte a_btFinalSender { get; set; }

    /// <summary>1 if there are unread whispers, otherwise 0.</summary>
    public byte a_btNew { get; set; } = 1;

    /// <summary>The loaded whispers, the oldest first. Empty while the conversation is closed.</summary>
    public List<KQ_Whisper> a_vWHISPERs { get; } = [];

    /// <summary>
    /// Adds a page of older whispers before the loaded ones. On the page, the newest whisper is the first.
    /// </summary>
    public void AddWhisperList(IEnumerable<JsonNode> vRows)
    {
        foreach (var vRow in vRows)
        {
            a_vWHISPERs.Insert(0, new KQ_Whisper());
            a_vWHISPERs[0].FromJSON(vRow, a_strFinalNickName);
        }
    }

    public void ClearWhisperList() => a_vWHISPERs.Clear();

    /// <summary>Returns the serial number with which the previous page is loaded, or 0 if there is none.</summary>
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
