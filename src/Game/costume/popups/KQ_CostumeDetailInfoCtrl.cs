namespace Orvane.Game;

/// <summary>One owned costume and all that can be done with it. It only ever shows what the records hold.</summary>
public class KQ_CostumeDetailInfoCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string Template = KQ_Constant.m_strCostumeDetailInfoPopupUI;

    /// <summary>The header, the parts and the stats, with their two toggles.</summary>
    [Needed]
    public KQ_CostumeCtrl m_vView = null!;

    [Needed]
    public PriceButton m_vPartChangeCost = null!,
        m_vStatChangeCost = null!;

    [Needed]
    public Label m_vLockButtonNames = null!,
        m_vEquipButtonNames = null!;

    /// <summary>Levelling and advancing.</summary>
    [Needed]
    public Button[] m_vMenuButtons = [];

    /// <summary>The limits of stats and of the element.</summary>
    [Needed]
    public Label[] m_vNotices = [];

    private KQ_CharacterCtrl? m_vCharCTRL;
    private Callback? m_vCloseDelegate;

    public KQ_CostumeItem? a_vITEM { get; private set; }

    private KQ_CharacterDB? WearerDB => m_vCharCTRL.OrNull()?.a_vCharacterDB;

    public void ResetCTRL(KQ_CharacterCtrl? vCharCTRL, KQ_CostumeItem? vItem, Callback? vCloseDelegate)
    {
        if (!vCharCTRL.Exists() || vItem == null)
            return;

        (m_vCharCTRL, a_vITEM, m_vCloseDelegate) = (vCharCTRL, vItem, vCloseDelegate);
        m_vView.a_vElementNotify = CreateEventDelegate(this, nameof(EquipPartResponse));
        m_vView.a_vStatNotify = CreateEventDelegate(this, nameof(EquipStatResponse));
        ResetFormatKEY(m_vNotices[0], "text_key_ui_costume_stat_notice", KQ_FormulaData.GetCostumeMaxCOUNT());
        ResetFormatKEY(m_vNotices[1], "text_key_ui_costume_part_notice", KQ_FormulaData.GetCostumeMaxCHEMI());
        Reset();
    }

    public void Reset()
    {
        if (a_vITEM is not { } vItem)
            return;

        m_vView.ResetITEM(m_vCharCTRL, vItem, null);
        m_vView.m_vItemName.OrNull()?.Colour = ColourTags.MakeReadable(KQ_ResMGR.GetRatingColor(vItem.a_eGrade));
        m_vPartChangeCost.Show(vItem.ChangeCost(KQ_CostumeModifyType.Part));
        m_vStatChangeCost.Show(vItem.ChangeCost(KQ_CostumeModifyType.Stat));
        ResetFormatKEY(m_vLockButtonNames, vItem.a_bLock ? "text_key_ui_unlock" : "text_key_ui_lock");
        bool bWorn = vItem.IsEquip(WearerDB) == KQ_EquipType.currentslot;
        ResetFormatKEY(m_vEquipButtonNames, bWorn ? "text_key_ui_inven_unequip" : "text_key_ui_inven_equip");
        Offer(m_vMenuButtons[0], vItem.a_iUpgrade < KQ_CostumeItem.MaxLevel, "text_key_ui_costume_top_level");
        Offer(
            m_vMenuButtons[1],
            vItem.CanAdvance,
            vItem.a_eGrade < KQ_ItemGradeType.imperishability
                ? "text_key_ui_costume_needs_level"
                : "text_key_ui_costume_top_grade"
        );
    }

    public void OnLevelUp() => CurrentScreen?.OpenCostumeReinforceUI(a_vITEM, Owner);

    public void OnUpgrade() => CurrentScreen?.OpenCostumeAdvencementUI(a_vITEM, Owner);

    public void OnChangePart() => CurrentScreen?.CostumeModifyResponse(a_vITEM, KQ_CostumeModifyType.Part);

    public void OnChangeStat() => CurrentScreen?.CostumeModifyResponse(a_vITEM, KQ_CostumeModifyType.Stat);

    public void OnEquipPartApply() => m_vView.OnPartElementChangeSelect();

    public void OnEquipStatApply() => m_vView.OnStatSelect();

    public void EquipPartResponse() => CurrentScreen?.CostumeChemiPartSelect();

    public void EquipStatResponse() => CurrentScreen?.CostumeStatSelect();

    public void OnExit() => ExecDelegate(m_vCloseDelegate);

    public void OnEquip()
    {
        if (a_vITEM is not { a_vCostumeItemData: { } vRow } vItem || WearerDB is not { } vDB)
            return;

        bool bWear = vDB.canEquipCostume(vItem);
        CostumeScreen.Send(
            Account.DoAPI_COSTUME_EQUIP(
                vDB.a_eGearSetID,
                bWear ? vItem.a_lGUID : 0,
                vDB.GetCostumeItem(vRow.a_eCostumePartID)?.a_lGUID ?? 0,
                (CurrentScreen as CostumeScreen)?.WearerSlot ?? Account.a_btSlotIndex,
                CreateEventDelegate(this, nameof(EquipResponse), bWear)
            )
        );
    }

    /// <summary>Runs after a failure too, so the request says nothing about what is worn.</summary>
    public void EquipResponse(bool isEquip)
    {
        if (WearerDB?.IsCostumeEquipped(a_vITEM) == isEquip)
            Sounds.Play("ui_equip");

        CurrentScreen?.CostumeEquip();
    }

    public void OnLock() =>
        CostumeScreen.Send(
            Account.DoAPI_COSTUME_LOCK(
                a_vITEM?.a_lGUID ?? 0,
                (byte)(a_vITEM?.a_bLock == true ? 0 : 1),
                CreateEventDelegate(this, nameof(LockReponse))
            )
        );

    public void LockReponse() => CurrentScreen?.CostumeProtected();

    public void OnSell()
    {
        if (a_vITEM is not { } vItem)
            return;

        if (vItem.a_bLock)
            CostumeScreen.Notify("text_key_sell_error_lock");
        else if (vItem.IsEquip(WearerDB) != KQ_EquipType.none)
            CostumeScreen.Notify("text_key_sell_error_equip");
        else
            CostumeScreen.Confirm(SaleQuestion(vItem), CreateEventDelegate(this, nameof(DoSELL)));
    }

    public void DoSELL() =>
        CostumeScreen.Send(
            Account.DoAPI_COSTUME_SELL([a_vITEM!.a_lGUID], CreateEventDelegate(this, nameof(SellResponse)))
        );

    public void SellResponse(List<long>? vSellCostumeIDs)
    {
        CurrentScreen?.SellCostumeResponse(vSellCostumeIDs);
        OnExit();
    }

    /// <summary>Names the costume, and the gear sets that would lose its stats or element.</summary>
    private static string SaleQuestion(KQ_CostumeItem vItem)
    {
        var strQuestion = TextFormatter.QuestionAbout(
            Localization.Get(vItem.a_vCostumeItemData?.a_strNameKey),
            Localization.Format("text_key_ui_costume_sale_price_ask", vItem.a_Price)
        );
        var vSetNumbers = Enumerable
            .Range(0, vItem.m_bSelected.Length)
            .Where(i => vItem.m_bSelected[i] || vItem.m_bEquipElement[i])
            .Select(i => i + 1)
            .ToList();
        if (vSetNumbers.Count == 0)
            return strQuestion;

        var strWarning = Localization.Format("text_key_ui_costume_sale_in_use", string.Join(", ", vSetNumbers));
        return $"{strQuestion}\n{strWarning}";
    }

    private static void Offer(Button vButton, bool bUsable, string strWhyNot)
    {
        vButton.Usable = bUsable;
        vButton.Owner.Get<Tooltip>()?.Text = bUsable ? "" : strWhyNot;
    }
}
