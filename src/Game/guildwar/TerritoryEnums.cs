namespace Orvane.Game;

/// <summary>The ids of the territory war's values.</summary>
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

/// <summary>What a weekly territory reward pays.</summary>
public enum KQ_WeeklyRewardType
{
    Gold,
    Odin,
    Fame,
    None,
}

/// <summary>The leagues of the plunder ranking.</summary>
public enum KQ_GuildLeague
{
    None,
    Bronze,
    Master,
}
