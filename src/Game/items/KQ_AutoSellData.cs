namespace Orvane.Game;

/// <summary>A grade that the automatic sale offers; none is the choice "off".</summary>
[ChartRow(KQ_ChartType.AutoSell)]
public class KQ_AutoSellData : KQ_ChartData
{
    public KQ_ItemGradeType m_eSellGrade = KQ_ItemGradeType.none;

    public KQ_ItemGradeType a_eSellGrade => m_eSellGrade;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_eSellGrade = (KQ_ItemGradeType)KQ_JSONCtrl.GetBYTE(vData, "btSellGrade");
    }
}
