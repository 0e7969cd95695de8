namespace Orvane.Game;

/// <summary>
/// The generator behind <see cref="KQ_Util"/>: clients in one room draw the same numbers from the same seed.
/// </summary>
/// <remarks>
/// Peers rely on every constant here. The framework's seeded generator is of the same family but gives other numbers.
/// </remarks>
public sealed class SubtractiveRandom
{
    private const int Words = 55;
    private const int Modulus = int.MaxValue;
    private const int SeedBase = 161803398;

    private readonly int[] _state = new int[Words + 1];
    private int _next;
    private int _partner = 31;

    public SubtractiveRandom(int seed)
    {
        // Seeds arrive from peers, and the lowest integer has no absolute value.
        var iPrevious = SeedBase - (seed == int.MinValue ? int.MaxValue : Math.Abs(seed));
        var iCurrent = 1;
        _state[Words] = iPrevious;
        for (var i = 1; i < Words; i++)
        {
            var iSlot = 21 * i % Words;
            _state[iSlot] = iCurrent;
            iCurrent = Subtract(iPrevious, iCurrent);
            iPrevious = _state[iSlot];
        }

        for (var iPass = 0; iPass < 4; iPass++)
        {
            for (var i = 1; i <= Words; i++)
                _state[i] = Subtract(_state[i], _state[1 + (i + 30) % Words]);
        }
    }

    public int Next() => (int)(Sample() * Modulus);

    public int Next(int max)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(max);
        return (int)(Sample() * max);
    }

    /// <summary>A range that holds a single value draws nothing.</summary>
    public int Next(int min, int max)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan(min, max);
        var lWidth = (long)max - min;
        return lWidth < 2 ? min : (int)(min + (long)(Sample() * lWidth));
    }

    private double Sample()
    {
        _next = _next % Words + 1;
        _partner = _partner % Words + 1;
        _state[_next] = Subtract(_state[_next], _state[_partner]);
        return (double)_state[_next] / Modulus;
    }

    private static int Subtract(int a, int b)
    {
        var iDifference = unchecked(a - b);
        return iDifference < 0 ? iDifference + Modulus : iDifference;
    }
}
