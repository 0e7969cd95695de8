namespace Orvane.Game;

/// <summary>Leagues of arena and melee. Count means that the player has no league yet.</summary>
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

/// <summary>Grades of the weekly arena reward, the best first.</summary>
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

/// <summary>Resources that the weekly arena reward can pay.</summary>
public enum KQ_ArenaRewardType : byte
{
    Gold,
    Odin,
    Count,
    None = 255,
}

/// <summary>Grades of a melee result, the best first.</summary>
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
