namespace Orvane.Game;

/// <summary>Skill of an equipped item. It has no levels: its stats grow with the level of the item.</summary>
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
