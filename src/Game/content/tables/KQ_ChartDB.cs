namespace Orvane.Game;

/// <summary>
/// A table. It finds rows by their id, and keeps them in the order of the file. If an id appears twice, the later row
/// replaces the earlier one.
/// </summary>
public class KQ_ChartDB
{
    private readonly OrderedDictionary<int, KQ_ChartData> m_dicDATA = [];

    public void Load(JsonNode? vRows, KQ_ChartType eType) =>
        Replace(vRows?.Select(vData => KQ_ChartData.CreateChartData(eType, vData)) ?? []);

    /// <summary>Replaces all rows of the table.</summary>
    public void Replace(IEnumerable<KQ_ChartData?> vRows)
    {
        ClearData();
        foreach (var vRow in vRows)
            vRow?.RegData(this);
    }

    public void PushData(KQ_ChartData vRow) => m_dicDATA[vRow.a_iID] = vRow;

    public void ClearData() => m_dicDATA.Clear();

    public OrderedDictionary<int, KQ_ChartData> GetDIC() => m_dicDATA;

    /// <summary>Returns the row with an id, or null if there is none or it has another type.</summary>
    public T? GetData<T>(int iID)
        where T : KQ_ChartData => m_dicDATA.TryGetValue(iID, out var vRow) ? vRow as T : null;
}
