namespace Orvane.Game;

/// <summary>
/// The inventory screen. Here the player equips the hero and sells items. The panels of the smithy and the costume list
/// are also parts of this screen.
/// </summary>
public partial class KQ_InventoryUI : CostumeScreen, IInventoryScreen
{
    /// <summary>Id of the animation that the hero's figure plays.</summary>
    private const int MenuPose = 110;

    /// <summary>Id of the group of messages that explain the inventory.</summary>
    private const int HelpMessages = 6;

    /// <summary>Places of the hero's figure. The index is the id of the hero's class minus 1.</summary>
    public SceneObject?[]? m_vCharSLOTs;

    /// <summary>Panels of the screen. The index is a <see cref="KQ_InventoryTabType"/>.</summary>
    public SceneObject?[]? m_vInventoryTabList;

    /// <summary>Buttons of the tabs above the list. The index is a <see cref="KQ_ItemTabType"/>.</summary>
    public SceneObject?[]? m_vItemTabList;

    /// <summary>Marks for tabs with new items. The index is a <see cref="KQ_ItemTabType"/>.</summary>
    public SceneObject?[]? m_vItemTabNewList;

    /// <summary>Panels that open over the screen. The index is a <see cref="KQ_PopupDetailType"/>.</summary>
    public SceneObject?[]? m_vPopupDetail;

    /// <summary>Other objects of the screen. The index is a <see cref="KQ_InventoryObjectType"/>.</summary>
    public SceneObject?[]? m_vFixedObject;

    private KQ_CharacterCtrl? m_vMainChar;

    /// <summary>The current mode.</summary>
    private KQ_InventoryType m_eInvenType;
    private KQ_ItemTabType m_eTabType;

    /// <summary>The item that the player equips, sells or improves.</summary>
    private KQ_GearItem? m_vTargetItem;

    /// <summary>True as soon as the screen has begun to show items.</summary>
    private bool m_isInitialized;

    /// <summary>
    /// A mode of the inventory. Except for equipping and selling, each mode is a kind of work of the smithy.
    /// </summary>
    public enum KQ_InventoryType
    {
        equip,
        grow,
        mix,
        advancement,
        transcend,
        reinforce,
        sell_all,
        option_change,
        costume,
        count,
    }

    /// <summary>
    /// A panel of the screen. The panel of a mode has the number of the mode plus 1, because "characterinfo" comes in
    /// between.
    /// </summary>
    public enum KQ_InventoryTabType
    {
        equip,
        characterinfo,
        grow,
        mix,
        advancement,
        transcend,
        reinforce,
        sell_all,
        option_change,
        costume,
        count,
    }

    public enum KQ_PopupDetailType
    {
        /// <summary>The hero's stats.</summary>
        character,

        /// <summary>The selected item.</summary>
        item,

        /// <summary>The equipped item on the same part.</summary>
        compare,

        /// <summary>The list of halcons.</summary>
        element,
        result,
        transcend,
        count,
    }

    public enum KQ_InventoryObjectType
    {
        ui_user_chemi,
        chemi_title,
        img_elemental_stone,
        advencement_FX,
        advancement_white_effect,
        ui_mat_item_set,
        mix_FX,
        mix_white_effect,
        ui_mat_transcend_item_set,
        transcend_FX,
        transcend_white_effect,
        popup_skillinfo,
        ui_chemistry,
        btn_item_size,
        popup_equip,
        ui_inventory_option_change_result,
        popup_auto_equip,
    }

    /// <summary>The current screen, if it is the inventory.</summary>
    public static KQ_InventoryUI? Current => a_vCurrentUI.OrNull() as KQ_InventoryUI;

    /// <summary>Callbacks that run once, when the list has been filled for the first time.</summary>
    public List<Callback> m_vInventoryMsgDelegate { get; } = [];

    public override KQ_UITYPE a_eUITYPE => KQ_UITYPE.InvenUI;

    public KQ_CharacterDB? a_vCharacterDB => Account.GetCharacterDB();

    public KQ_InventoryType a_eInvenType => m_eInvenType;

    public KQ_GearItem? a_vTargetItem => m_vTargetItem;

    public bool IsEquipMode => m_eInvenType == KQ_InventoryType.equip;

    /// <summary>
    /// True if the screen can show changed items now. While the list is being filled or a request is running, it waits.
    /// </summary>
    private bool CanUpdateItems => m_isInitialized && Account.IsSyncAPI() && !m_vFillWaitUI.Exists();

    private string TitleKey =>
        m_eInvenType switch
        {
            KQ_InventoryType.grow => "text_key_ui_inven_smith_menu_levelup",
            KQ_InventoryType.mix => m_vTargetItem == null ? "" : KQ_DetailinfoCtrl.GetCombineTextKey(m_vTargetItem),
            KQ_InventoryType.advancement => "text_key_ui_inven_smith_menu_advance",
            KQ_InventoryType.transcend => "text_key_ui_inven_smith_menu_transcend",
            KQ_InventoryType.reinforce => "text_key_ui_inven_smith_menu_reinforce",
            KQ_InventoryType.sell_all => "text_key_ui_inven_Selectsell",
            KQ_InventoryType.option_change => "text_key_ui_option_change",
            _ => "text_key_ui_inven_text",
        };

    /// <summary>Returns the tab that lists the item, or null if none does.</summary>
    public static KQ_ItemTabType? TabOf(KQ_ItemBase? vItem) =>
        vItem?.a_vItemData?.a_eKind switch
        {
            KQ_ItemKind.weapon => KQ_ItemTabType.weapon,
            KQ_ItemKind.shoulder or KQ_ItemKind.gauntlet => KQ_ItemTabType.sub_weapon,
            KQ_ItemKind.armor or KQ_ItemKind.helmet or KQ_ItemKind.cape or KQ_ItemKind.shoes => KQ_ItemTabType.armor,
            KQ_ItemKind.amulet or KQ_ItemKind.earring or KQ_ItemKind.ring => KQ_ItemTabType.accessory,
            _ => null,
        };

    public virtual SceneObject? GetInventoryTabList(KQ_InventoryTabType eType) =>
        m_vInventoryTabList.At((int)eType).OrNull();

    public virtual SceneObject? GetItemTabList(KQ_ItemTabType eType) => m_vItemTabList.At((int)eType).OrNull();

    public virtual SceneObject? GetItemTabNewList(KQ_ItemTabType eType) => m_vItemTabNewList.At((int)eType).OrNull();

    public virtual SceneObject? GetPopupDetail(KQ_PopupDetailType eType) => m_vPopupDetail.At((int)eType).OrNull();

    public SceneObject? GetInventoryObject(KQ_InventoryObjectType eType) => m_vFixedObject.At((int)eType).OrNull();

    public virtual Colour GetRarityColorSet(KQ_ItemGradeType eGrade) =>
        eGrade < KQ_ItemGradeType.count ? KQ_ResMGR.GetRatingColor(eGrade) : Colour.White;

    public virtual Colour GetElementColorSet(KQ_ElementType eElement) =>
        eElement < KQ_ElementType.Count ? KQ_ResMGR.GetElementColor(eElement) : Colour.White;

    public override void AddShownValues(ref StateHash hash)
    {
        base.AddShownValues(ref hash);
        hash.Add(CanUpdateItems);
        hash.Add(a_vCharacterDB?.a_vITEMs.Count ?? 0);
        hash.AddGear(a_vCharacterDB);
    }

    /// <summary>Updates the list and the equipment when the hero has got new items or equips other ones.</summary>
    public override void Redraw()
    {
        base.Redraw();
        if (!CanUpdateItems)
            return;

        bool hasNewItems = a_vCharacterDB?.a_vITEMs.Count > m_iCountedItems;
        if (hasNewItems)
        {
            // While a popup such as the mailbox is open, the existing slots stay: the popup may be about one of them.
            if (a_bShowsPopup)
                UpdateListedItems();
            else
                Start(InitScrollView(onFinish: null));
        }
        UpdateIfGearChanged();
    }

    /// <summary>Shows the hero's figure and stats.</summary>
    public void InitChar()
    {
        if (!m_vMainChar.Exists())
            m_vMainChar = CreateMenuFigure(a_vCharacterDB);

        int iClassIndex = (a_vCharacterDB?.a_iID ?? 0) - 1;
        FigureRotator.PlaceFigure(m_vMainChar, m_vCharSLOTs.At(iClassIndex));
        InitCharInfo();
    }

    /// <summary>Removes the hero's figure, because the panel of a mode needs its place.</summary>
    public void RemoveChar()
    {
        m_vMainChar.OrNull()?.Owner.Destroy();
        m_vMainChar = null;
    }

    public void InitInventoryType(Callback? onFinish) => InitInventoryType(KQ_InventoryType.equip, onFinish);

    /// <summary>Opens a mode: shows its panel, and fills the list with the items that belong to it.</summary>
    /// <param name="onFinish">Runs when the list has been filled.</param>
    public void InitInventoryType(KQ_InventoryType eType, Callback? onFinish)
    {
        m_eInvenType = eType;
        UpdateTopBar();

        // The hero and the item tabs are shown only for equipping and selling. The smithy needs their place.
        bool isHeroShown = eType is KQ_InventoryType.equip or KQ_InventoryType.sell_all;
        ShowPanelsOfMode(eType, isHeroShown);
        ResetSmithyPanel(eType);
        for (var eTab = KQ_ItemTabType.weapon; eTab < KQ_ItemTabType.count; eTab++)
            GetItemTabList(eTab)?.SetActive(isHeroShown);
        ResetEquipTAB();

        // The hero's bonuses for gear of the same element, and the stats.
        ResetChemistrySet();
        InitCharInfo();
        Start(InitScrollView(onFinish));
    }

    /// <summary>Shows the title of the mode, and the resources that the player needs there.</summary>
    private void UpdateTopBar()
    {
        if (a_vTopMenu.OrNull() is not { } vTopBar)
            return;

        vTopBar.a_eMenuType = KQ_MenuStyle.Inventory;
        vTopBar.ResetMenuStyle();
        vTopBar.ResetTitleText(TitleKey);

        // For costumes, costume stones take the place of adventure points.
        if (m_eTabType == KQ_ItemTabType.costume)
            vTopBar.ShowCostumeStone();
    }

    /// <summary>
    /// Shows the list of items, the hero if there is room, and the panel of the mode. The costume panel is left out,
    /// because it depends on the selected tab.
    /// </summary>
    private void ShowPanelsOfMode(KQ_InventoryType eType, bool isHeroShown)
    {
        for (var ePanel = KQ_InventoryTabType.equip; ePanel < KQ_InventoryTabType.costume; ePanel++)
        {
            bool isShown = ePanel switch
            {
                // This panel has the list of items, which all modes need.
                KQ_InventoryTabType.equip => true,
                KQ_InventoryTabType.characterinfo => isHeroShown,
                _ => ePanel == GetPanelType(eType),
            };
            GetInventoryTabList(ePanel)?.SetActive(isShown);
        }
    }

    /// <summary>Called by the buttons of the tabs. Shows the items or costumes of the tab.</summary>
    public void OnEquipTabSelect(SceneObject? vButton)
    {
        int iTab = Array.IndexOf(m_vItemTabList ?? [], vButton);
        if (iTab < 0 || (KQ_ItemTabType)iTab == m_eTabType)
            return;

        OnCloseCharacterDetailInfo();
        GetItemTabNewList(m_eTabType)?.SetActive(false);
        m_eTabType = (KQ_ItemTabType)iTab;
        ResetEquipTAB();
        OnTabChanged();
    }

    /// <summary>Called when the player has selected another tab. Updates what the current mode shows.</summary>
    private void OnTabChanged()
    {
        if (m_eTabType == KQ_ItemTabType.costume)
        {
            // Costumes are only for equipping, so this returns to the equip mode, which also fills the list.
            SetActiveAllDetailPopup(false);
            OnReturnInventoryEquip();
            return;
        }

        switch (m_eInvenType)
        {
            case KQ_InventoryType.grow:
                // The player cannot change the tab here, because this mode hides the tabs.
                break;
            case KQ_InventoryType.option_change:
                // Only the list changes. The panel keeps the items that the player has chosen from another tab.
                Start(InitScrollView(onFinish: null));
                break;
            default:
                InitInventoryType(m_eInvenType, onFinish: null);
                break;
        }
    }

    /// <summary>Marks the button of the selected tab.</summary>
    public void ResetEquipTAB()
    {
        for (var eTab = KQ_ItemTabType.weapon; eTab < KQ_ItemTabType.count; eTab++)
            GetItemTabList(eTab)?.Get<Button>().OrNull()?.Chosen = eTab == m_eTabType;
    }

    /// <summary>Marks the tabs that have new items.</summary>
    public void OnEquipTabNew()
    {
        foreach (var eTab in Enum.GetValues<KQ_ItemTabType>())
        {
            bool hasNewItems = a_vCharacterDB?.a_vITEMs.Exists(vItem => vItem.a_bNew && TabOf(vItem) == eTab) == true;
            GetItemTabNewList(eTab)?.SetActive(hasNewItems);
        }
    }

    public void InventoryMessageBox(string strMSG, Callback? onConfirm) => AskToConfirm(strMSG, onConfirm);

    /// <summary>Shows a message that closes by itself.</summary>
    public void DoMessageBox(string strMSG) => ShowBriefMessage(strMSG);

    public void OnLockMessage(bool bLocked) =>
        InitInventoryType(
            CreateEventDelegate(
                this,
                nameof(DoMessageBox),
                Localization.Get(bLocked ? "text_key_ui_lock_msg" : "text_key_ui_unlock_msg")
            )
        );

    public void OnInventoryMessage() => CheckMsgCtrl().OrNull()?.InitMessage(HelpMessages);

    protected override void OnCreate()
    {
        base.OnCreate();
        m_iSpawnAnimID = MenuPose;
    }

    /// <summary>Shows the hero, their equipment and the list of items when the screen opens.</summary>
    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        m_isInitialized = true;

        ShowHeroAndGear();
        InitTopBar();
        InitInventoryType(KQ_InventoryType.equip, onFinish: CreateEventDelegate(this, nameof(OnFinishStart)));
        ShowBuffs();
    }

    private void ShowHeroAndGear()
    {
        m_vShownGear = CurrentGear;
        a_vCharacterDB?.UpdateSTATs();
        BindEquipSlots();
        ShowIconSize();
        InitChar();
        ResetToggle();
        InitEquipSlot();
    }

    private void InitTopBar()
    {
        if (a_vTopMenu.OrNull() is not { } vTopBar)
            return;

        // The shortcut to this screen is highlighted, and does nothing.
        vTopBar.SwitchCurrSceneMark(KQ_CurrnetSceneMark.Inven);
        vTopBar.SwitchShortCutButton(KQ_CurrnetSceneMark.Inven);
        vTopBar.SetNewSkillMARK(a_bHasNewSKILL);
    }

    /// <summary>
    /// Shows the hero's buffs. Among them, there is always an icon for the ancient set that the player has selected. It
    /// is grey as long as the set gives no bonus.
    /// </summary>
    private void ShowBuffs()
    {
        CreateBuffRoot(a_vTopMenu.OrNull()?.a_vBuffUI);
        m_vBuffRoot.OrNull()?.AddNoBuffItem(KQ_NoBuff.AncientForce);
    }

    /// <summary>Returns the panel of a mode.</summary>
    private static KQ_InventoryTabType GetPanelType(KQ_InventoryType eType) => (KQ_InventoryTabType)(eType + 1);

    /// <summary>Returns the item that a slot shows, or null.</summary>
    private static KQ_GearItem? FindItemIn(SceneObject? vSlot) =>
        vSlot.OrNull()?.Get<KQ_ItemCtrl>().OrNull()?.a_vItem as KQ_GearItem;

    /// <summary>
    /// Called when the list has been filled for the first time. Marks the tabs with new items, and continues with a
    /// requested message or the tutorial.
    /// </summary>
    private void OnFinishStart()
    {
        OnEquipTabNew();
        MoveFocusToStart();
        if (a_vCharacterDB == null)
            return;

        m_vInventoryMsgDelegate.Run();
        KQ_TutorialMGR.a_inst.BeginTutorial();
    }

    /// <summary>Moves the keyboard focus to where the player begins.</summary>
    private void MoveFocusToStart()
    {
        if (Account.HasToMakeRoom)
        {
            Account.HasToMakeRoom = false;
            FocusOrder.MoveFocusTo(m_vBulkSellButton);
            return;
        }

        // After a return, the focus is already where it was before.
        bool hasReturned = KQ_ResMGR.a_inst.HasReturned;
        if (!hasReturned)
            SetInitialFocus();
    }
}
