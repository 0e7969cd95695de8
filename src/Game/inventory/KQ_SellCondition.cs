namespace Orvane.Game;

/// <summary>Which items of the highest chosen grade are sold automatically, by their number of options.</summary>
public enum KQ_SellCondition
{
    none = 0,
    under3 = 1,
    under2 = 2,
    count = 3,
}
