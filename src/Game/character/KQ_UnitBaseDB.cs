namespace Orvane.Game;

/// <summary>
/// The record behind a unit: its table row, level and skills. Rewards that the unit earns pass through it to the
/// screen.
/// </summary>
public class KQ_UnitBaseDB : KQ_FormulaDB
{
    public KQ_AnimatableUnit? m_vMercenaryHost;
    public bool m_bUseMercenarySKILL = true;
    public bool m_bUseAutoAncientSKILL;
    public KQ_UnitBaseData? m_vUnitBaseData;
    public KQ_LevelData? m_vLevelData;
    public readonly Dictionary<int, KQ_SkillBase> m_dicSERIES_SKILLs = [];

    private readonly List<KQ_SkillBase> offeredSkills = new(8);

    /// <summary>The unit that this record serves as another player's mercenary.</summary>
    public virtual KQ_AnimatableUnit? a_vMercenaryHost
    {
        get => m_vMercenaryHost.OrNull();
        set => m_vMercenaryHost = value;
    }

    public virtual bool a_bUseMercenarySKILL
    {
        get => m_bUseMercenarySKILL;
        set => m_bUseMercenarySKILL = value;
    }
    public virtual bool a_bUseAutoAncientSKILL
    {
        get => m_bUseAutoAncientSKILL;
        set => m_bUseAutoAncientSKILL = value;
    }

    /// <summary>Only characters gather experience.</summary>
    public virtual long a_lEXP
    {
        get => 0;
        set { }
    }

    public KQ_UnitBaseData? a_vUnitBaseData => m_vUnitBaseData;
    public virtual string? a_strUIIcon => m_vUnitBaseData?.a_strUIIcon;
    public virtual string? a_strNameKey => m_vUnitBaseData?.a_strNameKey;
    public virtual string? a_strModel => m_vUnitBaseData?.a_strModel;
    public virtual string? a_strSculptureModel => m_vUnitBaseData?.a_strSculptureModel;
    public virtual float a_fLowHP => m_vUnitBaseData?.a_fLowHP ?? 0;
    public virtual long a_lLevelEXP => 0;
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

    public virtual KQ_SkillBase?[]? GetAutoSKILLs() => GetActiveSKILLs();

    public virtual KQ_SkillBase?[]? GetActiveSKILLs() => null;

    public virtual KQ_SkillBase? GetSKILL(KQ_SkillSLOT eSlot) => null;

    public virtual KQ_SkillBase? FindSKILL(int iID) =>
        m_dicSERIES_SKILLs.GetValueOrDefault(iID) ?? KQ_SkillBase.FindCommonSKILL(iID);

    /// <summary>
    /// The skill that automatic play uses next: a ready one by weight, else the one that is ready soonest.
    /// </summary>
    public virtual KQ_SkillBase? PickSkill() =>
        GetAutoSKILLs() is { } vSkills ? DrawReadySkill(vSkills) ?? ReadySoonest(vSkills) : null;

    public virtual void ResetSKILLs(int iSetID) { }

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

    public virtual float GetSelectWeight() => 0;

    public virtual long GetDropGold() => 0;

    public virtual long GetDropEXP() => 0;

    public virtual bool CanTrigger() => false;

    public virtual bool CanAttack() => true;

    public virtual bool CanPushed() => true;

    public virtual void ResetSTAGE(int iStageID) { }

    // Only a character keeps what it earns.
    public virtual void RewardGold(long lGold) { }

    public virtual void AddGold(long lGold) { }

    public virtual void BoostGold(long lGold) { }

    public virtual void EventGold(float fGold) => Screen?.OnEventGold(this, (long)fGold);

    public virtual void AddPoint(long lPoint) { }

    public virtual void AddPlunderPoint(long lPoint) { }

    public virtual void AddBattlePoint(long lPoint) { }

    public virtual void AddDropITEM(KQ_ItemBase? vItem, byte btSuppressTime) => Screen?.OnAddDropITEM(this, vItem);

    public virtual void AddDropITEM(KQ_ItemGroupData? vDropGroup, byte btSuppressTime) { }

    /// <summary>True when the level went up, like the other ways of gaining experience.</summary>
    public virtual bool RewardEXP(long lEXP) => false;

    public virtual bool BoostEXP(long lEXP) => false;

    public virtual void EventEXP(float fEXP) => AddEXP(0, (long)GetEventEXP(fEXP));

    public virtual bool AddEXP(float fEXP, float fEventEXP) => false;

    public virtual float GetEventEXP(float fEXP) => 0;

    public virtual int CanLevelup(float fEXP) => 0;

    // PERF: a unit that waits for a skill asks every frame, so the lists are kept and no query is used.
    private KQ_SkillBase? DrawReadySkill(KQ_SkillBase?[] vSkills)
    {
        offeredSkills.Clear();
        OfferReadySkills(vSkills, bAncient: false);

        // The ancient skill waits until nothing but the basic attack is left.
        if (a_bUseAutoAncientSKILL && offeredSkills.TrueForAll(vSkill => vSkill.GetSkillGROUP() == KQ_SkillGroup.Basic))
            OfferReadySkills(vSkills, bAncient: true);

        int iTotal = 0;
        foreach (var vSkill in offeredSkills)
            iTotal += vSkill.GetRate();

        // A single offer draws no number.
        int iRest = offeredSkills.Count > 1 ? KQ_Util.Random(iTotal) : 0;
        foreach (var vSkill in offeredSkills)
        {
            if ((iRest -= vSkill.GetRate()) < 0)
                return vSkill;
        }
        return null;
    }

    private void OfferReadySkills(KQ_SkillBase?[] vSkills, bool bAncient)
    {
        foreach (var vSkill in vSkills)
        {
            if (vSkill?.a_bAncient == bAncient && vSkill.IsReady())
                offeredSkills.Add(vSkill);
        }
    }

    private static KQ_SkillBase? ReadySoonest(KQ_SkillBase?[] vSkills)
    {
        KQ_SkillBase? vSoonest = null;
        foreach (var vSkill in vSkills)
        {
            if (vSoonest == null || vSkill?.a_fReuseTime < vSoonest.a_fReuseTime)
                vSoonest = vSkill;
        }
        return vSoonest;
    }
}
