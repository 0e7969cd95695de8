using static Orvane.Game.KQ_StatType;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the values of items that players own. Items are described by the columns of a reply: "Upgrade" is the level of
/// an item, and "Grade" is counted from 0. Their stats grow with their core level.
/// </summary>
public class OwnedItemTests : RecordTest
{
    /// <summary>A bonus on the attack value, half as large as it can be.</summary>
    private const string HalfAttackBonus = "OptionID0=11;OptionRateID0=0.5";

    // Classes that can equip an item. A table column combines these bits.
    private const int Bursters = 1;
    private const int Sabers = 2;
    private const int Blades = 4;

    /// <summary>The core level of an item determines how strong it is.</summary>
    [Fact]
    public void The_core_level_of_an_item_is_the_sum_for_its_kind_grade_level_and_reinforcement()
    {
        // The tables of this test contain these values.
        const int forKind = 5;
        const int forGrade = 10;
        const int forThreeLevels = 4; // Each level after the first adds 1.5. The sum is rounded down.
        const int forReinforcement = 7;

        var newItem = CreateGear(IceSet, "Grade=1;Upgrade=1");
        var improvedItem = CreateGear(IceSet, "Grade=1;Upgrade=4;Reinforce=2");

        Assert.Equal(forKind + forGrade, newItem.GetCoreLevel());
        Assert.Equal(forKind + forGrade + forThreeLevels + forReinforcement, improvedItem.GetCoreLevel());
    }

    [Fact]
    public void An_unknown_reinforcement_adds_nothing_to_the_core_level()
    {
        var item = CreateGear(IceSet, "Grade=1;Upgrade=4");

        // The table ends with the second reinforcement.
        var itemWithUnknownReinforcement = CreateGear(IceSet, "Grade=1;Upgrade=4;Reinforce=3");

        Assert.Equal(item.GetCoreLevel(), itemWithUnknownReinforcement.GetCoreLevel());
    }

    [Fact]
    public void An_item_of_an_unknown_grade_has_the_core_level_1()
    {
        const string unknownGrade = "Grade=9;Upgrade=4;Reinforce=2";

        Assert.Equal(1, CreateGear(IceSet, unknownGrade).GetCoreLevel());
    }

    /// <summary>
    /// The experience for the next level is computed from a simpler core level. For it, each kind of item counts as 1,
    /// and the reinforcement does not count.
    /// </summary>
    [Fact]
    public void The_experience_for_the_next_level_depends_only_on_grade_and_level()
    {
        const int forAnyKind = 1;
        const int forGrade = 10;
        const int forThreeLevels = 4;
        var item = CreateGear(FireSet, "Grade=1;Upgrade=4");
        var reinforcedItemOfOtherKind = CreateGear(IceSet, "Grade=1;Upgrade=4;Reinforce=2");

        int coreLevel = item.GetItemCoreLevel(bComplete: false);

        Assert.Equal(forAnyKind + forGrade + forThreeLevels, coreLevel);
        Assert.Equal(coreLevel, reinforcedItemOfOtherKind.GetItemCoreLevel(bComplete: false));
    }

    [Fact]
    public void The_core_level_is_computed_in_single_precision()
    {
        const int forKind = 5;
        const int forTenLevels = 7;

        // Each level after the first adds 0.7. In double precision, ten of them would be 6.9999999, which is rounded
        // down.
        ReplaceTable(KQ_ChartType.ItemGrade, "iID,fCoreINC\n1,0.7");

        Assert.Equal(forKind + forTenLevels, CreateGear(IceSet, "Upgrade=11").GetCoreLevel());
    }

    /// <summary>
    /// The main stat of this item is the attack value (AP), which is 50 for each core level. A higher grade would add
    /// defence (DP).
    /// </summary>
    [Fact]
    public void An_item_of_a_low_grade_has_only_its_main_stat()
    {
        var item = CreateGear(IceSet, "Grade=1;Upgrade=1");

        Assert.Equal(50 * item.GetCoreLevel(), item.GetSTAT(AP));
        Assert.Equal(0, item.GetSTAT(DP));
    }

    /// <summary>A full bonus stat has 25 for each core level of the item. AP is the attack value.</summary>
    [Fact]
    public void Bonus_stats_are_added_to_the_stats_of_an_item()
    {
        const string fullHealthBonus = "OptionID1=123;OptionRateID1=1";
        var item = CreateGear(IceSet, "Grade=1;Upgrade=1");
        var itemWithBonus = CreateGear(IceSet, $"Grade=1;Upgrade=1;{HalfAttackBonus};{fullHealthBonus}");
        int fullBonus = 25 * item.GetCoreLevel();

        Assert.Equal(item.GetSTAT(AP) + fullBonus / 2, itemWithBonus.GetSTAT(AP));
        Assert.Equal(fullBonus, itemWithBonus.GetSTAT(HP));

        // The main stat of an item is also known without its bonus.
        Assert.Equal(item.GetSTAT(AP), itemWithBonus.a_iPureMainSTAT);
    }

    [Fact]
    public void The_smithy_can_show_the_attack_value_that_an_item_would_have_after_improvements()
    {
        const KQ_ItemGradeType nextGrade = KQ_ItemGradeType.advanced;
        var item = CreateGear(IceSet, "Grade=0;Upgrade=1");
        var improvedItem = CreateGear(IceSet, $"Grade={(int)nextGrade};Upgrade=3;Reinforce=2");

        int preview = item.GetItemVirtualSTAT(AP, nextGrade, iUpgrade: 3, iReinforce: 2);

        Assert.Equal(improvedItem.GetSTAT(AP), preview);
    }

    /// <summary>Items of the fire set can have a skill, those of the ice set cannot.</summary>
    [Theory]
    [InlineData(FireSet, KQ_ItemGradeType.legend, true)]
    [InlineData(FireSet, KQ_ItemGradeType.ancient, false)] // One grade below.
    [InlineData(IceSet, KQ_ItemGradeType.legend, false)]
    public void An_item_has_a_skill_from_the_legendary_grade_on_if_its_kind_has_one(
        int kind,
        KQ_ItemGradeType grade,
        bool hasSkill
    )
    {
        var item = CreateGear(kind, $"Grade={(int)grade}");

        Assert.Equal(hasSkill, item.a_vItemSkill != null);
    }

    [Fact]
    public void The_skill_of_an_item_has_100_attack_for_each_core_level_of_the_item()
    {
        const string legendaryItem = "Grade=5;Reinforce=2";
        var item = CreateGear(FireSet, legendaryItem);

        Assert.Equal(100 * item.GetCoreLevel(), item.a_vItemSkill!.GetSTAT(AP));
    }

    [Fact]
    public void An_item_is_sent_to_the_service_in_numbered_columns()
    {
        var item = CreateGear(IceSet, "GUID=5000000000;EXP=4;Grade=2;Upgrade=3;Transcendence=1;Reinforce=5;Lock=1");

        // Column v5 is the GUID, v6 is the kind of the item, and v7 to v12 are the other values in the same order. The
        // item has none of the bonus stats in v16 to v18.
        Assert.Equal(
            $"v5=5000000000 v6={IceSet} v7=4 v8=2 v9=3 v10=1 v11=5 v12=1 v16=0 v17=0 v18=0",
            FieldsOf(item.ToAPI())
        );
    }

    /// <summary>
    /// A bonus stat is sent as one number: its rate in thousandths, followed by its ID of three digits. For example,
    /// 500011 is half of the bonus 11.
    /// </summary>
    [Fact]
    public void All_bonus_stats_of_an_item_are_sent_to_the_service_except_unknown_ones()
    {
        const string unknownBonus = "OptionID0=404";
        var item = CreateGear(
            IceSet,
            $"{unknownBonus};OptionID1=123;OptionRateID1=0.9999;OptionID2=11;OptionRateID2=0.5"
        );

        Assert.EndsWith("v16=999123 v17=500011 v18=0", FieldsOf(item.ToAPI()));
    }

    [Fact]
    public void The_rate_of_a_bonus_stat_is_converted_in_single_precision()
    {
        var item = CreateGear(IceSet, "OptionID0=123;OptionRateID0=0.523");

        // The rate is sent in thousandths, in front of the ID. In double precision, it would be 522.99999, which is
        // rounded down.
        Assert.Contains("v16=523123", FieldsOf(item.ToAPI()));
    }

    [Fact]
    public void A_copy_of_an_item_through_JSON_has_the_same_values()
    {
        var item = CreateGear(
            IceSet,
            $"GUID=5000000000;EXP=4;Grade=2;Upgrade=3;Transcendence=1;Reinforce=5;Lock=1;{HalfAttackBonus}"
        );
        var copy = CreateGear(IceSet);

        copy.FromJSON(item.ToJSON());

        Assert.Equal(FieldsOf(item.ToAPI()), FieldsOf(copy.ToAPI()));
    }

    [Fact]
    public void The_bonus_stats_of_an_item_from_a_stage_are_sent_as_pairs_of_an_ID_and_a_rate()
    {
        var item = CreateGear(IceSet, "OptionID0=123;OptionRateID0=0.9999;OptionID1=11;OptionRateID1=0.523");

        var columns = item.ToAPIOption(JsonNode.Object(), iFirstIndex: 9);

        // The item has no third bonus stat, so the last pair contains zeros.
        Assert.Equal("v9=123 v10=0.9999 v11=11 v12=0.523 v13=0 v14=0", FieldsOf(columns));
    }

    /// <summary>An item should have only one bonus for each stat.</summary>
    [Fact]
    public void If_the_item_of_another_player_has_two_attack_bonuses_only_the_first_one_counts()
    {
        const string fullBonus = "OptionID0=11;OptionRateID0=1";
        const string halfBonus = "OptionID1=11;OptionRateID1=0.5";

        var item = ItemOfOtherPlayer($"Grade=5;{fullBonus};{halfBonus}");

        var bonus = Assert.Single(item.a_dicItemOptions.Values);
        Assert.Equal(1, bonus.a_fOptionRating);
        Assert.Equal(item.a_iPureMainSTAT + bonus.GetSTAT(AP), item.GetSTAT(AP));
    }

    /// <summary>Only the owner needs the lock. The skill is created later, and only if it is needed.</summary>
    [Fact]
    public void Reading_an_item_of_another_player_sets_no_lock_and_creates_no_skill()
    {
        const string lockedLegendaryItem = "Grade=5;Lock=1";

        var item = ItemOfOtherPlayer(lockedLegendaryItem);

        Assert.False(item.a_bLock);
        Assert.Null(item.a_vItemSkill);
    }

    /// <summary>Random numbers are only for new items, which do not have their bonus stats yet.</summary>
    [Fact]
    public void Reading_an_item_of_another_player_draws_no_random_number()
    {
        const int seed = 5;
        KQ_Util.RandomSeed(seed);
        int firstNumber = KQ_Util.Random();

        KQ_Util.RandomSeed(seed);
        ItemOfOtherPlayer($"Grade=5;{HalfAttackBonus}");

        Assert.Equal(firstNumber, KQ_Util.Random());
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
    public void A_new_item_gets_at_most_one_bonus_for_each_stat()
    {
        // Both bonus stats that an item can get are for the attack value, which has the ID 1.
        ReplaceTable(
            KQ_ChartType.ItemOption,
            """
            iID,iGroupID,btStatID,iClassCode,iItemKindCode
            1,1,1,1,1
            2,2,1,1,1
            """
        );

        Assert.Equal([AP], DrawBonusStats());
    }

    [Theory]
    [InlineData("Grade=2;Upgrade=1", "Grade=1;Upgrade=20")]
    [InlineData("Upgrade=2;Reinforce=1", "Upgrade=1;Reinforce=2")]
    [InlineData("Reinforce=1", $"Reinforce=0;{HalfAttackBonus}")]
    [InlineData($"Reinforce=0;{HalfAttackBonus}", "Reinforce=0")]
    public void Items_are_compared_by_grade_then_level_then_reinforcement_then_bonus_stats(string better, string worse)
    {
        Assert.Equal(1, CreateGear(IceSet, better).CompareTo(CreateGear(IceSet, worse)));
        Assert.Equal(-1, CreateGear(IceSet, worse).CompareTo(CreateGear(IceSet, better)));
    }

    [Fact]
    public void Items_are_equally_good_if_the_sum_of_their_bonuses_is_the_same()
    {
        var withTwoQuarters = CreateGear(IceSet, "OptionID0=11;OptionRateID0=0.25;OptionID1=21;OptionRateID1=0.25");

        // The other item has one bonus of a half.
        Assert.Equal(0, withTwoQuarters.CompareTo(CreateGear(IceSet, HalfAttackBonus)));
    }

    [Theory]
    [InlineData(0, "Nobody")]
    [InlineData(Bursters | Blades, "Burster,Blade")]
    [InlineData(Bursters | Sabers | Blades, "All")]
    public void An_item_lists_the_classes_that_can_equip_it(int classes, string expectedText)
    {
        Localization.Load(
            """
            key,한국어,English
            burster,Burster,Burster
            saber,Saber,Saber
            blade,Blade,Blade
            text_key_ui_allclass,All,All
            text_key_ui_notclass,Nobody,Nobody
            """
        );
        ReplaceTable(KQ_ChartType.Class, "iID,strNameKey\n1,burster\n2,saber\n3,blade");
        ReplaceTable(KQ_ChartType.Item, $"iID,btType,iClass\n1,0,{classes}");
        CreateOwnHero();

        Assert.Equal(expectedText, CreateGear(1).GetWearableClass());
    }

    /// <summary>Reads an item as the game reads those of other players.</summary>
    private static KQ_GearItem ItemOfOtherPlayer(string fields)
    {
        var item = CreateGear(FireSet);
        item.Parse(Row(fields));
        return item;
    }

    private static List<KQ_StatType> DrawBonusStats()
    {
        var item = CreateGear(FireSet);
        item.CreateOption();
        return [.. item.a_dicItemOptions.Keys];
    }
}
