namespace Orvane.Game;

/// <summary>A random option that items of certain classes and kinds may draw.</summary>
[ChartRow(KQ_ChartType.ItemOption)]
public partial class KQ_ItemOptionData : KQ_ChartData
{
    /// <summary>By class, then item kind, then option group: the rows to draw from.</summary>
    public static Dictionary<KQ_ClassType, OrderedDictionary<int, KQ_ItemOptionData[]>[]> a_dicOptionBundle =>
        ItemIndexes.Current.OptionBundle;

    [NoColumn]
    public KQ_StatType m_eStatTYPE = KQ_StatType.None;
    public int m_iGroupID;
    public float m_fRate;
    public int m_iClassCode;

    [Column("iItemKindCode")]
    public int m_iUseItemKindCode;

    public KQ_StatType a_eStatType => m_eStatTYPE;
    public int a_iGroupID => m_iGroupID;
    public float a_fRate => m_fRate;
    public int a_iClassCode => m_iClassCode;
    public int a_iUseItemKindCode => m_iUseItemKindCode;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_eStatTYPE = ItemColumns.ReadStatType(vData, "btStatID");
    }

    public bool CheckItemKind(KQ_ItemKind eKind) =>
        eKind < KQ_ItemKind.count && (m_iUseItemKindCode & (1 << (int)eKind)) != 0;
}
