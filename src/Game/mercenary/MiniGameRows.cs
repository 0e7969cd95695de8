namespace Orvane.Game;

/// <summary>One difficulty of the training game.</summary>
[ChartRow(KQ_ChartType.MiniGame)]
public partial class KQ_MiniGameData : KQ_ChartData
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
    public static KQ_MiniGameData? GradeAfter(int iClears) =>
        Enumerable
            .Range(1, (int)KQ_MiniGameLevelType.hard)
            .Select(iID => KQ_GlobalChartMGR.a_inst.GetData<KQ_MiniGameData>(KQ_ChartType.MiniGame, iID))
            .LastOrDefault(vRow => vRow?.a_btClearCount <= iClears);
}

/// <summary>A target of the training game.</summary>
[ChartRow(KQ_ChartType.MiniGameIcon)]
public partial class KQ_MiniGameIconData : KQ_ChartData
{
    /// <summary>The targets of each kind, in table order.</summary>
    public static OrderedDictionary<KQ_ItemIconType, List<KQ_MiniGameIconData>> a_dicIconDATA =>
        RowIndex<KQ_ItemIconType, KQ_MiniGameIconData>.Lists;

    [Column(DefaultValue = 0)]
    public KQ_ItemIconType a_eIconType { get; private set; } = KQ_ItemIconType.count;

    [Column("iIndex", DefaultValue = 0)]
    public KQ_MiniGameIconType a_eMiniGameIconType { get; private set; } = KQ_MiniGameIconType.count;
    public float a_fRate { get; private set; }

    [Column("fIconSpeed")]
    public float a_fSpeed { get; private set; }
    public int a_iValue { get; private set; }

    [Column("fMin")]
    public float a_fMinTime { get; private set; }

    [Column("fMax")]
    public float a_fMaxTime { get; private set; }
}

/// <summary>How close a touch must be for a grade, and what it scores.</summary>
[ChartRow(KQ_ChartType.MiniGameHit)]
public partial class KQ_MiniGameHitData : KQ_ChartData
{
    public float a_fHitRate { get; private set; }

    [Column("iHitGradeType", DefaultValue = 0)]
    public KQ_HitType a_eHitType { get; private set; } = KQ_HitType.Count;
    public float a_fComboValue { get; private set; }
    public float a_fHitRange { get; private set; }
}
