namespace Orvane.Game;

// Where a unit stands, how large it is, and how far from another.
public partial class KQ_UnitBase
{
    private const float LeastTurnSquared = 1e-7f;

    public float a_fRadius => GetRadius() * Owner.WorldScale.X;

    public float a_fHeight => GetHeight() * Owner.WorldScale.Y;

    public Vector3 a_vCamTarget => (m_vCamTarget.OrNull() ?? Owner).Position + m_vCamOffset;

    protected SceneObject RootObject => m_vROOT.OrNull() ?? Owner;

    /// <summary>For questions whose path nobody keeps.</summary>
    protected static NavPath ScratchPath => Client.State<NavPath>();

    public virtual float GetRadius() => m_fRadius;

    public virtual float GetHeight() => m_fHeight;

    public override SceneObject GetDockingPoint(int iIndex) => m_vDocks.At(iIndex).OrNull() ?? Owner;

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
        var vWay = (vTarget - Owner.Position) with { Y = 0 };
        if (vWay.LengthSquared() > LeastTurnSquared && CanLookAt())
            Owner.Forward = vWay;
    }

    /// <summary>Whether the skill would find anyone within the range that the unit looks over.</summary>
    public virtual bool HasTarget(KQ_UIBaseEx? vHostUI, KQ_SkillBase? vSkill) =>
        vSkill?.PickTargets<KQ_AnimatableUnit>(
            vHostUI,
            this as KQ_AnimatableUnit,
            Owner.Position,
            Vector3.Zero,
            0,
            GetSeekRange(),
            false,
            null
        ) != null;

    /// <summary>Whether it can run straight to that point.</summary>
    public virtual bool CanDash(Vector3 vPOS) => false;

    /// <summary>Whether any way over the ground leads to that unit.</summary>
    public virtual bool CanMoveTo(KQ_UnitBase? vTarget)
    {
        if (!vTarget.Exists())
            return false;

        foreach (var vPoint in vTarget.m_vContectPoints ?? [])
        {
            if (CanMoveTo(vPoint, ScratchPath))
                return true;
        }

        return vTarget.m_vContectPoints is null or [] && CanMoveTo(vTarget.Owner, ScratchPath);
    }

    public bool CanMoveTo(SceneObject? vGoal, NavPath vPath) =>
        vGoal.Exists()
        && Navigation.TryFindPath(Owner.Position, vGoal.Position, vPath)
        && vPath.Result == NavPathResult.Complete;

    /// <summary>Where a skill aims at this unit: a unit that returns aims at its own home.</summary>
    public virtual Vector3 GetPosAsTARGET(KQ_UnitBase? vATTACK, KQ_SkillBase? vSKILL) =>
        vATTACK == this && vSKILL?.IsReturnSKILL() == true ? m_vBasePOS : Owner.Position;

    /// <summary>From a point, at which this unit is thought to stand, to the other unit.</summary>
    public virtual float GetDistance(Vector3 vFROM, KQ_UnitBase? vTO, bool bApplyRadius, bool bIgnoreY)
    {
        if (!vTO.Exists())
            return 0;

        var vWay = vFROM - vTO.Owner.Position;
        var fLength = (bIgnoreY ? vWay with { Y = 0 } : vWay).Length();
        return MathF.Max(0, bApplyRadius ? fLength - (vTO.a_fRadius + a_fRadius) : fLength);
    }
}
