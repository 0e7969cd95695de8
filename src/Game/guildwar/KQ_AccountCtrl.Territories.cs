using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

// Web calls of the territory war.
public partial class KQ_AccountCtrl
{
    /// <summary>
    /// Error code: the service has no such battle. Either it has already been paid, or a newer battle has replaced it.
    /// </summary>
    public const int NoTerritoryRun = -103;

    public const int NotEnoughOdinForWar = -101;
    public const int NotEnoughWarKeys = -102;

    private bool m_bGuildReloadPending;

    /// <summary>
    /// Loads the guild again after a war has been settled, because the new plunder points and last week's ranks are
    /// only sent with the guild. Waits until the player is in the town or a menu.
    /// </summary>
    public void ReloadGuild()
    {
        if (m_vGuild != null && !m_bGuildReloadPending)
            Start(LoadOutsideFights());

        IEnumerator LoadOutsideFights()
        {
            m_bGuildReloadPending = true;
            while (!IsInTownOrMenu())
                yield return null;

            m_bGuildReloadPending = false;

            // Use LoadFromAPI, because APIUpdate refuses requests while the player's bag is full.
            yield return LoadFromAPI(API_GUILD_LOAD, vWaitUI: null);
        }
    }

    private static bool IsInTownOrMenu()
    {
        var vScreen = CurrentScreen;
        if (vScreen == null || vScreen is KQ_PlayUI || KQ_ResMGR.a_inst.a_bIsSwitching)
            return false;

        return vScreen.a_vTopMenu.Exists();
    }

    /// <summary>Loads which guild holds each territory, and how the player's guild ranks there.</summary>
    /// <param name="vResultDelegate">Gets the open territories. It does not run if there are none.</param>
    public IEnumerator DoAPI_GUILD_LOAD_TERRITORYINFO(
        [CallbackArguments(typeof(KQ_GuildTerritoryMapData[]))] Callback? vResultDelegate,
        byte btType = 0
    ) => APIUpdate(API_GUILD_LOAD_TERRITORYINFO, onFinish: null, m_strGameDB, m_lSerialNO, btType, vResultDelegate);

    /// <summary>Loads a page of the guild ranking of a territory.</summary>
    /// <param name="vResultDelegate">
    /// Gets the guilds or null, the number of the page, and the seconds until the weekly reward.
    /// </param>
    public IEnumerator DoAPI_GUILD_LOAD_TERRITORYRANK(
        byte btTerritoryID,
        int iPage,
        [CallbackArguments(typeof(KQ_GuildTerritoryRankingDATA[]), typeof(int), typeof(int))] Callback? vResultDelegate
    ) => APIUpdate(API_GUILD_LOAD_TERRITORYRANK, null, m_strGameDB, m_lSerialNO, btTerritoryID, iPage, vResultDelegate);

    /// <summary>Loads the ranking of the members of the player's guild on a territory.</summary>
    /// <param name="vResultDelegate">Gets the members with their heroes, or null if there are none.</param>
    public IEnumerator DoAPI_GUILD_LOAD_TERRIMEMBERRANK(
        byte btTerritoryID,
        [CallbackArguments(typeof(KQ_GuildTerriRankMemberData[]))] Callback? vResultDelegate
    ) =>
        APIUpdate(
            API_GUILD_LOAD_TERRIMEMBERRANK,
            onFinish: null,
            m_strGameDB,
            btTerritoryID,
            m_vGuildPersonalInfo.a_iGuildNo,
            vResultDelegate
        );

    /// <summary>Saves the two territories that the guild's owner recommends to the members.</summary>
    public IEnumerator DoAPI_GUILD_SAVE_RECOMMANDTERRITORY(int iTerri1, int iTerri2, Callback? vResponse) =>
        LoadFromAPI(API_GUILD_SAVE_RECOMMANDTERRITORY, null, m_strGameDB, m_lSerialNO, iTerri1, iTerri2, vResponse);

    /// <summary>Pays for a territory battle. <paramref name="onFinish"/> only runs if the battle may begin.</summary>
    /// <param name="bOdin">Whether the player pays with odin instead of a key.</param>
    /// <param name="lMemberID1">Account number of the first guild member in the party, or 0.</param>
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

    /// <summary>
    /// Reports the result of a territory battle. <paramref name="onFinish"/> only runs when the service has closed it.
    /// </summary>
    public IEnumerator DoAPI_GUILD_TERRITORY_RESULT(int iStageID, long lTerritoryPoint, Callback? onFinish) =>
        EndRun(
            API_GUILD_TERRITORY_RESULT,
            onFinish,
            iStageID,
            a_btSelectedTerritoryID,
            unchecked((int)lTerritoryPoint),
            m_iUsePotionCount
        );

    /// <summary>
    /// Reports the points after a wave, in case the game is closed before the end. The game does not wait for the
    /// reply: if the message is lost, the result at the end still pays for all waves.
    /// </summary>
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
            Log.Warning("The service has not received the result of a wave.");
    }

    public void OnAPI_GUILD_LOAD_TERRITORYINFO(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        ApplyGuildReply(Reply(vRESULT, bERROR), vReply =>
        {
            var vOpenTerritories = ReadTerritories(vReply);
            if (vOpenTerritories.Length > 0 && vResponse != null)
                RunWithValues(vResponse, [vOpenTerritories]);
        });

    public void OnAPI_GUILD_LOAD_TERRITORYRANK(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse) =>
        ApplyGuildReply(Reply(vRESULT, bERROR), vReply =>
        {
            var vHead = vReply["table0"]?[0];
            if (vResponse == null || vHead == null)
                return;

            var vGuilds = ReadGuildRows<KQ_GuildTerritoryRankingDATA>(vReply, "table1");
            var vTime = vReply["table2"]?[0];
            bool bIsPage = vGuilds.Length is > 0 and <= KQ_GuildTerritoryRankingDATA.PageLength;
            if (!bIsPage || vTime == null)
            {
                RunWithValues(vResponse, [null, 0, 0]);
                return;
            }

            a_iTerritoryWeeklyTime = KQ_JSONCtrl.GetINT(vTime, "iSecond");
            RunWithValues(vResponse, [vGuilds, KQ_JSONCtrl.GetINT(vHead, "Page"), a_iTerritoryWeeklyTime]);
        });

    /// <summary>Loads the heroes of the members in the ranking, so that the callback can show both.</summary>
    public void OnAPI_GUILD_LOAD_TERRIMEMBERRANK(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        Callback? vResponse
    ) => ApplyGuildReply(Reply(vRESULT, bERROR), vReply =>
        {
            var vFighters = ReadGuildRows<KQ_GuildTerriRankMemberData>(vReply, "table0");
            if (vFighters.Length == 0)
            {
                RunWithValues(vResponse, [null]);
                return;
            }

            vResponse?.SetValue(0, vFighters);
            DoAPI_GUILD_LOAD_MEMBERINFO(m_vGuildPersonalInfo.a_iGuildNo, vResponse);
        });

    /// <summary>Applies the two territories that the guild's owner recommends.</summary>
    public void OnAPI_GUILD_SAVE_RECOMMANDTERRITORY(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        Callback? vResponse
    ) =>
        Reply(vRESULT, bERROR)
            .WithoutResultCode()
            .SuppressErrors()
            .Apply(
                vReply =>
                {
                    var vTargets = vReply["table0"]?[0];
                    if (m_vGuild != null && vTargets != null)
                        m_vGuild.ParseTargetTerritory(vTargets);
                    else
                        m_bAPIResultFail = true;
                },
                vResponse
            );

    /// <summary>Applies the paid price, and notes the rewards that the battle can bring.</summary>
    public void OnAPI_GUILD_TERRITORY_JOIN(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        ApplyGuildReply(
            Reply(vRESULT, bERROR)
                .OnError(NotEnoughWarKeys, () => ShowWarRefusal("text_key_ui_warning_need_key"))
                .OnError(NotEnoughOdinForWar, () => ShowWarRefusal("text_key_ui_warning_need_odin"))
                .OnError(StageClosed, "text_key_stage_closed")
                .RetryOnOtherErrors(),
            vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                ReadPromisedGoods(vReply.Rows("table2"));
                ReadPromisedItems(vReply.Rows("table3"));
            }
        );

    /// <summary>Adds the rewards of a territory battle to the account.</summary>
    public void OnAPI_GUILD_TERRITORY_RESULT(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .OnError(NotEnoughWarKeys, () => ShowWarRefusal("text_key_ui_warning_need_key"))
            .OnError(NoTerritoryRun, () =>
            {
                // The battle has already been paid, but that reply was lost. Load the account to get its rewards.
                GetCharacterDB()!.m_bEarningsSubmitted = true;
                m_eSTEP = API_RELOAD_DATA;
            })
            .RetryOnOtherErrors()
            .Apply(vReply =>
            {
                OnAPI_RESOURCE_UPDATE(vReply["table1"]);
                var vItems = vReply["table2"];
                if (vItems?.Count > 0)
                {
                    bool bItemsAdded = OnAPI_ITEM_ADD(vItems, bERROR: false, strERROR: null, API_BEGIN_UPDATE);
                    if (!bItemsAdded)
                        return;
                }

                KQ_MissionMGR.a_inst.ProgressMission();
                m_iUsePotionCount = 0;
            });

    /// <summary>
    /// Updates all territories from a reply: the guild that holds them, the rank of the player's guild, and whether
    /// they are open. Returns the open ones.
    /// </summary>
    private KQ_GuildTerritoryMapData[] ReadTerritories(JsonNode vReply)
    {
        SetHolders(ReadGuildRows<KQ_GuildTerritoryOccupyDATA>(vReply, "table0"));
        foreach (var vRow in vReply.Rows("table1"))
            FindTerritory(vRow)?.ReadOwnStanding(vRow);

        // Seconds until the weekly reward.
        a_iTerritoryWeeklyTime = KQ_JSONCtrl.GetINT(vReply["table2"]?[0], "iSecond");
        return ReadOpenTerritories(vReply.Rows("table3"));
    }

    private static void SetHolders(KQ_GuildTerritoryOccupyDATA[] vHolders)
    {
        KQ_GuildChartDataMgr.m_vGuildTerritoryMapDATA.ForEach(vTerritory => vTerritory.a_vOccupyDATA = null);
        foreach (var vHolder in vHolders)
            KQ_GuildTerritoryMapData.Find(vHolder.a_btTerritoryID)?.a_vOccupyDATA = vHolder;
    }

    private static KQ_GuildTerritoryMapData[] ReadOpenTerritories(IEnumerable<JsonNode> vRows)
    {
        var vOpenTerritories = new List<KQ_GuildTerritoryMapData>();
        foreach (var vRow in vRows)
        {
            if (FindTerritory(vRow) is not { } vTerritory)
                continue;

            vTerritory.a_bEnable = KQ_JSONCtrl.GetBYTE(vRow, "Enable") != 0;
            if (vTerritory.a_bEnable)
                vOpenTerritories.Add(vTerritory);
        }

        return [.. vOpenTerritories];
    }

    private static KQ_GuildTerritoryMapData? FindTerritory(JsonNode vRow) =>
        KQ_GuildTerritoryMapData.Find(KQ_JSONCtrl.GetBYTE(vRow, "Territory"));
}
