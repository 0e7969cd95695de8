using System.Globalization;

namespace Orvane.Art.Campaign;

/// <summary>
/// Calculates the strength of the monsters and the rewards for each stage. Stages are numbered from 1 to 288 through
/// all chapters.
/// </summary>
internal sealed class Difficulty(string repository)
{
    public const string CoreLevelTable = "content/tables/core_level.csv";
    public const string LevelTable = "content/tables/level.csv";

    /// <summary>
    /// Last stage that new players reach in their first hour. <see cref="ChapterFactors"/> only apply to later stages,
    /// so that changes to these factors never make the first hour harder.
    /// </summary>
    private const int LastStageOfFirstHour = 13;

    private const int LastStageWithFastGrowth = 48;

    /// <summary>
    /// Level of the heroes' gear at the start of each chapter, and at the end of the campaign. After a change to drops,
    /// prices or rewards, run the script ./balance, and copy the new levels from its report.
    /// </summary>
    private static readonly int[] GearLevels =
    [
        1,
        12,
        21,
        27,
        34,
        41,
        48,
        54,
        60,
        66,
        72,
        78,
        83,
        88,
        92,
        95,
        97,
        99,
        103,
        107,
        111,
        116,
        120,
        123,
        126,
    ];

    /// <summary>
    /// Factors for the strength of the monsters in each chapter. Test changes with the script ./balance, which plays
    /// the whole campaign.
    /// </summary>
    private static readonly float[] ChapterFactors =
    [
        1,
        1,
        0.99f,
        0.95f,
        1.01f,
        0.975f,
        1.045f,
        1.04f,
        1.105f,
        0.99f,
        1.055f,
        1.025f,
        1.05f,
        1.02f,
        1.105f,
        1.075f,
        1.01f,
        1,
        0.98f,
        1.04f,
        1.035f,
        0.955f,
        1.035f,
        1.03f,
    ];

    private readonly float[] growthFactors = ReadColumn(repository, CoreLevelTable, "fLC");
    private readonly float[] experience = ReadColumn(repository, LevelTable, "lEXP");

    /// <summary>To check this advice, compare it with the hero ratings that the script ./balance prints.</summary>
    public static int AdvisedRatingOf(int stage) =>
        stage is > 24 and < 72 ? 24 + (stage - 24) * 2 / 3 : CoreLevelOf(stage);

    /// <summary>
    /// Returns the lowest and the highest grade of items that monsters drop. The best grades never drop, so that
    /// players have a reason to improve their items at the smith.
    /// </summary>
    public static (int Lowest, int Highest) DropGradesOf(int chapter, bool hasLeader) =>
        chapter switch
        {
            <= 3 => (1, 2),
            <= 5 => (hasLeader ? 2 : 1, 2),
            <= 9 => (2, 3),
            <= 14 => (hasLeader ? 3 : 2, 4),
            <= 19 => (3, 4),
            _ => (hasLeader ? 4 : 3, 5),
        };

    /// <summary>
    /// Returns the weight of the heavy attack when a common monster chooses its next attack at random. The normal
    /// attack has the weight 100.
    /// </summary>
    public static int HeavyRateOf(int stage) => Math.Min(20 + (stage - 13) * (stage - 13) / 57, StageMonster.HeavyRate);

    /// <summary>
    /// Returns how many potions a hero can drink per minute. If heroes could drink more, they could win without better
    /// gear.
    /// </summary>
    public static int PotionsPerMinute(int chapter) => chapter <= 2 ? 4 : 3;

    /// <summary>Returns the factor by which the stats of all monsters in a stage are multiplied.</summary>
    public float StrengthOf(int stage)
    {
        float heroStrength = 0.4f * GrowthFactorAt(HeroLevelAt(stage)) + 0.6f * GrowthFactorAt(GearLevelAt(stage));
        float extraFactor = stage == LastStageWithFastGrowth ? 1.06f : 1;
        float chapterFactor = stage > LastStageOfFirstHour ? ChapterFactorAt(stage) : 1;
        return heroStrength * extraFactor * chapterFactor;
    }

    /// <summary>
    /// Returns the gold for the rating Perfect, without the extra gold of stages with a champion or boss.
    /// </summary>
    public float GoldOf(int stage) => Math.Min(400 + 50 * stage, 2200) * GrowthFactorAt(CoreLevelOf(stage));

    public float ExperienceOf(int stage)
    {
        if (stage <= LastStageWithFastGrowth)
            return experience[stage - 1];

        float shareOfLevel = experience[HeroLevelAt(stage) - 1] * 0.23f;
        return MathF.Max(experience[LastStageWithFastGrowth - 1], shareOfLevel);
    }

    private static int CoreLevelOf(int stage) =>
        stage <= LastStageWithFastGrowth ? stage : LastStageWithFastGrowth + (stage - LastStageWithFastGrowth) * 3 / 10;

    private static float ChapterFactorAt(int stage)
    {
        var (chapterIndex, stageIndex) = Math.DivRem(stage - 1, Stage.StagesPerChapter);
        return ChapterFactors[chapterIndex] * float.Lerp(0.95f, 1.02f, stageIndex / (Stage.StagesPerChapter - 1f));
    }

    private static float GearLevelAt(int stage)
    {
        var (chapterIndex, stageIndex) = Math.DivRem(stage - 1, Stage.StagesPerChapter);
        float shareOfChapter = (float)stageIndex / Stage.StagesPerChapter;
        return float.Lerp(GearLevels[chapterIndex], GearLevels[chapterIndex + 1], shareOfChapter);
    }

    private static int HeroLevelAt(int stage) =>
        stage <= LastStageWithFastGrowth ? stage : LastStageWithFastGrowth + (stage - LastStageWithFastGrowth) / 5;

    private static float[] ReadColumn(string repository, string table, string column)
    {
        var lines = File.ReadLines(Path.Combine(repository, table))
            .Where(line => line != "" && !line.StartsWith('#'))
            .Select(line => line.Split(','))
            .ToList();
        int index = Array.IndexOf(lines[0], column);
        return [.. lines.Skip(1).Select(cells => float.Parse(cells[index], CultureInfo.InvariantCulture))];
    }

    private float GrowthFactorAt(float coreLevel)
    {
        int level = (int)coreLevel;
        return float.Lerp(growthFactors[level - 1], growthFactors[level], coreLevel % 1);
    }
}
