namespace Orvane.Game;

/// <summary>A line in the chat. Do not change a line after it has been added to the log.</summary>
public sealed class KQ_ChatInfo
{
    /// <summary>
    /// Group of messages to the whole world. As a tab of the chat window, it shows the messages of all groups.
    /// </summary>
    public const GROUP_TYPE World = GROUP_TYPE.COUNT;

    /// <summary>Group of whispers. It has no session of its own.</summary>
    public const GROUP_TYPE Whisper = (GROUP_TYPE)4;

    /// <summary>Most characters of a message.</summary>
    public const int MaxTextLength = 80;

    // Formats for the name of the group and the writer. The index is a GROUP_TYPE.
    private static readonly string[] m_strFilterKey =
    [
        "text_key_chat_filter_area",
        "text_key_chat_filter_channel",
        "text_key_chat_filter_guild",
        "text_key_chat_filter_world",
        "text_key_chat_filter_whisper",
    ];

    // Formats for the text, in the colour of the group. The index is a GROUP_TYPE.
    private static readonly string[] m_strFilterMsgKey =
    [
        "text_key_chat_filter_area_msg",
        "text_key_chat_filter_channel_msg",
        "text_key_chat_filter_guild_msg",
        "text_key_chat_filter_world_msg",
        "text_key_chat_filter_whisper_msg",
    ];

    public GROUP_TYPE a_eType { get; set; }

    /// <summary>The text with colour tags. Tags in what a player has written are escaped.</summary>
    public string a_strMSG { get; set; } = "";

    /// <summary>Name of the player who has written the line. Empty for notices of the game.</summary>
    public string a_strWritter { get; set; } = "";

    public DateTime a_vWriteTime { get; set; }

    public SHOW_TYPE a_eShowType { get; set; }

    public SHOW_KIND a_eShowKind { get; set; } = SHOW_KIND.Count;

    /// <summary>The unit that shows the line in a speech bubble.</summary>
    public long a_lUnitID { get; set; }

    /// <summary>Account of the other player in the conversation, if the line is a whisper.</summary>
    public long a_lPartnerNo { get; set; }

    /// <summary>Creates a line with the current time.</summary>
    public static KQ_ChatInfo Now(
        GROUP_TYPE eGroup,
        SHOW_TYPE eShowType,
        string strMSG,
        string strWritter = "",
        long lUnitID = 0
    ) =>
        new()
        {
            a_eType = eGroup,
            a_eShowType = eShowType,
            a_strMSG = strMSG,
            a_strWritter = strWritter,
            a_lUnitID = lUnitID,
            a_vWriteTime = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetServerDateNow(),
        };

    /// <summary>
    /// Removes control characters from what a player has written, and shortens it. The service does the same with each
    /// message.
    /// </summary>
    public static string Clean(string? strText, int iLongest = MaxTextLength)
    {
        var strClean = string.Concat((strText ?? "").Where(vChLetter => !char.IsControl(vChLetter))).Trim();
        if (strClean.Length <= iLongest)
            return strClean;

        // Some letters, such as emoji, consist of two characters. Do not cut them in half.
        var bCutsLetter = char.IsHighSurrogate(strClean[iLongest - 1]);
        return strClean[..(bCutsLetter ? iLongest - 1 : iLongest)].TrimEnd();
    }

    /// <summary>Returns the format that shows the name of a group before the name of the writer.</summary>
    public static string NameKeyOf(GROUP_TYPE eGroup) =>
        m_strFilterKey.ElementAtOrDefault((int)eGroup) ?? m_strFilterKey[(int)World];

    /// <summary>Returns the format that shows a text in the colour of a group.</summary>
    public static string TextKeyOf(GROUP_TYPE eGroup) =>
        m_strFilterMsgKey.ElementAtOrDefault((int)eGroup) ?? m_strFilterMsgKey[(int)World];

    /// <summary>Returns how long ago a time was. Returns zero for a time in the future.</summary>
    public static TimeSpan AgeOf(DateTime vTime)
    {
        var vNow = KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetServerDateNow();
        return vNow > vTime ? vNow - vTime : TimeSpan.Zero;
    }
}
