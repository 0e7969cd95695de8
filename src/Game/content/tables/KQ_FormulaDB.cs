namespace Orvane.Game;

/// <summary>
/// Holds the 38 computed stats of something. A subclass shapes them through its basic values, rate and core level.
/// </summary>
public class KQ_FormulaDB
{
    protected readonly int[] m_vSTAT = new int[(int)KQ_StatType.Count];

    public virtual float GetStatRate(KQ_FormulaData? vFormula) => 0;

    public virtual float GetBASIC(KQ_StatType eType) => 100;

    public virtual int GetCoreLevel() => 1;

    public virtual int CalcSTAT(KQ_StatType eType, int iCoreLevel)
    {
        if (!IsStat(eType) || KQ_FormulaData.GetFormulaData(eType) is not { } vFormula)
            return 0;
        return vFormula.CalcValue(GetBASIC(vFormula.a_eBasicSTAT), GetStatRate(vFormula), iCoreLevel);
    }

    public virtual int CalcSTAT(KQ_StatType eType) => CalcSTAT(eType, GetCoreLevel());

    public virtual void UpdateSTAT(KQ_StatType eType)
    {
        if (IsStat(eType))
            m_vSTAT[(int)eType] = CalcSTAT(eType);
    }

    public virtual void UpdateSTATs()
    {
        for (var eType = KQ_StatType.AP; eType < KQ_StatType.Count; eType++)
            UpdateSTAT(eType);
    }

    public virtual int GetSTAT(KQ_StatType eType) => IsStat(eType) ? m_vSTAT[(int)eType] : 0;

    /// <summary>True for the 38 computed stats, false for tuning rows and for none.</summary>
    public static bool IsStat(KQ_StatType eType) => (uint)eType < (uint)KQ_StatType.Count;
}
