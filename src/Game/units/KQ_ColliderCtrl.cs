namespace Orvane.Game;

/// <summary>Marks the volumes of its object as a weapon, which strikes, or as a body, which is struck.</summary>
public class KQ_ColliderCtrl : KQ_SimpleComp
{
    /// <summary>The state that whoever is struck plays; -1 for none.</summary>
    public int m_iHitAnimState = -1;

    /// <summary>The blends of that state, of which one is drawn.</summary>
    public int[]? m_vHitBlends;

    /// <summary>Whom it strikes; "all" and "none" strike everybody.</summary>
    public KQ_RelationType m_eRelationType = KQ_RelationType.enemy;

    /// <summary>Which way it pushes.</summary>
    public KQ_PushDIR m_ePushDIR;

    /// <summary>Metres a second.</summary>
    public float m_fPushVelocity;

    /// <summary>Seconds.</summary>
    public float m_fPushTime;

    /// <summary>Whether it strikes.</summary>
    public bool m_bIsWeapon;

    /// <summary>Its blows take the healing path.</summary>
    public bool m_bHeal;

    /// <summary>Whose touch fires the collision triggers; everybody's when empty.</summary>
    public KQ_TriggerUnitType[]? m_vTriggerUnitTYPEs;

    /// <summary>Run when it takes part in a miss, and in a hit that counts.</summary>
    public Callback?[]? m_vMissDelegates,
        m_vHitDelegates;

    /// <summary>Effects of a miss: at the one struck, at this weapon, at the attacker.</summary>
    public SceneObject?[]? m_vTargetMissFXs,
        m_vWeaponMissFXs,
        m_vHostMissFXs;

    /// <summary>Effects of a hit at the same places.</summary>
    public SceneObject?[]? m_vTargetHitFXs,
        m_vWeaponHitFXs,
        m_vHostHitFXs;

    /// <summary>The record that it belongs to.</summary>
    public KQ_ColliderHostCtrl? m_vColliderHost;

    /// <summary>The missile that it rides on.</summary>
    public KQ_MissileCtrl? m_vMissileCtrl;

    public bool a_bIsWeapon
    {
        get => m_bIsWeapon;
        set => m_bIsWeapon = value;
    }
    public int a_iHitAnimState => m_iHitAnimState;
    public int a_iHitBlend => DrawBlend(m_vHitBlends);
    public KQ_PushDIR a_ePushDIR => m_ePushDIR;
    public float a_fPushVelocity => m_fPushVelocity;
    public float a_fPushTime => m_fPushTime;
    public bool a_bHeal => m_bHeal;

    public override KQ_ColliderHostCtrl? a_vColliderHost => m_vColliderHost.OrNull();

    private KQ_UnitBase? HostUnit => m_vColliderHost.OrNull()?.a_vHostUnit;

    public virtual void EnableCollider(bool bEnable)
    {
        foreach (var vComponent in Owner.Components)
        {
            if (vComponent is Collider)
                vComponent.Enabled = bEnable;
        }
    }

    public virtual bool CheckTriggerUnitTYPEs(KQ_TriggerUnitType eTYPE) => Admits(m_vTriggerUnitTYPEs, eTYPE);

    public virtual bool CanInvokeTriggerData(Collider? vOther) =>
        HostUnit.OrNull()?.a_vSpawnGroup != null
        && UnitOfBody(vOther).OrNull() is { } vUnit
        && vUnit.a_vUnitBaseDB?.CanTrigger() == true
        && CheckTriggerUnitTYPEs(vUnit.a_eTriggerUnitTYPE);

    public virtual void InvokeTriggerData(Collider? vOther)
    {
        if (
            HostUnit.OrNull() is { a_vSpawnGroup: { } vGroup } vUnit
            && vGroup.GetTriggers(KQ_TriggerType.collision) is { } vTriggers
        )
        {
            KQ_GameMGR.a_inst.DoTRIGGER(vTriggers, vUnit, vGroup.a_iID);
        }
    }

    internal static int DrawBlend(int[]? vBlends) =>
        vBlends is { Length: > 0 } ? vBlends[KQ_Util.Random(vBlends.Length)] : 0;

    internal static bool Admits(KQ_TriggerUnitType[]? vTYPEs, KQ_TriggerUnitType eTYPE) =>
        vTYPEs is not { Length: > 0 } || Array.IndexOf(vTYPEs, eTYPE) >= 0;

    /// <summary>The unit whose body that volume is.</summary>
    internal static KQ_UnitBase? UnitOfBody(Collider? vCollider) =>
        vCollider.OrNull()?.Owner.Get<KQ_ColliderCtrl>().OrNull() is { m_bIsWeapon: false } vBody
            ? vBody.HostUnit
            : null;

    protected override void OnCreate()
    {
        base.OnCreate();

        // Only what is switched on hears of contacts.
        Enabled = true;
        if (m_ePushDIR == KQ_PushDIR.None)
            m_fPushVelocity = m_fPushTime = 0;
    }

    protected override void OnContactEnter(Collider vOther)
    {
        base.OnContactEnter(vOther);
        if (
            m_bIsWeapon
            || HostUnit.OrNull() is not { } vStruck
            || vOther.Owner.Get<KQ_ColliderCtrl>().OrNull() is not { m_bIsWeapon: true } vAttack
            || vAttack.HostUnit.OrNull() is not { } vAttacker
        )
        {
            return;
        }

        if (
            vAttack.m_eRelationType <= KQ_RelationType.enemy
            && vStruck.GetRelationType(vAttacker) != vAttack.m_eRelationType
        )
        {
            return;
        }

        var eResult = vStruck.OnHIT(vAttack);
        if (eResult is KQ_HitResult.Hit or KQ_HitResult.Miss)
        {
            var bHit = eResult == KQ_HitResult.Hit;
            if (bHit && vAttack.m_vColliderHost == vAttacker.a_vColliderHost)
                vAttacker.DwellOnBlow(vAttack.m_iHitAnimState);

            vAttacker.ExecFXs(bHit ? vAttack.m_vHostHitFXs : vAttack.m_vHostMissFXs);
            vAttack.ExecFXs(bHit ? vAttack.m_vWeaponHitFXs : vAttack.m_vWeaponMissFXs);
            vStruck.ExecFXs(bHit ? vAttack.m_vTargetHitFXs : vAttack.m_vTargetMissFXs);
            ExecDelegates(bHit ? vAttack.m_vHitDelegates : vAttack.m_vMissDelegates);
            ExecDelegates(bHit ? m_vHitDelegates : m_vMissDelegates);
        }

        if (vAttack.m_vMissileCtrl.OrNull() is { } vMissile && vMissile.a_vTarget == vStruck)
            vMissile.a_vTarget = null;
    }

    protected override void OnContactStay(Collider vOther)
    {
        base.OnContactStay(vOther);
        if (CanInvokeTriggerData(vOther))
            InvokeTriggerData(vOther);
    }
}
