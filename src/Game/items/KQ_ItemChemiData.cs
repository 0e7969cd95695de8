namespace Orvane.Game;

/// <summary>Two parts that form a chemistry line; the row with id n also gives the rate for n lines.</summary>
[ChartRow(KQ_ChartType.ItemChemi)]
public partial class KQ_ItemChemiData : KQ_ChartData
{
    /// <summary>The highest row id loaded.</summary>
    public static int m_iChemiCount => ItemIndexes.Current.ChemiCount;

    public int m_iPartOne;
    public int m_iPartTwo;
    public float m_fChemiRate;

    public int a_iPartOne => m_iPartOne;
    public int a_iPartTwo => m_iPartTwo;
    public float a_fChemiRate => m_fChemiRate;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        ItemIndexes.Current.ChemiCount = Math.Max(m_iChemiCount, a_iID);
    }

    /// <summary>One entry a part: the part itself, then the parts it is paired with.</summary>
    public static int[][] GetChemiData() => ItemIndexes.Current.ChemiPairs;

    public static int[]? GetChemiData(KQ_EquipPart ePart) => GetChemiData().ElementAtOrDefault((int)ePart);

    public static KQ_ItemChemiData? GetData(int iID) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_ItemChemiData>(KQ_ChartType.ItemChemi, iID);

    public static void ArrangeData()
    {
        var vRows = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_ItemChemiData>(KQ_ChartType.ItemChemi)
            .OrderBy(vRow => vRow.a_iID)
            .ToList();
        var vPairs = new int[(int)KQ_EquipPart.count][];
        for (int iPart = 0; iPart < vPairs.Length; iPart++)
            vPairs[iPart] = [iPart, .. vRows.Where(vRow => vRow.m_iPartOne == iPart).Select(vRow => vRow.m_iPartTwo)];
        ItemIndexes.Current.ChemiPairs = vPairs;
    }
}
