namespace Orvane.Game;

/// <summary>Values of the formula row for sending gold.</summary>
public enum KQ_SendGoldParamType
{
    /// <summary>The smallest amount. Players can send multiples of it.</summary>
    SG_Min,

    /// <summary>The fee for each smallest amount.</summary>
    SG_Fee,

    /// <summary>The largest amount.</summary>
    SG_Max,
}

/// <summary>Values of the formula row for the weakness after a revival.</summary>
public enum KQ_AfterEffectDebuffParamType
{
    AED_Time,
    AED_ReductionRate,
}

// Tuning values of features. They come from the formula table. If a row is missing or has too few values, each method
// returns a default.
public partial class KQ_FormulaData
{
    /// <summary>Factor of the stats of costumes.</summary>
    public static float GetCostumeRate() => Param(KQ_StatType.CostumeRate, 0, 0);

    /// <summary>The highest core level of costumes.</summary>
    public static int GetCostumeMaxCORE() => (int)Param(KQ_StatType.CostumeRate, 1, 0);

    /// <summary>Number of costumes whose stats a hero can use at the same time.</summary>
    public static int GetCostumeMaxCOUNT() => (int)Param(KQ_StatType.CostumeRate, 2, 0);

    /// <summary>Number of parts to which an element costume can give its element.</summary>
    public static int GetCostumeMaxCHEMI() => (int)Param(KQ_StatType.CostumeRate, 3, 0);

    /// <summary>
    /// Percentage by which a complete ancient set raises the chemistry, which is the bonus for gear that matches.
    /// </summary>
    public static float AncientSetPercent => GetChemiStatByAncientForce(iIndex: 0);

    /// <summary>Returns the chemistry bonus of a complete ancient set.</summary>
    /// <param name="iIndex">0 for percent, as texts show it. 1 for a factor, to compute with.</param>
    public static float GetChemiStatByAncientForce(int iIndex) =>
        Param(KQ_StatType.ChemiStatByAncientForce, iIndex, 10);

    /// <summary>The lowest and the highest grade of the items that the smithy suggests as material.</summary>
    public static KQ_ItemGradeType GetOrganizeMaterialsGrade(bool isMin) =>
        Params(KQ_StatType.OrganizeMaterialsGrade) is [var fMin, var fMax, ..]
            ? (KQ_ItemGradeType)(int)(isMin ? fMin : fMax)
            : KQ_ItemGradeType.none;

    /// <summary>
    /// The lowest and the highest chance of the lucky sign in the panel for reinforcing items, in percent.
    /// </summary>
    public static int[]? GetReinforceHiddenEffectRate() =>
        Params(KQ_StatType.ReinforceHiddenEffect) is [var fFirst, var fSecond, ..] ? [(int)fFirst, (int)fSecond] : null;

    /// <summary>
    /// Returns the seconds at which the timer of the lucky sign starts (0), or those at which it can appear (1).
    /// </summary>
    public static float GetReinforceHiddenEffectTime(int iSelect) =>
        Param(KQ_StatType.ReinforceHiddenEffectTime, iSelect, 2, iLeastCount: 2);

    /// <summary>Seconds until the next potion can be used.</summary>
    public static float GetPotionBasicCoolTime() => Param(KQ_StatType.PotionBasicCoolTime, 0, 2);

    /// <summary>Part of the whole overforce charge from which on a skill does more damage.</summary>
    public static float GetOverforceMinimum() => Param(KQ_StatType.OverForceMinimumDB, 0, 0);

    /// <summary>Health that a potion restores.</summary>
    public static float GetRecoveryAmountPerPotion() => Param(KQ_StatType.PotionBasicCoolTime, 1, 8000);

    /// <summary>Seconds for which a hero cannot be hurt after a revival.</summary>
    public static float GetImmotalTime() => Param(KQ_StatType.ImmotalTime, 0, 0, iExactCount: 1);

    /// <summary>Duration and strength of a weakness after a revival.</summary>
    public static float GetAfterEffectDebuffValue(KQ_AfterEffectDebuffParamType eParamType) =>
        Param(KQ_StatType.AftereffectInfo, (int)eParamType, 0, iExactCount: 2);

    /// <summary>Factor of the rewards for the result of a stage.</summary>
    public static float GetRewardRATE(KQ_StageResult eResult) =>
        eResult < KQ_StageResult.Count ? Param(KQ_StatType.RewardRate, (int)eResult, 0) : 0;

    /// <summary>Speed at which rewards are shown.</summary>
    public static float GetRewardSpeed() => Param(KQ_StatType.StageRewardSpeed, 0, 0);

    /// <summary>Percentage of a boss's health that a player must take to get a reward.</summary>
    public static float GetEnableGainRewardBossHP(KQ_StageType eType) =>
        Param(KQ_StatType.EnableGainRewardBossHP, (int)eType - 1, 0);

    /// <summary>Seconds between two repeated runs.</summary>
    public static float GetConsecutivelyExplorationWaittingTime() =>
        Param(KQ_StatType.ConsecutivelyExplorationWaittingTime, 0, 0, iExactCount: 1);

    /// <summary>Seconds until the player gets the next dungeon key.</summary>
    public static float GetKeyschargingTime() => Param(KQ_StatType.KeyChargingTime, 0, 3600);

    /// <summary>The lowest level at which a hero can send gold.</summary>
    public static int GetSendGoldMinimumLevel() => (int)Param(KQ_StatType.TrySendMinimumLevel, 0, 80, iExactCount: 1);

    /// <summary>Returns a value for sending gold: the smallest amount, the fee, or the largest amount.</summary>
    public static float GetSendGoldValue(KQ_SendGoldParamType eParamType) =>
        Param(KQ_StatType.SendGoldInfo, (int)eParamType, 0, iExactCount: 3);

    /// <summary>Price in odin for a message to all players.</summary>
    public static int GetServerMessageCost() => (int)Param(KQ_StatType.ServerMessageCost, 0, 50);

    /// <summary>Price in odin for a duel without a key.</summary>
    public static int GetArenaPlay_OdinPrice() => (int)Param(KQ_StatType.ArenaData, 0, 150);

    /// <summary>Seconds for which the arena looks for an opponent.</summary>
    public static float GetArenaMatchWaitTime() => (int)Param(KQ_StatType.ArenaData, 1, 5);

    /// <summary>Seconds for which an invitation to a duel can be accepted.</summary>
    public static float GetRTDuelWaitingTime() => Param(KQ_StatType.RTDuelInviteREQTime, 0, 0);

    /// <summary>Factor of the rewards for a difficulty of the Trial of Valour.</summary>
    public static float GetSubjugateDiffcultyByRate(KQ_Difficulty eDifficulty) =>
        Param(KQ_StatType.SubjugateDifficultyByRate, (int)eDifficulty, 1, iExactCount: 3);

    /// <summary>Factor of the rewards for a difficulty of the Battlefield.</summary>
    public static float GetBattlefieldDiffcultyBtRate(KQ_Difficulty eDifficulty) =>
        Param(KQ_StatType.BattlefieldDifficultyByRate, (int)eDifficulty, 1, iExactCount: 3);

    /// <summary>Number of defeated enemies after which a message praises the player.</summary>
    /// <param name="iSelect">0 for the first message, 1 for the second one.</param>
    public static float GetBattleFieldMessageKillCount(int iSelect) =>
        Param(KQ_StatType.BattleFieldMessageKillCount, iSelect, 0, iLeastCount: 2);

    /// <summary>The lowest level at which a hero can take part.</summary>
    public static float GetRealTimeRaidUseLimitLevel() => Param(KQ_StatType.RealTimeRaidRelation, 2, 50);

    /// <summary>Seconds for which a player waits for the others to arrive.</summary>
    public static float GetRealTimeRaidWaitTime() => Param(KQ_StatType.RealTimeRaidRelation, 0, 6);

    /// <summary>Seconds of the countdown before the raid starts.</summary>
    public static float GetRealTimeRaidStartCount() => Param(KQ_StatType.RealTimeRaidRelation, 1, 5);

    /// <summary>Seconds after a defeat until the player returns to the town.</summary>
    public static float GetRealTimeRaidReturnTownTime() => Param(KQ_StatType.RealTimeRaidRelation, 3, 10);

    /// <summary>Points for defeating a player.</summary>
    public static int GetMeleeBasicKillPoint() => (int)Param(KQ_StatType.MeleePoint, 0, 145);

    /// <summary>Points for doing damage.</summary>
    public static float GetMeleeDamagePonit() => Param(KQ_StatType.MeleePoint, 1, 5);

    /// <summary>Additional points for each player defeated in a row.</summary>
    public static int GetMeleeContinuityKillPoint() => (int)Param(KQ_StatType.MeleeKillContinuityPoint, 0, 5);

    /// <summary>Number of players defeated in a row from which the points grow faster.</summary>
    public static int GetMeleeContinuityKillLimitLevel() => (int)Param(KQ_StatType.MeleeKillContinuityPoint, 2, 10);

    /// <summary>Exponent by which the points then grow with each further player.</summary>
    public static float GetMeleeContinuityKillRate() => Param(KQ_StatType.MeleeKillContinuityPoint, 3, 1.2f);

    /// <summary>The most points for defeating a player.</summary>
    public static int GetMeleeMaxKillPoint() => (int)Param(KQ_StatType.MeleeKillContinuityPoint, 1, 150);

    /// <summary>Points that fill a reward box.</summary>
    public static float GetRewardMeleeBoxPoint() => Param(KQ_StatType.MeleeBetting, 1, 6000);

    /// <summary>Seconds for bets before a round.</summary>
    public static float GetMeleeBettingTime() => Param(KQ_StatType.MeleeBetting, 0, 5);

    /// <summary>Price in gold for offering one unit of an ancient resource.</summary>
    public static float GetAncientResourceGold() => Param(KQ_StatType.AncientResourceGold, 0, 20000);

    /// <summary>Seconds after the start of a stage until the ancient skill can be used.</summary>
    public static float GetAncientSkillAheadCoolTime() => Param(KQ_StatType.AncientGroupTime, 0, 60);

    /// <summary>Seconds for which all skills are blocked after the ancient skill was used.</summary>
    public static float GetAncientSkillGroupCoolTime() => Param(KQ_StatType.AncientGroupTime, 1, 15);

    /// <summary>Returns the highest level of the ancient skill.</summary>
    /// <param name="iIndex">0 for the first limit, 1 for the final one.</param>
    public static float GetAncientActiveLevelMAX(int iIndex) =>
        iIndex is 0 or 1 ? Param(KQ_StatType.AncientCategoryPassive, iIndex + 2, 0) : 0;

    /// <summary>Levels of the active skill that each level of a passive skill unlocks.</summary>
    public static float GetAncientActiveUpgradeCOUNT() => Param(KQ_StatType.AncientCategoryPassive, 0, 2);

    /// <summary>The highest level of the passive skill of an ancient category.</summary>
    public static float GetAncientCategoryPassiveLevelMAX() => Param(KQ_StatType.AncientCategoryPassive, 1, 5);

    /// <summary>Percent by which each level of the last passive skill shortens cooldowns.</summary>
    public static float GetAncientFinalPassiveCoolTimeCOUNT() => Param(KQ_StatType.AncientFinalPassive, 0, 1);

    /// <summary>How much of an ancient soul the ten items of its set complete, from 0 to 1.</summary>
    public static float GetAncientSoulItemRatio() => Param(KQ_StatType.AncientSoulBuffApplyRatio, 3, 0.5f);

    /// <summary>How much of an ancient soul offered resources can complete, from 0 to 1.</summary>
    public static float GetAncientSoulTributeRatio() => Param(KQ_StatType.AncientSoulBuffApplyRatio, 0, 0.5f);

    /// <summary>Number of offered resources that are required.</summary>
    public static float GetAncientSoulTributeCompleteCount() => Param(KQ_StatType.AncientSoulBuffApplyRatio, 2, 6000);

    /// <summary>The largest share of the required resources that counts, from 0 to 1.</summary>
    public static float GetAncientSoulBuffTributeMaxRatio() => Param(KQ_StatType.AncientSoulBuffApplyRatio, 1, 0.9f);

    /// <summary>Strength of the soul's buff at the beginning, from 0 to 1.</summary>
    public static float GetAncientSoulBuffBasicRatio() => Param(KQ_StatType.AncientSoulBuffGrow, 1, 0.1f);

    /// <summary>Additional strength of the buff when the soul is complete.</summary>
    public static float GetAncientSoulBuffCompleteRatio() => Param(KQ_StatType.AncientSoulBuffGrow, 2, 0.2f);

    /// <summary>The highest strength of the buff.</summary>
    public static float GetAncientSoulBuffMaxRatio() => Param(KQ_StatType.AncientSoulBuffGrow, 0, 0.3f);

    /// <summary>Seconds for which the buff of an ancient soul lasts.</summary>
    public static float GetAncientSoulBuffApplyTime() => Param(KQ_StatType.ChemiStatByAncientForce, 2, 3600);

    /// <summary>Seconds until the buff of an ancient soul can be used again.</summary>
    public static float GetAncientSoulBuffCoolTime() => Param(KQ_StatType.ChemiStatByAncientForce, 3, 7200);

    /// <summary>Returns the values of a row. Returns an empty span if there is no such row.</summary>
    public static ReadOnlySpan<float> Params(KQ_StatType eFormula) => GetFormulaData(eFormula)?.m_vParam;

    /// <summary>Returns a value of a row, or the default if the row does not have it.</summary>
    /// <param name="iLeastCount">The row must have at least this many values, or the default is returned.</param>
    /// <param name="iExactCount">The row must have exactly this many values, or the default is returned.</param>
    private static float Param(
        KQ_StatType eFormula,
        int iIndex,
        float fDefault,
        int iLeastCount = 0,
        int? iExactCount = null
    )
    {
        var vValues = Params(eFormula);
        bool hasEnough = vValues.Length >= iLeastCount;
        bool hasExactCount = iExactCount == null || vValues.Length == iExactCount;
        bool isInRange = iIndex >= 0 && iIndex < vValues.Length;
        return hasEnough && hasExactCount && isInRange ? vValues[iIndex] : fDefault;
    }
}
