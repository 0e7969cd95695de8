namespace Orvane.Game;

/// <summary>One difficulty of the training game.</summary>
[ChartRow(KQ_ChartType.MiniGame)]
public class KQ_MiniGameData : KQ_ChartData
{
    public byte a_btClearCount { get; private set; }
    public float a_fBonusRate { get; private set; }
    public float a_fEmptyRate { get; private set; }
    public float a_fNormalRate { get; private set; }
    public float a_fPauseRate { get; private set; }
    public float a_fSpawn { get; private set; }
    public int a_iClearScore { get; private set; }
    public float a_fGradeRate { get; private set; }
    public float a_fRewardRate { get; private set; }
    public float a_fSpawnRate { get; private set; }
    public float a_fSpeedRate { get; private set; }

    /// <summary>The hardest grade that so many clears have opened.</summary>
    public static KQ_MiniGameData? GradeAfter(int iClears) => Enumerable.Range(1, (int)KQ_MiniGameLevelType.hard)
        .Select(iID => KQ_GlobalChartMGR.a_inst.GetData<KQ_MiniGameData>(KQ_ChartType.MiniGame, iID))
        .LastOrDefault(vRow => vRow?.a_btClearCount <= iClears);

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_btClearCount = KQ_JSONCtrl.GetBYTE(vData, "btClearCount");
        a_fBonusRate = KQ_JSONCtrl.GetFLOAT(vData, "fBonusRate");
        a_fEmptyRate = KQ_JSONCtrl.GetFLOAT(vData, "fEmptyRate");
        a_fNormalRate = KQ_JSONCtrl.GetFLOAT(vData, "fNormalRate");
        a_fPauseRate = KQ_JSONCtrl.GetFLOAT(vData, "fPauseRate");
        a_fSpawn = KQ_JSONCtrl.GetFLOAT(vData, "fSpawn");
        a_iClearScore = KQ_JSONCtrl.GetINT(vData, "iClearScore");
        a_fGradeRate = KQ_JSONCtrl.GetFLOAT(vData, "fGradeRate");
        a_fRewardRate = KQ_JSONCtrl.GetFLOAT(vData, "fRewardRate");
        a_fSpawnRate = KQ_JSONCtrl.GetFLOAT(vData, "fSpawnRate");
        a_fSpeedRate = KQ_JSONCtrl.GetFLOAT(vData, "fSpeedRate");
    }
}

/// <summary>A target of the training game.</summary>
[ChartRow(KQ_ChartType.MiniGameIcon)]
public class KQ_MiniGameIconData : KQ_ChartData
{
    /// <summary>The targets of each kind, in table order.</summary>
    public static OrderedDictionary<KQ_ItemIconType, List<KQ_MiniGameIconData>> a_dicIconDATA =>
        RowIndex<KQ_ItemIconType, KQ_MiniGameIconData>.Lists;

    public KQ_ItemIconType a_eIconType { get; private set; } = KQ_ItemIconType.count;
    public KQ_MiniGameIconType a_eMiniGameIconType { get; private set; } = KQ_MiniGameIconType.count;
    public float a_fRate { get; private set; }
    public float a_fSpeed { get; private set; }
    public int a_iValue { get; private set; }
    public float a_fMinTime { get; private set; }
    public float a_fMaxTime { get; private set; }

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_eIconType = (KQ_ItemIconType)KQ_JSONCtrl.GetBYTE(vData, "btIconType");
        a_eMiniGameIconType = (KQ_MiniGameIconType)KQ_JSONCtrl.GetINT(vData, "iIndex");
        a_fRate = KQ_JSONCtrl.GetFLOAT(vData, "fRate");
        a_fSpeed = KQ_JSONCtrl.GetFLOAT(vData, "fIconSpeed");
        a_iValue = KQ_JSONCtrl.GetINT(vData, "iValue");
        a_fMinTime = KQ_JSONCtrl.GetFLOAT(vData, "fMin");
        a_fMaxTime = KQ_JSONCtrl.GetFLOAT(vData, "fMax");
    }
}

/// <summary>How close a touch must be for a grade, and what it scores.</summary>
[ChartRow(KQ_ChartType.MiniGameHit)]
public class KQ_MiniGameHitData : KQ_ChartData
{
    public float a_fHitRate { get; private set; }
    public KQ_HitType a_eHitType { get; private set; } = KQ_HitType.Count;
    public float a_fComboValue { get; private set; }
    public float a_fHitRange { get; private set; }

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_fHitRate = KQ_JSONCtrl.GetFLOAT(vData, "fHitRate");
        a_eHitType = (KQ_HitType)KQ_JSONCtrl.GetINT(vData, "iHitGradeType");
        a_fComboValue = KQ_JSONCtrl.GetFLOAT(vData, "fComboValue");
        a_fHitRange = KQ_JSONCtrl.GetFLOAT(vData, "fHitRange");
    }
}
