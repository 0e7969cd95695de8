using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Orvane.Service;

/// <summary>
/// The SQLite database of the service. Only the service thread may use it. SQL statements are interpolated strings.
/// Their values are passed as parameters, so they need no quotes, and no text of a player can change the statement.
/// </summary>
public sealed class Database : IDisposable
{
    /// <summary>
    /// The version number of all databases that store the names of their migrations. Older databases have the number of
    /// their migrations there. An old game compares that number, and refuses this one as too new.
    /// </summary>
    private const int NamedMigrationsVersion = 1000;

    private readonly SqliteConnection connection;

    // PERF: statements are kept, because preparing one takes several times as long as running it.
    private readonly Dictionary<string, SqliteCommand> preparedCommands = [];
    private readonly List<Action> workAfterCommit = [];

    /// <summary>Number of transactions that are open inside each other.</summary>
    private int transactionDepth;

    /// <summary>Opens or creates the file, and runs the migrations that it has not had yet.</summary>
    public Database(string file, IReadOnlyList<Migration> migrations)
    {
        connection = new SqliteConnection(
            new SqliteConnectionStringBuilder { DataSource = file, Pooling = false }.ToString()
        );
        try
        {
            connection.Open();

            // Migrations use this function for names. It joins a letter and its accent into one whole character.
            connection.CreateFunction(
                "whole",
                (string? text) => text == null ? null : UnicodeNormalization.Compose(text),
                isDeterministic: true
            );
            RunScript("PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON");
            ThrowIfDamaged();
            InTransaction(() => RunMigrations(file, migrations));
        }
        catch
        {
            Dispose();
            throw;
        }
    }

    /// <summary>
    /// Called when SQLite itself fails in a transaction, for example because the disk is full or the file is damaged.
    /// </summary>
    public Action<SqliteException>? Failed { get; set; }

    /// <summary>Number of rows that have been inserted, updated or deleted since the database was opened.</summary>
    public long RowsChanged => raw.sqlite3_total_changes(connection.Handle);

    /// <summary>True if a file is an undamaged database. The file must not be open.</summary>
    public static bool IsSound(string file)
    {
        var settings = new SqliteConnectionStringBuilder
        {
            DataSource = file,
            Pooling = false,
            Mode = SqliteOpenMode.ReadOnly,
        };
        try
        {
            using var connection = new SqliteConnection(settings.ToString());
            connection.Open();
            using var command = connection.CreateCommand();
            command.CommandText = "PRAGMA quick_check(1)";
            return command.ExecuteScalar() is "ok";
        }
        catch (SqliteException)
        {
            return false;
        }
    }

    /// <summary>Runs a statement, and returns the number of rows that it has changed.</summary>
    public int Execute(FormattableString statement) => RunCommand(statement, command => command.ExecuteNonQuery());

    /// <summary>Runs an INSERT statement, and returns the id of the new row.</summary>
    public long Insert(FormattableString statement)
    {
        Execute(statement);
        return raw.sqlite3_last_insert_rowid(connection.Handle);
    }

    /// <summary>
    /// Returns the first column of the first row, or the default value of the type if there is no row or the column is
    /// null.
    /// </summary>
    public T? QueryScalar<T>(FormattableString statement) => QueryColumn<T>(statement).FirstOrDefault();

    /// <summary>Returns the first column of all rows.</summary>
    public List<T> QueryColumn<T>(FormattableString statement) => Query(statement, row => row.At<T>(0)!);

    /// <summary>Returns one object for each row.</summary>
    /// <param name="read">Creates the object from the row.</param>
    public List<T> Query<T>(FormattableString statement, Func<DatabaseRow, T> read) => RunCommand(statement, command =>
        {
            using var reader = command.ExecuteReader();
            List<T> rows = [];
            while (reader.Read())
                rows.Add(read(new DatabaseRow(reader)));
            return rows;
        });

    /// <summary>
    /// Returns the result as rows for a reply. The query names their columns: <c>SELECT kind AS Type, amount AS Count
    /// …</c>
    /// </summary>
    public List<ReplyRow> QueryRows(FormattableString statement) => Query(statement, row => row.ToRow());

    /// <summary>
    /// Runs work in a transaction. If the work throws, all of its changes are rolled back. Transactions can be nested:
    /// an exception then rolls back the changes of the inner one, and the outer one can catch it and go on.
    /// </summary>
    public T InTransaction<T>(Func<T> work)
    {
        int earlierWorkCount = workAfterCommit.Count;
        T result;

        // SQLite can nest only savepoints. Releasing the outermost one commits the transaction.
        Execute($"SAVEPOINT work");
        transactionDepth++;
        try
        {
            result = work();
            Execute($"RELEASE work");
        }
        catch (Exception exception)
        {
            // Forget what the failed work wanted to do after the commit.
            workAfterCommit.RemoveRange(earlierWorkCount, workAfterCommit.Count - earlierWorkCount);
            if (exception is SqliteException databaseError)
                Failed?.Invoke(databaseError);
            RollBack();
            throw;
        }
        finally
        {
            transactionDepth--;
        }

        if (transactionDepth == 0 && workAfterCommit.Count > 0)
            RunWorkAfterCommit();
        return result;
    }

    public void InTransaction(Action work) =>
        InTransaction(() =>
        {
            work();
            return true;
        });

    /// <summary>
    /// Runs work when the current transaction has been committed, or at once if there is none. If the transaction is
    /// rolled back, the work is dropped. Use it for what cannot be undone, such as a message to a room.
    /// </summary>
    public void AfterCommit(Action work)
    {
        if (transactionDepth == 0)
            work();
        else
            workAfterCommit.Add(work);
    }

    /// <summary>
    /// Deletes all rows of other tables that refer to a row by a foreign key, but not the row itself. References that
    /// are declared with ON DELETE SET NULL are set to null instead.
    /// </summary>
    /// <param name="except">A table whose rows stay.</param>
    public void DeleteDependants(string table, long id, string except)
    {
        var references = Query(
            $"""
            SELECT child.name, reference."from", reference.on_delete
            FROM sqlite_schema AS child, pragma_foreign_key_list(child.name) AS reference
            WHERE child.type = 'table' AND reference."table" = {table} AND child.name <> {except}
            """,
            row => (Table: row.Text("name"), Column: row.Text("from"), IsSetNull: row.Text("on_delete") == "SET NULL")
        );

        // The tables also refer to each other. With deferred checks, they can be changed in any order.
        RunScript("PRAGMA defer_foreign_keys = ON");
        foreach (var (child, column, isSetNull) in references)
        {
            // The names come from the database schema, so they are safe in a script.
            string action = isSetNull ? $"UPDATE \"{child}\" SET \"{column}\" = NULL" : $"DELETE FROM \"{child}\"";
            RunScript($"{action} WHERE \"{column}\" = {id}");
        }
    }

    /// <summary>
    /// Copies the database to a file. Throws if the database is damaged, and then leaves the file as it was.
    /// </summary>
    public void CopyTo(string file)
    {
        string temporaryFile = file + ".new";
        ThrowIfDamaged();
        File.Delete(temporaryFile);
        Execute($"VACUUM INTO {temporaryFile}");
        File.Move(temporaryFile, file, overwrite: true);
    }

    public void Dispose()
    {
        foreach (var command in preparedCommands.Values)
            command.Dispose();
        connection.Dispose();
    }

    private void RunWorkAfterCommit()
    {
        // The work can begin a transaction of its own, which needs an empty list.
        Action[] committedWork = [.. workAfterCommit];
        workAfterCommit.Clear();
        foreach (var work in committedWork)
            SafeCall.Run(work, "work after a commit");
    }

    private void ThrowIfDamaged()
    {
        string? problem = QueryScalar<string>($"PRAGMA quick_check(1)");
        if (problem != "ok")
            throw new SqliteException($"The database is damaged: {problem}", raw.SQLITE_CORRUPT);
    }

    /// <summary>
    /// Runs the migrations that the database has not had yet, and stores their names. Refuses a database with
    /// migrations that this version of the game does not know.
    /// </summary>
    private void RunMigrations(string file, IReadOnlyList<Migration> migrations)
    {
        CreateMigrationTable();
        var finishedNames = QueryColumn<string>($"SELECT name FROM schema_step").ToHashSet();
        string? unknownName = finishedNames.Except(migrations.Select(migration => migration.Name)).FirstOrDefault();
        if (unknownName != null)
        {
            throw new ServiceException(
                ServiceError.NewerData,
                $"{file} was written by a newer version of the game: it has \"{unknownName}\"."
            );
        }

        foreach (var migration in migrations.Where(migration => !finishedNames.Contains(migration.Name)))
        {
            RunScript(migration.Script);
            Execute($"INSERT INTO schema_step (name) VALUES ({migration.Name})");
        }
    }

    /// <summary>Runs SQL statements without parameters.</summary>
    private void RunScript(string script)
    {
        using var command = connection.CreateCommand();
        command.CommandText = script;
        command.ExecuteNonQuery();
    }

    /// <summary>
    /// Creates the table with the names of the finished migrations, if the database is new, or so old that it does not
    /// have one. Old databases only have the number of their migrations, as their version. New ones have the version 0.
    /// </summary>
    private void CreateMigrationTable()
    {
        int version = QueryScalar<int>($"PRAGMA user_version");
        bool hasTable = version > Schema.OldestMigrations.Count;
        if (hasTable)
            return;

        int finishedMigrations = version;
        RunScript($"CREATE TABLE schema_step (name TEXT PRIMARY KEY); PRAGMA user_version = {NamedMigrationsVersion}");
        foreach (string name in Schema.OldestMigrations.Take(finishedMigrations))
            Execute($"INSERT INTO schema_step (name) VALUES ({name})");
    }

    /// <summary>Rolls back the innermost transaction.</summary>
    private void RollBack()
    {
        // After some errors, such as a full disk, SQLite has already rolled back the transaction.
        bool isTransactionOpen = raw.sqlite3_get_autocommit(connection.Handle) == 0;
        if (isTransactionOpen)
            RunScript(transactionDepth == 1 ? "ROLLBACK" : "ROLLBACK TO work; RELEASE work");
    }

    /// <summary>Runs a statement. Its command is kept and used again for the same statement.</summary>
    private T RunCommand<T>(FormattableString statement, Func<SqliteCommand, T> run)
    {
        // The code that reads the rows may run the same statement again, and must not get the same command. So the
        // command is not in the dictionary while it runs.
        if (!preparedCommands.Remove(statement.Format, out var command))
            command = CreateCommand(statement);
        try
        {
            for (int i = 0; i < statement.ArgumentCount; i++)
            {
                command.Parameters[i].Value = statement.GetArgument(i) switch
                {
                    null => DBNull.Value,
                    DateTime date => FieldText.Format(date),
                    var other => other,
                };
            }

            return run(command);
        }
        finally
        {
            // If the same statement has run in the meantime, the dictionary already has the command of that run.
            bool isKept = preparedCommands.TryAdd(statement.Format, command);
            if (!isKept)
                command.Dispose();
        }
    }

    /// <summary>
    /// Creates a command from an interpolated string. In the place of each value, it has a parameter, such as "$p0", so
    /// no text of a player can change the statement. The parameters are empty until <see cref="RunCommand"/> sets them.
    /// </summary>
    private SqliteCommand CreateCommand(FormattableString statement)
    {
        var command = connection.CreateCommand();
        var parameterNames = new object[statement.ArgumentCount];
        for (int i = 0; i < parameterNames.Length; i++)
        {
            parameterNames[i] = $"$p{i}";
            command.Parameters.Add(new SqliteParameter { ParameterName = $"$p{i}" });
        }

        command.CommandText = string.Format(statement.Format, parameterNames);
        return command;
    }
}
