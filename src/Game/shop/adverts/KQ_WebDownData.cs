namespace Orvane.Game;

/// <summary>One picture that the service offers for download.</summary>
public partial class KQ_WebDownData
{
    /// <summary>Where the built content keeps the pictures' bundles, for the service.</summary>
    public const string Folder = "Banner/";

    /// <summary>The file's name before the language suffix.</summary>
    public string a_strFileName { get; set; } = "";

    /// <summary>The address of its folder.</summary>
    public string a_strURL { get; set; } = "";

    public KQ_WebDownloadType a_eType { get; set; }

    /// <summary>For the picture of a package, the id of its entry in the catalogue.</summary>
    public int a_iShopID { get; set; }

    public int a_iVersion { get; set; }

    /// <summary>An entry of the catalogue, or for a town popup a place in the item book.</summary>
    public int a_iLinkIndex { get; set; }

    /// <summary>The chance in percent that its group is shown; the first row's counts.</summary>
    public byte a_btEnableRate { get; set; }

    /// <summary>The key of its caption; for a link, the address.</summary>
    public string a_strLabelKey { get; set; } = "";

    /// <summary>A link's label is its address, so its caption goes by the name of its file.</summary>
    public string CaptionKey => IsLink ? $"text_key_{a_strFileName}" : a_strLabelKey;

    private bool IsLink => a_eType is KQ_WebDownloadType.vip_url or KQ_WebDownloadType.normal_url;

    public void FromJSON(JsonNode vDATA)
    {
        a_iShopID = KQ_JSONCtrl.GetINT(vDATA, "ID");
        a_strFileName = KQ_JSONCtrl.Get(vDATA, "FileName") ?? "";
        a_strURL = KQ_JSONCtrl.Get(vDATA, "URL") ?? "";
        a_eType = (KQ_WebDownloadType)KQ_JSONCtrl.GetBYTE(vDATA, "Type");
        a_iVersion = KQ_JSONCtrl.GetINT(vDATA, "Version");
        a_iLinkIndex = KQ_JSONCtrl.GetINT(vDATA, "Link");
        a_btEnableRate = KQ_JSONCtrl.GetBYTE(vDATA, "btEnableRate");
        a_strLabelKey = KQ_JSONCtrl.Get(vDATA, "Label") ?? "";
        if (IsLink)
            a_strLabelKey = a_strLabelKey.Replace("{0}", $"{Account.a_lSerialNO}");
    }
}
