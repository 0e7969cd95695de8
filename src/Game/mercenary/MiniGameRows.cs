namespace Orvane.Game;

/// <summary>A difficulty of the training.</summary>
[ChartRow(KQ_ChartType.MiniGame)]
public partial class KQ_MiniGameData : KQ_ChartData
{
    /// <summary>Number of clears that unlock this difficulty.</summary>
    public byte a_btClearCount { get; private set; }
    public float a_fBonusRate { get; private set; }
    public float a_fEmptyRate { get; private set; }
    public float a_fNormalRate { get; private set; }
    public float a_fPauseRate { get; private set; }

    /// <summary>Seconds between two targets, before <see cref="a_fSpawnRate"/> shortens them.</summary>
    public float a_fSpawn { get; private set; }
    public int a_iClearScore { get; private set; }
    public float a_fGradeRate { get; private set; }
    public float a_fRewardRate { get; private set; }
    public float a_fSpawnRate { get; private set; }
    public float a_fSpeedRate { get; private set; }

    /// <summary>Returns the hardest difficulty that is unlocked after this number of clears.</summary>
    public static KQ_MiniGameData? GradeAfter(int iClears)
    {
        var vRows = Enumerable
            .Range(1, (int)KQ_MiniGameLevelType.hard)
            .Select(iID => KQ_GlobalChartMGR.a_inst.GetData<KQ_MiniGameData>(KQ_ChartType.MiniGame, iID));
        return vRows.LastOrDefault(vRow => vRow != null && vRow.a_btClearCount <= iClears);
    }
}

/// <summary>A target of the training: its picture, speed and score.</summary>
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

    /// <summary>Weight with which this target is drawn among those of its kind.</summary>
    public float a_fRate { get; private set; }

    [Column("fIconSpeed")]
    public float a_fSpeed { get; private set; }
    public int a_iValue { get; private set; }

    /// <summary>Shortest delay in seconds before the target's ring begins to grow.</summary>
    [Column("fMin")]
    public float a_fMinTime { get; private set; }

    /// <summary>Longest delay in seconds before the target's ring begins to grow.</summary>
    [Column("fMax")]
    public float a_fMaxTime { get; private set; }
}

/// <summary>How accurate a touch must be for each <see cref="KQ_HitType"/>, and how much it scores.</summary>
[ChartRow(KQ_ChartType.MiniGameHit)]
public partial class KQ_MiniGameHitData : KQ_ChartData
{
    public float a_fHitRate { get; private set; }

    [Column("iHitGradeType", DefaultValue = 0)]
    public KQ_HitType a_eHitType { get; private set; } = KQ_HitType.Count;
    public float a_fComboValue { get; private set; }
    public float a_fHitRange { get; private set; }
}
