/*
 * Gives units neutral default reactions that derived classes can override, with height and hit
 * point computed from the owner's transform.
 */
namespace Orvane.Game;

public enum KQ_HitResult
{
    Hit,
    Miss,
    Pass,
    /// <summary>
    /// Must stay last: its value, 3, is the number of results above.
    /// </summary>
    Count,
}

// What colliders, missiles, grabs, camera and displays ask of a unit.
public partial class KQ_UnitBase
{
    /// <summary>Before scaling.</summary>
    public float m_fHeight;

    public float a_fHeight => m_fHeight * Owner.WorldScale.Y;
    public Vector3 a_vCamTarget => Owner.Position;
    public bool a_bIsWarped => false;
    public KQ_TriggerUnitType a_eTriggerUnitTYPE => KQ_TriggerUnitType.None;

    /// <summary>
    /// With m_fHeight 2 and a Y scale of 1.5, this is 1.5 above the owner's position.
    /// </summary>
    public virtual Vector3 GetHitPoint() => Owner.Position + Vector3.UnitY * a_fHeight / 2;
    /// <summary>
    /// Ignores the collider, so null also gives Pass.
    /// </summary>
    public virtual KQ_HitResult OnHIT(KQ_ColliderCtrl? vAttack) => KQ_HitResult.Pass;
    public virtual bool CanAttachDamageCtrl() => true;
    public virtual void MoveTO(Vector3 vPOS) => Owner.Position = vPOS;
    public virtual void EnterWall(bool bEnter) { }
    public virtual void EnableFall(KQ_ColliderObjCtrl? vFall, bool bEnable) { }
    public virtual void BlockByPowerHIT() { }
    public virtual void ReleaseBLOCK() { }
    public virtual void OnFinishGrip(KQ_Grip? vGrip) { }
}
