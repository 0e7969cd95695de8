namespace Orvane.Art.Campaign;

/// <summary>
/// Divides the gold and the experience of a stage: players get two fifths for the victory, and three fifths for killing
/// the monsters. The rating Perfect doubles all rewards.
/// </summary>
internal sealed class StageRewards
{
    private const float VictoryShare = 0.4f;
    private const float MonsterShare = 0.6f;

    private readonly List<StageMonster> monsters;
    private readonly float gold;
    private readonly float experience;

    /// <summary>Total health of all monsters except minions, which give no rewards.</summary>
    private readonly float carriersHealth;

    /// <param name="monsters">All monsters of the stage, including minions.</param>
    /// <param name="gold">Gold for the victory and all monsters together, before the rating Perfect doubles it.</param>
    /// <param name="experience">
    /// Experience for the victory and all monsters together, before the rating Perfect doubles it.
    /// </param>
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
    /// Returns the chance that the monster drops an item, from 0 (never) to 10000 (always). Null for minions, which
    /// drop nothing.
    /// </summary>
    public int? DropRateOf(StageMonster monster)
    {
        if (monster.IsLeader)
            return 10000;
        if (monster.IsMinion)
            return null;
        return (int)Math.Min(34000 * monster.Health / carriersHealth, 5000);
    }

    /// <summary>
    /// Rounds large numbers to three digits, such as 12345 to 12300, and small numbers to whole numbers.
    /// </summary>
    public static long RoundToThreeDigits(float value)
    {
        double digitsToRound = Math.Max(0, Math.Floor(Math.Log10(value)) - 2);
        double step = Math.Pow(10, digitsToRound);
        return (long)(Math.Round(value / step) * step);
    }

    /// <summary>
    /// Returns how much of the gold or experience a monster gives. Monsters with more health give more, and minions
    /// give nothing.
    /// </summary>
    private long ShareOf(StageMonster monster, float total) =>
        monster.IsMinion ? 0 : (long)(total * MonsterShare * monster.Health / carriersHealth);
}
