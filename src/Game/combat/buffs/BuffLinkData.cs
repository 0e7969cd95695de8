namespace Orvane.Game;

/// <summary>Gives one option to one buff.</summary>
[ChartRow(KQ_ChartType.BuffLink)]
public partial class BuffLinkData : KQ_ChartData
{
    private int m_iBuffID;
    private int m_iOptionID;

    /// <summary>The option ids of each buff, in table order.</summary>
    public static OrderedDictionary<int, List<int>> a_dicBuffLinkData => Client.State<Links>().m_dicBuffLinkData;

    public int a_iBuffID => m_iBuffID;
    public int a_iOptionID => m_iOptionID;

    private sealed class Links
    {
        public readonly OrderedDictionary<int, List<int>> m_dicBuffLinkData = [];
    }
}
