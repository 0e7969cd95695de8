namespace Orvane.Game;

/// <summary>One value of the territory war; the id says which.</summary>
[ChartRow(KQ_ChartType.GuildTerritoryBasic)]
public partial class KQ_GuildTerritoryBasicData : KQ_ChartData
{
    [Column("fData")]
    public float a_fDATA { get; private set; }
}

/// <summary>A territory and its two battles.</summary>
[ChartRow(KQ_ChartType.GuildTerritoryMap)]
public partial class KQ_GuildTerritoryMapData : KQ_ChartData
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
    public KQ_GuildTerritoryOccupyDATA? Holder =>
        a_vOccupyDATA is { a_strGuildName.Length: > 0 } ? a_vOccupyDATA : null;

    public static KQ_GuildTerritoryMapData? Find(int iID) =>
        KQ_GuildChartDataMgr.m_vGuildTerritoryMapDATA.Find(vRow => vRow.a_iID == iID);
}

/// <summary>The weekly reward of a territory rank; the rank is the row's place in the table.</summary>
[ChartRow(KQ_ChartType.GuildTerritoyReward)]
public partial class KQ_GuildTerritoryRewardData : KQ_ChartData
{
    [Column("iValue")]
    public int a_iCutLine { get; private set; }

    [Column("btType")]
    public KQ_WeeklyRewardType a_eRewardType { get; private set; }
    public float a_fRewardGold { get; private set; }
    public float a_fRewardFame { get; private set; }

    /// <summary>A rank beyond the ladder gets the fame of the unranked.</summary>
    public static int FameOf(int iRank) =>
        (int?)KQ_GuildChartDataMgr.m_vGuildRewardDATA.ElementAtOrDefault(iRank - 1)?.a_fRewardFame
        ?? KQ_GuildChartDataMgr.WarValue(KQ_GuildTerritoryBasicType.UnRankingReward);
}

/// <summary>The daily reward of a plunder rank in a league.</summary>
[ChartRow(KQ_ChartType.GuildPlunderReward)]
public partial class KQ_GuildPlunderRewardData : KQ_ChartData
{
    [Column("iLeague")]
    public KQ_GuildLeague a_eLeague { get; private set; }
    public int a_iRank { get; private set; }
    public int a_iTerriPoint { get; private set; }
    public int a_iKeyPoint { get; private set; }
    public int a_iStoneCount { get; private set; }

    /// <summary>The league's last row serves all lower ranks too; none for a rank below 1.</summary>
    public static KQ_GuildPlunderRewardData? Of(KQ_GuildLeague eLeague, int iRank) =>
        KQ_GuildChartDataMgr
            .m_vGuildPlunderRewardData.Where(vRow => vRow.a_eLeague == eLeague)
            .Take(iRank)
            .LastOrDefault();
}
