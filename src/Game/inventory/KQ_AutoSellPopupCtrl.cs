namespace Orvane.Game;

/// <summary>The window from which the player opens a sweep or the settings of the automatic sale.</summary>
public enum KQ_CallLocaleType
{
    Prepare = 0,
    Result = 1,
}

/// <summary>
/// Settings of the automatic sale: which dropped items are sold at once. They are saved when the player clicks OK.
/// </summary>
public class KQ_AutoSellPopupCtrl : KQ_SimpleComp
{
    /// <summary>
    /// The settings are saved as one number. Its lowest byte is the grade, and the next byte is the condition.
    /// </summary>
    private const int ConditionShift = 8;

    /// <summary>Items of this grade and lower ones are sold.</summary>
    [Needed]
    public DropDown m_vBelowGrade = null!;

    [Needed]
    public DropDown m_vCondition = null!;

    /// <summary>Covers the condition while the automatic sale is off.</summary>
    [Needed]
    public SceneObject m_vLock = null!;

    /// <summary>Caption of the button that saves the settings.</summary>
    [Needed]
    public LocalizedLabel m_vSaveCaption = null!;

    /// <summary>The choices of <see cref="m_vBelowGrade"/>.</summary>
    private List<KQ_ItemGradeType> m_vGrades = [];
    private KQ_ItemGradeType m_eBelowGrade = KQ_ItemGradeType.none;
    private KQ_SellCondition m_eCondition;
    private KQ_CallLocaleType m_eCallLocaleType;
    private Callback? m_vResponse;

    /// <summary>Shows the saved settings, which say what items are sold automatically after a run.</summary>
    /// <param name="vResponse">
    /// Runs when the player clicks the button that saves, if the window was opened before a run.
    /// </param>
    public void ResetCTRL(KQ_CallLocaleType eOpenedFrom, Callback? vResponse)
    {
        m_eCallLocaleType = eOpenedFrom;
        m_vResponse = vResponse;

        // Before a sweep or a repeated adventure, the button also starts it.
        var bStartsRun = eOpenedFrom == KQ_CallLocaleType.Prepare;
        ResetLocalizeKEY(m_vSaveCaption, bStartsRun ? "text_key_ui_start_stage" : "text_key_ui_ok");

        LoadSavedSettings();
        FillDropDownLists();
        ResetINFOs();
    }

    private void LoadSavedSettings()
    {
        // The grade and the condition are saved as one number.
        int iSavedCode = KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode;
        m_eBelowGrade = (KQ_ItemGradeType)(byte)iSavedCode;
        m_eCondition = (KQ_SellCondition)(byte)(iSavedCode >> ConditionShift);
    }

    private void FillDropDownLists()
    {
        // If the table no longer has the saved grade, it is added, because it still applies.
        var vGradesInTable = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_AutoSellData>(KQ_ChartType.AutoSell)
            .Select(vRow => vRow.a_eSellGrade);
        m_vGrades = [.. vGradesInTable.Append(m_eBelowGrade).Distinct()];
        m_vBelowGrade.SetChoices(m_vGrades.Select(GetChoice), m_vGrades.IndexOf(m_eBelowGrade));

        // The last value of the enum only counts the others. ResetINFOs selects the saved condition.
        var vConditions = Enum.GetValues<KQ_SellCondition>().SkipLast(1);
        m_vCondition.SetChoices(vConditions.Select(KQ_ResMGR.GetSellConditionName));
    }

    /// <summary>Shows the selected condition, or locks the condition while the automatic sale is off.</summary>
    public void ResetINFOs()
    {
        bool isOff = m_eBelowGrade == KQ_ItemGradeType.none;
        if (isOff || m_eCondition >= KQ_SellCondition.count)
            m_eCondition = KQ_SellCondition.none;

        m_vCondition.Select((int)m_eCondition);
        m_vCondition.Owner.Get<Button>()!.Usable = !isOff;
        m_vLock.SetActive(isOff);
    }

    public void OnSellGradeSelectResponse()
    {
        m_eBelowGrade = m_vGrades[m_vBelowGrade.Index];
        ResetINFOs();
    }

    public void OnSellConditionSelectByOptionResponse() => m_eCondition = (KQ_SellCondition)m_vCondition.Index;

    public void DoOK()
    {
        int iCode = (int)m_eBelowGrade | ((int)m_eCondition << ConditionShift);
        KQ_ResMGR.a_inst.SaveSuppresionAutoSellCode(iCode);
        if (m_eCallLocaleType == KQ_CallLocaleType.Prepare)
            ExecDelegate(m_vResponse);

        DoClose();
    }

    public void DoClose() => CurrentScreen?.CloseSuppressionAutoSellSetPopupUI();

    /// <summary>
    /// Returns a choice of the drop-down list, which accepts texts and text keys. For a grade, this is a text, such as
    /// "Rare and below". For none, it is the text key of "Off".
    /// </summary>
    private static string GetChoice(KQ_ItemGradeType eGrade)
    {
        if (eGrade == KQ_ItemGradeType.none)
            return "text_key_ui_key_no_use";

        string strText = Localization.Format(
            "text_key_ui_format_color_val_under",
            KQ_ResMGR.GetRatingColorHex(eGrade),
            Localization.Get(KQ_ResMGR.GetGradeName(eGrade))
        );

        // Other windows show a value behind this text, but here it stands alone.
        return strText.TrimEnd(':');
    }
}
