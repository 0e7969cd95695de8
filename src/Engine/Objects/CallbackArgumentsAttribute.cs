namespace Orvane.Engine;

/// <summary>
/// Marks a <see cref="Callback"/> parameter whose first arguments are set by the method itself, when it calls back.
/// They replace values that the caller has bound there.
/// </summary>
/// <param name="types">
/// Types of these arguments. The build checks that the operation which a caller passes has matching parameters.
/// </param>
[AttributeUsage(AttributeTargets.Parameter)]
public sealed class CallbackArgumentsAttribute(params Type[] types) : Attribute
{
    public IReadOnlyList<Type> Types { get; } = types;
}
