namespace Orvane.Game;

/// <summary>
/// Follow-up step in a monster's series of skills. It has the stats and ID of the first skill of the series.
/// </summary>
public class KQ_UnitSeriesSkill : KQ_UnitSkillBase
{
    /// <summary>First skill of the series.</summary>
    private KQ_SkillBase? m_vHostSKILL;

    public static KQ_UnitSeriesSkill? CreateUnitSeriesSkill(KQ_SkillBase? vHost, KQ_AIData? vAI)
    {
        if (vAI == null)
            return null;

        var vStep = new KQ_UnitSeriesSkill { m_vAI = vAI, m_vHostSKILL = vHost };
        vStep.InitBlend();
        return vStep;
    }

    public override int GetSTAT(KQ_StatType eType) => m_vHostSKILL?.GetSTAT(eType) ?? 0;

    public override KQ_SkillType GetSkillType() => KQ_SkillType.series;

    public override int GetHostSkillID() => m_vHostSKILL?.GetHostSkillID() ?? base.GetHostSkillID();

    public override int GetSKILLID() => m_vHostSKILL?.GetSKILLID() ?? base.GetSKILLID();

    /// <summary>Returns 0, because only the first skill of the series has a cooldown.</summary>
    public override float GetReuseTime(KQ_UnitBase? vUnit) => 0;

    public override void InitSERIES()
    {
        // The first skill of the series creates all steps.
    }
}
