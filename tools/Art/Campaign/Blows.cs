using System.Globalization;

namespace Orvane.Art.Campaign;

/// <summary>
/// What monsters' skills do in the chapters after the first hour. A blow takes attack less defence: if that alone
/// decided from one stage to the next, a saber would lose twice what a burster does. It comes to that by and by: until
/// then a skill brings attack of its own, and only a share of the whole lands.
/// </summary>
internal sealed class Blows(string repository)
{
    public const string Skills = "content/tables/levels/unit_skill.csv";

    /// <summary>
    /// The stage after the first hour, the last that is like it, and the one from which attack and defence alone
    /// decide.
    /// </summary>
    private const int First = 14,
        LastLikeIt = 24,
        Whole = 49;

    /// <summary>What lands of a blow in the first hour.</summary>
    private const float Least = 0.2f;

    /// <summary>
    /// By how much of a stage's strength a common monster's attack is above a light defence, for which nothing changes.
    /// </summary>
    private const float Margin = 60;

    /// <summary>The id of its row.</summary>
    private const string GreatAttack = "4";

    /// <summary>
    /// By how much it is stronger from the first boss after the first hour, and less so from each after him: who steps
    /// out of the mark that he lays for it has nothing to fear, and who stands in it learns to.
    /// </summary>
    private const float Greatest = 4;

    /// <summary>The names of the columns, and the rows for all levels.</summary>
    private readonly string[][] rows =
    [
        .. File.ReadLines(Path.Combine(repository, Skills))
            .Where(line => !line.StartsWith('#'))
            .Select(line => line.Split(','))
            .Where(cells => cells[0] is "level" or ""),
    ];

    /// <summary>None from where on the rows for all levels hold.</summary>
    public IEnumerable<(string, object?)[]> In(int stage, float strength)
    {
        if (stage is < First or >= Whole)
            return [];
        float way = Math.Max(0, (stage - LastLikeIt) / (float)(Whole - LastLikeIt)),
            share = float.Lerp(Least, 1, way);
        float great = stage % Stage.InAChapter == 0 ? float.Lerp(Greatest, 1, way) : 1;
        object? Cell(string[] cells, string column, string value) =>
            column.StartsWith("fBlendRate") && value != ""
                ? float.Parse(value, CultureInfo.InvariantCulture) * share * (cells[1] == GreatAttack ? great : 1)
                : value;
        return rows.Skip(1)
            .Select(cells =>
                ((string, object?)[])
                    [
                        .. rows[0].Zip(cells, (column, value) => (column, Cell(cells, column, value))).Skip(1),
                        ("iStatCount", 1),
                        ("btUseStat0", 1),
                        ("iStatValue0", (int)(Margin * strength * (1 / share - 1))),
                    ]
            );
    }
}
