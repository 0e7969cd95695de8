namespace Orvane.Game;

/// <summary>
/// Modes of stages. The numbers are stored, so add a new mode after the last one. <c>mercenary</c> is no mode: it only
/// marks entries of the mercenary log.
/// </summary>
public enum KQ_StageType : byte
{
    mission = 0,
    subjugate = 1,
    battlefield = 2,
    daily = 3,
    kaya = 4,
    raid = 5,
    arena = 6,
    territory = 7,
    plunder = 8,
    duel = 9,
    realtimeduel = 10,
    melee = 11,
    realtimeraid = 12,
    freefight = 13,
    count = 14,
    mercenary = 15,
}

/// <summary>Result of a run. The first three are the grades of a victory.</summary>
public enum KQ_StageResult : byte
{
    Perfect = 0,
    Good = 1,
    NotBad = 2,
    Count = 3,
    Failed = 100,
    Pause = 200,
    None = 201,
}

/// <summary>Difficulties of a stage that has several of them.</summary>
public enum KQ_Difficulty : byte
{
    easy = 0,
    normal = 1,
    hard = 2,
    count = 3,
}

/// <summary>Ways in which the camera follows the fight.</summary>
public enum KQ_StageCamType : byte
{
    Default = 0,
    Free = 1,
    Centered = 2,
    AttDef = 3,
}

/// <summary>Kinds of extra rewards that a stage gives once.</summary>
public enum KQ_ExtraRewardTYPE : byte
{
    equipment = 0,
    resource = 1,
    random_halcon = 2,
    count = 3,
    none = 255,
}

/// <summary>State of a stage's extra reward: not earned, earned but not claimed, or claimed.</summary>
public enum KQ_ExtraRewardSTATE : byte
{
    none = 0,
    waiting = 1,
    complete = 2,
}
