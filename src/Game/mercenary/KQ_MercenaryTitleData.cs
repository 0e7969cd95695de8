namespace Orvane.Game;

/// <summary>A title that a hero has earned by a weekly or total rank.</summary>
public class KQ_MercenaryTitleData
{
    public KQ_MercenaryKindType m_eKindType = KQ_MercenaryKindType.None;
    public bool m_bWeek;
    public KQ_MercenaryGradeType m_eGradeType;

    public KQ_MercenaryKindType a_eKindType
    {
        get => m_eKindType;
        set => m_eKindType = value;
    }
    public bool a_bWeek
    {
        get => m_bWeek;
        set => m_bWeek = value;
    }
    public KQ_MercenaryGradeType a_eGradeType
    {
        get => m_eGradeType;
        set => m_eGradeType = value;
    }
}
