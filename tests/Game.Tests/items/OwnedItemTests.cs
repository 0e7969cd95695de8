using static Orvane.Game.KQ_StatType;

namespace Orvane.Game.Tests;

public class OwnedItemTests : RecordTest
{
    [Theory]
    [InlineData("Grade=1;Upgrade=1", 15, 11)]
    [InlineData("Grade=1;Upgrade=4", 19, 15)]
    [InlineData("Grade=1;Upgrade=4;Reinforce=2", 26, 15)]
    [InlineData("Grade=1;Upgrade=4;Reinforce=3", 19, 15)]
    [InlineData("Grade=9;Upgrade=4;Reinforce=2", 1, 1)]
    public void An_items_core_level_adds_its_grade_level_and_reinforcement(
        string fields,
        int coreLevel,
        int withoutRowAndStep
    ) =>
        Assert.Equal(
            (coreLevel, withoutRowAndStep),
            (Gear(IceSet, fields).GetCoreLevel(), Gear(IceSet, fields).GetItemCoreLevel(false))
        );

    [Fact]
    public void The_core_level_is_computed_in_single_precision()
    {
        // 10 * 0.7f is 7 as a float and 6.9999999 as a double.
        Fill(KQ_ChartType.ItemGrade, "iID,fCoreINC\n1,0.7");

        Assert.Equal(12, Gear(IceSet, "Upgrade=11").GetCoreLevel());
    }

    [Fact]
    public void The_grade_limits_the_stats_of_an_item_and_bonus_stats_are_added_on_top()
    {
        var item = Gear(IceSet, "Grade=1;Upgrade=1;OptionID0=11;OptionRateID0=0.5;OptionID1=123;OptionRateID1=1");

        Assert.Equal(750, item.a_iPureMainSTAT);
        Assert.Equal(750 + 187, item.GetSTAT(AP));
        Assert.Equal(0, item.GetSTAT(DP));
        Assert.Equal(375, item.GetSTAT(HP));
        Assert.Equal(50 * 25, item.GetItemVirtualSTAT(AP, KQ_ItemGradeType.advanced, 3, 2));
    }

    [Fact]
    public void Legendary_items_have_a_skill_at_the_core_level_of_the_item()
    {
        Assert.Null(Gear(FireSet, "Grade=4").a_vItemSkill);
        Assert.Null(Gear(IceSet, "Grade=6").a_vItemSkill);
        Assert.Equal(900, Gear(FireSet, "Grade=5;Reinforce=2").a_vItemSkill?.GetSTAT(AP));
    }

    [Fact]
    public void Item_requests_list_bonus_stats_in_order_and_fill_the_rest_with_zeros()
    {
        var item = Gear(
            IceSet,
            "GUID=5000000000;Grade=2;Upgrade=3;EXP=4;Transcendence=1;Reinforce=2;Lock=1;"
                + "OptionID0=404;OptionID1=123;OptionRateID1=0.9999;OptionID2=11;OptionRateID2=0.523"
        );
        var copy = Gear(IceSet);
        copy.FromJSON(item.ToJSON());

        // 0.523f * 1000 is 523 as a float and 522.99999 as a double.
        Assert.Equal(
            "v5=5000000000 v6=600 v7=4 v8=2 v9=3 v10=1 v11=2 v12=1 v16=999123 v17=523011 v18=0",
            Plain(copy.ToAPI())
        );
        Assert.Equal("v9=123 v10=0.9999 v11=11 v12=0.523 v13=0 v14=0", Plain(item.ToAPIOption(JsonNode.Object(), 9)));
    }

    [Fact]
    public void Items_of_other_players_use_no_random_draws_and_keep_the_first_of_equal_bonus_stats()
    {
        var item = Gear(FireSet);
        KQ_Util.RandomSeed(5);
        int nextDraw = KQ_Util.Random();
        KQ_Util.RandomSeed(5);

        item.Parse(Row("Grade=5;Lock=1;OptionID0=11;OptionRateID0=1;OptionID1=11;OptionRateID1=0.5"));

        Assert.Equal((150, false, null), (item.GetSTAT(AP), item.a_bLock, item.a_vItemSkill));
        Assert.Equal(nextDraw, KQ_Util.Random());
    }

    [Fact]
    public void One_in_ten_new_items_has_a_third_bonus_stat()
    {
        KQ_Util.RandomSeed(1);
        var counts = Enumerable.Range(0, 2000).Select(_ => DrawnOptions().Count).ToList();

        Assert.All(counts, count => Assert.InRange(count, 2, 3));
        Assert.InRange(counts.Count(count => count == 3), 150, 250);
    }

    [Fact]
    public void An_item_gets_fewer_bonus_stats_if_its_group_has_no_new_one_left()
    {
        Fill(KQ_ChartType.ItemOption, "iID,iGroupID,btStatID,iClassCode,iItemKindCode\n1,1,1,1,1\n2,2,1,1,1");

        Assert.Equal([AP], DrawnOptions());
    }

    [Theory]
    [InlineData("Grade=2;Upgrade=1", "Grade=1;Upgrade=20", 1)]
    [InlineData("Upgrade=1;Reinforce=2", "Upgrade=2", -1)]
    [InlineData("Reinforce=1", "OptionID0=11;OptionRateID0=1", 1)]
    [InlineData("Grade=0", "OptionID0=11;OptionRateID0=0.1", -1)]
    [InlineData("OptionID0=11;OptionRateID0=0.25;OptionID1=21;OptionRateID1=0.25", "OptionID0=11;OptionRateID0=0.5", 0)]
    public void Items_are_compared_by_grade_level_reinforcement_and_bonus_ratings(
        string first,
        string second,
        int order
    ) => Assert.Equal(order, Gear(IceSet, first).CompareTo(Gear(IceSet, second)));

    [Theory]
    [InlineData(0, "Nobody")]
    [InlineData(5, "Burster,Blade")]
    [InlineData(7, "All")]
    public void An_item_lists_the_classes_that_can_equip_it(int classCode, string text)
    {
        Localization.Load(
            "key,한국어,English\na,Burster,Burster\nb,,\nc,Blade,Blade\n"
                + "text_key_ui_allclass,All,All\ntext_key_ui_notclass,Nobody,Nobody"
        );
        Fill(KQ_ChartType.Class, "iID,strNameKey\n1,a\n2,b\n3,c");
        Fill(KQ_ChartType.Item, $"iID,btType,iClass\n1,0,{classCode}");
        OwnHero();

        Assert.Equal(text, Gear(1).GetWearableClass());
    }

    private static List<KQ_StatType> DrawnOptions()
    {
        var item = Gear(FireSet);
        item.CreateOption();
        return [.. item.a_dicItemOptions.Keys];
    }
}
