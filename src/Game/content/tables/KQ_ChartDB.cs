namespace Orvane.Game;

/// <summary>One table: its rows by id, in the order in which the ids first came.</summary>
public class KQ_ChartDB
{
    private readonly OrderedDictionary<int, KQ_ChartData> m_dicDATA = [];

    public void Load(JsonNode? vRows, KQ_ChartType eType) =>
        Replace(vRows?.Select(vData => KQ_ChartData.CreateChartData(eType, vData)) ?? []);

    /// <summary>Takes loaded rows in place of those it holds.</summary>
    public void Replace(IEnumerable<KQ_ChartData?> vRows)
    {
        ClearData();
        foreach (var vRow in vRows)
            vRow?.RegData(this);
    }

    public void PushData(KQ_ChartData vRow) => m_dicDATA[vRow.a_iID] = vRow;

    public void ClearData() => m_dicDATA.Clear();

    public OrderedDictionary<int, KQ_ChartData> GetDIC() => m_dicDATA;

    public T? GetData<T>(int iID)
        where T : KQ_ChartData => m_dicDATA.TryGetValue(iID, out var vRow) ? vRow as T : null;
}
