namespace Orvane.Game;

/// <summary>One line of the chat. It is never changed once it is in the log.</summary>
public sealed class KQ_ChatInfo
{
    /// <summary>As a line's group, the whole world; as the window's view, every line.</summary>
    public const GROUP_TYPE World = GROUP_TYPE.COUNT;

    /// <summary>The one group that has no session of its own.</summary>
    public const GROUP_TYPE Whisper = (GROUP_TYPE)4;

    public const int LongestText = 80;

    /// <summary>Of so many lines in so short a time each is passed on, and of more none.</summary>
    public const int MostLinesInABurst = 5,
        SecondsOfABurst = 5;

    private static readonly string[] m_strFilterKey =
    [
        "text_key_chat_filter_area",
        "text_key_chat_filter_channel",
        "text_key_chat_filter_guild",
        "text_key_chat_filter_world",
        "text_key_chat_filter_whisper",
    ];

    private static readonly string[] m_strFilterMsgKey =
    [
        "text_key_chat_filter_area_msg",
        "text_key_chat_filter_channel_msg",
        "text_key_chat_filter_guild_msg",
        "text_key_chat_filter_world_msg",
        "text_key_chat_filter_whisper_msg",
    ];

    public GROUP_TYPE a_eType { get; set; }

    /// <summary>As it is shown, markup included; what a player has written is quoted.</summary>
    public string a_strMSG { get; set; } = "";

    /// <summary>Empty for the system's own lines.</summary>
    public string a_strWritter { get; set; } = "";

    public DateTime a_vWriteTime { get; set; }

    public SHOW_TYPE a_eShowType { get; set; }

    public SHOW_KIND a_eShowKind { get; set; } = SHOW_KIND.Count;

    /// <summary>Whose speech bubble shows it.</summary>
    public long a_lUnitID { get; set; }

    /// <summary>Of a whisper: the other one of the two, whoever wrote it.</summary>
    public long a_lPartnerNo { get; set; }

    /// <summary>
    /// Of a line about the hours of a battle: the stage that has to be open to a hero who would go there.
    /// </summary>
    public int a_iBattleStageID { get; set; }

    /// <summary>True if a player has written the line, and not the game.</summary>
    public bool a_bFromPlayer => a_eShowType == SHOW_TYPE.None && a_strWritter != "";

    /// <summary>A line of this moment.</summary>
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

    /// <summary>What the service passes on of a player's words.</summary>
    public static string Clean(string? strText, int iLongest = LongestText)
    {
        var strKept = string.Concat((strText ?? "").Where(vChLetter => !char.IsControl(vChLetter))).Trim();
        if (strKept.Length <= iLongest)
            return strKept;
        return strKept[..(char.IsHighSurrogate(strKept[iLongest - 1]) ? iLongest - 1 : iLongest)].TrimEnd();
    }

    /// <summary>The format that puts the group's name before a writer's.</summary>
    public static string NameKeyOf(GROUP_TYPE eGroup) =>
        m_strFilterKey.ElementAtOrDefault((int)eGroup) ?? m_strFilterKey[(int)World];

    /// <summary>The format that gives a text the group's colour.</summary>
    public static string TextKeyOf(GROUP_TYPE eGroup) =>
        m_strFilterMsgKey.ElementAtOrDefault((int)eGroup) ?? m_strFilterMsgKey[(int)World];

    /// <summary>A time that is ahead of the clock counts as now.</summary>
    public static TimeSpan AgeOf(DateTime vTime) =>
        KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.GetServerDateNow() is var vNow && vNow > vTime
            ? vNow - vTime
            : TimeSpan.Zero;
}
