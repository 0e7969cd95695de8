using static Orvane.Game.KQ_StatType;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the values of items that players own. Items are described by the columns of a reply: "Upgrade" is the level of
/// an item, and "Grade" is counted from 0. Their stats grow with their core level.
/// </summary>
public class OwnedItemTests : RecordTest
{
    /// <summary>Half of this bonus on the attack value is what the best item could have.</summary>
    private const string HalfAttackBonus = "OptionID0=11;OptionRateID0=0.5";

    /// <summary>The core level determines how strong an item is. "Upgrade" is the level of the item.</summary>
    [Fact]
    public void The_core_level_of_an_item_grows_with_its_grade_level_and_reinforcement()
    {
        // The item's row adds 5. This grade adds 10, and 1.5 for each further level. The sum is rounded down.
        Assert.Equal(5 + 10, CoreLevel("Grade=1;Upgrade=1"));
        Assert.Equal(5 + 10 + 4, CoreLevel("Grade=1;Upgrade=4"));

        // The second reinforcement adds 7. There is no third one.
        Assert.Equal(5 + 10 + 4 + 7, CoreLevel("Grade=1;Upgrade=4;Reinforce=2"));
        Assert.Equal(5 + 10 + 4, CoreLevel("Grade=1;Upgrade=4;Reinforce=3"));

        // Without a valid grade, nothing else counts.
        const string unknownGrade = "Grade=9;Upgrade=4;Reinforce=2";
        Assert.Equal(1, CoreLevel(unknownGrade));

        static int CoreLevel(string item) => Gear(IceSet, item).GetCoreLevel();
    }

    [Fact]
    public void The_experience_for_the_next_level_depends_only_on_grade_and_level()
    {
        var item = Gear(IceSet, "Grade=1;Upgrade=4;Reinforce=2");

        // The experience is computed from this core level. The item's row counts as 1 in it, and the reinforcement not
        // at all.
        Assert.Equal(1 + 10 + 4, item.GetItemCoreLevel(bWithRowAndReinforce: false));
    }

    [Fact]
    public void The_core_level_is_computed_in_single_precision()
    {
        // Ten levels after the first add 0.7 each. 10 * 0.7f is 7 as a float and 6.9999999 as a double.
        Fill(KQ_ChartType.ItemGrade, "iID,fCoreINC\n1,0.7");

        // The item's row adds 5.
        Assert.Equal(5 + 7, Gear(IceSet, "Upgrade=11").GetCoreLevel());
    }

    [Fact]
    public void The_grade_limits_the_number_of_stats_and_bonus_stats_are_added_on_top()
    {
        const int coreLevel = 15;
        const string fullHealthBonus = "OptionID1=123;OptionRateID1=1";
        var item = Gear(IceSet, $"Grade=1;Upgrade=1;{HalfAttackBonus};{fullHealthBonus}");

        // For each core level, an item has 50 of its stat, and 25 of a full bonus stat. AP is the attack value.
        Assert.Equal(coreLevel * 50, item.a_iPureMainSTAT);
        Assert.Equal(coreLevel * 50 + coreLevel * 25 / 2, item.GetSTAT(AP));
        Assert.Equal(coreLevel * 25, item.GetSTAT(HP));

        // The item's row also has a defence, but an item of this grade has only one stat.
        Assert.Equal(0, item.GetSTAT(DP));
    }

    [Fact]
    public void The_smithy_can_show_the_stats_that_an_item_would_have()
    {
        var item = Gear(IceSet, "Grade=0;Upgrade=1");

        int attack = item.GetItemVirtualSTAT(AP, KQ_ItemGradeType.advanced, iUpgrade: 3, iReinforce: 2);

        // The row of the item adds 5, the grade 10, the two further levels 3, and the second reinforcement 7.
        const int coreLevel = 5 + 10 + 3 + 7;
        Assert.Equal(coreLevel * 50, attack);
    }

    [Fact]
    public void Only_legendary_items_have_a_skill_and_only_if_their_row_names_one()
    {
        const string legendary = "Grade=5;Reinforce=2";

        // The skill has 100 attack for each core level: 2 of the item's row, and 7 of the reinforcement.
        Assert.Equal(9 * 100, Gear(FireSet, legendary).a_vItemSkill?.GetSTAT(AP));

        // The first item is one grade too low, and the row of the other names no skill.
        Assert.Null(Gear(FireSet, "Grade=4").a_vItemSkill);
        Assert.Null(Gear(IceSet, legendary).a_vItemSkill);
    }

    [Fact]
    public void An_item_is_sent_to_the_service_with_its_bonus_stats_in_order_and_zeros_for_missing_ones()
    {
        const string unknownBonus = "OptionID0=404";
        var item = Gear(
            IceSet,
            "GUID=5000000000;Grade=2;Upgrade=3;EXP=4;Transcendence=1;Reinforce=2;Lock=1;"
                + $"{unknownBonus};OptionID1=123;OptionRateID1=0.9999;OptionID2=11;OptionRateID2=0.523"
        );
        var copy = Gear(IceSet);
        copy.FromJSON(item.ToJSON());

        // v5 is the GUID, and v6 the kind of the item. v7 to v12 are its experience, grade, level, transcendence,
        // reinforcement and lock.
        //
        // The last three numbers are bonus stats: their rate in thousandths, followed by their ID of three digits.
        // 0.523f * 1000 is 523 as a float and 522.99999 as a double.
        Assert.Equal(
            "v5=5000000000 v6=600 v7=4 v8=2 v9=3 v10=1 v11=2 v12=1 v16=999123 v17=523011 v18=0",
            Plain(copy.ToAPI())
        );
    }

    [Fact]
    public void The_service_can_also_get_the_bonus_stats_of_an_item_as_pairs_of_an_ID_and_a_rate()
    {
        var item = Gear(IceSet, "OptionID0=123;OptionRateID0=0.9999;OptionID1=11;OptionRateID1=0.523");

        // The pairs begin with column v9. The item has no third bonus stat, so the last pair contains zeros.
        var columns = item.ToAPIOption(JsonNode.Object(), iFirstIndex: 9);
        Assert.Equal("v9=123 v10=0.9999 v11=11 v12=0.523 v13=0 v14=0", Plain(columns));
    }

    [Fact]
    public void Of_two_equal_bonus_stats_on_the_item_of_another_player_the_first_counts()
    {
        var item = Gear(FireSet);

        // This method reads the items of other players. Both bonuses are for the attack value.
        item.Parse(Row("Grade=5;OptionID0=11;OptionRateID0=1;OptionID1=11;OptionRateID1=0.5"));

        // The core level is 2: 50 of the item itself and 25 of the bonus for each.
        Assert.Equal(2 * (50 + 25), item.GetSTAT(AP));
    }

    [Fact]
    public void Items_of_other_players_have_no_lock_and_no_skill_and_use_no_random_draws()
    {
        var item = Gear(FireSet);

        // Find out which random number comes next, and go back to it.
        KQ_Util.RandomSeed(5);
        int nextDraw = KQ_Util.Random();
        KQ_Util.RandomSeed(5);

        // This method reads the items of other players.
        item.Parse(Row("Grade=5;Lock=1"));

        Assert.False(item.a_bLock);
        Assert.Null(item.a_vItemSkill);

        // The next random number is the same as without the item.
        Assert.Equal(nextDraw, KQ_Util.Random());
    }

    [Fact]
    public void One_in_ten_new_items_has_a_third_bonus_stat()
    {
        const int items = 2000;
        const int tolerance = 50;
        KQ_Util.RandomSeed(1);
        var counts = new List<int>();
        for (int i = 0; i < items; i++)
            counts.Add(DrawBonusStats().Count);

        Assert.All(counts, count => Assert.InRange(count, 2, 3));

        // The number is random, but with so many items it is close to a tenth.
        int itemsWithThree = counts.Count(count => count == 3);
        Assert.InRange(itemsWithThree, items / 10 - tolerance, items / 10 + tolerance);
    }

    [Fact]
    public void An_item_gets_fewer_bonus_stats_if_there_are_no_different_ones()
    {
        // Both rows are for the attack value.
        Fill(KQ_ChartType.ItemOption, "iID,iGroupID,btStatID,iClassCode,iItemKindCode\n1,1,1,1,1\n2,2,1,1,1");

        Assert.Equal([AP], DrawBonusStats());
    }

    /// <summary>"Upgrade" is the level of an item. The worse item can lead only in what counts less.</summary>
    [Theory]
    [InlineData("Grade=2;Upgrade=1", "Grade=1;Upgrade=20")]
    [InlineData("Upgrade=2", "Upgrade=1;Reinforce=2")]
    [InlineData("Reinforce=1", "OptionID0=11;OptionRateID0=1")]
    [InlineData("OptionID0=11;OptionRateID0=0.1", "Grade=0")]
    public void The_better_item_has_the_higher_grade_then_level_then_reinforcement_then_bonus(
        string better,
        string worse
    )
    {
        Assert.Equal(1, Gear(IceSet, better).CompareTo(Gear(IceSet, worse)));
        Assert.Equal(-1, Gear(IceSet, worse).CompareTo(Gear(IceSet, better)));
    }

    [Fact]
    public void Items_are_equally_good_if_the_sum_of_their_bonuses_is_the_same()
    {
        var withTwoQuarters = Gear(IceSet, "OptionID0=11;OptionRateID0=0.25;OptionID1=21;OptionRateID1=0.25");

        // The other item has one bonus of a half.
        Assert.Equal(0, withTwoQuarters.CompareTo(Gear(IceSet, HalfAttackBonus)));
    }

    /// <summary>The classes of an item are a bit mask: 1 for bursters, 2 for sabers and 4 for blades.</summary>
    [Theory]
    [InlineData(0, "Nobody")]
    [InlineData(1 + 4, "Burster,Blade")]
    [InlineData(1 + 2 + 4, "All")]
    public void An_item_lists_the_classes_that_can_equip_it(int classes, string expectedText)
    {
        Localization.Load(
            "key,한국어,English\na,Burster,Burster\nb,,\nc,Blade,Blade\n"
                + "text_key_ui_allclass,All,All\ntext_key_ui_notclass,Nobody,Nobody"
        );
        Fill(KQ_ChartType.Class, "iID,strNameKey\n1,a\n2,b\n3,c");
        Fill(KQ_ChartType.Item, $"iID,btType,iClass\n1,0,{classes}");
        OwnHero();

        Assert.Equal(expectedText, Gear(1).GetWearableClass());
    }

    private static List<KQ_StatType> DrawBonusStats()
    {
        var item = Gear(FireSet);
        item.CreateOption();
        return [.. item.a_dicItemOptions.Keys];
    }
}
