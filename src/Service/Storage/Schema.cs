namespace Orvane.Service;

/// <summary>
/// Marks a constant script that every database runs once. Its name is kept in the file, so a released step is never
/// renamed or changed: a later change is a new step.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class MigrationAttribute(string name) : Attribute
{
    public string Name => name;

    /// <summary>The step whose table this one alters or reads. Merely referring to a table needs none.</summary>
    public string? After { get; set; }
}

public sealed record Migration(string Name, string Script, string? After = null);

/// <summary>The steps that the features have declared, in the order in which a new database runs them.</summary>
public static class Schema
{
    /// <summary>
    /// The steps from before they had names. A file of that time holds only how many of them it has had.
    /// </summary>
    public static IReadOnlyList<string> Counted { get; } =
    [
        "answers",
        "room_pass",
        "account",
        "sign_in",
        "resource",
        "save",
        "character",
        "item",
        "skill",
        "stage_record",
        "ancient_force",
        "guild",
        "mission",
        "answers.last",
    ];

    public static IReadOnlyList<Migration> Migrations { get; } =
        InOrder(
            AttributeScanner
                .Fields<MigrationAttribute>()
                .Select(found => new Migration(found.Mark.Name, (string)found.Field.GetValue(null)!, found.Mark.After))
        );

    /// <summary>The counted steps first, then by name, but each behind the one that it comes after.</summary>
    public static List<Migration> InOrder(IEnumerable<Migration> steps)
    {
        var byName = steps.ToDictionary(step => step.Name);
        List<Migration> ordered = [];
        HashSet<string> met = [];
        foreach (string name in Counted.Where(byName.ContainsKey).Concat(byName.Keys.Order(StringComparer.Ordinal)))
            Add(name);
        return ordered;

        void Add(string name)
        {
            if (!met.Add(name))
                return;
            var step = byName.GetValueOrDefault(name)
                ?? throw new InvalidOperationException($"There is no step \"{name}\" to come after.");
            if (step.After != null)
                Add(step.After);
            ordered.Add(step);
        }
    }
}
