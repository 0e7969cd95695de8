using Microsoft.Data.Sqlite;

namespace Orvane.Service.Tests;

public sealed class DatabaseTests : IDisposable
{
    private static readonly SchemaStep First = new("hero", "CREATE TABLE hero (name TEXT)");
    private static readonly SchemaStep Second = new("gold", "ALTER TABLE hero ADD gold INTEGER DEFAULT 5", After: "hero");
    private const string Name = "x'); DROP TABLE hero; -- {0}";

    private readonly TempFolder folder = new();

    private string File => Path.Combine(folder.Path, "test.db");

    public void Dispose() => folder.Dispose();

    [Fact]
    public void Upgrades_keep_the_data_and_one_that_fails_changes_nothing()
    {
        using (var old = new Database(File, [First]))
            old.Execute($"INSERT INTO hero VALUES ({Name})");

        Assert.Throws<SqliteException>(() => new Database(File, [First, Second with { Script = Second.Script + "; NONSENSE" }]));
        using (var upgraded = new Database(File, [First, Second]))
            Assert.Equal(5, upgraded.Scalar<int>($"SELECT gold FROM hero WHERE name = {Name}"));
        Assert.Equal(ServiceTrouble.NewerData, Assert.Throws<ServiceFailure>(() => new Database(File, [First])).Trouble);
    }

    [Fact]
    public void Work_that_is_refused_half_way_is_undone()
    {
        using var db = new Database(File, [First]);
        Assert.Throws<Refusal>(() => db.InTransaction(() => db.Execute($"INSERT INTO hero VALUES ('a')") == 0 ? 0 : throw new Refusal(-1)));
        Assert.Equal(0, db.Scalar<int>($"SELECT count(*) FROM hero"));
    }
}
