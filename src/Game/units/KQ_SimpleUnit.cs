namespace Orvane.Game;

/// <summary>A unit without animations. Weapons touch it, but do it no harm.</summary>
public class KQ_SimpleUnit : KQ_UnitBase
{
    /// <summary>Played as it leaves, since it has no death to show.</summary>
    public SceneObject? m_vLeaveFX;

    public override IEnumerator OnDIE()
    {
        m_bIsDead = true;
        InvokeFX(m_vLeaveFX);
        return base.OnDIE();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        Enabled = false;
    }
}
