using System.Runtime.CompilerServices;

namespace Orvane.Service.Tests;

/// <summary>
/// A service with residents and a timetable, which all cases of a test class share. It records which tables change.
/// </summary>
public sealed class PopulatedService : IDisposable
{
    // Tables in which the service records the requests of a device, whatever their result.
    private static readonly string[] RequestTables = ["device_update", "stored_answer", "last_answer"];

    private readonly TempFolder folder = new();
    private int callers;

    public PopulatedService()
    {
        Service = new LocalService(
            folder.Path,
            Repository.BuiltContent,
            new ServiceSetup { Residents = true, Timetable = true }
        );
        Service.RunInTransaction(() =>
        {
            Run("CREATE TEMP TABLE changed (name TEXT)");
            var tables = Service.Db.QueryColumn<string>(
                $"SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite%'"
            );

            // A later version may add a column to any table, and every statement must still work.
            tables.ForEach(table => Run($"ALTER TABLE \"{table}\" ADD COLUMN added_later"));
            foreach (string table in tables.Except(RequestTables))
            {
                var columns = Service.Db.QueryColumn<string>($"SELECT name FROM pragma_table_info({table})");
                string differs = string.Join(
                    " OR ",
                    columns.Select(column => $"old.\"{column}\" IS NOT new.\"{column}\"")
                );
                foreach (var (change, when) in new[] { ("INSERT", "1"), ("DELETE", "1"), ("UPDATE", differs) })
                {
                    Run(
                        $"""
                        CREATE TEMP TRIGGER "{change} {table}" AFTER {change} ON main."{table}" WHEN {when}
                        BEGIN INSERT INTO changed VALUES ('{table}'); END
                        """
                    );
                }
            }
        });
    }

    public LocalService Service { get; }

    // The names contain no digits, so that the requests of two callers differ only in their serials.
    public Caller NewCaller() =>
        new(Service, "Caller" + string.Concat($"{++callers}".Select(digit => (char)(digit - '0' + 'a'))));

    /// <summary>Returns the tables that change while the action runs.</summary>
    public List<string> ChangesOf(Action work)
    {
        Service.RunInTransaction(() => Run("DELETE FROM changed"));
        int errors = Service.Errors.Count;
        work();
        Assert.True(Service.Errors.Count == errors, string.Join("\n", Service.Errors.Skip(errors)));
        return Service.RunInTransaction(() => Service.Db.QueryColumn<string>($"SELECT DISTINCT name FROM changed"));
    }

    public void Dispose()
    {
        using (folder)
            Service.Dispose();
    }

    private void Run(string statement) => Service.Db.Execute(FormattableStringFactory.Create(statement));
}
