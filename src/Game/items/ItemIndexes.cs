namespace Orvane.Game;

/// <summary>
/// Lists and sums that are computed from the item tables after they have been loaded. Each client has its own. The row
/// classes make them available, for example <see cref="KQ_ItemData.a_vBookItemData"/>.
/// </summary>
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
