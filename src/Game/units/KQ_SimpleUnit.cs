namespace Orvane.Game;

/// <summary>A unit without animations. Weapons touch it, but do it no harm.</summary>
public class KQ_SimpleUnit : KQ_UnitBase
{
    public override IEnumerator OnDIE()
    {
        m_bIsDead = true;
        return base.OnDIE();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        Enabled = false;
    }
}
