namespace Orvane.Game;

/// <summary>
/// Chemistry rewards a hero for equipment of the same element: two matching parts form a line. Each row names two parts
/// that can form a line. Independent of that, the row with the id n has the bonus for n lines.
/// </summary>
[ChartRow(KQ_ChartType.ItemChemi)]
[EnumColumn("iPartOne", typeof(KQ_EquipPart))]
[EnumColumn("iPartTwo", typeof(KQ_EquipPart))]
public partial class KQ_ItemChemiData : KQ_ChartData
{
    /// <summary>The highest id in the table, which is the largest possible number of lines.</summary>
    public static int m_iChemiCount => ItemIndexes.Current.ChemiCount;

    /// <summary>The first part, as the number of a <see cref="KQ_EquipPart"/>.</summary>
    public int m_iPartOne;

    /// <summary>The second part, as the number of a <see cref="KQ_EquipPart"/>.</summary>
    public int m_iPartTwo;

    /// <summary>Bonus for as many lines as the row's id. 1 means 100 %.</summary>
    public float m_fChemiRate;

    public int a_iPartOne => m_iPartOne;
    public int a_iPartTwo => m_iPartTwo;
    public float a_fChemiRate => m_fChemiRate;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        ItemIndexes.Current.ChemiCount = Math.Max(m_iChemiCount, a_iID);
    }

    /// <summary>
    /// Returns an array for each part. Its first element is the part itself, and the others are the parts with which it
    /// can form a line. Each pair is listed only once.
    /// </summary>
    public static int[][] GetChemiData() => ItemIndexes.Current.ChemiPairs;

    public static int[]? GetChemiData(KQ_EquipPart ePart) => GetChemiData().ElementAtOrDefault((int)ePart);

    public static KQ_ItemChemiData? GetData(int iID) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_ItemChemiData>(KQ_ChartType.ItemChemi, iID);

    /// <summary>
    /// Called when the table has been loaded. Its rows are pairs of parts: if the items there have the same element,
    /// the hero gets a bonus. This lists for each part its possible partners.
    /// </summary>
    public static void ArrangeData()
    {
        var vRows = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_ItemChemiData>(KQ_ChartType.ItemChemi)
            .OrderBy(vRow => vRow.a_iID)
            .ToList();
        var vPairs = new int[(int)KQ_EquipPart.count][];
        for (int iPart = 0; iPart < vPairs.Length; iPart++)
        {
            var vPartners = vRows.Where(vRow => vRow.m_iPartOne == iPart).Select(vRow => vRow.m_iPartTwo);

            // The callers loop over the lists without an index. So the first entry tells to which part a list belongs.
            vPairs[iPart] = [iPart, .. vPartners];
        }
        ItemIndexes.Current.ChemiPairs = vPairs;
    }
}
