namespace Orvane.Game;

/// <summary>One line of the chat.</summary>
public partial class KQ_ChatInfo
{
    public GROUP_TYPE a_eType { get; set; }

    /// <summary>As it is shown.</summary>
    public string a_strMSG { get; set; } = "";
}
