namespace Orvane.Game;

// Entering a stage: the service takes the price and says what the run will drop.
public partial class KQ_AccountCtrl
{
    /// <summary>A start is refused outside the hours of its stage.</summary>
    public const int StageClosed = -70;

    private const int PointsShort = -30;
    private const int GoldShort = -40;
    private const int OdinShort = -50;
    private const int TicketsShort = -60;

    /// <summary>The share of a kill that each member of a party gets, by the party's size less one.</summary>
    public readonly float[] m_fPartyShareRate = new float[4];

    // He has begun there before, and never heard of it. That has been counted.
    private bool m_bRepeatedStart;

    /// <summary><paramref name="onFinish"/> runs only when the run may begin.</summary>
    /// <param name="iSuppBoost">The repetitions of a sweep; 0 for a run that is played.</param>
    public IEnumerator DoAPI_STAGE_START(
        int iStageID,
        bool bGoldBoost,
        bool bEXPBoost,
        bool bItemBoost,
        int iSuppBoost,
        int iHPCost,
        int iAPCost,
        int iDPCost,
        bool bTutorial,
        Callback? onFinish
    )
    {
        var vCharacter = GetCharacterDB()!;
        var fCopies = 1 + (bItemBoost ? KQ_BoostData.RateOf(KQ_BoostType.Item) : 0);
        var iDrops = (int)(
            fCopies * ((vCharacter.GetStageDB(iStageID)?.a_vStageData?.a_iDropMAX ?? 0) * Math.Max(1, iSuppBoost))
        );
        if (iDrops > 0 && vCharacter.IsFullInventory(iDrops))
        {
            PopupFullInventory(iDrops);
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

    public void OnAPI_STAGE_START(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Refuse(TicketsShort, "text_key_error_suppressboost_shortage")
            .Refuse(GoldShort, "text_key_error_gold_shortage")
            .Refuse(PointsShort, OfferAdventurePoints)
            .Refuse(StageClosed, "text_key_stage_closed")
            .RetryOtherCodes()
            .Apply(ReadStageStart);

    /// <summary>Enters the daily dungeon, a tower floor or a raid. <paramref name="onFinish"/> runs only when it may
    /// begin.</summary>
    public IEnumerator DoAPI_PVE_STAGE_START(
        int iStageID,
        KQ_ShopGoodsType eType,
        int iRate,
        bool bTutorial,
        Callback? onFinish
    )
    {
        var vCharacter = GetCharacterDB()!;
        var vMode = StageMode.Get(vCharacter.GetStageDB(iStageID)?.a_vStageData) as DungeonMode;
        if (vMode?.DropsGear == true && vCharacter.IsFullInventory())
        {
            m_bAPIResultFail = true;
            PopupFullInventory();
            yield break;
        }

        yield return StartRun(STEP.API_PVE_STAGE_START, null, iStageID, (int)eType, iRate, bTutorial ? 1 : 0);
        if (onFinish == null || !WasAccepted)
            yield break;

        if (!m_bRepeatedStart && vMode?.StartCondition is { } eDeed)
            KQ_MissionMGR.a_inst.AddMissionValue(eDeed, 1);

        KQ_MissionMGR.a_inst.ProgressMission();
        yield return DoAPI_MISSIONS_UPDATE(onFinish);
    }

    public void OnAPI_PVE_STAGE_START(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Refuse(OdinShort, "text_key_error_odin_shortage")
            .Refuse(GoldShort, "text_key_error_gold_shortage")
            .Refuse(PointsShort, "text_key_ui_warning_need_key")
            .RetryOtherCodes()
            .Apply(ReadDungeonStart);

    /// <summary>Only the world map sells adventure points.</summary>
    [Harmless]
    public void OpenShopLife()
    {
        if (CurrentScreen is { a_eUITYPE: KQ_UITYPE.StageUI } vMap)
            vMap.OpenShopLife();
    }

    private static void Append<TKey, TValue>(OrderedDictionary<TKey, List<TValue>> dicLists, TKey vKey, TValue vValue)
        where TKey : notnull
    {
        if (!dicLists.TryGetValue(vKey, out var vList))
            dicLists.Add(vKey, vList = []);

        vList.Add(vValue);
    }

    // What an earlier run earned here and never reported goes to the service with the next result.
    private static void NoteUnsavedExperience(KQ_CharacterDB vCharacter, JsonNode vRESULT) =>
        vCharacter.m_iRevEXP = (int)(
            vCharacter.a_lEXP - KQ_JSONCtrl.GetLONG(vRESULT["table0"]?[0], m_strExpKEY, vCharacter.a_lEXP)
        );

    private void ForgetUsedBoosts() => m_iUsedBoostGold = m_iUsedBoostEXP = m_iUsedBoostItem = 0;

    private void ReadStageStart(JsonNode vReply)
    {
        var vCharacter = GetCharacterDB()!;
        NoteUnsavedExperience(vCharacter, vReply);
        OnAPI_RESOURCE_UPDATE(vReply["table1"]);
        foreach (var vRow in vReply.Rows("table2"))
        {
            Append(
                vCharacter.m_vStageItemRates,
                KQ_JSONCtrl.GetBYTE(vRow, "Time Index"),
                KQ_JSONCtrl.GetBYTE(vRow, "Item Grade")
            );
        }

        if (vReply["table3"]?[0] is { } vBoosts)
        {
            m_iUsedBoostGold = KQ_JSONCtrl.GetINT(vBoosts, "Used Gold Boost");
            m_iUsedBoostEXP = KQ_JSONCtrl.GetINT(vBoosts, "Used Exp Boost");
            m_iUsedBoostItem = KQ_JSONCtrl.GetINT(vBoosts, "Used Item Boost");
        }

        foreach (var vRow in vReply.Rows("table4"))
        {
            if (KQ_JSONCtrl.GetINT(vRow, "Index") is >= 0 and var iIndex && iIndex < m_fPartyShareRate.Length)
                m_fPartyShareRate[iIndex] = KQ_JSONCtrl.GetFLOAT(vRow, "Rate");
        }

        KQ_MissionMGR.a_inst.a_iStageStartPrevCharLv = vCharacter.a_iLevel;
    }

    private void ReadDungeonStart(JsonNode vReply)
    {
        if (
            !PassOrRetry(
                vReply["table1"]?.Count > 0 && vReply["table2"] != null && vReply["table3"] != null,
                STEP.API_BEGIN_UPDATE
            )
        )
        {
            return;
        }

        var vCharacter = GetCharacterDB()!;
        NoteUnsavedExperience(vCharacter, vReply);
        m_bRepeatedStart = KQ_JSONCtrl.GetBYTE(vReply["table0"]?[0], "Repeat") == 1;
        OnAPI_RESOURCE_UPDATE(vReply["table1"]);
        ReadPromisedItems(vReply.Rows("table2"));
        ReadPromisedGoods(vReply.Rows("table3"));
    }

    private void ReadPromisedItems(IEnumerable<JsonNode> vRows)
    {
        foreach (var vRow in vRows)
        {
            if (
                KQ_ItemBase.CreateItem<KQ_GearItem>(
                    KQ_ItemData.GetItemData(KQ_JSONCtrl.GetINT(vRow, m_strItemIDKEY))
                ) is
                { } vItem
            )
            {
                vItem.Parse(vRow);
                vItem.UpdateSTATs();
                Append(GetCharacterDB()!.m_vStageITEMs, (byte)0, vItem);
            }
        }
    }

    private void ReadPromisedGoods(IEnumerable<JsonNode> vRows)
    {
        foreach (var vRow in vRows)
        {
            var eGoods = (KQ_ShopGoodsType)KQ_JSONCtrl.GetBYTE(vRow, "GoodsType");
            Append(GetCharacterDB()!.m_vStageAddRewards, eGoods, KQ_JSONCtrl.GetINT(vRow, "Count"));
        }
    }

    private void OfferAdventurePoints()
    {
        KQ_GameMGR.a_bConsecutivelyFlag = false;
        OfferOrCancel(Localization.Get("text_key_error_advpoint_shortage"), m_strOkKEY, nameof(OpenShopLife), null);
    }
}
