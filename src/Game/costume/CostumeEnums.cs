namespace Orvane.Game;

/// <summary>
/// What the player can draw again for a costume: the parts of the gear that get its element, or its stats. The popup
/// for this also shows the result of a purchase.
/// </summary>
public enum KQ_CostumeModifyType : byte
{
    Part = 0,
    Stat = 1,
    PurchaseResult = 2,
    Count = 3,
    None = 255,
}

/// <summary>Ways to improve a costume: upgrade it to the next grade, or level it up.</summary>
public enum KQ_CostumeRemodelingType
{
    Advancement,
    Reinforce,
}

/// <summary>Order of a list of costumes by grade and level.</summary>
public enum KQ_CostumeSortType
{
    Ascending,
    Descending,
}

/// <summary>Error codes with which the service refuses a costume call. Some calls use the same number.</summary>
public static class CostumeErrorCode
{
    /// <summary>The shop does not sell the costume.</summary>
    public const int NotOffered = -20;

    /// <summary>Not enough odin to draw stats or parts again.</summary>
    public const int NotEnoughOdinToRedraw = -20;

    /// <summary>Not enough costume stones to level up a costume.</summary>
    public const int NotEnoughCostumeStones = -30;

    /// <summary>Not enough gold to upgrade a costume.</summary>
    public const int NotEnoughGold = -40;

    /// <summary>Not enough halcons to upgrade a costume.</summary>
    public const int NotEnoughHalcons = -41;
    public const int NotEnoughOdinToBuy = -50;

    /// <summary>The gear set already has the stats of as many costumes as it can have.</summary>
    public const int TooManyApplied = -100;

    /// <summary>The costume does not give its stats or element to the gear set.</summary>
    public const int NotApplied = -101;
}
