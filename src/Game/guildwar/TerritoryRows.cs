namespace Orvane.Game;

/// <summary>One value of the territory war; the id says which.</summary>
[ChartRow(KQ_ChartType.GuildTerritoryBasic)]
public class KQ_GuildTerritoryBasicData : KQ_ChartData
{
    public float a_fDATA { get; private set; }

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_fDATA = KQ_JSONCtrl.GetFLOAT(vData, "fData");
    }
}

/// <summary>A territory and its two battles.</summary>
[ChartRow(KQ_ChartType.GuildTerritoryMap)]
public class KQ_GuildTerritoryMapData : KQ_ChartData
{
    public int a_iTerritoryStageID { get; private set; }
    public int a_iPlunderStageID { get; private set; }
    public int a_iGoldMin { get; private set; }
    public int a_iGoldMax { get; private set; }
    public string a_strMapNameKEY { get; private set; } = "";
    public int a_iPlunderTier { get; private set; }
    public KQ_GuildTerritoryOccupyDATA? a_vOccupyDATA { get; set; }
    public bool a_bEnable { get; set; }
    public long a_lMyGuildTerritoryPoint { get; set; }
    public int a_iMyGuildPosition { get; set; }

    /// <summary>How far the guild one place above is ahead; -1, like its place, when there is none.</summary>
    public long a_lUpperTerritoryPoint { get; set; } = -1;

    public int a_iUpperPosition { get; set; } = -1;

    /// <summary>The occupier, unless it has no name.</summary>
    public KQ_GuildTerritoryOccupyDATA? Holder => a_vOccupyDATA is { a_strGuildName.Length: > 0 } ? a_vOccupyDATA : null;

    public static KQ_GuildTerritoryMapData? Find(int iID) =>
        KQ_GuildChartDataMgr.m_vGuildTerritoryMapDATA.Find(vRow => vRow.a_iID == iID);

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_iTerritoryStageID = KQ_JSONCtrl.GetINT(vData, "iTerritoryStageID");
        a_iPlunderStageID = KQ_JSONCtrl.GetINT(vData, "iPlunderStageID");
        a_iGoldMin = KQ_JSONCtrl.GetINT(vData, "iGoldMin");
        a_iGoldMax = KQ_JSONCtrl.GetINT(vData, "iGoldMax");
        a_strMapNameKEY = KQ_JSONCtrl.Get(vData, "strMapNameKEY", "");
        a_iPlunderTier = KQ_JSONCtrl.GetINT(vData, "iPlunderTier");
    }
}

/// <summary>The weekly reward of a territory rank; the rank is the row's place in the table.</summary>
[ChartRow(KQ_ChartType.GuildTerritoyReward)]
public class KQ_GuildTerritoryRewardData : KQ_ChartData
{
    public int a_iCutLine { get; private set; }
    public KQ_WeeklyRewardType a_eRewardType { get; private set; }
    public float a_fRewardGold { get; private set; }
    public float a_fRewardFame { get; private set; }

    /// <summary>A rank beyond the ladder gets the fame of the unranked.</summary>
    public static int FameOf(int iRank) => (int?)KQ_GuildChartDataMgr.m_vGuildRewardDATA.ElementAtOrDefault(iRank - 1)?.a_fRewardFame
        ?? KQ_GuildChartDataMgr.WarValue(KQ_GuildTerritoryBasicType.UnRankingReward);

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_iCutLine = KQ_JSONCtrl.GetINT(vData, "iValue");
        a_eRewardType = (KQ_WeeklyRewardType)KQ_JSONCtrl.GetBYTE(vData, "btType");
        a_fRewardGold = KQ_JSONCtrl.GetFLOAT(vData, "fRewardGold");
        a_fRewardFame = KQ_JSONCtrl.GetFLOAT(vData, "fRewardFame");
    }
}

/// <summary>The daily reward of a plunder rank in a league.</summary>
[ChartRow(KQ_ChartType.GuildPlunderReward)]
public class KQ_GuildPlunderRewardData : KQ_ChartData
{
    public KQ_GuildLeague a_eLeague { get; private set; }
    public int a_iRank { get; private set; }
    public int a_iTerriPoint { get; private set; }
    public int a_iKeyPoint { get; private set; }
    public int a_iStoneCount { get; private set; }

    /// <summary>The league's last row serves all lower ranks too; none for a rank below 1.</summary>
    public static KQ_GuildPlunderRewardData? Of(KQ_GuildLeague eLeague, int iRank) =>
        KQ_GuildChartDataMgr.m_vGuildPlunderRewardData.Where(vRow => vRow.a_eLeague == eLeague).Take(iRank).LastOrDefault();

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        a_eLeague = (KQ_GuildLeague)KQ_JSONCtrl.GetINT(vData, "iLeague");
        a_iRank = KQ_JSONCtrl.GetINT(vData, "iRank");
        a_iTerriPoint = KQ_JSONCtrl.GetINT(vData, "iTerriPoint");
        a_iKeyPoint = KQ_JSONCtrl.GetINT(vData, "iKeyPoint");
        a_iStoneCount = KQ_JSONCtrl.GetINT(vData, "iStoneCount");
    }
}
