namespace Orvane.Game;

/// <summary>
/// Makes the colliders of its object a weapon, which hits, or a body, which can be hit. The body handles each contact.
/// </summary>
public class KQ_ColliderCtrl : KQ_SimpleComp
{
    /// <summary>Animation state that a hit unit plays. -1 for none.</summary>
    public int m_iHitAnimState = -1;

    /// <summary>Variants of that animation. Each hit plays one of them at random.</summary>
    public int[]? m_vHitBlends;

    /// <summary>Units that the weapon hits. Both "all" and "none" mean all units.</summary>
    public KQ_RelationType m_eRelationType = KQ_RelationType.enemy;

    /// <summary>Direction in which the weapon pushes a unit.</summary>
    public KQ_PushDIR m_ePushDIR;

    /// <summary>Speed of the push in metres per second.</summary>
    public float m_fPushVelocity;

    /// <summary>Duration of the push in seconds.</summary>
    public float m_fPushTime;

    /// <summary>True for a weapon, false for a body.</summary>
    public bool m_bIsWeapon;

    /// <summary>True for a weapon that heals.</summary>
    public bool m_bHeal;

    /// <summary>Units whose contact runs the collision triggers of the level script. Empty means all units.</summary>
    public KQ_TriggerUnitType[]? m_vTriggerUnitTYPEs;

    /// <summary>Run when this weapon misses, or when a weapon misses this body.</summary>
    public Callback?[]? m_vMissDelegates;

    /// <summary>Run when this weapon hits, or when a weapon hits this body.</summary>
    public Callback?[]? m_vHitDelegates;

    // Effects of a miss at the target, at the weapon and at the attacker.
    public SceneObject?[]? m_vTargetMissFXs;
    public SceneObject?[]? m_vWeaponMissFXs;
    public SceneObject?[]? m_vHostMissFXs;

    // Effects of a hit at the target, at the weapon and at the attacker.
    public SceneObject?[]? m_vTargetHitFXs;
    public SceneObject?[]? m_vWeaponHitFXs;
    public SceneObject?[]? m_vHostHitFXs;

    /// <summary>Tells to which unit the weapon or body belongs.</summary>
    public KQ_ColliderHostCtrl? m_vColliderHost;

    /// <summary>Missile that carries the weapon.</summary>
    public KQ_MissileCtrl? m_vMissileCtrl;

    public bool a_bIsWeapon
    {
        get => m_bIsWeapon;
        set => m_bIsWeapon = value;
    }
    public int a_iHitAnimState => m_iHitAnimState;

    /// <summary>Random variant of the animation of a hit. It can be another one at each call.</summary>
    public int a_iHitBlend => PickRandomBlend(m_vHitBlends);

    public KQ_PushDIR a_ePushDIR => m_ePushDIR;
    public float a_fPushVelocity => m_fPushVelocity;
    public float a_fPushTime => m_fPushTime;
    public bool a_bHeal => m_bHeal;

    public override KQ_ColliderHostCtrl? a_vColliderHost => m_vColliderHost.OrNull();

    private KQ_UnitBase? UnitOfCollider => m_vColliderHost.OrNull()?.a_vHostUnit;

    public virtual void EnableCollider(bool bEnable)
    {
        foreach (var vComponent in Owner.Components)
        {
            if (vComponent is Collider)
                vComponent.Enabled = bEnable;
        }
    }

    public virtual bool CheckTriggerUnitTYPEs(KQ_TriggerUnitType eTYPE) => IsInList(m_vTriggerUnitTYPEs, eTYPE);

    /// <summary>Returns true if a contact runs the collision triggers of this unit's spawn group.</summary>
    public virtual bool CanInvokeTriggerData(Collider? vOther)
    {
        if (UnitOfCollider.OrNull()?.a_vSpawnGroup == null || FindUnitOfBody(vOther).OrNull() is not { } vUnit)
            return false;

        return vUnit.a_vUnitBaseDB?.CanTrigger() == true && CheckTriggerUnitTYPEs(vUnit.a_eTriggerUnitTYPE);
    }

    public virtual void InvokeTriggerData(Collider? vOther)
    {
        var vUnit = UnitOfCollider.OrNull();
        if (vUnit?.a_vSpawnGroup is not { } vGroup)
            return;

        if (vGroup.GetTriggers(KQ_TriggerType.collision) is { } vTriggers)
            KQ_GameMGR.a_inst.DoTRIGGER(vTriggers, vUnit, vGroup.a_iID);
    }

    /// <summary>Returns one of the numbers at random, or 0 if there are none.</summary>
    internal static int PickRandomBlend(int[]? vBlends) =>
        vBlends is { Length: > 0 } ? vBlends[KQ_Util.Random(vBlends.Length)] : 0;

    /// <summary>Returns true if a type is in the list. An empty list contains all types.</summary>
    internal static bool IsInList(KQ_TriggerUnitType[]? vTYPEs, KQ_TriggerUnitType eTYPE) =>
        vTYPEs is not { Length: > 0 } || Array.IndexOf(vTYPEs, eTYPE) >= 0;

    /// <summary>Returns the unit to whose body a collider belongs, or null if it isn't part of a body.</summary>
    internal static KQ_UnitBase? FindUnitOfBody(Collider? vCollider)
    {
        var vBody = vCollider.OrNull()?.Owner.Get<KQ_ColliderCtrl>().OrNull();
        return vBody is { m_bIsWeapon: false } ? vBody.UnitOfCollider : null;
    }

    /// <summary>Prepares the weapon or body. Without a direction, the weapon doesn't push.</summary>
    protected override void OnCreate()
    {
        base.OnCreate();

        // Only enabled components are told about contacts.
        Enabled = true;
        if (m_ePushDIR == KQ_PushDIR.None)
        {
            m_fPushVelocity = 0;
            m_fPushTime = 0;
        }
    }

    /// <summary>Lets the unit take a hit if this is its body and the other collider is a weapon.</summary>
    protected override void OnContactEnter(Collider vOther)
    {
        base.OnContactEnter(vOther);
        if (m_bIsWeapon || UnitOfCollider.OrNull() is not { } vTarget)
            return;

        if (vOther.Owner.Get<KQ_ColliderCtrl>().OrNull() is not { m_bIsWeapon: true } vWeapon)
            return;

        if (vWeapon.UnitOfCollider.OrNull() is not { } vAttacker)
            return;

        // Some weapons hit only enemies, or only allies.
        var isForOneSide = vWeapon.m_eRelationType is KQ_RelationType.alliance or KQ_RelationType.enemy;
        if (isForOneSide && vTarget.GetRelationType(vAttacker) != vWeapon.m_eRelationType)
            return;

        var eResult = vTarget.OnHIT(vWeapon);
        if (eResult == KQ_HitResult.Hit)
            ShowHit(vWeapon, vAttacker, vTarget);
        else if (eResult == KQ_HitResult.Miss)
            ShowMiss(vWeapon, vAttacker, vTarget);

        // The missile has reached its target.
        if (vWeapon.m_vMissileCtrl.OrNull() is { } vMissile && vMissile.a_vTarget == vTarget)
            vMissile.a_vTarget = null;
    }

    protected override void OnContactStay(Collider vOther)
    {
        base.OnContactStay(vOther);
        if (CanInvokeTriggerData(vOther))
            InvokeTriggerData(vOther);
    }

    /// <summary>Plays the effects of a hit, and runs the callbacks of the weapon and of this body.</summary>
    private void ShowHit(KQ_ColliderCtrl vWeapon, KQ_UnitBase vAttacker, KQ_UnitBase vTarget)
    {
        // Missiles have a host of their own. Their hits don't stop the attacker's animation.
        var isOwnWeapon = vWeapon.m_vColliderHost == vAttacker.a_vColliderHost;
        if (isOwnWeapon)
            vAttacker.PlayHitStop(vWeapon.m_iHitAnimState);

        vAttacker.ExecFXs(vWeapon.m_vHostHitFXs);
        vWeapon.ExecFXs(vWeapon.m_vWeaponHitFXs);
        vTarget.ExecFXs(vWeapon.m_vTargetHitFXs);
        ExecDelegates(vWeapon.m_vHitDelegates);
        ExecDelegates(m_vHitDelegates);
    }

    /// <summary>Plays the effects of a miss, and runs the callbacks of the weapon and of this body.</summary>
    private void ShowMiss(KQ_ColliderCtrl vWeapon, KQ_UnitBase vAttacker, KQ_UnitBase vTarget)
    {
        vAttacker.ExecFXs(vWeapon.m_vHostMissFXs);
        vWeapon.ExecFXs(vWeapon.m_vWeaponMissFXs);
        vTarget.ExecFXs(vWeapon.m_vTargetMissFXs);
        ExecDelegates(vWeapon.m_vMissDelegates);
        ExecDelegates(m_vMissDelegates);
    }
}
