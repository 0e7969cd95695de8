namespace Orvane.Game;

/// <summary>Whatever stands in a 3D scene and can be met. It has no frame hooks: its screen drives it while it is registered.</summary>
public partial class KQ_UnitBase : KQ_CompBase
{
    /// <summary>Decides the range of the registry id.</summary>
    public KQ_UnitType m_eUnitTYPE;

    /// <summary>The role on the melee field.</summary>
    public KQ_MeleeBattleType m_eMeleeBattleType;

    /// <summary>The object that is placed; the unit's own if there is none.</summary>
    public SceneObject? m_vROOT;

    /// <summary>The id under which the players of a room know the unit.</summary>
    public long m_lUnitID;

    /// <summary>0 or 1 where two teams meet.</summary>
    public byte m_btTEAM;

    /// <summary>Whether its life is a tug of war.</summary>
    public KQ_TwoWayGaugeType m_eTwoWayGaugeType;

    protected string m_strNickName = "";
    protected KQ_UnitBaseDB? m_vUnitBaseDB;
    protected KQ_SpawnData? m_vSpawnData;
    protected Vector3 m_vBasePOS;
    protected bool m_bIsDead;
    protected float m_fDodgeTime;
    protected int m_iMaxHP;
    protected int m_iHP;
    protected int m_iID;

    /// <summary>The id in the current screen's registry; 0 while it is not registered.</summary>
    public int a_iID => m_iID;

    public long a_lUnitID => m_lUnitID;

    public override long a_lNetHostID => m_lUnitID;

    public byte a_vTeam { get => m_btTEAM; set => m_btTEAM = value; }

    public string a_strNickName { get => m_strNickName; set => m_strNickName = value; }

    public int a_iHP { get => m_iHP; set => m_iHP = value; }

    public int a_iMaxHP => m_iMaxHP;

    /// <summary>Seconds until it may dodge again.</summary>
    public float a_fDodgeTime => m_fDodgeTime;

    public long a_lEXP => m_vUnitBaseDB?.a_lEXP ?? 0;

    public Vector3 a_vBasePOS => m_vBasePOS;

    public KQ_UnitBaseDB? a_vUnitBaseDB => m_vUnitBaseDB;

    public KQ_CharacterDB? a_vCharacterDB => m_vUnitBaseDB as KQ_CharacterDB;

    public KQ_SpawnData? a_vSpawnData => m_vSpawnData;

    public KQ_SpawnGroupData? a_vSpawnGroup => m_vSpawnData?.a_vSpawnGroup;

    public int a_iGroupID => m_vSpawnData?.a_iGroupID ?? 0;

    /// <summary>The percentage of chance queries that find this unit.</summary>
    public virtual int a_iAdvRate => m_vSpawnData?.a_iAdvRate ?? 0;

    /// <summary>Only characters keep what is written.</summary>
    public virtual KQ_RelationType a_eRelationType
    {
        get => GetRelationType();
        set { }
    }

    public virtual KQ_SkillBase? a_vActiveSkill => null;

    /// <summary>The skill that it has chosen to use next.</summary>
    public virtual KQ_SkillBase? a_vAISkill => null;

    public virtual int a_iLastHitSKILL => 0;

    public virtual int a_iLastHitUNIT => 0;

    public virtual void OnFixedUPDATE() { }

    public virtual void OnPreUPDATE() => UpdateDodge();

    public virtual void OnUPDATE() { }

    public virtual void OnPostUPDATE() { }

    public virtual void OnLateUPDATE() { }

    public virtual void UpdateDodge() => m_fDodgeTime = MathF.Max(0, m_fDodgeTime - Time.Delta);

    /// <summary>Enters the current screen's registry, under a free id for 0. Does nothing on a screen without units.</summary>
    public virtual void RegUNIT(int iInstID)
    {
        if (KQ_UIBaseEx.a_vCurrent3D.OrNone() is { } vScreen)
        {
            LeaveRegistry();
            m_iID = vScreen.RegUNIT(this, iInstID);
        }
    }

    /// <param name="bEnableUI">Whether the displays of a unit that has any stay in sight.</param>
    public virtual void UnRegUNIT(bool bEnableUI)
    {
        LeaveRegistry();
        m_iID = 0;
    }

    /// <summary>Gives the unit its record and its place. The animation is for units that have any.</summary>
    public virtual void ResetDB(
        KQ_UnitBaseDB? vDB, KQ_SpawnData? vSpawn, Vector3 vBasePOS, Vector3 vPOS, Vector3 vROT, int iSpawnAnimID, int iSpawnBlend)
    {
        if (vDB != null)
            ResetSCALE(vDB.GetSCALE());

        m_vSpawnData = vSpawn;
        m_vUnitBaseDB = vDB;
        m_vBasePOS = vBasePOS;
        ResetPOS(vPOS);
        ResetROT(vROT);
        ResetSTATs();
    }

    public virtual void ResetSCALE(float fScale) => Owner.LocalScale = new Vector3(fScale);

    public virtual void ResetPOS(Vector3 vPOS) => (m_vROOT.OrNone() ?? Owner).Position = vPOS;

    public virtual void ResetROT(Vector3 vROT) => Owner.Euler = vROT;

    public virtual void ResetSTATs()
    {
        if (m_vUnitBaseDB != null)
        {
            m_iHP = m_vUnitBaseDB.GetSTAT(KQ_StatType.HP) + m_vUnitBaseDB.GetSTAT(KQ_StatType.ExtraHP);
            m_iMaxHP = m_eTwoWayGaugeType == KQ_TwoWayGaugeType.Normal ? 2 * m_iHP : m_iHP;
        }
    }

    /// <summary>A unit that can't move stays where it is.</summary>
    public virtual void RunTO(KQ_AnimatableUnit? vTO) { }

    /// <summary>Whether its dying is over.</summary>
    public virtual bool IsDead() => m_bIsDead;

    /// <summary>Whether its life has run out.</summary>
    public bool IsDie() => m_iHP <= 0 || (m_eTwoWayGaugeType == KQ_TwoWayGaugeType.Normal && m_iHP >= m_iMaxHP);

    public virtual bool CanControl() => !IsDead();

    /// <summary>Whether it can be attacked.</summary>
    public virtual bool CanAttack() => !IsDie() && !IsDead() && m_vUnitBaseDB?.CanAttack() == true;

    public virtual bool CanBeHittedOnCanNotControl() => CanAttack();

    public virtual bool CanBeSkillTarget() => CanControl() || CanBeHittedOnCanNotControl();

    /// <summary>Those of the blends with which it can be grabbed, or none.</summary>
    public virtual List<int>? GetAvailGrab(IReadOnlyDictionary<int, int>? dicBlends, int iCountMAX) => null;

    /// <summary>The side that it is on.</summary>
    public virtual KQ_RelationType GetRelationType() => m_vSpawnData?.a_eRelationType ?? KQ_RelationType.none;

    /// <summary>What the other unit is to this one.</summary>
    public virtual KQ_RelationType GetRelationType(KQ_UnitBase? vUnit)
    {
        if (!vUnit.Exists() || vUnit.a_eRelationType > KQ_RelationType.enemy || a_eRelationType > KQ_RelationType.enemy)
            return KQ_RelationType.none;

        var bEnemy = (a_eRelationType == KQ_RelationType.enemy && CannotTeamWith(vUnit)) || KQ_UIBase.a_eStageTYPE switch
        {
            KQ_StageType.melee when IsWatching || vUnit.IsWatching => false,
            KQ_StageType.melee or KQ_StageType.freefight => m_lUnitID != vUnit.m_lUnitID,
            _ => a_eRelationType != vUnit.a_eRelationType,
        };
        return bEnemy ? KQ_RelationType.enemy : KQ_RelationType.alliance;
    }

    protected override void OnDestroyed()
    {
        UnRegUNIT(false);
        base.OnDestroyed();
    }

    private bool IsWatching => m_eMeleeBattleType == KQ_MeleeBattleType.Watch;

    private bool CannotTeamWith(KQ_UnitBase vUnit)
    {
        var bWithCharacter = m_eUnitTYPE == KQ_UnitType.Char || vUnit.m_eUnitTYPE == KQ_UnitType.Char;
        var bWithTugOfWar = m_eTwoWayGaugeType != KQ_TwoWayGaugeType.None || vUnit.m_eTwoWayGaugeType != KQ_TwoWayGaugeType.None;
        return (bWithCharacter && bWithTugOfWar) || (m_eUnitTYPE != vUnit.m_eUnitTYPE && KQ_UIBase.a_bCannotBeTeamWithMonster);
    }

    private void LeaveRegistry()
    {
        // A unit that was replaced still holds the id, and must not take its successor out with it.
        if (KQ_UIBaseEx.a_vCurrent3D.OrNone() is { } vScreen && vScreen.FindUnit<KQ_UnitBase>(m_iID) == this)
            vScreen.UnRegUNIT(m_iID);
    }
}
