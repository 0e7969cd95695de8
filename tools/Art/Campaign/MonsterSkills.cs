using System.Globalization;

namespace Orvane.Art.Campaign;

/// <summary>
/// Changes the skills of monsters in chapters 2 to 4, so that armour does not reduce a part of their damage. Otherwise,
/// heroes with light armour would suddenly lose twice as much health as heroes with heavy armour.
/// </summary>
internal sealed class MonsterSkills(string repository)
{
    public const string SkillTable = "content/tables/levels/unit_skill.csv";

    private const int FirstStage = 14;

    /// <summary>
    /// Last stage in which armour reduces only the share <see cref="FirstAttackShare"/> of the damage. After this
    /// stage, the share slowly rises to 1.
    /// </summary>
    private const int LastStageWithFirstShare = 24;

    /// <summary>First stage in which the monsters have their normal skills again.</summary>
    private const int FirstUnchangedStage = 49;

    /// <summary>
    /// Share of the damage that armour can reduce in chapter 2, from 0 to 1. The rest of the damage is fixed.
    /// </summary>
    private const float FirstAttackShare = 0.2f;

    /// <summary>
    /// Damage that common monsters normally do to a hero with light armour, before it is multiplied by the strength of
    /// the stage. The fixed part of the damage is a share of this number.
    /// </summary>
    private const float NormalDamage = 60;

    private const string GreatSkillId = "4";

    /// <summary>
    /// Damage factor for the strongest attack of chapter 2's boss. This attack first marks an area on the ground, and
    /// players should learn to leave it. Later bosses have lower factors.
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
