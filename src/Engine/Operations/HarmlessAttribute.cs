namespace Orvane.Engine;

/// <summary>
/// Marks an operation that costs the player nothing, for example because it only opens another screen. After a
/// purchase, buttons ignore presses for a moment, in case the player is still clicking. The confirm button of a
/// question accepts them at once if all operations that it calls are harmless.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class HarmlessAttribute : Attribute;
