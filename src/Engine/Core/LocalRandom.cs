using System.Diagnostics.CodeAnalysis;

namespace Orvane.Engine;

/// <summary>
/// Random numbers for looks and local choices, apart from the generator that the game shares with other players.
/// </summary>
[SuppressMessage("ApiDesign", "RS0030", Justification = "The one place that makes a generator.")]
public sealed class LocalRandom
{
    private Random generator = new();

    /// <summary>From 0 up to, not including, 1.</summary>
    public static float Value => Generator.NextSingle();

    private static Random Generator => Client.State<LocalRandom>().generator;

    public static void Seed(int seed) => Client.State<LocalRandom>().generator = new Random(seed);

    /// <summary>The upper end is never drawn; an empty range gives its lower end.</summary>
    public static int Range(int from, int below) => below <= from ? from : Generator.Next(from, below);

    public static float Range(float from, float to) => from + (to - from) * Value;
}
