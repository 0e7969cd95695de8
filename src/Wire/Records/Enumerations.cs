namespace P6NetCommon;

/// <summary>The three sessions; COUNT doubles as the world chat channel.</summary>
public enum GROUP_TYPE
{
    GAME_ROOM,
    CHAT_CHANNEL,
    CHAT_GUILD,
    COUNT,
}

/// <summary>The kind of a chat line or show-off notice.</summary>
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

/// <summary>What a show-off notice reports.</summary>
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

/// <summary>The sub-kind of a show-off notice.</summary>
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

/// <summary>The kinds of battle between players.</summary>
public enum PVP_TYPE
{
    NONE,
    TERRITORY,
    DOMINION,
    ARENA,
    COUNT,
}

/// <summary>What a play-key message asks for.</summary>
public enum PLAYKEY_ACTION
{
    NONE,
    GET,
    UPDATE,
    DELETE,
}

/// <summary>The mercenary rankings.</summary>
public enum MERCENARY_RANK_TYPE
{
    MER_WEEK,
    COM_WEEK,
    MER_TOTAL,
    COM_TOTAL,
}

/// <summary>The kind of a shared object; it travels as a byte.</summary>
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
