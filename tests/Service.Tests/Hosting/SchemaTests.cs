using Microsoft.Data.Sqlite;
using Orvane.Game;

namespace Orvane.Service.Tests;

public class SchemaTests : RunningService
{
    [Fact]
    public void A_database_without_named_migrations_is_upgraded_and_gets_residents()
    {
        using var folder = new TempFolder();
        using (var old = new SqliteConnection($"Data Source={Path.Combine(folder.Path, "service.db")};Pooling=false"))
        {
            old.Open();
            string steps = string.Join(
                ';',
                Schema.Migrations.Take(Schema.MigrationsBeforeNames.Count).Select(step => step.Script)
            );
            new SqliteCommand(
                $"""
                {steps}; PRAGMA user_version = {Schema.MigrationsBeforeNames.Count};
                INSERT INTO account (world, login_id, login_type, nickname, device, slot, created)
                VALUES (1, 'Pip', 0, 'Pip', 'Pip', 0, '2026-01-01 00:00:00');
                INSERT INTO resource VALUES (1, 1, 700, '2026-01-01 00:00:00');
                INSERT INTO character (account, slot, class, exp) VALUES (1, 0, 1, 40);
                INSERT INTO item (character, item_id, grade, level) VALUES (1, 100100, 0, 1)
                """,
                old
            ).ExecuteNonQuery();
        }

        using var service = new LocalService(
            folder.Path,
            Repository.BuiltContent,
            new ServiceSetup { Residents = true }
        );
        Assert.Equal(1, new Peer.BarePlayer(service.Address, "Pip").LogIn().Account);
        service.RunInTransaction(() =>
        {
            Assert.Equal(700, new Ledger(service, 1, "test").AmountOf(KQ_ResourceType.gold));
            Books.AssertBalanced(service.Db, 1);
            Assert.True(Account.FindByNickname(service.Db, "Pip2", 1)!.IsResident);
        });
        Assert.Empty(service.Errors);
    }

    [Fact]
    public void An_account_that_has_seen_the_prices_of_an_earlier_version_can_log_in()
    {
        using var folder = new TempFolder();
        var steps = Schema.Migrations.Where(step => step.Name != "shop_shown.prices");
        using (var old = new Database(Path.Combine(folder.Path, "service.db"), [.. steps]))
        {
            old.Execute(
                $"""
                INSERT INTO account (world, login_id, login_type, nickname, device, slot, created)
                VALUES (1, 'Pip', 0, 'Pip', 'Pip', 0, '2026-01-01 00:00:00')
                """
            );
            old.Execute($"INSERT INTO shop_shown (account, sale, percent) VALUES (1, 2030, 20)");
        }

        using var service = new LocalService(folder.Path, Repository.BuiltContent);
        Assert.Equal(1, new Peer.BarePlayer(service.Address, "Pip").LogIn().Account);
    }

    [Fact]
    public void Names_saved_in_decomposed_Unicode_by_an_earlier_version_are_still_found()
    {
        const string brave = "\u110B\u116D\u11BC\u1100\u1161\u11B7",
            hero = "\u110B\u116D\u11BC\u1109\u1161";
        using var folder = new TempFolder();
        var steps = Schema.Migrations.Where(step => !step.Name.EndsWith("whole_names"));
        using (var old = new Database(Path.Combine(folder.Path, "service.db"), [.. steps]))
        {
            foreach (string name in (string[])[brave, "용사", hero])
            {
                old.Execute(
                    $"""
                    INSERT INTO account (world, login_id, login_type, nickname, device, slot, created)
                    VALUES (1, {name}, 0, {name}, {name}, 0, '2026-01-01 00:00:00')
                    """
                );
            }

            old.Execute($"INSERT INTO guild (world, name, created, changed) VALUES (1, {brave}, '', '')");
        }

        using var service = new LocalService(folder.Path, Repository.BuiltContent);
        service.RunInTransaction(() =>
        {
            // Two old names differ only in their Unicode form. Each player is found by the exact form of their name.
            Assert.Equal(
                [1, 1, 2, 3],
                new[] { "용감", brave, "용사", hero }.Select(name =>
                    Account.FindByNickname(service.Db, name, 1)!.Serial
                )
            );
            Assert.Equal("용감", Guild.FindByName(service, 1, brave)!.Name);
        });
    }

    [Fact]
    public void Every_column_that_names_an_account_or_hero_is_a_foreign_key() =>
        Assert.Empty(
            InService(() =>
                Service.Db.QueryColumn<string>(
                    $"""
                    SELECT owner.name || '.' || field.name FROM sqlite_schema AS owner, pragma_table_info(owner.name) AS field
                    WHERE owner.type = 'table' AND field.name IN ('account', 'character', 'hero') AND owner.name <> 'room_pass' AND NOT EXISTS (
                        SELECT 1 FROM pragma_foreign_key_list(owner.name)
                        WHERE "from" = field.name AND ("table" = 'account' OR on_delete <> 'NO ACTION'))
                    """
                )
            )
        );

    [Fact]
    public void Deleting_an_account_deletes_its_rows_in_every_table_even_unknown_ones()
    {
        var (ada, bo) = (LogInWithHero("Ada", level: 20), LogInWithHero("Bo", level: 20));
        InService(() =>
            Service.Db.Execute(
                $"""
                CREATE TABLE pet (account INTEGER REFERENCES account, sitter INTEGER REFERENCES account ON DELETE SET NULL);
                INSERT INTO pet VALUES ({ada.Account}, {bo.Account}), ({bo.Account}, {ada.Account})
                """
            )
        );

        ada.Call(KQ_API.kq_delete_account, ada.Account);

        Assert.Equal(
            [bo.Account],
            InService(() =>
                Service.Db.QueryColumn<long>(
                    $"""
                    SELECT account FROM pet UNION SELECT sitter FROM pet WHERE sitter IS NOT NULL UNION SELECT account FROM ledger_entry
                    UNION SELECT account FROM resource UNION SELECT account FROM item LEFT JOIN character ON serial = character
                    """
                )
            )
        );
        Assert.Equal(1, InService(() => Service.Db.QueryScalar<int>($"SELECT count(*) FROM pet")));
    }
}
