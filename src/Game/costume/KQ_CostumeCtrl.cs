namespace Orvane.Game;

/// <summary>
/// Shows one costume: as a row of a list, as a worn slot, or as the header of a popup. Its template decides how much.
/// </summary>
public class KQ_CostumeCtrl : KQ_SimpleComp
{
    [AssetName(typeof(Drawing))]
    private static readonly IReadOnlyList<string> m_strEquipSlotSpriteNames = ["icon_key_4", "icon_key_3", "icon_key"];

    /// <summary>All that is hidden while there is no costume.</summary>
    public SceneObject? m_vFilled;

    public Label? m_vItemName,
        m_vRarity,
        m_vLavel,
        m_vPrice,
        m_vCostumeSellPrice;
    public Sprite? m_vBG,
        m_vCostumeIcon,
        m_vElementIcon,
        m_vPriceIcon;

    /// <summary>Takes the colour of the element.</summary>
    public Sprite? m_vCostumeSlotHeadHit;

    public SceneObject? m_vSelecter,
        m_vNewItem,
        m_vLock,
        m_vSellCostumeMark;
    public CostumeLines? m_vParts,
        m_vStats;

    /// <summary>The marks of the gear sets in which it is worn, gives its stats and gives its element.</summary>
    public Sprite[] m_vEquipSlots = [],
        m_vUseStatEquipSlots = [],
        m_vUseChemiEquipSlots = [];

    /// <summary>The toggles of element and stats.</summary>
    public TouchArea[] m_vCostumeUseColliders = [];

    /// <summary>Shown for: element applied, not applied, stats applied, not applied.</summary>
    public SceneObject[] m_vFuncUsingBG = [];

    private KQ_CharacterCtrl? m_vCharCTRL;
    private KQ_GearSetType m_eSetType = KQ_GearSetType.none;
    private bool m_bSellMode;

    public KQ_CostumeItem? a_vItem { get; private set; }

    /// <summary>The catalogue entry; none for an owned costume.</summary>
    public KQ_ShopBase? a_vShopBase { get; private set; }

    [NotContent]
    public Callback? a_vBasicSelectNotify { get; set; }

    [NotContent]
    public Callback? a_vSellSelectNotify { get; set; }

    [NotContent]
    public Callback? a_vElementNotify { get; set; }

    [NotContent]
    public Callback? a_vStatNotify { get; set; }

    [NotContent]
    public bool a_vSelect
    {
        set => m_vSelecter.OrNull()?.SetActive(value);
    }

    public bool canSell => m_bSellMode && a_vItem is { IsInUse: false };

    [NotContent]
    public bool IsSell
    {
        get => m_vSellCostumeMark.OrNull()?.Active == true;
        set => m_vSellCostumeMark.OrNull()?.SetActive(value);
    }

    [NotContent]
    public bool a_SellMode
    {
        set
        {
            m_bSellMode = value;
            IsSell &= canSell;
            foreach (var vToggle in m_vCostumeUseColliders)
                vToggle.Enabled = !canSell;
        }
    }

    public void ResetITEM(KQ_CharacterCtrl? vCharCTRL, KQ_CostumeItem? vItem, KQ_ShopBase? vShopBase)
    {
        (m_vCharCTRL, a_vItem, a_vShopBase) = (vCharCTRL, vItem, vShopBase);
        UpdateITEM(vCharCTRL.OrNull()?.a_vCharacterDB?.a_eGearSetID ?? KQ_GearSetType.none);
    }

    public void UpdateITEM(KQ_GearSetType eSetType)
    {
        m_eSetType = eSetType;
        m_vFilled.OrNull()?.SetActive(a_vItem != null);
        a_vSelect = a_vItem?.IsEquip(m_vCharCTRL.OrNull()?.a_vCharacterDB) == KQ_EquipType.currentslot;
        if (a_vItem is not { a_vCostumeItemData: { } vRow } vItem)
            return;

        var vColour = KQ_ResMGR.GetRatingColor(vItem.a_eGrade);
        ResetFormatKEY(m_vItemName, vRow.a_strNameKey);
        ResetFormatKEY(m_vRarity, KQ_ResMGR.GetGradeName(vItem.a_eGrade));
        ResetFormatKEY(m_vLavel, "text_key_ui_format_val", vItem.a_iUpgrade);
        ResetWealth(m_vCostumeSellPrice, vItem.a_Price);
        m_vRarity.OrNull()?.Colour = ColourTags.MakeReadable(vColour);
        m_vBG.OrNull()?.Colour = vColour;
        m_vCostumeIcon.OrNull()?.SpriteName = vRow.a_strIconSprite ?? "";
        m_vElementIcon.OrNull()?.SpriteName = KQ_ResMGR.GetElementIconName(vItem.a_eElementType);
        if (m_vCostumeSlotHeadHit.OrNull() is { } vTint)
        {
            vTint.Colour = ColourTags.MakeReadable(KQ_ResMGR.GetElementColor(vItem.a_eElementType)) with
            {
                A = vTint.Alpha,
            };
        }
        m_vNewItem.OrNull()?.SetActive(vItem.a_bNew);
        m_vLock.OrNull()?.SetActive(vItem.a_bLock);
        MarkSets(m_vEquipSlots, vItem.m_bGearSet);
        MarkSets(m_vUseChemiEquipSlots, vItem.m_bEquipElement);
        MarkSets(m_vUseStatEquipSlots, vItem.m_bSelected);
        ShowUse(m_vParts, KQ_CostumeModifyType.Part, vItem.GetElementEquipState(eSetType));
        ShowUse(m_vStats, KQ_CostumeModifyType.Stat, vItem.GetSelect(eSetType));
        if (a_vShopBase?.a_vShopData is { } vOffer)
        {
            m_vPriceIcon.OrNull()?.SpriteName = vOffer.a_strPriceIcon;
            ResetWealth(m_vPrice, vOffer.a_iPriceValue);
        }
    }

    public void OnCostumeSelect() => ExecDelegate(a_vBasicSelectNotify);

    public void OnMyCostumeSelect()
    {
        IsSell = canSell && !IsSell;
        ExecDelegate(canSell ? a_vSellSelectNotify : a_vBasicSelectNotify);
    }

    public void OnPartElementChangeSelect() => SwitchUse(KQ_CostumeItem.SelectElement, nameof(OnElementSelectResponse));

    public void OnStatSelect() => SwitchUse(KQ_CostumeItem.SelectStats, nameof(OnStatSelectResponse));

    public void OnElementSelectResponse() => ExecDelegate(a_vElementNotify);

    public void OnStatSelectResponse() => ExecDelegate(a_vStatNotify);

    private static void MarkSets(Sprite[] vMarks, bool[] vFlags)
    {
        string[] vNames = [.. m_strEquipSlotSpriteNames.Where((_, iSet) => vFlags[iSet])];
        foreach (var (i, vMark) in vMarks.Index())
        {
            vMark.Owner.SetActive(i < vNames.Length);
            vMark.SpriteName = vNames.ElementAtOrDefault(i) ?? "";
        }
    }

    private void ShowUse(CostumeLines? vLines, KQ_CostumeModifyType eType, bool bInUse)
    {
        vLines.OrNull()?.Show(a_vItem!, eType);
        vLines.OrNull()?.ShowInUse(bInUse);
        m_vFuncUsingBG.At(2 * (int)eType)?.SetActive(bInUse);
        m_vFuncUsingBG.At(2 * (int)eType + 1)?.SetActive(!bInUse);
    }

    private void SwitchUse(byte btType, string strResponse)
    {
        if (a_vItem is not { } vItem || m_bSellMode || m_eSetType >= KQ_GearSetType.count)
            return;

        int iSet = (int)m_eSetType;
        var vReleased =
            vItem.FlagsOf(btType)[iSet] ? vItem
            : btType == KQ_CostumeItem.SelectStats ? null
            : m_vCharCTRL.OrNull()?.a_vCharacterDB?.a_vCOSTUMEITEMs.FindLast(vOne => vOne.m_bEquipElement[iSet]);
        CostumeScreen.Send(
            CostumeScreen.a_vAccountCtrl.DoAPI_COSTUME_SELECT(
                (byte)iSet,
                vReleased == vItem ? 0 : vItem.a_lGUID,
                vReleased?.a_lGUID ?? 0,
                btType,
                CreateEventDelegate(this, strResponse)
            )
        );
    }
}
