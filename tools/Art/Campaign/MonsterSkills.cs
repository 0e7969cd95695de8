using System.Globalization;

namespace Orvane.Art.Campaign;

/// <summary>
/// Changes the monsters' attacks in chapters 2 to 4, so that a part of the damage ignores armour. Without this change,
/// beginners with light armour would lose twice as much health as beginners with heavy armour.
/// </summary>
internal sealed class MonsterSkills(string repository)
{
    public const string SkillTable = "content/tables/levels/unit_skill.csv";

    private const int FirstStage = 14;

    private const int LastStageOfChapter2 = 24;

    private const int FirstStageWithNormalSkills = 49;

    private const float ArmourEffectInChapter2 = 0.2f;

    private const float DamagePerHitInStage1 = 60;

    private const string GreatSkillId = "4";

    private const float GreatSkillFactorInChapter2 = 3.5f;

    /// <summary>Cells of the skill table: [0] has the names of the columns, and each further line is a skill.</summary>
    private readonly string[][] lines =
    [
        .. File.ReadLines(Path.Combine(repository, SkillTable))
            .Where(line => !line.StartsWith('#'))
            .Select(line => line.Split(','))
            .Where(cells => cells[0] is "level" or ""),
    ];

    public IEnumerable<(string Column, object? Value)[]> RowsFor(int stage, float strength)
    {
        if (stage is < FirstStage or >= FirstStageWithNormalSkills)
            return [];

        float stagesAfterChapter2 = Math.Max(0, stage - LastStageOfChapter2);
        float progress = stagesAfterChapter2 / (FirstStageWithNormalSkills - LastStageOfChapter2);
        float armourEffect = float.Lerp(ArmourEffectInChapter2, 1, progress);
        bool hasBoss = stage % Stage.StagesPerChapter == 0;
        float greatSkillFactor = hasBoss ? float.Lerp(GreatSkillFactorInChapter2, 1, progress) : 1;
        int fixedAttack = (int)(DamagePerHitInStage1 * strength * (1 / armourEffect - 1));
        return lines.Skip(1).Select(ChangeRow);

        (string, object?)[] ChangeRow(string[] cells)
        {
            float skillFactor = cells[1] == GreatSkillId ? greatSkillFactor : 1;
            return
            [
                // Skip the "level" column, because the caller adds it.
                .. lines[0].Zip(cells, (column, value) => (column, ChangeCell(column, value))).Skip(1),
                ("iStatCount", 1),
                ("btUseStat0", 1),
                ("iStatValue0", fixedAttack),
            ];

            object? ChangeCell(string column, string value)
            {
                bool isDamageRate = column.StartsWith("fBlendRate", StringComparison.Ordinal) && value != "";
                if (!isDamageRate)
                    return value;
                return float.Parse(value, CultureInfo.InvariantCulture) * armourEffect * skillFactor;
            }
        }
    }
}
