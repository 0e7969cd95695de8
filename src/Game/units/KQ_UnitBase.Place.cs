namespace Orvane.Game;

// Position and size of a unit, and distances to others.
public partial class KQ_UnitBase
{
    /// <summary>Squared distance below which a unit doesn't turn to a point.</summary>
    private const float LeastTurnSquared = 1e-7f;

    public float a_fRadius => GetRadius() * Owner.WorldScale.X;

    public float a_fHeight => GetHeight() * Owner.WorldScale.Y;

    /// <summary>Point at which the camera looks.</summary>
    public Vector3 a_vCamTarget => (m_vCamTarget.OrNull() ?? Owner).Position + m_vCamOffset;

    protected SceneObject RootObject => m_vROOT.OrNull() ?? Owner;

    /// <summary>
    /// PERF: path for callers that only want to know whether there is one. The next call overwrites it.
    /// </summary>
    protected static NavPath ScratchPath => Client.State<NavPath>();

    public virtual float GetRadius() => m_fRadius;

    public virtual float GetHeight() => m_fHeight;

    public override SceneObject GetDockingPoint(int iIndex) => m_vDocks.At(iIndex).OrNull() ?? Owner;

    /// <summary>Returns the point at which missiles aim.</summary>
    public virtual Vector3 GetHitPoint() =>
        m_vDocks.At(0).OrNull()?.Position ?? Owner.Position + Vector3.UnitY * (a_fHeight / 2);

    public virtual void ResetSCALE(float fScale)
    {
        Owner.LocalScale = new Vector3(fScale);
        if (fScale != 1)
            ResetParticleSCALEs(fScale);
    }

    public virtual void ResetPOS(Vector3 vPOS) => RootObject.Position = vPOS;

    public virtual void ResetROT(Vector3 vROT) => Owner.Euler = vROT;

    public virtual void MoveTO(Vector3 vPOS) => Owner.Position = vPOS;

    public virtual bool CanLookAt() => a_eSpawnType is KQ_SpawnType.Turret or KQ_SpawnType.Moveable;

    public virtual void LookAt(Vector3 vTarget)
    {
        var vDirection = (vTarget - Owner.Position) with { Y = 0 };
        if (vDirection.LengthSquared() > LeastTurnSquared && CanLookAt())
            Owner.Forward = vDirection;
    }

    /// <summary>Returns true if the skill has a target within the range in which the unit looks for enemies.</summary>
    public virtual bool HasTarget(KQ_UIBaseEx? vHostUI, KQ_SkillBase? vSkill)
    {
        // With bCheckAdvRate, targets would be skipped at random.
        var vTargets = vSkill?.PickTargets<KQ_AnimatableUnit>(
            vHostUI,
            this as KQ_AnimatableUnit,
            vPOS: Owner.Position,
            vDIR: Vector3.Zero,
            fRangeMIN: 0,
            fRangeMAX: GetSeekRange(),
            bCheckAdvRate: false,
            dicEXCEPT: null
        );

        // PickTargets returns null, and never an empty list, if there are no targets.
        return vTargets != null;
    }

    /// <summary>Returns true if the unit can run straight to a point.</summary>
    public virtual bool CanDash(Vector3 vPOS) => false;

    /// <summary>
    /// Returns true if there is a way to another unit, or to one of its contact points if it has any.
    /// </summary>
    public virtual bool CanMoveTo(KQ_UnitBase? vTarget)
    {
        if (!vTarget.Exists())
            return false;

        if (vTarget.m_vContectPoints is not { Length: > 0 } vContactPoints)
            return CanMoveTo(vTarget.Owner, ScratchPath);

        foreach (var vPoint in vContactPoints)
        {
            if (CanMoveTo(vPoint, ScratchPath))
                return true;
        }

        return false;
    }

    /// <summary>Returns true if there is a way to a place.</summary>
    /// <param name="vPath">Gets the way.</param>
    public bool CanMoveTo(SceneObject? vGoal, NavPath vPath)
    {
        if (!vGoal.Exists())
            return false;

        return Navigation.TryFindPath(Owner.Position, vGoal.Position, vPath) && vPath.Result == NavPathResult.Complete;
    }

    /// <summary>Returns the position at which a skill aims if this unit is its target.</summary>
    public virtual Vector3 GetPosAsTARGET(KQ_UnitBase? vATTACK, KQ_SkillBase? vSKILL)
    {
        // A unit that is its own target is on the way to its base position.
        var isGoingHome = vATTACK == this && vSKILL?.IsReturnSKILL() == true;
        return isGoingHome ? m_vBasePOS : Owner.Position;
    }

    /// <summary>Returns the distance to another unit, or 0 without one.</summary>
    /// <param name="vFROM">Position from which to measure, as if this unit were there.</param>
    /// <param name="bApplyRadius">If true, measures between the edges of the units and not between their
    /// centres.</param>
    public virtual float GetDistance(Vector3 vFROM, KQ_UnitBase? vTO, bool bApplyRadius, bool bIgnoreY)
    {
        if (!vTO.Exists())
            return 0;

        var vDifference = vFROM - vTO.Owner.Position;
        if (bIgnoreY)
            vDifference.Y = 0;

        var fDistance = vDifference.Length();
        if (bApplyRadius)
            fDistance -= vTO.a_fRadius + a_fRadius;

        return MathF.Max(0, fDistance);
    }
}
