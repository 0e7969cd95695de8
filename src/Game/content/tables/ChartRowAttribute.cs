namespace Orvane.Game;

/// <summary>Makes a class the row class of a table. A table that no class claims stays empty.</summary>
[AttributeUsage(AttributeTargets.Class, Inherited = false)]
public sealed class ChartRowAttribute(KQ_ChartType type) : Attribute
{
    public KQ_ChartType Type { get; } = type;
}
