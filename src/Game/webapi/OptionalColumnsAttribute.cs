namespace Orvane.Game;

/// <summary>
/// Names columns that a reply may lack although this class reads them. If the class reads any other column that the
/// reply lacks, scenarios fail, because the name is probably misspelt in the game or the service.
/// </summary>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true)]
public sealed class OptionalColumnsAttribute(params string[] names) : Attribute
{
    /// <summary>
    /// The call in whose reply the columns are optional. By default, they are optional in all replies.
    /// </summary>
    public KQ_API Call { get; init; } = KQ_API.count;

    public IReadOnlyList<string> Names => names;
}
