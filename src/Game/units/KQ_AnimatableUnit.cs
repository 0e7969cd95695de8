namespace Orvane.Game;

/// <summary>A unit that plays animations; a mercenary's record names the one it serves.</summary>
public partial class KQ_AnimatableUnit : KQ_OBJBase;
