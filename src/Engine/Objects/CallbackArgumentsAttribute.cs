namespace Orvane.Engine;

/// <summary>
/// Stands at a parameter whose callback gets its first values from the method, which replaces any that are bound there.
/// </summary>
/// <remarks>The build holds them against the operation that is bound.</remarks>
[AttributeUsage(AttributeTargets.Parameter)]
public sealed class CallbackArgumentsAttribute(params Type[] types) : Attribute
{
    public IReadOnlyList<Type> Types { get; } = types;
}
