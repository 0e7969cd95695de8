namespace Orvane.Game;

/// <summary>The window from which a sweep or its settings are called.</summary>
public enum KQ_CallLocaleType
{
    Prepare = 0,
    Result = 1,
}

/// <summary>Sets which loot is sold at once. Nothing is stored before OK.</summary>
public class KQ_AutoSellPopupCtrl : KQ_SimpleComp
{
    private const int ConditionShift = 8;

    [Needed]
    public DropDown m_vBelowGrade = null!;

    [Needed]
    public DropDown m_vCondition = null!;

    /// <summary>Covers the condition while nothing is sold.</summary>
    [Needed]
    public SceneObject m_vLock = null!;

    private List<KQ_ItemGradeType> m_vGrades = [];
    private KQ_ItemGradeType m_eBelowGrade = KQ_ItemGradeType.none;
    private KQ_SellCondition m_eCondition;
    private KQ_CallLocaleType m_eCallLocaleType;
    private Callback? m_vResponse;

    /// <param name="vResponse">Run by OK, if a prepare window has asked.</param>
    public void ResetCTRL(KQ_CallLocaleType eLocale, Callback? vResponse)
    {
        (m_eCallLocaleType, m_vResponse) = (eLocale, vResponse);
        int iCode = KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode;
        (m_eBelowGrade, m_eCondition) = (
            (KQ_ItemGradeType)(byte)iCode,
            (KQ_SellCondition)(byte)(iCode >> ConditionShift)
        );

        // A stored grade that the table no longer offers still applies, so it is still shown.
        m_vGrades =
        [
            .. KQ_GlobalChartMGR
                .a_inst.GetRows<KQ_AutoSellData>(KQ_ChartType.AutoSell)
                .Select(vRow => vRow.a_eSellGrade)
                .Append(m_eBelowGrade)
                .Distinct(),
        ];
        m_vBelowGrade.SetChoices(m_vGrades.Select(NameOf), m_vGrades.IndexOf(m_eBelowGrade));
        m_vCondition.SetChoices(Enum.GetValues<KQ_SellCondition>().SkipLast(1).Select(KQ_ResMGR.GetSellConditionName));
        ResetINFOs();
    }

    public void ResetINFOs()
    {
        bool bOff = m_eBelowGrade == KQ_ItemGradeType.none;
        if (bOff || m_eCondition >= KQ_SellCondition.count)
            m_eCondition = KQ_SellCondition.none;

        m_vCondition.Select((int)m_eCondition);
        m_vCondition.Owner.Get<Button>()!.Usable = !bOff;
        m_vLock.SetActive(bOff);
    }

    public void OnSellGradeSelectResponse()
    {
        m_eBelowGrade = m_vGrades[m_vBelowGrade.Index];
        ResetINFOs();
    }

    public void OnSellConditionSelectByOptionResponse() => m_eCondition = (KQ_SellCondition)m_vCondition.Index;

    public void DoOK()
    {
        KQ_ResMGR.a_inst.SaveSuppresionAutoSellCode((int)m_eBelowGrade | (int)m_eCondition << ConditionShift);
        if (m_eCallLocaleType == KQ_CallLocaleType.Prepare)
            ExecDelegate(m_vResponse);

        DoClose();
    }

    public void DoClose() => CurrentScreen?.CloseSuppressionAutoSellSetPopupUI();

    private static string NameOf(KQ_ItemGradeType eGrade) =>
        eGrade == KQ_ItemGradeType.none
            ? "text_key_ui_key_no_use"
            : Localization
                .Format(
                    "text_key_ui_format_color_val_under",
                    KQ_ResMGR.GetRatingColorHex(eGrade),
                    Localization.Get(KQ_ResMGR.GetGradeName(eGrade))
                )
                .TrimEnd(':');
}
