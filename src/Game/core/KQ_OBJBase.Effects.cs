namespace Orvane.Game;

public partial class KQ_OBJBase
{
    /// <summary>On whose behalf this object strikes; units and their colliders have one.</summary>
    public virtual KQ_ColliderHostCtrl? a_vColliderHost => null;

    public virtual void ActivateColliders(bool bActive) => ActivateComponents<Collider>(bActive);

    public virtual void ResetParticleSCALEs(float fScale) => ResetParticleSCALEs(Owner, fScale);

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

    /// <summary>Makes the weapons in and below the object strike on behalf of that host.</summary>
    public virtual void ResetColliderHostCtrl(SceneObject? vOBJ, KQ_ColliderHostCtrl? vHost)
    {
        if (!vOBJ.Exists())
            return;

        vOBJ.Get<KQ_ColliderHostCtrl>().OrNull()?.ResetData(vHost);
        foreach (var vChild in vOBJ.ChildSpan)
            ResetColliderHostCtrl(vChild, vHost);
    }

    /// <summary>
    /// The skill's targets, as seen by the unit on whose behalf this object strikes; none without such a unit.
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
        where T : KQ_UnitBase =>
        vHostUI.Exists() && a_vColliderHost.OrNull()?.a_vHostUnit.OrNull() is KQ_AnimatableUnit vUnit
            ? vSkill?.PickTargets<T>(vHostUI, vUnit, vPOS, vDIR, fRangeMIN, fRangeMAX, bCheckAdvRate, dicEXCEPT)
            : null;

    /// <summary>
    /// Spawns an effect here, unless its timer does not remove it again or this object needs a target and finds none.
    /// </summary>
    public virtual SceneObject? InvokeFX(SceneObject? vTemplate)
    {
        if (!vTemplate.Exists() || !RemovesItself(vTemplate))
            return null;

        List<KQ_AnimatableUnit>? vTargets = null;
        if (a_vColliderHost.OrNull() is { a_bNeedTarget: true } && (vTargets = PickEffectTargets()) == null)
            return null;

        var vFX = Spawn(vTemplate);
        if (vFX.Find<KQ_MissileCtrl>().Exists())
        {
            var iAimed = 0;
            AimMissiles(vFX, vTargets ?? PickEffectTargets(), ref iAimed);
        }

        if (KQ_Util.GetMAX(vFX.WorldScale) <= 0)
        {
            ResetParticleSCALEs(vFX, 0);
            vFX.UseOnce();
        }

        vFX.Get<ElementColours>()
            .OrNull()
            ?.Wear(a_vColliderHost.OrNull()?.a_vHostUnit.OrNull()?.m_vElementColours ?? []);
        ResetColliderHostCtrl(vFX, a_vColliderHost);
        return vFX;
    }

    public virtual void ExecFXs(SceneObject?[]? vTemplates)
    {
        foreach (var vTemplate in vTemplates ?? [])
            InvokeFX(vTemplate);
    }

    private static bool RemovesItself(SceneObject vTemplate) =>
        vTemplate.Get<KQ_TimerCtrl>().OrNull() is { a_bAutoStart: true } vTimer && vTimer.HasDestroyMethod();

    private static void AimMissiles(SceneObject vOBJ, List<KQ_AnimatableUnit>? vTargets, ref int iAimed)
    {
        if (vOBJ.Get<KQ_MissileCtrl>().OrNull() is { } vMissile)
            vMissile.a_vTarget = vTargets.At(iAimed++);

        foreach (var vChild in vOBJ.ChildSpan)
        {
            if (vChild.Active)
                AimMissiles(vChild, vTargets, ref iAimed);
        }
    }

    private SceneObject Spawn(SceneObject vTemplate) =>
        vTemplate.Get<KQ_DockingCtrl>().OrNull() is { } vDocking
            ? vTemplate.Spawn(GetDockingPoint(vDocking.a_iDockingPoint))
            : vTemplate.Spawn(Owner.Parent, relativeTo: Owner);

    private List<KQ_AnimatableUnit>? PickEffectTargets() =>
        a_vColliderHost.OrNull() is { a_vActiveSkill: { } vSkill } vHost
            ? PickTargets<KQ_AnimatableUnit>(
                KQ_UIBaseEx.a_vCurrent3D,
                vSkill,
                Owner.Position,
                Owner.Forward,
                vSkill.GetRangeMIN(),
                vSkill.GetRangeMAX(),
                false,
                vHost.a_dicHIT
            )
            : null;
}
