using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Game.Tests;

/// <summary>Tests how the tables of items are read, and the lists that the game makes from them.</summary>
public class ItemRowTests : RecordTest
{
    [Fact]
    public void An_item_has_the_stats_of_its_row_in_their_order()
    {
        // In this table, 1 is the attack value, 3 is health, and 0 is no stat.
        ReplaceTable(
            KQ_ChartType.Item,
            """
            iID,btUseStat0,btUseStat1,btUseStat2
            1,0,3,1
            """
        );

        Assert.Equal([KQ_StatType.HP, KQ_StatType.AP], KQ_ItemData.GetItemData(1)!.a_vUseSTATs);
    }

    [Fact]
    public void An_item_without_a_type_is_not_gear()
    {
        // This table has only IDs. The type of gear is 0, so a missing type must not be read as 0.
        ReplaceTable(KQ_ChartType.Item, "iID\n1");

        Assert.Null(KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.GetItemData(1)));
    }

    [Fact]
    public void Without_values_in_its_row_an_item_has_no_equip_part_no_element_and_the_normal_price()
    {
        const int normalPriceFactor = 1;
        ReplaceTable(KQ_ChartType.Item, "iID\n1");

        var row = KQ_ItemData.GetItemData(1)!;

        Assert.Equal(KQ_EquipPart.none, row.a_eEquipPartID);
        Assert.Equal(KQ_ElementType.None, row.a_eElementType);
        Assert.Equal(normalPriceFactor, row.a_fCostRate);
    }

    [Fact]
    public void An_item_group_without_a_set_bonus_has_no_stat_for_it()
    {
        const int noStat = 254;
        ReplaceTable(KQ_ChartType.ItemGroup, "iID\n7");

        Assert.Equal(noStat, (int)KQ_ItemGroupData.GetItemGroupData(7)!.a_eSetStat1);
    }

    /// <summary>
    /// The upgrade of an item to the next grade costs halcons: nothing for a normal item, 20 for a rare one, 40 for the
    /// next grade (hero), and 320 for the last one that can be upgraded (mythology).
    /// </summary>
    [Theory]
    [InlineData(-1, none)] // Not even enough for a normal item.
    [InlineData(20, rare)]
    [InlineData(39, rare)] // One too few for the grade "hero".
    [InlineData(500, mythology)] // Enough for all grades.
    public void Owned_halcons_determine_the_highest_grade_that_can_be_upgraded(
        int halcons,
        KQ_ItemGradeType expectedGrade
    ) => Assert.Equal(expectedGrade, KQ_ItemGradeData.GetPossibleGradeType(halcons));

    [Theory]
    [InlineData(-1, normal)]
    [InlineData(20, hero)]
    [InlineData(39, hero)]
    [InlineData(500, mythology)] // Enough for all grades, so the last one stays the goal.
    public void The_player_saves_halcons_for_the_lowest_grade_whose_upgrade_is_still_too_expensive(
        int halcons,
        KQ_ItemGradeType expectedGrade
    ) => Assert.Equal(expectedGrade, KQ_ItemGradeData.GetNextGoalGradeType(halcons));

    /// <summary>The table has bit masks for the classes and the parts of the body that can have a bonus stat.</summary>
    [Fact]
    public void Bonus_stats_are_listed_for_the_classes_and_parts_that_can_have_them()
    {
        const int sabers = 0b10;
        const int parts0And1And9 = 0b10_0000_0011;

        ReplaceTable(KQ_ChartType.ItemOption, $"iID,btStatID,iClassCode,iItemKindCode\n1,1,{sabers},{parts0And1And9}");

        Assert.Equal([0, 1, 9], PartsWithBonusStats(KQ_ClassType.saber));
        Assert.Empty(PartsWithBonusStats(KQ_ClassType.burster));
    }

    [Fact]
    public void Bonus_stats_of_unknown_classes_are_not_listed()
    {
        const int unknownClass = 0b1000;
        const int allParts = 0b11_1111_1111;

        ReplaceTable(KQ_ChartType.ItemOption, $"iID,btStatID,iClassCode,iItemKindCode\n1,1,{unknownClass},{allParts}");

        // In this test, there are only two classes.
        Assert.Equal([KQ_ClassType.burster, KQ_ClassType.saber], KQ_ItemOptionData.a_dicOptionBundle.Keys);
        Assert.Empty(PartsWithBonusStats(KQ_ClassType.burster));
        Assert.Empty(PartsWithBonusStats(KQ_ClassType.saber));
    }

    [Fact]
    public void The_item_book_lists_only_the_items_that_are_marked_for_it()
    {
        ReplaceTable(
            KQ_ChartType.Item,
            """
            iID,btBook
            1,1
            2,0
            """
        );

        Assert.Equal([1], KQ_ItemData.a_vBookItemData.Select(row => row.a_iID));

        // All other items are in a list of their own.
        Assert.Equal([2], KQ_ItemData.a_vSpecialItemData.Select(row => row.a_iID));
    }

    [Fact]
    public void Item_sets_are_listed_by_their_category()
    {
        var setsByCategory = KQ_ItemGroupData.a_dicCategoryDATA;

        // In this test, there is only one category with sets.
        Assert.Equal([FireSet, IceSet], setsByCategory[KQ_InfluenceType.Andarasa].Select(set => set.a_iID));

        // Ordinary gear belongs to no set. Instead, all ordinary gear of a class is one group. In this test, only the
        // class "burster" has such a group.
        Assert.Equal(
            [KQ_ItemGroupData.BursterChemiGroupID],
            setsByCategory[KQ_InfluenceType.None].Select(group => group.a_iID)
        );
    }

    [Fact]
    public void Loading_the_tables_again_does_not_repeat_items_and_sets_in_their_lists()
    {
        int itemsInBook = KQ_ItemData.a_vBookItemData.Count;
        int otherItems = KQ_ItemData.a_vSpecialItemData.Count;
        int sets = KQ_ItemGroupData.a_dicCategoryDATA[KQ_InfluenceType.Andarasa].Count;

        LoadTablesAgain();

        Assert.Equal(itemsInBook, KQ_ItemData.a_vBookItemData.Count);
        Assert.Equal(otherItems, KQ_ItemData.a_vSpecialItemData.Count);
        Assert.Equal(sets, KQ_ItemGroupData.a_dicCategoryDATA[KQ_InfluenceType.Andarasa].Count);
    }

    [Fact]
    public void Reinforcement_steps_are_counted_from_one()
    {
        ReplaceTable(KQ_ChartType.Reinforce, "iID\n10\n20");

        Assert.Null(KQ_ReinforceData.GetData(0));
        Assert.Equal(10, KQ_ReinforceData.GetData(1)?.a_iID);
        Assert.Equal(20, KQ_ReinforceData.GetData(2)?.a_iID);
        Assert.Null(KQ_ReinforceData.GetData(3));
    }

    /// <summary>Items on two parts of the body can strengthen each other. This is called chemistry.</summary>
    [Fact]
    public void Each_part_lists_itself_and_then_the_parts_with_which_it_has_chemistry()
    {
        ReplaceTable(
            KQ_ChartType.ItemChemi,
            """
            iID,iPartOne,iPartTwo
            1,0,1
            2,0,9
            3,2,0
            """
        );

        // Each pair is listed only for its first part.
        int[][] partners = KQ_ItemChemiData.GetChemiData();
        Assert.Equal([0, 1, 9], partners[0]);
        Assert.Equal([1], partners[1]);
        Assert.Equal([2, 0], partners[2]);
    }

    [Fact]
    public void Items_without_a_weight_and_unknown_items_never_drop()
    {
        const int unknownItem = 404;
        var drops = CreateDropGroup((FireSet, Weight: 30), (IceSet, Weight: 0), (unknownItem, Weight: 50));

        // Drops are random, so one would not prove much.
        for (int draw = 0; draw < 50; draw++)
            Assert.Equal(FireSet, drops.PickITEM(vClass: null)?.a_iID);
    }

    [Fact]
    public void Items_for_other_classes_do_not_drop()
    {
        const int weaponForBursters = FireSet;
        var drops = CreateDropGroup((weaponForBursters, Weight: 30));

        Assert.Null(drops.PickITEM(KQ_ClassData.GetClassData(KQ_ClassType.saber)));
    }

    [Fact]
    public void A_group_without_items_drops_nothing() => Assert.Null(CreateDropGroup().PickITEM(vClass: null));

    /// <summary>Returns the parts of the body on which items of a class can have the only bonus stat.</summary>
    private static IEnumerable<int> PartsWithBonusStats(KQ_ClassType kind) =>
        KQ_ItemOptionData.a_dicOptionBundle[kind].Index().Where(part => part.Item.Count > 0).Select(part => part.Index);

    /// <summary>
    /// Creates a group of items from which drops are drawn. An item with a larger weight drops more often.
    /// </summary>
    private KQ_ItemGroupData CreateDropGroup(params (int Item, int Weight)[] entries)
    {
        const int group = 7;
        var rows = entries.Select((entry, index) => $"{index + 1},{group},{entry.Item},{entry.Weight}");
        ReplaceTable(KQ_ChartType.ItemExt, string.Join('\n', ["iID,iGroupID,iItemID,iRate", .. rows]));
        return KQ_ItemGroupData.GetItemGroupData(group)!;
    }

    /// <summary>Fills any table, because that loads all of them again.</summary>
    private void LoadTablesAgain() => ReplaceTable(KQ_ChartType.Chapter, "iID\n1\n2");
}
