using System.Globalization;

namespace Orvane.Art.Campaign;

/// <summary>How strong the n-th stage of the campaign is, and what it is worth.</summary>
internal sealed class Scale(string repository)
{
    public const string CoreLevels = "content/tables/core_level.csv",
        Levels = "content/tables/level.csv";

    /// <summary>It belongs to the first hour, and has blows of its own.</summary>
    private const int FirstAfterLich = 13;

    /// <summary>Up to here a stage is a level; from here on it is a fifth of one.</summary>
    private const int SteepUntil = 48;

    /// <summary>The last of the steep stages asks so much more, that levels alone do not get anybody past it.</summary>
    private const float Threshold = 1.06f;

    /// <summary>
    /// The core level of the gear that ./balance finds him wearing as each chapter begins, and at the very end.
    /// </summary>
    private static readonly int[] Gear =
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
    /// By chapter, what makes one climb of them: some casts and grounds are harder than others of the same strength,
    /// and so are levels and gear that come quickly. ./balance tells what to set here.
    /// </summary>
    private static readonly float[] Pitch =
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

    private readonly float[] coefficients = Column(repository, CoreLevels, "fLC");
    private readonly float[] experience = Column(repository, Levels, "lEXP");

    public static int CoreLevel(int stage) => stage <= SteepUntil ? stage : SteepUntil + (stage - SteepUntil) * 3 / 10;

    /// <summary>
    /// The rating that a hero should have, and has in ./balance: in chapters 3 to 6 his gear falls behind his level.
    /// </summary>
    public static int Advised(int stage) => stage is > 24 and < 72 ? 24 + (stage - 24) * 2 / 3 : CoreLevel(stage);

    /// <summary>
    /// The lowest and highest grade of what drops. It lags behind what the stages ask: the smith makes up for it.
    /// </summary>
    public static (int Least, int Most) Grades(int chapter, bool hasBoss) =>
        chapter switch
        {
            <= 3 => (1, 2),
            <= 5 => (hasBoss ? 2 : 1, 2),
            <= 9 => (2, 3),
            <= 14 => (hasBoss ? 3 : 2, 4),
            <= 19 => (3, 4),
            _ => (hasBoss ? 4 : 3, 5),
        };

    /// <summary>Monsters are made for the hero who has come that far and has been to the smith.</summary>
    public float Strength(int stage) =>
        (0.4f * Coefficient(HeroLevel(stage)) + 0.6f * Coefficient(GearLevel(stage)))
        * (stage == SteepUntil ? Threshold : 1)
        * (stage > FirstAfterLich ? Slope(stage) : 1);

    /// <summary>
    /// How often a common monster chooses its heavy blow, against 100 strikes. It learns that over four chapters: if
    /// all knew it at once, whoever has come through a chapter without the smith would win nothing in the next.
    /// </summary>
    public static int HeavyRate(int stage) => Math.Min(20 + (stage - 13) * (stage - 13) / 57, Foe.HeavyRate);

    /// <summary>
    /// How often he may drink in a minute of a fight. Potions carry past the smith whoever can pay for them, but not
    /// through the campaign.
    /// </summary>
    public static int Drinks(int chapter) =>
        chapter switch
        {
            <= 2 => 4,
            _ => 3,
        };

    /// <summary>
    /// Of a Perfect run; the experience too. It climbs through chapters 2 and 3 to what the smith asks.
    /// </summary>
    public float Gold(int stage) => Math.Min(400 + 50 * stage, 2200) * Coefficient(CoreLevel(stage));

    public float Experience(int stage) =>
        stage <= SteepUntil
            ? experience[stage - 1]
            : MathF.Max(experience[SteepUntil - 1], experience[HeroLevel(stage) - 1] * 0.23f);

    /// <summary>Each chapter begins with a breath after the boss before it, and climbs to its own.</summary>
    private static float Slope(int stage)
    {
        var (chapter, place) = Math.DivRem(stage - 1, Stage.InAChapter);
        return Pitch[chapter] * float.Lerp(0.95f, 1.02f, place / (Stage.InAChapter - 1f));
    }

    private static float GearLevel(int stage)
    {
        var (chapter, place) = Math.DivRem(stage - 1, Stage.InAChapter);
        return float.Lerp(Gear[chapter], Gear[chapter + 1], (float)place / Stage.InAChapter);
    }

    private static int HeroLevel(int stage) => stage <= SteepUntil ? stage : SteepUntil + (stage - SteepUntil) / 5;

    private static float[] Column(string repository, string file, string name)
    {
        var rows = File.ReadLines(Path.Combine(repository, file))
            .Where(line => line is not ("" or ['#', ..]))
            .Select(line => line.Split(','))
            .ToList();
        return
        [
            .. rows.Skip(1).Select(row => float.Parse(row[Array.IndexOf(rows[0], name)], CultureInfo.InvariantCulture)),
        ];
    }

    private float Coefficient(float coreLevel) =>
        float.Lerp(coefficients[(int)coreLevel - 1], coefficients[(int)coreLevel], coreLevel % 1);
}
