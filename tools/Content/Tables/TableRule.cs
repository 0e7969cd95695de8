using Orvane.Game;

namespace Orvane.Content;

/// <summary>A check of the tables. The build runs all subclasses, so new rules need no registration.</summary>
public abstract class TableRule
{
    protected TableSet Tables { get; private set; } = null!;

    protected ContentBuild Build { get; private set; } = null!;

    public void Run(TableSet tables, ContentBuild build)
    {
        Tables = tables;
        Build = build;
        Check();
    }

    protected abstract void Check();

    protected IReadOnlyList<TableRow> ServiceRows(string table) => Tables.ServiceTables.GetValueOrDefault(table) ?? [];

    protected void Report(TableRow row, string message) => Build.Findings.AddError(row.File, row.Line, message);

    protected void Require(bool condition, TableRow row, string message)
    {
        if (!condition)
            Report(row, message);
    }

    protected void Require(bool condition, KQ_ChartType type, string message)
    {
        if (condition)
            return;
        bool isEmpty = Tables[type].Count == 0;
        Build.Findings.AddError(Tables.FirstFileOf(type), 1, isEmpty ? "The game needs this table" : message);
    }

    protected void RequireRows(KQ_ChartType type) => Require(Tables[type].Count > 0, type, "");
}
