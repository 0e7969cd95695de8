using Microsoft.Data.Sqlite;

namespace Orvane.Service.Tests;

public sealed class DatabaseTests : IDisposable
{
    private static readonly Migration First = new("hero", "CREATE TABLE hero (name TEXT)");
    private static readonly Migration Second = new(
        "gold",
        "ALTER TABLE hero ADD gold INTEGER DEFAULT 5",
        After: "hero"
    );
    private const string Name = "x'); DROP TABLE hero; -- {0}";

    private readonly TempFolder folder = new();

    private string File => Path.Combine(folder.Path, "test.db");

    public void Dispose() => folder.Dispose();

    [Fact]
    public void Migrations_keep_the_data_and_a_failed_one_changes_nothing()
    {
        using (var old = new Database(File, [First]))
            old.Execute($"INSERT INTO hero VALUES ({Name})");

        Assert.Throws<SqliteException>(() =>
            new Database(File, [First, Second with { Script = Second.Script + "; NONSENSE" }])
        );
        using (var upgraded = new Database(File, [First, Second]))
            Assert.Equal(5, upgraded.QueryScalar<int>($"SELECT gold FROM hero WHERE name = {Name}"));
        Assert.Equal(ServiceError.NewerData, Assert.Throws<ServiceException>(() => new Database(File, [First])).Error);
    }

    [Fact]
    public void Migrations_from_two_branches_can_run_in_any_order()
    {
        var other = new Migration("a pet", "CREATE TABLE pet (owner REFERENCES hero)");
        new Database(File, [First]).Dispose();
        new Database(File, Schema.InOrder([Second, other, First])).Dispose();
        using var fresh = new Database(File + "2", Schema.InOrder([Second, other, First]));
        Assert.Equal(0, fresh.QueryScalar<int>($"SELECT count(gold) FROM hero, pet"));
    }

    [Fact]
    public void After_commit_actions_run_after_the_commit_and_not_for_undone_work()
    {
        using var db = new Database(File, [First]);
        List<string> told = [];
        void Add(string name, bool allowed) =>
            db.InTransaction(() =>
            {
                db.Execute($"INSERT INTO hero VALUES ({name})");
                db.AfterCommit(() => told.Add(name));
                Refusal.ThrowUnless(allowed);
            });

        db.InTransaction(() =>
        {
            Add("a", allowed: true);
            Assert.Throws<Refusal>(() => Add("b", allowed: false));
            Assert.Empty(told);
        });
        Assert.Throws<Refusal>(() => Add("c", allowed: false));
        Add("d", allowed: true);

        Assert.All([told, db.QueryColumn<string>($"SELECT name FROM hero")], names => Assert.Equal(["a", "d"], names));
    }
}
