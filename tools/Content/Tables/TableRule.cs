using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Something that the tables must keep, or the game plays wrongly. Every class of this kind is run; nothing lists them.
/// </summary>
public abstract class TableRule
{
    protected TableSet Tables { get; private set; } = null!;

    protected ContentBuild Build { get; private set; } = null!;

    public void Run(TableSet tables, ContentBuild build)
    {
        (Tables, Build) = (tables, build);
        Check();
    }

    protected abstract void Check();

    protected void Require(bool holds, TableRow row, string message)
    {
        if (!holds)
            Build.Findings.Error(row.File, row.Line, message);
    }

    /// <summary>
    /// For what a table as a whole lacks. A table that nobody has written yet counts as missing content.
    /// </summary>
    protected void Require(bool holds, KQ_ChartType type, string message)
    {
        if (holds)
            return;
        if (Tables[type].Count == 0)
            Build.Findings.Error(Tables.FileOf(type), 1, "The game needs this table");
        else
            Build.Findings.Error(Tables.FileOf(type), 1, message);
    }
}
