using System.Globalization;

namespace Orvane.Art.Campaign;

/// <summary>
/// Changes the damage of monsters' skills in chapters 2 to 4. Damage is attack minus defence, so with the usual skills
/// a saber would suddenly lose twice as much health as a burster. At first, skills use only a small share of the
/// monster's attack and add a fixed attack of their own. Until chapter 5, the share rises to the whole.
/// </summary>
internal sealed class MonsterSkills(string repository)
{
    public const string SkillTable = "content/tables/levels/unit_skill.csv";

    private const int FirstStage = 14;

    /// <summary>Until this stage, the share of the attack stays at <see cref="FirstAttackShare"/>.</summary>
    private const int LastStageWithFirstShare = 24;

    /// <summary>From this stage on, monsters use the skills of the table without a change.</summary>
    private const int FirstUnchangedStage = 49;

    /// <summary>The share of a monster's attack that counts in chapter 2, as in the first hour of play.</summary>
    private const float FirstAttackShare = 0.2f;

    /// <summary>
    /// Difference between the attack of a common monster and the defence of a lightly armoured hero, as a factor of the
    /// stage's strength. The fixed attack is chosen so that these heroes take the same damage as with the usual skills.
    /// </summary>
    private const float UsualMargin = 60;

    /// <summary>ID of the great attack, in the form that the table has it.</summary>
    private const string GreatSkillId = "4";

    /// <summary>
    /// Factor of the great attack's damage for the first boss after the first hour. It becomes smaller until
    /// <see cref="FirstUnchangedStage"/>. The attack is marked on the ground before it hits, and players should learn
    /// to leave the mark.
    /// </summary>
    private const float FirstGreatSkillFactor = 4;

    /// <summary>The names of the table's columns, followed by the rows that apply to all levels.</summary>
    private readonly string[][] lines =
    [
        .. File.ReadLines(Path.Combine(repository, SkillTable))
            .Where(line => !line.StartsWith('#'))
            .Select(line => line.Split(','))
            .Where(cells => cells[0] is "level" or ""),
    ];

    /// <summary>
    /// Returns the changed rows of the skill table for a stage, or none if its monsters use the usual skills.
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
        int fixedAttack = (int)(UsualMargin * strength * (1 / attackShare - 1));
        return lines.Skip(1).Select(ChangeRow);

        (string, object?)[] ChangeRow(string[] cells)
        {
            float skillFactor = cells[1] == GreatSkillId ? greatSkillFactor : 1;
            return
            [
                // The first column is the level, which the caller adds.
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
