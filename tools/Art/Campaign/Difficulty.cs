using System.Globalization;

namespace Orvane.Art.Campaign;

/// <summary>
/// Calculates the strength of the monsters and the rewards of each stage. Stages are numbered through the whole
/// campaign, from 1 to 288.
/// </summary>
internal sealed class Difficulty(string repository)
{
    public const string CoreLevelTable = "content/tables/core_level.csv";
    public const string LevelTable = "content/tables/level.csv";

    /// <summary>
    /// Last stage of the first hour of play. <see cref="ChapterFactors"/> only apply to later stages.
    /// </summary>
    private const int LastStageOfFirstHour = 13;

    /// <summary>
    /// Heroes gain about one level in each stage up to this one. After this stage, they need about five stages for a
    /// level.
    /// </summary>
    private const int LastSteepStage = 48;

    /// <summary>
    /// Extra strength of the monsters in <see cref="LastSteepStage"/>. A higher level is not enough to win there:
    /// players need better gear.
    /// </summary>
    private const float LastSteepStageFactor = 1.06f;

    /// <summary>
    /// Core level (the row in core_level.csv) of the gear that heroes have at the start of each chapter. The last
    /// number is for the end of the campaign. Copy the numbers from the report of ./balance after a change to drops,
    /// prices or rewards.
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
    /// Factors of the monsters' strength, one for each chapter. Without them, some chapters would be too hard, because
    /// their monsters are stronger or because heroes improve more slowly. Use ./balance to find the factors.
    /// </summary>
    private static readonly float[] ChapterFactors =
    [
        1,
        1,
        1,
        0.96f,
        1.025f,
        0.985f,
        1.045f,
        1.05f,
        1.105f,
        0.975f,
        1.05f,
        1.02f,
        1.025f,
        1,
        1.035f,
        1.07f,
        1,
        1,
        0.965f,
        1.04f,
        1.025f,
        0.96f,
        1.08f,
        1.015f,
    ];

    private readonly float[] coefficients = ReadColumn(repository, CoreLevelTable, "fLC");
    private readonly float[] experience = ReadColumn(repository, LevelTable, "lEXP");

    /// <summary>
    /// Returns the core level of a stage, which is a row in core_level.csv. The gold of the stage depends on this
    /// level.
    /// </summary>
    public static int CoreLevelOf(int stage) =>
        stage <= LastSteepStage ? stage : LastSteepStage + (stage - LastSteepStage) * 3 / 10;

    /// <summary>
    /// Returns the hero rating that the game recommends for a stage. It is the rating of the simulated heroes in
    /// ./balance. In chapters 3 to 6, the rating is below the core level, because gear improves more slowly than heroes
    /// gain levels.
    /// </summary>
    public static int AdvisedRatingOf(int stage) =>
        stage is > 24 and < 72 ? 24 + (stage - 24) * 2 / 3 : CoreLevelOf(stage);

    /// <summary>
    /// Returns the lowest and highest grade of items that monsters drop. These are worse than the gear that the stages
    /// require, so players also have to improve their gear at the smith.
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
    /// Returns the rate at which common monsters choose their heavy attack. A normal attack has the rate 100. The rate
    /// rises slowly over four chapters. After a sudden rise, players who have not been to the smith would lose every
    /// fight.
    /// </summary>
    public static int HeavyRateOf(int stage) => Math.Min(20 + (stage - 13) * (stage - 13) / 57, StageMonster.HeavyRate);

    /// <summary>
    /// Returns how many potions a hero can drink within a minute of a fight. With more, players who can pay for potions
    /// would never need the smith.
    /// </summary>
    public static int PotionsPerMinute(int chapter) => chapter <= 2 ? 4 : 3;

    /// <summary>
    /// Returns the strength of a stage, by which the stats of its monsters are multiplied. This strength suits a hero
    /// who has played all earlier stages and has improved their gear at the smith.
    /// </summary>
    public float StrengthOf(int stage)
    {
        float heroStrength = 0.4f * CoefficientOf(HeroLevelAt(stage)) + 0.6f * CoefficientOf(GearLevelAt(stage));
        float lastSteepFactor = stage == LastSteepStage ? LastSteepStageFactor : 1;
        float chapterFactor = stage > LastStageOfFirstHour ? ChapterFactorAt(stage) : 1;
        return heroStrength * lastSteepFactor * chapterFactor;
    }

    /// <summary>
    /// Returns the gold that a stage pays for a run with the rating Perfect. The gold rises fastest in chapters 2 and
    /// 3, so that players can soon pay the smith.
    /// </summary>
    public float GoldOf(int stage) => Math.Min(400 + 50 * stage, 2200) * CoefficientOf(CoreLevelOf(stage));

    /// <summary>Returns the approximate experience that a stage pays for a run with the rating Perfect.</summary>
    public float ExperienceOf(int stage)
    {
        if (stage <= LastSteepStage)
            return experience[stage - 1];

        float shareOfLevel = experience[HeroLevelAt(stage) - 1] * 0.23f;
        return MathF.Max(experience[LastSteepStage - 1], shareOfLevel);
    }

    /// <summary>
    /// Returns the chapter's strength factor for a stage. The first stages of a chapter are a little easier, because
    /// players have just defeated a boss. The last stages are a little harder.
    /// </summary>
    private static float ChapterFactorAt(int stage)
    {
        var (chapterIndex, stageIndex) = Math.DivRem(stage - 1, Stage.StagesPerChapter);
        return ChapterFactors[chapterIndex] * float.Lerp(0.95f, 1.02f, stageIndex / (Stage.StagesPerChapter - 1f));
    }

    /// <summary>
    /// Returns the level of the gear that a hero has when they reach the stage, as a row in core_level.csv. The result
    /// can be a fraction between two rows.
    /// </summary>
    private static float GearLevelAt(int stage)
    {
        var (chapterIndex, stageIndex) = Math.DivRem(stage - 1, Stage.StagesPerChapter);
        float shareOfChapter = (float)stageIndex / Stage.StagesPerChapter;
        return float.Lerp(GearLevels[chapterIndex], GearLevels[chapterIndex + 1], shareOfChapter);
    }

    private static int HeroLevelAt(int stage) =>
        stage <= LastSteepStage ? stage : LastSteepStage + (stage - LastSteepStage) / 5;

    /// <summary>
    /// Reads all numbers of a column. The first line of a table that is not a comment names the columns.
    /// </summary>
    private static float[] ReadColumn(string repository, string table, string column)
    {
        var lines = File.ReadLines(Path.Combine(repository, table))
            .Where(line => line != "" && !line.StartsWith('#'))
            .Select(line => line.Split(','))
            .ToList();
        int index = Array.IndexOf(lines[0], column);
        return [.. lines.Skip(1).Select(cells => float.Parse(cells[index], CultureInfo.InvariantCulture))];
    }

    /// <summary>
    /// Returns the strength of a core level. A fraction is interpolated between two rows of the table.
    /// </summary>
    private float CoefficientOf(float coreLevel)
    {
        int level = (int)coreLevel;
        return float.Lerp(coefficients[level - 1], coefficients[level], coreLevel % 1);
    }
}
