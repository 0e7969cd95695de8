namespace Orvane.Game;

/// <summary>The skill that an item carries; it grows with the item and has no levels of its own.</summary>
public class KQ_ItemSkill : KQ_ActiveSkill
{
    private int m_iItemCoreLevel;

    public int a_iItemCoreLevel
    {
        get => m_iItemCoreLevel;
        set => m_iItemCoreLevel = value;
    }

    public override int CalcSTAT(KQ_StatType eType) => CalcSTAT(eType, m_iItemCoreLevel);
}
