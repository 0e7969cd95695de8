namespace Orvane.Game;

/// <summary>Kind of a guild. New guilds are always of the normal kind.</summary>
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

/// <summary>Position of a member in the guild. A higher value has more rights.</summary>
public enum KQ_GuildMemberPositionType
{
    member = 0,
    elder = 100,
    subowner = 200,
    owner = 255,
}

/// <summary>The guild skills. Each gives members more experience when they level up one kind of item.</summary>
public enum KQ_GuildSkillKind
{
    WeaponBuff = 1,
    SubWeaponBuff = 2,
    ArmorBuff = 3,
    AccessoryBuff = 4,
    Count = 5,
}

/// <summary>
/// Tabs of the guild screen. Players without a guild see the tabs below 100, members the tabs from 100 on.
/// </summary>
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

/// <summary>IDs of the rows in the table of basic guild values, such as prices and limits.</summary>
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

/// <summary>Activities that earn guild experience.</summary>
public enum KQ_GuildMethodType
{
    None,
    plunder,
    mission,
    territory,
    Count,
}

/// <summary>Automatic skills rise with the guild's grade. Manual skills are bought with skill points.</summary>
public enum KQ_GuildSkillType
{
    Automatic,
    Manual,
    Count,
}

/// <summary>
/// The four choices that make up a guild's symbol. The order is also the order of the bytes in a symbol ID.
/// </summary>
public enum KQ_GuildSymbolPartType
{
    Mark,
    Mark_color,
    Frame,
    Frame_color,
    Count,
}

/// <summary>Conditions that a guild sets for new members.</summary>
public enum KQ_GuildRecruitCondition
{
    Recruit_Type,
    Recruit_Level,
    Count,
}

/// <summary>Says whether a position in the guild has a certain right.</summary>
public enum KQ_AuthorityType
{
    Impossible,
    Possible,
}

/// <summary>Rights that a position in the guild can have.</summary>
public enum KQ_GuildAuthorityType
{
    AccpetOrRefuse,
    Position,
    Ban,
    Setting,
    Count,
}

/// <summary>
/// Kinds of rows in the lists of guilds. The kind determines what a row shows and which buttons it has.
/// </summary>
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

/// <summary>
/// Reason why a player is listed: they have asked to join the guild, or they are a friend who can be invited.
/// </summary>
public enum KQ_GuildPlayerListItemType
{
    Request_mgr,
    Invite,
    Count,
}

/// <summary>Kind of a post on the guild's board: pinned to the top, or normal.</summary>
public enum KQ_GuildNoticeType
{
    Notice,
    Normal,
}

/// <summary>What a request does on the guild's board: add a post, or delete one.</summary>
public enum KQ_GuildNoticeAction
{
    Entry,
    Remove,
}

/// <summary>
/// Says what has happened in a guild message between client and service. These numbers differ from those of
/// <see cref="GuildMemberAction"/> and <see cref="GuildInviteAction"/>.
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

    /// <summary>Join requests have changed. The value is the number of players who are waiting for a reply.</summary>
    requests,

    /// <summary>The target player has added or deleted a post on the guild's board.</summary>
    posts,

    /// <summary>A guild, whose name is in the message, has invited the player.</summary>
    invited,

    /// <summary>
    /// The guild has earned honour. The value is the guild's new honour. If a member has earned it, the target is that
    /// member, and the field for seconds contains their new honour.
    /// </summary>
    honour,
}

/// <summary>Actions of "kq_guild_save_invite". A player who refuses their own request withdraws it.</summary>
public enum GuildInviteAction : byte
{
    Refuse,
    Ask,
    Invite,
    Accept,
}

/// <summary>Actions of "kq_guild_save_member". A member who removes themselves leaves the guild.</summary>
public enum GuildMemberAction : byte
{
    Appoint = 1,
    RaiseSkill,
    Remove,
    ResetSkills,
    Succeed,
}
