namespace Orvane.Service;

/// <summary>
/// Marks a constant as an SQL script that every database runs once. The database stores the name of the migration.
/// After a release, never rename or change a migration, but add another one.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class MigrationAttribute(string name) : Attribute
{
    public string Name => name;

    /// <summary>
    /// The migration that has to run before this one, because it creates a table that this one changes or reads. It is
    /// not needed for a table that is only mentioned after REFERENCES.
    /// </summary>
    public string? After { get; set; }
}

/// <summary>A migration that a feature has declared with <see cref="MigrationAttribute"/>.</summary>
public sealed record Migration(string Name, string Script, string? After = null);

/// <summary>The migrations of all features, in the order in which a new database runs them.</summary>
public static class Schema
{
    /// <summary>
    /// The oldest migrations, in their original order. Databases of that time do not store names, but only how many of
    /// these migrations they have had.
    /// </summary>
    public static IReadOnlyList<string> OldestMigrations { get; } =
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
                .FindFields<MigrationAttribute>()
                .Select(found => new Migration(found.Mark.Name, (string)found.Field.GetValue(null)!, found.Mark.After))
        );

    /// <summary>
    /// Sorts migrations, the scripts that create and change the database tables: first the oldest ones in their
    /// original order, then the others by name. A migration that needs another one comes after it.
    /// </summary>
    public static List<Migration> InOrder(IEnumerable<Migration> migrations)
    {
        var byName = migrations.ToDictionary(migration => migration.Name);
        List<Migration> ordered = [];
        HashSet<string> addedNames = [];
        foreach (string name in OldestMigrations.Where(byName.ContainsKey))
            AddWithRequired(name);
        foreach (string name in byName.Keys.Order(StringComparer.Ordinal))
            AddWithRequired(name);
        return ordered;

        void AddWithRequired(string name)
        {
            bool isNew = addedNames.Add(name);
            if (!isNew)
                return;

            if (!byName.TryGetValue(name, out var migration))
                throw new InvalidOperationException($"There is no step \"{name}\" to come after.");
            if (migration.After != null)
                AddWithRequired(migration.After);
            ordered.Add(migration);
        }
    }
}
