namespace Orvane.Game;

/// <summary>The kinds of bonus that a buff can give.</summary>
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

/// <summary>The buff rows that code refers to.</summary>
public enum KQ_BuffID
{
    ChallengeLevel100 = 5,

    /// <summary>The blessing of the arena's champion, which his sculpture gives.</summary>
    GodOfFight = 1000001,
    RealTimeRaid1 = 1000002,
    RealTimeRaid2 = 1000003,
    RealTimeRaid3 = 1000004,
    RealTimeRaid4 = 1000005,
    AncientSoul = 1000006,
    Count = 1000007,
}
