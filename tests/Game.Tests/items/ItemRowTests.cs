using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Game.Tests;

/// <summary>Tests how the tables of items are read, and the lists that the game makes from them.</summary>
public class ItemRowTests : RecordTest
{
    [Fact]
    public void Stats_of_an_item_are_counted_from_one_and_empty_columns_are_skipped()
    {
        Fill(KQ_ChartType.Item, "iID,btUseStat0,btUseStat1,btUseStat2\n1,0,3,1");

        // Of the three columns, the first is empty. The others contain 3 for health and 1 for the attack value.
        Assert.Equal([KQ_StatType.HP, KQ_StatType.AP], KQ_ItemData.GetItemData(1)!.a_vUseSTATs);
    }

    [Fact]
    public void An_item_without_a_part_of_the_body_is_not_gear()
    {
        Fill(KQ_ChartType.Item, "iID\n1");

        var row = KQ_ItemData.GetItemData(1)!;

        // An empty row has neither a part nor an element, and its factor for costs is 1.
        Assert.Equal(KQ_EquipPart.none, row.a_eEquipPartID);
        Assert.Equal(KQ_ElementType.None, row.a_eElementType);
        Assert.Equal(1, row.a_fCostRate);
        Assert.Null(KQ_ItemBase.CreateItem<KQ_GearItem>(row));
    }

    [Fact]
    public void An_item_group_without_a_set_bonus_has_no_stat_for_it()
    {
        const int groupWithoutBonus = 7;
        const int noStat = 254;

        // The group has no value in the column for this stat.
        Assert.Equal(noStat, (int)KQ_ItemGroupData.GetItemGroupData(groupWithoutBonus)!.a_eSetStat1);
    }

    /// <summary>
    /// Halcons are stones that raise the grade of an item. The upgrades from one grade to the next cost 10, 20, 40, 80,
    /// 160 and 320 of them. Above that, there is none. A negative amount is not enough for any grade.
    /// </summary>
    [Theory]
    [InlineData(-1, none, normal)]
    [InlineData(20, rare, hero)]
    [InlineData(25, rare, hero)]
    [InlineData(500, mythology, mythology)]
    public void Owned_halcons_determine_the_highest_possible_upgrade_and_the_next_one_to_save_for(
        int halcons,
        KQ_ItemGradeType expectedPossibleUpgrade,
        KQ_ItemGradeType expectedNextUpgrade
    )
    {
        Assert.Equal(expectedPossibleUpgrade, KQ_ItemGradeData.GetPossibleGradeType(halcons));
        Assert.Equal(expectedNextUpgrade, KQ_ItemGradeData.GetNextGoalGradeType(halcons));
    }

    [Fact]
    public void Bonus_stats_are_listed_for_the_classes_and_parts_that_can_have_them()
    {
        // Classes and parts are bit masks. The first row is for the second class, and for the parts 0, 1 and 9. The
        // second row is for a class that does not exist.
        const int group = 4;
        Fill(
            KQ_ChartType.ItemOption,
            $"iID,iGroupID,btStatID,iClassCode,iItemKindCode\n1,{group},1,2,{1 + 2 + 512}\n2,{group},1,8,1023"
        );

        Assert.Equal([0, 1, 9], PartsWithBonusStats(KQ_ClassType.saber));
        Assert.Empty(PartsWithBonusStats(KQ_ClassType.burster));

        // Only classes that exist have a list.
        Assert.Equal([KQ_ClassType.burster, KQ_ClassType.saber], KQ_ItemOptionData.a_dicOptionBundle.Keys);

        static IEnumerable<int> PartsWithBonusStats(KQ_ClassType kind) =>
            KQ_ItemOptionData
                .a_dicOptionBundle[kind]
                .Index()
                .Where(part => part.Item.GetValueOrDefault(group)?.Length == 1)
                .Select(part => part.Index);
    }

    [Fact]
    public void Lists_of_items_contain_each_row_only_once_after_the_tables_were_loaded_again()
    {
        LoadTablesAgain();

        // The book contains the ten pieces of the fire set. The others are the ten of the ice set, and an item that is
        // no gear.
        Assert.Equal(10, KQ_ItemData.a_vBookItemData.Count);
        Assert.Equal(11, KQ_ItemData.a_vSpecialItemData.Count);

        // Of the groups without a category, only the one for the chemistry of ordinary gear is listed.
        var groupsOfCategories = KQ_ItemGroupData.a_dicCategoryDATA;
        Assert.Equal([10001], groupsOfCategories[KQ_InfluenceType.None].Select(group => group.a_iID));
        Assert.Equal([FireSet, IceSet], groupsOfCategories[KQ_InfluenceType.Andarasa].Select(group => group.a_iID));
    }

    [Fact]
    public void Reinforcement_steps_are_counted_from_one()
    {
        LoadTablesAgain();

        // The table has two rows, with the IDs 10 and 20.
        Assert.Null(KQ_ReinforceData.GetData(0));
        Assert.Equal(10, KQ_ReinforceData.GetData(1)?.a_iID);
        Assert.Equal(20, KQ_ReinforceData.GetData(2)?.a_iID);
        Assert.Null(KQ_ReinforceData.GetData(3));
    }

    /// <summary>
    /// Equipped items can strengthen each other. This is called chemistry. The table says between which parts of the
    /// body it exists.
    /// </summary>
    [Fact]
    public void Each_part_lists_itself_and_then_the_parts_with_which_it_has_chemistry()
    {
        LoadTablesAgain();

        // The table contains the pairs 0 and 1, 0 and 9, 2 and 0.
        var partners = KQ_ItemChemiData.GetChemiData();
        Assert.Equal([0, 1, 9], partners[0]);
        Assert.Equal([1], partners[1]);
        Assert.Equal([2, 0], partners[2]);
    }

    [Fact]
    public void Drops_never_come_from_entries_without_weight_or_item_or_of_another_class()
    {
        // The group has three entries: a fire weapon, an ice item without a weight, and an item that does not exist.
        var group = KQ_ItemGroupData.GetItemGroupData(7)!;

        // Without a class, any item could drop. But only the first entry is valid.
        for (int draw = 0; draw < 50; draw++)
            Assert.Equal(FireSet, group.PickITEM(vClass: null)?.a_iID);

        // The fire weapon is for bursters.
        Assert.Null(group.PickITEM(KQ_ClassData.GetClassData(KQ_ClassType.saber)));

        var groupWithoutEntries = KQ_ItemGroupData.GetItemGroupData(FireSet)!;
        Assert.Null(groupWithoutEntries.PickITEM(vClass: null));
    }

    /// <summary>Fills any table, because that loads all of them again.</summary>
    private void LoadTablesAgain() => Fill(KQ_ChartType.Chapter, "iID\n1\n2");
}
