using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

// Web calls of the daily plunder.
public partial class KQ_AccountCtrl
{
    /// <summary>The message that says why the last call was refused.</summary>
    private SceneObject? m_vWarRefusalMessage;

    /// <summary>
    /// Pays for a plunder and then runs the callback. If the start fails, the player returns to the town.
    /// </summary>
    /// <param name="bOdin">Whether the player pays with odin instead of a key.</param>
    /// <param name="bAttack">True to attack another side, false to defend the player's own.</param>
    public virtual IEnumerator DoAPI_GUILD_PLUNDER_START(int iStageID, bool bOdin, bool bAttack, Callback? onFinish)
    {
        yield return StartRun(API_GUILD_PLUNDER_START, onFinish: null, iStageID, bOdin ? 1 : 0, bAttack ? 1 : 0);

        // Other replies may change m_bAPIResultFail while the player reads why the start was refused.
        bool bFailed = m_bAPIResultFail;
        while (m_vWarRefusalMessage.Exists())
            yield return null;

        if (bFailed)
        {
            // The player already has a place in the plunder's room. GoToTown gives it up, even if they are in town.
            CurrentScreen?.GoToTown();
        }
        else
        {
            ExecDelegate(onFinish);
        }
    }

    /// <summary>
    /// Applies the paid price and the guild's rank, and notes the rewards that the plunder can bring.
    /// </summary>
    public void OnAPI_GUILD_PLUNDER_START(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .OnError(NotEnoughWarKeys, () => ShowWarRefusal("text_key_ui_warning_need_key"))
            .OnError(NotEnoughOdinForWar, () => ShowWarRefusal("text_key_ui_warning_need_odin"))
            .OnError(StageClosed, () => ShowWarRefusal("text_key_stage_closed"))
            .RetryOnOtherErrors()
            .Apply(vReply =>
            {
                var vHead = vReply.Rows("table0")[0];
                a_vGuild?.a_iPlunderRank = KQ_JSONCtrl.GetINT(vHead, "PlunderRank");
                a_vGuild?.a_iPlunderPoint = KQ_JSONCtrl.GetINT(vHead, "GuildPlunderPoint");
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                ReadPromisedGoods(vReply.Rows("table2"));
            });

    /// <summary>
    /// Reports the player's points at the end of a plunder, and then runs the callback. When the plunder hours are
    /// over, the points have already been counted, so only the callback runs.
    /// </summary>
    public virtual IEnumerator DoAPI_GUILD_PLUNDER_RESULT(
        bool bSuccess,
        long lTerritoryPoint,
        long lPlunderPoint,
        long lBattlePoint,
        Callback? onFinish
    )
    {
        var vHero = GetCharacterDB();
        if (a_eWarState != KQ_GuildWarState.Plunder || vHero == null)
        {
            ExecDelegate(onFinish);
            yield break;
        }
        yield return ReloadIfOutdated();
        yield return APIUpdate(
            API_GUILD_PLUNDER_RESULT,
            onFinish,
            m_strGameDB,
            Device.Current.Id,
            m_lSerialNO,
            vHero.a_lSerialNO,
            KQ_ResMGR.a_inst.a_iCurrentStageID,
            a_lPlunderGuildID,
            a_btSelectedTerritoryID,
            bSuccess ? 1 : 0,
            unchecked((int)lTerritoryPoint),
            0,
            unchecked((int)lPlunderPoint),
            unchecked((int)lBattlePoint)
        );
    }

    public void OnAPI_GUILD_PLUNDER_RESULT(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .OnError(NotEnoughWarKeys, () => ShowWarRefusal("text_key_ui_warning_need_key"))
            .RetryOnOtherErrors()
            .Apply(vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                m_iUsePotionCount = 0;
            });

    /// <summary>Loads the day's plunder ranking of a league.</summary>
    /// <param name="lSerialNO">An account whose league is loaded, or 0 for all guilds.</param>
    /// <param name="vResult">Gets the guilds or null, and the id of the day's stage.</param>
    public virtual IEnumerator DoAPI_PLUNDER_DAILY_RANK(
        long lSerialNO,
        byte btType,
        [CallbackArguments(typeof(KQ_GuildPlunderDailyRankData[]), typeof(int))] Callback? vResult
    ) => APIUpdate(API_PLUNDER_DAILY_RANK, onFinish: null, m_strGameDB, lSerialNO, btType, vResult);

    public void OnAPI_PLUNDER_DAILY_RANK(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResult) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                var vGuilds = PlunderRows<KQ_GuildPlunderDailyRankData>(vReply);
                var vMap = vReply.Rows("table1").FirstOrDefault();
                int iMapID = vGuilds != null && vMap != null ? KQ_JSONCtrl.GetINT(vMap, "MapID") : 0;
                RunWithValues(vResult, [vGuilds, iMapID]);
            });

    public virtual IEnumerator DoAPI_DAILY_PLUNDER_RANK(
        [CallbackArguments(typeof(KQ_GuildPlunderRankData[]))] Callback? vResult
    ) => APIUpdate(API_DAILY_PLUNDER_RANK, onFinish: null, m_strGameDB, vResult);

    public void OnAPI_DAILY_PLUNDER_RANK(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResult) =>
        Reply(vRESULT, bERROR).Apply(vReply => RunWithValues(vResult, [PlunderRows<KQ_GuildPlunderRankData>(vReply)]));

    public virtual IEnumerator DoAPI_PLUNDER_DAILY_TEAM_INFO(
        int iTeam,
        [CallbackArguments(typeof(KQ_GuildPlunderDailyTeamInfoData[]))] Callback? vResult
    ) => APIUpdate(API_PLUNDER_DAILY_TEAM_INFO, onFinish: null, m_strGameDB, iTeam, vResult);

    public void OnAPI_PLUNDER_DAILY_TEAM_INFO(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResult) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply => RunWithValues(vResult, [PlunderRows<KQ_GuildPlunderDailyTeamInfoData>(vReply)]));

    public virtual IEnumerator DoAPI_PLUNDER_BATTLE_INFO(
        int iGuildNo,
        [CallbackArguments(typeof(KQ_GuildPlunderBattleInfoData[]))] Callback? vResult
    ) => APIUpdate(API_PLUNDER_BATTLE_INFO, onFinish: null, m_strGameDB, iGuildNo, vResult);

    public void OnAPI_PLUNDER_BATTLE_INFO(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResult) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply => RunWithValues(vResult, [PlunderRows<KQ_GuildPlunderBattleInfoData>(vReply)]));

    /// <summary>Loads which guilds the player's guild has attacked, and which have attacked it.</summary>
    public virtual IEnumerator DoAPI_GUILD_LOAD_PLUNDERRESULT(
        byte btTerritoryID,
        [CallbackArguments(typeof(KQ_GuildTerriPlunderResultData[]))] Callback? vResult
    ) =>
        APIUpdate(
            API_GUILD_LOAD_PLUNDERRESULT,
            onFinish: null,
            m_strGameDB,
            btTerritoryID,
            a_vGuildPersonalInfo.a_iGuildNo,
            vResult
        );

    /// <summary>
    /// Passes the results to the callback: first the guilds that the player's guild has attacked, then those that have
    /// attacked it. The "Result" of the first row says how that attack ended. It is not the result code of the reply.
    /// </summary>
    public void OnAPI_GUILD_LOAD_PLUNDERRESULT(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResult) =>
        Reply(vRESULT, bERROR)
            .TreatAsSuccess(GetResultCode(vRESULT, iDefault: 0))
            .Apply(vReply =>
            {
                var vAttacked = ReadGuildRows<KQ_GuildTerriPlunderResultData>(vReply, "table0");
                var vAttackers = ReadGuildRows<KQ_GuildTerriPlunderResultData>(vReply, "table1");
                Array.ForEach(vAttackers, vRow => vRow.m_btType = 1);

                KQ_GuildTerriPlunderResultData[] vAll = [.. vAttacked, .. vAttackers];
                RunWithValues(vResult, vReply["table0"] == null ? [] : [vAll]);
            });

    /// <summary>Exchanges the player's plunder points for mystery keys.</summary>
    public virtual IEnumerator DoAPI_PLUNDERPOINT_EXCHANGE(Callback? vResult) =>
        APIUpdate(API_PLUNDERPOINT_EXCHANGE, onFinish: null, m_strGameDB, m_lSerialNO, vResult);

    public void OnAPI_PLUNDERPOINT_EXCHANGE(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResult) =>
        Reply(vRESULT, bERROR)
            .WithoutResultCode()
            .SuppressErrors()
            .Apply(
                vReply =>
                {
                    var vRow = vReply.Rows("table1").FirstOrDefault();
                    if (vRow == null)
                    {
                        m_bAPIResultFail = true;
                        return;
                    }

                    a_vGuildPersonalInfo.a_iPlunderPoint = KQ_JSONCtrl.GetINT(vRow, "PlunderPoint");
                    OnAPI_RESOURCE_UPDATE(vReply["table2"]);
                },
                vResult
            );

    /// <summary>Says why a battle of the guild war was refused. The message also closes by itself.</summary>
    private void ShowWarRefusal(string strKEY) =>
        m_vWarRefusalMessage = CurrentScreen?.ShowBriefMessage(Localization.Get(strKEY));

    /// <summary>Reads the guilds of a reply. A reply without guilds counts as failed, and null is returned.</summary>
    private T[]? PlunderRows<T>(JsonNode vReply)
        where T : IGuildRow, new()
    {
        var vRows = ReadGuildRows<T>(vReply, "table0");
        m_bAPIResultFail = vRows.Length == 0;
        return m_bAPIResultFail ? null : vRows;
    }
}
