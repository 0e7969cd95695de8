namespace Orvane.Game;

/// <summary>What an item slot is used for. It decides what a click on the slot does.</summary>
public enum KQ_EventUIType
{
    none,
    itemlist,
    detailinfo,
    growlist,
    itemmix,
    transcend,
    sell_all,
    option_change,
    ancientforce,
    count,
}

public enum KQ_SubHideType
{
    main,
    sub,
    count,
}

/// <summary>
/// An item slot. It shows an item, an empty place, or an amount of a resource. A layout can leave out any part.
/// <para>
/// Showing another item keeps marks such as "selected". Call <see cref="ResetToEmpty"/> before you use a slot for
/// something else.
/// </para>
/// </summary>
public partial class KQ_ItemCtrl : KQ_SimpleComp, IPointerHint
{
    [AssetName(typeof(SceneObject))]
    public const string NamedTemplate = "Prefabs/UI/Common/ui_item_named";

    public LocalizedLabel? m_vItemName;

    /// <summary>The background. It has the colour of the item's grade.</summary>
    public Sprite? m_vItemBG;

    /// <summary>Covers the background if the slot is empty.</summary>
    public SceneObject? m_vEmpty;

    public Sprite? m_vItemNew;

    /// <summary>Name of the item's grade.</summary>
    public LocalizedLabel? m_vItemRarity;

    /// <summary>The item's level.</summary>
    public Label? m_vItemUpgrade;

    public Sprite? m_vItemUpgradeBG;

    /// <summary>
    /// One mark for each gear set in which the item is equipped. The marks are used from the first one on, whichever
    /// the sets are.
    /// </summary>
    public Sprite?[]? m_vItemSlotSet;

    public Sprite? m_vItemLock;

    /// <summary>The reinforcement step, such as "+5".</summary>
    public Label? m_vItemReinforce;
    public SceneObject? m_vItemReinforceParent;

    /// <summary>Marks an item that is selected as material or for sale.</summary>
    public SceneObject? m_vItemMaterialSet;

    /// <summary>Parent of the item's picture.</summary>
    public SceneObject? m_vItemIcon;

    /// <summary>Parent of the level. Screens that don't show the level hide it.</summary>
    public Sprite? m_vItemUpgradeBase;

    public Label? m_vItemSellPrice;

    /// <summary>Icon of the item's element. Its parent object is shown and hidden with it.</summary>
    public Sprite? m_vItemElementIcon;

    /// <summary>Arrows for an item that is better or worse than the equipped one. [0] up, [1] down.</summary>
    public SceneObject?[]? m_vItemDifferIconSet;

    /// <summary>By how much the item is better or worse. [0] for the arrow up, [1] for the arrow down.</summary>
    public Label?[]? m_vItemDifferValueSet;

    /// <summary>Backs of a card that can be turned over.</summary>
    public Sprite?[]? m_vBackSprite;

    /// <summary>Letters that rate the item's random options.</summary>
    public Label?[]? m_vItemOptionLabels;

    /// <summary>Colours of the option ratings: [0] C, [1] B, [2] A, [3] S.</summary>
    public Colour[] m_vItemOptionClrs = [];

    /// <summary>A white flash, for example when a card is turned over.</summary>
    public FadeTween? m_vWhiteBack;

    /// <summary>Marks a drop that is worth noticing in the result window.</summary>
    public SceneObject? m_vFillamount;

    /// <summary>Picture of a resource.</summary>
    public Sprite? m_vMaterialItemIcon;

    /// <summary>Amount of a resource.</summary>
    public Label? m_vMaterialItemLabel;

    /// <summary>Parent of everything that only items have. It is hidden while the slot shows a resource.</summary>
    public SceneObject? m_vItemInfo;

    public SceneObject?[]? m_vSubHide;

    /// <summary>A frame for items that are reinforced beyond +10.</summary>
    public Sprite? m_vReinforceLine;

    /// <summary>Marks a drop that was sold automatically.</summary>
    public SceneObject? m_vAutoSellMark;

    /// <summary>Gold for the automatic sale.</summary>
    public Label? m_vSellCost;

    /// <summary>Glow behind items of the hero's ancient set.</summary>
    public SceneObject? m_vAncientElementEffect;

    /// <summary>Mark of the ancient category, for items of the hero's ancient set.</summary>
    public Sprite? m_vAncientMark;

    /// <summary>Frame around the selected slot.</summary>
    public SceneObject? m_vSelectedFrame;

    public KQ_EventUIType m_eUIType;

    private Sprite? m_vIconSprite;
    private KQ_ItemBase? m_vItem;

    public enum KQ_DifferType
    {
        up,
        down,
        count,
    }

    [NotContent]
    public KQ_ItemBase? a_vItem
    {
        get => m_vItem;
        set => m_vItem = value;
    }

    [NotContent]
    public KQ_EventUIType a_eUIType
    {
        get => m_eUIType;
        set => m_eUIType = value;
    }

    [NotContent]
    public bool a_bMaterialRotation { get; set; }

    public Sprite? a_vItemIcon => m_vItemIcon.OrNull()?.Find<Sprite>(alsoInactive: true);
    public Sprite? a_vItemLock => m_vItemLock;
    public Sprite? a_vItemUpgradeBase => m_vItemUpgradeBase;

    /// <summary>Marks the item as sold automatically, and shows how much gold it has brought.</summary>
    [NotContent]
    public bool a_vAutoSell
    {
        set
        {
            Show(m_vAutoSellMark, value);
            if (value && m_vItem != null)
                ResetWealth(m_vSellCost, m_vItem.SalePrice);
        }
    }

    /// <summary>
    /// True if a click on the slot does something. Then the mouse pointer becomes a hand, and the keyboard can focus
    /// the slot. A slot with a tooltip can also be focused, so that keyboard players can read the tooltip.
    /// </summary>
    public bool OffersClick
    {
        get
        {
            bool hasUse = m_eUIType is not (KQ_EventUIType.none or KQ_EventUIType.detailinfo);
            if (hasUse || CurrentScreen is KQ_ItemAtlasUI)
                return true;

            bool hasTooltip = Owner.Get<Tooltip>() is { Text.Length: > 0 };
            return hasTooltip || CallsOtherObject;
        }
    }

    /// <summary>
    /// True if the slot's button calls something besides <see cref="OnItemClick"/> of the slot itself.
    /// </summary>
    private bool CallsOtherObject
    {
        get
        {
            foreach (var vComponent in Owner.Components)
            {
                if (vComponent is not Button vButton)
                    continue;

                var vCalls = vButton.Clicked;
                if (vCalls.Count > 1 || (vCalls.Count == 1 && vCalls[0].Target != this))
                    return true;
            }

            return false;
        }
    }

    private static IInventoryScreen? Inventory => CurrentScreen as IInventoryScreen;

    /// <summary>Makes the slot an empty place without an item, use or mark.</summary>
    public void ResetToEmpty()
    {
        m_vItem = null;
        m_eUIType = KQ_EventUIType.none;
        a_bMaterialRotation = false;
        EmptyItemUI();
        SetMaterialSetEnabled(false);
        SetSelected(false);
        Show(m_vItemUpgradeBase, true);
        a_vAutoSell = false;
    }

    /// <summary>Shows or hides the frame that marks the slot as selected.</summary>
    public void SetSelected(bool bChosen) => Show(m_vSelectedFrame, bChosen);

    public void AncientForceEquipItem(bool bSelected) => SetMaterialSetEnabled(bSelected);

    /// <summary>
    /// Marks the item as selected for a sale or as material, or removes the mark. Hides the sale price.
    /// </summary>
    public void SetMaterialSetEnabled(bool bEnabled)
    {
        Show(m_vItemMaterialSet, bEnabled);
        Show(m_vItemSellPrice, false);
    }

    public bool GetStateMaterialSetEnabled() => m_vItemMaterialSet.OrNull()?.Active == true;

    public bool GetMaterialSetEnabled() => GetStateMaterialSetEnabled();

    public void SetMaterialSellPrice(long lPrice)
    {
        Show(m_vItemSellPrice, true);
        ResetWealth(m_vItemSellPrice, lPrice);
    }

    /// <summary>Draws the card's backs behind its front.</summary>
    public void DisableBackSprite()
    {
        foreach (var vBack in m_vBackSprite ?? [])
            vBack.OrNull()?.Depth = -1;
    }

    public void ActiveBackSprite(bool bActive, int iIndex) => Show(m_vBackSprite.At(iIndex), bActive);

    /// <summary>Returns true if no back is shown, which means that the card shows its front.</summary>
    public bool GetActiveBackSprite() =>
        Array.TrueForAll(m_vBackSprite ?? [], vBack => vBack.OrNull()?.Owner.Active != true);

    /// <summary>Plays the white flash after a delay in seconds.</summary>
    public void SetWhiteBack(float fDelay)
    {
        if (!m_vWhiteBack.Exists())
            return;

        m_vWhiteBack.Delay = fDelay;
        m_vWhiteBack.Restart();
    }

    public void ResetOnTween(bool bActive) => Show(m_vFillamount, bActive);

    /// <summary>Shows the object of <see cref="m_vSubHide"/> with this index, and hides the others.</summary>
    public void OnSubHideObject(KQ_SubHideType eType)
    {
        for (int i = 0; i < m_vSubHide?.Length; i++)
            Show(m_vSubHide[i], i == (int)eType);
    }

    public virtual SceneObject? GetDifferIcon(KQ_DifferType eType) => m_vItemDifferIconSet.At((int)eType);

    public virtual Label? GetDifferValue(KQ_DifferType eType) => m_vItemDifferValueSet.At((int)eType);

    /// <summary>Called by a click on the slot. The current screen decides what happens to the item.</summary>
    public void OnItemClick()
    {
        switch (m_eUIType)
        {
            // Only the item book reacts to slots without a special use. The null tells its list not to scroll to the
            // slot, which is visible.
            case KQ_EventUIType.none:
                (CurrentScreen as KQ_ItemAtlasUI)?.OnClickEquipItem(this, vOBJ: null);
                break;
            case KQ_EventUIType.itemlist:
                OnShowDetailPopup();
                break;
            case KQ_EventUIType.growlist:
                OnClickGrowItem();
                break;
            case KQ_EventUIType.itemmix:
                OnClickMixItem();
                break;
            case KQ_EventUIType.transcend:
                OnClickTranscendItem();
                break;
            case KQ_EventUIType.sell_all:
                OnClickSellAllItem();
                break;
            case KQ_EventUIType.option_change:
                OnClickOptionChange();
                break;
            case KQ_EventUIType.ancientforce:
                OnClickAncientForceItem();
                break;
        }
    }

    public void OnShowDetailPopup() => Inventory?.OnShowDetailInfoItem(m_vItem);

    public void OnClickSellAllItem() => Inventory?.OnClickSellAllItem(this);

    public void OnClickGrowItem() => (CurrentScreen as KQ_InventoryUI)?.OnClickGrowItem(this);

    public void OnClickMixItem() => (CurrentScreen as KQ_InventoryUI)?.OnClickMixItem(this);

    public void OnClickTranscendItem() => (CurrentScreen as KQ_InventoryUI)?.OnClickTranscendItem(this);

    public void OnClickOptionChange() => (CurrentScreen as KQ_InventoryUI)?.OnClickOption(this);

    public void OnClickAncientForceItem() => (CurrentScreen as KQ_AncientForceUI)?.ResetItemInfo(this);

    private static void Show(SceneObject? vOBJ, bool bShown) => vOBJ.OrNull()?.SetActive(bShown);

    private static void Show(Component? vPart, bool bShown) => vPart.OrNull()?.Owner.SetActive(bShown);
}
