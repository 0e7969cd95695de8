namespace Orvane.Dev;

/// <summary>
/// The developers' scene "dev_items": the item slot in every state. It plays the inventory, for which slots show more.
/// </summary>
public sealed partial class ItemShowcase : KQ_UIBase, IInventoryScreen
{
    private const int AncientSet = 21101;
    private const int AncientSword = 2110100;
    private const int PlainSword = 100100;

    [Needed]
    public Grid m_vSmall = null!;

    [Needed]
    public Grid m_vNamed = null!;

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

    public void ShowStates()
    {
        Clear();
        foreach (var eGrade in Enum.GetValues<KQ_ItemGradeType>()[..(int)KQ_ItemGradeType.count])
            Small(Gear(AncientSword + (int)eGrade % 5 * 100, eGrade, 1 + (int)eGrade * 5));
        foreach (int iStep in (int[])[3, 10, 11, 16, 20])
            Small(Gear(AncientSword + 100_000, KQ_ItemGradeType.legend, 20, iStep));

        var vWorn = Gear(PlainSword, KQ_ItemGradeType.hero, 12);
        Hero.EquipGEAR(vWorn);
        Small(vWorn);
        foreach (var eSet in KQ_CharacterDB.GearSets)
        {
            var vPart = Gear(PlainSword + 1 + (int)eSet, KQ_ItemGradeType.rare, 9);
            Hero.EquipGEAR(vPart, eSet);
            Small(vPart);
        }

        var vCrowded = Gear(AncientSword + 7, KQ_ItemGradeType.mythology, 40, 15);
        (vCrowded.a_bLock, vCrowded.a_bNew) = (true, true);
        Hero.EquipGearAll(vCrowded);
        Small(vCrowded);
        Small(Gear(PlainSword, KQ_ItemGradeType.normal, 1), true);
        Small(Gear(PlainSword + 200, KQ_ItemGradeType.ancient, 7, 2), true).SetChosen(true);
        Small(vWorn).SetMaterialSetEnabled(true);
        var vSold = Small(vWorn);
        vSold.SetMaterialSetEnabled(true);
        vSold.SetMaterialSellPrice(vWorn.SalePrice);
        Small(vCrowded).EmptyItemUI();
        Slot(KQ_Constant.m_strItemSmallUI, m_vSmall).ResetRecourceItem(KQ_ResourceType.gold, 2_500_000);

        Named(vCrowded);
        Named(Gear(PlainSword + 5, KQ_ItemGradeType.rare, 1)).a_vAutoSell = true;
        Named(Gear(PlainSword + 2, KQ_ItemGradeType.rare, 1))
            .ResetStagePrepareItem(KQ_ItemGradeType.normal, KQ_ItemGradeType.rare);
        Named(vWorn)
            .ResetResourceItemUI(new KQ_RandomResourceItem { m_eType = KQ_ResourceType.ice_halcon, m_iValue = 15 });
        Named(vWorn).ActiveBackSprite(true, 0);
        foreach (
            var vItem in (KQ_GearItem[])
                [vWorn, vCrowded, Gear(PlainSword, 0, 1), Gear(AncientSword, KQ_ItemGradeType.legend, 9)]
        )
        {
            Slot(KQ_Constant.m_strItemUI, m_vRows).ResetITEM(vItem, KQ_InventoryIconType.big, true);
        }
    }

    /// <summary>Up to four pictures of each icon type, of one ancient influence or, with 0, of plain gear.</summary>
    public void ShowPictures(int iInfluence)
    {
        Clear();
        var vTypes = Rows.Where(vRow =>
                (int)(KQ_ItemGroupData.GetItemGroupData(vRow.a_iSetGroup)?.a_eCategoryID ?? 0) == iInfluence
            )
            .DistinctBy(vRow => vRow.a_strIconSprite)
            .GroupBy(vRow => vRow.a_eIconType)
            .OrderBy(vType => vType.Key);
        foreach (
            var vRow in vTypes.SelectMany(vType =>
                vType.SkipLast(iInfluence == 0 ? 0 : (int)vType.Key % 4 * 2).TakeLast(4)
            )
        )
        {
            Small(Gear(vRow.a_iID, (KQ_ItemGradeType)((int)vRow.a_eIconType % 8), 1));
        }
    }

    public void ShowResources()
    {
        Clear();
        foreach (var vRow in KQ_GlobalChartMGR.a_inst.GetRows<KQ_ResourceData>(KQ_ChartType.Resource))
        {
            Slot(KQ_Constant.m_strItemSmallUI, m_vSmall)
                .ResetRecourceItem(vRow.a_eType, vRow.a_iID * vRow.a_iID % 1300);
        }

        var vCostumes = KQ_GlobalChartMGR.a_inst.GetRows<KQ_CostumeItemData>(KQ_ChartType.CostumeItem);
        foreach (var vRow in vCostumes.DistinctBy(vRow => vRow.a_strIconSprite))
        {
            var vPlace = Slot(KQ_Constant.m_strItemSmallUI, m_vSmall).m_vItemIcon;
            KQ_ResMGR.a_inst.a_vItemIconCtrl?.GetCostumeIcon(new KQ_CostumeItem { m_vCostumeItemData = vRow }, vPlace);
        }
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        SampleGame.Begin();
        Hero.a_dicAncientForce[AncientSet] = new KQ_AncientForce(AncientSet, true, false);
        ShowStates();
    }

    private static KQ_GearItem Gear(int iID, KQ_ItemGradeType eGrade, int iLevel, int iStep = 0)
    {
        var vItem = KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(iID))!;
        (vItem.a_eGrade, vItem.a_iUpgrade, vItem.a_iReinforce) = (eGrade, iLevel, iStep);
        vItem.CreateOption();
        vItem.CreateItemSkill();
        vItem.UpdateSTATs();
        return vItem;
    }

    private static KQ_ItemCtrl Slot(string strTemplate, Grid vGrid) =>
        KQ_ResMGR.a_inst.Load<SceneObject>(strTemplate)!.Clone(vGrid.Owner).Get<KQ_ItemCtrl>()!;

    private void Clear()
    {
        m_vPanels.SetActive(false);
        m_vComparison.SetActive(false);
        foreach (var vGrid in (Grid[])[m_vSmall, m_vNamed, m_vRows])
            vGrid.Items.ForEach(vCell => vCell.Destroy());
    }

    private KQ_ItemCtrl Small(KQ_GearItem vItem, bool bCompare = false)
    {
        var vSlot = Slot(KQ_Constant.m_strItemSmallUI, m_vSmall);
        vSlot.a_eUIType = KQ_EventUIType.sell_all;
        vSlot.ResetITEM(vItem, KQ_InventoryIconType.small, bCompare);
        return vSlot;
    }

    private KQ_ItemCtrl Named(KQ_GearItem vItem)
    {
        var vSlot = Slot(KQ_ItemCtrl.NamedTemplate, m_vNamed);
        vSlot.ResetITEM(vItem, KQ_InventoryIconType.big);
        return vSlot;
    }
}
