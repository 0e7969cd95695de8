namespace Orvane.Game;

/// <summary>
/// Base class of everything in a 3D scene that can be hit or met, such as heroes, monsters and gates. Units have no
/// frame hooks: while a unit is registered, its screen calls the <c>On…UPDATE</c> methods.
/// </summary>
public partial class KQ_UnitBase : KQ_CompBase
{
    /// <summary>Effects that can play at one docking point before it must allocate memory.</summary>
    private const int EffectsPerDockingPoint = 16;

    /// <summary>Seconds after an immortal skill in which only ancient skills can hit the unit.</summary>
    protected float m_fSkillTailTIME;

    protected float m_fDodgeTime;

    /// <summary>False while animation events must not switch on weapons, because their skill is over.</summary>
    protected bool m_bWeaponCollider = true;

    /// <summary>Fall area in which the unit stands. A push can throw it over the edge there.</summary>
    protected KQ_ColliderObjCtrl? m_vFall;

    protected KQ_AnimatableUnit? m_vSquadGate;

    private KQ_AnimatableUnit? m_vAutoNavBASE;
    private bool m_bInWall;

    /// <summary>Seconds until the unit can dodge again.</summary>
    public float a_fDodgeTime => m_fDodgeTime;

    /// <summary>Side of the unit, as the player sees it. Only heroes store a new value.</summary>
    public virtual KQ_RelationType a_eRelationType
    {
        get => GetRelationType();
        set { }
    }

    /// <summary>
    /// Unit that automatic play follows: the one that the player has chosen as long as it lives, otherwise the hero
    /// whose mercenary this is.
    /// </summary>
    public KQ_AnimatableUnit? a_vAutoNavBASE => LivingOrNull(m_vAutoNavBASE).OrNull() ?? a_vMercenaryHost;

    /// <summary>Enemy gate that automatic play must destroy to reach the unit that it follows.</summary>
    public KQ_AnimatableUnit? a_vSquadGate => LivingOrNull(m_vSquadGate);

    /// <summary>Next goal of automatic play on the way to the unit that it follows: a gate, or that unit.</summary>
    public KQ_AnimatableUnit? a_vAutoNavTARGET
    {
        get
        {
            var vFollowed = a_vAutoNavBASE.OrNull();
            return vFollowed == null ? null : a_vSquadGate.OrNull() ?? vFollowed;
        }
    }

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
    /// Registers the unit with the current screen, and gives it a name plate and a speech bubble if the screen uses
    /// them. Does nothing on a screen without units.
    /// </summary>
    /// <param name="iInstID">Registry ID, or 0 for any free one.</param>
    public virtual void RegUNIT(int iInstID)
    {
        if (KQ_UIBaseEx.a_vCurrent3D.OrNull() is not { } vScreen)
            return;

        // A unit that was registered before gets a new ID.
        LeaveRegistry();
        m_iID = vScreen.RegUNIT(this, iInstID);
        if (vScreen.useDynamicGauge(m_eUnitTYPE))
            CreateDynamicGaugeCtrl(GetRelationType(), m_eUnitTYPE);

        if (vScreen.useSpeechBubble())
            CreateSpeechBubbleCtrl();

        if (m_vSpawnData != null)
            m_vDynamicGaugeCtrl.OrNull()?.ResetTBossSymbol(m_vSpawnData.a_eSquad == KQ_Squad.Boss);
    }

    /// <summary>Removes the unit from the registry of its screen, and from the panel.</summary>
    /// <param name="bEnableUI">If true, the panel keeps showing the gauges of the unit.</param>
    public virtual void UnRegUNIT(bool bEnableUI)
    {
        if (m_iID < 1)
            return;

        LeaveRegistry();
        EnableUnitUI(bEnableUI, bDetach: true);
        DetachMoveToBossBTN();
        m_iID = 0;
    }

    /// <summary>
    /// Sets up a new unit: its record with stats and skills, its place and its first animation. Units without
    /// animations ignore the last two parameters.
    /// </summary>
    /// <param name="vSpawn">Table row that has spawned the unit, or null.</param>
    /// <param name="vBasePOS">Position to which the unit returns.</param>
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

    /// <summary>Switches all weapons on or off. After that, they can hit each unit once more.</summary>
    public virtual void EnableAllWeapon(bool bEnable)
    {
        if (bEnable && !m_bWeaponCollider)
            return;

        a_vColliderHost.OrNull()?.a_dicHIT.Clear();
        foreach (var vWeapon in m_vWeapons ?? [])
            vWeapon.OrNull()?.EnableCollider(bEnable);
    }

    /// <summary>Animation event: switches on a weapon. It can hit each unit once.</summary>
    public virtual void EnableWeapon(int iWeapon)
    {
        if (!m_bWeaponCollider)
            return;

        m_vWeapons.At(iWeapon).OrNull()?.EnableCollider(true);
        a_vColliderHost.OrNull()?.a_dicHIT.Clear();
    }

    /// <summary>Animation event: switches off all weapons.</summary>
    public virtual void DisableWeapon() => EnableAllWeapon(false);

    /// <summary>
    /// Stops the animation for a moment after a hit with the unit's own weapon, so that the hit feels heavy.
    /// </summary>
    /// <param name="iHitAnimState">Animation that the hit unit plays.</param>
    public virtual void PlayHitStop(int iHitAnimState) { }

    /// <summary>Returns true if the player or the AI can make the unit do something now.</summary>
    public virtual bool CanControl() => !IsDead();

    /// <summary>Returns true if other units can attack this one now.</summary>
    public virtual bool CanAttack()
    {
        var isProtected = m_vImmotalFX.OrNull() is { Active: true };
        return !HasNoHealth && !IsDead() && !isProtected && m_vUnitBaseDB?.CanAttack() == true;
    }

    /// <summary>Returns true if a hit counts now.</summary>
    /// <param name="bAncient">True for a hit with an ancient skill.</param>
    public virtual bool CanDefend(bool bAncient) => CanAttack();

    public virtual bool CanBeHittedOnCanNotControl() => CanAttack();

    public virtual bool CanBeSkillTarget() => CanControl() || CanBeHittedOnCanNotControl();

    /// <summary>Returns true if damage numbers follow the unit. Otherwise they stay where they appear.</summary>
    public virtual bool CanAttachDamageCtrl() => true;

    /// <summary>Returns true if the name plate shows health and team.</summary>
    public virtual bool CanRenderDynamicCtrl() => KQ_UIBase.a_bCanPlay;

    /// <summary>Returns true if the name plate shows the guild.</summary>
    public virtual bool CanRenderDynamicGuildInfo() => KQ_UIBase.a_bCanPlay;

    public virtual bool CanPushed() => m_vUnitBaseDB?.CanPushed() == true && CanControl();

    /// <summary>Returns true if the unit is in a place where a push can throw it over the edge.</summary>
    public virtual bool CanFall()
    {
        var isTooHeavy = m_vUnitBaseDB != null && !m_vUnitBaseDB.CanPushed();
        return m_vFall.Exists() && !m_bInWall && !isTooHeavy;
    }

    /// <summary>Returns true if the unit is beyond the edge of the ground.</summary>
    public virtual bool CheckFall() => false;

    /// <summary>
    /// Called when the unit enters or leaves a fall area. If it has left the area over the edge, the area still counts,
    /// so that the unit falls.
    /// </summary>
    public virtual void EnableFall(KQ_ColliderObjCtrl? vFall, bool bEnable)
    {
        if (bEnable)
            m_vFall = vFall;
        else if (m_vFall == vFall && !CheckFall())
            m_vFall = null;
    }

    /// <summary>Called when the unit touches or leaves a wall. At a wall, it cannot fall.</summary>
    public virtual void EnterWall(bool bEnter) => m_bInWall = bEnter;

    public virtual KQ_SpawnType GetSpawnType() => KQ_SpawnType.Fixed;

    /// <summary>Returns the points that the unit gets when others choose their target.</summary>
    public virtual float GetSelectWeight() => m_vUnitBaseDB?.GetSelectWeight() ?? 0;

    /// <summary>Returns the distance in metres within which the unit looks for enemies.</summary>
    public virtual float GetSeekRange() => m_vUnitBaseDB?.GetSeekRange() ?? 0;

    /// <summary>Returns the total bonus of the unit's buffs in percent. Only heroes have buffs.</summary>
    public virtual float GetBuffOptionRate(KQ_BuffOptionType eOptionType, KQ_StatType eStatType) => 0;

    /// <summary>Returns those of the given grab animations that work on this unit, or null if there are none.</summary>
    /// <param name="iCountMAX">Highest number of results, or 0 for all.</param>
    public virtual List<int>? GetAvailGrab(IReadOnlyDictionary<int, int>? dicBlends, int iCountMAX) => null;

    /// <summary>Makes the unit run to another one. Does nothing if it cannot move.</summary>
    public virtual void RunTO(KQ_AnimatableUnit? vTO) { }

    public virtual bool UpdateRandomDodge() => false;

    public virtual void ClearAI() { }

    public virtual void BlockByPowerHIT() { }

    public virtual void ReleaseBLOCK() { }

    /// <summary>Ends the time in which a new unit appears and cannot be attacked.</summary>
    public virtual void StopSpawnANI() { }

    /// <summary>Makes the unit the mercenary of another one. Null ends that.</summary>
    public virtual void ResetMercenaryHOST(KQ_AnimatableUnit? vUNIT)
    {
        if (m_vUnitBaseDB == null)
            return;

        if (a_vMercenaryHost != vUNIT)
            OnChangeAutoNavBASE(vUNIT);

        m_vUnitBaseDB.a_vMercenaryHost = vUNIT;
    }

    /// <summary>Sets the unit that automatic play follows. Null ends that.</summary>
    public virtual void ResetAutoNavBASE(KQ_AnimatableUnit? vUNIT)
    {
        if (m_vAutoNavBASE != vUNIT)
            OnChangeAutoNavBASE(vUNIT);

        m_vAutoNavBASE = vUNIT;
    }

    public virtual void OnChangeAutoNavBASE(KQ_AnimatableUnit? vUNIT) => m_vSquadGate = null;

    /// <summary>Returns the unit's side, as the player sees it.</summary>
    public virtual KQ_RelationType GetRelationType() => m_vSpawnData?.a_eRelationType ?? KQ_RelationType.none;

    /// <summary>
    /// Returns whether the other unit is an enemy or an ally of this one, or none if one of them is on no side. In
    /// contrast, <see cref="a_eRelationType"/> is a unit's relation to the player.
    /// </summary>
    public virtual KQ_RelationType GetRelationType(KQ_UnitBase? vUnit)
    {
        if (!vUnit.Exists())
            return KQ_RelationType.none;

        var isOnSide = a_eRelationType is KQ_RelationType.alliance or KQ_RelationType.enemy;
        var isOtherOnSide = vUnit.a_eRelationType is KQ_RelationType.alliance or KQ_RelationType.enemy;
        if (!isOnSide || !isOtherOnSide)
            return KQ_RelationType.none;

        // Two enemies of the player can also fight each other, such as a hero of the other team and a monster.
        var isEnemyOfPlayer = a_eRelationType == KQ_RelationType.enemy;
        if (isEnemyOfPlayer && IsNeverAllyOf(vUnit))
            return KQ_RelationType.enemy;

        // The mode decides about all others. In most modes, units on different sides are enemies. In some, everybody
        // fights everybody.
        var isEnemy = KQ_UIBase.CurrentMode.AreEnemies(this, vUnit);
        return isEnemy ? KQ_RelationType.enemy : KQ_RelationType.alliance;
    }

    /// <summary>Returns the time that is left after this frame, but not less than 0.</summary>
    protected static float CountDown(float fSeconds) => fSeconds > 0 ? MathF.Max(0, fSeconds - Time.Delta) : 0;

    protected override void OnCreate()
    {
        base.OnCreate();
        InitWeapon();
        foreach (var vDock in m_vDocks ?? [])
            vDock.OrNull()?.MakeRoomForChildren(EffectsPerDockingPoint);
    }

    /// <summary>Removes the name plate and the speech bubble, and ends the work as a mercenary.</summary>
    protected override void OnDestroyed()
    {
        m_vDynamicGaugeCtrl.OrNull()?.ExeuteDeleteDelegate();
        m_vSpeechBubbleCtrl.OrNull()?.ExeuteDeleteDelegate();

        // The record of a hero is used again in the next scene.
        a_bUseMercenarySKILL = true;
        m_vUnitBaseDB?.a_vMercenaryHost = null;
        UnRegUNIT(bEnableUI: false);
        base.OnDestroyed();
    }

    private static KQ_AnimatableUnit? LivingOrNull(KQ_AnimatableUnit? vUnit) =>
        vUnit.Exists() && !vUnit.IsDead() ? vUnit : null;

    /// <summary>
    /// Returns true if two units can never be allies, whatever their teams are: a hero and a tug of war, and in some
    /// stages a hero and a monster.
    /// </summary>
    private bool IsNeverAllyOf(KQ_UnitBase vUnit)
    {
        var hasHero = m_eUnitTYPE == KQ_UnitType.Char || vUnit.m_eUnitTYPE == KQ_UnitType.Char;
        if (hasHero && (HasTwoWayGauge || vUnit.HasTwoWayGauge))
            return true;

        return m_eUnitTYPE != vUnit.m_eUnitTYPE && KQ_UIBase.a_bCannotBeTeamWithMonster;
    }

    private void LeaveRegistry()
    {
        // Another unit may have replaced this one under the same ID. It must stay in the registry.
        if (KQ_UIBaseEx.a_vCurrent3D.OrNull() is { } vScreen && vScreen.FindUnit<KQ_UnitBase>(m_iID) == this)
            vScreen.UnRegUNIT(m_iID);
    }
}
