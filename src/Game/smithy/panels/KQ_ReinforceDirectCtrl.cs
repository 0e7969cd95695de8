namespace Orvane.Game;

/// <summary>The flying numbers that tell how a reinforcement has ended.</summary>
public abstract class KQ_ReinforceDirectCtrl : KQ_SimpleComp;
