namespace Orvane.Game;

/// <summary>
/// The modes of play. <c>mercenary</c> is no stage: it only tags mercenary logs. The numbers are stored, so a new one
/// comes last.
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

/// <summary>How a run ended; the first three are the grades of a success.</summary>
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

/// <summary>The difficulty of a stage.</summary>
public enum KQ_Difficulty : byte
{
    easy = 0,
    normal = 1,
    hard = 2,
    count = 3,
}

/// <summary>How the camera follows the fight.</summary>
public enum KQ_StageCamType : byte
{
    Default = 0,
    Free = 1,
    Centered = 2,
    AttDef = 3,
}

/// <summary>What the one-time reward of a stage is.</summary>
public enum KQ_ExtraRewardTYPE : byte
{
    equipment = 0,
    resource = 1,
    random_halcon = 2,
    count = 3,
    none = 255,
}

/// <summary>How far a character is with a stage's one-time reward.</summary>
public enum KQ_ExtraRewardSTATE : byte
{
    none = 0,
    waiting = 1,
    complete = 2,
}
