namespace Orvane.Game;

/// <summary>Skill of a monster. Its ID is that of the AI row, which says how the monster uses the skill.</summary>
public class KQ_UnitSkillBase : KQ_SkillBase
{
    protected KQ_AIData? m_vAI;

    public KQ_UnitSkillData? a_vUnitSkillData => m_vAI?.a_vSkill;
    public override KQ_SkillBaseData? a_vSkillBaseData => a_vUnitSkillData;
    public override int a_iID => m_vAI?.a_iID ?? 0;

    /// <summary>
    /// Creates the skill of an AI row with its whole series. Returns null for a row without a skill, and for a
    /// follow-up step, which only its series can create.
    /// </summary>
    public static KQ_UnitSkillBase? CreateUnitSkill(KQ_AIData? vAI)
    {
        if (vAI?.a_vSkill?.a_eType is null or KQ_SkillType.series)
            return null;

        var vSkill = new KQ_UnitSkillBase { m_vAI = vAI };
        vSkill.InitSERIES();
        vSkill.InitBlend();
        return vSkill;
    }

    public override bool IsReTARGET() => m_vAI?.a_bReTarget ?? false;

    public override bool NeedLastHIT() => m_vAI?.a_bNeedLastHIT ?? false;

    public override float GetReviseMIN() => m_vAI?.a_fReviseMIN ?? 0;

    public override float GetReviseMAX() => m_vAI?.a_fReviseMAX ?? 0;

    public override float GetRangeMIN() => m_vAI?.a_fRangeMIN ?? 0;

    public override float GetRangeMAX() => m_vAI?.a_fRangeMAX ?? 0;

    public override float GetReuseTime(KQ_UnitBase? vUnit) => m_vAI?.a_fReuseTime ?? 0;

    public override float GetDelay() => m_vAI?.a_fDelay ?? 0;

    public override int GetRate() => m_vAI?.a_iRate ?? 0;

    public override int GetSTAT(KQ_StatType eType)
    {
        var iIndex = a_vUnitSkillData?.IndexOfSTAT(eType) ?? KQ_SkillBaseData.StatNotUsed;
        return iIndex != KQ_SkillBaseData.StatNotUsed ? a_vUnitSkillData!.a_iUseSTATVALUEs[iIndex] : 0;
    }

    public override KQ_SkillBase? CreateNEXT(KQ_SkillBase? vHost) =>
        LinkNEXT(vHost, m_vAI?.a_iNextID ?? 0, iID =>
            KQ_UnitSeriesSkill.CreateUnitSeriesSkill(vHost, KQ_GameMGR.a_inst.GetData<KQ_AIData>(KQ_ChartType.AI, iID))
        );
}
