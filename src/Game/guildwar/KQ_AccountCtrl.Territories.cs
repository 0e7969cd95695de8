using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

// The calls of the territory war.
public partial class KQ_AccountCtrl
{
    /// <summary>
    /// The service knows of no such battle: it has been paid already, or another has taken its place.
    /// </summary>
    public const int NoTerritoryRun = -103;

    private const int WarOdinShort = -101;
    private const int WarKeyShort = -102;

    private bool m_bGuildOutdated;

    /// <summary>
    /// A settlement has changed the plunder points or last week's place, which come only with the guild. The load waits
    /// for the end of a fight, and goes outside an update, which a full bag would bar.
    /// </summary>
    public void RenewGuild()
    {
        if (m_vGuild != null && !m_bGuildOutdated)
            Start(Renew());

        IEnumerator Renew()
        {
            m_bGuildOutdated = true;
            while (
                KQ_ResMGR.a_inst.a_bIsSwitching
                || CurrentScreen is not { } vScreen
                || vScreen is KQ_PlayUI
                || !vScreen.a_vTopMenu.Exists()
            )
            {
                yield return null;
            }

            m_bGuildOutdated = false;
            yield return LoadFromAPI(API_GUILD_LOAD, null);
        }
    }

    /// <param name="vResultDelegate">Gets the open territories. It does not run for none.</param>
    public IEnumerator DoAPI_GUILD_LOAD_TERRITORYINFO(
        [CallbackArguments(typeof(KQ_GuildTerritoryMapData[]))] Callback? vResultDelegate,
        byte btType
    ) => APIUpdate(API_GUILD_LOAD_TERRITORYINFO, null, m_strGameDB, m_lSerialNO, btType, vResultDelegate);

    /// <param name="vResultDelegate">Gets the guilds or null, their page, and the seconds until the weekly
    /// reward.</param>
    public IEnumerator DoAPI_GUILD_LOAD_TERRITORYRANK(
        byte btTerritoryID,
        int iPage,
        [CallbackArguments(typeof(KQ_GuildTerritoryRankingDATA[]), typeof(int), typeof(int))] Callback? vResultDelegate
    ) => APIUpdate(API_GUILD_LOAD_TERRITORYRANK, null, m_strGameDB, m_lSerialNO, btTerritoryID, iPage, vResultDelegate);

    /// <param name="vResultDelegate">Gets the own guild's fighters with their heroes, or null.</param>
    public IEnumerator DoAPI_GUILD_LOAD_TERRIMEMBERRANK(
        byte btTerritoryID,
        [CallbackArguments(typeof(KQ_GuildTerriRankMemberData[]))] Callback? vResultDelegate
    ) =>
        APIUpdate(
            API_GUILD_LOAD_TERRIMEMBERRANK,
            null,
            m_strGameDB,
            btTerritoryID,
            m_vGuildPersonalInfo.a_iGuildNo,
            vResultDelegate
        );

    public IEnumerator DoAPI_GUILD_SAVE_RECOMMANDTERRITORY(int iTerri1, int iTerri2, Callback? vResponse) =>
        LoadFromAPI(API_GUILD_SAVE_RECOMMANDTERRITORY, null, m_strGameDB, m_lSerialNO, iTerri1, iTerri2, vResponse);

    /// <summary><paramref name="onFinish"/> runs only when the battle may begin.</summary>
    public IEnumerator DoAPI_GUILD_TERRITORY_JOIN(
        int iStageID,
        bool bOdin,
        long lMemberID1,
        long lMemberID2,
        long lMemberID3,
        long lMemberID4,
        long lMemberID5,
        Callback? onFinish
    ) =>
        StartRun(
            API_GUILD_TERRITORY_JOIN,
            onFinish,
            iStageID,
            bOdin ? 1 : 0,
            lMemberID1,
            lMemberID2,
            lMemberID3,
            lMemberID4,
            lMemberID5
        );

    /// <summary><paramref name="onFinish"/> runs only once the service has closed the battle.</summary>
    public IEnumerator DoAPI_GUILD_TERRITORY_RESULT(int iStageID, long lTerritoryPoint, Callback? onFinish) =>
        EndRun(
            API_GUILD_TERRITORY_RESULT,
            onFinish,
            iStageID,
            a_btSelectedTerritoryID,
            unchecked((int)lTerritoryPoint),
            m_iUsePotionCount
        );

    /// <summary>Nobody waits for this, since the result pays every wave that has gone unheard.</summary>
    public IEnumerator DoAPI_GUILD_TERRITORY_WAVE(int iStageID, long lTerritoryPoint) =>
        SendWithoutWaiting(
            nameof(OnAPI_GUILD_TERRITORY_WAVE),
            GetCharacterDB()?.a_lSerialNO,
            iStageID,
            unchecked((int)lTerritoryPoint)
        );

    [AddsCall(StepRoute.Direct, "kq_guild_territory_wave", "TOKEN lAccNo lCharNo iStageID iPoint")]
    public void OnAPI_GUILD_TERRITORY_WAVE(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!IsValidReply(vRESULT, bERROR))
            Log.Warning("The service has not heard of a wave that was won.");
    }

    public void OnAPI_GUILD_LOAD_TERRITORYINFO(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        EndGuildStep(Reply(vRESULT, bERROR), vReply =>
        {
            if (ReadTerritories(vReply) is { Length: > 0 } vOpen && vResponse != null)
                RunWithValues(vResponse, [vOpen]);
        });

    public void OnAPI_GUILD_LOAD_TERRITORYRANK(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        EndGuildStep(Reply(vRESULT, bERROR), vReply =>
        {
            if (vResponse == null || vReply["table0"]?[0] is not { } vHead)
                return;

            if (
                GuildRows<KQ_GuildTerritoryRankingDATA>(vReply, "table1")
                    is { Length: > 0 and <= KQ_GuildTerritoryRankingDATA.PageLength } vGuilds
                && vReply["table2"]?[0] is { } vTime
            )
            {
                a_iTerritoryWeeklyTime = KQ_JSONCtrl.GetINT(vTime, "iSecond");
                RunWithValues(vResponse, [vGuilds, KQ_JSONCtrl.GetINT(vHead, "Page"), a_iTerritoryWeeklyTime]);
            }
            else
            {
                RunWithValues(vResponse, [null, 0, 0]);
            }
        });

    public void OnAPI_GUILD_LOAD_TERRIMEMBERRANK(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        Callback? vResponse
    ) => EndGuildStep(Reply(vRESULT, bERROR), vReply =>
        {
            if (GuildRows<KQ_GuildTerriRankMemberData>(vReply, "table0") is { Length: > 0 } vFighters)
            {
                vResponse?.SetValue(0, vFighters);
                DoAPI_GUILD_LOAD_MEMBERINFO(m_vGuildPersonalInfo.a_iGuildNo, vResponse);
            }
            else
            {
                RunWithValues(vResponse, [null]);
            }
        });

    public void OnAPI_GUILD_SAVE_RECOMMANDTERRITORY(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        Callback? vResponse
    ) =>
        Reply(vRESULT, bERROR)
            .WithoutStatus()
            .RefuseSilently()
            .Apply(
                vReply =>
                {
                    if (m_vGuild != null && vReply["table0"]?[0] is { } vTargets)
                        m_vGuild.ParseTargetTerritory(vTargets);
                    else
                        m_bAPIResultFail = true;
                },
                vResponse
            );

    public void OnAPI_GUILD_TERRITORY_JOIN(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        EndGuildStep(
            Reply(vRESULT, bERROR)
                .Refuse(WarKeyShort, "text_key_ui_warning_need_key")
                .Refuse(WarOdinShort, "text_key_ui_warning_need_odin")
                .Refuse(StageClosed, "text_key_stage_closed")
                .RetryOtherCodes(),
            vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                ReadPromisedGoods(vReply.Rows("table2"));
                ReadPromisedItems(vReply.Rows("table3"));
            }
        );

    public void OnAPI_GUILD_TERRITORY_RESULT(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Refuse(WarKeyShort, "text_key_ui_warning_need_key")
            .Refuse(NoTerritoryRun, () =>
            {
                // What it has brought came with an answer that was missed.
                GetCharacterDB()!.m_bEarningsSubmitted = true;
                m_eSTEP = API_RELOAD_DATA;
            })
            .RetryOtherCodes()
            .Apply(vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                if (vReply["table2"]?.Count > 0 && !OnAPI_ITEM_ADD(vReply["table2"], false, null, API_BEGIN_UPDATE))
                    return;

                KQ_MissionMGR.a_inst.ProgressMission();
                m_iUsePotionCount = 0;
            });

    private KQ_GuildTerritoryMapData[] ReadTerritories(JsonNode vReply)
    {
        KQ_GuildChartDataMgr.m_vGuildTerritoryMapDATA.ForEach(vLand => vLand.a_vOccupyDATA = null);
        foreach (var vHolder in GuildRows<KQ_GuildTerritoryOccupyDATA>(vReply, "table0"))
            KQ_GuildTerritoryMapData.Find(vHolder.a_btTerritoryID)?.a_vOccupyDATA = vHolder;
        foreach (var (vLand, vRow) in Named("table1"))
        {
            var (iPoints, iRank) = (KQ_JSONCtrl.GetINT(vRow, "Point"), KQ_JSONCtrl.GetINT(vRow, "Rank"));
            (vLand.a_lMyGuildTerritoryPoint, vLand.a_iMyGuildPosition) = (iPoints, iRank);
            vLand.a_iUpperPosition = iRank < 2 ? -1 : iRank - 1;
            vLand.a_lUpperTerritoryPoint =
                iRank < 2 ? -1 : Math.Abs((long)KQ_JSONCtrl.GetINT(vRow, "UpperPoint") - iPoints);
        }

        a_iTerritoryWeeklyTime = KQ_JSONCtrl.GetINT(vReply["table2"]?[0], "iSecond");
        foreach (var (vLand, vRow) in Named("table3"))
            vLand.a_bEnable = KQ_JSONCtrl.GetBYTE(vRow, "Enable") != 0;
        return [.. Named("table3").Select(vOne => vOne.Land).Where(vLand => vLand.a_bEnable)];

        IEnumerable<(KQ_GuildTerritoryMapData Land, JsonNode Row)> Named(string strTable) =>
            from vRow in vReply.Rows(strTable)
            let vLand = KQ_GuildTerritoryMapData.Find(KQ_JSONCtrl.GetBYTE(vRow, "Territory"))
            where vLand != null
            select (vLand, vRow);
    }
}
