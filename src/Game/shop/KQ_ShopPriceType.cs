namespace Orvane.Game;

/// <summary>The resource with which a price is paid.</summary>
public enum KQ_ShopPriceType
{
    gold = 0,
    odin = 1,
    friendshippoint = 3,
    honorpoint = 4,
    daykey = 5,
    arenakey = 6,
    raidkey = 7,
    kayakey = 8,
    terrikey = 9,
    mysterykey = 10,
    plunderkey = 11,
    none = 255,
    count = 256,
}
