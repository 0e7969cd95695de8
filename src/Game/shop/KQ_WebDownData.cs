namespace Orvane.Game;

/// <summary>One picture that the service offers for download.</summary>
public partial class KQ_WebDownData
{
    /// <summary>The file's name before the language suffix.</summary>
    public string a_strFileName { get; set; } = "";

    /// <summary>The address of its folder.</summary>
    public string a_strURL { get; set; } = "";

    public KQ_WebDownloadType a_eType { get; set; }
}
