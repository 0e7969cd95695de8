namespace Orvane.Game;

// Effects and colliders of units. Effects such as missiles attack for the unit that created them.
public partial class KQ_OBJBase
{
    /// <summary>
    /// The collider host of the unit that this object attacks for. Null if the object belongs to no unit.
    /// </summary>
    public virtual KQ_ColliderHostCtrl? a_vColliderHost => null;

    public virtual void ActivateColliders(bool bActive) => ActivateComponents<Collider>(bActive);

    public virtual void ResetParticleSCALEs(float fScale) => ResetParticleSCALEs(Owner, fScale);

    /// <summary>Scales the speed and size of all particles in and below the object.</summary>
    public virtual void ResetParticleSCALEs(SceneObject? vOBJ, float fScale)
    {
        foreach (var vEmitter in vOBJ.OrNull()?.FindAll<ParticleEmitter>(alsoInactive: true) ?? [])
        {
            vEmitter.SpeedMultiplier *= fScale;
            vEmitter.SizeMultiplier *= fScale;
        }
    }

    public virtual KQ_ColliderHostCtrl? GetColliderHostCtrl(Collider? vCollider) =>
        vCollider.OrNull()?.Owner.Get<KQ_ColliderCtrl>().OrNull()?.a_vColliderHost;

    /// <summary>Makes the object, and all active objects below it, attack for the unit of the given host.</summary>
    public virtual void ResetColliderHostCtrl(SceneObject? vOBJ, KQ_ColliderHostCtrl? vHost)
    {
        if (!vOBJ.Exists() || !vOBJ.Active)
            return;

        vOBJ.Get<KQ_ColliderHostCtrl>().OrNull()?.ResetData(vHost);
        foreach (var vChild in vOBJ.ChildSpan)
            ResetColliderHostCtrl(vChild, vHost);
    }

    /// <summary>
    /// Returns the targets of a skill, chosen by the unit that this object attacks for. Returns null if the object
    /// belongs to no unit.
    /// </summary>
    public virtual List<T>? PickTargets<T>(
        KQ_UIBaseEx? vHostUI,
        KQ_SkillBase? vSkill,
        Vector3 vPOS,
        Vector3 vDIR,
        float fRangeMIN,
        float fRangeMAX,
        bool bCheckAdvRate,
        IReadOnlyDictionary<int, KQ_UnitBase>? dicEXCEPT
    )
        where T : KQ_UnitBase
    {
        if (!vHostUI.Exists() || a_vColliderHost.OrNull()?.a_vHostUnit.OrNull() is not KQ_AnimatableUnit vUnit)
            return null;

        return vSkill?.PickTargets<T>(vHostUI, vUnit, vPOS, vDIR, fRangeMIN, fRangeMAX, bCheckAdvRate, dicEXCEPT);
    }

    /// <summary>
    /// Creates an effect at this object, and aims its missiles at the targets of the current skill. What the effect
    /// hits counts as hit by this object's unit. Returns null if the effect would never end, or if the unit needs a
    /// target and has none.
    /// </summary>
    public virtual SceneObject? InvokeFX(SceneObject? vTemplate)
    {
        if (!vTemplate.Exists() || !DestroysItself(vTemplate))
            return null;

        var bNeedsTarget = a_vColliderHost.OrNull() is { a_bNeedTarget: true };
        var vTargets = bNeedsTarget ? PickEffectTargets() : null;
        if (bNeedsTarget && vTargets == null)
            return null;

        var vFX = SpawnEffect(vTemplate);
        AimMissilesOf(vFX, vTargets);
        AdaptToUnit(vFX);
        ResetColliderHostCtrl(vFX, a_vColliderHost);
        return vFX;
    }

    /// <param name="vPicked">The targets of the current skill, or null if they were not picked yet.</param>
    private void AimMissilesOf(SceneObject vFX, List<KQ_AnimatableUnit>? vPicked)
    {
        if (!vFX.Find<KQ_MissileCtrl>().Exists())
            return;

        var iNextTarget = 0;
        AimMissiles(vFX, vPicked ?? PickEffectTargets(), ref iNextTarget);
    }

    /// <summary>Gives an effect the colours of its unit, and hides it if the unit is invisible.</summary>
    private void AdaptToUnit(SceneObject vFX)
    {
        // An invisible unit has the scale 0, which does not hide particles.
        if (KQ_Util.GetMAX(vFX.WorldScale) <= 0)
            HideParticles(vFX);

        var vHostUnit = a_vColliderHost.OrNull()?.a_vHostUnit.OrNull();
        vFX.Get<ElementColours>().OrNull()?.SetColours(vHostUnit?.m_vElementColours ?? []);
    }

    public virtual void ExecFXs(SceneObject?[]? vTemplates)
    {
        foreach (var vTemplate in vTemplates ?? [])
            InvokeFX(vTemplate);
    }

    /// <summary>Hides all particles of an effect for good. So no later effect may reuse the object.</summary>
    private void HideParticles(SceneObject vFX)
    {
        ResetParticleSCALEs(vFX, fScale: 0);
        vFX.UseOnce();
    }

    /// <summary>Returns true if effects of this template end by themselves, because a timer destroys them.</summary>
    private static bool DestroysItself(SceneObject vTemplate) =>
        vTemplate.Get<KQ_TimerCtrl>().OrNull() is { a_bAutoStart: true } vTimer && vTimer.HasDestroyMethod();

    /// <summary>
    /// Gives each missile in and below the object the next target of the list. Missiles beyond its end get no target.
    /// </summary>
    private static void AimMissiles(SceneObject vOBJ, List<KQ_AnimatableUnit>? vTargets, ref int iNextTarget)
    {
        if (vOBJ.Get<KQ_MissileCtrl>().OrNull() is { } vMissile)
        {
            vMissile.a_vTarget = vTargets.At(iNextTarget);
            iNextTarget++;
        }

        foreach (var vChild in vOBJ.ChildSpan)
        {
            if (vChild.Active)
                AimMissiles(vChild, vTargets, ref iNextTarget);
        }
    }

    /// <summary>Creates the effect at the docking point that its template names, or at this object.</summary>
    private SceneObject SpawnEffect(SceneObject vTemplate) =>
        vTemplate.Get<KQ_DockingCtrl>().OrNull() is { } vDocking
            ? vTemplate.Spawn(GetDockingPoint(vDocking.a_iDockingPoint))
            : vTemplate.Spawn(Owner.Parent, relativeTo: Owner);

    /// <summary>
    /// Returns the targets of the unit's current skill, without the units that it has hit already. Returns null if the
    /// unit uses no skill.
    /// </summary>
    private List<KQ_AnimatableUnit>? PickEffectTargets()
    {
        if (a_vColliderHost.OrNull() is not { a_vActiveSkill: { } vSkill } vHost)
            return null;

        // bCheckAdvRate would leave out units at random. The AI saves strong skills that way, but this one is in use.
        return PickTargets<KQ_AnimatableUnit>(
            KQ_UIBaseEx.a_vCurrent3D,
            vSkill,
            Owner.Position,
            Owner.Forward,
            vSkill.GetRangeMIN(),
            vSkill.GetRangeMAX(),
            bCheckAdvRate: false,
            dicEXCEPT: vHost.a_dicHIT
        );
    }
}
