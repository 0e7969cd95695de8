namespace Orvane.Game;

/// <summary>Who may hire a registered character; None is not registered.</summary>
[Flags]
public enum KQ_MercenaryType : byte
{
    None = 0,
    Friend = 1,
    Guild = 2,
    Community = 3,
    Public = 4,
    All = 7,
}

/// <summary>How mercenary points are earned: by being hired (Selection) or by hiring (Command).</summary>
public enum KQ_MercenaryKindType
{
    Selection,
    Command,
    None,
}

/// <summary>Mercenary grades: 1 to 5 of a kind are reached by points, 6 to 8 by the ranks 3 to 1.</summary>
public enum KQ_MercenaryGradeType
{
    None = 0,
    Selection_1 = 101,
    Selection_2,
    Selection_3,
    Selection_4,
    Selection_5,
    Selection_6,
    Selection_7,
    Selection_8,
    Selection_end,
    Command_1 = 201,
    Command_2,
    Command_3,
    Command_4,
    Command_5,
    Command_6,
    Command_7,
    Command_8,
    Command_end,
    count,
}

/// <summary>The grades of the training game, which are the ids of their rows.</summary>
public enum KQ_MiniGameLevelType
{
    easy = 1,
    normal,
    hard,
    count,
}

/// <summary>The targets of the training game.</summary>
public enum KQ_MiniGameIconType
{
    gold,
    odin,
    losing,
    buster_basic = 100,
    buster_skill_1,
    buster_skill_2,
    buster_skill_3,
    buster_skill_4,
    buster_skill_5,
    buster_skill_6,
    saber_basic = 200,
    saber_skill_1,
    saber_skill_2,
    saber_skill_3,
    saber_skill_4,
    saber_skill_5,
    saber_skill_6,
    blade_basic = 300,
    blade_skill_1,
    blade_skill_2,
    blade_skill_3,
    blade_skill_4,
    blade_skill_5,
    blade_skill_6,
    count,
}

/// <summary>What touching a target of the training game does; each class has its own ordinary kind.</summary>
public enum KQ_ItemIconType
{
    bonus,
    Empty,
    normal_buster,
    normal_saber,
    normal_blade,
    Pause,
    count,
}

/// <summary>How well a target of the training game was touched.</summary>
public enum KQ_HitType
{
    miss,
    tick,
    hit,
    critical,
    Count,
}
