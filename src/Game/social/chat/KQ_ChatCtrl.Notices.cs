namespace Orvane.Game;

// Notices that this client adds to the chat itself, and that only its own player reads.
public partial class KQ_ChatCtrl
{
    // Kinds of notices about players in a shared stage, as indices of m_vNoticeKEYs.
    public const byte NoticeEnter = 1;
    public const byte NoticeLeave = 2;
    public const byte NoticeKill = 3;
    public const byte NoticeDeath = 4;

    private static readonly string[] m_vNoticeKEYs =
    [
        "",
        "text_key_chat_notice_player_enter",
        "text_key_chat_notice_player_leave",
        "text_key_chat_notice_player_kill",
        "text_key_chat_notice_player_die",
    ];

    private static readonly string[] m_vMeleeNoticeKEYs =
    [
        "text_key_chat_notice_melee_battle",
        "text_key_chat_notice_melee_watch",
        "text_key_ui_melee_battle_accept",
        "text_key_ui_melee_battle_refuse",
        "text_key_ui_melee_status_msg2",
    ];

    /// <summary>Adds a notice about a player in a shared stage.</summary>
    /// <param name="btType">A kind of notice, such as <see cref="NoticeEnter"/>.</param>
    public static void PlayNotice(byte btType, string strName) =>
        AddNotice(
            GROUP_TYPE.GAME_ROOM,
            Localization.Format(m_vNoticeKEYs.ElementAtOrDefault(btType), ColourTags.Escape(strName))
        );

    /// <summary>Adds a notice about a player in a free fight.</summary>
    /// <param name="iType">Index of the text.</param>
    public static void MeleeBattleNotice(int iType, string strName) =>
        AddNotice(
            GROUP_TYPE.GAME_ROOM,
            Localization.Format(m_vMeleeNoticeKEYs.ElementAtOrDefault(iType), ColourTags.Escape(strName))
        );

    /// <summary>Adds a line without a writer. It is shown on all tabs of the chat.</summary>
    public static void SystemNotice(string strText) =>
        Manager.AddChatLog(KQ_ChatInfo.Now(KQ_ChatInfo.World, SHOW_TYPE.None, strText));

    /// <summary>Adds a notice about the player's guild, if the table of announcements has a text for it.</summary>
    /// <param name="iValue">
    /// The new level of the guild or skill, a member's new position, or whether a core, which guilds attack in the
    /// plunder, was destroyed or has returned.
    /// </param>
    /// <param name="strName">Name of the member, the skill or the other guild.</param>
    public static void GuildNotice(SHOW_TYPE eType, SHOW_KIND eKind, int iValue, string strName)
    {
        // There is one text for a core that was destroyed, and another one for its return. All other notices have a
        // single text, which the table lists with the value 0.
        var bIsCore = eType == SHOW_TYPE.Guild && eKind == SHOW_KIND.Guild_Core;
        var iValueInTable = bIsCore ? iValue : 0;
        var vRow = KQ_ShowoffData.Find(eType, eKind, iValueInTable);
        var vValues = GuildNoticeValues(eKind, iValue, ColourTags.Escape(strName));
        if (vRow == null || vValues == null)
            return;

        var strText = Localization.Format(vRow.a_strTextKey, vValues);

        // Points for a core that still stands come all the time, so they don't look like a notice.
        var bIsPlainLine = eKind == SHOW_KIND.Guild_CoreAlive;
        if (bIsPlainLine)
        {
            Manager.AddChatLog(KQ_ChatInfo.Now(GROUP_TYPE.CHAT_GUILD, SHOW_TYPE.None, strText));
            return;
        }

        var vNotice = KQ_ChatInfo.Now(GROUP_TYPE.CHAT_GUILD, eType, strText, Account.a_strNickName);
        vNotice.a_eShowKind = eKind;
        Manager.AddChatLog(vNotice);
    }

    /// <summary>
    /// Returns the values for the text of a notice about the guild, or null if there is no such notice.
    /// </summary>
    private static object[]? GuildNoticeValues(SHOW_KIND eKind, int iValue, string strName)
    {
        switch (eKind)
        {
            case SHOW_KIND.Level:
                return [iValue];
            case SHOW_KIND.Guild_Join:
            case SHOW_KIND.Guild_Leave:
            case SHOW_KIND.Guild_KickOut:
            case SHOW_KIND.Guild_Attack:
            case SHOW_KIND.Guild_Core:
                return [strName];
            case SHOW_KIND.Guild_Position:
                var ePosition = (KQ_GuildMemberPositionType)iValue;
                var vPosition = KQ_GuildChartDataMgr.m_dicGuildPositionDATA.GetValueOrDefault(ePosition);
                return vPosition == null ? null : [strName, Localization.Get(vPosition.a_strPositionNameKey)];
            case SHOW_KIND.Guild_SkillReset:
                return [];
            case SHOW_KIND.Guild_SkillUp:
                return [strName, iValue];
            case SHOW_KIND.Guild_CoreAlive:
                var fPoints = KQ_GuildChartDataMgr.m_dicTerritoryBasicDATA.GetValueOrDefault(
                    KQ_GuildTerritoryBasicType.GuildCoreAlivePoint
                );
                return [fPoints];
            default:
                return null;
        }
    }

    /// <summary>Adds a notice to the chat of a group.</summary>
    private static void AddNotice(GROUP_TYPE eGroup, string strText) =>
        Manager.AddChatLog(KQ_ChatInfo.Now(eGroup, SHOW_TYPE.Info, strText, Account.a_strNickName));
}
