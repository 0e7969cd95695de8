namespace Orvane.Game;

/// <summary>
/// On whose behalf the weapons of a unit or an effect strike, with which skill, and whom they have struck already.
/// </summary>
public partial class KQ_ColliderHostCtrl : KQ_SimpleComp
{
    /// <summary>The attacker. A unit's template names itself; an effect takes it from what spawns it.</summary>
    public KQ_UnitBase? m_vHostUnit;

    /// <summary>What has this record spawns effects only while its skill finds a target.</summary>
    public bool m_bNeedTarget;

    private readonly Dictionary<int, KQ_UnitBase> m_dicHIT = new(16);
    private KQ_SkillBase? m_vActiveSkill;

    public KQ_UnitBase? a_vHostUnit => m_vHostUnit.OrNull();

    public bool a_bNeedTarget => m_bNeedTarget;

    /// <summary>The units already struck, by registry id.</summary>
    public Dictionary<int, KQ_UnitBase> a_dicHIT => m_dicHIT;

    /// <summary>An effect keeps the skill that spawned it, also when the unit has gone on to the next.</summary>
    public KQ_SkillBase? a_vActiveSkill => m_vActiveSkill ?? m_vHostUnit.OrNull()?.a_vActiveSkill;

    public KQ_SkillBase? a_vAISkill => m_vActiveSkill ?? m_vHostUnit.OrNull()?.a_vAISkill;

    public virtual void BlockByPowerHIT() => m_vHostUnit.OrNull()?.BlockByPowerHIT();

    public virtual void ReleaseBLOCK() => m_vHostUnit.OrNull()?.ReleaseBLOCK();

    /// <summary>Becomes a copy of the other record, or empty without one.</summary>
    public virtual void ResetData(KQ_ColliderHostCtrl? vData)
    {
        m_dicHIT.Clear();
        foreach (var (iID, vUnit) in vData.OrNull()?.m_dicHIT ?? m_dicHIT)
            m_dicHIT[iID] = vUnit;

        m_vActiveSkill = vData.OrNull()?.a_vActiveSkill;
        m_vHostUnit = vData.OrNull()?.a_vHostUnit;
    }
}
