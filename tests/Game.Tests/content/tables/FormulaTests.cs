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
    private const int Seed = 7;

    // The factor of a stat that does not grow with the core level.
    private const float NoGrowth = 0;

    // The rows that say how much the damage of a hit varies at random, and how high and low it can be.
    private const KQ_StatType DamageVariation = DI;
    private const KQ_StatType DamageLimits = DB;

    private readonly TestClient client = new();

    public FormulaTests() => KQ_Util.RandomSeed(Seed);

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(0, 100)]
    [InlineData(2, 300)]
    [InlineData(99, 300)] // The table ends with core level 2.
    public void A_stat_grows_with_the_core_level(int coreLevel, int expectedHealth)
    {
        // The core level says how strong a hero is. Each level has a factor for all stats (fLC), here the level itself.
        ReplaceTable(KQ_ChartType.CoreLevel, "iID=1 fLC=1", "iID=2 fLC=2");

        // At core level 0, the health has its basic value. Each core level adds the basic value once more.
        const float AtCoreLevel0 = 1;
        const float PerCoreLevel = 1;
        var health = CreateRow<KQ_FormulaData>(FormulaRow(HP, AtCoreLevel0, PerCoreLevel));

        Assert.Equal(expectedHealth, health.CalcValue(fBasic: 100, fRate: 1, coreLevel));
    }

    [Fact]
    public void A_stat_is_at_least_1()
    {
        var defence = CreateRow<KQ_FormulaData>(BasicValueTimesRate(pveDP));

        // Without this rule, the defence would be 100 * 0.
        Assert.Equal(1, defence.CalcValue(fBasic: 100, fRate: 0, iCoreLevel: 0));
    }

    [Fact]
    public void A_stat_is_computed_with_the_precision_of_a_float()
    {
        var attack = CreateRow<KQ_FormulaData>(BasicValueTimesRate(AP));

        // With doubles, 100 * 0.29 would be a little less than 29, and would be cut to 28.
        Assert.Equal(29, attack.CalcValue(fBasic: 100, fRate: 0.29f, iCoreLevel: 0));
    }

    [Theory]
    [InlineData(AS)]
    [InlineData(MS)]
    [InlineData(ExtraMS)]
    [InlineData(StunDP)]
    public void Stats_that_the_game_does_not_use_are_0(KQ_StatType stat)
    {
        var formula = CreateRow<KQ_FormulaData>(BasicValueTimesRate(stat));

        // Any other stat would be 100 * 1.
        Assert.Equal(0, formula.CalcValue(fBasic: 100, fRate: 1, iCoreLevel: 0));
    }

    [Fact]
    public void A_formula_can_compute_a_stat_from_the_basic_value_of_another_one()
    {
        // The critical attack is twice the basic defence. This column counts the stats from 1, so defence is 2.
        const float Twice = 2;
        string criticalAttack = FormulaRow(CriticalAP, Twice, NoGrowth) + " btBasicStat=2";
        ReplaceTable(KQ_ChartType.Formula, BasicValueTimesRate(HP), criticalAttack);
        var stats = new StatsWithDefence(basicDefence: 7);

        stats.UpdateSTATs();

        Assert.Equal(2 * 7, stats.GetSTAT(CriticalAP));

        // The row of the health names no other stat, so the usual basic value of 100 counts.
        Assert.Equal(100, stats.GetSTAT(HP));
    }

    [Fact]
    public void A_stat_without_a_complete_formula_is_0()
    {
        // The formula of the attack has only one of its two parameters, and the defence has no formula.
        ReplaceTable(KQ_ChartType.Formula, FormulaRow(AP, 1));
        var stats = new StatsWithDefence(basicDefence: 7);

        stats.UpdateSTATs();

        Assert.Equal(0, stats.GetSTAT(AP));
        Assert.Equal(0, stats.GetSTAT(DP));
    }

    [Fact]
    public void Asking_for_a_stat_that_does_not_exist_returns_0()
    {
        var stats = new StatsWithDefence(basicDefence: 7);

        stats.UpdateSTATs();

        // Count is the number of stats, so it comes after the last one.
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
        ReplaceTable(KQ_ChartType.Formula, FormulaRow(OptionRateLimit, StartOfB, StartOfA, EndOfA));

        Assert.Equal(letter, KQ_FormulaData.GetOptionRATEtoSTR(rate));
    }

    /// <summary>With the usual limits, a bonus stat with a rate of 0.95 has the best letter, S.</summary>
    [Fact]
    public void Without_limits_every_bonus_stat_is_rated_C() =>
        Assert.Equal("C", KQ_FormulaData.GetOptionRATEtoSTR(0.95f));

    /// <summary>New bonus stats get a random rate. The best letter, S, begins after the last rate for an A.</summary>
    [Fact]
    public void Three_of_a_hundred_bonus_stats_can_be_better_than_A()
    {
        // Most bonus stats get a rate up to the end of A. Three of a hundred get any rate up to the highest. That is a
        // hundred times as high here, so nearly all of these are better than A, and the test can count them.
        const float Lowest = 0;
        const float EndOfA = 1;
        const float Highest = 100;
        ReplaceTable(KQ_ChartType.Formula, RatingLimits(EndOfA), FormulaRow(OptionPerforRate, Lowest, Highest));

        int betterThanA = DrawRates(10_000).Count(rate => rate > EndOfA);

        // Three of a hundred are about 300.
        Assert.InRange(betterThanA, 250, 350);
    }

    [Fact]
    public void The_rates_of_new_bonus_stats_are_within_the_limits_of_the_table()
    {
        const float Lowest = 0.5f;
        const float Highest = 1.5f;
        ReplaceTable(KQ_ChartType.Formula, RatingLimits(endOfA: 1), FormulaRow(OptionPerforRate, Lowest, Highest));

        Assert.All(DrawRates(10_000), rate => Assert.InRange(rate, Lowest, Highest));
    }

    [Fact]
    public void Damage_varies_at_random_by_ten_percent()
    {
        const long Damage = 10_000_000_000;
        ReplaceTable(KQ_ChartType.Formula, RandomPercentage(DamageVariation, lowest: 90, highest: 110));

        var damages = Enumerable.Range(0, 500).Select(_ => KQ_FormulaData.PickRANGE(DamageVariation, Damage)).ToList();

        // The percentages are whole numbers, so 500 hits are enough to get the lowest and the highest one.
        Assert.Equal(9_000_000_000, damages.Min());
        Assert.Equal(11_000_000_000, damages.Max());
    }

    [Fact]
    public void Damage_does_not_vary_if_the_table_has_no_row_for_it()
    {
        // This row is for another kind of damage.
        ReplaceTable(KQ_ChartType.Formula, RandomPercentage(CriticalDI, lowest: 90, highest: 110));

        Assert.Equal(7, KQ_FormulaData.PickRANGE(BloodDI, 7f));
    }

    /// <summary>To vary damage, the game multiplies it by a random number, and divides it by a fixed one.</summary>
    [Fact]
    public void Damage_does_not_vary_if_its_row_would_divide_it_by_0()
    {
        const float LowestFactor = 90;
        const float EndOfFactors = 111;
        const float Divisor = 0.5f; // The game cuts this to 0.
        ReplaceTable(KQ_ChartType.Formula, FormulaRow(CriticalDI, LowestFactor, EndOfFactors, Divisor));

        Assert.Equal(7, KQ_FormulaData.PickRANGE(CriticalDI, 7f));
    }

    [Fact]
    public void Only_damage_varies_at_random()
    {
        // This row is about experience, not damage, so it has no effect.
        ReplaceTable(KQ_ChartType.Formula, RandomPercentage(DropExpI, lowest: 10, highest: 20));

        Assert.Equal(7, KQ_FormulaData.PickRANGE(DropExpI, 7f));
    }

    [Fact]
    public void Damage_stays_within_its_limits()
    {
        ReplaceTable(KQ_ChartType.Formula, Limits(DamageLimits, lower: 5, upper: 20));

        Assert.Equal(5, KQ_FormulaData.CheckBOUND(DamageLimits, -3L));
        Assert.Equal(9, KQ_FormulaData.CheckBOUND(DamageLimits, 9L));
        Assert.Equal(20, KQ_FormulaData.CheckBOUND(DamageLimits, 99L));
    }

    [Fact]
    public void Damage_in_whole_numbers_has_limits_in_whole_numbers()
    {
        ReplaceTable(KQ_ChartType.Formula, Limits(DamageLimits, lower: 5.5f, upper: 20));

        // Damage with decimals can be exactly at the lower limit.
        Assert.Equal(5.5f, KQ_FormulaData.CheckBOUND(DamageLimits, 0f));

        // For damage in whole numbers, the same limit is cut to 5.
        Assert.Equal(5, KQ_FormulaData.CheckBOUND(DamageLimits, 0L));
    }

    [Fact]
    public void Damage_has_no_limits_if_they_are_switched_off()
    {
        ReplaceTable(KQ_ChartType.Formula, Limits(CriticalDB, lower: 5, upper: 20, areOn: false));

        Assert.Equal(-3, KQ_FormulaData.CheckBOUND(CriticalDB, -3L));
        Assert.Equal(99, KQ_FormulaData.CheckBOUND(CriticalDB, 99L));
    }

    [Fact]
    public void Only_damage_has_limits()
    {
        ReplaceTable(KQ_ChartType.Formula, Limits(DropExpB, lower: 5, upper: 20));

        Assert.Equal(-3, KQ_FormulaData.CheckBOUND(DropExpB, -3L));
    }

    /// <summary>
    /// Here, the chance is 50 percent if accuracy and evasion are equal, and 70 percent if the accuracy is one and a
    /// half times as high. It is always from 10 to 90 percent.
    /// </summary>
    [Theory]
    [InlineData(100, 100, 50)]
    [InlineData(150, 100, 70)]
    [InlineData(9000, 100, 90)] // No attack is certain to hit …
    [InlineData(100, 0, 90)]
    [InlineData(1, 100, 10)] // … or to miss.
    public void The_hit_chance_grows_with_accuracy_and_falls_with_evasion(
        int accuracy,
        int evasion,
        int expectedPercent
    )
    {
        ReplaceTable(KQ_ChartType.Formula, HitChanceFrom10To90Percent(ignoredPart: 0));

        // Only the whole accuracy and evasion matter here, not the part without equipment (fBAL and fBDL).
        CheckHitChance(expectedPercent, () => KQ_FormulaData.CheckRATE(HR, accuracy, fBAL: 0, evasion, fBDL: 0));
    }

    /// <summary>
    /// Here, the chance is 50 percent if accuracy and evasion are equal, and 70 percent if the accuracy is one and a
    /// half times as high.
    /// </summary>
    [Theory]
    [InlineData(200, 150, 70)] // This counts as 150 against 100.
    [InlineData(50, 50, 50)] // This counts as 0 against 0, so both sides are equal.
    public void The_hit_chance_ignores_a_part_of_what_heroes_have_without_equipment(
        int accuracy,
        int evasion,
        int expectedPercent
    )
    {
        // Both heroes have 100 without equipment. Half of that, 50, does not count.
        const float WithoutEquipment = 100;
        ReplaceTable(KQ_ChartType.Formula, HitChanceFrom10To90Percent(ignoredPart: 0.5f));

        CheckHitChance(expectedPercent, () =>
            KQ_FormulaData.CheckRATE(HR, accuracy, WithoutEquipment, evasion, WithoutEquipment)
        );
    }

    /// <summary>All clients of a room must draw the same random numbers, or they would show different fights.</summary>
    [Fact]
    public void An_attack_that_misses_in_any_case_draws_no_random_number()
    {
        ReplaceTable(KQ_ChartType.Formula, HitChanceFrom10To90Percent(ignoredPart: 0.5f));
        int firstRandomNumber = KQ_Util.Random(1_000_000);

        // Start the random numbers from the beginning again.
        KQ_Util.RandomSeed(Seed);

        // Without accuracy, an attack never hits. With any accuracy, the chance is at least 10 percent.
        const int NoAccuracy = 0;
        Assert.False(KQ_FormulaData.CheckRATE(HR, NoAccuracy, fBAL: 100, iDL: 1, fBDL: 100));

        // The table has no row for critical hits, so no hit is critical.
        Assert.False(KQ_FormulaData.CheckRATE(CriticalHR, iAL: 9, fBAL: 100, iDL: 1, fBDL: 100));

        // The first random number is still unused.
        Assert.Equal(firstRandomNumber, KQ_Util.Random(1_000_000));
    }

    [Fact]
    public void A_tuning_value_that_is_missing_in_its_row_has_a_default()
    {
        const int DefaultPoints = 6000;

        // The row has the seconds for bets, but not the points that fill a reward box.
        ReplaceTable(KQ_ChartType.Formula, FormulaRow(MeleeBetting, 9));

        Assert.Equal(9, KQ_FormulaData.GetMeleeBettingTime());
        Assert.Equal(DefaultPoints, KQ_FormulaData.GetRewardMeleeBoxPoint());
    }

    /// <summary>Most rows can be used even if they have too few or too many values, but not these two.</summary>
    [Fact]
    public void Some_rows_are_ignored_if_they_have_the_wrong_number_of_values()
    {
        const int DefaultLevel = 80;
        const int DefaultSeconds = 2;
        ReplaceTable(
            KQ_ChartType.Formula,
            FormulaRow(TrySendMinimumLevel, 30, 1), // There should be one value.
            FormulaRow(ReinforceHiddenEffectTime, 9) // There should be two values, and the test asks for the first.
        );

        Assert.Equal(DefaultLevel, KQ_FormulaData.GetSendGoldMinimumLevel());
        Assert.Equal(DefaultSeconds, KQ_FormulaData.GetReinforceHiddenEffectTime(iSelect: 0));
    }

    [Fact]
    public void Prices_and_waiting_times_of_the_arena_are_cut_to_whole_numbers()
    {
        const float PriceOfDuel = 20.9f;
        const float WaitingTime = 7.9f;
        ReplaceTable(KQ_ChartType.Formula, FormulaRow(ArenaData, PriceOfDuel, WaitingTime));

        Assert.Equal(20, KQ_FormulaData.GetArenaPlay_OdinPrice());
        Assert.Equal(7, KQ_FormulaData.GetArenaMatchWaitTime());
    }

    [Fact]
    public void The_factor_for_rewards_depends_on_the_result_of_the_stage_and_is_0_for_a_failure()
    {
        const float Perfect = 2;
        const float Good = 1.5f;
        const float NotBad = 1;
        ReplaceTable(KQ_ChartType.Formula, FormulaRow(RewardRate, Perfect, Good, NotBad));

        Assert.Equal(Good, KQ_FormulaData.GetRewardRATE(KQ_StageResult.Good));
        Assert.Equal(0, KQ_FormulaData.GetRewardRATE(KQ_StageResult.Failed));
    }

    [Fact]
    public void A_fourth_factor_for_rewards_is_ignored()
    {
        // Only Perfect, Good and NotBad have a factor. Count, which comes next, is no result.
        ReplaceTable(KQ_ChartType.Formula, FormulaRow(RewardRate, 2, 1.5f, 1, 8));

        Assert.Equal(0, KQ_FormulaData.GetRewardRATE(KQ_StageResult.Count));
    }

    /// <summary>In some modes, players get a reward only if they have taken enough health from the boss.</summary>
    [Fact]
    public void Only_modes_with_a_value_in_the_table_require_damage_to_the_boss()
    {
        // The row begins with the second mode, because the first one, the adventure, has no such rule.
        const float TrialOfValour = 3;
        const float Battlefield = 4;
        ReplaceTable(KQ_ChartType.Formula, FormulaRow(EnableGainRewardBossHP, TrialOfValour, Battlefield));

        Assert.Equal(0, KQ_FormulaData.GetEnableGainRewardBossHP(KQ_StageType.mission));
        Assert.Equal(TrialOfValour, KQ_FormulaData.GetEnableGainRewardBossHP(KQ_StageType.subjugate));
        Assert.Equal(Battlefield, KQ_FormulaData.GetEnableGainRewardBossHP(KQ_StageType.battlefield));
        Assert.Equal(0, KQ_FormulaData.GetEnableGainRewardBossHP(KQ_StageType.daily));
    }

    /// <summary>Writes a formula without any growth: the stat is its basic value times its rate.</summary>
    private static string BasicValueTimesRate(KQ_StatType stat) => FormulaRow(stat, 1, NoGrowth);

    /// <summary>Writes the row that says which rates of bonus stats are a C, B or A. Higher ones are an S.</summary>
    private static string RatingLimits(float endOfA) =>
        FormulaRow(OptionRateLimit, 0.6f * endOfA, 0.8f * endOfA, endOfA);

    /// <summary>Draws the rates of some new bonus stats.</summary>
    private static List<float> DrawRates(int count) =>
        [.. Enumerable.Range(0, count).Select(_ => KQ_FormulaData.GetOptionPerformanceRate())];

    /// <summary>Writes a row that multiplies a value by a random percentage.</summary>
    private static string RandomPercentage(KQ_StatType type, int lowest, int highest) =>
        FormulaRow(type, lowest, highest + 1, 100);

    private static string Limits(KQ_StatType type, float lower, float upper, bool areOn = true)
    {
        // Each limit has a switch.
        float isOn = areOn ? 1 : 0;
        return FormulaRow(type, isOn, lower, isOn, upper);
    }

    /// <summary>Writes the row for the hit chance. Equal values have a chance of 50 percent.</summary>
    /// <param name="ignoredPart">
    /// The part of the accuracy and evasion without equipment that does not count, from 0 to 1.
    /// </param>
    private static string HitChanceFrom10To90Percent(float ignoredPart)
    {
        const float Slope = 0.5f;
        const float LowestPercent = 10;
        const float PercentRange = 80;
        return FormulaRow(HR, Slope, LowestPercent, PercentRange, ignoredPart);
    }

    /// <summary>Checks that attacks hit exactly when a random number below 100 is less than this percentage.</summary>
    private static void CheckHitChance(int percent, Func<bool> attack)
    {
        const int AttackCount = 500;
        var expected = Enumerable.Range(0, AttackCount).Select(_ => KQ_Util.Random(100) < percent).ToList();

        // The attacks get the same random numbers.
        KQ_Util.RandomSeed(Seed);
        Assert.Equal(expected, Enumerable.Range(0, AttackCount).Select(_ => attack()));
    }

    /// <summary>All basic stats are 100, except for defence.</summary>
    private sealed class StatsWithDefence(int basicDefence) : KQ_FormulaDB
    {
        public override float GetStatRate(KQ_FormulaData? vFormula) => 1;

        public override float GetBASIC(KQ_StatType eType) => eType == DP ? basicDefence : base.GetBASIC(eType);
    }
}
