using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>What the plunder's popup, its page of the battle tab and its stage do alike.</summary>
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

    /// <summary>The type of the standings that every screen asks for.</summary>
    public const byte Today = 1;

    /// <summary>The hours are running, and the player has a guild to fight for.</summary>
    public static bool IsOpen => KQ_AccountCtrl.a_eWarState == KQ_GuildWarState.Plunder && Account.a_vGuild != null;

    public static int OwnSide => Account.a_vGuild?.a_iMyGuildOrTeamNumber ?? 0;

    public static bool IsBronze => Account.a_vGuild?.a_eLeague == KQ_GuildLeague.Bronze;

    /// <summary>So many points buy so many keys.</summary>
    public static (float Points, float Keys) Rate =>
        (
            Value(KQ_GuildTerritoryBasicType.MysteryKeyExchangePointValue) ?? 20,
            Value(KQ_GuildTerritoryBasicType.PlunderPointExchangeResultValue) ?? 1
        );

    /// <summary>None when the table lacks it.</summary>
    public static float? Value(KQ_GuildTerritoryBasicType eValue) =>
        KQ_GuildChartDataMgr.m_dicTerritoryBasicDATA.TryGetValue(eValue, out var fValue) ? fValue : null;

    /// <summary>The guilds of each bronze team in the reply's order, the lowest team first.</summary>
    public static IEnumerable<(int Side, List<KQ_GuildPlunderDailyRankData> Guilds)> Teams(
        KQ_GuildPlunderDailyRankData[] vRows
    ) =>
        from vRow in vRows
        where KQ_Guild.GetLeague(vRow.a_iTeam) == KQ_GuildLeague.Bronze
        group vRow by vRow.a_iTeam into vTeam
        orderby vTeam.Key
        select (KQ_Guild.GetTeamNumber(vTeam.Key), vTeam.ToList());

    public static void AskForBattles() =>
        KQ_UIBase.a_vCurrentUI.OrNull()?.CheckSession(GROUP_TYPE.CHAT_CHANNEL)?.SendCS_GUILDBATTLEINFO_REQ();

    /// <summary>A side that the overview leaves out has stood untouched since the opening.</summary>
    public static (int Attackers, int Defenders, int Seconds) BattleOf(CS_GUILDBATTLEINFO_ACK vMSG, int iSide) =>
        vMSG.lstGuildNo.IndexOf(iSide) is >= 0 and var i
        && i < vMSG.lstAtkCount.Count
        && i < vMSG.lstDefCount.Count
        && i < vMSG.lstSecond.Count
            ? (vMSG.lstAtkCount[i], vMSG.lstDefCount[i], vMSG.lstSecond[i])
            : (0, 0, vMSG.nPassSecond);

    /// <summary>Sends the start of a room that has been granted.</summary>
    public static void Start(int iStageID, bool bAttack, int iSide, Callback? onStarted)
    {
        Account.a_lPlunderGuildID = iSide;
        KQ_UIBase
            .a_vCurrentUI.OrNull()
            ?.StartWithInputLocked(Account.DoAPI_GUILD_PLUNDER_START(iStageID, false, bAttack, onStarted));
    }

    /// <summary>Leads into the stage that has been started.</summary>
    /// <param name="strTarget">The name of the attacked guild, in the master league.</param>
    public static void Enter(KQ_StageCtrl vGate, int iStageID, bool bAttack, string? strTarget)
    {
        var iTeam = KQ_Guild.GetTeam(unchecked((int)Account.a_lPlunderGuildID)) + 1;
        var strSide = IsBronze
            ? Localization.Format("text_key_format_team", iTeam)
            : (bAttack ? strTarget : Account.a_vGuild?.a_strGuildName) ?? "";
        KQ_TerritoryConfig.Held.a_strPlunderAttackGuild = strSide;
        if (bAttack)
        {
            KQ_ChatCtrl.CheckShowoff(
                SHOW_TYPE.Guild,
                SHOW_KIND.Guild_Help,
                SHOW_ACTION_TYPE.None,
                0,
                IsBronze ? iTeam : strSide
            );
        }

        vGate.LoadStage(iStageID);
    }

    /// <summary>Reports the second it is at, from the first frame on and then once a second, for ever.</summary>
    public static IEnumerator Count(int iSecond, Action<int> show)
    {
        var (dBase, iShown) = (Account.a_dServerSeconds, iSecond - 1);
        while (true)
        {
            if (iSecond + (int)(Account.a_dServerSeconds - dBase) is var iNow && iNow > iShown)
                show(iShown = iNow);

            yield return null;
        }
    }

    /// <summary>One label counts up while a core stands, the other down until it is back.</summary>
    public static void ShowCoreTime(int iSecond, Label? vStanding, Label? vDown)
    {
        vStanding.OrNull()?.Owner.SetActive(iSecond >= 0);
        vDown.OrNull()?.Owner.SetActive(iSecond < 0);
        var (lMinutes, lSeconds) = Math.DivRem(Math.Abs((long)iSecond), TimeSpan.SecondsPerMinute);
        (iSecond >= 0 ? vStanding : vDown).OrNull()?.SetNumbers("text_key_ui_format_time", lMinutes, lSeconds);
    }
}
