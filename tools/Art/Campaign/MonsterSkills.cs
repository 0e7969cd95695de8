using System.Globalization;

namespace Orvane.Art.Campaign;

/// <summary>
/// Changes the skills of monsters in chapters 2 to 4, so that heroes with light armour don't suddenly lose twice as
/// much health as heroes with heavy armour. A part of the damage is fixed, and does not depend on the hero's defence.
/// </summary>
internal sealed class MonsterSkills(string repository)
{
    public const string SkillTable = "content/tables/levels/unit_skill.csv";

    private const int FirstStage = 14;

    /// <summary>
    /// Last stage with <see cref="FirstAttackShare"/>. After this stage, the share slowly rises to 1.
    /// </summary>
    private const int LastStageWithFirstShare = 24;

    /// <summary>First stage with the normal skills.</summary>
    private const int FirstUnchangedStage = 49;

    /// <summary>
    /// Share of the damage that depends on the monster's attack and the hero's defence in chapter 2. The rest of the
    /// damage is fixed.
    /// </summary>
    private const float FirstAttackShare = 0.2f;

    /// <summary>
    /// Damage of a common monster to a hero with light armour, before it is multiplied by the strength of the stage.
    /// For this hero, the changed skills do as much damage as the normal skills.
    /// </summary>
    private const float NormalDamage = 60;

    private const string GreatSkillId = "4";

    /// <summary>
    /// Factor that makes the great attack of chapter 2's boss stronger, so that players learn to leave the marked area.
    /// Later bosses have lower factors.
    /// </summary>
    private const float FirstGreatSkillFactor = 4;

    /// <summary>
    /// Lines of the skill table, split into cells. [0] contains the names of the columns, and the other lines are the
    /// normal skills.
    /// </summary>
    private readonly string[][] lines =
    [
        .. File.ReadLines(Path.Combine(repository, SkillTable))
            .Where(line => !line.StartsWith('#'))
            .Select(line => line.Split(','))
            .Where(cells => cells[0] is "level" or ""),
    ];

    /// <summary>
    /// Returns the changed skills of a stage as rows of the skill table. Returns no rows if the stage uses the normal
    /// skills.
    /// </summary>
    /// <param name="stage">Number of the stage in the whole campaign.</param>
    /// <param name="strength">Strength of the stage, from <see cref="Difficulty.StrengthOf"/>.</param>
    public IEnumerable<(string Column, object? Value)[]> RowsFor(int stage, float strength)
    {
        if (stage is < FirstStage or >= FirstUnchangedStage)
            return [];

        float stagesAfterFirstShare = Math.Max(0, stage - LastStageWithFirstShare);
        float progress = stagesAfterFirstShare / (FirstUnchangedStage - LastStageWithFirstShare);
        float attackShare = float.Lerp(FirstAttackShare, 1, progress);
        bool hasBoss = stage % Stage.StagesPerChapter == 0;
        float greatSkillFactor = hasBoss ? float.Lerp(FirstGreatSkillFactor, 1, progress) : 1;
        int fixedAttack = (int)(NormalDamage * strength * (1 / attackShare - 1));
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
                return float.Parse(value, CultureInfo.InvariantCulture) * attackShare * skillFactor;
            }
        }
    }
}
