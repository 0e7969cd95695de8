namespace Orvane.Game;

/// <summary>What the whole game shares: the random generator, weighted picks and the packing of ids.</summary>
public static class KQ_Util
{
    public const int m_iNetHostTypeMAX = 100;
    public const int m_iNetHostMAX = 1_000_000;
    public const int m_iUnitTypeMAX = 10_000;

    private const long NetObjectUnit = (long)m_iNetHostTypeMAX * m_iNetHostMAX;

    private static SubtractiveRandom m_vRandom => Client.State<Dice>().m_vRandom ??= new SubtractiveRandom(FirstSeed());

    /// <summary>Clients that reseed alike draw alike, as long as nothing else draws in between.</summary>
    public static void RandomSeed(int iSeed) => Client.State<Dice>().m_vRandom = new SubtractiveRandom(iSeed);

    public static int Random() => m_vRandom.Next();

    /// <summary>From 0 up to, not including, <paramref name="iMax"/>.</summary>
    public static int Random(int iMax) => m_vRandom.Next(iMax);

    public static int Random(int iMin, int iMax) => m_vRandom.Next(iMin, iMax);

    /// <summary>
    /// A point on the ground within the radius. Every distance is equally likely, so points crowd towards the middle.
    /// </summary>
    public static Vector3 Pick(Vector3 vPOS, float fRadius)
    {
        var (fSin, fCos) = MathF.SinCos(float.DegreesToRadians(Random(360)));
        var fDistance = Random(101) * fRadius / 100;
        return vPOS + new Vector3(fDistance * fSin, 0, fDistance * fCos);
    }

    /// <summary>Up to <paramref name="iCount"/> different indices by weight, in the order drawn; none when no rate is
    /// positive.</summary>
    public static int[]? Pick(IReadOnlyList<int>? vRATEs, int iCount)
    {
        if (vRATEs == null || iCount <= 0)
            return null;

        var vOpen = Enumerable.Range(0, vRATEs.Count).Where(i => vRATEs[i] > 0).ToList();
        if (iCount >= vRATEs.Count)
            return ListToArray(vOpen);

        var vChosen = new List<int>();
        while (vChosen.Count < iCount && vOpen.Count > 0)
        {
            var iRest = Random(vOpen.Sum(i => vRATEs[i]));
            var iPlace = vOpen.FindIndex(i => (iRest -= vRATEs[i]) < 0);
            vChosen.Add(vOpen[iPlace]);
            vOpen.RemoveAt(iPlace);
        }

        return ListToArray(vChosen);
    }

    public static long ToNetObjID(KQ_NetOBJType eType, long lHostID, long lObjID) =>
        lObjID * NetObjectUnit + (long)eType * m_iNetHostMAX + lHostID;

    public static int ToNetHostTYPE(long lNetObjID) => (int)(lNetObjID / m_iNetHostMAX % m_iNetHostTypeMAX);

    public static int ToNetHostID(long lNetObjID) => (int)(lNetObjID % m_iNetHostMAX);

    public static int ToObjID(long lNetObjID) => (int)(lNetObjID / NetObjectUnit);

    /// <summary>The first registry id of the units of that kind.</summary>
    public static int GetUnitBaseID(KQ_UnitType eType) => ((int)eType + 1) * m_iUnitTypeMAX;

    /// <summary>The share of a total that a bonus of <paramref name="fRate"/> percent has added.</summary>
    public static float GetIncreasedValue(float fTotal, float fRate) =>
        fRate == 0 ? 0 : fTotal / ((fRate + 100) / fRate);

    public static float GetMAX(Vector3 vValue) => MathF.Max(vValue.X, MathF.Max(vValue.Y, vValue.Z));

    /// <summary>None for an empty list.</summary>
    public static T[]? ListToArray<T>(IReadOnlyCollection<T>? vList) => vList is { Count: > 0 } ? [.. vList] : null;

    private static int FirstSeed() => Account.GetServerDateNow().Millisecond;

    private sealed class Dice
    {
        public SubtractiveRandom? m_vRandom;
    }
}
