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
    private static readonly Migration CreatePets = new("a pet", "CREATE TABLE pet (owner REFERENCES hero)");

    private readonly TempFolder folder = new();

    private string File => Path.Combine(folder.Path, "test.db");

    public void Dispose() => folder.Dispose();

    [Fact]
    public void Migrations_keep_the_data()
    {
        CreateDatabaseWithHero("Ada");

        using var upgraded = new Database(File, [CreateHeroes, AddGold]);

        // Ada is still there. The second migration has given her 5 gold.
        Assert.Equal(5, upgraded.QueryScalar<int>($"SELECT gold FROM hero WHERE name = 'Ada'"));
    }

    [Fact]
    public void A_failed_migration_changes_nothing_and_can_be_repeated()
    {
        CreateDatabaseWithHero("Ada");
        var failingMigration = AddGold with { Script = AddGold.Script + "; THIS IS NO SQL" };

        Assert.Throws<SqliteException>(() => new Database(File, [CreateHeroes, failingMigration]));

        // The correct migration adds the column with the gold. That would fail if the column existed already.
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
        CreateDatabaseWithHero(Name);

        using var db = new Database(File, [CreateHeroes]);

        Assert.Equal([Name], db.QueryColumn<string>($"SELECT name FROM hero WHERE name = {Name}"));
    }

    [Fact]
    public void A_new_database_gets_the_migrations_in_a_possible_order()
    {
        // Gold can be added to the heroes only after their table has been created, so this list has to be sorted.
        using var db = new Database(File, Schema.InOrder([AddGold, CreatePets, CreateHeroes]));

        // This would fail if a table or the column with the gold was missing.
        Assert.Equal(0, db.QueryScalar<int>($"SELECT count(gold) FROM hero, pet"));
    }

    /// <summary>For example, one developer has added gold to the game, and another one pets.</summary>
    [Fact]
    public void An_existing_database_gets_all_new_migrations()
    {
        // This database has the heroes already.
        new Database(File, [CreateHeroes]).Dispose();

        using var db = new Database(File, Schema.InOrder([AddGold, CreatePets, CreateHeroes]));

        // This would fail if a table or the column with the gold was missing.
        Assert.Equal(0, db.QueryScalar<int>($"SELECT count(gold) FROM hero, pet"));
    }

    [Fact]
    public void After_commit_actions_wait_for_the_end_of_the_outer_transaction()
    {
        using var db = new Database(File, [CreateHeroes]);
        bool hasRun = false;

        db.InTransaction(() =>
        {
            db.InTransaction(() => db.AfterCommit(() => hasRun = true));
            Assert.False(hasRun);
        });

        Assert.True(hasRun);
    }

    [Fact]
    public void A_refusal_undoes_only_the_inner_transaction_and_its_after_commit_actions()
    {
        using var db = new Database(File, [CreateHeroes]);
        List<string> announcedHeroes = [];

        db.InTransaction(() =>
        {
            AddAndAnnounce("Ada");
            Assert.Throws<Refusal>(() =>
                db.InTransaction(() =>
                {
                    AddAndAnnounce("Bo");
                    throw new Refusal();
                })
            );
        });

        Assert.Equal(["Ada"], db.QueryColumn<string>($"SELECT name FROM hero"));
        Assert.Equal(["Ada"], announcedHeroes);

        void AddAndAnnounce(string name)
        {
            db.Execute($"INSERT INTO hero VALUES ({name})");
            db.AfterCommit(() => announcedHeroes.Add(name));
        }
    }

    [Fact]
    public void A_refused_transaction_saves_nothing_and_its_after_commit_actions_never_run()
    {
        using var db = new Database(File, [CreateHeroes]);
        bool hasRun = false;
        Assert.Throws<Refusal>(() =>
            db.InTransaction(() =>
            {
                db.Execute($"INSERT INTO hero VALUES ('Bo')");
                db.AfterCommit(() => hasRun = true);
                throw new Refusal();
            })
        );

        // The next commit must not run the old action either.
        db.InTransaction(() => db.Execute($"INSERT INTO hero VALUES ('Ada')"));

        Assert.False(hasRun);
        Assert.Equal(["Ada"], db.QueryColumn<string>($"SELECT name FROM hero"));
    }

    /// <summary>Creates the database of the first version, with one hero.</summary>
    private void CreateDatabaseWithHero(string name)
    {
        using var db = new Database(File, [CreateHeroes]);
        db.Execute($"INSERT INTO hero VALUES ({name})");
    }
}
