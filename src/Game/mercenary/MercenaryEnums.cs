namespace Orvane.Game;

/// <summary>Who may hire a hero as a mercenary. None if the hero is not registered.</summary>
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

/// <summary>
/// Mercenary grades. Points lead to grades 1 to 5 of a kind. Grades 6 to 8 are for ranks 3 to 1 of the ranking.
/// </summary>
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

/// <summary>Difficulties of the training. The values are the ids of their table rows.</summary>
public enum KQ_MiniGameLevelType
{
    easy = 1,
    normal,
    hard,
    count,
}

/// <summary>Targets that appear in the training.</summary>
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

/// <summary>
/// Kinds of targets in the training: bonuses, decoys that must not be touched (Empty), the normal targets of each
/// class, and breaks without a target.
/// </summary>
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

/// <summary>How accurately the player has touched a target of the training.</summary>
public enum KQ_HitType
{
    miss,
    tick,
    hit,
    critical,
    Count,
}
