namespace Orvane.Engine;

/// <summary>
/// Marks a static field that may change, because it is a cache or a counter whose value no client can tell from
/// another.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class ProcessWideAttribute : Attribute;
