using Microsoft.Data.Sqlite;

namespace Orvane.Service.Tests;

/// <summary>
/// A migration is a script that changes the tables of a database. Each version of the game brings new ones.
/// </summary>
public sealed class DatabaseTests : IDisposable
{
    private static readonly Migration CreateHeroes = new("hero", "CREATE TABLE hero (name TEXT)");
    private static readonly Migration AddGold = new(
        "gold",
        "ALTER TABLE hero ADD gold INTEGER DEFAULT 5",
        After: "hero"
    );

    private readonly TempFolder folder = new();

    private string File => Path.Combine(folder.Path, "test.db");

    public void Dispose() => folder.Dispose();

    [Fact]
    public void Migrations_keep_the_data()
    {
        // In the first version of the game, heroes have no gold yet.
        AddHero("Ada");

        using var upgraded = new Database(File, [CreateHeroes, AddGold]);

        // The hero is still there, and has the default value of the new column.
        Assert.Equal(5, upgraded.QueryScalar<int>($"SELECT gold FROM hero WHERE name = 'Ada'"));
    }

    [Fact]
    public void A_failed_migration_changes_nothing_and_can_be_repeated()
    {
        AddHero("Ada");
        // The second statement of this script is no valid SQL.
        var failingMigration = AddGold with { Script = AddGold.Script + "; NONSENSE" };

        Assert.Throws<SqliteException>(() => new Database(File, [CreateHeroes, failingMigration]));

        // This would fail if the column existed already. It gives each hero 5 gold.
        using var upgraded = new Database(File, [CreateHeroes, AddGold]);
        Assert.Equal(5, upgraded.QueryScalar<int>($"SELECT gold FROM hero WHERE name = 'Ada'"));
    }

    [Fact]
    public void An_earlier_version_refuses_the_data_of_a_later_one()
    {
        new Database(File, [CreateHeroes, AddGold]).Dispose();

        // The earlier version does not know the migration that has added the gold.
        var failure = Assert.Throws<ServiceException>(() => new Database(File, [CreateHeroes]));

        Assert.Equal(ServiceError.NewerData, failure.Error);
    }

    [Fact]
    public void Values_in_a_query_are_never_read_as_SQL()
    {
        // If this name became a part of the statement, it would delete the table.
        const string Name = "x'); DROP TABLE hero; -- {0}";
        AddHero(Name);

        using var db = new Database(File, [CreateHeroes]);

        Assert.Equal([Name], db.QueryColumn<string>($"SELECT name FROM hero WHERE name = {Name}"));
    }

    [Fact]
    public void Migrations_from_two_branches_can_run_in_any_order()
    {
        var migrationOfOtherBranch = new Migration("a pet", "CREATE TABLE pet (owner REFERENCES hero)");
        // Gold can be added to heroes only after their table was created, so the service has to sort this list.
        Migration[] allMigrations = [AddGold, migrationOfOtherBranch, CreateHeroes];

        // The migrations run on a database that already has the first one, and on a new database.
        new Database(File, [CreateHeroes]).Dispose();
        new Database(File, Schema.InOrder(allMigrations)).Dispose();
        using var newDatabase = new Database(File + "2", Schema.InOrder(allMigrations));

        // The query would fail if a table or the column with the gold was missing.
        Assert.Equal(0, newDatabase.QueryScalar<int>($"SELECT count(gold) FROM hero, pet"));
    }

    [Fact]
    public void After_commit_actions_run_after_the_commit_and_not_for_undone_work()
    {
        using var db = new Database(File, [CreateHeroes]);
        // A hero may be announced only when it is certain that the database keeps them.
        List<string> announcedHeroes = [];

        db.InTransaction(() =>
        {
            Add("Ada", isAllowed: true);

            // Bo is refused inside of the same transaction. That undoes only his part of the work.
            Assert.Throws<Refusal>(() => Add("Bo", isAllowed: false));

            // The outer transaction has not ended yet.
            Assert.Empty(announcedHeroes);
        });
        Assert.Throws<Refusal>(() => Add("Cy", isAllowed: false));
        Add("Di", isAllowed: true);

        Assert.Equal(["Ada", "Di"], announcedHeroes);
        Assert.Equal(["Ada", "Di"], db.QueryColumn<string>($"SELECT name FROM hero"));

        void Add(string name, bool isAllowed) =>
            db.InTransaction(() =>
            {
                db.Execute($"INSERT INTO hero VALUES ({name})");
                db.AfterCommit(() => announcedHeroes.Add(name));
                Refusal.ThrowUnless(isAllowed);
            });
    }

    /// <summary>Creates the database of the first version, with one hero.</summary>
    private void AddHero(string name)
    {
        using var db = new Database(File, [CreateHeroes]);
        db.Execute($"INSERT INTO hero VALUES ({name})");
    }
}
