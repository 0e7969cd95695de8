namespace Orvane.Game;

/// <summary>
/// A row of the item table: the values that all items of a kind have in common, such as part and element.
/// </summary>
[ChartRow(KQ_ChartType.Item)]
[EnumColumn("btUseStat", typeof(KQ_StatType), IsPlusOne = true)]
public partial class KQ_ItemData : KQ_ChartData
{
    private const int MaxUsedStats = 3;

    /// <summary>All items that the item book lists, in the order of the table.</summary>
    public static List<KQ_ItemData> a_vBookItemData => ItemIndexes.Current.BookItems;

    /// <summary>All items that the item book does not list, in the order of the table.</summary>
    public static List<KQ_ItemData> a_vSpecialItemData => ItemIndexes.Current.SpecialItems;

    /// <summary>
    /// Up to three stats that the item raises. The first one is its main stat. The other stats need a higher grade.
    /// </summary>
    public KQ_StatType[] m_vUseSTATs = [];
    public float m_fRate;

    /// <summary>Factor of the sale price.</summary>
    public float m_fCostRate = 1;

    /// <summary>
    /// Basic values from which the stats are computed. The index is a basic <see cref="KQ_StatType"/>.
    /// </summary>
    public readonly float[] m_vSTATs = new float[(int)KQ_StatType.BasicCount];
    public KQ_ElementType m_eElementType = KQ_ElementType.None;
    public KQ_EquipPart m_eEquipPartID = KQ_EquipPart.none;
    public KQ_MeshPart m_eMeshPartID = KQ_MeshPart.none;
    public KQ_IconType m_eIconType = KQ_IconType.none;
    public KQ_ItemType m_eType = KQ_ItemType.none;
    public KQ_ItemKind m_eKind = KQ_ItemKind.none;
    public KQ_ItemTabType m_eTabType = KQ_ItemTabType.count;
    public string? m_strIconSprite;
    public string? m_strMeshPack;

    /// <summary>
    /// For weapons of ancient sets: the model that replaces the first one if the hero has equipped the complete set in
    /// the highest grade and unlocked its skill, and always on the ancient screen. Otherwise null.
    /// </summary>
    public string? m_strMeshPack2;
    public string? m_strNameKey;
    public int m_iCoreLevel;

    /// <summary>The classes that can equip the item, as bits for <see cref="KQ_ClassData.CheckClassCode"/>.</summary>
    [Column("iClass")]
    public int m_iClassCode;
    public int m_iMixGroup;

    /// <summary>Id of the item group that describes the item's set.</summary>
    public int m_iSetGroup;

    /// <summary>The skill that the item has from the grade "legend" on, or 0.</summary>
    public int m_iSkillID;

    /// <summary>Each set has two variants. 0 is the first one, 1 the second one.</summary>
    public byte m_btSetID;

    /// <summary>True if the item book lists the item.</summary>
    public bool m_bBook;

    public KQ_StatType[] a_vUseSTATs => m_vUseSTATs;
    public float a_fRate => m_fRate;
    public float a_fCostRate => m_fCostRate;
    public float[] a_vSTATs => m_vSTATs;
    public KQ_ElementType a_eElementType => m_eElementType;
    public KQ_EquipPart a_eEquipPartID => m_eEquipPartID;
    public KQ_MeshPart a_eMeshPartID => m_eMeshPartID;
    public KQ_IconType a_eIconType => m_eIconType;
    public KQ_ItemType a_eType => m_eType;
    public KQ_ItemKind a_eKind => m_eKind;
    public KQ_ItemTabType a_eTabType => m_eTabType;
    public string? a_strIconSprite => m_strIconSprite;
    public string? a_strMeshPack => m_strMeshPack;
    public string? a_strUnlockedMeshPack => m_strMeshPack2;
    public string? a_strNameKey => m_strNameKey;
    public int a_iCoreLevel => m_iCoreLevel;
    public int a_iClassCode => m_iClassCode;
    public int a_iMixGroup => m_iMixGroup;
    public int a_iSetGroup => m_iSetGroup;
    public int a_iSkillID => m_iSkillID;
    public byte a_btSetID => m_btSetID;
    public bool a_bBook => m_bBook;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_vUseSTATs = ReadUsedStats(vData);
        ItemColumns.ReadBasicStats(vData, m_vSTATs);
    }

    public static KQ_ItemData? GetItemData(int iID) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_ItemData>(KQ_ChartType.Item, iID);

    private static KQ_StatType[] ReadUsedStats(JsonNode vData)
    {
        var vStats = new List<KQ_StatType>(MaxUsedStats);
        for (int i = 0; i < MaxUsedStats; i++)
        {
            // The table stores the stat type plus 1, and 0 for an unused column.
            byte btStatPlusOne = KQ_JSONCtrl.GetBYTE(vData, "btUseStat" + i);
            if (btStatPlusOne != 0)
                vStats.Add((KQ_StatType)(btStatPlusOne - 1));
        }
        return [.. vStats];
    }
}
