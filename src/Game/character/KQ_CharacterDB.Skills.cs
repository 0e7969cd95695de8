namespace Orvane.Game;

// All skills of the hero, and the slots with those that the hero uses in fights.
public partial class KQ_CharacterDB
{
    /// <summary>All skills of the hero by id, also those that are not learned yet.</summary>
    public readonly OrderedDictionary<int, KQ_CharSkillBase> m_dicSKILLs = [];

    /// <summary>Equipped skills by <see cref="KQ_SkillSLOT"/>.</summary>
    public readonly KQ_CharSkillBase?[] m_vSkillSLOTs = new KQ_CharSkillBase?[(int)KQ_SkillSLOT.count];

    /// <summary>Equipped linked skills by <see cref="KQ_LinkedSkillSLOT"/>.</summary>
    public readonly KQ_CharSkillBase?[] m_vLinkedskillSLOTs = new KQ_CharSkillBase?[(int)KQ_LinkedSkillSLOT.count];
    public KQ_AutoPlayType m_eAutoType;

    // The array that GetBasicSKILLs returns. Kept, so that a frame allocates nothing.
    private readonly KQ_SkillBase?[] m_vBasicSkill = [null];

    public OrderedDictionary<int, KQ_CharSkillBase> a_dicSKILLs => m_dicSKILLs;
    public KQ_CharSkillBase?[] a_vSkillSLOTs => m_vSkillSLOTs;
    public KQ_CharSkillBase?[] a_vLinkedskillSLOTs => m_vLinkedskillSLOTs;
    public KQ_AutoPlayType a_eAutoType
    {
        get => m_eAutoType;
        set => m_eAutoType = value;
    }

    /// <summary>The skill of the equipped weapon. Null if the weapon has none.</summary>
    private KQ_ItemSkill? WeaponSkill => GetGearItem(KQ_EquipPart.weapon)?.a_vItemSkill;

    /// <summary>Adds a skill. Returns false if the hero has it already.</summary>
    /// <param name="bOverwrite">
    /// True to replace a skill with the same id. The new one keeps its place in the lists of the skill screen.
    /// </param>
    public virtual bool AddSKILL(KQ_CharSkillBase? vSkill, bool bOverwrite)
    {
        if (vSkill?.a_vCharSkillData is not { } vRow)
            return false;

        if (!bOverwrite && m_dicSKILLs.ContainsKey(vRow.a_iID))
            return false;

        m_dicSKILLs[vRow.a_iID] = vSkill;
        AddSeriesSKILLs(vSkill, bOverwrite);
        return true;
    }

    public override KQ_SkillBase? FindSKILL(int iID)
    {
        if (m_dicSKILLs.TryGetValue(iID, out var vSkill))
            return vSkill;

        var bIsWeaponSkill = WeaponSkill != null && WeaponSkill.a_iID == iID;
        return bIsWeaponSkill ? WeaponSkill : base.FindSKILL(iID);
    }

    public override void UpdateSKILLs()
    {
        base.UpdateSKILLs();
        if (KQ_UIBase.a_bCanPlay)
            WeaponSkill?.Update();
    }

    public override KQ_SkillBase? GetSKILL(KQ_SkillSLOT eSlot) => At(m_vSkillSLOTs, (int)eSlot);

    public virtual KQ_SkillBase? GetLinkedSkill(KQ_LinkedSkillSLOT eSlot) => At(m_vLinkedskillSLOTs, (int)eSlot);

    /// <summary>Puts a skill into the slot of its group. Passive skills have no slot.</summary>
    public virtual void EquipSkill(KQ_CharSkillBase vSkill) => EquipSkillOfGroup(vSkill, vSkill.GetSkillGROUP());

    public virtual void EquipSkill(KQ_CharSkillBase? vSkill, KQ_SkillSLOT eSlot) =>
        SetAt(m_vSkillSLOTs, (int)eSlot, vSkill);

    public virtual void EquipLinkedSkill(KQ_CharSkillBase? vSkill, KQ_LinkedSkillSLOT eSlot) =>
        SetAt(m_vLinkedskillSLOTs, (int)eSlot, vSkill);

    /// <summary>Puts a skill into the slot of a skill group, or empties the slot if the skill is null.</summary>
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

    /// <summary>Returns an array with the basic attack only.</summary>
    // PERF: automatic play calls this in every frame while it waits for the attack.
    public virtual KQ_SkillBase?[] GetBasicSKILLs()
    {
        m_vBasicSkill[0] = GetSKILL(KQ_SkillSLOT.basic_attack);
        return m_vBasicSkill;
    }

    /// <summary>
    /// Returns the skills that automatic play may use. For a mercenary, the player who has hired it decides on that.
    /// </summary>
    public override KQ_SkillBase?[] GetAutoSKILLs()
    {
        var bIsMercenary = a_vMercenaryHost.OrNull() != null;
        var bUseActive = bIsMercenary ? a_bUseMercenarySKILL : m_eAutoType != KQ_AutoPlayType.only_basic;
        return bUseActive ? GetActiveSKILLs() : GetBasicSKILLs();
    }

    public virtual KQ_CharSkillBase[] GetBySkillGroups(KQ_SkillGroup eGroup) =>
        [.. m_dicSKILLs.Values.Where(vSkill => vSkill.GetSkillGROUP() == eGroup)];

    /// <summary>Returns true if the skill is in one of the slots.</summary>
    public virtual bool IsEquippedSkills(KQ_SkillBase? vSkill) =>
        vSkill is KQ_CharSkillBase vOwn && (m_vSkillSLOTs.Contains(vOwn) || m_vLinkedskillSLOTs.Contains(vOwn));

    /// <summary>Returns true if the hero's level is high enough to learn a skill or to level one up.</summary>
    public virtual bool CheckNewSkill() => m_dicSKILLs.Values.Any(CanImprove);

    /// <summary>
    /// Returns true if the hero can learn or level up a skill that was not possible at an earlier level.
    /// </summary>
    public virtual bool CheckNewSkillAtOnce(int iLevelBefore) =>
        m_dicSKILLs.Values.Any(vSkill => CanImprove(vSkill) && BecamePossibleSince(vSkill, iLevelBefore));

    /// <summary>Removes all skills.</summary>
    public virtual void ClearCharSkill()
    {
        Array.Clear(m_vSkillSLOTs);
        Array.Clear(m_vLinkedskillSLOTs);
        m_dicSERIES_SKILLs.Clear();
        m_dicSKILLs.Clear();
    }

    /// <summary>
    /// Returns true if the hero's level is high enough to learn the skill, or to level up one of its stats. Skills of
    /// ancient sets have other conditions.
    /// </summary>
    private bool CanImprove(KQ_CharSkillBase vSkill)
    {
        if (vSkill.a_iSkillLevel == null || vSkill.a_vCharSkillData is not { a_bOfAncientForce: false } vRow)
            return false;

        if (!vSkill.a_IsLearning)
            return a_iLevel >= vRow.a_iCanLearnLevel;

        var iMaxLevel = vRow.CharLevelToSkillLevel(a_iLevel);
        return vSkill.a_iSkillLevel.Any(iLevel => iLevel < iMaxLevel);
    }

    /// <summary>Returns true if the hero could not yet learn or level up the skill at the earlier level.</summary>
    private bool BecamePossibleSince(KQ_CharSkillBase vSkill, int iLevelBefore)
    {
        if (vSkill.a_vCharSkillData is not { } vRow)
            return false;

        if (!vSkill.a_IsLearning)
            return iLevelBefore < vRow.a_iCanLearnLevel;

        return vRow.CharLevelToSkillLevel(iLevelBefore) < vRow.CharLevelToSkillLevel(a_iLevel);
    }
}
