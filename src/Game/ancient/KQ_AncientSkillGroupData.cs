namespace Orvane.Game;

/// <summary>Category and element of the ancient skill with this id.</summary>
[ChartRow(KQ_ChartType.Ancient_skillgroup)]
public partial class KQ_AncientSkillGroupData : KQ_ChartData
{
    public KQ_InfluenceType m_eCategoryID;
    public KQ_ElementType m_eElement;

    public KQ_InfluenceType a_eCategoryID => m_eCategoryID;
    public KQ_ElementType a_eElementType => m_eElement;
}
