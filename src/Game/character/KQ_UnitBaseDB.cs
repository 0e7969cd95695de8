namespace Orvane.Game;

/// <summary>
/// Data of a unit: its table row, level and skills. Heroes, monsters and other units have classes of their own, which
/// override what is different.
/// </summary>
public class KQ_UnitBaseDB : KQ_FormulaDB
{
    public KQ_AnimatableUnit? m_vMercenaryHost;
    public bool m_bUseMercenarySKILL = true;
    public bool m_bUseAutoAncientSKILL;
    public KQ_UnitBaseData? m_vUnitBaseData;
    public KQ_LevelData? m_vLevelData;

    /// <summary>Follow-up steps of the unit's skills by id.</summary>
    public readonly Dictionary<int, KQ_SkillBase> m_dicSERIES_SKILLs = [];

    // The skills among which DrawReadySkill chooses.
    private readonly List<KQ_SkillBase> m_vChoices = new(8);

    /// <summary>The hero of the player who has hired this hero as a mercenary, or null.</summary>
    public virtual KQ_AnimatableUnit? a_vMercenaryHost
    {
        get => m_vMercenaryHost.OrNull();
        set => m_vMercenaryHost = value;
    }

    /// <summary>True if a mercenary may use skills. The player who has hired it can turn that off.</summary>
    public virtual bool a_bUseMercenarySKILL
    {
        get => m_bUseMercenarySKILL;
        set => m_bUseMercenarySKILL = value;
    }

    /// <summary>True if automatic play uses the ancient skill.</summary>
    public virtual bool a_bUseAutoAncientSKILL
    {
        get => m_bUseAutoAncientSKILL;
        set => m_bUseAutoAncientSKILL = value;
    }

    /// <summary>Total experience. Only heroes have any.</summary>
    public virtual long a_lEXP
    {
        get => 0;
        set { }
    }

    public KQ_UnitBaseData? a_vUnitBaseData => m_vUnitBaseData;
    public virtual string? a_strUIIcon => m_vUnitBaseData?.a_strUIIcon;
    public virtual string? a_strNameKey => m_vUnitBaseData?.a_strNameKey;
    public virtual string? a_strModel => m_vUnitBaseData?.a_strModel;

    /// <summary>Model that shows the unit as a statue.</summary>
    public virtual string? a_strSculptureModel => m_vUnitBaseData?.a_strSculptureModel;
    public virtual float a_fLowHP => m_vUnitBaseData?.a_fLowHP ?? 0;

    /// <summary>Experience since the last level-up.</summary>
    public virtual long a_lLevelEXP => 0;

    /// <summary>Experience that the current level needs in total.</summary>
    public virtual long a_lMaxEXP => m_vLevelData?.a_lEXP ?? 0;
    public virtual int a_iLevel => m_vLevelData?.a_iLevel ?? 1;
    public virtual int a_iID => m_vUnitBaseData?.a_iID ?? 0;
    public virtual int a_iAI => 0;

    protected static KQ_UIBase? Screen => KQ_UIBase.a_vCurrentUI.OrNull();

    public static T CreateUnitBaseDB<T>(KQ_UnitBaseData? vData)
        where T : KQ_UnitBaseDB, new()
    {
        var vRecord = new T();
        vRecord.Init(vData);
        return vRecord;
    }

    public virtual void Init(KQ_UnitBaseData? vData) => m_vUnitBaseData = vData;

    public override int GetCoreLevel() => m_vLevelData?.a_iCoreLevel ?? base.GetCoreLevel();

    /// <summary>Adds the follow-up steps of a skill.</summary>
    /// <param name="bOverwrite">True to replace steps that the unit has already.</param>
    public virtual void AddSeriesSKILLs(KQ_SkillBase? vHost, bool bOverwrite)
    {
        if (vHost?.a_dicSERIES is not { } dicSeries)
            return;

        foreach (var vSkill in dicSeries.Values)
        {
            if (bOverwrite || !m_dicSERIES_SKILLs.ContainsKey(vSkill.a_iID))
                m_dicSERIES_SKILLs[vSkill.a_iID] = vSkill;
        }
    }

    /// <summary>Returns the skills that automatic play may use.</summary>
    public virtual KQ_SkillBase?[]? GetAutoSKILLs() => GetActiveSKILLs();

    public virtual KQ_SkillBase?[]? GetActiveSKILLs() => null;

    public virtual KQ_SkillBase? GetSKILL(KQ_SkillSLOT eSlot) => null;

    public virtual KQ_SkillBase? FindSKILL(int iID) =>
        m_dicSERIES_SKILLs.GetValueOrDefault(iID) ?? KQ_SkillBase.FindCommonSKILL(iID);

    /// <summary>
    /// Returns the skill that the unit uses next in automatic play: a random one of those that are ready. If none is
    /// ready, this is the skill with the shortest time left.
    /// </summary>
    public virtual KQ_SkillBase? PickSkill()
    {
        if (GetAutoSKILLs() is not { } vSkills)
            return null;

        return DrawReadySkill(vSkills) ?? FindSkillReadyFirst(vSkills);
    }

    public virtual void ResetSKILLs(int iSetID) { }

    /// <summary>Updates the cooldowns of the skills, unless the game is paused.</summary>
    public virtual void UpdateSKILLs()
    {
        if (!KQ_UIBase.a_bCanPlay)
            return;

        foreach (var vSkill in GetActiveSKILLs() ?? [])
            vSkill?.Update();
    }

    public virtual KQ_TriggerData[]? GetTriggers(KQ_TriggerType eType) => m_vUnitBaseData?.GetTriggers(eType);

    public virtual KQ_ItemGroupData? GetDropGroup() => null;

    public virtual int GetElementAP(KQ_ElementType eElement) => 0;

    public virtual int GetElementDP(KQ_ElementType eElement) => 0;

    public virtual int GetDropRate() => 0;

    public virtual float GetReturnRange() => 0;

    public virtual float GetRecoverDelay() => m_vUnitBaseData?.a_fRecoverDelay ?? -1;

    public virtual float GetSeekRange() => m_vUnitBaseData?.a_fRange ?? 0;

    public virtual float GetSCALE() => m_vUnitBaseData?.a_fScale ?? 1;

    /// <summary>Returns the points that the unit gets when others choose their target.</summary>
    public virtual float GetSelectWeight() => 0;

    public virtual long GetDropGold() => 0;

    public virtual long GetDropEXP() => 0;

    public virtual bool CanTrigger() => false;

    public virtual bool CanAttack() => true;

    public virtual bool CanPushed() => true;

    public virtual void ResetSTAGE(int iStageID) { }

    // Only heroes get gold, points and experience, so these methods do little here.
    public virtual void RewardGold(long lGold) { }

    public virtual void AddGold(long lGold) { }

    public virtual void BoostGold(long lGold) { }

    /// <summary>Shows the gold that an event adds.</summary>
    public virtual void EventGold(float fGold) => Screen?.OnEventGold(this, (long)fGold);

    public virtual void AddPoint(long lPoint) { }

    public virtual void AddPlunderPoint(long lPoint) { }

    public virtual void AddBattlePoint(long lPoint) { }

    /// <summary>Shows an item that the unit has got.</summary>
    public virtual void AddDropITEM(KQ_ItemBase? vItem, byte btRun) => Screen?.OnAddDropITEM(this, vItem);

    public virtual void AddDropITEM(KQ_ItemGroupData? vDropGroup, byte btRun) { }

    /// <summary>Adds experience. Returns true if the unit has reached a new level, like the methods below.</summary>
    public virtual bool RewardEXP(long lEXP) => false;

    public virtual bool BoostEXP(long lEXP) => false;

    public virtual void EventEXP(float fEXP) => AddEXP(0, (long)GetEventEXP(fEXP));

    public virtual bool AddEXP(float fEXP, float fEventEXP) => false;

    /// <summary>Returns the bonus that events add to this much experience.</summary>
    public virtual float GetEventEXP(float fEXP) => 0;

    public virtual int CanLevelup(float fEXP) => 0;

    /// <summary>
    /// Draws one of the skills that are ready. Skills with a higher rate are drawn more often. Returns null if none is
    /// ready.
    /// </summary>
    // PERF: a unit that waits for a skill calls this in every frame, so the list is kept and no LINQ is used.
    private KQ_SkillBase? DrawReadySkill(KQ_SkillBase?[] vSkills)
    {
        m_vChoices.Clear();
        AddReadySkills(vSkills, bAncient: false);

        // The ancient skill is only used if no other skill than the basic attack is ready.
        var bOnlyBasicAttack = m_vChoices.TrueForAll(vSkill => vSkill.GetSkillGROUP() == KQ_SkillGroup.Basic);
        if (a_bUseAutoAncientSKILL && bOnlyBasicAttack)
            AddReadySkills(vSkills, bAncient: true);

        if (m_vChoices.Count == 0)
            return null;

        var iTotalRate = 0;
        foreach (var vSkill in m_vChoices)
            iTotalRate += vSkill.GetRate();

        // A single skill needs no random number.
        var iDrawn = m_vChoices.Count > 1 ? KQ_Util.Random(iTotalRate) : 0;
        foreach (var vSkill in m_vChoices)
        {
            iDrawn -= vSkill.GetRate();
            if (iDrawn < 0)
                return vSkill;
        }

        return null;
    }

    /// <summary>Adds the skills that are ready to the choices.</summary>
    /// <param name="bAncient">True to add ancient skills only, false to add all others.</param>
    private void AddReadySkills(KQ_SkillBase?[] vSkills, bool bAncient)
    {
        foreach (var vSkill in vSkills)
        {
            if (vSkill != null && vSkill.a_bAncient == bAncient && vSkill.IsReady())
                m_vChoices.Add(vSkill);
        }
    }

    /// <summary>Returns the skill with the shortest cooldown.</summary>
    private static KQ_SkillBase? FindSkillReadyFirst(KQ_SkillBase?[] vSkills)
    {
        KQ_SkillBase? vFirst = null;
        foreach (var vSkill in vSkills)
        {
            if (vFirst == null || vSkill?.a_fReuseTime < vFirst.a_fReuseTime)
                vFirst = vSkill;
        }

        return vFirst;
    }
}
