using Microsoft.Data.Sqlite;
using Orvane.Game;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests that players of earlier versions keep their accounts, and that no table is forgotten when an account is
/// deleted.
/// </summary>
public sealed class SchemaTests : RunningService
{
    /// <summary>A Korean name with one letter for each syllable.</summary>
    private const string Name = "용감";

    /// <summary>The same name with several letters for each syllable.</summary>
    private const string DecomposedName = "\u110B\u116D\u11BC\u1100\u1161\u11B7";

    [Fact]
    public void Accounts_of_the_first_version_are_kept_when_residents_are_added()
    {
        using var folder = new TempFolder();
        CreateDatabaseOfFirstVersion(folder, player: "Pip", gold: 700);

        // Residents are simulated players. The first version had none.
        using var service = StartIn(folder, new ServiceSetup { Residents = true });

        // Pip gets the only account of the old database, and not a new one.
        const int OldAccount = 1;
        long pip = new Peer.BarePlayer(service.Address, "Pip").LogIn().Account;
        Assert.Equal(OldAccount, pip);

        service.RunInTransaction(() =>
        {
            Assert.Equal(700, new Ledger(service, pip, "test").AmountOf(KQ_ResourceType.gold));
            Books.AssertBalanced(service.Db, pip);

            // One of the residents should be called Pip, too. The name is taken, so this resident has got a number.
            Assert.True(Account.FindByNickname(service.Db, "Pip2", world: 1)!.IsResident);
        });
        Assert.Empty(service.Errors);
    }

    /// <summary>
    /// The service remembers which prices a player has seen in the shop. An earlier version has stored them in another
    /// way, as a discount in per cent.
    /// </summary>
    [Fact]
    public void An_account_that_has_seen_the_prices_of_an_earlier_version_can_log_in()
    {
        using var folder = new TempFolder();
        long pip;

        // This version lacks the migration that has changed the table.
        using (var old = CreateOldDatabase(folder, migration => migration.Name != "shop_shown.prices"))
        {
            pip = AddAccount(old, "Pip");
            old.Execute($"INSERT INTO shop_shown (account, sale, percent) VALUES ({pip}, 2030, 20)");
        }

        using var service = StartIn(folder);

        Assert.Equal(pip, new Peer.BarePlayer(service.Address, "Pip").LogIn().Account);
    }

    /// <summary>
    /// Some systems write each Korean syllable as several letters. Earlier versions have saved names in this form. Now,
    /// names are saved with one letter for each syllable.
    /// </summary>
    [Fact]
    public void Names_saved_in_decomposed_Unicode_by_an_earlier_version_are_still_found()
    {
        using var folder = new TempFolder();
        var (onlyPlayer, firstOfTwo, secondOfTwo) = CreateDatabaseWithDecomposedNames(folder);

        using var service = StartIn(folder);

        service.RunInTransaction(() =>
        {
            Assert.Equal(onlyPlayer, FindAccount(service, Name, world: 1));
            Assert.Equal(onlyPlayer, FindAccount(service, DecomposedName, world: 1));
            Assert.Equal(Name, Guild.FindByName(service, world: 1, DecomposedName)!.Name);

            // In world 2, the names of two players differ only in their form. Each is found by their own form.
            Assert.Equal(firstOfTwo, FindAccount(service, Name, world: 2));
            Assert.Equal(secondOfTwo, FindAccount(service, DecomposedName, world: 2));
        });
    }

    /// <summary>
    /// The rows of a deleted account or hero must be deleted, too. They are found by a foreign key. For an account, the
    /// service does that. For a hero, the database does it, but only if the key has an ON DELETE action.
    /// </summary>
    [Fact]
    public void Every_column_that_names_an_account_or_hero_is_a_foreign_key()
    {
        var columns = FindColumnsOfAccountsAndHeroes();
        var deletingKeys = FindKeysByWhichRowsAreDeleted();

        // Only "room_pass" needs no key, because the service deletes the rows of this table separately.
        Assert.Equal(["room_pass.account"], columns.Except(deletingKeys));
    }

    /// <summary>The service finds these rows by their foreign keys, which refer to the account.</summary>
    [Fact]
    public void Deleting_an_account_deletes_its_rows_in_every_table_even_unknown_ones()
    {
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);

        // A later version could add pets, which have an owner and a sitter. Ada and Bo care for each other's pets.
        AddTableOfPets(ada, bo);

        ada.Call(KQ_API.kq_delete_account, ada.Account);

        // Only Bo's rows are left.
        Assert.Equal([bo.Account], Find($"SELECT DISTINCT account FROM resource"));
        Assert.Equal([bo.Account], Find($"SELECT DISTINCT account FROM ledger_entry"));
        Assert.Equal([bo.Hero], Find($"SELECT DISTINCT character FROM item"));
        Assert.Equal([bo.Account], Find($"SELECT owner FROM pet"));

        // Bo's pet has no sitter any more.
        Assert.Empty(Find($"SELECT sitter FROM pet WHERE sitter IS NOT NULL"));
    }

    /// <summary>
    /// Creates a database with one player. The first versions only counted their migrations, which had no names yet.
    /// </summary>
    private static void CreateDatabaseOfFirstVersion(TempFolder folder, string player, int gold)
    {
        using var old = new SqliteConnection($"Data Source={Path.Combine(folder.Path, "service.db")};Pooling=false");
        old.Open();
        int count = Schema.OldestMigrations.Count;
        string migrations = string.Join(';', Schema.Migrations.Take(count).Select(migration => migration.Script));
        new SqliteCommand(
            $"""
            {migrations}; PRAGMA user_version = {count};
            INSERT INTO account (world, login_id, login_type, nickname, device, slot, created)
            VALUES (1, '{player}', 0, '{player}', '{player}', 0, '2026-01-01 00:00:00');
            INSERT INTO resource VALUES (1, 1, {gold}, '2026-01-01 00:00:00');
            INSERT INTO character (account, slot, class, exp) VALUES (1, 0, 1, 40);
            INSERT INTO item (character, item_id, grade, level) VALUES (1, 100100, 0, 1)
            """,
            old
        ).ExecuteNonQuery();
    }

    /// <summary>Creates the database of an earlier version, which lacked some of the migrations.</summary>
    private static Database CreateOldDatabase(TempFolder folder, Func<Migration, bool> hasMigration) =>
        new(Path.Combine(folder.Path, "service.db"), [.. Schema.Migrations.Where(hasMigration)]);

    /// <summary>
    /// Creates a database without the migrations that correct the saved names. World 1 has a guild and one player, and
    /// world 2 has two players.
    /// </summary>
    private static (long OnlyPlayer, long FirstOfTwo, long SecondOfTwo) CreateDatabaseWithDecomposedNames(
        TempFolder folder
    )
    {
        using var old = CreateOldDatabase(folder, migration => !migration.Name.EndsWith("whole_names"));
        long onlyPlayer = AddAccount(old, DecomposedName, world: 1);
        old.Execute($"INSERT INTO guild (world, name, created, changed) VALUES (1, {DecomposedName}, '', '')");

        // These two cannot both get the same name now, so the second player keeps the old form.
        long firstOfTwo = AddAccount(old, Name, world: 2);
        long secondOfTwo = AddAccount(old, DecomposedName, world: 2);
        return (onlyPlayer, firstOfTwo, secondOfTwo);
    }

    private static long FindAccount(LocalService service, string name, int world) =>
        Account.FindByNickname(service.Db, name, world)!.Serial;

    /// <summary>Adds an account to an old database, and returns its id.</summary>
    private static long AddAccount(Database old, string name, int world = 1) =>
        old.Insert(
            $"""
            INSERT INTO account (world, login_id, login_type, nickname, device, slot, created)
            VALUES ({world}, {name}, 0, {name}, {name}, 0, '2026-01-01 00:00:00')
            """
        );

    private static LocalService StartIn(TempFolder folder, ServiceSetup? setup = null) =>
        new(folder.Path, Repository.BuiltContent, setup);

    /// <summary>Returns all columns with one of three names, such as "guild_member.account".</summary>
    private List<string> FindColumnsOfAccountsAndHeroes() =>
        InService(() =>
            Service.Db.QueryColumn<string>(
                $"""
                SELECT owner.name || '.' || field.name
                FROM sqlite_schema AS owner, pragma_table_info(owner.name) AS field
                WHERE owner.type = 'table' AND field.name IN ('account', 'character', 'hero')
                """
            )
        );

    /// <summary>Returns the foreign keys to an account, and those with an ON DELETE action.</summary>
    private List<string> FindKeysByWhichRowsAreDeleted() =>
        InService(() =>
            Service.Db.QueryColumn<string>(
                $"""
                SELECT owner.name || '.' || key."from"
                FROM sqlite_schema AS owner, pragma_foreign_key_list(owner.name) AS key
                WHERE key."table" = 'account' OR key.on_delete <> 'NO ACTION'
                """
            )
        );

    /// <summary>Adds a table with one pet of each player. The other player is its sitter.</summary>
    private void AddTableOfPets(Peer.BarePlayer player, Peer.BarePlayer other) =>
        InService(() =>
            Service.Db.Execute(
                $"""
                CREATE TABLE pet (
                    owner INTEGER REFERENCES account,
                    sitter INTEGER REFERENCES account ON DELETE SET NULL);
                INSERT INTO pet VALUES ({player.Account}, {other.Account}), ({other.Account}, {player.Account})
                """
            )
        );

    private List<long> Find(FormattableString query) => InService(() => Service.Db.QueryColumn<long>(query));
}
