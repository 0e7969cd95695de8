namespace Orvane.Engine;

/// <summary>
/// Marks a parameter that receives a <see cref="Callback"/>, to which the method passes arguments when it runs the
/// callback. They replace the first arguments that the callback was created with.
/// </summary>
/// <param name="types">
/// Types of the arguments that the method passes. The build checks that the method behind the callback accepts them.
/// </param>
[AttributeUsage(AttributeTargets.Parameter)]
public sealed class CallbackArgumentsAttribute(params Type[] types) : Attribute
{
    public IReadOnlyList<Type> Types { get; } = types;
}
