namespace Orvane.Game;

/// <summary>One picture that the service offers for download.</summary>
public partial class KQ_WebDownData
{
    /// <summary>Where the built content keeps the pictures' bundles, for the service.</summary>
    public const string Folder = "Banner/";

    /// <summary>The file's name before the language suffix.</summary>
    public string m_strFileName = "";

    /// <summary>The address of its folder.</summary>
    public string m_strURL = "";

    public KQ_WebDownloadType m_eType;

    /// <summary>For the picture of a package, the id of its entry in the catalogue.</summary>
    public int m_iShopID;

    public int m_iVersion;

    /// <summary>An entry of the catalogue, or for a town popup a place in the item book.</summary>
    public int m_iLinkIndex;

    /// <summary>The chance in percent that its group is shown; the first row's counts.</summary>
    public byte m_btEnableRate;

    /// <summary>The key of its caption; for a link, the address.</summary>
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

    /// <summary>A link's label is its address, so its caption goes by the name of its file.</summary>
    public string CaptionKey => IsLink ? $"text_key_{a_strFileName}" : a_strLabelKey;

    private bool IsLink => a_eType is KQ_WebDownloadType.vip_url or KQ_WebDownloadType.normal_url;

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
        if (IsLink)
            m_strLabelKey = m_strLabelKey.Replace("{0}", $"{Account.a_lSerialNO}");
    }
}
