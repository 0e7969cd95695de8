namespace Orvane.Game;

public enum KQ_OptionChangeDataType
{
    base_item,
    material_item,
    all,
}

public sealed class KQ_OptionChangeResultData
{
    public int a_iResult { get; set; }

    /// <summary>The base after the transfer.</summary>
    public KQ_GearItem? a_vITEM { get; set; }
}

/// <summary>One option of the base or of the material, to be chosen.</summary>
public class OptionRow : KQ_SimpleComp
{
    [Needed]
    public Button m_vButton = null!;

    [Needed]
    public Label m_vName = null!;

    [Needed]
    public Label m_vValue = null!;
}

/// <summary>Moves one option of a material onto a base item.</summary>
public class KQ_OptionChangeCtrl : KQ_SimpleComp, ISmithyPanel
{
    private const float BarredAlpha = 0.4f;

    [Needed]
    public KQ_ItemCtrl m_vBaseItem = null!;

    [Needed]
    public KQ_ItemCtrl m_vMaterialItem = null!;

    [Needed]
    public OptionRow[] m_vBaseRows = [];

    [Needed]
    public OptionRow[] m_vMaterialRows = [];

    /// <summary>The hints in the two slots while they are empty, by <see cref="KQ_OptionChangeDataType"/>.</summary>
    [Needed]
    public SceneObject[] m_vHints = [];

    [Needed]
    public Label m_vExplain = null!;

    [Needed]
    public Label m_vSuccessRate = null!;

    [Needed]
    public Label m_vBubbleLabel = null!;

    [Needed]
    public SceneObject m_vBubble = null!;

    [Needed]
    public PriceButton m_vStartBtn = null!;

    private KQ_GearItem? m_vBase;
    private KQ_GearItem? m_vMaterial;
    private int m_iBaseSelectOption;

    /// <summary>The row of the base that the player has chosen; none while the free one is meant.</summary>
    private int? m_iChosenRow;

    private int m_iMaterialSelectOption;
    private int m_iCost;

    /// <summary>
    /// False while the base has the chosen stat already, which then is the only row that can take it.
    /// </summary>
    private bool m_bEnableOptionSelectCheck = true;

    [NotContent]
    public KQ_OptionChangeResultData a_vResultDATA { get; set; } = new();

    /// <summary>This panel's work shows its result without the missions.</summary>
    void ISmithyPanel.PlayResult() { }

    void ISmithyPanel.Follow()
    {
        (m_vBase, m_vMaterial) = (Held(m_vBase), Held(m_vMaterial));
        Redraw();

        static KQ_GearItem? Held(KQ_GearItem? vItem) => Account.GetItem(vItem?.a_lGUID ?? 0) as KQ_GearItem;
    }

    private KQ_ItemOptionBase? Moving =>
        m_vMaterial?.a_dicItemOptions.Values.ElementAtOrDefault(m_iMaterialSelectOption);

    private KQ_StatType MovingStat => Moving?.a_vItemOptionData?.a_eStatType ?? KQ_StatType.None;

    public KQ_GearItem? GetItemINFO(KQ_OptionChangeDataType eType) =>
        eType switch
        {
            KQ_OptionChangeDataType.base_item => m_vBase,
            KQ_OptionChangeDataType.material_item => m_vMaterial,
            _ => null,
        };

    public void Init()
    {
        (m_vBase, m_vMaterial) = (null, null);
        ItemHeading.Rewind(m_vMaterialItem.Owner);
        Redraw();
    }

    /// <summary>Takes an item of the list as the base, then as the material, or gives it back.</summary>
    public void ResetItem(KQ_ItemCtrl? vCtrl)
    {
        if (vCtrl.OrNull()?.a_vItem is not KQ_GearItem vItem)
            return;

        if (vItem == m_vBase)
        {
            m_vBase = null;
        }
        else if (vItem == m_vMaterial)
        {
            m_vMaterial = null;
        }
        else if (m_vBase == null && (m_vMaterial == null || Match(vItem, m_vMaterial)))
        {
            (m_vBase, m_iChosenRow) = (vItem, null);
        }
        else if (
            m_vBase != null
            && m_vMaterial == null
            && Match(m_vBase, vItem)
            && GetEquipItemState(vItem)
            && GetOptionCountState(vItem)
        )
        {
            (m_vMaterial, m_iMaterialSelectOption) = (vItem, 0);
        }

        vCtrl!.SetMaterialSetEnabled(vItem == m_vBase || vItem == m_vMaterial);
        Redraw();
        if (m_vBase != null && m_vMaterial != null)
            FocusOrder.MoveFocusTo(m_vStartBtn.m_vButton.Owner);
    }

    /// <param name="iIndex">0 for the base, 1 for the material.</param>
    public void ResetPickItem(KQ_ItemCtrl vCtrl, int iIndex)
    {
        if (vCtrl.a_vItem == GetItemINFO((KQ_OptionChangeDataType)iIndex))
            (m_vBase, m_vMaterial) = iIndex == 0 ? (null, m_vMaterial) : (m_vBase, (KQ_GearItem?)null);

        Redraw();
    }

    public void OnClickBaseOption(KQ_IndexCtrl? vCtrl)
    {
        if (m_vBase == null || !vCtrl.Exists())
            return;

        if (m_bEnableOptionSelectCheck)
            m_iChosenRow = vCtrl.a_iIndex;
        else if (vCtrl.a_iIndex != m_iBaseSelectOption)
            SmithyTexts.Refuse(Localization.Get("text_key_ui_option_no_change"));
        Redraw();
    }

    public void OnClickMaterialOption(KQ_IndexCtrl? vCtrl)
    {
        if (vCtrl.OrNull()?.a_iIndex is { } iRow && iRow < m_vMaterial?.a_dicItemOptions.Count)
            m_iMaterialSelectOption = iRow;

        Redraw();
    }

    public bool GetEnableOptionState() =>
        m_vBase != null && Moving != null && Smithing.CanTakeOption(m_vBase, m_iBaseSelectOption, MovingStat);

    public void OnClickStart()
    {
        if (m_vBase == null || m_vMaterial == null)
            return;

        if (!GetEnableOptionState())
            SmithyTexts.Refuse(Localization.Get("text_key_ui_option_no_change"));
        else if (Account.a_lOdin < m_iCost)
            CurrentScreen?.OfferOdin();
        else
            AskToMove();
    }

    public void StartAPI()
    {
        if (m_vBase != null && m_vMaterial != null)
        {
            KQ_UIBase
                .a_vCurrentUI.OrNull()
                ?.StartWithInputLocked(
                    Account.DoAPI_OPTION_TRANS(
                        m_vBase.a_lGUID,
                        m_vMaterial.a_lGUID,
                        (byte)m_iBaseSelectOption,
                        (byte)m_iMaterialSelectOption
                    )
                );
        }
    }

    /// <summary>Input stays off until the result is shown.</summary>
    public void MoveResult(int iResult, KQ_GearItem vITEM)
    {
        (a_vResultDATA.a_iResult, a_vResultDATA.a_vITEM) = (iResult, vITEM);
        ItemHeading.Launch(m_vMaterialItem.Owner);
        KQ_UIBase.a_vCurrentUI.OrNull()?.OnDisableUICamera();
    }

    public void ShowResult(KQ_OptionChangeResultCtrl vCtrl)
    {
        vCtrl.Init(a_vResultDATA.a_vITEM, a_vResultDATA.a_iResult, m_iBaseSelectOption);
        OnUICamera();
    }

    public static void OnUICamera() => KQ_UIBase.a_vCurrentUI.OrNull()?.OnEnableUICamera();

    private void AskToMove()
    {
        var (vMoving, vLost) = (m_vMaterialRows[m_iMaterialSelectOption], m_vBaseRows[m_iBaseSelectOption]);
        string strThing = $"{vMoving.m_vName.Text} {vMoving.m_vValue.Text}";
        if (m_iBaseSelectOption < m_vBase!.a_dicItemOptions.Count)
        {
            strThing +=
                $"\n{Localization.Format("text_key_smith_option_replaced", vLost.m_vName.Text, vLost.m_vValue.Text)}";
        }

        string strQuestion = Localization.Format("text_key_ui_format_option_change", m_iCost);
        SmithyTexts.Ask(
            TextFormatter.QuestionAbout(strThing, strQuestion),
            CreateEventDelegate(this, nameof(StartAPI))
        );
    }

    private static bool Match(KQ_GearItem vBase, KQ_GearItem vMaterial) =>
        GetCompareItemPart(vBase, vMaterial) && GetCompareGradeState(vBase, vMaterial);

    private static bool GetCompareItemPart(KQ_GearItem vBase, KQ_GearItem vMaterial) =>
        Smithing.IsSameKind(vBase, vMaterial) || SmithyTexts.Refuse(Localization.Get("text_key_ui_option_no_select"));

    private static bool GetCompareGradeState(KQ_GearItem vBase, KQ_GearItem vMaterial) =>
        vMaterial.a_eGrade >= vBase.a_eGrade
        || SmithyTexts.Refuse(
            Localization.Format(
                "text_key_ui_can_same_grade_item",
                KQ_UIBase.GetGradeColorCode(vBase.a_eGrade),
                Localization.Get(KQ_ItemCtrl.GetGradeName(vBase.a_eGrade))
            )
        );

    private static bool GetEquipItemState(KQ_GearItem vMaterial) =>
        (!vMaterial.a_bLock || SmithyTexts.Refuse(Localization.Get("text_key_ui_option_change_protect_item_state")))
        && (
            vMaterial.a_bEquip == KQ_EquipType.none
            || SmithyTexts.Refuse(Localization.Get("text_key_ui_option_change_equip_item_state"))
        );

    private static bool GetOptionCountState(KQ_GearItem vMaterial) =>
        vMaterial.a_dicItemOptions.Count > 0 || SmithyTexts.Refuse(Localization.Get("text_key_ui_option_count_state"));

    private void Redraw()
    {
        ItemHeading.Fill(m_vBaseItem, m_vBase);
        ItemHeading.Fill(m_vMaterialItem, m_vMaterial);
        CheckAlreadyHaveOption();
        ResetBaseItemOptionLabel();
        ResetMaterialItemOptionLabel();
        ResetOutline();
        ResetExplainLabel();
        ResetCost();
        ResetAfterValue();
    }

    private void CheckAlreadyHaveOption()
    {
        int iHeld = m_vBase?.a_dicItemOptions.IndexOf(MovingStat) ?? -1;
        int iFree = m_vBase?.a_dicItemOptions.Count is { } iCount and < KQ_ItemBase.OptionCount ? iCount : 0;
        m_bEnableOptionSelectCheck = iHeld < 0;
        m_iBaseSelectOption = iHeld < 0 ? m_iChosenRow ?? iFree : iHeld;
    }

    private void ResetBaseItemOptionLabel() =>
        SetOptionLabel(m_vBase, m_vBaseRows, Localization.Get("text_key_ui_enable_option_add"));

    private void ResetMaterialItemOptionLabel() => SetOptionLabel(m_vMaterial, m_vMaterialRows, null);

    private void ResetOutline()
    {
        foreach (var (i, vRow) in m_vMaterialRows.Index())
            vRow.m_vButton.Chosen = i == m_iMaterialSelectOption;
        foreach (var (i, vRow) in m_vBaseRows.Index())
        {
            vRow.m_vButton.Chosen = i == m_iBaseSelectOption;
            vRow.Owner.Get<Widget>()!.Alpha = m_bEnableOptionSelectCheck || i == m_iBaseSelectOption ? 1 : BarredAlpha;
        }
    }

    /// <param name="strFreeRow">What the row after the last option says, if it can be chosen.</param>
    private void SetOptionLabel(KQ_GearItem? vITEM, OptionRow[] vRows, string? strFreeRow)
    {
        foreach (var (i, vRow) in vRows.Index())
        {
            vRow.Owner.SetActive(i < vITEM?.a_dicItemOptions.Count + (strFreeRow == null ? 0 : 1));
            (vRow.m_vName.Text, vRow.m_vName.Colour, vRow.m_vValue.Text) = (
                strFreeRow ?? "",
                Theme.Colours["text3"],
                ""
            );
            if (!(i < vITEM?.a_dicItemOptions.Count))
                continue;

            var (eStat, vOption) = vITEM.a_dicItemOptions.GetAt(i);
            (vRow.m_vName.Text, vRow.m_vValue.Text) = (
                ChangeSheet.NameOf(eStat, vOption),
                SmithyTexts.Amount(vOption.GetSTAT(eStat))
            );
            vRow.m_vName.Colour = vRow.m_vValue.Colour = m_vBaseItem.m_vItemOptionClrs[
                KQ_FormulaData.GetOptionRATEtoINDEX(vOption.a_fOptionRating)
            ];
        }
    }

    private void ResetExplainLabel()
    {
        foreach (var (i, vHint) in m_vHints.Index())
            vHint.SetActive(GetItemINFO((KQ_OptionChangeDataType)i) == null);

        ResetFormatKEY(
            m_vExplain,
            m_vBase == null ? "text_key_ui_option_item_material1"
                : m_vMaterial == null ? "text_key_ui_option_item_material2"
                : "text_key_ui_option_item_material3"
        );
    }

    private void ResetCost()
    {
        var vGrade = m_vBase == null ? null : Smithing.GradeOf(m_vBase);
        m_iCost = vGrade?.a_iRemodelCost ?? 0;
        m_vStartBtn.Show(m_iCost, m_vBase != null && m_vMaterial != null);
        m_vSuccessRate.Text =
            vGrade == null ? "" : Localization.Format("text_key_ui_format_success_rate", vGrade.a_fRemodelRate);
    }

    private void ResetAfterValue()
    {
        m_vBubble.SetActive(m_vBase != null && Moving != null);
        if (m_vBase == null || Moving is not { } vOption)
            return;

        var vPreview = m_vBase.BareCopy();
        Smithing.PutOption(vPreview, 0, vOption);
        vPreview.UpdateSTATs();
        ResetFormatKEY(
            m_vBubbleLabel,
            "text_key_ui_option_change_result_state",
            vPreview.a_dicItemOptions[MovingStat].GetSTAT(MovingStat)
        );
    }
}
