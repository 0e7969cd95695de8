using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Game.Tests;

public class ItemRowTests : RecordTest
{
    [Fact]
    public void Item_stat_values_count_from_one_and_missing_columns_mean_none()
    {
        Fill(KQ_ChartType.Item, "iID,btUseStat0,btUseStat1,btUseStat2\n1,0,3,1");

        var item = KQ_ItemData.GetItemData(1)!;
        Assert.Equal([KQ_StatType.HP, KQ_StatType.AP], item.a_vUseSTATs);
        Assert.Equal(
            (KQ_EquipPart.none, KQ_ElementType.None, 1f),
            (item.a_eEquipPartID, item.a_eElementType, item.a_fCostRate)
        );
        Assert.Null(KQ_ItemBase.CreateItem<KQ_GearItem>(item));
        Assert.Equal(254, (int)KQ_ItemGroupData.GetItemGroupData(7)!.a_eSetStat1);
    }

    [Theory]
    [InlineData(25, rare, hero)]
    [InlineData(20, rare, hero)]
    [InlineData(500, mythology, mythology)]
    [InlineData(-1, none, normal)]
    public void Owned_stones_determine_the_possible_grade_and_the_next_goal(
        int stones,
        KQ_ItemGradeType possible,
        KQ_ItemGradeType goal
    ) =>
        Assert.Equal(
            (possible, goal),
            (KQ_ItemGradeData.GetPossibleGradeType(stones), KQ_ItemGradeData.GetNextGoalGradeType(stones))
        );

    [Fact]
    public void Item_indexes_contain_each_row_once_after_repeated_table_loads()
    {
        Fill(KQ_ChartType.ItemOption, "iID,iGroupID,btStatID,iClassCode,iItemKindCode\n1,4,1,2,515\n2,4,1,8,1023");

        var bundle = KQ_ItemOptionData.a_dicOptionBundle;
        Assert.Equal([KQ_ClassType.burster, KQ_ClassType.saber], bundle.Keys);
        Assert.All(bundle[KQ_ClassType.burster], Assert.Empty);
        Assert.Equal(
            [1, 1, 0, 0, 0, 0, 0, 0, 0, 1],
            bundle[KQ_ClassType.saber].Select(groups => groups.GetValueOrDefault(4)?.Length ?? 0)
        );
        Assert.Equal((10, 11), (KQ_ItemData.a_vBookItemData.Count, KQ_ItemData.a_vSpecialItemData.Count));
        Assert.Equal([10001], KQ_ItemGroupData.a_dicCategoryDATA[KQ_InfluenceType.None].Select(group => group.a_iID));
        Assert.Equal(
            [FireSet, IceSet],
            KQ_ItemGroupData.a_dicCategoryDATA[KQ_InfluenceType.Andarasa].Select(group => group.a_iID)
        );
        Assert.Equal(
            [null, 10, 20, null],
            Enumerable.Range(0, 4).Select(step => KQ_ReinforceData.GetData(step)?.a_iID)
        );
        Assert.Equal(
            [
                [0, 1, 9],
                [1],
                [2, 0],
            ],
            KQ_ItemChemiData.GetChemiData()[..3]
        );
    }

    [Fact]
    public void Drops_never_come_from_entries_without_weight_or_item_or_of_another_class()
    {
        var group = KQ_ItemGroupData.GetItemGroupData(7)!;

        Assert.All(Enumerable.Range(0, 50), _ => Assert.Equal(FireSet, group.PickITEM(null)?.a_iID));
        Assert.Null(group.PickITEM(KQ_ClassData.GetClassData(KQ_ClassType.saber)));
        Assert.Null(KQ_ItemGroupData.GetItemGroupData(FireSet)!.PickITEM(null));
    }
}
