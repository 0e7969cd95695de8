namespace Orvane.Game;

/// <summary>Marks a volume of a unit as one that strikes or one that is struck.</summary>
public partial class KQ_ColliderCtrl : KQ_SimpleComp
{
    /// <summary>Whether it strikes.</summary>
    public bool m_bIsWeapon;

    /// <summary>The record that it belongs to.</summary>
    public KQ_ColliderHostCtrl? m_vColliderHost;

    public bool a_bIsWeapon { get => m_bIsWeapon; set => m_bIsWeapon = value; }

    public override KQ_ColliderHostCtrl? a_vColliderHost => m_vColliderHost.OrNone();
}
