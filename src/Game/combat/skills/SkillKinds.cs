namespace Orvane.Game;

/// <summary>What kind of object a skill row becomes.</summary>
public enum KQ_SkillType : byte
{
    passive = 0,
    active = 1,
    item = 2,
    series = 3,
    count = 4,
    none = 255,
}

/// <summary>The slot or page that a player skill belongs to.</summary>
public enum KQ_SkillGroup : byte
{
    Basic = 0,
    TakeDown = 1,
    AirBorne = 2,
    Stun = 3,
    Linked_TakeDown = 4,
    Linked_AirBorne = 5,
    Linked_Stun = 6,
    Active_Ancient = 10,
    Passive_Attack = 11,
    Passive_Defense = 12,
    Passive_Assistant = 13,
    Passive_Ancient_1 = 14,
    Passive_Ancient_2 = 15,
    None = 255,
}

/// <summary>Whether a skill can be used on a target now, or why not.</summary>
public enum KQ_SkillStatus
{
    Ready = 0,
    None = 1,
    NoHost = 2,
    NoTarget = 3,
    NotReady = 4,
    TooClose = 5,
    TooFar = 6,
    Waiting = 7,
    Count = 8,
}
