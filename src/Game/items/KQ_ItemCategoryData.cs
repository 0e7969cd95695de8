namespace Orvane.Game;

/// <summary>The name of an ancient category.</summary>
[ChartRow(KQ_ChartType.ItemCategory)]
public class KQ_ItemCategoryData : KQ_ChartData
{
    public string? m_strNameKey;

    public string? a_strNameKey => m_strNameKey;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_strNameKey = KQ_JSONCtrl.Get(vData, "strNameKey");
    }
}
