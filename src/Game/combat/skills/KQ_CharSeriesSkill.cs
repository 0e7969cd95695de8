namespace Orvane.Game;

/// <summary>
/// A later step of a player's series: it has its own row, but the stats and the identity of the first step.
/// </summary>
public class KQ_CharSeriesSkill : KQ_ActiveSkill
{
    private KQ_SkillBase? m_vHostSKILL;

    public static KQ_CharSeriesSkill? CreateCharSeriesSkill(KQ_SkillBase? vHost, KQ_CharSkillData? vData)
    {
        if (vData == null)
            return null;
        var vStep = new KQ_CharSeriesSkill { m_vHostSKILL = vHost };
        vStep.Initialize(vData);
        return vStep;
    }

    public override int GetSTAT(KQ_StatType eType) => m_vHostSKILL?.GetSTAT(eType) ?? 0;

    public override KQ_SkillGroup GetSkillGROUP() => m_vHostSKILL?.GetSkillGROUP() ?? base.GetSkillGROUP();

    public override KQ_SkillType GetSkillType() => KQ_SkillType.series;

    public override int GetHostSkillID() => m_vHostSKILL?.GetHostSkillID() ?? base.GetHostSkillID();

    public override int GetSKILLID() => m_vHostSKILL?.GetSKILLID() ?? base.GetSKILLID();

    public override float GetReuseTime(KQ_UnitBase? vUnit) => 0;

    public override void InitSERIES()
    {
        // Only the first step builds the chain.
    }
}
