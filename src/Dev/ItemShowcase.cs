namespace Orvane.Dev;

/// <summary>
/// The screen of the scene "dev_items", which shows item slots in all of their states. The slots treat it as the
/// inventory, because they show more details there.
/// </summary>
public sealed partial class ItemShowcase : KQ_UIBase, IInventoryScreen
{
    // Rows of the tables. The items of a set follow its sword.
    private const int AncientSet = 21101;
    private const int AncientSword = 2110100;
    private const int PlainSword = 100100;

    [Needed]
    public Grid m_vSmall = null!;

    /// <summary>Contains slots that show the name of the item.</summary>
    [Needed]
    public Grid m_vNamed = null!;

    /// <summary>Contains slots that are as wide as a row of a list.</summary>
    [Needed]
    public Grid m_vRows = null!;

    public bool IsEquipMode => true;

    public KQ_GearItem? a_vTargetItem { get; private set; }

    private static KQ_CharacterDB Hero => SampleGame.Account.GetCharacterDB()!;

    private static IEnumerable<KQ_ItemData> Rows => KQ_GlobalChartMGR.a_inst.GetRows<KQ_ItemData>(KQ_ChartType.Item);

    public Colour GetRarityColorSet(KQ_ItemGradeType eGrade) => KQ_ResMGR.GetRatingColor(eGrade);

    public Colour GetElementColorSet(KQ_ElementType eElement) => KQ_ResMGR.GetElementColor(eElement);

    public void OnShowDetailInfoItem(KQ_ItemBase? vItem) => a_vTargetItem = vItem as KQ_GearItem;

    public void OnClickSellAllItem(KQ_ItemCtrl vCtrl) => vCtrl.SetMaterialSetEnabled(!vCtrl.GetMaterialSetEnabled());

    /// <summary>Shows item slots in all of their states.</summary>
    public void ShowStates()
    {
        Clear();
        AddGradesAndReinforcements();
        var vEquippedItem = AddEquippedItem();
        AddItemsOfGearSets();
        var vItemWithAllMarks = AddItemWithAllMarks();
        AddSpecialSmallSlots(vEquippedItem, vItemWithAllMarks);
        AddNamedSlots(vEquippedItem, vItemWithAllMarks);

        KQ_GearItem[] vItemsInRows =
        [
            vEquippedItem,
            vItemWithAllMarks,
            CreateGear(PlainSword, KQ_ItemGradeType.normal, iLevel: 1),
            CreateGear(AncientSword, KQ_ItemGradeType.legend, iLevel: 9),
        ];
        foreach (var vItem in vItemsInRows)
            AddSlot(KQ_Constant.m_strItemUI, m_vRows).ResetITEM(vItem, KQ_InventoryIconType.big, bEnableDIFF: true);
    }

    /// <summary>Shows up to four icons of each type of gear, to compare their drawings.</summary>
    /// <param name="iInfluence">The ancient influence to which the gear belongs, or 0 for plain gear.</param>
    public void ShowPictures(int iInfluence)
    {
        const int maxIconsPerType = 4;
        const int gradeCount = 8;

        Clear();
        var vTypes = Rows.Where(vRow => InfluenceOf(vRow) == iInfluence)
            .DistinctBy(vRow => vRow.a_strIconSprite)
            .GroupBy(vRow => vRow.a_eIconType)
            .OrderBy(vType => vType.Key);
        foreach (var vType in vTypes)
        {
            // Ancient gear has the same icons in several sets. Leaving out some of the last ones gives a more varied
            // choice.
            int iSkippedCount = iInfluence == 0 ? 0 : (int)vType.Key % 4 * 2;
            foreach (var vRow in vType.SkipLast(iSkippedCount).TakeLast(maxIconsPerType))
                AddSmall(CreateGear(vRow.a_iID, (KQ_ItemGradeType)((int)vRow.a_eIconType % gradeCount), iLevel: 1));
        }
    }

    /// <summary>Shows the icons of all resources and costumes.</summary>
    public void ShowResources()
    {
        Clear();
        foreach (var vRow in KQ_GlobalChartMGR.a_inst.GetRows<KQ_ResourceData>(KQ_ChartType.Resource))
        {
            AddSlot(KQ_Constant.m_strItemSmallUI, m_vSmall)
                .ResetRecourceItem(vRow.a_eType, lCount: vRow.a_iID * vRow.a_iID % 1300);
        }

        var vCostumes = KQ_GlobalChartMGR.a_inst.GetRows<KQ_CostumeItemData>(KQ_ChartType.CostumeItem);
        foreach (var vRow in vCostumes.DistinctBy(vRow => vRow.a_strIconSprite))
        {
            var vPlace = AddSlot(KQ_Constant.m_strItemSmallUI, m_vSmall).m_vItemIcon;
            KQ_ResMGR.a_inst.a_vItemIconCtrl?.GetCostumeIcon(new KQ_CostumeItem { m_vCostumeItemData = vRow }, vPlace);
        }
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        SampleGame.Begin();
        Hero.a_dicAncientForce[AncientSet] = new KQ_AncientForce(AncientSet, bApplying: true, bLiberate: false);
        ShowStates();
    }

    /// <summary>Returns the ancient influence to which an item belongs, or 0 for plain gear.</summary>
    private static int InfluenceOf(KQ_ItemData vRow) =>
        (int)(KQ_ItemGroupData.GetItemGroupData(vRow.a_iSetGroup)?.a_eCategoryID ?? 0);

    private static KQ_GearItem CreateGear(int iID, KQ_ItemGradeType eGrade, int iLevel, int iReinforcement = 0)
    {
        var vItem = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(iID))!;
        vItem.a_eGrade = eGrade;
        vItem.a_iUpgrade = iLevel;
        vItem.a_iReinforce = iReinforcement;
        vItem.CreateOption();
        vItem.CreateItemSkill();
        vItem.UpdateSTATs();
        return vItem;
    }

    private static KQ_ItemCtrl AddSlot(string strTemplate, Grid vGrid) =>
        KQ_ResMGR.a_inst.Load<SceneObject>(strTemplate)!.Clone(vGrid.Owner).Get<KQ_ItemCtrl>()!;

    private void AddGradesAndReinforcements()
    {
        foreach (var eGrade in Enum.GetValues<KQ_ItemGradeType>()[..(int)KQ_ItemGradeType.count])
            AddSmall(CreateGear(AncientSword + (int)eGrade % 5 * 100, eGrade, 1 + (int)eGrade * 5));

        foreach (int iReinforcement in (int[])[3, 10, 11, 16, 20])
            AddSmall(CreateGear(AncientSword + 100_000, KQ_ItemGradeType.legend, iLevel: 20, iReinforcement));
    }

    private KQ_GearItem AddEquippedItem()
    {
        var vItem = CreateGear(PlainSword, KQ_ItemGradeType.hero, iLevel: 12);
        Hero.EquipGEAR(vItem);
        AddSmall(vItem);
        return vItem;
    }

    /// <summary>Adds an item for each gear set. The slot shows in which set the item is equipped.</summary>
    private void AddItemsOfGearSets()
    {
        foreach (var eSet in KQ_CharacterDB.GearSets)
        {
            var vItem = CreateGear(PlainSword + 1 + (int)eSet, KQ_ItemGradeType.rare, iLevel: 9);
            Hero.EquipGEAR(vItem, eSet);
            AddSmall(vItem);
        }
    }

    /// <summary>Adds an item that is new, locked, and equipped in all gear sets.</summary>
    private KQ_GearItem AddItemWithAllMarks()
    {
        var vItem = CreateGear(AncientSword + 7, KQ_ItemGradeType.mythology, iLevel: 40, iReinforcement: 15);
        vItem.a_bLock = true;
        vItem.a_bNew = true;
        Hero.EquipGearAll(vItem);
        AddSmall(vItem);
        return vItem;
    }

    /// <summary>Adds small slots that compare, are selected, sell their item, are empty or contain gold.</summary>
    private void AddSpecialSmallSlots(KQ_GearItem vEquippedItem, KQ_GearItem vItemWithAllMarks)
    {
        AddSmall(CreateGear(PlainSword, KQ_ItemGradeType.normal, iLevel: 1), bCompare: true);
        AddSmall(CreateGear(PlainSword + 200, KQ_ItemGradeType.ancient, iLevel: 7, iReinforcement: 2), bCompare: true)
            .SetSelected(true);
        AddSmall(vEquippedItem).SetMaterialSetEnabled(true);
        var vSoldSlot = AddSmall(vEquippedItem);
        vSoldSlot.SetMaterialSetEnabled(true);
        vSoldSlot.SetMaterialSellPrice(vEquippedItem.SalePrice);
        AddSmall(vItemWithAllMarks).EmptyItemUI();
        AddSlot(KQ_Constant.m_strItemSmallUI, m_vSmall).ResetRecourceItem(KQ_ResourceType.gold, 2_500_000);
    }

    /// <summary>Adds slots that also show the name of the item, in the states that they have in other menus.</summary>
    private void AddNamedSlots(KQ_GearItem vEquippedItem, KQ_GearItem vItemWithAllMarks)
    {
        AddNamed(vItemWithAllMarks);
        AddNamed(CreateGear(PlainSword + 5, KQ_ItemGradeType.rare, iLevel: 1)).a_vAutoSell = true;
        AddNamed(CreateGear(PlainSword + 2, KQ_ItemGradeType.rare, iLevel: 1))
            .ResetStagePrepareItem(KQ_ItemGradeType.normal, KQ_ItemGradeType.rare);
        AddNamed(vEquippedItem)
            .ResetResourceItemUI(new KQ_RandomResourceItem { m_eType = KQ_ResourceType.ice_halcon, m_iValue = 15 });
        AddNamed(vEquippedItem).ActiveBackSprite(true, 0);
    }

    /// <summary>Removes all slots and hides the panels.</summary>
    private void Clear()
    {
        m_vPanels.SetActive(false);
        m_vComparison.SetActive(false);
        foreach (var vGrid in (Grid[])[m_vSmall, m_vNamed, m_vRows])
            vGrid.Items.ForEach(vCell => vCell.Destroy());
    }

    private KQ_ItemCtrl AddSmall(KQ_GearItem vItem, bool bCompare = false)
    {
        var vSlot = AddSlot(KQ_Constant.m_strItemSmallUI, m_vSmall);
        vSlot.a_eUIType = KQ_EventUIType.sell_all;
        vSlot.ResetITEM(vItem, KQ_InventoryIconType.small, bCompare);
        return vSlot;
    }

    private KQ_ItemCtrl AddNamed(KQ_GearItem vItem)
    {
        var vSlot = AddSlot(KQ_ItemCtrl.NamedTemplate, m_vNamed);
        vSlot.ResetITEM(vItem, KQ_InventoryIconType.big);
        return vSlot;
    }
}
