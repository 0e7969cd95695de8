using static Orvane.Game.KQ_StatType;
using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the formula table. Some of its rows say how a stat is computed, others contain the tuning values of a feature.
/// </summary>
/// <remarks>
/// A formula for a stat has two parameters, an offset and a factor. The stat is basic value * rate * (core level *
/// factor + offset).
/// </remarks>
public sealed class FormulaTests : IDisposable
{
    // Parameters of a stat. With these, it does not grow with the core level.
    private const float Offset = 1;
    private const float NoFactor = 0;

    // Parameters of the hit chance. The first says how much it grows with the accuracy.
    private const float Slope = 0.5f;
    private const float LowestPercent = 10;
    private const float PercentRange = 80;

    private readonly TestClient client = new();

    public FormulaTests() => KQ_Util.RandomSeed(7);

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(0, 100)]
    [InlineData(2, 300)]
    [InlineData(99, 300)] // The table ends with core level 2.
    public void A_stat_grows_with_the_core_level(int coreLevel, int expected)
    {
        // The core level says how strong somebody is. In this table, the column fLC contains the level itself.
        Fill(KQ_ChartType.CoreLevel, "iID=1 fLC=1", "iID=2 fLC=2");

        // With this factor, the stat is 100 * (core level + 1).
        const float Factor = 1;
        var health = Make<KQ_FormulaData>(Formula(HP, Offset, Factor));

        Assert.Equal(expected, health.CalcValue(fBasic: 100, fRate: 1, coreLevel));
    }

    [Fact]
    public void A_stat_is_at_least_1()
    {
        var defence = Make<KQ_FormulaData>(Formula(pveDP, Offset, NoFactor));

        // The rate is 0, so the formula itself has the result 0.
        Assert.Equal(1, defence.CalcValue(fBasic: 100, fRate: 0, iCoreLevel: 0));
    }

    [Fact]
    public void A_stat_is_computed_with_the_precision_of_a_float()
    {
        var attack = Make<KQ_FormulaData>(Formula(AP, Offset, NoFactor));

        // The stat is 100 * 0.29. With doubles, the result would be a little less than 29, and would be cut to 28.
        Assert.Equal(29, attack.CalcValue(fBasic: 100, fRate: 0.29f, iCoreLevel: 0));
    }

    [Theory]
    [InlineData(AS)]
    [InlineData(MS)]
    [InlineData(ExtraMS)]
    [InlineData(StunDP)]
    public void Stats_that_the_game_does_not_use_are_0(KQ_StatType stat)
    {
        var formula = Make<KQ_FormulaData>(Formula(stat, Offset, NoFactor));

        // For any other stat, the result would be 100.
        Assert.Equal(0, formula.CalcValue(fBasic: 100, fRate: 1, iCoreLevel: 0));
    }

    [Fact]
    public void A_formula_can_compute_a_stat_from_another_basic_stat()
    {
        // The second row doubles another basic stat. The numbers of stats begin with 1 here, so 2 is defence.
        Fill(
            KQ_ChartType.Formula,
            Formula(HP, Offset, NoFactor),
            Formula(CriticalAP, 2 * Offset, NoFactor) + " btBasicStat=2"
        );
        var stats = new StatsWithDefence(basicDefence: 7);

        stats.UpdateSTATs();

        Assert.Equal(100, stats.GetSTAT(HP));
        Assert.Equal(2 * 7, stats.GetSTAT(CriticalAP));
    }

    [Fact]
    public void A_stat_without_a_complete_formula_is_0()
    {
        // A formula needs two parameters, but this one has only one. The other stats have none at all.
        Fill(KQ_ChartType.Formula, Formula(AP, Offset));
        var stats = new StatsWithDefence(basicDefence: 7);

        stats.UpdateSTATs();

        Assert.Equal(0, stats.GetSTAT(AP));
        Assert.Equal(0, stats.GetSTAT(DP));
        Assert.Equal(0, stats.GetSTAT(Count));
    }

    [Theory]
    [InlineData(0.2f, "C")]
    [InlineData(0.3f, "B")]
    [InlineData(0.6f, "A")]
    [InlineData(0.9f, "A")]
    [InlineData(0.9001f, "S")]
    public void Bonus_stats_are_rated_from_C_to_S(float rate, string letter)
    {
        const float StartOfB = 0.3f;
        const float StartOfA = 0.6f;
        const float EndOfA = 0.9f;
        Fill(KQ_ChartType.Formula, Formula(OptionRateLimit, StartOfB, StartOfA, EndOfA));

        Assert.Equal(letter, KQ_FormulaData.GetOptionRATEtoSTR(rate));
    }

    /// <summary>With the usual limits, this rate would be the best one, S.</summary>
    [Fact]
    public void Without_limits_every_bonus_stat_is_rated_C() =>
        Assert.Equal("C", KQ_FormulaData.GetOptionRATEtoSTR(0.95f));

    [Fact]
    public void One_to_two_of_a_hundred_bonus_stats_are_better_than_A()
    {
        const float Lowest = 0.5f;
        const float StartOfB = 0.6f;
        const float StartOfA = 0.8f;
        const float EndOfA = 1;
        const float Highest = 1.5f;
        Fill(
            KQ_ChartType.Formula,
            Formula(OptionRateLimit, StartOfB, StartOfA, EndOfA),
            Formula(OptionPerforRate, Lowest, Highest)
        );

        float[] rates = [.. Enumerable.Range(0, 10_000).Select(_ => KQ_FormulaData.GetOptionPerformanceRate())];

        Assert.All(rates, rate => Assert.InRange(rate, Lowest, Highest));

        // The game draws 97 of a hundred rates only up to the end of A. The other three are drawn from the whole range,
        // and about half of these are better than A.
        Assert.InRange(rates.Count(rate => rate > EndOfA), 100, 200);
    }

    [Fact]
    public void Damage_varies_at_random_by_ten_percent()
    {
        // The damage is multiplied by a random number from 90 to 110, and divided by 100.
        const float Lowest = 90;
        const float AfterHighest = 111;
        const float Whole = 100;
        Fill(KQ_ChartType.Formula, Formula(DI, Lowest, AfterHighest, Whole));

        var damages = Enumerable.Range(0, 500).Select(_ => KQ_FormulaData.PickRANGE(DI, 10_000_000_000)).ToList();

        Assert.Equal(9_000_000_000, damages.Min());
        Assert.Equal(11_000_000_000, damages.Max());
    }

    [Fact]
    public void Values_do_not_vary_without_a_valid_range_for_damage()
    {
        const float InvalidWhole = 0.5f;

        // The first two parameters are a range, and the third one is the whole of which they are parts.
        Fill(KQ_ChartType.Formula, Formula(CriticalDI, 90, 111, InvalidWhole), Formula(DropExpI, 10, 20, 100));

        Assert.Equal(7, KQ_FormulaData.PickRANGE(CriticalDI, 7f));

        // This row is not about damage.
        Assert.Equal(7, KQ_FormulaData.PickRANGE(DropExpI, 7f));

        // This row is missing.
        Assert.Equal(7, KQ_FormulaData.PickRANGE(BloodDI, 7f));
    }

    [Fact]
    public void Damage_stays_within_its_limits()
    {
        const float HasLimit = 1;
        const float LowerLimit = 5.5f;
        const float UpperLimit = 20;

        // The row says whether there is a lower limit, and how high it is. The same follows for the upper limit.
        Fill(KQ_ChartType.Formula, Formula(DB, HasLimit, LowerLimit, HasLimit, UpperLimit));

        Assert.Equal(LowerLimit, KQ_FormulaData.CheckBOUND(DB, 0f));
        Assert.Equal(9, KQ_FormulaData.CheckBOUND(DB, 9L));
        Assert.Equal(20, KQ_FormulaData.CheckBOUND(DB, 99L));

        // For whole numbers, the limit is a whole number, too.
        Assert.Equal(5, KQ_FormulaData.CheckBOUND(DB, -3L));
    }

    [Fact]
    public void Values_have_no_limits_if_these_are_switched_off_or_not_about_damage()
    {
        const float NoLimit = 0;
        const float HasLimit = 1;
        const float Lower = 5;
        const float Upper = 20;

        // The first row has limits that are switched off. The second one has valid limits, but for experience.
        Fill(
            KQ_ChartType.Formula,
            Formula(CriticalDB, NoLimit, Lower, NoLimit, Upper),
            Formula(DropExpB, HasLimit, Lower, HasLimit, Upper)
        );

        Assert.Equal(-3, KQ_FormulaData.CheckBOUND(CriticalDB, -3L));
        Assert.Equal(99, KQ_FormulaData.CheckBOUND(CriticalDB, 99L));
        Assert.Equal(-3, KQ_FormulaData.CheckBOUND(DropExpB, -3L));
    }

    [Theory]
    [InlineData(100, 100, 50)] // Equal values hit every other time.
    [InlineData(150, 100, 70)] // The accuracy is higher by a half, which is worth 20 percent.
    [InlineData(9000, 100, 90)]
    [InlineData(1, 100, 10)]
    [InlineData(100, 0, 90)]
    public void The_hit_chance_grows_with_accuracy_and_falls_with_evasion(int accuracy, int evasion, int percent)
    {
        // The chance is between 10 and 90 percent. The stats without equipment (fBAL and fBDL) do not matter here.
        const float IgnoredPart = 0;
        Fill(KQ_ChartType.Formula, Formula(HR, Slope, LowestPercent, PercentRange, IgnoredPart));

        CheckHitChance(percent, () => KQ_FormulaData.CheckRATE(HR, accuracy, fBAL: 0, evasion, fBDL: 0));
    }

    [Theory]
    [InlineData(150, 100, 70)] // The accuracy is higher by a half, which is worth 20 percent.
    [InlineData(0, 0, 50)] // This would be a division of 0 by 0.
    public void A_part_of_the_accuracy_and_evasion_without_equipment_does_not_count(
        int countedAccuracy,
        int countedEvasion,
        int percent
    )
    {
        // Without equipment, both heroes have 100 in each stat. Half of that does not count.
        const float WithoutEquipment = 100;
        const int Ignored = 50;
        Fill(KQ_ChartType.Formula, Formula(HR, Slope, LowestPercent, PercentRange, Ignored / WithoutEquipment));

        CheckHitChance(percent, () =>
            KQ_FormulaData.CheckRATE(
                HR,
                countedAccuracy + Ignored,
                WithoutEquipment,
                countedEvasion + Ignored,
                WithoutEquipment
            )
        );
    }

    [Fact]
    public void An_attack_that_can_never_hit_draws_no_random_number()
    {
        const float IgnoredPart = 0.5f;
        Fill(KQ_ChartType.Formula, Formula(HR, Slope, LowestPercent, PercentRange, IgnoredPart));

        // This is the first random number of the seed.
        int expected = KQ_Util.Random(1_000_000);
        KQ_Util.RandomSeed(7);

        const int NoAccuracy = 0;
        Assert.False(KQ_FormulaData.CheckRATE(HR, NoAccuracy, fBAL: 100, iDL: 1, fBDL: 100));

        // The row for critical hits is missing.
        Assert.False(KQ_FormulaData.CheckRATE(CriticalHR, iAL: 9, fBAL: 100, iDL: 1, fBDL: 100));

        // The next random number is still the first one. Otherwise, the clients of a room would get different results.
        Assert.Equal(expected, KQ_Util.Random(1_000_000));
    }

    [Fact]
    public void Some_tuning_values_have_a_default_if_their_row_has_the_wrong_length()
    {
        Fill(
            KQ_ChartType.Formula,
            Formula(TrySendMinimumLevel, 30, 1), // One value is expected.
            Formula(MeleeBetting, 9), // Two values are expected.
            Formula(ReinforceHiddenEffectTime, 9) // Two values are expected.
        );

        // The first and the third value are defaults. The second one is in its row.
        Assert.Equal(80, KQ_FormulaData.GetSendGoldMinimumLevel());
        Assert.Equal(9, KQ_FormulaData.GetMeleeBettingTime());
        Assert.Equal(6000, KQ_FormulaData.GetRewardMeleeBoxPoint());

        // Here, one missing value makes the whole row invalid, so this is a default as well.
        Assert.Equal(2, KQ_FormulaData.GetReinforceHiddenEffectTime(0));
    }

    [Fact]
    public void Prices_and_waiting_times_of_the_arena_are_cut_to_whole_numbers()
    {
        const float PriceOfDuel = 20.9f;
        const float WaitingTime = 7.9f;
        Fill(KQ_ChartType.Formula, Formula(ArenaData, PriceOfDuel, WaitingTime));

        Assert.Equal(20, KQ_FormulaData.GetArenaPlay_OdinPrice());
        Assert.Equal(7, KQ_FormulaData.GetArenaMatchWaitTime());
    }

    [Fact]
    public void Only_a_success_multiplies_the_rewards_of_a_stage()
    {
        const float Good = 1.5f;
        const float AfterLastResult = 8;

        // The row has a factor for each successful result, beginning with the best one. Count is no result.
        Fill(KQ_ChartType.Formula, Formula(RewardRate, 2, Good, 1, AfterLastResult));

        Assert.Equal(Good, KQ_FormulaData.GetRewardRATE(KQ_StageResult.Good));
        Assert.Equal(0, KQ_FormulaData.GetRewardRATE(KQ_StageResult.Failed));
        Assert.Equal(0, KQ_FormulaData.GetRewardRATE(KQ_StageResult.Count));
    }

    /// <summary>In some modes, players get a reward only if they have taken enough health from the boss.</summary>
    [Fact]
    public void The_health_to_take_from_a_boss_is_defined_from_the_second_type_of_stages()
    {
        // The first type is the adventure, which has no such rule. For daily dungeons, the row has no value.
        Fill(KQ_ChartType.Formula, Formula(EnableGainRewardBossHP, 3, 4));

        Assert.Equal(0, KQ_FormulaData.GetEnableGainRewardBossHP(KQ_StageType.mission));
        Assert.Equal(3, KQ_FormulaData.GetEnableGainRewardBossHP(KQ_StageType.subjugate));
        Assert.Equal(4, KQ_FormulaData.GetEnableGainRewardBossHP(KQ_StageType.battlefield));
        Assert.Equal(0, KQ_FormulaData.GetEnableGainRewardBossHP(KQ_StageType.daily));
    }

    /// <summary>Checks that attacks hit exactly when a random number below 100 is less than this percentage.</summary>
    private static void CheckHitChance(int percent, Func<bool> attack)
    {
        const int AttackCount = 500;
        var expected = Enumerable.Range(0, AttackCount).Select(_ => KQ_Util.Random(100) < percent).ToList();

        // The attacks get the same random numbers.
        KQ_Util.RandomSeed(7);
        Assert.Equal(expected, Enumerable.Range(0, AttackCount).Select(_ => attack()));
    }

    /// <summary>All basic stats are 100, except for defence.</summary>
    private sealed class StatsWithDefence(int basicDefence) : KQ_FormulaDB
    {
        public override float GetStatRate(KQ_FormulaData? vFormula) => 1;

        public override float GetBASIC(KQ_StatType eType) => eType == DP ? basicDefence : base.GetBASIC(eType);
    }
}
