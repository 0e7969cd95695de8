namespace Orvane.Wire;

/// <summary>A type by which other code can refer to this assembly.</summary>
public static class WireAssembly;
