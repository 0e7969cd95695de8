using static Orvane.Game.KQ_MissionConditionType;

namespace Orvane.Game;

// Closing a run, once: asked again meanwhile, a routine ends at once, and asked afterwards it only runs its completion.
public partial class KQ_AccountCtrl
{
    private const int FirstOptionColumn = 9;

    // A room's saves are numbered from 1.
    private const int SaveWithoutRoom = 0;

    /// <summary>Reports the drops of a successful run, and then its result. <paramref name="onFinish"/> runs however
    /// that ended.</summary>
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

    /// <summary>Reports outcome and earnings of a run. <paramref name="onFinish"/> runs however that ended.</summary>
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
    /// Has a run that may still go on paid for what it has brought so far. Nobody waits for this, since the result pays
    /// whatever is left.
    /// </summary>
    public IEnumerator DoAPI_STAGE_EARNED(int iStageID, long lGold, long lEXP)
    {
        Stage?.a_vGamePanel.OrNull()?.a_dicSavePacket[SaveWithoutRoom] = KQ_SendResourceType.Resource;
        return SendWithoutWaiting(nameof(OnAPI_STAGE_EARNED), GetCharacterDB()?.a_lSerialNO, iStageID, lGold, lEXP);
    }

    /// <summary>Closes a daily dungeon, a floor or a raid. <paramref name="onFinish"/> runs only once the service has
    /// it.</summary>
    public IEnumerator DoAPI_PVE_STAGE_RESULT(int iStageID, bool bSuccess, Callback? onFinish) =>
        CloseOnce(
            () => ref m_bAPI_PVE_STAGE_RESULT,
            () => EndRun(STEP.API_PVE_STAGE_RESULT, onFinish, iStageID, bSuccess ? 1 : 0, m_iUsePotionCount, 0L),
            null
        );

    public void OnAPI_STAGE_RESULT_ITEM(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).WithoutStatus().Apply();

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
        Reply(vRESULT, bERROR).RetryOtherCodes().Apply(ReadStageResult);

    public void OnAPI_PVE_STAGE_RESULT(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).RetryOtherCodes().Apply(ReadDungeonResult);

    private void ReadStageResult(JsonNode vReply)
    {
        var (vCharacter, vMissions) = (GetCharacterDB()!, KQ_MissionMGR.a_inst);
        OnAPI_RESOURCE_UPDATE(vReply["table1"]);
        vCharacter.a_lEXP = KQ_JSONCtrl.GetLONG(vReply["table2"]?[0], "EXP", vCharacter.a_lEXP);
        vCharacter.UpdateSTATs();
        if (RecordNamedBy(vReply["table3"]?[0]) is { a_vStageData: { } vStage } vRecord)
        {
            vRecord.FromJSON(vReply["table3"]![0]);
            vMissions.AddStars(vCharacter, vStage);
        }

        m_iLevelupMail |= KQ_JSONCtrl.GetINT(vReply["table4"]?[0], "Levelup Mail");
        vMissions.AddLevelReached(vCharacter);
        vMissions.ProgressMission();
        m_iUsePotionCount = 0;
        TakeDrops(
            vReply.Rows("table5"),
            vCharacter.GetStageDB(KQ_ResMGR.a_inst.a_iCurrentStageID)?.a_vStageData?.a_eType
        );
    }

    private void ReadDungeonResult(JsonNode vReply)
    {
        OnAPI_RESOURCE_UPDATE(vReply["table1"]);
        var vRecord = RecordNamedBy(vReply["table2"]?[0]);
        var iFailedBefore = vRecord?.a_iFailed;
        vRecord?.FromJSON(vReply["table2"]![0]);
        if (vReply["table3"]?.Count > 0 && !OnAPI_ITEM_ADD(vReply["table3"], false, null, STEP.API_BEGIN_UPDATE))
            return;

        if (vRecord?.a_vStageData is { } vStage && vRecord.a_iFailed == iFailedBefore)
        {
            (StageMode.Get(vStage) as DungeonMode)?.OnCleared(vStage);
            KQ_MissionMGR.a_inst.ProgressMission();
        }

        m_iUsePotionCount = 0;
    }

    /// <summary>Tells the window of a sweep what its automatically sold drops have brought.</summary>
    private static void OnSweepSold(long lGold) =>
        (KQ_UIBase.a_vCurrentUI as KQ_StageUI)
            .OrNull()
            ?.a_vPrepareWindow.a_vSuppressResult.OrNull()
            ?.OnSuppressionAutoSell(lGold);

    private KQ_StageDB? RecordNamedBy(JsonNode? vRow) =>
        vRow == null ? null : GetCharacterDB()?.GetStageDB(KQ_JSONCtrl.GetINT(vRow, m_strStageIDKEY));

    private void TakeDrops(IEnumerable<JsonNode> vRows, KQ_StageType? eStageType)
    {
        KQ_ShiftItemMGR.a_inst.ClearCache();
        foreach (var vRow in vRows)
        {
            if (FindOwner(vRow) is { } vOwner && AddItem(vOwner, vRow, isNew: true) is { } vItem)
            {
                KQ_ChatCtrl.CheckShowoff(
                    SHOW_TYPE.Item,
                    SHOW_KIND.Grade,
                    SHOW_ACTION_TYPE.None,
                    (int)vItem.a_eGrade,
                    vItem
                );
                KQ_MissionMGR.a_inst.AddMissionValue(vItem, eStageType);
                KQ_ShiftItemMGR.a_inst.AddShiftITEM(vItem);
            }
        }
    }

    private IEnumerator CloseRun(
        Func<KQ_CharacterDB, RunReport, IEnumerator> onReport,
        RunReport vRun,
        Callback? onFinish
    )
    {
        return CloseOnce(() => ref m_bAPI_STAGE_RESULT, Close, onFinish);

        IEnumerator Close()
        {
            var vCharacter = GetCharacterDB()!;
            if (!vCharacter.m_bEarningsSubmitted)
            {
                yield return ReloadIfOutdated();
                vCharacter.m_bEarningsSubmitted = true;
                yield return onReport(vCharacter, vRun);
            }

            ForgetUsedBoosts();
            vCharacter.m_iRevEXP = 0;
        }
    }

    private IEnumerator ReportItems(KQ_CharacterDB vCharacter, RunReport vRun)
    {
        var bRepeats = StageMode.Get(vCharacter.GetStageDB(vRun.StageID)?.a_vStageData) is AdventureMode;
        var bRepeating = bRepeats && KQ_GameMGR.a_bConsecutivelyFlag;
        var bSweep = bRepeats && !bRepeating && KQ_UIBase.a_vCurrentUI.OrNull()?.a_eUITYPE == KQ_UITYPE.StageUI;
        var vDrops = vCharacter
            .m_vStageITEMs.Where(_ => vRun.Success)
            .OrderBy(vList => vList.Key)
            .SelectMany(vList => vList.Value)
            .ToLookup(vItem => (bRepeating || bSweep) && KQ_ResMGR.a_inst.IsAutoSellItem(vItem));
        var lSold = vDrops[true].Sum(vItem => (long)vItem.SalePrice);
        var vRows = JsonNode.Array(vDrops[false].Select((vItem, iIndex) => DropRow(vItem, vRun.StageID, iIndex)));
        if (vRows.Count > 0)
        {
            yield return APIUpdate(
                STEP.API_STAGE_RESULT_ITEM,
                null,
                m_strGameDB,
                Uri.EscapeDataString(vRows.ToString())
            );
            if (!WasAccepted)
            {
                vCharacter.ResetSTAGE(vRun.StageID);
                TakeBack(vCharacter, vRun.EXP);
                yield break;
            }
        }

        Action? onPaid =
            bSweep ? () => OnSweepSold(lSold)
            : bRepeating
                ? () =>
                    KQ_AccountMGR.a_inst.a_vContinuityReward?.Add(
                        vCharacter,
                        vDrops.SelectMany(vItems => vItems),
                        lSold
                    )
            : null;
        yield return ReportResult(vCharacter, vRun with { Gold = vRun.Gold + lSold, OnPaid = onPaid });
    }

    private IEnumerator ReportResult(KQ_CharacterDB vCharacter, RunReport vRun)
    {
        if (!vRun.SubjugateType && !vRun.Success)
            vCharacter.m_vStageITEMs.Clear();

        yield return APIUpdate(
            STEP.API_STAGE_RESULT,
            null,
            m_strGameDB,
            Device.Current.Id,
            m_lSerialNO,
            vCharacter.a_lSerialNO,
            vRun.StageID,
            vRun.Success ? 1 : 0,
            vRun.Second,
            vRun.Gold,
            vRun.EXP + vCharacter.m_iRevEXP,
            KQ_FormulaData.GetRewardRATE(KQ_StageResult.Perfect),
            KQ_FormulaData.GetRewardRATE(KQ_StageResult.Good),
            KQ_FormulaData.GetRewardRATE(KQ_StageResult.NotBad),
            vRun.RepeatCount,
            vRun.Tutorial ? 1 : 0,
            m_iUsePotionCount,
            0L
        );
        if (!WasAccepted)
        {
            vCharacter.m_vStageITEMs.Clear();
            TakeBack(vCharacter, vRun.EXP);
            yield break;
        }

        vRun.OnPaid?.Invoke();
        var vMissions = KQ_MissionMGR.a_inst;
        if (
            vRun.Success
            && m_iUsedBoostGold + m_iUsedBoostEXP + m_iUsedBoostItem > 0
            && !vMissions.CompleteMissionCheck(KQ_MissionType.challenge, boost_use)
        )
        {
            vMissions.AddMissionValue(boost_use, 1);
        }

        vMissions.ProgressMission();
        yield return DoAPI_MISSIONS_UPDATE(null);
    }

    // The service has not paid the run, or nobody has heard of it: the next load tells.
    private static void TakeBack(KQ_CharacterDB vCharacter, long lEXP)
    {
        vCharacter.m_bEarningsSubmitted = true;
        vCharacter.a_lEXP -= lEXP;
        vCharacter.UpdateSTATs();
    }

    private JsonNode DropRow(KQ_ItemBase vItem, int iStageID, int iIndex)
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

    private sealed record RunReport(
        bool SubjugateType,
        bool Success,
        int StageID,
        int RepeatCount,
        int Second,
        long Gold,
        long EXP,
        bool Tutorial
    )
    {
        public Action? OnPaid { get; init; }
    }
}
