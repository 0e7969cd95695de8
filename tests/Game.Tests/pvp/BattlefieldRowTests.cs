using static Orvane.Game.KQ_Difficulty;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests who may join a battlefield. A hero's rating has a grade and a level. This battlefield asks for two grades, and
/// for levels from 5 to 20.
/// </summary>
public class BattlefieldRowTests
{
    private const KQ_ItemGradeType MinGrade = KQ_ItemGradeType.hero;
    private const KQ_ItemGradeType MaxGrade = KQ_ItemGradeType.ancient;

    private readonly KQ_BattleFieldDefine row = TestTables.CreateRow<KQ_BattleFieldDefine>(
        $"btMinGrade={(int)MinGrade} btMaxGrade={(int)MaxGrade} iMinLevel=5 iMaxLevel=20 "
            + "iDmgIncreaseTime0=300 iDmgIncreaseTime1=600 fDmgIncreaseRate0=2 fDmgIncreaseRate1=5"
    );

    /// <summary>The easy and the normal battlefield check both grade and level.</summary>
    [Fact]
    public void Heroes_can_join_a_battlefield_if_both_grade_and_level_of_their_rating_are_in_range()
    {
        Assert.True(row.IsJOIN(easy, MinGrade, iLevel: 5));

        // The grade is out of range.
        Assert.False(row.IsJOIN(easy, MinGrade - 1, iLevel: 10));
        Assert.False(row.IsJOIN(normal, MaxGrade + 1, iLevel: 10));

        // The level is out of range.
        Assert.False(row.IsJOIN(normal, MaxGrade, iLevel: 4));
        Assert.False(row.IsJOIN(normal, MaxGrade, iLevel: 21));
        Assert.False(row.IsJOIN(easy, MinGrade, iLevel: 21));
    }

    /// <summary>The easy and the normal battlefield also have a maximum grade, and a range of levels.</summary>
    [Fact]
    public void The_hard_battlefield_has_only_a_minimum_grade()
    {
        Assert.True(row.IsJOIN(hard, MinGrade, iLevel: 1));
        Assert.True(row.IsJOIN(hard, MaxGrade + 1, iLevel: 21));

        Assert.False(row.IsJOIN(hard, MinGrade - 1, iLevel: 10));
    }

    /// <summary>The menu first selects the hardest battlefield that the hero's rating reaches.</summary>
    [Fact]
    public void A_hero_reaches_a_battlefield_with_a_rating_in_its_range_or_above_it()
    {
        // The range of this battlefield contains the levels from 5 to 20.
        Assert.True(row.InspectionGradeLevel(MinGrade, iLevel: 5));

        // A rating is above the range if its grade is higher, or if it has a higher level in the highest grade.
        Assert.True(row.InspectionGradeLevel(MaxGrade, iLevel: 21));
        Assert.True(row.InspectionGradeLevel(MaxGrade + 1, iLevel: 1));

        // The grade or the level is too low.
        Assert.False(row.InspectionGradeLevel(MinGrade - 1, iLevel: 10));
        Assert.False(row.InspectionGradeLevel(MaxGrade, iLevel: 4));

        // Level 21 is not in the range. It would be above the range only in the highest grade.
        Assert.False(row.InspectionGradeLevel(MinGrade, iLevel: 21));
    }

    /// <summary>In this battlefield, damage is doubled after five minutes, and multiplied by 5 after ten.</summary>
    [Fact]
    public void The_factor_for_damage_rises_after_exactly_five_and_ten_minutes()
    {
        // In the first five minutes there is no factor, which is written as 0.
        Assert.Equal(0, row.GetRateByGenTime(fSeconds: 299));
        Assert.Equal(2, row.GetRateByGenTime(fSeconds: 300));
        Assert.Equal(2, row.GetRateByGenTime(fSeconds: 599));
        Assert.Equal(5, row.GetRateByGenTime(fSeconds: 600));
    }
}
