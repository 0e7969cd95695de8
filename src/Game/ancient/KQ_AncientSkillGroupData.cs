namespace Orvane.Game;

/// <summary>
/// Says to which lineage and element an ancient skill belongs. The id of the row is that of the skill.
/// </summary>
[ChartRow(KQ_ChartType.Ancient_skillgroup)]
public partial class KQ_AncientSkillGroupData : KQ_ChartData
{
    public KQ_InfluenceType m_eCategoryID;
    public KQ_ElementType m_eElement;

    public KQ_InfluenceType a_eCategoryID => m_eCategoryID;
    public KQ_ElementType a_eElementType => m_eElement;
}
