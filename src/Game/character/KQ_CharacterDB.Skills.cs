namespace Orvane.Game;

// The skills a character holds, and the slots that say which of them it fights with.
public partial class KQ_CharacterDB
{
    public readonly OrderedDictionary<int, KQ_CharSkillBase> m_dicSKILLs = [];
    public readonly KQ_CharSkillBase?[] m_vSkillSLOTs = new KQ_CharSkillBase?[(int)KQ_SkillSLOT.count];
    public readonly KQ_CharSkillBase?[] m_vLinkedskillSLOTs = new KQ_CharSkillBase?[(int)KQ_LinkedSkillSLOT.count];
    public KQ_AutoPlayType m_eAutoType;

    private readonly KQ_SkillBase?[] basicSkills = [null];

    public OrderedDictionary<int, KQ_CharSkillBase> a_dicSKILLs => m_dicSKILLs;
    public KQ_CharSkillBase?[] a_vSkillSLOTs => m_vSkillSLOTs;
    public KQ_CharSkillBase?[] a_vLinkedskillSLOTs => m_vLinkedskillSLOTs;
    public KQ_AutoPlayType a_eAutoType
    {
        get => m_eAutoType;
        set => m_eAutoType = value;
    }

    private KQ_ItemSkill? WeaponSkill => GetGearItem(KQ_EquipPart.weapon)?.a_vItemSkill;

    /// <summary>A skill that overwrites another takes its place in the order, which the skill pages show.</summary>
    public virtual bool AddSKILL(KQ_CharSkillBase? vSkill, bool bOverwrite)
    {
        if (vSkill?.a_vCharSkillData is not { } vRow || (!bOverwrite && m_dicSKILLs.ContainsKey(vRow.a_iID)))
            return false;

        m_dicSKILLs[vRow.a_iID] = vSkill;
        AddSeriesSKILLs(vSkill, bOverwrite);
        return true;
    }

    public override KQ_SkillBase? FindSKILL(int iID)
    {
        if (m_dicSKILLs.TryGetValue(iID, out var vHeld))
            return vHeld;

        return WeaponSkill is { } vItemSkill && vItemSkill.a_iID == iID ? vItemSkill : base.FindSKILL(iID);
    }

    public override void UpdateSKILLs()
    {
        base.UpdateSKILLs();
        if (KQ_UIBase.a_bCanPlay)
            WeaponSkill?.Update();
    }

    public override KQ_SkillBase? GetSKILL(KQ_SkillSLOT eSlot) => At(m_vSkillSLOTs, (int)eSlot);

    public virtual KQ_SkillBase? GetLinkedSkill(KQ_LinkedSkillSLOT eSlot) => At(m_vLinkedskillSLOTs, (int)eSlot);

    /// <summary>Puts a skill into the slot of its group; passive skills have none.</summary>
    public virtual void EquipSkill(KQ_CharSkillBase vSkill) => EquipSkillOfGroup(vSkill, vSkill.GetSkillGROUP());

    public virtual void EquipSkill(KQ_CharSkillBase? vSkill, KQ_SkillSLOT eSlot) =>
        Put(m_vSkillSLOTs, (int)eSlot, vSkill);

    public virtual void EquipLinkedSkill(KQ_CharSkillBase? vSkill, KQ_LinkedSkillSLOT eSlot) =>
        Put(m_vLinkedskillSLOTs, (int)eSlot, vSkill);

    /// <summary>Fills the slot that belongs to a skill group, or empties it.</summary>
    public void EquipSkillOfGroup(KQ_CharSkillBase? vSkill, KQ_SkillGroup eGroup)
    {
        if (eGroup <= KQ_SkillGroup.Stun)
            EquipSkill(vSkill, (KQ_SkillSLOT)eGroup);
        else if (eGroup <= KQ_SkillGroup.Linked_Stun)
            EquipLinkedSkill(vSkill, (KQ_LinkedSkillSLOT)(eGroup - KQ_SkillGroup.Linked_TakeDown));
        else if (eGroup == KQ_SkillGroup.Active_Ancient)
            EquipSkill(vSkill, KQ_SkillSLOT.ancient_Active);
    }

    public virtual KQ_CharSkillBase?[] GetActiveCharSLOTSKILLs() => m_vSkillSLOTs;

    public override KQ_SkillBase?[] GetActiveSKILLs() => m_vSkillSLOTs;

    // PERF: automatic play asks every frame while it waits for the attack.
    public virtual KQ_SkillBase?[] GetBasicSKILLs()
    {
        basicSkills[0] = GetSKILL(KQ_SkillSLOT.basic_attack);
        return basicSkills;
    }

    public override KQ_SkillBase?[] GetAutoSKILLs()
    {
        bool bUseActive =
            a_vMercenaryHost.OrNull() != null ? a_bUseMercenarySKILL : m_eAutoType != KQ_AutoPlayType.only_basic;
        return bUseActive ? GetActiveSKILLs() : GetBasicSKILLs();
    }

    public virtual KQ_CharSkillBase[] GetBySkillGroups(KQ_SkillGroup eGroup) =>
        [.. m_dicSKILLs.Values.Where(vSkill => vSkill.GetSkillGROUP() == eGroup)];

    public virtual bool IsEquippedSkills(KQ_SkillBase? vSkill) =>
        vSkill is KQ_CharSkillBase vOwn && (m_vSkillSLOTs.Contains(vOwn) || m_vLinkedskillSLOTs.Contains(vOwn));

    /// <summary>True when there is a skill to learn or to raise at the current level.</summary>
    public virtual bool CheckNewSkill() => m_dicSKILLs.Values.Any(CanImprove);

    /// <summary>True when the levels gained since that one have opened something to learn or to raise.</summary>
    public virtual bool CheckNewSkillAtOnce(int iLevelBefore) =>
        m_dicSKILLs.Values.Any(vSkill => CanImprove(vSkill) && OpenedSince(vSkill, iLevelBefore));

    public virtual void ClearCharSkill()
    {
        Array.Clear(m_vSkillSLOTs);
        Array.Clear(m_vLinkedskillSLOTs);
        m_dicSERIES_SKILLs.Clear();
        m_dicSKILLs.Clear();
    }

    private bool CanImprove(KQ_CharSkillBase vSkill)
    {
        if (vSkill is not { a_iSkillLevel: { } vLevels, a_vCharSkillData: { a_bOfAncientForce: false } vRow })
            return false;
        if (!vSkill.a_IsLearning)
            return a_iLevel >= vRow.a_iCanLearnLevel;

        int iAllowed = vRow.CharLevelToSkillLevel(a_iLevel);
        return vLevels.Any(iLevel => iLevel < iAllowed);
    }

    private bool OpenedSince(KQ_CharSkillBase vSkill, int iLevelBefore) =>
        vSkill.a_vCharSkillData is { } vRow
        && (
            vSkill.a_IsLearning
                ? vRow.CharLevelToSkillLevel(iLevelBefore) < vRow.CharLevelToSkillLevel(a_iLevel)
                : iLevelBefore < vRow.a_iCanLearnLevel
        );
}
