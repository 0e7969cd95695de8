namespace Orvane.Game;

/// <summary>
/// The screen on which the hero is dressed and items are sold. It also hosts the smithy and the costume list.
/// </summary>
public partial class KQ_InventoryUI : CostumeScreen, IInventoryScreen
{
    private const int MenuPose = 110;
    private const int HelpMessages = 6;

    /// <summary>Where the figure stands, by class.</summary>
    public SceneObject?[]? m_vCharSLOTs;

    /// <summary>The panels of the modes, by <see cref="KQ_InventoryTabType"/>.</summary>
    public SceneObject?[]? m_vInventoryTabList;

    /// <summary>By <see cref="KQ_ItemTabType"/>, like their marks.</summary>
    public SceneObject?[]? m_vItemTabList;

    public SceneObject?[]? m_vItemTabNewList;

    /// <summary>By <see cref="KQ_PopupDetailType"/>.</summary>
    public SceneObject?[]? m_vPopupDetail;

    /// <summary>By <see cref="KQ_InventoryObjectType"/>.</summary>
    public SceneObject?[]? m_vFixedObject;

    private KQ_CharacterCtrl? m_vMainChar;
    private KQ_InventoryType m_eInvenType;
    private KQ_ItemTabType m_eTabType;
    private KQ_GearItem? m_vTargetItem;
    private bool m_bShowsItems;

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
        character,
        item,
        compare,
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

    /// <summary>Run once, when the first list is there.</summary>
    public List<Callback> m_vInventoryMsgDelegate { get; } = [];

    public override KQ_UITYPE a_eUITYPE => KQ_UITYPE.InvenUI;

    public KQ_CharacterDB? a_vCharacterDB => Account.GetCharacterDB();

    public KQ_InventoryType a_eInvenType => m_eInvenType;

    public KQ_GearItem? a_vTargetItem => m_vTargetItem;

    public bool IsEquipMode => m_eInvenType == KQ_InventoryType.equip;

    /// <summary>What changes during a fill or a reload is shown after it.</summary>
    private bool CanFollow => m_bShowsItems && Account.IsSyncAPI() && !m_vFillWaitUI.Exists();

    protected override bool CanShowReload => base.CanShowReload && CanFollow;

    private string TitleKey =>
        m_eInvenType switch
        {
            KQ_InventoryType.grow => "text_key_ui_inven_smith_menu_levelup",
            KQ_InventoryType.mix => m_vTargetItem == null ? "" : KQ_DetailinfoCtrl.MixKeyOf(m_vTargetItem),
            KQ_InventoryType.advancement => "text_key_ui_inven_smith_menu_advance",
            KQ_InventoryType.transcend => "text_key_ui_inven_smith_menu_transcend",
            KQ_InventoryType.reinforce => "text_key_ui_inven_smith_menu_reinforce",
            KQ_InventoryType.sell_all => "text_key_ui_inven_Selectsell",
            KQ_InventoryType.option_change => "text_key_ui_option_change",
            _ => "text_key_ui_inven_text",
        };

    /// <summary>The tab that lists an item of this kind, if any does.</summary>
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
        hash.Add(CanFollow);
        hash.Add(a_vCharacterDB?.a_vITEMs.Count ?? 0);
        hash.AddGear(a_vCharacterDB);
    }

    public override void Redraw()
    {
        base.Redraw();
        if (!CanFollow || IsReloadPending)
            return;

        // Mail, opened over the screen, only adds some.
        if (a_vCharacterDB?.a_vITEMs.Count > m_iCountedItems && a_bShowsPopup)
            FollowBag();
        else if (a_vCharacterDB?.a_vITEMs.Count > m_iCountedItems)
            Start(InitScrollView(null));
        FollowGear();
    }

    public void InitChar()
    {
        m_vMainChar = m_vMainChar.OrNull()
            ?? CreateUnit(a_vCharacterDB, null, KQ_UnitType.Char, default, default, default, true, 0)
                as KQ_CharacterCtrl;
        FigureRotator.PlaceFigure(m_vMainChar, m_vCharSLOTs.At((a_vCharacterDB?.a_iID ?? 0) - 1));
        InitCharInfo();
    }

    /// <summary>Takes the figure away, for a mode whose panel stands in its place.</summary>
    public void RemoveChar()
    {
        m_vMainChar.OrNull()?.Owner.Destroy();
        m_vMainChar = null;
    }

    public void InitInventoryType(Callback? onFinish) => InitInventoryType(KQ_InventoryType.equip, onFinish);

    /// <param name="onFinish">Runs when the list has been filled.</param>
    public void InitInventoryType(KQ_InventoryType eType, Callback? onFinish)
    {
        m_eInvenType = eType;
        if (a_vTopMenu.OrNull() is { } vBar)
        {
            vBar.a_eMenuType = KQ_MenuStyle.Inventory;
            vBar.ResetMenuStyle();
            vBar.ResetTitleText(TitleKey);
            if (m_eTabType == KQ_ItemTabType.costume)
                vBar.ShowCostumeStone();
        }

        bool bDressing = eType is KQ_InventoryType.equip or KQ_InventoryType.sell_all;
        for (var eTab = KQ_InventoryTabType.equip; eTab < KQ_InventoryTabType.costume; eTab++)
        {
            GetInventoryTabList(eTab)
                ?.SetActive(
                    eTab == KQ_InventoryTabType.equip
                        || eTab == PanelOf(eType)
                        || (eTab == KQ_InventoryTabType.characterinfo && bDressing)
                );
        }

        ResetSmithyPanel(eType);
        for (var eTab = KQ_ItemTabType.weapon; eTab < KQ_ItemTabType.count; eTab++)
            GetItemTabList(eTab)?.SetActive(bDressing);
        ResetEquipTAB();

        ResetChemistrySet();
        InitCharInfo();
        Start(InitScrollView(onFinish));
    }

    public void OnEquipTabSelect(SceneObject? vButton)
    {
        if (
            Array.IndexOf(m_vItemTabList ?? [], vButton) is not (>= 0 and var iTab)
            || (KQ_ItemTabType)iTab == m_eTabType
        )
        {
            return;
        }

        OnCloseCharacterDetailInfo();
        GetItemTabNewList(m_eTabType)?.SetActive(false);
        m_eTabType = (KQ_ItemTabType)iTab;
        ResetEquipTAB();
        if (m_eTabType == KQ_ItemTabType.costume)
        {
            SetActiveAllDetailPopup(false);
            OnReturnInventoryEquip();
        }
        else if (m_eInvenType == KQ_InventoryType.option_change)
        {
            Start(InitScrollView(null));
        }
        else if (m_eInvenType != KQ_InventoryType.grow)
        {
            InitInventoryType(m_eInvenType, null);
        }
    }

    public void ResetEquipTAB()
    {
        for (var eTab = KQ_ItemTabType.weapon; eTab < KQ_ItemTabType.count; eTab++)
            GetItemTabList(eTab)?.Get<Button>().OrNull()?.Chosen = eTab == m_eTabType;
    }

    public void OnEquipTabNew()
    {
        foreach (var eTab in Enum.GetValues<KQ_ItemTabType>())
        {
            GetItemTabNewList(eTab)
                ?.SetActive(a_vCharacterDB?.a_vITEMs.Exists(vItem => vItem.a_bNew && TabOf(vItem) == eTab) == true);
        }
    }

    public void InventoryMessageBox(string strMSG, Callback? onConfirm) => AskToConfirm(strMSG, onConfirm);

    /// <summary>A notice that goes by itself.</summary>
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

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        (m_bShowsItems, m_vShownGear) = (true, WornGear);
        if (KQ_ResMGR.a_inst.HasReturned)
            m_eTabType = Client.State<LastVisit>().m_eTab;
        a_vCharacterDB?.UpdateSTATs();
        BindEquipSlots();
        ShowIconSize();
        InitChar();
        ResetToggle();
        InitEquipSlot();
        if (a_vTopMenu.OrNull() is { } vBar)
        {
            vBar.SwitchCurrSceneMark(KQ_CurrnetSceneMark.Inven);
            vBar.SwitchShortCutButton(KQ_CurrnetSceneMark.Inven);
            vBar.SetNewSkillMARK(a_bHasNewSKILL, a_bNewSkillCheckAtOnce);
        }

        InitInventoryType(CreateEventDelegate(this, nameof(OnFinishStart)));
        CreateBuffRoot(a_vTopMenu.OrNull()?.a_vBuffUI);
        m_vBuffRoot.OrNull()?.AddNoBuffItem(KQ_NoBuff.AncientForce);
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        Client.State<LastVisit>().m_eTab = m_eTabType;
    }

    protected override void OnReloaded()
    {
        base.OnReloaded();
        m_vShownGear = WornGear;
        ResetToggle();
        RedrawSlots();
        FollowBag();
        FollowDetails();

        // The smith's work may have been done unheard.
        if (m_vTargetItem != null && !(IsHeld(m_vTargetItem) && m_isWorkable?.Invoke(m_vTargetItem) != false))
            OnReturnInventoryEquip();
        else
            CurrentSmithyPanel?.Follow();
    }

    private static KQ_InventoryTabType PanelOf(KQ_InventoryType eType) => (KQ_InventoryTabType)(eType + 1);

    private static KQ_GearItem? ItemOf(SceneObject? vSlot) =>
        vSlot.OrNull()?.Get<KQ_ItemCtrl>().OrNull()?.a_vItem as KQ_GearItem;

    private void OnFinishStart()
    {
        OnEquipTabNew();

        // Who comes back finds the frame where he has left it.
        if (!KQ_ResMGR.a_inst.HasReturned)
            BeginList();
        if (a_vCharacterDB == null)
            return;

        m_vInventoryMsgDelegate.Run();
        KQ_TutorialMGR.a_inst.BeginTutorial();
    }

    private sealed class LastVisit
    {
        public KQ_ItemTabType m_eTab;
    }
}
