namespace Orvane.Game;

/// <summary>
/// Says which column a member of a row class reads, if the column's name does not follow from the member's name. See
/// <see cref="KQ_ChartData.ReadColumns"/>.
/// </summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class ColumnAttribute(string? strName = null) : Attribute
{
    public string? Name => strName;

    /// <summary>
    /// The value for rows that do not have the column. If it is not set, the member keeps its initial value.
    /// </summary>
    public object? DefaultValue { get; set; }
}

/// <summary>Marks a member of a row class that reads no column. Other code sets it.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class NoColumnAttribute : Attribute;
