namespace Orvane.Game;

/// <summary>What the player gets for selling a costume of a grade and level.</summary>
[ChartRow(KQ_ChartType.CostumePrice)]
public partial class KQ_CostumePriceData : KQ_ChartData
{
    [Column(DefaultValue = 0)]
    public KQ_ItemGradeType m_eGrade = KQ_ItemGradeType.none;

    [Column("iUpLevel")]
    public int m_iUpgrade;
    public int m_iPrice;

    public KQ_ItemGradeType a_eGrade => m_eGrade;
    public int a_iUpgrade => m_iUpgrade;
    public int a_iPrice => m_iPrice;

    public static int RowID(KQ_ItemGradeType eGrade, int iUpgrade) => (int)eGrade + iUpgrade * 100;
}
