namespace Orvane.Game;

/// <summary>The service with which the player signs in. "device" means that they play without a sign-in.</summary>
public enum KQ_AccountType : byte
{
    device = 0,
    google = 1,
    apple = 2,
    kakao = 3,
    havrin = 4,
    count = 5,
}

/// <summary>The tables of an account's data, as the service sends them.</summary>
public enum KQ_TableType : byte
{
    Account = 1,
    Resource = 2,
    Character = 3,
    Inventory = 4,
    Stage = 5,
    Skill = 6,
    Mission = 7,
    Ancient = 8,
    Mercenary = 9,
}

/// <summary>The size of the icons in the inventory.</summary>
public enum KQ_InventoryIconType : byte
{
    big = 0,
    small = 1,
}

/// <summary>The phase of a battle that opens at fixed times, such as the Trial of Valour.</summary>
public enum KQ_BattleStatusType
{
    normal = 0,
    ready = 1,
    start = 2,
    addition = 3,
    reward = 4,
    count = 5,
}

/// <summary>The phase of the Free Fight Field.</summary>
public enum KQ_FreeFightStatusType
{
    normal = 0,
    ready = 1,
    start = 2,
    count = 3,
}

/// <summary>The kind of guild war that is open now.</summary>
public enum KQ_GuildWarState
{
    Nothing = 0,
    Territory = 1,
    Plunder = 2,
}
