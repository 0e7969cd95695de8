namespace Orvane.Game;

/// <summary>A row of the mission table.</summary>
[ChartRow(KQ_ChartType.Mission)]
public partial class KQ_MissionData : KQ_ChartData
{
    /// <summary>The element with which every reward that is no bundle is claimed.</summary>
    public const byte NoElement = 255;

    /// <summary>The missions of each type, in table order.</summary>
    public static OrderedDictionary<KQ_MissionType, List<KQ_MissionData>> a_dicMissionData =>
        RowIndex<KQ_MissionType, KQ_MissionData>.Lists;

    /// <summary>A format over the goal and the value of the filter.</summary>
    public string a_strTitleKey { get; private set; } = "";

    /// <summary>What a reward that is drawn shows in place of its number.</summary>
    [Column("strRewardKey")]
    public string a_strItemRewardKey { get; private set; } = "";

    [Column("btType")]
    public KQ_MissionType a_eMissionType { get; private set; }

    /// <summary>The mission that comes before this one; 0 or less for none.</summary>
    public int a_iLinkMission { get; private set; }

    public bool a_bLoop { get; private set; }

    /// <summary>An exploration pays by its stage's rate; a challenge counts before its turn has come.</summary>
    public bool a_bRewardRate { get; private set; }

    /// <summary>Its weight in the draw of a set.</summary>
    public float a_fRate { get; private set; }

    /// <summary>
    /// The stage whose record decides whether it can be drawn, or the group of challenges that are rewarded as one.
    /// </summary>
    public int a_iStageID { get; private set; }

    /// <summary>0 marks the adventures, of which each daily set has exactly one.</summary>
    public byte a_btStageType { get; private set; } = byte.MaxValue;

    public KQ_MissionRewardType a_eRewardType { get; private set; }

    public int a_iRewardValue { get; private set; }

    /// <summary>Which one of that kind: the element of a halcon, or the catalogue's row for gear and bundles.</summary>
    public int a_iRewardGroupID { get; private set; }

    public List<KQ_MissionConditionData> a_vCondition { get; } = [];

    /// <summary>The condition that counts: the last one flagged, or else the first. The others are filters.</summary>
    public KQ_MissionConditionData? a_vProgressCondition =>
        a_vCondition.FindLast(vOne => vOne.a_bProgress) ?? a_vCondition.FirstOrDefault();

    public int a_iGoal => a_vProgressCondition?.a_iGoalCount ?? 0;

    /// <summary>The progress goes on past the goal, for the mission that follows.</summary>
    public bool a_bCountsOn => a_eMissionType is KQ_MissionType.loop or KQ_MissionType.advloop;

    public KQ_MissionConditionData? GetCondition(KQ_MissionConditionType eType)
    {
        foreach (var vCondition in a_vCondition)
        {
            if (vCondition.a_eConditionType == eType)
                return vCondition;
        }

        return null;
    }

    /// <summary>False for a mission of another class than that of the slot.</summary>
    public bool IsForSlot(int iSlot) =>
        GetCondition(KQ_MissionConditionType.condition_class) is not { } vClass || vClass.a_iGoalCount == iSlot + 1;

    /// <param name="vStage">The stage of an exploration.</param>
    public int GetRewardValue(KQ_StageData? vStage) =>
        a_eMissionType == KQ_MissionType.advloop && a_bRewardRate
            ? (int)((vStage?.a_fRewardRate ?? 0) * a_iRewardValue + 0.5f)
            : a_iRewardValue;
}

/// <summary>One condition of a mission: the one that counts, or a filter on what is counted.</summary>
[ChartRow(KQ_ChartType.MissionCondition)]
public partial class KQ_MissionConditionData : KQ_ChartData
{
    public int a_iMissionID { get; private set; }

    public KQ_MissionCategoryType a_eCategory { get; private set; }

    public KQ_MissionConditionType a_eConditionType { get; private set; }

    [Column("lGoalCount")]
    public int a_iGoalCount { get; private set; }

    public bool a_bProgress { get; private set; }
}
