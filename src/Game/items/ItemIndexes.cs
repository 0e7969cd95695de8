namespace Orvane.Game;

/// <summary>What one client's item tables are indexed into after a load; the row classes hand it out.</summary>
internal sealed class ItemIndexes
{
    public static ItemIndexes Current => Client.State<ItemIndexes>();

    public readonly List<KQ_ItemData> BookItems = [];
    public readonly List<KQ_ItemData> SpecialItems = [];
    public readonly Dictionary<KQ_ClassType, OrderedDictionary<int, KQ_ItemOptionData[]>[]> OptionBundle = [];
    public readonly float[] OptionBasicStats = new float[(int)KQ_StatType.BasicCount];
    public readonly OrderedDictionary<KQ_InfluenceType, List<KQ_ItemGroupData>> Categories = [];
    public readonly List<KQ_ReinforceData> ReinforceSteps = [];
    public int[][] ChemiPairs = [];
    public int ChemiCount;
}
