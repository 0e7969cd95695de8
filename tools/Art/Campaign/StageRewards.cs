namespace Orvane.Art.Campaign;

/// <summary>
/// Divides the gold and the experience of a stage: players get one part for killing the monsters, and the rest for the
/// victory. The rating Perfect doubles all rewards.
/// </summary>
internal sealed class StageRewards
{
    /// <summary>
    /// Most items that a run can bring. With more, players would sell gear after each sweep of ten runs.
    /// </summary>
    public const int MaxDrops = 2;

    private const float VictoryShare = 0.4f;
    private const float MonsterShare = 0.6f;

    private readonly List<StageMonster> monsters;
    private readonly float gold;
    private readonly float experience;

    private readonly float healthWithoutMinions;

    /// <param name="gold">Gold for the victory and all monsters together, before the rating Perfect doubles it.</param>
    public StageRewards(List<StageMonster> monsters, float gold, float experience)
    {
        this.monsters = monsters;
        this.gold = gold;
        this.experience = experience;
        healthWithoutMinions = monsters.Where(monster => !monster.IsMinion).Sum(monster => monster.Health);
    }

    public long GoldForVictory => RoundToThreeDigits(gold * VictoryShare);

    public long ExperienceForVictory => RoundToThreeDigits(experience * VictoryShare);

    public long GoldOfPerfectRun => 2 * (GoldForVictory + monsters.Sum(GoldOf));

    public long ExperienceOfPerfectRun => 2 * (ExperienceForVictory + monsters.Sum(ExperienceOf));

    public long GoldOf(StageMonster monster) => ShareOf(monster, gold);

    public long ExperienceOf(StageMonster monster) => ShareOf(monster, experience);

    /// <summary>Returns the chance that the monster drops an item: 10000 means always, and null means never.</summary>
    public int? DropRateOf(StageMonster monster)
    {
        if (monster.IsLeader)
            return 10000;
        if (monster.IsMinion)
            return null;
        return (int)Math.Min(26000 * monster.Health / healthWithoutMinions, 5000);
    }

    /// <summary>
    /// Rounds large numbers to three digits, such as 12345 to 12300. Numbers below 1000 are rounded to whole numbers,
    /// such as 12.3 to 12.
    /// </summary>
    public static long RoundToThreeDigits(float value)
    {
        double digitsToRound = Math.Max(0, Math.Floor(Math.Log10(value)) - 2);
        double step = Math.Pow(10, digitsToRound);
        return (long)(Math.Round(value / step) * step);
    }

    private long ShareOf(StageMonster monster, float total) =>
        monster.IsMinion ? 0 : (long)(total * MonsterShare * monster.Health / healthWithoutMinions);
}
