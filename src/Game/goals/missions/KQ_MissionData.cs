namespace Orvane.Game;

/// <summary>Rules of a mission.</summary>
[ChartRow(KQ_ChartType.Mission)]
[EnumColumn("btStageType", typeof(KQ_StageType))]
public partial class KQ_MissionData : KQ_ChartData
{
    /// <summary>Sent as the chosen element if the reward is not a bundle.</summary>
    public const byte NoElement = 255;

    /// <summary>The missions of each type, in the order of the table.</summary>
    public static OrderedDictionary<KQ_MissionType, List<KQ_MissionData>> a_dicMissionData =>
        RowIndex<KQ_MissionType, KQ_MissionData>.Lists;

    /// <summary>Format of the title. See <see cref="KQ_MissionBase.a_vTitleValues"/> for its values.</summary>
    public string a_strTitleKey { get; private set; } = "";

    /// <summary>Text that is shown instead of the amount, if the reward is drawn at random.</summary>
    [Column("strRewardKey")]
    public string a_strItemRewardKey { get; private set; } = "";

    [Column("btType")]
    public KQ_MissionType a_eMissionType { get; private set; }

    /// <summary>The previous mission, which the player has to finish first. 0 or less if there is none.</summary>
    public int a_iLinkMission { get; private set; }

    public bool a_bLoop { get; private set; }

    /// <summary>
    /// For an exploration, multiplies the reward by the rate of its stage. For a challenge, counts progress also before
    /// the previous challenge is finished.
    /// </summary>
    public bool a_bRewardRate { get; private set; }

    /// <summary>How likely the mission is drawn, compared with the others.</summary>
    public float a_fRate { get; private set; }

    /// <summary>
    /// The player must have cleared this stage before the mission can be drawn. For challenges, this is a group that
    /// has one common reward.
    /// </summary>
    public int a_iStageID { get; private set; }

    /// <summary>0 for adventure missions. Each set of daily missions contains one of them.</summary>
    public byte a_btStageType { get; private set; } = byte.MaxValue;

    public KQ_MissionRewardType a_eRewardType { get; private set; }

    public int a_iRewardValue { get; private set; }

    /// <summary>
    /// Says which reward of its type it is: the element of a halcon, or the shop's row for items and bundles.
    /// </summary>
    public int a_iRewardGroupID { get; private set; }

    public List<KQ_MissionConditionData> a_vCondition { get; } = [];

    /// <summary>
    /// The condition that counts the progress. This is the last one that is marked for it in the table, or otherwise
    /// the first. The other conditions only decide what is counted.
    /// </summary>
    public KQ_MissionConditionData? a_vProgressCondition =>
        a_vCondition.FindLast(vCondition => vCondition.a_bProgress) ?? a_vCondition.FirstOrDefault();

    public int a_iGoal => a_vProgressCondition?.a_iGoalCount ?? 0;

    /// <summary>True if the progress continues after the goal, because it also counts for the next mission.</summary>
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

    /// <summary>Returns false if the mission is for another class than that of the hero in a slot.</summary>
    public bool IsForSlot(int iSlot)
    {
        var vClass = GetCondition(KQ_MissionConditionType.condition_class);
        return vClass == null || vClass.a_iGoalCount == iSlot + 1;
    }

    /// <summary>Returns the amount of the reward.</summary>
    /// <param name="vStage">The stage of an exploration. Not needed for other missions.</param>
    public int GetRewardValue(KQ_StageData? vStage)
    {
        var bDependsOnStage = a_eMissionType == KQ_MissionType.advloop && a_bRewardRate;
        if (!bDependsOnStage)
            return a_iRewardValue;

        // Adding a half rounds to the nearest whole number.
        var fRate = vStage?.a_fRewardRate ?? 0;
        return (int)(fRate * a_iRewardValue + 0.5f);
    }
}

/// <summary>A condition of a mission. It either counts the progress, or decides what is counted.</summary>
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
