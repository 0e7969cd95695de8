namespace Orvane.Game;

/// <summary>The kinds of resources.</summary>
public enum KQ_ResourceKind : byte
{
    wealth = 0,
    mineral = 1,
    boost = 2,
    key = 3,
    etc = 4,
    ancientforce = 5,
    count = 6,
}

/// <summary>Materials for upgrades. They have the same order as in <see cref="KQ_ResourceType"/>.</summary>
public enum KQ_MineralType
{
    firehalcon = 0,
    icehalcon = 1,
    thunderhalcon = 2,
    poisonhalcon = 3,
    darkhalcon = 4,
    magicstone = 5,
    orichalcon = 6,
    mithril = 7,
    thorium = 8,
    costumestone = 9,
    count = 10,
}

/// <summary>Boosts for rewards. They have the same order as in <see cref="KQ_ResourceType"/>.</summary>
public enum KQ_BoostType : byte
{
    Gold = 0,
    Exp = 1,
    Item = 2,
    Suppression = 3,
    count = 4,
    none = 255,
}

/// <summary>Dungeon keys. They have the same order as in <see cref="KQ_ResourceType"/>.</summary>
public enum KQ_KeyType
{
    Daliy = 0,
    Arena = 1,
    Raid = 2,
    Kaya = 3,
    Territory = 4,
    Plunder = 5,
    RealTimeRaid = 6,
    Count = 7,
}
