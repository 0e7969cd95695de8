namespace Orvane.Game;

/// <summary>The kind of a guild.</summary>
public enum KQ_GuildType
{
    beginner = 0,
    normal = 1,
}

/// <summary>How players join a guild.</summary>
public enum KQ_GuildRecruitType
{
    freedom = 0,
    request = 1,
    invite = 2,
}

/// <summary>A member's rank in the guild.</summary>
public enum KQ_GuildMemberPositionType
{
    member = 0,
    elder = 100,
    subowner = 200,
    owner = 255,
}

/// <summary>What a guild skill strengthens.</summary>
public enum KQ_GuildSkillKind
{
    WeaponBuff = 1,
    SubWeaponBuff = 2,
    ArmorBuff = 3,
    AccessoryBuff = 4,
    Count = 5,
}

/// <summary>A view of the guild screen; from 100 on it is for members.</summary>
public enum KQ_GuildInnerFrameKind
{
    Search = 0,
    Create = 1,
    Management = 100,
    Notice = 101,
    Battle = 102,
    Ranking = 103,
}
