namespace Orvane.Game;

/// <summary>What a slot is used for, which decides where a tap on it goes.</summary>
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
/// Shows an item, an empty place or an amount of a resource. A layout may leave out any part. Filling leaves the marks
/// that a screen has set; whoever hands a slot out again calls <see cref="ResetToEmpty"/> first.
/// </summary>
public partial class KQ_ItemCtrl : KQ_SimpleComp, IPointerHint
{
    [AssetName(typeof(SceneObject))]
    public const string NamedTemplate = "Prefabs/UI/Common/ui_item_named";

    public LocalizedLabel? m_vItemName;

    /// <summary>Takes the grade's colour.</summary>
    public Sprite? m_vItemBG;

    /// <summary>Covers the background of an empty place.</summary>
    public SceneObject? m_vEmpty;

    public Sprite? m_vItemNew;
    public LocalizedLabel? m_vItemRarity;

    /// <summary>The level.</summary>
    public Label? m_vItemUpgrade;

    public Sprite? m_vItemUpgradeBG;

    /// <summary>The marks of the gear sets in which the item is worn.</summary>
    public Sprite?[]? m_vItemSlotSet;

    public Sprite? m_vItemLock;
    public Label? m_vItemReinforce;
    public SceneObject? m_vItemReinforceParent;

    /// <summary>The mark of an item that is chosen as material or for sale.</summary>
    public SceneObject? m_vItemMaterialSet;

    /// <summary>Where the picture is put.</summary>
    public SceneObject? m_vItemIcon;

    /// <summary>Holds the level, for screens that show none.</summary>
    public Sprite? m_vItemUpgradeBase;

    public Label? m_vItemSellPrice;

    /// <summary>Its parent is switched with it.</summary>
    public Sprite? m_vItemElementIcon;

    /// <summary>In the order of <see cref="KQ_DifferType"/>.</summary>
    public SceneObject?[]? m_vItemDifferIconSet;

    /// <summary>In the order of <see cref="KQ_DifferType"/>.</summary>
    public Label?[]? m_vItemDifferValueSet;

    /// <summary>The backs of a card that is turned over.</summary>
    public Sprite?[]? m_vBackSprite;

    public Label?[]? m_vItemOptionLabels;

    /// <summary>By option grade, the lowest first.</summary>
    public Colour[] m_vItemOptionClrs = [];

    public FadeTween? m_vWhiteBack;
    public SceneObject? m_vFillamount;

    /// <summary>The picture of a resource, whichever it is.</summary>
    public Sprite? m_vMaterialItemIcon;

    public Label? m_vMaterialItemLabel;

    /// <summary>Holds the parts that only items have.</summary>
    public SceneObject? m_vItemInfo;

    public SceneObject?[]? m_vSubHide;
    public Sprite? m_vReinforceLine;
    public SceneObject? m_vAutoSellMark;
    public Label? m_vSellCost;
    public SceneObject? m_vAncientElementEffect;
    public Sprite? m_vAncientMark;

    /// <summary>The frame round the slot whose details are open.</summary>
    public SceneObject? m_vChosen;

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

    /// <summary>Marks the item as sold at once, with what it fetched.</summary>
    [NotContent]
    public bool a_vAutoSell
    {
        set
        {
            Show(m_vAutoSellMark, value);
            if (!value || m_vItem == null)
                return;

            // Beside the price, the level would read as its first digit.
            Show(m_vItemUpgradeBase, false);
            ResetWealth(m_vSellCost, m_vItem.SalePrice);
        }
    }

    /// <summary>Not where the slot merely shows its item, without so much as a name to read.</summary>
    public bool OffersClick =>
        m_eUIType is not (KQ_EventUIType.none or KQ_EventUIType.detailinfo)
        || CurrentScreen is KQ_ItemAtlasUI
        || Owner.Get<Tooltip>() is { Text.Length: > 0 }
        || HasOtherUse;

    private bool HasOtherUse
    {
        get
        {
            foreach (var vPart in Owner.Components)
            {
                if (
                    vPart is Button { Clicked: var vCalls }
                    && (vCalls.Count > 1 || vCalls.Count == 1 && vCalls[0].Target != this)
                )
                {
                    return true;
                }
            }

            return false;
        }
    }

    private static IInventoryScreen? Inventory => CurrentScreen as IInventoryScreen;

    /// <summary>An empty place without item, usage or mark.</summary>
    public void ResetToEmpty()
    {
        (m_vItem, m_eUIType, a_bMaterialRotation) = (null, KQ_EventUIType.none, false);
        EmptyItemUI();
        SetMaterialSetEnabled(false);
        SetChosen(false);
        Show(m_vItemUpgradeBase, true);
        a_vAutoSell = false;
    }

    public void SetChosen(bool bChosen) => Show(m_vChosen, bChosen);

    public void AncientForceEquipItem(bool bSelected) => SetMaterialSetEnabled(bSelected);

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

    public void DisableBackSprite()
    {
        foreach (var vBack in m_vBackSprite ?? [])
            vBack.OrNull()?.Depth = -1;
    }

    public void ActiveBackSprite(bool bActive, int iIndex) => Show(m_vBackSprite.At(iIndex), bActive);

    /// <summary>True when the card lies face up.</summary>
    public bool GetActiveBackSprite() =>
        Array.TrueForAll(m_vBackSprite ?? [], vBack => vBack.OrNull()?.Owner.Active != true);

    public void SetWhiteBack(float fDelay)
    {
        if (!m_vWhiteBack.Exists())
            return;

        m_vWhiteBack.Delay = fDelay;
        m_vWhiteBack.Restart();
    }

    public void ResetOnTween(bool bActive) => Show(m_vFillamount, bActive);

    public void OnSubHideObject(KQ_SubHideType eType)
    {
        for (int i = 0; i < m_vSubHide?.Length; i++)
            Show(m_vSubHide[i], i == (int)eType);
    }

    public virtual SceneObject? GetDifferIcon(KQ_DifferType eType) => m_vItemDifferIconSet.At((int)eType);

    public virtual Label? GetDifferValue(KQ_DifferType eType) => m_vItemDifferValueSet.At((int)eType);

    public void OnItemClick()
    {
        switch (m_eUIType)
        {
            case KQ_EventUIType.none:
                (CurrentScreen as KQ_ItemAtlasUI)?.OnClickEquipItem(this, null);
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
