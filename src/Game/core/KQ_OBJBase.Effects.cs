namespace Orvane.Game;

public partial class KQ_OBJBase
{
    public virtual void ActivateColliders(bool bActive) => ActivateComponents<Volume>(bActive);

    public virtual void ResetParticleSCALEs(float fScale) => ResetParticleSCALEs(Owner, fScale);

    public virtual void ResetParticleSCALEs(SceneObject? vOBJ, float fScale)
    {
        foreach (var vEmitter in vOBJ.OrNone()?.FindAll<ParticleEmitter>(alsoInactive: true) ?? [])
        {
            vEmitter.SpeedMultiplier *= fScale;
            vEmitter.SizeMultiplier *= fScale;
        }
    }

    /// <summary>Spawns an effect here. Only a template that removes itself by its timer is ever spawned.</summary>
    public virtual SceneObject? InvokeFX(SceneObject? vTemplate)
    {
        if (!vTemplate.Exists() || !RemovesItself(vTemplate))
        {
            return null;
        }

        var vDocking = vTemplate.Get<KQ_DockingCtrl>();
        var vFX = vTemplate.Clone(vDocking.Exists() ? GetDockingPoint(vDocking.a_iDockingPoint) : Owner);
        if (!vDocking.Exists())
        {
            vFX.SetParent(Owner.Parent, keepWorldPlacement: true);
        }

        if (KQ_Util.GetMAX(vFX.WorldScale) <= 0)
        {
            ResetParticleSCALEs(vFX, 0);
        }

        return vFX;
    }

    public virtual void ExecFXs(SceneObject?[]? vTemplates)
    {
        foreach (var vTemplate in vTemplates ?? [])
        {
            InvokeFX(vTemplate);
        }
    }

    private static bool RemovesItself(SceneObject vTemplate) =>
        vTemplate.Get<KQ_TimerCtrl>().OrNone() is { a_bAutoStart: true } vTimer && vTimer.HasDestroyMethod();
}
