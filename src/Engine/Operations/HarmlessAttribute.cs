namespace Orvane.Engine;

/// <summary>
/// Marks an operation that costs the player nothing, for example because it only opens another screen. The confirm
/// button of a question usually ignores players who press it without reading. It accepts them if all operations that it
/// calls are harmless.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class HarmlessAttribute : Attribute;
