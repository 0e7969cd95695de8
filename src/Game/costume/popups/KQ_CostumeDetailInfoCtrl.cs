namespace Orvane.Game;

/// <summary>
/// Popup with the details of a costume. From here, the player can equip, apply, improve, lock and sell it.
/// </summary>
public class KQ_CostumeDetailInfoCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string Template = KQ_Constant.m_strCostumeDetailInfoPopupUI;

    /// <summary>The costume, with its stats, its parts, and the two buttons that apply them.</summary>
    [Needed]
    public KQ_CostumeCtrl m_vView = null!;

    /// <summary>Button that draws the parts again.</summary>
    [Needed]
    public PriceButton m_vPartChangeCost = null!;

    /// <summary>Button that draws the stats again.</summary>
    [Needed]
    public PriceButton m_vStatChangeCost = null!;

    /// <summary>Caption of the button that locks or unlocks the costume.</summary>
    [Needed]
    public Label m_vLockButtonNames = null!;

    /// <summary>Caption of the button that equips or removes the costume.</summary>
    [Needed]
    public Label m_vEquipButtonNames = null!;

    /// <summary>[0] levels up the costume, [1] upgrades it to the next grade.</summary>
    [Needed]
    public Button[] m_vMenuButtons = [];

    /// <summary>
    /// Tells how many costumes can be applied to a gear set: [0] with their stats, [1] with their element.
    /// </summary>
    [Needed]
    public Label[] m_vNotices = [];

    // The figure of the hero that has the costume.
    private KQ_CharacterCtrl? m_vCharCTRL;
    private Callback? m_vCloseDelegate;

    /// <summary>The shown costume.</summary>
    public KQ_CostumeItem? a_vITEM { get; private set; }

    private KQ_CharacterDB? Hero => m_vCharCTRL.OrNull()?.a_vCharacterDB;

    private Button LevelUpButton => m_vMenuButtons[0];

    private Button NextGradeButton => m_vMenuButtons[1];

    /// <summary>Shows a costume of a hero. The player can apply its stats and its element to the hero's gear.</summary>
    /// <param name="vCharCTRL">Figure of the hero that has the costume.</param>
    /// <param name="vCloseDelegate">Runs when the player closes the popup.</param>
    public void ResetCTRL(KQ_CharacterCtrl? vCharCTRL, KQ_CostumeItem? vItem, Callback? vCloseDelegate)
    {
        if (!vCharCTRL.Exists() || vItem == null)
            return;

        m_vCharCTRL = vCharCTRL;
        a_vITEM = vItem;
        m_vCloseDelegate = vCloseDelegate;

        // These run when the player has applied the element or the stats of the costume.
        m_vView.a_vElementNotify = CreateEventDelegate(this, nameof(EquipPartResponse));
        m_vView.a_vStatNotify = CreateEventDelegate(this, nameof(EquipStatResponse));

        ShowHowManyCanBeApplied();
        Reset();
    }

    /// <summary>Tells how many costumes can give their stats, and how many their element.</summary>
    private void ShowHowManyCanBeApplied()
    {
        ResetFormatKEY(m_vNotices[0], "text_key_ui_costume_stat_notice", KQ_FormulaData.GetCostumeMaxCOUNT());
        ResetFormatKEY(m_vNotices[1], "text_key_ui_costume_part_notice", KQ_FormulaData.GetCostumeMaxCHEMI());
    }

    /// <summary>Shows the current data of the costume.</summary>
    public void Reset()
    {
        if (a_vITEM is not { } vItem)
            return;

        m_vView.ResetITEM(m_vCharCTRL, vItem, vShopBase: null);
        m_vView.m_vItemName.OrNull()?.Colour = ColourTags.MakeReadable(KQ_ResMGR.GetRatingColor(vItem.a_eGrade));
        m_vPartChangeCost.Show(vItem.GetRedrawPrice(KQ_CostumeModifyType.Part));
        m_vStatChangeCost.Show(vItem.GetRedrawPrice(KQ_CostumeModifyType.Stat));
        ResetFormatKEY(m_vLockButtonNames, vItem.a_bLock ? "text_key_ui_unlock" : "text_key_ui_lock");

        var isEquipped = vItem.IsEquip(Hero) == KQ_EquipType.currentslot;
        ResetFormatKEY(m_vEquipButtonNames, isEquipped ? "text_key_ui_inven_unequip" : "text_key_ui_inven_equip");
        ShowUpgradeButtons(vItem);
    }

    /// <summary>Shows whether the player can raise the level and the grade of the costume, or why they can't.</summary>
    private void ShowUpgradeButtons(KQ_CostumeItem vItem)
    {
        var isBelowMaxLevel = vItem.a_iUpgrade < KQ_CostumeItem.MaxLevel;
        ShowUsable(LevelUpButton, isBelowMaxLevel, strReasonKEY: "text_key_ui_costume_top_level");

        var isHighestGrade = vItem.a_eGrade >= KQ_ItemGradeType.imperishability;
        var strReasonKEY = isHighestGrade ? "text_key_ui_costume_top_grade" : "text_key_ui_costume_needs_level";
        ShowUsable(NextGradeButton, vItem.CanAdvance, strReasonKEY);
    }

    // Buttons of the popup call the following methods.
    public void OnLevelUp() => CurrentScreen?.OpenCostumeReinforceUI(a_vITEM, Owner);

    public void OnUpgrade() => CurrentScreen?.OpenCostumeAdvencementUI(a_vITEM, Owner);

    public void OnChangePart() => CurrentScreen?.CostumeModifyResponse(a_vITEM, KQ_CostumeModifyType.Part);

    public void OnChangeStat() => CurrentScreen?.CostumeModifyResponse(a_vITEM, KQ_CostumeModifyType.Stat);

    public void OnEquipPartApply() => m_vView.OnPartElementChangeSelect();

    public void OnEquipStatApply() => m_vView.OnStatSelect();

    public void EquipPartResponse() => CurrentScreen?.CostumeChemiPartSelect();

    public void EquipStatResponse() => CurrentScreen?.CostumeStatSelect();

    public void OnExit() => ExecDelegate(m_vCloseDelegate);

    /// <summary>Equips the costume, or removes it if it is equipped.</summary>
    public void OnEquip()
    {
        if (a_vITEM is not { a_vCostumeItemData: { } vRow } vItem || Hero is not { } vHero)
            return;

        // False only if the hero wears the costume already. Then it is taken off.
        var isEquip = vHero.canEquipCostume(vItem);

        // The costume that the hero wears on this part now is removed in both cases.
        var vBefore = vHero.GetCostumeItem(vRow.a_eCostumePartID);
        var vCall = Account.DoAPI_COSTUME_EQUIP(
            vHero.a_eGearSetID,
            lEquipSerialNo: isEquip ? vItem.a_lGUID : 0,
            lReleaseSerialNo: vBefore?.a_lGUID ?? 0,
            (CurrentScreen as CostumeScreen)?.HeroSlot ?? Account.a_btSlotIndex,
            CreateEventDelegate(this, nameof(EquipResponse), isEquip)
        );
        CostumeScreen.SendCostumeCall(vCall);
    }

    /// <summary>
    /// Called when the service has replied, also after a failure. Plays a sound if the costume has changed.
    /// </summary>
    /// <param name="isEquip">True if the costume was to be equipped, false if it was to be removed.</param>
    public void EquipResponse(bool isEquip)
    {
        var hasSucceeded = Hero?.IsCostumeEquipped(a_vITEM) == isEquip;
        if (hasSucceeded)
            Sounds.Play("ui_equip");

        CurrentScreen?.CostumeEquip();
    }

    /// <summary>Locks the costume, or unlocks it if it is locked.</summary>
    public void OnLock()
    {
        var btLocked = (byte)(a_vITEM?.a_bLock == true ? 0 : 1);
        var onFinish = CreateEventDelegate(this, nameof(LockReponse));
        CostumeScreen.SendCostumeCall(Account.DoAPI_COSTUME_LOCK(a_vITEM?.a_lGUID ?? 0, btLocked, onFinish));
    }

    public void LockReponse() => CurrentScreen?.CostumeProtected();

    /// <summary>Asks whether to sell the costume, or tells why that is not possible.</summary>
    public void OnSell()
    {
        if (a_vITEM is not { } vItem)
            return;

        if (vItem.a_bLock)
            CostumeScreen.ShowCostumeMessage("text_key_sell_error_lock");
        else if (vItem.IsEquip(Hero) != KQ_EquipType.none)
            CostumeScreen.ShowCostumeMessage("text_key_sell_error_equip");
        else
            CostumeScreen.AskPlayer(GetSaleQuestion(vItem), CreateEventDelegate(this, nameof(DoSELL)));
    }

    public void DoSELL() =>
        CostumeScreen.SendCostumeCall(
            Account.DoAPI_COSTUME_SELL([a_vITEM!.a_lGUID], CreateEventDelegate(this, nameof(SellResponse)))
        );

    /// <summary>Called when the costume was sold. Closes the popup.</summary>
    public void SellResponse(List<long>? vSellCostumeIDs)
    {
        CurrentScreen?.SellCostumeResponse(vSellCostumeIDs);
        OnExit();
    }

    /// <summary>
    /// Returns the question whether to sell a costume. It names the gear sets that would lose its stats or element.
    /// </summary>
    private static string GetSaleQuestion(KQ_CostumeItem vItem)
    {
        var strQuestion = TextFormatter.QuestionAbout(
            Localization.Get(vItem.a_vCostumeItemData?.a_strNameKey),
            Localization.Format("text_key_ui_costume_sale_price_ask", vItem.a_Price)
        );

        var vSetNumbers = new List<int>();
        for (var iSet = 0; iSet < vItem.m_bSelected.Length; iSet++)
        {
            if (vItem.m_bSelected[iSet] || vItem.m_bEquipElement[iSet])
                vSetNumbers.Add(iSet + 1);
        }

        if (vSetNumbers.Count == 0)
            return strQuestion;

        var strWarning = Localization.Format("text_key_ui_costume_sale_in_use", string.Join(", ", vSetNumbers));
        return $"{strQuestion}\n{strWarning}";
    }

    /// <param name="strReasonKEY">Text key of the tooltip that tells why the player cannot use the button.</param>
    private static void ShowUsable(Button vButton, bool bUsable, string strReasonKEY)
    {
        vButton.Usable = bUsable;
        vButton.Owner.Get<Tooltip>()?.Text = bUsable ? "" : strReasonKEY;
    }
}
