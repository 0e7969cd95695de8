namespace Orvane.Game;

/// <summary>The name of a category of ancient sets.</summary>
[ChartRow(KQ_ChartType.ItemCategory)]
public partial class KQ_ItemCategoryData : KQ_ChartData
{
    public string? m_strNameKey;

    public string? a_strNameKey => m_strNameKey;
}
