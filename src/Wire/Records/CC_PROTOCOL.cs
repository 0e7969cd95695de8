namespace P6NetCommon;

/// <summary>
/// The kinds of records that players send each other. A wrapper message stores this number as its sub id.
/// </summary>
public enum CC_PROTOCOL
{
    CC_NONE = 0,
    CC_CHAT = 1,
    CC_ENTER = 2,
    CC_JOYCMD = 3,
    CC_RUN_TO = 4,
    CC_CHAR_TRIGGER = 5,
    CC_TRIGGER = 6,
    CC_CHAR_ACTION = 7,
    CC_ACTION = 8,
    CC_CHAR_UNIT = 9,
    CC_UNIT = 10,
    CC_FIXLOCATION = 11,
    CC_ARENAGIVEUP = 12,
    CC_BATTLEFIELDINFO = 13,
    CC_NOACTIONINFO = 14,
    CC_EQUIPITEMINFO = 15,
    CC_REALTIMERAIDREWARD = 16,
    CC_GUILD_LEAGUE = 17,
    CC_SUBJUGATE_INFO = 18,
    CC_MERCENARYSTATE = 19,
    CC_MERCENARY_TITLE = 20,
    CC_FREE_FIGHT_DATA = 21,
    CC_MELEE_WATCH = 22,
    CC_MELEE_BATTLE_REQUEST = 23,
    CC_MELEE_BATTLE_REQUEST_REPLY = 24,
}
