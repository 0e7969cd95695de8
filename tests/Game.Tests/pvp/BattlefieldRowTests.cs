using static Orvane.Game.KQ_Difficulty;

namespace Orvane.Game.Tests;

public class BattlefieldRowTests
{
    private readonly KQ_BattleFieldDefine row = TestTables.Make<KQ_BattleFieldDefine>(
        "btMinGrade=3 btMaxGrade=4 iMinLevel=5 iMaxLevel=20 "
            + "iDmgIncreaseTime0=300 iDmgIncreaseTime1=600 fDmgIncreaseRate0=2 fDmgIncreaseRate1=5"
    );

    [Theory]
    [InlineData(easy, 2, 10, false, false)]
    [InlineData(easy, 3, 5, true, true)]
    [InlineData(easy, 3, 21, false, false)]
    [InlineData(normal, 4, 4, false, false)]
    [InlineData(normal, 4, 21, false, true)]
    [InlineData(normal, 5, 1, false, true)]
    [InlineData(hard, 3, 1, true, false)]
    public void Ratings_above_the_range_of_a_battlefield_reach_it_but_may_not_join(
        KQ_Difficulty field,
        int grade,
        int level,
        bool joins,
        bool reaches
    )
    {
        var rating = (KQ_ItemGradeType)grade;
        Assert.Equal((joins, reaches), (row.IsJOIN(field, rating, level), row.InspectionGradeLevel(rating, level)));
    }

    [Fact]
    public void Battlefield_fury_rates_apply_from_their_exact_second() =>
        Assert.Equal([0, 2, 2, 5], ((float[])[299, 300, 599, 600]).Select(row.GetRateByGenTime));
}
