namespace Orvane.Game;

/// <summary>Names the column that a member of a row class takes, where it is not the member's own name.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class ColumnAttribute(string? strName = null) : Attribute
{
    public string? Name => strName;

    /// <summary>What a row without the column gets, where that is not what the member begins with.</summary>
    public object? DefaultValue { get; set; }
}

/// <summary>Keeps a member of a row class from being read: it is worked out or set later.</summary>
[AttributeUsage(AttributeTargets.Field | AttributeTargets.Property)]
public sealed class NoColumnAttribute : Attribute;
