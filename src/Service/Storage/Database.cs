using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Orvane.Service;

/// <summary>
/// The service's one SQLite file; only the rules thread uses it. Statements are interpolated strings whose holes become
/// parameters, so no value can ever change what a statement does.
/// </summary>
public sealed class Database : IDisposable
{
    // Above every count of steps, so that a game from before they had names takes the file for a newer one.
    private const int NamedStepsVersion = 1000;

    private readonly SqliteConnection connection;

    // PERF: preparing a statement takes several times as long as running it.
    private readonly Dictionary<string, SqliteCommand> prepared = [];
    private readonly List<Action> afterCommit = [];
    private int depth;

    /// <summary>Opens or creates the file and runs the steps that it has not had yet.</summary>
    public Database(string file, IReadOnlyList<Migration> steps)
    {
        connection = new SqliteConnection(
            new SqliteConnectionStringBuilder { DataSource = file, Pooling = false }.ToString()
        );
        try
        {
            connection.Open();
            connection.CreateFunction(
                "whole",
                (string? text) => text == null ? null : UnicodeNormalization.Compose(text),
                isDeterministic: true
            );
            Run("PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON");
            CheckSoundness();
            InTransaction(() => Upgrade(file, steps));
        }
        catch
        {
            Dispose();
            throw;
        }
    }

    /// <summary>Hears of every failure of the database itself, which no call can help.</summary>
    public Action<SqliteException>? Failed { get; set; }

    /// <summary>Rises with every row that is inserted, updated or deleted.</summary>
    public long RowsChanged => raw.sqlite3_total_changes(connection.Handle);

    /// <summary>Whether a file that nobody has open is a whole database.</summary>
    public static bool IsSound(string file)
    {
        try
        {
            using var connection = new SqliteConnection(
                $"{new SqliteConnectionStringBuilder
            {
                DataSource = file, Pooling = false, Mode = SqliteOpenMode.ReadOnly,
            }}"
            );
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

    /// <summary>Gives the number of rows changed.</summary>
    public int Execute(FormattableString statement) => With(statement, command => command.ExecuteNonQuery());

    /// <summary>Runs an insert and gives the new row's id.</summary>
    public long Insert(FormattableString statement)
    {
        Execute(statement);
        return raw.sqlite3_last_insert_rowid(connection.Handle);
    }

    /// <summary>The first column of the first row; the default when there is no row or it holds null.</summary>
    public T? QueryScalar<T>(FormattableString statement) => QueryColumn<T>(statement).FirstOrDefault();

    /// <summary>The first column of every row.</summary>
    public List<T> QueryColumn<T>(FormattableString statement) => Query(statement, row => row.At<T>(0)!);

    public List<T> Query<T>(FormattableString statement, Func<DatabaseRow, T> read) => With(statement, command =>
        {
            using var reader = command.ExecuteReader();
            List<T> rows = [];
            while (reader.Read())
                rows.Add(read(new DatabaseRow(reader)));
            return rows;
        });

    /// <summary>
    /// The result as rows of a reply, keyed by column name: <c>SELECT kind AS Type, amount AS Count …</c>
    /// </summary>
    public List<ReplyRow> QueryRows(FormattableString statement) => Query(statement, row => row.ToRow());

    /// <summary>
    /// All of the work's changes last, or, when it throws, none. Inside another transaction it undoes only its own.
    /// </summary>
    public T InTransaction<T>(Func<T> work)
    {
        int waiting = afterCommit.Count;
        T result;
        Execute($"SAVEPOINT work");
        depth++;
        try
        {
            result = work();
            Execute($"RELEASE work");
        }
        catch (Exception failure)
        {
            afterCommit.RemoveRange(waiting, afterCommit.Count - waiting);
            if (failure is SqliteException own)
                Failed?.Invoke(own);

            // After some failures, such as a full disk, SQLite has rolled back by itself.
            if (raw.sqlite3_get_autocommit(connection.Handle) == 0)
                Run(depth == 1 ? "ROLLBACK" : "ROLLBACK TO work; RELEASE work");
            throw;
        }
        finally
        {
            depth--;
        }

        if (depth == 0 && afterCommit.Count > 0)
            RunWhatWaited();
        return result;
    }

    public void InTransaction(Action work) =>
        InTransaction(() =>
        {
            work();
            return true;
        });

    /// <summary>
    /// For what can't be taken back, such as a message to a room: it runs once the changes are safe, or never.
    /// </summary>
    public void AfterCommit(Action work)
    {
        if (depth == 0)
            work();
        else
            afterCommit.Add(work);
    }

    /// <summary>
    /// Does to all that refers to a row what deleting the row would do, were every reference a cascading one.
    /// </summary>
    public void DeleteDependants(string table, long id, string except)
    {
        var references = Query(
            $"""
            SELECT child.name, reference."from", reference.on_delete
            FROM sqlite_schema AS child, pragma_foreign_key_list(child.name) AS reference
            WHERE child.type = 'table' AND reference."table" = {table} AND child.name <> {except}
            """,
            row => (Table: row.Text("name"), Column: row.Text("from"), Stays: row.Text("on_delete") == "SET NULL")
        );

        // The order of the tables must not matter. All names come from the schema itself.
        Run("PRAGMA defer_foreign_keys = ON");
        foreach (var (child, column, stays) in references)
        {
            Run(
                (stays ? $"UPDATE \"{child}\" SET \"{column}\" = NULL" : $"DELETE FROM \"{child}\"")
                    + $" WHERE \"{column}\" = {id}"
            );
        }
    }

    /// <summary>Replaces a file by a copy of the database, unless that has been damaged.</summary>
    public void CopyTo(string file)
    {
        string beside = file + ".new";
        CheckSoundness();
        File.Delete(beside);
        Execute($"VACUUM INTO {beside}");
        File.Move(beside, file, overwrite: true);
    }

    public void Dispose()
    {
        foreach (var command in prepared.Values)
            command.Dispose();
        connection.Dispose();
    }

    private void RunWhatWaited()
    {
        Action[] due = [.. afterCommit];
        afterCommit.Clear();
        foreach (var work in due)
            SafeCall.Run(work, "work after a commit");
    }

    private void CheckSoundness()
    {
        if (QueryScalar<string>($"PRAGMA quick_check(1)") is not "ok" and var finding)
            throw new SqliteException($"The database is damaged: {finding}", raw.SQLITE_CORRUPT);
    }

    private void Upgrade(string file, IReadOnlyList<Migration> steps)
    {
        int version = QueryScalar<int>($"PRAGMA user_version");
        if (version <= Schema.Counted.Count)
        {
            Run($"CREATE TABLE schema_step (name TEXT PRIMARY KEY); PRAGMA user_version = {NamedStepsVersion}");
            foreach (string name in Schema.Counted.Take(version))
                Execute($"INSERT INTO schema_step (name) VALUES ({name})");
        }

        var applied = QueryColumn<string>($"SELECT name FROM schema_step").ToHashSet();
        if (applied.Except(steps.Select(step => step.Name)).FirstOrDefault() is { } unknown)
        {
            throw new ServiceException(
                ServiceError.NewerData,
                $"{file} was written by a newer version of the game: it has \"{unknown}\"."
            );
        }
        foreach (var step in steps.Where(step => !applied.Contains(step.Name)))
        {
            Run(step.Script);
            Execute($"INSERT INTO schema_step (name) VALUES ({step.Name})");
        }
    }

    private void Run(string script)
    {
        using var command = connection.CreateCommand();
        command.CommandText = script;
        command.ExecuteNonQuery();
    }

    // A command is out of the store while it runs, because reading its rows may run the same statement again.
    private T With<T>(FormattableString statement, Func<SqliteCommand, T> run)
    {
        if (!prepared.Remove(statement.Format, out var command))
            command = Prepare(statement);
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
            if (!prepared.TryAdd(statement.Format, command))
                command.Dispose();
        }
    }

    private SqliteCommand Prepare(FormattableString statement)
    {
        var command = connection.CreateCommand();
        var names = new object[statement.ArgumentCount];
        for (int i = 0; i < names.Length; i++)
            names[i] = command.Parameters.AddWithValue($"$p{i}", DBNull.Value).ParameterName;
        command.CommandText = string.Format(statement.Format, names);
        return command;
    }
}
