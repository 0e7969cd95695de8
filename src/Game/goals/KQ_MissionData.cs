namespace Orvane.Game;

/// <summary>A row of the mission table, as far as drawing, counting and showing its reward need it.</summary>
[ChartRow(KQ_ChartType.Mission)]
public class KQ_MissionData : KQ_ChartData
{
    /// <summary>The missions of each type, in table order.</summary>
    public static OrderedDictionary<KQ_MissionType, List<KQ_MissionData>> a_dicMissionData =>
        RowIndex<KQ_MissionType, KQ_MissionData>.Lists;

    public KQ_MissionType a_eMissionType { get; private set; }

    /// <summary>The mission that comes before this one; 0 or less for none.</summary>
    public int a_iLinkMission { get; private set; }

    public bool a_bLoop { get; private set; }

    public bool a_bRewardRate { get; private set; }

    /// <summary>Its weight in the draw of a set.</summary>
    public float a_fRate { get; private set; }

    /// <summary>The stage whose record decides whether it can be drawn.</summary>
    public int a_iStageID { get; private set; }

    /// <summary>0 marks the adventures, of which each daily set has exactly one.</summary>
    public byte a_btStageType { get; private set; }

    public KQ_MissionRewardType a_eRewardType { get; private set; }

    /// <summary>Which one of that kind: the group of an item, the element of a halcon.</summary>
    public int a_iRewardGroupID { get; private set; }

    public List<KQ_MissionConditionData> a_vCondition { get; } = [];

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_eMissionType = (KQ_MissionType)KQ_JSONCtrl.GetBYTE(vData, "btType");
        a_iLinkMission = KQ_JSONCtrl.GetINT(vData, "iLinkMission");
        a_bLoop = KQ_JSONCtrl.GetBYTE(vData, "btLoop") != 0;
        a_bRewardRate = KQ_JSONCtrl.GetBYTE(vData, "btRewardRate") != 0;
        a_fRate = KQ_JSONCtrl.GetFLOAT(vData, "fRate");
        a_iStageID = KQ_JSONCtrl.GetINT(vData, "iStageID");
        a_btStageType = KQ_JSONCtrl.GetBYTE(vData, "btStageType", byte.MaxValue);
        a_eRewardType = (KQ_MissionRewardType)KQ_JSONCtrl.GetBYTE(vData, "btRewardType");
        a_iRewardGroupID = KQ_JSONCtrl.GetINT(vData, "iRewardGroupID");
    }
}

/// <summary>One condition of a mission: the one that counts, or a filter on what is counted.</summary>
[ChartRow(KQ_ChartType.MissionCondition)]
public class KQ_MissionConditionData : KQ_ChartData
{
    public int a_iMissionID { get; private set; }

    public KQ_MissionConditionType a_eConditionType { get; private set; }

    public int a_iGoalCount { get; private set; }

    public bool a_bProgress { get; private set; }

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_iMissionID = KQ_JSONCtrl.GetINT(vData, "iMissionID");
        a_eConditionType = (KQ_MissionConditionType)KQ_JSONCtrl.GetBYTE(vData, "btConditionType");
        a_iGoalCount = KQ_JSONCtrl.GetINT(vData, "lGoalCount");
        a_bProgress = KQ_JSONCtrl.GetBYTE(vData, "btProgress") != 0;
    }
}
