namespace Orvane.Game;

/// <summary>A part of an effect that is given a target of its own when the effect is spawned.</summary>
public partial class KQ_MissileCtrl : KQ_Component
{
    private KQ_AnimatableUnit? m_vTarget;

    [NotContent]
    public KQ_AnimatableUnit? a_vTarget { get => m_vTarget.OrNone(); set => m_vTarget = value; }
}
