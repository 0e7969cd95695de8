namespace Orvane.Game;

/// <summary>A picture, link or file that the service offers for download.</summary>
public partial class KQ_WebDownData
{
    /// <summary>Folder of the game's built content from which the service sends the pictures.</summary>
    public const string Folder = "Banner/";

    /// <summary>Name of the file, without the suffix for the language.</summary>
    public string m_strFileName = "";

    /// <summary>Web address of the folder with the file.</summary>
    public string m_strURL = "";

    public KQ_WebDownloadType m_eType;

    /// <summary>Number of the advertisement.</summary>
    public int m_iShopID;

    public int m_iVersion;

    /// <summary>
    /// Where a click on the picture leads: the id of an entry in the shop, or for a
    /// <see cref="KQ_WebDownloadType.town_popup"/> the code of a set in the item book.
    /// </summary>
    public int m_iLinkIndex;

    /// <summary>
    /// Chance in percent that advertisements appear. It is used only from the first advertisement of a list, and
    /// decides about the whole list.
    /// </summary>
    public byte m_btEnableRate;

    /// <summary>Text key of the caption. For a link to a web page: the address of the page.</summary>
    public string m_strLabelKey = "";

    public string a_strFileName => m_strFileName;
    public string a_strURL => m_strURL;
    public KQ_WebDownloadType a_eType => m_eType;
    public int a_iShopID => m_iShopID;
    public int a_iVersion => m_iVersion;
    public int a_iLinkIndex
    {
        get => m_iLinkIndex;
        set => m_iLinkIndex = value;
    }
    public byte a_btEnableRate => m_btEnableRate;
    public string a_strLabelKey => m_strLabelKey;

    /// <summary>Text key of the caption. For a link to a web page, it is made from the name of the picture.</summary>
    public string CaptionKey => IsLink ? $"text_key_{a_strFileName}" : a_strLabelKey;

    /// <summary>
    /// For a link to a web page: the address of the page. The service sends it in place of the caption.
    /// </summary>
    public string LinkedPage => a_strLabelKey;

    private bool IsLink => a_eType is KQ_WebDownloadType.vip_url or KQ_WebDownloadType.normal_url;

    /// <summary>Reads the file from a row of the service.</summary>
    public void FromJSON(JsonNode vDATA)
    {
        m_iShopID = KQ_JSONCtrl.GetINT(vDATA, "ID");
        m_strFileName = KQ_JSONCtrl.Get(vDATA, "FileName") ?? "";
        m_strURL = KQ_JSONCtrl.Get(vDATA, "URL") ?? "";
        m_eType = (KQ_WebDownloadType)KQ_JSONCtrl.GetBYTE(vDATA, "Type");
        m_iVersion = KQ_JSONCtrl.GetINT(vDATA, "Version");
        m_iLinkIndex = KQ_JSONCtrl.GetINT(vDATA, "Link");
        m_btEnableRate = KQ_JSONCtrl.GetBYTE(vDATA, "btEnableRate");
        m_strLabelKey = KQ_JSONCtrl.Get(vDATA, "Label") ?? "";

        // In spite of its name, the label of a link is the address of a web page. "{0}" stands for the account number.
        if (IsLink)
            m_strLabelKey = m_strLabelKey.Replace("{0}", $"{Account.a_lSerialNO}");
    }
}
