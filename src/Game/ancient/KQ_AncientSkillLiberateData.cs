namespace Orvane.Game;

/// <summary>
/// What the player needs to unlock the skill of an ancient set. The ids 1 to 5 belong to the passive skills, see
/// <see cref="KQ_InfluenceType"/>.
/// </summary>
[ChartRow(KQ_ChartType.Ancient_Skill_Liberate)]
[EnumColumn("iMaterialID", typeof(KQ_ResourceType))]
public partial class KQ_AncientSkillLiberateData : KQ_ChartData
{
    public int m_iMaterialCount;
    public KQ_ResourceType[] m_eMaterialIDs = [];
    public long[] m_lNeeds = [];
    public long m_lLiberateCost;

    public int a_iMaterialCount => m_iMaterialCount;

    /// <summary>The kinds of tributes.</summary>
    public KQ_ResourceType[] a_eMaterialIDs => m_eMaterialIDs;

    /// <summary>Number of tributes of each kind.</summary>
    public long[] a_lNeeds => m_lNeeds;

    /// <summary>Price in gold.</summary>
    public long a_lLiberateCost => m_lLiberateCost;

    /// <summary>Reads the row. It has a number of tributes, and then a kind and an amount for each of them.</summary>
    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_eMaterialIDs = new KQ_ResourceType[Math.Max(0, m_iMaterialCount)];
        m_lNeeds = new long[m_eMaterialIDs.Length];
        for (int i = 0; i < m_lNeeds.Length; i++)
        {
            m_eMaterialIDs[i] = (KQ_ResourceType)KQ_JSONCtrl.GetINT(vData, "iMaterialID" + i);
            m_lNeeds[i] = KQ_JSONCtrl.GetLONG(vData, "lNeed" + i);
        }
    }
}
