namespace Orvane.Game;

/// <summary>The leagues of the arena and the melee field; Count is a player without a league yet.</summary>
public enum KQ_ArenaLeagueType : byte
{
    Bronze,
    Silver,
    Gold,
    Diamond,
    Platinum,
    Legend,
    Master,
    Count,
    None = 255,
}

/// <summary>The grades of the weekly arena reward, best first.</summary>
public enum KQ_ArenaRewardGradeType : byte
{
    Grade01,
    Grade02,
    Grade03,
    Grade04,
    Grade05,
    Grade06,
    Grade07,
    Grade08,
    Grade09,
    Grade10,
    Count,
}

/// <summary>What a weekly arena reward pays.</summary>
public enum KQ_ArenaRewardType : byte
{
    Gold,
    Odin,
    Count,
    None = 255,
}

/// <summary>The grades of a melee result, best first.</summary>
public enum KQ_MeleeGradeType : byte
{
    S,
    A,
    B,
    C,
    D,
    E,
    F,
    None,
}
