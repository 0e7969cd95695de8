namespace Orvane.Engine;

/// <summary>
/// What the operation does costs the player something, ends his run or answers somebody, and can't be taken back. The content build refuses
/// a button that calls it and is no <see cref="Proposal"/>.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class FinalAttribute : Attribute;
