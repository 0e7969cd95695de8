namespace Orvane.Game;

/// <summary>
/// Shows a costume: in a list, in the slot of an equipped costume, or at the top of a popup. Templates leave out the
/// widgets that they do not need.
/// </summary>
public class KQ_CostumeCtrl : KQ_SimpleComp
{
    /// <summary>Pictures that stand for the three gear sets.</summary>
    [AssetName(typeof(Drawing))]
    private static readonly IReadOnlyList<string> m_strEquipSlotSpriteNames = ["icon_key_4", "icon_key_3", "icon_key"];

    /// <summary>Parent of all that is hidden if there is no costume.</summary>
    public SceneObject? m_vFilled;

    public Label? m_vItemName;

    /// <summary>Name of the grade.</summary>
    public Label? m_vRarity;

    public Label? m_vLavel;

    /// <summary>Price in the shop.</summary>
    public Label? m_vPrice;

    /// <summary>What the player gets for selling the costume.</summary>
    public Label? m_vCostumeSellPrice;

    /// <summary>Background in the colour of the grade.</summary>
    public Sprite? m_vBG;

    public Sprite? m_vCostumeIcon;

    public Sprite? m_vElementIcon;

    /// <summary>Picture of the currency.</summary>
    public Sprite? m_vPriceIcon;

    /// <summary>Decoration in the colour of the element.</summary>
    public Sprite? m_vCostumeSlotHeadHit;

    /// <summary>Shown if the costume is equipped in the current gear set.</summary>
    public SceneObject? m_vSelecter;

    public SceneObject? m_vNewItem;

    public SceneObject? m_vLock;

    /// <summary>Shown if the player has selected the costume to sell it.</summary>
    public SceneObject? m_vSellCostumeMark;

    /// <summary>Parts of the gear that get the element of the costume.</summary>
    public CostumeLines? m_vParts;

    public CostumeLines? m_vStats;

    /// <summary>Marks for the gear sets in which the costume is equipped.</summary>
    public Sprite[] m_vEquipSlots = [];

    /// <summary>Marks for the gear sets that get the stats of the costume.</summary>
    public Sprite[] m_vUseStatEquipSlots = [];

    /// <summary>Marks for the gear sets that get the element of the costume.</summary>
    public Sprite[] m_vUseChemiEquipSlots = [];

    /// <summary>Buttons that apply the element or the stats to the current gear set.</summary>
    public TouchArea[] m_vCostumeUseColliders = [];

    /// <summary>
    /// States of these buttons: [0] element applied, [1] element not applied, [2] stats applied, [3] stats not applied.
    /// </summary>
    public SceneObject[] m_vFuncUsingBG = [];

    // The figure of the hero that has the costume.
    private KQ_CharacterCtrl? m_vCharCTRL;
    private KQ_GearSetType m_eSetType = KQ_GearSetType.none;

    // True while the player selects costumes to sell them.
    private bool m_bSellMode;

    /// <summary>The shown costume, or null.</summary>
    public KQ_CostumeItem? a_vItem { get; private set; }

    /// <summary>The entry of the shop that sells the costume. Null if the hero owns the costume.</summary>
    public KQ_ShopBase? a_vShopBase { get; private set; }

    /// <summary>Runs when the player clicks the costume.</summary>
    [NotContent]
    public Callback? a_vBasicSelectNotify { get; set; }

    /// <summary>Runs when the player selects or deselects the costume to sell it.</summary>
    [NotContent]
    public Callback? a_vSellSelectNotify { get; set; }

    /// <summary>Runs when the element was applied or is no longer applied.</summary>
    [NotContent]
    public Callback? a_vElementNotify { get; set; }

    /// <summary>Runs when the stats were applied or are no longer applied.</summary>
    [NotContent]
    public Callback? a_vStatNotify { get; set; }

    /// <summary>True to mark the costume as equipped. In the shop, this marks the selected one.</summary>
    [NotContent]
    public bool a_vSelect
    {
        set => m_vSelecter.OrNull()?.SetActive(value);
    }

    /// <summary>True if the player can select the costume to sell it.</summary>
    public bool canSell => m_bSellMode && a_vItem is { IsInUse: false };

    /// <summary>True if the player has selected the costume to sell it.</summary>
    [NotContent]
    public bool IsSell
    {
        get => m_vSellCostumeMark.OrNull()?.Active == true;
        set => m_vSellCostumeMark.OrNull()?.SetActive(value);
    }

    /// <summary>True while the player selects costumes to sell them.</summary>
    [NotContent]
    public bool a_SellMode
    {
        set
        {
            m_bSellMode = value;
            if (!canSell)
                IsSell = false;

            // A click anywhere on the costume selects it then.
            foreach (var vButton in m_vCostumeUseColliders)
                vButton.Enabled = !canSell;
        }
    }

    /// <summary>Shows a costume, or nothing if it is null.</summary>
    /// <param name="vCharCTRL">Figure of the hero that has the costume, or null.</param>
    /// <param name="vShopBase">The goods, if the costume is from the shop.</param>
    public void ResetITEM(KQ_CharacterCtrl? vCharCTRL, KQ_CostumeItem? vItem, KQ_ShopBase? vShopBase)
    {
        m_vCharCTRL = vCharCTRL;
        a_vItem = vItem;
        a_vShopBase = vShopBase;
        UpdateITEM(vCharCTRL.OrNull()?.a_vCharacterDB?.a_eGearSetID ?? KQ_GearSetType.none);
    }

    /// <summary>Shows the current data of the costume, or an empty slot if there is none.</summary>
    /// <param name="eSetType">The gear set for which the player can apply the costume.</param>
    public void UpdateITEM(KQ_GearSetType eSetType)
    {
        m_eSetType = eSetType;
        m_vFilled.OrNull()?.SetActive(a_vItem != null);

        // Mark the costume if it is equipped in the current gear set.
        var eEquipState = a_vItem?.IsEquip(m_vCharCTRL.OrNull()?.a_vCharacterDB);
        a_vSelect = eEquipState == KQ_EquipType.currentslot;
        if (a_vItem is not { a_vCostumeItemData: { } vRow } vItem)
            return;

        ResetFormatKEY(m_vItemName, vRow.a_strNameKey);
        ResetFormatKEY(m_vLavel, "text_key_ui_format_val", vItem.a_iUpgrade);
        ResetWealth(m_vCostumeSellPrice, vItem.a_Price);
        m_vCostumeIcon.OrNull()?.SpriteName = vRow.a_strIconSprite ?? "";
        ShowGrade(vItem.a_eGrade);
        ShowElement(vItem.a_eElementType);
        m_vNewItem.OrNull()?.SetActive(vItem.a_bNew);
        m_vLock.OrNull()?.SetActive(vItem.a_bLock);
        ShowGearSets(m_vEquipSlots, vItem.m_bGearSet);
        ShowElementUse(vItem);
        ShowStatUse(vItem);
        if (a_vShopBase?.a_vShopData is { } vGoods)
            ShowPriceInShop(vGoods);
    }

    /// <summary>
    /// Shows the parts of the gear that can get the costume's element, and the gear sets in which they get it.
    /// </summary>
    private void ShowElementUse(KQ_CostumeItem vItem)
    {
        ShowGearSets(m_vUseChemiEquipSlots, vItem.m_bEquipElement);
        ShowUse(m_vParts, KQ_CostumeModifyType.Part, vItem.GetElementEquipState(m_eSetType));
    }

    /// <summary>Shows the stats that the costume can give to the hero, and the gear sets in which it does.</summary>
    private void ShowStatUse(KQ_CostumeItem vItem)
    {
        ShowGearSets(m_vUseStatEquipSlots, vItem.m_bSelected);
        ShowUse(m_vStats, KQ_CostumeModifyType.Stat, vItem.GetSelect(m_eSetType));
    }

    private void ShowPriceInShop(KQ_ShopData vGoods)
    {
        m_vPriceIcon.OrNull()?.SpriteName = vGoods.a_strPriceIcon;
        ResetWealth(m_vPrice, vGoods.a_iPriceValue);
    }

    private void ShowGrade(KQ_ItemGradeType eGrade)
    {
        var vColour = KQ_ResMGR.GetRatingColor(eGrade);
        ResetFormatKEY(m_vRarity, KQ_ResMGR.GetGradeName(eGrade));
        m_vRarity.OrNull()?.Colour = ColourTags.MakeReadable(vColour);
        m_vBG.OrNull()?.Colour = vColour;
    }

    private void ShowElement(KQ_ElementType eElement)
    {
        m_vElementIcon.OrNull()?.SpriteName = KQ_ResMGR.GetElementIconName(eElement);
        if (m_vCostumeSlotHeadHit.OrNull() is not { } vDecoration)
            return;

        var vColour = ColourTags.MakeReadable(KQ_ResMGR.GetElementColor(eElement));
        vDecoration.Colour = vColour with { A = vDecoration.Alpha };
    }

    public void OnCostumeSelect() => ExecDelegate(a_vBasicSelectNotify);

    /// <summary>
    /// Called when the player clicks a costume of the hero. Selects it to sell it, or runs the callback for a normal
    /// click.
    /// </summary>
    public void OnMyCostumeSelect()
    {
        if (!canSell)
        {
            IsSell = false;
            ExecDelegate(a_vBasicSelectNotify);
            return;
        }

        IsSell = !IsSell;
        ExecDelegate(a_vSellSelectNotify);
    }

    /// <summary>Called by the button that applies the element.</summary>
    public void OnPartElementChangeSelect() =>
        ApplyOrRelease(KQ_CostumeItem.SelectElement, nameof(OnElementSelectResponse));

    /// <summary>Called by the button that applies the stats.</summary>
    public void OnStatSelect() => ApplyOrRelease(KQ_CostumeItem.SelectStats, nameof(OnStatSelectResponse));

    public void OnElementSelectResponse() => ExecDelegate(a_vElementNotify);

    public void OnStatSelectResponse() => ExecDelegate(a_vStatNotify);

    /// <summary>Shows a mark for each gear set whose flag is true. The marks are shown side by side.</summary>
    private static void ShowGearSets(Sprite[] vMarks, bool[] vFlags)
    {
        var iShown = 0;
        for (var iSet = 0; iSet < m_strEquipSlotSpriteNames.Count; iSet++)
        {
            if (!vFlags[iSet] || iShown >= vMarks.Length)
                continue;

            vMarks[iShown].Owner.SetActive(true);
            vMarks[iShown].SpriteName = m_strEquipSlotSpriteNames[iSet];
            iShown++;
        }

        foreach (var vUnusedMark in vMarks.Skip(iShown))
        {
            vUnusedMark.Owner.SetActive(false);
            vUnusedMark.SpriteName = "";
        }
    }

    /// <summary>Shows the stats or parts, and whether the current gear set gets them.</summary>
    private void ShowUse(CostumeLines? vLines, KQ_CostumeModifyType eType, bool bInUse)
    {
        vLines.OrNull()?.Show(a_vItem!, eType);
        vLines.OrNull()?.ShowInUse(bInUse);

        var iFirstState = 2 * (int)eType;
        m_vFuncUsingBG.At(iFirstState)?.SetActive(bInUse);
        m_vFuncUsingBG.At(iFirstState + 1)?.SetActive(!bInUse);
    }

    /// <summary>
    /// Applies the stats or the element of the costume to the current gear set, or ends that if they are applied
    /// already. A gear set gets the element of only one costume, so a new one replaces the other.
    /// </summary>
    /// <param name="btType"><see cref="KQ_CostumeItem.SelectStats"/> or
    /// <see cref="KQ_CostumeItem.SelectElement"/>.</param>
    /// <param name="strResponse">Name of the method that runs after that.</param>
    private void ApplyOrRelease(byte btType, string strResponse)
    {
        if (a_vItem is not { } vItem || m_bSellMode || m_eSetType >= KQ_GearSetType.count)
            return;

        // The request names a costume to apply, a costume to release, or both.
        var iSet = (int)m_eSetType;
        var isInUse = vItem.GetGearSetFlags(btType)[iSet];
        KQ_CostumeItem? vToRelease = null;
        if (isInUse)
            vToRelease = vItem;
        else if (btType == KQ_CostumeItem.SelectElement)
            vToRelease = FindElementCostume(iSet);

        var vCall = CostumeScreen.a_vAccountCtrl.DoAPI_COSTUME_SELECT(
            (byte)iSet,
            lSelectSerialNo: isInUse ? 0 : vItem.a_lGUID,
            lReleaseSerialNo: vToRelease?.a_lGUID ?? 0,
            btType,
            CreateEventDelegate(this, strResponse)
        );
        CostumeScreen.SendCostumeCall(vCall);
    }

    /// <summary>Returns the hero's costume that gives its element to a gear set now, or null.</summary>
    private KQ_CostumeItem? FindElementCostume(int iSet) =>
        m_vCharCTRL.OrNull()?.a_vCharacterDB?.a_vCOSTUMEITEMs.FindLast(vCostume => vCostume.m_bEquipElement[iSet]);
}
