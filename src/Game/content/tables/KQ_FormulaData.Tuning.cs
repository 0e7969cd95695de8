namespace Orvane.Game;

/// <summary>The parameters of the gold-sending row.</summary>
public enum KQ_SendGoldParamType
{
    SG_Min,
    SG_Fee,
    SG_Max,
}

/// <summary>The parameters of the after-effect row.</summary>
public enum KQ_AfterEffectDebuffParamType
{
    AED_Time,
    AED_ReductionRate,
}

// The tuning values that features keep in the formula table. Each has a default for a missing or too short row.
public partial class KQ_FormulaData
{
    public static float GetRewardMeleeBoxPoint() => Param(KQ_StatType.MeleeBetting, 1, 6000);

    public static float GetMeleeBettingTime() => Param(KQ_StatType.MeleeBetting, 0, 5);

    public static int GetMeleeContinuityKillPoint() => (int)Param(KQ_StatType.MeleeKillContinuityPoint, 0, 5);

    public static int GetMeleeMaxKillPoint() => (int)Param(KQ_StatType.MeleeKillContinuityPoint, 1, 150);

    public static int GetMeleeContinuityKillLimitLevel() => (int)Param(KQ_StatType.MeleeKillContinuityPoint, 2, 10);

    public static float GetMeleeContinuityKillRate() => Param(KQ_StatType.MeleeKillContinuityPoint, 3, 1.2f);

    public static float GetMeleeDamagePonit() => Param(KQ_StatType.MeleePoint, 1, 5);

    public static int GetMeleeBasicKillPoint() => (int)Param(KQ_StatType.MeleePoint, 0, 145);

    public static float GetAncientResourceGold() => Param(KQ_StatType.AncientResourceGold, 0, 20000);

    public static float GetAncientSkillGroupCoolTime() => Param(KQ_StatType.AncientGroupTime, 1, 15);

    public static float GetAncientSkillAheadCoolTime() => Param(KQ_StatType.AncientGroupTime, 0, 60);

    public static float GetAncientActiveUpgradeCOUNT() => Param(KQ_StatType.AncientCategoryPassive, 0, 2);

    public static float GetAncientCategoryPassiveLevelMAX() => Param(KQ_StatType.AncientCategoryPassive, 1, 5);

    public static float GetAncientFinalPassiveCoolTimeCOUNT() => Param(KQ_StatType.AncientFinalPassive, 0, 1);

    public static float GetAncientSoulBuffApplyTime() => Param(KQ_StatType.ChemiStatByAncientForce, 2, 3600);

    public static float GetAncientSoulBuffCoolTime() => Param(KQ_StatType.ChemiStatByAncientForce, 3, 7200);

    public static float GetAncientSoulTributeRatio() => Param(KQ_StatType.AncientSoulBuffApplyRatio, 0, 0.5f);

    public static float GetAncientSoulBuffTributeMaxRatio() => Param(KQ_StatType.AncientSoulBuffApplyRatio, 1, 0.9f);

    public static float GetAncientSoulTributeCompleteCount() => Param(KQ_StatType.AncientSoulBuffApplyRatio, 2, 6000);

    public static float GetAncientSoulItemRatio() => Param(KQ_StatType.AncientSoulBuffApplyRatio, 3, 0.5f);

    public static float GetAncientSoulBuffMaxRatio() => Param(KQ_StatType.AncientSoulBuffGrow, 0, 0.3f);

    public static float GetAncientSoulBuffBasicRatio() => Param(KQ_StatType.AncientSoulBuffGrow, 1, 0.1f);

    public static float GetAncientSoulBuffCompleteRatio() => Param(KQ_StatType.AncientSoulBuffGrow, 2, 0.2f);

    public static float GetPotionBasicCoolTime() => Param(KQ_StatType.PotionBasicCoolTime, 0, 2);

    public static float GetRecoveryAmountPerPotion() => Param(KQ_StatType.PotionBasicCoolTime, 1, 8000);

    public static float GetCostumeRate() => Param(KQ_StatType.CostumeRate, 0, 0);

    public static int GetCostumeMaxCORE() => (int)Param(KQ_StatType.CostumeRate, 1, 0);

    public static int GetCostumeMaxCOUNT() => (int)Param(KQ_StatType.CostumeRate, 2, 0);

    public static int GetCostumeMaxCHEMI() => (int)Param(KQ_StatType.CostumeRate, 3, 0);

    public static int GetServerMessageCost() => (int)Param(KQ_StatType.ServerMessageCost, 0, 50);

    public static float GetRealTimeRaidWaitTime() => Param(KQ_StatType.RealTimeRaidRelation, 0, 6);

    public static float GetRealTimeRaidStartCount() => Param(KQ_StatType.RealTimeRaidRelation, 1, 5);

    public static float GetRealTimeRaidUseLimitLevel() => Param(KQ_StatType.RealTimeRaidRelation, 2, 50);

    public static float GetRealTimeRaidReturnTownTime() => Param(KQ_StatType.RealTimeRaidRelation, 3, 10);

    public static int GetSendGoldMinimumLevel() => (int)Param(KQ_StatType.TrySendMinimumLevel, 0, 80, iExactCount: 1);

    public static float GetImmotalTime() => Param(KQ_StatType.ImmotalTime, 0, 0, iExactCount: 1);

    public static float GetConsecutivelyExplorationWaittingTime() =>
        Param(KQ_StatType.ConsecutivelyExplorationWaittingTime, 0, 0, iExactCount: 1);

    public static int GetArenaPlay_OdinPrice() => (int)Param(KQ_StatType.ArenaData, 0, 150);

    public static float GetKeyschargingTime() => Param(KQ_StatType.KeyChargingTime, 0, 3600);

    public static float GetRewardSpeed() => Param(KQ_StatType.StageRewardSpeed, 0, 0);

    public static float GetRTDuelWaitingTime() => Param(KQ_StatType.RTDuelInviteREQTime, 0, 0);

    public static float GetArenaMatchWaitTime() => (int)Param(KQ_StatType.ArenaData, 1, 5);

    public static float GetChemiStatByAncientForce(int iIndex) =>
        Param(KQ_StatType.ChemiStatByAncientForce, iIndex, 10);

    public static float GetEnableGainRewardBossHP(KQ_StageType eType) =>
        Param(KQ_StatType.EnableGainRewardBossHP, (int)eType - 1, 0);

    public static KQ_ItemGradeType GetOrganizeMaterialsGrade(bool isMin) =>
        Params(KQ_StatType.OrganizeMaterialsGrade) is [var fMin, var fMax, ..]
            ? (KQ_ItemGradeType)(int)(isMin ? fMin : fMax)
            : KQ_ItemGradeType.none;

    public static float GetAncientActiveLevelMAX(int iIndex) =>
        iIndex is 0 or 1 ? Param(KQ_StatType.AncientCategoryPassive, iIndex + 2, 0) : 0;

    public static int[]? GetReinforceHiddenEffectRate() =>
        Params(KQ_StatType.ReinforceHiddenEffect) is [var fFirst, var fSecond, ..] ? [(int)fFirst, (int)fSecond] : null;

    public static float GetReinforceHiddenEffectTime(int iSelect) =>
        Param(KQ_StatType.ReinforceHiddenEffectTime, iSelect, 2, iLeastCount: 2);

    public static float GetBattleFieldMessageKillCount(int iSelect) =>
        Param(KQ_StatType.BattleFieldMessageKillCount, iSelect, 0, iLeastCount: 2);

    public static float GetSendGoldValue(KQ_SendGoldParamType eParamType) =>
        Param(KQ_StatType.SendGoldInfo, (int)eParamType, 0, iExactCount: 3);

    public static float GetAfterEffectDebuffValue(KQ_AfterEffectDebuffParamType eParamType) =>
        Param(KQ_StatType.AftereffectInfo, (int)eParamType, 0, iExactCount: 2);

    public static float GetBattlefieldDiffcultyBtRate(KQ_Difficulty eDifficulty) =>
        Param(KQ_StatType.BattlefieldDifficultyByRate, (int)eDifficulty, 1, iExactCount: 3);

    public static float GetSubjugateDiffcultyByRate(KQ_Difficulty eDifficulty) =>
        Param(KQ_StatType.SubjugateDifficultyByRate, (int)eDifficulty, 1, iExactCount: 3);

    public static float GetRewardRATE(KQ_StageResult eResult) =>
        eResult < KQ_StageResult.Count ? Param(KQ_StatType.RewardRate, (int)eResult, 0) : 0;

    /// <summary>The parameters of a row; empty when it is missing.</summary>
    public static ReadOnlySpan<float> Params(KQ_StatType eFormula) => GetFormulaData(eFormula)?.m_vParam;

    private static float Param(
        KQ_StatType eFormula,
        int iIndex,
        float fDefault,
        int iLeastCount = 0,
        int? iExactCount = null
    )
    {
        var vParam = Params(eFormula);
        bool bFits = vParam.Length >= iLeastCount && vParam.Length == (iExactCount ?? vParam.Length);
        return bFits && (uint)iIndex < vParam.Length ? vParam[iIndex] : fDefault;
    }
}
