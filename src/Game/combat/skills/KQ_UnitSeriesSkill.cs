namespace Orvane.Game;

/// <summary>A later step of a monster's series, with the stats and the identity of the first step.</summary>
public class KQ_UnitSeriesSkill : KQ_UnitSkillBase
{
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

    public override float GetReuseTime(KQ_UnitBase? vUnit) => 0;

    public override void InitSERIES()
    {
        // Only the first step builds the chain.
    }
}
