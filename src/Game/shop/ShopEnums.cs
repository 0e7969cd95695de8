namespace Orvane.Game;

/// <summary>
/// The tab that lists an entry of the shop. Numbers from 100 on are not tabs of the shop: other menus sell these
/// entries.
/// </summary>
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

/// <summary>Special offers that an entry of the shop takes part in.</summary>
[Flags]
public enum KQ_ShopEventFlag
{
    none = 0,
    limited_time_event = 1,
    sale_event = 2,
}
