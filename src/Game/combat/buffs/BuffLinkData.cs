namespace Orvane.Game;

/// <summary>Table row that gives one option to a buff.</summary>
[ChartRow(KQ_ChartType.BuffLink)]
public partial class BuffLinkData : KQ_ChartData
{
    private int m_iBuffID;
    private int m_iOptionID;

    /// <summary>Option IDs of each buff, in the order of the table.</summary>
    public static OrderedDictionary<int, List<int>> a_dicBuffLinkData => Client.State<Links>().m_dicBuffLinkData;

    public int a_iBuffID => m_iBuffID;
    public int a_iOptionID => m_iOptionID;

    private sealed class Links
    {
        public readonly OrderedDictionary<int, List<int>> m_dicBuffLinkData = [];
    }
}
