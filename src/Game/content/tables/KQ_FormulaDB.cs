namespace Orvane.Game;

/// <summary>
/// Computes and keeps the 38 stats of a hero, item, option or skill. Subclasses override the three values from which a
/// stat is computed: its basic value, its rate and the core level.
/// </summary>
public class KQ_FormulaDB
{
    protected readonly int[] m_vSTAT = new int[(int)KQ_StatType.Count];

    /// <summary>Returns the factor of a stat.</summary>
    public virtual float GetStatRate(KQ_FormulaData? vFormula) => 0;

    /// <summary>Returns the basic value of a stat.</summary>
    public virtual float GetBASIC(KQ_StatType eType) => 100;

    /// <summary>Returns the core level. Stats grow with it.</summary>
    public virtual int GetCoreLevel() => 1;

    /// <summary>Computes a stat for a core level, without keeping it.</summary>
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

    /// <summary>Returns a stat as it was last computed by <see cref="UpdateSTATs"/>.</summary>
    public virtual int GetSTAT(KQ_StatType eType) => IsStat(eType) ? m_vSTAT[(int)eType] : 0;

    /// <summary>
    /// Returns true for the 38 stats. Other values of the enum are tuning values of the formula table, or "None".
    /// </summary>
    public static bool IsStat(KQ_StatType eType) => (uint)eType < (uint)KQ_StatType.Count;
}
