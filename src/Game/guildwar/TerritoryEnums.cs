namespace Orvane.Game;

/// <summary>Settings of the guild war. The values are the ids of their table rows.</summary>
public enum KQ_GuildTerritoryBasicType
{
    None,
    OneWaveClearPoint,
    WaveStep,
    PartyLimit,
    InviteCooltime,
    RevivalCost,
    ObjectDestroyPoint,
    ContributionCutline,
    ObjectDestroyContributionPoint,
    TeamEntryLimit,
    WeeklyRankCalculateTime,
    UnRankingCutline,
    UnRankingReward,
    TopGuildOccupyTime,
    DailyPlunderReward,
    ObjectDestroyPoint_WeekDay,
    ObjectDestroyContributionPoint_WeekDay,
    DailyPlunderCalcTime,
    MysteryKeyExchangePointValue,
    DailyPlunderAttackPoint,
    DailyPlunderObjectAttackPoint,
    DailyPlunderObjectDestroyPoint,
    WeeklyIndividualRankCalculateTime,
    DefenderHitBattlePoint,
    IntruderHitBattlePoint,
    IntruderKillBattlePoint,
    PlunderPointExchangeResultValue,
    DamageRateWaiting300,
    DamageRateWaiting600,
    DamageRate150,
    DamageRate200,
    PlunderRedTeamRevivalSecond,
    DestroyGuildCoreMinusPoint,
    GuildCoreAlivePointTime,
    GuildCoreAlivePoint,
    PlunderCampingKickoutTime,
    Count,
}

/// <summary>Kinds of weekly territory rewards.</summary>
public enum KQ_WeeklyRewardType
{
    Gold,
    Odin,
    Fame,
    None,
}

/// <summary>Leagues of the plunder. In the bronze league, several guilds form a team.</summary>
public enum KQ_GuildLeague
{
    None,
    Bronze,
    Master,
}
