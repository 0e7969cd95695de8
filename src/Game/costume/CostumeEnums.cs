namespace Orvane.Game;

/// <summary>What remodelling a costume changes.</summary>
public enum KQ_CostumeModifyType : byte
{
    Part = 0,
    Stat = 1,
    PurchaseResult = 2,
    Count = 3,
    None = 255,
}

public enum KQ_CostumeRemodelingType
{
    Advancement,
    Reinforce,
}

/// <summary>The direction in which a costume list orders grade and level.</summary>
public enum KQ_CostumeSortType
{
    Ascending,
    Descending,
}

/// <summary>The results with which the service refuses a costume call.</summary>
public static class CostumeErrorCode
{
    public const int NotOffered = -20;
    public const int LacksOdinToRemodel = -20;
    public const int LacksCostumeStones = -30;
    public const int LacksGold = -40;
    public const int LacksElementStones = -41;
    public const int LacksOdinToBuy = -50;
    public const int TooManyApplied = -100;
    public const int NotApplied = -101;
}
