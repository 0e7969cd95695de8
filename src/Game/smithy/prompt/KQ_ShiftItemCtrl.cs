namespace Orvane.Game;

/// <summary>Offers, part by part, the new items that beat the worn ones.</summary>
public class KQ_ShiftItemCtrl : KQ_SimpleComp
{
    public KQ_ItemCtrl? m_vEquipItem;
    public KQ_ItemCtrl? m_vGainItem;
    public LocalizedLabel? m_vMainStatTitle;

    /// <summary>The marker of a higher main stat, and the label of the best option's grade.</summary>
    public SceneObject?[]? m_vOption;

    public Label? m_vGain;
    public Label? m_vNothingWorn;

    /// <summary>Says why an item is better whose main stat is not.</summary>
    public Label? m_vBetterOptions;

    /// <summary>The main stat of the worn item and of the new one.</summary>
    [Needed]
    public Label[] m_vMainStats = [];

    /// <summary>The options of the two, which decide where the main stats are equal.</summary>
    [Needed]
    public OptionList[] m_vOptionLists = [];

    /// <summary>The first offer comes unasked. Whoever has answered it expects the others.</summary>
    public MisclickGuard? m_vUnasked;

    /// <summary>Plays for each part.</summary>
    public Tween? m_vArrival;

    private KQ_EquipPart m_eCurrentPart;
    private KQ_StatType m_eMainStatType = KQ_StatType.None;
    private Callback? m_vFinish;

    /// <summary>The manager's own array: what is settled here is not offered again.</summary>
    [NotContent]
    public KQ_GearItem?[] a_vShiftCache { get; set; } = [];

    private KQ_GearItem? Candidate => a_vShiftCache.ElementAtOrDefault((int)m_eCurrentPart);

    private KQ_GearItem? Worn => Account.GetCharacterDB()?.GetGearItem(m_eCurrentPart);

    public void ResetShiftCtrl(KQ_EquipPart ePart, Callback? vFinish)
    {
        (m_eCurrentPart, m_vFinish) = (ePart, vFinish);
        ShowNextCandidate();
    }

    public virtual void DoNextStep(bool bEquip)
    {
        if (Candidate is { } vItem)
        {
            if (bEquip)
                KQ_ShiftItemMGR.a_inst.a_vChangeDATA.Add(vItem.Copy());

            KQ_ShiftItemMGR.a_inst.Settle(vItem);
        }

        m_vUnasked.OrNull()?.Enabled = false;
        ShowNextCandidate();
    }

    public void OnShiftITEM()
    {
        if (
            Candidate is not { a_vItemData: { } vRow } vItem
            || Account.GetCharacterDB() is not { } vCharacter
            || CurrentScreen is not { } vScreen
        )
        {
            return;
        }

        if (!vCharacter.CheckClassCode(vRow.a_iClassCode))
        {
            vScreen.ShowMessage(Localization.Get("text_key_ui_item_notequip"));
            return;
        }

        var onWorn = CreateEventDelegate(this, nameof(OnEquipped));
        vScreen.StartWithInputLocked(Account.DoAPI_SHIFTITEM_EQUIP(vItem.a_lGUID, Worn?.a_lGUID ?? 0, onWorn));
    }

    /// <summary>Shows the town what has been put on.</summary>
    public void OnCheckChangeITEM()
    {
        var vItems = KQ_ShiftItemMGR.a_inst.a_vChangeDATA;
        if (vItems.Count == 0 || CurrentScreen is not KQ_SquareUI vTown || !vTown.a_vMainChar.Exists())
            return;

        vTown.a_vMainChar.ResetGEARs();
        CheckSession(GROUP_TYPE.GAME_ROOM)
            ?.SendCS_BROADCASTING(
                EveryoneInRoom,
                new CC_EQUIPITEMINFO
                {
                    m_lUnitID = Account.a_lSerialNO,
                    m_iItemID = vItems.ConvertAll(vItem => vItem.a_vItemData!.a_iID),
                    m_iTranscendence = vItems.ConvertAll(vItem => vItem.a_iTranscendence),
                    m_iReinforce = vItems.ConvertAll(vItem => vItem.a_iReinforce),
                    m_iUpgrade = vItems.ConvertAll(vItem => vItem.a_iUpgrade),
                    m_btGrade = vItems.ConvertAll(vItem => (byte)vItem.a_eGrade),
                    m_lGUID = vItems.ConvertAll(vItem => vItem.a_lGUID),
                    m_iOption = vItems.ConvertAll(vItem =>
                        vItem.a_dicItemOptions.Values.Select(vOne => vOne.a_vItemOptionData!.a_iID).ToList()
                    ),
                    m_fOptionRate = vItems.ConvertAll(vItem =>
                        vItem.a_dicItemOptions.Values.Select(vOne => vOne.a_fOptionRating).ToList()
                    ),
                }
            );
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        KQ_ShiftItemMGR.a_inst.a_vChangeDATA.Clear();
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        OnCheckChangeITEM();
    }

    private static KQ_StatType MainStatOf(KQ_GearItem vItem) =>
        vItem.a_vItemData?.a_vUseSTATs is [var eStat, ..] ? eStat : KQ_StatType.None;

    private void ShowItem(int iSide, KQ_ItemCtrl? vSlot, KQ_GearItem? vItem)
    {
        vItem?.UpdateSTATs();
        vSlot.OrNull()?.ResetToEmpty();
        vSlot.OrNull()?.ResetITEM(vItem, KQ_InventoryIconType.big, true);
        ResetWealth(m_vMainStats[iSide], vItem?.a_iPureMainSTAT ?? 0);
        m_vOptionLists[iSide].Show(vItem);
    }

    private void OnEquipped()
    {
        Sounds.Play("ui_equip");
        DoNextStep(true);
    }

    private void ShowNextCandidate()
    {
        while (Candidate == null && m_eCurrentPart < KQ_EquipPart.count)
            m_eCurrentPart++;

        if (Candidate is not { } vItem)
        {
            ExecDelegate(m_vFinish);
            m_vFinish = null;
            CurrentScreen?.CloseUI(Owner);
            return;
        }

        ResetMainStatValue(vItem);
        ResetEquipITEM();
        ResetShiftITEM();
        m_vArrival.OrNull()?.Restart();
    }

    private void ResetMainStatValue(KQ_GearItem vItem)
    {
        m_eMainStatType = MainStatOf(Worn ?? vItem);
        ResetLocalizeKEY(m_vMainStatTitle, KQ_FormulaData.GetStatTypename(m_eMainStatType));
        float fBest = vItem.a_dicItemOptions.Values.Select(vOption => vOption.a_fOptionRating).DefaultIfEmpty().Max();
        ResetFormatKEY(
            m_vOption.At(1).OrNull()?.Get<Label>(),
            "text_key_ui_format_var_option",
            KQ_FormulaData.GetOptionRATEtoSTR(fBest)
        );
        m_vOption.At(1).OrNull()?.SetActive(vItem.a_dicItemOptions.Count > 0);
        int iGain = vItem.a_iPureMainSTAT - (Worn?.a_iPureMainSTAT ?? 0);
        m_vOption.At(0).OrNull()?.SetActive(iGain >= 1);
        m_vBetterOptions.OrNull()?.Owner.SetActive(iGain < 1);
        ResetFormatKEY(m_vGain, "text_key_ui_format_up_value", iGain);
    }

    private void ResetEquipITEM()
    {
        ShowItem(0, m_vEquipItem, Worn);
        m_vNothingWorn.OrNull()?.Owner.SetActive(Worn == null);
    }

    private void ResetShiftITEM() => ShowItem(1, m_vGainItem, Candidate);
}
