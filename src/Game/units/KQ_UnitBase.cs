namespace Orvane.Game;

/// <summary>
/// Whatever stands in a 3D scene and can be met. It has no frame hooks: its screen drives it while it is registered.
/// </summary>
public partial class KQ_UnitBase : KQ_CompBase
{
    private const int EffectsOnADock = 16;

    protected float m_fSkillTailTIME;
    protected float m_fDodgeTime;
    protected bool m_bWeaponCollider = true;
    protected KQ_ColliderObjCtrl? m_vFall;
    protected KQ_AnimatableUnit? m_vSquadGate;

    private KQ_AnimatableUnit? m_vAutoNavBASE;
    private bool m_bInWall;

    /// <summary>Seconds until it may dodge again.</summary>
    public float a_fDodgeTime => m_fDodgeTime;

    /// <summary>Only characters keep what is written.</summary>
    public virtual KQ_RelationType a_eRelationType
    {
        get => GetRelationType();
        set { }
    }

    /// <summary>
    /// Whom automatic play stays with: the chosen unit while it lives, else the one whose mercenary this is.
    /// </summary>
    public KQ_AnimatableUnit? a_vAutoNavBASE => Living(m_vAutoNavBASE).OrNull() ?? a_vMercenaryHost;

    /// <summary>The gate that bars the way there.</summary>
    public KQ_AnimatableUnit? a_vSquadGate => Living(m_vSquadGate);

    public KQ_AnimatableUnit? a_vAutoNavTARGET =>
        a_vAutoNavBASE.OrNull() is { } vBase ? a_vSquadGate.OrNull() ?? vBase : null;

    internal bool IsWatching => m_eMeleeBattleType == KQ_MeleeBattleType.Watch;

    public virtual void OnFixedUPDATE() { }

    public virtual void OnPreUPDATE()
    {
        m_fSkillTailTIME = CountDown(m_fSkillTailTIME);
        UpdateHostTIME();
        UpdateDodge();
    }

    public virtual void OnUPDATE()
    {
        UpdateSharingDestiny();
        UpdateHP();
    }

    public virtual void OnPostUPDATE() { }

    public virtual void OnLateUPDATE()
    {
        m_fHitSyncTIME = CountDown(m_fHitSyncTIME);
        CheckBoundUnitUI();
    }

    public virtual void UpdateDodge() => m_fDodgeTime = CountDown(m_fDodgeTime);

    /// <summary>
    /// Enters the current screen's registry, under a free id for 0. Does nothing on a screen without units.
    /// </summary>
    public virtual void RegUNIT(int iInstID)
    {
        if (KQ_UIBaseEx.a_vCurrent3D.OrNull() is not { } vScreen)
            return;

        LeaveRegistry();
        m_iID = vScreen.RegUNIT(this, iInstID);
        if (vScreen.useDynamicGauge(m_eUnitTYPE))
            CreateDynamicGaugeCtrl(GetRelationType(), m_eUnitTYPE);

        if (vScreen.useSpeechBubble())
            CreateSpeechBubbleCtrl();

        if (m_vSpawnData != null)
            m_vDynamicGaugeCtrl.OrNull()?.ResetTBossSymbol(m_vSpawnData.a_eSquad == KQ_Squad.Boss);
    }

    /// <param name="bEnableUI">Whether the displays of a unit that has any stay in sight.</param>
    public virtual void UnRegUNIT(bool bEnableUI)
    {
        if (m_iID < 1)
            return;

        LeaveRegistry();
        EnableUnitUI(bEnableUI, true);
        DetachMoveToBossBTN();
        m_iID = 0;
    }

    /// <summary>Gives the unit its record and its place. The animation is for units that have any.</summary>
    public virtual void ResetDB(
        KQ_UnitBaseDB? vDB,
        KQ_SpawnData? vSpawn,
        Vector3 vBasePOS,
        Vector3 vPOS,
        Vector3 vROT,
        int iSpawnAnimID,
        int iSpawnBlend
    )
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

    public virtual void ResetSTAGE(int iStageID) => m_vUnitBaseDB?.ResetSTAGE(iStageID);

    public virtual void InitWeapon()
    {
        EnableAllWeapon(false);
        foreach (var vWeapon in m_vWeapons ?? [])
            vWeapon.OrNull()?.a_bIsWeapon = true;
    }

    /// <summary>Any switching of weapons opens a new window, in which each unit can be struck once.</summary>
    public virtual void EnableAllWeapon(bool bEnable)
    {
        if (bEnable && !m_bWeaponCollider)
            return;

        a_vColliderHost.OrNull()?.a_dicHIT.Clear();
        foreach (var vWeapon in m_vWeapons ?? [])
            vWeapon.OrNull()?.EnableCollider(bEnable);
    }

    public virtual void EnableWeapon(int iWeapon)
    {
        if (!m_bWeaponCollider)
            return;

        m_vWeapons.At(iWeapon).OrNull()?.EnableCollider(true);
        a_vColliderHost.OrNull()?.a_dicHIT.Clear();
    }

    public virtual void DisableWeapon() => EnableAllWeapon(false);

    /// <summary>Its own weapon has bitten, and has put whom it struck into that state.</summary>
    public virtual void DwellOnBlow(int iHitAnimState) { }

    public virtual bool CanControl() => !IsDead();

    /// <summary>Whether it can be attacked.</summary>
    public virtual bool CanAttack() =>
        !IsDie() && !IsDead() && m_vImmotalFX.OrNull() is not { Active: true } && m_vUnitBaseDB?.CanAttack() == true;

    /// <summary>Whether a blow that touches it counts.</summary>
    public virtual bool CanDefend(bool bAncient) => CanAttack();

    public virtual bool CanBeHittedOnCanNotControl() => CanAttack();

    public virtual bool CanBeSkillTarget() => CanControl() || CanBeHittedOnCanNotControl();

    public virtual bool CanAttachDamageCtrl() => true;

    public virtual bool CanRenderDynamicCtrl() => KQ_UIBase.a_bCanPlay;

    public virtual bool CanRenderDynamicGuildInfo() => KQ_UIBase.a_bCanPlay;

    public virtual bool CanPushed() => m_vUnitBaseDB?.CanPushed() == true && CanControl();

    /// <summary>Whether it stands where a push can throw it over the edge.</summary>
    public virtual bool CanFall() => m_vFall.Exists() && !m_bInWall && m_vUnitBaseDB?.CanPushed() != false;

    /// <summary>Whether it is over the edge.</summary>
    public virtual bool CheckFall() => false;

    public virtual void EnableFall(KQ_ColliderObjCtrl? vFall, bool bEnable)
    {
        if (bEnable)
            m_vFall = vFall;
        else if (m_vFall == vFall && !CheckFall())
            m_vFall = null;
    }

    public virtual void EnterWall(bool bEnter) => m_bInWall = bEnter;

    public virtual KQ_SpawnType GetSpawnType() => KQ_SpawnType.Fixed;

    public virtual float GetSelectWeight() => m_vUnitBaseDB?.GetSelectWeight() ?? 0;

    public virtual float GetSeekRange() => m_vUnitBaseDB?.GetSeekRange() ?? 0;

    /// <summary>In per cent; only characters have buffs.</summary>
    public virtual float GetBuffOptionRate(KQ_BuffOptionType eOptionType, KQ_StatType eStatType) => 0;

    /// <summary>Those of the blends with which it can be grabbed, or none.</summary>
    public virtual List<int>? GetAvailGrab(IReadOnlyDictionary<int, int>? dicBlends, int iCountMAX) => null;

    /// <summary>A unit that can't move stays where it is.</summary>
    public virtual void RunTO(KQ_AnimatableUnit? vTO) { }

    public virtual bool UpdateRandomDodge() => false;

    public virtual void ClearAI() { }

    public virtual void BlockByPowerHIT() { }

    public virtual void ReleaseBLOCK() { }

    public virtual void StopSpawnANI() { }

    public virtual void ResetMercenaryHOST(KQ_AnimatableUnit? vUNIT)
    {
        if (m_vUnitBaseDB == null)
            return;

        if (a_vMercenaryHost != vUNIT)
            OnChangeAutoNavBASE(vUNIT);

        m_vUnitBaseDB.a_vMercenaryHost = vUNIT;
    }

    public virtual void ResetAutoNavBASE(KQ_AnimatableUnit? vUNIT)
    {
        if (m_vAutoNavBASE != vUNIT)
            OnChangeAutoNavBASE(vUNIT);

        m_vAutoNavBASE = vUNIT;
    }

    public virtual void OnChangeAutoNavBASE(KQ_AnimatableUnit? vUNIT) => m_vSquadGate = null;

    /// <summary>The side that it is on.</summary>
    public virtual KQ_RelationType GetRelationType() => m_vSpawnData?.a_eRelationType ?? KQ_RelationType.none;

    /// <summary>What the other unit is to this one.</summary>
    public virtual KQ_RelationType GetRelationType(KQ_UnitBase? vUnit)
    {
        if (!vUnit.Exists() || vUnit.a_eRelationType > KQ_RelationType.enemy || a_eRelationType > KQ_RelationType.enemy)
            return KQ_RelationType.none;

        var bEnemy =
            (a_eRelationType == KQ_RelationType.enemy && CannotTeamWith(vUnit))
            || KQ_UIBase.CurrentMode.AreEnemies(this, vUnit);
        return bEnemy ? KQ_RelationType.enemy : KQ_RelationType.alliance;
    }

    protected static float CountDown(float fSeconds) => fSeconds > 0 ? MathF.Max(0, fSeconds - Time.Delta) : 0;

    protected override void OnCreate()
    {
        base.OnCreate();
        InitWeapon();
        foreach (var vDock in m_vDocks ?? [])
            vDock.OrNull()?.MakeRoomForChildren(EffectsOnADock);
    }

    protected override void OnDestroyed()
    {
        m_vDynamicGaugeCtrl.OrNull()?.ExeuteDeleteDelegate();
        m_vSpeechBubbleCtrl.OrNull()?.ExeuteDeleteDelegate();

        // A character's record outlives the scene.
        a_bUseMercenarySKILL = true;
        m_vUnitBaseDB?.a_vMercenaryHost = null;
        UnRegUNIT(false);
        base.OnDestroyed();
    }

    private static KQ_AnimatableUnit? Living(KQ_AnimatableUnit? vUnit) =>
        vUnit.Exists() && !vUnit.IsDead() ? vUnit : null;

    private bool CannotTeamWith(KQ_UnitBase vUnit)
    {
        var bWithCharacter = m_eUnitTYPE == KQ_UnitType.Char || vUnit.m_eUnitTYPE == KQ_UnitType.Char;
        var bWithTugOfWar =
            m_eTwoWayGaugeType != KQ_TwoWayGaugeType.None || vUnit.m_eTwoWayGaugeType != KQ_TwoWayGaugeType.None;
        return (bWithCharacter && bWithTugOfWar)
            || (m_eUnitTYPE != vUnit.m_eUnitTYPE && KQ_UIBase.a_bCannotBeTeamWithMonster);
    }

    private void LeaveRegistry()
    {
        // A unit that was replaced still holds the id, and must not take its successor out with it.
        if (KQ_UIBaseEx.a_vCurrent3D.OrNull() is { } vScreen && vScreen.FindUnit<KQ_UnitBase>(m_iID) == this)
            vScreen.UnRegUNIT(m_iID);
    }
}
