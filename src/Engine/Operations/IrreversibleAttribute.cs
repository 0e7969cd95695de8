namespace Orvane.Engine;

/// <summary>
/// Marks an operation that the player cannot undo: it costs something, ends their run, or answers another player. The
/// content build refuses a button that calls the operation without a <see cref="MisclickGuard"/>.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class IrreversibleAttribute : Attribute;
