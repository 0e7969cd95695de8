namespace Orvane.Game;

/// <summary>The ways to pay for a reinforcement.</summary>
public enum KQ_ReinforceCostType
{
    normal = 0,
    premium = 1,
    back = 2,
}
