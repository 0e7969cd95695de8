namespace Orvane.Game;

/// <summary>Kinds of skills. Each has a class of its own.</summary>
public enum KQ_SkillType : byte
{
    passive = 0,
    active = 1,
    item = 2,
    series = 3,
    count = 4,
    none = 255,
}

/// <summary>Skill slot or page of the skill menu that a hero skill belongs to.</summary>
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

/// <summary>Tells whether a unit can use a skill on a target now, or why it cannot.</summary>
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
