using Microsoft.Data.Sqlite;

namespace Orvane.Service;

/// <summary>
/// The service's one SQLite file; only the rules thread uses it. Statements are interpolated strings whose holes become
/// parameters, so no value can ever change what a statement does.
/// </summary>
public sealed class Database : IDisposable
{
    private readonly SqliteConnection connection;

    /// <summary>Opens or creates the file and runs the upgrades that it has not had yet.</summary>
    public Database(string file, IReadOnlyList<string> upgrades)
    {
        connection = new SqliteConnection(new SqliteConnectionStringBuilder { DataSource = file, Pooling = false }.ToString());
        try
        {
            connection.Open();
            Run("PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON");
            CheckSoundness();
            Upgrade(file, upgrades);
        }
        catch
        {
            connection.Dispose();
            throw;
        }
    }

    public int SchemaNumber => Scalar<int>($"PRAGMA user_version");

    /// <summary>Rises with every row that is inserted, updated or deleted.</summary>
    public long RowsChanged => Scalar<long>($"SELECT total_changes()");

    /// <summary>Gives the number of rows changed.</summary>
    public int Execute(FormattableString statement)
    {
        using var command = Prepare(statement);
        return command.ExecuteNonQuery();
    }

    /// <summary>Runs an insert and gives the new row's id.</summary>
    public long Insert(FormattableString statement)
    {
        Execute(statement);
        return Scalar<long>($"SELECT last_insert_rowid()");
    }

    /// <summary>The first column of the first row; the default when there is no row or it holds null.</summary>
    public T? Scalar<T>(FormattableString statement) =>
        Query(statement, row => row.IsDBNull(0) ? default : row.GetFieldValue<T>(0)).FirstOrDefault();

    public List<T> Query<T>(FormattableString statement, Func<SqliteDataReader, T> read)
    {
        using var command = Prepare(statement);
        using var reader = command.ExecuteReader();
        List<T> rows = [];
        while (reader.Read())
            rows.Add(read(reader));
        return rows;
    }

    /// <summary>The result as rows of a reply, keyed by column name: <c>SELECT kind AS Type, amount AS Count …</c></summary>
    public List<Row> Rows(FormattableString statement) => Query(statement, reader =>
    {
        var row = new Row();
        for (int column = 0; column < reader.FieldCount; column++)
            row[reader.GetName(column)] = reader.IsDBNull(column) ? null : reader.GetValue(column);
        return row;
    });

    /// <summary>All of the work's changes last, or, when it throws, none.</summary>
    public T InTransaction<T>(Func<T> work)
    {
        using var transaction = connection.BeginTransaction(deferred: true);
        var result = work();
        transaction.Commit();
        return result;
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

    public void Dispose() => connection.Dispose();

    private void CheckSoundness()
    {
        if (Scalar<string>($"PRAGMA quick_check(1)") is not "ok" and var finding)
            throw new SqliteException($"The database is damaged: {finding}", SQLitePCL.raw.SQLITE_CORRUPT);
    }

    private void Upgrade(string file, IReadOnlyList<string> upgrades)
    {
        if (SchemaNumber > upgrades.Count)
            throw new ServiceFailure(ServiceTrouble.NewerData, $"{file} was written by a newer version of the game.");
        for (int number = SchemaNumber; number < upgrades.Count; number++)
            InTransaction(() => Run($"{upgrades[number]}; PRAGMA user_version = {number + 1}"));
    }

    private int Run(string script)
    {
        using var command = connection.CreateCommand();
        command.CommandText = script;
        return command.ExecuteNonQuery();
    }

    private SqliteCommand Prepare(FormattableString statement)
    {
        var command = connection.CreateCommand();
        var names = new object[statement.ArgumentCount];
        for (int i = 0; i < names.Length; i++)
        {
            object value = statement.GetArgument(i) switch
            {
                null => DBNull.Value,
                DateTime date => FieldText.Of(date),
                var other => other,
            };
            names[i] = command.Parameters.AddWithValue($"$p{i}", value).ParameterName;
        }

        command.CommandText = string.Format(statement.Format, names);
        return command;
    }
}
