using System.Globalization;

namespace Orvane.Art.Campaign;

/// <summary>
/// Changes the damage of monsters' skills in chapters 2 to 4. Damage is attack minus defence, so with normal skills,
/// the lightly armoured saber would suddenly lose twice as much health as the burster. In chapter 2, skills therefore
/// use only a small share of the monster's attack stat, plus a fixed value. The share rises until the normal skills
/// begin in chapter 5.
/// </summary>
internal sealed class MonsterSkills(string repository)
{
    public const string SkillTable = "content/tables/levels/unit_skill.csv";

    private const int FirstStage = 14;

    /// <summary>Last stage in which skills use only <see cref="FirstAttackShare"/> of the attack stat.</summary>
    private const int LastStageWithFirstShare = 24;

    /// <summary>First stage in which monsters use the skills of the table without changes.</summary>
    private const int FirstUnchangedStage = 49;

    /// <summary>
    /// Share of the monster's attack stat that a skill uses in chapter 2, as in the first hour of play.
    /// </summary>
    private const float FirstAttackShare = 0.2f;

    /// <summary>
    /// Damage of a common monster to a lightly armoured hero in a stage of strength 1 (attack minus defence). The fixed
    /// attack is chosen so that the changed skills do the same damage.
    /// </summary>
    private const float NormalDamage = 60;

    /// <summary>ID of the great attack, as it is written in the skill table.</summary>
    private const string GreatSkillId = "4";

    /// <summary>
    /// Damage factor for the great attack of the boss of chapter 2. Later bosses have lower factors. This attack is
    /// marked on the ground before it hits, and a strong hit teaches players to leave the marked area.
    /// </summary>
    private const float FirstGreatSkillFactor = 4;

    /// <summary>
    /// Cells of the skill table. [0] is the line with the names of the columns. All other lines are rows that apply to
    /// all levels.
    /// </summary>
    private readonly string[][] lines =
    [
        .. File.ReadLines(Path.Combine(repository, SkillTable))
            .Where(line => !line.StartsWith('#'))
            .Select(line => line.Split(','))
            .Where(cells => cells[0] is "level" or ""),
    ];

    /// <summary>
    /// Returns the changed rows of the skill table for a stage. Returns no rows if the stage uses the normal skills.
    /// </summary>
    /// <param name="stage">Number of the stage in the campaign.</param>
    /// <param name="strength">Strength of the stage.</param>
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
                // Skip the first column: the caller adds the name of the level.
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
