namespace Orvane.Wire;

/// <summary>Names this assembly for code that searches it.</summary>
public static class WireAssembly;
