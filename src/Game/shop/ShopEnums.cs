namespace Orvane.Game;

/// <summary>The tab of the catalogue that an entry belongs to.</summary>
public enum KQ_ShopTabType
{
    gear = 0,
    upgrade_stone = 1,
    advpoint = 2,
    suppboost = 3,
    boost = 4,
    package = 5,
    jewel = 6,
    count = 7,
    costume = 9,
    daily_dungeon = 100,
    Arena = 101,
    raid = 102,
    kaya = 103,
    territory = 104,
    plunder = 105,
    archive_mail = 200,
    chemi_package = 201,
    costume_package = 202,
}

/// <summary>The events that an entry takes part in.</summary>
[Flags]
public enum KQ_ShopEventFlag
{
    none = 0,
    limited_time_event = 1,
    sale_event = 2,
}
