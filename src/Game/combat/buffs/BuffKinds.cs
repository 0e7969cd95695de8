namespace Orvane.Game;

/// <summary>Kinds of bonuses that a buff can give.</summary>
public enum KQ_BuffOptionType : byte
{
    none = 0,
    stat = 1,
    melee_point = 2,
    cool_time = 3,
    damage_reflect = 4,
    damage_up = 5,
    hurted_down = 6,
    exp = 7,
    gold = 8,
    subjugate_reward = 9,
    kaya_reward = 10,
    count = 11,
}

/// <summary>IDs of the buffs that the code refers to.</summary>
public enum KQ_BuffID
{
    ChallengeLevel100 = 5,

    /// <summary>Buff of the arena champion. Players get it from the champion's statue in town.</summary>
    GodOfFight = 1000001,
    RealTimeRaid1 = 1000002,
    RealTimeRaid2 = 1000003,
    RealTimeRaid3 = 1000004,
    RealTimeRaid4 = 1000005,
    AncientSoul = 1000006,
    Count = 1000007,
}
