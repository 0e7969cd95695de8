namespace P6NetCommon;

/// <summary>
/// The three sessions that a client has at the same time. COUNT also stands for the chat of the whole world.
/// </summary>
public enum GROUP_TYPE
{
    GAME_ROOM,
    CHAT_CHANNEL,
    CHAT_GUILD,
    COUNT,
}

/// <summary>The kind of a chat line or announcement. It decides how the line looks.</summary>
public enum SHOW_TYPE
{
    None,
    Info,
    Char,
    Item,
    Skill,
    Announce,
    QA,
    Guild,
    Resource,
    ChatBan,
    BMInfo,
    Friend,
    Count,
}

/// <summary>What a player has done to earn an announcement in the chat.</summary>
public enum SHOW_ACTION_TYPE
{
    None,
    Pick,
    Mix,
    Advancement,
    Achieve,
    Raid,
    Kaya,
    MysteryBox,
    Territory,
    Plunder,
    BattleField,
    Conquest,
    MiniGame,
    Melee,
    Count,
}

/// <summary>Details of an announcement, such as which change of a guild it reports.</summary>
public enum SHOW_KIND
{
    Level,
    Grade,
    MMO,
    Guild_Join,
    Guild_Leave,
    Guild_KickOut,
    Guild_Position,
    Guild_SkillReset,
    Guild_SkillUp,
    Guild_Attack,
    Guild_Help,
    Reinforce_level,
    Guild_Core,
    Guild_CoreAlive,
    FriendNotify,
    Count,
}

/// <summary>The kinds of fights between players.</summary>
public enum PVP_TYPE
{
    NONE,
    TERRITORY,
    DOMINION,
    ARENA,
    COUNT,
}

/// <summary>What a <see cref="CS_PLAYKEY"/> message asks for.</summary>
public enum PLAYKEY_ACTION
{
    NONE,
    GET,
    UPDATE,
    DELETE,
}

/// <summary>The mercenary rankings: of mercenaries and of their employers, for a week and in total.</summary>
public enum MERCENARY_RANK_TYPE
{
    MER_WEEK,
    COM_WEEK,
    MER_TOTAL,
    COM_TOTAL,
}

/// <summary>The kind of a shared object. Messages store it as a byte.</summary>
public enum KQ_NetOBJType
{
    None,
    MainUI,
    Unit,
    Char,
    Trigger,
    Action,
    Count,
}
