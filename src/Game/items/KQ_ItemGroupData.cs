namespace Orvane.Game;

/// <summary>
/// A group of items: a list from which drops are drawn, or a set of equipment such as an ancient set.
/// </summary>
[ChartRow(KQ_ChartType.ItemGroup)]
[EnumColumn("btSetStat", typeof(KQ_StatType), IsPlusOne = true)]
public partial class KQ_ItemGroupData : KQ_ChartData
{
    /// <summary>Id of a row that is not a group. Its stats are the basic values of all item options.</summary>
    public const int OptionBasicStatID = 9000;

    public const int BursterChemiGroupID = 10001;
    public const int SaberChemiGroupID = 10002;
    public const int BladeChemiGroupID = 10003;

    /// <summary>Basic values of all item options. The index is a basic <see cref="KQ_StatType"/>.</summary>
    public static float[] a_vOptionBasicSTATs => ItemIndexes.Current.OptionBasicStats;

    /// <summary>
    /// The sets of each ancient category, in the order of the table. The category "None" has the three groups that the
    /// chemistry of ordinary equipment is computed from, one for each class.
    /// </summary>
    public static OrderedDictionary<KQ_InfluenceType, List<KQ_ItemGroupData>> a_dicCategoryDATA =>
        ItemIndexes.Current.Categories;

    /// <summary>The items of the group, with their weights in random draws.</summary>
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

    /// <summary>The first of the two stats that the set raises.</summary>
    [NoColumn]
    public KQ_StatType m_eSetStat1 = KQ_StatType.None;

    [NoColumn]
    public KQ_StatType m_eSetStat2 = KQ_StatType.None;

    [Column("iElement", DefaultValue = 0)]
    public KQ_ElementType m_eElement = KQ_ElementType.None;

    /// <summary>Text key of the item book's explanation of the ancient category.</summary>
    public string m_strCategoryKey = "";

    /// <summary>Text key of the item book's explanation of the set.</summary>
    public string m_strGroupKey = "";

    /// <summary>Text key of what the set does, for the item book.</summary>
    public string m_strSetKey1 = "";

    /// <summary>Text key of what the set does, for the view that the shop opens.</summary>
    public string m_strSetKey2 = "";

    /// <summary>Text key of the name of the set's first variant.</summary>
    public string m_strSetElementKey1 = "";

    /// <summary>Text key of the name of the set's second variant.</summary>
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
    public string EffectKey => m_strSetKey1;
    public string ShopEffectKey => m_strSetKey2;
    public string a_strSetElementKey1 => m_strSetElementKey1;
    public string a_strSetElementKey2 => m_strSetElementKey2;
    public float[] a_vSTATs => m_vSTATs;
    public KQ_IconType a_eIconType => m_eIconType;

    /// <summary>
    /// Reads the row. The row with the id <see cref="OptionBasicStatID"/> is not an item group. It has other columns:
    /// the values from which the options of all items are calculated.
    /// </summary>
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

    /// <summary>Draws a random item of the group. Items with a larger weight are drawn more often.</summary>
    /// <param name="vClass">The class that must be able to equip the item, or null for any item.</param>
    public virtual KQ_ItemData? PickITEM(KQ_ClassData? vClass)
    {
        KQ_ItemExtData[] vCandidates = [.. (m_vItemExtData ?? []).Where(vEntry => CanDraw(vEntry, vClass))];
        if (vCandidates.Length == 0)
            return null;

        int[] vWeights = Array.ConvertAll(vCandidates, vEntry => vEntry.a_iRate);
        int[]? vPicked = KQ_Util.Pick(vWeights, iCount: 1);
        return vPicked is { Length: > 0 } ? vCandidates[vPicked[0]].a_vItemData : null;
    }

    private static bool CanDraw(KQ_ItemExtData vEntry, KQ_ClassData? vClass)
    {
        if (vEntry.a_vItemData == null)
            return false;

        return vClass == null || vClass.CheckClassCode(vEntry.a_vItemData.a_iClassCode);
    }
}
