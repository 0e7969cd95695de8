namespace Orvane.Game;

/// <summary>
/// Tells the weapons of a unit or an effect to which unit and skill their attacks belong. Also remembers which units
/// they have hit already.
/// </summary>
public partial class KQ_ColliderHostCtrl : KQ_SimpleComp
{
    /// <summary>
    /// Attacker. In the template of a unit, this is the unit itself. An effect gets the attacker when it is spawned.
    /// </summary>
    public KQ_UnitBase? m_vHostUnit;

    /// <summary>If true, the object spawns effects only while its skill has a target.</summary>
    public bool m_bNeedTarget;

    private readonly Dictionary<int, KQ_UnitBase> m_dicHIT = new(16);
    private KQ_SkillBase? m_vActiveSkill;

    public KQ_UnitBase? a_vHostUnit => m_vHostUnit.OrNull();

    public bool a_bNeedTarget => m_bNeedTarget;

    /// <summary>Units that have been hit, by their registry ID. The weapons cannot hit them again.</summary>
    public Dictionary<int, KQ_UnitBase> a_dicHIT => m_dicHIT;

    /// <summary>
    /// Skill of the attacks. An effect keeps the skill that has spawned it, even if the attacker uses another one by
    /// now.
    /// </summary>
    public KQ_SkillBase? a_vActiveSkill => m_vActiveSkill ?? m_vHostUnit.OrNull()?.a_vActiveSkill;

    public KQ_SkillBase? a_vAISkill => m_vActiveSkill ?? m_vHostUnit.OrNull()?.a_vAISkill;

    public virtual void BlockByPowerHIT() => m_vHostUnit.OrNull()?.BlockByPowerHIT();

    public virtual void ReleaseBLOCK() => m_vHostUnit.OrNull()?.ReleaseBLOCK();

    /// <summary>
    /// Copies the attacker, the skill and the units that have been hit from another object. With null, forgets them.
    /// </summary>
    public virtual void ResetData(KQ_ColliderHostCtrl? vData)
    {
        m_dicHIT.Clear();
        if (!vData.Exists())
        {
            m_vActiveSkill = null;
            m_vHostUnit = null;
            return;
        }

        foreach (var (iID, vUnit) in vData.m_dicHIT)
            m_dicHIT[iID] = vUnit;

        m_vActiveSkill = vData.a_vActiveSkill;
        m_vHostUnit = vData.a_vHostUnit;
    }
}
