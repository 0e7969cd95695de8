namespace Orvane.Game;

/// <summary>The record of a living monster: the answers of its unit row and the skills of its current AI set.</summary>
public class KQ_UnitDB : KQ_UnitBaseDB
{
    private readonly Dictionary<int, KQ_SkillBase> m_dicSKILLs = [];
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
                // The floor of the stat formula, as a character without that stat has it.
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

    /// <summary>Takes on the skills of an AI set; a set that the unit does not have changes nothing.</summary>
    public override void ResetSKILLs(int iSetID)
    {
        if (GetAIs(iSetID) is not { } vAIs)
            return;
        m_dicSERIES_SKILLs.Clear();
        m_dicSKILLs.Clear();
        List<KQ_SkillBase> vActive = [];
        foreach (var vSkill in vAIs.Select(KQ_UnitSkillBase.CreateUnitSkill).OfType<KQ_UnitSkillBase>())
        {
            if (vSkill.GetSkillType() == KQ_SkillType.active)
                vActive.Add(vSkill);
            m_dicSKILLs[vSkill.a_iID] = vSkill;
            AddSeriesSKILLs(vSkill, true);
        }
        m_vActiveSKILLs = vActive.Count > 0 ? [.. vActive] : null;
        m_iAI = iSetID;
    }
}
