namespace Orvane.Game;

/// <summary>The level at which chemistry works for one item rating; the id is the rating plus 1.</summary>
[ChartRow(KQ_ChartType.ChemiGrade)]
public class KQ_ChemiGradeData : KQ_ChartData
{
    public int m_iPerformLevel;

    public int a_iPerformLevel => m_iPerformLevel;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_iPerformLevel = KQ_JSONCtrl.GetINT(vData, "iPerformLevel");
    }
}
