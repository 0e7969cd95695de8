namespace Orvane.Game;

/// <summary>Items that drop together, form a set, or make one set of an ancient category.</summary>
[ChartRow(KQ_ChartType.ItemGroup)]
public partial class KQ_ItemGroupData : KQ_ChartData
{
    /// <summary>This row is no group: its stats are the base values of every item option.</summary>
    public const int OptionBasicStatID = 9000;

    public const int BursterChemiGroupID = 10001;
    public const int SaberChemiGroupID = 10002;
    public const int BladeChemiGroupID = 10003;

    public static float[] a_vOptionBasicSTATs => ItemIndexes.Current.OptionBasicStats;

    /// <summary>
    /// The sets of each ancient category in table order; under None, the three standard chemistry groups.
    /// </summary>
    public static OrderedDictionary<KQ_InfluenceType, List<KQ_ItemGroupData>> a_dicCategoryDATA =>
        ItemIndexes.Current.Categories;

    public KQ_ItemExtData[]? m_vItemExtData;

    public string m_strIconSprite = "";

    [Column("strName1")]
    public string m_strNameNormalKey = "";

    [Column("strName2")]
    public string m_strNamerarityKey = "";

    [Column("strName3")]
    public string m_strNameSetKey = "";
    public KQ_InfluenceType m_eCategoryID;

    [Column("iClass")]
    public int m_iClassCode;

    [NoColumn]
    public KQ_StatType m_eSetStat1 = KQ_StatType.None;

    [NoColumn]
    public KQ_StatType m_eSetStat2 = KQ_StatType.None;

    [Column("iElement", DefaultValue = 0)]
    public KQ_ElementType m_eElement = KQ_ElementType.None;
    public string m_strCategoryKey = "";
    public string m_strGroupKey = "";
    public string m_strSetKey1 = "";
    public string m_strSetKey2 = "";
    public string m_strSetElementKey1 = "";
    public string m_strSetElementKey2 = "";
    public readonly float[] m_vSTATs = new float[(int)KQ_StatType.BasicCount];
    public KQ_IconType m_eIconType = KQ_IconType.none;

    public string a_strIconSprite => m_strIconSprite;
    public string a_strNameNormalKey => m_strNameNormalKey;
    public string a_strNamerarityKey => m_strNamerarityKey;
    public string a_strNameSetKey => m_strNameSetKey;
    public KQ_InfluenceType a_eCategoryID => m_eCategoryID;
    public int a_iClassCode => m_iClassCode;
    public KQ_StatType a_eSetStat1 => m_eSetStat1;
    public KQ_StatType a_eSetStat2 => m_eSetStat2;
    public KQ_ElementType a_eElement => m_eElement;
    public string a_strCategoryKey => m_strCategoryKey;
    public string a_strGroupKey => m_strGroupKey;
    public string a_strSetKey1 => m_strSetKey1;
    public string a_strSetKey2 => m_strSetKey2;
    public string a_strSetElementKey1 => m_strSetElementKey1;
    public string a_strSetElementKey2 => m_strSetElementKey2;
    public float[] a_vSTATs => m_vSTATs;
    public KQ_IconType a_eIconType => m_eIconType;

    public override void Load(JsonNode vData)
    {
        if (Read(vData, "iID", 0) == OptionBasicStatID)
        {
            m_iID = OptionBasicStatID;
            ItemColumns.ReadBasicStats(vData, a_vOptionBasicSTATs);
            return;
        }

        base.Load(vData);
        m_eSetStat1 = ItemColumns.ReadStatType(vData, "btSetStat1");
        m_eSetStat2 = ItemColumns.ReadStatType(vData, "btSetStat2");
        ItemColumns.ReadBasicStats(vData, m_vSTATs);
    }

    public KQ_ItemExtData[]? a_vItemExtData
    {
        get => m_vItemExtData;
        set => m_vItemExtData = value;
    }

    public static KQ_ItemGroupData? GetItemGroupData(int iID) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_ItemGroupData>(KQ_ChartType.ItemGroup, iID);

    /// <summary>Draws one item by weight; with a class, only among the items it may wear.</summary>
    public virtual KQ_ItemData? PickITEM(KQ_ClassData? vClass)
    {
        var vCandidates = m_vItemExtData
            ?.Where(vEntry =>
                vEntry.a_vItemData is { } vItem && (vClass == null || vClass.CheckClassCode(vItem.a_iClassCode))
            )
            .ToArray();
        if (vCandidates is not { Length: > 0 })
            return null;

        int[] vWeights = Array.ConvertAll(vCandidates, vEntry => vEntry.a_iRate);
        return KQ_Util.Pick(vWeights, 1) is [var iIndex, ..] ? vCandidates[iIndex].a_vItemData : null;
    }
}
