namespace Orvane.Engine;

/// <summary>
/// Marks an operation that costs odin, ends a run, answers another player or can't be undone. The content build refuses
/// a button that calls the operation without a <see cref="MisclickGuard"/>.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class IrreversibleAttribute : Attribute;
