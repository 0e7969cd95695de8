namespace Orvane.Engine;

/// <summary>
/// Allows a static field to change. Use it only for caches and counters that all clients of the process can share
/// without noticing each other.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class ProcessWideAttribute : Attribute;
