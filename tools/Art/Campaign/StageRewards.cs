namespace Orvane.Art.Campaign;

/// <summary>
/// Divides the gold and the experience of a stage: two fifths are paid for the victory, and the other three fifths for
/// killing monsters. A run with the rating Perfect doubles everything.
/// </summary>
internal sealed class StageRewards
{
    private const float VictoryShare = 0.4f;
    private const float MonsterShare = 0.6f;

    private readonly List<StageMonster> monsters;
    private readonly float gold;
    private readonly float experience;

    /// <summary>Total health of all monsters that carry rewards.</summary>
    private readonly float carriersHealth;

    /// <param name="monsters">All monsters of the stage.</param>
    /// <param name="gold">Gold of a run, before the rating Perfect doubles the amount.</param>
    /// <param name="experience">Experience of a run, before the rating Perfect doubles the amount.</param>
    public StageRewards(List<StageMonster> monsters, float gold, float experience)
    {
        this.monsters = monsters;
        this.gold = gold;
        this.experience = experience;
        carriersHealth = monsters.Where(monster => !monster.IsMinion).Sum(monster => monster.Health);
    }

    public long GoldForVictory => RoundToThreeDigits(gold * VictoryShare);

    public long ExperienceForVictory => RoundToThreeDigits(experience * VictoryShare);

    public long GoldOfPerfectRun => 2 * (GoldForVictory + monsters.Sum(GoldOf));

    public long ExperienceOfPerfectRun => 2 * (ExperienceForVictory + monsters.Sum(ExperienceOf));

    public long GoldOf(StageMonster monster) => ShareOf(monster, gold);

    public long ExperienceOf(StageMonster monster) => ShareOf(monster, experience);

    /// <summary>
    /// Returns the chance that the monster drops an item, in hundredths of a per cent. Leaders always drop an item, and
    /// minions never do.
    /// </summary>
    public int? DropRateOf(StageMonster monster)
    {
        if (monster.IsLeader)
            return 10000;
        if (monster.IsMinion)
            return null;
        return (int)Math.Min(34000 * monster.Health / carriersHealth, 5000);
    }

    /// <summary>Rounds to three significant digits, so that the number looks as if a person had written it.</summary>
    public static long RoundToThreeDigits(float value)
    {
        double digitsToRound = Math.Max(0, Math.Floor(Math.Log10(value)) - 2);
        double step = Math.Pow(10, digitsToRound);
        return (long)(Math.Round(value / step) * step);
    }

    /// <summary>
    /// Returns a monster's share of the total gold or experience. The share is proportional to the monster's health.
    /// Minions give nothing.
    /// </summary>
    private long ShareOf(StageMonster monster, float total) =>
        monster.IsMinion ? 0 : (long)(total * MonsterShare * monster.Health / carriersHealth);
}
