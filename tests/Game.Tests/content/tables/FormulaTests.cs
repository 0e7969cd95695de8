using static Orvane.Game.KQ_StatType;
using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

public sealed class FormulaTests : IDisposable
{
    private readonly TestClient client = new();

    public FormulaTests() => KQ_Util.RandomSeed(7);

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(HP, 100, 1.5f, 2, 300)]
    [InlineData(HP, 100, 1.5f, 99, 300)]
    [InlineData(HP, 100, 1.5f, 0, 150)]
    [InlineData(pveDP, 100, 0, 2, 1)]
    [InlineData(AP, 100, 0.29f, 0, 29)] // 28 in double precision
    [InlineData(AS, 100, 1, 2, 0)]
    [InlineData(MS, 100, 1, 2, 0)]
    [InlineData(ExtraMS, 100, 1, 2, 0)]
    [InlineData(StunDP, 100, 1, 2, 0)]
    public void A_stat_is_computed_in_single_precision_and_truncated(
        KQ_StatType stat,
        float basic,
        float rate,
        int coreLevel,
        int expected
    )
    {
        Fill(KQ_ChartType.CoreLevel, "iID=1 fLC=1", "iID=2 fLC=2");

        Assert.Equal(expected, Make<KQ_FormulaData>(Formula(stat, 1, 0.5f)).CalcValue(basic, rate, coreLevel));
    }

    [Fact]
    public void Each_stat_is_computed_from_the_basic_stat_of_its_formula_row()
    {
        Fill(KQ_ChartType.Formula, Formula(CriticalAP, 2, 0) + " btBasicStat=2", Formula(HP, 1, 0), Formula(AP, 1));
        var record = new Sample();

        record.UpdateSTATs();

        Assert.Equal([14, 100, 0, 0, 0], new[] { CriticalAP, HP, AP, DP, Count }.Select(record.GetSTAT));
    }

    [Theory]
    [InlineData(0.2f, "C")]
    [InlineData(0.3f, "B")]
    [InlineData(0.6f, "A")]
    [InlineData(0.9f, "A")]
    [InlineData(0.9001f, "S")]
    public void Bonus_stat_rates_are_graded_C_to_S_by_three_limits(float rate, string grade)
    {
        Assert.Equal("C", KQ_FormulaData.GetOptionRATEtoSTR(rate));
        Fill(KQ_ChartType.Formula, Formula(OptionRateLimit, 0.3f, 0.6f, 0.9f));

        Assert.Equal(grade, KQ_FormulaData.GetOptionRATEtoSTR(rate));
    }

    [Fact]
    public void One_to_two_percent_of_bonus_stat_rolls_exceed_the_normal_range()
    {
        Fill(KQ_ChartType.Formula, Formula(OptionRateLimit, 0.6f, 0.8f, 1), Formula(OptionPerforRate, 0.5f, 1.5f));

        float[] rates = [.. Enumerable.Range(0, 10000).Select(_ => KQ_FormulaData.GetOptionPerformanceRate())];

        Assert.All(rates, rate => Assert.InRange(rate, 0.5f, 1.5f));
        Assert.InRange(rates.Count(rate => rate > 1), 100, 200);
    }

    [Fact]
    public void Only_damage_formulas_randomise_and_clamp_their_values()
    {
        Fill(
            KQ_ChartType.Formula,
            Formula(DI, 90, 111, 100),
            Formula(CriticalDI, 90, 111, 0.5f),
            Formula(DropExpI, 10, 20, 100),
            Formula(DB, 1, 5.5f, 1, 20),
            Formula(CriticalDB, 0, 5, 0, 20),
            Formula(DropExpB, 1, 5, 1, 20)
        );

        long[] spread = [.. Enumerable.Range(0, 500).Select(_ => KQ_FormulaData.PickRANGE(DI, 10_000_000_000))];

        Assert.Equal((9_000_000_000, 11_000_000_000), (spread.Min(), spread.Max()));
        Assert.Equal(
            [7, 7, 7],
            new[] { CriticalDI, DropExpI, BloodDI }.Select(row => KQ_FormulaData.PickRANGE(row, 7f))
        );
        Assert.Equal([5, 9, 20], new long[] { -3, 9, 99 }.Select(value => KQ_FormulaData.CheckBOUND(DB, value)));
        Assert.Equal(5.5f, KQ_FormulaData.CheckBOUND(DB, 0f));
        Assert.Equal(
            [-3, 99, -3],
            new[] { (CriticalDB, -3L), (CriticalDB, 99), (DropExpB, -3) }.Select(c =>
                KQ_FormulaData.CheckBOUND(c.Item1, c.Item2)
            )
        );
    }

    [Theory]
    [InlineData(150, 150, 50)]
    [InlineData(200, 150, 70)]
    [InlineData(9000, 150, 90)]
    [InlineData(1, 150, 10)]
    [InlineData(150, 50, 90)]
    [InlineData(50, 50, 50)]
    public void The_hit_chance_depends_on_the_ratio_of_accuracy_to_evasion(int accuracy, int evasion, int chance)
    {
        Fill(KQ_ChartType.Formula, Formula(HR, 0.5f, 10, 80, 0.5f));
        bool[] expected = [.. Enumerable.Range(0, 500).Select(_ => KQ_Util.Random(100) < chance)];
        KQ_Util.RandomSeed(7);

        // Checks that are refused must not draw a random number, or the clients of a room would get different results.
        Assert.False(
            KQ_FormulaData.CheckRATE(HR, 0, 100, 1, 100) || KQ_FormulaData.CheckRATE(CriticalHR, 9, 100, 1, 100)
        );
        Assert.Equal(expected, expected.Select(_ => KQ_FormulaData.CheckRATE(HR, accuracy, 100, evasion, 100)));
    }

    [Fact]
    public void Formula_rows_of_the_wrong_length_fall_back_to_default_values()
    {
        Fill(
            KQ_ChartType.Formula,
            Formula(TrySendMinimumLevel, 30, 1),
            Formula(ArenaData, 20.9f, 7.9f),
            Formula(MeleeBetting, 9),
            Formula(RewardRate, 2, 1.5f, 1, 8),
            Formula(EnableGainRewardBossHP, 3, 4),
            Formula(ReinforceHiddenEffectTime, 9)
        );

        Assert.Equal(80, KQ_FormulaData.GetSendGoldMinimumLevel());
        Assert.Equal((20, 7), (KQ_FormulaData.GetArenaPlay_OdinPrice(), KQ_FormulaData.GetArenaMatchWaitTime()));
        Assert.Equal((9, 6000), (KQ_FormulaData.GetMeleeBettingTime(), KQ_FormulaData.GetRewardMeleeBoxPoint()));
        Assert.Equal(
            [1.5f, 0, 0],
            new[] { KQ_StageResult.Good, KQ_StageResult.Count, KQ_StageResult.Failed }.Select(
                KQ_FormulaData.GetRewardRATE
            )
        );
        Assert.Equal(
            [0, 3, 4, 0],
            Enumerable.Range(0, 4).Select(type => KQ_FormulaData.GetEnableGainRewardBossHP((KQ_StageType)type))
        );
        Assert.Equal(2, KQ_FormulaData.GetReinforceHiddenEffectTime(0));
    }

    private sealed class Sample : KQ_FormulaDB
    {
        public override float GetStatRate(KQ_FormulaData? vFormula) => 1;

        public override float GetBASIC(KQ_StatType eType) => eType == DP ? 7 : base.GetBASIC(eType);
    }
}
