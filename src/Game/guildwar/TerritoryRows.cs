namespace Orvane.Game;

/// <summary>A setting of the guild war. The id is a <see cref="KQ_GuildTerritoryBasicType"/>.</summary>
[ChartRow(KQ_ChartType.GuildTerritoryBasic)]
public partial class KQ_GuildTerritoryBasicData : KQ_ChartData
{
    [Column("fData")]
    public float a_fDATA { get; private set; }
}

/// <summary>A territory with its two stages, and the latest news about it from the service.</summary>
[ChartRow(KQ_ChartType.GuildTerritoryMap)]
public partial class KQ_GuildTerritoryMapData : KQ_ChartData
{
    public int a_iTerritoryStageID { get; private set; }
    public int a_iPlunderStageID { get; private set; }
    public int a_iGoldMin { get; private set; }
    public int a_iGoldMax { get; private set; }
    public string a_strMapNameKEY { get; private set; } = "";
    public int a_iPlunderTier { get; private set; }

    /// <summary>Value of the two properties about the guild above, if there is no such guild.</summary>
    public const int NoGuildAbove = -1;

    /// <summary>The guild that holds the territory, or null.</summary>
    public KQ_GuildTerritoryOccupyDATA? a_vOccupyDATA { get; set; }

    /// <summary>Whether the territory is open this week.</summary>
    public bool a_bEnable { get; set; }

    /// <summary>Points of the player's guild on this territory.</summary>
    public long a_lMyGuildTerritoryPoint { get; set; }

    /// <summary>Rank of the player's guild on this territory.</summary>
    public int a_iMyGuildPosition { get; set; }

    /// <summary>
    /// Number of points that the guild one rank above the player's guild is ahead, or <see cref="NoGuildAbove"/>.
    /// </summary>
    public long a_lUpperTerritoryPoint { get; set; } = NoGuildAbove;

    /// <summary>Rank of the guild above the player's guild, or <see cref="NoGuildAbove"/>.</summary>
    public int a_iUpperPosition { get; set; } = NoGuildAbove;

    /// <summary>The guild that holds the territory, or null. A guild without a name does not count.</summary>
    public KQ_GuildTerritoryOccupyDATA? Holder =>
        a_vOccupyDATA != null && a_vOccupyDATA.a_strGuildName.Length > 0 ? a_vOccupyDATA : null;

    /// <summary>Reads the rank and points of the player's guild, and how far the next guild above is ahead.</summary>
    public void ReadOwnStanding(JsonNode vRow)
    {
        int iRank = KQ_JSONCtrl.GetINT(vRow, "Rank");
        long lPoints = KQ_JSONCtrl.GetINT(vRow, "Point");
        long lPointsOfGuildAbove = KQ_JSONCtrl.GetINT(vRow, "UpperPoint");
        bool bHasGuildAbove = iRank >= 2;
        a_iMyGuildPosition = iRank;
        a_lMyGuildTerritoryPoint = lPoints;
        a_iUpperPosition = bHasGuildAbove ? iRank - 1 : NoGuildAbove;
        a_lUpperTerritoryPoint = bHasGuildAbove ? Math.Abs(lPointsOfGuildAbove - lPoints) : NoGuildAbove;
    }

    public static KQ_GuildTerritoryMapData? Find(int iID) =>
        KQ_GuildChartDataMgr.m_vGuildTerritoryMapDATA.Find(vRow => vRow.a_iID == iID);
}

/// <summary>Weekly reward of a rank on a territory. The first row belongs to rank 1.</summary>
[ChartRow(KQ_ChartType.GuildTerritoyReward)]
public partial class KQ_GuildTerritoryRewardData : KQ_ChartData
{
    [Column("iValue")]
    public int a_iCutLine { get; private set; }

    [Column("btType")]
    public KQ_WeeklyRewardType a_eRewardType { get; private set; }
    public float a_fRewardGold { get; private set; }
    public float a_fRewardFame { get; private set; }

    /// <summary>
    /// Returns the fame that a guild gets for its rank. Ranks below the table get the same small reward.
    /// </summary>
    public static int FameOf(int iRank)
    {
        var vRow = KQ_GuildChartDataMgr.m_vGuildRewardDATA.ElementAtOrDefault(iRank - 1);
        return vRow != null
            ? (int)vRow.a_fRewardFame
            : KQ_GuildChartDataMgr.WarValue(KQ_GuildTerritoryBasicType.UnRankingReward);
    }
}

/// <summary>Daily plunder reward of a rank in a league.</summary>
[ChartRow(KQ_ChartType.GuildPlunderReward)]
public partial class KQ_GuildPlunderRewardData : KQ_ChartData
{
    [Column("iLeague")]
    public KQ_GuildLeague a_eLeague { get; private set; }
    public int a_iRank { get; private set; }
    public int a_iTerriPoint { get; private set; }
    public int a_iKeyPoint { get; private set; }
    public int a_iStoneCount { get; private set; }

    /// <summary>
    /// Returns the reward of a rank, or null for a rank below 1. All ranks below the league's last row get its reward.
    /// </summary>
    public static KQ_GuildPlunderRewardData? Of(KQ_GuildLeague eLeague, int iRank) =>
        KQ_GuildChartDataMgr
            .m_vGuildPlunderRewardData.Where(vRow => vRow.a_eLeague == eLeague)
            .Take(iRank)
            .LastOrDefault();
}
