/*
 * Gives the resources of an account fixed numbers, which StateHash.AddWealth adds to its hash next
 * to the amounts, so renumbering a member changes the hash even if the amounts stay the same.
 */
namespace Orvane.Game;

/// <summary>Everything that an account has an amount of. Each group begins with another hundred.</summary>
public enum KQ_ResourceType
{
    item = 0,
    /// <summary>
    /// Has the same value as item, 0, so both are one dictionary key and cannot both be cases of
    /// one switch.
    /// </summary>
    cash = item,
    gold = 1,
    odin = 2,
    friendship = 3,
    fame = 4,

    fire_halcon = 101,
    ice_halcon = 102,
    thunder_halcon = 103,
    poison_halcon = 104,
    dark_halcon = 105,
    magicstone = 106,
    ori_ingot = 107,
    mithril_ingot = 108,
    thorium_ingot = 109,
    costume_stone = 110,
    upgradestone_bundle = 111,

    gold_boost = 201,
    exp_boost = 202,
    item_boost = 203,
    suppress_boost = 204,

    adv_point = 301,
    supp_point = 302,
    daily_key = 303,
    arena_key = 304,
    raid_key = 305,
    kaya_key = 306,
    Territory_key = 307,
    Plunder_key = 308,
    RealTimeRaid_key = 309,

    hp_potion = 401,

    mysterybox_key = 501,

    ticket_C = 601,
    ticket_B = 602,
    ticket_P = 603,

    ancient_bless = 701,
    ancient_wreckage = 702,
    ancient_soul = 703,
    ancient_token = 704,
    ancient_force = 705,
    ancient_crystal = 706,
    ancient_change_ticket = 707,
    tribute_choice = 708,

    free_fight_buff_ticket = 801,

    /// <summary>
    /// One more than the last value, 801, and not the number of members, because the groups leave
    /// gaps.
    /// </summary>
    count = 802,
}
