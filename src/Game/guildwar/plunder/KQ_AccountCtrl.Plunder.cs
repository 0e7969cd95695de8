using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

// The calls of the daily plunder.
public partial class KQ_AccountCtrl
{
    private SceneObject? m_vPlunderRefusal;

    /// <summary>A guild mate has called to a plunder, and the player has not looked there since.</summary>
    public bool a_bPlunderCall { get; set; }

    /// <summary>
    /// The room session is aimed at the plunder by now, so a start that fails loads the town, even from the town.
    /// </summary>
    public virtual IEnumerator DoAPI_GUILD_PLUNDER_START(int iStageID, bool bOdin, bool bAttack, Callback? onFinish)
    {
        yield return StartRun(API_GUILD_PLUNDER_START, null, iStageID, bOdin ? 1 : 0, bAttack ? 1 : 0);
        var bFailed = m_bAPIResultFail;
        while (m_vPlunderRefusal.Exists())
            yield return null;

        if (bFailed)
            CurrentScreen?.GoToTown();
        else
            ExecDelegate(onFinish);
    }

    public void OnAPI_GUILD_PLUNDER_START(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Refuse(WarKeyShort, () => TellPlunderRefusal("text_key_ui_warning_need_key"))
            .Refuse(WarOdinShort, () => TellPlunderRefusal("text_key_ui_warning_need_odin"))
            .Refuse(StageClosed, () => TellPlunderRefusal("text_key_stage_closed"))
            .RetryOtherCodes()
            .Apply(vReply =>
            {
                var vHead = vReply.Rows("table0")[0];
                a_vGuild?.a_iPlunderRank = KQ_JSONCtrl.GetINT(vHead, "PlunderRank");
                a_vGuild?.a_iPlunderPoint = KQ_JSONCtrl.GetINT(vHead, "GuildPlunderPoint");
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                ReadPromisedGoods(vReply.Rows("table2"));
            });

    /// <summary>
    /// After the hours there is nothing to report, but whoever waits for the completion must still get on.
    /// </summary>
    public virtual IEnumerator DoAPI_GUILD_PLUNDER_RESULT(
        bool bSuccess,
        long lTerritoryPoint,
        long lPlunderPoint,
        long lBattlePoint,
        Callback? onFinish
    )
    {
        if (a_eWarState != KQ_GuildWarState.Plunder || GetCharacterDB() is not { } vHero)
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
            .Refuse(WarKeyShort, "text_key_ui_warning_need_key")
            .RetryOtherCodes()
            .Apply(vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                m_iUsePotionCount = 0;
            });

    /// <param name="lSerialNO">The account whose league is wanted; 0 for all guilds.</param>
    /// <param name="vResult">Gets the rows, or none, and today's stage.</param>
    public virtual IEnumerator DoAPI_PLUNDER_DAILY_RANK(
        long lSerialNO,
        byte btType,
        [CallbackArguments(typeof(KQ_GuildPlunderDailyRankData[]), typeof(int))] Callback? vResult
    ) => APIUpdate(API_PLUNDER_DAILY_RANK, null, m_strGameDB, lSerialNO, btType, vResult);

    public void OnAPI_PLUNDER_DAILY_RANK(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResult) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply =>
            {
                var vRows = PlunderRows<KQ_GuildPlunderDailyRankData>(vReply);
                var iMapID =
                    vRows != null && vReply.Rows("table1") is [var vMap, ..] ? KQ_JSONCtrl.GetINT(vMap, "MapID") : 0;
                RunWithValues(vResult, [vRows, iMapID]);
            });

    public virtual IEnumerator DoAPI_DAILY_PLUNDER_RANK(
        [CallbackArguments(typeof(KQ_GuildPlunderRankData[]))] Callback? vResult
    ) => APIUpdate(API_DAILY_PLUNDER_RANK, null, m_strGameDB, vResult);

    public void OnAPI_DAILY_PLUNDER_RANK(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResult) =>
        Reply(vRESULT, bERROR).Apply(vReply => RunWithValues(vResult, [PlunderRows<KQ_GuildPlunderRankData>(vReply)]));

    public virtual IEnumerator DoAPI_PLUNDER_DAILY_TEAM_INFO(
        int iTeam,
        [CallbackArguments(typeof(KQ_GuildPlunderDailyTeamInfoData[]))] Callback? vResult
    ) => APIUpdate(API_PLUNDER_DAILY_TEAM_INFO, null, m_strGameDB, iTeam, vResult);

    public void OnAPI_PLUNDER_DAILY_TEAM_INFO(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResult) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply => RunWithValues(vResult, [PlunderRows<KQ_GuildPlunderDailyTeamInfoData>(vReply)]));

    public virtual IEnumerator DoAPI_PLUNDER_BATTLE_INFO(
        int iGuildNo,
        [CallbackArguments(typeof(KQ_GuildPlunderBattleInfoData[]))] Callback? vResult
    ) => APIUpdate(API_PLUNDER_BATTLE_INFO, null, m_strGameDB, iGuildNo, vResult);

    public void OnAPI_PLUNDER_BATTLE_INFO(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResult) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply => RunWithValues(vResult, [PlunderRows<KQ_GuildPlunderBattleInfoData>(vReply)]));

    public virtual IEnumerator DoAPI_GUILD_LOAD_PLUNDERRESULT(
        byte btTerritoryID,
        [CallbackArguments(typeof(KQ_GuildTerriPlunderResultData[]))] Callback? vResult
    ) =>
        APIUpdate(
            API_GUILD_LOAD_PLUNDERRESULT,
            null,
            m_strGameDB,
            btTerritoryID,
            a_vGuildPersonalInfo.a_iGuildNo,
            vResult
        );

    /// <summary>The "Result" of its first row is that guild's, and no status.</summary>
    public void OnAPI_GUILD_LOAD_PLUNDERRESULT(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResult) =>
        Reply(vRESULT, bERROR)
            .Accept(GetResultCode(vRESULT, 0))
            .Apply(vReply =>
            {
                var vSuffered = GuildRows<KQ_GuildTerriPlunderResultData>(vReply, "table1");
                Array.ForEach(vSuffered, vRow => vRow.m_btType = 1);
                KQ_GuildTerriPlunderResultData[] vAll =
                [
                    .. GuildRows<KQ_GuildTerriPlunderResultData>(vReply, "table0"),
                    .. vSuffered,
                ];
                RunWithValues(vResult, vReply["table0"] == null ? [] : [vAll]);
            });

    public virtual IEnumerator DoAPI_PLUNDERPOINT_EXCHANGE(Callback? vResult) =>
        APIUpdate(API_PLUNDERPOINT_EXCHANGE, null, m_strGameDB, m_lSerialNO, vResult);

    public void OnAPI_PLUNDERPOINT_EXCHANGE(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResult) =>
        Reply(vRESULT, bERROR)
            .WithoutStatus()
            .RefuseSilently()
            .Apply(
                vReply =>
                {
                    if (vReply.Rows("table1") is not [var vRow, ..])
                    {
                        m_bAPIResultFail = true;
                        return;
                    }

                    a_vGuildPersonalInfo.a_iPlunderPoint = KQ_JSONCtrl.GetINT(vRow, "PlunderPoint");
                    OnAPI_RESOURCE_UPDATE(vReply["table2"]);
                },
                vResult
            );

    private void TellPlunderRefusal(string strKEY) =>
        m_vPlunderRefusal = CurrentScreen?.ShowBriefMessage(Localization.Get(strKEY));

    /// <summary>None for a reply without rows, which counts as failed.</summary>
    private T[]? PlunderRows<T>(JsonNode vReply)
        where T : IGuildRow, new()
    {
        var vRows = GuildRows<T>(vReply, "table0");
        m_bAPIResultFail = vRows.Length == 0;
        return m_bAPIResultFail ? null : vRows;
    }
}
