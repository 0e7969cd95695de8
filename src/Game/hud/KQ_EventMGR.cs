using static Orvane.Game.KQ_EventType;

namespace Orvane.Game;

/// <summary>Keeps the running events until they expire, and recharges the points and keys that come back with time.</summary>
public class KQ_EventMGR : KQ_Manager
{
    private static readonly IReadOnlyList<(KQ_EventType Type, string Key)> Lines =
    [
        (hottime_goldboost, "text_key_ui_gold"),
        (hottime_expboost, "text_key_ui_exp"),
        (hottime_itemboost, "text_key_ui_item"),
        (hottime_itemgraderate, "text_key_ui_max_grade_earn_prob"),
        (hottime_advancestone, "text_key_ui_resource_halcon"),
    ];

    public static KQ_EventMGR a_inst => KQ_SingletonOBJ<KQ_EventMGR>.a_inst;

    public OrderedDictionary<int, KQ_EventDB> a_dicEvent { get; } = [];

    internal static KQ_StageData? CurrentStage =>
        Account.GetCharDB(Account.a_btSlotIndex)?.GetStageDB(KQ_ResMGR.a_inst.a_iCurrentStageID)?.a_vStageData;

    public void RecvEventData(int iID, byte btType, byte btTarget, int iValue, bool bEnable, double dDuration)
    {
        if (bEnable)
            a_dicEvent[iID] = new(iID, (KQ_EventType)btType, btTarget, iValue, dDuration);
        else
            a_dicEvent.Remove(iID);
    }

    public void InitEventData(List<int> iID, List<byte> btType, List<byte> btTarget, List<int> iValue, List<double> dDuration)
    {
        a_dicEvent.Clear();
        int iWhole = ((int[])[iID.Count, btType.Count, btTarget.Count, iValue.Count, dDuration.Count]).Min();
        for (int i = 0; i < iWhole; i++)
            RecvEventData(iID[i], btType[i], btTarget[i], iValue[i], true, dDuration[i]);
    }

    public List<KQ_EventDB> GetEventData(KQ_EventType eType) => [.. a_dicEvent.Values.Where(vEvent => vEvent.a_eType == eType)];

    /// <summary>The sum of the events of that kind that apply to the current stage.</summary>
    public int GetRunningValue(KQ_EventType eType)
    {
        // PERF: every hit that earns experience asks.
        var iSum = 0;
        foreach (var (_, vEvent) in a_dicEvent)
            iSum += vEvent.a_eType == eType && vEvent.IsEvent() ? vEvent.a_iValue : 0;
        return iSum;
    }

    /// <summary>Whether any event applies to any of these kinds of stage.</summary>
    public bool GetEventContents(KQ_StageType[] vStageTypes) => a_dicEvent.Values.Any(vEvent => vStageTypes.Any(vEvent.IsEvent));

    /// <summary>One line for each kind of bonus that applies, naming the latest event of that kind.</summary>
    /// <param name="bStageUI">The text is for the world map, where no stage is chosen whose best grade could be named.</param>
    public string GetEventContents(KQ_StageType eStageType, bool bStageUI) => string.Join('\n',
        from vLine in Lines
        let vEvent = GetEventData(vLine.Type).FindLast(vEvent => vEvent.IsEvent(eStageType))
        where vEvent is { a_iID: > 0 }
        let strName = (vLine.Type == hottime_itemgraderate && !bStageUI ? BestGradeText() : null) ?? $"{Localization.Get(vLine.Key)} "
        select strName + GetEventPickRateText(vLine.Type, vEvent.a_iID));

    /// <summary>The event's bonus as a factor, "X1.5" for 50 percent; null without a bonus.</summary>
    public string? GetEventPickRateText(KQ_EventType eEventType, int iEventIndex) =>
        a_dicEvent.GetValueOrDefault(iEventIndex) is { a_iValue: > 0 } vEvent ? $"X{(vEvent.a_iValue + 100f) / 100}" : null;

    protected override void OnFrame()
    {
        base.OnFrame();
        Age();
        Recharge();
    }

    private static string? BestGradeText()
    {
        if (CurrentStage is not { } vStage)
            return null;
        var eGrade = (KQ_ItemGradeType)vStage.a_iDropGradeMAX;
        string strGrade = Localization.Get(KQ_ResMGR.GetGradeName(eGrade));
        return $"[{KQ_ResMGR.GetRatingColorHex(eGrade)}]{strGrade}[-] {Localization.Get("text_key_ui_prob")}";
    }

    private static void Recharge()
    {
        // PERF: every frame asks, and a query would allocate.
        foreach (var vEntry in KQ_GlobalChartMGR.a_inst.GetChartDB(KQ_ChartType.Resource)!.GetDIC())
        {
            if (vEntry.Value is not KQ_ResourceData { a_iCountMAX: > 0, a_iChargeTime: > 0, a_eType: var eType } vRule)
                continue;

            // Like the service it gives every period that has passed, as when the machine slept, and keeps one that has begun.
            while (Account.GetResources(eType) < vRule.a_iCountMAX
                && (Account.GetServerDateNow() - Account.GetResourceChargeTime(eType)).TotalMinutes >= vRule.a_iChargeTime)
                Account.ChargeResource(eType, Account.GetResourceChargeTime(eType).AddMinutes(vRule.a_iChargeTime));
        }
    }

    private void Age()
    {
        for (int i = 0; i < a_dicEvent.Count; i++)
        {
            var vEvent = a_dicEvent.GetAt(i).Value;
            vEvent.a_fTimer += Time.UnscaledDelta;
            if (Math.Round(vEvent.a_fTimer, 3) > vEvent.a_lRemainSecEnd)
            {
                a_dicEvent.RemoveAt(i);
                return;
            }
        }
    }
}
