namespace Orvane.Game;

/// <summary>Random numbers, and the ids of objects in messages to other players.</summary>
/// <remarks>
/// The id of an object consists of its own number, the kind of its host and the host's id. So each client can number
/// its objects without asking the others.
/// </remarks>
public static class KQ_Util
{
    /// <summary>Upper limit of host kinds in the id of an object.</summary>
    public const int m_iNetHostTypeMAX = 100;

    /// <summary>Upper limit of host ids in the id of an object.</summary>
    public const int m_iNetHostMAX = 1_000_000;

    /// <summary>Number of ids for each <see cref="KQ_UnitType"/>.</summary>
    public const int m_iUnitTypeMAX = 10_000;

    private const long IDsPerObject = (long)m_iNetHostTypeMAX * m_iNetHostMAX;

    private static SubtractiveRandom m_vRandom =>
        Client.State<Generator>().m_vRandom ??= new SubtractiveRandom(FirstSeed());

    /// <summary>
    /// Restarts the random numbers. Clients that use the same seed get the same numbers, as long as each of them draws
    /// them for the same things in the same order.
    /// </summary>
    public static void RandomSeed(int iSeed) => Client.State<Generator>().m_vRandom = new SubtractiveRandom(iSeed);

    public static int Random() => m_vRandom.Next();

    /// <summary>Returns a random number from 0 to <paramref name="iMax"/> - 1.</summary>
    public static int Random(int iMax) => m_vRandom.Next(iMax);

    /// <summary>Returns a random number from <paramref name="iMin"/> to <paramref name="iMax"/> - 1.</summary>
    public static int Random(int iMin, int iMax) => m_vRandom.Next(iMin, iMax);

    /// <summary>
    /// Returns a random point on the ground within the radius. All distances are equally likely, so there are more
    /// points near the centre.
    /// </summary>
    public static Vector3 Pick(Vector3 vPOS, float fRadius)
    {
        var (fSin, fCos) = MathF.SinCos(float.DegreesToRadians(Random(360)));
        var fDistance = Random(101) * fRadius / 100;
        return vPOS + new Vector3(fDistance * fSin, 0, fDistance * fCos);
    }

    /// <summary>
    /// Draws up to <paramref name="iCount"/> different indices. An index with twice the weight is twice as likely.
    /// Returns null if no weight is positive.
    /// </summary>
    /// <param name="vRATEs">The weight of each index.</param>
    public static int[]? Pick(IReadOnlyList<int>? vRATEs, int iCount)
    {
        if (vRATEs == null || iCount <= 0)
            return null;

        var vCandidates = Enumerable.Range(0, vRATEs.Count).Where(i => vRATEs[i] > 0).ToList();

        // ListToArray returns null for an empty list.
        if (iCount >= vRATEs.Count)
            return ListToArray(vCandidates);

        var vChosen = new List<int>();
        while (vChosen.Count < iCount && vCandidates.Count > 0)
        {
            var iIndex = PickOne(vCandidates, vRATEs);
            vChosen.Add(iIndex);
            vCandidates.Remove(iIndex);
        }

        return ListToArray(vChosen);
    }

    /// <summary>Combines the number of an object with its host's kind and id.</summary>
    public static long ToNetObjID(KQ_NetOBJType eType, long lHostID, long lObjID) =>
        lObjID * IDsPerObject + (long)eType * m_iNetHostMAX + lHostID;

    public static int ToNetHostTYPE(long lNetObjID) => (int)(lNetObjID / m_iNetHostMAX % m_iNetHostTypeMAX);

    public static int ToNetHostID(long lNetObjID) => (int)(lNetObjID % m_iNetHostMAX);

    public static int ToObjID(long lNetObjID) => (int)(lNetObjID / IDsPerObject);

    /// <summary>Returns the lowest id that units of this type can have in a scene.</summary>
    public static int GetUnitBaseID(KQ_UnitType eType) => ((int)eType + 1) * m_iUnitTypeMAX;

    /// <summary>Returns how much of the total comes from a bonus of <paramref name="fRate"/> percent.</summary>
    public static float GetIncreasedValue(float fTotal, float fRate) =>
        fRate == 0 ? 0 : fTotal / ((fRate + 100) / fRate);

    /// <summary>Returns the largest of the three components.</summary>
    public static float GetMAX(Vector3 vValue) => MathF.Max(vValue.X, MathF.Max(vValue.Y, vValue.Z));

    /// <summary>Returns null for an empty list.</summary>
    public static T[]? ListToArray<T>(IReadOnlyCollection<T>? vList) => vList is { Count: > 0 } ? [.. vList] : null;

    /// <summary>Draws one of the candidates by its weight.</summary>
    private static int PickOne(List<int> vCandidates, IReadOnlyList<int> vRATEs)
    {
        var iRest = Random(vCandidates.Sum(i => vRATEs[i]));
        foreach (var iCandidate in vCandidates)
        {
            iRest -= vRATEs[iCandidate];
            if (iRest < 0)
                return iCandidate;
        }

        throw new InvalidOperationException("The random number is not below the sum of the weights.");
    }

    private static int FirstSeed() => Account.GetServerDateNow().Millisecond;

    private sealed class Generator
    {
        public SubtractiveRandom? m_vRandom;
    }
}
