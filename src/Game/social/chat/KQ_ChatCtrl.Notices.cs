namespace Orvane.Game;

// The lines that this client makes for its own player.
public partial class KQ_ChatCtrl
{
    public const byte NoticeEnter = 1,
        NoticeLeave = 2,
        NoticeKill = 3,
        NoticeDeath = 4,
        NoticeComing = 5;

    private static readonly string[] m_vNoticeKEYs =
    [
        "",
        "text_key_chat_notice_player_enter",
        "text_key_chat_notice_player_leave",
        "text_key_chat_notice_player_kill",
        "text_key_chat_notice_player_die",
        "text_key_chat_notice_player_coming",
    ];

    private static readonly string[] m_vMeleeNoticeKEYs =
    [
        "text_key_chat_notice_melee_battle",
        "text_key_chat_notice_melee_watch",
        "text_key_ui_melee_battle_accept",
        "text_key_ui_melee_battle_refuse",
        "text_key_ui_melee_status_msg2",
    ];

    public static void PlayNotice(byte btType, string strName) =>
        AddInfo(
            GROUP_TYPE.GAME_ROOM,
            Localization.Format(m_vNoticeKEYs.ElementAtOrDefault(btType), ColourTags.Escape(strName))
        );

    public static void MeleeBattleNotice(int iType, string strName) =>
        AddInfo(
            GROUP_TYPE.GAME_ROOM,
            Localization.Format(m_vMeleeNoticeKEYs.ElementAtOrDefault(iType), ColourTags.Escape(strName))
        );

    /// <summary>A line without a writer, which every view lists.</summary>
    public static void SystemNotice(string strText, int iBattleStageID = 0)
    {
        var vLine = KQ_ChatInfo.Now(KQ_ChatInfo.World, SHOW_TYPE.None, strText);
        vLine.a_iBattleStageID = iBattleStageID;
        Manager.AddChatLog(vLine);
    }

    /// <param name="iValue">The guild's or the skill's level, the member's new position, or whether the core is
    /// back.</param>
    /// <param name="strName">The member's, the skill's or the other guild's.</param>
    public static void GuildNotice(SHOW_TYPE eType, SHOW_KIND eKind, int iValue, string strName)
    {
        if (
            KQ_ShowoffData.Find(eType, eKind, (eType, eKind) == (SHOW_TYPE.Guild, SHOW_KIND.Guild_Core) ? iValue : 0)
            is not { } vRow
        )
        {
            return;
        }

        strName = ColourTags.Escape(strName);
        object[]? vValues = eKind switch
        {
            SHOW_KIND.Level => [iValue],
            SHOW_KIND.Guild_Join
            or SHOW_KIND.Guild_Leave
            or SHOW_KIND.Guild_KickOut
            or SHOW_KIND.Guild_Attack
            or SHOW_KIND.Guild_Core => [strName],
            SHOW_KIND.Guild_Position
                when KQ_GuildChartDataMgr.m_dicGuildPositionDATA.TryGetValue(
                    (KQ_GuildMemberPositionType)iValue,
                    out var vPosition
                ) => [strName, Localization.Get(vPosition.a_strPositionNameKey)],
            SHOW_KIND.Guild_SkillReset => [],
            SHOW_KIND.Guild_SkillUp => [strName, iValue],
            SHOW_KIND.Guild_CoreAlive =>
            [
                KQ_GuildChartDataMgr.m_dicTerritoryBasicDATA.GetValueOrDefault(
                    KQ_GuildTerritoryBasicType.GuildCoreAlivePoint
                ),
            ],
            _ => null,
        };
        if (vValues == null)
            return;

        var vLine = KQ_ChatInfo.Now(
            GROUP_TYPE.CHAT_GUILD,
            SHOW_TYPE.None,
            Localization.Format(vRow.a_strTextKey, vValues)
        );
        if (eKind != SHOW_KIND.Guild_CoreAlive)
            (vLine.a_strWritter, vLine.a_eShowType, vLine.a_eShowKind) = (Account.a_strNickName, eType, eKind);
        Manager.AddChatLog(vLine);
    }

    private static void AddInfo(GROUP_TYPE eGroup, string strText) =>
        Manager.AddChatLog(KQ_ChatInfo.Now(eGroup, SHOW_TYPE.Info, strText, Account.a_strNickName));
}
