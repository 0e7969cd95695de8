namespace Orvane.Game;

/// <summary>
/// The random number generator of <see cref="KQ_Util"/>. Clients in a room use the same seed, and so get the same
/// numbers.
/// </summary>
/// <remarks>
/// This is Knuth's subtractive generator: each number is the difference of two earlier ones. All clients must use
/// exactly these constants. The seeded <see cref="System.Random"/> works alike, but returns other numbers.
/// </remarks>
public sealed class SubtractiveRandom
{
    private const int StateLength = 55;
    private const int Modulus = int.MaxValue;
    private const int SeedBase = 161803398;

    /// <summary>The two numbers that are subtracted are this many entries apart.</summary>
    private const int Distance = 31;

    // Entries 1 to 55 are used. Entry 0 stays empty.
    private readonly int[] _state = new int[StateLength + 1];

    // Indices of the two numbers that were subtracted last.
    private int _next;
    private int _partner = Distance;

    /// <summary>
    /// Calculates the first state from the seed. Clients in a room must get the same numbers, so this can't be changed.
    /// </summary>
    public SubtractiveRandom(int seed)
    {
        // Other players send seeds. The lowest int has no absolute value, and Math.Abs would throw.
        var iSeed = seed == int.MinValue ? int.MaxValue : Math.Abs(seed);
        FillState(SeedBase - iSeed);
        for (var iPass = 0; iPass < 4; iPass++)
            MixState();
    }

    /// <summary>
    /// Fills the state as Knuth's subtractive generator does: in a mixed order, so that similar seeds have different
    /// states. All clients must calculate the same numbers, so nothing here can be changed.
    /// </summary>
    private void FillState(int iFirst)
    {
        // This has no common divisor with the length, so each entry is filled once.
        const int Stride = 21;

        var iPrevious = iFirst;
        var iCurrent = 1;
        _state[StateLength] = iFirst;
        for (var i = 1; i < StateLength; i++)
        {
            var iSlot = Stride * i % StateLength;
            _state[iSlot] = iCurrent;
            iCurrent = Subtract(iPrevious, iCurrent);
            iPrevious = _state[iSlot];
        }
    }

    /// <summary>Replaces each number, because the first numbers still depend on the seed too simply.</summary>
    private void MixState()
    {
        for (var i = 1; i <= StateLength; i++)
        {
            var iPartner = (i + Distance - 1) % StateLength + 1;
            _state[i] = Subtract(_state[i], _state[iPartner]);
        }
    }

    public int Next() => (int)(Sample() * Modulus);

    public int Next(int max)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(max);
        return (int)(Sample() * max);
    }

    /// <summary>
    /// Returns a number from <paramref name="min"/> to <paramref name="max"/> - 1. If only one number is possible, the
    /// state of the generator does not change.
    /// </summary>
    public int Next(int min, int max)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan(min, max);
        var lWidth = (long)max - min;
        return lWidth < 2 ? min : (int)(min + (long)(Sample() * lWidth));
    }

    /// <summary>Returns the next number, from 0 to just below 1.</summary>
    private double Sample()
    {
        _next = _next % StateLength + 1;
        _partner = _partner % StateLength + 1;
        _state[_next] = Subtract(_state[_next], _state[_partner]);
        return (double)_state[_next] / Modulus;
    }

    private static int Subtract(int a, int b)
    {
        var iDifference = unchecked(a - b);
        return iDifference < 0 ? iDifference + Modulus : iDifference;
    }
}
