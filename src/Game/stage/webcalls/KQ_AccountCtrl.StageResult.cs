using static Orvane.Game.KQ_MissionConditionType;

namespace Orvane.Game;

// Reporting the result of a run. Each run is reported once: a second call during the report does nothing, and one after
// it only calls its callback.
public partial class KQ_AccountCtrl
{
    // Number of the column in which the options of a reported item begin.
    private const int FirstOptionColumn = 9;

    // Number under which an unconfirmed save without a room is stored. The saves of a room are numbered from 1.
    private const int SaveWithoutRoom = 0;

    /// <summary>
    /// Reports the items of a victory, and then its result. The callback is called after success and failure.
    /// </summary>
    /// <param name="bSubjugateType">True for the stage of a trial.</param>
    public IEnumerator DoAPI_STAGE_RESULT_ITEM(
        bool bSubjugateType,
        bool bSuccess,
        int iStageID,
        int iRepeatCount,
        int iSecond,
        long lGold,
        long lEXP,
        bool bTutorial,
        Callback? onFinish
    ) =>
        CloseRun(
            ReportItems,
            new(bSubjugateType, bSuccess, iStageID, iRepeatCount, iSecond, lGold, lEXP, bTutorial),
            onFinish
        );

    /// <summary>
    /// Reports the result and the earnings of a run. The callback is called after success and failure.
    /// </summary>
    /// <param name="bSubjugateType">True for the stage of a trial.</param>
    public IEnumerator DoAPI_STAGE_RESULT(
        bool bSubjugateType,
        bool bSuccess,
        int iStageID,
        int iRepeatCount,
        int iSecond,
        long lGold,
        long lEXP,
        bool bTutorial,
        Callback? onFinish
    ) =>
        CloseRun(
            ReportResult,
            new(bSubjugateType, bSuccess, iStageID, iRepeatCount, iSecond, lGold, lEXP, bTutorial),
            onFinish
        );

    /// <summary>
    /// Lets the service pay what an adventure has brought so far, although the run may go on. Nobody has to wait for
    /// this call, because the result pays the rest.
    /// </summary>
    public IEnumerator DoAPI_STAGE_EARNED(int iStageID, long lGold, long lEXP)
    {
        Stage?.a_vGamePanel.OrNull()?.a_dicSavePacket[SaveWithoutRoom] = KQ_SendResourceType.Resource;
        return SendWithoutWaiting(nameof(OnAPI_STAGE_EARNED), GetCharacterDB()?.a_lSerialNO, iStageID, lGold, lEXP);
    }

    /// <summary>
    /// Reports the result of a daily dungeon, a tower floor or a raid. The callback is called only if the service has
    /// received it.
    /// </summary>
    public IEnumerator DoAPI_PVE_STAGE_RESULT(int iStageID, bool bSuccess, Callback? onFinish) =>
        SubmitUnlessRunning(
            () => m_bAPI_PVE_STAGE_RESULT,
            bValue => m_bAPI_PVE_STAGE_RESULT = bValue,
            () => EndRun(STEP.API_PVE_STAGE_RESULT, onFinish, iStageID, bSuccess ? 1 : 0, m_iUsePotionCount, 0L),
            onFinish: null
        );

    /// <summary>Called when the service has received the items of a victory.</summary>
    public void OnAPI_STAGE_RESULT_ITEM(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).WithoutResultCode().Apply();

    /// <summary>Called when the service has paid what an adventure has brought so far.</summary>
    [AddsCall(StepRoute.Direct, "kq_stage_earned", "TOKEN lAccNo lCharNo iStageID lGold lEXP")]
    public void OnAPI_STAGE_EARNED(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!IsValidReply(vRESULT, bERROR) || vRESULT["table1"]?[0] is not { } vPaid)
            return;

        var vPanel = Stage?.a_vGamePanel.OrNull();
        vPanel?.a_dicSavePacket.Remove(SaveWithoutRoom);
        vPanel?.SetSavedResource(KQ_JSONCtrl.GetLONG(vPaid, "EXP"), KQ_JSONCtrl.GetLONG(vPaid, "Gold"));
        m_iLevelupMail |= KQ_JSONCtrl.GetINT(vPaid, "Levelup Mail");
    }

    public void OnAPI_STAGE_RESULT(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).RetryOnOtherErrors().Apply(ReadStageResult);

    public void OnAPI_PVE_STAGE_RESULT(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).RetryOnOtherErrors().Apply(ReadDungeonResult);

    /// <summary>
    /// Applies the reply to the result of an adventure: balance, level, record of the stage, and items.
    /// </summary>
    private void ReadStageResult(JsonNode vReply)
    {
        var vBalance = vReply["table1"];
        var vExperience = vReply["table2"]?[0];
        var vStageRow = vReply["table3"]?[0];
        var vLevelRewards = vReply["table4"]?[0];
        var vItemRows = vReply.Rows("table5");

        var vHero = GetCharacterDB()!;
        OnAPI_RESOURCE_UPDATE(vBalance);
        vHero.a_lEXP = KQ_JSONCtrl.GetLONG(vExperience, "EXP", vHero.a_lEXP);
        vHero.UpdateSTATs();
        ReadStars(vHero, vStageRow);

        // Each bit is a kind of mail that a new level has brought. The player may not have seen the earlier ones yet.
        m_iLevelupMail |= KQ_JSONCtrl.GetINT(vLevelRewards, "Levelup Mail");
        KQ_MissionMGR.a_inst.AddLevelReached(vHero);
        KQ_MissionMGR.a_inst.ProgressMission();

        // The service has charged the potions that were reported with the result.
        m_iUsePotionCount = 0;
        AddDropsToBag(vItemRows, vHero.GetStageDB(KQ_ResMGR.a_inst.a_iCurrentStageID)?.a_vStageData?.a_eType);
    }

    /// <summary>Updates the hero's record of a stage, and counts its stars for the missions.</summary>
    private void ReadStars(KQ_CharacterDB vHero, JsonNode? vStageRow)
    {
        if (FindRecord(vStageRow) is not { a_vStageData: { } vStage } vRecord)
            return;

        vRecord.FromJSON(vStageRow);
        KQ_MissionMGR.a_inst.AddStars(vHero, vStage);
    }

    /// <summary>
    /// Applies the reply to the result of a dungeon: balance, record of the stage, and items. A victory is counted for
    /// the missions.
    /// </summary>
    private void ReadDungeonResult(JsonNode vReply)
    {
        var vBalance = vReply["table1"];
        var vStageRow = vReply["table2"]?[0];
        var vItemRows = vReply["table3"];

        OnAPI_RESOURCE_UPDATE(vBalance);
        var vRecord = FindRecord(vStageRow);
        var hasWon = vRecord != null && ReadRecord(vRecord, vStageRow);

        // If the items can't be added, OnAPI_ITEM_ADD lets the player report the result again, beginning with this
        // step.
        const STEP eFirstStepOfRetry = STEP.API_BEGIN_UPDATE;
        var hasItems = vItemRows?.Count > 0;
        if (hasItems && !OnAPI_ITEM_ADD(vItemRows, bERROR: false, strERROR: null, eFirstStepOfRetry))
        {
            // The potions are reported again, too, so m_iUsePotionCount stays as it is.
            return;
        }

        if (hasWon && vRecord?.a_vStageData is { } vStage)
        {
            (StageMode.Get(vStage) as DungeonMode)?.OnCleared(vStage);
            KQ_MissionMGR.a_inst.ProgressMission();
        }

        m_iUsePotionCount = 0;
    }

    /// <summary>
    /// Updates the record of a stage. Returns true if the hero has won: the record only counts defeats, and has no new
    /// one.
    /// </summary>
    private static bool ReadRecord(KQ_StageDB vRecord, JsonNode? vStageRow)
    {
        var iDefeatsBefore = vRecord.a_iFailed;
        vRecord.FromJSON(vStageRow);
        return vRecord.a_iFailed == iDefeatsBefore;
    }

    /// <summary>Tells the result window of a sweep how much gold the automatically sold items have brought.</summary>
    private static void ShowGoldOfSoldItems(long lGold)
    {
        var vMap = (KQ_UIBase.a_vCurrentUI as KQ_StageUI).OrNull();
        vMap?.a_vPrepareWindow.a_vSuppressResult.OrNull()?.OnSuppressionAutoSell(lGold);
    }

    /// <summary>Returns the hero's record of the stage that a row of a reply names, or null.</summary>
    private KQ_StageDB? FindRecord(JsonNode? vRow) =>
        vRow == null ? null : GetCharacterDB()?.GetStageDB(KQ_JSONCtrl.GetINT(vRow, m_strStageIDKEY));

    /// <summary>
    /// Adds the items of a run to the bag. Announces good ones in the chat, counts them for the missions, and remembers
    /// them as possible replacements for equipped items.
    /// </summary>
    private void AddDropsToBag(IEnumerable<JsonNode> vRows, KQ_StageType? eStageType)
    {
        KQ_ShiftItemMGR.a_inst.ClearCache();
        foreach (var vRow in vRows)
        {
            if (FindOwner(vRow) is not { } vOwner || AddItem(vOwner, vRow, isNew: true) is not { } vItem)
                continue;

            AnnounceIfGood(vItem);
            KQ_MissionMGR.a_inst.AddMissionValue(vItem, eStageType);
            KQ_ShiftItemMGR.a_inst.AddShiftITEM(vItem);
        }
    }

    /// <summary>Tells the other players in the chat about an item of a high grade.</summary>
    private static void AnnounceIfGood(KQ_ItemBase vItem) =>
        KQ_ChatCtrl.CheckShowoff(
            SHOW_TYPE.Item,
            SHOW_KIND.Grade,
            SHOW_ACTION_TYPE.None,
            iValue: (int)vItem.a_eGrade,
            vTarget: vItem
        );

    /// <summary>Reports the result of a run once.</summary>
    /// <param name="onReport">Sends the report.</param>
    /// <param name="vRun">The result.</param>
    /// <param name="onFinish">Called after success and failure.</param>
    private IEnumerator CloseRun(
        Func<KQ_CharacterDB, RunReport, IEnumerator> onReport,
        RunReport vRun,
        Callback? onFinish
    )
    {
        return SubmitUnlessRunning(() => m_bAPI_STAGE_RESULT, bValue => m_bAPI_STAGE_RESULT = bValue, Close, onFinish);

        IEnumerator Close()
        {
            var vHero = GetCharacterDB()!;
            if (!vHero.m_bEarningsSubmitted)
            {
                yield return ReloadIfOutdated();
                vHero.m_bEarningsSubmitted = true;
                yield return onReport(vHero, vRun);
            }

            ForgetUsedBoosts();
            ForgetUnsavedExperience(vHero);
        }
    }

    private static List<KQ_ItemBase> DropsOfAllRuns(KQ_CharacterDB vCharacter) =>
        [.. vCharacter.m_vStageITEMs.OrderBy(vRun => vRun.Key).SelectMany(vRun => vRun.Value)];

    /// <summary>
    /// Reports the items of a victory, and then the result of the run. In a sweep, and while the game repeats an
    /// adventure automatically, some items are sold at once: they are not reported, and their price is added to the
    /// gold.
    /// </summary>
    private IEnumerator ReportItems(KQ_CharacterDB vCharacter, RunReport vRun)
    {
        var vDrops = vRun.Success ? DropsOfAllRuns(vCharacter) : [];
        var isAdventure = StageMode.Get(vCharacter.GetStageDB(vRun.StageID)?.a_vStageData) is AdventureMode;
        var isRepeated = isAdventure && KQ_GameMGR.a_bConsecutivelyFlag;
        var isSweep = isAdventure && IsSweeping;
        var bSellsItems = isRepeated || isSweep;

        var vSold = vDrops.FindAll(IsSold);
        var vKept = vDrops.FindAll(vItem => !IsSold(vItem));
        if (vKept.Count > 0)
        {
            yield return SendItems(vKept, vRun.StageID);
            if (!WasAccepted)
            {
                // Without its items, the run is not reported, so the hero gets nothing for it.
                vCharacter.ResetSTAGE(vRun.StageID);
                TakeBackExperience(vCharacter, vRun.EXP);
                yield break;
            }
        }

        var lSoldPrice = vSold.Sum(vItem => (long)vItem.SalePrice);
        Action? onPaid = null;
        if (isSweep)
            onPaid = () => ShowGoldOfSoldItems(lSoldPrice);
        else if (isRepeated)
            onPaid = () => KQ_AccountMGR.a_inst.a_vContinuityReward?.Add(vCharacter, vDrops, lSoldPrice);

        yield return ReportResult(vCharacter, vRun with { Gold = vRun.Gold + lSoldPrice, OnPaid = onPaid });

        bool IsSold(KQ_ItemBase vItem) => bSellsItems && KQ_ResMGR.a_inst.IsAutoSellItem(vItem);
    }

    /// <summary>
    /// True if the next result of an adventure is that of a sweep. Nobody plays a sweep, so its result comes while the
    /// player is on the world map.
    /// </summary>
    private static bool IsSweeping =>
        !KQ_GameMGR.a_bConsecutivelyFlag && KQ_UIBase.a_vCurrentUI.OrNull()?.a_eUITYPE == KQ_UITYPE.StageUI;

    private IEnumerator SendItems(List<KQ_ItemBase> vItems, int iStageID)
    {
        var vRows = JsonNode.Array(vItems.Select((vItem, iIndex) => CreateDropRow(vItem, iStageID, iIndex)));
        var strRows = Uri.EscapeDataString(vRows.ToString());
        return APIUpdate(STEP.API_STAGE_RESULT_ITEM, onFinish: null, m_strGameDB, strRows);
    }

    /// <summary>
    /// Reports the result and the earnings of a run. If the service refuses them, the hero loses the items and the
    /// experience.
    /// </summary>
    private IEnumerator ReportResult(KQ_CharacterDB vCharacter, RunReport vRun)
    {
        // A defeat brings no items, except in trials.
        if (!vRun.IsTrial && !vRun.Success)
            vCharacter.m_vStageITEMs.Clear();

        yield return SendResult(vCharacter, vRun);
        if (!WasAccepted)
        {
            vCharacter.m_vStageITEMs.Clear();
            TakeBackExperience(vCharacter, vRun.EXP);
            yield break;
        }

        vRun.OnPaid?.Invoke();
        CountUsedBoosts(vRun.Success);
        KQ_MissionMGR.a_inst.ProgressMission();
        yield return DoAPI_MISSIONS_UPDATE(null);
    }

    private IEnumerator SendResult(KQ_CharacterDB vCharacter, RunReport vRun)
    {
        // The service requires this value and the rates of the three grades, but doesn't use them.
        const long lResultFlag = 0;

        // Experience of an earlier run in this stage that the service has not got yet.
        var iUnsavedEXP = vCharacter.m_iRevEXP;

        return APIUpdate(
            STEP.API_STAGE_RESULT,
            onFinish: null,
            m_strGameDB,
            Device.Current.Id,
            m_lSerialNO,
            vCharacter.a_lSerialNO,
            vRun.StageID,
            vRun.Success ? 1 : 0,
            vRun.Second,
            vRun.Gold,
            vRun.EXP + iUnsavedEXP,
            KQ_FormulaData.GetRewardRATE(KQ_StageResult.Perfect),
            KQ_FormulaData.GetRewardRATE(KQ_StageResult.Good),
            KQ_FormulaData.GetRewardRATE(KQ_StageResult.NotBad),
            vRun.RepeatCount,
            vRun.Tutorial ? 1 : 0,
            m_iUsePotionCount,
            lResultFlag
        );
    }

    /// <summary>Counts a victory with a boost for its mission, until that mission is completed.</summary>
    private void CountUsedBoosts(bool bSuccess)
    {
        var vMissions = KQ_MissionMGR.a_inst;
        var hasUsedBoost = m_iUsedBoostGold + m_iUsedBoostEXP + m_iUsedBoostItem > 0;
        if (bSuccess && hasUsedBoost && !vMissions.CompleteMissionCheck(KQ_MissionType.challenge, boost_use))
            vMissions.AddMissionValue(boost_use, 1);
    }

    /// <summary>
    /// Takes the experience of a run back from the hero, because the service has not paid it, or its reply was lost. If
    /// the service has paid it after all, the next load of the account shows it.
    /// </summary>
    private static void TakeBackExperience(KQ_CharacterDB vCharacter, long lEXP)
    {
        vCharacter.m_bEarningsSubmitted = true;
        vCharacter.a_lEXP -= lEXP;
        vCharacter.UpdateSTATs();
    }

    /// <summary>Creates the row in which an item is reported.</summary>
    /// <param name="iIndex">Index of the item in the report.</param>
    private JsonNode CreateDropRow(KQ_ItemBase vItem, int iStageID, int iIndex)
    {
        var vRow = AddSender(JsonNode.Object());
        KQ_JSONCtrl.SetString(vRow, "v4", m_btSlotIndex);
        KQ_JSONCtrl.SetString(vRow, "v5", iStageID);
        KQ_JSONCtrl.SetString(vRow, "v6", iIndex);
        KQ_JSONCtrl.SetString(vRow, "v7", vItem.a_vItemData?.a_iID ?? 0);
        KQ_JSONCtrl.SetString(vRow, "v8", (int)vItem.a_eGrade);
        vItem.ToAPIOption(vRow, FirstOptionColumn);
        return vRow;
    }

    /// <summary>Result and earnings of a run.</summary>
    private sealed record RunReport(
        bool IsTrial,
        bool Success,
        int StageID,
        int RepeatCount,
        int Second,
        long Gold,
        long EXP,
        bool Tutorial
    )
    {
        /// <summary>Called when the service has paid the run.</summary>
        public Action? OnPaid { get; init; }
    }
}
