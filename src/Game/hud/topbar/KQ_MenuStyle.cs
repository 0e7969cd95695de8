namespace Orvane.Game;

/// <summary>Determines the title of the top bar and which of its parts are shown.</summary>
public enum KQ_MenuStyle
{
    Inventory,
    Skill,
    Shop,
    StageSelect,
    StagePrepare,
    Lobby,
    Book,
    UserInfo,
    Friend,
    FriendInfoClose,
    DaliyDungeonPrepare,
    KayaPrepare,
    RaidDungeonPrepare,
    RaidDungeonClose,
    ArenaPrepare,
    ArenaUserDetialInfo,
    SubjugatePrepare,
    BattlefieldPrepare,
    Guild,
    GuildUserInfo,
    RankingInfoPrepare,
    RankingInfoClose,
    ChemiPackage,
    HallOfHonor,
    PersonalRank,
    RealTimeRaid,
    RealTimeRaidUserInfo,
    CostumeShop,
    AncientForce,
    None = 255,
}

/// <summary>Screens that have a shortcut button in the top bar, from left to right.</summary>
public enum KQ_CurrnetSceneMark
{
    Inven,
    Achieve,
    Skill,
    Shop,
    None,
}
