namespace Orvane.Game;

/// <summary>The two items of <see cref="KQ_OptionChangeCtrl"/>: the base gets an option of the material.</summary>
public enum KQ_OptionChangeDataType
{
    base_item,
    material_item,
    all,
}

/// <summary>What the service has replied to moving an option.</summary>
public sealed class KQ_OptionChangeResultData
{
    /// <summary>The result code, see <see cref="OptionTransferResult"/>.</summary>
    public int a_iResult { get; set; }

    /// <summary>The item that was to get the option. It has the option if the attempt has succeeded.</summary>
    public KQ_GearItem? a_vITEM { get; set; }
}

/// <summary>Row for one option of an item. The player can select it.</summary>
public class OptionRow : KQ_SimpleComp
{
    [Needed]
    public Button m_vButton = null!;

    [Needed]
    public Label m_vName = null!;

    [Needed]
    public Label m_vValue = null!;
}

/// <summary>
/// Panel that moves an option from one item, the material, to another, the base. The material is used up.
/// </summary>
public class KQ_OptionChangeCtrl : KQ_SimpleComp
{
    /// <summary>Opacity of rows that the player cannot select.</summary>
    private const float UnusableAlpha = 0.4f;

    [Needed]
    public KQ_ItemCtrl m_vBaseItem = null!;

    [Needed]
    public KQ_ItemCtrl m_vMaterialItem = null!;

    /// <summary>Options of the base. One more row stands for a new option.</summary>
    [Needed]
    public OptionRow[] m_vBaseRows = [];

    /// <summary>Options of the material.</summary>
    [Needed]
    public OptionRow[] m_vMaterialRows = [];

    /// <summary>Texts in the empty slots of the two items, by <see cref="KQ_OptionChangeDataType"/>.</summary>
    [Needed]
    public SceneObject[] m_vHints = [];

    /// <summary>Tells what to do next.</summary>
    [Needed]
    public Label m_vExplain = null!;

    /// <summary>The chance that the option is moved.</summary>
    [Needed]
    public Label m_vSuccessRate = null!;

    /// <summary>The value that the option would have on the base.</summary>
    [Needed]
    public Label m_vBubbleLabel = null!;

    [Needed]
    public PriceButton m_vStartBtn = null!;

    private KQ_GearItem? m_vBase;
    private KQ_GearItem? m_vMaterial;

    // Index of the option of the base that is replaced. If there is none at this index, the option is added.
    private int m_iBaseSelectOption;

    // Index of the option of the material that is moved.
    private int m_iMaterialSelectOption;

    // Price in odin.
    private int m_iCost;

    // True if the player can choose which option of the base is replaced. False if the base has an option for the same
    // stat, which must be replaced then.
    private bool m_bEnableOptionSelectCheck = true;

    /// <summary>The result of the last attempt.</summary>
    [NotContent]
    public KQ_OptionChangeResultData a_vResultDATA { get; set; } = new();

    /// <summary>The option of the material that is selected.</summary>
    private KQ_ItemOptionBase? MovedOption =>
        m_vMaterial?.a_dicItemOptions.Values.ElementAtOrDefault(m_iMaterialSelectOption);

    private KQ_StatType MovedStat => MovedOption?.a_vItemOptionData?.a_eStatType ?? KQ_StatType.None;

    /// <summary>Returns the base or the material, or null if it is not selected yet.</summary>
    public KQ_GearItem? GetItemINFO(KQ_OptionChangeDataType eType) =>
        eType switch
        {
            KQ_OptionChangeDataType.base_item => m_vBase,
            KQ_OptionChangeDataType.material_item => m_vMaterial,
            _ => null,
        };

    /// <summary>Deselects both items.</summary>
    public void Init()
    {
        m_vBase = null;
        m_vMaterial = null;
        ItemHeading.ResetTweens(m_vMaterialItem.Owner);
        Redraw();
    }

    /// <summary>
    /// Called when the player clicks an item in the list. The first item becomes the base, and the second one the
    /// material. A selected item is deselected. If an item cannot be used, a message tells why.
    /// </summary>
    public void ResetItem(KQ_ItemCtrl? vCtrl)
    {
        if (vCtrl.OrNull()?.a_vItem is not KQ_GearItem vItem)
            return;

        if (vItem == m_vBase)
            m_vBase = null;
        else if (vItem == m_vMaterial)
            m_vMaterial = null;
        else if (m_vBase == null)
            TrySelectBase(vItem);
        else if (m_vMaterial == null)
            TrySelectMaterial(vItem, m_vBase);

        var isSelected = vItem == m_vBase || vItem == m_vMaterial;
        vCtrl!.SetMaterialSetEnabled(isSelected);
        Redraw();
        if (m_vBase != null && m_vMaterial != null)
            FocusOrder.MoveFocusTo(m_vStartBtn.m_vButton.Owner);
    }

    /// <summary>Selects the base. If the player has only deselected the old base, it must fit the material.</summary>
    private void TrySelectBase(KQ_GearItem vItem)
    {
        if (m_vMaterial != null && !CheckItemsMatch(vItem, m_vMaterial))
            return;

        m_vBase = vItem;
        m_iBaseSelectOption = 0;
    }

    private void TrySelectMaterial(KQ_GearItem vItem, KQ_GearItem vBase)
    {
        var isUsable = CheckItemsMatch(vBase, vItem) && GetEquipItemState(vItem) && GetOptionCountState(vItem);
        if (!isUsable)
            return;

        m_vMaterial = vItem;
        m_iMaterialSelectOption = 0;
    }

    /// <summary>Called when the player clicks one of the two selected items. Deselects it.</summary>
    /// <param name="iIndex">0 for the base, 1 for the material.</param>
    public void ResetPickItem(KQ_ItemCtrl vCtrl, int iIndex)
    {
        var isSelected = vCtrl.a_vItem == GetItemINFO((KQ_OptionChangeDataType)iIndex);
        if (isSelected && iIndex == 0)
            m_vBase = null;
        else if (isSelected)
            m_vMaterial = null;

        Redraw();
    }

    /// <summary>Called when the player selects the option of the base that is replaced.</summary>
    public void OnClickBaseOption(KQ_IndexCtrl? vCtrl)
    {
        if (m_vBase == null || !vCtrl.Exists())
            return;

        if (m_bEnableOptionSelectCheck)
            m_iBaseSelectOption = vCtrl.a_iIndex;
        else if (vCtrl.a_iIndex != m_iBaseSelectOption)
            SmithyTexts.Refuse(Localization.Get("text_key_ui_option_no_change"));

        Redraw();
    }

    /// <summary>Called when the player selects the option of the material that is moved.</summary>
    public void OnClickMaterialOption(KQ_IndexCtrl? vCtrl)
    {
        if (vCtrl.Exists() && vCtrl.a_iIndex < m_vMaterial?.a_dicItemOptions.Count)
            m_iMaterialSelectOption = vCtrl.a_iIndex;

        Redraw();
    }

    /// <summary>Returns true if the base would not get two options for the same stat.</summary>
    public bool GetEnableOptionState() =>
        m_vBase != null && MovedOption != null && Smithing.CanTakeOption(m_vBase, m_iBaseSelectOption, MovedStat);

    /// <summary>Called by the start button. Asks whether to pay, unless the option cannot be moved.</summary>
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

    /// <summary>Tries to move the selected option (a random bonus on a stat) from the material to the base.</summary>
    public void StartAPI()
    {
        if (m_vBase == null || m_vMaterial == null)
            return;

        var vCall = Account.DoAPI_OPTION_TRANS(
            m_vBase.a_lGUID,
            m_vMaterial.a_lGUID,
            (byte)m_iBaseSelectOption,
            (byte)m_iMaterialSelectOption
        );
        KQ_UIBase.a_vCurrentUI.OrNull()?.StartWithInputLocked(vCall);
    }

    /// <summary>
    /// Called when the service has replied. Lets the material fly to the base. The input is off until the result is
    /// shown.
    /// </summary>
    public void MoveResult(int iResult, KQ_GearItem vITEM)
    {
        a_vResultDATA.a_iResult = iResult;
        a_vResultDATA.a_vITEM = vITEM;
        ItemHeading.PlayTweens(m_vMaterialItem.Owner);
        KQ_UIBase.a_vCurrentUI.OrNull()?.OnDisableUICamera();
    }

    /// <summary>Called when the animation has ended. Opens the result window.</summary>
    public void ShowResult(KQ_OptionChangeResultCtrl vCtrl)
    {
        vCtrl.Init(a_vResultDATA.a_vITEM, a_vResultDATA.a_iResult, m_iBaseSelectOption);
        OnUICamera();
    }

    public static void OnUICamera() => KQ_UIBase.a_vCurrentUI.OrNull()?.OnEnableUICamera();

    /// <summary>
    /// Asks whether to pay for moving an option (a random bonus on a stat) to another item. The question names this
    /// option, and the one that is lost.
    /// </summary>
    private void AskToMove()
    {
        var strMoved = m_vMaterialRows[m_iMaterialSelectOption].m_vName.Text;
        var strOptions = $"{strMoved} {SmithyTexts.FormatAmount(GetValueOnBase())}";

        // The row after the last option is free. If the player has selected it, no option is lost.
        var isReplaced = m_iBaseSelectOption < m_vBase!.a_dicItemOptions.Count;
        if (isReplaced)
        {
            var vLostRow = m_vBaseRows[m_iBaseSelectOption];
            var strLost = Localization.Format(
                "text_key_smith_option_replaced",
                vLostRow.m_vName.Text,
                vLostRow.m_vValue.Text
            );
            strOptions += $"\n{strLost}";
        }

        var strQuestion = Localization.Format("text_key_ui_format_option_change", m_iCost);
        SmithyTexts.Ask(
            TextFormatter.QuestionAbout(strOptions, strQuestion),
            CreateEventDelegate(this, nameof(StartAPI))
        );
    }

    // The following checks tell the player why an item cannot be used.
    private static bool CheckItemsMatch(KQ_GearItem vBase, KQ_GearItem vMaterial) =>
        GetCompareItemPart(vBase, vMaterial) && GetCompareGradeState(vBase, vMaterial);

    private static bool GetCompareItemPart(KQ_GearItem vBase, KQ_GearItem vMaterial) =>
        Smithing.IsSameKind(vBase, vMaterial) || SmithyTexts.Refuse(Localization.Get("text_key_ui_option_no_select"));

    private static bool GetCompareGradeState(KQ_GearItem vBase, KQ_GearItem vMaterial)
    {
        if (vMaterial.a_eGrade >= vBase.a_eGrade)
            return true;

        var strColourTag = KQ_UIBase.GetGradeColorCode(vBase.a_eGrade);
        var strGrade = Localization.Get(KQ_ItemCtrl.GetGradeName(vBase.a_eGrade));
        return SmithyTexts.Refuse(Localization.Format("text_key_ui_can_same_grade_item", strColourTag, strGrade));
    }

    private static bool GetEquipItemState(KQ_GearItem vMaterial)
    {
        if (vMaterial.a_bLock)
            return SmithyTexts.Refuse(Localization.Get("text_key_ui_option_change_protect_item_state"));

        if (vMaterial.a_bEquip != KQ_EquipType.none)
            return SmithyTexts.Refuse(Localization.Get("text_key_ui_option_change_equip_item_state"));

        return true;
    }

    private static bool GetOptionCountState(KQ_GearItem vMaterial) =>
        vMaterial.a_dicItemOptions.Count > 0 || SmithyTexts.Refuse(Localization.Get("text_key_ui_option_count_state"));

    /// <summary>Shows the selected items and options, the price and the preview.</summary>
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

    /// <summary>
    /// If the base item has an option for the same stat as the moved one, selects it. The player can't choose another
    /// one then.
    /// </summary>
    private void CheckAlreadyHaveOption()
    {
        var iSameStat = m_vBase?.a_dicItemOptions.IndexOf(MovedStat) ?? -1;
        m_bEnableOptionSelectCheck = iSameStat < 0;
        if (iSameStat >= 0)
            m_iBaseSelectOption = iSameStat;
    }

    private void ResetBaseItemOptionLabel() =>
        SetOptionLabel(m_vBase, m_vBaseRows, Localization.Get("text_key_ui_enable_option_add"));

    private void ResetMaterialItemOptionLabel() => SetOptionLabel(m_vMaterial, m_vMaterialRows, strFreeRow: "");

    /// <summary>Highlights the selected options. Options of the base that cannot be replaced are pale.</summary>
    private void ResetOutline()
    {
        for (var i = 0; i < m_vMaterialRows.Length; i++)
            m_vMaterialRows[i].m_vButton.Chosen = i == m_iMaterialSelectOption;

        // If the base already has an option on the same stat, only that one can be replaced. It is selected already.
        var isAnySelectable = m_bEnableOptionSelectCheck;
        for (var i = 0; i < m_vBaseRows.Length; i++)
        {
            var isSelected = i == m_iBaseSelectOption;
            var isSelectable = isAnySelectable || isSelected;
            m_vBaseRows[i].m_vButton.Chosen = isSelected;
            m_vBaseRows[i].Owner.Get<Widget>()!.Alpha = isSelectable ? 1 : UnusableAlpha;
        }
    }

    /// <summary>Lists the options of an item, which are random bonuses on stats.</summary>
    /// <param name="strFreeRow">Text of the row after the last option.</param>
    private void SetOptionLabel(KQ_GearItem? vITEM, OptionRow[] vRows, string strFreeRow)
    {
        var iOptionCount = vITEM?.a_dicItemOptions.Count ?? 0;
        for (var i = 0; i < vRows.Length; i++)
        {
            vRows[i].Owner.SetActive(vITEM != null && i <= iOptionCount);
            if (i < iOptionCount)
                ShowOption(vRows[i], vITEM!, i);
            else
                ShowFreeRow(vRows[i], strFreeRow);
        }
    }

    private static void ShowFreeRow(OptionRow vRow, string strText)
    {
        vRow.m_vName.Text = strText;
        vRow.m_vName.Colour = Theme.Colours["text3"];
        vRow.m_vValue.Text = "";
    }

    private void ShowOption(OptionRow vRow, KQ_GearItem vItem, int iOption)
    {
        var (eStat, vOption) = vItem.a_dicItemOptions.GetAt(iOption);
        var vColour = m_vBaseItem.m_vItemOptionClrs[KQ_FormulaData.GetOptionRATEtoINDEX(vOption.a_fOptionRating)];
        vRow.m_vName.Text = ChangeSheet.GetOptionName(eStat, vOption);
        vRow.m_vName.Colour = vColour;
        vRow.m_vValue.Text = SmithyTexts.FormatAmount(vOption.GetSTAT(eStat));
        vRow.m_vValue.Colour = vColour;
    }

    /// <summary>Tells what to do next, and shows hints in the empty slots.</summary>
    private void ResetExplainLabel()
    {
        for (var i = 0; i < m_vHints.Length; i++)
            m_vHints[i].SetActive(GetItemINFO((KQ_OptionChangeDataType)i) == null);

        if (m_vBase == null)
            ResetFormatKEY(m_vExplain, "text_key_ui_option_item_material1");
        else if (m_vMaterial == null)
            ResetFormatKEY(m_vExplain, "text_key_ui_option_item_material2");
        else
            ResetFormatKEY(m_vExplain, "text_key_ui_option_item_material3");
    }

    /// <summary>Shows the price and the chance, which depend on the grade of the base.</summary>
    private void ResetCost()
    {
        var vGrade = m_vBase == null ? null : Smithing.GetGradeRow(m_vBase);
        m_iCost = vGrade?.a_iRemodelCost ?? 0;
        m_vStartBtn.Show(m_iCost, m_vBase != null && m_vMaterial != null);
        m_vSuccessRate.Text =
            vGrade == null ? "" : Localization.Format("text_key_ui_format_success_rate", vGrade.a_fRemodelRate);
    }

    private void ResetAfterValue() =>
        ResetFormatKEY(m_vBubbleLabel, "text_key_ui_option_change_result_state", GetValueOnBase());

    /// <summary>Returns the value that the selected option would have on the base. 0 if there is none.</summary>
    private int GetValueOnBase()
    {
        if (m_vBase == null || MovedOption is not { } vOption)
            return 0;

        var vPreview = m_vBase.CopyWithoutStats();
        Smithing.SetOption(vPreview, iRow: 0, vOption);
        vPreview.UpdateSTATs();
        return vPreview.a_dicItemOptions[MovedStat].GetSTAT(MovedStat);
    }
}
