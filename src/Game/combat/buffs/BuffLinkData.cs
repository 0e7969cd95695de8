namespace Orvane.Game;

/// <summary>Gives one option to one buff.</summary>
[ChartRow(KQ_ChartType.BuffLink)]
public class BuffLinkData : KQ_ChartData
{
    private int m_iBuffID;
    private int m_iOptionID;

    /// <summary>The option ids of each buff, in table order.</summary>
    public static OrderedDictionary<int, List<int>> a_dicBuffLinkData => Client.State<Links>().m_dicBuffLinkData;

    public int a_iBuffID => m_iBuffID;
    public int a_iOptionID => m_iOptionID;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_iBuffID = KQ_JSONCtrl.GetINT(vData, "iBuffID", 0);
        m_iOptionID = KQ_JSONCtrl.GetINT(vData, "iOptionID", 0);
    }

    private sealed class Links
    {
        public readonly OrderedDictionary<int, List<int>> m_dicBuffLinkData = [];
    }
}
