namespace Orvane.Game;

/// <summary>Names this assembly for code that searches it.</summary>
public static class GameAssembly;
