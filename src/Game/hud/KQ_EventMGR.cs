using static Orvane.Game.KQ_EventType;

namespace Orvane.Game;

/// <summary>Manages the active bonus events, and recharges adventure points and keys over time.</summary>
public class KQ_EventMGR : KQ_Manager
{
    // Bonuses that are listed on screen, in display order.
    private static readonly IReadOnlyList<(KQ_EventType Type, string NameKey)> ListedBonuses =
    [
        (hottime_goldboost, "text_key_ui_gold"),
        (hottime_expboost, "text_key_ui_exp"),
        (hottime_itemboost, "text_key_ui_item"),
        (hottime_itemgraderate, "text_key_ui_max_grade_earn_prob"),
        (hottime_advancestone, "text_key_ui_resource_halcon"),
    ];

    public static KQ_EventMGR a_inst => KQ_SingletonOBJ<KQ_EventMGR>.a_inst;

    /// <summary>Active events by event id.</summary>
    public OrderedDictionary<int, KQ_EventDB> a_dicEvent { get; } = [];

    internal static KQ_StageData? CurrentStage =>
        Account.GetCharDB(Account.a_btSlotIndex)?.GetStageDB(KQ_ResMGR.a_inst.a_iCurrentStageID)?.a_vStageData;

    public void RecvEventData(int iID, byte btType, byte btTarget, int iValue, bool bEnable, double dDuration)
    {
        if (bEnable)
            a_dicEvent[iID] = new KQ_EventDB(iID, (KQ_EventType)btType, btTarget, iValue, dDuration);
        else
            a_dicEvent.Remove(iID);
    }

    /// <summary>Replaces all events. The lists contain one value for each event.</summary>
    public void InitEventData(
        List<int> iID,
        List<byte> btType,
        List<byte> btTarget,
        List<int> iValue,
        List<double> dDuration
    )
    {
        a_dicEvent.Clear();

        // Events with missing values are skipped.
        int[] iCounts = [iID.Count, btType.Count, btTarget.Count, iValue.Count, dDuration.Count];
        int iCompleteEvents = iCounts.Min();
        for (int i = 0; i < iCompleteEvents; i++)
            RecvEventData(iID[i], btType[i], btTarget[i], iValue[i], bEnable: true, dDuration[i]);
    }

    public List<KQ_EventDB> GetEventData(KQ_EventType eType) =>
        [.. a_dicEvent.Values.Where(vEvent => vEvent.a_eType == eType)];

    /// <summary>Returns the total bonus in percent that events of the given type add to the current stage.</summary>
    public int GetTotalBonus(KQ_EventType eType)
    {
        // PERF: runs for every hit that earns experience, so there is no LINQ query, which would allocate.
        var iTotal = 0;
        foreach (var (_, vEvent) in a_dicEvent)
        {
            if (vEvent.a_eType == eType && vEvent.IsEvent())
                iTotal += vEvent.a_iValue;
        }

        return iTotal;
    }

    /// <summary>Returns whether any active event applies to at least one of the given types of stage.</summary>
    public bool GetEventContents(KQ_StageType[] vStageTypes) =>
        a_dicEvent.Values.Any(vEvent => vStageTypes.Any(vEvent.IsEvent));

    /// <summary>
    /// Returns the bonuses for a type of stage, one per line. Only the latest event of each type is listed.
    /// </summary>
    /// <param name="bStageUI">True on the world map, where no stage is selected.</param>
    public string GetEventContents(KQ_StageType eStageType, bool bStageUI)
    {
        bool bStageIsSelected = !bStageUI;
        List<string> strLines = [];
        foreach (var (eType, strNameKey) in ListedBonuses)
        {
            var vLatest = GetEventData(eType).FindLast(vEvent => vEvent.IsEvent(eStageType));
            if (vLatest is not { a_iID: > 0 })
                continue;

            // The bonus for better items is named after the best grade that the selected stage drops.
            bool bNamesGrade = eType == hottime_itemgraderate && bStageIsSelected;
            string? strGradeAndSpace = bNamesGrade ? GetBestGradeText() : null;
            string strNameAndSpace = strGradeAndSpace ?? $"{Localization.Get(strNameKey)} ";
            strLines.Add(strNameAndSpace + GetEventPickRateText(eType, vLatest.a_iID));
        }

        return string.Join('\n', strLines);
    }

    /// <summary>
    /// Returns the event's bonus as a factor, such as "X1.5" for 50 percent, or null if there is none.
    /// </summary>
    public string? GetEventPickRateText(KQ_EventType eEventType, int iEventIndex)
    {
        var vEvent = a_dicEvent.GetValueOrDefault(iEventIndex);
        return vEvent is { a_iValue: > 0 } ? $"X{(vEvent.a_iValue + 100f) / 100}" : null;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        UpdateEventTimers();
        RechargeResources();
    }

    /// <summary>Returns the best item grade of the current stage in its colour, or null outside a stage.</summary>
    private static string? GetBestGradeText()
    {
        if (CurrentStage is not { } vStage)
            return null;

        var eGrade = (KQ_ItemGradeType)vStage.a_iDropGradeMAX;
        string strGrade = Localization.Get(KQ_ResMGR.GetGradeName(eGrade));
        return $"[{KQ_ResMGR.GetRatingColorHex(eGrade)}]{strGrade}[-] {Localization.Get("text_key_ui_prob")}";
    }

    private static void RechargeResources()
    {
        // PERF: runs every frame, so there is no LINQ query, which would allocate.
        foreach (var vEntry in KQ_GlobalChartMGR.a_inst.GetChartDB(KQ_ChartType.Resource)!.GetDIC())
        {
            if (vEntry.Value is KQ_ResourceData { a_iCountMAX: > 0, a_iChargeTime: > 0 } vRow)
                Recharge(vRow);
        }
    }

    /// <summary>Adds one charge for each charge period that has passed.</summary>
    private static void Recharge(KQ_ResourceData vRow)
    {
        // Several periods can have passed if the computer was asleep.
        while (Account.GetResources(vRow.a_eType) < vRow.a_iCountMAX)
        {
            var dtLastCharge = Account.GetResourceChargeTime(vRow.a_eType);
            var dMinutesPassed = (Account.GetServerDateNow() - dtLastCharge).TotalMinutes;
            if (dMinutesPassed < vRow.a_iChargeTime)
                return;

            // The next period starts where this one ended, not now. The server counts the same way.
            Account.ChargeResource(vRow.a_eType, dtLastCharge.AddMinutes(vRow.a_iChargeTime));
        }
    }

    /// <summary>Advances the timers of the events up to the first that has expired, and removes that one.</summary>
    private void UpdateEventTimers()
    {
        foreach (var (iID, vEvent) in a_dicEvent)
        {
            vEvent.a_fTimer += Time.UnscaledDelta;

            // Rounded, because the sum of many frames is not exact.
            if (Math.Round(vEvent.a_fTimer, 3) > vEvent.a_lRemainSecEnd)
            {
                a_dicEvent.Remove(iID);
                return;
            }
        }
    }
}
