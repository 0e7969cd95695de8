namespace Orvane.Game;

/// <summary>
/// Marks a class whose objects are the rows of a table. If no class has the attribute for a table, the table is not
/// loaded.
/// </summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class ChartRowAttribute(KQ_ChartType type) : Attribute
{
    public KQ_ChartType Type { get; } = type;
}
