namespace Orvane.Game;

/// <summary>The kind of a guild.</summary>
public enum KQ_GuildType
{
    beginner = 0,
    normal = 1,
    count = 2,
}

/// <summary>How players join a guild.</summary>
public enum KQ_GuildRecruitType
{
    freedom = 0,
    request = 1,
    invite = 2,
    count = 3,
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
    InnerFrameNone = 255,
}

/// <summary>The ids of the basic guild values.</summary>
public enum KQ_GuildBasicType
{
    None,
    MaxinumMember,
    CreatePrice,
    TryJoinRequireStage,
    TryCreateRequireStage,
    AfterSecedeCoolTime,
    GuildNameMinLen,
    GuildNameMaxlen,
    GuildSkillResetPrice,
    GuildDescriptionMaxLen,
    ChangeInfoPerDayNumberOfTimes,
    GuildBasicSkillPoint,
    GuildInviterelation001,
    GuildInviterelation002,
    Count,
}

/// <summary>The ways in which a member earns guild experience.</summary>
public enum KQ_GuildMethodType
{
    None,
    plunder,
    mission,
    territory,
    Count,
}

/// <summary>Whether a guild skill grows with the guild's grade or is bought with points.</summary>
public enum KQ_GuildSkillType
{
    Automatic,
    Manual,
    Count,
}

/// <summary>The four choices that make a guild's symbol.</summary>
public enum KQ_GuildSymbolPartType
{
    Mark,
    Mark_color,
    Frame,
    Frame_color,
    Count,
}

/// <summary>What a guild asks of those who want to join.</summary>
public enum KQ_GuildRecruitCondition
{
    Recruit_Type,
    Recruit_Level,
    Count,
}

/// <summary>Whether a position in the guild has a right.</summary>
public enum KQ_AuthorityType
{
    Impossible,
    Possible,
}

/// <summary>The rights that a position may have.</summary>
public enum KQ_GuildAuthorityType
{
    AccpetOrRefuse,
    Position,
    Ban,
    Setting,
    Count,
}

/// <summary>What a row of a list of guilds shows and offers.</summary>
public enum KQ_GuildListItemType
{
    Basic,
    Invite,
    RequestCancel,
    GuildRanking,
    TerriRanking,
    TerriRankingState,
    PlunderBronze,
    PlunderMaster,
    BronzeTeamInfo,
    PlunderRanking,
    Count,
}

/// <summary>Why a player is listed: he has asked to join, or he is a friend who can be invited.</summary>
public enum KQ_GuildPlayerListItemType
{
    Request_mgr,
    Invite,
    Count,
}

/// <summary>A pinned entry of the board, or a plain one.</summary>
public enum KQ_GuildNoticeType
{
    Notice,
    Normal,
}

/// <summary>Writing or deleting an entry of the board.</summary>
public enum KQ_GuildNoticeAction
{
    Entry,
    Remove,
}

/// <summary>
/// What a notice on the guild's session tells of. These are not the numbers of the web calls' actions.
/// </summary>
public enum KQ_GuildCSAction : byte
{
    join,
    secede,
    position,
    level,
    skillreset,
    skillup,
    KickOut,
    Attack,
    CoreGen,
    CoreAlive,
    LeagueChange,

    /// <summary>The value is the number of players who wait to be taken in.</summary>
    requests,

    /// <summary>The target has posted on the board, or deleted there.</summary>
    posts,

    /// <summary>The guild of that name asks the player to join.</summary>
    invited,

    /// <summary>
    /// The target, if any, has earned some: what he has now stands in the seconds, what the guild has in the value.
    /// </summary>
    honour,
}

/// <summary>The actions of "kq_guild_save_invite". To refuse one's own request is to take it back.</summary>
public enum GuildInviteAction : byte
{
    Refuse,
    Ask,
    Invite,
    Accept,
}

/// <summary>The actions of "kq_guild_save_member". To remove oneself is to leave.</summary>
public enum GuildMemberAction : byte
{
    Appoint = 1,
    RaiseSkill,
    Remove,
    ResetSkills,
    Succeed,
}
