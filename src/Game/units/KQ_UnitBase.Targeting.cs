namespace Orvane.Game;

// What effects, skills and level scripts ask of a unit: who drives it, and how far it is from another.
public partial class KQ_UnitBase
{
    /// <summary>The record that the unit's weapons strike for.</summary>
    public KQ_ColliderHostCtrl? m_vColliderHost;

    /// <summary>The kind under which records name the unit.</summary>
    public KQ_NetOBJType m_eNetHostTYPE = KQ_NetOBJType.Unit;

    /// <summary>Before scaling. Ranges are measured from rim to rim.</summary>
    public float m_fRadius;

    /// <summary>A player's character that the computer plays.</summary>
    [NotContent] public bool m_bBot;

    /// <summary>The account serial of the player whose client drives the unit.</summary>
    [NotContent] public long m_lHostID;

    public override KQ_ColliderHostCtrl? a_vColliderHost => m_vColliderHost.OrNone();

    public override KQ_NetOBJType a_eNetHostTYPE { get => m_eNetHostTYPE; set => m_eNetHostTYPE = value; }

    public float a_fRadius => GetRadius() * Owner.WorldScale.X;

    public bool IsOwnBot => m_bBot && IsDrivenHere;

    private bool IsDrivenHere => m_lHostID == KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.a_lSerialNO;

    /// <summary>Whether it only mirrors a unit that another client drives.</summary>
    public virtual bool CanREV() => !IsDrivenHere && a_eNetHostTYPE == KQ_NetOBJType.Char;

    public virtual float GetRadius() => m_fRadius;

    public virtual float GetSelectWeight() => m_vUnitBaseDB?.GetSelectWeight() ?? 0;

    public virtual float GetSeekRange() => m_vUnitBaseDB?.GetSeekRange() ?? 0;

    /// <summary>Whether the skill would find anyone within the range that the unit looks over.</summary>
    public virtual bool HasTarget(KQ_UIBaseEx? vHostUI, KQ_SkillBase? vSkill) =>
        vSkill?.PickTargets<KQ_AnimatableUnit>(
            vHostUI, this as KQ_AnimatableUnit, Owner.Position, Vector3.Zero, 0, GetSeekRange(), false, null) != null;

    /// <summary>Whether it can run straight to that point.</summary>
    public virtual bool CanDash(Vector3 vPOS) => false;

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
