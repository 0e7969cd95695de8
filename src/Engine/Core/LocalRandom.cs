using System.Diagnostics.CodeAnalysis;

namespace Orvane.Engine;

/// <summary>
/// Random numbers for things that only this client sees, such as particles. Clients in the same room share another
/// generator, which must not be used here.
/// </summary>
[SuppressMessage("ApiDesign", "RS0030", Justification = "The one place that makes a generator.")]
public sealed class LocalRandom
{
    private Random generator = new();

    /// <summary>A random number from 0 up to, but not including, 1.</summary>
    public static float Value => Generator.NextSingle();

    private static Random Generator => Client.State<LocalRandom>().generator;

    public static void Seed(int seed) => Client.State<LocalRandom>().generator = new Random(seed);

    /// <summary>
    /// Returns a random whole number that is at least <paramref name="from"/> and less than <paramref name="below"/>.
    /// Returns <paramref name="from"/> if the range is empty.
    /// </summary>
    public static int Range(int from, int below) => below <= from ? from : Generator.Next(from, below);

    public static float Range(float from, float to) => from + (to - from) * Value;
}
