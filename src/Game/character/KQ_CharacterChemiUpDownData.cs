namespace Orvane.Game;

/// <summary>A changed chemistry stat, and the label that shows it with an arrow.</summary>
public class KQ_CharacterChemiUpDownData
{
    public KQ_ElementType m_eElementType = KQ_ElementType.Count;
    public KQ_StatType m_eStatType = KQ_StatType.Count;
    public Label? m_vLabel;
    public int m_iValue;

    public KQ_ElementType a_eElementType { get => m_eElementType; set => m_eElementType = value; }
    public KQ_StatType a_eStatType { get => m_eStatType; set => m_eStatType = value; }
    public Label? a_vLabel { get => m_vLabel; set => m_vLabel = value; }
    public int a_iValue { get => m_iValue; set => m_iValue = value; }
}
