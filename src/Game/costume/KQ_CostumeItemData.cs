namespace Orvane.Game;

/// <summary>Row of a costume that players can buy.</summary>
[ChartRow(KQ_ChartType.CostumeItem)]
public partial class KQ_CostumeItemData : KQ_ChartData
{
    public string? m_strIconSprite;
    public string? m_strMeshPack;
    public string? m_strNameKey;
    public int m_iCoreLevel;

    [Column("iClass")]
    public int m_iClassCode;
    public int m_iSetGroup;
    public KQ_ItemGradeType m_eBornGrade = KQ_ItemGradeType.count;

    [Column("btEquipPartID")]
    public KQ_CostumePart m_eCostumePartID = KQ_CostumePart.none;
    public KQ_MeshPart m_eMeshPartID = KQ_MeshPart.none;
    public KQ_IconType m_eIconType = KQ_IconType.none;
    public KQ_ItemTabType m_eTabType = KQ_ItemTabType.count;
    public readonly bool[] m_vHideMesh = new bool[(int)KQ_MeshPart.count];
    public float m_fSellRate;

    public string? a_strIconSprite => m_strIconSprite;
    public string? a_strMeshPack => m_strMeshPack;
    public string? a_strNameKey => m_strNameKey;
    public int a_iCoreLevel => m_iCoreLevel;
    public int a_iClassCode => m_iClassCode;

    /// <summary>Id of the item set from which the costume has the values of its stats.</summary>
    public int a_iSetGroup => m_iSetGroup;

    /// <summary>The grade of a new costume.</summary>
    public KQ_ItemGradeType a_eBornGrade => m_eBornGrade;

    /// <summary>What the costume replaces: clothes, wings or weapon.</summary>
    public KQ_CostumePart a_eCostumePartID => m_eCostumePartID;
    public KQ_MeshPart a_eMeshPartID => m_eMeshPartID;
    public KQ_IconType a_eIconType => m_eIconType;
    public KQ_ItemTabType a_eTabType => m_eTabType;

    /// <summary>Parts of the hero's figure that the costume covers, by <see cref="KQ_MeshPart"/>.</summary>
    public bool[] a_vHideMesh => m_vHideMesh;

    /// <summary>Factor for the price of an upgrade.</summary>
    public float a_fSellRate => m_fSellRate;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        for (int iPart = 0; iPart < m_vHideMesh.Length; iPart++)
            m_vHideMesh[iPart] = KQ_JSONCtrl.GetBYTE(vData, "btHide" + iPart) != 0;
    }
}
