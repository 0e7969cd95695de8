namespace Orvane.Game;

/// <summary>
/// Record of a monster in a stage, with the skills of its current AI set. All other values come from its table row.
/// </summary>
public class KQ_UnitDB : KQ_UnitBaseDB
{
    private readonly Dictionary<int, KQ_SkillBase> m_dicSKILLs = [];

    /// <summary>Skills that the AI chooses from. Null without any.</summary>
    private KQ_SkillBase[]? m_vActiveSKILLs;

    private KQ_UnitData? m_vUnitData;
    private int m_iAI;

    public override int a_iAI => m_iAI;

    public override void Init(KQ_UnitBaseData? vData)
    {
        base.Init(vData);
        m_vUnitData = vData as KQ_UnitData;
    }

    public override int GetSTAT(KQ_StatType eType) =>
        m_vUnitData is not { } vRow
            ? 0
            : eType switch
            {
                KQ_StatType.AP => vRow.a_iAP,
                KQ_StatType.DP => vRow.a_iDP,
                KQ_StatType.HP => vRow.a_iHP,
                KQ_StatType.AL => vRow.a_iAL,
                KQ_StatType.DL => vRow.a_iDL,
                KQ_StatType.CriticalAL => vRow.a_iCriticalAL,
                KQ_StatType.CriticalDL => vRow.a_iCriticalDL,
                KQ_StatType.CriticalAP => vRow.a_iCriticalAP,
                KQ_StatType.CriticalDP => vRow.a_iCriticalDP,
                KQ_StatType.ExtraAP => vRow.a_iExtraAP,
                KQ_StatType.PierceAP => vRow.a_iPierceAP,
                KQ_StatType.BloodAP => vRow.a_iBloodAP,
                KQ_StatType.ExtraDP => vRow.a_iExtraDP,
                KQ_StatType.PierceDP => vRow.a_iPierceDP,
                KQ_StatType.BloodDP => vRow.a_iBloodDP,
                KQ_StatType.Recover => vRow.a_iRecoverHP,

                // Heroes also have at least 1 of each stat.
                _ => 1,
            };

    public override int GetElementAP(KQ_ElementType eType) =>
        m_vUnitData?.a_eElementType == eType ? m_vUnitData.a_iElementAP : 0;

    public override int GetElementDP(KQ_ElementType eType) =>
        m_vUnitData?.a_eElementType == eType ? m_vUnitData.a_iElementDP : 0;

    public override KQ_ItemGroupData? GetDropGroup() => m_vUnitData?.a_vDropGroup;

    public override int GetDropRate() => m_vUnitData?.a_iDropRate ?? 0;

    public override float GetReturnRange() => m_vUnitData?.a_fReturnRange ?? 0;

    public override float GetSelectWeight() => m_vUnitData?.a_fSelectWeight ?? 0;

    public override long GetDropGold() => m_vUnitData?.a_lDropGold ?? 0;

    public override long GetDropEXP() => m_vUnitData?.a_lDropEXP ?? 0;

    public override bool CanAttack() => m_vUnitData?.a_bCanAttack ?? true;

    public override bool CanPushed() => m_vUnitData?.a_bCanPushed ?? true;

    public override KQ_SkillBase?[]? GetActiveSKILLs() => m_vActiveSKILLs;

    public override KQ_SkillBase? FindSKILL(int iID) => m_dicSKILLs.GetValueOrDefault(iID) ?? base.FindSKILL(iID);

    public virtual KQ_AIData[]? GetAIs(int iSetID) => m_vUnitData?.GetAIs(iSetID);

    /// <summary>Gives the monster the skills of another AI set. Does nothing if it doesn't have this set.</summary>
    public override void ResetSKILLs(int iSetID)
    {
        if (GetAIs(iSetID) is not { } vAIs)
            return;

        m_dicSERIES_SKILLs.Clear();
        m_dicSKILLs.Clear();
        List<KQ_SkillBase> vActive = [];
        foreach (var vAI in vAIs)
        {
            if (KQ_UnitSkillBase.CreateUnitSkill(vAI) is not { } vSkill)
                continue;

            if (vSkill.GetSkillType() == KQ_SkillType.active)
                vActive.Add(vSkill);

            m_dicSKILLs[vSkill.a_iID] = vSkill;

            // The series of a skill are the steps that follow it, which are skills too.
            AddSeriesSKILLs(vSkill, bOverwrite: true);
        }

        m_vActiveSKILLs = vActive.Count > 0 ? [.. vActive] : null;
        m_iAI = iSetID;
    }
}
