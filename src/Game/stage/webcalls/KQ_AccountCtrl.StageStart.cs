namespace Orvane.Game;

// Starting a run. The service takes the price, and fixes what the run can bring.
public partial class KQ_AccountCtrl
{
    /// <summary>Error code of the service if the stage is not open at this hour.</summary>
    public const int StageClosed = -70;

    // Other error codes of a refused start.
    public const int NotEnoughPoints = -30;
    public const int NotEnoughGoldToStart = -40;
    public const int NotEnoughOdinToStart = -50;
    public const int NotEnoughTickets = -60;

    /// <summary>
    /// Share of the experience for a kill that each member of a party gets. The index is the number of members minus 1.
    /// </summary>
    public readonly float[] m_fPartyShareRate = new float[4];

    /// <summary>Starts an adventure or a sweep, if the bag has room for all items that it can bring.</summary>
    /// <param name="iStageID">The stage.</param>
    /// <param name="bGoldBoost">True to use a boost for gold.</param>
    /// <param name="bEXPBoost">True to use a boost for experience.</param>
    /// <param name="bItemBoost">True to use a boost for items.</param>
    /// <param name="iSuppBoost">Number of runs in a sweep, or 0 for a run that is played.</param>
    /// <param name="iHPCost">Price of the buff for health, or 0 without it.</param>
    /// <param name="iAPCost">Price of the buff for attack, or 0 without it.</param>
    /// <param name="iDPCost">Price of the buff for defence, or 0 without it.</param>
    /// <param name="bTutorial">True for a run of the tutorial.</param>
    /// <param name="onFinish">Called when the service has accepted the start.</param>
    public IEnumerator DoAPI_STAGE_START(
        int iStageID,
        bool bGoldBoost = false,
        bool bEXPBoost = false,
        bool bItemBoost = false,
        int iSuppBoost = 0,
        int iHPCost = 0,
        int iAPCost = 0,
        int iDPCost = 0,
        bool bTutorial = false,
        Callback? onFinish = null
    )
    {
        var vHero = GetCharacterDB()!;
        var iDropsOfRun = vHero.GetStageDB(iStageID)?.a_vStageData?.a_iDropMAX ?? 0;
        var fItemsPerDrop = 1 + (bItemBoost ? KQ_BoostData.RateOf(KQ_BoostType.Item) : 0);
        var iMaxItems = (int)(fItemsPerDrop * (iDropsOfRun * Math.Max(1, iSuppBoost)));
        if (iMaxItems > 0 && vHero.IsFullInventory(iMaxItems))
        {
            PopupFullInventory(iMaxItems);
            yield break;
        }

        yield return StartRun(
            STEP.API_STAGE_START,
            onFinish,
            iStageID,
            bGoldBoost ? 1 : 0,
            bEXPBoost ? 1 : 0,
            bItemBoost ? 1 : 0,
            iSuppBoost,
            iHPCost,
            iAPCost,
            iDPCost,
            bTutorial ? 1 : 0
        );
    }

    /// <summary>Called when the service has accepted or refused the start of an adventure.</summary>
    public void OnAPI_STAGE_START(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .OnErrorBriefly(NotEnoughTickets, "text_key_error_suppressboost_shortage")
            .OnErrorBriefly(NotEnoughGoldToStart, "text_key_error_gold_shortage")
            .OnError(NotEnoughPoints, OfferAdventurePoints)
            .OnError(StageClosed, "text_key_stage_closed")
            .RetryOnOtherErrors()
            .Apply(ReadStageStart);

    /// <summary>Starts a daily dungeon, a tower floor or a raid.</summary>
    /// <param name="iStageID">The stage.</param>
    /// <param name="eType">Kind of goods that the player wants, in modes that let them choose.</param>
    /// <param name="iRate">Multiplier of the reward. In a raid, the id of the chosen reward group.</param>
    /// <param name="bTutorial">True for a run of the tutorial.</param>
    /// <param name="onFinish">Called when the service has accepted the start.</param>
    public IEnumerator DoAPI_PVE_STAGE_START(
        int iStageID,
        KQ_ShopGoodsType eType,
        int iRate,
        bool bTutorial,
        Callback? onFinish
    )
    {
        var vMode = StageMode.Get(GetCharacterDB()!.GetStageDB(iStageID)?.a_vStageData) as DungeonMode;
        yield return StartRun(STEP.API_PVE_STAGE_START, onFinish: null, iStageID, (int)eType, iRate, bTutorial ? 1 : 0);
        if (onFinish == null || !WasAccepted)
            yield break;

        if (vMode?.StartCondition is { } eCondition)
            KQ_MissionMGR.a_inst.AddMissionValue(eCondition, 1);

        KQ_MissionMGR.a_inst.ProgressMission();
        yield return DoAPI_MISSIONS_UPDATE(onFinish);
    }

    /// <summary>Called when the service has accepted or refused the start of a dungeon.</summary>
    public void OnAPI_PVE_STAGE_START(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .OnErrorBriefly(NotEnoughOdinToStart, "text_key_error_odin_shortage")
            .OnErrorBriefly(NotEnoughGoldToStart, "text_key_error_gold_shortage")
            .OnErrorBriefly(NotEnoughPoints, "text_key_ui_warning_need_key")
            .RetryOnOtherErrors()
            .Apply(ReadDungeonStart);

    /// <summary>Opens the adventure points in the shop. Only the world map can do that.</summary>
    public void OpenShopLife()
    {
        if (CurrentScreen is { a_eUITYPE: KQ_UITYPE.StageUI } vMap)
            vMap.OpenShopLife();
    }

    /// <summary>Adds a value to the list of a dictionary key, and creates the list if necessary.</summary>
    private static void Append<TKey, TValue>(OrderedDictionary<TKey, List<TValue>> dicLists, TKey vKey, TValue vValue)
        where TKey : notnull
    {
        if (!dicLists.TryGetValue(vKey, out var vList))
        {
            vList = [];
            dicLists.Add(vKey, vList);
        }

        vList.Add(vValue);
    }

    /// <summary>
    /// Notes experience of an earlier run in this stage that the service has not got. It is reported with the next
    /// result.
    /// </summary>
    private static void NoteUnsavedExperience(KQ_CharacterDB vCharacter, JsonNode vRESULT)
    {
        var lSavedExperience = KQ_JSONCtrl.GetLONG(vRESULT["table0"]?[0], m_strExpKEY, vCharacter.a_lEXP);
        vCharacter.m_iRevEXP = (int)(vCharacter.a_lEXP - lSavedExperience);
    }

    private void ForgetUsedBoosts() => m_iUsedBoostGold = m_iUsedBoostEXP = m_iUsedBoostItem = 0;

    /// <summary>
    /// Reads the balance after the price of an adventure was taken, and what the service has fixed for the run: the
    /// grades of its items, the boosts, and the shares of a party.
    /// </summary>
    private void ReadStageStart(JsonNode vReply)
    {
        var vHero = GetCharacterDB()!;
        var vBalance = vReply["table1"];

        // If the result of an earlier run was lost, its experience is reported with this one.
        NoteUnsavedExperience(vHero, vReply);
        OnAPI_RESOURCE_UPDATE(vBalance);
        ReadItemGrades(vHero, vReply.Rows("table2"));
        ReadUsedBoosts(vReply["table3"]?[0]);
        ReadPartyShares(vReply.Rows("table4"));
        KQ_MissionMGR.a_inst.a_iStageStartPrevCharLv = vHero.a_iLevel;
    }

    /// <summary>Reads the grades of the items that each run will bring.</summary>
    private static void ReadItemGrades(KQ_CharacterDB vHero, IReadOnlyList<JsonNode> vRows)
    {
        foreach (var vRow in vRows)
        {
            var btRun = KQ_JSONCtrl.GetBYTE(vRow, "Time Index");
            Append(vHero.m_vStageItemRates, btRun, KQ_JSONCtrl.GetBYTE(vRow, "Item Grade"));
        }
    }

    private void ReadUsedBoosts(JsonNode? vBoosts)
    {
        if (vBoosts == null)
            return;

        m_iUsedBoostGold = KQ_JSONCtrl.GetINT(vBoosts, "Used Gold Boost");
        m_iUsedBoostEXP = KQ_JSONCtrl.GetINT(vBoosts, "Used Exp Boost");
        m_iUsedBoostItem = KQ_JSONCtrl.GetINT(vBoosts, "Used Item Boost");
    }

    private void ReadPartyShares(IReadOnlyList<JsonNode> vRows)
    {
        foreach (var vRow in vRows)
        {
            var iIndex = KQ_JSONCtrl.GetINT(vRow, "Index");
            if (iIndex >= 0 && iIndex < m_fPartyShareRate.Length)
                m_fPartyShareRate[iIndex] = KQ_JSONCtrl.GetFLOAT(vRow, "Rate");
        }
    }

    /// <summary>
    /// Reads the balance after the price of a dungeon was taken, and all rewards that the run will bring.
    /// </summary>
    private void ReadDungeonStart(JsonNode vReply)
    {
        var isComplete = vReply["table1"]?.Count > 0 && vReply["table2"] != null && vReply["table3"] != null;
        if (!CheckOrOfferRetry(isComplete, STEP.API_BEGIN_UPDATE))
            return;

        NoteUnsavedExperience(GetCharacterDB()!, vReply);
        OnAPI_RESOURCE_UPDATE(vReply["table1"]);
        ReadPromisedItems(vReply.Rows("table2"));
        ReadPromisedGoods(vReply.Rows("table3"));
    }

    /// <summary>Reads the items that the hero gets if they win.</summary>
    private void ReadPromisedItems(IEnumerable<JsonNode> vRows)
    {
        // m_vStageITEMs has a list for each run of a sweep. A dungeon is a single run.
        const byte btOnlyRun = 0;
        foreach (var vRow in vRows)
        {
            var vItemData = KQ_ItemData.GetItemData(KQ_JSONCtrl.GetINT(vRow, m_strItemIDKEY));
            if (KQ_ItemBase.CreateItem<KQ_GearItem>(vItemData) is not { } vItem)
                continue;

            vItem.Parse(vRow);
            vItem.UpdateSTATs();
            Append(GetCharacterDB()!.m_vStageITEMs, btOnlyRun, vItem);
        }
    }

    /// <summary>Reads the goods that the player gets if they win, such as upgrade stones.</summary>
    private void ReadPromisedGoods(IEnumerable<JsonNode> vRows)
    {
        foreach (var vRow in vRows)
        {
            var eGoods = (KQ_ShopGoodsType)KQ_JSONCtrl.GetBYTE(vRow, "GoodsType");
            Append(GetCharacterDB()!.m_vStageAddRewards, eGoods, KQ_JSONCtrl.GetINT(vRow, "Count"));
        }
    }

    /// <summary>
    /// Called when the player has too few adventure points: stops repeating the stage, and offers the shop.
    /// </summary>
    private void OfferAdventurePoints()
    {
        KQ_GameMGR.a_bConsecutivelyFlag = false;
        AskOrCancel(Localization.Get("text_key_error_advpoint_shortage"), m_strOkKEY, nameof(OpenShopLife), null);
    }
}
