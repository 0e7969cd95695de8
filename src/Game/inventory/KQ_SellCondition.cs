namespace Orvane.Game;

/// <summary>
/// Restricts the automatic sale for items of the highest grade that is sold. Items of lower grades are always sold.
/// </summary>
public enum KQ_SellCondition
{
    /// <summary>All items of the highest grade are sold too.</summary>
    none = 0,

    /// <summary>Of the highest grade, only items with fewer than three random options are sold.</summary>
    under3 = 1,

    /// <summary>Of the highest grade, only items with fewer than two random options are sold.</summary>
    under2 = 2,
    count = 3,
}
