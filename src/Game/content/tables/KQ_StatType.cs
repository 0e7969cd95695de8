namespace Orvane.Game;

/// <summary>
/// The rows of the formula table. The first 38 are the stats of heroes and items. From 100 on, they are tuning values
/// of features. The id of a row is the value of the enum plus 1.
/// </summary>
public enum KQ_StatType
{
    /// <summary>Attack.</summary>
    AP = 0,

    /// <summary>Defence.</summary>
    DP = 1,

    /// <summary>Health.</summary>
    HP = 2,

    /// <summary>Accuracy.</summary>
    AL = 3,

    /// <summary>Evasion.</summary>
    DL = 4,

    /// <summary>Attack speed.</summary>
    AS = 5,

    /// <summary>Chance of critical hits.</summary>
    CriticalAL = 6,

    /// <summary>Chance to avoid critical hits.</summary>
    CriticalDL = 7,

    /// <summary>Movement speed.</summary>
    MS = 8,

    /// <summary>Number of basic stats, from which all others are computed.</summary>
    BasicCount = 9,
    CriticalAP = 9,
    CriticalDP = 10,
    ElementAP = 11,
    ExtraAP = 12,
    PierceAP = 13,
    BloodAP = 14,
    ElementDP = 15,
    ExtraDP = 16,
    PierceDP = 17,
    BloodDP = 18,
    Recover = 19,
    ExtraHP = 20,
    ExtraMS = 21,
    ExtraAS = 22,
    SS = 23,
    SkillAP = 24,
    SkillDP = 25,
    ReflectAP = 26,
    ReflectDP = 27,
    KnockDownAP = 28,
    DisorderAP = 29,
    StunAP = 30,
    KnockDownDP = 31,
    DisorderDP = 32,
    StunDP = 33,
    pvpAP = 34,
    pvpDP = 35,
    pveAP = 36,
    pveDP = 37,
    Count = 38,
    LC = 100,
    RewardRate = 101,
    HR = 102,
    CriticalHR = 103,
    DI = 104,
    CriticalDI = 105,
    ElementDI = 106,
    PierceDI = 107,
    BloodDI = 108,
    ReflectDI = 109,
    DropExpI = 110,
    DropGoldI = 111,
    RewardExpI = 112,
    RewardGoldI = 113,
    DB = 114,
    CriticalDB = 115,
    ElementDB = 116,
    PierceDB = 117,
    BloodDB = 118,
    ReflectDB = 119,
    DropExpB = 120,
    DropGoldB = 121,
    RewardExpB = 122,
    RewardGoldB = 123,
    OptionRateLimit = 124,
    OptionPerforRate = 125,
    OverForceMinimumDB = 126,
    InvenFirstLevel = 127,
    KeyChargingTime = 128,
    ArenaData = 129,
    SubjugateDifficultyByRate = 130,
    BattlefieldDifficultyByRate = 131,
    StageRewardSpeed = 132,
    RTDuelInviteREQTime = 133,
    SendGoldInfo = 134,
    AftereffectInfo = 135,
    ImmotalTime = 136,
    ConsecutivelyExplorationWaittingTime = 137,
    TrySendMinimumLevel = 138,
    CostumeRate = 139,
    ServerMessageCost = 140,
    ReinforceHiddenEffect = 141,
    ReinforceHiddenEffectTime = 142,
    EnableGainRewardBossHP = 143,
    RealTimeRaidRelation = 144,
    BattleFieldMessageKillCount = 145,
    PotionBasicCoolTime = 146,
    ChemiStatByAncientForce = 147,
    AncientGroupTime = 148,
    AncientResourceGold = 149,
    OrganizeMaterialsGrade = 150,
    TryNextStage = 151,
    AncientCategoryPassive = 152,
    AncientFinalPassive = 153,
    AncientSoulBuffApplyRatio = 154,
    AncientSoulBuffGrow = 155,
    MeleePoint = 156,
    MeleeKillContinuityPoint = 157,
    MeleeBetting = 158,
    None = 255,
}
