namespace Orvane.Game;

/// <summary>The price of a costume of one grade and upgrade level.</summary>
[ChartRow(KQ_ChartType.CostumePrice)]
public class KQ_CostumePriceData : KQ_ChartData
{
    public KQ_ItemGradeType m_eGrade = KQ_ItemGradeType.none;
    public int m_iUpgrade;
    public int m_iPrice;

    public KQ_ItemGradeType a_eGrade => m_eGrade;
    public int a_iUpgrade => m_iUpgrade;
    public int a_iPrice => m_iPrice;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_eGrade = (KQ_ItemGradeType)KQ_JSONCtrl.GetBYTE(vData, "btGrade");
        m_iUpgrade = KQ_JSONCtrl.GetINT(vData, "iUpLevel");
        m_iPrice = KQ_JSONCtrl.GetINT(vData, "iPrice");
    }

    public static int RowID(KQ_ItemGradeType eGrade, int iUpgrade) => (int)eGrade + iUpgrade * 100;
}
