using static Orvane.Game.KQ_Difficulty;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests who may join a battlefield. A hero's rating has a grade and a level. This battlefield asks for two grades, and
/// for levels from 5 to 20.
/// </summary>
public class BattlefieldRowTests
{
    private const KQ_ItemGradeType LowestGrade = KQ_ItemGradeType.hero;
    private const KQ_ItemGradeType HighestGrade = KQ_ItemGradeType.ancient;

    private readonly KQ_BattleFieldDefine row = TestTables.Make<KQ_BattleFieldDefine>(
        $"btMinGrade={(int)LowestGrade} btMaxGrade={(int)HighestGrade} iMinLevel=5 iMaxLevel=20 "
            + "iDmgIncreaseTime0=300 iDmgIncreaseTime1=600 fDmgIncreaseRate0=2 fDmgIncreaseRate1=5"
    );

    /// <summary>This battlefield asks for levels from 5 to 20.</summary>
    [Fact]
    public void Grade_and_level_must_both_be_in_their_range()
    {
        Assert.True(row.IsJOIN(easy, LowestGrade, iLevel: 5));

        Assert.False(row.IsJOIN(easy, LowestGrade - 1, iLevel: 10));
        Assert.False(row.IsJOIN(easy, LowestGrade, iLevel: 21));
        Assert.False(row.IsJOIN(normal, HighestGrade, iLevel: 4));
        Assert.False(row.IsJOIN(normal, HighestGrade, iLevel: 21));
        Assert.False(row.IsJOIN(normal, HighestGrade + 1, iLevel: 10));
    }

    /// <summary>The easy and the normal one also have a highest grade, and ask for levels from 5 to 20.</summary>
    [Fact]
    public void The_hard_battlefield_asks_only_for_the_lowest_grade()
    {
        Assert.True(row.IsJOIN(hard, LowestGrade, iLevel: 1));
        Assert.True(row.IsJOIN(hard, HighestGrade + 1, iLevel: 21));
    }

    /// <summary>
    /// This battlefield asks for levels from 5 to 20. Players who are too good may not join, but they have unlocked it.
    /// A higher level makes them too good only in the highest grade.
    /// </summary>
    [Fact]
    public void Ratings_in_the_range_or_above_it_have_unlocked_a_battlefield()
    {
        Assert.True(row.InspectionGradeLevel(LowestGrade, iLevel: 5));
        Assert.True(row.InspectionGradeLevel(HighestGrade, iLevel: 21));
        Assert.True(row.InspectionGradeLevel(HighestGrade + 1, iLevel: 1));

        Assert.False(row.InspectionGradeLevel(LowestGrade - 1, iLevel: 10));
        Assert.False(row.InspectionGradeLevel(LowestGrade, iLevel: 21));
        Assert.False(row.InspectionGradeLevel(HighestGrade, iLevel: 4));
    }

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
