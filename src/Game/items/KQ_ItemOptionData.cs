namespace Orvane.Game;

/// <summary>A row of the option table: a random option that new items can get. It raises one stat.</summary>
[ChartRow(KQ_ChartType.ItemOption)]
[EnumColumn("btStatID", typeof(KQ_StatType), IsPlusOne = true)]
public partial class KQ_ItemOptionData : KQ_ChartData
{
    /// <summary>
    /// The options that an item can get, by class, kind of item (the index is a <see cref="KQ_ItemKind"/>) and option
    /// group.
    /// </summary>
    public static Dictionary<KQ_ClassType, OrderedDictionary<int, KQ_ItemOptionData[]>[]> a_dicOptionBundle =>
        ItemIndexes.Current.OptionBundle;

    [NoColumn]
    public KQ_StatType m_eStatTYPE = KQ_StatType.None;

    /// <summary>An item gets at most one option of each group.</summary>
    public int m_iGroupID;

    /// <summary>Factor of the option's value.</summary>
    public float m_fRate;

    /// <summary>
    /// The classes whose items can get the option, as bits for <see cref="KQ_ClassData.CheckClassCode"/>.
    /// </summary>
    public int m_iClassCode;

    /// <summary>The kinds of items that can get the option. Each bit is a <see cref="KQ_ItemKind"/>.</summary>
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

    /// <summary>Returns true if items of this kind can get the option.</summary>
    public bool CheckItemKind(KQ_ItemKind eKind) =>
        eKind < KQ_ItemKind.count && (m_iUseItemKindCode & (1 << (int)eKind)) != 0;
}
