namespace Orvane.Game;

/// <summary>A unit that plays animations; a mercenary's record names the one it serves.</summary>
public partial class KQ_AnimatableUnit : KQ_UnitBase
{
    /// <summary>The animation that ends any other. As a spawn animation it means none.</summary>
    public const int m_iAnimCancel = 500;
}
