namespace Orvane.Game;

/// <summary>Unit without animations. Weapons can touch it, but do no damage.</summary>
public class KQ_SimpleUnit : KQ_UnitBase
{
    /// <summary>Effect that is played when the unit dies, because there is no animation for it.</summary>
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
