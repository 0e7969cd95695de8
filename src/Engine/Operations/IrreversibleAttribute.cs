namespace Orvane.Engine;

/// <summary>
/// Marks an operation that costs the player something, ends their run or answers another player, and can't be undone.
/// The content build refuses a button that calls the operation and has no <see cref="MisclickGuard"/>.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class IrreversibleAttribute : Attribute;
