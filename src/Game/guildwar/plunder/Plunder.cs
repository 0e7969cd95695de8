using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>Code that the popup, the guild screen and the stage of the plunder share.</summary>
public static class Plunder
{
    [AssetName(typeof(SceneObject))]
    public const string VictoryBanner = "Prefabs/Cutscene/Cutscene_guildwar_attack_success_call";

    [AssetName(typeof(SceneObject))]
    public const string DefeatBanner = "Prefabs/Cutscene/Cutscene_guildwar_defense_fail_call";

    [AssetName(typeof(SceneObject))]
    public const string FuryBanner = "Prefabs/Cutscene/Cutscene_guildwar_fury_call";

    [AssetName(typeof(SceneObject))]
    public const string FrenzyBanner = "Prefabs/Cutscene/Cutscene_guildwar_frenzy_call";

    /// <summary>Type of the ranking that all screens request: that of today.</summary>
    public const byte Today = 1;

    /// <summary>True during the plunder hours, if the player is in a guild.</summary>
    public static bool IsOpen => KQ_AccountCtrl.a_eWarState == KQ_GuildWarState.Plunder && Account.a_vGuild != null;

    /// <summary>
    /// Number of the player's own side: their guild's number, or a number that stands for its bronze team.
    /// </summary>
    public static int OwnSide => Account.a_vGuild?.a_iMyGuildOrTeamNumber ?? 0;

    /// <summary>Whether the player's guild is in the bronze league, in which several guilds form a team.</summary>
    public static bool IsBronze => Account.a_vGuild?.a_eLeague == KQ_GuildLeague.Bronze;

    /// <summary>How many plunder points the player pays in an exchange, and how many keys they get.</summary>
    public static (float Points, float Keys) ExchangeRate =>
        (
            FindValue(KQ_GuildTerritoryBasicType.MysteryKeyExchangePointValue) ?? 20,
            FindValue(KQ_GuildTerritoryBasicType.PlunderPointExchangeResultValue) ?? 1
        );

    /// <summary>Returns a setting of the guild war, or null if the table does not contain it.</summary>
    public static float? FindValue(KQ_GuildTerritoryBasicType eValue) =>
        KQ_GuildChartDataMgr.m_dicTerritoryBasicDATA.TryGetValue(eValue, out var fValue) ? fValue : null;

    /// <summary>Returns the bronze teams with their guilds, sorted by team. Ignores master guilds.</summary>
    public static IEnumerable<(int Side, List<KQ_GuildPlunderDailyRankData> Guilds)> GroupBronzeTeams(
        KQ_GuildPlunderDailyRankData[] vRows
    ) =>
        from vRow in vRows
        where KQ_Guild.GetLeague(vRow.a_iTeam) == KQ_GuildLeague.Bronze
        group vRow by vRow.a_iTeam into vTeam
        orderby vTeam.Key
        select (KQ_Guild.GetTeamNumber(vTeam.Key), vTeam.ToList());

    /// <summary>Requests the number of players at each core. The room server replies with a message.</summary>
    public static void RequestBattles() =>
        KQ_UIBase.a_vCurrentUI.OrNull()?.CheckSession(GROUP_TYPE.CHAT_CHANNEL)?.SendCS_GUILDBATTLEINFO_REQ();

    /// <summary>
    /// Returns how many players attack and defend a side, and how many seconds its core has been standing. A side that
    /// the message does not contain has not been attacked since the plunder began.
    /// </summary>
    public static (int Attackers, int Defenders, int Seconds) BattleOf(CS_GUILDBATTLEINFO_ACK vMSG, int iSide)
    {
        int i = vMSG.lstGuildNo.IndexOf(iSide);
        int iCompleteEntries = Math.Min(vMSG.lstAtkCount.Count, Math.Min(vMSG.lstDefCount.Count, vMSG.lstSecond.Count));
        if (i < 0 || i >= iCompleteEntries)
            return (0, 0, vMSG.nPassSecond);

        return (vMSG.lstAtkCount[i], vMSG.lstDefCount[i], vMSG.lstSecond[i]);
    }

    /// <summary>Pays for a plunder whose room the service has assigned.</summary>
    public static void Start(int iStageID, bool bAttack, int iSide, Callback? onStarted)
    {
        Account.a_lPlunderGuildID = iSide;
        KQ_UIBase
            .a_vCurrentUI.OrNull()
            ?.StartWithInputLocked(Account.DoAPI_GUILD_PLUNDER_START(iStageID, bOdin: false, bAttack, onStarted));
    }

    /// <summary>
    /// Number of the bronze team at whose core the player fights. Players read it from 1 on. It has no meaning in the
    /// other league, where guilds fight alone.
    /// </summary>
    private static int ShownTeam => KQ_Guild.GetTeam(unchecked((int)Account.a_lPlunderGuildID)) + 1;

    /// <summary>
    /// Loads the stage of a plunder that has been paid, and asks the guild in the chat to help an attack.
    /// </summary>
    /// <param name="strTarget">Name of the attacked guild. Not used in the bronze league.</param>
    public static void Enter(KQ_StageCtrl vStageLoader, int iStageID, bool bAttack, string? strTarget)
    {
        // The stage shows whose core this is. In spite of the property's name, it can also be the player's own side.
        string strCoreOwner = NameOfSide(bAttack, strTarget);
        KQ_TerritoryConfig.Held.a_strPlunderAttackGuild = strCoreOwner;
        if (bAttack)
            AskGuildForHelp(strCoreOwner);

        vStageLoader.LoadStage(iStageID);
    }

    /// <summary>Asks the guild in the chat to help with an attack on a guild or team.</summary>
    private static void AskGuildForHelp(string strTarget) =>
        KQ_ChatCtrl.CheckShowoff(
            SHOW_TYPE.Guild,
            SHOW_KIND.Guild_Help,
            SHOW_ACTION_TYPE.None,
            iValue: 0,
            vTarget: strTarget
        );

    /// <summary>Returns the name of the team or guild that the player attacks or defends.</summary>
    private static string NameOfSide(bool bAttack, string? strTarget)
    {
        if (IsBronze)
            return Localization.Format("text_key_format_team", ShownTeam);

        string? strGuild = bAttack ? strTarget : Account.a_vGuild?.a_strGuildName;
        return strGuild ?? "";
    }

    /// <summary>
    /// Counts up from a number of seconds by the service's clock, without an end. Passes the current second to a
    /// method, first at once and then whenever it changes.
    /// </summary>
    public static IEnumerator CountSeconds(int iStartSecond, Action<int> show)
    {
        double dStartTime = Account.a_dServerSeconds;
        int iShown = iStartSecond - 1;
        while (true)
        {
            int iNow = iStartSecond + (int)(Account.a_dServerSeconds - dStartTime);
            if (iNow > iShown)
            {
                iShown = iNow;
                show(iNow);
            }

            yield return null;
        }
    }

    /// <summary>Shows in minutes and seconds how long a core has been standing, or how long until it is back.</summary>
    /// <param name="iSecond">
    /// Seconds that the core has been standing. Negative while it is destroyed: at -30, it is back in 30 seconds.
    /// </param>
    /// <param name="vStandingTime">Shown while the core is standing.</param>
    /// <param name="vReturnTime">Shown while the core is destroyed.</param>
    public static void ShowCoreTime(int iSecond, Label? vStandingTime, Label? vReturnTime)
    {
        bool bIsStanding = iSecond >= 0;
        vStandingTime.OrNull()?.Owner.SetActive(bIsStanding);
        vReturnTime.OrNull()?.Owner.SetActive(!bIsStanding);

        var (lMinutes, lSeconds) = Math.DivRem(Math.Abs((long)iSecond), TimeSpan.SecondsPerMinute);
        var vShown = bIsStanding ? vStandingTime : vReturnTime;
        vShown.OrNull()?.SetNumbers("text_key_ui_format_time", lMinutes, lSeconds);
    }
}
