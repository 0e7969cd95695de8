using System.Globalization;

namespace Orvane.Art.Campaign;

/// <summary>How strong the n-th stage of the campaign is, and what it is worth.</summary>
internal sealed class Scale(string repository)
{
    public const string CoreLevels = "content/tables/core_level.csv", Levels = "content/tables/level.csv";

    /// <summary>Up to here a stage is a level; from here on it is a fifth of one.</summary>
    private const int SteepUntil = 48;

    private readonly float[] coefficients = Column(repository, CoreLevels, "fLC");
    private readonly float[] experience = Column(repository, Levels, "lEXP");

    public static int CoreLevel(int stage) => stage <= SteepUntil ? stage : SteepUntil + (stage - SteepUntil) * 3 / 10;

    /// <summary>The lowest and highest grade of what drops.</summary>
    public static (int Least, int Most) Grades(int chapter, bool hasBoss) => chapter switch
    {
        <= 2 => (1, hasBoss ? 3 : 2),
        3 => (hasBoss ? 2 : 1, 3),
        <= 5 => (2, hasBoss ? 4 : 3),
        <= 10 => (hasBoss ? 3 : 2, 4),
        <= 15 => (3, hasBoss ? 5 : 4),
        _ => (hasBoss ? 4 : 3, 5),
    };

    /// <summary>Monsters are made for the hero who has come that far and has been to the smith.</summary>
    public float Strength(int stage) => 0.4f * Coefficient(HeroLevel(stage)) + 0.6f * Coefficient(GearLevel(stage));

    /// <summary>Of a Perfect run; the experience too.</summary>
    public float Gold(int stage) => 1000 * Coefficient(CoreLevel(stage));

    public float Experience(int stage) => experience[HeroLevel(stage) - 1] / (stage <= SteepUntil ? 1 : 5);

    /// <summary>What ./balance finds him wearing.</summary>
    private static int GearLevel(int stage) => stage switch
    {
        <= SteepUntil => stage * 2 / 3,
        <= 96 => 32 + (stage - SteepUntil) * 27 / 100,
        _ => 45 + (stage - 96) * 15 / 100,
    };

    private static int HeroLevel(int stage) => stage <= SteepUntil ? stage : SteepUntil + (stage - SteepUntil) / 5;

    private static float[] Column(string repository, string file, string name)
    {
        var rows = File.ReadLines(Path.Combine(repository, file)).Where(line => line is not ("" or ['#', ..])).Select(line =>
            line.Split(',')).ToList();
        return [.. rows.Skip(1).Select(row => float.Parse(row[Array.IndexOf(rows[0], name)], CultureInfo.InvariantCulture))];
    }

    private float Coefficient(int coreLevel) => coefficients[coreLevel - 1];
}
