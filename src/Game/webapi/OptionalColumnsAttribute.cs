namespace Orvane.Game;

/// <summary>
/// Columns that this class reads though a reply may lack them. Reading any other column that no row of the reply has
/// fails a scenario, since it is most likely misspelt on one side.
/// </summary>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true)]
public sealed class OptionalColumnsAttribute(params string[] names) : Attribute
{
    /// <summary>The one call that they are optional in; unless it is given, all.</summary>
    public KQ_API Call { get; init; } = KQ_API.count;

    public IReadOnlyList<string> Names => names;
}
