namespace Orvane.Game;

/// <summary>Which parts of the top bar a screen shows, and under which title.</summary>
public enum KQ_MenuStyle
{
    Inventory, Skill, Shop, StageSelect, StagePrepare, Lobby, Book, UserInfo, Friend, FriendInfoClose,
    DaliyDungeonPrepare, KayaPrepare, RaidDungeonPrepare, RaidDungeonClose, ArenaPrepare, ArenaUserDetialInfo, SubjugatePrepare,
    BattlefieldPrepare, Guild, GuildUserInfo,
    RankingInfoPrepare, RankingInfoClose, ChemiPackage, HallOfHonor, PersonalRank, RealTimeRaid, RealTimeRaidUserInfo, CostumeShop,
    AncientForce,
    None = 255,
}

/// <summary>The screens that the bar's shortcuts lead to, in the order of their buttons.</summary>
public enum KQ_CurrnetSceneMark
{
    Inven,
    Achieve,
    Skill,
    Shop,
    None,
}
