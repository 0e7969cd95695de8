using System.Runtime.CompilerServices;
using Microsoft.Data.Sqlite;
using Orvane.Game;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests that players of earlier versions keep their accounts, and that no table is forgotten when an account is
/// deleted.
/// </summary>
public sealed class SchemaTests : RunningService
{
    [Fact]
    public void A_database_without_named_migrations_is_upgraded_and_gets_residents()
    {
        using var folder = new TempFolder();

        // The first versions counted their migrations, and had no residents, who are simulated players.
        using (var old = new SqliteConnection($"Data Source={Path.Combine(folder.Path, "service.db")};Pooling=false"))
        {
            old.Open();
            int count = Schema.MigrationsBeforeNames.Count;
            string migrations = string.Join(';', Schema.Migrations.Take(count).Select(migration => migration.Script));
            new SqliteCommand(
                $"""
                {migrations}; PRAGMA user_version = {count};
                INSERT INTO account (world, login_id, login_type, nickname, device, slot, created)
                VALUES (1, 'Pip', 0, 'Pip', 'Pip', 0, '2026-01-01 00:00:00');
                INSERT INTO resource VALUES (1, 1, 700, '2026-01-01 00:00:00');
                INSERT INTO character (account, slot, class, exp) VALUES (1, 0, 1, 40);
                INSERT INTO item (character, item_id, grade, level) VALUES (1, 100100, 0, 1)
                """,
                old
            ).ExecuteNonQuery();
        }

        using var service = StartIn(folder, new ServiceSetup { Residents = true });

        // Pip still has the first account and 700 gold.
        long pip = new Peer.BarePlayer(service.Address, "Pip").LogIn().Account;
        Assert.Equal(1, pip);
        service.RunInTransaction(() =>
        {
            Assert.Equal(700, new Ledger(service, pip, "test").AmountOf(KQ_ResourceType.gold));
            Books.AssertBalanced(service.Db, pip);

            // A resident usually has this name. It was taken, so the resident got a number.
            Assert.True(Account.FindByNickname(service.Db, "Pip2", world: 1)!.IsResident);
        });
        Assert.Empty(service.Errors);
    }

    [Fact]
    public void An_account_that_has_seen_the_prices_of_an_earlier_version_can_log_in()
    {
        using var folder = new TempFolder();
        // The earlier version lacks the migration that has changed the table of seen prices.
        using (var old = CreateOldDatabase(folder, migration => migration.Name != "shop_shown.prices"))
        {
            // Pip has seen prices that were 20 % lower.
            AddAccount(old, "Pip");
            old.Execute($"INSERT INTO shop_shown (account, sale, percent) VALUES (1, 2030, 20)");
        }

        using var service = StartIn(folder);

        // Pip still has the old account, which was the first one.
        Assert.Equal(1, new Peer.BarePlayer(service.Address, "Pip").LogIn().Account);
    }

    /// <summary>
    /// Some systems write each Korean syllable as several letters. Earlier versions have saved names in this form.
    /// </summary>
    [Fact]
    public void Names_saved_in_decomposed_Unicode_by_an_earlier_version_are_still_found()
    {
        const string Brave = "용감";
        const string DecomposedBrave = "\u110B\u116D\u11BC\u1100\u1161\u11B7";
        const string Hero = "용사";
        const string DecomposedHero = "\u110B\u116D\u11BC\u1109\u1161";
        using var folder = new TempFolder();

        // The earlier version lacks the migrations that write each syllable of the saved names as one letter.
        using (var old = CreateOldDatabase(folder, migration => !migration.Name.EndsWith("whole_names")))
        {
            AddAccount(old, DecomposedBrave);
            AddAccount(old, Hero);
            AddAccount(old, DecomposedHero);
            old.Execute($"INSERT INTO guild (world, name, created, changed) VALUES (1, {DecomposedBrave}, '', '')");
        }

        using var service = StartIn(folder);

        service.RunInTransaction(() =>
        {
            // The first account is found by both forms of its name.
            Assert.Equal(1, FindAccount(Brave));
            Assert.Equal(1, FindAccount(DecomposedBrave));

            // These two names differ only in their form. Each player is found by the exact form of their name.
            Assert.Equal(2, FindAccount(Hero));
            Assert.Equal(3, FindAccount(DecomposedHero));

            Assert.Equal(Brave, Guild.FindByName(service, world: 1, DecomposedBrave)!.Name);
        });

        long FindAccount(string name) => Account.FindByNickname(service.Db, name, world: 1)!.Serial;
    }

    /// <summary>Rows are deleted together with the account that a foreign key refers to.</summary>
    [Fact]
    public void Every_column_that_names_an_account_or_hero_is_a_foreign_key()
    {
        // The rows of the table "room_pass" are deleted without a key. A key to a hero must also say what happens to
        // the row when the hero is deleted.
        var columnsWithoutKey = InService(() =>
            Service.Db.QueryColumn<string>(
                $"""
                SELECT owner.name || '.' || field.name
                FROM sqlite_schema AS owner, pragma_table_info(owner.name) AS field
                WHERE owner.type = 'table' AND owner.name <> 'room_pass'
                    AND field.name IN ('account', 'character', 'hero')
                    AND NOT EXISTS (
                        SELECT 1 FROM pragma_foreign_key_list(owner.name)
                        WHERE "from" = field.name AND ("table" = 'account' OR on_delete <> 'NO ACTION'))
                """
            )
        );

        Assert.Empty(columnsWithoutKey);
    }

    [Fact]
    public void Deleting_an_account_deletes_its_rows_in_every_table_even_unknown_ones()
    {
        var ada = LogInWithHero("Ada", level: 20);
        var bo = LogInWithHero("Bo", level: 20);

        // A later version could add this table. Ada owns a pet for which Bo cares, and the other way round.
        InService(() =>
            Service.Db.Execute(
                $"""
                CREATE TABLE pet (
                    account INTEGER REFERENCES account,
                    sitter INTEGER REFERENCES account ON DELETE SET NULL);
                INSERT INTO pet VALUES ({ada.Account}, {bo.Account}), ({bo.Account}, {ada.Account})
                """
            )
        );

        ada.Call(KQ_API.kq_delete_account, ada.Account);

        // Only the rows of Bo are left.
        Assert.Equal([bo.Account], FindAccountsIn("pet"));
        Assert.Equal([bo.Account], FindAccountsIn("resource"));
        Assert.Equal([bo.Account], FindAccountsIn("ledger_entry"));
        Assert.Equal([bo.Account], FindAccountsIn("item LEFT JOIN character ON serial = character"));

        // Bo's pet still exists, without Ada as its sitter.
        Assert.Equal(0, InService(() => Service.Db.QueryScalar<int>($"SELECT count(sitter) FROM pet")));

        List<long> FindAccountsIn(string table)
        {
            var query = FormattableStringFactory.Create($"SELECT DISTINCT account FROM {table}");
            return InService(() => Service.Db.QueryColumn<long>(query));
        }
    }

    private static Database CreateOldDatabase(TempFolder folder, Func<Migration, bool> hasMigration) =>
        new(Path.Combine(folder.Path, "service.db"), [.. Schema.Migrations.Where(hasMigration)]);

    /// <summary>Adds an account to an old database. The accounts are numbered from 1.</summary>
    private static void AddAccount(Database old, string name) =>
        old.Execute(
            $"""
            INSERT INTO account (world, login_id, login_type, nickname, device, slot, created)
            VALUES (1, {name}, 0, {name}, {name}, 0, '2026-01-01 00:00:00')
            """
        );

    private static LocalService StartIn(TempFolder folder, ServiceSetup? setup = null) =>
        new(folder.Path, Repository.BuiltContent, setup);
}
