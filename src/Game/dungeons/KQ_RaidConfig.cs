namespace Orvane.Game;

public enum KQ_RaidStageDifficulty
{
    very_easy = 0,
    easy = 1,
    normal = 2,
    hard = 3,
    very_hard = 4,
    count = 5,
}

public enum KQ_RaidRewardKindType
{
    weapon = 0,
    armor = 1,
    subweapon = 2,
    accessories = 3,
    count = 4,
}

/// <summary>The last choice of a party raid, kept so that it can be offered again.</summary>
public sealed class KQ_RaidConfig
{
    public int a_iGambleGroupID { get; set; }

    public KQ_RaidStageDifficulty a_eDifficulty { get; set; } = KQ_RaidStageDifficulty.count;

    public KQ_RaidRewardKindType a_eRewardSelect { get; set; } = KQ_RaidRewardKindType.count;
}
